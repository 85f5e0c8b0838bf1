#pragma once

#include "core/web_address.h"
#include "records/user.h"
#include "services/paged_list.h"
#include "services/qml_instance.h"
#include "services/route.h"
#include "services/user_action.h"

namespace tindrel
{

class Feeds;
class Network;
class Presenter;
class Router;
class WebPages;

// Whose page is shown, and what they have published: oneself, as the session knows it without waiting for the
// service, or somebody else.
class Profile : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(bool isOwn READ isOwn NOTIFY pageChanged)
    Q_PROPERTY(tindrel::Loading *loading READ loading NOTIFY pageChanged) // null for oneself
    Q_PROPERTY(QString mode READ mode NOTIFY pageChanged)                 // a UserMode
    Q_PROPERTY(tindrel::PagedModel *list READ list NOTIFY pageChanged)    // what is published, in this mode
    Q_PROPERTY(bool isBlocked READ isBlocked NOTIFY changed)              // by the signed-in user
    Q_PROPERTY(QString username READ username NOTIFY changed)
    Q_PROPERTY(QString name READ name NOTIFY changed)
    Q_PROPERTY(QUrl picture READ picture NOTIFY changed)
    Q_PROPERTY(QString website READ website NOTIFY changed) // the name of its host
    Q_PROPERTY(double imageCount READ imageCount NOTIFY changed)
    Q_PROPERTY(double videoCount READ videoCount NOTIFY changed)
    Q_PROPERTY(bool refreshing READ refreshing NOTIFY changed)
    Q_PROPERTY(tindrel::UserAction *block READ block CONSTANT)

public:
    Profile(Network &network, Feeds &feeds, Presenter &presenter, Router &router, WebPages &webPages,
            QObject *parent = nullptr);
    static Profile *create(QQmlEngine *engine, QJSEngine *);

    Q_INVOKABLE void refresh(); // the person and the list that is shown
    Q_INVOKABLE void openWebsite();
    Q_INVOKABLE void report();

    bool isOwn() const;
    bool isBlocked() const { return record().relationship == RelationshipStatus::blocked; }
    Loading *loading() const;
    QString username() const { return shown().username.value_or("Anonymous"); }
    QString name() const { return shown().name.value_or(QString()); }
    QUrl picture() const { return webAddressOrEmpty(shown().profilePicURL); }
    QString website() const { return webAddressOrEmpty(shown().websiteURL).host(); }
    double imageCount() const { return double(record().aiArtCount.value_or(0)); }
    double videoCount() const { return double(record().aiVideoCount.value_or(0)); }
    QString mode() const { return nameOf(m_mode); }
    PagedModel *list() const;
    bool refreshing() const;
    UserAction *block() { return &m_block; }

signals:
    void pageChanged(); // whose it is, or its mode
    void changed();     // what is known of the person

private:
    User::Global record() const; // empty until it is known
    User::Micro shown() const { return record().micro; }
    void followRoute();
    void nameInTopBar();
    void refreshAll(); // the lists of the other modes, too
    QCoro::Task<> blockUser();

    Network &m_network;
    Feeds &m_feeds;
    Presenter &m_presenter;
    Router &m_router;
    WebPages &m_webPages;
    std::optional<QUuid> m_id; // none for oneself
    UserMode m_mode = UserMode::aiArt;
    UserAction m_renewal; // of oneself
    UserAction m_block;
};

} // namespace tindrel
