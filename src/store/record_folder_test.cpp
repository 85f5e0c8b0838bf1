/*
 * Tests a library of small notes in a real temporary folder: what loading does with damaged,
 * foreign and vanishing files, in which order the records come, and that removing takes companions
 * along. Notes get random ids, so those of the same day are still separate files.
 */
#include "store/record_folder.h"

#include <QTemporaryDir>
#include <gtest/gtest.h>
#include <thread>

namespace tindrel
{
namespace
{

struct Note {
    QUuid id = QUuid::createUuid();
    QDateTime createdDate;
    QString text;
    bool operator==(const Note &) const = default;
};
BOOST_DESCRIBE_STRUCT(Note, (), (id, createdDate, text))

Note noteOf(int day)
{
    return {.createdDate = QDateTime(QDate(2024, 3, day), QTime(12, 0), Qt::UTC),
            .text = QString::number(day)};
}

} // namespace

TEST(RecordFolder, SurvivesDamagedFilesAndKeepsThem)
{
    QTemporaryDir folder;
    const RecordFolder<Note> notes(folder.filePath("library"), "note");
    EXPECT_TRUE(notes.load().records.isEmpty()) << "a missing folder is an empty library";

    const Note first = noteOf(1), third = noteOf(3), second = noteOf(2);
    // Saved as 1, 3, 2, so the expected 3, 2, 1 is neither the order of saving nor its reverse.
    for (const Note &note : {first, third, second})
        notes.save(note);
    writeFile(folder.filePath("library/broken.note"), "{\"id\":");
    // The ending is compared with its case, so this is neither a record nor damaged.
    writeFile(folder.filePath("library/other.NOTE"), "{}");

    const auto contents = notes.load();
    EXPECT_EQ(contents.records, (QList{third, second, first}));
    EXPECT_EQ(contents.damaged, QStringList{"broken.note"});
    EXPECT_EQ(readFile(folder.filePath("library/broken.note")), "{\"id\":");
}

TEST(RecordFolder, WhatGoesWhileItIsBeingReadIsNotDamaged)
{
    QTemporaryDir folder;
    const RecordFolder<Note> notes(folder.path(), "note");
    for (int i = 0; i < 300; ++i)
        notes.save(noteOf(1));
    // Reversed against the name order in which load() lists, so files can go between being listed
    // and being opened.
    const QStringList files = QDir(folder.path()).entryList(QDir::Files, QDir::Reversed);
    std::thread removal([&] {
        for (const QString &file : files)
            QFile::remove(folder.filePath(file));
    });
    QStringList damaged;
    while (!QDir(folder.path()).isEmpty())
        damaged += notes.load().damaged;
    removal.join();
    EXPECT_EQ(damaged, QStringList());
}

TEST(RecordFolder, RemovesCompanionsAndMissesNone)
{
    QTemporaryDir folder;
    const RecordFolder<Note> notes(folder.path(), "note", {".heic", "-thumbnail.jpeg"});
    const Note note = noteOf(1), other = noteOf(2);
    const QString thumbnail = folder.filePath(idText(note.id) + "-thumbnail.jpeg");
    notes.save(note);
    notes.save(other);
    writeFile(thumbnail, "x");
    notes.remove(note);
    // The second time nothing is left, and ".heic" was never there: missing files are no error.
    notes.remove(note);
    EXPECT_FALSE(QFile::exists(thumbnail));
    EXPECT_EQ(notes.load().records, QList{other});
}

} // namespace tindrel
