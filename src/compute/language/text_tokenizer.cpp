/*
 * Reads the description of a tokenizer into tables once, then turns text into tokens and back
 * without changing them. Encoding cuts the text at added tokens; each stretch between them gets
 * its blanks replaced, is split into characters or bytes, and has neighbours joined by rank.
 * Decoding strings together what each token adds to a text. Reading goes in a fixed order, because
 * merges, the unknown token, byte tokens and start tokens are looked up among the ids collected
 * before them.
 */
#include "compute/language/text_tokenizer.h"

#include "compute/error.h"
#include "compute/read_text.h"

#include <algorithm>
#include <boost/json.hpp>
#include <queue>
#include <unicode/uchar.h>
#include <unicode/utf8.h>

namespace json = boost::json;

namespace tindrel::compute
{

namespace
{

constexpr std::string_view blank = "▁"; // stands for a space in tokens

std::string replaced(std::string_view text, std::string_view from, std::string_view to)
{
    std::string result;
    for (size_t at = 0; at < text.size();) {
        // Without a further match this is the end of the text: the rest is copied, and `at` lands
        // behind the end, which stops the loop. `from` must not be empty, or `at` would stand
        // still.
        const size_t next = std::min(text.find(from, at), text.size());
        result += text.substr(at, next - at);
        if (next < text.size())
            result += to;
        at = next + from.size();
    }
    return result;
}

// The bytes of the character that begins with this one.
size_t characterSize(char first)
{
    const auto byte = static_cast<unsigned char>(first);
    // A byte from the middle of a character counts as 1, so the size is never 0 and loops over
    // broken text still move on. 0xE2 gives 3.
    return byte < 0xC0 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
}

std::string byteToken(int byte)
{
    constexpr char digits[] = "0123456789ABCDEF";
    // For 226, 226 / 16 is 14 and 226 % 16 is 2, which gives "<0xE2>".
    return std::string("<0x") + digits[byte / 16] + digits[byte % 16] + ">";
}

uint64_t pairOf(int left, int right)
{
    // The cast to 32 bits keeps the sign of a negative right token from spilling into the left
    // half.
    return uint64_t(uint32_t(left)) << 32 | uint32_t(right);
}

const json::value *find(const json::value &object, const char *key)
{
    const json::value *result = object.is_object() ? object.get_object().if_contains(key) : nullptr;
    // A JSON null counts as a missing key, so callers have one case less to handle.
    return result && !result->is_null() ? result : nullptr;
}

std::string textIn(const json::value &object, const char *key)
{
    const json::value *value = find(object, key);
    return value && value->is_string() ? std::string(value->get_string()) : std::string();
}

bool flagIn(const json::value &object, const char *key)
{
    const json::value *value = find(object, key);
    return value && value->is_bool() && value->get_bool();
}

// The steps of a normalizer or pre-tokenizer: one, or a sequence.
std::vector<const json::value *> stepsOf(const json::value &root, const char *key, const char *listKey)
{
    // The results point into `root` and hold only while it lives. A step without a list is itself
    // the only one.
    const json::value *step = find(root, key);
    if (!step)
        return {};
    const json::value *list = find(*step, listKey);
    if (!list || !list->is_array())
        return {step};
    std::vector<const json::value *> result;
    for (const json::value &value : list->get_array())
        result.push_back(&value);
    return result;
}

// Where the blanks of any script end that begin there, and where those begin that end there.
size_t afterBlanks(std::string_view text, size_t at)
{
    // `next` runs ahead and `at` follows only after a blank, so the break leaves `at` before the
    // first character that is none. Broken bytes give a negative character, which ends the run
    // too.
    for (auto next = int32_t(at); size_t(next) < text.size(); at = size_t(next)) {
        UChar32 character = 0;
        U8_NEXT(text.data(), next, int32_t(text.size()), character);
        if (!u_isUWhiteSpace(character))
            break;
    }
    return at;
}

size_t beforeBlanks(std::string_view text, size_t from, size_t at)
{
    // `from` is the floor: blanks before it belong to what has been encoded already.
    for (auto next = int32_t(at); size_t(next) > from; at = size_t(next)) {
        UChar32 character = 0;
        U8_PREV(text.data(), int32_t(from), next, character);
        if (!u_isUWhiteSpace(character))
            break;
    }
    return at;
}

bool isWordAt(std::string_view text, size_t at)
{
    return at < text.size() && (std::isalnum(static_cast<unsigned char>(text[at])) || text[at] == '_');
}

// The longest beginning that ends with a whole character.
std::string_view wholeCharacters(std::string_view text)
{
    // Looks back for the byte that begins the last character. After "a", 0xE2, 0x98 it is found 2
    // bytes back but announces 3, so both bytes are cut off and "a" remains.
    for (size_t back = 1; back <= std::min<size_t>(text.size(), 4); back++) {
        const char c = text[text.size() - back];
        if ((static_cast<unsigned char>(c) & 0xC0) == 0x80) // within a character
            continue;
        return characterSize(c) > back ? text.substr(0, text.size() - back) : text;
    }
    return text;
}

} // namespace

TextTokenizer::TextTokenizer(const std::filesystem::path &file)
{
    // Outside the try, so that an error in reading the file keeps its own message. Within it, a
    // ModelError keeps its reason and gains the file name, while a missing key or a value of the
    // wrong kind ends in the general message.
    const std::string text = readText(file);
    try {
        read(text);
    } catch (const ModelError &error) {
        throw ModelError(file.string() + ": " + error.what() + ". Choose another model.");
    } catch (const std::exception &) {
        throw ModelError(file.string() + ": is no description of tokens. Download the model again.");
    }
}

void TextTokenizer::read(std::string_view description)
{
    const json::value root = json::parse(description);
    const json::value &model = root.at("model");
    if (textIn(model, "type") != "BPE")
        throw ModelError("tokens of the kind \"" + textIn(model, "type") + "\" are not supported");
    // Fills both directions: ids are found by the text as written in the file, while the text for
    // decoding has real spaces. Ids may come in any order and leave gaps, which stay empty texts.
    // The limit keeps one wild id from making the table huge.
    const auto keep = [this](std::string text, int64_t id) {
        constexpr int64_t most = 1 << 24;
        if (id < 0 || id > most)
            throw ModelError("there can't be a token " + std::to_string(id));
        m_texts.resize(std::max(m_texts.size(), size_t(id) + 1));
        m_texts[size_t(id)] = replaced(text, blank, " ");
        m_ids[std::move(text)] = int(id);
    };
    for (const auto &[text, id] : model.at("vocab").as_object())
        keep(text, id.to_number<int64_t>());

    int rank = 0;
    for (const json::value &merge : model.at("merges").as_array()) {
        // "a b", in newer files ["a", "b"]
        const std::string text = merge.is_string() ? std::string(merge.get_string()) : std::string();
        // Searching from 1 keeps at least one byte on the left. "a b" has its space at 1, which
        // gives "a" and "b".
        const size_t space = text.find(' ', 1);
        const std::string left =
            merge.is_string() ? text.substr(0, space) : std::string(merge.at(0).as_string());
        const std::string right = merge.is_string() ? text.substr(std::min(space, text.size() - 1) + 1)
                                                    : std::string(merge.at(1).as_string());
        const auto a = find(left), b = find(right), both = find(left + right);
        if (a && b && both)
            m_merges.emplace(pairOf(*a, *b), Merge{rank, *both});
        // Merges that were skipped count too, so a rank is the place in the file's list. Of a pair
        // listed twice, emplace keeps the first and thus the lower rank.
        rank++;
    }

    if (const json::value *added = compute::find(root, "added_tokens"))
        for (const json::value &token : added->as_array()) {
            AddedToken &result = m_added.emplace_back();
            result = {textIn(token, "content"), token.at("id").to_number<int>(),
                      flagIn(token, "special"), flagIn(token, "lstrip"),
                      flagIn(token, "rstrip"),  flagIn(token, "single_word")};
            keep(result.text, result.id);
            // Replaces what `keep` has just stored: special tokens add nothing to a decoded text,
            // others exactly their content, without blanks being exchanged.
            m_texts[size_t(result.id)] = result.isSpecial ? std::string() : result.text;
        }
    // An empty text would be found everywhere with no length, and encode() would never get past
    // it.
    std::erase_if(m_added, [](const AddedToken &token) { return token.text.empty(); });
    // nextAdded() relies on this order to prefer the longest of several tokens in one place.
    std::ranges::stable_sort(m_added, std::ranges::greater(),
                             [](const AddedToken &token) { return token.text.size(); });

    // Looked up only now, since the unknown token may be known from the added tokens alone.
    m_unknown = find(textIn(model, "unk_token"));
    if (flagIn(model, "byte_fallback"))
        for (int byte = 0; byte < 256; byte++) {
            const auto token = find(byteToken(byte));
            // There is an entry for each of the 256 bytes, so characters() can index without a
            // check. A byte without a token of its own gets the unknown one, or 0 if there is
            // none.
            m_bytes.push_back(token.value_or(m_unknown.value_or(0)));
            // The raw byte instead of its "<0x..>" name, so that decoding several such tokens in a
            // row puts the character together again.
            if (token)
                m_texts[size_t(*token)] = std::string(1, char(byte));
        }

    for (const json::value *step : stepsOf(root, "normalizer", "normalizers"))
        if (textIn(*step, "type") == "Prepend")
            m_blankBefore = Blank::always;
    // Comes after the normalizer, so its scheme overrides a Prepend found there. A missing scheme
    // means always.
    for (const json::value *step : stepsOf(root, "pre_tokenizer", "pretokenizers")) {
        if (textIn(*step, "type") != "Metaspace")
            throw ModelError("words are cut in a way that is not supported");
        const std::string scheme = textIn(*step, "prepend_scheme");
        m_blankBefore = scheme == "never" ? Blank::never : scheme == "first" ? Blank::first : Blank::always;
    }
    // Takes the special tokens before the first part of another kind; the break leaves out those
    // that follow the text. Names without an id are passed over.
    for (const json::value *step : stepsOf(root, "post_processor", "processors"))
        if (const json::value *single = compute::find(*step, "single"))
            for (const json::value &part : single->as_array()) {
                const json::value *special = compute::find(part, "SpecialToken");
                if (!special)
                    break; // the text itself
                if (const auto id = find(textIn(*special, "id")))
                    m_start.push_back(*id);
            }
}

std::optional<int> TextTokenizer::find(const std::string &token) const
{
    const auto found = m_ids.find(token);
    return found == m_ids.end() ? std::nullopt : std::optional(found->second);
}

std::vector<int> TextTokenizer::encode(std::string_view before, std::string_view typed,
                                       std::string_view after) const
{
    // Joined before the search, so that the blanks around an added token are found across the
    // borders. `typedPart` remembers in bytes which part was typed.
    const std::string text = std::string(before).append(typed).append(after);
    const Part typedPart{before.size(), before.size() + typed.size()};
    std::vector<int> result;
    size_t at = 0;
    while (at < text.size()) {
        const Match next = nextAdded(text, at, typedPart);
        const size_t end = next.token ? next.start : text.size();
        if (end > at)
            appendText(std::string_view(text).substr(at, end - at), at == 0, result);
        if (next.token)
            result.push_back(next.token->id);
        at = next.token ? next.end : text.size();
    }
    // A text that already begins with the start tokens doesn't get them twice. A result shorter
    // than `m_start` can't be equal to it and gets them all.
    if (!std::ranges::equal(m_start, std::span(result).first(std::min(m_start.size(), result.size()))))
        result.insert(result.begin(), m_start.begin(), m_start.end());
    return result;
}

// The first one; of several in the same place the longest.
TextTokenizer::Match TextTokenizer::nextAdded(std::string_view text, size_t from, const Part &typed) const
{
    Match result{{text.size(), text.size()}};
    for (const AddedToken &token : m_added) {
        // A single word counts anywhere, typed or not, if no letter, digit or underscore touches
        // it. Other tokens must lie wholly outside the typed part; one that reaches across its
        // border is text.
        const auto counts = [&](size_t start, size_t end) {
            if (token.isWord)
                return (start == 0 || !isWordAt(text, start - 1)) && !isWordAt(text, end);
            return end <= typed.start || start >= typed.end;
        };
        size_t start = text.find(token.text, from);
        while (start != std::string_view::npos && !counts(start, start + token.text.size()))
            start = text.find(token.text, start + 1);
        // Strictly less, so on a tie the earlier and longer token stays. npos is the largest
        // number and never wins.
        if (start < result.start)
            result = {{start, start + token.text.size()}, &token};
    }
    // Widened only after the choice, so that blanks have no say in which token comes first.
    if (result.token && result.token->takesBlanksBefore)
        result.start = beforeBlanks(text, from, result.start);
    if (result.token && result.token->takesBlanksAfter)
        result.end = afterBlanks(text, result.end);
    return result;
}

void TextTokenizer::appendText(std::string_view text, bool isFirst, std::vector<int> &to) const
{
    const bool hasBlank = m_blankBefore == Blank::always || (m_blankBefore == Blank::first && isFirst);
    // The blank is put in front before the replacement and so becomes "▁" like the others: "ab"
    // turns into "▁ab".
    std::vector<int> tokens = characters(replaced((hasBlank ? " " : "") + std::string(text), " ", blank));
    merge(tokens);
    to.insert(to.end(), tokens.begin(), tokens.end());
}

std::vector<int> TextTokenizer::characters(std::string_view text) const
{
    std::vector<int> result;
    for (size_t at = 0; at < text.size();) {
        const std::string character(text.substr(at, characterSize(text[at])));
        // Advances by what was really taken, which is less than announced if the text ends within
        // a character.
        at += character.size();
        if (const auto id = find(character))
            result.push_back(*id);
        else if (!m_bytes.empty())
            for (const char byte : character)
                result.push_back(m_bytes[static_cast<unsigned char>(byte)]);
        else if (m_unknown && (result.empty() || result.back() != *m_unknown)) // one for all in a row
            result.push_back(*m_unknown);
    }
    return result;
}

// Joins neighbours, those of the lowest rank first and from left to right.
void TextTokenizer::merge(std::vector<int> &tokens) const
{
    struct Candidate {
        int rank;
        size_t left, right;
        // Entries aren't removed from the queue when their tokens change; this tells later whether
        // one is still true.
        uint64_t pair; // what they were when they were found

        bool operator>(const Candidate &other) const
        {
            return std::pair(rank, left) > std::pair(other.rank, other.left);
        }
    };
    constexpr int gone = -1;
    const size_t count = tokens.size();
    // A linked list over the positions, so that joining two tokens needs no shifting.
    // `previous[0]` wraps around to a huge number, which the comparison with `count` keeps out.
    std::vector<size_t> next(count), previous(count);
    std::priority_queue<Candidate, std::vector<Candidate>, std::greater<>> candidates;
    const auto consider = [&](size_t left, size_t right) {
        if (right >= count)
            return;
        const uint64_t pair = pairOf(tokens[left], tokens[right]);
        if (const auto found = m_merges.find(pair); found != m_merges.end())
            candidates.push({found->second.rank, left, right, pair});
    };
    for (size_t i = 0; i < count; i++) {
        next[i] = i + 1;
        previous[i] = i - 1;
        consider(i, i + 1);
    }
    while (!candidates.empty()) {
        const Candidate best = candidates.top();
        candidates.pop();
        const auto [rank, left, right, pair] = best;
        // Skips outdated entries. In "▁abc", "b c" has the lowest rank and becomes "bc"; the
        // waiting "a b" then finds another token on its right and is dropped, which leaves "▁",
        // "a", "bc".
        if (tokens[left] == gone || next[left] != right || pairOf(tokens[left], tokens[right]) != pair)
            continue;
        tokens[left] = m_merges.at(pair).result;
        tokens[right] = gone;
        next[left] = next[right];
        if (next[left] < count)
            previous[next[left]] = left;
        // The joined token has new neighbours on both sides, which may form pairs that were not
        // there before.
        if (left > 0 && previous[left] < count)
            consider(previous[left], left);
        consider(left, next[left]);
    }
    std::erase(tokens, gone);
}

std::string TextTokenizer::decode(std::span<const int> tokens, bool isWhole) const
{
    std::string result;
    // Ids outside the table are passed over without an error.
    for (const int token : tokens)
        if (token >= 0 && size_t(token) < m_texts.size())
            result += m_texts[size_t(token)];
    // Takes back the one blank that appendText() put before the text. Blanks put before later
    // stretches stay.
    if (m_blankBefore != Blank::never && result.starts_with(' '))
        result.erase(0, 1);
    return isWhole ? result : std::string(wholeCharacters(result));
}

} // namespace tindrel::compute
