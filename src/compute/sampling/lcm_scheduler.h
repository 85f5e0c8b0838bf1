#pragma once

#include "compute/sampling/scheduler.h"

namespace tindrel::compute
{

// For latent-consistency networks, which see the clean picture from any amount of noise: a few steps, each
// from fresh noise.
class LCMScheduler : public Scheduler
{
public:
    explicit LCMScheduler(const SchedulerSettings &settings);

protected:
    Tensor advance(const Tensor &modelOutput, const Tensor &sample, RandomGenerator &generator) override;
};

} // namespace tindrel::compute
