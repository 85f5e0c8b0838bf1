#include "net/file_cache.h"

#include "core/paths.h"
#include "core/web_address.h"

#include <QCryptographicHash>
#include <QDir>

namespace tindrel::file_cache
{

QString folder()
{
    const QString path = paths::cache() + "/ai.vostrin.client";
    QDir().mkpath(path);
    return path;
}

QString keyOf(const QUrl &address)
{
    return QCryptographicHash::hash(address.toEncoded(), QCryptographicHash::Sha256).toHex();
}

QString pathOf(const QUrl &address)
{
    return folder() + '/' + keyOf(address);
}

std::optional<QString> find(const QUrl &address)
{
    const QString path = pathOf(address);
    return QFileInfo(path).isFile() ? std::optional(path) : std::nullopt;
}

QString folderOf(const QUrl &address)
{
    QUrl place = address;
    if (isLoopback(address))
        place.setPort(-1);
    return folder() + "/mount_" + keyOf(place);
}

} // namespace tindrel::file_cache
