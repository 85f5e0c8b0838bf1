#include "ui/layout/focus_way.h"

#include <QtQuick/private/qquickwindow_p.h>

namespace tindrel
{

bool FocusWay::isTab(const QQuickItem *focused)
{
    const Qt::FocusReason reason =
        QQuickWindowPrivate::get(focused->window())->deliveryAgentPrivate()->lastFocusReason;
    return reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason;
}

} // namespace tindrel
