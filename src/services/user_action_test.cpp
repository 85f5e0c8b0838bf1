#include "services/user_action.h"

#include <QCoroTimer>
#include <QSignalSpy>
#include <gtest/gtest.h>

namespace tindrel
{

static QCoro::Task<> failAfterAMoment(int *runs)
{
    ++*runs;
    QTimer timer;
    timer.start(1);
    co_await timer;
    throw Error("Bad Request");
}

TEST(UserAction, RunsOnceAtATimeAndCanBeUsedAgainAfterAFailure)
{
    int runs = 0;
    UserAction action("Publish", [&runs] { return failAfterAMoment(&runs); });
    QSignalSpy failures(&action, &UserAction::failed);
    action.trigger();
    action.trigger();
    EXPECT_TRUE(action.running());
    ASSERT_TRUE(failures.wait());
    EXPECT_EQ(runs, 1);
    EXPECT_EQ(action.error(), "Bad Request");
    EXPECT_FALSE(action.running());

    action.trigger();
    EXPECT_EQ(runs, 2);
    EXPECT_TRUE(action.error().isEmpty());
    ASSERT_TRUE(failures.wait());
}

} // namespace tindrel
