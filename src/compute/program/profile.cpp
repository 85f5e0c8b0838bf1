/*
 * Adds up the steps and seconds that a plan reports through its onStep callback, keyed by
 * operation name, and prints the totals with the slowest operation first.
 */
#include "compute/program/profile.h"

#include <algorithm>
#include <iomanip>
#include <ostream>

namespace tindrel::compute
{

void Profile::watch(Plan &plan)
{
    m_entries.clear();
    // The callback holds a bare pointer to this profile, which must stay alive and in place while
    // the plan can call it.
    plan.onStep = [this](const Step &step, double seconds) {
        Entry &entry = m_entries[step.operation];
        entry.steps++;
        entry.seconds += seconds;
    };
}

void Profile::print(std::ostream &stream) const
{
    std::vector<std::pair<std::string, Entry>> entries(m_entries.begin(), m_entries.end());
    std::ranges::sort(entries, std::ranges::greater(),
                      [](const auto &entry) { return entry.second.seconds; });
    stream << std::fixed << std::setprecision(2) << std::right;
    for (const auto &[operation, entry] : entries)
        stream << std::setw(10) << entry.seconds * 1000 << " ms  " << std::setw(5) << entry.steps << " × "
               << operation << '\n';
}

} // namespace tindrel::compute
