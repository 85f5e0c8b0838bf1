/*
 * Declares the services' logging categories, so that several sources can share them.
 */
#pragma once

#include "core/log.h"

namespace tindrel
{

Q_DECLARE_LOGGING_CATEGORY(lcSession)
Q_DECLARE_LOGGING_CATEGORY(lcHeartbeat)
Q_DECLARE_LOGGING_CATEGORY(lcDiffusion)
Q_DECLARE_LOGGING_CATEGORY(lcGame)

} // namespace tindrel
