#include "net/service_address.h"

#include "core/error.h"

namespace tindrel
{

static constexpr auto localService = "http://127.0.0.1:8480";

ServiceAddress ServiceAddress::configured()
{
    return ServiceAddress(QUrl(qEnvironmentVariable("TINDREL_SERVICE", localService)));
}

ServiceAddress::ServiceAddress(QUrl origin) : m_origin(std::move(origin))
{
    const bool web = m_origin.scheme() == "https" || m_origin.scheme() == "http";
    if (!web || m_origin.host().isEmpty())
        throw Error(QString("\"%1\" is no address of a service. Expected one such as https://api.example.org")
                        .arg(m_origin.toDisplayString()));
    m_origin = m_origin.adjusted(QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment);
}

QString ServiceAddress::apiHost() const
{
    return m_origin.port() < 0 ? m_origin.host() : QString("%1:%2").arg(m_origin.host()).arg(m_origin.port());
}

QUrl ServiceAddress::live(const QString &path) const
{
    QUrl address = page(path);
    address.setScheme(m_origin.scheme() == "https" ? "wss" : "ws");
    return address;
}

QUrl ServiceAddress::page(const QString &path) const
{
    QUrl address = m_origin;
    address.setPath(path);
    return address;
}

} // namespace tindrel
