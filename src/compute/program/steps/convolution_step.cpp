#include "compute/program/steps/convolution_step.h"

namespace tindrel::compute
{

namespace
{

using dnnl::memory;

memory::desc image(const View &view, Kind kind)
{
    using Tag = memory::format_tag;
    const Tag tags[] = {Tag::nwc, Tag::nhwc, Tag::ndhwc};
    return {view.shape, Primitive::type(kind), tags[view.shape.size() - 3]};
}

} // namespace

Room ConvolutionStep::prepare(std::span<const Kind> inputs, std::span<const Kind> results)
{
    const auto exact = memory::data_type::f32;
    const memory::desc source = image(this->inputs[0].view, inputs[0]);
    const memory::desc result = image(this->results[0].view, results[0]);

    // With groups, the kernel has a dimension more.
    Sizes shape = m_options.weight->shape;
    if (m_options.groups > 1) {
        shape.front() /= m_options.groups;
        shape.insert(shape.begin(), m_options.groups);
    }
    Sizes steps(shape.size(), 1);
    for (size_t i = shape.size() - 1; i > 0; i--)
        steps[i - 1] = steps[i] * shape[i];
    const memory::desc weight(shape, Primitive::type(inputs[0]), memory::format_tag::any);
    const int64_t channels = m_options.weight->shape.front();
    const memory::desc bias =
        m_options.bias ? memory::desc({channels}, exact, memory::format_tag::a) : memory::desc();

    const Window &window = m_options.window;
    Sizes gaps = window.dilations; // oneDNN counts what lies between
    for (int64_t &gap : gaps)
        gap--;
    const memory::desc addition =
        m_options.hasAddition ? image(this->inputs[1].view, inputs[1]) : memory::desc();
    const auto choose = [&](bool adds) {
        dnnl::post_ops after;
        m_options.activation.appendTo(after);
        m_addition = DNNL_ARG_ATTR_MULTIPLE_POST_OP(after.len()) | DNNL_ARG_SRC_1;
        if (adds)
            after.append_binary(dnnl::algorithm::binary_add, addition);
        dnnl::primitive_attr attributes;
        attributes.set_post_ops(after);
        attributes.set_scratchpad_mode(dnnl::scratchpad_mode::user);
        return Primitive::choose<dnnl::convolution_forward>(
            attributes, dnnl::prop_kind::forward_inference, dnnl::algorithm::convolution_direct, source,
            weight, bias, result, window.strides, gaps, window.before, window.after);
    };
    auto chosen = choose(m_options.hasAddition);
    // This implementation adds the first number everywhere.
    m_addsAfterwards = m_options.hasAddition &&
                       std::string_view(chosen.impl_info_str()).find("gemm") != std::string_view::npos;
    if (m_addsAfterwards) {
        chosen = choose(false);
        prepareSum(result, addition);
    }
    m_primitive.primitive = dnnl::convolution_forward(chosen);
    m_primitive.set(DNNL_ARG_SRC, source);
    m_primitive.set(DNNL_ARG_DST, result);
    m_primitive.setScratchpad(chosen.scratchpad_desc());
    m_primitive.setConstant(DNNL_ARG_WEIGHTS, *m_options.weight, {shape, steps}, inputs[0],
                            chosen.weights_desc());
    if (m_options.bias)
        m_primitive.setConstant(DNNL_ARG_BIAS, *m_options.bias, {{channels}, {1}}, Kind::real, bias);
    if (m_options.hasAddition && !m_addsAfterwards)
        m_primitive.set(m_addition, addition);
    return m_primitive.room();
}

void ConvolutionStep::prepareSum(const memory::desc &result, const memory::desc &addition)
{
    m_sum.primitive = dnnl::binary(
        Primitive::choose<dnnl::binary>({}, dnnl::algorithm::binary_add, result, addition, result));
    m_sum.set(DNNL_ARG_SRC_0, result);
    m_sum.set(DNNL_ARG_SRC_1, addition);
    m_sum.set(DNNL_ARG_DST, result);
}

void ConvolutionStep::run()
{
    m_primitive.execute();
    if (m_addsAfterwards)
        m_sum.execute();
}

void ConvolutionStep::place(std::span<const Array> inputs, std::span<const Array> results, void *notes)
{
    m_primitive.pointTo(DNNL_ARG_SRC, inputs[0].data.get());
    m_primitive.pointTo(DNNL_ARG_DST, results[0].data.get());
    m_primitive.placeNotes(notes);
    if (m_options.hasAddition && !m_addsAfterwards)
        m_primitive.pointTo(m_addition, inputs[1].data.get());
    if (!m_addsAfterwards)
        return;
    m_sum.pointTo(DNNL_ARG_SRC_0, results[0].data.get());
    m_sum.pointTo(DNNL_ARG_SRC_1, inputs[1].data.get());
    m_sum.pointTo(DNNL_ARG_DST, results[0].data.get());
}

} // namespace tindrel::compute
