#pragma once

#include <QString>
#include <QUrl>
#include <optional>

namespace tindrel
{

// The one check for addresses from outside (feeds, messages, other users): http and https only, with a host.
std::optional<QUrl> webAddress(const QString &text);

// The same for views, which show nothing at an empty address.
QUrl webAddressOrEmpty(const std::optional<QString> &text);

// The same for code that cannot go on without one: throws Error::Kind::badURL.
QUrl requireWebAddress(const QString &text);

// As it is shown and stored: a name and password in an address are for its server alone. A name by itself stays.
QUrl withoutPassword(QUrl address);

bool isLoopback(const QUrl &address); // of a service on this machine

} // namespace tindrel
