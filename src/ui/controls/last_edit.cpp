#include "ui/controls/last_edit.h"

#include <QTextCursor>
#include <QTextDocument>

namespace tindrel
{

void LastEdit::remove(QQuickTextDocument *text, int from, int to)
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

} // namespace tindrel
