#include "records/game.h"
#include "records/metrics_query.h"
#include "records/project.h"
#include "records/website.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(IPLog, ShowsOnlyWhatIsThere)
{
    const auto log =
        fromJson<IPLog>(R"({"city":"","lat":13,"offset":-5,"mobile":false,"as":"AS1","zip":"1"})");
    const DisplayRows rows{{"City", ""},         {"ZIP Code", "1"},    {"Latitude", "13.0"},
                           {"UTC Offset", "-5"}, {"AS Number", "AS1"}, {"Mobile", "false"}};
    EXPECT_EQ(log.displayRows(), rows);
    EXPECT_EQ(log.summaryRows(), (DisplayRows{{"Location", ", , 1. Lat: 13.0"}, {"ISP", "Log As: AS1, "}}));
    EXPECT_EQ(IPLog().summaryRows(), (DisplayRows{{"Location", ""}, {"ISP", ""}}));
}

TEST(IPLog, IsMadeFromItsOtherForm)
{
    const auto other = fromJson<QWSIPLog>(
        R"({"latitude":"52.52","longitude":" 13","asn":7,"asnOrganization":"Example Net","usMetroCode":1})");
    EXPECT_EQ(toJson(other.asIPLog()),
              toJson(fromJson<IPLog>(R"({"lat":52.52,"as":"7","asname":"Example Net"})")));
    EXPECT_THROW(fromJson<QWSIPLog>(R"({"latitude":52.52})"), CodingError);
}

TEST(AdminHub, WritesMapsOfApplicationsFlat)
{
    const OrbiskEvent event = orbisk::SystemMetrics{{{AppName::tindrel, {}}, {AppName::orbisk, {{}}}}};
    const QJsonArray pairs = parseJson(jsonData(event))["systemMetrics"]["_0"].toArray();
    EXPECT_EQ(pairs.size(), 4);
    EXPECT_EQ(pairs[0], "orbisk");
    EXPECT_EQ(identifier(AllApps()), "all");
    EXPECT_EQ(identifier(OneApp()), "");

    MonitorStatisticsV2 endless;
    endless.value = std::numeric_limits<double>::infinity();
    EXPECT_THROW(jsonData(orbisk::Statistics{{endless}}), CodingError);
}

TEST(Statistics, KeysAreCleanedAndCombined)
{
    using Key = MonitorStatisticsV2::Key;
    const std::pair<const char *, const char *> texts[] = {
        {"daily active users 2", "dailyactiveusers"},
        {"Daily_Active-Users", "Daily_Active-Users"},
        {"2024", ""},
        {"e\u0301\u212A", "e"}}; // an accent, and the sign for kelvin
    for (const auto &[text, cleaned] : texts)
        EXPECT_EQ(Key(QString::fromUtf8(text)).rawValue, cleaned);
    EXPECT_EQ(Key("total_users"), Key::totalUsers);

    MonitorStatisticsV2 left, right;
    left.key = right.key = Key::totalUsers;
    left.value = 2;
    right.value = 3;
    right.title = "Users";
    right.createdDate = right.deletedDate = QDateTime::fromSecsSinceEpoch(0, Qt::UTC);
    const auto sum = MonitorStatisticsV2::sum(left, right);
    EXPECT_EQ(sum.value, 5);
    EXPECT_EQ(sum.title, "Users");
    EXPECT_FALSE(sum.createdDate);
    EXPECT_TRUE(sum.updatedDate && sum.deletedDate);
    EXPECT_EQ(MonitorStatisticsV2::difference(left, right).value, -1);
    right.key = Key::emailsSent;
    EXPECT_THROW(MonitorStatisticsV2::sum(left, right), Error);
}

TEST(MetricsQuery, FlattensSamplesIntoPoints)
{
    const auto answer =
        fromJson<Prometheus::RangeQueryResult>(R"({"status":"","data":{"resultType":"","result":[
        {"metric":{},"values":[[60.5,"2.5"],["2,5",61],[62],["1"],[1,2,"3","0x1p4"]]},
        {"metric":{},"values":[[3,"+Inf"]]}]}})");
    const auto at = [](qint64 milliseconds) { return QDateTime::fromMSecsSinceEpoch(milliseconds, Qt::UTC); };
    const QList<Prometheus::GraphData> points{{2.5, at(60'500)},
                                              {0, at(61'000)},
                                              {16, at(2000)},
                                              {std::numeric_limits<double>::infinity(), at(3000)}};
    EXPECT_EQ(answer.graphData(), points);
    EXPECT_EQ(fromJson<Prometheus::RangeQueryResult>(toJson(answer, DateForm::secondsSince2001)), answer);
    EXPECT_NO_THROW(decode<Prometheus::Value>(1e300)) << "any number is a time";
    for (const char *wrong : {"true", "null", "[]", "{}"})
        EXPECT_THROW(decode<Prometheus::Value>(parseJson(wrong)), CodingError) << wrong;
}

TEST(Project, TellsNoPriorityFromNone)
{
    const auto issue = [](const char *priority) {
        return fromJson<PMIssue::Micro>(QByteArray(R"({"title":"","labels":[],"status":"todo","priority":)") +
                                        priority + "}");
    };
    EXPECT_EQ(issue("0").priority, PMPriority::none);
    EXPECT_NE(issue("0"), issue("null"));
    EXPECT_EQ(encode(issue("4"))["priority"], 4);
    for (const char *wrong : {"5", "-1", "2.5", "\"high\""})
        EXPECT_THROW(issue(wrong), CodingError) << wrong;
    EXPECT_EQ(titleOf(PMStatus::inProgress), "In Progress");
}

TEST(Website, PagesAreSeenByAccessLevel)
{
    using enum WebPage::Visibility;
    const std::tuple<WebPage::Visibility, bool, bool, bool> table[] = {
        {published, true, true, true},         {draft, true, true, true},
        {userAuthenticated, true, true, true}, {internal, true, true, true},
        {confidential, false, true, true},     {restricted, false, false, true}};
    for (const auto &[visibility, forInternal, forConfidential, forRestricted] : table) {
        EXPECT_EQ(isAccessible(visibility, AccessLevel::internal), forInternal);
        EXPECT_EQ(isAccessible(visibility, AccessLevel::confidential), forConfidential);
        EXPECT_EQ(isAccessible(visibility, AccessLevel::restricted), forRestricted);
    }
}

TEST(Website, DuplicatesHaveAnIdOfTheirOwn)
{
    const WebRow row{QUuid::createUuid(), {{QUuid::createUuid(), {}}}, true};
    const WebRow copy = duplicate(row);
    EXPECT_NE(copy.id, row.id);
    EXPECT_EQ(copy.columns, row.columns);
    EXPECT_EQ(next(WebSection::SectionType::fullWidthAndHeight), WebSection::SectionType::standard);
    EXPECT_EQ(previous(WebSection::SectionType::standard), WebSection::SectionType::fullWidthAndHeight);
}

TEST(Game, NamesTheWinnerWithTheMostVotes)
{
    const auto by = [](const char *name) {
        UserGeneratedImage image;
        image.user.username = name;
        image.generatedImage.createdDate = QDateTime::fromSecsSinceEpoch(0, Qt::UTC);
        return image;
    };
    const auto ada = by("ada"), ben = by("ben");
    const GameState::Status status = GameState::Winner{{{ada, 2}, {ben, 5}}};
    EXPECT_EQ(displayText(status), "ben is the winner!");
    EXPECT_EQ(displayText(GameState::Winner()), " is the winner!");
    EXPECT_EQ(status, (GameState::Status(GameState::Winner{{{ben, 5}, {ada, 2}}})));

    QJsonArray pairs{encode(ada), 2, encode(ada), 5};
    const auto read = [&] { return decode<GameState::Winner>(QJsonObject{{"_0", pairs}}); };
    EXPECT_EQ(read(), (GameState::Winner{{{ada, 5}}}));
    pairs.removeLast();
    EXPECT_THROW(read(), CodingError);
}

} // namespace tindrel
