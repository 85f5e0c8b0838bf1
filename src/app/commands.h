#pragma once

#include "services/command_palette.h"

namespace tindrel
{

class Application;

// What the command palette offers: every command whose page exists, and people found by their name.
QList<PaletteEntry> commands(Application &app);
QCoro::Task<QList<PaletteEntry>> findPeople(Application &app, QString text);

} // namespace tindrel
