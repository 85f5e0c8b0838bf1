#pragma once

#include "records/user.h"
#include "services/user_action.h"
#include "services/username_check.h"

#include <QUrl>
#include <QtQmlIntegration>

class QJSEngine;
class QQmlEngine;

namespace tindrel
{

class Feeds;
class Network;
class Presenter;
class Router;
class Uploads;

// The signed-in user's names and picture. The names are a copy until they are saved; a new picture is saved
// at once.
class ProfileEditor : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString name MEMBER m_name NOTIFY changed)
    Q_PROPERTY(QString username READ username WRITE setUsername NOTIFY changed)
    Q_PROPERTY(bool usernameTaken READ usernameTaken NOTIFY changed)
    Q_PROPERTY(bool usernameFree READ usernameFree NOTIFY changed) // or one's own
    Q_PROPERTY(tindrel::UserAction *pickAvatar READ pickAvatar CONSTANT)
    Q_PROPERTY(tindrel::UserAction *submitProfile READ submitProfile CONSTANT)

public:
    ProfileEditor(Network &network, Feeds &feeds, Uploads &uploads, Presenter &presenter, Router &router,
                  QObject *parent = nullptr);
    static ProfileEditor *create(QQmlEngine *engine, QJSEngine *);

    const QString &username() const { return m_username; }
    void setUsername(const QString &username);
    bool usernameTaken() const { return m_check.isTaken(); }
    bool usernameFree() const { return m_check.state() == UsernameCheck::free || keepsUsername(); }
    UserAction *pickAvatar() { return &m_pickAvatar; }
    UserAction *submitProfile() { return &m_submitProfile; }

signals:
    void changed();

private:
    void begin();
    bool keepsUsername() const;
    const User::Personal &user() const; // throws NotSignedIn
    QCoro::Task<> changePicture();
    QCoro::Task<> save();

    Network &m_network;
    Feeds &m_feeds;
    Uploads &m_uploads;
    Presenter &m_presenter;
    Router &m_router;
    UserAction m_pickAvatar;
    UserAction m_submitProfile;
    QString m_name;
    QString m_username;
    UsernameCheck m_check;
};

} // namespace tindrel
