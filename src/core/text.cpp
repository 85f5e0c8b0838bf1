#include "core/text.h"

#include "core/error.h"

#include <QJsonDocument>
#include <QMessageAuthenticationCode>
#include <QRegularExpression>
#include <QTextBoundaryFinder>

namespace tindrel
{

bool isValidEmail(const QString &text)
{
    static const QRegularExpression address(R"(\A[A-Z0-9a-z._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}\z)");
    return address.match(text).hasMatch();
}

QStringList characters(const QString &text)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text);
    QStringList characters;
    for (qsizetype begin = 0, end = 0; (end = finder.toNextBoundary()) >= 0; begin = end)
        characters.append(text.mid(begin, end - begin));
    return characters;
}

QString phoneNumberText(const QString &digits)
{
    if (digits.size() != 10)
        return digits;
    return '(' + digits.left(3) + ") " + digits.mid(3, 3) + '-' + digits.right(4);
}

QString capitalizingFirstLetter(const QString &text)
{
    return text.left(1).toUpper() + text.mid(1);
}

QString lowercasingFirstLetter(const QString &text)
{
    return text.left(1).toLower() + text.mid(1);
}

QString camelCased(const QString &text)
{
    static const QRegularExpression separator(R"([^\p{L}\p{M}\p{N}])");
    QString joined;
    const QStringList pieces = text.split(separator);
    for (qsizetype i = 0; i < pieces.size(); ++i)
        joined += i == 0 ? lowercasingFirstLetter(pieces[i]) : capitalizingFirstLetter(pieces[i]);
    return joined;
}

QString spacedWords(const QString &caseName)
{
    static const QRegularExpression upperCase(R"((\p{Lu}))");
    return capitalizingFirstLetter(QString(caseName).replace(upperCase, R"( \1)"));
}

QString withoutHtmlTags(const QString &text)
{
    static const QRegularExpression tag("<[^>]+>");
    return QString(text).remove(tag);
}

QString withoutHtmlTagsAndScheme(const QString &text)
{
    return withoutHtmlTags(text).remove("http://");
}

double doubleValue(const QString &text)
{
    bool ok = false;
    const double value = text.toDouble(&ok);
    return ok && !text.front().isSpace() && !text.back().isSpace() ? value : 0;
}

QString prettyPrintedJson(const QString &json)
{
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(json.toUtf8(), &error);
    if (document.isNull())
        throw Error(error.errorString());
    return document.toJson();
}

QString hmacText(const QString &message, const QString &key, QCryptographicHash::Algorithm algorithm)
{
    return QMessageAuthenticationCode::hash(message.toUtf8(), key.toUtf8(), algorithm).toHex();
}

} // namespace tindrel
