#pragma once

#include "core/setting.h"

#include <QImage>

namespace tindrel
{

struct PromptSet {
    QString prompt;
    QString negativePrompt;
    bool operator==(const PromptSet &) const = default;
};
BOOST_DESCRIBE_STRUCT(PromptSet, (), (prompt, negativePrompt))

// A titled prompt that can stand in for the user's own.
struct Preset {
    QString title = "None";
    PromptSet promptSet;
    qint64 id = -1; // -1: no preset
    bool operator==(const Preset &) const = default;

    QImage thumbnail() const { return QImage(QString(":/presets/preset-%1.jpeg").arg(id)); } // null: none
};
BOOST_DESCRIBE_STRUCT(Preset, (), (title, promptSet, id))

inline const Setting<Preset> activePreset{"active_preset"};

} // namespace tindrel
