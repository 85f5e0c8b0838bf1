#pragma once

#include "core/record.h"

namespace tindrel
{

// Styles that can be added to a prompt, in the order in which they are offered.
enum class DreamAppendage {
    photoRealisticWideAngle,
    photoRealistic,
    portrait,
    fisheye,
    digitalArt,
    vaporwave,
    gothic,
    cyberpunk,
    steampunk,
    streetArt,
    pencilSketch,
    politicalCartoon,
    katsushikaHokusai,
    johannesVermeer,
    williamTurner,
    claudeMonet,
    vincentVanGogh,
    gustavKlimt,
    wassilyKandinsky,
    oilCanvas,
    acrylicCanvas,
    charcoal,
    pastel,
    blacklight,
    none
};
BOOST_DESCRIBE_ENUM(DreamAppendage, photoRealisticWideAngle, photoRealistic, portrait, fisheye, digitalArt,
                    vaporwave, gothic, cyberpunk, steampunk, streetArt, pencilSketch, politicalCartoon,
                    katsushikaHokusai, johannesVermeer, williamTurner, claudeMonet, vincentVanGogh,
                    gustavKlimt, wassilyKandinsky, oilCanvas, acrylicCanvas, charcoal, pastel, blacklight,
                    none)

// A modifier of prompts, as buttons show it and as prompts get it.
struct Swizzle {
    QString title;
    QString text;
};
Swizzle swizzleOf(DreamAppendage style);
const QList<Swizzle> &allSwizzles();

} // namespace tindrel
