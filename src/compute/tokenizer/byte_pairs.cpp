/*
 * Reads a merge table and applies it to the symbols of a word. fromFile cuts the text into lines
 * and gives each pair a rank that grows with its line; merge then looks up neighbours and joins
 * the pair of lowest rank, round by round. Ranks matter only by comparison, so gaps between them
 * do no harm.
 */
#include "compute/tokenizer/byte_pairs.h"

#include "compute/error.h"
#include "compute/read_text.h"

#include <algorithm>
#include <limits>
#include <string_view>

namespace tindrel::compute
{

namespace
{

// Cuts off what lies before the next `end`, and `end` itself.
std::string_view takeUntil(char end, std::string_view &text)
{
    // Without an `end`, find returns npos; the two minimums then make the part the whole text and
    // leave `text` empty.
    const size_t length = std::min(text.find(end), text.size());
    const std::string_view part = text.substr(0, length);
    text.remove_prefix(std::min(length + 1, text.size()));
    return part;
}

// Several spaces in a row give empty parts, which are dropped.
std::vector<std::string> words(std::string_view line)
{
    std::vector<std::string> result;
    while (!line.empty())
        if (const std::string_view word = takeUntil(' ', line); !word.empty())
            result.emplace_back(word);
    return result;
}

} // namespace

BytePairs BytePairs::fromFile(const std::filesystem::path &file)
{
    // Owns the characters that `rest` and `line` only point into, so it has to live until the loop
    // is done.
    const std::string text = readText(file);
    std::string_view rest = text;
    BytePairs pairs;
    // A last line that no line feed ends is not read, as wherever these files are used.
    for (int rank = 0; rest.find('\n') != std::string_view::npos; ++rank) {
        const std::string_view line = takeUntil('\n', rest);
        // continue still raises the rank, which must stay the line number less one for the error
        // message.
        if (line.starts_with('#'))
            continue;
        const std::vector<std::string> symbols = words(line);
        // An empty line is passed over, but one of spaces alone holds 0 symbols and throws.
        if (symbols.size() == 2)
            pairs.add(symbols[0], symbols[1], rank);
        else if (!line.empty())
            throw ModelError("Line " + std::to_string(rank + 1) + " of " + file.string() +
                             " should hold two symbols, but holds " + std::to_string(symbols.size()));
    }
    return pairs;
}

// Each round finds the pair of lowest rank and joins it wherever it occurs. A round with a join
// shortens the list, so the loop ends; an empty list or a single symbol comes back unchanged.
std::vector<std::string> BytePairs::merge(std::vector<std::string> symbols) const
{
    while (true) {
        int best = std::numeric_limits<int>::max();
        std::string first;
        std::string second;
        for (size_t i = 1; i < symbols.size(); ++i) {
            const auto found = m_ranks.find(symbols[i - 1] + " " + symbols[i]);
            if (found == m_ranks.end() || found->second >= best)
                continue;
            best = found->second;
            first = symbols[i - 1];
            second = symbols[i];
        }
        // Nothing was found in this round. An empty `first` can stand for that because symbols
        // aren't empty.
        if (first.empty())
            return symbols;

        std::vector<std::string> merged;
        for (const std::string &symbol : symbols) {
            // Compares with the last symbol written, so a joined one isn't joined again in the
            // same round: "l", "l", "l" gives "ll", "l".
            if (!merged.empty() && merged.back() == first && symbol == second)
                merged.back() += symbol;
            else
                merged.push_back(symbol);
        }
        symbols = std::move(merged);
    }
}

} // namespace tindrel::compute
