#pragma once

#include <QStringList>

namespace tindrel
{

// A language model of the public hub, and how it wants to be asked.
struct ModelConfiguration {
    QString id; // "owner/name"
    QString defaultPrompt = {};
    QStringList extraEOSTokens = {}; // which end an answer besides the model's own
    QString beforePrompt = {};       // the frame that it wants around one
    QString afterPrompt = {};

    QString idText() const { return QString("id(\"%1\")").arg(id); }
};

const ModelConfiguration &phi3Preset();
const ModelConfiguration &h2oDanubePreset();
const ModelConfiguration &wizardLMPreset();

} // namespace tindrel
