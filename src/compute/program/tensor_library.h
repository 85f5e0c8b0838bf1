#pragma once

#include "compute/program/operations/operations.h"

namespace tindrel::compute
{

// Opened when it is first asked for. Throws ModelError.
const Operations &tensorLibrary();

} // namespace tindrel::compute
