#pragma once

#include "core/task.h"

#include <QImage>
#include <QQuickItem>

namespace tindrel
{

// What an item of a window shows at the moment.
QCoro::Task<QImage> snapshotImage(QQuickItem *view);

// The same as the only page of a new document, whose size in points is the item's. Gives the file, which lies
// in the cache folder.
QCoro::Task<QString> renderedPdf(QQuickItem *view);

} // namespace tindrel
