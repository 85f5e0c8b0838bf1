#pragma once

namespace tindrel::compute
{

// How many threads the work below uses, as long as this lives.
class ThreadCount
{
public:
    // 0: one for each core of the processor, as threads that share a core only wait for each other.
    explicit ThreadCount(int threads);
    ThreadCount(const ThreadCount &) = delete;
    ThreadCount &operator=(const ThreadCount &) = delete;
    ~ThreadCount();

private:
    int m_before;
};

} // namespace tindrel::compute
