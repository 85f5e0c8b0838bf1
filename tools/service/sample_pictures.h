#pragma once

#include <QImage>

namespace tindrel::service
{

// One of the sample model's drawings for each number.
QImage samplePicture(int number, const QSize &size);

// What somebody may have typed to get it.
QString samplePrompt(int number);

} // namespace tindrel::service
