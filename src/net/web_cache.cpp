#include "net/web_cache.h"

#include <QFileInfo>

namespace tindrel
{

WebCache::WebCache(const QString &folder, qint64 mostBytes, QObject *parent) : QNetworkDiskCache(parent)
{
    setMaximumCacheSize(mostBytes);
    setCacheDirectory(folder);
}

QNetworkCacheMetaData WebCache::metaData(const QUrl &address)
{
    if (!QFileInfo::exists(cacheDirectory())) {
        clear(); // it remembers the last file
        setCacheDirectory(cacheDirectory());
    }
    return QNetworkDiskCache::metaData(address);
}

} // namespace tindrel
