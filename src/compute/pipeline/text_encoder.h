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

// Turns a prompt into what the Unet is steered by. Remembers the last four prompts.
class TextEncoder
{
public:
    struct Encoding {
        Tensor pooled; // one vector for the whole prompt
        Tensor hidden; // [1, tokens, width]
    };

    // The tokenizer's files lie inside the compiled model or beside it.
    explicit TextEncoder(const std::filesystem::path &folder, const ModelOptions &options = {});

    BPETokenizer &tokenizer() { return m_tokenizer; }
    size_t maxInputLength() const { return m_maxInputLength; }

    Encoding encode(const std::string &prompt);
    // With one weight for each token.
    Encoding encodeTokens(const std::vector<int> &ids, const std::vector<float> &weights);

    Model &model() { return m_model; }
    void forget() { m_cache.removeAll(); }

private:
    Model m_model;
    BPETokenizer m_tokenizer;
    size_t m_maxInputLength;
    Cache<std::string, Encoding> m_cache{4};
};

} // namespace tindrel::compute
