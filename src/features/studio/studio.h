#pragma once

#include "features/studio/keyframes/prompts.h"
#include "features/studio/panel/conditioning.h"
#include "features/studio/panel/prompt_panel.h"
#include "features/studio/results/results.h"
#include "features/studio/results/sharing.h"
#include "features/studio/settings/droste_tool.h"
#include "features/studio/settings/run_forecast.h"
#include "services/creations/creations.h"

namespace tindrel
{

class Downloads;
class Feeds;
class Network;

// The studio's long-lived parts, made once by the application.
class Studio : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Studio)
    Q_PROPERTY(tindrel::Results *images READ imageResults CONSTANT)
    Q_PROPERTY(tindrel::Results *videos READ videoResults CONSTANT)

public:
    Studio(Network &network, Uploads &uploads, Downloads &downloads, Feeds &feeds, DiffusionEngine &engine,
           Presenter &presenter, Router &router);

    void provideTo(QQmlEngine &qml);
    Q_INVOKABLE void load(); // what is in the libraries now

    // Makes a picture the start of a video, and opens the page for it.
    QCoro::Task<> createVideo(GeneratedImage image);

    Network &network;
    DiffusionEngine &engine;
    Presenter &presenter;
    Router &router;

    Creations creations;
    Sharing sharing;
    Prompts prompts;
    Conditioning conditioning;
    PromptPanel panel;
    Results images;
    Results videos;
    RunForecast forecast;
    DrosteTool droste;

private:
    void keepPlace();
    Results *imageResults() { return &images; }
    Results *videoResults() { return &videos; }
};

} // namespace tindrel
