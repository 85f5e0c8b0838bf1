/*
 * Edits the signed-in user's names and picture. Typed names are held apart from the session, which
 * remains the source for each field that was not touched, and are written by a save that changes
 * only those fields. A picture takes its own path: it is chosen, shrunk and packed in the
 * background, uploaded, and its address is then written to the user. Both paths renew the feeds
 * after the user has been updated.
 */
#include "features/profile/profile_editor.h"

#include "core/background.h"
#include "services/choose_picture.h"
#include "services/feeds.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/router.h"
#include "services/uploads.h"
#include "store/images/shape.h"

#include <QBuffer>

namespace tindrel
{

// In pixels. A picture of 1600 by 900 goes out as 1080 by 607.
static constexpr int longestSide = 1080;

ProfileEditor::ProfileEditor(Network &network, Feeds &feeds, Uploads &uploads, Presenter &presenter,
                             Router &router, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_feeds(feeds)
    , m_uploads(uploads)
    , m_presenter(presenter)
    , m_router(router)
    , m_pickAvatar("Change Picture", [this] { return changePicture(); })
    , m_submitProfile("Update Profile", [this] { return save(); })
    , m_check(network.account)
{
    presenter.announceFailures(m_pickAvatar);
    presenter.announceFailures(m_submitProfile);
    connect(&m_check, &UsernameCheck::changed, this, &ProfileEditor::changed);
    connect(&network.session, &Session::userChanged, this, &ProfileEditor::changed);
    connect(&router, &Router::routeChanged, this, &ProfileEditor::begin);
}

ProfileEditor *ProfileEditor::create(QQmlEngine *engine, QJSEngine *)
{
    return new ProfileEditor(*provided<Network>(engine), *provided<Feeds>(engine), *provided<Uploads>(engine),
                             *provided<Presenter>(engine), *provided<Router>(engine));
}

// Each time the page opens, it starts from what is saved.
void ProfileEditor::begin()
{
    // Other routes are ignored, so leaving the page does not drop what was typed; the next opening
    // does.
    if (!m_router.routeAs<routes::EditProfile>())
        return;
    m_name.reset();
    m_username.reset();
    m_check.setUsername({});
}

static std::optional<QString> unless(const QString &saved, const QString &typed)
{
    // Nothing is held when the typed text equals the saved one, so the field goes on following the
    // session if the saved value changes later.
    return typed == saved ? std::nullopt : std::optional(typed);
}

QString ProfileEditor::name() const
{
    return m_name.value_or(m_network.session.name());
}

void ProfileEditor::setName(const QString &name)
{
    m_name = unless(m_network.session.name(), name);
    emit changed();
}

QString ProfileEditor::username() const
{
    return m_username.value_or(m_network.session.username());
}

void ProfileEditor::setUsername(const QString &username)
{
    if (username == this->username())
        return;
    m_username = unless(m_network.session.username(), username);
    // A name that differs from the saved one only in case is one's own and need not be asked
    // about. With "ada" saved, "ADA" is still held as typed, but the check gets an empty name.
    m_check.setUsername(keepsUsername() ? QString() : username);
}

bool ProfileEditor::keepsUsername() const
{
    return username().compare(m_network.session.username(), Qt::CaseInsensitive) == 0;
}

static QByteArray jpegOf(const QImage &image)
{
    const QImage picture = images::resizedToLongestSide(image, longestSide);
    QBuffer jpeg;
    if (!picture.save(&jpeg, "jpeg", 75))
        throw Error("No image data");
    return jpeg.data();
}

QCoro::Task<> ProfileEditor::changePicture()
{
    const QImage picture = co_await alive(this, choosePicture(m_presenter));
    // The work gets its own copy of the picture and does not touch the editor, which may be gone
    // before it ends.
    auto packing = inBackground([picture] { return jpegOf(picture); });
    const QByteArray jpeg = co_await alive(this, std::move(packing));

    const QString id = m_network.session.userId();
    if (id.isEmpty())
        throw Error(Error::Kind::noID);
    const QString filename = "profile-" + idText(QUuid::createUuid());
    const Upload upload{"Uploading Picture", MediaType::image, filename, jpeg, id};
    const QString address = co_await alive(this, m_uploads.upload(upload));

    // Touches nothing but the address, so names that were typed and not yet saved stay out of this
    // update.
    const auto change = [address](User::Personal &user) { user.global.micro.profilePicURL = address; };
    co_await alive(this, m_network.session.updateUser(change));
    m_feeds.renew(); // one's cards show it
}

// Only what was typed: the rest may have been changed elsewhere.
static void replace(std::optional<QString> &field, const std::optional<QString> &typed)
{
    // No value means untouched and leaves the field alone; an empty text means it was cleared and
    // removes the value.
    if (typed)
        field = typed->isEmpty() ? std::nullopt : typed;
}

QCoro::Task<> ProfileEditor::save()
{
    // Copies, because typing can go on while the service answers. They are what is sent, and they
    // are compared with the fields afterwards.
    const auto name = m_name;
    const auto username = m_username;
    const auto change = [name, username](User::Personal &user) {
        replace(user.global.micro.name, name);
        replace(user.global.micro.username, username);
    };
    co_await alive(this, m_network.session.updateUser(change));
    m_feeds.renew();
    // If "ada.m" is typed while "Ada M." is being saved, the usernames differ: the page stays open
    // and no success is announced.
    const bool isAll = m_name == name && m_username == username;
    if (!isAll && m_router.routeAs<routes::EditProfile>())
        co_return; // what was typed meanwhile waits for the button
    m_presenter.showNotification({NotificationItem::success, "Profile updated"});
    // Whoever has left the page meanwhile is not pulled away from where they are now.
    if (m_router.routeAs<routes::EditProfile>())
        m_router.open(routes::Personal{});
}

} // namespace tindrel
