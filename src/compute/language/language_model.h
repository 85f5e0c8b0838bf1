#pragma once

#include "compute/language/language_decoder.h"
#include "compute/language/text_tokenizer.h"
#include "compute/language/token_sampler.h"

#include <functional>
#include <set>

namespace tindrel::compute
{

// Answers with a published language model, from its folder:
//
//     LanguageModel model("/models/chat");
//     const auto answer = model.generate(model.tokenizer().encode("Hello"), {.temperature = 0.9F}, 7);
//     std::cout << answer.output;
//
// One answer at a time, on a thread that may wait.
class LanguageModel
{
public:
    struct Answer {
        std::vector<int> promptTokens;
        std::vector<int> tokens;
        std::string output;
        double promptTime = 0;   // seconds
        double generateTime = 0; // from the first token to the last

        double tokensPerSecond() const; // 0 for an answer that has no second token
    };
    // Told all tokens so far after each new one; returns whether to go on.
    using TokenHandler = std::function<bool(std::span<const int>)>;

    // Throws ModelError when the folder holds no such model, or not all of it. Weights come with load().
    explicit LanguageModel(const std::filesystem::path &folder);

    // The same for whoever wants to know without loading anything.
    static void check(const std::filesystem::path &folder);

    const TextTokenizer &tokenizer() const { return m_tokenizer; }

    void load(); // throws TooLittleMemory before it reads any
    size_t memoryToLoad() const { return m_decoder ? 0 : m_size; } // in bytes

    // Loads when needed. Ends with a token that the model or `endTokens` names for that, or when the handler says so.
    Answer generate(std::vector<int> prompt, const GenerateParameters &parameters, uint64_t seed,
                    const std::vector<std::string> &endTokens = {}, const TokenHandler &onTokens = {});

private:
    std::filesystem::path m_folder;
    TextTokenizer m_tokenizer;
    size_t m_size; // of the weights in memory
    std::optional<LanguageDecoder> m_decoder;
    int m_threads;
};

} // namespace tindrel::compute
