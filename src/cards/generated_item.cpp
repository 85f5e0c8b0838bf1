#include "cards/generated_item.h"

#include "cards/cards.h"
#include "cards/result_texts.h"
#include "cards/studio_actions.h"
#include "core/formats.h"
#include "core/id.h"
#include "core/overloaded.h"
#include "core/web_address.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/report_request.h"
#include "services/router.h"
#include "store/images/picture_file.h"
#include "store/media_file.h"

#include <QFile>
#include <QQmlEngine>

namespace tindrel
{
namespace
{

QString fileOf(const GeneratedImage &image)
{
    return image.imageFile();
}

QString fileOf(const GeneratedVideo::Micro &video)
{
    return video.videoFile().value_or(QString());
}

QString joined(const GeneratedImage &image, QString PromptSet::*text)
{
    return withoutStyleMark({image.prompt, image.negativePrompt}).*text;
}

QString joined(const GeneratedVideo::Micro &video, QString PromptSet::*text)
{
    QStringList texts;
    for (const PromptSet &set : video.prompts)
        texts.append(withoutStyleMark(set).*text);
    return texts.join("\n\n");
}

} // namespace

void GeneratedItem::classBegin()
{
    m_cards = provided<Cards>(qmlEngine(this));
    connect(m_cards->engine.images(), &QAbstractItemModel::dataChanged, this, &GeneratedItem::update);
    connect(m_cards->engine.videos(), &QAbstractItemModel::dataChanged, this, &GeneratedItem::update);
    connect(&m_cards->creations, &Creations::changed, this, &GeneratedItem::changed);
    connect(&m_cards->network.session, &Session::userChanged, this, &GeneratedItem::changed);
}

void GeneratedItem::setRecord(const QVariant &record)
{
    m_given = record;
    update();
}

// A record of the user's own is taken as the library holds it, wherever it is shown.
void GeneratedItem::update()
{
    m_author.reset();
    if (m_given.canConvert<UserGeneratedImage>()) {
        const auto published = m_given.value<UserGeneratedImage>();
        m_record = published.generatedImage;
        m_author = published.user;
    } else if (m_given.canConvert<GeneratedVideo::Global>()) {
        const auto published = m_given.value<GeneratedVideo::Global>();
        m_record = published.generatedVideo;
        m_author = published.user;
    } else if (m_given.canConvert<Video>()) {
        m_record = m_given.value<Video>();
    } else {
        m_record = m_given.value<Image>();
    }
    const auto newest = Overloaded{
        [this](Image &image) {
            if (const Image *stored = m_cards->engine.images()->find(image.id))
                image = *stored;
        },
        [this](Video &video) {
            if (const Video *stored = m_cards->engine.videos()->find(video.id.value_or(QUuid())))
                video = *stored;
        },
    };
    std::visit(newest, m_record);
    m_isLocal = std::visit([](const auto &record) { return QFile::exists(fileOf(record)); }, m_record);
    emit changed();
}

bool GeneratedItem::is360() const
{
    return std::visit([](const auto &record) { return record.is360.value_or(false); }, m_record);
}

QUrl GeneratedItem::pictureURL() const
{
    if (const auto *image = std::get_if<Image>(&m_record))
        return m_isLocal ? QUrl::fromLocalFile(image->imageFile()) : webAddressOrEmpty(image->remoteImageURL);
    const Video &video = std::get<Video>(m_record);
    return m_isLocal ? QUrl::fromLocalFile(*video.thumbnailFile()) : webAddressOrEmpty(video.thumbnailURL);
}

QUrl GeneratedItem::videoURL() const
{
    const auto *video = std::get_if<Video>(&m_record);
    if (!video)
        return {};
    return m_isLocal ? QUrl::fromLocalFile(*video->videoFile()) : webAddressOrEmpty(video->hlsURL);
}

QString GeneratedItem::name() const
{
    if (mayReadPrompt() && !prompt().isEmpty())
        return prompt();
    const QString kind = isVideo() ? "Video" : "Image";
    return m_author ? kind + " by " + (authorName().isEmpty() ? authorUsername() : authorName()) : kind;
}

QString GeneratedItem::prompt() const
{
    return std::visit([](const auto &record) { return joined(record, &PromptSet::prompt); }, m_record);
}

QString GeneratedItem::negativePrompt() const
{
    return std::visit([](const auto &record) { return joined(record, &PromptSet::negativePrompt); },
                      m_record);
}

bool GeneratedItem::showsPrompt() const
{
    const std::optional<bool> hidden =
        std::visit([](const auto &record) -> std::optional<bool> { return record.hidePrompt; }, m_record);
    return m_isLocal || hidden == false;
}

bool GeneratedItem::mayReadPrompt() const
{
    const std::optional<bool> hidden =
        std::visit([](const auto &record) -> std::optional<bool> { return record.hidePrompt; }, m_record);
    return isOwn() || hidden != true;
}

QString GeneratedItem::renderDetails() const
{
    return std::visit(
        [this](const auto &record) { return tindrel::renderDetails(record, m_author.has_value()); },
        m_record);
}

bool GeneratedItem::detailsQuotePrompt() const
{
    return m_author && !isVideo() && mayReadPrompt();
}

QString GeneratedItem::createdOn() const
{
    const QDateTime date =
        std::visit([](const auto &record) -> QDateTime { return record.createdDate; }, m_record);
    return styledText(date, DateStyle::shortStyle, DateStyle::shortStyle);
}

QString GeneratedItem::seed() const
{
    return QString::number(std::visit([](const auto &record) { return record.seed; }, m_record));
}

bool GeneratedItem::isOwn() const
{
    return !m_author || (m_author->id && idText(*m_author->id) == m_cards->network.session.userId());
}

bool GeneratedItem::reusable() const
{
    return m_cards->studio;
}

bool GeneratedItem::published() const
{
    const std::optional<QUuid> remoteID =
        std::visit([](const auto &record) -> std::optional<QUuid> { return record.remoteID; }, m_record);
    return remoteID && !m_cards->creations.isWithdrawn(*remoteID);
}

bool GeneratedItem::working() const
{
    return std::visit([this](const auto &record) { return m_cards->creations.isWorkingOn(record); },
                      m_record);
}

QString GeneratedItem::authorName() const
{
    return m_author ? m_author->name.value_or(QString()) : QString();
}

QString GeneratedItem::authorUsername() const
{
    return m_author ? m_author->username.value_or("Anonymous") : QString();
}

QUrl GeneratedItem::authorPicture() const
{
    return m_author ? webAddressOrEmpty(m_author->profilePicURL) : QUrl();
}

void GeneratedItem::useSeed()
{
    m_cards->studio->useSeed(std::visit([](const auto &record) { return record.seed; }, m_record));
    m_cards->presenter.showNotification(
        {NotificationItem::success, "Seed " + seed(), "Redraw keeps it. Generate draws a new one."});
}

template <typename Record>
static void copySettings(const Record &record, Presenter &presenter)
{
    GenerationParameter parameters = generation::parameters.value();
    if (record.guidanceScale)
        parameters.guidanceScale = *record.guidanceScale;
    parameters.stepCount = record.stepCount;
    parameters.disableSafety = record.disableSafety;
    generation::parameters.set(parameters);
    presenter.showNotification({NotificationItem::success, "Settings taken over"});
}

// The card may be gone when the question is answered.
static QCoro::Task<> useSettingsOf(GeneratedVideo::Micro video, Cards *cards)
{
    const bool replaced = co_await alive(cards, cards->studio->replacePrompts(video.prompts));
    if (replaced)
        copySettings(video, cards->presenter);
}

void GeneratedItem::useSettings()
{
    if (const auto *video = std::get_if<Video>(&m_record)) {
        launch(useSettingsOf(*video, m_cards), "use settings");
        return;
    }
    if (mayReadPrompt())
        m_cards->studio->useTexts({prompt(), negativePrompt()});
    copySettings(std::get<Image>(m_record), m_cards->presenter);
}

void GeneratedItem::useAsStartingImage()
{
    m_cards->studio->useAsStartingImage(pictureURL().toLocalFile());
    m_cards->presenter.showNotification({NotificationItem::success, "Starting image taken over"});
}

void GeneratedItem::useAsControl()
{
    m_cards->studio->useAsControl(pictureURL().toLocalFile());
    m_cards->presenter.showNotification({NotificationItem::success, "Control image taken over"});
}

void GeneratedItem::createVideo()
{
    m_cards->studio->createVideo(std::get<Image>(m_record));
}

void GeneratedItem::publish()
{
    std::visit([this](const auto &record) { m_cards->creations.publish(record); }, m_record);
}

void GeneratedItem::withdraw()
{
    std::visit([this](const auto &record) { m_cards->creations.withdraw(record); }, m_record);
}

void GeneratedItem::remove()
{
    std::visit([this](const auto &record) { m_cards->creations.remove(record); }, m_record);
}

void GeneratedItem::report()
{
    if (m_given.canConvert<UserGeneratedImage>())
        openReport(m_cards->presenter, {m_given.value<UserGeneratedImage>().reportable()});
}

void GeneratedItem::showAuthor()
{
    if (m_author && m_author->id)
        m_cards->router.open(routes::User{*m_author->id});
}

void GeneratedItem::openFullSize()
{
    if (isVideo() && videoURL().isEmpty())
        return; // it is nowhere to be found
    if (isVideo())
        m_cards->presenter.showVideo(videoURL());
    else if (m_isLocal)
        m_cards->creations.showFullSize(std::get<Image>(m_record));
    else
        m_cards->sharing.showFullSize(pictureURL());
}

void GeneratedItem::showInFolder()
{
    m_cards->sharing.showInFolder(std::visit([](const auto &record) { return fileOf(record); }, m_record));
}

void GeneratedItem::copy()
{
    if (isVideo())
        m_cards->sharing.copyFilm(videoURL());
    else
        m_cards->sharing.copyPicture(pictureURL());
}

QString GeneratedItem::shareText() const
{
    return std::visit(
        [this](const auto &record) { return tindrel::shareText(record, m_isLocal, mayReadPrompt()); },
        m_record);
}

void GeneratedItem::copyText()
{
    m_cards->sharing.copyText(shareText());
}

void GeneratedItem::saveAs()
{
    const QString title = fileTitle(mayReadPrompt() ? prompt() : QString());
    if (isVideo())
        m_cards->sharing.saveAs(videoURL(), MediaKind::film, title);
    else
        m_cards->sharing.saveAs(pictureURL(), MediaKind::picture, title);
}

void GeneratedItem::sendByMail()
{
    m_cards->sharing.sendByMail(std::visit([](const auto &record) { return shareSubject(record); }, m_record),
                                shareText());
}

void GeneratedItem::setDesktopPicture()
{
    m_cards->sharing.setDesktopPicture(pictureURL());
}

} // namespace tindrel
