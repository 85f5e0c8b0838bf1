#pragma once

#include "records/message.h"
#include "services/qml_instance.h"
#include "services/user_action.h"

#include <QAbstractListModel>

namespace tindrel
{

class Network;
class Presenter;

// What the service has to say to the signed-in user:
//
//   Repeater {
//       model: Inbox
//       MessageCard { onShown: Inbox.markViewed(index); onAnswered: action => Inbox.answer(index, action) }
//   }
class Inbox : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Inbox)
    Q_PROPERTY(bool answering READ answering NOTIFY answeringChanged)

public:
    enum Role {
        TitleRole = Qt::UserRole,
        SubtitleRole,
        BodyRole,
        ImageRole,
        SenderRole,
        SenderImageRole,
        SentRole,
        ViewedRole,
        ActionsRole,
    };

    Inbox(Network &network, Presenter &presenter, QObject *parent = nullptr);

    Q_INVOKABLE void markViewed(int row);
    Q_INVOKABLE void answer(int row, const QString &action); // one of the message's own

    bool answering() const { return m_answer.running(); }
    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

signals:
    void answeringChanged();

private:
    void followUser();
    QCoro::Task<> send(Message message, MessageAction action);

    Network &m_network;
    QList<Message> m_messages;
    UserAction m_answer;
};

} // namespace tindrel
