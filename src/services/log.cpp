/*
 * Defines the services' logging categories, with the names that filter rules match.
 */
#include "services/log.h"

namespace tindrel
{

Q_LOGGING_CATEGORY(lcSession, "Session")
Q_LOGGING_CATEGORY(lcHeartbeat, "Heartbeat")
Q_LOGGING_CATEGORY(lcDiffusion, "QSD")
Q_LOGGING_CATEGORY(lcGame, "Game")

} // namespace tindrel
