#include "core/files.h"

#include "core/error.h"

#include <QDir>
#include <QFileInfo>
#include <QSaveFile>
#include <QTemporaryFile>
#include <filesystem>
#include <sys/stat.h>

namespace tindrel
{

QString shortPath(const QString &path)
{
    return "…/" + QFileInfo(path).fileName();
}

bool staysInFolder(const QString &path)
{
    const bool isRelative = !path.isEmpty() && !path.startsWith('/');
    return isRelative && !path.contains('\\') && !path.contains(QChar::Null) &&
           !path.split('/').contains("..");
}

QByteArray readFile(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        throw Error(QString("%1. Could not read %2.").arg(file.errorString(), shortPath(path)));
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError)
        throw Error(QString("%1. Could not read %2.").arg(file.errorString(), shortPath(path)));
    return bytes;
}

void writeFile(const QString &path, const QByteArray &bytes,
               std::optional<QFileDevice::Permissions> permissions)
{
    QDir().mkpath(QFileInfo(path).path());
    QSaveFile file(path);
    // A short text waits in a buffer, and commit() doesn't notice when it cannot leave that.
    const bool isWritten = file.open(QIODevice::WriteOnly) &&
                           (!permissions || file.setPermissions(*permissions)) &&
                           file.write(bytes) == bytes.size() && file.flush() && file.commit();
    if (!isWritten)
        throw Error(QString("%1. Could not write %2.").arg(file.errorString(), shortPath(path)));
}

void requireWritable(const QString &folder)
{
    std::error_code error;
    std::filesystem::create_directories(folder.toStdString(), error);
    QTemporaryFile attempt(folder + "/XXXXXX");
    if (error || !attempt.open())
        throw Error(
            QString("%1. Nothing can be written in %2.")
                .arg(error ? QString::fromStdString(error.message()) : attempt.errorString(), folder));
}

qint64 directorySize(const QString &path)
{
    std::error_code error;
    qint64 size = 0;
    for (const auto &item : std::filesystem::directory_iterator(path.toStdString(), error)) {
        struct stat own;
        if (lstat(item.path().c_str(), &own) == 0) // a link's own size, not its target's
            size += own.st_size;
    }
    if (error)
        qWarning().noquote() << "Error:" << QString::fromStdString(error.message());
    return size;
}

} // namespace tindrel
