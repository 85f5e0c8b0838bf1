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

// Where the files lie that were unpacked from an address, or fetched below it.
QString folderOf(const QUrl &address);

} // namespace tindrel::file_cache
