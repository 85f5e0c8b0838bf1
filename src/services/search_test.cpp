#include "services/search.h"

#include "service/fresh_service.h"
#include "support/outcome.h"

#include <QRegularExpression>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::outcome;

struct Searches : testing::Test {
    QStringList found(const QString &text)
    {
        QStringList titles;
        for (const SearchResult &result : outcome(search.search(text)))
            titles.append(result.id().value_or(QString()));
        return titles;
    }

    service::FreshService service;
    RequestClient client{service.address()};
    Router router;
    Presenter presenter;
    WebPages pages{presenter};
    Search search{client, router, pages};
};

TEST_F(Searches, FindAddressesPeopleAndCompletions)
{
    const QString mirel = service->state().idWhere("accounts", "username", "mirel");
    EXPECT_EQ(found("mirel"), (QStringList{mirel, "mirel"}));
    EXPECT_EQ(found("example.org/a"), (QStringList{"https://example.org/a", "example.org/a"}));
    EXPECT_EQ(found(" example.org "), (QStringList{"https://example.org", " example.org "}));
    EXPECT_EQ(found("http://example.org"), (QStringList{"https://example.org", "http://example.org"}));
    for (const char *words :
         {"mail: ada@example.org", "localhost:8080", "c++: how", "re: meeting", "re:meeting", "a/b",
          "no answer from http://localhost:8080", "https://example.org: not found",
          "error: https://example.org: not found", "http://localhost:8080 refused"})
        EXPECT_TRUE(found(words).contains(words)) << words;
    EXPECT_EQ(found("not an address. really"), QStringList{"not an address. really"});
    EXPECT_EQ(found(""), QStringList());

    service->inject("/search/*", {.status = 500});
    EXPECT_EQ(found("example.org"), QStringList{"https://example.org"});
}

TEST_F(Searches, TellNobodyThePasswordOfAnAddressThatIsTyped)
{
    for (const QString address :
         {"ada:secret@example.org", "https://ada:secret@example.org", "ada:1234@example.org"}) {
        for (qsizetype typed = 1; typed < address.size(); ++typed)
            found(address.first(typed));
        EXPECT_EQ(found(address), QStringList{"https://example.org"}) << "for that site alone";
    }
    EXPECT_EQ(found("ada:secret@localhost"), QStringList()) << "nor is it offered as words to search for";
    EXPECT_EQ(found("https://ada:secret"), QStringList());
    for (const service::Request &request : service->received())
        EXPECT_FALSE(request.path.contains(QRegularExpression("ada:."))) << request.path.toStdString();
}

TEST_F(Searches, OpenWhatWasChosen)
{
    QSignalSpy tabs(&pages, &WebPages::openTab);
    search.openSearchResult({WebCompletion{"tea & cake"}});
    search.openSearchResult({WebURL{QUrl("https://example.org")}});
    ASSERT_EQ(tabs.size(), 2);
    EXPECT_TRUE(tabs[0][0].toUrl().toEncoded().endsWith("/search?q=tea%20%26%20cake"));
    EXPECT_EQ(tabs[1][0].toUrl(), QUrl("https://example.org"));

    const QUuid id = QUuid::createUuid();
    search.openSearchResult({UserFound{{.id = id}}});
    ASSERT_TRUE(router.routeAs<routes::User>());
    EXPECT_EQ(router.routeAs<routes::User>()->userId, id);
}

} // namespace tindrel
