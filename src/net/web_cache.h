#pragma once

#include <QNetworkDiskCache>

namespace tindrel
{

// Copies of what is on the web, for a QNetworkAccessManager. Its folder may be removed at any time: what was in
// it is fetched anew.
class WebCache : public QNetworkDiskCache
{
public:
    WebCache(const QString &folder, qint64 mostBytes, QObject *parent);

    QNetworkCacheMetaData metaData(const QUrl &address) override; // the first question of each request
};

} // namespace tindrel
