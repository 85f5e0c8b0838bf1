#include "core/web_address.h"

#include "core/error.h"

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

} // namespace tindrel
