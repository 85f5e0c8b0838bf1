#pragma once

#include "compute/model.h"
#include "compute/pipeline/cache.h"
#include "compute/tokenizer/bpe_tokenizer.h"

#include <cstddef>
#include <filesystem>
#include <string>
#include <vector>

namespace tindrel::compute
{

// The tokenizer whose files lie in the folder of a model or beside it.
BPETokenizer readTokenizer(const std::filesystem::path &folder);

// Turns a prompt into what the Unet is steered by. Remembers the last four prompts.
class TextEncoder
{
public:
    struct Encoding {
        Tensor pooled; // one vector for the whole prompt
        Tensor hidden; // [1, tokens, width]
    };

    explicit TextEncoder(Model model); // with the tokenizer that belongs to it
    // `states` is the output that holds the tokens' states.
    TextEncoder(Model model, BPETokenizer tokenizer, std::string states);

    BPETokenizer &tokenizer() { return m_tokenizer; }
    size_t maxInputLength() const { return m_maxInputLength; }

    // Whether a prompt that is cut keeps its end token, where XL networks read what the whole text means.
    bool keepsEndToken = false;

    Encoding encode(const std::string &prompt);
    // With one weight for each token; without any, all weigh the same.
    Encoding encodeTokens(const std::vector<int> &ids, const std::vector<float> &weights = {});

    Model &model() { return m_model; }
    void forget() { m_cache.removeAll(); }

private:
    Model m_model;
    BPETokenizer m_tokenizer;
    std::string m_states = "last_hidden_state";
    size_t m_maxInputLength;
    Cache<std::string, Encoding> m_cache{4};
};

} // namespace tindrel::compute
