#pragma once

#include "core/latest.h"
#include "core/task.h"

#include <QtQml/qqmlregistration.h>

namespace tindrel
{

class Account;

// Asks whether a username is free, once typing has paused. While the answer is unknown nothing is held up:
// the service decides.
//
//   m_check.setUsername(username);
//   TextField { color: editor.usernameCheck.isTaken ? Theme.red : Theme.accent }
class UsernameCheck : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Forms bring it")
    Q_PROPERTY(bool isTaken READ isTaken NOTIFY changed)

public:
    enum State { unknown, free, taken };

    explicit UsernameCheck(Account &account, QObject *parent = nullptr);

    void setUsername(const QString &username);
    State state() const { return m_state; }
    bool isTaken() const { return m_state == taken; }

signals:
    void changed();

private:
    QCoro::Task<> ask(QString username);

    Account &m_account;
    State m_state = unknown;
    Debounce m_pause;
    Latest m_asked;
};

} // namespace tindrel
