#include "core/endpoints.h"
#include "features/map/map_coordinator.h"
#include "service/fresh_service.h"

#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

struct Map : testing::Test {
    Map()
    {
        map.setSize({800, 800});
        map.setTiles(&tiles);
    }

    int questions() const
    {
        const auto &requests = service.service.received();
        return int(std::ranges::count(requests, "/map/places", &service::Request::path));
    }
    QString lastAsked(const QString &name) const
    {
        const auto &requests = service.service.received();
        const auto last =
            std::find_if(requests.rbegin(), requests.rend(),
                         [](const service::Request &request) { return request.path == "/map/places"; });
        return last == requests.rend() ? QString() : last->query.queryItemValue(name, QUrl::FullyDecoded);
    }
    static bool comesTrue(const std::function<bool()> &condition)
    {
        return QTest::qWaitFor(condition, 20'000);
    }

    service::FreshService service;
    QTemporaryDir folder;
    MapTiles tiles{Endpoints::current().map, folder.path()};
    TileMap map;
};

} // namespace

TEST_F(Map, AsksForThePlacesInView)
{
    MapCoordinator coordinator;
    QSignalSpy found(&coordinator, &MapCoordinator::gotSearch);
    coordinator.setMap(&map);
    ASSERT_TRUE(comesTrue([&] { return found.size() == 1; }));
    EXPECT_EQ(lastAsked("radius"), "55500");
    EXPECT_EQ(lastAsked("categories").count(','), 12);
    EXPECT_EQ(coordinator.markers()->rowCount(), coordinator.searchResults().size());
    EXPECT_GT(coordinator.markers()->rowCount(), 40);
    EXPECT_TRUE(service.service.received().last().headers["authorization"].isEmpty());
}

TEST_F(Map, AsksAgainWhenItRestsAndAtEvery200thChange)
{
    MapCoordinator coordinator;
    coordinator.setMap(&map);
    ASSERT_TRUE(comesTrue([&] { return questions() == 1; }));
    bool startedUp = false;
    QTimer::singleShot(500ms, [&] { startedUp = true; });
    ASSERT_TRUE(comesTrue([&] { return startedUp; }));

    int changes = 0;
    for (; !coordinator.loading()->active() && changes < 400; ++changes)
        map.panBy(-1, 0);
    EXPECT_NEAR(changes, 200, 2) << "a change of the first moments may count, too";
    EXPECT_TRUE(comesTrue([&] { return questions() == 3; })) << "once more at rest";
}

TEST_F(Map, TheNewestQuestionWinsAndAFailureKeepsTheMarkers)
{
    service->inject("/map/places", {.delay = 1500ms, .times = 1});
    MapCoordinator coordinator;
    QSignalSpy found(&coordinator, &MapCoordinator::gotSearch);
    coordinator.setMap(&map);
    map.show({{-100, 10}, 0.5, 0.5}); // nothing but the sea
    coordinator.searchPointsOfInterest();
    ASSERT_TRUE(comesTrue([&] { return found.size() == 1; }));
    QTest::qWait(2000);
    EXPECT_EQ(coordinator.markers()->rowCount(), 0);

    map.show({});
    coordinator.searchPointsOfInterest();
    ASSERT_TRUE(comesTrue([&] { return coordinator.markers()->rowCount() > 0; }));
    QTest::qWait(1000); // it has come to rest
    service->inject("/map/places", {.status = 500, .times = 1});
    coordinator.searchPointsOfInterest();
    ASSERT_TRUE(comesTrue([&] { return !coordinator.loading()->error().isEmpty(); }));
    EXPECT_GT(coordinator.markers()->rowCount(), 0);
    coordinator.loading()->load(); // another try
    EXPECT_TRUE(comesTrue([&] { return coordinator.loading()->error().isEmpty(); }));
}

TEST_F(Map, KeepsItsPicturesOnThisMachine)
{
    const MapTile tile{3, 1, 2};
    const auto comes = [&](MapTiles &source) {
        source.want({tile});
        return comesTrue([&] { return source.find(tile) != nullptr; });
    };
    MapTiles first(Endpoints::current().map, folder.path());
    ASSERT_TRUE(comes(first));
    service->inject("/map/**", {.status = 500});
    MapTiles later(Endpoints::current().map, folder.path());
    EXPECT_TRUE(comes(later));

    // A folder that was removed is filled anew, also by those who used it.
    service->clearFaults();
    MapTiles again(Endpoints::current().map, folder.path());
    QDir(folder.path()).removeRecursively();
    ASSERT_TRUE(comes(again));
    service->inject("/map/**", {.status = 500});
    MapTiles last(Endpoints::current().map, folder.path());
    EXPECT_TRUE(comes(last));
}

TEST_F(Map, SaysWhyPicturesAreMissingUntilTheyCome)
{
    const auto isTold = [&] { return !tiles.problem().isEmpty(); };
    const auto isSolved = [&] { return tiles.problem().isEmpty(); };
    service->inject("/map/**", {.status = 503});
    tiles.want({{3, 1, 2}});
    ASSERT_TRUE(comesTrue(isTold)) << "not even their description came";
    service->clearFaults();
    tiles.retry();
    ASSERT_TRUE(comesTrue(isSolved));

    service->inject("/map/**", {.status = 503});
    tiles.want({{4, 2, 4}});
    ASSERT_TRUE(comesTrue(isTold));
    service->clearFaults();
    tiles.retry();
    EXPECT_TRUE(comesTrue(isSolved));
    EXPECT_TRUE(tiles.find({4, 2, 4}));

    tiles.want({{3, 1, 9}}); // beyond the end of the world there is nothing to miss
    QTest::qWait(500);
    EXPECT_TRUE(isSolved());
}

TEST_F(Map, StaysWithinTheWorldAndHoldsThePointUnderThePointer)
{
    map.setProperty("anchor", QPointF(100, 700));
    const auto under = [&](QPointF point) {
        return QPointF(map.centerX(), map.centerY()) + (point - QPointF(400, 400)) / map.worldSize();
    };
    const QPointF held = under({100, 700});
    map.setZoom(map.zoom() + 2.5);
    EXPECT_NEAR(under({100, 700}).x(), held.x(), 1e-9);
    EXPECT_NEAR(under({100, 700}).y(), held.y(), 1e-9);

    map.setZoom(-5);
    EXPECT_GE(map.worldSize(), 800 - 1e-6);
    map.panBy(0, 1e6);
    EXPECT_NEAR(map.region().center.latitude, 0, 1e-6);
}

} // namespace tindrel
