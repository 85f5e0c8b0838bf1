#include "net/log.h"

namespace tindrel
{

Q_LOGGING_CATEGORY(lcNetwork, "Network")

} // namespace tindrel
