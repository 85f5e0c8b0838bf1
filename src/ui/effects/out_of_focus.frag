#version 440

// Each point with what lies a good pixel away from it.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec4 sum = texture(source, qt_TexCoord0);
    vec2 way = vec2(1.0, 0.5) / size;
    sum += texture(source, qt_TexCoord0 + way) + texture(source, qt_TexCoord0 - way);
    way = vec2(-0.5, 1.0) / size;
    sum += texture(source, qt_TexCoord0 + way) + texture(source, qt_TexCoord0 - way);
    fragColor = sum / 5.0 * qt_Opacity;
}
