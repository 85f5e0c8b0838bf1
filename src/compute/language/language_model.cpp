/*
 * Answers a prompt by letting the decoder score the next token, choosing one and reading it in
 * turn. The constructor reads the tokenizer and checks the weights, but they are loaded at the
 * first call of load or generate and then kept. generate clears the decoder's memory before it
 * reads a prompt, so no earlier text has an influence, even after a stop halfway.
 */
#include "compute/language/language_model.h"

#include "compute/program/huge_memory.h"
#include "compute/program/threads.h"

#include <algorithm>
#include <chrono>

namespace tindrel::compute
{

namespace
{

constexpr size_t readTogether = 256; // tokens of a prompt, between two looks whether to go on

double secondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

} // namespace

double LanguageModel::Answer::tokensPerSecond() const
{
    // The first token comes from the prompt's scores and starts the clock, so it isn't counted: 11
    // tokens in 2 seconds are 5 per second.
    return tokens.size() > 1 && generateTime > 0 ? double(tokens.size() - 1) / generateTime : 0;
}

// All threads wait for the last one many times a token. So one core is left to everything else: a thread that
// has to share would hold up the others.
LanguageModel::LanguageModel(const std::filesystem::path &folder)
    : m_folder(folder)
    , m_tokenizer(folder / "tokenizer.json")
    , m_size(LanguageDecoder::check(folder))
    , m_threads(std::max(coreCount() - 1, 1))
{
}

void LanguageModel::load()
{
    if (m_decoder)
        return;
    const ThreadCount threads(m_threads);
    // Asked before the decoder is built, with the size that the check found.
    requireMemory(m_size);
    m_decoder.emplace(m_folder);
}

void LanguageModel::check(const std::filesystem::path &folder)
{
    const TextTokenizer tokenizer(folder / "tokenizer.json");
    LanguageDecoder::check(folder);
}

LanguageModel::Answer LanguageModel::generate(std::vector<int> prompt, const GenerateParameters &parameters,
                                              uint64_t seed, const std::vector<std::string> &endTokens,
                                              const TokenHandler &onTokens)
{
    load();
    const ThreadCount threads(m_threads);
    const std::vector<int> &endings = m_decoder->configuration().endTokens;
    std::set<int> ends(endings.begin(), endings.end());
    // Tokens that the vocabulary doesn't have are skipped.
    for (const std::string &token : endTokens)
        if (const auto id = m_tokenizer.find(token))
            ends.insert(*id);
    if (const auto unknown = m_tokenizer.unknownToken())
        ends.insert(*unknown);
    const auto goesOn = [&](std::span<const int> tokens) { return !onTokens || onTokens(tokens); };

    m_decoder->forget();
    Answer answer{.promptTokens = std::move(prompt)};
    std::vector<int> text = answer.promptTokens;
    TokenSampler sampler(parameters, seed);
    auto start = std::chrono::steady_clock::now();
    std::vector<float> scores;
    // Runs at least once, so that an empty prompt reaches the decoder, which throws.
    for (std::span<const int> rest = answer.promptTokens; !rest.empty() || scores.empty();) {
        const auto next = rest.first(std::min(rest.size(), readTogether));
        scores = m_decoder->read(next);
        rest = rest.subspan(next.size());
        // An empty list asks whether to go on between pieces. A refusal returns without times,
        // tokens or output.
        if (!rest.empty() && !goesOn({}))
            return answer;
    }
    answer.promptTime = secondsSince(start);

    while (true) {
        // The scores are moved away here and must be read anew before the next round.
        const int token = sampler.choose(std::move(scores), text);
        if (ends.contains(token))
            break;
        if (answer.tokens.empty())
            start = std::chrono::steady_clock::now();
        text.push_back(token);
        answer.tokens.push_back(token);
        // The handler gets the whole answer so far, without the ending token. When it refuses, the
        // newest token stays in the answer.
        if (!goesOn(answer.tokens))
            break;
        scores = m_decoder->read({&token, 1});
    }
    answer.generateTime = answer.tokens.empty() ? 0 : secondsSince(start);
    answer.output = m_tokenizer.decode(answer.tokens);
    m_decoder->forget();
    return answer;
}

} // namespace tindrel::compute
