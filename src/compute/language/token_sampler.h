#pragma once

#include <optional>
#include <random>
#include <span>
#include <vector>

namespace tindrel::compute
{

// How the next token of an answer is chosen.
struct GenerateParameters {
    float temperature = 0.6F; // 0: always the likeliest
    float topP = 1;           // only from the likeliest, which together have this share
    std::optional<float> repetitionPenalty;
    int repetitionContextSize = 20; // tokens of prompt and answer that count as said
};

class TokenSampler
{
public:
    TokenSampler(const GenerateParameters &parameters, uint64_t seed)
        : m_parameters(parameters)
        , m_random(seed)
    {
    }

    // `text` is all that was read and said so far.
    int choose(std::vector<float> scores, std::span<const int> text);

private:
    void penalize(std::vector<float> &scores, std::span<const int> text) const;

    GenerateParameters m_parameters;
    std::mt19937_64 m_random;
};

} // namespace tindrel::compute
