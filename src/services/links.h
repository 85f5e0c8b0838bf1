/*
 * Puts together the addresses that QML pages open, from the endpoints that were current when the
 * object was made. Some are a path below a host, others an endpoint as it stands.
 */
#pragma once

#include "core/endpoints.h"

#include <QObject>
#include <QtQmlIntegration>

namespace tindrel
{

// Pages of the product's web site, opened with Presenter.showWebsite(Links.terms).
class Links : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    Q_PROPERTY(QUrl terms READ terms CONSTANT)
    Q_PROPERTY(QUrl privacy READ privacy CONSTANT)
    Q_PROPERTY(QUrl aiSafety READ aiSafety CONSTANT)
    Q_PROPERTY(QUrl help READ help CONSTANT)
    Q_PROPERTY(QUrl designer READ designer CONSTANT)
    Q_PROPERTY(QString chatKeysHost READ chatKeysHost CONSTANT)
    Q_PROPERTY(QUrl introduction READ introduction CONSTANT) // a video

public:
    QUrl terms() const { return page("/terms"); }
    QUrl privacy() const { return page("/privacy"); }
    QUrl aiSafety() const { return page("/aisafety"); }
    QUrl help() const { return m_endpoints.support; }
    QUrl designer() const { return m_endpoints.designer; }
    // The host name alone, without scheme or path.
    QString chatKeysHost() const { return QUrl(Endpoints::chatServiceKeys).host(); }
    QUrl introduction() const { return below(m_endpoints.content, "/introduction.mp4"); }

private:
    // Joins plain text, so `path` brings its own leading slash and `host` must not end with one.
    static QUrl below(const QUrl &host, const QString &path) { return QUrl(host.toString() + path); }
    QUrl page(const QString &path) const { return below(m_endpoints.website, path); }

    // Taken once and const, so the properties keep their promise of being CONSTANT.
    const Endpoints m_endpoints = Endpoints::current();
};

} // namespace tindrel
