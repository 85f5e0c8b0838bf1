#include "net/file_cache.h"

#include "core/error.h"
#include "core/paths.h"

#include <QCryptographicHash>
#include <QDir>
#include <filesystem>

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

QString store(const QString &file, const QString &name)
{
    const QString path = folder() + '/' + name;
    std::error_code error;
    std::filesystem::rename(file.toStdString(), path.toStdString(), error);
    if (error == std::errc::cross_device_link) {
        // The copy grows beside its place, so that nobody meets half a file there.
        const std::string copy = path.toStdString() + ".part";
        std::filesystem::copy_file(file.toStdString(), copy,
                                   std::filesystem::copy_options::overwrite_existing, error);
        if (!error)
            std::filesystem::rename(copy, path.toStdString(), error);
        if (!error)
            QFile::remove(file);
    }
    if (error)
        throw Error(QString("%1 could not be moved into the cache: %2")
                        .arg(file, QString::fromStdString(error.message())));
    return path;
}

} // namespace tindrel::file_cache
