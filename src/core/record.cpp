/*
 * Parses and prints JSON text, and reads and writes the scalar values that the codec templates
 * pass on to compiled code. Reading starts in parseJson, whose value the codecs then take apart
 * with the read functions here; writing ends in jsonText. A failed check throws a CodingError that
 * knows its reason but not its place. The levels it passes on the way out add their key or index,
 * so the path grows from the inside outwards.
 */
#include "core/record.h"

#include "core/log.h"

#include <QJsonDocument>
#include <QRegularExpression>
#include <array>
#include <charconv>

namespace tindrel
{

// A dot goes in only between two names: "photos" before "[3].width" gives "photos[3].width",
// before "title" it gives "photos.title", and an empty path becomes the key alone.
void CodingError::prepend(const QString &key)
{
    const bool joins = m_path.isEmpty() || m_path.startsWith('[');
    setPath(joins ? key + m_path : key + '.' + m_path);
}

// Index 3 before "width" gives "[3].width", and before "[1]" it gives "[3][1]".
void CodingError::prepend(qsizetype index)
{
    const QString step = '[' + QString::number(index) + ']';
    const bool joins = m_path.isEmpty() || m_path.startsWith('[');
    setPath(joins ? step + m_path : step + '.' + m_path);
}

// Builds the message anew from the bare reason. Extending the former message instead would repeat
// the path with every step.
void CodingError::setPath(const QString &path)
{
    m_path = path;
    setMessage(m_path + ": " + m_reason);
}

QJsonValue parseJson(const QByteArray &text)
{
    // A document holds an object or a list; a bare value travels inside a list.
    const QByteArray start = text.left(64).trimmed();
    // Empty text counts as bare too: it becomes `[]`, which parses, and is refused below for its
    // size.
    const bool isBare = !start.startsWith('{') && !start.startsWith('[');
    QJsonParseError error;
    const auto document = QJsonDocument::fromJson(isBare ? '[' + text + ']' : text, &error);
    if (error.error != QJsonParseError::NoError)
        throw CodingError(
            QString("not valid JSON at byte %1: %2").arg(error.offset).arg(error.errorString()));
    if (!isBare)
        return document.isArray() ? QJsonValue(document.array()) : QJsonValue(document.object());
    // The added brackets make a valid list of `1,2`, which is no JSON value by itself, so the
    // count has to be checked.
    if (document.array().size() != 1)
        throw CodingError("expected one JSON value");
    return document.array().first();
}

QByteArray jsonText(const QJsonValue &json)
{
    if (json.isObject())
        return QJsonDocument(json.toObject()).toJson(QJsonDocument::Compact);
    if (json.isArray())
        return QJsonDocument(json.toArray()).toJson(QJsonDocument::Compact);
    // QJsonDocument takes just an object or a list at the top, so a bare value is printed inside a
    // list and the two brackets are cut off: `[true]` gives `true`.
    const QByteArray list = QJsonDocument(QJsonArray{json}).toJson(QJsonDocument::Compact);
    return list.sliced(1, list.size() - 2);
}

namespace detail
{

// Only a number appears with its value, as in "expected a whole number, found the number 1.5".
// Texts, lists and objects give their kind, which keeps their content out of the message.
static QString kindOf(const QJsonValue &json)
{
    switch (json.type()) {
    case QJsonValue::Null:
        return "null";
    case QJsonValue::Bool:
        return "a truth value";
    case QJsonValue::Double:
        return "the number " + QString::fromUtf8(jsonText(json));
    case QJsonValue::String:
        return "a text";
    case QJsonValue::Array:
        return "a list";
    case QJsonValue::Object:
        return "an object";
    case QJsonValue::Undefined:
        return "nothing";
    }
    return {};
}

void failType(const char *expected, const QJsonValue &found)
{
    throw CodingError(QString("expected %1, found %2").arg(expected, kindOf(found)));
}

void failCase(const QString &text, const char *what)
{
    // At most 40 characters of the text are quoted, so long input cannot swamp the message. Both
    // places are filled in one call, so a "%2" inside the text stays as it is.
    throw CodingError(QString("\"%1\" %2").arg(text.left(40), what));
}

void logSkipped(const CodingError &error, qsizetype index)
{
    qCWarning(lcRecords).noquote() << QString("Skipped element %1 of a list:").arg(index) << error.message();
}

double finite(double value)
{
    // Qt would print NaN or infinity as null, and the loss would show only when the text is read
    // again.
    if (!std::isfinite(value))
        throw CodingError("a number that is not finite has no JSON form");
    return value;
}

double shortest(float value)
{
    // The shortest form of a float stays well under 32 characters, so the result of to_chars needs
    // no error check.
    std::array<char, 32> digits{};
    const auto end = std::to_chars(digits.data(), digits.data() + digits.size(), value).ptr;
    return QByteArray(digits.data(), end - digits.data()).toDouble();
}

// Digits are cut, never rounded.
QString plainNumber(double value, int places)
{
    // The format 'f' never yields an exponent, which the cutting by position below relies on.
    QString text = QString::number(value, 'f', QLocale::FloatingPointShortest);
    const qsizetype point = text.indexOf('.');
    if (places == 0)
        return point < 0 ? text : text.left(point);
    if (point < 0)
        return text + '.' + QString(places, '0');
    // With two places 2.345 gives "2.34" and 2.5 is filled up to "2.50".
    return text.left(point + 1 + places).leftJustified(point + 1 + places, '0');
}

// What follows the number is ignored: "12.5 kg" gives 12.5. Text that starts with no number gives
// nothing, and so does "1e999", which overflows to infinity.
std::optional<double> numberAtStart(const QString &text)
{
    static const QRegularExpression number(R"(^\s*[+-]?(\d+\.?\d*|\.\d+)([eE][+-]?\d+)?)");
    const auto match = number.match(text);
    if (!match.hasMatch())
        return std::nullopt;
    const double value = match.captured().trimmed().toDouble();
    return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

QString readText(const QJsonValue &json)
{
    if (!json.isString())
        failType("a text", json);
    return json.toString();
}

qint64 readInteger(const QJsonValue &json, qint64 lowest, qint64 highest)
{
    // Large integers stay exact only when they are asked for as such, and the fallback tells those that are
    // none.
    const qint64 number = json.toInteger(0);
    // For 1.5 or 1e300 both calls return their fallback, 0 and then 1, which gives them away. A
    // real 0 returns 0 twice and passes.
    if (!json.isDouble() || (number == 0 && json.toInteger(1) == 1))
        failType("a whole number", json);
    if (number < lowest || number > highest)
        throw CodingError(
            QString("expected a whole number from %1 to %2, found %3").arg(lowest).arg(highest).arg(number));
    return number;
}

double readNumber(const QJsonValue &json)
{
    if (!json.isDouble())
        failType("a number", json);
    return json.toDouble();
}

static const QDateTime &referenceDate()
{
    static const QDateTime date(QDate(2001, 1, 1), QTime(0, 0), Qt::UTC);
    return date;
}

// The form in which nearly every date arrives, 2024-03-01T12:00:00Z, is read without the toolkit's slow
// general parser.
static QDateTime plainUtcDate(const QString &text)
{
    // Text of another length, such as one with milliseconds or an offset, gives an invalid date,
    // and readDate then turns to the general parser.
    if (text.size() != 20)
        return {};
    for (const auto &[place, mark] :
         {std::pair(4, '-'), {7, '-'}, {10, 'T'}, {13, ':'}, {16, ':'}, {19, 'Z'}}) {
        if (text[place] != mark)
            return {};
    }
    const auto number = [&text](qsizetype start, qsizetype length) {
        int value = 0;
        for (qsizetype i = start; i < start + length; ++i) {
            const int digit = text[i].unicode() - '0';
            if (digit < 0 || digit > 9)
                return -1;
            value = value * 10 + digit;
        }
        return value;
    };
    return QDateTime(QDate(number(0, 4), number(5, 2), number(8, 2)),
                     QTime(number(11, 2), number(14, 2), number(17, 2)), Qt::UTC);
}

QDateTime readDate(const QJsonValue &json, DateForm dates)
{
    if (dates == DateForm::secondsSince2001) {
        const double seconds = readNumber(json);
        // The limit keeps the milliseconds within 64 bits: 1e12 seconds are 1e15 milliseconds.
        if (std::abs(seconds) > 1e12)
            failType("a date in seconds", json);
        return referenceDate().addMSecs(std::llround(seconds * 1000));
    }
    const QString text = readText(json);
    QDateTime date = plainUtcDate(text);
    if (!date.isValid())
        date = QDateTime::fromString(text, Qt::ISODateWithMs);
    if (!date.isValid())
        failType("a date such as 2024-03-01T12:00:00Z", json);
    // Both forms return UTC: 13:00:00+01:00 comes out as 12:00:00Z.
    return date.toUTC();
}

QJsonValue writeDate(const QDateTime &date, DateForm dates)
{
    if (!date.isValid())
        throw CodingError("an invalid date has no JSON form");
    if (dates == DateForm::secondsSince2001)
        return double(referenceDate().msecsTo(date)) / 1000;
    // The pattern has no milliseconds, so 12:00:00.750 is written as 12:00:00Z, while the seconds
    // form above keeps the fraction.
    return date.toUTC().toString("yyyy-MM-ddTHH:mm:ssZ");
}

} // namespace detail

QUrl Codec<QUrl>::read(const QJsonValue &json, DateForm)
{
    const QUrl url(detail::readText(json), QUrl::TolerantMode);
    if (!url.isValid())
        detail::failType("an address", json);
    return url;
}

QUuid Codec<QUuid>::read(const QJsonValue &json, DateForm)
{
    const QUuid id(detail::readText(json));
    // QUuid turns text that it cannot parse into the null identifier, so a null result is accepted
    // only if the text spells that identifier out.
    if (id.isNull() && detail::readText(json) != "00000000-0000-0000-0000-000000000000")
        detail::failType("an identifier (UUID)", json);
    return id;
}

QByteArray Codec<QByteArray>::read(const QJsonValue &json, DateForm)
{
    // Without the abort option Qt skips characters outside the alphabet and returns wrong bytes.
    // The test below asks for the decoding status, not the size, so empty text gives empty bytes.
    const auto bytes = QByteArray::fromBase64Encoding(detail::readText(json).toLatin1(),
                                                      QByteArray::AbortOnBase64DecodingErrors);
    if (!bytes)
        detail::failType("Base64 text", json);
    return *bytes;
}

} // namespace tindrel
