#pragma once

#include <QUrl>
#include <optional>

// Downloaded files, one for each remote address. A file is there or it isn't: nothing else is kept about it.
namespace tindrel::file_cache
{

QString folder();
QString keyOf(const QUrl &address); // the file's name
QString pathOf(const QUrl &address);
std::optional<QString> find(const QUrl &address);
// Moves a file here under a name of its own, in place of an older one. Its new path; throws an Error.
QString storeNamed(const QString &file, const QString &name);

// Where the files lie that were unpacked from an address, or fetched below it. A service on this machine may
// listen at another port each day: its models stay.
QString folderOf(const QUrl &address);

// Before all is removed: such a folder then has the name of one that has only begun to arrive, as nobody could
// tell half a model from a whole one. What is in use keeps its name.
void setFoldersAside();

// Pictures, films and documents that were looked at lie in a folder of their own, from which the oldest go
// when they take too much room. Nothing else does, least of all a model.
QString mediaFolder();
void limitMedia(qint64 mostBytes);
void removeUnfinishedMedia(); // what a run left that was killed; other windows keep what they work on

} // namespace tindrel::file_cache
