#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

class QQuickItem;

namespace tindrel
{

// How the keys came to what has them: by Tab, or back from a window, a menu or a question.
class FocusWay : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static bool isTab(const QQuickItem *focused); // or an arrow that leads to the next card
};

} // namespace tindrel
