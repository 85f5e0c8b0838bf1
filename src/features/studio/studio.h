/*
 * One object holds the parts that the studio's pages share and stands behind the actions on the
 * cards of creations. Simple actions go straight to prompts or conditioning, while replacing
 * prompts and starting a video run as coroutines. QML gets the two result lists as constant
 * properties, which works because they are members and keep their address as long as the studio
 * lives.
 */
#pragma once

#include "cards/studio_actions.h"
#include "features/studio/keyframes/prompts.h"
#include "features/studio/panel/conditioning.h"
#include "features/studio/panel/prompt_panel.h"
#include "features/studio/results/results.h"
#include "features/studio/settings/droste_tool.h"
#include "features/studio/settings/run_forecast.h"

namespace tindrel
{

// The studio's long-lived parts, made once by the application.
class Studio : public QObject, public StudioActions
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Studio)
    Q_PROPERTY(tindrel::Results *images READ imageResults CONSTANT)
    Q_PROPERTY(tindrel::Results *videos READ videoResults CONSTANT)

public:
    Studio(DiffusionEngine &engine, Presenter &presenter, Router &router);

    void provideTo(QQmlEngine &qml);
    Q_INVOKABLE void load(); // what is in the libraries now

    // For the cards of creations
    void useSeed(qint64 seed) override { prompts.useSeed(seed); }
    void useTexts(const PromptSet &texts) override { prompts.useTexts(texts); }
    QCoro::Task<bool> replacePrompts(QList<PromptSet> texts) override;
    void useAsStartingImage(const QString &file) override { conditioning.useFileAsStartingImage(file); }
    void useAsControl(const QString &file) override { conditioning.useFileAsControl(file); }
    void createVideo(const GeneratedImage &image) override;

    // Not owned: all three must outlive the studio.
    DiffusionEngine &engine;
    Presenter &presenter;
    Router &router;

    // These are built from top to bottom and destroyed in reverse, so a part may rely on those
    // above it.
    Prompts prompts;
    Conditioning conditioning;
    PromptPanel panel;
    Results images;
    Results videos;
    RunForecast forecast;
    DrosteTool droste;

private:
    // The image comes by value, since a coroutine can go on after the caller's reference has
    // ended.
    QCoro::Task<> startVideoFrom(GeneratedImage image);
    void keepPlace();
    Results *imageResults() { return &images; }
    Results *videoResults() { return &videos; }
};

} // namespace tindrel
