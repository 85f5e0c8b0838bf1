#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tindrel::compute
{

// Turns text into the tokens of a language model and back, as its "tokenizer.json" describes: byte pairs over
// characters, single bytes for characters that have no token, and added tokens, which stand in texts as
// written.
class TextTokenizer
{
public:
    // Throws ModelError, which names the file.
    explicit TextTokenizer(const std::filesystem::path &file);

    // In what somebody has `typed`, only added words count: tokens that control the model are text there.
    std::vector<int> encode(std::string_view before, std::string_view typed = {},
                            std::string_view after = {}) const;

    // Characters of which only a part has come are left out when more may follow.
    std::string decode(std::span<const int> tokens, bool isWhole = true) const;

    std::optional<int> find(const std::string &token) const;
    std::optional<int> unknownToken() const { return m_unknown; }

private:
    struct AddedToken {
        std::string text;
        int id = 0;
        bool isSpecial = false; // says something about the text, and isn't part of it
        bool takesBlanksBefore = false;
        bool takesBlanksAfter = false;
        bool isWord = false; // and doesn't count within another
    };
    struct Merge {
        int rank;
        int result;
    };
    struct Part {
        size_t start = 0, end = 0;
    };
    struct Match : Part {
        const AddedToken *token = nullptr;
    };

    void read(std::string_view description);
    Match nextAdded(std::string_view text, size_t from, const Part &typed) const;
    void appendText(std::string_view text, bool isFirst, std::vector<int> &to) const;
    std::vector<int> characters(std::string_view text) const;
    void merge(std::vector<int> &tokens) const;

    std::unordered_map<std::string, int> m_ids;
    std::vector<std::string> m_texts;             // what each token adds to a text
    std::unordered_map<uint64_t, Merge> m_merges; // by the two tokens
    std::vector<AddedToken> m_added;              // the longest first
    std::vector<int> m_bytes;                     // the tokens of single bytes; none without them
    std::vector<int> m_start;                     // what every text begins with
    std::optional<int> m_unknown;
    enum class Blank { never, first, always } m_blankBefore = Blank::never;
};

} // namespace tindrel::compute
