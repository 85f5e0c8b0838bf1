#include "services/feeds.h"

namespace tindrel
{
namespace
{

// The record as a whole, for those who do something with it.
template <typename T>
QList<typename PagedList<T>::Computed> wholeRecord()
{
    return {{"record", [](const T &item) { return QVariant::fromValue(item); }}};
}

} // namespace

Feeds::Feeds(RequestClient &client, const Session &session, const Router &router, QObject *parent)
    : QObject(parent)
    , generatedImagePaginator(wholeRecord<UserGeneratedImage>())
    , generatedVideoPaginator(wholeRecord<GeneratedVideo::Global>())
    , userGeneratedImagePaginator(wholeRecord<UserGeneratedImage>())
    , userGeneratedVideoPaginator(wholeRecord<GeneratedVideo::Global>())
    , userGeneratedSpheresPaginator(wholeRecord<GeneratedVideo::Global>())
    , m_client(client)
    , m_session(session)
    , m_router(router)
{
    showPublic();
    connect(&router, &Router::routeChanged, this, &Feeds::followRoute);
    connect(&session, &Session::userChanged, this, &Feeds::followRoute);
    connect(&session, &Session::began, this, [this] { pinnedSpheres.refresh(); });
    connect(&session, &Session::ended, this, [this] {
        showPublic();
        showUser({});
    });
}

// Page sizes are the service's largest.
template <typename T>
typename PagedList<T>::Fetch Feeds::pagesOf(const QString &path, const QStringList &segments)
{
    return [this, path, segments](qint64 page) {
        return m_client.request<PaginatedResponse<T>>(
            Request::get(path, segments).query("page", QString::number(page)).query("per", "100"));
    };
}

void Feeds::showPublic()
{
    generatedImagePaginator.setFetch(pagesOf<UserGeneratedImage>("/v1/dream/images"));
    generatedVideoPaginator.setFetch(pagesOf<GeneratedVideo::Global>("/v1/escape/videos"));
    pinnedSpheres.setFetch([this] {
        return m_client.request<TolerantList<GeneratedVideo::Global>>(Request::get("/v1/escape/360/pinned"));
    });
}

void Feeds::renew()
{
    for (PagedModel *list : ofUser() + QList<PagedModel *>{images(), videos()}) {
        if (list->loading()->ready())
            list->refresh();
    }
    if (userLoader.ready())
        userLoader.refresh();
    if (pinnedSpheres.ready())
        pinnedSpheres.refresh();
}

void Feeds::followRoute()
{
    std::optional<QUuid> id;
    if (const auto *shown = m_router.routeAs<routes::User>())
        id = shown->userId;
    else if (m_router.routeAs<routes::Personal>() && m_session.user())
        id = m_session.user()->id();
    if (id && id != m_shownUserID)
        showUser(id);
}

void Feeds::showUser(const std::optional<QUuid> &id)
{
    m_shownUserID = id;
    if (!id) {
        userGeneratedImagePaginator.setFetch({});
        userGeneratedVideoPaginator.setFetch({});
        userGeneratedSpheresPaginator.setFetch({});
        userLoader.setFetch({});
        return;
    }
    const QString text = idText(*id);
    userGeneratedImagePaginator.setFetch(pagesOf<UserGeneratedImage>("/v1/aiart/user/{id}", {text}));
    userGeneratedVideoPaginator.setFetch(pagesOf<GeneratedVideo::Global>("/v1/aivideo/user/{id}", {text}));
    userGeneratedSpheresPaginator.setFetch(pagesOf<GeneratedVideo::Global>("/v1/spheres/user/{id}", {text}));
    userLoader.setFetch(
        [this, text] { return m_client.request<User::Global>(Request::get("/v1/user/").query("id", text)); });
}

} // namespace tindrel
