#pragma once

#include <QString>

namespace tindrel
{

// Downloaded models may be damaged while they lie on the disk. Whoever installs one keeps what its files hold,
// after it was checked; whoever can't run it asks whether they still do. Both read all files: not for the main
// thread.
void rememberContents(const QString &folder);

// Removes the model when its files have changed, so that it can be downloaded again. Returns whether it did.
bool removeDamagedModel(const QString &folder);

} // namespace tindrel
