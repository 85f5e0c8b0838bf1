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

public:
    QUrl terms() const { return page("/terms"); }
    QUrl privacy() const { return page("/privacy"); }
    QUrl aiSafety() const { return page("/aisafety"); }
    QUrl help() const { return m_endpoints.support; }
    QUrl designer() const { return m_endpoints.designer; }

private:
    QUrl page(const QString &path) const
    {
        return QUrl(m_endpoints.website.toString(QUrl::StripTrailingSlash) + path);
    }

    const Endpoints m_endpoints = Endpoints::current();
};

} // namespace tindrel
