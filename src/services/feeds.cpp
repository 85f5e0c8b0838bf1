#include "services/feeds.h"

#include "core/web_address.h"

namespace tindrel
{
namespace
{

template <typename T>
QList<typename PagedList<T>::Column> withAuthor(QList<typename PagedList<T>::Column> columns)
{
    return columns +
           QList<typename PagedList<T>::Column>{
               {"record", [](const T &item) { return QVariant::fromValue(item); }},
               {"remoteID", [](const T &item) { return item.id() ? idText(*item.id()) : QString(); }},
               {"userID", [](const T &item) { return item.user.id ? idText(*item.user.id) : QString(); }},
               {"username", [](const T &item) { return item.user.username.value_or(QString()); }},
               {"userPicture", [](const T &item) { return webAddressOrEmpty(item.user.profilePicURL); }},
           };
}

QList<Feeds::ImageList::Column> imageColumns()
{
    using Item = UserGeneratedImage;
    return withAuthor<Item>({
        {"imageURL", [](const Item &item) { return webAddressOrEmpty(item.generatedImage.remoteImageURL); }},
        {"prompt", [](const Item &item) { return item.generatedImage.prompt; }},
        {"createdDate", [](const Item &item) { return item.generatedImage.createdDate; }},
    });
}

QList<Feeds::VideoList::Column> videoColumns()
{
    using Item = GeneratedVideo::Global;
    return withAuthor<Item>({
        {"videoURL", [](const Item &item) { return webAddressOrEmpty(item.generatedVideo.hlsURL); }},
        {"thumbnailURL",
         [](const Item &item) { return webAddressOrEmpty(item.generatedVideo.thumbnailURL); }},
        {"prompt",
         [](const Item &item) {
             const auto &prompts = item.generatedVideo.prompts;
             return prompts.isEmpty() ? QString() : prompts.first().prompt;
         }},
        {"durationSeconds", [](const Item &item) { return item.generatedVideo.durationSeconds; }},
        {"is360", [](const Item &item) { return item.generatedVideo.is360.value_or(false); }},
        {"createdDate", [](const Item &item) { return item.generatedVideo.createdDate.value; }},
    });
}

} // namespace

Feeds::Feeds(RequestClient &client, const Session &session, const Router &router, QObject *parent)
    : QObject(parent)
    , generatedImagePaginator(imageColumns())
    , generatedVideoPaginator(videoColumns())
    , userGeneratedImagePaginator(imageColumns())
    , userGeneratedVideoPaginator(videoColumns())
    , userGeneratedSpheresPaginator(videoColumns())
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
