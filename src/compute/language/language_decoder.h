#pragma once

#include "compute/language/decoder_weights.h"
#include "compute/language/token_memory.h"

namespace tindrel::compute
{

// The network of a published language model. It reads a text token by token, or many at once, and says after
// each piece what may come next. Weights that were published packed stay so; the memory grows with the text.
class LanguageDecoder
{
public:
    // Throws ModelError when the folder holds no such model, or not all of it.
    explicit LanguageDecoder(const std::filesystem::path &folder);

    // The same for whoever wants to know without loading anything. Returns what the weights take in memory.
    static size_t check(const std::filesystem::path &folder);

    const DecoderConfiguration &configuration() const { return m_configuration; }

    // The score of every token of the vocabulary as the next one. Continues what was read before.
    std::vector<float> read(std::span<const int> tokens);
    void forget() { m_memory.clear(); }

private:
    struct Layer {
        std::vector<float> inputNorm, outputNorm;
        WeightMatrix attention, attended, gates, gated;
    };
    struct Work;
    struct Sources;

    void readPiece(std::span<const int> tokens, Work &work);
    void attend(int64_t layer, Work &work);

    DecoderConfiguration m_configuration;
    DecoderWeights m_weights;
    std::vector<Layer> m_layers;
    std::vector<float> m_norm;
    WeightMatrix m_output;
    TokenMemory m_memory;
};

} // namespace tindrel::compute
