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

    // Puts the clipboard's text, or what is selected anywhere, in place of what stands there, no more than so many
    // characters: a megabyte without a blank takes half a minute to be laid out.
    Q_INVOKABLE static void paste(QQuickTextDocument *text, int from, int to, int most, bool fromSelection);
};

} // namespace tindrel
