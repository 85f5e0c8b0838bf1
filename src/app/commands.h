#pragma once

#include "services/command_palette.h"

namespace tindrel
{

class Application;

// What the command palette offers: every command whose page exists, and what a search finds.
QList<PaletteEntry> commands(Application &app);
QCoro::Task<QList<PaletteEntry>> searchResults(Application &app, QString text);

} // namespace tindrel
