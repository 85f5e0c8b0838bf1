#pragma once

#include "core/background.h"
#include "core/task.h"
#include "services/record_list.h"
#include "store/record_folder.h"

namespace tindrel
{

class JobBoard;

// What views need of a Library. All of them are read again once the user has removed the documents.
class LibraryModel : public tindrel::RecordModel // its full name is for the tools of QML
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The engine brings it")
    Q_PROPERTY(bool loaded READ loaded NOTIFY loadedChanged)

public:
    explicit LibraryModel(QObject *parent = nullptr);
    ~LibraryModel() override;
    static void documentsRemoved();
    void reportDamage(JobBoard &jobs); // from now on, to the user

    virtual QCoro::Task<> load() = 0;
    bool loaded() const { return m_loaded; }
    Q_INVOKABLE virtual int rowOf(const QUuid &id) const = 0; // -1 when it isn't there
    // The records and all their files. Those that are gone leave the list together; throws why others are not.
    virtual QCoro::Task<> remove(QList<QUuid> ids) = 0;

signals:
    void loadedChanged();
    void damagedFound(const QStringList &files); // once; they stay where they are

protected:
    bool m_loaded = false;
    int m_changes = 0; // of the folder: whoever was reading it meanwhile reads it again
};

// Records that the user keeps on this machine, newest first, as a list that views show:
//
//   struct Note {
//       QUuid id;
//       QDateTime createdDate;
//       QString title;
//       bool operator==(const Note &) const = default;
//   };
//   BOOST_DESCRIBE_STRUCT(Note, (), (id, createdDate, title))
//
//   Library<Note> notes({paths::documents() + "/notes", "note"}, {});
//   notes.reportDamage(jobs);
//   launch(notes.load(), "reading of the notes");
//   Q_PROPERTY(tindrel::LibraryModel *list READ list CONSTANT) // for views: &notes
//
// What views compute is said as for a RecordList. Pictures and films beside a record are read by the views.
template <typename Record>
class Library : public RecordList<Record, LibraryModel>
{
public:
    using Computed = typename RecordList<Record, LibraryModel>::Computed;

    Library(RecordFolder<Record> folder, QList<Computed> computed, QObject *parent = nullptr)
        : RecordList<Record, LibraryModel>(std::move(computed), parent)
        , m_folder(std::move(folder))
    {
    }

    const Record *find(const QUuid &id) const
    {
        const int row = rowOf(id);
        return row < 0 ? nullptr : &this->items().at(row);
    }
    const Record &get(const QUuid &id) const // throws an Error when it isn't there any more
    {
        if (const Record *record = find(id))
            return *record;
        throw Error("It is no longer on this machine.");
    }

    // Reads the folder again. A missing one is an empty library.
    QCoro::Task<> load() override;
    // Writes the record, never its pictures, and shows it in its place: by date when it is new.
    void save(const Record &record);
    // The same for who has written it already, on a thread of his own: a slow disk would hold the window.
    void showSaved(const Record &record);
    QCoro::Task<> remove(QList<QUuid> ids) override;

    int rowOf(const QUuid &id) const override
    {
        const auto &items = this->items();
        const auto found = std::ranges::find_if(items, [&](const Record &item) { return item.id == id; });
        return found == items.end() ? -1 : int(found - items.begin());
    }

private:
    struct Removed {
        QSet<QUuid> ids;
        QString problem; // that kept others
    };

    static Removed removeFiles(const RecordFolder<Record> &folder, const QList<Record> &records);

    RecordFolder<Record> m_folder;
    QStringList m_damaged;
};

template <typename Record>
QCoro::Task<> Library<Record>::load()
{
    QStringList damaged;
    int changes;
    do {
        changes = this->m_changes;
        auto reading = inBackground([folder = m_folder] { return folder.load(); });
        auto contents = co_await alive(this, std::move(reading));
        damaged = contents.damaged;
        if (changes == this->m_changes)
            this->show(contents.records);
    } while (changes != this->m_changes);
    this->m_loaded = true;
    emit this->loadedChanged();
    if (std::exchange(m_damaged, damaged) != damaged && !damaged.isEmpty())
        emit this->damagedFound(damaged);
}

template <typename Record>
void Library<Record>::save(const Record &record)
{
    m_folder.save(record);
    showSaved(record);
}

template <typename Record>
void Library<Record>::showSaved(const Record &record)
{
    const std::optional<QUuid> id = record.id;
    const int row = id ? rowOf(*id) : -1;
    const auto isNewer = [date = QDateTime(record.createdDate)](const Record &other) {
        return QDateTime(other.createdDate) > date;
    };
    ++this->m_changes;
    if (row >= 0)
        this->replace(row, record);
    else
        this->insert(int(std::ranges::count_if(this->items(), isNewer)), {record});
}

template <typename Record>
QCoro::Task<> Library<Record>::remove(QList<QUuid> ids)
{
    const QSet<QUuid> wanted(ids.begin(), ids.end());
    QList<Record> records;
    std::ranges::copy_if(this->items(), std::back_inserter(records),
                         [&](const Record &record) { return wanted.contains(Library::idOf(record)); });
    auto removing = inBackground([folder = m_folder, records] { return removeFiles(folder, records); });
    const Removed removed = co_await alive(this, std::move(removing));
    ++this->m_changes;
    this->removeIf([&](const Record &record) { return removed.ids.contains(Library::idOf(record)); });
    if (!removed.problem.isEmpty())
        throw Error(removed.problem);
}

template <typename Record>
auto Library<Record>::removeFiles(const RecordFolder<Record> &folder, const QList<Record> &records) -> Removed
{
    Removed removed;
    for (const Record &record : records) {
        try {
            folder.remove(record);
            removed.ids.insert(Library::idOf(record));
        } catch (const Error &error) {
            removed.problem = error.message();
        }
    }
    return removed;
}

} // namespace tindrel
