/*
 * Tries Library on real files, each test in a temporary folder of its own. load() reads on another
 * thread and shows its result only when the event loop runs, which the test of overlapping
 * readings uses to fix the order of events.
 */
#include "services/library.h"

#include "services/job_board.h"
#include "support/outcome.h"

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QThread>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// Each new Note has its own id and the present time, so save({}) adds a record.
struct Note {
    QUuid id = QUuid::createUuid();
    QDateTime createdDate = QDateTime::currentDateTimeUtc();
    bool operator==(const Note &) const = default;
};
BOOST_DESCRIBE_STRUCT(Note, (), (id, createdDate))

} // namespace

TEST(Library, TellsTheUserOfADamagedRecordOnce)
{
    const QTemporaryDir folder;
    JobBoard jobs;
    Library<Note> notes({folder.path(), "note"}, {});
    notes.reportDamage(jobs);
    notes.save({});
    tests::outcome(notes.load());
    EXPECT_EQ(jobs.count(), 0);

    writeFile(folder.filePath("broken.note"), "{\"id\":");
    tests::outcome(notes.load());
    EXPECT_EQ(notes.count(), 1);
    ASSERT_EQ(jobs.count(), 1);
    const JobEntry entry = jobs.items().first();
    EXPECT_EQ(entry.status.text, "Damaged files that can't be shown: 1. The first is broken.note.");
    jobs.dismiss(entry.id);
    // The damaged files are the same as at the last reading, so damagedFound stays silent.
    tests::outcome(notes.load());
    EXPECT_EQ(jobs.count(), 0);
}

TEST(Library, ReadingsThatOverlapShowNothingOlderThanAChange)
{
    const QTemporaryDir folder;
    Library<Note> notes({folder.path(), "note"}, {});
    QSignalSpy removals(&notes, &QAbstractItemModel::rowsRemoved);
    auto first = notes.load();
    QThread::msleep(200); // by now it has read the empty folder, and waits to show it
    // Raises the count of changes, so the first reading drops its empty result and reads again.
    // Showing it would remove the new row, and `removals` would tell.
    notes.save({});
    auto second = notes.load();
    tests::outcome(std::move(first));
    tests::outcome(std::move(second));
    EXPECT_EQ(notes.count(), 1);
    EXPECT_EQ(removals.size(), 0);
}

TEST(Library, ARecordThatWasReadBeforeItsMakerShowsItIsThereOnce)
{
    const QTemporaryDir folder;
    const RecordFolder<Note> files(folder.path(), "note");
    Library<Note> notes(files, {});
    const Note note;
    // Written past the library, so load() finds it first and showSaved() must replace that row.
    files.save(note);
    tests::outcome(notes.load());
    notes.showSaved(note);
    EXPECT_EQ(notes.items(), QList{note});
}

TEST(Library, ManyRecordsLeaveTogether)
{
    const QTemporaryDir folder;
    Library<Note> notes({folder.path(), "note"}, {});
    QList<QUuid> ids;
    for (int i = 0; i < 20; ++i) {
        const Note note;
        notes.save(note);
        // Mirrors the order of the list: a new record goes in front even when dates are equal, as
        // only strictly newer ones are counted.
        ids.prepend(note.id);
    }
    const Note other = notes.items().last();
    QSignalSpy removals(&notes, &QAbstractItemModel::rowsRemoved);
    // The 19 newest are neighbouring rows and leave in one removal; the unknown id matches no
    // record and is passed over.
    tests::outcome(notes.remove(ids.first(19) + QList{QUuid::createUuid()}));
    EXPECT_EQ(removals.size(), 1);
    EXPECT_EQ(notes.items(), QList{other});
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{idText(other.id) + ".note"});
}

} // namespace tindrel
