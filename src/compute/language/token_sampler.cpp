/*
 * Picks one token, an index into the scores. Recent tokens are penalized first, so this counts in
 * the greedy choice at temperature 0 as well as in the random one. Otherwise the scores become
 * weights, topP may shorten the list, and a draw that moves the generator on decides.
 */
#include "compute/language/token_sampler.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace tindrel::compute
{

int TokenSampler::choose(std::vector<float> scores, std::span<const int> text)
{
    penalize(scores, text);
    const auto likeliest = std::ranges::max_element(scores);
    if (m_parameters.temperature <= 0)
        return int(likeliest - scores.begin());
    // Measured from the top score, the largest weight is exp(0) = 1, so high scores can't
    // overflow.
    const float top = *likeliest;
    double total = 0;
    for (float &score : scores) {
        score = std::exp((score - top) / m_parameters.temperature);
        total += double(score);
    }

    std::vector<int> order(scores.size());
    std::iota(order.begin(), order.end(), 0);
    if (m_parameters.topP < 1) {
        std::ranges::stable_sort(order, std::ranges::greater(),
                                 [&](int token) { return scores[size_t(token)]; });
        // Weights 1, 0.5, 0.5 and topP 0.7 want 1.4: two tokens stay, and total becomes 1.5, the
        // range of the draw.
        const double wanted = total * double(std::max(m_parameters.topP, 0.0F));
        size_t count = 0;
        for (total = 0; count < order.size() && (count == 0 || total < wanted); count++)
            total += double(scores[size_t(order[count])]);
        order.resize(count);
    }
    double left = std::uniform_real_distribution(0.0, total)(m_random);
    for (const int token : order)
        if ((left -= double(scores[size_t(token)])) < 0)
            return token;
    return int(likeliest - scores.begin()); // rounding
}

// What was said lately is less likely to be said again.
void TokenSampler::penalize(std::vector<float> &scores, std::span<const int> text) const
{
    if (!m_parameters.repetitionPenalty)
        return;
    text = text.last(std::min(text.size(), size_t(std::max(m_parameters.repetitionContextSize, 0))));
    std::vector<int> said(text.begin(), text.end());
    std::ranges::sort(said);
    // However often a token was said, it is penalized once.
    said.erase(std::ranges::unique(said).begin(), said.end());
    const float penalty = *m_parameters.repetitionPenalty;
    for (const int token : said) {
        float &score = scores[size_t(token)];
        // A penalty of 2 turns 3 into 1.5 and -3 into -6; dividing a negative score would raise
        // it.
        score = score > 0 ? score / penalty : score * penalty;
    }
}

} // namespace tindrel::compute
