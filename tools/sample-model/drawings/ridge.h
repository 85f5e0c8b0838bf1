#pragma once

#include "painting.h"

#include <vector>

namespace tindrel::drawings
{

struct RidgeShape {
    float top = 0.5F;        // where the middle of the outline lies
    float height = 0.1F;     // how far it rises and falls
    float width = 0.5F;      // of one hill
    float ruggedness = 0.5F; // 0: rolling downs, 1: rocks
    int seed = 1;
};

// The outline of a row of hills. Worked out once for the whole width of the canvas.
class Ridge
{
public:
    Ridge(const RidgeShape &shape, const Canvas &canvas);

    float at(float x) const; // the y of the outline

private:
    float m_left;
    float m_step;
    std::vector<float> m_outline;
};

// A row of firs along a ridge.
struct Firs {
    float height = 0.08F;
    float spacing = 0.03F;
    int seed = 1;

    // How far it is to the nearest tree's edge; negative inside.
    float distance(Point p, const Ridge &ground) const;
};

} // namespace tindrel::drawings
