#pragma once

#include "core/latest.h"
#include "services/user_action.h"

#include <QUrl>
#include <QtQmlIntegration>

class QJSEngine;
class QQmlEngine;

namespace tindrel
{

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
    Q_PROPERTY(Availability availability READ availability NOTIFY changed) // of the username
    Q_PROPERTY(bool checking READ checking NOTIFY changed)
    Q_PROPERTY(tindrel::UserAction *pickAvatar READ pickAvatar CONSTANT)
    Q_PROPERTY(tindrel::UserAction *submitProfile READ submitProfile CONSTANT)

public:
    enum Availability { Available, Taken, Unknown };
    Q_ENUM(Availability)

    ProfileEditor(Network &network, Uploads &uploads, Presenter &presenter, Router &router,
                  QObject *parent = nullptr);
    static ProfileEditor *create(QQmlEngine *engine, QJSEngine *);

    const QString &username() const { return m_username; }
    void setUsername(const QString &username);
    Availability availability() const { return m_availability; }
    bool checking() const { return m_checking; }
    UserAction *pickAvatar() { return &m_pickAvatar; }
    UserAction *submitProfile() { return &m_submitProfile; }

signals:
    void changed();

private:
    void begin();
    void setAvailability(Availability availability, bool checking = false);
    QString ownUsername() const;
    QCoro::Task<> checkUsername();
    QCoro::Task<> changePicture();
    QCoro::Task<> save();

    Network &m_network;
    Uploads &m_uploads;
    Presenter &m_presenter;
    Router &m_router;
    UserAction m_pickAvatar;
    UserAction m_submitProfile;
    QString m_name;
    QString m_username;
    Availability m_availability = Available;
    bool m_checking = false;
    Debounce m_pause;
    Latest m_asked;
};

} // namespace tindrel
