#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace tindrel::compute::torch
{

struct DecoderSizes {
    int64_t layers, width, innerWidth, heads, keyHeads, vocabulary;
    int64_t window; // 0: none
    float epsilon;
};

// A matrix "NAME.weight" or a norm's factors, row by row.
using ReadWeights = std::function<std::vector<float>(const std::string &name, int64_t rows, int64_t columns)>;

// The scores of the token that follows the last one, computed with Torch's functions, all tokens at once.
std::vector<float> decode(const DecoderSizes &sizes, const ReadWeights &read,
                          const std::vector<int64_t> &tokens);

} // namespace tindrel::compute::torch
