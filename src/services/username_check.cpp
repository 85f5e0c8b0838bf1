#include "services/username_check.h"

#include "services/account.h"

namespace tindrel
{

using namespace std::chrono_literals;

UsernameCheck::UsernameCheck(Account &account, QObject *parent)
    : QObject(parent)
    , m_account(account)
    , m_pause(400ms)
{
}

void UsernameCheck::setUsername(const QString &username)
{
    m_asked.cancel();
    m_pause.cancel();
    m_state = unknown;
    emit changed();
    if (!username.isEmpty())
        m_pause.run([this, username] { launch(ask(username), "check of the username"); });
}

QCoro::Task<> UsernameCheck::ask(QString username)
{
    const auto ticket = m_asked.next();
    const bool isFree = co_await alive(this, m_account.isUsernameAvailable(username));
    if (!m_asked.isCurrent(ticket))
        co_return;
    m_state = isFree ? free : taken;
    emit changed();
}

} // namespace tindrel
