#include "compute/program/steps/onednn.h"

#include "compute/program/huge_memory.h"

#include <algorithm>

namespace tindrel::compute
{

void *WeightMemory::take(size_t bytes)
{
    constexpr size_t alignment = 64, usualPage = size_t(64) << 20;
    bytes = (bytes + alignment - 1) / alignment * alignment;
    if (m_used + bytes > m_pageSize) {
        m_pageSize = std::max(bytes, usualPage);
        m_pages.push_back(hugeMemory(m_pageSize));
        m_used = 0;
    }
    void *result = m_pages.back().get() + m_used;
    m_used += bytes;
    m_size += bytes;
    return result;
}

namespace
{

const std::map<std::string, dnnl::algorithm> activations{
    {"gelu", dnnl::algorithm::eltwise_gelu_erf}, {"leaky_relu", dnnl::algorithm::eltwise_relu},
    {"relu", dnnl::algorithm::eltwise_relu},     {"sigmoid", dnnl::algorithm::eltwise_logistic},
    {"silu", dnnl::algorithm::eltwise_swish},    {"tanh", dnnl::algorithm::eltwise_tanh},
};

} // namespace

bool Activation::isKnown(const std::string &operation)
{
    return activations.contains(operation);
}

void Activation::appendTo(dnnl::post_ops &operations) const
{
    if (!operation.empty())
        operations.append_eltwise(1, activations.at(operation), operation == "silu" ? 1 : alpha, 0);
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

void Primitive::pointTo(int argument, void *data)
{
    m_arguments.at(argument).set_data_handle(data);
}

void Primitive::execute()
{
    static thread_local dnnl::stream stream(engine());
    primitive.execute(stream, m_arguments);
    stream.wait();
}

// Slices are converted and packed while they are in the processor's cache, one by each thread.
void Primitive::setConstant(int argument, const Graph &graph, const Value &constant,
                            const dnnl::memory::desc &plain, const dnnl::memory::desc &packed,
                            WeightMemory &memory)
{
    constexpr int64_t sliceStep = 64; // no packed layout has larger blocks
    void *place = memory.take(packed.get_size());
    m_arguments[argument] = dnnl::memory(packed, engine(), place);

    const NumberReader read = graph.open(constant);
    const dnnl::memory::dims sizes = plain.dims(),
                             steps(plain.data.format_desc.blocking.strides,
                                   plain.data.format_desc.blocking.strides + sizes.size());
    const size_t axis = size_t(std::ranges::max_element(steps) - steps.begin());
    const bool isCut = sizes[axis] * steps[axis] == constant.count();
    const int64_t rows = isCut ? std::min(sliceStep, sizes[axis]) : sizes[axis];
#pragma omp parallel
    {
        std::vector<float> numbers(size_t(isCut ? rows * steps[axis] : constant.count()));
        dnnl::stream stream(engine());
#pragma omp for schedule(dynamic)
        for (int64_t first = 0; first < sizes[axis]; first += rows) {
            dnnl::memory::dims size = sizes, offset(sizes.size(), 0);
            size[axis] = std::min(rows, sizes[axis] - first);
            offset[axis] = first;
            read(first * steps[axis], isCut ? size[axis] * steps[axis] : constant.count(), numbers.data());
            dnnl::memory from({size, dnnl::memory::data_type::f32, steps}, engine(), numbers.data());
            dnnl::memory to(packed.submemory_desc(size, offset), engine(), place);
            dnnl::reorder(from, to).execute(stream, from, to);
            stream.wait();
        }
    }
}

} // namespace tindrel::compute
