/*
 * Lets QML start three actions of the settings page and read two facts about the build. A call
 * from QML does nothing but trigger the UserAction of the same name. The questions themselves are
 * coroutines, so the page is not blocked while an answer is awaited.
 */
#pragma once

#include "core/task.h"
#include "services/user_action.h"

#include <QtQmlIntegration>

class QJSEngine;
class QQmlEngine;

namespace tindrel
{

class LocalContent;
class Network;
class Presenter;
class Router;

// What the settings page does that cannot be undone. Each asks twice.
class SettingsActions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QString versionText READ versionText CONSTANT)
    Q_PROPERTY(bool debugBuild READ isDebugBuild CONSTANT)

public:
    SettingsActions(Network &network, Router &router, Presenter &presenter, LocalContent &content,
                    QObject *parent = nullptr);
    static SettingsActions *create(QQmlEngine *engine, QJSEngine *);

    Q_INVOKABLE void clearCache() { m_clearCache.trigger(); }
    Q_INVOKABLE void removeDocuments() { m_removeDocuments.trigger(); }
    Q_INVOKABLE void deleteAccount() { m_deleteAccount.trigger(); }

    QString versionText() const;
    static bool isDebugBuild();

private:
    QCoro::Task<> askToClearCache();
    QCoro::Task<> askToRemoveDocuments();
    QCoro::Task<> askToDeleteAccount();

    // None of these four is owned. They have to outlive this object, since a coroutine may still
    // need them after a long wait.
    Network &m_network;
    Router &m_router;
    Presenter &m_presenter;
    LocalContent &m_content;
    UserAction m_clearCache;
    UserAction m_removeDocuments;
    UserAction m_deleteAccount;
};

} // namespace tindrel
