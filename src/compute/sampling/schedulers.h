#pragma once

#include "compute/sampling/scheduler.h"

#include <memory>
#include <optional>
#include <span>
#include <string_view>

namespace tindrel::compute
{

// The samplers that a user can choose.
enum class Schedulers {
    ddim,
    pndm,
    eulerDiscrete,
    eulerDiscreteKarras,
    eulerAncenstralDiscrete, // spelled as stored values spell it
    dpmSolverMultistep,
    dpmSolverMultistepKarras,
    dpmSolverSinglestep,
    dpmSolverSinglestepKarras,
    dpm2,
    dpm2Karras,
    lcm,
};

std::span<const Schedulers> allSchedulers();
std::string_view rawValue(Schedulers kind);    // the stable name that files keep
std::string_view displayText(Schedulers kind); // the name that people read
std::optional<Schedulers> schedulerNamed(std::string_view rawValue);

// Throws std::invalid_argument when the settings cannot give a schedule.
std::unique_ptr<Scheduler> makeScheduler(Schedulers kind, const SchedulerSettings &settings);

} // namespace tindrel::compute
