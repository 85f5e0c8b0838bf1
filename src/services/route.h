#pragma once

// Every page of the window is a route: a plain value with what the page needs to know.
//
//   router.open(routes::User{id, UserMode::aiVideo});      // C++
//   Router.open("user/" + id + "/aiVideo")                 // QML: the same route by its path
//
// `describe` says everything else about a route: its title, its tab, the bars around it and what its back
// control does. A new page gets a struct here, its place in `Route`, and an `info` in route.cpp; one with
// fields also a `read` there. Without these nothing compiles.

#include "records/generated_image.h"
#include "records/generated_video.h"
#include "services/onboarding_page.h"

#include <QString>
#include <QUuid>
#include <boost/describe/enum.hpp>
#include <optional>
#include <variant>

namespace tindrel
{

enum class ExploreMode { explore, image, video, spheres };
enum class GenerateMode { video, sphereVideo, image, sphereImage };
enum class VideoMode { simple, advanced };
enum class VisualizeMode { welcome, synthetic, raw, mixed };
enum class UserMode { aiArt, aiVideo, spheres };
enum class ChatMode { assistant, onDevice, ownProgram };
enum class DreamMode { art, video, quicktake, pelloria, tv, curation };
enum class FeedMode { videos, photos, hottakes, spatials, finance };
enum class CreatorMode { ai, raw };
BOOST_DESCRIBE_ENUM(ExploreMode, explore, image, video, spheres)
BOOST_DESCRIBE_ENUM(GenerateMode, video, sphereVideo, image, sphereImage)
BOOST_DESCRIBE_ENUM(VideoMode, simple, advanced)
BOOST_DESCRIBE_ENUM(VisualizeMode, welcome, synthetic, raw, mixed)
BOOST_DESCRIBE_ENUM(UserMode, aiArt, aiVideo, spheres)
BOOST_DESCRIBE_ENUM(ChatMode, assistant, onDevice, ownProgram)
BOOST_DESCRIBE_ENUM(DreamMode, art, video, quicktake, pelloria, tv, curation)
BOOST_DESCRIBE_ENUM(FeedMode, videos, photos, hottakes, spatials, finance)
BOOST_DESCRIBE_ENUM(CreatorMode, ai, raw)

// The screens of signing in.
enum class AuthScreen { checkEmail, login, registration, passwordResetCode, passwordReset };
BOOST_DESCRIBE_ENUM(AuthScreen, checkEmail, login, registration, passwordResetCode, passwordReset)

namespace routes
{

struct Splash {
    bool operator==(const Splash &) const = default;
};
struct Onboard {
    bool operator==(const Onboard &) const = default;
};
struct Explore {
    ExploreMode mode = ExploreMode::explore;
    bool operator==(const Explore &) const = default;
};
struct Generate {
    GenerateMode mode = GenerateMode::image;
    VideoMode videoMode = VideoMode::advanced; // of the two video modes

    bool isVideo() const { return mode == GenerateMode::video || mode == GenerateMode::sphereVideo; }
    bool isSphere() const { return mode == GenerateMode::sphereVideo || mode == GenerateMode::sphereImage; }
    bool isAdvancedVideo() const { return isVideo() && videoMode == VideoMode::advanced; }
    bool operator==(const Generate &other) const
    {
        return mode == other.mode && (!isVideo() || videoMode == other.videoMode);
    }
};
struct Visualize {
    VisualizeMode mode = VisualizeMode::welcome;
    bool operator==(const Visualize &) const = default;
};
struct Adventure {
    QString category = "park"; // of the points of interest on the map
    bool operator==(const Adventure &) const = default;
};
struct Personal {
    UserMode mode = UserMode::aiArt;
    bool operator==(const Personal &) const = default;
};
struct User {
    QUuid userId;
    UserMode mode = UserMode::aiArt;
    bool operator==(const User &) const = default;
};
struct SpherePreview {
    std::optional<GeneratedImage> image;
    std::optional<GeneratedVideo::Micro> video;
    bool operator==(const SpherePreview &) const = default;
};
struct Asset {
    QString ticker;
    bool operator==(const Asset &) const = default;
};
struct Camera {
    bool operator==(const Camera &) const = default;
};
struct EditProfile {
    bool operator==(const EditProfile &) const = default;
};
struct Pelloria {
    bool operator==(const Pelloria &) const = default;
};
struct Browser {
    bool operator==(const Browser &) const = default;
};
struct Chat {
    ChatMode mode = ChatMode::assistant;
    bool operator==(const Chat &) const = default;
};
struct Dream {
    DreamMode mode = DreamMode::art;
    bool operator==(const Dream &) const = default;
};
struct Feed {
    FeedMode mode = FeedMode::videos;
    CreatorMode creatorMode = CreatorMode::ai; // of all but finance

    bool operator==(const Feed &other) const
    {
        return mode == other.mode && (mode == FeedMode::finance || creatorMode == other.creatorMode);
    }
};
struct Onboarding { // shown by the page that signs in
    OnboardingPage page;
    bool operator==(const Onboarding &) const = default;
};
struct Auth {
    AuthScreen screen = AuthScreen::checkEmail;
    bool operator==(const Auth &) const = default;
};

} // namespace routes

using Route =
    std::variant<routes::Splash, routes::Onboard, routes::Explore, routes::Generate, routes::Visualize,
                 routes::Adventure, routes::Personal, routes::User, routes::SpherePreview, routes::Asset,
                 routes::Camera, routes::EditProfile, routes::Pelloria, routes::Browser, routes::Chat,
                 routes::Dream, routes::Feed, routes::Onboarding, routes::Auth>;

struct NextRoute {
    Route route;
};
std::shared_ptr<const NextRoute> thenOpen(const Route &route);

struct Bars {
    bool top = false;
    bool bottom = false;
    bool background = false;

    bool operator==(const Bars &) const = default;
};

struct RouteInfo {
    QString path;
    QString title = {};
    QString subtitle = {};
    QString tab = {}; // the item of the tab bar that is lit
    Bars bars = {};
    bool backward = false;        // has a control that steps back
    QString dismissesTo = {};     // or one that closes the page: the path it opens
    bool forwardBackward = false; // or one for each way
    bool hidesMenuButton = false;
};

RouteInfo describe(const Route &route);

// The route with this path; nothing for a path that names none.
std::optional<Route> routeFromPath(const QString &path);

} // namespace tindrel
