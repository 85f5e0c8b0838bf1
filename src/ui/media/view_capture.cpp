#include "ui/media/view_capture.h"

#include "core/id.h"
#include "core/paths.h"

#include <QCoroSignal>
#include <QPageSize>
#include <QPainter>
#include <QPdfWriter>
#include <QQuickItemGrabResult>

namespace tindrel
{

QCoro::Task<QImage> snapshotImage(QQuickItem *view)
{
    const auto grab = view->grabToImage();
    if (!grab)
        throw Error("Only what is shown in a window can be captured.");
    co_await qCoro(grab.get(), &QQuickItemGrabResult::ready);
    co_return grab->image();
}

QCoro::Task<QString> renderedPdf(QQuickItem *view)
{
    const QSizeF size = view->size();
    const QImage image = co_await snapshotImage(view);

    const QString path = paths::cache() + '/' + idText(QUuid::createUuid()) + ".pdf";
    QPdfWriter document(path);
    document.setPageSize(QPageSize(size, QPageSize::Point, {}, QPageSize::ExactMatch));
    document.setPageMargins({});
    QPainter painter;
    if (!painter.begin(&document))
        throw Error("The document could not be written: " + path);
    painter.drawImage(QRectF(0, 0, document.width(), document.height()), image);
    co_return path;
}

} // namespace tindrel
