/*
 * Converts C++ values to JSON and back through Codec specialisations that the compiler picks by
 * type. toJson and fromJson enter at the codec of the outermost type; codecs of records, lists,
 * maps and unions call those of their parts and hand the DateForm down until a date uses it. An
 * undefined QJsonValue stands for absence in both directions: a missing key reads as one, and a
 * record leaves out a key whose value encodes to one. Failures travel as CodingError, which
 * enclosing levels catch, extend by their key or index and throw on.
 */
#pragma once

// Records: plain structs that travel as JSON.
//
//   struct Page {
//       qint64 number = 0;                  // required: missing or null is an error
//       std::optional<QString> title;       // missing and null read as absent; absent writes no key
//       OrNull<QString> note;               // the same, but absent is written as null
//       OrDefault<int> per{20};             // missing and null read as the value given here
//       NumberOrText<double> price;         // 12.5 or "12.5"
//       TolerantList<Photo> photos;         // a bad element is skipped, logged and written back unchanged
//       NotCoded<QImage> picture;           // kept, but neither coded nor compared
//       bool operator==(const Page &) const = default;
//       static constexpr RenamedKey renamedKeys[] = {{"number", "page"}};
//   };
//   BOOST_DESCRIBE_STRUCT(Page, (), (number, title, note, per, price, photos, picture))
//
//   const auto page = fromJson<Page>(bytes);      // throws CodingError: "photos[3].width: …"
//   const QByteArray bytes = toJson(page);
//
// A described struct holds at most 52 members: split a larger one over a described base.
//
// Enumerations are described with BOOST_DESCRIBE_ENUM and written by case name, unless one of these is
// declared beside them:
//   constexpr EnumText<State> enumTexts(State) …   see EnumText
//   constexpr bool codesAsObject(State) { return true; }        // {"open":{}}
//
// A tagged union is a std::variant of structs that each name their case; an unlabelled payload is `_0`:
//   struct Authenticate { static constexpr auto caseName = "authenticate"; QString token; … };
//   struct Event { static constexpr auto caseName = "event"; QJsonValue _0; … };
//   using HeartbeatEvent = std::variant<Pulse, Authenticate, Event>;   // {"authenticate":{"token":"t"}}
//
// Other types get a Codec specialisation of their own.

#include "core/coding_error.h"
#include "core/id.h"
#include "core/record_fields.h"

#include <QDateTime>
#include <QHash>
#include <QJsonArray>
#include <QJsonObject>
#include <QJsonValue>
#include <QMap>
#include <QUrl>
#include <QUuid>
#include <boost/describe.hpp>
#include <boost/mp11/algorithm.hpp>
#include <cmath>
#include <limits>
#include <memory>
#include <variant>
#include <vector>

namespace tindrel
{

// How dates are written. The API speaks ISO 8601; files in the libraries and the game count seconds.
enum class DateForm { iso8601, secondsSince2001 };

// Declared without a body, so that a type without a specialisation fails to compile instead of
// being coded in some default way.
template <typename T>
struct Codec;

template <typename T>
T decode(const QJsonValue &json, DateForm dates = DateForm::iso8601)
{
    return Codec<T>::read(json, dates);
}

// The result may be undefined, as for an empty std::optional. A caller that puts it into an object
// itself has to decide what that means, as differences() does by sending null.
template <typename T>
QJsonValue encode(const T &value, DateForm dates = DateForm::iso8601)
{
    return Codec<T>::write(value, dates);
}

// The text may hold any JSON value, also a bare one such as `true`.
QJsonValue parseJson(const QByteArray &text);
QByteArray jsonText(const QJsonValue &json);

// Bad syntax throws from parseJson before a codec runs, so such an error names a byte position and
// no member.
template <typename T>
T fromJson(const QByteArray &text, DateForm dates = DateForm::iso8601)
{
    return decode<T>(parseJson(text), dates);
}

template <typename T>
QByteArray toJson(const T &value, DateForm dates = DateForm::iso8601)
{
    return jsonText(encode(value, dates));
}

// One entry serves reading, writing and differences(), since all three look the key up through
// keyOf. The views own no text, so they must point to something that outlives them, such as
// literals.
struct RenamedKey {
    std::string_view member;
    std::string_view key;
};

// An enumeration that is written by texts of its own:
//   constexpr EnumText<Side> enumTexts(Side)[] is declared as
//   inline constexpr std::array sideTexts{EnumText<Side>{Side::buy, "B"}, …};
//   constexpr const auto &enumTexts(Side) { return sideTexts; }
template <typename E>
struct EnumText {
    E value;
    std::string_view text;
};

namespace detail
{

// The [[noreturn]] matters to callers: a function that returns a value, such as Codec<E>::read for
// enumerations, can end with one of these calls and needs no return after it.
[[noreturn]] void failType(const char *expected, const QJsonValue &found);
[[noreturn]] void failCase(const QString &text, const char *what);
void logSkipped(const CodingError &error, qsizetype index);
double finite(double value);
double shortest(float value); // 0.1f as 0.1, not 0.10000000149011612
QString plainNumber(double value, int places);
std::optional<double> numberAtStart(const QString &text);

QString readText(const QJsonValue &json);
qint64 readInteger(const QJsonValue &json, qint64 lowest, qint64 highest);
double readNumber(const QJsonValue &json);
QDateTime readDate(const QJsonValue &json, DateForm dates);
QJsonValue writeDate(const QDateTime &date, DateForm dates);

inline QLatin1String latin1(std::string_view text)
{
    return QLatin1String(text.data(), qsizetype(text.size()));
}

// Runs `read`, and puts `step` in front of the path of an error that leaves it.
template <typename Step, typename Read>
auto at(Step step, Read read) -> decltype(read())
{
    try {
        return read();
    } catch (CodingError &error) {
        // Changes the exception in flight, and the bare throw passes that same object on. So the
        // steps add up: a fault in a photo's width is `width` in the record, `[3].width` in the
        // list and `photos[3].width` in the page. Catching by value would lose them.
        error.prepend(step);
        throw;
    }
}

// A member without an entry keeps its own name as key. A derived struct that declares its own
// renamedKeys hides the table of its base, so it has to repeat the base's entries to keep those
// names.
template <typename T>
constexpr std::string_view keyOf(std::string_view member)
{
    if constexpr (requires { T::renamedKeys; }) {
        for (const RenamedKey &renamed : T::renamedKeys) {
            if (renamed.member == member)
                return renamed.key;
        }
    }
    return member;
}

// Inherited members are included, so the fields of a described base lie in the same flat object as
// those of the derived struct. Members that are not public are left out.
template <typename T>
using Members =
    boost::describe::describe_members<T, boost::describe::mod_public | boost::describe::mod_inherited>;

template <typename T>
concept Record = std::is_class_v<T> && boost::describe::has_describe_members<T>::value;

template <typename T>
concept DescribedEnum = std::is_enum_v<T> && boost::describe::has_describe_enumerators<T>::value;

// bool counts as std::integral but has a codec of its own, which accepts true and false and no
// numbers.
template <typename T>
concept Integer = std::integral<T> && !std::same_as<T, bool>;

// Lets the record codec recognise a std::optional member and accept that its key is missing.
template <typename T>
struct IsOptional : std::false_type {
};
template <typename T>
struct IsOptional<std::optional<T>> : std::true_type {
};

// The table is found through the namespace of E, so enumTexts belongs beside the enumeration. Once
// it exists it replaces the case names altogether: a value without an entry gives empty text. Of
// two entries for one value the first is written, while enumValue reads both.
template <typename E>
std::string_view enumText(E value)
{
    if constexpr (requires { enumTexts(value); }) {
        for (const EnumText<E> &entry : enumTexts(value)) {
            if (entry.value == value)
                return entry.text;
        }
        return {};
    } else {
        return boost::describe::enum_to_string(value, "");
    }
}

// Compares exactly, capitals included. With a table only its texts count, and the case names are
// then unknown.
template <typename E>
std::optional<E> enumValue(const QString &text)
{
    if constexpr (requires { enumTexts(E{}); }) {
        for (const EnumText<E> &entry : enumTexts(E{})) {
            if (text == latin1(entry.text))
                return entry.value;
        }
        return std::nullopt;
    } else {
        std::optional<E> found;
        // The enumerators are types, not elements of a range, so this visits them all without an
        // early exit and leaves the match in a variable outside.
        boost::mp11::mp_for_each<boost::describe::describe_enumerators<E>>([&](auto enumerator) {
            if (text == QLatin1String(enumerator.name))
                found = enumerator.value;
        });
        return found;
    }
}

} // namespace detail

// The text by which a described enumeration is written, and the way back.
template <detail::DescribedEnum E>
QString nameOf(E value)
{
    return QString(detail::latin1(detail::enumText(value)));
}

// Returns nothing for an unknown text, where decoding the same text would throw.
template <detail::DescribedEnum E>
std::optional<E> valueNamed(const QString &text)
{
    return detail::enumValue<E>(text);
}

template <>
struct Codec<bool> {
    static bool read(const QJsonValue &json, DateForm)
    {
        // Neither 0 and 1 nor the text "true" is taken for a truth value.
        if (!json.isBool())
            detail::failType("true or false", json);
        return json.toBool();
    }
    static QJsonValue write(bool value, DateForm) { return value; }
};

template <detail::Integer T>
struct Codec<T> {
    static T read(const QJsonValue &json, DateForm)
    {
        // QJsonValue holds integers as qint64, so the upper bound is the smaller of the two
        // limits: 255 for quint8, but 9223372036854775807 for quint64. Taking the minimum as
        // quint64 keeps both limits exact.
        constexpr auto highest = std::min<quint64>(quint64(std::numeric_limits<T>::max()),
                                                   quint64(std::numeric_limits<qint64>::max()));
        return T(detail::readInteger(json, qint64(std::numeric_limits<T>::min()), qint64(highest)));
    }
    static QJsonValue write(T value, DateForm)
    {
        // Compares by value whatever the sign of T. A plain cast would turn the quint64
        // 18446744073709551615 into -1.
        if (!std::in_range<qint64>(value))
            throw CodingError("a whole number beyond 64 bits with sign has no JSON form");
        return qint64(value);
    }
};

template <std::floating_point T>
struct Codec<T> {
    static T read(const QJsonValue &json, DateForm)
    {
        const T number = T(detail::readNumber(json));
        // 1e39 is a finite double but exceeds the range of float and becomes infinite, so the
        // check has to follow the conversion to T.
        if (!std::isfinite(number))
            detail::failType("a smaller number", json);
        return number;
    }
    static QJsonValue write(T value, DateForm)
    {
        if constexpr (std::same_as<T, float>)
            return detail::finite(detail::shortest(value));
        else
            return detail::finite(value);
    }
};

template <>
struct Codec<QString> {
    static QString read(const QJsonValue &json, DateForm) { return detail::readText(json); }
    static QJsonValue write(const QString &value, DateForm) { return value; }
};

template <>
struct Codec<QUrl> {
    static QUrl read(const QJsonValue &json, DateForm);
    static QJsonValue write(const QUrl &value, DateForm) { return value.toString(QUrl::FullyEncoded); }
};

template <>
struct Codec<QUuid> {
    static QUuid read(const QJsonValue &json, DateForm);
    static QJsonValue write(const QUuid &value, DateForm) { return idText(value); }
};

// Bytes travel as Base64.
template <>
struct Codec<QByteArray> {
    static QByteArray read(const QJsonValue &json, DateForm);
    static QJsonValue write(const QByteArray &value, DateForm)
    {
        return QString::fromLatin1(value.toBase64());
    }
};

template <>
struct Codec<QDateTime> {
    static QDateTime read(const QJsonValue &json, DateForm dates) { return detail::readDate(json, dates); }
    static QJsonValue write(const QDateTime &value, DateForm dates)
    {
        return detail::writeDate(value, dates);
    }
};

// Any JSON value, kept as it is.
template <>
struct Codec<QJsonValue> {
    static QJsonValue read(const QJsonValue &json, DateForm) { return json; }
    static QJsonValue write(const QJsonValue &value, DateForm) { return value; }
};

template <typename T>
struct Codec<std::optional<T>> {
    static std::optional<T> read(const QJsonValue &json, DateForm dates)
    {
        if (json.isNull() || json.isUndefined())
            return std::nullopt;
        return Codec<T>::read(json, dates);
    }
    static QJsonValue write(const std::optional<T> &value, DateForm dates)
    {
        // Undefined tells the record codec to leave out the key; null would write it.
        return value ? Codec<T>::write(*value, dates) : QJsonValue(QJsonValue::Undefined);
    }
};

template <typename T>
struct Codec<OrNull<T>> {
    static OrNull<T> read(const QJsonValue &json, DateForm dates)
    {
        // Borrows the rules of std::optional, so a missing key and null both read as absent. The
        // two types differ in writing alone.
        return {Codec<std::optional<T>>::read(json, dates)};
    }
    static QJsonValue write(const OrNull<T> &value, DateForm dates)
    {
        return value ? Codec<T>::write(*value, dates) : QJsonValue(QJsonValue::Null);
    }
};

// Has no read, because the default lies in the member of the record being filled and a static
// function could not see it. The record codec's readMember does that work, so this type can be
// decoded only as a member of a record.
template <typename T>
struct Codec<OrDefault<T>> {
    static QJsonValue write(const OrDefault<T> &value, DateForm dates)
    {
        return Codec<T>::write(value.value, dates);
    }
};

template <typename T>
struct Codec<NotCoded<T>> {
    // Whatever the key holds is ignored, and the member gets a default value. Reading a record
    // back therefore does not restore what was kept here.
    static NotCoded<T> read(const QJsonValue &, DateForm) { return {}; }
    static QJsonValue write(const NotCoded<T> &, DateForm) { return QJsonObject(); }
};

// Never fails: what is no number reads as absent.
template <typename T>
struct Codec<NumberOrText<T>> {
    static NumberOrText<T> read(const QJsonValue &json, DateForm dates)
    {
        // The handler covers numbers that do not fit T: 300 for a quint8 makes the codec throw and
        // reads as absent, like null, a truth value or an object.
        try {
            if (json.isString())
                return {fromText(json.toString())};
            if (json.isDouble())
                return {Codec<T>::read(json, dates)};
        } catch (const CodingError &) {
        }
        return {};
    }
    static QJsonValue write(const NumberOrText<T> &value, DateForm dates)
    {
        // An absent number writes null, so its key stays in the record, unlike that of an empty
        // std::optional.
        if (!value.value)
            return QJsonValue(QJsonValue::Null);
        // Integers are written as JSON numbers whatever the precision says; it matters to
        // floating-point values alone.
        if constexpr (detail::Integer<T>) {
            return qint64(*value.value);
        } else {
            // The original precision gives a JSON number, the others give text with two places or
            // none.
            if (value.precision == NumberPrecision::original)
                return Codec<T>::write(*value.value, dates);
            const double number = detail::finite(double(*value.value));
            const int places = value.precision == NumberPrecision::twoPoint ? 2 : 0;
            // The two branches treat surplus digits differently: printf rounds and plainNumber
            // cuts. Without places 2.75 becomes "3" as a float and "2" as a double.
            if constexpr (std::same_as<T, float>)
                return QString::asprintf("%.*f", places, number);
            else
                return detail::plainNumber(number, places);
        }
    }

private:
    static std::optional<T> fromText(const QString &text)
    {
        if constexpr (detail::Integer<T>) {
            // toLongLong would ignore spaces at the ends, so they are refused here first.
            if (text.isEmpty() || text.front().isSpace() || text.back().isSpace())
                return std::nullopt;
            bool ok = false;
            const qint64 number = text.toLongLong(&ok);
            // Going through the codec applies the range of T. Its error for a number that does not
            // fit is caught in read() and becomes absent.
            return ok ? std::optional<T>(Codec<T>::read(number, DateForm())) : std::nullopt;
        } else if constexpr (std::same_as<T, float>) {
            // The whole text has to be a number here, so "12.5 kg" reads as absent, while the
            // branch for double below takes the 12.5 at its start.
            bool ok = false;
            const float number = text.toFloat(&ok);
            return ok && std::isfinite(number) ? std::optional<T>(number) : std::nullopt;
        } else {
            const auto number = detail::numberAtStart(text);
            return number ? std::optional<T>(T(*number)) : std::nullopt;
        }
    }
};

// A value on the heap, for records that contain themselves. Never null.
template <typename T>
struct Codec<Boxed<T>> {
    static Boxed<T> read(const QJsonValue &json, DateForm dates)
    {
        return Boxed<T>(Codec<T>::read(json, dates));
    }
    static QJsonValue write(const Boxed<T> &value, DateForm dates) { return Codec<T>::write(*value, dates); }
};

namespace detail
{

template <typename List, typename T>
struct ListCodec {
    static List read(const QJsonValue &json, DateForm dates)
    {
        if (!json.isArray())
            failType("a list", json);
        const QJsonArray array = json.toArray();
        List list;
        list.reserve(array.size());
        // Counts the elements that are done, so when one throws this is its index. It stands
        // outside the try block for the handler to see it, and one block serves the whole list.
        qsizetype index = 0;
        try {
            for (const QJsonValue &element : array) {
                list.push_back(Codec<T>::read(element, dates));
                ++index;
            }
        } catch (CodingError &error) {
            error.prepend(index);
            throw;
        }
        return list;
    }
    static QJsonValue write(const List &list, DateForm dates)
    {
        QJsonArray array;
        try {
            for (const T &element : list)
                array.append(Codec<T>::write(element, dates));
        } catch (CodingError &error) {
            // An element is appended after its codec has returned, so the size is the index of the
            // one that failed.
            error.prepend(array.size());
            throw;
        }
        return array;
    }
};

// Text keys make an object, all others a flat list of keys and values in turn.
template <typename Map, typename K, typename V>
struct MapCodec {
    // A QMap<QString, int> travels as {"a":1,"b":2}, a QMap<int, QString> as [1,"a",2,"b"].
    static constexpr bool isObject = std::same_as<K, QString>;

    static Map read(const QJsonValue &json, DateForm dates)
    {
        Map map;
        if constexpr (isObject) {
            if (!json.isObject())
                failType("an object", json);
            const QJsonObject object = json.toObject();
            for (auto entry = object.begin(); entry != object.end(); ++entry)
                map.insert(entry.key(),
                           at(entry.key(), [&] { return Codec<V>::read(entry.value(), dates); }));
        } else {
            // An odd count would leave the last key without a value, and the loop below reads at i
            // + 1 without a check of its own.
            if (!json.isArray() || json.toArray().size() % 2 != 0)
                failType("a list of keys and values in turn", json);
            const QJsonArray array = json.toArray();
            for (qsizetype i = 0; i < array.size(); i += 2) {
                // Errors carry the place in the flat list: the second pair has its key at [2] and
                // its value at [3]. If a key occurs twice, the later pair replaces the earlier
                // one.
                const K key = at(i, [&] { return Codec<K>::read(array[i], dates); });
                map.insert(key, at(i + 1, [&] { return Codec<V>::read(array[i + 1], dates); }));
            }
        }
        return map;
    }
    static QJsonValue write(const Map &map, DateForm dates)
    {
        if constexpr (isObject) {
            QJsonObject object;
            for (auto entry = map.begin(); entry != map.end(); ++entry)
                object.insert(entry.key(),
                              at(entry.key(), [&] { return Codec<V>::write(entry.value(), dates); }));
            return object;
        } else {
            QJsonArray array;
            // Pairs follow the order of the map. That is sorted for QMap but unspecified for
            // QHash, so equal hashes may give different lists.
            for (auto entry = map.begin(); entry != map.end(); ++entry) {
                array.append(Codec<K>::write(entry.key(), dates));
                array.append(Codec<V>::write(entry.value(), dates));
            }
            return array;
        }
    }
};

} // namespace detail

template <typename T>
struct Codec<QList<T>> : detail::ListCodec<QList<T>, T> {
};
template <typename T>
struct Codec<std::vector<T>> : detail::ListCodec<std::vector<T>, T> {
};
template <typename K, typename V>
struct Codec<QMap<K, V>> : detail::MapCodec<QMap<K, V>, K, V> {
};
template <typename K, typename V>
struct Codec<QHash<K, V>> : detail::MapCodec<QHash<K, V>, K, V> {
};

template <typename T>
struct Codec<TolerantList<T>> {
    static TolerantList<T> read(const QJsonValue &json, DateForm dates)
    {
        // The tolerance covers elements, not the list itself: an object or a text in its place
        // still throws.
        if (!json.isArray())
            detail::failType("a list", json);
        const QJsonArray array = json.toArray();
        TolerantList<T> list;
        list.reserve(array.size());
        for (qsizetype index = 0; index < array.size(); ++index) {
            try {
                list.append(Codec<T>::read(array[index], dates));
            } catch (const CodingError &error) {
                detail::logSkipped(error, index);
                // Keeps the raw JSON with its original index, so that write() can put it back
                // where it was. The loop makes these indexes ascend.
                list.skipped.append({index, array[index]});
            }
        }
        return list;
    }
    static QJsonValue write(const TolerantList<T> &list, DateForm dates)
    {
        QJsonArray array;
        for (const T &element : list)
            array.append(Codec<T>::write(element, dates));
        // Going upwards, each insertion restores the places for the next. From [a, X, b, Y] with X
        // and Y skipped, the list [a, b] becomes [a, X, b] at index 1 and [a, X, b, Y] at index 3.
        // If elements have been removed since, the index is held to the end, because inserting
        // beyond it is not allowed.
        for (const auto &[index, element] : list.skipped)
            array.insert(std::min(index, array.size()), element);
        return array;
    }
};

template <detail::DescribedEnum E>
struct Codec<E> {
    // The declaration of codesAsObject alone decides; the value that it returns is not looked at.
    static constexpr bool isObject = requires { codesAsObject(E{}); };

    static E read(const QJsonValue &json, DateForm)
    {
        if constexpr (isObject) {
            return readObject(json);
        } else {
            const QString text = detail::readText(json);
            if (const auto value = detail::enumValue<E>(text))
                return *value;
            detail::failCase(text, "is none of the known values");
        }
    }
    static QJsonValue write(E value, DateForm)
    {
        if constexpr (isObject)
            return QJsonObject{{nameOf(value), QJsonObject()}};
        else
            return nameOf(value);
    }

private:
    static E readObject(const QJsonValue &json)
    {
        if (!json.isObject())
            detail::failType("an object", json);
        const QJsonObject object = json.toObject();
        std::optional<E> found;
        for (auto entry = object.begin(); entry != object.end(); ++entry) {
            const auto value = detail::enumValue<E>(entry.key());
            // Unknown keys are passed over, so {"open":{},"extra":1} still reads as open. Two
            // known keys, or none, are an error.
            if (!value)
                continue;
            if (found)
                throw CodingError(CodingError::oneKeyExpected);
            // The value has to be an object, but what it contains is not read.
            if (!entry.value().isObject())
                detail::failType("an object", entry.value());
            found = value;
        }
        if (!found)
            throw CodingError(CodingError::oneKeyExpected);
        return *found;
    }
};

template <detail::Record T>
struct Codec<T> {
    static T read(const QJsonValue &json, DateForm dates)
    {
        if (!json.isObject())
            detail::failType("an object", json);
        const QJsonObject object = json.toObject();
        // The braces run the member initialisers of the struct, which puts the values of OrDefault
        // members in place before any key is read.
        T record{};
        // Holds the key being read for the handler below. One try block serves all members, and
        // the key becomes a QString only when something fails.
        std::string_view key;
        try {
            boost::mp11::mp_for_each<detail::Members<T>>([&](auto member) {
                key = detail::keyOf<T>(member.name);
                // value() returns undefined for a missing key and null for a written null, which
                // is how readMember tells them apart. The loop runs over members, so keys that the
                // struct does not know are ignored.
                readMember(record.*member.pointer, object.value(detail::latin1(key)), dates);
            });
        } catch (CodingError &error) {
            error.prepend(QString(detail::latin1(key)));
            throw;
        }
        return record;
    }
    static QJsonValue write(const T &record, DateForm dates)
    {
        QJsonObject object;
        boost::mp11::mp_for_each<detail::Members<T>>([&](auto member) {
            const std::string_view key = detail::keyOf<T>(member.name);
            using M = std::remove_cvref_t<decltype(record.*member.pointer)>;
            const QJsonValue value = detail::at(
                QString(detail::latin1(key)), [&] { return Codec<M>::write(record.*member.pointer, dates); });
            // This is where absence takes effect: an empty std::optional leaves no key, while an
            // empty OrNull has encoded to null and is inserted.
            if (!value.isUndefined())
                object.insert(detail::latin1(key), value);
        });
        return object;
    }

private:
    // Passes even an undefined value on to the codec, which turns it into its own absent form. The
    // constraint makes the compiler prefer this overload to the general one at the end for the
    // types that meet it.
    template <typename M>
    static void readMember(M &member, const QJsonValue &json, DateForm dates)
        requires(detail::IsOptional<M>::value || MayBeMissing<M>::value)
    {
        member = Codec<M>::read(json, dates);
    }
    template <typename M>
    static void readMember(OrDefault<M> &member, const QJsonValue &json, DateForm dates)
    {
        // Leaves the member untouched for a missing key or null, so it keeps the default set when
        // the record was created.
        if (!json.isNull() && !json.isUndefined())
            member.value = Codec<M>::read(json, dates);
    }
    template <typename M>
    static void readMember(M &member, const QJsonValue &json, DateForm dates)
    {
        // Only a missing key is caught here. Null goes on to the codec, where most types refuse it
        // with their own message, but a QJsonValue member accepts it.
        if (json.isUndefined())
            throw CodingError("is missing");
        member = Codec<M>::read(json, dates);
    }
};

template <typename... Cases>
struct Codec<std::variant<Cases...>> {
    using Union = std::variant<Cases...>;

    static Union read(const QJsonValue &json, DateForm dates)
    {
        if (!json.isObject())
            detail::failType("an object", json);
        const QJsonObject object = json.toObject();
        // Counts how many case names occur among the keys; exactly one must. Other keys do not
        // count and are ignored. Two cases that share a caseName would be counted twice and could
        // never be read, so the names have to differ.
        const int known = (int(object.contains(QLatin1String(Cases::caseName))) + ...);
        if (known != 1)
            throw CodingError(CodingError::oneKeyExpected);
        // Starts out as the first case, which therefore needs a default constructor. The fold then
        // tries the cases in order and stops at the one whose key is there; the count above makes
        // sure that there is one.
        Union result;
        (readCase<Cases>(object, dates, result) || ...);
        return result;
    }
    static QJsonValue write(const Union &value, DateForm dates)
    {
        return std::visit(
            [dates]<typename Case>(const Case &payload) {
                // An error inside the payload gets the case name in front of its path, as in
                // reading.
                const QJsonValue json =
                    detail::at(QString(Case::caseName), [&] { return Codec<Case>::write(payload, dates); });
                return QJsonObject{{Case::caseName, json}};
            },
            value);
    }

private:
    template <typename Case>
    static bool readCase(const QJsonObject &object, DateForm dates, Union &result)
    {
        const QJsonValue json = object.value(QLatin1String(Case::caseName));
        // False means that this case's key is absent and the next case is tried. A payload that is
        // there but cannot be read throws instead, so no other case gets a chance at it.
        if (json.isUndefined())
            return false;
        // For {"authenticate":{}} the record codec reports `token` as missing, and this step makes
        // it "authenticate.token: is missing".
        result = detail::at(QString(Case::caseName), [&] { return Codec<Case>::read(json, dates); });
        return true;
    }
};

} // namespace tindrel
