/*
 * Builds a QFont from a text style and the choices of design, weight, kerning and slant.
 * Type::font uses the numbers of the enums as places in the two tables here, and families names
 * the fonts to try.
 */
#include "ui/theme/type.h"

#include <array>

namespace tindrel
{

namespace
{

struct StyleFigures {
    int pixelSize;
    QFont::Weight weight;
};

// In the order of Type::Style: Headline is 4 and finds 14 pixels and DemiBold. A new style needs
// its entry at the same place.
constexpr std::array<StyleFigures, 11> styles{{
    {28, QFont::Normal},   // LargeTitle
    {23, QFont::Normal},   // Title
    {19, QFont::Normal},   // Title2
    {16, QFont::Normal},   // Title3
    {14, QFont::DemiBold}, // Headline
    {14, QFont::Normal},   // Body
    {13, QFont::Normal},   // Callout
    {12, QFont::Normal},   // Subheadline
    {11, QFont::Normal},   // Footnote
    {11, QFont::Normal},   // Caption
    {10, QFont::Medium},   // Caption2
}};

// Pixels added to each letter, in the order of Type::Kerning.
constexpr std::array<qreal, 3> kernings{-0.24, 0, 0.24};

// Qt takes the first family that is installed, so the generic name stands last.
QStringList families(Type::Design design)
{
    switch (design) {
    case Type::Serif:
        return {"Noto Serif", "DejaVu Serif", "serif"};
    case Type::Monospaced:
        return {"JetBrains Mono", "DejaVu Sans Mono", "monospace"};
    case Type::Rounded:
        return {"Quicksand", "Inter", "sans-serif"};
    case Type::Sans:
        break;
    }
    return {"Inter", "DejaVu Sans", "sans-serif"};
}

} // namespace

QFont Type::font(Style style, Design design, int weight, Kerning kerning, bool italic)
{
    // Throws for a number outside the enum, where plain brackets would read past the table.
    const StyleFigures &figures = styles.at(style);
    QFont font;
    font.setFamilies(families(design));
    font.setPixelSize(figures.pixelSize);
    // No QFont weight is 0, so StyleWeight cannot be mistaken for one.
    font.setWeight(weight == StyleWeight ? figures.weight : QFont::Weight(weight));
    font.setLetterSpacing(QFont::AbsoluteSpacing, kernings.at(kerning));
    font.setItalic(italic);
    return font;
}

} // namespace tindrel
