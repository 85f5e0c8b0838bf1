#version 440
#extension GL_GOOGLE_include_directive : enable
#include "disc.glsl"

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 pixels;
    float reach;
};
layout(binding = 1) uniform sampler2D picture;

void main()
{
    vec4 color = averageAround(picture, qt_TexCoord0, reach / pixels);
    float gray = dot(color.rgb, vec3(0.2126, 0.7152, 0.0722));
    color.rgb = clamp(mix(vec3(gray), color.rgb, 1.5), 0.0, color.a);
    fragColor = color * qt_Opacity;
}
