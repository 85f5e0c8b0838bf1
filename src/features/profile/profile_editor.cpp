#include "features/profile/profile_editor.h"

#include "core/background.h"
#include "services/file_type.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/router.h"
#include "services/uploads.h"
#include "store/images/shape.h"

#include <QBuffer>
#include <QImageReader>

namespace tindrel
{

using namespace std::chrono_literals;

static constexpr int longestSide = 1080;

ProfileEditor::ProfileEditor(Network &network, Uploads &uploads, Presenter &presenter, Router &router,
                             QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_uploads(uploads)
    , m_presenter(presenter)
    , m_router(router)
    , m_pickAvatar("Change Picture", [this] { return changePicture(); })
    , m_submitProfile("Update Profile", [this] { return save(); })
    , m_pause(400ms)
{
    presenter.announceFailures(m_pickAvatar);
    presenter.announceFailures(m_submitProfile);
    connect(&router, &Router::routeChanged, this, &ProfileEditor::begin);
    begin();
}

ProfileEditor *ProfileEditor::create(QQmlEngine *engine, QJSEngine *)
{
    return new ProfileEditor(*provided<Network>(engine), *provided<Uploads>(engine),
                             *provided<Presenter>(engine), *provided<Router>(engine));
}

// Each time the page opens, it starts from what is saved.
void ProfileEditor::begin()
{
    const auto &user = m_network.session.user();
    if (!user || !m_router.routeAs<routes::EditProfile>())
        return;
    m_name = user->global.micro.name.value_or(QString());
    m_username = ownUsername();
    setAvailability(Available);
}

QString ProfileEditor::ownUsername() const
{
    const auto &user = m_network.session.user();
    return user ? user->global.micro.username.value_or(QString()) : QString();
}

void ProfileEditor::setUsername(const QString &username)
{
    if (m_username == username)
        return;
    m_username = username;
    m_asked.cancel();
    if (username.isEmpty() || username.compare(ownUsername(), Qt::CaseInsensitive) == 0) {
        m_pause.cancel();
        setAvailability(Available);
        return;
    }
    setAvailability(Unknown);
    m_pause.run([this] { launch(checkUsername(), "check of a username"); });
}

void ProfileEditor::setAvailability(Availability availability, bool checking)
{
    m_availability = availability;
    m_checking = checking;
    emit changed();
}

QCoro::Task<> ProfileEditor::checkUsername()
{
    const Latest::Ticket ticket = m_asked.next();
    setAvailability(Unknown, true);
    Availability answer = Unknown;
    try {
        const bool isFree = co_await alive(this, m_network.account.isUsernameAvailable(m_username));
        answer = isFree ? Available : Taken;
    } catch (const Cancelled &) {
        co_return;
    } catch (const Error &error) {
        logFailure("check of a username", error); // the page says neither free nor taken
    }
    if (m_asked.isCurrent(ticket))
        setAvailability(answer);
}

static QByteArray readPicture(const QString &path)
{
    QImageReader reader(path);
    reader.setAutoTransform(true);
    const QImage picture = reader.read();
    if (picture.isNull())
        throw Error("This file holds no picture that can be read.");
    QByteArray jpeg;
    QBuffer buffer(&jpeg);
    if (!images::resizedToLongestSide(picture, longestSide).save(&buffer, "jpeg", 75))
        throw Error("No image data");
    return jpeg;
}

QCoro::Task<> ProfileEditor::changePicture()
{
    const FileRequest request = choose(FileType::image);
    const QList<QUrl> files = co_await alive(this, m_presenter.chooseFile(request));
    if (files.isEmpty() || !m_network.session.user())
        co_return;

    auto reading = inBackground([path = files.first().toLocalFile()] { return readPicture(path); });
    const QByteArray jpeg = co_await alive(this, std::move(reading));

    const auto id = m_network.session.user()->id();
    if (!id)
        throw Error(Error::Kind::noID);
    const QString filename = "profile-" + idText(QUuid::createUuid());
    const Upload upload{"Uploading Picture", MediaType::image, filename, jpeg, idText(*id)};
    const QString address = co_await alive(this, m_uploads.upload(upload));

    User::Put update{*m_network.session.user(), {}};
    update.personal.global.micro.profilePicURL = address;
    co_await alive(this, m_network.session.updateUser(update));
}

QCoro::Task<> ProfileEditor::save()
{
    const auto given = [](const QString &text) {
        return text.isEmpty() ? std::nullopt : std::optional(text);
    };
    const auto &user = m_network.session.user();
    if (!user)
        throw NotSignedIn();
    User::Put update{*user, {}};
    update.personal.global.micro.name = given(m_name);
    update.personal.global.micro.username = given(m_username);
    co_await alive(this, m_network.session.updateUser(update));
    m_router.open(routes::Personal{});
}

} // namespace tindrel
