#include "core/task.h"

#include "core/background.h"
#include "support/outcome.h"

#include <QElapsedTimer>
#include <QPainter>
#include <QSemaphore>
#include <QThread>
#include <gtest/gtest.h>

namespace tindrel
{

using tests::outcome;

static QCoro::Task<int> later(bool fails)
{
    auto work = inBackground([fails] {
        QThread::msleep(20);
        if (fails)
            throw Error("Bad Request");
        return 7;
    });
    co_return co_await work;
}

TEST(Task, EndsWithItsOwner)
{
    auto owner = std::make_unique<QObject>();
    EXPECT_EQ(outcome(alive(owner.get(), later(false))), 7);
    EXPECT_THROW(
        {
            try {
                outcome(alive(owner.get(), later(true)));
            } catch (const Cancelled &) {
            }
        },
        Error);

    for (const bool fails : {false, true}) {
        owner = std::make_unique<QObject>();
        auto orphan = alive(owner.get(), later(fails));
        owner.reset();
        EXPECT_THROW(outcome(std::move(orphan)), Cancelled);
    }
}

static QCoro::Task<> failure(std::function<void()> work)
{
    co_await inBackground(std::move(work));
}

TEST(Task, TellsWhyItFailedWhateverWasThrown)
{
    EXPECT_EQ(outcome(problemOf(failure([] { throw Error("The disk is full."); }))), "The disk is full.");
    EXPECT_EQ(outcome(problemOf(failure([] { throw std::runtime_error("No such model"); }))),
              "No such model");
    EXPECT_EQ(outcome(problemOf(failure([] { throw Cancelled(); }))), "");
    EXPECT_EQ(outcome(problemOf(failure([] {}))), "");
    EXPECT_THROW(outcome(failure([] { throw std::runtime_error("No such model"); })), Error);
}

// Its remains are destroyed by whoever starts it, who thereby goes on once the work is over.
struct BriefWork {
    ~BriefWork() { QThread::msleep(20); }
    void operator()() const {}
};

TEST(Task, GoesOnThroughTheEventLoopAlsoWhenItsWorkIsOver)
{
    auto work = inBackground(BriefWork());
    EXPECT_FALSE(work.isReady());
    outcome(std::move(work));
}

// Qt has threads of its own that paint larger shapes, and the window waits for them.
TEST(Task, LeavesThePaintingOfWindowsAlone)
{
    QSemaphore end;
    std::vector<QCoro::Task<bool>> works;
    for (int i = 0; i < QThread::idealThreadCount(); ++i)
        works.push_back(inBackground([&end] { return end.tryAcquire(1, 3000); }));
    QImage window(800, 800, QImage::Format_RGBA8888_Premultiplied);
    QElapsedTimer clock;
    clock.start();
    QPainter painter(&window);
    painter.setPen(QPen(Qt::blue, 8));
    painter.drawEllipse(window.rect());
    EXPECT_LT(clock.elapsed(), 1000);
    end.release(int(works.size()));
    for (QCoro::Task<bool> &work : works)
        outcome(std::move(work));
}

} // namespace tindrel
