// A soft average over a disc, whose points lie on a sunflower's spiral.
vec4 averageAround(sampler2D source, vec2 middle, vec2 reach)
{
    const int taps = 48;
    const float goldenAngle = 2.39996;
    vec4 sum = vec4(0.0);
    float weights = 0.0;
    for (int i = 0; i < taps; ++i) {
        float distance = sqrt((float(i) + 0.5) / float(taps));
        float angle = float(i) * goldenAngle;
        float weight = exp(-2.0 * distance * distance);
        sum += weight * texture(source, middle + reach * distance * vec2(cos(angle), sin(angle)));
        weights += weight;
    }
    return sum / weights;
}
