#include "services/job_board.h"
#include "services/paged_list.h"
#include "services/qml_instance.h"
#include "support/interface.h"

#include <QCoroTimer>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;

struct Item {
    int number = 0;
    bool operator==(const Item &) const = default;

    std::optional<QUuid> id() const { return {}; }
};

// 250 items in pages of 100, or a failure.
struct Service {
    int requests = 0;
    QString failure;
    bool offline = false;

    QCoro::Task<PaginatedResponse<Item>> page(qint64 number)
    {
        ++requests;
        co_await QCoro::sleepFor(10ms);
        if (offline)
            throw RequestError::unanswered(QNetworkReply::HostNotFoundError);
        if (!failure.isEmpty())
            throw Error(failure);
        PaginatedResponse<Item> page{{}, {number, 100, 250}};
        for (int i = int(number) * 100; i < std::min(250, int(number + 1) * 100); ++i)
            page.items.append({i});
        co_return page;
    }
};

constexpr auto feedView = R"(LoadedView {
    id: view
    width: 800; height: 600
    property var feed
    property alias grid: grid
    loading: feed.loading
    GridView {
        id: grid
        anchors.fill: parent
        model: view.feed
        cellWidth: 200; cellHeight: 100
        delegate: Text { required property int number; text: number; Accessible.role: Accessible.ListItem; Accessible.name: text }
    }
})";

struct FeedView : testing::Test {
    Service service;
    PagedList<Item> list{{{"number", [](const Item &item) { return item.number; }}},
                         [this](qint64 number) { return service.page(number); }};

    bool settles()
    {
        return QTest::qWaitFor([this] { return !list.loading()->active(); });
    }
};

} // namespace

TEST_F(FeedView, LoadsTheNextPageAtTheEndOfAGrid)
{
    tests::QmlView view(feedView, {{"feed", QVariant::fromValue<QObject *>(&list)}});
    view.named("0");
    ASSERT_TRUE(settles());
    QTest::qWait(50);
    EXPECT_EQ(service.requests, 1) << "nobody has scrolled yet";

    auto *grid = view.value("grid").value<QObject *>();
    ASSERT_TRUE(QTest::qWaitFor([&] {
        QMetaObject::invokeMethod(grid, "positionViewAtEnd");
        return list.count() == 250;
    }));
    view.named("249");
    EXPECT_EQ(service.requests, 3);
}

TEST_F(FeedView, AsksOnceForARefreshedPage)
{
    tests::QmlView view(feedView, {{"feed", QVariant::fromValue<QObject *>(&list)}});
    view.named("0");
    list.refresh();
    ASSERT_TRUE(settles());
    QTest::qWait(50);
    EXPECT_EQ(service.requests, 2);
    EXPECT_EQ(list.count(), 100);
}

TEST_F(FeedView, SaysWhyNothingCameAndTriesAgain)
{
    service.failure = "The service cannot be reached.";
    tests::QmlView view(feedView, {{"feed", QVariant::fromValue<QObject *>(&list)}});
    view.named("The service cannot be reached.");
    tests::picture(view, "feed-failed");
    EXPECT_EQ(service.requests, 1);

    service.failure.clear();
    view.click("Try Again");
    view.named("0");
    EXPECT_EQ(service.requests, 2);
}

TEST_F(FeedView, LoadsByItselfOnceThereIsAConnection)
{
    service.offline = true;
    tests::QmlView view(feedView, {{"feed", QVariant::fromValue<QObject *>(&list)}});
    view.named("Try Again");
    ASSERT_TRUE(settles());

    view.rootObject()->setVisible(false);
    view.rootObject()->setVisible(true);
    EXPECT_TRUE(QTest::qWaitFor([&] { return service.requests == 2; }, 500)) << "opened again";
    ASSERT_TRUE(settles());
    service.offline = false;
    EXPECT_TRUE(QTest::qWaitFor([&] { return list.count() > 0; }, 8000));
    EXPECT_TRUE(tests::disappears(view, "Try Again"));
}

TEST_F(FeedView, ShowsAnotherListWhenTheSourceChanges)
{
    tests::QmlView view(feedView, {{"feed", QVariant::fromValue<QObject *>(&list)}});
    view.named("0");
    list.setFetch([](qint64) -> QCoro::Task<PaginatedResponse<Item>> {
        co_return PaginatedResponse<Item>{QList<Item>{{777}}, {0, 100, 1}};
    });
    view.named("777");
}

static int visibleRows(const QQuickItem *item)
{
    int rows = item->isVisible() && item->property("isUpload").isValid() ? 1 : 0;
    for (const QQuickItem *child : item->childItems())
        rows += visibleRows(child);
    return rows;
}

TEST(UploadPanel, HasARowForEachUploadAndForNothingElse)
{
    JobBoard board;
    const Job download = board.start("Downloading", true, JobBoard::Download);
    Job picture = board.start("Uploading Image", true, JobBoard::Upload);
    Job video = board.start("Uploading Generated Video", true, JobBoard::Upload);
    picture.progress(0.426, "1 MB / 3 MB");
    video.progress(1, "3 MB / 3 MB");
    EXPECT_TRUE(board.uploading());

    tests::QmlView view(R"(Item {
        width: 500; height: 300
        property JobBoard board
        UploadPanel { anchors.centerIn: parent; jobs: parent.board }
    })",
                        {{"board", QVariant::fromValue(&board)}},
                        [&](QQmlEngine &engine) { provide(engine, &board); });
    view.named("43%");
    view.named("100%");
    tests::picture(view, "uploads");
    EXPECT_EQ(visibleRows(view.rootObject()), 2);
}

} // namespace tindrel
