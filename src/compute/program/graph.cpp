#include "compute/program/graph.h"

#include "compute/error.h"

#include <algorithm>
#include <unordered_set>

namespace tindrel::compute
{

Value *Node::argument(const std::string &name) const
{
    const auto found = arguments.find(name);
    return found == arguments.end() || found->second.empty() ? nullptr : found->second.front();
}

Value *Graph::addValue(std::string name, Kind kind, Sizes shape, bool isPrecise)
{
    m_values.push_back(std::make_unique<Value>());
    Value *value = m_values.back().get();
    value->name = std::move(name);
    value->kind = kind;
    value->shape = std::move(shape);
    value->isPrecise = isPrecise;
    return value;
}

Value *Graph::addConstant(Array array)
{
    Value *value = addValue({}, array.kind, array.shape);
    value->constant = std::move(array);
    return value;
}

Value *Graph::addConstant(const Statement &statement)
{
    const Variable &variable = statement.results.front();
    const std::string &element = variable.type.element;
    Value *value = addValue(variable.name, kindOf(element), variable.type.shape, element == "fp32");
    value->source = &statement;
    return value;
}

Value *Graph::addNumbers(std::vector<float> numbers)
{
    Array array = makeArray(Kind::real, {int64_t(numbers.size())});
    std::ranges::copy(numbers, array.reals());
    return addConstant(std::move(array));
}

Value *Graph::addInteger(int64_t number)
{
    Array array = makeArray(Kind::integer, {});
    *array.integers() = number;
    return addConstant(std::move(array));
}

Value *Graph::addReal(float number)
{
    Array array = makeArray(Kind::real, {});
    *array.reals() = number;
    return addConstant(std::move(array));
}

Value *Graph::addText(std::string text)
{
    return addConstant(Array{Kind::text, {}, {}, nullptr, std::move(text)});
}

Value *Graph::addRows(const Value &constant, int64_t first, int64_t count)
{
    Sizes shape = constant.shape;
    const int64_t rowSize = constant.count() / shape.front();
    shape.front() = count;
    Value *value = addValue(constant.name, constant.kind, shape, constant.isPrecise);
    value->source = constant.source;
    value->firstElement = constant.firstElement + first * rowSize;
    if (constant.constant) {
        value->constant = *constant.constant;
        value->constant->shape = shape;
        value->constant->data = {constant.constant->data, constant.constant->reals() + first * rowSize};
    }
    return value;
}

const Array &Graph::array(const Value &constant) const
{
    if (!constant.constant) {
        Array whole = m_constants.evaluate(*constant.source);
        whole.shape = constant.shape;
        if (constant.firstElement > 0)
            whole.data = {whole.data, whole.reals() + constant.firstElement};
        constant.constant = std::move(whole);
    }
    return *constant.constant;
}

NumberReader Graph::open(const Value &constant) const
{
    if (constant.constant)
        return [array = *constant.constant](int64_t first, int64_t count, float *to) {
            std::copy_n(array.reals() + first, count, to);
        };
    return [read = m_constants.open(*constant.source), offset = constant.firstElement](
               int64_t first, int64_t count, float *to) { read(offset + first, count, to); };
}

std::vector<double> Graph::numbers(const Node &node, const std::string &argument) const
{
    Value *value = node.argument(argument);
    if (!value || !value->isConstant())
        throw ModelError("the argument \"" + argument + "\" must be a constant");
    const Array &array = this->array(*value);
    if (array.kind == Kind::text)
        throw ModelError("the argument \"" + argument + "\" should be a number, but is a text");
    std::vector<double> result(size_t(array.count()));
    for (size_t i = 0; i < result.size(); i++)
        result[i] = array.kind == Kind::real      ? double(array.reals()[i])
                    : array.kind == Kind::integer ? double(array.integers()[i])
                                                  : double(array.booleans()[i]);
    return result;
}

Sizes Graph::integers(const Node &node, const std::string &argument, Sizes otherwise) const
{
    if (!node.has(argument))
        return otherwise;
    Sizes result;
    for (double number : numbers(node, argument))
        result.push_back(toInteger(number));
    return result;
}

float Graph::real(const Node &node, const std::string &argument, float otherwise) const
{
    if (!node.has(argument))
        return otherwise;
    const std::vector<double> values = numbers(node, argument);
    if (values.size() != 1)
        throw ModelError("the argument \"" + argument + "\" must be one number");
    return float(values.front());
}

int64_t Graph::integer(const Node &node, const std::string &argument, int64_t otherwise) const
{
    const Sizes values = integers(node, argument, {otherwise});
    if (values.size() != 1)
        throw ModelError("the argument \"" + argument + "\" must be one number");
    return values.front();
}

std::string Graph::text(const Node &node, const std::string &argument, const std::string &otherwise) const
{
    Value *value = node.argument(argument);
    return value && value->isConstant() ? array(*value).text : otherwise;
}

std::unordered_map<const Value *, int> Graph::uses() const
{
    std::unordered_map<const Value *, int> result;
    for (const Value *output : outputs)
        result[output]++;
    for (const auto &node : nodes)
        for (const auto &[name, values] : node->arguments)
            for (const Value *value : values)
                result[value]++;
    return result;
}

void Graph::removeUnused()
{
    std::unordered_set<const Value *> needed(outputs.begin(), outputs.end());
    for (size_t i = nodes.size(); i-- > 0;) {
        const Node &node = *nodes[i];
        if (std::ranges::none_of(node.results, [&](const Value *value) { return needed.contains(value); })) {
            nodes[i].reset();
            continue;
        }
        for (const auto &[name, values] : node.arguments)
            needed.insert(values.begin(), values.end());
    }
    std::erase(nodes, nullptr);
}

std::optional<LinearLayer> asLinearLayer(const Graph &graph, const Node &node)
{
    Value *x = node.argument("x"), *weight = node.argument("weight"), *y = node.argument("y");
    if (!x || x->isConstant())
        return {};
    if (node.operation == "linear" && weight->isConstant())
        return LinearLayer{weight, false, x->shape.size() - 1};
    if (node.operation == "matmul" && y->isConstant() && y->shape.size() == 2 && x->shape.size() >= 2 &&
        !graph.flag(node, "transpose_x"))
        return LinearLayer{y, !graph.flag(node, "transpose_y"), x->shape.size() - 1};
    if (node.operation != "conv" || !weight->isConstant() || graph.integer(node, "groups", 1) != 1)
        return {};
    const Sizes kernel(weight->shape.begin() + 2, weight->shape.end());
    const Window window = readWindow(graph, node, x->shape, kernel);
    const auto areAll = [](const Sizes &sizes, int64_t wanted) {
        return std::ranges::all_of(sizes, [=](int64_t size) { return size == wanted; });
    };
    if (areAll(kernel, 1) && areAll(window.strides, 1) && areAll(window.before, 0) && areAll(window.after, 0))
        return LinearLayer{weight, false, 1};
    return {};
}

size_t wrapAxis(int64_t axis, size_t rank)
{
    const int64_t result = axis < 0 ? axis + int64_t(rank) : axis;
    if (result < 0 || result >= int64_t(rank))
        throw ModelError("there is no axis " + std::to_string(axis) + " among " + std::to_string(rank));
    return size_t(result);
}

} // namespace tindrel::compute
