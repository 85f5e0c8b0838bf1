/*
 * Turns a graph into steps over buffers, fits the buffers into one block of memory and runs the
 * steps. The constructor has the Planner fill m_buffers and m_steps, settles which buffers are
 * bfloat16, adds the conversions this calls for, and only then asks for sizes and assigns places.
 * load() takes the memory and hands the steps their addresses and constants, after which run() can
 * go through them in order. Views name buffers by index, so buffers may be appended to m_buffers
 * but not removed or reordered.
 */
#include "compute/program/plan.h"

#include "compute/error.h"
#include "compute/program/huge_memory.h"
#include "compute/program/naming_place.h"
#include "compute/program/planner.h"
#include "compute/program/steps/call_step.h"

#include <algorithm>
#include <chrono>
#include <numeric>

namespace tindrel::compute
{

Plan::Plan(const Graph &graph, bool isReduced)
{
    Planner planner(graph, m_buffers, m_steps);
    planner.plan();
    for (const Value *input : graph.inputs)
        inputs.push_back({input->name, planner.viewOf(input)});
    for (const Value *output : graph.outputs)
        outputs.push_back({output->name, planner.viewOf(output)});
    // The order of these four matters: conversions depend on the kinds chosen, steps are prepared
    // for the kinds of their operands, and places depend on the size of every buffer.
    chooseKinds(isReduced);
    insertConversions(graph.operations());
    prepareSteps();
    layOut();
}

// A value is kept as bfloat16 if all that read it want it like that. A copy wants what its result is.
void Plan::chooseKinds(bool isReduced)
{
    if (!isReduced) {
        for (const auto &step : m_steps)
            for (Operand &input : step->inputs)
                input.isShort = false;
        return;
    }
    std::vector<bool> isExact(m_buffers.size()), isRead(m_buffers.size());
    for (size_t i = 0; i < m_buffers.size(); i++)
        isExact[i] = m_buffers[i].kind != Kind::real || m_buffers[i].constant;
    for (const std::vector<Port> *ports : {&inputs, &outputs})
        for (const Port &port : *ports)
            isExact[size_t(port.view.buffer)] = true;
    // Goes from the last step to the first, so that the later readers of a result have been seen
    // when its kind is decided. A buffer read by a product that takes bfloat16 and by a call that
    // does not stays exact, and the product gets a conversion.
    for (size_t i = m_steps.size(); i-- > 0;) {
        Step &step = *m_steps[i];
        for (const Operand &result : step.results)
            if (const auto buffer = size_t(result.view.buffer); isRead[buffer] && !isExact[buffer])
                m_buffers[buffer].kind = Kind::shortReal;
        const bool isCopy = dynamic_cast<const CopyStep *>(&step) != nullptr;
        for (Operand &input : step.inputs) {
            const auto buffer = size_t(input.view.buffer);
            isRead[buffer] = true;
            // The kind of a copy's result is settled by now, as the steps that read it come later.
            if (isCopy ? m_buffers[size_t(step.results.front().view.buffer)].kind != Kind::shortReal
                       : !input.isShort)
                isExact[buffer] = true;
        }
    }
}

void Plan::insertConversions(const Operations &operations)
{
    std::vector<std::unique_ptr<Step>> steps;
    std::vector<std::pair<View, View>> converted;
    for (auto &step : m_steps) {
        for (Operand &input : step->inputs) {
            if (!input.isShort || m_buffers[size_t(input.view.buffer)].kind == Kind::shortReal)
                continue;
            // Readers of an equal view share one conversion, which stands right before the first
            // of them. A different view of the same buffer gets its own.
            auto known = std::ranges::find(converted, input.view, &std::pair<View, View>::first);
            if (known == converted.end()) {
                m_buffers.push_back({Kind::shortReal, input.view.count()});
                const View to =
                    denseView(int(m_buffers.size()) - 1, input.view.shape, memoryOrder(input.view));
                steps.push_back(std::make_unique<CopyStep>(operations, input.view, to));
                known = converted.insert(converted.end(), {input.view, to});
            }
            input.view = known->second;
        }
        steps.push_back(std::move(step));
    }
    m_steps = std::move(steps);
}

void Plan::prepareSteps()
{
    const auto kinds = [this](const std::vector<Operand> &operands) {
        std::vector<Kind> result;
        for (const Operand &operand : operands)
            result.push_back(m_buffers[size_t(operand.view.buffer)].kind);
        return result;
    };
    for (const auto &step : m_steps) {
        const Room room = step->prepare(kinds(step->inputs), kinds(step->results));
        // Steps run one after another and share the area for notes, so only the largest need
        // counts. Their constants must all stay, so those add up.
        m_notesSize = std::max(m_notesSize, aligned(room.notes));
        m_constantSizes.push_back(room.constants);
        m_weightSize += room.constants;
    }
    for (const Buffer &buffer : m_buffers)
        if (buffer.constant)
            m_weightSize += size_t(buffer.count) * elementSize(buffer.kind);
}

// Buffers that are never needed at the same time share their place.
void Plan::layOut()
{
    // With lastStep still 0, a buffer that no step touches ends up with firstStep above lastStep
    // and is left out below.
    for (Buffer &buffer : m_buffers)
        buffer.firstStep = m_steps.size();
    for (size_t i = 0; i < m_steps.size(); i++)
        for (const std::vector<Operand> *operands : {&m_steps[i]->inputs, &m_steps[i]->results})
            for (const Operand &operand : *operands) {
                Buffer &buffer = m_buffers[size_t(operand.view.buffer)];
                buffer.firstStep = std::min(buffer.firstStep, i);
                buffer.lastStep = i;
            }
    // Inputs are filled before the first step and outputs are read after the last, so their places
    // must not be shared in that time.
    for (const Port &input : inputs)
        m_buffers[size_t(input.view.buffer)].firstStep = 0;
    for (const Port &output : outputs)
        m_buffers[size_t(output.view.buffer)].lastStep = m_steps.size();

    const auto size = [](const Buffer &buffer) {
        return aligned(size_t(buffer.count) * elementSize(buffer.kind));
    };
    std::vector<Buffer *> order;
    for (Buffer &buffer : m_buffers)
        if (!buffer.constant && buffer.firstStep <= buffer.lastStep)
            order.push_back(&buffer);
    std::ranges::stable_sort(order, std::ranges::greater(),
                             [&](const Buffer *buffer) { return size(*buffer); });
    std::vector<const Buffer *> placed; // by place
    // Each buffer starts at 0 and moves past any placed one that it would meet in both time and
    // place. One pass is enough because `placed` is sorted by place. With aligned sizes of 4096
    // for steps 0 to 2, 2048 for 1 to 3 and 1024 for 3 to 4, the places are 0, 4096 and 0: 6144
    // bytes instead of 7168.
    for (Buffer *buffer : order) {
        for (const Buffer *other : placed)
            if (other->firstStep <= buffer->lastStep && buffer->firstStep <= other->lastStep &&
                buffer->place < other->place + size(*other) && other->place < buffer->place + size(*buffer))
                buffer->place = other->place + size(*other);
        placed.insert(std::ranges::upper_bound(placed, buffer->place, {}, &Buffer::place), buffer);
        m_valuesSize = std::max(m_valuesSize, buffer->place + size(*buffer));
    }
}

void Plan::load(const Graph &graph)
{
    m_memory.reset(); // of an attempt that failed
    requireMemory(size());
    m_memory = hugeMemory(memorySize() + std::reduce(m_constantSizes.begin(), m_constantSizes.end()));
    for (Buffer &buffer : m_buffers)
        if (buffer.constant)
            buffer.numbers = graph.array(*buffer.constant).data;
    // Must follow the loop above, as at() takes a buffer without numbers to lie in m_memory.
    placeSteps();
    std::byte *constants = m_memory.get() + memorySize();
    for (size_t i = 0; i < m_steps.size(); constants += m_constantSizes[i++])
        m_steps[i]->readConstants(graph, constants);
    m_isLoaded = true;
}

void Plan::placeSteps()
{
    for (const auto &step : m_steps) {
        std::vector<Array> inputs, results;
        for (const Operand &operand : step->inputs)
            inputs.push_back(at(operand.view));
        for (const Operand &operand : step->results)
            results.push_back(at(operand.view));
        step->place(inputs, results, m_memory.get() + m_valuesSize);
    }
}

Array Plan::at(const View &view) const
{
    const Buffer &buffer = m_buffers[size_t(view.buffer)];
    auto *base =
        buffer.numbers ? static_cast<std::byte *>(buffer.numbers.get()) : m_memory.get() + buffer.place;
    // The array shares ownership of the whole block, so its data outlives the plan if need be.
    // Offsets count elements: 3 in a bfloat16 buffer means 6 bytes.
    const auto &owner = buffer.numbers ? buffer.numbers : std::shared_ptr<void>(m_memory);
    return {buffer.kind,
            view.shape,
            view.strides,
            {owner, base + size_t(view.offset) * elementSize(buffer.kind)},
            {}};
}

void Plan::run()
{
    for (const auto &step : m_steps) {
        const auto start = std::chrono::steady_clock::now();
        const auto place = [&] {
            return "line " + std::to_string(step->line) + ", " + step->operation + ": ";
        };
        namingPlace(place, [&] { step->run(); });
        if (onStep)
            onStep(*step, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

} // namespace tindrel::compute
