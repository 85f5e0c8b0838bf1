#pragma once

#include <cstdint>
#include <functional>

namespace tindrel::compute
{

// Threads that share a core only wait for each other, so this is the most that pays.
int coreCount();

// How many threads the work below uses, as long as this lives.
class ThreadCount
{
public:
    explicit ThreadCount(int threads);
    ThreadCount(const ThreadCount &) = delete;
    ThreadCount &operator=(const ThreadCount &) = delete;
    ~ThreadCount();

private:
    int m_before;
};

// Calls work(first, count) for pieces of that many numbers, from 0 to `total`, on all threads. What one of them
// throws is thrown here, when all have ended; no further pieces begin meanwhile.
void inPieces(int64_t total, int64_t piece, const std::function<void(int64_t first, int64_t count)> &work);

// The same one by one, and for each pair.
void inParallel(int64_t count, const std::function<void(int64_t)> &work);
void inParallel(int64_t rows, int64_t columns, const std::function<void(int64_t row, int64_t column)> &work);

} // namespace tindrel::compute
