#include "core/paths.h"

#include <QDir>
#include <QStandardPaths>

namespace tindrel::paths
{

static QString folder(QStandardPaths::StandardLocation location, const QString &name)
{
    const QString path = QStandardPaths::writableLocation(location) + "/tindrel" + name;
    QDir().mkpath(path);
    return path;
}

QString documents()
{
    return folder(QStandardPaths::GenericDataLocation, "/documents");
}

QString library()
{
    return folder(QStandardPaths::GenericDataLocation, "/library");
}

QString state()
{
    return folder(QStandardPaths::GenericDataLocation, "/state");
}

QString cache()
{
    return folder(QStandardPaths::GenericCacheLocation, "");
}

} // namespace tindrel::paths
