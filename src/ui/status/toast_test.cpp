#include "services/presentation.h"
#include "support/interface.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::QmlView;

// A toast over a page whose own shortcut is the same key.
struct ToastOverAPage : QmlView {
    explicit ToastOverAPage(const Toast &toast)
        : QmlView(R"(Item {
            id: page
            width: 400; height: 400
            property var toast
            property var answers: []
            property int cancelled: 0
            property int pageShortcuts: 0
            Shortcut { sequence: "Ctrl+Return"; onActivated: page.pageShortcuts++ }
            ToastView {
                focus: true
                toast: page.toast
                anchors.fill: parent
                onAnswered: (answer) => page.answers = page.answers.concat([answer])
                onCancelled: page.cancelled++
            }
        })",
                  {{"toast", QVariant::fromValue(toast)}})
    {
    }
    QVariantList answers() const { return value("answers").toList(); }
};

TEST(ToastView, ReturnIsTheAnswerAndNeverThePagesOrCancel)
{
    ToastOverAPage view({Toast::Confirmation, "Clear Cache?", {}, {}});
    EXPECT_TRUE(view.named("Confirm")->hasActiveFocus());
    QTest::keyClick(&view, Qt::Key_Return, Qt::ControlModifier);
    EXPECT_EQ(view.answers(), QVariantList{true});
    EXPECT_EQ(view.value("cancelled"), 0);
    EXPECT_EQ(view.value("pageShortcuts"), 0);
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.answers().size(), 2);
    view.named("Cancel")->forceActiveFocus();
    QTest::keyClick(&view, Qt::Key_Return, Qt::ControlModifier);
    EXPECT_EQ(view.answers().size(), 3);
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.value("cancelled"), 1);
    EXPECT_EQ(view.answers().size(), 3);
}

TEST(ToastView, LosesNothingToAKeyPressedByMistake)
{
    ToastOverAPage view({Toast::Confirmation, "Quit?", {}, {}, 0, {}, true});
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Return})
        QTest::keyClick(&view, key);
    EXPECT_EQ(view.value("cancelled"), 2);
    EXPECT_EQ(view.answers(), QVariantList());
    QTest::keyClick(&view, Qt::Key_Return, Qt::ControlModifier);
    EXPECT_EQ(view.answers(), QVariantList{true});
}

TEST(ToastView, ScrollsALongMessageAboveItsButtons)
{
    ToastOverAPage view({Toast::Confirmation, "Proceed?", QString("line\n").repeated(200), {}});
    const QQuickItem *button = view.named("Confirm");
    const QPointF end = button->mapToScene({button->width(), button->height()});
    EXPECT_LT(end.y(), view.height());
    const QList<QQuickItem *> items = view.rootObject()->findChildren<QQuickItem *>();
    const auto flickable = std::ranges::find_if(
        items, [](const QQuickItem *item) { return item->isVisible() && item->inherits("QQuickFlickable"); });
    ASSERT_NE(flickable, items.end());
    QTest::keyClick(&view, Qt::Key_PageDown);
    const double page = (*flickable)->property("contentY").toDouble();
    EXPECT_GT(page, 100);
    QTest::keyClick(&view, Qt::Key_Up);
    EXPECT_LT((*flickable)->property("contentY").toDouble(), page);
}

TEST(ToastView, ManyChoicesScrollBetweenTheQuestionAndCancel)
{
    const QVariantList choices(30, QVariant::fromValue(ToastSelection{"Choice", "star"}));
    ToastOverAPage view({Toast::Selection, "Which one?", {}, {}, 0, choices});
    const QQuickItem *cancel = view.named("Cancel");
    EXPECT_LT(cancel->mapToScene({0, cancel->height()}).y(), view.height());
    const QQuickItem *choice = view.named("Choice");
    EXPECT_GT(choice->mapToScene({0, 0}).y(), 40); // below the question
}

TEST(ToastView, TakesATypedText)
{
    ToastOverAPage view({Toast::Text, "Name", "A name for the album", {}});
    tests::type(view, "snow");
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.answers(), QVariantList{"snow"});
}

TEST(ToastView, StartsFromANumberAndTakesNothingElse)
{
    ToastOverAPage view({Toast::Number, "Strength", "Strength", {}, 0.3f});
    QQuickItem *field = view.named("Strength");
    EXPECT_EQ(field->property("text"), "0.3");
    field->setProperty("text", "");
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.answers(), QVariantList{0.3f}) << "an emptied field keeps the number";
    field->setProperty("text", "1,5");
    view.click("Confirm");
    EXPECT_EQ(view.answers().last(), 1.5);
    QGuiApplication::clipboard()->setText("24\n");
    field->forceActiveFocus();
    QTest::keyClick(&view, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(&view, Qt::Key_V, Qt::ControlModifier);
    view.click("Confirm");
    EXPECT_EQ(view.answers().last(), 24);
}

TEST(ToastView, ATypedNumberTakesTheOldOnesPlace)
{
    ToastOverAPage view({Toast::Number, "Frames", "Frames", {}, 68});
    tests::type(view, "24");
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.answers(), QVariantList{24.0});
}

TEST(ToastView, KeepsEveryDigitOfAWholeNumber)
{
    for (const double seed : {0.0, 123456789.0, 4294967295.0}) {
        ToastOverAPage view({Toast::Number, "Seed", "Seed", {}, seed});
        EXPECT_EQ(view.named("Seed")->property("text"), QString::number(qint64(seed)));
        view.click("Confirm");
        EXPECT_EQ(view.answers(), QVariantList{seed});
    }
}

TEST(ToastView, OffersChoices)
{
    const QVariantList choices{QVariant::fromValue(ToastSelection{"Picture", "photo"}),
                               QVariant::fromValue(ToastSelection{"Video", "play"})};
    ToastOverAPage view({Toast::Selection, "Export", {}, {}, 0, choices});
    QTest::keyClick(&view, Qt::Key_Return);
    EXPECT_EQ(view.answers(), QVariantList{0}) << "the first has the focus";
    view.click("Video");
    EXPECT_EQ(view.answers().last(), 1);
}

} // namespace tindrel
