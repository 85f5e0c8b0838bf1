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

// Moves a file into the cache, over an older one. Throws an Error and leaves both where they are when it
// can't.
QString store(const QString &file, const QString &name);

} // namespace tindrel::file_cache
