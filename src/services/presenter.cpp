#include "services/presenter.h"

#include "core/web_address.h"
#include "services/user_action.h"

#include <QCoroFuture>

namespace tindrel
{

namespace
{

using namespace std::chrono_literals;

constexpr auto toastDuration = 2200ms;
constexpr auto notificationDuration = 3200ms;

Toast toastOf(Toast::Kind kind, const ToastItem &item)
{
    return {.kind = kind,
            .headline = item.headline,
            .message = item.message,
            .iconImage = item.iconImage,
            .destructive = item.destructive};
}

// Ends the promise before the flow that waits for it can give a new one.
template <typename T>
void answer(std::optional<QPromise<T>> &promise, const T &value)
{
    if (!promise)
        return;
    QPromise<T> answered = std::move(*promise);
    promise.reset();
    answered.addResult(value);
    answered.finish();
}

} // namespace

Presenter::Presenter(Clock &clock) : m_clock(clock)
{
    connect(this, &Presenter::toastChanged, this, &Presenter::coveredChanged);
    connect(this, &Presenter::sheetChanged, this, &Presenter::coveredChanged);
    connect(this, &Presenter::overlayChanged, this, &Presenter::coveredChanged);

    // Whatever the user opens takes the place of a picture that is still awaited. What closes does not.
    const auto goOn = [this] {
        if (overlayShown() || sheetShown() || m_paletteOpen || studio.isOpen())
            forgetPicture();
    };
    connect(this, &Presenter::overlayChanged, this, goOn);
    connect(this, &Presenter::sheetChanged, this, goOn);
    connect(this, &Presenter::paletteOpenChanged, this, goOn);
    connect(&studio, &StudioPanel::changed, this, goOn);
}

Presenter::~Presenter()
{
    answer(m_answer, QVariant());
    answer(m_files, QList<QUrl>());
}

void Presenter::showToast(const ToastItem &item)
{
    const Toast message = toastOf(Toast::Message, item);
    if (questionWaits())
        m_nextMessage = message;
    else
        setToast(message);
}

void Presenter::showToast(const QString &headline, const QString &message, const QString &iconImage)
{
    showToast({headline, message, iconImage});
}

void Presenter::explain(const ToastItem &item)
{
    endToast({});
    setToast(toastOf(Toast::Explanation, item));
}

QCoro::Task<bool> Presenter::confirm(ToastItem question)
{
    const QVariant answer = co_await ask(toastOf(Toast::Confirmation, question));
    co_return answer.toBool();
}

QCoro::Task<bool> Presenter::confirmTwice(ToastItem first, ToastItem second)
{
    first.destructive = second.destructive = true;
    const bool proceeds = co_await alive(this, confirm(first));
    if (!proceeds)
        co_return false;
    const bool isSure = co_await confirm(second);
    co_return isSure;
}

QCoro::Task<std::optional<QString>> Presenter::askText(ToastItem question)
{
    const QVariant answer = co_await ask(toastOf(Toast::Text, question));
    co_return answer.isValid() ? std::optional(answer.toString()) : std::nullopt;
}

QCoro::Task<std::optional<double>> Presenter::askNumber(ToastItem question, double startValue)
{
    Toast toast = toastOf(Toast::Number, question);
    toast.startValue = startValue;
    const QVariant answer = co_await ask(toast);
    co_return answer.isValid() ? std::optional(answer.toDouble()) : std::nullopt;
}

QCoro::Task<std::optional<int>> Presenter::choose(ToastItem question, QList<ToastSelection> selections)
{
    Toast toast = toastOf(Toast::Selection, question);
    for (const ToastSelection &selection : selections)
        toast.selections.append(QVariant::fromValue(selection));
    const QVariant answer = co_await ask(toast);
    co_return answer.isValid() ? std::optional(answer.toInt()) : std::nullopt;
}

QCoro::Task<QVariant> Presenter::ask(Toast question)
{
    endToast({});
    m_answer.emplace();
    m_answer->start();
    const QFuture<QVariant> answered = m_answer->future();
    setToast(question);
    const QVariant answer = co_await answered;
    co_return answer;
}

void Presenter::retell(const QString &message)
{
    if (!questionWaits() || toast().message == message)
        return;
    Toast question = toast();
    question.message = message;
    m_toast.show(question);
    emit toastChanged();
}

void Presenter::answerToast(const QVariant &answer)
{
    if (!m_toast)
        return;
    endToast(answer);
    if (const auto next = std::exchange(m_nextMessage, std::nullopt)) {
        setToast(*next);
    } else {
        m_toast.hide();
        emit toastChanged();
    }
}

void Presenter::dismissToast()
{
    answerToast(QVariant());
}

// Whoever asked learns the answer after the toast has gone or changed, from the event loop.
void Presenter::endToast(const QVariant &value)
{
    answer(m_answer, value);
}

void Presenter::setToast(const Toast &toast)
{
    m_toast.show(toast);
    const auto ticket = m_toastTicket.next();
    if (toast.kind == Toast::Message)
        m_clock.after(toastDuration, this, [this, ticket] {
            if (m_toastTicket.isCurrent(ticket))
                dismissToast();
        });
    emit toastBegan();
    emit toastChanged();
}

void Presenter::showNotification(const NotificationItem &item)
{
    m_notification.show(item);
    const auto ticket = m_notificationTicket.next();
    m_clock.after(notificationDuration, this, [this, ticket] {
        if (m_notificationTicket.isCurrent(ticket))
            dismissNotification();
    });
    emit notificationChanged();
}

void Presenter::announceFailures(UserAction &action)
{
    connect(&action, &UserAction::failed, this, [this](const QString &message) {
        showNotification({.notificationType = NotificationItem::error,
                          .headline = message,
                          .iconImage = "exclamationmark.triangle.fill"});
    });
}

void Presenter::run(const QString &failure, QCoro::Task<> flow)
{
    launch(follow(failure, std::move(flow)));
}

QCoro::Task<> Presenter::follow(QString failure, QCoro::Task<> flow)
{
    const QString reason = co_await alive(this, problemOf(std::move(flow)));
    if (!reason.isEmpty())
        showNotification({.notificationType = NotificationItem::error,
                          .headline = failure,
                          .message = reason,
                          .iconImage = "exclamationmark.triangle.fill"});
}

void Presenter::tapNotification()
{
    if (!m_notification)
        return; // a second press, while the banner leaves
    const auto action = notification().tapAction;
    dismissNotification();
    if (action)
        action();
}

void Presenter::dismissNotification()
{
    m_notification.hide();
    emit notificationChanged();
}

void Presenter::setInsight(InsightMode insight)
{
    m_insight = insight;
    const auto ticket = m_insightTicket.next();
    if (insight != NoInsight)
        m_clock.after(notificationDuration, this, [this, ticket] {
            if (m_insightTicket.isCurrent(ticket))
                setInsight(NoInsight);
        });
    emit insightChanged();
}

void Presenter::showWebsite(const QUrl &address)
{
    const auto page = webAddress(address.toString());
    if (page && overlayShown() && overlay().url == *page)
        return; // it is open already
    if (page)
        setOverlay({Overlay::website, *page});
    else
        showToast({.headline = "Unable to open page",
                   .message = "This is not the address of a web page.",
                   .iconImage = "exclamationmark.triangle"});
}

void Presenter::showPdf(const QUrl &document)
{
    setOverlay({Overlay::pdf, document});
}

void Presenter::showVideo(const QUrl &video)
{
    setOverlay({Overlay::video, video});
}

void Presenter::showPicture(const QImage &picture)
{
    setOverlay({Overlay::pdfImage, {}, picture});
}

QCoro::Task<QImage> Presenter::showPicture(QCoro::Task<QImage> reading)
{
    const auto awaited = std::make_shared<char>();
    m_awaitedPicture = awaited;
    const QImage picture = co_await alive(this, std::move(reading));
    if (m_awaitedPicture.lock() != awaited)
        co_return {};
    showPicture(picture);
    co_return picture;
}

void Presenter::setOverlay(const Overlay &overlay)
{
    if (m_overlay)
        m_replacedOverlays.append(m_overlay.last());
    m_overlay.show(overlay);
    emit overlayChanged();
}

void Presenter::closeOverlay()
{
    m_replacedOverlays.clear();
    m_overlay.hide();
    emit overlayChanged();
}

void Presenter::dismissOverlay()
{
    if (m_replacedOverlays.isEmpty())
        return closeOverlay();
    m_overlay.show(m_replacedOverlays.takeLast());
    emit overlayChanged();
}

void Presenter::openSheet(const QString &name, const QVariant &subject)
{
    m_openSheet = Sheet{name, subject};
    updateSheet();
}

void Presenter::closeSheet()
{
    m_openSheet.reset();
    updateSheet();
}

void Presenter::requireSheet(const QString &name)
{
    if (name == m_requiredSheet)
        return; // a form that is open keeps what was typed
    m_requiredSheet = name;
    updateSheet();
}

void Presenter::updateSheet()
{
    if (!m_requiredSheet.isEmpty())
        m_sheet.show({m_requiredSheet});
    else if (m_openSheet)
        m_sheet.show(*m_openSheet);
    else
        m_sheet.hide();
    emit sheetChanged();
}

void Presenter::setPaletteOpen(bool open)
{
    if (m_paletteOpen == open)
        return;
    m_paletteOpen = open;
    emit paletteOpenChanged();
}

QCoro::Task<QList<QUrl>> Presenter::chooseFile(FileRequest request)
{
    answer(m_files, QList<QUrl>());
    m_files.emplace();
    m_files->start();
    const QFuture<QList<QUrl>> chosen = m_files->future();
    emit fileRequested(request);
    const QList<QUrl> files = co_await chosen;
    co_return files;
}

void Presenter::answerFileRequest(const QList<QUrl> &files)
{
    answer(m_files, files);
}

bool Presenter::dismissTop()
{
    if (toastShown())
        dismissToast();
    else if (overlayShown() && overlay().mode == Overlay::website)
        dismissOverlay();
    else if (overlayShown())
        closeOverlay();
    else if (sheetShown() && sheetDismissable())
        closeSheet();
    else if (m_paletteOpen)
        setPaletteOpen(false);
    else if (studio.isOpen())
        studio.dismiss();
    else if (!m_awaitedPicture.expired())
        forgetPicture();
    else
        return sheetShown(); // under a form that cannot be closed the page stays
    return true;
}

void Presenter::closeAll()
{
    m_nextMessage.reset();
    dismissToast();
    dismissNotification();
    requireSheet({});
    closeSheet();
    closeOverlay();
    studio.close();
    setPaletteOpen(false);
}

} // namespace tindrel
