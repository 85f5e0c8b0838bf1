#include "features/studio/results/results.h"

#include "services/router.h"

namespace tindrel
{

Results::Results(LibraryModel &library, const Router &router, QObject *parent)
    : RecordList({{"record", [&library, role = library.roleNames().key("record")](
                                 const QUuid &id) { return library.index(library.rowOf(id)).data(role); }},
                  {"pending", [](const QUuid &id) { return id.isNull(); }}},
                 parent)
    , m_library(library)
    , m_router(router)
{
    connect(&library, &QAbstractItemModel::rowsInserted, this, [this] {
        m_awaited.reset();
        update();
    });
    connect(&library, &QAbstractItemModel::rowsRemoved, this, &Results::update);
    connect(&library, &QAbstractItemModel::modelReset, this, &Results::update);
    connect(&library, &QAbstractItemModel::dataChanged, this, &Results::recompute);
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

void Results::update()
{
    const bool spheres = showsSpheres();
    const int recordID = m_library.roleNames().key("recordID"), is360 = m_library.roleNames().key("is360");
    QList<QUuid> ids;
    if (m_awaited == spheres)
        ids.append(QUuid());
    for (int row = 0; row < m_library.count(); ++row) {
        const QModelIndex index = m_library.index(row);
        if (index.data(is360).toBool() == spheres)
            ids.append(index.data(recordID).toUuid());
    }
    const bool arrived = count() == ids.size() && count() > 0 && items().first().isNull();
    if (arrived)
        replace(0, ids.first()); // in the place that was kept for it
    show(ids);
}

} // namespace tindrel
