/*
 * Builds the SSML for spoken items and derives an identifier from their content. The ssml function
 * picks the fragment overload for the alternative held, and each one that carries text passes it
 * through sanitize, which strips what should not be spoken and escapes the rest for XML;
 * speakDocument then adds the root element.
 */
#include "records/speech.h"

#include <QRegularExpression>

namespace tindrel::Speech
{
namespace
{

QString fragment(const News &item)
{
    return "<amazon:domain name='news'>" + sanitize(item.text) + "</amazon:domain>";
}

QString fragment(const Conversational &item)
{
    return "<amazon:domain name ='conversational'>" + sanitize(item.text) + "</amazon:domain>";
}

QString fragment(const Pause &item)
{
    return QString("<break time='%1ms'/>").arg(item.durationMS);
}

QString fragment(const Standard &item)
{
    return sanitize(item.text);
}

bool isBlank(QChar c)
{
    return c == '\t' || c.category() == QChar::Separator_Space;
}

// Addresses and stock symbols are not for the ear.
bool isSpeakable(const QString &word)
{
    return !word.contains("http", Qt::CaseInsensitive) && !word.contains("nyse:", Qt::CaseInsensitive) &&
           !word.contains("nasdaq:", Qt::CaseInsensitive);
}

QStringList words(const QString &text)
{
    // Two blanks in a row give an empty word between them, so joining the words with spaces
    // restores the same number of blanks; a tab comes back as a space.
    QStringList words{QString()};
    for (const QChar c : text) {
        if (isBlank(c))
            words.append(QString());
        else
            words.last().append(c);
    }
    return words;
}

} // namespace

QString ssml(const Item &item)
{
    return std::visit([](const auto &payload) { return fragment(payload); }, item);
}

QString speakDocument(const Item &item)
{
    return "<speak>" + ssml(item) + "</speak>";
}

QString identifier(const Item &item)
{
    const QString content = std::visit(
        [&item](const auto &payload) {
            // Only a pause has no text; its whole SSML document serves instead, so pauses of
            // different length differ.
            if constexpr (requires { payload.text; })
                return payload.text;
            else
                return speakDocument(item);
        },
        item);
    return QString::fromLatin1(content.toUtf8().toBase64().left(254));
}

QString sanitize(const QString &text)
{
    // Matches brackets that hold only word characters and white space, with one blank before them:
    // "Hi (softly) there" becomes "Hi there", while "(a, b)" stays because of the comma.
    static const QRegularExpression remark(R"(\s?\([\w\p{M}\p{Pc}\s]*\))",
                                           QRegularExpression::UseUnicodePropertiesOption);

    QStringList spoken = words(text);
    spoken.removeIf([](const QString &word) { return !isSpeakable(word); });
    QString clean = spoken.join(' ');
    clean.remove(remark).remove('"');
    // The ampersand has to go first, or the ones brought in by the other replacements would be
    // escaped again.
    return clean.replace('&', "&amp;").replace('\'', "&apos;").replace('<', "&lt;").replace('>', "&gt;");
}

} // namespace tindrel::Speech
