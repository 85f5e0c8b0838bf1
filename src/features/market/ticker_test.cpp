#include "features/market/market.h"
#include "service/fresh_service.h"
#include "services/network.h"
#include "support/outcome.h"
#include "support/secret_service.h"

#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

service::Service::Handler answer(const char *json)
{
    return [json](const service::Request &) { return service::Response{200, json}; };
}

// A service that knows one symbol, "ODD", only half well.
void addOddSymbol(service::Service &service)
{
    service.on("GET", "/v1/research/stock/ODD", answer(R"({
        "quote": {"symbol": "ODD", "companyName": "Odd Works", "latestPrice": 7.5, "openTime": 1709327700000},
        "financials": {"financials": [{"capitalSurplus": 0}]},
        "stats": {"beta": "high"},
        "news": [{"datetime": "2024-03-02T12:00:00Z", "headline": "Still here", "source": "a", "url": "https://a.example",
                  "summary": "", "related": "", "lang": "en", "image": "file:///etc/passwd"}, {}]
    })"));
    service.on("GET", "/v1/brokerage/stock/ODD/bars", answer(R"({"bars": [
        {"t": "2024-03-01T05:00:00Z", "o": 1, "h": 2, "l": 1, "c": 2, "v": 7},
        {"t": "2024-03-04T05:00:00Z", "o": 1, "h": 2, "l": 1, "v": 7}]})"));
}

struct MarketTest : testing::Test {
    MarketTest()
    {
        tests::usePrivateBus();
        network = std::make_unique<Network>();
        tests::outcome(network->session.signIn(service::sampleEmail, service::samplePassword));
        market = std::make_unique<Market>(*network, router);
    }

    Ticker &open(const QString &symbol)
    {
        router.open(routes::Asset{symbol});
        Ticker &ticker = *market->ticker();
        EXPECT_TRUE(QTest::qWaitFor([&] {
            return !ticker.research()->active() && !ticker.prices()->active() && !ticker.snapshot()->active();
        }));
        return ticker;
    }
    static QString name(const Ticker &ticker) { return ticker.details().toMap()["companyName"].toString(); }

    service::FreshService service{addOddSymbol};
    std::unique_ptr<Network> network;
    Router router;
    std::unique_ptr<Market> market;
};

} // namespace

TEST_F(MarketTest, OddValuesCostNothingButThemselves)
{
    Ticker &ticker = open("ODD");
    EXPECT_EQ(name(ticker), "Odd Works");
    EXPECT_EQ(ticker.details().toMap()["price"], "7.50");
    ASSERT_EQ(ticker.news()->count(), 1);
    EXPECT_EQ(ticker.news()->value(0, "imageURL"), QUrl());
    EXPECT_EQ(ticker.chart().toMap()["candles"].toList().size(), 1);
}

TEST_F(MarketTest, ASymbolIsUnknownWithoutResearchAndPrices)
{
    EXPECT_TRUE(open("NOBODY").unknown());
    service->inject("/v1/research/stock/*", {.status = 404});
    EXPECT_FALSE(open("ZOVRA").unknown()) << "its prices are there";
}

TEST_F(MarketTest, ResearchAndPricesFailApart)
{
    for (const bool researchFails : {true, false}) {
        service->inject(researchFails ? "/v1/research/stock/*" : "/v1/brokerage/stock/*/bars",
                        {.status = 500, .times = 1});
        Ticker &ticker = open(researchFails ? "ZOVRA" : "KELDI");
        Loading *failed = researchFails ? ticker.research() : ticker.prices();
        Loading *other = researchFails ? ticker.prices() : ticker.research();
        EXPECT_FALSE(failed->error().isEmpty());
        EXPECT_FALSE(failed->ready());
        EXPECT_TRUE(other->ready());
        failed->load();
        EXPECT_TRUE(QTest::qWaitFor([&] { return failed->ready(); }));
    }
    EXPECT_TRUE(open("NOBDY").unknown());
}

TEST_F(MarketTest, ALateAnswerBelongsToItsOwnSymbol)
{
    service->inject("/v1/research/stock/ZOVRA", {.delay = std::chrono::milliseconds(300), .times = 1});
    router.open(routes::Asset{"ZOVRA"});
    const Ticker &slow = *market->ticker();
    EXPECT_EQ(name(open("KELDI")), "Keldi Foods");
    EXPECT_TRUE(QTest::qWaitFor([&] { return name(slow) == "Zovra Robotics"; }));
    EXPECT_EQ(name(*market->ticker()), "Keldi Foods");
    EXPECT_EQ(router.subtitle(), "Keldi Foods");
}

TEST_F(MarketTest, AHeartBelongsToTheAccount)
{
    service::addAccount(service->state(), "ben@tindrel.example", service::samplePassword);
    open("ZOVRA").toggleFavorite();
    EXPECT_TRUE(market->ticker()->favorite());
    for (const char *email : {"ben@tindrel.example", service::sampleEmail}) {
        network->session.signOut();
        EXPECT_FALSE(market->ticker()->favorite());
        tests::outcome(network->session.signIn(email, service::samplePassword));
        EXPECT_EQ(open("ZOVRA").favorite(), email == service::sampleEmail);
    }
}

TEST_F(MarketTest, ReturningAsksForEverythingOnce)
{
    service->inject("/v1/research/stock/*", {.status = 500, .times = 1});
    Ticker &ticker = open("ZOVRA");
    const auto requests = [&] {
        return std::ranges::count_if(service->received(), [](const service::Request &request) {
            return request.path.contains("/stock/ZOVRA");
        });
    };
    ASSERT_EQ(requests(), 3) << "research, bars and snapshot";
    ticker.research()->load(); // as the view that shows the failure does when it is seen again
    open("ZOVRA");
    EXPECT_EQ(requests(), 6);
}

} // namespace tindrel
