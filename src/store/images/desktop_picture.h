#pragma once

#include "core/task.h"

#include <QDBusConnection>
#include <QImage>

namespace tindrel::images
{

// Shows the picture behind the desktop's windows. The desktop asks the user first; a "no" throws Cancelled.
QCoro::Task<> setAsDesktopPicture(QImage image, QDBusConnection bus = QDBusConnection::sessionBus());

} // namespace tindrel::images
