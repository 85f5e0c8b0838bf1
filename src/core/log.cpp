/*
 * Defines two log categories and a line format that brackets only named categories.
 */
#include "core/log.h"

namespace tindrel
{

Q_LOGGING_CATEGORY(lcRecords, "Records")
Q_LOGGING_CATEGORY(lcSettings, "StoredSetting")

void installLogFormat()
{
    qSetMessagePattern("%{if-category}[%{category}] %{endif}%{message}");
}

} // namespace tindrel
