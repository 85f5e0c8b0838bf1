#include "store/images/file_thumbnail.h"

#include "core/error.h"
#include "core/files.h"
#include "store/images/picture_file.h"

#include <QDir>
#include <QMimeDatabase>
#include <QPainter>
#include <QProcess>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QUrl>

namespace tindrel
{

static constexpr int side = 720;

static QString valueIn(const QStringList &lines, const QString &key)
{
    for (const QString &line : lines) {
        if (line.startsWith(key + '='))
            return line.mid(key.size() + 1).trimmed();
    }
    return {};
}

// The command line of the first installed thumbnailer for this type of file, as its desktop entry gives it.
static QString commandFor(const QMimeType &type)
{
    const QStringList folders = QStandardPaths::locateAll(QStandardPaths::GenericDataLocation, "thumbnailers",
                                                          QStandardPaths::LocateDirectory);
    for (const QString &folder : folders) {
        for (const QFileInfo &file : QDir(folder).entryInfoList({"*.thumbnailer"}, QDir::Files)) {
            const QStringList lines = QString::fromUtf8(readFile(file.filePath())).split('\n');
            const QString program = valueIn(lines, "TryExec");
            const bool installed = program.isEmpty() || !QStandardPaths::findExecutable(program).isEmpty();
            if (installed && valueIn(lines, "MimeType").split(';').contains(type.name()))
                return valueIn(lines, "Exec");
        }
    }
    return {};
}

static QImage drawnByDesktop(const QString &path)
{
    QStringList command = QProcess::splitCommand(commandFor(QMimeDatabase().mimeTypeForFile(path)));
    if (command.isEmpty())
        return {};
    const QTemporaryDir folder;
    const QString drawing = folder.filePath("thumbnail.png");
    // Each stands in an argument of its own: no shell reads the path.
    for (QString &part : command) {
        if (part == "%i")
            part = path;
        else if (part == "%u")
            part = QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded);
        else if (part == "%o")
            part = drawing;
        else if (part == "%s")
            part = QString::number(side);
    }
    QProcess thumbnailer;
    thumbnailer.start(command.takeFirst(), command);
    if (!thumbnailer.waitForFinished())
        return {};
    return QImage(drawing);
}

QImage fileThumbnail(const QString &path)
{
    const QString file = QFileInfo(path).absoluteFilePath();
    QImage preview;
    try {
        preview = images::readPicture(file, {side, side});
    } catch (const Error &) {
        preview = drawnByDesktop(file);
    }
    if (preview.isNull())
        throw Error(QString("There is no preview of \"%1\".").arg(QFileInfo(path).fileName()));

    preview = preview.scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    QImage square(side, side, QImage::Format_ARGB32_Premultiplied);
    square.fill(Qt::transparent);
    QPainter(&square).drawImage((side - preview.width()) / 2, (side - preview.height()) / 2, preview);
    return square;
}

} // namespace tindrel
