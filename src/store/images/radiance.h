#pragma once

#include <QImage>

namespace tindrel::images
{

// Radiance pictures (.hdr) hold light as it was measured; they come back as a screen shows them.
bool isRadiance(const QString &file);
QImage readRadiance(const QString &file); // throws an Error

} // namespace tindrel::images
