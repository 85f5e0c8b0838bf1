#pragma once

#include "core/task.h"

#include <QImage>
#include <QUrl>

namespace tindrel
{

class Downloads;
class Presenter;
enum class MediaKind;

// Passes creations on to other programs. What is only on the feed is fetched first; what fails is told to the
// user.
class Sharing : public QObject
{
    Q_OBJECT

public:
    Sharing(Downloads &downloads, Presenter &presenter, QObject *parent = nullptr);

    void copyPicture(const QUrl &picture);
    void copyText(const QString &text); // also the address of a file
    void copyFilm(const QUrl &film);
    void saveAs(const QUrl &source, MediaKind kind, const QString &title); // in the format of the new name
    void sendByMail(const QString &subject, const QString &text);
    void setDesktopPicture(const QUrl &picture);
    void showInFolder(const QString &file);
    void showFullSize(const QUrl &picture);

private:
    void done(const QString &what, const QString &where = {});

    QCoro::Task<QString> fileOf(QUrl source, MediaKind kind);
    QCoro::Task<QImage> read(QUrl picture);
    QCoro::Task<> copy(QUrl picture);
    QCoro::Task<> copyFile(QUrl film);
    QCoro::Task<> save(QUrl source, MediaKind kind, QString title);
    QCoro::Task<bool> mayReplace(QString file); // asks where there is one
    QCoro::Task<> setDesktop(QUrl picture);
    QCoro::Task<> show(QUrl picture);

    Downloads &m_downloads;
    Presenter &m_presenter;
};

} // namespace tindrel
