#include "latent_space.h"

#include <cmath>

namespace tindrel
{

namespace
{

using Row = std::array<float, 3>;

Row cross(const Row &a, const Row &b)
{
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

float dot(const Row &a, const Row &b)
{
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

} // namespace

const LatentSpace stableDiffusionSpace{{{{0.298F, 0.207F, 0.208F},
                                         {0.187F, 0.286F, 0.173F},
                                         {-0.158F, 0.189F, 0.264F},
                                         {-0.184F, -0.271F, -0.473F}}},
                                       0.18215F};

const LatentSpace xlSpace{{{{0.4081F, 0.4462F, 0.4720F},
                            {-0.2857F, 0.03167F, -0.03883F},
                            {0.07361F, 0.1338F, -0.002297F},
                            {-0.4095F, -0.2171F, -0.2211F}}},
                          0.13025F};

// The pseudo-inverse: F (FᵀF)⁻¹, with the inverse written out by cross products.
std::array<std::array<float, 3>, 4> LatentSpace::fromColour() const
{
    std::array<Row, 3> square{};
    for (size_t i = 0; i < 3; ++i) {
        for (size_t j = 0; j < 3; ++j) {
            for (const auto &row : toColour) {
                square[i][j] += row[i] * row[j];
            }
        }
    }
    const std::array<Row, 3> adjugate{cross(square[1], square[2]), cross(square[2], square[0]),
                                      cross(square[0], square[1])};
    const float determinant = dot(square[0], adjugate[0]);
    std::array<Row, 4> result{};
    for (size_t channel = 0; channel < 4; ++channel) {
        for (size_t colour = 0; colour < 3; ++colour) {
            result[channel][colour] = dot(toColour[channel], adjugate[colour]) / determinant;
        }
    }
    return result;
}

// What a cross product is in three dimensions.
std::array<float, 4> LatentSpace::hiddenDirection() const
{
    std::array<float, 4> direction{};
    float length = 0;
    for (size_t i = 0; i < 4; ++i) {
        const auto &a = toColour[(i + 1) % 4];
        const auto &b = toColour[(i + 2) % 4];
        const auto &c = toColour[(i + 3) % 4];
        direction[i] = dot(a, cross(b, c)) * (i % 2 == 0 ? 1.0F : -1.0F);
        length += direction[i] * direction[i];
    }
    for (auto &value : direction) {
        value /= std::sqrt(length);
    }
    return direction;
}

} // namespace tindrel
