#include "ui/controls/text_edits.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextDocumentFragment>

namespace tindrel
{

void TextEdits::remove(QQuickTextDocument *text, int from, int to)
{
    QTextDocument *document = text->textDocument();
    const bool splitsCharacter = document->characterAt(from).isLowSurrogate();
    QTextCursor cursor(document);
    cursor.joinPreviousEditBlock();
    cursor.setPosition(splitsCharacter ? from - 1 : from);
    cursor.setPosition(to, QTextCursor::KeepAnchor);
    cursor.removeSelectedText();
    cursor.endEditBlock();
}

void TextEdits::paste(QQuickTextDocument *text, int from, int to, int most, bool fromSelection)
{
    QTextCursor cursor(text->textDocument());
    cursor.setPosition(from);
    cursor.setPosition(to, QTextCursor::KeepAnchor);
    const auto source = fromSelection ? QClipboard::Selection : QClipboard::Clipboard;
    const QString pasted = QGuiApplication::clipboard()->text(source).replace("\r\n", "\n").left(most);
    if (!pasted.isEmpty())
        cursor.insertFragment(QTextDocumentFragment::fromPlainText(pasted));
}

} // namespace tindrel
