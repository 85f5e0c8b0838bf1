#include "core/record.h"

#include "support/coding.h"

#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using tests::errorOf;

struct Metadata {
    qint64 page = 0;
    qint64 per = 0;
    qint64 total = 0;
    bool operator==(const Metadata &) const = default;
};
BOOST_DESCRIBE_STRUCT(Metadata, (), (page, per, total))

enum class Side { buy, sell };
BOOST_DESCRIBE_ENUM(Side, buy, sell)
constexpr std::array sideTexts{EnumText<Side>{Side::buy, "B"}, EnumText<Side>{Side::sell, "S"}};
constexpr const auto &enumTexts(Side)
{
    return sideTexts;
}

enum class Visibility { hidden, shown };
BOOST_DESCRIBE_ENUM(Visibility, hidden, shown)

struct Everything {
    QUuid id;
    QString name;
    std::optional<QString> note;
    OrNull<int> rank;
    OrDefault<int> count{5};
    NumberOrText<double> price;
    NotCoded<int> cached;
    Side side = Side::buy;
    Visibility visibility = Visibility::hidden;
    QDateTime created;
    QMap<QString, int> scores;
    QMap<int, QString> names;
    TolerantList<Metadata> pages;
    bool operator==(const Everything &) const = default;
    static constexpr RenamedKey renamedKeys[] = {{"name", "displayName"}};
};
BOOST_DESCRIBE_STRUCT(Everything, (),
                      (id, name, note, rank, count, price, cached, side, visibility, created, scores, names,
                       pages))

struct Page {
    QList<Metadata> items;
    Metadata metadata;
    bool operator==(const Page &) const = default;
};
BOOST_DESCRIBE_STRUCT(Page, (), (items, metadata))

struct Pulse {
    static constexpr auto caseName = "pulse";
    bool operator==(const Pulse &) const = default;
};
BOOST_DESCRIBE_STRUCT(Pulse, (), ())
struct Authenticate {
    static constexpr auto caseName = "authenticate";
    QString token;
    bool operator==(const Authenticate &) const = default;
};
BOOST_DESCRIBE_STRUCT(Authenticate, (), (token))
struct Event {
    static constexpr auto caseName = "event";
    QJsonValue _0;
    bool operator==(const Event &) const = default;
};
BOOST_DESCRIBE_STRUCT(Event, (), (_0))
using Signal = std::variant<Pulse, Authenticate, Event>;

const QByteArray everything = R"({
    "id":"6f9619ff-8b86-d011-b42d-00c04fc964ff","displayName":"Ada","price":"12.5","cached":{"x":1},"side":"S",
    "visibility":"shown","created":"2024-03-01T13:00:00.250+01:00","scores":{"a":1},"names":[7,"seven"],
    "pages":[{"page":1,"per":2,"total":3},"broken",{"page":4,"per":5,"total":6}],"unknown":true})";

} // namespace

TEST(Record, ReadsEveryKindOfField)
{
    const auto record = fromJson<Everything>(everything);
    EXPECT_EQ(record.name, "Ada");
    EXPECT_FALSE(record.note);
    EXPECT_FALSE(record.rank);
    EXPECT_EQ(record.count, 5);
    EXPECT_EQ(record.price.value, 12.5);
    EXPECT_EQ(record.side, Side::sell);
    EXPECT_EQ(record.visibility, Visibility::shown);
    EXPECT_EQ(record.created.toMSecsSinceEpoch(), 1709294400250);
    EXPECT_EQ(record.names.value(7), "seven");
    ASSERT_EQ(record.pages.size(), 2);
    EXPECT_EQ(record.pages[1].total, 6);
}

TEST(Record, WritesWhatPeersExpect)
{
    const auto json = encode(fromJson<Everything>(everything)).toObject();
    EXPECT_EQ(json["id"], "6F9619FF-8B86-D011-B42D-00C04FC964FF");
    EXPECT_EQ(json["displayName"], "Ada");
    EXPECT_FALSE(json.contains("note"));
    EXPECT_TRUE(json["rank"].isNull());
    EXPECT_EQ(json["count"], 5);
    EXPECT_EQ(json["price"], 12.5);
    EXPECT_EQ(json["cached"], QJsonObject());
    EXPECT_EQ(json["created"], "2024-03-01T12:00:00Z");
    EXPECT_EQ(json["names"], (QJsonArray{7, "seven"}));
    EXPECT_EQ(json["pages"].toArray()[1], "broken") << "a skipped element is sent back in its place";
}

TEST(Record, ErrorsNameTheKey)
{
    const std::pair<QByteArray, QString> pages[] = {
        {R"({"items":[],"metadata":{"page":1,"per":20,"total":0}})", "none"},
        {R"({"items":[],"metadata":{"page":1,"per":20}})", "metadata.total: is missing"},
        {R"({"items":[],"metadata":{"page":1,"per":1.5,"total":0}})",
         "metadata.per: expected a whole number, found the number 1.5"},
        {R"({"items":[{"page":"1"}],"metadata":{"page":1,"per":20,"total":0}})",
         "items[0].page: expected a whole number, found a text"},
        {R"({"items":[],"metadata":{"page":false,"per":20,"total":0}})",
         "metadata.page: expected a whole number, found a truth value"},
    };
    for (const auto &[text, message] : pages)
        EXPECT_EQ(errorOf<Page>(text), message) << text.constData();
}

TEST(Record, ErrorsOfWritingNameTheKeyToo)
{
    try {
        toJson(QMap<QString, QList<double>>{{"weights", {1, std::nan("")}}});
        FAIL() << "a number that is not finite must be refused";
    } catch (const CodingError &error) {
        EXPECT_EQ(error.path(), "weights[1]");
    }
}

TEST(Record, UnionsAreObjectsWithOneKey)
{
    for (const QByteArray text :
         {R"({"pulse":{}})", R"({"authenticate":{"token":"t"}})", R"({"event":{"_0":2.5}})"})
        EXPECT_EQ(toJson(fromJson<Signal>(text)), text);
    EXPECT_EQ(fromJson<Signal>(R"({"pulse":{},"later":1})"), Signal(Pulse{}));
    const QString message = "Invalid number of keys found, expected one.";
    EXPECT_EQ(errorOf<Signal>(R"({})"), message);
    EXPECT_EQ(errorOf<Signal>(R"({"pulse":{},"event":{"_0":1}})"), message);
    EXPECT_EQ(errorOf<NumberPrecision>(R"({"twoPoint":{},"integer":{}})"), message);
    EXPECT_EQ(errorOf<Signal>(R"({"authenticate":{}})"), "authenticate.token: is missing");
    EXPECT_EQ(errorOf<NumberPrecision>(R"({"twoPoint":null})"), "expected an object, found null");
}

TEST(Record, NumbersMayComeAsText)
{
    const std::tuple<QByteArray, std::optional<double>, std::optional<int>> cases[] = {
        {"12.5", 12.5, {}},      {"\"12.5\"", 12.5, {}},      {"\"7\"", 7, 7},    {"\"+7\"", 7, 7},
        {"\" 7\"", 7, {}},       {"\"abc\"", {}, {}},         {"true", {}, {}},   {"{}", {}, {}},
        {"3000000000", 3e9, {}}, {"\"3000000000\"", 3e9, {}}, {"1e30", 1e30, {}},
    };
    for (const auto &[text, number, integer] : cases) {
        EXPECT_EQ(fromJson<NumberOrText<double>>(text).value, number) << text.constData();
        EXPECT_EQ(fromJson<NumberOrText<int>>(text).value, integer) << text.constData();
    }
    const std::tuple<double, NumberPrecision, QByteArray> written[] = {
        {12, NumberPrecision::twoPoint, "\"12.00\""},   {12.345, NumberPrecision::twoPoint, "\"12.34\""},
        {-0.5, NumberPrecision::twoPoint, "\"-0.50\""}, {12.5, NumberPrecision::integer, "\"12\""},
        {12.5, NumberPrecision::original, "12.5"},
    };
    for (const auto &[number, precision, text] : written)
        EXPECT_EQ(toJson(NumberOrText<double>{number, precision}), text);
}

TEST(Record, BareValuesAndDates)
{
    EXPECT_TRUE(fromJson<bool>("true"));
    EXPECT_EQ(toJson(true), "true");
    EXPECT_EQ(fromJson<qint64>("9007199254740993"), 9007199254740993);
    const QDateTime date(QDate(2024, 3, 1), QTime(12, 0), Qt::UTC);
    EXPECT_EQ(toJson(date, DateForm::secondsSince2001), "730987200");
    EXPECT_EQ(fromJson<QDateTime>("730987200", DateForm::secondsSince2001), date);
    EXPECT_THROW(toJson(std::nan("")), CodingError);
    EXPECT_THROW(toJson(std::numeric_limits<quint64>::max()), CodingError);
    EXPECT_EQ(toJson(0.1f), "0.1");
    EXPECT_THROW(fromJson<bool>("0"), CodingError);
}

TEST(Record, SurvivesHostileText)
{
    EXPECT_TRUE(
        errorOf<QJsonValue>(QByteArray(10'000, '[') + QByteArray(10'000, ']')).contains("not valid JSON"));
    EXPECT_NE(errorOf<Page>("{\"items\":\"" + QByteArray(100'000'000, 'x') + "\"}"), "none");
    EXPECT_NE(errorOf<Page>("{\"items\":["), "none");
    EXPECT_NE(errorOf<bool>("true,false"), "none");
}

TEST(Record, NumbersThatDoNotFitAreRefused)
{
    EXPECT_EQ(fromJson<float>("3.4e38"), 3.4e38F);
    EXPECT_THROW(fromJson<float>("1e39"), CodingError);
    EXPECT_THROW(fromJson<double>("1e999"), CodingError);
    EXPECT_THROW(fromJson<int>("3000000000"), CodingError);
}

} // namespace tindrel
