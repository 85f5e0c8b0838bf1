#pragma once

#include "core/log.h"

namespace tindrel
{

Q_DECLARE_LOGGING_CATEGORY(lcAssistant)

} // namespace tindrel
