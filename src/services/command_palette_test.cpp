#include "services/command_palette.h"

#include <QCoroTimer>
#include <QTest>
#include <gtest/gtest.h>

using namespace tindrel;
using namespace std::chrono_literals;

namespace
{

struct PaletteTest : testing::Test {
    QStringList ran;
    QStringList asked;
    QHash<QString, std::chrono::milliseconds> delays;

    PaletteEntry entry(const QString &id, const QString &title)
    {
        return {.id = id, .title = title, .action = [this, id] { ran.append(id); }};
    }

    // Two people of the same name for every text; "fail" fails.
    QCoro::Task<QList<PaletteEntry>> search(QString text)
    {
        asked.append(text);
        const auto delay = delays.value(text, 1ms);
        co_await QCoro::sleepFor(delay);
        if (text == "fail")
            throw Error("No connection");
        QList<PaletteEntry> people;
        people << entry("1" + text, "Ann") << entry("2" + text, "Ann");
        co_return people;
    }

    const QList<PaletteEntry> commands{entry("settings", "Settings"), entry("ai", "AI Settings"),
                                       entry("cafe", "Caf\u00e9")};
    CommandPalette palette{[this](const QString &) { return commands; },
                           [this](QString text) { return search(text); }};

    QStringList titles() const
    {
        QStringList titles;
        for (int row = 0; row < palette.count(); ++row)
            titles.append(palette.value(row, "title").toString());
        return titles;
    }
};

} // namespace

TEST_F(PaletteTest, ListsCommandsAtOnceAndThenWhatWasFound)
{
    EXPECT_EQ(palette.currentRow(), -1);
    palette.setQuery("SETT ");
    EXPECT_EQ(titles(), (QStringList{"Settings", "AI Settings"}));
    palette.move(1);
    ASSERT_TRUE(QTest::qWaitFor([&] { return palette.count() == 4; }));
    EXPECT_EQ(palette.currentRow(), 1); // the answer moves nothing

    palette.move(1);
    palette.move(1);
    palette.move(1); // behind the last row comes the first
    EXPECT_EQ(palette.currentRow(), 0);
    palette.move(3);
    palette.activate(palette.currentRow());
    EXPECT_EQ(ran, QStringList{"2SETT "}); // the second Ann, not the first
    palette.clear();
    EXPECT_EQ(palette.count(), 0);
    EXPECT_EQ(palette.currentRow(), -1);
}

TEST_F(PaletteTest, TheLastQueryWins)
{
    delays["an"] = 300ms;
    palette.setQuery("an");
    ASSERT_TRUE(QTest::qWaitFor([&] { return asked.size() == 1; }));
    palette.setQuery("ann");
    ASSERT_TRUE(QTest::qWaitFor([&] { return palette.count() == 2; }));
    QTest::qWait(350);
    palette.activate(0);
    EXPECT_EQ(ran, QStringList{"1ann"});
}

TEST_F(PaletteTest, ReturnBeforeTheAnswerRunsItsFirstEntry)
{
    palette.setQuery("ann");
    palette.activateCurrent();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !ran.isEmpty(); }));
    EXPECT_EQ(ran, QStringList{"1ann"});

    palette.setQuery("anna");
    palette.activateCurrent();
    palette.setQuery("ann"); // typed on
    ASSERT_TRUE(QTest::qWaitFor([&] { return asked.size() == 2 && palette.count() == 2; }));
    EXPECT_EQ(ran.size(), 1);
}

TEST_F(PaletteTest, CommandsOutliveAFailedSearch)
{
    palette.setQuery("ann");
    ASSERT_TRUE(QTest::qWaitFor([&] { return palette.count() == 2; }));
    palette.setQuery("fail");
    ASSERT_TRUE(QTest::qWaitFor([&] { return asked.contains("fail"); }));
    QTest::qWait(20);
    EXPECT_EQ(palette.count(), 0);
    palette.setQuery("Cafe\u0301");
    EXPECT_EQ(titles(), QStringList{"Caf\u00e9"});
    palette.complete();
    palette.activate(0);
    EXPECT_EQ(ran, QStringList{"cafe"});
}

TEST_F(PaletteTest, AsksOnceTypingPauses)
{
    for (const char *text : {"a", "an", "ann"}) {
        palette.setQuery(text);
        QTest::qWait(30);
    }
    ASSERT_TRUE(QTest::qWaitFor([&] { return !asked.isEmpty(); }));
    EXPECT_EQ(asked, QStringList{"ann"});
}
