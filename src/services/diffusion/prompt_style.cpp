#include "services/diffusion/prompt_style.h"

namespace tindrel
{

// In the order of the enumeration.
const QList<Swizzle> &allSwizzles()
{
    static const QList<Swizzle> swizzles = {
        {"Photo Realistic Wide Angle", "Sony a9 28mm wide angle 4K photo"},
        {"Photo Realistic", "Sony a9 high resolution photo"},
        {"Portrait", "Sony a9 portrait, f1.8, 50mm photo"},
        {"Fisheye", "Sony a9 fisheye ultra wide angle 4K photo"},
        {"Digital Art", "Digital Art, trending on ArtStation"},
        {"Vaporwave Art", "Vaporwave Art"},
        {"Gothic Art", "Gothic Art"},
        {"Cyberpunk", "Cyberpunk style, trending on Artstation"},
        {"Steampunk", "Steampunk style, trending on Artstation"},
        {"Street Art", "Street Art"},
        {"Pencil Sketch", "Pencil Sketch"},
        {"Political Cartoon", "Political cartoon from U.S. Newspaper"},
        {"By Katsushika Hokusai", "By Katsushika Hokusai"},
        {"By Johannes Vermeer", "By Johannes Vermeer"},
        {"By William Turner", "By William Turner"},
        {"By Claude Monet", "By Claude Monet"},
        {"By Vincent van Gogh", "By Vincent van Gogh"},
        {"By Gustav Klimt", "By Gustav Klimt"},
        {"By Wassily Kandinsky", "By Wassily Kandinsky"},
        {"Oil Canvas", "Oil Canvas"},
        {"Acrylic Canvas", "Acrylic Canvas"},
        {"Charcoal Canvas", "Charcoal Canvas"},
        {"Pastel Canvas", "Pastel Canvas"},
        {"Blacklight Art", "Glowing Blacklight Art, Black Light, Trippy"},
        {"leave empty", ""},
    };
    return swizzles;
}

Swizzle swizzleOf(DreamAppendage style)
{
    return allSwizzles().at(int(style));
}

} // namespace tindrel
