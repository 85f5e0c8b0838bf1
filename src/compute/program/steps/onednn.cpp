#include "compute/program/steps/onednn.h"

#include "compute/program/kernels/kernels.h"
#include "compute/program/threads.h"

#include <algorithm>

namespace tindrel::compute
{

namespace
{

const std::map<std::string, dnnl::algorithm> activations{
    {"gelu", dnnl::algorithm::eltwise_gelu_erf}, {"leaky_relu", dnnl::algorithm::eltwise_relu},
    {"relu", dnnl::algorithm::eltwise_relu},     {"sigmoid", dnnl::algorithm::eltwise_logistic},
    {"silu", dnnl::algorithm::eltwise_swish},    {"tanh", dnnl::algorithm::eltwise_tanh},
};

// Version 2 of oneDNN takes a factor, too.
void append(auto &operations, dnnl::algorithm activation, float alpha)
{
    if constexpr (requires { operations.append_eltwise(activation, alpha, 0); })
        operations.append_eltwise(activation, alpha, 0);
    else
        operations.append_eltwise(1, activation, alpha, 0);
}

constexpr int64_t pieceSize = 1 << 14; // numbers that a thread converts at once

// A layout keeps blocks of numbers together, and can be cut between them only.
bool canBeCut(const dnnl::memory::desc &packed, dnnl::memory::dims sizes, size_t axis, int64_t place)
{
    dnnl::memory::dims offset(sizes.size(), 0);
    offset[axis] = place;
    sizes[axis] -= place;
    try {
        packed.submemory_desc(sizes, offset);
        return true;
    } catch (const dnnl::error &) {
        return false;
    }
}

// Slices are converted and packed while they are in the processor's cache, one by each thread.
void pack(const NumberReader &read, int64_t count, const Primitive::Plain &plain,
          const dnnl::memory::desc &packed, void *to)
{
    constexpr int64_t fewestRows = 64; // of a slice
    const dnnl::engine &engine = Primitive::engine();
    const auto &[sizes, steps] = plain;
    const size_t axis = size_t(std::ranges::max_element(steps) - steps.begin());
    const bool isCut = sizes[axis] * steps[axis] == count;
    int64_t rows = isCut ? std::min(fewestRows, sizes[axis]) : sizes[axis];
    while (rows < sizes[axis] && !canBeCut(packed, sizes, axis, rows))
        rows += 8;
    inPieces(sizes[axis], rows, [&](int64_t first, int64_t rowCount) {
        dnnl::memory::dims size = sizes, offset(sizes.size(), 0);
        size[axis] = rowCount;
        offset[axis] = first;
        const int64_t numberCount = isCut ? rowCount * steps[axis] : count;
        const std::unique_ptr<float[]> numbers(new float[size_t(numberCount)]);
        read(first * steps[axis], numberCount, numbers.get());
        dnnl::stream stream(engine);
        dnnl::memory from({size, dnnl::memory::data_type::f32, steps}, engine, numbers.get());
        dnnl::memory slice(packed.submemory_desc(size, offset), engine, to);
        dnnl::reorder(from, slice).execute(stream, from, slice);
        stream.wait();
    });
}

} // namespace

bool Activation::isKnown(const std::string &operation)
{
    return activations.contains(operation);
}

void Activation::appendTo(dnnl::post_ops &operations) const
{
    if (!operation.empty())
        append(operations, activations.at(operation), operation == "silu" ? 1 : alpha);
}

const dnnl::engine &Primitive::engine()
{
    static const dnnl::engine engine(dnnl::engine::kind::cpu, 0);
    return engine;
}

dnnl::memory::data_type Primitive::type(Kind kind)
{
    return kind == Kind::shortReal ? dnnl::memory::data_type::bf16 : dnnl::memory::data_type::f32;
}

void Primitive::set(int argument, const dnnl::memory::desc &description)
{
    m_arguments[argument] = dnnl::memory(description, engine(), nullptr);
}

void Primitive::setScratchpad(const dnnl::memory::desc &description)
{
    set(DNNL_ARG_SCRATCHPAD, description);
    m_scratchpadSize = description.get_size();
}

void Primitive::setConstant(int argument, const Value &constant, const Plain &plain, Kind kind,
                            const dnnl::memory::desc &packed)
{
    constexpr int64_t large = 1 << 18; // smaller ones aren't worth a pass of their own
    const bool isNarrow = constant.source && !constant.isPrecise;
    set(argument, packed);
    m_constants.push_back(
        {argument, &constant, plain, packed, kind == Kind::real && isNarrow && constant.count() >= large});
}

size_t Primitive::Constant::size() const
{
    return aligned(isNarrow ? packed.get_size() / 2 : packed.get_size());
}

Room Primitive::room() const
{
    Room room{0, aligned(m_scratchpadSize)};
    for (const Constant &constant : m_constants) {
        room.constants += constant.size();
        if (constant.isNarrow)
            room.notes += constant.packed.get_size();
    }
    return room;
}

void Primitive::placeNotes(void *notes)
{
    pointTo(DNNL_ARG_SCRATCHPAD, notes);
    auto *next = static_cast<std::byte *>(notes) + aligned(m_scratchpadSize);
    for (const Constant &constant : m_constants)
        if (constant.isNarrow) {
            pointTo(constant.argument, next);
            next += constant.packed.get_size();
        }
}

void Primitive::readConstants(const Graph &graph, std::byte *to)
{
    for (Constant &constant : m_constants) {
        constant.data = to;
        to += constant.size();
        if (!constant.isNarrow)
            pointTo(constant.argument, constant.data);
        auto *packed = static_cast<float *>(m_arguments.at(constant.argument).get_data_handle());
        pack(graph.open(*constant.value), constant.value->count(), constant.plain, constant.packed, packed);
        if (constant.isNarrow)
            inPieces(constant.count(), pieceSize, [&](int64_t first, int64_t count) {
                kernels().narrowToHalves(packed + first, count, constant.data + 2 * first);
            });
    }
}

void Primitive::pointTo(int argument, void *data)
{
    m_arguments.at(argument).set_data_handle(data);
}

void Primitive::execute()
{
    static thread_local dnnl::stream stream(engine());
    for (const Constant &constant : m_constants)
        if (constant.isNarrow) {
            auto *widened = static_cast<float *>(m_arguments.at(constant.argument).get_data_handle());
            inPieces(constant.count(), pieceSize, [&](int64_t first, int64_t count) {
                kernels().widenHalves(constant.data + 2 * first, count, widened + first);
            });
        }
    primitive.execute(stream, m_arguments);
    stream.wait();
}

} // namespace tindrel::compute
