#pragma once

#include <QString>

// The application's own folders. Whatever clears content clears these and no others.
namespace tindrel::paths
{

QString documents(); // pictures, videos and chats that the user made
QString library();   // downloaded models and what belongs to them
QString state();     // settings and small records
QString cache();     // can be cleared at any time

} // namespace tindrel::paths
