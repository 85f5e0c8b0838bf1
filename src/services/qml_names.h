#pragma once

// The enumerations of plain structs, as QML knows them: `toast.kind === Toast.Text`. There they always begin
// with a capital letter.

#include "services/job_board.h"
#include "services/presentation.h"

#include <QtQml/qqmlregistration.h>

namespace tindrel::toast_names
{
Q_NAMESPACE
QML_NAMED_ELEMENT(Toast)

enum Kind {
    Message = Toast::Message,
    Explanation = Toast::Explanation,
    Confirmation = Toast::Confirmation,
    Text = Toast::Text,
    Number = Toast::Number,
    Selection = Toast::Selection,
};
Q_ENUM_NS(Kind)
} // namespace tindrel::toast_names

namespace tindrel::notification_names
{
Q_NAMESPACE
QML_NAMED_ELEMENT(NotificationItem)

enum NotificationType {
    Notification = NotificationItem::notification,
    Success = NotificationItem::success,
    Error = NotificationItem::error,
    Warning = NotificationItem::warning,
};
Q_ENUM_NS(NotificationType)
} // namespace tindrel::notification_names

namespace tindrel::overlay_names
{
Q_NAMESPACE
QML_NAMED_ELEMENT(Overlay)

enum OverlayViewMode {
    None = Overlay::none,
    Website = Overlay::website,
    Pdf = Overlay::pdf,
    PdfImage = Overlay::pdfImage,
    Video = Overlay::video,
};
Q_ENUM_NS(OverlayViewMode)
} // namespace tindrel::overlay_names

namespace tindrel::job_names
{
Q_NAMESPACE
QML_NAMED_ELEMENT(JobStatus)

enum State {
    InProgress = JobStatus::inProgress,
    InProgressIndefinite = JobStatus::inProgressIndefinite,
    Error = JobStatus::error,
    Idle = JobStatus::idle,
    Complete = JobStatus::complete,
};
Q_ENUM_NS(State)
} // namespace tindrel::job_names

namespace tindrel
{

// Pictures in memory pass through QML as they are.
struct ImageInQml {
    Q_GADGET
    QML_FOREIGN(QImage)
    QML_ANONYMOUS
};

} // namespace tindrel
