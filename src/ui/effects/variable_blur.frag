#version 440
#extension GL_GOOGLE_include_directive : enable
#include "disc.glsl"

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
    float radius;
    float offset;
    float interpolation;
    int direction; // down, up, right, left
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    float way = direction < 2 ? qt_TexCoord0.y : qt_TexCoord0.x;
    if (direction == 1 || direction == 3)
        way = 1.0 - way;
    float share = clamp((way - offset) / max(interpolation, 0.0001), 0.0, 1.0);
    fragColor = averageAround(source, qt_TexCoord0, radius * share / size) * qt_Opacity;
}
