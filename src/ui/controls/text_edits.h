#pragma once

#include <QObject>
#include <QQuickTextDocument>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// What a text area does to its text for the user, who takes it back with Ctrl+Z.
class TextEdits : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // Takes a part of what was just put in out again. Ctrl+Z then takes back both at once.
    Q_INVOKABLE static void remove(QQuickTextDocument *text, int from, int to);

    // Puts the clipboard's text, or what is selected anywhere, in place of what stands there, no more than so many
    // characters: a megabyte without a blank takes half a minute to be laid out.
    Q_INVOKABLE static void paste(QQuickTextDocument *text, int from, int to, int most, bool fromSelection);
};

} // namespace tindrel
