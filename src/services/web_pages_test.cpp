#include "services/web_pages.h"

#include <QDesktopServices>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

struct SystemBrowser : QObject {
    Q_OBJECT

public:
    SystemBrowser() { QDesktopServices::setUrlHandler("https", this, "show"); }
    ~SystemBrowser() override { QDesktopServices::unsetUrlHandler("https"); }
    Q_INVOKABLE void show(const QUrl &url) { shown.append(url); }

    QList<QUrl> shown;
};

const QUrl page("https://example.org/a?b=c%20d");

} // namespace

TEST(WebPages, OpenInATabOnceThereIsABrowser)
{
    Presenter presenter;
    WebPages pages(presenter);
    SystemBrowser system;
    pages.open(page);
    EXPECT_EQ(system.shown, QList{page});

    const QSignalSpy tabs(&pages, &WebPages::openTab);
    pages.open(page);
    ASSERT_EQ(tabs.size(), 1);
    EXPECT_EQ(tabs[0][0].toUrl(), page);
    EXPECT_EQ(system.shown.size(), 1);
    pages.openInBrowser(page);
    EXPECT_EQ(system.shown.size(), 2);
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
    const QByteArray programs = qgetenv("PATH");
    qputenv("PATH", "");
    pages.open(page);
    qputenv("PATH", programs);
    EXPECT_EQ(presenter.toast().headline, "This desktop has no browser");
}

} // namespace tindrel

#include "web_pages_test.moc"
