#include "features/studio/panel/conditioning.h"

#include "services/choose_picture.h"
#include "services/presenter.h"
#include "store/images/lines.h"
#include "store/images/picture_file.h"
#include "store/images/shape.h"
#include "store/images/tone.h"

namespace tindrel
{

Conditioning::Conditioning(DiffusionEngine &engine, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_engine(engine)
    , m_presenter(presenter)
{
    connect(&engine, &DiffusionEngine::imagesChanged, this, &Conditioning::imagesChanged);
}

void Conditioning::pickImage()
{
    launch(pickStartingImage(), "picking of a starting image");
}

void Conditioning::pickControl()
{
    launch(pickControlImage(), "picking of a control image");
}

QCoro::Task<> Conditioning::pickStartingImage()
{
    const QImage image = co_await alive(this, choosePicture(m_presenter));
    setStartingImage(image);
    emit startingImagePicked();
}

QCoro::Task<> Conditioning::pickControlImage()
{
    const QImage image = co_await alive(this, choosePicture(m_presenter));
    if (generation::rawControlInput.value()) {
        setControl(image, image);
    } else {
        const auto ticket = m_control.next();
        const QImage edges = co_await alive(this, inBackground([image] { return images::edges(image); }));
        if (!m_control.isCurrent(ticket))
            co_return;
        setControl(edges, image);
    }
    emit controlPicked();
}

void Conditioning::openSketch()
{
    m_presenter.openStudioRoute(studio::Draw{[self = QPointer(this)](const QImage &drawing) {
        if (!self)
            return;
        self->setControl(drawing, drawing);
        self->m_presenter.closeStudio();
    }});
}

void Conditioning::useFileAsStartingImage(const QString &file)
{
    m_presenter.run("Could not use this image", useFile(file, &Conditioning::setStartingImage));
}

void Conditioning::useFileAsControl(const QString &file)
{
    m_presenter.run("Could not use this image", useFile(file, &Conditioning::setControlImage));
}

// A result of an earlier run, at the size of the next one.
QCoro::Task<> Conditioning::useFile(QString file, void (Conditioning::*use)(const QImage &))
{
    auto reading = inBackground([file, size = m_engine.imageSize()] {
        return images::resized(images::readPicture(file, size), size);
    });
    const QImage image = co_await alive(this, std::move(reading));
    (this->*use)(image);
}

void Conditioning::setStartingImage(const QImage &image)
{
    m_startingImageIsLent = false;
    m_engine.setStartImage(image);
}

void Conditioning::setControlImage(const QImage &image)
{
    setControl(image, image);
}

void Conditioning::setControl(const QImage &shown, const QImage &original)
{
    m_control.cancel();
    m_controlIsLent = false;
    m_originalControl = original;
    m_engine.setControlImage(shown);
}

void Conditioning::lend(const QImage &image)
{
    setStartingImage(image);
    setControlImage(image);
    m_startingImageIsLent = true;
    m_controlIsLent = true;
}

void Conditioning::takeBack()
{
    if (m_controlIsLent)
        removeControlImage();
    if (m_startingImageIsLent)
        setStartingImage({});
}

void Conditioning::removeStartingImage()
{
    setStartingImage({});
    emit startingImageRemoved();
}

void Conditioning::removeControlImage()
{
    setControl({}, {});
}

void Conditioning::invertControlImage()
{
    setControl(images::inverted(m_engine.controlImage()), m_originalControl);
}

void Conditioning::applyThreshold(double threshold)
{
    if (m_originalControl.isNull())
        return;
    generation::edgeThreshold.set(threshold);
    launch(drawLines(), "line drawing");
}

void Conditioning::applyContrast(double contrast)
{
    if (m_originalControl.isNull())
        return;
    generation::edgeContrast.set(contrast);
    launch(drawLines(), "line drawing");
}

QCoro::Task<> Conditioning::drawLines()
{
    const auto ticket = m_control.next();
    auto drawing =
        inBackground([original = m_originalControl, contrast = float(generation::edgeContrast.value()),
                      threshold = float(generation::edgeThreshold.value())] {
            return images::resized(images::lineArt(original, contrast, threshold), {512, 512});
        });
    const QImage lines = co_await alive(this, std::move(drawing));
    if (m_control.isCurrent(ticket))
        setControl(lines, m_originalControl);
}

} // namespace tindrel
