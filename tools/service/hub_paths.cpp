/*
 * Answers like a model hub, out of a folder on this machine: one path lists what a repository
 * holds, another sends its files. A small file comes back at once; a large one is answered with a
 * redirect to /hub-files/, where the same function is asked again and sends the bytes. The one
 * limit on size decides both the redirect and the "lfs" entry of the listing, so the two agree on
 * which files are large.
 */
#include "service/paths.h"

#include "core/files.h"

#include <QCryptographicHash>
#include <QDirIterator>

namespace tindrel::service
{

// Larger files are kept elsewhere, under the hash of their content.
static constexpr qint64 largestOwnFile = 100'000;

static QString hashOf(const QByteArray &bytes)
{
    return QString::fromLatin1(QCryptographicHash::hash(bytes, QCryptographicHash::Sha256).toHex());
}

static Response listFiles(const QDir &models, const QString &repository)
{
    const QDir folder(models.filePath(repository));
    if (!staysInFolder(repository) || !folder.exists())
        return Response::refuse(404, "Repository not found");
    QJsonArray files;
    QDirIterator entries(folder.path(), QDir::AllEntries | QDir::NoDotAndDotDot,
                         QDirIterator::Subdirectories);
    while (entries.hasNext()) {
        const QFileInfo entry(entries.next());
        QJsonObject file{{"type", entry.isDir() ? "directory" : "file"},
                         {"path", folder.relativeFilePath(entry.filePath())},
                         {"size", entry.isDir() ? 0 : entry.size()}};
        // The hash is taken from the bytes on disk at each listing, so it follows a file that was
        // replaced. A file of exactly 100'000 bytes still counts as small, as it does in sendFile.
        if (entry.isFile() && entry.size() > largestOwnFile)
            file["lfs"] = QJsonObject{{"oid", hashOf(readFile(entry.filePath()))}, {"size", entry.size()}};
        files.append(file);
    }
    return Response::json(QJsonValue(files));
}

static Response sendFile(const QDir &models, const Request &request)
{
    const QString path = request.arguments.join('/');
    const QFileInfo file(models.filePath(path));
    if (!staysInFolder(path) || !file.isFile())
        return Response::refuse(404, "Entry not found");
    // Under /hub-files/ the size no longer matters: otherwise a large file would be redirected to
    // its own address for ever.
    if (file.size() <= largestOwnFile || request.path.startsWith("/hub-files/"))
        return Response::file(request, readFile(file.filePath()), "application/octet-stream");
    // A host of "localhost:7341" gives 7341, the port that the client already reached.
    const QByteArray port = request.headers.value("host").split(':').last();
    const QByteArray address =
        "http://localhost:" + port + "/hub-files/" + QUrl::toPercentEncoding(path, "/");
    return {302, {}, "text/plain", {{"Location", address}}};
}

void addHub(Service &service, const QString &folder)
{
    const QDir models(folder);
    const auto send = [models](const Request &request) { return sendFile(models, request); };
    service.on(
        "GET", "/hub/api/models/*/*/tree/main",
        [models](const Request &request) { return listFiles(models, request.arguments.join('/')); },
        Access::everyone);
    service.on("GET", "/hub/*/*/resolve/main/**", send, Access::everyone);
    service.on("GET", "/hub-files/**", send, Access::everyone);
}

// The sample models with open weights lie in folders OWNER/NAME, as the hub publishes them.
void addHubPaths(Service &service)
{
    addHub(service, SAMPLE_MODELS "/hub");
}

} // namespace tindrel::service
