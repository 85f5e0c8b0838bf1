#pragma once

#include <QTemporaryDir>

namespace tindrel::tests
{

// Points home, settings, data, cache, runtime and temporary folders at a temporary place for the life of this
// object, and texts and numbers at no locale, so that tests read the same on every machine.
class PrivateFolders
{
public:
    PrivateFolders();

private:
    QTemporaryDir m_root;
};

} // namespace tindrel::tests
