/*
 * Computes the matrix that turns three colours back into four latent channels, from the preview
 * factors F that turn latents into colours.
 */
#include "latent_space.h"

#include <cstddef>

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

const LatentSpace xlSpace{{{{0.4081F, 0.4462F, 0.4720F},
                            {-0.2857F, 0.03167F, -0.03883F},
                            {0.07361F, 0.1338F, -0.002297F},
                            {-0.4095F, -0.2171F, -0.2211F}}},
                          0.13025F};

// The pseudo-inverse: F (FᵀF)⁻¹, with the inverse written out by cross products.
std::array<std::array<float, 3>, 4> LatentSpace::fromColour() const
{
    // FᵀF, which is symmetric: entry i, j sums the products of colours i and j over the four
    // channels.
    std::array<Row, 3> square{};
    for (size_t i = 0; i < 3; ++i) {
        for (size_t j = 0; j < 3; ++j) {
            for (const auto &row : toColour) {
                square[i][j] += row[i] * row[j];
            }
        }
    }
    // Because the square is symmetric, so is its adjugate, and these cross products serve as rows
    // and columns alike.
    const std::array<Row, 3> adjugate{cross(square[1], square[2]), cross(square[2], square[0]),
                                      cross(square[0], square[1])};
    // Expanded along the first row. It is 0, and the matrix has no inverse, if one colour's
    // factors are a combination of the others'.
    const float determinant = dot(square[0], adjugate[0]);
    std::array<Row, 4> result{};
    for (size_t channel = 0; channel < 4; ++channel) {
        for (size_t colour = 0; colour < 3; ++colour) {
            result[channel][colour] = dot(toColour[channel], adjugate[colour]) / determinant;
        }
    }
    return result;
}

} // namespace tindrel
