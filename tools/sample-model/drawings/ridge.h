#pragma once

#include "painting.h"

namespace tindrel::drawings
{

// The outline of a row of hills: how high the land stands at x.
struct Ridge {
    float top = 0.5F;        // where the middle of the outline lies
    float height = 0.1F;     // how far it rises and falls
    float width = 0.5F;      // of one hill
    float ruggedness = 0.5F; // 0: rolling downs, 1: rocks
    int seed = 1;

    float at(float x) const; // the y of the outline
};

// A row of firs along a ridge: the distance to the nearest tree's edge, negative inside.
struct Firs {
    float height = 0.08F;
    float spacing = 0.03F;
    int seed = 1;

    float distance(Point p, const Ridge &ground) const;
};

} // namespace tindrel::drawings
