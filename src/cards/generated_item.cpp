#include "cards/generated_item.h"

#include "cards/cards.h"
#include "cards/result_texts.h"
#include "cards/studio_actions.h"
#include "core/formats.h"
#include "core/id.h"
#include "core/web_address.h"
#include "services/diffusion/diffusion_engine.h"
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

// The user's own are taken as the library holds them, wherever they are shown.
void GeneratedItem::update()
{
    m_creation = m_cards->creations.newest(Creation(m_given));
    m_isLocal = QFile::exists(m_creation.file);
    emit changed();
}

QUrl GeneratedItem::pictureURL() const
{
    if (m_isLocal)
        return QUrl::fromLocalFile(m_creation.thumbnailFile);
    return m_creation.publication ? webAddressOrEmpty(m_creation.publication->thumbnail) : QUrl();
}

QUrl GeneratedItem::videoURL() const
{
    if (!isVideo())
        return {};
    if (m_isLocal)
        return QUrl::fromLocalFile(m_creation.file);
    return m_creation.publication ? webAddressOrEmpty(m_creation.publication->address) : QUrl();
}

QString GeneratedItem::name() const
{
    if (mayReadPrompt() && !prompt().isEmpty())
        return prompt();
    const QString kind = isVideo() ? "Video" : "Image";
    if (!m_creation.author)
        return kind;
    return kind + " by " + (authorName().isEmpty() ? authorUsername() : authorName());
}

QString GeneratedItem::joined(QString PromptSet::*text) const
{
    QStringList texts;
    for (const PromptSet &set : m_creation.texts)
        texts.append(withoutStyleMark(set).*text);
    texts.removeAll(QString());
    return texts.join("\n\n");
}

QString GeneratedItem::prompt() const
{
    return joined(&PromptSet::prompt);
}

QString GeneratedItem::negativePrompt() const
{
    return joined(&PromptSet::negativePrompt);
}

bool GeneratedItem::showsPrompt() const
{
    return m_isLocal || m_creation.hidePrompt == false;
}

bool GeneratedItem::mayReadPrompt() const
{
    return isOwn() || m_creation.hidePrompt != true;
}

QString GeneratedItem::renderDetails() const
{
    return tindrel::renderDetails(m_creation);
}

bool GeneratedItem::detailsQuotePrompt() const
{
    return m_creation.author && !isVideo() && mayReadPrompt();
}

QString GeneratedItem::createdOn() const
{
    return styledText(m_creation.createdDate, DateStyle::shortStyle, DateStyle::shortStyle);
}

QString GeneratedItem::seed() const
{
    return QString::number(m_creation.seed);
}

bool GeneratedItem::isOwn() const
{
    const std::optional<User::Micro> &author = m_creation.author;
    return !author || (author->id && idText(*author->id) == m_cards->network.session.userId());
}

bool GeneratedItem::reusable() const
{
    return m_cards->studio;
}

bool GeneratedItem::published() const
{
    return m_cards->creations.isPublished(m_creation);
}

bool GeneratedItem::working() const
{
    return m_cards->creations.isWorkingOn(m_creation);
}

QString GeneratedItem::authorName() const
{
    return m_creation.author ? m_creation.author->name.value_or(QString()) : QString();
}

QString GeneratedItem::authorUsername() const
{
    return m_creation.author ? m_creation.author->username.value_or("Anonymous") : QString();
}

QUrl GeneratedItem::authorPicture() const
{
    return m_creation.author ? webAddressOrEmpty(m_creation.author->profilePicURL) : QUrl();
}

void GeneratedItem::useSeed()
{
    m_cards->studio->useSeed(m_creation.seed);
    m_cards->presenter.showNotification(
        {NotificationItem::success, "Seed " + seed(), "Redraw keeps it. Generate draws a new one."});
}

static void copySettings(const Creation &from, Presenter &presenter)
{
    GenerationParameter parameters = generation::parameters.value();
    parameters.guidanceScale = from.guidanceScale.value_or(parameters.guidanceScale);
    parameters.stepCount = from.stepCount;
    parameters.disableSafety = from.disableSafety;
    generation::parameters.set(parameters);
    presenter.showNotification({NotificationItem::success, "Settings taken over"});
}

// The card may be gone when the question is answered.
static QCoro::Task<> useSettingsOf(Creation video, Cards *cards)
{
    const bool replaced = co_await alive(cards, cards->studio->replacePrompts(video.texts));
    if (replaced)
        copySettings(video, cards->presenter);
}

void GeneratedItem::useSettings()
{
    if (isVideo()) {
        launch(useSettingsOf(m_creation, m_cards), "use settings");
        return;
    }
    if (mayReadPrompt())
        m_cards->studio->useTexts({prompt(), negativePrompt()});
    copySettings(m_creation, m_cards->presenter);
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
    if (const GeneratedImage *image = m_cards->engine.images()->find(m_creation.id))
        m_cards->studio->createVideo(*image);
}

void GeneratedItem::publish()
{
    m_cards->creations.publish(m_creation);
}

void GeneratedItem::withdraw()
{
    m_cards->creations.withdraw(m_creation);
}

void GeneratedItem::remove()
{
    m_cards->creations.remove({m_creation});
}

void GeneratedItem::report()
{
    if (m_given.canConvert<UserGeneratedImage>())
        openReport(m_cards->presenter, {m_given.value<UserGeneratedImage>().reportable()});
}

void GeneratedItem::showAuthor()
{
    if (m_creation.author && m_creation.author->id)
        m_cards->router.open(routes::User{*m_creation.author->id});
}

void GeneratedItem::openFullSize()
{
    if (isVideo() && videoURL().isEmpty())
        return; // it is nowhere to be found
    if (isVideo())
        m_cards->presenter.showVideo(videoURL());
    else if (m_isLocal)
        m_cards->creations.showFullSize(m_creation);
    else
        m_cards->sharing.showFullSize(pictureURL());
}

void GeneratedItem::showInFolder()
{
    m_cards->sharing.showInFolder(m_creation.file);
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
    return tindrel::shareText(m_creation, m_isLocal, mayReadPrompt());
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
    m_cards->sharing.sendByMail(shareSubject(m_creation), shareText());
}

void GeneratedItem::setDesktopPicture()
{
    m_cards->sharing.setDesktopPicture(pictureURL());
}

} // namespace tindrel
