#include "services/user_action.h"

namespace tindrel
{

UserAction::UserAction(QString name, Flow flow, QObject *parent)
    : QObject(parent)
    , m_name(std::move(name))
    , m_flow(std::move(flow))
{
}

void UserAction::trigger()
{
    run(m_flow);
}

void UserAction::run(Flow flow)
{
    if (m_running)
        return;
    m_running = true;
    clearError();
    emit runningChanged();
    launch(follow(std::move(flow)), "user action");
}

void UserAction::clearError()
{
    if (m_error.isEmpty())
        return;
    m_error.clear();
    emit errorChanged();
}

QCoro::Task<> UserAction::follow(Flow flow)
{
    const QPointer<UserAction> self(this);
    QString error;
    bool cancelled = false;
    try {
        co_await flow();
    } catch (const Cancelled &) {
        cancelled = true;
    } catch (const std::exception &failure) {
        error = QString::fromUtf8(failure.what());
    }
    if (!self)
        co_return;
    m_running = false;
    emit runningChanged();
    if (!error.isEmpty())
        fail(error);
    else if (!cancelled)
        emit succeeded();
}

void UserAction::fail(const QString &error)
{
    m_error = error;
    emit errorChanged();
    emit failed(error);
}

} // namespace tindrel
