/*
 * Shows one person's page according to the current route and renews it on request. A route sets
 * the id and the mode; whatever is displayed is then read afresh from the session for oneself or
 * from the user loader for somebody else, so no copy of the person is held here. Changes of the
 * route, the session, the loader and the lists are all passed on as signals that make QML read
 * again.
 */
#include "features/profile/profile.h"

#include "services/feeds.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/report_request.h"
#include "services/router.h"
#include "services/web_pages.h"

namespace tindrel
{

Profile::Profile(Network &network, Feeds &feeds, Presenter &presenter, Router &router, WebPages &webPages,
                 QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_feeds(feeds)
    , m_presenter(presenter)
    , m_router(router)
    , m_webPages(webPages)
    , m_renewal("Refresh", [this] { return m_network.session.refreshUser(); })
    , m_block("Block", [this] { return blockUser(); })
{
    presenter.announceFailures(m_renewal);
    presenter.announceFailures(m_block);
    connect(&router, &Router::routeChanged, this, &Profile::followRoute);
    // Opening one's own page while it is already shown renews it, together with the lists of the
    // other modes.
    connect(&router, &Router::reopened, this, [this] {
        if (m_router.routeAs<routes::Personal>())
            refreshAll();
    });
    // Another page also means another person, so the properties that listen to the second signal
    // have to be read again, too.
    connect(this, &Profile::pageChanged, this, &Profile::changed);
    connect(&network.session, &Session::userChanged, this, &Profile::pageChanged);
    connect(&m_renewal, &UserAction::runningChanged, this, &Profile::changed);
    connect(&feeds.userLoader, &Loading::changed, this, &Profile::changed);
    // The title can be set before the person has arrived, so it is set again when the loader
    // changes.
    connect(&feeds.userLoader, &Loading::changed, this, &Profile::nameInTopBar);
    for (PagedModel *list : feeds.ofUser())
        connect(list->loading(), &Loading::changed, this, &Profile::changed);
    // The route may have been set before this object existed, and no signal would tell of it.
    followRoute();
}

Profile *Profile::create(QQmlEngine *engine, QJSEngine *)
{
    return new Profile(*provided<Network>(engine), *provided<Feeds>(engine), *provided<Presenter>(engine),
                       *provided<Router>(engine), *provided<WebPages>(engine));
}

void Profile::followRoute()
{
    if (const auto *other = m_router.routeAs<routes::User>()) {
        m_id = other->userId;
        m_mode = other->mode;
        nameInTopBar();
    } else if (const auto *own = m_router.routeAs<routes::Personal>()) {
        m_id.reset();
        m_mode = own->mode;
    } else {
        // On any other route the last person and mode stay as they were, and nothing is loaded.
        return;
    }
    list()->loading()->load(); // on its way together with the person, not after them
    emit pageChanged();
}

void Profile::nameInTopBar()
{
    if (m_router.routeAs<routes::User>())
        m_router.setTitle(shown().username.value_or(QString()), shown().name.value_or(QString()));
}

bool Profile::isOwn() const
{
    const auto &self = m_network.session.user();
    // Somebody who opens their own id by a user route is treated as being on their own page, too,
    // so the session answers instead of the loader.
    return !m_id || (self && self->id() == m_id);
}

User::Global Profile::record() const
{
    if (!isOwn())
        return m_feeds.userLoader.value().value_or(User::Global());
    const auto &self = m_network.session.user();
    return self ? self->global : User::Global();
}

Loading *Profile::loading() const
{
    return isOwn() ? nullptr : &m_feeds.userLoader;
}

void Profile::openWebsite()
{
    m_webPages.open(webAddressOrEmpty(shown().websiteURL));
}

PagedModel *Profile::list() const
{
    switch (m_mode) {
    case UserMode::aiArt:
        break;
    case UserMode::aiVideo:
        return &m_feeds.userGeneratedVideoPaginator;
    case UserMode::spheres:
        return &m_feeds.userGeneratedSpheresPaginator;
    }
    return &m_feeds.userGeneratedImagePaginator;
}

bool Profile::refreshing() const
{
    return m_renewal.running() || m_feeds.userLoader.active() || list()->loading()->active();
}

void Profile::refresh()
{
    if (isOwn())
        m_renewal.trigger();
    else
        m_feeds.userLoader.refresh();
    list()->refresh();
}

void Profile::refreshAll()
{
    refresh();
    for (PagedModel *other : m_feeds.ofUser()) {
        // Lists that are not ready are left alone. With images shown, videos ready and spheres not
        // yet loaded, the images are renewed above and the videos here.
        if (other != list() && other->loading()->ready())
            other->refresh();
    }
}

void Profile::report()
{
    openReport(m_presenter, {shown().reportable()});
}

QCoro::Task<> Profile::blockUser()
{
    // Taken before the question is asked: the route can change while it waits, and the block must
    // still hit the person who was named in it.
    const User::Micro blocked = shown();
    const QString name = blocked.username.value_or("Anonymous");
    const ToastItem question{.headline = "Block " + name,
                             .message = "You will no longer see what they publish.  This cannot be undone.",
                             .iconImage = "hand.raised.fill",
                             .destructive = true};
    const bool agreed = co_await alive(this, m_presenter.confirm(question));
    if (!agreed)
        throw Cancelled();
    co_await alive(this, m_network.account.setRelationship(blocked, RelationshipStatus::blocked));
    // Reached only after the service has accepted the block. A failure leaves by exception before
    // this, so the lists stay as they are.
    m_feeds.renew();
    m_presenter.showNotification({.notificationType = NotificationItem::success,
                                  .headline = name + " is blocked.",
                                  .iconImage = "hand.raised.fill"});
}

} // namespace tindrel
