/*
 * Carries out the settings that destroy something, and tells the version of the program. Clearing
 * the cache, removing the documents and deleting the account follow one pattern: two questions are
 * asked, and nothing is touched unless both are agreed to. Each is a user action whose failures
 * the presenter announces. Deleting the account goes on to lead the user back to the start and say
 * that it is done.
 */
#include "features/settings/settings_actions.h"

#include "core/formats.h"
#include "services/local_content.h"
#include "services/network.h"
#include "services/presenter.h"
#include "services/router.h"

#include <QCoreApplication>
#include <QFileInfo>

namespace tindrel
{

SettingsActions::SettingsActions(Network &network, Router &router, Presenter &presenter,
                                 LocalContent &content, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_router(router)
    , m_presenter(presenter)
    , m_content(content)
    , m_clearCache("Clear Cache", [this] { return askToClearCache(); })
    , m_removeDocuments("Remove All Content", [this] { return askToRemoveDocuments(); })
    , m_deleteAccount("Delete Account", [this] { return askToDeleteAccount(); })
{
    // Taken by pointer, since the announcements must be tied to the members themselves.
    for (UserAction *action : {&m_clearCache, &m_removeDocuments, &m_deleteAccount})
        presenter.announceFailures(*action);
}

SettingsActions *SettingsActions::create(QQmlEngine *engine, QJSEngine *)
{
    return new SettingsActions(*provided<Network>(engine), *provided<Router>(engine),
                               *provided<Presenter>(engine), *provided<LocalContent>(engine));
}

QCoro::Task<> SettingsActions::askToClearCache()
{
    const ToastItem first{
        .headline = "Please confirm",
        .message = "Your cache will be cleared. You will have to re-download the AI model if you proceed.",
        .iconImage = "hand.fill"};
    const ToastItem second{.headline = "Clear Cache?",
                           .message = "You will lose all cached videos and projects. Proceed with caution.",
                           .iconImage = "trash"};
    const bool sure = co_await alive(this, m_presenter.confirmTwice(first, second));
    // A refusal simply ends the action. The clearing is the last step and nothing of this object
    // is used after it, so it is awaited without the guard that the question has.
    if (sure)
        co_await m_content.clearCache();
}

QCoro::Task<> SettingsActions::askToRemoveDocuments()
{
    const ToastItem first{
        .headline = "Please confirm",
        .message = "Deleting your documents will remove all local content saved to your device, including "
                   "unpublished videos, photos, and other media.",
        .iconImage = "hand.fill"};
    const ToastItem second{.headline = "Remove Documents?",
                           .message = "You will lose all saved videos and projects. Proceed with caution.",
                           .iconImage = "trash"};
    const bool sure = co_await alive(this, m_presenter.confirmTwice(first, second));
    // As with the cache, this object is not used once the removal has begun.
    if (sure)
        co_await m_content.removeDocuments();
}

QCoro::Task<> SettingsActions::askToDeleteAccount()
{
    const ToastItem first{
        .headline = "Please Confirm",
        .message = "Deleting your account is a permanent action and cannot be undone. You will lose your "
                   "created and saved sessions, and other users will no longer be able to view or access "
                   "your data.",
        .iconImage = "exclamationmark.triangle.fill"};
    const ToastItem second{
        .headline = "Are You Sure?",
        .message = "By proceeding, your account will be permanently deleted. This cannot be undone.",
        .iconImage = "person.crop.circle.badge.xmark"};
    const bool sure = co_await alive(this, m_presenter.confirmTwice(first, second));
    // Last way out before anything is sent to the service.
    if (!sure)
        co_return;
    // Comes before the change of route on purpose: if the service refuses, the exception ends the
    // action here, and the user stays where they are without being told that the account is gone.
    co_await alive(this, m_network.session.deleteAccount());
    m_router.restart(routes::Onboard{});
    m_presenter.showNotification({.headline = "Account Deleted",
                                  .message = "Your account was deleted.",
                                  .iconImage = "person.crop.circle.badge.xmark"});
}

bool SettingsActions::isDebugBuild()
{
#ifdef NDEBUG
    // Decided when this file is compiled: the standard NDEBUG macro, which also switches off
    // assert, marks a release build.
    return false;
#else
    return true;
#endif
}

QString SettingsActions::versionText() const
{
    const QString version = QCoreApplication::applicationVersion();
    const QFileInfo program(QCoreApplication::applicationFilePath());
    // Some file systems do not record when a file was created; the time of its last change stands
    // in there. Either one belongs to the program file on this device, so it can differ from the
    // moment of compilation.
    const QDateTime built = program.birthTime().isValid() ? program.birthTime() : program.lastModified();
    // Both texts are filled in by a single call, so a percent sign inside the version cannot be
    // taken for the place of the date. Version 1.2 gives "Version 1.2" on the first line and the
    // date with "Edition" on the second.
    return QString("Version %1\n%2 Edition")
        .arg(version.isEmpty() ? "Unknown Version" : version,
             built.isValid() ? styledText(built, DateStyle::mediumStyle, DateStyle::none) : "Unknown");
}

} // namespace tindrel
