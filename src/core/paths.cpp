/*
 * Gives the application's folders below the user's standard data and cache locations, and creates
 * each one when it is asked for.
 */
#include "core/paths.h"

#include "core/files.h"

#include <QStandardPaths>

namespace tindrel::paths
{

static QString folder(QStandardPaths::StandardLocation location, const QString &name)
{
    const QString path = QStandardPaths::writableLocation(location) + "/tindrel" + name;
    // The result isn't looked at: the path is returned even if the folder couldn't be made.
    makeFolder(path);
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
