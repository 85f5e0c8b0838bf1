#pragma once

#include <QUrl>

namespace tindrel
{

// Where the service is. Requests, live channels and the account's place in the keychain follow from one
// origin.
class ServiceAddress
{
public:
    // The origin in TINDREL_SERVICE, such as "https://api.example.org"; without one the service on this
    // machine.
    static ServiceAddress configured();

    explicit ServiceAddress(QUrl origin);

    const QUrl &baseURL() const { return m_origin; }
    QString apiHost() const; // with its port, unless that is the usual one
    QUrl live(const QString &path) const;

    // Pages for people.
    QUrl termsURL() const { return page("/terms"); }
    QUrl privacyURL() const { return page("/privacy"); }

private:
    QUrl page(const QString &path) const;

    QUrl m_origin;
};

} // namespace tindrel
