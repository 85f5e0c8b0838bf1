#pragma once

#include "painting.h"

#include <initializer_list>

// Small figures, as distances to their edge: negative inside.
namespace tindrel::drawings
{

float disc(Point p, Point middle, float radius);
float polygon(Point p, std::initializer_list<Point> corners); // convex, clockwise on the sheet
float line(Point p, Point from, Point to, float width);
float wedge(Point p, Point from, Point to, float width, float endWidth);
// A bird far off, wings up.
float bird(Point p, Point middle, float span);
Point relative(Point p, Point origin, float scale);

} // namespace tindrel::drawings
