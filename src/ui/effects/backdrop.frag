#version 440
#extension GL_GOOGLE_include_directive : enable
#include "corners.glsl"

// The part of the backdrop that lies behind a blur view, under its tint.

layout(location = 0) in vec2 place;
layout(location = 1) in vec2 behind;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 matrix;
    mat4 toScene;
    vec2 size;
    vec2 sceneSize;
    vec4 radii;
    vec4 part;
    vec4 tint;
    vec2 fade;
    float opacity;
};
layout(binding = 1) uniform sampler2D backdrop;

void main()
{
    vec4 color = tint + texture(backdrop, behind) * (1.0 - tint.a);
    fragColor = color * withinCorners(place, size, radii) * mix(fade.x, fade.y, place.y) * opacity;
}
