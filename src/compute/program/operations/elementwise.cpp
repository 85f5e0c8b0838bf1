#include "compute/program/operations/call.h"

#include <cmath>

namespace tindrel::compute
{

namespace
{

template <at::Tensor (*function)(const at::Tensor &)>
Results unary(const Call &call)
{
    return {function(call.tensor("x"))};
}

template <at::Tensor (*function)(const at::Tensor &, const at::Tensor &)>
Results binary(const Call &call)
{
    return {function(call.tensor("x"), call.tensor("y"))};
}

Results add(const Call &call)
{
    return {call.tensor("x") + call.tensor("y")};
}
Results subtract(const Call &call)
{
    return {call.tensor("x") - call.tensor("y")};
}

at::Tensor divide(const at::Tensor &x, const at::Tensor &y)
{
    return x.is_floating_point() || y.is_floating_point() ? at::div(x, y) : at::div(x, y, "trunc");
}

at::Tensor floorDivide(const at::Tensor &x, const at::Tensor &y)
{
    return at::div(x, y, "floor");
}

Results clip(const Call &call)
{
    return {at::clamp(call.tensor("x"), call.real("alpha", -INFINITY), call.real("beta", INFINITY))};
}

// The text forms are what the files say: EXACT is the default.
Results gelu(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    const std::string mode = call.text("mode", "EXACT");
    if (mode == "SIGMOID_APPROXIMATION")
        return {x * at::sigmoid(1.702 * x)};
    return {at::gelu(x, mode == "TANH_APPROXIMATION" ? "tanh" : "none")};
}

Results logarithm(const Call &call)
{
    return {at::log(call.tensor("x") + call.real("epsilon", 1e-45))};
}
Results rsqrt(const Call &call)
{
    return {at::rsqrt(call.tensor("x") + call.real("epsilon", 1e-12))};
}
Results inverse(const Call &call)
{
    return {at::reciprocal(call.tensor("x") + call.real("epsilon", 1e-4))};
}
Results threshold(const Call &call)
{
    return {at::clamp_min(call.tensor("x"), call.real("alpha", 0))};
}

Results thresholdedRelu(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    return {at::where(x >= call.real("alpha", 1), x, at::zeros({}))};
}

Results linearActivation(const Call &call)
{
    return {call.tensor("x") * call.real("alpha", 1) + call.real("beta", 0)};
}

Results scaledTanh(const Call &call)
{
    return {call.real("alpha", 1) * at::tanh(call.real("beta", 1) * call.tensor("x"))};
}

Results hardSigmoid(const Call &call)
{
    return {at::clamp(call.real("alpha", 0.2) * call.tensor("x") + call.real("beta", 0.5), 0, 1)};
}

Results clampedRelu(const Call &call)
{
    const at::Tensor x = call.tensor("x");
    return {at::clamp_max(at::where(x >= 0, x, call.real("alpha", 1) * x), call.real("beta", 1))};
}

Results leakyRelu(const Call &call)
{
    return {at::leaky_relu(call.tensor("x"), call.real("alpha", 0.01))};
}
Results elu(const Call &call)
{
    return {at::elu(call.tensor("x"), call.real("alpha", 1))};
}
Results prelu(const Call &call)
{
    return {at::prelu(call.tensor("x"), call.tensor("alpha"))};
}

Results select(const Call &call)
{
    const at::Tensor a = call.tensor("a"), b = call.tensor("b");
    const at::ScalarType type = at::promote_types(a.scalar_type(), b.scalar_type());
    return {at::where(call.tensor("cond") != 0, a.to(type), b.to(type))};
}

at::Tensor square(const at::Tensor &x)
{
    return x * x;
}
at::Tensor relu6(const at::Tensor &x)
{
    return at::clamp(x, 0, 6);
}
at::Tensor softplus(const at::Tensor &x)
{
    return at::softplus(x);
}
at::Tensor softsign(const at::Tensor &x)
{
    return x / (1 + at::abs(x));
}

} // namespace

const OperationTable &elementwiseOperations()
{
    static const OperationTable table{
        {"abs", unary<at::abs>},
        {"acos", unary<at::acos>},
        {"add", add},
        {"asin", unary<at::asin>},
        {"atan", unary<at::atan>},
        {"atanh", unary<at::atanh>},
        {"ceil", unary<at::ceil>},
        {"clamped_relu", clampedRelu},
        {"clip", clip},
        {"cos", unary<at::cos>},
        {"cosh", unary<at::cosh>},
        {"elu", elu},
        {"equal", binary<at::eq>},
        {"erf", unary<at::erf>},
        {"exp", unary<at::exp>},
        {"exp2", unary<at::exp2>},
        {"floor", unary<at::floor>},
        {"floor_div", binary<floorDivide>},
        {"gelu", gelu},
        {"greater", binary<at::gt>},
        {"greater_equal", binary<at::ge>},
        {"hard_swish", unary<at::hardswish>},
        {"inverse", inverse},
        {"leaky_relu", leakyRelu},
        {"less", binary<at::lt>},
        {"less_equal", binary<at::le>},
        {"linear_activation", linearActivation},
        {"log", logarithm},
        {"logical_and", binary<at::logical_and>},
        {"logical_not", unary<at::logical_not>},
        {"logical_or", binary<at::logical_or>},
        {"logical_xor", binary<at::logical_xor>},
        {"maximum", binary<at::maximum>},
        {"minimum", binary<at::minimum>},
        {"mod", binary<at::remainder>},
        {"mul", binary<at::mul>},
        {"not_equal", binary<at::ne>},
        {"pow", binary<at::pow>},
        {"prelu", prelu},
        {"real_div", binary<divide>},
        {"relu", unary<at::relu>},
        {"relu6", unary<relu6>},
        {"round", unary<at::round>},
        {"rsqrt", rsqrt},
        {"scaled_tanh", scaledTanh},
        {"select", select},
        {"sigmoid", unary<at::sigmoid>},
        {"sigmoid_hard", hardSigmoid},
        {"sign", unary<at::sign>},
        {"silu", unary<at::silu>},
        {"sin", unary<at::sin>},
        {"sinh", unary<at::sinh>},
        {"softplus", unary<softplus>},
        {"softsign", unary<softsign>},
        {"sqrt", unary<at::sqrt>},
        {"square", unary<square>},
        {"sub", subtract},
        {"tan", unary<at::tan>},
        {"tanh", unary<at::tanh>},
        {"threshold", threshold},
        {"thresholded_relu", thresholdedRelu},
    };
    return table;
}

} // namespace tindrel::compute
