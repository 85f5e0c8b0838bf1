#include "services/model_contents.h"

#include "core/files.h"
#include "services/log.h"

#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>

namespace tindrel
{
namespace
{

constexpr auto contentsFile = "contents.json";

// What each file of the folder holds, by its path.
QJsonObject contentsOf(const QString &folder)
{
    QJsonObject contents;
    QDirIterator files(folder, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        QFile file(files.next());
        QCryptographicHash hash(QCryptographicHash::Sha1);
        const bool isRead = file.open(QIODevice::ReadOnly) && hash.addData(&file);
        const QString path = QDir(folder).relativeFilePath(file.fileName());
        if (path != contentsFile)
            contents.insert(path, isRead ? QString(hash.result().toHex()) : QString());
    }
    return contents;
}

} // namespace

void rememberContents(const QString &folder)
{
    writeFile(folder + '/' + contentsFile, QJsonDocument(contentsOf(folder)).toJson());
}

bool removeDamagedModel(const QString &folder)
{
    const QString list = folder + '/' + contentsFile;
    if (!QFile::exists(list) || QJsonDocument::fromJson(readFile(list)).object() == contentsOf(folder))
        return false;
    qCWarning(lcDiffusion) << "The files of a model have changed, it is removed:" << folder;
    return QDir(folder).removeRecursively();
}

} // namespace tindrel
