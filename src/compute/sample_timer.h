#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <vector>

namespace tindrel::compute
{

// Measures something that happens again and again. All durations are in seconds.
class SampleTimer
{
public:
    void start() { m_startTime = Clock::now(); }
    // The time since the last start; 0, and nothing is kept, when there was none.
    double stop();
    void add(double seconds) { m_samples.push_back(seconds); }
    void reset() { m_samples.clear(); }

    int count() const { return static_cast<int>(m_samples.size()); }
    // Not a number while nothing is measured.
    double mean() const;
    double median() const;
    double variance() const;
    double standardDeviation() const;

    // With the sums too, for whoever reads the text elsewhere. Text that is no timer throws a ModelError.
    std::string toJson() const;
    static SampleTimer fromJson(const std::string &text);

private:
    using Clock = std::chrono::steady_clock;

    std::optional<Clock::time_point> m_startTime;
    std::vector<double> m_samples;
};

} // namespace tindrel::compute
