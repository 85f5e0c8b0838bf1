#pragma once

#include "services/command_palette.h"

namespace tindrel
{

class Application;

// What the command palette offers: every command, what the text itself may name, and what a
// search finds.
QList<PaletteEntry> commands(Application &app, const QString &query);
QCoro::Task<QList<PaletteEntry>> searchResults(Application &app, QString text);

} // namespace tindrel
