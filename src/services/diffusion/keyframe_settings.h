#pragma once

#include "store/images/droste.h"

namespace tindrel
{

// How the camera moves from one frame of a video to the next.
struct KeyframeSettings {
    QSizeF offset{0, 0}; // to the right and up, in pixels; what leaves on one side comes back on the other
    double zoom = 1;
    bool incrementSeed = false; // the next frame gets the next seed
    std::optional<double> rotationDegrees;
    double bubbleDistortion = 0;
    QSizeF skew{0, 0}; // in degrees
    std::optional<Droste> droste;
    bool operator==(const KeyframeSettings &) const = default;

    bool movesPicture() const;
    QImage apply(const QImage &image) const; // all but the Droste effect; safe on any thread

    // The move that leads as far as this one and `earlier` together.
    KeyframeSettings after(const KeyframeSettings &earlier) const;
};
BOOST_DESCRIBE_STRUCT(KeyframeSettings, (),
                      (offset, zoom, incrementSeed, rotationDegrees, bubbleDistortion, skew, droste))

} // namespace tindrel
