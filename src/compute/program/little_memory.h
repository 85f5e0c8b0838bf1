#pragma once

#include <fstream>
#include <sys/resource.h>
#include <unistd.h>

namespace tindrel::compute
{

// A machine that has only so much memory left, or addresses for it, for tests: as long as this lives.
class LittleMemory
{
public:
    explicit LittleMemory(size_t bytes, __rlimit_resource kind = RLIMIT_DATA) : m_kind(kind)
    {
        std::ifstream file("/proc/self/statm");
        const int fields = kind == RLIMIT_DATA ? 6 : 1; // the last one read: data and stack, or all addresses
        size_t pages = 0;
        for (int field = 0; field < fields; field++)
            file >> pages;
        getrlimit(kind, &m_before);
        const rlimit limit{pages * size_t(sysconf(_SC_PAGE_SIZE)) + bytes, m_before.rlim_max};
        setrlimit(kind, &limit);
    }
    LittleMemory(const LittleMemory &) = delete;
    LittleMemory &operator=(const LittleMemory &) = delete;
    ~LittleMemory() { setrlimit(m_kind, &m_before); }

private:
    __rlimit_resource m_kind;
    rlimit m_before{};
};

} // namespace tindrel::compute
