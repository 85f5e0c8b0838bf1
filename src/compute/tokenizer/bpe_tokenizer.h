#pragma once

#include "compute/tokenizer/byte_pairs.h"

#include <cstddef>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tindrel::compute
{

using Vocabulary = std::unordered_map<std::string, int>;

// Reads a JSON object of tokens and their ids. Throws ModelError, which names the file.
Vocabulary readVocabulary(const std::filesystem::path &file);

// Turns a prompt into the tokens that a CLIP text encoder reads.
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

    // Added tokens stand in prompts exactly as written. One that has followers, "<sea>_1" and so on, brings
    // them along.
    BPETokenizer(BytePairs merges, Vocabulary vocabulary, Vocabulary addedVocabulary = {});

    // Framed by the start and end tokens, and padded to `minimumCount`; longer prompts are returned whole.
    Tokens tokenize(std::string_view prompt, size_t minimumCount = 0) const;
    int tokenID(const std::string &token) const; // of unknown ones that of `unknownToken`
    std::optional<int> knownTokenID(const std::string &token) const;
    std::optional<std::string> tokenForID(int id) const;
    static std::string decode(const std::vector<std::string> &tokens);

private:
    void appendTokens(std::string_view text, size_t firstAdded, std::vector<std::string> &tokens) const;
    void appendAddedToken(const std::string &token, std::vector<std::string> &tokens) const;
    void appendWords(std::string_view text, std::vector<std::string> &tokens) const;

    BytePairs m_merges;
    Vocabulary m_vocabulary;
    Vocabulary m_addedVocabulary;
    std::vector<std::string> m_addedTokens; // the longest first
};

} // namespace tindrel::compute
