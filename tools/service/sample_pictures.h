#pragma once

#include <QImage>

namespace tindrel::service
{

// A landscape of its own for each number: hills in the mist, a lake, a night sky.
QImage samplePicture(int number, const QSize &size);

// What somebody may have typed to get it.
QString samplePrompt(int number);

} // namespace tindrel::service
