#include "services/inbox.h"

#include "core/formats.h"
#include "net/request_error.h"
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
    , m_presenter(presenter)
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

static QString outcomeOf(const MessageAction &action)
{
    if (action == MessageAction::accept())
        return "Accepted";
    return action == MessageAction::decline() ? "Declined" : "Answered";
}

static void withdrawActions(User::Personal &user, const Message &answered)
{
    if (!user.messages)
        return;
    for (Message &message : *user.messages) {
        if (message.id == answered.id)
            message.actions.clear();
    }
}

QCoro::Task<> Inbox::send(Message message, MessageAction action)
{
    if (!message.id)
        throw Error("Could not get message ID");
    const MessageClientResponse response{action, message.type, *message.id};
    std::optional<RequestError> lost;
    try {
        co_await alive(this, m_network.account.respondToMessage(response));
    } catch (const RequestError &error) {
        if (!error.isOutcomeUnknown())
            throw;
        lost = error;
    }
    if (lost) {
        co_await alive(this, problemOf(m_network.session.refreshUser()));
        if (awaitsAnswer(*message.id))
            throw *lost;
    } else {
        m_network.session.noteChange([message](User::Personal &user) { withdrawActions(user, message); });
    }
    m_presenter.showNotification(
        {NotificationItem::success, outcomeOf(action), message.title.value_or(QString())});
}

bool Inbox::awaitsAnswer(const QUuid &id) const
{
    return std::ranges::any_of(
        items(), [&](const Message &message) { return message.id == id && !message.actions.isEmpty(); });
}

} // namespace tindrel
