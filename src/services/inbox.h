#pragma once

#include "records/message.h"
#include "services/qml_instance.h"
#include "services/record_list.h"
#include "services/user_action.h"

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
class Inbox : public TINDREL_LIST_OF(Message)
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Inbox)
    Q_PROPERTY(bool answering READ answering NOTIFY answeringChanged)

public:
    Inbox(Network &network, Presenter &presenter, QObject *parent = nullptr);

    Q_INVOKABLE void markViewed(int row);
    Q_INVOKABLE void answer(int row, const QString &action); // one of the message's own

    bool answering() const { return m_answer.running(); }

signals:
    void answeringChanged();

private:
    void followUser();
    QCoro::Task<> send(Message message, MessageAction action);
    bool awaitsAnswer(const QUuid &id) const;

    Network &m_network;
    Presenter &m_presenter;
    UserAction m_answer;
};

} // namespace tindrel
