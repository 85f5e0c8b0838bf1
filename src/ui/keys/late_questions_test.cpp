#include "ui/keys/keys.h"

#include "services/presentation.h"
#include "support/interface.h"

#include <QInputMethodEvent>
#include <QStyleHints>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::QmlView;

// A page with a text, over which a question can come.
struct LateQuestion : testing::Test {
    const Keys keys;
    QmlView page{R"(Item {
        id: page
        width: 400; height: 400
        property var toast
        property var answers: []
        property int shortcuts: 0
        property alias text: field.text
        onToastChanged: { question.active = true; question.forceActiveFocus() }
        Shortcut { sequence: "Ctrl+S"; onActivated: page.shortcuts++ }
        TextField { id: field; focus: true; placeholderText: "Password" }
        Button { y: 50; text: "Rename" }
        Loader {
            id: question
            y: 100; width: 400; active: false
            sourceComponent: ToastView {
                focus: true
                toast: page.toast
                onAnswered: (answer) => page.answers = page.answers.concat([answer])
            }
        }
    })"};

    void ask(Toast::Kind kind) // for a name, or whether to go on
    {
        page.rootObject()->setProperty("toast", QVariant::fromValue(Toast{kind, "Sign in", "Name", {}}));
    }
    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(&page, key, modifiers); }
    static void pause() { QTest::qWait(QGuiApplication::styleHints()->mouseDoubleClickInterval() + 100); }
    QVariantList answers() const { return page.value("answers").toList(); }
};

TEST_F(LateQuestion, HearsNothingOfATextThatIsTypedOn)
{
    tests::type(page, "open");
    ask(Toast::Text);
    tests::type(page, " sea");
    press(Qt::Key_S, Qt::ControlModifier);
    press(Qt::Key_Return);
    EXPECT_EQ(answers(), QVariantList());
    EXPECT_EQ(page.value("shortcuts"), 0);
    EXPECT_EQ(page.value("text"), "open");
    pause();
    tests::type(page, "ann");
    press(Qt::Key_Return);
    EXPECT_EQ(answers(), QVariantList{"ann"});
}

TEST_F(LateQuestion, IsAnsweredByNoBlankOfAText)
{
    tests::type(page, "open");
    QTest::keyPress(&page, Qt::Key_Space);
    ask(Toast::Confirmation);
    QTest::keyRelease(&page, Qt::Key_Space);
    press(Qt::Key_Space);
    EXPECT_EQ(answers(), QVariantList());
    pause();
    press(Qt::Key_Space);
    EXPECT_EQ(answers(), QVariantList{true});
}

TEST_F(LateQuestion, IsAnsweredByNoBlankBehindALetter)
{
    tests::type(page, "a boat");
    press(Qt::Key_Return, Qt::ControlModifier);
    ask(Toast::Confirmation);
    press(Qt::Key_Backspace);
    tests::type(page, "with two sails");
    EXPECT_EQ(answers(), QVariantList());
    pause();
    press(Qt::Key_Space);
    EXPECT_EQ(answers(), QVariantList{true});
}

TEST_F(LateQuestion, HearsNothingOfAHeldKey)
{
    const auto repeat = [&] { qt_handleKeyEvent(&page, QEvent::KeyPress, Qt::Key_O, {}, "o", true); };
    QTest::keyPress(&page, 'o');
    ask(Toast::Text);
    pause(); // until the key repeats
    repeat();
    repeat();
    QTest::keyRelease(&page, 'o');
    EXPECT_EQ(page.named("Name")->property("text"), "");
}

TEST_F(LateQuestion, HearsAnInputMethodAfterAPause)
{
    const auto compose = [](const QString &text) {
        QInputMethodEvent event;
        event.setCommitString(text);
        QCoreApplication::sendEvent(qGuiApp->focusObject(), &event);
    };
    press(Qt::Key_End); // tells the time of the keys
    compose("é");
    ask(Toast::Text);
    compose("é");
    press(Qt::Key_T);
    EXPECT_EQ(page.named("Name")->property("text"), "");
    pause();
    compose("É");
    tests::type(page, "tel");
    EXPECT_EQ(page.named("Name")->property("text"), "Étel");
    EXPECT_EQ(page.value("text"), "é");
}

TEST_F(LateQuestion, HearsKeysWithoutATimeOfTheirOwnAfterAPause)
{
    const auto pressAt = [this](quint64 time, Qt::Key key, const QString &text) {
        for (const auto type : {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease}) {
            QKeyEvent event(type, key, {}, text);
            event.setTimestamp(time);
            QCoreApplication::sendEvent(&page, &event);
        }
    };
    for (const quint64 time : {0, 1000}) { // of none, or of an older event
        page.named("Password")->forceActiveFocus();
        pressAt(time, Qt::Key_O, "o");
        ask(Toast::Text);
        pause();
        pressAt(time, Qt::Key_A, "a");
        pressAt(time, Qt::Key_Return, "\r");
        EXPECT_EQ(answers().size(), time == 0 ? 1 : 2);

        page.named("Password")->forceActiveFocus();
        pressAt(time, Qt::Key_O, "o");
        ask(Toast::Confirmation);
        pressAt(time + 60'000, Qt::Key_Space, " "); // an input method leaves buttons alone
    }
    EXPECT_EQ(answers(), (QVariantList{"a", "a"}));

    page.named("Password")->forceActiveFocus();
    pressAt(100'000, Qt::Key_O, "o");
    ask(Toast::Text);
    pause(); // of a busy window, which hears of the next one late
    pressAt(100'100, Qt::Key_A, "a");
    EXPECT_EQ(page.named("Name")->property("text"), "");
}

TEST_F(LateQuestion, IsAnsweredAtOnceByWhoeverAskedForIt)
{
    const std::function<void()> acts[] = {
        [&] { press(Qt::Key_Return); },
        [&] { press(Qt::Key_Escape); },
        [&] { press(Qt::Key_S, Qt::ControlModifier); },
        [&] { press(Qt::Key_F2); },
        [&] { page.click("Rename"); },
        [&] {
            page.named("Rename")->forceActiveFocus();
            press(Qt::Key_Delete);
        },
    };
    for (const auto &act : acts) {
        page.named("Password")->forceActiveFocus();
        tests::type(page, "open");
        act();
        ask(Toast::Text);
        tests::type(page, "ann");
        press(Qt::Key_Return);
        EXPECT_EQ(answers().size(), &act - acts + 1);
        EXPECT_EQ(answers().value(&act - acts), "ann");
    }
}

} // namespace tindrel
