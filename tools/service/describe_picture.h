#pragma once

#include <QImage>

namespace tindrel::service
{

// The prompt of the sample model's drawing that the picture shows; of any other picture its colours and
// brightness.
QString describePicture(const QImage &picture);

} // namespace tindrel::service
