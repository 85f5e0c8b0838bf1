#pragma once

#include "core/latest.h"
#include "features/assistant/chat_library.h"
#include "features/assistant/read_aloud.h"
#include "services/record_list.h"
#include "services/user_action.h"

class QQmlEngine;
class QJSEngine;

namespace tindrel
{

class ChatKey;
class LocalContent;
class Presenter;

// The conversations with the assistant, one of them open. Its last message is always the user's draft, so
// that the chat shows what is being typed; sending it makes it a question.
class LLMEngine : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(tindrel::RecordModel *chatRequests READ chatRequests CONSTANT) // newest first
    Q_PROPERTY(tindrel::RecordModel *messages READ messages CONSTANT)         // of the open one
    Q_PROPERTY(int activeChatIndex READ activeChatIndex NOTIFY activeChatChanged)
    Q_PROPERTY(QString title READ title NOTIFY titleChanged)
    Q_PROPERTY(QString prompt READ prompt WRITE setPrompt NOTIFY promptChanged)
    Q_PROPERTY(tindrel::UserAction *chatTask READ chatTask CONSTANT) // runs while an answer is awaited
    Q_PROPERTY(tindrel::ReadAloud *readAloud READ readAloud CONSTANT)

public:
    using Chat = OpenAI::UserChatRequest;
    using Message = OpenAI::ChatMessage;

    LLMEngine(Network &network, ChatKey &key, Presenter &presenter, LocalContent &content,
              QObject *parent = nullptr);
    ~LLMEngine() override;
    static LLMEngine *create(QQmlEngine *engine, QJSEngine *);

    // Conversations
    Q_INVOKABLE void openChat(int index);
    Q_INVOKABLE void beginChat();
    Q_INVOKABLE void deleteChat(); // the open one, into the trash

    // What was asked is sent again from any of the user's messages. What follows that one goes when the
    // answer comes.
    Q_INVOKABLE void submit(); // the draft
    Q_INVOKABLE void resubmit(int row);
    Q_INVOKABLE void stopWaiting() { m_waiting.request_stop(); } // the question stands as after a failure
    Q_INVOKABLE void edit(int row, const QString &content);      // it stays so, whatever comes next

    RecordModel *chatRequests() { return &m_chats; }
    RecordModel *messages() { return &m_messages; }
    int activeChatIndex() const { return m_active; }
    QString title() const;
    const Chat &activeChat() const;
    QString prompt() const;
    void setPrompt(const QString &text);
    UserAction *chatTask() { return &m_chatTask; }
    ReadAloud *readAloud() { return &m_readAloud; }

signals:
    void activeChatChanged();
    void titleChanged();
    void promptChanged();

private:
    void followSession();
    QCoro::Task<> loadChats();
    QCoro::Task<> sendChat(int row);
    void addAnswer(const QUuid &chat, int row, const QList<Message> &answer);
    void show(int index);
    void showChats(const QList<Chat> &chats); // and open the first
    void save(Chat chat);
    void keepEdits();
    void change(QCoro::Task<> storing);

    Network &m_network;
    ChatKey &m_key;
    Presenter &m_presenter;
    std::unique_ptr<ChatLibrary> m_library; // of who is signed in
    RecordList<Chat> m_chats;               // never empty
    RecordList<Message> m_messages;
    int m_active = 0;
    bool m_hasEdits = false; // of the open one, not stored yet
    Debounce m_keeping{std::chrono::seconds(1)};
    UserAction m_chatTask;
    std::stop_source m_waiting; // for the answer
    ReadAloud m_readAloud;
};

} // namespace tindrel
