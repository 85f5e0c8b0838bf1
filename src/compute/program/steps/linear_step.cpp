#include "compute/program/steps/linear_step.h"

namespace tindrel::compute
{

using dnnl::memory;

memory::desc LinearStep::matrix(const Operand &operand, Kind kind) const
{
    const Rows rows = asRows(operand.view, m_options.layer.channelAxis).value();
    return {{rows.count, rows.channels}, Primitive::type(kind), memory::dims{rows.step, 1}};
}

Room LinearStep::prepare(std::span<const Kind> inputKinds, std::span<const Kind> resultKinds)
{
    const auto exact = memory::data_type::f32;

    dnnl::post_ops after;
    m_options.activation.appendTo(after);
    m_arguments = {DNNL_ARG_SRC};
    for (const auto &[isWanted, algorithm] :
         {std::pair(m_options.hasFactor, dnnl::algorithm::binary_mul),
          std::pair(m_options.hasAddition, dnnl::algorithm::binary_add)}) {
        if (!isWanted)
            continue;
        const size_t input = m_arguments.size();
        m_arguments.push_back(DNNL_ARG_ATTR_MULTIPLE_POST_OP(after.len()) | DNNL_ARG_SRC_1);
        after.append_binary(algorithm, matrix(inputs[input], inputKinds[input]));
    }
    dnnl::primitive_attr attributes;
    attributes.set_post_ops(after);
    attributes.set_scratchpad_mode(dnnl::scratchpad_mode::user);

    const memory::desc source = matrix(inputs[0], inputKinds[0]), result = matrix(results[0], resultKinds[0]);
    const auto channels = [this](const Operand &operand) {
        return asRows(operand.view, m_options.layer.channelAxis)->channels;
    };
    const int64_t from = channels(inputs[0]), to = channels(results[0]);
    const memory::desc weight({from, to}, Primitive::type(inputKinds[0]), memory::format_tag::any);
    const memory::desc bias =
        m_options.bias ? memory::desc({1, to}, exact, memory::format_tag::ab) : memory::desc();
    const auto chosen = Primitive::choose<dnnl::matmul>(attributes, source, weight, bias, result);
    m_primitive.primitive = dnnl::matmul(chosen);
    for (size_t i = 0; i < inputs.size(); i++)
        m_primitive.set(m_arguments[i], matrix(inputs[i], inputKinds[i]));
    m_primitive.set(DNNL_ARG_DST, result);
    m_primitive.setScratchpad(chosen.scratchpad_desc());
    const memory::dims steps = m_options.layer.isTransposed ? memory::dims{to, 1} : memory::dims{1, from};
    m_primitive.setConstant(DNNL_ARG_WEIGHTS, *m_options.layer.weight, {{from, to}, steps}, inputKinds[0],
                            chosen.weights_desc());
    if (m_options.bias)
        m_primitive.setConstant(DNNL_ARG_BIAS, *m_options.bias, {{1, to}, {to, 1}}, Kind::real, bias);
    return m_primitive.room();
}

void LinearStep::place(std::span<const Array> inputs, std::span<const Array> results, void *notes)
{
    for (size_t i = 0; i < inputs.size(); i++)
        m_primitive.pointTo(m_arguments[i], inputs[i].data.get());
    m_primitive.pointTo(DNNL_ARG_DST, results[0].data.get());
    m_primitive.placeNotes(notes);
}

} // namespace tindrel::compute
