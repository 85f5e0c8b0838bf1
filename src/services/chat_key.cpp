#include "services/chat_key.h"

#include "services/network.h"

namespace tindrel
{

ChatKey::ChatKey(Network &network, QObject *parent) : QObject(parent), m_network(network)
{
    connect(&network.session, &Session::began, this, &ChatKey::followSession);
    connect(&network.session, &Session::ended, this, &ChatKey::followSession);
}

void ChatKey::followSession()
{
    m_newest.cancel();
    show({});
    setProblem({});
    const QString account = m_network.session.userId();
    if (!account.isEmpty())
        launch(read(account), "reading of the chat key");
}

void ChatKey::setOpenAIKey(const QString &key)
{
    const QString account = m_network.session.userId();
    if (key == m_key || account.isEmpty())
        return;
    m_newest.cancel();
    show(key);
    m_unwritten.insert(account, key);
    launch(keep(), "storing of the chat key");
}

Keychain::Place ChatKey::place(const QString &account) const
{
    return {m_network.endpoints.api.authority(), "app.tindrel.openAIKey." + account};
}

QCoro::Task<> ChatKey::read(QString account)
{
    const auto ticket = m_newest.next();
    const std::optional<QString> key = co_await alive(this, m_network.keychain.read(place(account)));
    if (m_newest.isCurrent(ticket))
        show(key.value_or(QString()));
}

// One after the other, so that the last text stays however quickly it was typed.
QCoro::Task<> ChatKey::keep()
{
    if (std::exchange(m_isWriting, true))
        co_return;
    while (!m_unwritten.isEmpty()) {
        const QString account = m_unwritten.constBegin().key();
        const QString key = m_unwritten.take(account);
        QString problem;
        try {
            auto change = key.isEmpty() ? m_network.keychain.remove(place(account))
                                        : m_network.keychain.write(place(account), key);
            co_await alive(this, std::move(change));
        } catch (const KeychainError &error) {
            problem = error.message();
        }
        if (account == m_network.session.userId())
            setProblem(problem);
    }
    m_isWriting = false;
}

void ChatKey::show(const QString &text)
{
    const QString key = text.trimmed(); // one that was pasted may have brought a line break along
    if (key == m_key)
        return;
    m_key = key;
    emit changed();
}

void ChatKey::setProblem(const QString &problem)
{
    if (problem == m_problem)
        return;
    m_problem = problem;
    emit problemChanged();
}

} // namespace tindrel
