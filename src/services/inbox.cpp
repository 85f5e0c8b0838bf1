#include "services/inbox.h"

#include "core/formats.h"
#include "services/network.h"
#include "services/presenter.h"

namespace tindrel
{

static QVariant sent(const Message &message)
{
    return message.createdDate ? monthDayTimeText(*message.createdDate) : QString();
}

Inbox::Inbox(Network &network, Presenter &presenter, QObject *parent)
    : RecordList({{"sent", sent}}, parent)
    , m_network(network)
    , m_answer("Answer", {})
{
    presenter.announceFailures(m_answer);
    connect(&m_answer, &UserAction::runningChanged, this, &Inbox::answeringChanged);
    connect(&network.session, &Session::userChanged, this, &Inbox::followUser);
    followUser();
}

void Inbox::followUser()
{
    const auto &user = m_network.session.user();
    show(user && user->messages ? QList<Message>(*user->messages) : QList<Message>());
}

void Inbox::markViewed(int row)
{
    launch(m_network.account.markMessageViewed(items().at(row)), "marking of a message");
}

void Inbox::answer(int row, const QString &action)
{
    const Message message = items().at(row);
    m_answer.run([this, message, action] { return send(message, {action}); });
}

QCoro::Task<> Inbox::send(Message message, MessageAction action)
{
    if (!message.id)
        throw Error("Could not get message ID");
    MessageClientResponse response{action, message.type, *message.id};
    co_await alive(this, m_network.account.respondToMessage(response));
    co_await m_network.session.refreshUser(); // brings the messages as they are now
}

} // namespace tindrel
