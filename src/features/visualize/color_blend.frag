#version 440

// Lays a colour over the source: what is dark in it becomes darker, what is light becomes lighter.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float strength;
    vec4 color;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    vec3 ground = texture(source, qt_TexCoord0).rgb;
    vec3 dark = 2.0 * ground * color.rgb;
    vec3 light = 1.0 - 2.0 * (1.0 - ground) * (1.0 - color.rgb);
    vec3 blended = mix(dark, light, step(0.5, ground));
    fragColor = vec4(mix(ground, blended, strength), 1.0) * qt_Opacity;
}
