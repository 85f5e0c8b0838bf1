#pragma once

#include "compute/sampling/scheduler.h"

namespace tindrel::compute
{

// Moves straight along the predicted noise and adds none of its own.
class DDIMScheduler : public Scheduler
{
public:
    explicit DDIMScheduler(const SchedulerSettings &settings);

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;

private:
    float m_finalAlphaCumProd;
};

} // namespace tindrel::compute
