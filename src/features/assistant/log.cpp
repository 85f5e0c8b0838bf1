#include "features/assistant/log.h"

namespace tindrel
{

Q_LOGGING_CATEGORY(lcAssistant, "LLMEngine")

} // namespace tindrel
