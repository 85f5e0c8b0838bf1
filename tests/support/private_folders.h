#pragma once

#include <QTemporaryDir>

namespace tindrel::tests
{

// Points home, settings, data, cache, runtime and temporary folders at a temporary place for the life of this
// object.
class PrivateFolders
{
public:
    PrivateFolders();

private:
    QTemporaryDir m_root;
};

} // namespace tindrel::tests
