#include "compute/program/threads.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <omp.h>
#include <set>
#include <string>

namespace tindrel::compute
{

namespace
{

// Processors that share a core have the same list of siblings.
int countCores()
{
    std::set<std::string> cores;
    std::error_code error;
    for (const auto &entry : std::filesystem::directory_iterator("/sys/devices/system/cpu", error)) {
        std::ifstream file(entry.path() / "topology/thread_siblings_list");
        std::string siblings;
        if (std::getline(file, siblings))
            cores.insert(siblings);
    }
    return int(cores.size());
}

} // namespace

int coreCount()
{
    static const int result = std::clamp(countCores(), 1, omp_get_max_threads());
    return result;
}

ThreadCount::ThreadCount(int threads) : m_before(omp_get_max_threads())
{
    omp_set_num_threads(threads);
}

ThreadCount::~ThreadCount()
{
    omp_set_num_threads(m_before);
}

} // namespace tindrel::compute
