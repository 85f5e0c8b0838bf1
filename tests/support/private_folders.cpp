/*
 * Makes a folder for each variable below a temporary root and sets the variable to it. Construct
 * it before anything reads them.
 */
#include "support/private_folders.h"

#include <QDir>

namespace tindrel::tests
{

PrivateFolders::PrivateFolders()
{
    const QDir root(m_root.path());
    const std::pair<const char *, const char *> folders[] = {
        {"HOME", "home"},           {"TMPDIR", "temporary"},     {"XDG_CONFIG_HOME", "config"},
        {"XDG_DATA_HOME", "data"},  {"XDG_CACHE_HOME", "cache"}, {"XDG_STATE_HOME", "state"},
        {"XDG_RUNTIME_DIR", "run"},
    };
    for (const auto &[variable, name] : folders) {
        root.mkpath(name);
        qputenv(variable, root.filePath(name).toUtf8());
    }
    qputenv("LC_ALL", "C.UTF-8");
    qunsetenv("TINDREL_SERVICE"); // of whoever tries the application by hand meanwhile
    // The XDG rules want the runtime folder open to its owner alone.
    QFile::setPermissions(root.filePath("run"), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

} // namespace tindrel::tests
