/*
 * Runs the conversations with the assistant: lists them, shows one, sends its messages and stores
 * what changes. m_chats holds whole conversations and m_messages a copy of the open one's
 * messages, so a change to that one must reach both. Edits are marked in m_hasEdits and stored by
 * keepEdits(), after a pause or before another conversation opens. When the session changes, a
 * fresh chat is shown at once and loadChats() brings in the stored ones later.
 */
#include "features/assistant/llm_engine.h"

#include "features/assistant/chat_relay.h"
#include "features/assistant/log.h"
#include "services/chat_key.h"
#include "services/local_content.h"
#include "services/network.h"
#include "services/presenter.h"
#include "ui/text/markdown.h"

namespace tindrel
{
namespace
{

using Chat = LLMEngine::Chat;
using Message = LLMEngine::Message;

bool isDraft(const Message &message)
{
    return message.role == Message::Role::user;
}

bool isBlank(const Message &message)
{
    return message.content.trimmed().isEmpty();
}

// Typing and sending work on the last message, so it must be the user's. A stored chat that ends
// with an answer gets a blank draft here, while one that ends with "why?" from the user keeps that
// as its draft.
Chat withDraft(Chat chat)
{
    QList<Message> &messages = chat.request.messages;
    if (messages.isEmpty() || !isDraft(messages.last()))
        messages.append({Message::Role::user, {}});
    return chat;
}

Chat freshChat()
{
    return withDraft({defaultChat(), QDateTime::currentDateTimeUtc(), std::nullopt, QUuid::createUuid()});
}

// Nobody has said anything in it.
bool isEmpty(const Chat &chat)
{
    // The persona does not count, so a chat with just that and a blank draft is empty.
    return std::ranges::all_of(chat.request.messages, [](const Message &message) {
        return message.role == Message::Role::system || isBlank(message);
    });
}

QString chatName(const Chat &chat)
{
    if (chat.title)
        return *chat.title;
    const auto question = std::ranges::find_if(
        chat.request.messages, [](const Message &message) { return isDraft(message) && !isBlank(message); });
    return question == chat.request.messages.end() ? "New Conversation"
                                                   : question->content.simplified().left(80);
}

} // namespace

LLMEngine::LLMEngine(Network &network, ChatKey &key, Presenter &presenter, LocalContent &content,
                     QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_key(key)
    , m_presenter(presenter)
    , m_chats({{"name", chatName}})
    , m_chatTask("Send", [this] { return sendChat(m_messages.count() - 1); })
    , m_readAloud(network)
{
    presenter.announceFailures(m_chatTask);
    connect(&network.session, &Session::began, this, &LLMEngine::followSession);
    connect(&network.session, &Session::ended, this, [this] {
        // Must come before followSession(), which drops the library that these edits belong to.
        keepEdits();
        followSession();
    });
    connect(&content, &LocalContent::documentsRemoved, this, &LLMEngine::followSession);
    followSession();
}

LLMEngine::~LLMEngine()
{
    // Calls save() directly, as keepEdits() would also emit titleChanged() from an object on its
    // way out.
    if (m_hasEdits)
        save(activeChat());
}

LLMEngine *LLMEngine::create(QQmlEngine *engine, QJSEngine *)
{
    return new LLMEngine(*provided<Network>(engine), *provided<ChatKey>(engine), *provided<Presenter>(engine),
                         *provided<LocalContent>(engine));
}

void LLMEngine::followSession()
{
    m_readAloud.pausePlayback();
    // The mark belongs to the chat that is about to be replaced. Left set, a later keepEdits()
    // would act on the new one.
    m_hasEdits = false;
    m_library.reset();
    // Comes before any reading, because activeChat() and prompt() take an entry without asking
    // whether there is one.
    showChats({freshChat()});
    const QString account = m_network.session.userId();
    if (account.isEmpty())
        return;
    m_library = std::make_unique<ChatLibrary>(account);
    launch(loadChats(), "reading of the conversations");
}

QCoro::Task<> LLMEngine::loadChats()
{
    // alive() is given the library and not the engine, since the library is replaced with the
    // account while the engine lives on.
    QList<Chat> chats = co_await alive(m_library.get(), m_library->readChatLibrary());
    if (chats.isEmpty())
        co_return;
    std::ranges::transform(chats, chats.begin(), withDraft);
    // Text typed during the reading sits in the fresh chat. That goes to the front, where
    // showChats() opens it again.
    if (!prompt().isEmpty()) // somebody was quicker
        chats.prepend(activeChat());
    showChats(chats);
}

void LLMEngine::openChat(int index)
{
    keepEdits();
    show(index);
}

void LLMEngine::beginChat()
{
    keepEdits();
    // An empty chat anywhere in the list is opened again, so repeated calls do not pile up blank
    // ones.
    const QList<Chat> &chats = m_chats.items();
    const auto unused = std::ranges::find_if(chats, isEmpty);
    if (unused != chats.end()) {
        show(int(unused - chats.begin()));
    } else {
        m_chats.insert(0, {freshChat()});
        show(0);
    }
}

void LLMEngine::deleteChat()
{
    // Otherwise the mark would pass to the chat that is shown next.
    m_hasEdits = false;
    if (m_library)
        change(m_library->deleteChat(activeChat()));
    m_chats.removeAt(m_active);
    if (m_chats.count() == 0)
        m_chats.insert(0, {freshChat()});
    // The chat that followed has moved up to the same index. With index 2 of three removed, two
    // are left and min(2, 1) opens the one before.
    show(std::min(m_active, m_chats.count() - 1));
}

void LLMEngine::submit()
{
    qCInfo(lcAssistant) << "Submit";
    resubmit(m_messages.count() - 1);
}

void LLMEngine::resubmit(int row)
{
    if (!isBlank(m_messages.items().at(row)))
        m_chatTask.run([this, row] { return sendChat(row); });
}

QCoro::Task<> LLMEngine::sendChat(int row)
{
    // Stores the question before it is asked, so it outlasts a refusal or the end of the
    // application.
    keepEdits();
    const Chat chat = activeChat();
    OpenAI::ChatRequest asked = chat.request;
    // Cuts only the copy. With persona, "one", "to one" and "two", row 1 sends persona and "one";
    // the chat itself stays whole until an answer comes.
    asked.messages.resize(row + 1);
    // A stop source stays stopped for good, so after stopWaiting() the next request needs a new
    // one.
    m_waiting = {};
    const Request request = relayChat(asked, m_key.openAIKey()).until(m_waiting.get_token());
    const auto response = co_await alive(this, m_network.client.request<OpenAI::ChatResponse>(request));
    if (response.choices.isEmpty())
        throw Error("The assistant has not answered. Please try again.");

    QList<Message> answer;
    for (const OpenAI::ChatChoice &choice : response.choices)
        answer.append(choice.message);
    addAnswer(chat.id, row, answer);
    if (dictate.value())
        m_presenter.run("The answer can't be read aloud.",
                        m_readAloud.speak(Markdown::spoken(answer.last().content)));
}

// To the conversation that asked, if it is still there.
void LLMEngine::addAnswer(const QUuid &id, int row, const QList<Message> &answer)
{
    const QList<Chat> &chats = m_chats.items();
    // Looked up by id, as chats may have been added, deleted or opened during the wait and an
    // index would point elsewhere.
    const auto asked = std::ranges::find(chats, id, &Chat::id);
    if (asked == chats.end())
        return;
    const int index = int(asked - chats.begin());
    Chat chat = *asked;
    QList<Message> &messages = chat.request.messages;
    // If the draft itself was asked, a blank one follows the answer; otherwise the current draft
    // is carried over. With eight messages and row 3, messages 0 to 3 stay, then come the answer
    // and the old message 7, and 4 to 6 go.
    const bool wasDraft = row == messages.size() - 1;
    const Message draft = wasDraft ? Message() : messages.last();
    messages = messages.first(row + 1) + answer + QList{draft};
    m_chats.replace(index, chat);
    // For a chat that is not open just its entry and its file change; the messages on show belong
    // to another.
    if (index == m_active) {
        m_messages.show(messages);
        emit promptChanged();
    }
    save(chat);
}

void LLMEngine::edit(int row, const QString &content)
{
    Chat chat = activeChat();
    Message &message = chat.request.messages[row];
    // Text written back unchanged by a binding must not mark the chat as edited or emit again.
    if (message.content == content)
        return;
    message.content = content;
    m_messages.replace(row, message);
    m_chats.replace(m_active, chat);
    emit promptChanged();
    m_hasEdits = true;
    m_keeping.run([this] { keepEdits(); });
}

void LLMEngine::keepEdits()
{
    // Clears the mark while reading it, so the delayed call finds nothing to do if openChat() or
    // sendChat() has stored the edits already.
    if (!std::exchange(m_hasEdits, false))
        return;
    save(activeChat());
    emit titleChanged(); // its first question may be its name
}

QString LLMEngine::title() const
{
    return chatName(activeChat());
}

const Chat &LLMEngine::activeChat() const
{
    return m_chats.items().at(m_active);
}

QString LLMEngine::prompt() const
{
    return m_messages.items().last().content;
}

void LLMEngine::setPrompt(const QString &text)
{
    edit(m_messages.count() - 1, text);
}

void LLMEngine::showChats(const QList<Chat> &chats)
{
    m_chats.reset(chats);
    show(0);
}

void LLMEngine::show(int index)
{
    // Set first, because activeChat() reads through it in the next step.
    m_active = index;
    m_messages.reset(activeChat().request.messages);
    emit activeChatChanged();
    emit titleChanged();
    emit promptChanged();
}

void LLMEngine::save(Chat chat)
{
    if (!m_library)
        return;
    // This is a copy, so the blank draft is missing from the file but stays in the list;
    // withDraft() adds one again after reading.
    if (isBlank(chat.request.messages.last()))
        chat.request.messages.removeLast(); // a draft that was not begun
    // A chat that was stored and then emptied loses its file here.
    change(isEmpty(chat) ? m_library->forgetChat(chat) : m_library->saveChat(chat));
}

void LLMEngine::change(QCoro::Task<> storing)
{
    m_presenter.run("The conversation was not saved.", std::move(storing));
}

} // namespace tindrel
