#include "features/studio/studio.h"

#include "services/presenter.h"
#include "services/router.h"
#include "store/images/picture_file.h"

namespace tindrel
{

Studio::Studio(DiffusionEngine &engine, Presenter &presenter, Router &router)
    : engine(engine)
    , presenter(presenter)
    , router(router)
    , prompts(router, presenter)
    , conditioning(engine, presenter)
    , panel(engine, prompts, conditioning, presenter, router)
    , images(*engine.images(), router)
    , videos(*engine.videos(), router)
    , forecast(engine)
    , droste(engine, presenter)
{
    connect(&engine, &DiffusionEngine::busyChanged, this, &Studio::keepPlace);
}

void Studio::provideTo(QQmlEngine &qml)
{
    provide(qml, this);
    provide(qml, &prompts);
    provide(qml, &conditioning);
    provide(qml, &panel);
    provide(qml, &forecast);
    provide(qml, &droste);
}

// For what is being made, where it will appear.
void Studio::keepPlace()
{
    if (!engine.busy()) {
        images.stopAwaiting();
        videos.stopAwaiting();
    } else {
        Results &results = engine.mode() == generation::Mode::latentVideo ? videos : images;
        results.await(engine.makes360());
    }
}

void Studio::load()
{
    launch(engine.images()->load(), "loading of pictures");
    launch(engine.videos()->load(), "loading of videos");
}

void Studio::createVideo(const GeneratedImage &image)
{
    presenter.run("Could not create video", startVideoFrom(image));
}

QCoro::Task<bool> Studio::replacePrompts(QList<PromptSet> texts)
{
    if (prompts.writtenCount() > 0) {
        const ToastItem question{.headline = "Use Settings",
                                 .message = "All keyframes will be replaced.  This cannot be undone.",
                                 .iconImage = "gearshape.arrow.triangle.2.circlepath",
                                 .destructive = true};
        const bool agreed = co_await alive(this, presenter.confirm(question));
        if (!agreed)
            co_return false;
    }
    prompts.replaceAll(texts);
    co_return true;
}

// The picture begins the video, and the page for it opens.
QCoro::Task<> Studio::startVideoFrom(GeneratedImage image)
{
    if (prompts.writtenCount() > 1) {
        const ToastItem question{.headline = "Create Video",
                                 .message =
                                     "The texts of all keyframes will be replaced.  This cannot be undone.",
                                 .iconImage = "circles",
                                 .destructive = true};
        const bool agreed = co_await alive(this, presenter.confirm(question));
        if (!agreed)
            co_return;
    }
    auto reading = inBackground([file = image.imageFile()] { return images::readPicture(file); });
    const QImage picture = co_await alive(this, std::move(reading));
    conditioning.lend(picture);
    prompts.startFrom(image);
    const bool is360 = image.is360.value_or(false);
    router.open(routes::Generate{is360 ? GenerateMode::sphereVideo : GenerateMode::video});
}

} // namespace tindrel
