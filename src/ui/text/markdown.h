#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

namespace tindrel
{

// Text with Markdown, as models write it: CommonMark with tables, struck text and bare links. In QML it is
// shown by a MarkdownText.
class Markdown : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    // For Qt's rich text. Code and quotes stand in tables of one cell, with the classes "code" and "quote".
    // The text may come from anywhere: HTML in it appears as it was typed, and pictures as links, so that
    // showing it asks no host for anything.
    Q_INVOKABLE static QString html(const QString &markdown);

    // What to read aloud: the words alone, with a stop after each heading, entry and row.
    static QString spoken(const QString &markdown);
};

} // namespace tindrel
