#pragma once

#include <QTemporaryDir>

namespace tindrel::tests
{

// Points home, settings, data, cache and runtime folders at a temporary place for the life of this object.
class PrivateFolders
{
public:
    PrivateFolders();

private:
    QTemporaryDir m_root;
};

} // namespace tindrel::tests
