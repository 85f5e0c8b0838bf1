#pragma once

#include "services/qml_record.h"

#include <QAbstractListModel>
#include <QSet>
#include <QtQml/qqmlregistration.h>
#include <functional>

namespace tindrel
{

// What views need of a RecordList.
class RecordModel : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Services and features bring it")
    Q_PROPERTY(int count READ count NOTIFY countChanged)

public:
    explicit RecordModel(QObject *parent = nullptr);

    int count() const { return rowCount(); }
    QVariant value(int row, const QByteArray &role) const;

    // Where a view that scrolls left the list, for the next view of it; none when it was at the top.
    struct Place {
        QPersistentModelIndex first; // row in view
        int column = 0;              // in which it stood
        double y = 0;                // below the upper edge
    };
    Place place;
    QPersistentModelIndex focused; // the row that had the keys last

signals:
    void countChanged();
};

// Records as rows. Every described field is a role by its name and reads as services/qml_record.h says; what
// else a view wants is computed, and may stand in the place of a field:
//
//   const auto sent = [](const Message &message) { return dateText(message.createdDate); };
//   RecordList<Message> messages{{{"sent", sent}}};
//   messages.show(answer.messages);
//
//   Repeater { model: Inbox.messages; delegate: Label { required property string title; text: title } }
//
// QML keeps the word `id` for itself: a delegate with `required property var model` reads `model.id`.
//
// `Base` is the model that views know, where a list can do more than show its records.
template <typename T, std::derived_from<RecordModel> Base = RecordModel>
class RecordList : public Base
{
public:
    struct Computed {
        QByteArray name;
        std::function<QVariant(const T &)> value;
    };

    explicit RecordList(QList<Computed> computed = {}, QObject *parent = nullptr);

    const QList<T> &items() const { return m_items; }

    // The newest state of the list: a record with the id of an earlier one takes over its row. Those without
    // an id count by their place.
    void show(const QList<T> &items);
    void reset(QList<T> items); // another list

    void insert(int row, QList<T> items);
    void replace(int row, T item);
    void removeAt(int row, int count = 1);
    template <std::predicate<const T &> Condition>
    void removeIf(Condition isUnwanted); // neighbours at once
    void recompute();                    // what the computed values depend on has changed

    int rowCount(const QModelIndex &parent = {}) const override
    {
        return parent.isValid() ? 0 : int(m_items.size());
    }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

protected:
    static auto idOf(const T &item);

private:
    template <typename U>
    struct FieldsOf {
        using type = boost::mp11::mp_list<>;
    };
    template <detail::Record U>
    struct FieldsOf<U> {
        using type = detail::Members<U>;
    };
    using Fields = typename FieldsOf<T>::type;
    static constexpr int fieldCount = int(boost::mp11::mp_size<Fields>::value);

    int rowFrom(int from, const T &item) const;

    QList<Computed> m_computed;
    QList<T> m_items;
};

template <typename T, std::derived_from<RecordModel> Base>
RecordList<T, Base>::RecordList(QList<Computed> computed, QObject *parent)
    : Base(parent)
    , m_computed(std::move(computed))
{
}

template <typename T, std::derived_from<RecordModel> Base>
QVariant RecordList<T, Base>::data(const QModelIndex &index, int role) const
{
    const int column = role - Qt::UserRole;
    if (!index.isValid() || column < 0 || column >= fieldCount + m_computed.size())
        return {};
    const T &item = m_items.at(index.row());
    if (column >= fieldCount)
        return m_computed.at(column - fieldCount).value(item);
    if constexpr (fieldCount > 0) {
        return boost::mp11::mp_with_index<fieldCount>(size_t(column), [&](auto place) {
            using Field = boost::mp11::mp_at<Fields, decltype(place)>;
            return detail::valueForQml(item.*Field::pointer, detail::holdsAddress(Field::name));
        });
    }
    return {};
}

template <typename T, std::derived_from<RecordModel> Base>
QHash<int, QByteArray> RecordList<T, Base>::roleNames() const
{
    QHash<int, QByteArray> names;
    int role = Qt::UserRole;
    boost::mp11::mp_for_each<Fields>([&](auto field) { names.insert(role++, field.name); });
    for (const Computed &computed : m_computed) {
        names.removeIf([&](const auto &known) { return known.value() == computed.name; });
        names.insert(role++, computed.name);
    }
    return names;
}

template <typename T, std::derived_from<RecordModel> Base>
void RecordList<T, Base>::reset(QList<T> items)
{
    this->beginResetModel();
    m_items = std::move(items);
    this->endResetModel();
}

template <typename T, std::derived_from<RecordModel> Base>
void RecordList<T, Base>::insert(int row, QList<T> items)
{
    if (items.isEmpty())
        return;
    this->beginInsertRows({}, row, row + int(items.size()) - 1);
    if (m_items.isEmpty()) { // pages are long
        m_items = std::move(items);
    } else {
        for (T &item : items)
            m_items.insert(row++, std::move(item));
    }
    this->endInsertRows();
}

template <typename T, std::derived_from<RecordModel> Base>
void RecordList<T, Base>::replace(int row, T item)
{
    m_items[row] = std::move(item);
    emit this->dataChanged(this->index(row), this->index(row));
}

template <typename T, std::derived_from<RecordModel> Base>
void RecordList<T, Base>::removeAt(int row, int count)
{
    this->beginRemoveRows({}, row, row + count - 1);
    m_items.remove(row, count);
    this->endRemoveRows();
}

template <typename T, std::derived_from<RecordModel> Base>
template <std::predicate<const T &> Condition>
void RecordList<T, Base>::removeIf(Condition isUnwanted)
{
    for (int end = int(m_items.size()), row = end; end > 0; end = row) {
        while (row > 0 && isUnwanted(m_items[row - 1]))
            --row;
        if (row < end)
            removeAt(row, end - row);
        else
            --row;
    }
}

template <typename T, std::derived_from<RecordModel> Base>
void RecordList<T, Base>::recompute()
{
    if (!m_items.isEmpty())
        emit this->dataChanged(this->index(0), this->index(int(m_items.size()) - 1));
}

template <typename T, std::derived_from<RecordModel> Base>
auto RecordList<T, Base>::idOf(const T &item)
{
    const auto plain = []<typename Id>(const Id &id) {
        if constexpr (requires { id.has_value(); })
            return id.value_or(typename Id::value_type());
        else
            return id;
    };
    if constexpr (requires { item.id(); })
        return plain(item.id());
    else if constexpr (requires { item.id; })
        return plain(item.id);
    else if constexpr (detail::Record<T>)
        return 0;
    else
        return item;
}

template <typename T, std::derived_from<RecordModel> Base>
int RecordList<T, Base>::rowFrom(int from, const T &item) const
{
    const auto sameId = [id = idOf(item)](const T &other) { return idOf(other) == id; };
    const auto found = std::find_if(m_items.begin() + from, m_items.end(), sameId);
    return found == m_items.end() ? -1 : int(found - m_items.begin());
}

template <typename T, std::derived_from<RecordModel> Base>
void RecordList<T, Base>::show(const QList<T> &items)
{
    if (m_items.isEmpty() || items.isEmpty()) {
        if (m_items.size() != items.size())
            reset(items);
        return;
    }
    QSet<decltype(idOf(items.first()))> wanted;
    for (const T &item : items)
        wanted.insert(idOf(item));
    removeIf([&](const T &item) { return !wanted.contains(idOf(item)); });
    for (int row = 0; row < items.size(); ++row) {
        const int from = rowFrom(row, items[row]);
        if (from < 0) {
            insert(row, {items[row]});
            continue;
        }
        if (from > row) {
            this->beginMoveRows({}, from, from, {}, row);
            m_items.move(from, row);
            this->endMoveRows();
        }
        if (!(m_items[row] == items[row]))
            replace(row, items[row]);
    }
    while (m_items.size() > items.size())
        removeAt(int(m_items.size()) - 1);
}

} // namespace tindrel

// For a list that QML knows by a type of its own: class Inbox : public TINDREL_LIST_OF(Message). The tools of
// QML read declarations, and understand no templates.
#ifdef Q_MOC_RUN
#define TINDREL_LIST_OF(Type) tindrel::RecordModel
#else
#define TINDREL_LIST_OF(Type) tindrel::RecordList<Type>
#endif
