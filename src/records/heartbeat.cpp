#include "records/heartbeat.h"

namespace tindrel
{

Engagement &Engagement::operator+=(const Engagement &other)
{
    durationSeconds += other.durationSeconds;
    activity += other.activity;
    pulses += other.pulses;
    return *this;
}

Engagement &Engagement::operator-=(const Engagement &other)
{
    durationSeconds -= other.durationSeconds;
    activity -= other.activity;
    pulses -= other.pulses;
    return *this;
}

// Counts stay whole: they are cut towards zero.
Engagement &Engagement::operator*=(double factor)
{
    durationSeconds *= factor;
    activity = qint64(double(activity) * factor);
    pulses = qint64(double(pulses) * factor);
    return *this;
}

Engagement &Engagement::operator/=(double divisor)
{
    durationSeconds /= divisor;
    activity = qint64(double(activity) / divisor);
    pulses = qint64(double(pulses) / divisor);
    return *this;
}

} // namespace tindrel
