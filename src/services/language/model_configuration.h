#pragma once

#include <QStringList>

namespace tindrel
{

// A language model of the public hub, and how it wants to be asked.
struct ModelConfiguration {
    QString id; // "owner/name"
    QString defaultPrompt = {};
    QStringList extraEOSTokens = {}; // which end an answer besides the model's own
    // Around a prompt: "%1" is where it stands.
    QString promptFrame = "%1";

    QString prepare(const QString &prompt) const;
    QString idText() const { return QString("id(\"%1\")").arg(id); }
};

const ModelConfiguration &phi3Preset();
const ModelConfiguration &h2oDanubePreset();
const ModelConfiguration &wizardLMPreset();

} // namespace tindrel
