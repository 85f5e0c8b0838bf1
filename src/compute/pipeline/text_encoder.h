#pragma once

#include "compute/model.h"
#include "compute/pipeline/cache.h"
#include "compute/tokenizer/bpe_tokenizer.h"

#include <filesystem>
#include <optional>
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

    size_t maxInputLength() const { return m_maxInputLength; }
    // The text that fills the rest of a short prompt; unset: the tokenizer's own.
    void setPadToken(std::string token) { m_padToken = std::move(token); }

    Encoding encode(const std::string &prompt);
    // One weight for each token, or none.
    Encoding encodeTokens(const std::vector<int> &ids, const std::vector<float> &weights = {});

    void prewarm();
    void unload() { m_model.unload(); }
    void forget() { m_cache.removeAll(); }

private:
    const BPETokenizer &tokenizer();

    std::filesystem::path m_folder;
    Model m_model;
    size_t m_maxInputLength = 0;
    std::optional<std::string> m_padToken;
    std::optional<BPETokenizer> m_tokenizer; // read with the first prompt
    Cache<std::string, Encoding> m_cache{4};
};

} // namespace tindrel::compute
