#pragma once

#include <fstream>
#include <sys/resource.h>
#include <unistd.h>

namespace tindrel::compute
{

// A machine that has only so much memory left, for tests: as long as this lives.
class LittleMemory
{
public:
    explicit LittleMemory(size_t bytes)
    {
        std::ifstream file("/proc/self/statm");
        size_t pages = 0;
        for (int field = 0; field < 6; field++) // the last one read: data and stack
            file >> pages;
        getrlimit(RLIMIT_DATA, &m_before);
        const rlimit limit{pages * size_t(sysconf(_SC_PAGE_SIZE)) + bytes, m_before.rlim_max};
        setrlimit(RLIMIT_DATA, &limit);
    }
    LittleMemory(const LittleMemory &) = delete;
    LittleMemory &operator=(const LittleMemory &) = delete;
    ~LittleMemory() { setrlimit(RLIMIT_DATA, &m_before); }

private:
    rlimit m_before{};
};

} // namespace tindrel::compute
