/*
 * Supplies the public lists and those of one shown user with the requests that fill them. The
 * router and the session drive it: a new route or user leads through followRoute to showUser,
 * which points the user's lists at that person. m_shownUserID remembers whose they are, so that
 * moving about within one person's pages does not read them again. The end of the session sets all
 * of them back.
 */
#include "services/feeds.h"

#include "services/diffusion/model_choice.h"

namespace tindrel
{
namespace
{

// The two overloads give cardRoles one way to reach the picture or video inside a published
// record.
const GeneratedImage &creationOf(const UserGeneratedImage &published)
{
    return published.generatedImage;
}

const GeneratedVideo::Micro &creationOf(const GeneratedVideo::Global &published)
{
    return published.generatedVideo;
}

// For cards: the record as a whole, and its shape.
template <typename T>
QList<typename PagedList<T>::Computed> cardRoles()
{
    return {
        {"record", [](const T &item) { return QVariant::fromValue(item); }},
        {"aspect", [](const T &item) { return aspectOf(creationOf(item).model, creationOf(item).is360); }}};
}

} // namespace

Feeds::Feeds(RequestClient &client, const Session &session, const Router &router, QObject *parent)
    : QObject(parent)
    , generatedImagePaginator(cardRoles<UserGeneratedImage>())
    , generatedVideoPaginator(cardRoles<GeneratedVideo::Global>())
    , userGeneratedImagePaginator(cardRoles<UserGeneratedImage>())
    , userGeneratedVideoPaginator(cardRoles<GeneratedVideo::Global>())
    , userGeneratedSpheresPaginator(cardRoles<GeneratedVideo::Global>())
    , m_client(client)
    , m_session(session)
    , m_router(router)
{
    showPublic();
    // This has to run while the router still holds the old route, because forgetUser compares the
    // two.
    connect(&router, &Router::opening, this, &Feeds::forgetUser);
    connect(&router, &Router::routeChanged, this, &Feeds::followRoute);
    connect(&session, &Session::userChanged, this, &Feeds::followRoute);
    connect(&session, &Session::began, this, [this] { pinnedSpheres.refresh(); });
    // Setting the fetches again drops what was read under the session that ended.
    connect(&session, &Session::ended, this, [this] {
        showPublic();
        showUser({});
    });
}

// Page sizes are the service's largest.
template <typename T>
typename PagedList<T>::Fetch Feeds::pagesOf(const QString &path, const QStringList &segments)
{
    // The path and segments are captured by value, since the pages are requested long after this
    // call has returned.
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
    // Lists that were not read yet are left alone.
    for (PagedModel *list : ofUser() + QList<PagedModel *>{images(), videos()}) {
        if (list->loading()->ready())
            list->refresh();
    }
    if (userLoader.ready())
        userLoader.refresh();
    if (pinnedSpheres.ready())
        pinnedSpheres.refresh();
}

// Somebody's page is read anew when it is opened. A step back finds it as it was left, and so does another mode.
void Feeds::forgetUser(const Route &opened)
{
    // From Explore to a person, the id is cleared and followRoute loads that page anew, even if
    // the same person was shown last. From one mode of the person to another, the id stays and so
    // do the lists.
    const auto *next = std::get_if<routes::User>(&opened);
    const auto *shown = m_router.routeAs<routes::User>();
    if (next && !(shown && shown->userId == next->userId))
        m_shownUserID.reset();
}

// Routes that show nobody leave the id empty here, and the lists keep the last person's content
// for a step back.
void Feeds::followRoute()
{
    std::optional<QUuid> id;
    if (const auto *shown = m_router.routeAs<routes::User>())
        id = shown->userId;
    else if (m_router.routeAs<routes::Personal>() && m_session.user())
        id = m_session.user()->id();
    // An empty m_shownUserID differs from every id, which is how forgetUser brings about a new
    // start.
    if (id && id != m_shownUserID)
        showUser(id);
}

// Without an id, the user's lists and loader are left with nothing to fetch from.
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
