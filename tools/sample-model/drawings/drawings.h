#pragma once

#include "painting.h"

#include <string>
#include <vector>

// The pictures that the sample model knows.
namespace tindrel::drawings
{

struct Variant {
    std::string moods;        // the words that a prompt can ask for it with
    std::string prompt;       // one that gives this drawing
    std::string subject = {}; // one of the motif's words, for what only some of its drawings show
};

struct Motif {
    std::string name;
    std::vector<std::string> words; // by which a prompt names it; their plurals do so too
    std::vector<std::string> hints; // words that mean it when nothing else is named
    std::vector<Variant> variants;
    Painter (*painter)(int variant, const Canvas &canvas);
};

const std::vector<Motif> &motifs();
std::string pluralOf(const std::string &word);

// Row by row from the top; colours as stored in a file, 0 … 1.
struct Picture {
    int width = 0;
    int height = 0;
    std::vector<Colour> pixels;
};

Picture draw(const Motif &motif, int variant, int width, int height, const Layers &layers = {});

Painter hills(int variant, const Canvas &canvas);
Painter sea(int variant, const Canvas &canvas);
Painter flower(int variant, const Canvas &canvas);
Painter city(int variant, const Canvas &canvas);
Painter nightSky(int variant, const Canvas &canvas);
Painter forest(int variant, const Canvas &canvas);

} // namespace tindrel::drawings
