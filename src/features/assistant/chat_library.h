#pragma once

#include "core/task.h"
#include "records/open_ai.h"
#include "store/record_folder.h"

#include <QThreadPool>

namespace tindrel
{

// The conversations of one account on disk. Files are read and written on a thread of their own, one after
// the other; what is on its way when the library goes is still written.
class ChatLibrary : public QObject
{
    Q_OBJECT

public:
    using Chat = OpenAI::UserChatRequest;

    explicit ChatLibrary(const QString &account, QObject *parent = nullptr);

    // Each throws what went wrong.
    QCoro::Task<QList<Chat>> readChatLibrary(); // newest first, without damaged ones
    QCoro::Task<> saveChat(Chat chat);
    QCoro::Task<> deleteChat(Chat chat); // into the trash
    QCoro::Task<> forgetChat(Chat chat); // nothing is left in it

private:
    RecordFolder<Chat> m_folder;
    QThreadPool m_thread;
};

} // namespace tindrel
