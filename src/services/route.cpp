#include "services/route.h"

#include "records/point_of_interest.h"

#include <QStringList>

namespace tindrel
{

namespace
{

using namespace routes;

constexpr Bars bothBars{true, true, true};

QString pathOf(const Generate &route)
{
    const QString path = "generate/" + nameOf(route.mode);
    return route.isVideo() ? path + "/" + nameOf(route.videoMode) : path;
}

RouteInfo info(const Splash &)
{
    return {"splash"};
}

RouteInfo info(const Onboard &)
{
    return {"onboard"};
}

RouteInfo info(const Explore &route)
{
    static const QHash<ExploreMode, QString> subtitles{
        {ExploreMode::image, "Images"}, {ExploreMode::video, "Videos"}, {ExploreMode::spheres, "Spheres"}};
    return {"explore/" + nameOf(route.mode), "Explore", subtitles.value(route.mode), "explore", bothBars};
}

RouteInfo info(const Generate &route)
{
    static const QHash<GenerateMode, QString> subtitles{{GenerateMode::video, "Video"},
                                                        {GenerateMode::sphereVideo, "Sphere Video"},
                                                        {GenerateMode::image, "Image"},
                                                        {GenerateMode::sphereImage, "Sphere Image"}};
    return {pathOf(route), "Generate", subtitles.value(route.mode), "generate", bothBars};
}

RouteInfo info(const Visualize &route)
{
    static const QHash<VisualizeMode, QString> subtitles{{VisualizeMode::synthetic, "[Synthetic]"},
                                                         {VisualizeMode::raw, "[RAW]"},
                                                         {VisualizeMode::mixed, "Mixed"}};
    RouteInfo info{"visualize/" + nameOf(route.mode), "Visualize", subtitles.value(route.mode), "visualize",
                   bothBars};
    if (route.mode != VisualizeMode::welcome) {
        info.bars = {.top = true};
        info.dismissesTo = "visualize/welcome";
    }
    return info;
}

RouteInfo info(const Adventure &route)
{
    const QString places = PointOfInterestCategory::named(route.category).displayName;
    return {"adventure/" + route.category, "Adventure", places, "adventure", bothBars};
}

RouteInfo info(const Personal &route)
{
    return {"personal/" + nameOf(route.mode), {}, {}, "personal", bothBars, true};
}

RouteInfo info(const routes::User &route)
{
    const QString id = idText(route.userId);
    return {"user/" + id + "/" + nameOf(route.mode), {}, {}, {}, bothBars, true};
}

RouteInfo info(const SpherePreview &route)
{
    const QString studio = route.image ? "generate/sphereImage" : "generate/sphereVideo/advanced";
    return {"spherePreview", "Sphere", {}, {}, bothBars, false, studio};
}

RouteInfo info(const Asset &route)
{
    return {"asset/" + route.ticker, route.ticker, {}, {}, bothBars, true};
}

RouteInfo info(const Camera &)
{
    return {"camera", {}, {}, "camera", bothBars};
}

RouteInfo info(const EditProfile &)
{
    return {"editProfile", "Edit Profile", {}, {}, bothBars, true};
}

RouteInfo info(const Pelloria &)
{
    return {"pelloria", "Pelloria", "Harmonize your brainwaves", {}, bothBars};
}

RouteInfo info(const Browser &)
{
    return {"browser", {}, {}, {}, {}, false, "explore/explore"};
}

RouteInfo info(const Chat &route)
{
    return {"chat/" + nameOf(route.mode), {}, {}, "camera", bothBars};
}

RouteInfo info(const routes::Dream &route)
{
    const bool isFullSize = route.mode == DreamMode::pelloria || route.mode == DreamMode::tv;
    return {.path = "dream/" + nameOf(route.mode), .bars = {true, true, !isFullSize}};
}

RouteInfo info(const routes::Feed &route)
{
    const bool isFullSize = route.mode == FeedMode::videos || route.mode == FeedMode::spatials;
    const QString creator = route.mode == FeedMode::finance ? "" : "/" + nameOf(route.creatorMode);
    return {.path = "feed/" + nameOf(route.mode) + creator, .bars = {true, true, !isFullSize}};
}

RouteInfo info(const Onboarding &)
{
    return {"auth/onboarding"};
}

RouteInfo info(const Auth &route)
{
    return {"auth/" + nameOf(route.screen)};
}

// The segments after the first one, each read as what the route needs; a missing one keeps its default.
class Segments
{
public:
    explicit Segments(const QString &path) : m_segments(path.split('/')) {}

    const QString &first() const { return m_segments.constFirst(); }
    QString text(int index, const QString &otherwise = {}) const
    {
        return m_segments.value(index, otherwise);
    }
    bool atMost(int count) const { return m_segments.size() <= count; }

    template <typename Mode>
    Mode mode(int index, Mode otherwise) const
    {
        return m_segments.size() > index ? decode<Mode>(m_segments.at(index)) : otherwise;
    }

private:
    QStringList m_segments;
};

std::optional<Route> read(const Segments &path)
{
    const QString &first = path.first();
    if (first == "explore" && path.atMost(2))
        return Explore{path.mode(1, ExploreMode::explore)};
    if (first == "generate" && path.atMost(3))
        return Generate{path.mode(1, GenerateMode::image), path.mode(2, VideoMode::advanced)};
    if (first == "visualize" && path.atMost(2))
        return Visualize{path.mode(1, VisualizeMode::welcome)};
    if (first == "adventure" && path.atMost(2))
        return Adventure{path.text(1, Adventure().category)};
    if (first == "personal" && path.atMost(2))
        return Personal{path.mode(1, UserMode::aiArt)};
    if (first == "chat" && path.atMost(2))
        return Chat{path.mode(1, ChatMode::assistant)};
    if (first == "dream" && path.atMost(2))
        return routes::Dream{path.mode(1, DreamMode::art)};
    if (first == "feed" && path.atMost(3))
        return routes::Feed{path.mode(1, FeedMode::videos), path.mode(2, CreatorMode::ai)};
    if (first == "asset" && path.atMost(2) && !path.text(1).isEmpty())
        return Asset{path.text(1)};
    if (first == "auth" && path.atMost(2))
        return Auth{path.mode(1, AuthScreen::checkEmail)};
    if (first == "user" && path.atMost(3)) {
        const QUuid id(path.text(1));
        return id.isNull() ? std::nullopt
                           : std::optional<Route>(routes::User{id, path.mode(2, UserMode::aiArt)});
    }
    if (!path.atMost(1))
        return std::nullopt;

    static const QHash<QString, Route> plain{{"splash", Splash{}},     {"onboard", Onboard{}},
                                             {"camera", Camera{}},     {"editProfile", EditProfile{}},
                                             {"pelloria", Pelloria{}}, {"browser", Browser{}}};
    const auto found = plain.constFind(first);
    return found == plain.constEnd() ? std::nullopt : std::optional<Route>(*found);
}

} // namespace

std::shared_ptr<const NextRoute> thenOpen(const Route &route)
{
    return std::make_shared<NextRoute>(NextRoute{route});
}

RouteInfo describe(const Route &route)
{
    return std::visit([](const auto &page) { return info(page); }, route);
}

std::optional<Route> routeFromPath(const QString &path)
{
    try {
        return read(Segments(path));
    } catch (const CodingError &) {
        return std::nullopt; // a mode that does not exist
    }
}

} // namespace tindrel
