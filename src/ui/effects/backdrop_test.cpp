#include "support/interface.h"
#include "ui/effects/backdrop_capture.h"

#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{

namespace
{

// A window with a white and a black half behind a grid of panels.
class Window : public tests::QmlView
{
public:
    explicit Window(int panels)
        : QmlView(R"(
            Backdrop {
                property int panels
                property alias stripe: stripe

                width: 400; height: 300
                Rectangle { anchors.fill: parent; color: "white" }
                Rectangle { id: stripe; x: 200; width: 200; height: 300; color: "black" }
                Grid {
                    columns: 8
                    Repeater {
                        model: panels
                        Panel { width: 50; height: 50; radius: 0; color: "#10ff0000" }
                    }
                }
            })",
                  {{"panels", panels}})
    {
        QTest::qWait(100);
    }

    int captures() const { return BackdropCapture::of(this)->captures(); }
    void moveStripe(int x) { value("stripe").value<QQuickItem *>()->setX(x); }
};

} // namespace

TEST(Backdrop, ShowsWhatLiesBehindThePanelButNotThePanel)
{
    Window window(8);
    const QImage picture = window.grabWindow();
    // Far from the edge the blur changes nothing but the tint: seen once, not over and over.
    EXPECT_GT(picture.pixelColor(60, 25).green(), 230);
    EXPECT_LT(picture.pixelColor(340, 25).red(), 24);
    // At the edge it is soft behind a panel and sharp elsewhere.
    EXPECT_NEAR(picture.pixelColor(199, 25).green(), 128, 60);
    EXPECT_EQ(picture.pixelColor(199, 200).green(), 255);
}

TEST(Backdrop, IsSmoothAroundThinThings)
{
    tests::QmlView window(R"(Backdrop {
        width: 400; height: 300
        Rectangle { anchors.fill: parent; color: "white" }
        Rectangle { x: 200; width: 4; height: 300; color: "black" }
        Panel { anchors.fill: parent; radius: 0; color: "#01ffffff" }
    })");
    QTest::qWait(100);
    const QImage picture = window.grabWindow();
    int turns = 0; // from darker to lighter and back
    for (int x = 130; x < 270; ++x) {
        const int before = picture.pixelColor(x, 150).green() - picture.pixelColor(x - 2, 150).green();
        const int after = picture.pixelColor(x + 2, 150).green() - picture.pixelColor(x, 150).green();
        turns += before > 1 && after < -1;
    }
    EXPECT_EQ(turns, 0) << "one dark band, not a comb";
    EXPECT_LT(picture.pixelColor(202, 150).green(), picture.pixelColor(130, 150).green() - 10);
}

TEST(Backdrop, FollowsTheSizeOfItsWindow)
{
    tests::QmlView window(R"(Backdrop {
        width: 400; height: 300
        Rectangle { anchors.fill: parent; color: "white" }
        Rectangle { x: 200; width: 200; height: 300; color: "black" }
        Panel { width: 400; height: 50; radius: 0; color: "#01ffffff" }
    })");
    QTest::qWait(100);
    window.rootObject()->setSize({800, 600});
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.size() == QSize(800, 600); }));
    QTest::qWait(100);
    const QImage picture = window.grabWindow();
    EXPECT_GT(picture.pixelColor(120, 25).green(), 230);
    EXPECT_LT(picture.pixelColor(280, 25).green(), 24);
}

TEST(Backdrop, ComesBackWithItsWindow)
{
    Window window(8);
    window.setPersistentSceneGraph(false);
    window.hide();
    window.releaseResources();
    QTest::qWait(50);
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowExposed(&window));
    EXPECT_TRUE(QTest::qWaitFor([&] { return window.grabWindow().pixelColor(340, 25).red() < 24; }));
    EXPECT_NEAR(window.grabWindow().pixelColor(199, 25).green(), 128, 60);
}

TEST(Backdrop, FortyPanelsCostOneCaptureAFrameAndAStillWindowNone)
{
    Window window(40);
    const int before = window.captures();
    QSignalSpy frames(&window, &QQuickWindow::frameSwapped);
    QTest::qWait(300);
    EXPECT_LE(window.captures() - before, 1);

    frames.clear();
    const int still = window.captures();
    for (int x = 200; x < 230; ++x) {
        window.moveStripe(x);
        QTest::qWait(20);
    }
    EXPECT_GE(window.captures() - still, 15);
    EXPECT_LE(window.captures() - still, frames.size() + 1);
}

} // namespace tindrel
