#pragma once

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

} // namespace tindrel::compute
