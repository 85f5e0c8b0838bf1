/*
 * Splits a prompt into tokens in ever smaller steps and looks up their ids. tokenize gets pieces
 * of equal weight from parseWeightedText, appendTokens cuts each piece around the added tokens,
 * and appendWords splits the text between them into words, whose bytes the merge table joins. Ids
 * are looked up at the very end, when the end token and the padding are in place, so texts, ids
 * and weights have the same length. The merges and vocabularies are set by the constructor and
 * only read afterwards.
 */
#include "compute/tokenizer/bpe_tokenizer.h"

#include "compute/error.h"
#include "compute/read_text.h"
#include "compute/tokenizer/weighted_text.h"

#include <algorithm>
#include <array>
#include <boost/json.hpp>
#include <memory>
#include <unicode/locid.h>
#include <unicode/normalizer2.h>
#include <unicode/regex.h>
#include <unicode/unistr.h>

namespace tindrel::compute
{

namespace
{

// Sits on the last symbol of a word, so merges can tell "c" inside a word from "c" at its end, and
// decode knows where spaces go.
constexpr std::string_view endOfWord = "</w>";

std::string toUtf8(char32_t character)
{
    std::string text;
    icu::UnicodeString(static_cast<UChar32>(character)).toUTF8String(text);
    return text;
}

// Each byte as a printable character of its own, as byte-level vocabularies write it: printable Latin
// characters stand for themselves, the other bytes for U+0100 and on.
std::vector<std::string> byteSymbols(std::string_view text)
{
    // Built once, on the first call. The bytes 0 to 32 aren't printable and become U+0100 to
    // U+0120, so a space is U+0120; byte 127 goes on with U+0121.
    static const std::array<std::string, 256> symbols = [] {
        std::array<std::string, 256> result;
        char32_t next = 0x100;
        for (char32_t byte = 0; byte < 256; ++byte) {
            // 173 is left out of the ranges because it is the soft hyphen, which doesn't show.
            const bool printable = (byte >= 33 && byte <= 126) || (byte >= 161 && byte <= 172) || byte >= 174;
            result[byte] = toUtf8(printable ? byte : next++);
        }
        return result;
    }();
    std::vector<std::string> result;
    // char may be signed, and a byte such as C3 would then be a negative index without the cast.
    for (const char byte : text)
        result.push_back(symbols[static_cast<unsigned char>(byte)]);
    return result;
}

// What counts as a word: an English ending, a run of letters, a single digit, or a run of other signs.
const icu::RegexPattern &wordPattern()
{
    // Compiled once and kept for the whole run. The first alternative that fits wins, so the order
    // matters: the two frame tokens and the English endings have to stand before the run of signs,
    // which would otherwise take the "'" of "'s" alone.
    static const std::unique_ptr<icu::RegexPattern> pattern = [] {
        UErrorCode status = U_ZERO_ERROR;
        const auto text = icu::UnicodeString::fromUTF8(R"(<\|startoftext\|>|<\|endoftext\|>)"
                                                       R"(|'s|'t|'re|'ve|'m|'ll|'d)"
                                                       R"(|\p{L}+|\p{N}|[^\s\p{L}\p{N}]+)");
        return std::unique_ptr<icu::RegexPattern>(icu::RegexPattern::compile(text, 0, status));
    }();
    return *pattern;
}

} // namespace

Vocabulary readVocabulary(const std::filesystem::path &file)
{
    // Parser and conversion both report failure as system_error, so text that isn't JSON and JSON
    // of another form end in the same message.
    try {
        return boost::json::value_to<Vocabulary>(boost::json::parse(readText(file)));
    } catch (const boost::system::system_error &) {
        throw ModelError(file.string() + ": holds no list of tokens. Download the model again.");
    }
}

// An empty added token is left out of the search list, since appendTokens would find it at
// position 0 again and again and never move on.
BPETokenizer::BPETokenizer(BytePairs merges, Vocabulary vocabulary, Vocabulary addedVocabulary)
    : m_merges(std::move(merges))
    , m_vocabulary(std::move(vocabulary))
    , m_addedVocabulary(std::move(addedVocabulary))
{
    for (const auto &[token, id] : m_addedVocabulary)
        if (!token.empty())
            m_addedTokens.push_back(token);
    // With "<sea>" and "<sea>_1" the longer one must be found first, or it would be split. Equal
    // lengths are ordered by text, so the result doesn't depend on the order of the hash map.
    std::ranges::sort(m_addedTokens, [](const std::string &a, const std::string &b) {
        return a.size() != b.size() ? a.size() > b.size() : a < b;
    });
}

BPETokenizer::Tokens BPETokenizer::tokenize(std::string_view prompt, size_t minimumCount) const
{
    Tokens tokens{{std::string(startToken)}, {}, {1}};
    // resize fills only the places that this piece has just added, so earlier tokens keep their
    // weights.
    for (const auto &[text, weight] : parseWeightedText(prompt)) {
        appendTokens(text, 0, tokens.texts);
        tokens.weights.resize(tokens.texts.size(), weight);
    }
    // The end token goes in before the padding, which therefore follows it. The maximum keeps
    // resize from cutting a longer prompt: five tokens and a minimum of 7 give two pads, eight
    // tokens stay eight.
    tokens.texts.emplace_back(endToken);
    tokens.texts.resize(std::max(minimumCount, tokens.texts.size()), padToken);
    tokens.weights.resize(tokens.texts.size(), 1);
    for (const std::string &token : tokens.texts)
        tokens.ids.push_back(tokenID(token));
    return tokens;
}

// Longer added tokens come first: shorter ones are only looked for in the text between them.
void BPETokenizer::appendTokens(std::string_view text, size_t firstAdded,
                                std::vector<std::string> &tokens) const
{
    // No added token is left to look for, so the text is ordinary words. The recursion goes one
    // level deeper for each added token.
    if (firstAdded == m_addedTokens.size())
        return appendWords(text, tokens);
    const std::string &added = m_addedTokens[firstAdded];
    // The text before a find can still hold shorter tokens and goes one level down; the search for
    // this token continues behind it. In "<a> x <sea> y", "<sea>" is cut out first, and "<a> x "
    // is then searched for "<a>".
    for (size_t found = text.find(added); found != std::string_view::npos; found = text.find(added)) {
        appendTokens(text.substr(0, found), firstAdded + 1, tokens);
        appendAddedToken(added, tokens);
        text.remove_prefix(found + added.size());
    }
    appendTokens(text, firstAdded + 1, tokens);
}

// Followers carry a single digit and come in the order of the digits; a digit without an entry is
// passed over.
void BPETokenizer::appendAddedToken(const std::string &token, std::vector<std::string> &tokens) const
{
    tokens.push_back(token);
    for (char digit = '0'; digit <= '9'; ++digit)
        if (const std::string follower = token + "_" + digit; m_addedVocabulary.contains(follower))
            tokens.push_back(follower);
}

// Lower-casing uses the root locale, so the result doesn't depend on the language of the machine.
// ICU calls do nothing once status holds an error, which also ends the loop.
void BPETokenizer::appendWords(std::string_view text, std::vector<std::string> &tokens) const
{
    UErrorCode status = U_ZERO_ERROR;
    const auto written = icu::UnicodeString::fromUTF8({text.data(), static_cast<int32_t>(text.size())});
    // Vocabularies know a letter with its mark as one character.
    const icu::UnicodeString lowered =
        icu::Normalizer2::getNFCInstance(status)->normalize(written, status).toLower(icu::Locale::getRoot());
    // The matcher refers to `lowered` without copying it, so `lowered` must outlive it.
    const std::unique_ptr<icu::RegexMatcher> words(wordPattern().matcher(lowered, status));
    while (words->find(status) && U_SUCCESS(status)) {
        std::string word;
        words->group(status).toUTF8String(word);
        std::vector<std::string> symbols = byteSymbols(word);
        // Each alternative of the pattern takes at least one character, so there is a last symbol.
        // The marker is added after the bytes are mapped: "abc" becomes "a", "b", "c</w>".
        symbols.back() += endOfWord;
        std::ranges::move(m_merges.merge(std::move(symbols)), std::back_inserter(tokens));
    }
}

// Falls back to the unknown token of the main vocabulary, and to 0 if that has none.
int BPETokenizer::tokenID(const std::string &token) const
{
    if (const auto known = knownTokenID(token))
        return *known;
    const auto unknown = m_vocabulary.find(std::string(unknownToken));
    return unknown == m_vocabulary.end() ? 0 : unknown->second;
}

// The main vocabulary is asked first, so its id wins for a token that is in both.
std::optional<int> BPETokenizer::knownTokenID(const std::string &token) const
{
    for (const Vocabulary *vocabulary : {&m_vocabulary, &m_addedVocabulary})
        if (const auto found = vocabulary->find(token); found != vocabulary->end())
            return found->second;
    return std::nullopt;
}

// Walks through the entries one by one, as the maps are keyed by token; the time grows with the
// vocabulary.
std::optional<std::string> BPETokenizer::tokenForID(int id) const
{
    for (const Vocabulary *vocabulary : {&m_vocabulary, &m_addedVocabulary})
        for (const auto &[token, tokenID] : *vocabulary)
            if (tokenID == id)
                return token;
    return std::nullopt;
}

// The end-of-word marker becomes a space, so text whose last token ends a word ends with a space
// too.
std::string BPETokenizer::decode(const std::vector<std::string> &tokens)
{
    std::string text;
    for (const std::string &token : tokens) {
        if (token == startToken || token == endToken)
            continue;
        const bool endsWord = token.ends_with(endOfWord);
        text += token.substr(0, token.size() - (endsWord ? endOfWord.size() : 0));
        text += endsWord ? " " : "";
    }
    return text;
}

} // namespace tindrel::compute
