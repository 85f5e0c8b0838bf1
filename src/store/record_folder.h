#pragma once

#include "core/file_in_use.h"
#include "core/files.h"
#include "core/log.h"
#include "core/record.h"

#include <QDir>
#include <algorithm>

namespace tindrel
{

// A library on disk: one JSON file for each record, named by its id, with companions (pictures, videos) that
// are named by the same id and end as said here. Files made elsewhere open here and the other way round.
//
//   const RecordFolder<GeneratedImage> images(imageLibraryFolder(), "zdiff", {".heic"});
//   const auto [records, damaged] = images.load();      // newest first
//
// Records need an `id` and a `createdDate`. Safe on any thread for different records.
template <typename Record>
class RecordFolder
{
public:
    struct Contents {
        QList<Record> records;
        QStringList damaged; // files that could not be read: reported, left as they are
    };

    RecordFolder(QString folder, QString extension, QStringList companions = {})
        : m_folder(std::move(folder))
        , m_extension(std::move(extension))
        , m_companions(std::move(companions))
    {
    }

    Contents load() const
    {
        Contents contents;
        const QDir folder(m_folder);
        for (const QString &name : folder.entryList(QDir::Files)) {
            if (!name.endsWith('.' + m_extension))
                continue;
            try {
                contents.records.append(
                    fromJson<Record>(readFile(folder.filePath(name)), DateForm::secondsSince2001));
            } catch (const Error &error) {
                if (!folder.exists(name))
                    continue; // it went since the folder was listed
                qCWarning(lcRecords).noquote() << "Skipped" << name + ":" << error.message();
                contents.damaged.append(name);
            }
        }
        std::ranges::stable_sort(contents.records, std::greater(),
                                 [](const Record &record) { return QDateTime(record.createdDate); });
        return contents;
    }

    void save(const Record &record) const
    {
        writeFile(pathOf(record), toJson(record, DateForm::secondsSince2001), ownerOnly);
    }

    // With what `writeCompanions` writes: a new record comes with all of it, or nothing comes.
    template <typename Write>
    void save(const Record &record, Write writeCompanions) const
    {
        const FileInUse use(fileOf(record, {}));
        const bool isNew = !QFile::exists(pathOf(record));
        try {
            writeCompanions();
            save(record);
        } catch (...) {
            if (isNew)
                remove(record);
            throw;
        }
    }

    // Into the trash, where the desktop has one. The record goes last: an entry that lost only some of its
    // files can be removed again.
    void remove(const Record &record) const
    {
        for (const QString &ending : m_companions)
            removeFile(fileOf(record, ending));
        removeFile(pathOf(record));
    }

    QString pathOf(const Record &record) const { return fileOf(record, '.' + m_extension); }

private:
    QString fileOf(const Record &record, const QString &ending) const
    {
        const std::optional<QUuid> id = record.id;
        if (!id)
            throw Error("A record without an id has no place in a library.");
        return QDir(m_folder).filePath(idText(*id) + ending);
    }

    static void removeFile(const QString &path)
    {
        QFile file(path);
        if (file.exists() && !file.moveToTrash() && !file.remove())
            throw Error(QString("%1. Could not remove %2.").arg(file.errorString(), shortPath(path)));
    }

    QString m_folder;
    QString m_extension;
    QStringList m_companions;
};

} // namespace tindrel
