/*
 * Keeps measured durations in seconds and works out every statistic from the list of samples when
 * asked, so no cached sum can go stale. A start point on the steady clock becomes a sample in
 * stop(). The text form carries the samples and a running start to another process, where
 * fromJson() rebuilds both.
 */
#include "compute/sample_timer.h"

#include "compute/weights/published_json.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace tindrel::compute
{

namespace
{

using Seconds = std::chrono::duration<double>;

// The time of day, as seconds since 2001, which means the same in another process.
double secondsSince2001()
{
    constexpr std::chrono::sys_days start = std::chrono::year(2001) / 1 / 1;
    return Seconds(std::chrono::system_clock::now() - start).count();
}

} // namespace

double SampleTimer::stop()
{
    // The start point stays set after a stop, so a second stop() adds another sample measured from
    // the same start.
    if (!m_startTime)
        return 0;
    const double seconds = Seconds(Clock::now() - *m_startTime).count();
    add(seconds);
    return seconds;
}

double SampleTimer::mean() const
{
    // Without samples this is 0.0 / 0, which gives the promised not-a-number.
    return std::accumulate(m_samples.begin(), m_samples.end(), 0.0) / count();
}

double SampleTimer::median() const
{
    if (m_samples.empty())
        return std::numeric_limits<double>::quiet_NaN();
    std::vector<double> sorted = m_samples;
    std::ranges::sort(sorted);
    // For an odd count both indexes are the same: 1 and 1 of three samples. For four they are 1
    // and 2, and their average is the median.
    return std::midpoint(sorted[(sorted.size() - 1) / 2], sorted[sorted.size() / 2]);
}

double SampleTimer::variance() const
{
    // A single sample would lead to a division by zero below.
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

std::string SampleTimer::toJson() const
{
    boost::json::object json;
    // Steady clock readings mean nothing in another process, so the age of the running measurement
    // is taken off the time of day.
    if (m_startTime)
        json["startTime"] = secondsSince2001() - Seconds(Clock::now() - *m_startTime).count();
    json["sum"] = std::accumulate(m_samples.begin(), m_samples.end(), 0.0);
    json["sumOfSquares"] = std::inner_product(m_samples.begin(), m_samples.end(), m_samples.begin(), 0.0);
    json["count"] = count();
    json["samples"] = boost::json::value_from(m_samples);
    return boost::json::serialize(json);
}

SampleTimer SampleTimer::fromJson(const std::string &text)
{
    boost::json::error_code error;
    const boost::json::value json = boost::json::parse(text, error);
    if (error || !json.is_object())
        throw ModelError("This text is no timer");
    SampleTimer timer;
    // The sums and the count are not read back, as they follow from the samples.
    timer.m_samples = field<std::vector<double>>(json.get_object(), "samples");
    // The reverse of toJson(): the age by the time of day, taken off this process's steady clock.
    if (const auto start = optionalField<double>(json.get_object(), "startTime"))
        timer.m_startTime =
            Clock::now() - std::chrono::duration_cast<Clock::duration>(Seconds(secondsSince2001() - *start));
    return timer;
}

} // namespace tindrel::compute
