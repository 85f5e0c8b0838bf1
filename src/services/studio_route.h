#pragma once

// What the studio panel over the page shows. QML opens those without a payload by their name:
//   Presenter.studio.open("settings")

#include "records/adventure.h"
#include "records/video.h"

#include <QImage>
#include <functional>
#include <optional>
#include <variant>

namespace tindrel
{

namespace studio
{

enum class RawMode { photoLibrary, files };            // where a recording comes from
enum class GenerativeMode { fractal, latentTraverse }; // how a video is made
BOOST_DESCRIBE_ENUM(RawMode, photoLibrary, files)
BOOST_DESCRIBE_ENUM(GenerativeMode, fractal, latentTraverse)

struct Video {
    std::variant<RawMode, GenerativeMode, tindrel::Video::Create> mode; // the last is one to be published
    bool operator==(const Video &) const = default;
};
struct Draw {
    std::function<void(const QImage &)> image; // gets the drawing, or a null image
    bool operator==(const Draw &) const { return true; }
};
struct AdventureStory {
    Adventure::Global story;
    bool operator==(const AdventureStory &) const = default;
};
struct ClipInterrogator {
    bool operator==(const ClipInterrogator &) const = default;
};
struct AiSettings {
    bool operator==(const AiSettings &) const = default;
};
struct AssistantSettings {
    bool operator==(const AssistantSettings &) const = default;
};
struct Settings {
    bool operator==(const Settings &) const = default;
};
struct Pelloria {
    bool operator==(const Pelloria &) const = default;
};
struct Droste {
    bool operator==(const Droste &) const = default;
};

} // namespace studio

using StudioRoute = std::variant<studio::Video, studio::Draw, studio::AdventureStory,
                                 studio::ClipInterrogator, studio::AiSettings, studio::AssistantSettings,
                                 studio::Settings, studio::Pelloria, studio::Droste>;

QString nameOf(const StudioRoute &route);
std::optional<StudioRoute> studioRouteFromName(const QString &name);

} // namespace tindrel
