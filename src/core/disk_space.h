#pragma once

#include "core/error.h"

namespace tindrel
{

class DiskFull : public Error
{
public:
    using Error::Error;
};

// Throws a DiskFull unless the disk of this folder takes so many bytes more and still has room for what else
// is written meanwhile. `task` says what needs them: "unpacking".
void requireSpace(const QString &folder, qint64 bytes, const QString &task);

} // namespace tindrel
