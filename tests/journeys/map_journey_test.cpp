#include "journeys/journey.h"

#include "features/map/map_coordinator.h"

#include <QClipboard>
#include <QGuiApplication>

using namespace tindrel;

namespace
{

struct MapJourney : tests::Journey {
    TileMap &map() { return *window->findChild<TileMap *>(); }
    MapCoordinator &coordinator() { return *window->findChild<MapCoordinator *>(); }

    void drag(QPoint from, QPoint to)
    {
        constexpr int steps = 70;
        QTest::mousePress(window, Qt::LeftButton, {}, from);
        for (int step = 1; step <= steps; ++step)
            QTest::mouseMove(window, from + (to - from) * step / steps);
        QTest::mouseRelease(window, Qt::LeftButton, {}, to);
    }

    // In light and dark, with all its tiles.
    void lookAtMap()
    {
        if (!qEnvironmentVariableIsSet("TINDREL_SCREENSHOTS"))
            return;
        qsizetype requests = 0;
        while (std::exchange(requests, service->received().size()) != service->received().size())
            QTest::qWait(3000);
        look("map-light");
        const QPalette usual = QGuiApplication::palette();
        QGuiApplication::setPalette(QPalette(QColor("#2c2c33"), QColor("#17171b")));
        look("map-dark");
        QGuiApplication::setPalette(usual);
    }

    bool finds(int places)
    {
        return comesTrue([&] { return coordinator().markers()->rowCount() == places; });
    }
};

} // namespace

TEST_F(MapJourney, NamesThePlacesWhereverItIsMoved)
{
    start();
    signIn();
    press(Qt::Key_5, Qt::ControlModifier);
    ASSERT_TRUE(reaches("adventure/park"));
    EXPECT_EQ(app->router.subtitle(), "Parks");
    ASSERT_TRUE(shows("Map"));
    ASSERT_TRUE(comesTrue([&] { return coordinator().markers()->rowCount() > 40; }));
    const PointOfInterest place = coordinator().searchResults().first();
    click(*place.name);
    EXPECT_TRUE(reads(*place.name));
    lookAtMap();

    // Out to the sea, and back to the island by one drag across the window.
    const QPoint left(60, 300), right(window->width() - 60, 300);
    map().panBy(-(right - left).x(), 0);
    map().panBy(-(right - left).x(), 0);
    ASSERT_TRUE(finds(0));
    drag(left, right);
    ASSERT_TRUE(comesTrue([&] { return coordinator().markers()->rowCount() > 0; }));

    service->inject("/map/places", {.status = 503});
    press(Qt::Key_Right);
    ASSERT_TRUE(reads("The places here could not be loaded."));
    look("map-failure");
    service->clearFaults();
    click("Try Again");
    EXPECT_TRUE(hides("Try Again"));

    // The places answer, but the pictures of a finer view don't.
    for (const char *tile : {"/map/12/*/*", "/map/13/*/*"})
        service->inject(tile, {.status = 503});
    press(Qt::Key_Plus);
    press(Qt::Key_Plus);
    ASSERT_TRUE(reads("The map could not be loaded."));
    look("map-without-pictures");
    service->clearFaults();
    click("Try Again");
    EXPECT_TRUE(hides("Try Again"));

    for (const service::Request &request : service->received()) {
        if (request.path.startsWith("/map/"))
            EXPECT_TRUE(request.headers["authorization"].isEmpty()) << request.path.toStdString();
    }
}

TEST_F(MapJourney, PagesThatNothingLeadsTo)
{
    start();
    signIn();
    app->router.open("camera");
    ASSERT_TRUE(shows("Prompt"));
    look("camera");

    app->router.open(routes::SpherePreview{{}, GeneratedVideo::Micro{}});
    EXPECT_TRUE(hides("Implement"));
    app->router.open(routes::SpherePreview{GeneratedImage{}, {}});
    EXPECT_TRUE(reads("Implement"));
    look("sphere");

    Adventure::Global story;
    story.story = "Three lanterns drifted over the bay, and nobody in the village had lit them.";
    app->presenter.studio.open(studio::AdventureStory{story});
    ASSERT_TRUE(reads("Autopilot Adventure"));
    EXPECT_TRUE(reads("Created on: "));
    click("Share");
    look("story");
    click("Copy Text");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), story.story);
}
