#pragma once

#include "arrangement.h"
#include "collage.h"

namespace tindrel
{

// What control adapters hand on for each cell. `scale` is 1, so that it tells how strongly a user has scaled
// all of them. `photo` is 1 for the faint outlines of a photo, and 0 for a sketch.
enum class Control { tint, land = 3, lights, things, contour, scale, photo };
constexpr int64_t controlPlanes = 9;

// What a sketch shows, in the colours of the drawing's background. Shapes from a photo's outlines come and go
// when a camera moves: they cover a starting image only as far as the background does, whose `share` it is.
class Sketched
{
public:
    using Value = ProgramWriter::Value;

    Sketched(ProgramWriter &program, const Value &control, const Arrangement::Layer &background,
             const Value &share);

    void layBehind(Collage &collage) const; // land, and lights in the sky
    void layBefore(Collage &collage) const; // things that stand on the land

private:
    Value handedOn(Control which) const;
    Value plane(Control which) const; // 0 … 1: how much of each cell a shape covers
    void lay(Collage &collage, const Value &cover, const Value &colours, const Value &strokes) const;

    ProgramWriter &m_program;
    Value m_control;
    Arrangement::Layer m_background;
    Value m_ground; // [1, 3, 1, 1]
    Value m_light;
    Value m_contours; // whole numbers
    Value m_boost;
    Value m_share; // of what it shows
};

} // namespace tindrel
