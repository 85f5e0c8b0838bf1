#pragma once

#include "core/disk_space.h"

#include <functional>
#include <stop_token>

namespace tindrel
{

struct UnpackControl {
    std::function<void(qint64 done, qint64 total)> progress = [](qint64, qint64) {}; // in bytes, unpacked
    std::stop_token stop = {};
};

// Unpacks a ZIP archive into a folder that isn't there yet, whole or not at all, and on disk when this
// returns; every entry's checksum is compared. `check` looks at the files before the folder takes its place,
// and refuses them by throwing. Refuses entries that lead out of the folder, links, and those larger than the
// archive says. Throws an Error, and DiskFull before it begins. It blocks: not for the main thread.
void unpackArchive(
    const QString &archive, const QString &folder, const UnpackControl &control = {},
    const std::function<void(const QString &unpacked)> &check = [](const QString &) {});

} // namespace tindrel
