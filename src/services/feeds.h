#pragma once

#include "records/generated_image.h"
#include "records/generated_video.h"
#include "services/paged_list.h"
#include "services/router.h"
#include "services/session.h"
#include "services/value_loader.h"

namespace tindrel
{

// What people have published, and whoever is being looked at. A page shows a list as it is:
//
//   GridView { model: Feeds.generatedImagePaginator; delegate: Picture { source: imageURL } }
class Feeds : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    TINDREL_PROVIDED(Feeds)
    Q_PROPERTY(tindrel::PagedModel *generatedImagePaginator READ images CONSTANT)
    Q_PROPERTY(tindrel::PagedModel *generatedVideoPaginator READ videos CONSTANT)
    Q_PROPERTY(tindrel::PagedModel *userGeneratedImagePaginator READ userImages CONSTANT)
    Q_PROPERTY(tindrel::PagedModel *userGeneratedVideoPaginator READ userVideos CONSTANT)
    Q_PROPERTY(tindrel::PagedModel *userGeneratedSpheresPaginator READ userSpheres CONSTANT)
    Q_PROPERTY(tindrel::Loading *pinnedSpheres READ pinned CONSTANT)

public:
    using ImageList = PagedList<UserGeneratedImage>;
    using VideoList = PagedList<GeneratedVideo::Global>;

    Feeds(RequestClient &client, const Session &session, const Router &router, QObject *parent = nullptr);

    ImageList generatedImagePaginator;
    VideoList generatedVideoPaginator;

    // Of the user whose page is shown, or was shown last.
    ImageList userGeneratedImagePaginator;
    VideoList userGeneratedVideoPaginator;
    VideoList userGeneratedSpheresPaginator;
    ValueLoader<User::Global> userLoader;

    ValueLoader<TolerantList<GeneratedVideo::Global>> pinnedSpheres;

    QList<PagedModel *> ofUser() { return {userImages(), userVideos(), userSpheres()}; }

    // Something was published or withdrawn, somebody blocked, or one's own name or picture changed: what was read
    // is read again.
    void renew();

private:
    PagedModel *images() { return &generatedImagePaginator; }
    PagedModel *videos() { return &generatedVideoPaginator; }
    PagedModel *userImages() { return &userGeneratedImagePaginator; }
    PagedModel *userVideos() { return &userGeneratedVideoPaginator; }
    Loading *pinned() { return &pinnedSpheres; }
    PagedModel *userSpheres() { return &userGeneratedSpheresPaginator; }

    void showPublic();
    void forgetUser(const Route &opened);
    void followRoute();
    void showUser(const std::optional<QUuid> &id);

    template <typename T>
    typename PagedList<T>::Fetch pagesOf(const QString &path, const QStringList &segments = {});

    RequestClient &m_client;
    const Session &m_session;
    const Router &m_router;
    std::optional<QUuid> m_shownUserID;
};

} // namespace tindrel
