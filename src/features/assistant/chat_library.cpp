/*
 * Reads, stores and removes the chats of one account in a folder named after it. Each call hands a
 * lambda with its own copies to the pool and returns the task for it.
 */
#include "features/assistant/chat_library.h"

#include "core/background.h"
#include "core/paths.h"

namespace tindrel
{

ChatLibrary::ChatLibrary(const QString &account, QObject *parent)
    : QObject(parent)
    , m_folder(QDir(paths::documents()).filePath("com.tindrel.ops.llm.chat.library/" + account), "tchat")
{
    // With a single thread the work runs in the order it was asked for, so a save cannot overtake
    // a later delete and bring the file back.
    m_thread.setMaxThreadCount(1);
}

QCoro::Task<QList<ChatLibrary::Chat>> ChatLibrary::readChatLibrary()
{
    auto reading = inBackground([folder = m_folder] { return folder.load().records; }, &m_thread);
    return reading;
}

QCoro::Task<> ChatLibrary::saveChat(Chat chat)
{
    return inBackground([folder = m_folder, chat = std::move(chat)] { folder.save(chat); }, &m_thread);
}

QCoro::Task<> ChatLibrary::deleteChat(Chat chat)
{
    return inBackground([folder = m_folder, chat = std::move(chat)] { folder.remove(chat); }, &m_thread);
}

QCoro::Task<> ChatLibrary::forgetChat(Chat chat)
{
    // Removes the file outright. For a chat that was never stored remove() just returns false, and
    // nothing is thrown.
    return inBackground([file = m_folder.pathOf(chat)] { QFile::remove(file); }, &m_thread);
}

} // namespace tindrel
