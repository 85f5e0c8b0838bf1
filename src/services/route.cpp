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
    bool end() const { return m_next >= m_segments.size(); }
    QString text(const QString &otherwise = {}) { return end() ? otherwise : m_segments.at(m_next++); }

    template <typename Mode>
    Mode mode(Mode otherwise)
    {
        return end() ? otherwise : decode<Mode>(m_segments.at(m_next++));
    }

private:
    QStringList m_segments;
    qsizetype m_next = 1;
};

// A route with fields has one of these. What they don't know has no path to be opened by.

std::optional<Route> read(Segments &path, const Explore &usual)
{
    return Explore{path.mode(usual.mode)};
}

std::optional<Route> read(Segments &path, const Generate &usual)
{
    const GenerateMode mode = path.mode(usual.mode);
    return Generate{mode, path.mode(usual.videoMode)};
}

std::optional<Route> read(Segments &path, const Visualize &usual)
{
    return Visualize{path.mode(usual.mode)};
}

std::optional<Route> read(Segments &path, const Adventure &usual)
{
    return Adventure{path.text(usual.category)};
}

std::optional<Route> read(Segments &path, const Personal &usual)
{
    return Personal{path.mode(usual.mode)};
}

std::optional<Route> read(Segments &path, const routes::User &usual)
{
    const QUuid id(path.text());
    if (id.isNull())
        return std::nullopt;
    return routes::User{id, path.mode(usual.mode)};
}

std::optional<Route> read(Segments &, const SpherePreview &)
{
    return std::nullopt;
}

std::optional<Route> read(Segments &path, const Asset &)
{
    const QString ticker = path.text();
    return ticker.isEmpty() ? std::nullopt : std::optional<Route>(Asset{ticker});
}

std::optional<Route> read(Segments &path, const Chat &usual)
{
    return Chat{path.mode(usual.mode)};
}

std::optional<Route> read(Segments &path, const routes::Dream &usual)
{
    return routes::Dream{path.mode(usual.mode)};
}

std::optional<Route> read(Segments &path, const routes::Feed &usual)
{
    const FeedMode mode = path.mode(usual.mode);
    return routes::Feed{mode, path.mode(usual.creatorMode)};
}

std::optional<Route> read(Segments &, const Onboarding &)
{
    return std::nullopt;
}

std::optional<Route> read(Segments &path, const Auth &usual)
{
    return Auth{path.mode(usual.screen)};
}

template <typename Plain>
    requires std::is_empty_v<Plain>
std::optional<Route> read(Segments &, const Plain &route)
{
    return route;
}

template <typename Kind>
std::optional<Route> readAs(const QString &path)
{
    Segments segments(path);
    if (segments.first() != Segments(info(Kind()).path).first())
        return std::nullopt;
    const std::optional<Route> route = read(segments, Kind());
    return segments.end() ? route : std::nullopt;
}

template <typename... Kinds>
std::optional<Route> readAny(const QString &path, const std::variant<Kinds...> &)
{
    std::optional<Route> route;
    (void)((route = readAs<Kinds>(path)) || ...);
    return route;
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
        return readAny(path, Route());
    } catch (const CodingError &) {
        return std::nullopt; // a mode that does not exist
    }
}

} // namespace tindrel
