#pragma once

#include "compute/program/view.h"

#include <cstddef>
#include <span>
#include <string>

namespace tindrel::compute
{

class Graph;

struct Operand {
    View view;
    bool isShort = false; // bfloat16 is wanted, when the plan uses it
};

// What a step needs besides its inputs and results, in bytes.
struct Room {
    size_t constants = 0; // as long as the plan lives
    size_t notes = 0;     // while the step runs
};

// Places in memory are multiples of this.
constexpr size_t aligned(size_t size)
{
    constexpr size_t alignment = 64;
    return (size + alignment - 1) / alignment * alignment;
}

// A piece of work of a plan. It is told first what numbers it works on, then where they lie, then it reads its
// constants, then it runs any number of times.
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

    virtual Room prepare(std::span<const Kind> /*inputs*/, std::span<const Kind> /*results*/) { return {}; }
    virtual void place(std::span<const Array> inputs, std::span<const Array> results, void *notes) = 0;
    virtual void readConstants(const Graph &, std::byte * /*to*/) {}
    virtual void run() = 0;
};

} // namespace tindrel::compute
