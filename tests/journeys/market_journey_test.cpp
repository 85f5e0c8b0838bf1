#include "journeys/journey.h"
#include "support/main_thread_watch.h"

#include <QGuiApplication>

using namespace tindrel;
using namespace std::chrono_literals;

namespace
{

struct MarketJourney : tests::Journey {
    MarketJourney()
    {
        SettingsStore::standard().setValue("favorite_tickers", QJsonValue(QJsonValue::Undefined));
    }

    // As a person would: the palette, the symbol, Return.
    void lookUp(const QString &symbol)
    {
        press(Qt::Key_K, Qt::ControlModifier);
        ASSERT_TRUE(shows("search"));
        type(symbol);
        press(Qt::Key_Return);
        ASSERT_TRUE(reaches("asset/" + symbol.toUpper()));
    }

    qsizetype requestsTo(const QString &end)
    {
        return std::ranges::count_if(
            service->received(), [&](const service::Request &request) { return request.path.endsWith(end); });
    }

    // How often the text stands there.
    static int countOf(const QString &text, const QQuickItem *item)
    {
        if (!item->isVisible())
            return 0;
        int count = item->property("text") == text ? 1 : 0;
        for (const QQuickItem *part : item->childItems())
            count += countOf(text, part);
        return count;
    }

    QQuickItem *page() const { return window->findChild<QQuickItem *>("tickerPage"); }
    void scrollTo(double y) { page()->setProperty("contentY", y); }
};

// Knows of a company now this, now that, and has figures that no page has room for.
struct OddFigures : tests::Journey {
    OddFigures()
        : Journey([this](service::Service &service) {
            service.on("GET", "/v1/research/stock/ZOVRA", [this](const service::Request &) {
                const char *company = R"({"company": {"companyName": "Zovra", "sector": "Technology",
                    "industry": "Robotics", "tags": ["a", "b"], "phone": "1", "website": "zovra.example"},
                    "dividends": [{"amount": 0.24, "frequency": "quarterly"}]})";
                const char *quote = R"({"quote": {"change": 1e308, "latestPrice": 99999999999999999999,
                    "close": 156.05, "high": 158.73, "low": 155.62, "marketCap": 1e308, "open": 157.05},
                    "dividends": [{"amount": -1e308}]})";
                return service::Response{200, answers++ % 2 == 0 ? company : quote};
            });
        })
    {
    }

    int answers = 0;
};

} // namespace

TEST_F(OddFigures, ComeAndGo)
{
    start();
    signIn();
    for (int answer = 1; answer <= 16; ++answer) {
        app->router.open("asset/ZOVRA");
        ASSERT_TRUE(comesTrue([&] { return answers == answer; }));
        QTest::qWait(200);
        if (answer == 2)
            look("market-odd-figures");
        app->router.open("asset/QUEL");
        QTest::qWait(200);
    }
    EXPECT_TRUE(reads("Nothing is listed as QUEL."));
}

TEST_F(MarketJourney, FromOneSymbolToTheNextAndBack)
{
    start();
    signIn();
    lookUp("ZOVRA");
    ASSERT_TRUE(shows("Zovra Robotics opens its doors for a day"));
    EXPECT_TRUE(reads("Ilse Marwick"));
    EXPECT_TRUE(reads("0.24"));
    EXPECT_EQ(app->router.subtitle(), "Zovra Robotics");
    EXPECT_EQ(requestsTo("/stock/ZOVRA"), 1);
    EXPECT_EQ(requestsTo("/ZOVRA/bars"), 1);
    look("market-first");

    click("Zovra Robotics opens its doors for a day");
    ASSERT_TRUE(comesTrue([&] { return app->presenter.overlayShown(); }));
    look("market-article");
    press(Qt::Key_Escape);
    ASSERT_TRUE(comesTrue([&] { return !app->presenter.covered(); }));
    click("Add to favorites");
    EXPECT_TRUE(shows("Remove from favorites"));

    scrollTo(page()->property("contentHeight").toDouble() - page()->height());
    click("Website");
    ASSERT_TRUE(comesTrue([&] { return app->presenter.overlayShown(); }));
    EXPECT_TRUE(comesTrue([&] { return requestsTo("/market/ZOVRA/") > 0; }));
    look("market-site");
    press(Qt::Key_Escape);
    ASSERT_TRUE(comesTrue([&] { return !app->presenter.covered(); }));

    scrollTo(800);
    look("market-scrolled");
    lookUp("NORDI"); // a fund: no dividend, and nobody at its head
    ASSERT_TRUE(shows("Nordi Whole Market Fund opens its doors for a day"));
    EXPECT_LT(page()->property("contentY").toDouble(), 0) << "each symbol begins at the top";
    EXPECT_TRUE(shows("Add to favorites"));
    EXPECT_TRUE(app->router.subtitle() == "Nordi Whole Market Fund");
    EXPECT_EQ(countOf("Ilse Marwick", page()), 0);
    look("market-second");

    press(Qt::Key_Escape);
    ASSERT_TRUE(reaches("asset/ZOVRA"));
    EXPECT_TRUE(shows("Zovra Robotics opens its doors for a day"));
    EXPECT_TRUE(shows("Remove from favorites"));
    EXPECT_TRUE(comesTrue([&] { return requestsTo("/stock/ZOVRA") == 2; })) << "fetched anew";
    EXPECT_TRUE(reads("Ilse Marwick"));

    quit();
    start();
    ASSERT_TRUE(reaches("explore/video"));
    app->router.open("asset/ZOVRA");
    EXPECT_TRUE(shows("Remove from favorites"));
}

TEST_F(MarketJourney, SaysWhatCouldNotBeLoaded)
{
    const QString failure = "What is known about ZOVRA could not be loaded.";
    start();
    signIn();
    service->inject("/v1/research/stock/*", {.status = 500, .times = 1});
    lookUp("ZOVRA");
    ASSERT_TRUE(reads(failure));
    const QRectF notice = tests::named(*window, "Try Again")->mapRectToScene(QRectF());
    EXPECT_LT(notice.y(), window->height()) << "without scrolling";
    look("market-refused");
    click("Try Again");
    ASSERT_TRUE(shows("Zovra Robotics opens its doors for a day"));

    service->inject("/v1/research/stock/*", {.status = 500, .times = 1});
    app->router.open("asset/ZOVRA");
    ASSERT_TRUE(comesTrue([&] { return page()->property("outdated").toString().startsWith(failure); }))
        << "beside the old figures";
    look("market-old");
    click("Try Again");
    EXPECT_TRUE(hides("Try Again"));

    service->inject("/v1/**", {.status = 500});
    app->router.open("asset/KELDI");
    ASSERT_TRUE(comesTrue([&] { return page()->property("nothingCame").toBool(); }));
    EXPECT_EQ(countOf("What is known about KELDI could not be loaded.", page()), 1)
        << "said once, for the prices as well";
}

TEST_F(MarketJourney, AShortWordStillSearchesTheWeb)
{
    start();
    signIn();
    press(Qt::Key_K, Qt::ControlModifier);
    ASSERT_TRUE(shows("search"));
    type("ada");
    CommandPalette &palette = app->palette;
    const auto isLast = [&] { return palette.value(palette.count() - 1, "description") == "Market"; };
    ASSERT_TRUE(comesTrue(isLast));
    EXPECT_EQ(palette.value(palette.count() - 2, "title"), "ada") << "the search for it";
    EXPECT_EQ(palette.currentRow(), 0);
}

TEST_F(MarketJourney, NeverHoldsUpTheWindow)
{
    start();
    signIn();
    lookUp("KELDI");
    ASSERT_TRUE(
        shows("Keldi Foods opens its doors for a day")); // whatever is loaded for the first time is there
    app->router.open("asset/WUNDL");
    const tests::MainThreadWatch watch;
    ASSERT_TRUE(shows("Wundl Toys opens its doors for a day"));
    for (double y = 0; y < page()->property("contentHeight").toDouble(); y += 120) {
        scrollTo(y);
        QTest::qWait(20);
    }
    EXPECT_LT(watch.longest(), 50ms);
}

TEST_F(MarketJourney, LooksGoodInEverySize)
{
    const QPalette light = QGuiApplication::palette();
    start();
    signIn();
    lookUp("ZOVRA");
    ASSERT_TRUE(shows("Zovra Robotics opens its doors for a day"));
    for (const QSize size : {QSize(900, 600), QSize(2560, 1440)}) {
        window->resize(size);
        for (const bool dark : {false, true}) {
            QGuiApplication::setPalette(dark ? QPalette(QColor("#2c2c33"), QColor("#17171b")) : light);
            const QString name = QString("market-%1-%2").arg(size.width()).arg(dark ? "dark" : "light");
            scrollTo(-60);
            look(name);
            scrollTo(page()->property("contentHeight").toDouble() - size.height() + 80);
            look(name + "-end");
        }
    }
    QGuiApplication::setPalette(light);
}
