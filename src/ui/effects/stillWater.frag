#version 440

// The content, as a calm surface mirrors it.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 size;
    float time; // seconds
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    const float height = 2.5; // of the waves, in pixels
    vec2 place = qt_TexCoord0 * size;
    vec2 wave = vec2(sin(place.y * 0.11 + time * 1.7), cos(place.x * 0.05 + place.y * 0.07 + time * 1.1));
    fragColor = texture(source, qt_TexCoord0 + height * wave / size) * qt_Opacity;
}
