#include "store/log.h"

namespace tindrel
{

Q_LOGGING_CATEGORY(lcKeychain, "Keychain")

} // namespace tindrel
