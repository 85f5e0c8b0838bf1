/*
 * Builds the set of addresses from a table and the environment. For each host its own variable
 * comes first, then TINDREL_SERVICE with the local path, then the built-in address. Whatever is
 * chosen loses its closing slashes and is checked before it is stored, so the methods below can
 * append paths as plain text.
 */
#include "core/endpoints.h"

#include "core/error.h"
#include "core/web_address.h"

namespace tindrel
{

// One row per address. The pointer to a member lets a single loop fill all the fields; a field of
// Endpoints without a row would stay an empty QUrl.
struct Host {
    QUrl Endpoints::*member;
    const char *name;    // TINDREL_<NAME>
    const char *address; // of the product
    const char *local;   // path on a local service
};

static constexpr Host hosts[] = {
    {&Endpoints::api, "API", "https://api.tindrel.example", ""},
    {&Endpoints::content, "CONTENT", "https://cdn.tindrel.example", "/content"},
    {&Endpoints::brannow, "BRANNOW", "https://cdn.brannow.example", "/brannow"},
    {&Endpoints::bucket, "BUCKET", "https://bucket.tindrel.example", "/bucket"},
    {&Endpoints::website, "WEBSITE", "https://www.tindrel.example", "/website"},
    {&Endpoints::support, "SUPPORT", "https://www.tindrel.example/support", "/website/support"},
    {&Endpoints::designer, "DESIGNER", "https://www.tindrel.example/design", "/website/design"},
    {&Endpoints::tickerLogos, "TICKER_LOGOS", "https://logos.tindrel.example", "/logos"},
    {&Endpoints::broker, "BROKER", "https://broker.tindrel.example", "/broker"},
    {&Endpoints::brokerData, "BROKER_DATA", "https://data.tindrel.example", "/broker"},
    {&Endpoints::equityData, "EQUITY_DATA", "https://equities.tindrel.example", "/broker"},
    {&Endpoints::webSearch, "WEB_SEARCH", "https://search.tindrel.example/search", "/website/search"},
    {&Endpoints::modelHub, "MODEL_HUB", "https://huggingface.co", "/hub"},
    {&Endpoints::map, "MAP", "https://maps.tindrel.example/satellite.json", "/map/satellite.json"},
    {&Endpoints::places, "PLACES", "https://maps.tindrel.example/places", "/map/places"},
};

// Paths are added to these addresses: a slash at the end would be there twice.
static QString withoutSlash(QString address)
{
    while (address.endsWith('/'))
        address.chop(1);
    return address;
}

// A relative text such as "elsewhere" is a valid QUrl too, so scheme and host are tested as well.
// `name` is the part after TINDREL_, so that the message names the variable to correct.
static QUrl checked(const QString &address, const char *name)
{
    const QUrl url(address, QUrl::StrictMode);
    const bool isAllowed = url.scheme() == "https" || (url.scheme() == "http" && isLoopback(url));
    if (!url.isValid() || url.host().isEmpty() || !isAllowed)
        throw Error(
            QString("TINDREL_%1 must be an https address, or an http address on this machine.").arg(name));
    return url;
}

Endpoints Endpoints::current()
{
    // Unset and empty are the same here. The slash goes before the local paths are added, as these
    // bring their own.
    const QString service = withoutSlash(qEnvironmentVariable("TINDREL_SERVICE"));
    Endpoints endpoints;
    for (const Host &host : hosts) {
        const QString standard = service.isEmpty() ? QString(host.address) : service + host.local;
        const QByteArray variable = QByteArray("TINDREL_") + host.name;
        endpoints.*host.member = checked(withoutSlash(qEnvironmentVariable(variable, standard)), host.name);
    }
    return endpoints;
}

std::optional<QUrl> Endpoints::tickerLogo(const QString &symbol) const
{
    if (symbol.isEmpty())
        return std::nullopt;
    // Encoded so that a symbol stays one segment of the path: "A/B" becomes "A%2FB".
    const QString name = QString::fromLatin1(QUrl::toPercentEncoding(symbol));
    return QUrl(tickerLogos.toString() + "/iex/api/logos/" + name + ".png");
}

// The path has to begin with a slash, because the origin ends without one. Strict mode makes a
// malformed path an invalid URL instead of repairing it.
QUrl Endpoints::apiPath(const QString &path) const
{
    return QUrl(api.toString() + path, QUrl::StrictMode);
}

QUrl Endpoints::socketPath(const QString &path) const
{
    QUrl url = apiPath(path);
    // In a set made by current(), whatever is not https is http on this machine, so ws is left for
    // that alone.
    url.setScheme(url.scheme() == "https" ? "wss" : "ws");
    return url;
}

} // namespace tindrel
