/*
 * Declares the object behind the page that edits one's own profile. Its readers combine three
 * sources: what was typed, what the session has saved and what the username check has found.
 * Changes in the session and in the check come out as the same signal, upon which QML reads the
 * properties again.
 */
#pragma once

#include "services/user_action.h"
#include "services/username_check.h"

#include <QtQmlIntegration>
#include <optional>

class QJSEngine;
class QQmlEngine;

namespace tindrel
{

class Feeds;
class Network;
class Presenter;
class Router;
class Uploads;

// The signed-in user's names and picture. Names that were typed wait until they are saved; a new picture is
// saved at once.
class ProfileEditor : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString name READ name WRITE setName NOTIFY changed)
    Q_PROPERTY(QString username READ username WRITE setUsername NOTIFY changed)
    Q_PROPERTY(bool usernameTaken READ usernameTaken NOTIFY changed)
    Q_PROPERTY(bool usernameFree READ usernameFree NOTIFY changed) // or one's own
    Q_PROPERTY(tindrel::UserAction *pickAvatar READ pickAvatar CONSTANT)
    Q_PROPERTY(tindrel::UserAction *submitProfile READ submitProfile CONSTANT)

public:
    ProfileEditor(Network &network, Feeds &feeds, Uploads &uploads, Presenter &presenter, Router &router,
                  QObject *parent = nullptr);
    static ProfileEditor *create(QQmlEngine *engine, QJSEngine *);

    QString name() const;
    void setName(const QString &name);
    QString username() const;
    void setUsername(const QString &username);
    bool usernameTaken() const { return m_check.isTaken(); }
    // One's own name counts as free in any case of letters, without an answer from the check.
    // While a new name is still being checked, neither this nor its counterpart holds.
    bool usernameFree() const { return m_check.state() == UsernameCheck::free || keepsUsername(); }
    UserAction *pickAvatar() { return &m_pickAvatar; }
    UserAction *submitProfile() { return &m_submitProfile; }

signals:
    void changed();

private:
    void begin();
    bool keepsUsername() const;
    QCoro::Task<> changePicture();
    QCoro::Task<> save();

    // These are held by reference and not owned, so they must outlive the editor.
    Network &m_network;
    Feeds &m_feeds;
    Uploads &m_uploads;
    Presenter &m_presenter;
    Router &m_router;
    UserAction m_pickAvatar;
    UserAction m_submitProfile;
    std::optional<QString> m_name; // as typed, where it differs from what is saved
    std::optional<QString> m_username;
    UsernameCheck m_check;
};

} // namespace tindrel
