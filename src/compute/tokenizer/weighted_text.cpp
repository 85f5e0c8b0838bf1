/*
 * Splits a prompt into pieces of text and works out a weight for each from the brackets around it.
 * The parser reads from left to right, notes where each bracket opened, and multiplies the weights
 * of the pieces since then when it closes. Brackets still open at the end are closed there, and
 * neighbours of equal weight are joined last.
 */
#include "compute/tokenizer/weighted_text.h"

#include "compute/parse_number.h"

#include <algorithm>
#include <optional>

namespace tindrel::compute
{

namespace
{

constexpr float more = 1.1F;
// About 1 / 1.1, so one square bracket roughly undoes one round bracket.
constexpr float less = 0.9090909F;
constexpr std::string_view bracketsAndBackslash = "()[]\\";
// A colon ends a plain piece, as a weight may follow, but a backslash doesn't escape it.
constexpr std::string_view special = "()[]\\:";

// "1.5)" at the start of `text`, as it follows a colon.
std::optional<std::string_view> weightBefore(std::string_view text)
{
    const size_t sign = text.starts_with('+') || text.starts_with('-') ? 1 : 0;
    const size_t end = text.find_first_not_of(".0123456789", sign);
    // Needs at least one digit or dot and a bracket right behind: "1.5) c" gives "1.5", while
    // "x)", "1.5" and "1.5 )" give nothing.
    if (end == sign || end == std::string_view::npos || text[end] != ')')
        return std::nullopt;
    return text.substr(0, end);
}

// Holds the state of a single prompt and isn't reset, so each prompt needs a parser of its own.
class Parser
{
public:
    std::vector<WeightedText> parse(std::string_view prompt)
    {
        // take returns at least 1 for text that isn't empty, so the loop ends.
        while (!prompt.empty())
            prompt.remove_prefix(take(prompt));
        while (!m_round.empty())
            close(m_round, more);
        while (!m_square.empty())
            close(m_square, less);
        return joined();
    }

private:
    // Reads the next piece and returns its length.
    size_t take(std::string_view rest)
    {
        const char next = rest.front();
        if (next == '\\') {
            const bool escapes =
                rest.size() > 1 && bracketsAndBackslash.find(rest[1]) != std::string_view::npos;
            // A backslash before another character adds an empty piece and is dropped; the
            // character is read in the next step.
            m_texts.push_back({std::string(rest.substr(1, escapes ? 1 : 0))});
            return escapes ? 2 : 1;
        }
        if (next == '(' || next == '[') {
            (next == '(' ? m_round : m_square).push_back(m_texts.size());
            return 1;
        }
        if (next == ':' && !m_round.empty())
            if (const auto weight = weightBefore(rest.substr(1))) {
                // Digits and dots that make no number, such as "1.2.3", count as 1. The 2 in the
                // length stands for the colon and the closing bracket, so ":1.5)" takes 5
                // characters.
                close(m_round, parseNumber<float>(*weight).value_or(1));
                return weight->size() + 2;
            }
        if (next == ')' && !m_round.empty()) {
            close(m_round, more);
            return 1;
        }
        if (next == ']' && !m_square.empty()) {
            close(m_square, less);
            return 1;
        }
        // The search starts at 1 because a stray bracket or colon may stand at 0 and is then text
        // itself.
        const size_t length = std::min(rest.find_first_of(special, 1), rest.size());
        m_texts.push_back({std::string(rest.substr(0, length))});
        return length;
    }

    // `opened` must not be empty. Factors multiply, so "((b))" gets 1.1 twice. Round and square
    // brackets are kept apart and may overlap: in "(a [b) c]" both apply to "b".
    void close(std::vector<size_t> &opened, float factor)
    {
        for (size_t i = opened.back(); i < m_texts.size(); ++i)
            m_texts[i].weight *= factor;
        opened.pop_back();
    }

    // "(b:x)" was read as "b" and ":x" and becomes one piece here. A prompt without pieces, such
    // as "()", gives one empty text of weight 1.
    std::vector<WeightedText> joined() const
    {
        std::vector<WeightedText> result;
        for (const WeightedText &piece : m_texts)
            if (!result.empty() && result.back().weight == piece.weight)
                result.back().text += piece.text;
            else
                result.push_back(piece);
        if (result.empty())
            result.emplace_back();
        return result;
    }

    std::vector<WeightedText> m_texts;
    std::vector<size_t> m_round; // where each open bracket's text begins
    std::vector<size_t> m_square;
};

} // namespace

std::vector<WeightedText> parseWeightedText(std::string_view prompt)
{
    return Parser().parse(prompt);
}

} // namespace tindrel::compute
