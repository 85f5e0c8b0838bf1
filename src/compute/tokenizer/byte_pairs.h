#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace tindrel::compute
{

// The merge table of a byte-pair encoding: which neighbours join, and in which order.
class BytePairs
{
public:
    // One pair a line, the first to join first. Throws ModelError, which names file and line.
    static BytePairs fromFile(const std::filesystem::path &file);

    // Pairs of lower rank join first.
    void add(const std::string &first, const std::string &second, int rank)
    {
        m_ranks[first + " " + second] = rank;
    }

    // Joins neighbouring symbols until no pair of the table is left.
    std::vector<std::string> merge(std::vector<std::string> symbols) const;

private:
    std::unordered_map<std::string, int> m_ranks; // by "first second"
};

} // namespace tindrel::compute
