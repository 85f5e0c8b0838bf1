#pragma once

#include "core/task.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>
#include <functional>

namespace tindrel
{

// What a button, a Return key and a menu trigger alike. Runs once at a time; a failure reaches the user as
// `error` and through `failed`, and the action can be used again.
//
//   UserAction signIn{"Sign in", [this] { return m_network->signIn(m_email, m_password); }};
//   Button { text: account.signIn.name; busy: account.signIn.running; onClicked: account.signIn.trigger() }
class UserAction : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Actions belong to C++")
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(bool running READ running NOTIFY runningChanged)
    Q_PROPERTY(QString error READ error NOTIFY errorChanged)

public:
    using Flow = std::function<QCoro::Task<>()>;

    UserAction(QString name, Flow flow, QObject *parent = nullptr);

    const QString &name() const { return m_name; }
    bool running() const { return m_running; }
    const QString &error() const { return m_error; }

    Q_INVOKABLE void trigger();

    // The same rules for a flow that needs a value of the moment.
    void run(Flow flow);
    void clearError();

signals:
    void runningChanged();
    void errorChanged();
    void succeeded();
    void failed(const QString &message);

private:
    QCoro::Task<> follow(Flow flow);
    void fail(const QString &error);

    QString m_name;
    Flow m_flow;
    QString m_error;
    bool m_running = false;
};

} // namespace tindrel
