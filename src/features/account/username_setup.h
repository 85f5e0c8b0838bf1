/*
 * Declares the QML singleton behind a form in which a username is chosen. The three values that
 * can change share one signal, so a binding rereads the text, the taken state and canSave
 * together. Saving is offered as an action object instead of a plain method.
 */
#pragma once

#include "services/qml_instance.h"
#include "services/user_action.h"
#include "services/username_check.h"

namespace tindrel
{

class Network;

// Gives a signed-in user the name to be found by. The sheet goes once the session has it.
class UsernameSetup : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString username READ username WRITE setUsername NOTIFY changed)
    Q_PROPERTY(bool isTaken READ isTaken NOTIFY changed)
    Q_PROPERTY(bool canSave READ canSave NOTIFY changed)
    Q_PROPERTY(tindrel::UserAction *save READ save CONSTANT)

public:
    explicit UsernameSetup(Network &network, QObject *parent = nullptr);
    static UsernameSetup *create(QQmlEngine *engine, QJSEngine *);

    const QString &username() const { return m_username; }
    void setUsername(const QString &username);
    bool isTaken() const { return m_check.isTaken(); }
    bool canSave() const;
    // Points to a member, so it is the same action for as long as this object lives, as CONSTANT
    // demands.
    UserAction *save() { return &m_save; }

signals:
    void changed();

private:
    QCoro::Task<> update();

    Network &m_network;
    QString m_username;
    UsernameCheck m_check;
    UserAction m_save;
};

} // namespace tindrel
