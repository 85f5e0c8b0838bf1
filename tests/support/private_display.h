#pragma once

#include <QtGlobal>

namespace tindrel::tests
{

// A virtual screen of our own, so that tests running side by side never take each other's focus.
class PrivateDisplay
{
public:
    PrivateDisplay();
    ~PrivateDisplay();

private:
    qint64 m_server = 0;
};

} // namespace tindrel::tests
