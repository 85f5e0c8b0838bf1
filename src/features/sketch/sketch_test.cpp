/*
 * Drives a real sketch page with mouse and keys, and checks what reaches the settings and the
 * studio panel. The fixture opens the panel with a callback that gathers each delivered picture. A
 * SketchCanvas reads the stored lines when it is built, so tests also make their own canvases to
 * see what a later start would show, or fill the setting first to draw exact points.
 */
#include "features/sketch/sketch_canvas.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/qml_instance.h"
#include "support/interface.h"
#include "ui/keys/keys.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct Sketch : testing::Test {
    Sketch()
    {
        presenter.studio.open(studio::Draw{[this](const QImage &image) { drawings.append(image); }});
    }

    ~Sketch() override
    {
        // The settings are shared by all tests here; a stroke left behind would be on the next
        // test's canvas.
        canvasLines.reset();
        clearedDrawings.reset();
    }

    // From one place to another on the canvas, in shares of its side.
    void drag(QPointF from, QPointF to)
    {
        QQuickItem *canvas = view.named("Canvas");
        // Both coordinates are multiplied by the width, which takes the canvas to be square.
        const auto at = [&](QPointF share) { return canvas->mapToScene(share * canvas->width()).toPoint(); };
        QTest::mousePress(&view, Qt::LeftButton, {}, at(from));
        QTest::mouseMove(&view, at((from + to) / 2));
        // The release adds no point, so the last move has to reach the end of the stroke.
        QTest::mouseMove(&view, at(to));
        QTest::mouseRelease(&view, Qt::LeftButton, {}, at(to));
    }

    void provideAll(QQmlEngine &engine)
    {
        provide(engine, &network.session);
        provide(engine, &presenter);
    }

    Network network;
    Presenter presenter;
    QList<QImage> drawings;
    // Comes after the members that provideAll() hands to the engine, so they are built before the
    // view and destroyed after it.
    tests::QmlView view{"import Tindrel.Sketch\nSketchPage { width: 400; height: 460 }",
                        {},
                        [this](QQmlEngine &engine) { provideAll(engine); }};
};

TEST_F(Sketch, WhatIsDrawnArrivesAsAPicture)
{
    drag({0.25, 0.5}, {0.75, 0.5});
    tests::picture(view, "sketch");
    view.click("Use drawing");
    ASSERT_EQ(drawings.size(), 1);
    const QImage drawing = drawings.first();
    EXPECT_EQ(drawing.size(), QSize(512, 512));
    // The stroke runs from x = 128 to 384 at y = 256, 5 wide by default. The middle is black, 14
    // pixels below it is white, and x = 60 lies left of its start.
    EXPECT_EQ(drawing.pixelColor(256, 256), QColor(Qt::black));
    EXPECT_EQ(drawing.pixelColor(256, 270), QColor(Qt::white));
    EXPECT_EQ(drawing.pixelColor(60, 256), QColor(Qt::white));

    const QList<Line> kept = canvasLines.value();
    ASSERT_EQ(kept.size(), 1);
    EXPECT_NEAR(kept.first().points.first().x(), 128, 1);
    EXPECT_EQ(SketchCanvas().picture(), drawing); // as the next start shows it
}

TEST_F(Sketch, ADotIsDrawnAlsoByAHandThatRests)
{
    // One point is a press alone, two equal ones are a press and a move that went nowhere.
    for (const QList<QPointF> &points : {QList<QPointF>{{256, 256}}, {{256, 256}, {256, 256}}}) {
        canvasLines.set({{points, 16}});
        const QImage drawing = SketchCanvas().picture();
        // A brush of 16 reaches 8 from the centre: 250 is 6 away and inside, 246 is 10 away and
        // outside.
        EXPECT_EQ(drawing.pixelColor(250, 256), QColor(Qt::black));
        EXPECT_EQ(drawing.pixelColor(246, 256), QColor(Qt::white));
    }
}

TEST_F(Sketch, StrokesGoOneByOneAndAllAtOnce)
{
    for (const double height : {0.2, 0.4, 0.6})
        drag({0.1, height}, {0.9, height});
    view.click("Undo");
    EXPECT_EQ(canvasLines.value().size(), 2);
    QTest::keyClick(&view, Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(canvasLines.value().size(), 1);
    view.click("Clear");
    EXPECT_TRUE(canvasLines.value().isEmpty());
    view.click("Close");
    ASSERT_EQ(drawings.size(), 1);
    // Closing an empty canvas still answers the panel, with a null image.
    EXPECT_TRUE(drawings.first().isNull());
}

TEST_F(Sketch, AClearedDrawingComesBackForTheOneWhoDrewIt)
{
    for (const double height : {0.2, 0.4})
        drag({0.1, height}, {0.9, height});
    const QList<Line> drawing = canvasLines.value();
    view.click("Clear");
    drag({0.1, 0.6}, {0.9, 0.6});
    view.click("Undo"); // the new stroke first
    EXPECT_TRUE(canvasLines.value().isEmpty());

    // Both start without lines, so canUndo() depends on the cleared drawings alone.
    SketchCanvas reopened, others;
    others.setProperty("user", "another");
    EXPECT_FALSE(others.canUndo());
    EXPECT_TRUE(reopened.canUndo());
    view.click("Undo");
    EXPECT_EQ(canvasLines.value(), drawing);
}

TEST_F(Sketch, AHeldKeyUndoesStrokesAndNothingElse)
{
    const Keys keys;
    const auto holdUndo = [this] {
        // One fresh press, then three as the keyboard repeats them.
        for (const bool isRepeated : {false, true, true, true})
            qt_handleKeyEvent(&view, QEvent::KeyPress, Qt::Key_Z, Qt::ControlModifier, {}, isRepeated);
    };
    drag({0.1, 0.2}, {0.9, 0.2});
    const QList<Line> drawing = canvasLines.value();
    view.click("Clear");
    for (const double height : {0.4, 0.6})
        drag({0.1, height}, {0.9, height});
    // Two strokes are there for four key events; the surplus must not fetch the cleared drawing.
    holdUndo();
    EXPECT_TRUE(canvasLines.value().isEmpty());
    // A fresh press may fetch it, but the repeats must not take its stroke away again.
    holdUndo();
    EXPECT_EQ(canvasLines.value(), drawing) << "what was cleared comes back, and stays";
}

TEST_F(Sketch, TheLastClearedDrawingIsKeptAndEarlierOnesWhileTheyAreSmall)
{
    // Points of the drawing to clear, then the sizes kept; each case builds on the one before.
    // 1000 and 4000 make exactly 5000 and both stay, 2 more push out the 1000. The 20'000 stay
    // while they are the newest and go at the next clearing.
    const std::pair<int, QList<int>> cases[] = {
        {1000, {1000}}, {4000, {1000, 4000}}, {2, {4000, 2}}, {20'000, {20'000}}, {1, {1}}};
    for (const auto &[points, kept] : cases) {
        canvasLines.set({{QList<QPointF>(points), 5}});
        SketchCanvas().clear();
        QList<int> found;
        for (const QList<Line> &drawing : clearedDrawings.value().drawings)
            found.append(int(drawing.first().points.size()));
        EXPECT_EQ(found, kept) << points;
    }
}

TEST_F(Sketch, AStrokeIsKeptWhenThePadIsClosedMeanwhile)
{
    QQuickItem *canvas = view.named("Canvas");
    const auto at = [&](double share) {
        return canvas->mapToScene({share * canvas->width(), share * canvas->width()}).toPoint();
    };
    QTest::mousePress(&view, Qt::LeftButton, {}, at(0.2));
    QTest::mouseMove(&view, at(0.4));
    // A disabled item loses the mouse grab, so the stroke has to be stored without a release.
    view.rootObject()->setEnabled(false);
    ASSERT_EQ(canvasLines.value().size(), 1);
    EXPECT_EQ(canvasLines.value().first().points.size(), 2);
}

TEST_F(Sketch, CanBringEveryStroke)
{
    tests::QmlView live("import Tindrel.Sketch\n"
                        "DreamCanvasView { width: 400; renderContinuous: true; property int count: 0\n"
                        "onDrawn: picture => count += 1 }",
                        {}, [this](QQmlEngine &engine) { provideAll(engine); });
    const auto stroke = [&] {
        const QPoint place = live.named("Canvas")->mapToScene({50, 50}).toPoint();
        QTest::mouseClick(&live, Qt::LeftButton, {}, place);
    };
    const auto count = [&] { return live.value("count").toInt(); };
    // A click that never moves is a stroke too; it counts only between Play and Pause.
    stroke();
    EXPECT_EQ(count(), 0);
    live.click("Play");
    stroke();
    EXPECT_GT(count(), 0);
    live.click("Pause");
    const int before = count();
    stroke();
    EXPECT_EQ(count(), before);
}

} // namespace
} // namespace tindrel
