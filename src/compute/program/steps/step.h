#pragma once

#include "compute/program/view.h"

#include <cstddef>
#include <span>
#include <string>

namespace tindrel::compute
{

class Graph;
class WeightMemory;

struct Operand {
    View view;
    bool isShort = false; // bfloat16 is wanted, when the plan uses it
};

struct Preparation {
    const Graph &graph; // with the constants, for the last time
    WeightMemory &weights;
    std::span<const Kind> inputs;
    std::span<const Kind> results;
};

// A piece of work of a plan. It is told first what numbers it works on, then where they lie, then it runs any
// number of times.
class Step
{
public:
    Step() = default;
    Step(const Step &) = delete;
    Step &operator=(const Step &) = delete;
    virtual ~Step() = default;

    std::string operation; // for errors and timings
    int line = 0;
    std::vector<Operand> inputs;
    std::vector<Operand> results;

    // Returns how much room for notes the step needs while it runs.
    virtual size_t prepare(const Preparation &) { return 0; }
    virtual void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) = 0;
    virtual void run() = 0;
};

} // namespace tindrel::compute
