#pragma once

#include "core/clock.h"
#include "core/latest.h"
#include "core/task.h"
#include "services/presentation.h"
#include "services/studio_panel.h"

#include <QObject>
#include <QPromise>

namespace tindrel
{

class UserAction;

// Something over the page. What it was remains readable, for a view that fades away.
template <typename T>
class Shown
{
public:
    void show(T value)
    {
        m_value = std::move(value);
        m_isShown = true;
    }
    void hide() { m_isShown = false; }

    explicit operator bool() const { return m_isShown; }
    const T &last() const { return m_value; }

private:
    T m_value{};
    bool m_isShown = false;
};

// Everything that lies over the page: messages, questions, banners, forms, documents, panels.
//
//   presenter.showToast({.headline = "Cleared Cache", .message = "All of it.", .iconImage = "checkmark.circle"});
//   const bool yes = co_await alive(this, presenter.confirm({"Please confirm", "Delete all keyframes?"}));
//   presenter.showNotification({NotificationItem::error, "Network Error"});
//   presenter.showWebsite(address);
//
// Each question gets exactly one answer, also when it is closed or another one takes its place.
class Presenter : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool toastShown READ toastShown NOTIFY toastChanged)
    Q_PROPERTY(tindrel::Toast toast READ toast NOTIFY toastChanged)
    Q_PROPERTY(bool questionWaits READ questionWaits NOTIFY toastChanged)
    Q_PROPERTY(bool notificationShown READ notificationShown NOTIFY notificationChanged)
    Q_PROPERTY(tindrel::NotificationItem notification READ notification NOTIFY notificationChanged)
    Q_PROPERTY(bool overlayShown READ overlayShown NOTIFY overlayChanged)
    Q_PROPERTY(tindrel::Overlay overlay READ overlay NOTIFY overlayChanged)
    Q_PROPERTY(bool sheetShown READ sheetShown NOTIFY sheetChanged)
    Q_PROPERTY(tindrel::Sheet sheet READ sheet NOTIFY sheetChanged)
    Q_PROPERTY(bool sheetDismissable READ sheetDismissable NOTIFY sheetChanged)
    Q_PROPERTY(tindrel::StudioPanel *studio READ studioPanel CONSTANT)
    Q_PROPERTY(bool paletteOpen READ paletteOpen WRITE setPaletteOpen NOTIFY paletteOpenChanged)
    Q_PROPERTY(InsightMode insight READ insight WRITE setInsight NOTIFY insightChanged)
    Q_PROPERTY(
        bool loadIndefinite MEMBER loadIndefinite NOTIFY loadIndefiniteChanged) // the whole window waits
    Q_PROPERTY(bool raw MEMBER raw NOTIFY rawChanged) // a badge tells that no model made what is shown
    Q_PROPERTY(QColor edgeColor MEMBER edgeColor NOTIFY edgeColorChanged) // of the window, which draws none
    Q_PROPERTY(bool covered READ covered NOTIFY coveredChanged) // by a question, a form or an overlay

public:
    // Short notices that move, over the page for as long as a banner.
    enum InsightMode { NoInsight, HeadphonesRequired };
    Q_ENUM(InsightMode)

    explicit Presenter(Clock &clock = Clock::system());
    ~Presenter() override;

    // Messages. A message that comes while a question waits is shown after it.
    void showToast(const ToastItem &item);
    void explain(const ToastItem &item); // stays until the user closes it
    Q_INVOKABLE void showToast(const QString &headline, const QString &message,
                               const QString &iconImage = {});

    // Questions. No answer means that the user closed the question.
    QCoro::Task<bool> confirm(ToastItem question);
    QCoro::Task<bool> confirmTwice(ToastItem first, ToastItem second); // before what cannot be undone
    QCoro::Task<std::optional<QString>> askText(ToastItem question);
    QCoro::Task<std::optional<double>> askNumber(ToastItem question, double startValue);
    QCoro::Task<std::optional<int>> choose(ToastItem question, QList<ToastSelection> selections);
    void retell(const QString &message); // in the question that waits, whose buttons stay as they are
    Q_INVOKABLE void answerToast(const QVariant &answer = true); // for the view of the toast
    Q_INVOKABLE void dismissToast();

    // Banners
    void showNotification(const NotificationItem &item);
    void announceFailures(UserAction &action); // unless the action's own view shows them
    // What the user asked for, and nobody awaits. A failure is told with its reason:
    //   presenter.run("Could not copy image", copy(picture));
    void run(const QString &failure, QCoro::Task<> flow);
    Q_INVOKABLE void tapNotification();
    Q_INVOKABLE void dismissNotification();
    void setInsight(InsightMode insight);

    // Over the whole page
    Q_INVOKABLE void showWebsite(const QUrl &address); // http and https only
    Q_INVOKABLE void showPdf(const QUrl &document);
    Q_INVOKABLE void showVideo(const QUrl &video);
    void showPicture(const QImage &picture);
    // Once it has been read, unless the user has gone on to something else by then: the result is null in that case.
    QCoro::Task<QImage> showPicture(QCoro::Task<QImage> reading);
    void forgetPicture() { m_awaitedPicture.reset(); } // which is still being read
    Q_INVOKABLE void closeOverlay();
    Q_INVOKABLE void dismissOverlay(); // back to the one that it replaced, as web pages do

    // Forms. A required one cannot be closed, and goes before any other until it is no longer required.
    Q_INVOKABLE void openSheet(const QString &name, const QVariant &subject = {});
    Q_INVOKABLE void closeSheet();
    void requireSheet(const QString &name); // empty: none

    // The panel of settings and tools, and the command palette
    StudioPanel studio{*this};
    void setPaletteOpen(bool open);

    // The system's file panel, which asks itself before a file is replaced; empty when it was cancelled.
    QCoro::Task<QList<QUrl>> chooseFile(FileRequest request);
    void answerFileRequest(const QList<QUrl> &files); // for the panel

    // Closes what lies on top. False when the page lies free, and a step back may follow.
    Q_INVOKABLE bool dismissTop();
    void closeAll();

    bool toastShown() const { return bool(m_toast); }
    const Toast &toast() const { return m_toast.last(); }
    bool questionWaits() const { return m_toast && toast().kind != Toast::Message; }
    bool notificationShown() const { return bool(m_notification); }
    const NotificationItem &notification() const { return m_notification.last(); }
    bool overlayShown() const { return bool(m_overlay); }
    const Overlay &overlay() const { return m_overlay.last(); }
    bool sheetShown() const { return bool(m_sheet); }
    const Sheet &sheet() const { return m_sheet.last(); }
    bool sheetDismissable() const { return m_requiredSheet.isEmpty(); }
    StudioPanel *studioPanel() { return &studio; }
    bool paletteOpen() const { return m_paletteOpen; }
    InsightMode insight() const { return m_insight; }
    bool covered() const { return questionWaits() || sheetShown() || overlayShown(); }

    bool loadIndefinite = false;
    bool raw = false;
    QColor edgeColor;

signals:
    void insightChanged();
    void loadIndefiniteChanged();
    void rawChanged();
    void recordingEvent(const tindrel::RecordingEvent &event); // from whoever controls a recording
    void edgeColorChanged();
    void coveredChanged();
    void toastChanged();
    void toastBegan(); // another one than before: toastChanged follows
    void notificationChanged();
    void overlayChanged();
    void sheetChanged();
    void paletteOpenChanged();
    void fileRequested(const tindrel::FileRequest &request);

private:
    QCoro::Task<> follow(QString failure, QCoro::Task<> flow);
    QCoro::Task<QVariant> ask(Toast question);
    void setToast(const Toast &toast);
    void endToast(const QVariant &answer);
    void setOverlay(const Overlay &overlay);
    void updateSheet();

    Clock &m_clock;
    Shown<Toast> m_toast;
    std::optional<Toast> m_nextMessage;
    std::optional<QPromise<QVariant>> m_answer; // of the question that is shown
    Latest m_toastTicket;
    Shown<NotificationItem> m_notification;
    Latest m_notificationTicket;
    InsightMode m_insight = NoInsight;
    Latest m_insightTicket;
    Shown<Overlay> m_overlay;
    QList<Overlay> m_replacedOverlays;
    std::weak_ptr<void> m_awaitedPicture; // lives as long as it is being read
    Shown<Sheet> m_sheet;
    std::optional<Sheet> m_openSheet;
    QString m_requiredSheet;
    bool m_paletteOpen = false;
    std::optional<QPromise<QList<QUrl>>> m_files;
};

} // namespace tindrel
