#pragma once

// Log lines carry the component's name in brackets. Never a token, a password, a code or an address with one.

#include <QLoggingCategory>

namespace tindrel
{

Q_DECLARE_LOGGING_CATEGORY(lcRecords)
Q_DECLARE_LOGGING_CATEGORY(lcSettings)

// Plain lines on the console: "[Heartbeat] Connecting".
void installLogFormat();

} // namespace tindrel
