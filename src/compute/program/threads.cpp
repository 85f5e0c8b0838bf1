#include "compute/program/threads.h"

#include <algorithm>
#include <atomic>
#include <exception>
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

// Each thread gets a stretch of neighbouring pieces, and then helps with the others': taking turns, they
// would read a model's weights half as fast. A little work isn't worth waking them. An error that leaves a
// parallel region ends the process.
void inPieces(int64_t total, int64_t piece, const std::function<void(int64_t, int64_t)> &work)
{
    std::atomic<bool> hasFailed = false;
    std::exception_ptr error;
#pragma omp parallel for schedule(nonmonotonic : dynamic) if (total > piece)
    for (int64_t first = 0; first < total; first += piece) {
        if (hasFailed)
            continue;
        try {
            work(first, std::min(piece, total - first));
        } catch (...) {
            if (!hasFailed.exchange(true))
                error = std::current_exception();
        }
    }
    if (error)
        std::rethrow_exception(error);
}

void inParallel(int64_t count, const std::function<void(int64_t)> &work)
{
    inPieces(count, 1, [&](int64_t i, int64_t) { work(i); });
}

void inParallel(int64_t rows, int64_t columns, const std::function<void(int64_t, int64_t)> &work)
{
    inPieces(rows * columns, 1, [&](int64_t i, int64_t) { work(i / columns, i % columns); });
}

} // namespace tindrel::compute
