/*
 * Finds out whether a model's files still hold what they held when it was installed, and removes
 * the model if they don't. One function stores a hash for each file in a list inside the folder,
 * the other walks the folder again and compares. Without a list, trying to load the model decides.
 * Any other error on the way keeps the model.
 */
#include "services/model_contents.h"

#include "compute/program/huge_memory.h"
#include "core/error.h"
#include "core/files.h"
#include "services/log.h"

#include <QCryptographicHash>
#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <filesystem>

namespace tindrel
{
namespace
{

namespace fs = std::filesystem;

constexpr auto contentsFile = "contents.json";

QString hashOf(const fs::path &path)
{
    QFile file(QString::fromStdString(path));
    QCryptographicHash hash(QCryptographicHash::Sha1);
    if (!file.open(QIODevice::ReadOnly) || !hash.addData(&file))
        throw Error(QString("%1. Could not read %2.").arg(file.errorString(), shortPath(file.fileName())));
    return hash.result().toHex();
}

// What each file of the folder holds, by its path. Throws where one can't be read.
QJsonObject contentsOf(const QString &folder)
{
    const fs::path root = folder.toStdString();
    QJsonObject contents;
    // Linked folders inside are neither entered nor listed. A linked file is hashed by what it
    // leads to, and throws if that is gone.
    for (fs::recursive_directory_iterator item(root), end; item != end; ++item) {
        const fs::path path = item->path().lexically_relative(root);
        // Hidden files and all below hidden folders are left out. So is the list at the top, which
        // can't hold its own hash.
        if (path.filename().string().starts_with('.'))
            item.disable_recursion_pending();
        else if (!item->is_directory() && path != contentsFile)
            contents.insert(QString::fromStdString(path), hashOf(item->path()));
    }
    return contents;
}

bool isSound(const QString &folder, const std::function<void(const QString &)> &load)
{
    // Comes before the question of a list, so that an unreadable file throws before a failed load
    // could condemn the model.
    const QJsonObject contents = contentsOf(folder);
    const QString list = folder + '/' + contentsFile;
    // A changed, a missing and an added file each make the two differ.
    if (QFile::exists(list))
        return QJsonDocument::fromJson(readFile(list)).object() == contents;
    try {
        load(folder);
        return true;
    } catch (const compute::TooLittleMemory &) {
        // Says nothing about the files, so it must not count as damage.
        throw;
    } catch (const compute::ModelError &) {
        return false;
    }
}

} // namespace

void rememberContents(const QString &folder)
{
    writeFile(folder + '/' + contentsFile, QJsonDocument(contentsOf(folder)).toJson());
}

bool removeDamagedModel(const QString &folder, const std::function<void(const QString &)> &load)
{
    try {
        if (isSound(folder, load))
            return false;
    } catch (const std::exception &error) {
        qCWarning(lcDiffusion) << "Nobody knows whether a model is damaged:" << error.what();
        return false;
    }
    qCWarning(lcDiffusion) << "The files of a model are damaged, it is removed:" << folder;
    const fs::path model = folder.toStdString();
    // The folder's path must not end in a slash, or this name would lie inside the model.
    const fs::path remains = model.string() + ".part"; // of which a kill leaves no model
    std::error_code error;
    fs::rename(model, remains, error);
    if (!error)
        fs::remove_all(remains, error); // links, never what they lead to
    return !error;
}

} // namespace tindrel
