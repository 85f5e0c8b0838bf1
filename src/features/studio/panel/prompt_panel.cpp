/*
 * Decides which controls the panel shows and starts the engine's runs. The mode follows the route,
 * the subtitle and the signals of the prompts and the conditioning. Each run first passes
 * requireModel(), which throws Cancelled when the user declines, so nothing after it happens.
 * Pictures of keyframes are drawn by two actions of their own, which write the result back to the
 * prompt by its id.
 */
#include "features/studio/panel/prompt_panel.h"

#include "features/studio/keyframes/prompts.h"
#include "features/studio/panel/conditioning.h"
#include "services/diffusion/model_folder.h"
#include "services/presenter.h"
#include "services/router.h"

namespace tindrel
{

PromptPanel::PromptPanel(DiffusionEngine &engine, Prompts &prompts, Conditioning &conditioning,
                         Presenter &presenter, const Router &router, QObject *parent)
    : QObject(parent)
    , m_engine(engine)
    , m_prompts(prompts)
    , m_conditioning(conditioning)
    , m_presenter(presenter)
    , m_router(router)
    , m_subtitle(router.subtitle())
    , m_redrawActivePrompt("Redraw", [this] { return drawActivePrompt(false); })
    , m_previewActivePrompt("Preview", [this] { return drawActivePrompt(true); })
{
    connect(&router, &Router::routeChanged, this, &PromptPanel::followRoute);
    connect(&router, &Router::titleChanged, this, &PromptPanel::followSubtitle);
    connect(&engine, &DiffusionEngine::imagesChanged, this, &PromptPanel::modesChanged);
    connect(&prompts, &Prompts::changed, this, &PromptPanel::modesChanged);
    connect(&prompts, &Prompts::begun, this, [this] { selectMode(Prompt); });
    // A picked image brings its own controls to the front; once the starting image is removed, the
    // words return.
    connect(&conditioning, &Conditioning::startingImagePicked, this, [this] { selectMode(Image); });
    connect(&conditioning, &Conditioning::startingImageRemoved, this, [this] { selectMode(Prompt); });
    connect(&conditioning, &Conditioning::controlPicked, this, [this] { selectMode(Control); });
}

// Both signals are needed, because visibleModes() depends on the mode as well: Control is listed
// while it is selected, even without a control image.
void PromptPanel::selectMode(Mode mode)
{
    if (mode == m_mode)
        return;
    m_mode = mode;
    emit modeChanged();
    emit modesChanged();
}

// Whoever opens the page, or comes back to it, begins with the words.
void PromptPanel::followRoute()
{
    const bool isOpen = m_router.routeAs<routes::Generate>() || m_router.routeAs<routes::Camera>();
    // Only the step from closed to open counts. Going from Generate to Camera keeps the mode, as
    // the panel was open before.
    if (!std::exchange(m_isOpen, isOpen) && isOpen) {
        // Taken over here so that a title change that follows the opening is not mistaken for
        // another kind of video, which would jump to the keyframes.
        m_subtitle = m_router.subtitle();
        selectMode(Prompt);
    }
    emit modesChanged();
    if (isVideoRoute() && !generation::activePrompt())
        generation::activePromptIndex.set(0); // the panel edits it in any case
    // These two modes exist on video routes only, so leaving one must not keep them selected.
    if (!isVideoRoute() && (m_mode == Keyframe || m_mode == Video))
        selectMode(Prompt);
}

// Another kind of video is another subtitle; between simple and advanced it stays.
void PromptPanel::followSubtitle()
{
    // The exchange returns the old subtitle, which is compared with the new one now in the member.
    // It stands first so that the subtitle is kept up to date on other routes too.
    if (std::exchange(m_subtitle, m_router.subtitle()) != m_subtitle && isVideoRoute())
        selectMode(Keyframe);
}

// The one whose controls are on show is always among them.
QVariantList PromptPanel::visibleModes() const
{
    // A plain picture page without a control image gets Prompt and Image; a video page gets
    // Prompt, Image, Control, Video and Keyframe, in this order.
    QVariantList modes{Prompt, Image};
    if (m_mode == Control || !m_engine.controlImage().isNull() || isVideoRoute() || is360Route())
        modes.append(Control);
    if (isVideoRoute())
        modes << Video << Keyframe;
    return modes;
}

QString PromptPanel::titleOf(Mode mode)
{
    // Without a default, so that a compiler can warn when a new mode has no title.
    switch (mode) {
    case Prompt:
        return "Prompt";
    case NegativePrompt:
        return "Negative";
    case Image:
        return "Image";
    case Control:
        return "Control";
    case Keyframe:
        return "Keyframe";
    case Video:
        return "Video";
    case Settings:
        return "Settings";
    }
    return {};
}

bool PromptPanel::isVideoRoute() const
{
    const auto *page = m_router.routeAs<routes::Generate>();
    return page && page->isVideo();
}

bool PromptPanel::is360Route() const
{
    const auto *page = m_router.routeAs<routes::Generate>();
    return page && page->isSphere();
}

bool PromptPanel::isAdvancedVideoRoute() const
{
    const auto *page = m_router.routeAs<routes::Generate>();
    return page && page->isAdvancedVideo();
}

PictureModel PromptPanel::neededModel() const
{
    // Sphere pictures need a model of their own, while sphere videos are made with the chosen one.
    return is360Route() && !isVideoRoute() ? sphereModel : generation::chosenModel();
}

// Returning means that the model is installed or that the user agreed to its download; the
// download itself is not started here. Any other outcome throws, which ends the caller as well.
QCoro::Task<> PromptPanel::requireModel()
{
    const PictureModel model = neededModel();
    if (m_engine.isModelInstalled(model))
        co_return;
    // Kept for comparison, because looking up the size takes time and the question would otherwise
    // appear over another page.
    const QString page = m_router.path();
    const QString size = co_await alive(this, askDownloadSize(model));
    if (m_router.path() != page || m_engine.busy())
        throw Cancelled(); // the page was left meanwhile, or an earlier question answered
    const QString memory = memoryNeedOf(model);
    const ToastItem question{.headline = "Large Download",
                             .message =
                                 "A one-time " + size +
                                 " download is required to generate. \n\nCarrier data charges may apply. "
                                 "\n\nWi-Fi recommended." +
                                 (memory.isEmpty() ? QString() : "\n\n" + memory),
                             .iconImage = "wifi"};
    const bool agreed = co_await alive(this, m_presenter.confirm(question));
    if (!agreed)
        throw Cancelled();
}

void PromptPanel::startGeneration()
{
    if (!m_engine.busy())
        launch(generateAnew(), "generation");
}

QCoro::Task<> PromptPanel::generateAnew()
{
    // The model comes first: if its download is declined, the seed and the lent pictures are still
    // as they were.
    co_await alive(this, requireModel());
    generation::randomizeSeed();
    m_conditioning.takeBack();
    co_await generate();
}

void PromptPanel::redraw()
{
    if (!m_engine.busy())
        launch(generateAgain(), "generation");
}

// Unlike generateAnew(), this keeps the seed and what was lent, so that the same picture can be
// made again.
QCoro::Task<> PromptPanel::generateAgain()
{
    co_await alive(this, requireModel());
    co_await generate();
}

// What goes wrong stands on the job board.
QCoro::Task<> PromptPanel::generate()
{
    const GenerationPrompt prompt = generation::promptOfPicture(m_prompts.edited().id);
    if (is360Route())
        co_await m_engine.generateSphereImage(prompt);
    else
        co_await m_engine.generateImage(prompt);
}

void PromptPanel::confirmRender()
{
    if (!m_engine.busy())
        launch(render(), "rendering");
}

QCoro::Task<> PromptPanel::render()
{
    // The checks that can refuse come before the questions, so nobody confirms a movie that cannot
    // be rendered.
    if (const PictureModel model = neededModel(); !rendersVideos(model)) {
        m_presenter.explain({.headline = nameOfModel(model) + " can't render videos",
                             .message = "Choose a Strovian 3.0 model.",
                             .iconImage = "circles"});
        co_return;
    }
    // Applies only while control is switched on; with it off the run goes ahead without a starting
    // image.
    const bool hasOnlyControl = m_engine.startImage().isNull() && !m_engine.controlImage().isNull();
    if (hasOnlyControl && generation::enableControl.value()) {
        m_presenter.explain({.headline = "No starting image",
                             .message =
                                 "A control image steers a picture that is there already. Choose one under "
                                 "\"Image\", or switch \"Control\" off under \"Video\".",
                             .iconImage = "photo"});
        co_return;
    }
    const QString message =
        QString("Rendering a movie for %1 frames. Proceed?").arg(generation::frameCount.value());
    const ToastItem question{.headline = "Render Movie", .message = message, .iconImage = "circles"};
    const bool agreed = co_await alive(this, m_presenter.confirm(question));
    if (!agreed)
        co_return;
    // Asked only after the movie is confirmed. Declining here ends the run by Cancelled instead of
    // a plain return.
    co_await alive(this, requireModel());
    co_await m_engine.generateVideo(is360Route());
}

void PromptPanel::toggleAutopilot()
{
    if (!m_engine.autopilot()) {
        launch(engageAutopilot(), "autopilot");
        return;
    }
    m_engine.stopAutopilot();
    m_presenter.showNotification({.headline = "Autopilot will disengage after this image completes.",
                                  .iconImage = "arrow.triangle.2.circlepath"});
}

QCoro::Task<> PromptPanel::engageAutopilot()
{
    // As with a new picture, a declined download leaves the seed untouched, and the autopilot
    // stays off.
    co_await alive(this, requireModel());
    generation::randomizeSeed();
    m_engine.startAutopilot(is360Route(), m_prompts.edited().id);
}

// Draws the active keyframe, with its own seed or a new one, and does nothing where none is
// active.
QCoro::Task<> PromptPanel::drawActivePrompt(bool withNewSeed)
{
    const int active = m_prompts.activeIndex();
    if (active < 0)
        co_return;
    co_await alive(this, requireModel());
    // Read after the model question, during which another keyframe may have been selected. The
    // picture goes to this id even if the selection changes while it is drawn, and is dropped if
    // the keyframe was removed.
    const QUuid id = m_prompts.edited().id;
    // Stored in the prompt before drawing, since the engine is given the prompt as it is read from
    // the list afterwards.
    if (withNewSeed)
        m_prompts.change(id, [](GenerationPrompt &prompt) { prompt.seed = randomSeed(); });
    const GeneratedImage image = co_await alive(this, m_engine.generateImage(m_prompts.edited()));
    m_prompts.change(id, [&](GenerationPrompt &prompt) { prompt.generatedImage = image; });
}

} // namespace tindrel
