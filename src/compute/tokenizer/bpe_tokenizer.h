#pragma once

#include "compute/tokenizer/byte_pairs.h"

#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tindrel::compute
{

using Vocabulary = std::unordered_map<std::string, int>;

// Turns a prompt into the tokens that a CLIP text encoder reads. "(word:1.5)" weighs a word more, "[word]"
// less.
class BPETokenizer
{
public:
    struct Tokens {
        std::vector<std::string> texts;
        std::vector<int> ids;
        std::vector<float> weights;
    };

    static constexpr std::string_view startToken = "<|startoftext|>";
    static constexpr std::string_view endToken = "<|endoftext|>";
    static constexpr std::string_view unknownToken = endToken;
    std::string padToken = "!";

    // `addedVocabulary` may name a file that doesn't exist. Throws std::runtime_error, which names the file.
    BPETokenizer(const std::filesystem::path &merges, const std::filesystem::path &vocabulary,
                 const std::filesystem::path &addedVocabulary = {});
    BPETokenizer(BytePairs merges, Vocabulary vocabulary, Vocabulary addedVocabulary = {});

    // Framed by the start and end tokens, and padded to `minimumCount`.
    Tokens tokenize(std::string_view prompt, size_t minimumCount = 0) const;
    int tokenID(const std::string &token) const;
    std::optional<std::string> tokenForID(int id) const;
    static std::string decode(const std::vector<std::string> &tokens);

private:
    std::vector<std::string> segmentTokens(std::string_view segment) const;
    std::vector<std::string> addedTokens(const std::string &token) const;

    BytePairs m_merges;
    Vocabulary m_vocabulary;
    Vocabulary m_addedVocabulary;
    std::vector<std::string> m_addedTokens; // the longest first
};

} // namespace tindrel::compute
