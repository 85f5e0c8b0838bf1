#pragma once

#include "core/error.h"

namespace tindrel
{

class DiskFull : public Error
{
public:
    using Error::Error;
};

// Throws DiskFull when the disk that holds the folder has no room for so many more bytes. `work` is what
// needs them: "unpacking".
void requireSpace(const QString &folder, qint64 bytes, const QString &work);

} // namespace tindrel
