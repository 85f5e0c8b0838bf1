#pragma once

#include "services/diffusion/diffusion_engine.h"
#include "services/user_action.h"

namespace tindrel
{

class Conditioning;
class Presenter;
class Prompts;
class Router;

// What the prompt panel shows, and the runs that its buttons start. The route says what is made: a picture, a
// video, each flat or all around.
class PromptPanel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(PromptPanel)
    Q_PROPERTY(Mode mode READ mode WRITE selectMode NOTIFY modeChanged)
    Q_PROPERTY(QVariantList visibleModes READ visibleModes NOTIFY modesChanged)
    Q_PROPERTY(bool isVideoRoute READ isVideoRoute NOTIFY modesChanged)
    Q_PROPERTY(bool is360Route READ is360Route NOTIFY modesChanged)
    Q_PROPERTY(bool isAdvancedVideoRoute READ isAdvancedVideoRoute NOTIFY modesChanged)
    Q_PROPERTY(tindrel::UserAction *redrawActivePrompt READ redrawActivePrompt CONSTANT)
    Q_PROPERTY(tindrel::UserAction *previewActivePrompt READ previewActivePrompt CONSTANT)

public:
    enum Mode { Prompt, NegativePrompt, Image, Control, Keyframe, Video, Settings };
    Q_ENUM(Mode)

    PromptPanel(DiffusionEngine &engine, Prompts &prompts, Conditioning &conditioning, Presenter &presenter,
                const Router &router, QObject *parent = nullptr);

    Mode mode() const { return m_mode; }
    void selectMode(Mode mode);
    QVariantList visibleModes() const;
    Q_INVOKABLE static QString titleOf(Mode mode);

    bool isVideoRoute() const;
    bool is360Route() const;
    bool isAdvancedVideoRoute() const;

    // Each first asks about the download of a model that is missing.
    Q_INVOKABLE void startGeneration(); // with a new seed
    Q_INVOKABLE void redraw();          // with the same one
    Q_INVOKABLE void confirmRender();
    Q_INVOKABLE void toggleAutopilot();
    UserAction *redrawActivePrompt() { return &m_redrawActivePrompt; }
    UserAction *previewActivePrompt() { return &m_previewActivePrompt; }

signals:
    void modeChanged();
    void modesChanged();

private:
    void followRoute();
    void followSubtitle();
    PictureModel neededModel() const;
    QCoro::Task<> requireModel(); // throws Cancelled when the user declines
    QCoro::Task<> generateAnew();
    QCoro::Task<> generateAgain();
    QCoro::Task<> generate();
    QCoro::Task<> render();
    QCoro::Task<> engageAutopilot();
    QCoro::Task<> drawActivePrompt(bool withNewSeed);

    DiffusionEngine &m_engine;
    Prompts &m_prompts;
    Conditioning &m_conditioning;
    Presenter &m_presenter;
    const Router &m_router;
    Mode m_mode = Prompt;
    bool m_isOpen = false;
    QString m_subtitle;
    UserAction m_redrawActivePrompt;
    UserAction m_previewActivePrompt;
};

} // namespace tindrel
