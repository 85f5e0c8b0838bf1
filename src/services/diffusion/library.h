/*
 * Shows a folder of records to QML as a list, and keeps list and folder in step. Loading reads in
 * the background and then replaces the whole list, while save and remove change the folder first
 * and then a single row. Those two also raise a flag that makes a load in progress read again, so
 * that an outdated reading can't undo them on screen. List and flag have no lock, so calls belong
 * on the object's own thread.
 */
#pragma once

#include "core/background.h"
#include "core/task.h"
#include "store/record_folder.h"

#include <QAbstractListModel>
#include <QtQml/qqmlregistration.h>
#include <functional>

namespace tindrel
{

// What views need of a Library.
class LibraryModel : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The engine brings it")
    Q_PROPERTY(int count READ count NOTIFY countChanged)
    Q_PROPERTY(bool loaded READ loaded NOTIFY loadedChanged)

public:
    using QAbstractListModel::QAbstractListModel;

    int count() const { return rowCount(); }
    bool loaded() const { return m_loaded; }
    Q_INVOKABLE virtual int rowOf(const QUuid &id) const = 0; // -1 when it isn't there

signals:
    void countChanged();
    void loadedChanged();
    void damagedFound(const QStringList &files); // once; they stay where they are

protected:
    // Set by the first finished load and never cleared, so it stays true during a reload.
    bool m_loaded = false;
};

// The user's pictures or videos, newest first. Holds records only: views read the files.
template <typename Record>
class Library : public LibraryModel
{
public:
    // The position in the list decides the role: the third column answers to Qt::UserRole + 2.
    struct Column {
        QByteArray name; // in QML
        std::function<QVariant(const Record &)> value;
    };

    Library(RecordFolder<Record> folder, QList<Column> columns, QObject *parent = nullptr)
        : LibraryModel(parent)
        , m_folder(std::move(folder))
        , m_columns(std::move(columns))
    {
    }

    const QList<Record> &items() const { return m_items; }
    // The pointer leads into the list itself, so use it at once: a load, save or remove can leave
    // it dangling.
    const Record *find(const QUuid &id) const
    {
        const int row = rowOf(id);
        return row < 0 ? nullptr : &m_items.at(row);
    }

    // Reads the folder again. A missing one is an empty library.
    QCoro::Task<> load();
    // Writes the record, never its pictures, and shows it: in its place, or in front when it is new.
    void save(const Record &record);
    // The record and all its files.
    void remove(const QUuid &id);

    int rowOf(const QUuid &id) const override
    {
        const auto found = std::ranges::find_if(m_items, [&](const Record &item) { return item.id == id; });
        return found == m_items.end() ? -1 : int(found - m_items.begin());
    }
    int rowCount(const QModelIndex &parent = {}) const override
    {
        // Rows have no children, so a valid parent has none to count.
        return parent.isValid() ? 0 : int(m_items.size());
    }
    QVariant data(const QModelIndex &index, int role) const override
    {
        // Qt's built-in roles lie below UserRole and give a negative column, which yields an empty
        // value.
        const qsizetype column = role - Qt::UserRole;
        if (!index.isValid() || column < 0 || column >= m_columns.size())
            return {};
        return m_columns[column].value(m_items.at(index.row()));
    }
    QHash<int, QByteArray> roleNames() const override
    {
        QHash<int, QByteArray> names;
        for (qsizetype i = 0; i < m_columns.size(); ++i)
            names.insert(int(Qt::UserRole + i), m_columns[i].name);
        return names;
    }

private:
    void show(QList<Record> items);

    RecordFolder<Record> m_folder;
    QList<Column> m_columns;
    QList<Record> m_items;
    QStringList m_damaged;
    bool m_changedMeanwhile = false; // while a load was reading the folder
};

template <typename Record>
QCoro::Task<> Library<Record>::load()
{
    QStringList damaged;
    // Reads until nothing was saved or removed during a reading. An overtaken reading is never
    // shown, as it may lack a new record or still hold a removed one.
    do {
        // Cleared before the reading starts; clearing it later could lose a change made in
        // between.
        m_changedMeanwhile = false;
        // The task gets its own copy of the folder, so the background thread touches no member of
        // this object.
        auto reading = inBackground([folder = m_folder] { return folder.load(); });
        auto contents = co_await alive(this, std::move(reading));
        damaged = contents.damaged;
        if (!m_changedMeanwhile)
            show(std::move(contents.records));
    } while (m_changedMeanwhile);
    // Remembers the new list and compares it with the last one, so a reload that finds the same
    // damage stays silent.
    if (std::exchange(m_damaged, damaged) != damaged && !damaged.isEmpty())
        emit damagedFound(damaged);
}

template <typename Record>
void Library<Record>::show(QList<Record> items)
{
    beginResetModel();
    m_items = std::move(items);
    endResetModel();
    m_loaded = true;
    // Sent after the list and the flag are in place, so whoever listens reads the new state.
    emit countChanged();
    emit loadedChanged();
}

template <typename Record>
void Library<Record>::save(const Record &record)
{
    const std::optional<QUuid> id = record.id;
    const int row = id ? rowOf(*id) : -1;
    // Raised before the write, so a load under way reads again even if the write fails.
    m_changedMeanwhile = true;
    if (row >= 0) {
        // If this throws, the list still shows the old record.
        m_folder.save(record);
        m_items[row] = record;
        emit dataChanged(index(row), index(row));
        return;
    }
    try {
        m_folder.save(record);
    } catch (...) {
        // Only for new records: an existing one returned above, so a failed update doesn't cost
        // its files.
        m_folder.remove(record); // pictures that nobody would find
        throw;
    }
    // Announced only once the file is written; a failed save leaves the views untouched.
    beginInsertRows({}, 0, 0);
    m_items.prepend(record);
    endInsertRows();
    emit countChanged();
}

template <typename Record>
void Library<Record>::remove(const QUuid &id)
{
    const int row = rowOf(id);
    if (row < 0)
        return;
    // Files go first: if that throws, the row stays. The record is needed here, so it can't leave
    // the list earlier.
    m_folder.remove(m_items.at(row));
    m_changedMeanwhile = true;
    beginRemoveRows({}, row, row);
    m_items.removeAt(row);
    endRemoveRows();
    emit countChanged();
}

} // namespace tindrel
