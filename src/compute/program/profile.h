#pragma once

#include "compute/program/plan.h"

#include <iosfwd>

namespace tindrel::compute
{

// Where the time of a plan's runs goes, by operation.
class Profile
{
public:
    void watch(Plan &plan);
    void print(std::ostream &stream) const;

private:
    struct Entry {
        int steps = 0;
        double seconds = 0;
    };
    std::map<std::string, Entry> m_entries;
};

} // namespace tindrel::compute
