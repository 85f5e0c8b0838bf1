#pragma once

#include "records/paginated_response.h"
#include "services/loading.h"
#include "services/record_list.h"

namespace tindrel
{

// What views need of a PagedList. A ListView or GridView asks for more by itself when it reaches the end; any
// other view calls loadMore().
class PagedModel : public tindrel::RecordModel // its full name is for the tools of QML
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("Feeds bring it")
    Q_PROPERTY(tindrel::Loading *loading READ loading CONSTANT)

public:
    explicit PagedModel(QObject *parent = nullptr);

    Loading *loading() { return &m_loading; }

    Q_INVOKABLE virtual void loadMore() = 0;
    // Reads anew what is shown, which stays until then: the first page, or for somebody further down all of
    // it.
    Q_INVOKABLE virtual void refresh() = 0;

    bool canFetchMore(const QModelIndex &parent) const override;
    void fetchMore(const QModelIndex &parent) override;

protected:
    virtual bool canLoadMore() const = 0;

    Loading m_loading;
};

// A list of the service that is fetched page by page, one request at a time. An item that comes again is left
// out; those without a server id all stay. A page that brings nothing is passed over, unless it is the first,
// or many come in a row: then the list says so and stops.
//
//   PagedList<UserGeneratedImage> images{
//       {}, [this](qint64 page) { return m_client.request<PaginatedResponse<UserGeneratedImage>>(…); }};
template <typename T>
class PagedList : public RecordList<T, PagedModel>
{
public:
    using Page = PaginatedResponse<T>;
    using Fetch = std::function<QCoro::Task<Page>(qint64 page)>;
    using Computed = typename RecordList<T, PagedModel>::Computed;

    explicit PagedList(QList<Computed> computed = {}, Fetch fetch = {}, QObject *parent = nullptr)
        : RecordList<T, PagedModel>(std::move(computed), parent)
        , m_fetch(std::move(fetch))
    {
    }

    // Another list from now on, empty until somebody looks at it. Without `fetch` it stays so.
    void setFetch(Fetch fetch);

    void loadMore() override;
    void refresh() override;

protected:
    bool canLoadMore() const override { return m_fetch && (m_startsAgain || !m_complete); }

private:
    void fetchPage();
    void follow(const Page &page, qint64 number);
    bool take(const Page &page); // false when it brought nothing new
    void checkIsReadable();
    void startAgain();
    QList<T> unknownOf(const Page &page);

    using PagedModel::m_loading;

    Fetch m_fetch;
    QSet<QUuid> m_known;
    qint64 m_nextPage = 0;
    qint64 m_arrived = 0;   // skipped and repeated items count too
    int m_uselessPages = 0; // in a row
    bool m_complete = false;
    bool m_startsAgain = false;        // with the next page that comes
    std::optional<QList<T>> m_renewed; // so far, until it is enough to take the place of what is shown
};

template <typename T>
void PagedList<T>::setFetch(Fetch fetch)
{
    m_fetch = std::move(fetch);
    startAgain();
    m_loading.reset(); // a view may ask at once, and even have its answer: that goes with the old list
    startAgain();
    m_renewed.reset();
    this->reset({});
}

template <typename T>
void PagedList<T>::loadMore()
{
    if (!m_loading.active() && canLoadMore())
        fetchPage();
}

template <typename T>
void PagedList<T>::refresh()
{
    m_startsAgain = true;
    if (m_fetch)
        fetchPage();
}

template <typename T>
void PagedList<T>::fetchPage()
{
    const qint64 number = m_startsAgain ? 0 : m_nextPage;
    m_loading.run(m_fetch(number), [this, number](const Page &page) { follow(page, number); });
}

template <typename T>
void PagedList<T>::follow(const Page &page, qint64 number)
{
    if (m_startsAgain)
        startAgain();
    const bool isNews = take(page);
    m_complete = m_complete || m_nextPage <= number; // a page that leads back
    m_uselessPages = isNews ? 0 : m_uselessPages + 1;
    if (!isNews)
        checkIsReadable();

    const qsizetype enough = this->place.first.isValid() ? this->count() : 1;
    if (m_renewed && (m_complete || m_renewed->size() >= enough))
        this->show(*std::exchange(m_renewed, std::nullopt));
    else if (m_renewed || !isNews)
        loadMore(); // no view would ask
}

template <typename T>
void PagedList<T>::checkIsReadable()
{
    constexpr int mostUselessPages = 3;
    const bool isFirst = (m_renewed ? m_renewed->isEmpty() : this->count() == 0) && m_arrived > 0;
    if (isFirst || (m_uselessPages == mostUselessPages && !m_complete)) {
        m_startsAgain = isFirst; // when the user wants another try
        m_uselessPages = 0;
        throw Error("What the service sent cannot be read by this version.");
    }
}

template <typename T>
bool PagedList<T>::take(const Page &page)
{
    const qint64 arrived = page.items.size() + page.items.skipped.size();
    m_arrived += arrived;
    m_nextPage = page.metadata.page + 1;
    m_complete = arrived == 0 || m_arrived >= page.metadata.total;

    QList<T> added = unknownOf(page);
    if (added.isEmpty())
        return false;
    if (m_renewed)
        m_renewed->append(std::move(added));
    else
        this->insert(this->count(), std::move(added));
    return true;
}

template <typename T>
QList<T> PagedList<T>::unknownOf(const Page &page)
{
    QList<T> unknown;
    unknown.reserve(page.items.size());
    for (const T &item : page.items) {
        const std::optional<QUuid> id = item.id();
        if (id && m_known.contains(*id))
            continue;
        if (id)
            m_known.insert(*id);
        unknown.append(item);
    }
    return unknown;
}

template <typename T>
void PagedList<T>::startAgain()
{
    m_known.clear();
    m_nextPage = 0;
    m_arrived = 0;
    m_uselessPages = 0;
    m_complete = false;
    m_startsAgain = false;
    m_renewed.emplace();
}

} // namespace tindrel
