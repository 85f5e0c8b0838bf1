#version 440

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;
layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float phase;
};
layout(binding = 1) uniform sampler2D source;

void main()
{
    // The gradient is three times as large as the content, so the band starts and ends outside of it.
    float place = (qt_TexCoord0.x + qt_TexCoord0.y) / 6.0 + 1.0 / 3.0;
    float band = max(0.0, 1.0 - abs(place - phase - 0.1) / 0.1);
    fragColor = texture(source, qt_TexCoord0) * mix(0.3, 1.0, band) * qt_Opacity;
}
