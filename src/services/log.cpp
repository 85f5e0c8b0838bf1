#include "services/log.h"

namespace tindrel
{

Q_LOGGING_CATEGORY(lcSession, "Session")
Q_LOGGING_CATEGORY(lcHeartbeat, "Heartbeat")
Q_LOGGING_CATEGORY(lcDiffusion, "QSD")

} // namespace tindrel
