#pragma once

#include "arrangement.h"
#include "collage.h"

namespace tindrel
{

// What control adapters hand on for each cell. The last plane is 1, so that it tells how strongly a user has
// scaled all of them.
enum class Control { tint, land = 3, lights, things, contour, scale };
constexpr int64_t controlPlanes = 8;

// What a sketch shows, in the colours of the drawing's background.
class Sketched
{
public:
    using Value = ProgramWriter::Value;

    Sketched(ProgramWriter &program, const Value &control, const Arrangement::Layer &background);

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
};

} // namespace tindrel
