#include "services/inbox.h"

#include "core/formats.h"
#include "core/web_address.h"
#include "services/network.h"
#include "services/presenter.h"

namespace tindrel
{

Inbox::Inbox(Network &network, Presenter &presenter, QObject *parent)
    : QAbstractListModel(parent)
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
    const QList<Message> messages =
        user && user->messages ? QList<Message>(*user->messages) : QList<Message>();
    if (messages == m_messages)
        return;
    beginResetModel();
    m_messages = messages;
    endResetModel();
}

void Inbox::markViewed(int row)
{
    launch(m_network.account.markMessageViewed(m_messages.at(row)), "marking of a message");
}

void Inbox::answer(int row, const QString &action)
{
    const Message message = m_messages.at(row);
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

int Inbox::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : int(m_messages.size());
}

QVariant Inbox::data(const QModelIndex &index, int role) const
{
    const Message &message = m_messages.at(index.row());
    switch (role) {
    case TitleRole:
        return message.title.value_or(QString());
    case SubtitleRole:
        return message.subtitle.value_or(QString());
    case BodyRole:
        return message.body.value_or(QString());
    case ImageRole:
        return webAddressOrEmpty(message.imageURL);
    case SenderRole:
        return message.senderLabel.value_or(QString());
    case SenderImageRole:
        return webAddressOrEmpty(message.senderImageURL);
    case SentRole:
        return message.createdDate ? monthDayTimeText(*message.createdDate) : QString();
    case ViewedRole:
        return message.viewed;
    case ActionsRole: {
        QStringList actions;
        for (const MessageAction &action : message.actions)
            actions.append(action.rawValue);
        return actions;
    }
    default:
        return {};
    }
}

QHash<int, QByteArray> Inbox::roleNames() const
{
    return {{TitleRole, "title"}, {SubtitleRole, "subtitle"}, {BodyRole, "body"},
            {ImageRole, "image"}, {SenderRole, "sender"},     {SenderImageRole, "senderImage"},
            {SentRole, "sent"},   {ViewedRole, "viewed"},     {ActionsRole, "actions"}};
}

} // namespace tindrel
