#pragma once

#include <QString>

// The application's own folders. Whatever clears content clears these and no others.
namespace tindrel::paths
{

QString documents(); // pictures, videos and chats that the user made
QString library();   // models that the user puts there; downloaded ones lie in the cache
QString state();     // settings and small records
QString cache();     // can be cleared at any time

} // namespace tindrel::paths
