#include "services/router.h"

#include <gtest/gtest.h>

using namespace tindrel;
using namespace tindrel::routes;

TEST(Router, AnewRouteTakesThePlaceOfThoseAhead)
{
    Router router;
    router.open("explore/explore");
    router.open("chat");
    router.open("browser");
    EXPECT_TRUE(router.goBack());
    EXPECT_TRUE(router.goBack());
    router.open("editProfile");

    const std::vector<Route> expected{Splash{}, Explore{}, EditProfile{}};
    EXPECT_EQ(router.history(), expected);
    EXPECT_FALSE(router.canGoForward());
}

TEST(Router, AnEqualRouteAddsNothingButTellsThePage)
{
    Router router;
    int reopened = 0;
    QObject::connect(&router, &Router::reopened, [&] { ++reopened; });
    router.open(Personal{UserMode::aiVideo});
    router.open("personal/aiVideo");
    EXPECT_EQ(router.history().size(), 2);
    EXPECT_EQ(reopened, 1);
}

TEST(Router, NothingLeadsBackBeyondARestart)
{
    Router router;
    router.open("auth/login");
    router.restart(Explore{});
    EXPECT_FALSE(router.goBack());
    EXPECT_EQ(router.path(), "explore/explore");
}

TEST(Router, AClosingControlOpensItsDestination)
{
    Router router;
    router.open("visualize/raw");
    EXPECT_TRUE(router.dismisses());
    EXPECT_FALSE(router.bottomBar());
    router.leave();
    EXPECT_EQ(router.path(), "visualize/welcome");
    EXPECT_TRUE(router.bottomBar());
}

TEST(Router, WhatAPageSaysOfItsControlsEndsWithIt)
{
    Router router;
    router.open("chat");
    router.setForwardBackward(true);
    router.setHidesMenuButton(true);
    EXPECT_TRUE(router.forwardBackward());
    router.open("browser");
    EXPECT_FALSE(router.forwardBackward());
    EXPECT_FALSE(router.hidesMenuButton());
}

TEST(Router, ASphereLeadsBackToTheStudioOfItsKind)
{
    Router router;
    router.open(SpherePreview{GeneratedImage(), {}});
    router.leave();
    EXPECT_EQ(router.path(), "generate/sphereImage");
    router.open(SpherePreview{{}, GeneratedVideo::Micro()});
    router.leave();
    EXPECT_EQ(router.path(), "generate/sphereVideo/advanced");
}

TEST(Route, EveryPathLeadsToItsRoute)
{
    const QUuid id = QUuid::createUuid();
    const Route routes[] = {
        Splash{},
        Onboard{},
        Explore{ExploreMode::spheres},
        Generate{GenerateMode::sphereImage},
        Generate{GenerateMode::sphereVideo, VideoMode::simple},
        Visualize{VisualizeMode::mixed},
        Adventure{"museum"},
        Personal{UserMode::spheres},
        routes::User{id, UserMode::aiVideo},
        Asset{"ABC"},
        Camera{},
        EditProfile{},
        Pelloria{},
        Browser{},
        Chat{ChatMode::ownProgram},
        Dream{DreamMode::quicktake},
        Feed{FeedMode::hottakes, CreatorMode::raw},
        Feed{FeedMode::finance},
        Auth{AuthScreen::passwordReset},
    };
    for (const Route &route : routes)
        EXPECT_EQ(routeFromPath(describe(route).path), route) << describe(route).path.toStdString();
}

TEST(Route, WhatFillsTheWindowHasBarsWithoutAGround)
{
    for (const char *path : {"dream/art", "dream/curation", "feed/photos/raw", "feed/finance"})
        EXPECT_EQ(describe(*routeFromPath(path)).bars, (Bars{true, true, true})) << path;
    for (const char *path : {"dream/pelloria", "dream/tv", "feed/videos/ai", "feed/spatials/raw"})
        EXPECT_EQ(describe(*routeFromPath(path)).bars, (Bars{true, true, false})) << path;
}

TEST(Route, UnknownPathsLeadNowhere)
{
    for (const char *path : {"", "nothing", "explore/nowhere", "user", "user/1", "asset", "chat/more",
                             "auth/onboarding", "browser/tab", "explore/video/more"})
        EXPECT_FALSE(routeFromPath(path)) << path;
}
