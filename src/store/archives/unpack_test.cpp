/*
 * Packs small archives into a temporary folder, damages or falsifies some of them, and runs
 * unpackArchive on the result. The cases that fail compare the error's text and then check that
 * the archive is alone in its folder again, with neither the target nor its ".part" sibling beside
 * it.
 */
#include "core/error.h"
#include "core/files.h"
#include "store/archives/unpack.h"

#include <QDir>
#include <QTemporaryDir>
#include <archive.h>
#include <archive_entry.h>
#include <gtest/gtest.h>

namespace tindrel
{
namespace
{

// For a link the content is the path that it points to.
struct Entry {
    const char *path;
    QByteArray content;
    unsigned type = AE_IFREG;
};

struct UnpackArchive : testing::Test {
    QTemporaryDir place;
    QString file = place.filePath("model.zip");
    QString folder = place.filePath("model");

    void pack(const std::vector<Entry> &entries) const
    {
        archive *writer = archive_write_new();
        archive_write_set_format_zip(writer);
        // Without compression the content and the sizes stand in the file as they are, where
        // replace() can find them.
        archive_write_zip_set_compression_store(writer);
        archive_write_open_filename(writer, file.toUtf8());
        for (const Entry &entry : entries) {
            archive_entry *header = archive_entry_new();
            archive_entry_set_pathname(header, entry.path);
            archive_entry_set_filetype(header, entry.type);
            archive_entry_set_perm(header, 0644);
            if (entry.type == AE_IFLNK)
                archive_entry_set_symlink(header, entry.content);
            else
                archive_entry_set_size(header, entry.content.size());
            archive_write_header(writer, header);
            if (entry.type == AE_IFREG)
                archive_write_data(writer, entry.content.data(), size_t(entry.content.size()));
            archive_entry_free(header);
        }
        archive_write_free(writer);
    }

    // Changes the packed file as damage on the way would.
    void replace(const QByteArray &before, const QByteArray &after) const
    {
        writeFile(file, readFile(file).replace(before, after));
    }

    // The error's message, empty after a success. Cancelled arrives here as well, since it is an
    // Error.
    QString failure(const UnpackControl &control = {}) const
    {
        try {
            unpackArchive(file, folder, control);
        } catch (const Error &error) {
            return error.message();
        }
        return {};
    }

    void expectNothingLeft() const
    {
        EXPECT_EQ(QDir(place.path()).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
                  QStringList("model.zip"));
    }
};

TEST_F(UnpackArchive, PutsEveryFileInItsPlace)
{
    pack({{"Unet.mlmodelc/weights/weight.bin", QByteArray(700'000, 'w')}, {"vocab.json", "{}"}});
    qint64 last = 0;
    unpackArchive(file, folder, {.progress = [&](qint64 done, qint64 total) {
                      EXPECT_EQ(total, 700'002);
                      // Must grow with each call, as empty pieces are never reported.
                      EXPECT_GT(done, last);
                      last = done;
                  }});
    EXPECT_EQ(last, 700'002);
    EXPECT_EQ(readFile(folder + "/Unet.mlmodelc/weights/weight.bin"), QByteArray(700'000, 'w'));
    EXPECT_EQ(readFile(folder + "/vocab.json"), "{}");
}

TEST_F(UnpackArchive, RefusesWhatLeavesTheFolder)
{
    // In the first archive a good file is already written when the bad path turns up, so there is
    // something to remove. The second is refused at the link, before the entry that would go
    // through it.
    const std::vector<std::vector<Entry>> unsafe = {
        {{"good", "1"}, {"../escaped", "2"}},
        {{"link", "..", AE_IFLNK}, {"link/escaped", "2"}},
    };
    for (const std::vector<Entry> &entries : unsafe) {
        pack(entries);
        EXPECT_TRUE(failure().startsWith("The archive is unsafe")) << failure().toStdString();
        expectNothingLeft();
    }
}

TEST_F(UnpackArchive, DamageLeavesNothingBehind)
{
    pack({{"first", "fine"}, {"second", "some content"}});
    // The length stays the same, so only the checksum can tell.
    replace("some content", "SOME content");
    EXPECT_TRUE(failure().startsWith("The archive is damaged")) << failure().toStdString();
    expectNothingLeft();

    // What is left lacks the directory at the end of the ZIP, which the seekable reader needs.
    writeFile(file, readFile(file).left(60));
    EXPECT_TRUE(failure().startsWith("The archive is damaged")) << failure().toStdString();
    expectNothingLeft();
}

TEST_F(UnpackArchive, RefusesMoreThanTheArchiveSays)
{
    pack({{"first", QByteArray(0x0304, 'x')}});
    // 0x0304 is 772, with the lowest byte first as ZIP headers keep it. Packed and unpacked size
    // are equal here and stand side by side; only the second becomes 5. The length 4 is given
    // because the bytes contain zeros.
    const QByteArray size("\4\3\0\0", 4);
    replace(size + size, size + QByteArray("\5\0\0\0", 4)); // packed, then unpacked
    EXPECT_EQ(failure(), "The archive is unsafe: it is larger than it says.");
    expectNothingLeft();
}

TEST_F(UnpackArchive, StopsWhenAsked)
{
    pack({{"first", QByteArray(2'000'000, 'x')}});
    std::stop_source stop;
    // The stop is noticed when the next piece arrives, so the content has to be longer than one
    // piece.
    EXPECT_EQ(failure({.progress = [&](qint64, qint64) { stop.request_stop(); }, .stop = stop.get_token()}),
              "Cancelled");
    expectNothingLeft();
}

TEST_F(UnpackArchive, FilesThatTheCallerRefusesAreRemoved)
{
    pack({{"readme.txt", "no model"}});
    // Gets the ".part" folder, in which the files are already complete.
    const auto refuse = [](const QString &unpacked) {
        EXPECT_TRUE(QFile::exists(unpacked + "/readme.txt"));
        throw Error("This is no model.");
    };
    EXPECT_THROW(unpackArchive(file, folder, {}, refuse), Error);
    expectNothingLeft();
}

} // namespace
} // namespace tindrel
