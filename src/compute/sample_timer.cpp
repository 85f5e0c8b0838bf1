#include "compute/sample_timer.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace tindrel::compute
{

double SampleTimer::stop()
{
    if (!m_startTime)
        return 0;
    const double seconds = std::chrono::duration<double>(Clock::now() - *m_startTime).count();
    add(seconds);
    return seconds;
}

double SampleTimer::mean() const
{
    return std::accumulate(m_samples.begin(), m_samples.end(), 0.0) / count();
}

double SampleTimer::median() const
{
    if (m_samples.empty())
        return std::numeric_limits<double>::quiet_NaN();
    std::vector<double> sorted = m_samples;
    std::ranges::sort(sorted);
    return std::midpoint(sorted[(sorted.size() - 1) / 2], sorted[sorted.size() / 2]);
}

double SampleTimer::variance() const
{
    if (count() < 2)
        return 0;
    const double middle = mean();
    const auto square = [=](double sum, double sample) {
        return sum + (sample - middle) * (sample - middle);
    };
    return std::accumulate(m_samples.begin(), m_samples.end(), 0.0, square) / (count() - 1);
}

double SampleTimer::standardDeviation() const
{
    return std::sqrt(variance());
}

} // namespace tindrel::compute
