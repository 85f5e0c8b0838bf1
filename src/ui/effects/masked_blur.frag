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
};
layout(binding = 1) uniform sampler2D source;
layout(binding = 2) uniform sampler2D mask;

void main()
{
    float share = texture(mask, qt_TexCoord0).a;
    fragColor = averageAround(source, qt_TexCoord0, radius * share / size) * qt_Opacity;
}
