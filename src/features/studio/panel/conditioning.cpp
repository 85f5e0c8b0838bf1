/*
 * Brings pictures from files, sketches and earlier creations into the diffusion engine, as its
 * starting image or its control image. Slow work runs in coroutines that draw a ticket for their
 * image and drop the result if the ticket is no longer current. Every way in ends in
 * setStartingImage() or setControl(), which also outdate pending tickets and end a loan. The
 * control picture is kept unfiltered beside the engine's, so that its lines can be drawn anew with
 * other values.
 */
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
    const QString file = co_await alive(this, choosePictureFile(m_presenter));
    // Drawn after the dialog returns, so that an open dialog does not outdate work on an earlier
    // choice.
    const auto ticket = m_startingImage.next();
    const QImage image = co_await alive(this, openPicture(file, m_presenter));
    if (!m_startingImage.isCurrent(ticket))
        co_return;
    setStartingImage(image);
    emit startingImagePicked();
}

QCoro::Task<> Conditioning::pickControlImage()
{
    const QString file = co_await alive(this, choosePictureFile(m_presenter));
    const auto ticket = m_control.next();
    const QImage image = co_await alive(this, openPicture(file, m_presenter));
    // Read once: the drawing and the flag given to setControl() must agree even if the setting
    // changes while the edges are drawn.
    const bool staysPhoto = generation::rawControlInput.value();
    auto drawing = inBackground([image, staysPhoto] { return staysPhoto ? image : images::edges(image); });
    const QImage shown = co_await alive(this, std::move(drawing));
    if (!m_control.isCurrent(ticket))
        co_return;
    setControl(shown, image, staysPhoto);
    emit controlPicked();
}

void Conditioning::openSketch()
{
    // The studio keeps this callback, so it holds a guarded pointer and does nothing once this
    // object is gone. A sketch is its own original and no photo.
    m_presenter.studio.open(studio::Draw{[self = QPointer(this)](const QImage &drawing) {
        if (!self)
            return;
        self->setControl(drawing, drawing);
        self->m_presenter.studio.close();
    }});
}

void Conditioning::useFileAsStartingImage(const QString &file)
{
    m_presenter.run("Could not use this image",
                    useFile(file, m_startingImage, &Conditioning::setStartingImage));
}

void Conditioning::useFileAsControl(const QString &file)
{
    m_presenter.run("Could not use this image", useFile(file, m_control, &Conditioning::setControlPhoto));
}

// An earlier creation, with no more pixels than the next one needs.
QCoro::Task<> Conditioning::useFile(QString file, Latest &choice, void (Conditioning::*use)(const QImage &))
{
    // The ticket is drawn before reading starts, so of two files used in quick succession the
    // later one wins, whichever is read first. The image size is taken here, outside the
    // background work.
    const auto ticket = choice.next();
    auto reading =
        inBackground([file, size = m_engine.imageSize()] { return images::readPicture(file, size); });
    const QImage image = co_await alive(this, std::move(reading));
    if (choice.isCurrent(ticket))
        (this->*use)(image);
}

void Conditioning::setStartingImage(const QImage &image)
{
    // Setting an image outdates what is still being read, and so does removing one: a slow file
    // cannot fill the place again after it was emptied.
    m_startingImage.cancel();
    m_startingImageIsLent = false;
    m_engine.setStartImage(image);
}

void Conditioning::setControlPhoto(const QImage &image)
{
    setControl(image, image, true);
}

// What is shown may be filtered, while the original is what later line drawings start from. A
// caller may pass m_originalControl itself, which then stays as it is.
void Conditioning::setControl(const QImage &shown, const QImage &original, bool isPhoto)
{
    m_control.cancel();
    m_controlIsLent = false;
    m_originalControl = original;
    m_engine.setControlImage(shown, isPhoto);
}

void Conditioning::lend(const QImage &image)
{
    setStartingImage(image);
    setControlPhoto(image);
    // The flags come last because both setters clear them.
    m_startingImageIsLent = true;
    m_controlIsLent = true;
}

// Only what is still lent goes. A picture chosen after lend() cleared its flag in the setter and
// therefore stays, even if the other one is removed.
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
    // Inverts what is on show and keeps the original, so the next change of threshold or contrast
    // draws from the original and the inversion is gone.
    setControl(images::inverted(m_engine.controlImage()), m_originalControl, m_engine.controlIsPhoto());
}

void Conditioning::applyThreshold(double threshold)
{
    // Without a control picture the setting is not stored either.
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

// Starts from the original each time, so that repeated changes do not pile up. While a slider
// moves, each call outdates the drawing before it, and only the last result is shown.
QCoro::Task<> Conditioning::drawLines()
{
    const auto ticket = m_control.next();
    auto drawing =
        inBackground([original = m_originalControl, contrast = float(generation::edgeContrast.value()),
                      threshold = float(generation::edgeThreshold.value())] {
            return images::scaledToCoverCentred(images::lineArt(original, contrast, threshold), {512, 512});
        });
    const QImage lines = co_await alive(this, std::move(drawing));
    if (m_control.isCurrent(ticket))
        setControl(lines, m_originalControl);
}

} // namespace tindrel
