#pragma once

#include <QObject>
#include <QQuickTextDocument>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// Takes a part of what the user has just put into a text area out again. Ctrl+Z then takes back both at once.
class LastEdit : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    Q_INVOKABLE static void remove(QQuickTextDocument *text, int from, int to);
};

} // namespace tindrel
