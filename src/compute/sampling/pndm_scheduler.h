#pragma once

#include "compute/sampling/scheduler.h"

#include <deque>

namespace tindrel::compute
{

// Combines the last four predictions. The first step is taken twice, to start with a better second
// prediction.
class PNDMScheduler : public Scheduler
{
public:
    explicit PNDMScheduler(const SchedulerSettings &settings);

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;

private:
    Tensor combinedOutput() const;
    Tensor move(const Tensor &modelOutput, const Tensor &sample, double time, double next);

    float m_finalAlphaCumProd;
    std::deque<Tensor> m_outputs; // the newest first
    Tensor m_firstSample;
};

} // namespace tindrel::compute
