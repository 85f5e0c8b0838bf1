// How much of a pixel lies within a rectangle with rounded corners. `place` runs from 0 to 1 along both sides; the
// radii are those of the top left, top right, bottom right and bottom left corner.
float withinCorners(vec2 place, vec2 size, vec4 radii)
{
    vec2 point = (place - 0.5) * size;
    vec2 side = point.x < 0.0 ? radii.xw : radii.yz;
    float radius = min(point.y < 0.0 ? side.x : side.y, min(size.x, size.y) * 0.5);
    vec2 beyond = abs(point) - size * 0.5 + radius;
    float distance = length(max(beyond, 0.0)) + min(max(beyond.x, beyond.y), 0.0) - radius;
    return clamp(0.5 - distance / fwidth(distance), 0.0, 1.0);
}
