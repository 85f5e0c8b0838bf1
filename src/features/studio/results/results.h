#pragma once

#include "services/diffusion/library.h"

namespace tindrel
{

class Router;

// A library as the page shows it: the flat results or those all around, whichever the route is for. While one
// is being made, the first row is its place: `pending`, and then it is the result.
class Results : public QAbstractListModel
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("The studio brings them")
    Q_PROPERTY(int count READ rowCount NOTIFY countChanged)

public:
    enum Role { RecordRole = Qt::UserRole, PendingRole };

    Results(LibraryModel &library, const Router &router, QObject *parent = nullptr);

    void await(bool is360);
    void stopAwaiting(); // the run is over, whether or not it brought something

    int rowCount(const QModelIndex &parent = {}) const override
    {
        return parent.isValid() ? 0 : int(m_ids.size());
    }
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

signals:
    void countChanged();

private:
    bool showsSpheres() const;
    QVariant valueOf(int libraryRow, const QByteArray &column) const;
    void update();
    void show(const QList<QUuid> &ids);

    LibraryModel &m_library;
    const Router &m_router;
    QHash<QByteArray, int> m_columns; // of the library
    QList<QUuid> m_ids;               // a null one is the place of what is being made
    std::optional<bool> m_awaited;    // whether it is all around
};

} // namespace tindrel
