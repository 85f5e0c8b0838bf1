#pragma once

#include <QProcess>

namespace tindrel
{

// Makes a process the head of a family of its own: whatever it starts belongs to it. The family ends when
// endFamily() says so, when its head ends, and when this application does, however that happens. To be called
// before the process is started.
void headFamily(QProcess &process);
void endFamily(const QProcess &process);

} // namespace tindrel
