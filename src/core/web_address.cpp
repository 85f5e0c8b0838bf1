#include "core/web_address.h"

#include "core/error.h"

#include <QHostAddress>

namespace tindrel
{

std::optional<QUrl> webAddress(const QString &text)
{
    const QUrl url(text.trimmed(), QUrl::TolerantMode);
    const bool isWeb = url.scheme() == "https" || url.scheme() == "http";
    return url.isValid() && isWeb && !url.host().isEmpty() ? std::optional(url) : std::nullopt;
}

QUrl webAddressOrEmpty(const std::optional<QString> &text)
{
    return webAddress(text.value_or(QString())).value_or(QUrl());
}

QUrl requireWebAddress(const QString &text)
{
    const auto url = webAddress(text);
    if (!url)
        throw Error(Error::Kind::badURL);
    return *url;
}

QUrl withoutPassword(QUrl address)
{
    if (!address.password().isEmpty())
        address.setUserInfo({});
    return address;
}

bool isLoopback(const QUrl &address)
{
    return address.host() == "localhost" || QHostAddress(address.host()).isLoopback();
}

} // namespace tindrel
