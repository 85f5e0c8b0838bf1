#include "features/studio/results/results.h"

#include "services/router.h"

#include <algorithm>

namespace tindrel
{

Results::Results(LibraryModel &library, const Router &router, QObject *parent)
    : QAbstractListModel(parent)
    , m_library(library)
    , m_router(router)
{
    const QHash<int, QByteArray> roles = library.roleNames();
    for (auto role = roles.begin(); role != roles.end(); ++role)
        m_columns.insert(role.value(), role.key());
    connect(&library, &QAbstractItemModel::rowsInserted, this, [this] {
        m_awaited.reset();
        update();
    });
    connect(&library, &QAbstractItemModel::rowsRemoved, this, &Results::update);
    connect(&library, &QAbstractItemModel::modelReset, this, &Results::update);
    connect(&library, &QAbstractItemModel::dataChanged, this, [this] {
        if (!m_ids.isEmpty())
            emit dataChanged(index(0), index(rowCount() - 1));
    });
    connect(&router, &Router::routeChanged, this, &Results::update);
    update();
}

void Results::await(bool is360)
{
    m_awaited = is360;
    update();
}

void Results::stopAwaiting()
{
    m_awaited.reset();
    update();
}

bool Results::showsSpheres() const
{
    const auto *page = m_router.routeAs<routes::Generate>();
    return page && page->isSphere();
}

QVariant Results::valueOf(int libraryRow, const QByteArray &column) const
{
    return m_library.index(libraryRow).data(m_columns.value(column));
}

void Results::update()
{
    const bool spheres = showsSpheres();
    QList<QUuid> ids;
    if (m_awaited == spheres)
        ids.append(QUuid());
    for (int row = 0; row < m_library.count(); ++row) {
        if (valueOf(row, "is360").toBool() == spheres)
            ids.append(valueOf(row, "recordID").toUuid());
    }
    show(ids);
}

// What arrives takes its place, and the others stay where they are.
void Results::show(const QList<QUuid> &ids)
{
    const int row = int(std::ranges::mismatch(m_ids, ids).in1 - m_ids.begin());
    const auto restIsSame = [&](int oldRow, int newRow) { return m_ids.mid(oldRow) == ids.mid(newRow); };
    if (m_ids == ids) {
        return;
    } else if (m_ids.size() == ids.size() && restIsSame(row + 1, row + 1)) {
        m_ids = ids;
        emit dataChanged(index(row), index(row));
    } else if (restIsSame(row, row + 1)) {
        beginInsertRows({}, row, row);
        m_ids = ids;
        endInsertRows();
    } else if (restIsSame(row + 1, row)) {
        beginRemoveRows({}, row, row);
        m_ids = ids;
        endRemoveRows();
    } else {
        beginResetModel();
        m_ids = ids;
        endResetModel();
    }
    emit countChanged();
}

QVariant Results::data(const QModelIndex &index, int role) const
{
    const QUuid id = m_ids.value(index.row());
    if (role == PendingRole)
        return id.isNull();
    return id.isNull() ? QVariant() : valueOf(m_library.rowOf(id), "record");
}

QHash<int, QByteArray> Results::roleNames() const
{
    return {{RecordRole, "record"}, {PendingRole, "pending"}};
}

} // namespace tindrel
