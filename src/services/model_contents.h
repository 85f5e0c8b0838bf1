#pragma once

#include <QString>
#include <functional>

namespace tindrel
{

// Downloaded models may be damaged while they lie on the disk. Whoever installs one keeps what its files hold,
// after it was checked; whoever can't run it asks whether they still do. Both read all files: not for the main
// thread.
void rememberContents(const QString &folder);

// Removes the model when its files have changed, so that it can be downloaded again. Returns whether it did.
// Where nothing tells what they held, as after a removal that was interrupted, it goes when `load` throws a
// ModelError. It stays while files can't be read, or memory is too little: that may pass.
bool removeDamagedModel(const QString &folder, const std::function<void(const QString &)> &load);

} // namespace tindrel
