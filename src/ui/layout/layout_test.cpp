#include "support/interface.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::QmlView;

static void drag(QWindow &window, QPoint from, QPoint to)
{
    QTest::mousePress(&window, Qt::LeftButton, {}, from);
    for (int step = 1; step <= 10; ++step)
        QTest::mouseMove(&window, from + (to - from) * step / 10, 10);
    QTest::mouseRelease(&window, Qt::LeftButton, {}, to);
}

TEST(Layout, APullBeyondTheThresholdRefreshesOnceAndSoDoesTheKey)
{
    QmlView view(R"(
        Item {
            id: page
            property int refreshes: 0
            property bool loading: false
            function pull(distance) { list.contentY = -distance; list.contentY = 0 }

            width: 200; height: 200
            ListView { id: list; anchors.fill: parent; model: 100; delegate: Label { text: "Row" } }
            PullToRefresh { flickable: list; loading: page.loading; onRefresh: { page.loading = true; ++page.refreshes } }
        })");
    const auto pull = [&view](double distance) {
        QMetaObject::invokeMethod(view.rootObject(), "pull", Q_ARG(QVariant, distance));
    };

    pull(68);
    EXPECT_EQ(view.value("refreshes"), 0);
    pull(69);
    EXPECT_EQ(view.value("refreshes"), 1);
    pull(100);
    EXPECT_EQ(view.value("refreshes"), 1) << "one is still under way";
    view.rootObject()->setProperty("loading", false);
    QTest::keyClick(&view, Qt::Key_F5);
    EXPECT_EQ(view.value("refreshes"), 2);
}

TEST(Layout, ARowScrollsOnlyWhereItDoesNotFit)
{
    for (const auto &[width, scrolls] : {std::pair(100, false), std::pair(600, true)}) {
        QmlView view("FittingScrollView { width: 400; height: 300; Rectangle { height: 20; width: " +
                     QString::number(width) + " } }");
        EXPECT_EQ(view.value("scrolls"), scrolls);
        const auto *row = view.rootObject()->childItems().constFirst();
        EXPECT_EQ(row->width(), std::min(width, 400));
        EXPECT_EQ(row->x() + row->width() / 2, 200);
        EXPECT_EQ(row->y() + row->height(), 300);
    }
}

TEST(Layout, APageScrollsToWhatTabReachesAndStaysWhenTheKeysComeBack)
{
    QmlView view(R"(Flickable {
        id: page
        width: 200; height: 200; contentHeight: 1000
        Item { y: 900; width: 100; height: 50; activeFocusOnTab: true }
        FollowFocus { flickable: page }
    })");
    QTest::keyClick(&view, Qt::Key_Tab);
    EXPECT_GT(view.value("contentY").toDouble(), 700);
    view.rootObject()->setProperty("contentY", 0); // by the wheel
    for (const bool isFree : {false, true})        // of a question
        view.rootObject()->setEnabled(isFree);
    EXPECT_EQ(view.value("contentY"), 0);
}

TEST(Layout, ATabThatIsPressedComesToTheMiddle)
{
    QmlView view(R"(FittingScrollView {
        id: row
        width: 400; height: 60
        Row {
            Repeater {
                model: 9
                RouteButton { required property int index; text: "Tab " + index; strip: row.strip }
            }
        }
    })");
    view.click("Tab 4");
    const QQuickItem *tab = view.named("Tab 4");
    const auto middle = [&] { return tab->mapToScene({tab->width() / 2, 0}).x(); };
    EXPECT_TRUE(QTest::qWaitFor([&] { return std::abs(middle() - 200) < 2; })) << middle();
}

TEST(Layout, ASheetRestsWhereItsHandleIsLetGo)
{
    enum { fullScreen, halfScreen, none };
    QmlView view("BottomSheet { width: 400; height: 300; displayType: BottomSheet.HalfScreen }");
    QTest::qWait(300);
    drag(view, {200, 135}, {200, 280});
    EXPECT_EQ(view.value("displayType"), int(none));
    QTest::qWait(300);
    drag(view, {200, 245}, {200, 50});
    EXPECT_EQ(view.value("displayType"), int(fullScreen));
    QTest::keyClick(&view, Qt::Key_Tab);
    QTest::keyClick(&view, Qt::Key_Down);
    EXPECT_EQ(view.value("displayType"), int(halfScreen));
}

TEST(Layout, APopoverOpensAboveItsItemOrBelowWhereThereIsNoRoom)
{
    for (const int y : {200, 10}) {
        QmlView view(QString(R"(
            Item {
                width: 400; height: 300
                property bool isOpen: popover.opened
                property bool isAbove: popover.y < 0

                Button {
                    x: 150; y: %1; text: "Seed"; onClicked: popover.open()
                    Popover { id: popover; Item { implicitWidth: 100; implicitHeight: 60 } }
                }
            })")
                         .arg(y));
        view.click("Seed");
        EXPECT_TRUE(QTest::qWaitFor([&view] { return view.value("isOpen").toBool(); }));
        EXPECT_EQ(view.value("isAbove"), y == 200);
        QTest::mouseClick(&view, Qt::LeftButton, {}, {390, 290});
        EXPECT_TRUE(QTest::qWaitFor([&view] { return !view.value("isOpen").toBool(); }));
    }
}

TEST(Layout, AppearingContentWaitsEachTimeAndNotWhileItIsHidden)
{
    QmlView view("OnAppearAnimation { duration: 0.2; Rectangle { width: 100; height: 100 } }");
    QQuickItem *item = view.rootObject();
    item->setVisible(false);
    QTest::qWait(300);
    EXPECT_FALSE(view.value("show").toBool());
    item->setVisible(true);
    EXPECT_FALSE(view.value("show").toBool());
    EXPECT_TRUE(QTest::qWaitFor([item] { return item->opacity() == 1; }));
}

} // namespace tindrel
