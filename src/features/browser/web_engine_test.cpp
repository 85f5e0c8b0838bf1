#include "features/browser/web_engine.h"

#include "core/settings_store.h"

#include <QJsonDocument>
#include <gtest/gtest.h>

using namespace tindrel;

namespace
{

Endpoints hosts()
{
    Endpoints hosts;
    hosts.website = QUrl("https://home.example");
    hosts.webSearch = QUrl("https://find.example/search");
    return hosts;
}

// The addresses in the strip, with a star before the active tab's.
QStringList strip(const WebEngine &web)
{
    const int address = web.roleNames().key("urlString");
    QStringList addresses;
    for (int row = 0; row < web.rowCount(); ++row)
        addresses.append((row == web.activeRow() ? "*" : "") + web.index(row).data(address).toString());
    return addresses;
}

struct BrowserTabs : testing::Test {
    SettingsStore &store = SettingsStore::standard();

    void SetUp() override
    {
        store.setValue("tabs", QJsonValue::Undefined);
        store.setValue("active_tab", QJsonValue::Undefined);
    }
};

} // namespace

TEST(BrowserAddress, IsWhatWasTypedOrASearchForIt)
{
    const std::pair<QString, QString> cases[] = {
        {"new york", "https://find.example/search?q=new%20york"},
        {"c++ guide", "https://find.example/search?q=c%2B%2B%20guide"},
        {"café crème", "https://find.example/search?q=café%20crème"},
        {"snake_case-1~", "https://find.example/search?q=snake%5Fcase%2D1%7E"},
        {"localhost:8080", "https://find.example/search?q=localhost%3A8080"},
        {"read a.org first", "https://find.example/search?q=read%20a%2Eorg%20first"},
        {"example.org", "https://example.org"},
        {"a.org/?u=https://b.org", "https://a.org/?u=https://b.org"},
        {"http://example.org", "http://example.org"},
        {"HTTPS://example.org", "HTTPS://example.org"},
        {"https://intranet/", "https://intranet/"},
        {" example.org\t", "https://example.org"},
        {"http://example.org ", "http://example.org"},
        {"cats ", "https://find.example/search?q=cats%20"},
    };
    for (const auto &[typed, address] : cases)
        EXPECT_EQ(addressFor(typed, hosts().webSearch), address);
}

TEST_F(BrowserTabs, StartAtTheHomePageAndAreThereAgainTheNextDay)
{
    {
        WebEngine web(hosts());
        EXPECT_EQ(strip(web), QStringList{"*https://home.example"});
        web.openTab(QUrl("https://a.org/one%20two"));
        web.newTab();
        web.selectTab(-1);
    }
    EXPECT_EQ(strip(WebEngine(hosts())),
              (QStringList{"https://home.example", "*https://a.org/one%20two", ""}));

    const QJsonObject tab = store.value("active_tab").toObject();
    EXPECT_EQ(tab.keys(), (QStringList{"id", "renderGlass", "urlString", "webView"}));
    EXPECT_EQ(tab["webView"], QJsonObject());
}

TEST_F(BrowserTabs, StepAroundTheEndsAndCloseTowardsTheStart)
{
    WebEngine web(hosts());
    web.openTab(QUrl("https://b.org"));
    web.openTab(QUrl("https://c.org"));
    web.selectTab(1);
    EXPECT_EQ(web.activeRow(), 0);
    web.selectTab(-1);
    EXPECT_EQ(web.activeRow(), 2);

    web.selectTab(1);
    web.closeTab(web.activeTab());
    EXPECT_EQ(strip(web), (QStringList{"https://b.org", "*https://c.org"}));
    web.closeTab(web.activeTab());
    web.closeTab(web.activeTab());
    EXPECT_EQ(web.activeRow(), -1);
    web.selectTab(1);
    EXPECT_EQ(strip(WebEngine(hosts())), QStringList()) << "nothing opens a tab by itself";
    web.newTab();
    EXPECT_EQ(strip(web), QStringList{"*"});
}

TEST_F(BrowserTabs, AreFoundAgainForThePageThatSomebodyChose)
{
    QObject view;
    WebEngine web(hosts());
    const QUrl page("http://b.org");
    web.showPage(page);
    const QString tab = web.activeTab();
    web.setWebView(tab, &view);
    web.setCurrentURL(tab, QUrl("https://www.b.org/en"));
    web.selectTab(-1);
    web.showPage(page);
    EXPECT_EQ(web.activeTab(), tab) << "its server has led on from there";

    view.setProperty("canGoBack", true);
    web.setCurrentURL(tab, QUrl("https://c.org/"));
    web.showPage(page);
    EXPECT_EQ(web.rowCount(), 3) << "somebody reads another page there";
    web.showPage(QUrl("https://c.org/"));
    EXPECT_EQ(web.activeTab(), tab);
}

TEST_F(BrowserTabs, LeadBackToThePageThatOpenedThem)
{
    WebEngine web(hosts());
    const QUrl site("https://b.org");
    web.openTab(site);
    EXPECT_FALSE(web.leadsBack()) << "a page of the web did";
    web.showPage(site, true);
    EXPECT_EQ(web.rowCount(), 2);
    EXPECT_TRUE(web.leadsBack());
    web.selectTab(-1);
    EXPECT_FALSE(web.leadsBack());
}

TEST_F(BrowserTabs, KeepNoAddressThatHoldsHalfABook)
{
    WebEngine web(hosts());
    web.setCurrentURL(web.activeTab(), QUrl("https://b.org/notes#" + QString(2'000'000, 'x')));
    EXPECT_EQ(strip(web), QStringList{"*https://b.org/"}) << "but whose page it is";
}

TEST_F(BrowserTabs, TellPasswordsToTheirPagesAlone)
{
    const QString address = "http://ada:secret@b.org/@ada";
    const QStringList shown{"https://home.example", "*http://b.org/@ada"};
    const auto stored = [this] {
        return QJsonDocument({{"tabs", store.value("tabs")}, {"active_tab", store.value("active_tab")}})
            .toJson();
    };
    {
        QObject view;
        WebEngine web(hosts());
        web.showPage(QUrl(address));
        web.setWebView(web.activeTab(), &view);
        EXPECT_EQ(view.property("url"), QUrl(address));
        web.setCurrentURL(web.activeTab(), QUrl(address));
        EXPECT_EQ(strip(web), shown);
        view.setProperty("url", QUrl());
        EXPECT_TRUE(web.load(web.activeTab(), address));
        EXPECT_EQ(view.property("url"), QUrl(address));
        EXPECT_EQ(strip(web), shown);
        EXPECT_FALSE(web.load(web.activeTab(), "http://ada:sec/ret@b.org")) << "which is no address";
        EXPECT_EQ(strip(web), shown);
        web.activate(web.activeTab());
        EXPECT_FALSE(stored().contains("sec")) << stored().toStdString();
    }
    const QByteArray old = stored().replace("//b.org", "//ada:secret@b.org"); // by an earlier version
    const QJsonObject values = QJsonDocument::fromJson(old).object();
    store.setValue("tabs", values["tabs"]);
    store.setValue("active_tab", values["active_tab"]);
    EXPECT_EQ(strip(WebEngine(hosts())), shown);
    EXPECT_FALSE(stored().contains("secret")) << stored().toStdString();
}

TEST_F(BrowserTabs, KeepTheirTitles)
{
    {
        WebEngine web(hosts());
        web.setTitle(web.activeTab(), "Home");
        web.openTab(QUrl("https://b.org"));
    }
    const WebEngine web(hosts());
    const int title = web.roleNames().key("pageTitle");
    EXPECT_EQ(web.index(0).data(title), "Home");
    EXPECT_EQ(web.index(1).data(title), "");
}

TEST_F(BrowserTabs, LoseOnlyTheOneThatNobodyCanRead)
{
    {
        WebEngine web(hosts());
        web.openTab(QUrl("https://b.org"));
        web.openTab(QUrl("https://c.org"));
    }
    QJsonObject group = store.value("tabs").toObject();
    QJsonArray tabs = group["tabs"].toArray();
    QJsonObject damaged = tabs[1].toObject();
    damaged.remove("webView");
    tabs[1] = damaged;
    group["tabs"] = tabs;
    store.setValue("tabs", group);

    EXPECT_EQ(strip(WebEngine(hosts())), (QStringList{"https://home.example", "*https://c.org"}));
}
