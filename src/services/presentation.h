#pragma once

// What the presenter can put over the page. Icons are named as `Symbol` names them.

#include <QColor>
#include <QImage>
#include <QObject>
#include <QUrl>
#include <QVariant>
#include <QtQml/qqmlregistration.h>
#include <functional>

namespace tindrel
{

struct ToastItem {
    QString headline;
    QString message;
    QString iconImage = {};
    bool destructive = false; // can't be undone: the question begins on "Cancel"
};

struct ToastSelection {
    Q_GADGET
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QString image MEMBER image)

public:
    QString title;
    QString image;
};

// A toast as its view sees it.
struct Toast {
    Q_GADGET
    QML_VALUE_TYPE(toast)
    Q_PROPERTY(Kind kind MEMBER kind)
    Q_PROPERTY(QString headline MEMBER headline)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(QString iconImage MEMBER iconImage)
    Q_PROPERTY(double startValue MEMBER startValue)
    Q_PROPERTY(QVariantList selections MEMBER selections)
    Q_PROPERTY(bool destructive MEMBER destructive)

public:
    enum Kind {
        Message,     // goes by itself
        Explanation, // stays until it is closed
        Confirmation,
        Text,
        Number,
        Selection,
    };
    Q_ENUM(Kind)

    Kind kind = Message;
    QString headline;
    QString message;
    QString iconImage;
    double startValue = 0;     // of a Number
    QVariantList selections{}; // of a Selection: ToastSelection
    bool destructive = false;
};

// A banner that reports an outcome. Its kind gives it its colour, unless it has one of its own, and the edge
// of the window too.
struct NotificationItem {
    Q_GADGET
    QML_VALUE_TYPE(notificationItem)
    Q_PROPERTY(NotificationType notificationType MEMBER notificationType)
    Q_PROPERTY(QString headline MEMBER headline)
    Q_PROPERTY(QString message MEMBER message)
    Q_PROPERTY(QString iconImage MEMBER iconImage)
    Q_PROPERTY(QColor accentColor MEMBER accentColor)

public:
    enum NotificationType { notification, success, error, warning };
    Q_ENUM(NotificationType)

    NotificationType notificationType = notification;
    QString headline;
    QString message = {};
    QString iconImage = {};
    std::function<void()> tapAction = {};
    QColor accentColor = {};
};

// A web page, a document, a picture or a video that covers the page.
struct Overlay {
    Q_GADGET
    QML_VALUE_TYPE(overlay)
    Q_PROPERTY(OverlayViewMode mode MEMBER mode)
    Q_PROPERTY(QUrl url MEMBER url)
    Q_PROPERTY(QVariant image READ imageValue)

public:
    enum OverlayViewMode { none, website, pdf, pdfImage, video };
    Q_ENUM(OverlayViewMode)

    OverlayViewMode mode = none;
    QUrl url;
    QImage image = {}; // of a pdfImage

    QVariant imageValue() const { return image; }
};

// A form in the middle of the window, by its name in the table of pages.
struct Sheet {
    Q_GADGET
    QML_VALUE_TYPE(sheet)
    Q_PROPERTY(QString name MEMBER name)
    Q_PROPERTY(QVariant subject MEMBER subject)

public:
    QString name;
    QVariant subject = {}; // what the form is about
};

// What a recording of the window is told to do.
struct RecordingEvent {
    Q_GADGET

public:
    enum Kind { zoom, startRecording, stopRecording };
    Q_ENUM(Kind)

    Kind kind = startRecording;
    double factor = 1; // of a zoom
};

struct FileRequest {
    Q_GADGET
    Q_PROPERTY(QString title MEMBER title)
    Q_PROPERTY(QStringList nameFilters MEMBER nameFilters)
    Q_PROPERTY(bool folder MEMBER folder)
    Q_PROPERTY(QString newName MEMBER newName)

public:
    QString title;
    QStringList nameFilters = {}; // "Images (*.png *.jpg)", in any case
    bool folder = false;          // a folder is chosen, not a file
    QString newName = {};         // a place for a new file, with this name proposed
};

} // namespace tindrel
