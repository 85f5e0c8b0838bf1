#include "cards/sharing.h"

#include "core/background.h"
#include "core/files.h"
#include "services/downloads.h"
#include "services/open_with_desktop.h"
#include "services/presenter.h"
#include "services/show_in_folder.h"
#include "store/images/desktop_picture.h"
#include "store/images/picture_file.h"

#include <QClipboard>
#include <QFileInfo>
#include <QGuiApplication>
#include <QImageWriter>
#include <QMimeData>
#include <QUrlQuery>

namespace tindrel
{
namespace
{

// Copies the file; a picture that gets another ending changes its format too.
void saveCopy(const QString &source, const QString &target)
{
    const QString ending = QFileInfo(target).suffix().toLower();
    if (ending == QFileInfo(source).suffix().toLower()) {
        writeFile(target, readFile(source));
        return;
    }
    constexpr int quality = 92;
    writeFile(target, images::encoded(images::readPicture(source), ending.toLatin1(), quality));
}

// An ending that can't be written belongs to the name: "Trip 1.5" becomes "Trip 1.5.mp4".
QString withEnding(const QString &path, MediaKind kind)
{
    const QByteArray ending = QFileInfo(path).suffix().toLower().toLatin1();
    if (kind == MediaKind::film)
        return ending == "mp4" ? path : path + ".mp4";
    return QImageWriter::supportedImageFormats().contains(ending) ? path : path + ".png";
}

} // namespace

Sharing::Sharing(Downloads &downloads, Presenter &presenter, QObject *parent)
    : QObject(parent)
    , m_downloads(downloads)
    , m_presenter(presenter)
{
}

QCoro::Task<QString> Sharing::fileOf(QUrl source, MediaKind kind)
{
    if (source.isLocalFile())
        co_return source.toLocalFile();
    co_return co_await alive(this, m_downloads.fetch(source, kind));
}

QCoro::Task<QImage> Sharing::read(QUrl picture)
{
    const QString file = co_await alive(this, fileOf(picture, MediaKind::picture));
    auto reading = inBackground([file] { return images::readPicture(file); });
    co_return co_await alive(this, std::move(reading));
}

void Sharing::done(const QString &what, const QString &where)
{
    m_presenter.showNotification({NotificationItem::success, what, where});
}

void Sharing::copyPicture(const QUrl &picture)
{
    m_presenter.run("Could not copy image", copy(picture));
}

QCoro::Task<> Sharing::copy(QUrl picture)
{
    const QImage image = co_await alive(this, read(picture));
    QGuiApplication::clipboard()->setImage(image);
    done("Picture copied");
}

void Sharing::copyText(const QString &text)
{
    QGuiApplication::clipboard()->setText(text);
    done("Text copied");
}

void Sharing::copyFilm(const QUrl &film)
{
    m_presenter.run("Could not copy video", copyFile(film));
}

QCoro::Task<> Sharing::copyFile(QUrl film)
{
    const QString path = co_await alive(this, fileOf(film, MediaKind::film));
    const QUrl file = QUrl::fromLocalFile(path);
    auto data = std::make_unique<QMimeData>();
    data->setUrls({file});
    data->setData("x-special/gnome-copied-files", "copy\n" + file.toEncoded()); // for file managers
    data->setText(film.toString(QUrl::PreferLocalFile));
    QGuiApplication::clipboard()->setMimeData(data.release());
    done("Video copied");
}

void Sharing::saveAs(const QUrl &source, MediaKind kind, const QString &title)
{
    m_presenter.run("Could not save a copy", save(source, kind, title));
}

QCoro::Task<> Sharing::save(QUrl source, MediaKind kind, QString title)
{
    FileRequest request{"Save As"};
    request.newName = title + (kind == MediaKind::film ? ".mp4" : ".png");
    const QList<QUrl> chosen = co_await alive(this, m_presenter.chooseFile(request));
    if (chosen.isEmpty())
        co_return;
    const QString path = chosen.first().toLocalFile();
    const QString target = withEnding(path, kind);
    if (target != path) { // of which the panel hasn't asked
        const bool mayWrite = co_await alive(this, mayReplace(target));
        if (!mayWrite)
            co_return;
    }
    const QString file = co_await alive(this, fileOf(source, kind));
    auto saving = inBackground([file, target] { saveCopy(file, target); });
    co_await alive(this, std::move(saving));
    done("Saved", target);
}

QCoro::Task<bool> Sharing::mayReplace(QString file)
{
    if (!QFileInfo::exists(file))
        co_return true;
    const ToastItem question{.headline = "Replace File",
                             .message = QFileInfo(file).fileName() + " is there already.",
                             .iconImage = "square.and.arrow.up",
                             .destructive = true};
    co_return co_await alive(this, m_presenter.confirm(question));
}

void Sharing::sendByMail(const QString &subject, const QString &text)
{
    QUrlQuery query;
    query.addQueryItem("subject", QUrl::toPercentEncoding(subject));
    query.addQueryItem("body", QUrl::toPercentEncoding(text));
    QUrl mail("mailto:");
    mail.setQuery(query);
    if (!openWithDesktop(mail))
        m_presenter.showNotification(
            {NotificationItem::error, "Could not write an e-mail", "This desktop has no program for it."});
}

void Sharing::setDesktopPicture(const QUrl &picture)
{
    m_presenter.run("Could not set desktop background", setDesktop(picture));
}

QCoro::Task<> Sharing::setDesktop(QUrl picture)
{
    const QImage image = co_await alive(this, read(picture));
    co_await images::setAsDesktopPicture(image);
}

void Sharing::showInFolder(const QString &file)
{
    m_presenter.run("Could not show the file", tindrel::showInFolder(file));
}

void Sharing::showFullSize(const QUrl &picture)
{
    m_presenter.run("Could not open image", show(picture));
}

QCoro::Task<> Sharing::show(QUrl picture)
{
    co_await m_presenter.showPicture(read(picture));
}

} // namespace tindrel
