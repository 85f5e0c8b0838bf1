#version 440

// One direction of a Gaussian blur with a standard deviation of about five texels.

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    vec2 texel; // the way to the next texel
};
layout(binding = 1) uniform sampler2D source;

// Each tap lies between two texels and so weighs both.
const int taps = 7;
const float distances[taps] = float[](1.485, 3.4651, 5.4452, 7.4256, 9.4061, 11.387, 13.3682);
const float weights[taps] = float[](0.15242, 0.12504, 0.08755, 0.05232, 0.02669, 0.01162, 0.00432);

void main()
{
    vec4 sum = texture(source, qt_TexCoord0) * 0.08008;
    for (int i = 0; i < taps; ++i) {
        vec2 way = texel * distances[i];
        sum += (texture(source, qt_TexCoord0 + way) + texture(source, qt_TexCoord0 - way)) * weights[i];
    }
    fragColor = sum * qt_Opacity;
}
