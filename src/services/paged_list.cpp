#include "services/paged_list.h"

namespace tindrel
{

PagedModel::PagedModel(QObject *parent) : RecordModel(parent)
{
    connect(&m_loading, &Loading::wanted, this, &PagedModel::loadMore);
}

// After a failure the view doesn't try again by itself: that is the user's decision.
bool PagedModel::canFetchMore(const QModelIndex &parent) const
{
    return !parent.isValid() && canLoadMore() && !m_loading.active() && m_loading.error().isEmpty();
}

void PagedModel::fetchMore(const QModelIndex &parent)
{
    if (canFetchMore(parent))
        loadMore();
}

} // namespace tindrel
