#pragma once

#include <QCryptographicHash>
#include <QString>

// Small operations on texts.
namespace tindrel
{

bool isValidEmail(const QString &text);
QStringList characters(const QString &text);    // as people see them: an accent is none of its own
QString phoneNumberText(const QString &digits); // "5551234567" → "(555) 123-4567"; others unchanged
QString capitalizingFirstLetter(const QString &text);
QString lowercasingFirstLetter(const QString &text);
QString camelCased(const QString &text);      // "user name" → "userName"
QString spacedWords(const QString &caseName); // "newYork" → "New York"
QString withoutHtmlTags(const QString &text);
QString withoutHtmlTagsAndScheme(const QString &text); // "<b>http://a.org</b>" → "a.org"
double doubleValue(const QString &text);               // 0 when the whole text is no number
QString prettyPrintedJson(const QString &json); // indented; throws an Error where it is no array or object
QString hmacText(const QString &message, const QString &key, QCryptographicHash::Algorithm algorithm);

} // namespace tindrel
