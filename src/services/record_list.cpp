#include "services/record_list.h"

namespace tindrel
{

RecordModel::RecordModel(QObject *parent) : QAbstractListModel(parent)
{
    connect(this, &QAbstractItemModel::rowsInserted, this, &RecordModel::countChanged);
    connect(this, &QAbstractItemModel::rowsRemoved, this, &RecordModel::countChanged);
    connect(this, &QAbstractItemModel::modelReset, this, &RecordModel::countChanged);
}

QVariant RecordModel::value(int row, const QByteArray &role) const
{
    return index(row).data(roleNames().key(role, -1));
}

} // namespace tindrel
