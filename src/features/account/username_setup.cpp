/*
 * Keeps the username being typed, has it checked and writes it into the user's record. A new text
 * goes to the check first and then out as changed(), which also clears the last error of the save
 * action; news from the check leaves through the same signal. Saving runs update(), which asks
 * canSave() once more before it writes.
 */
#include "features/account/username_setup.h"

#include "core/text.h"
#include "services/network.h"

namespace tindrel
{

UsernameSetup::UsernameSetup(Network &network, QObject *parent)
    : QObject(parent)
    , m_network(network)
    , m_check(network.account)
    , m_save("Update Username", [this] { return update(); })
{
    connect(this, &UsernameSetup::changed, &m_save, &UserAction::clearError);
    connect(&m_check, &UsernameCheck::changed, this, &UsernameSetup::changed);
    // Goes through the setter, so that the check and the bindings follow, and the next user does
    // not find this name.
    connect(&network.session, &Session::ended, this, [this] { setUsername({}); });
}

UsernameSetup *UsernameSetup::create(QQmlEngine *engine, QJSEngine *)
{
    return new UsernameSetup(*provided<Network>(engine));
}

void UsernameSetup::setUsername(const QString &username)
{
    if (username == m_username)
        return;
    m_username = username;
    m_check.setUsername(username);
    emit changed();
}

bool UsernameSetup::canSave() const
{
    return characters(m_username).size() >= 3 && !isTaken();
}

QCoro::Task<> UsernameSetup::update()
{
    if (!canSave())
        throw Cancelled();
    // The name is copied here, so typing on during the save does not alter what is written.
    const auto change = [chosen = m_username](User::Personal &user) { user.global.micro.username = chosen; };
    co_await alive(this, m_network.session.updateUser(change));
    // A request that went through is not enough: the session itself must have the name by now.
    if (m_network.session.needsUsername())
        throw Error("Username could not be saved. Please try again.");
}

} // namespace tindrel
