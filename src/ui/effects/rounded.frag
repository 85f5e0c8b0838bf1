#version 440
#extension GL_GOOGLE_include_directive : enable
#include "corners.glsl"

// Shows a part of the source within rounded corners.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
    vec4 radii;
    vec4 part; // x, y, width and height within the source, from 0 to 1
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec4 color = texture(source, part.xy + qt_TexCoord0 * part.zw);
    fragColor = color * withinCorners(qt_TexCoord0, size, radii) * qt_Opacity;
}
