#pragma once

namespace tindrel
{

// Writes how much is done, 0 … 1, on the application's icon, as docks and lists of windows show it.
void showDockIconProgress(double fraction);

} // namespace tindrel
