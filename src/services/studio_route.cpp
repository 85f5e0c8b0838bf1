#include "services/studio_route.h"

#include "core/overloaded.h"

namespace tindrel
{

namespace
{

using namespace studio;

QString name(const studio::Video &video)
{
    return "video/" + std::visit(Overloaded{[](const tindrel::Video::Create &) { return QString("publish"); },
                                            [](auto mode) { return nameOf(mode); }},
                                 video.mode);
}
QString name(const Draw &)
{
    return "draw";
}
QString name(const AdventureStory &)
{
    return "adventureStory";
}
QString name(const ClipInterrogator &)
{
    return "clipInterrogator";
}
QString name(const AiSettings &)
{
    return "aiSettings";
}
QString name(const AssistantSettings &)
{
    return "assistantSettings";
}
QString name(const Settings &)
{
    return "settings";
}
QString name(const Pelloria &)
{
    return "pelloria";
}
QString name(const Droste &)
{
    return "droste";
}

} // namespace

QString nameOf(const StudioRoute &route)
{
    return std::visit([](const auto &page) { return name(page); }, route);
}

std::optional<StudioRoute> studioRouteFromName(const QString &name)
{
    for (const StudioRoute &route :
         {StudioRoute(studio::Video{RawMode::photoLibrary}), StudioRoute(studio::Video{RawMode::files}),
          StudioRoute(studio::Video{GenerativeMode::fractal}),
          StudioRoute(studio::Video{GenerativeMode::latentTraverse}), StudioRoute(ClipInterrogator{}),
          StudioRoute(AiSettings{}), StudioRoute(AssistantSettings{}), StudioRoute(Settings{}),
          StudioRoute(Pelloria{}), StudioRoute(Droste{})})
        if (nameOf(route) == name)
            return route;
    return std::nullopt;
}

} // namespace tindrel
