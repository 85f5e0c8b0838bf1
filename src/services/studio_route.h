#pragma once

// What the studio panel over the page shows. QML opens those without a payload by their name:
//   Presenter.openStudio("settings")

#include "records/adventure.h"

#include <QImage>
#include <functional>
#include <optional>
#include <variant>

namespace tindrel
{

namespace studio
{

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
struct Droste {
    bool operator==(const Droste &) const = default;
};

} // namespace studio

using StudioRoute =
    std::variant<studio::Draw, studio::AdventureStory, studio::ClipInterrogator, studio::AiSettings,
                 studio::AssistantSettings, studio::Settings, studio::Droste>;

QString nameOf(const StudioRoute &route);
std::optional<StudioRoute> studioRouteFromName(const QString &name);

} // namespace tindrel
