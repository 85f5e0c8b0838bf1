/*
 * Drives PagedList and ValueLoader with sources that live in the test, most of which answer after
 * a few milliseconds, so that answers can overlap, fail or come too late. Source plays a paged
 * service and notes each page it is asked for. The tests start a load, let the event loop run
 * until nothing is active, and compare what is shown with what was asked. A source is declared
 * before its list, because the list's fetch function points back to it.
 */
#include "records/generated_image.h"
#include "services/paged_list.h"
#include "services/value_loader.h"
#include "support/main_thread_watch.h"

#include <QAbstractItemModelTester>
#include <QCoroTimer>
#include <QSignalSpy>
#include <QTest>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

using namespace std::chrono_literals;
using Images = PagedList<UserGeneratedImage>;

// A list of the service, and what was asked of it.
struct Source {
    int total = 0;
    int per = 100;
    // The number that the service gives its first page, 0 or 1.
    int firstPage = 0;
    QString failure = {};
    QList<qint64> asked = {};
    // Filled on demand and then kept, so an item has the same id each time its page is read. Tests
    // change it to repeat or remove items.
    QList<QUuid> ids = {};

    UserGeneratedImage item(int index)
    {
        while (ids.size() <= index)
            ids.append(QUuid::createUuid());
        UserGeneratedImage image;
        image.generatedImage.remoteID = ids[index];
        image.generatedImage.prompt = QString::number(index);
        return image;
    }

    QCoro::Task<Images::Page> page(qint64 number)
    {
        // Noted before the wait, so requests that fail or are overtaken count too.
        asked.append(number);
        co_await QCoro::sleepFor(5ms);
        if (!failure.isEmpty())
            throw Error(failure);
        // A number below firstPage means the first page, and the answer carries the real one. With
        // firstPage 1 and 250 items, page 0 comes back as page 1, and page 3 has index 2 and holds
        // items 200 to 249.
        const int index = std::max(0, int(number) - firstPage);
        Images::Page page{{}, {std::max<qint64>(number, firstPage), per, total}};
        for (int i = index * per; i < std::min(total, (index + 1) * per); ++i)
            page.items.append(item(i));
        co_return page;
    }

    Images::Fetch fetch()
    {
        return [this](qint64 number) { return page(number); };
    }
};

QList<Images::Computed> computed()
{
    return {{"number", [](const UserGeneratedImage &image) { return image.generatedImage.prompt; }}};
}

// Returns at once when nothing is active, so the load must have been started before.
void settle(PagedModel &list)
{
    ASSERT_TRUE(QTest::qWaitFor([&] { return !list.loading()->active(); }));
}

// Scrolls as fast as nobody can.
void readToTheEnd(Images &list)
{
    QAbstractItemModelTester tester(&list);
    ASSERT_TRUE(QTest::qWaitFor([&] {
        // Ten calls in a row, though one page at most may be on its way. The wait also ends after
        // a failure, since the list then offers no more.
        for (int i = 0; i < 10; ++i)
            list.fetchMore({});
        return !list.loading()->active() && !list.canFetchMore({});
    }));
}

} // namespace

TEST(PagedList, FetchesEachPageOnceHoweverFastItIsRead)
{
    for (const int firstPage : {0, 1}) {
        Source source{.total = 250, .firstPage = firstPage};
        Images list(computed(), source.fetch());
        readToTheEnd(list);
        EXPECT_EQ(source.asked.size(), 3);
        ASSERT_EQ(list.count(), 250);
        EXPECT_EQ(list.value(249, "number"), "249");
    }
}

TEST(PagedList, LeavesOutWhatComesAgainAndKeepsWhatHasNoId)
{
    Source source{.total = 6, .per = 3};
    // Six copies of one id. Both pages of three are read but one item is shown, so the end can't
    // be judged by the number of rows.
    source.ids = QList<QUuid>(6, QUuid::createUuid());
    Images repeating(computed(), source.fetch());
    readToTheEnd(repeating);
    EXPECT_EQ(repeating.count(), 1);
    EXPECT_EQ(source.asked.size(), 2);

    Images anonymous(computed(), [](qint64) -> QCoro::Task<Images::Page> {
        co_return Images::Page{QList<UserGeneratedImage>(4), {0, 100, 4}};
    });
    readToTheEnd(anonymous);
    EXPECT_EQ(anonymous.count(), 4);
}

TEST(PagedList, AFailureWaitsForTheUser)
{
    Source source{.total = 150, .failure = "No way"};
    Images list(computed(), source.fetch());
    readToTheEnd(list);
    EXPECT_EQ(source.asked.size(), 1);
    EXPECT_EQ(list.loading()->error(), "No way");
    EXPECT_FALSE(list.loading()->ready());

    source.failure.clear();
    // load() asks again because an error stands; without one it would do nothing once something is
    // ready.
    list.loading()->load();
    settle(list);
    EXPECT_TRUE(list.loading()->ready());
    EXPECT_EQ(list.count(), 100);

    source.failure = "No way";
    list.refresh();
    settle(list);
    EXPECT_EQ(list.count(), 100) << "what is shown stays";
    source.failure.clear();
    source.total = 2;
    list.loading()->load();
    settle(list);
    EXPECT_EQ(list.count(), 2);
}

TEST(PagedList, WhoeverIsFurtherDownStaysThereWhileItIsReadAnew)
{
    Source source{.total = 250};
    Images list(computed(), source.fetch());
    readToTheEnd(list);
    // The items behind it move up by one, so the record at row 200 has to be found at row 199
    // afterwards.
    const QUuid blocked = source.ids.takeAt(20);
    --source.total;
    list.place.first = list.index(200);
    QSignalSpy resets(&list, &QAbstractItemModel::modelReset);

    source.asked.clear();
    list.refresh();
    ASSERT_TRUE(QTest::qWaitFor([&] { return list.count() == 249; }));
    // Row 200 was on page 2 (200 / 100), and the pages up to that one are read again.
    EXPECT_EQ(source.asked, (QList<qint64>{0, 1, 2}));
    EXPECT_EQ(list.place.first.row(), 199);
    EXPECT_FALSE(std::ranges::any_of(list.items(), [&](const auto &item) { return item.id() == blocked; }));
    // A reset would make the view's indexes invalid, and its place would be lost.
    EXPECT_TRUE(resets.isEmpty());

    list.place = {};
    list.refresh();
    ASSERT_TRUE(QTest::qWaitFor([&] { return list.count() == 100; })) << "at the top one page is enough";
}

TEST(PagedList, StopsWhereNothingCanBeRead)
{
    for (const qint64 readable : {0, 1}) { // pages before the unreadable ones
        int requests = 0;
        Images list(computed(), [&](qint64 number) -> QCoro::Task<Images::Page> {
            ++requests;
            // The total promises a thousand pages, so going by it alone would keep asking.
            Images::Page page{{}, {number, 100, 100'000}};
            if (number < readable)
                page.items.append(UserGeneratedImage());
            else
                page.items.skipped.append({0, "no picture"});
            co_return page;
        });
        for (qint64 page = 0; page <= readable; ++page)
            list.loadMore();
        // These answers come without a wait, so nothing has to settle. With no readable page the
        // first request ends it; otherwise one good page is followed by three unreadable ones, 1 +
        // 3 = 4.
        EXPECT_EQ(requests, readable == 0 ? 1 : 4);
        EXPECT_EQ(list.loading()->error(), "What the service sent cannot be read by this version.");
        EXPECT_EQ(list.loading()->ready(), readable > 0);
    }
}

TEST(PagedList, AnAnswerForAnotherListIsDropped)
{
    Source old{.total = 10};
    Source current{.total = 3};
    Images list(computed(), old.fetch());
    list.loadMore();
    list.setFetch(current.fetch());
    list.loadMore();
    settle(list);
    // Long enough for the old source's answer, due after 5 ms, to arrive and be dropped.
    QTest::qWait(20);
    EXPECT_EQ(list.count(), 3);
}

TEST(PagedList, AnotherListBeginsWithItsFirstPage)
{
    Source old{.total = 30, .per = 10};
    Source current{.total = 30, .per = 10};
    Images list(computed(), old.fetch());
    list.loadMore();
    settle(list);
    // This calls load() from inside setFetch(), as soon as the state is cleared. The list must
    // have gone back to its first page by then, or it would ask the new source for page 1.
    QObject::connect(list.loading(), &Loading::changed, list.loading(), &Loading::load); // as a view does
    list.setFetch(current.fetch());
    settle(list);
    EXPECT_EQ(current.asked, QList<qint64>{0});
    EXPECT_EQ(list.count(), 10);
}

TEST(PagedList, TakesTenThousandItemsWithoutHoldingAnybodyUp)
{
    Source source;
    Images::Page all{{}, {0, 10'000, 10'000}};
    for (int i = 0; i < 10'000; ++i)
        all.items.append(source.item(i));
    Images list(computed(), [&all](qint64) -> QCoro::Task<Images::Page> {
        const Images::Page page = all;
        co_await QCoro::sleepFor(5ms);
        co_return page;
    });
    list.loadMore();
    // Begins after loadMore(), so it measures the time in which the answer is taken into the list.
    const tests::MainThreadWatch watch;
    settle(list);
    EXPECT_EQ(list.count(), 10'000);
    EXPECT_LT(watch.longest(), 100ms);
}

TEST(ValueLoader, KeepsTheRecordOfItsNewestSource)
{
    const auto answer = [](int value, std::chrono::milliseconds delay) {
        return [value, delay]() -> QCoro::Task<int> {
            // Copied before the wait: captures belong to the lambda, not to the coroutine, and
            // setFetch() may destroy the lambda while its answer is still on its way.
            const int result = value;
            co_await QCoro::sleepFor(delay);
            co_return result;
        };
    };
    ValueLoader<int> loader(answer(1, 30ms));
    loader.load();
    loader.setFetch(answer(2, 1ms));
    EXPECT_FALSE(loader.active());
    loader.load();
    // Beyond the 30 ms of the first answer, so that one has come too and must not replace the 2.
    QTest::qWait(60);
    EXPECT_EQ(loader.value(), 2);
    // Without a source the old value goes, and load() starts nothing.
    loader.setFetch({});
    loader.load();
    EXPECT_FALSE(loader.value());
    EXPECT_FALSE(loader.active());
}

} // namespace tindrel
