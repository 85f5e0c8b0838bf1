#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

namespace tindrel::compute
{

// What the "config.json" of a published language model says of its network.
struct DecoderConfiguration {
    int64_t layers = 0;
    int64_t width = 0;      // of a token's state
    int64_t innerWidth = 0; // of the gated layers
    int64_t heads = 0;      // of queries
    int64_t keyHeads = 0;   // fewer, when several queries share their keys
    int64_t headWidth = 0;
    int64_t vocabulary = 0;  // tokens
    float epsilon = 1e-5F;   // of norms
    double turnBase = 10000; // of the angles that tell positions
    double turnScale = 1;
    std::optional<int64_t> window; // how many tokens attention reaches back
    std::vector<int> endTokens;    // after which an answer is complete

    // Throws ModelError, which names the file.
    static DecoderConfiguration fromFile(const std::filesystem::path &file);
};

} // namespace tindrel::compute
