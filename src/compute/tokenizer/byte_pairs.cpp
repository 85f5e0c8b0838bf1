#include "compute/tokenizer/byte_pairs.h"

#include "compute/error.h"
#include "compute/program/description.h"

#include <limits>
#include <sstream>

namespace tindrel::compute
{

// A last line that no line feed ends is not read, as in the files' home.
BytePairs BytePairs::fromFile(const std::filesystem::path &file)
{
    BytePairs pairs;
    std::istringstream text(readText(file));
    std::string line;
    for (int rank = 0; std::getline(text, line) && !text.eof(); ++rank) {
        if (line.empty() || line.front() == '#')
            continue;
        std::vector<std::string> parts;
        std::istringstream words(line);
        for (std::string part; std::getline(words, part, ' ');)
            if (!part.empty())
                parts.push_back(part);
        if (parts.size() != 2)
            throw ModelError("Line " + std::to_string(rank + 1) + " of " + file.string() +
                             " should hold two symbols, but holds " + std::to_string(parts.size()));
        pairs.add(parts[0], parts[1], rank);
    }
    return pairs;
}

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
        if (first.empty())
            return symbols;

        std::vector<std::string> merged;
        for (const std::string &symbol : symbols) {
            if (!merged.empty() && merged.back() == first && symbol == second)
                merged.back() += symbol;
            else
                merged.push_back(symbol);
        }
        symbols = std::move(merged);
    }
}

} // namespace tindrel::compute
