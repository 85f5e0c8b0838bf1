/*
 * Ties each sampler's stored name, displayed name and constructor together in one constant table.
 * Lookups by kind index the table directly, while a stored name is searched for. makeScheduler()
 * checks the settings, builds the sampler through the table and then checks the times it chose, so
 * a caller gets times within the training range or an exception.
 */
#include "compute/sampling/schedulers.h"

#include "compute/sampling/ddim_scheduler.h"
#include "compute/sampling/dpm_solver_scheduler.h"
#include "compute/sampling/euler_scheduler.h"
#include "compute/sampling/kdpm2_scheduler.h"
#include "compute/sampling/lcm_scheduler.h"
#include "compute/sampling/pndm_scheduler.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <stdexcept>
#include <string>

namespace tindrel::compute
{

namespace
{

using Settings = SchedulerSettings;

// Fixes the extra constructor arguments at compile time, so that samplers with and without a
// Karras flag fit the same plain function pointer in Entry.
template <typename Sampler, auto... arguments>
std::unique_ptr<Scheduler> make(const Settings &settings)
{
    return std::make_unique<Sampler>(settings, arguments...);
}

struct Entry {
    Schedulers kind;
    std::string_view rawValue;
    std::string_view displayText;
    std::unique_ptr<Scheduler> (*make)(const Settings &);
};

// In the order of the enumeration. "Ancenstral" is how stored values spell it.
constexpr bool karras = true;
// entry() uses the enumerator's value as an index, so a row in the wrong place would give a
// sampler another one's names and constructor.
constexpr std::array entries{
    Entry{Schedulers::ddim, "ddim", "DDIM", make<DDIMScheduler>},
    Entry{Schedulers::pndm, "pndm", "PNDM", make<PNDMScheduler>},
    Entry{Schedulers::eulerDiscrete, "eulerDiscrete", "Euler", make<EulerDiscreteScheduler, !karras>},
    Entry{Schedulers::eulerDiscreteKarras, "eulerDiscreteKarras", "Euler Karras",
          make<EulerDiscreteScheduler, karras>},
    Entry{Schedulers::eulerAncenstralDiscrete, "eulerAncenstralDiscrete", "EulerA",
          make<EulerAncestralDiscreteScheduler>},
    Entry{Schedulers::dpmSolverMultistep, "dpmSolverMultistep", "DPM++ 2M",
          make<DPMSolverMultistepScheduler, !karras>},
    Entry{Schedulers::dpmSolverMultistepKarras, "dpmSolverMultistepKarras", "DPM++ 2M Karras",
          make<DPMSolverMultistepScheduler, karras>},
    Entry{Schedulers::dpmSolverSinglestep, "dpmSolverSinglestep", "DPM++ SDE",
          make<DPMSolverSinglestepScheduler, !karras>},
    Entry{Schedulers::dpmSolverSinglestepKarras, "dpmSolverSinglestepKarras", "DPM++ SDE Karras",
          make<DPMSolverSinglestepScheduler, karras>},
    Entry{Schedulers::dpm2, "dpm2", "DPM2", make<KDPM2DiscreteScheduler, !karras>},
    Entry{Schedulers::dpm2Karras, "dpm2Karras", "DPM2 Karras", make<KDPM2DiscreteScheduler, karras>},
    Entry{Schedulers::lcm, "lcm", "LCM", make<LCMScheduler>},
};

// allSchedulers() returns a span, which needs the kinds side by side in an array that outlives the
// call.
constexpr auto kinds = [] {
    std::array<Schedulers, entries.size()> result{};
    std::ranges::transform(entries, result.begin(), &Entry::kind);
    return result;
}();

const Entry &entry(Schedulers kind)
{
    return entries[static_cast<size_t>(kind)];
}

void require(bool condition, const std::string &message)
{
    if (!condition)
        throw std::invalid_argument(message);
}

void validate(const Settings &settings)
{
    // With 1000 steps of training, 1 to 998 steps pass.
    const int most = settings.noise.trainStepCount;
    require(settings.stepCount >= 1 && settings.stepCount <= most - 2,
            "The number of steps must lie between 1 and " + std::to_string(most - 2) + ", not at " +
                std::to_string(settings.stepCount));
    // Refuses infinity and NaN; skippedSteps() clamps finite values to the range from 0 to 1.
    require(std::isfinite(settings.strength.value_or(1)), "The strength must be a number between 0 and 1");
    // An unset number counts as 1, which passes, because the check above has already made sure
    // that most is at least 3.
    const int original = settings.originalStepCount.value_or(1);
    require(original >= 1 && original <= most, "The original number of steps must lie between 1 and " +
                                                   std::to_string(most) + ", not at " +
                                                   std::to_string(original));
}

} // namespace

std::span<const Schedulers> allSchedulers()
{
    return kinds;
}

std::string_view rawValue(Schedulers kind)
{
    return entry(kind).rawValue;
}

std::string_view displayText(Schedulers kind)
{
    return entry(kind).displayText;
}

std::optional<Schedulers> schedulerNamed(std::string_view rawValue)
{
    // The match is exact: "ddim" is found, but the displayed "DDIM" isn't. An unknown name gives
    // an empty result rather than an exception.
    const auto found = std::ranges::find(entries, rawValue, &Entry::rawValue);
    return found == entries.end() ? std::nullopt : std::optional(found->kind);
}

std::unique_ptr<Scheduler> makeScheduler(Schedulers kind, const SchedulerSettings &settings)
{
    // Has to come first, because the constructor already works out its times from these numbers.
    validate(settings);
    std::unique_ptr<Scheduler> scheduler = entry(kind).make(settings);
    // What the offset does shows only in the finished list. Times run downwards, so the first and
    // the last bound all others. A time outside the training range would have no entry in
    // m_alphasCumProd.
    const std::vector<double> &times = scheduler->timeSteps();
    require(!times.empty() && times.back() >= 0 && times.front() < settings.noise.trainStepCount,
            "The model's steps offset of " + std::to_string(settings.stepsOffset) +
                " leads out of its training");
    return scheduler;
}

} // namespace tindrel::compute
