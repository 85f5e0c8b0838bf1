#include "compute/program/steps/linear_step.h"

namespace tindrel::compute
{

namespace
{

using dnnl::memory;

memory::desc matrix(const Rows &rows, Kind kind)
{
    return {{rows.count, rows.channels}, Primitive::type(kind), memory::dims{rows.step, 1}};
}

} // namespace

size_t LinearStep::prepare(const Preparation &preparation)
{
    const auto &[graph, weights, inputs, results] = preparation;
    const int64_t from = m_input.channels, to = m_result.channels;
    const auto exact = memory::data_type::f32;

    dnnl::post_ops after;
    m_options.activation.appendTo(after);
    const int firstOther = after.len();
    if (m_options.hasFactor)
        after.append_binary(dnnl::algorithm::binary_mul, matrix(m_others.front(), inputs[1]));
    if (m_options.hasAddition)
        after.append_binary(dnnl::algorithm::binary_add, matrix(m_others.back(), inputs.back()));
    dnnl::primitive_attr attributes;
    attributes.set_post_ops(after);
    attributes.set_scratchpad_mode(dnnl::scratchpad_mode::user);

    const memory::desc source = matrix(m_input, inputs[0]), result = matrix(m_result, results[0]);
    const memory::desc weight({from, to}, Primitive::type(inputs[0]), memory::format_tag::any);
    const memory::desc bias({1, to}, exact, memory::format_tag::ab);
    const dnnl::matmul::primitive_desc chosen(m_options.bias
                                                  ? dnnl::matmul::desc(source, weight, bias, result)
                                                  : dnnl::matmul::desc(source, weight, result),
                                              attributes, Primitive::engine());
    m_primitive.primitive = dnnl::matmul(chosen);
    m_primitive.set(DNNL_ARG_SRC, source);
    m_primitive.set(DNNL_ARG_DST, result);
    m_primitive.set(DNNL_ARG_SCRATCHPAD, chosen.scratchpad_desc());
    const memory::dims steps = m_options.isTransposed ? memory::dims{to, 1} : memory::dims{1, from};
    m_primitive.setConstant(DNNL_ARG_WEIGHTS, graph, *m_options.weight, {{from, to}, exact, steps},
                            chosen.weights_desc(), weights);
    if (m_options.bias)
        m_primitive.setConstant(DNNL_ARG_BIAS, graph, *m_options.bias, bias, bias, weights);
    for (size_t i = 0; i < m_others.size(); i++)
        m_primitive.set(DNNL_ARG_ATTR_MULTIPLE_POST_OP(firstOther + int(i)) | DNNL_ARG_SRC_1,
                        matrix(m_others[i], inputs[i + 1]));
    m_firstOther = firstOther;
    return chosen.scratchpad_desc().get_size();
}

void LinearStep::place(std::span<const Array> inputs, std::span<const Array> results, void *notes)
{
    m_primitive.pointTo(DNNL_ARG_SRC, inputs[0].data.get());
    m_primitive.pointTo(DNNL_ARG_DST, results[0].data.get());
    m_primitive.pointTo(DNNL_ARG_SCRATCHPAD, notes);
    for (size_t i = 0; i < m_others.size(); i++)
        m_primitive.pointTo(DNNL_ARG_ATTR_MULTIPLE_POST_OP(m_firstOther + int(i)) | DNNL_ARG_SRC_1,
                            inputs[i + 1].data.get());
}

} // namespace tindrel::compute
