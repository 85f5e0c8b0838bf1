#pragma once

#include <QImage>
#include <QString>
#include <functional>

namespace tindrel
{

struct VideoFacts {
    double seconds = 0;
    int frameCount = 0; // as the file states it; 0 where it doesn't
    QSize size;
};

// Both throw an Error when the file holds no video that can be read.
VideoFacts factsOfVideo(const QString &file);

// Shows every frame with its time in seconds, until `show` returns false.
void readVideo(const QString &file, const std::function<bool(const QImage &frame, double time)> &show);

} // namespace tindrel
