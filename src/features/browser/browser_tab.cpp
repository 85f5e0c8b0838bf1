#include "features/browser/browser_tab.h"

namespace tindrel
{

// Letters, marks and digits of every script stay readable.
static QString percentEncoded(const QString &text)
{
    QString encoded;
    for (const char32_t character : text.toStdU32String()) {
        const QString letter = QString::fromUcs4(&character, 1);
        const bool isPlain =
            QChar::isLetter(character) || QChar::isMark(character) || QChar::isNumber(character);
        encoded += isPlain ? letter : QString(letter.toUtf8().toPercentEncoding({}, "-._~"));
    }
    return encoded;
}

QString addressFor(const QString &text, const QUrl &webSearch)
{
    const QString address = text.trimmed();
    if (address.startsWith("https://", Qt::CaseInsensitive) ||
        address.startsWith("http://", Qt::CaseInsensitive))
        return address;
    if (!address.contains('.') || address.contains(' '))
        return webSearch.toString() + "?q=" + percentEncoded(text);
    return "https://" + address;
}

} // namespace tindrel
