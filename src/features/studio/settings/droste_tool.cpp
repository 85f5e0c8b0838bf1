#include "features/studio/settings/droste_tool.h"

#include "services/diffusion/diffusion_engine.h"
#include "services/presenter.h"
#include "store/images/shape.h"

namespace tindrel
{

DrosteTool::DrosteTool(DiffusionEngine &engine, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_engine(engine)
    , m_presenter(presenter)
{
}

void DrosteTool::open()
{
    m_presenter.studio.open(studio::Droste{});
}

void DrosteTool::begin()
{
    KeyframeSettings settings = generation::keyframeSettings.value();
    if (!settings.droste) {
        settings.droste = Droste();
        generation::keyframeSettings.set(settings);
    }
    show(m_engine.startImage());
}

void DrosteTool::show(const QImage &image)
{
    m_latest.cancel();
    m_processedImage = image;
    emit processedImageChanged();
}

void DrosteTool::applyEffect()
{
    if (!m_engine.startImage().isNull())
        launch(process(), "fractal effect");
}

QCoro::Task<> DrosteTool::process()
{
    const auto ticket = m_latest.next();
    const Droste effect = generation::keyframeSettings.value().droste.value_or(Droste());
    // As large as a video's frames, in which the inset points are measured, and in the picture's own shape.
    const QImage image = m_engine.startImage();
    const QSize size = image.size().scaled(m_engine.imageSize(), Qt::KeepAspectRatioByExpanding);
    auto processing =
        inBackground([effect, image, size] { return effect.apply(images::resized(image, size)); });
    const QImage processed = co_await alive(this, std::move(processing));
    if (m_latest.isCurrent(ticket))
        show(processed);
}

} // namespace tindrel
