#pragma once

// Enumerations of plain structs, for QML: `toast.kind === Toast.Text`. QML only knows enumerators that begin
// with a capital letter; the others get one here.

#include "services/job_board.h"
#include "services/presentation.h"

#include <QtQml/qqmlregistration.h>

namespace tindrel::toast_names
{
Q_NAMESPACE
QML_NAMED_ELEMENT(Toast)
QML_FOREIGN_NAMESPACE(tindrel::Toast)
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
