/*
 * Takes a chosen picture through encoding, upload and prediction, and offers the text that comes
 * back. Each choice draws a ticket from m_choice, and the steps check it after waiting, so an
 * overtaken run ends by itself. begin() clears engine and loading state for a new picture or for
 * none. Leaving the page leads to startOver(), which makes the current ticket stale as well.
 */
#include "features/studio/interrogator/image_to_text.h"

#include "core/background.h"
#include "features/studio/keyframes/prompts.h"
#include "services/choose_picture.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/uploads.h"
#include "store/images/picture_file.h"

namespace tindrel
{

ImageToText::ImageToText(RequestClient &client, Uploads &uploads, Presenter &presenter, Prompts &prompts,
                         QObject *parent)
    : QObject(parent)
    , m_uploads(uploads)
    , m_presenter(presenter)
    , m_prompts(prompts)
    , m_engine(client)
{
    connect(&m_engine, &DreamEngine::responseChanged, this, &ImageToText::changed);
    connect(&presenter.studio, &StudioPanel::changed, this, &ImageToText::followPage);
}

ImageToText *ImageToText::create(QQmlEngine *engine, QJSEngine *)
{
    return new ImageToText(provided<Network>(engine)->client, *provided<Uploads>(engine),
                           *provided<Presenter>(engine), *provided<Prompts>(engine));
}

void ImageToText::selectImage()
{
    launch(select(), "choice of a picture to describe");
}

QCoro::Task<> ImageToText::select()
{
    // Drawn before the wait, so the order of the requests counts and not that of the answers.
    const Latest::Ticket choice = m_choice.next();
    const QImage image = co_await alive(this, choosePicture(m_presenter));
    if (!m_choice.isCurrent(choice))
        co_return;
    begin(image);
    m_loading.run(describe(image, choice), [](const QString &) {});
}

QCoro::Task<QString> ImageToText::describe(QImage image, Latest::Ticket choice)
{
    constexpr int quality = 68;
    // The lambda holds its own QImage, independent of m_image, which may change meanwhile.
    auto encoding = inBackground([image] { return images::encoded(image, "jpeg", quality); });
    const QByteArray jpeg = co_await alive(this, std::move(encoding));
    const Upload upload{"Uploading Image", MediaType::image, idText(QUuid::createUuid()), jpeg};
    const QString address = co_await alive(this, m_uploads.upload(upload));
    // All runs share m_engine. Without this check an overtaken one would put its address over that
    // of the newer picture.
    if (!m_choice.isCurrent(choice))
        throw Cancelled();
    m_engine.create.input.image = address;
    co_await alive(this, m_engine.predict());
    co_return outputOf(*m_engine.response());
}

QString ImageToText::result() const
{
    const auto &run = m_engine.response();
    return run ? run->output.value_or(QString()) : QString();
}

void ImageToText::usePrompt()
{
    // Has to come before close(): leaving the page resets the engine, and result() would then be
    // empty.
    m_prompts.useDescription(result());
    m_presenter.studio.close(); // it lies over the prompt
}

void ImageToText::startOver()
{
    m_choice.cancel();
    begin({});
}

void ImageToText::begin(const QImage &image)
{
    m_engine.reset();
    m_loading.reset();
    m_image = image;
    emit changed();
}

void ImageToText::followPage()
{
    const auto &page = m_presenter.studio.route();
    if (!page || !std::holds_alternative<studio::ClipInterrogator>(*page))
        startOver();
}

} // namespace tindrel
