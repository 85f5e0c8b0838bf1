#pragma once

class QUrl;

namespace tindrel
{

// Opens a web page, a folder or a new e-mail with the program that the desktop has for it. False when it has none, as far
// as that is known: xdg-open doesn't tell.
bool openWithDesktop(const QUrl &url);

} // namespace tindrel
