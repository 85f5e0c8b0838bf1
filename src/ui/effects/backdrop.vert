#version 440

layout(location = 0) in vec4 position;
layout(location = 1) in vec2 corner;
layout(location = 0) out vec2 place;
layout(location = 1) out vec2 behind;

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

void main()
{
    place = corner;
    behind = part.xy + (toScene * position).xy / sceneSize * part.zw;
    gl_Position = matrix * position;
}
