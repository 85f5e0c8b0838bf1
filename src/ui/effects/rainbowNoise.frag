#version 440

layout(location = 0) in vec2 qt_TexCoord0;
layout(location = 0) out vec4 fragColor;

layout(std140, binding = 0) uniform buf {
    mat4 qt_Matrix;
    float qt_Opacity;
    float time; // seconds
};

float random(vec2 cell)
{
    return fract(sin(dot(cell, vec2(127.1, 311.7))) * 43758.5453);
}

float noise(vec2 place)
{
    vec2 cell = floor(place);
    vec2 within = smoothstep(0.0, 1.0, fract(place));
    return mix(mix(random(cell), random(cell + vec2(1, 0)), within.x),
               mix(random(cell + vec2(0, 1)), random(cell + vec2(1, 1)), within.x), within.y);
}

void main()
{
    vec2 place = qt_TexCoord0 * 2.5;
    float drift = time * 0.12;
    float warp = noise(place + drift) + 0.5 * noise(place * 2.0 - drift);
    float hue = noise(place + 2.0 * warp + drift) + drift * 0.5;
    vec3 color = 0.62 + 0.38 * cos(6.28318 * (hue + vec3(0.0, 0.33, 0.67)));
    float grain = (random(gl_FragCoord.xy + fract(time)) - 0.5) * 0.04;
    fragColor = vec4(color + grain, 1.0) * qt_Opacity;
}
