#include "services/web_pages.h"

#include "support/desktop_program.h"

#include <QSignalSpy>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

const QUrl page("https://example.org/a?b=c%20d");

} // namespace

TEST(WebPages, OpenInATabOnceThereIsABrowser)
{
    Presenter presenter;
    WebPages pages(presenter);
    const tests::DesktopProgram system;
    pages.open(page);
    EXPECT_EQ(system.opened(1), QStringList{page.toEncoded()});

    const QSignalSpy tabs(&pages, &WebPages::openTab);
    pages.open(page);
    ASSERT_EQ(tabs.size(), 1);
    EXPECT_EQ(tabs[0][0].toUrl(), page);
    pages.openInBrowser(page);
    EXPECT_EQ(system.opened(2).size(), 2);
    EXPECT_FALSE(presenter.toastShown());

    for (const char *address : {"file:///etc/passwd", "javascript:alert(1)", "mailto:a@example.org", ""})
        pages.open(QUrl(address));
    EXPECT_EQ(tabs.size(), 1);
    EXPECT_EQ(presenter.toast().headline, "Unable to open page");
}

TEST(WebPages, SayWhenNothingCanShowThem)
{
    Presenter presenter;
    WebPages pages(presenter);
    const tests::DesktopProgram other;
    pages.open(QUrl("http://example.org"));
    EXPECT_EQ(presenter.toast().headline, "This desktop has no browser");
}

} // namespace tindrel
