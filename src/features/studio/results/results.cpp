#include "features/studio/results/results.h"

#include "services/router.h"

namespace tindrel
{

Results::Results(LibraryModel &library, const Router &router, QObject *parent)
    : RecordList(
          {{"record",
            [&library, role = library.roleNames().key("record")](const Result &result) {
                return library.index(library.rowOf(result.id)).data(role);
            }},
           {"aspect", [](const Result &result) { return result.id.isNull() ? QVariant() : result.aspect; }},
           {"pending", [](const Result &result) { return result.id.isNull(); }}},
          parent)
    , m_library(library)
    , m_router(router)
{
    connect(&library, &QAbstractItemModel::rowsInserted, this, [this] {
        m_awaited.reset();
        update();
    });
    connect(&library, &QAbstractItemModel::rowsAboutToBeRemoved, this, &Results::forget);
    connect(&library, &QAbstractItemModel::modelReset, this, &Results::update);
    connect(&library, &QAbstractItemModel::dataChanged, this, &Results::recompute);
    connect(&router, &Router::routeChanged, this, &Results::update);
    update();
}

void Results::forget(const QModelIndex &, int first, int last)
{
    const int id = m_library.roleNames().key("recordID");
    for (int row = first; row <= last; ++row) {
        const auto result = std::ranges::find(items(), m_library.index(row).data(id).toUuid(), &Result::id);
        if (result != items().end())
            removeAt(int(result - items().begin()));
    }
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
    const QHash<int, QByteArray> roles = m_library.roleNames();
    const int id = roles.key("recordID"), is360 = roles.key("is360"), aspect = roles.key("aspect");
    QList<Result> results;
    if (m_awaited == spheres)
        results.append(Result());
    for (int row = 0; row < m_library.count(); ++row) {
        const QModelIndex index = m_library.index(row);
        if (index.data(is360).toBool() == spheres)
            results.append({index.data(id).toUuid(), index.data(aspect).toDouble()});
    }
    if (std::exchange(m_showsSpheres, spheres) != spheres) {
        showOther(results);
        return;
    }
    const bool arrived = count() == results.size() && count() > 0 && items().first().id.isNull();
    if (arrived)
        replace(0, results.first()); // in the place that was kept for it
    show(results);
}

// Each of the two lists is found where it was left.
void Results::showOther(const QList<Result> &results)
{
    const int first = place.first.row();
    const Left left{first < 0 ? QUuid() : items().at(first).id, place};
    const Left other = std::exchange(m_left, left);
    reset(results);
    place = other.place;
    const auto found = std::ranges::find(results, other.first, &Result::id);
    place.first =
        other.first.isNull() || found == results.end() ? QModelIndex() : index(int(found - results.begin()));
}

} // namespace tindrel
