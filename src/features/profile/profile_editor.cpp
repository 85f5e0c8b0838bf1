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
    connect(&router, &Router::routeChanged, this, &ProfileEditor::begin);
    begin();
}

ProfileEditor *ProfileEditor::create(QQmlEngine *engine, QJSEngine *)
{
    return new ProfileEditor(*provided<Network>(engine), *provided<Feeds>(engine), *provided<Uploads>(engine),
                             *provided<Presenter>(engine), *provided<Router>(engine));
}

// Each time the page opens, it starts from what is saved.
void ProfileEditor::begin()
{
    const auto &user = m_network.session.user();
    if (!user || !m_router.routeAs<routes::EditProfile>())
        return;
    m_name = m_network.session.name();
    m_username = m_network.session.username();
    m_check.setUsername({});
}

void ProfileEditor::setUsername(const QString &username)
{
    if (m_username == username)
        return;
    m_username = username;
    m_check.setUsername(keepsUsername() ? QString() : username);
}

bool ProfileEditor::keepsUsername() const
{
    return m_username.compare(m_network.session.username(), Qt::CaseInsensitive) == 0;
}

const User::Personal &ProfileEditor::user() const
{
    if (!m_network.session.user())
        throw NotSignedIn();
    return *m_network.session.user();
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
    auto packing = inBackground([picture] { return jpegOf(picture); });
    const QByteArray jpeg = co_await alive(this, std::move(packing));

    const auto id = user().id();
    if (!id)
        throw Error(Error::Kind::noID);
    const QString filename = "profile-" + idText(QUuid::createUuid());
    const Upload upload{"Uploading Picture", MediaType::image, filename, jpeg, idText(*id)};
    const QString address = co_await alive(this, m_uploads.upload(upload));

    User::Put update{user(), {}};
    update.personal.global.micro.profilePicURL = address;
    co_await alive(this, m_network.session.updateUser(update));
    m_feeds.renew(); // one's cards show it
}

QCoro::Task<> ProfileEditor::save()
{
    const auto given = [](const QString &text) {
        return text.isEmpty() ? std::nullopt : std::optional(text);
    };
    User::Put update{user(), {}};
    update.personal.global.micro.name = given(m_name);
    update.personal.global.micro.username = given(m_username);
    co_await alive(this, m_network.session.updateUser(update));
    m_feeds.renew();
    m_presenter.showNotification({NotificationItem::success, "Profile updated"});
    m_router.open(routes::Personal{});
}

} // namespace tindrel
