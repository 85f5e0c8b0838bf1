/*
 * Builds a Program in memory, in the same structure that the parser makes from text. The
 * shorthands work out the shape of their result and hand over to operation(), which turns plain
 * arguments into "const" statements, names the results and then adds its own statement. Constants
 * therefore stand before the statement that uses them. A Value is only a handle with name, type
 * and shape; statements refer to one another by these names.
 */
#include "compute/program/program_builder.h"

#include <algorithm>
#include <stdexcept>

namespace tindrel::compute
{

namespace
{

using Shape = ProgramBuilder::Shape;
using Value = ProgramBuilder::Value;

Shape broadcast(const Shape &a, const Shape &b)
{
    const Shape &longer = a.size() >= b.size() ? a : b;
    const Shape &shorter = a.size() >= b.size() ? b : a;
    Shape result = longer;
    // Shapes are aligned at their last axis, and missing leading axes are taken from the longer
    // one: {8, 1, 6} and {5, 6} give {8, 5, 6}. An empty shape, that of a plain number, leaves the
    // other as it is.
    for (size_t i = 0; i < shorter.size(); ++i) {
        int64_t &size = result[result.size() - 1 - i];
        const int64_t other = shorter[shorter.size() - 1 - i];
        if (size != other && size != 1 && other != 1)
            throw std::invalid_argument("Two shapes don't fit together");
        size = std::max(size, other);
    }
    return result;
}

Literal numbers(const std::string &type, std::vector<double> values, const Shape &shape = {})
{
    return {{type, shape}, std::move(values)};
}

// Gives a literal with one dimension. Both int32_t and float fit into a double exactly, so no
// value changes.
template <typename Number>
Literal listOf(const std::string &type, const std::vector<Number> &values)
{
    return numbers(type, {values.begin(), values.end()}, {int64_t(values.size())});
}

} // namespace

// The name is used as it stands, here and in output(), so it must not clash with generated ones
// such as "mul_0".
Value ProgramBuilder::input(const std::string &name, const Shape &shape, const std::string &type)
{
    m_program.inputs.push_back({name, {type, shape}});
    return {name, type, shape};
}

void ProgramBuilder::output(const std::string &name, const Value &value)
{
    // The value already has a generated name, so an "identity" statement gives it the requested
    // one.
    add({{{name, {value.type, value.shape}}}, "identity", {{"x", {ValueName{value.name}}}}, {}});
    m_program.outputs.push_back(name);
}

Value ProgramBuilder::constant(const std::string &stem, Literal value)
{
    const Value result{newName(stem), value.type.element, value.type.shape};
    // Braces are evaluated from left to right: the type is copied for the result before "val"
    // takes over the literal.
    add({{{result.name, value.type}}, "const", {}, {{"val", std::move(value)}}});
    return result;
}

Value ProgramBuilder::operation(const std::string &kind, const Arguments &arguments, const Shape &shape,
                                const std::string &type)
{
    // The explicit vector selects the overload for several results, which does the work.
    return operation(kind, arguments, std::vector<Shape>{shape}, type).front();
}

std::vector<Value> ProgramBuilder::operation(const std::string &kind, const Arguments &arguments,
                                             const std::vector<Shape> &shapes, const std::string &type)
{
    Statement statement{{}, kind, {}, {}};
    // terms() may add constants to the program, so the statement itself is added only after this
    // loop. For "mul" of x and 2.0F, the constant becomes "mul_y_0" and the result "mul_1". Float
    // constants follow the result's type if that is fp16 and are fp32 otherwise, also for int32 or
    // bool results.
    for (const auto &[name, argument] : arguments)
        statement.arguments[name] = terms(kind + "_" + name, argument, type == "fp16" ? "fp16" : "fp32");
    std::vector<Value> results;
    for (const Shape &shape : shapes) {
        results.push_back({newName(kind), type, shape});
        statement.results.push_back({results.back().name, {type, shape}});
    }
    add(std::move(statement));
    return results;
}

Value ProgramBuilder::unary(const std::string &kind, const Value &x)
{
    return operation(kind, {{"x", x}}, x.shape, x.type);
}

// At least one side must be a Value: the type comes from the left one or, if that is a plain
// number, from the right.
Value ProgramBuilder::binary(const std::string &kind, const Argument &x, const Argument &y)
{
    const auto *left = std::get_if<Value>(&x), *right = std::get_if<Value>(&y);
    const Shape shape = broadcast(left ? left->shape : Shape{}, right ? right->shape : Shape{});
    return operation(kind, {{"x", x}, {"y", y}}, shape, left ? left->type : right->type);
}

Value ProgramBuilder::matmul(const Value &x, const Value &y, bool transposeY)
{
    // The last two axes are the matrices, so both values need at least two; the axes before them
    // are broadcast. {2, 1, 3, 4} times {5, 4, 6} gives {2, 5, 3, 6}. With transposeY, y would be
    // {5, 6, 4} and its columns are counted on the second axis from the end.
    Shape shape = broadcast({x.shape.begin(), x.shape.end() - 2}, {y.shape.begin(), y.shape.end() - 2});
    shape.push_back(x.shape[x.shape.size() - 2]);
    shape.push_back(y.shape[y.shape.size() - (transposeY ? 2 : 1)]);
    return operation("matmul", {{"transpose_x", false}, {"transpose_y", transposeY}, {"x", x}, {"y", y}},
                     shape, x.type);
}

Value ProgramBuilder::convolution(const Value &x, const Value &weight, int padding)
{
    // The size left on an axis at stride 1: 8 wide with padding 1 and a kernel of 3 gives 8 + 2 -
    // 3 + 1 = 8.
    const auto reach = [&](size_t axis) { return x.shape[axis] + 2 * padding - weight.shape[axis] + 1; };
    return operation("conv",
                     {{"dilations", std::vector<int32_t>{1, 1}},
                      {"groups", 1},
                      {"pad", std::vector<int32_t>(4, padding)},
                      {"pad_type", std::string("custom")},
                      {"strides", std::vector<int32_t>{1, 1}},
                      {"weight", weight},
                      {"x", x}},
                     {x.shape[0], weight.shape[0], reach(2), reach(3)}, x.type);
}

// The sizes must be spelled out in full, since they also become the shape of the result.
Value ProgramBuilder::reshape(const Value &x, const Shape &shape)
{
    return operation("reshape", {{"shape", std::vector<int32_t>(shape.begin(), shape.end())}, {"x", x}},
                     shape, x.type);
}

// Axis i of the result is axis order[i] of x: {2, 3, 4} with the order {0, 2, 1} gives {2, 4, 3}.
// Axes count from the front, as they serve directly as indices.
Value ProgramBuilder::transpose(const Value &x, const std::vector<int32_t> &order)
{
    Shape shape;
    for (const int32_t axis : order)
        shape.push_back(x.shape[size_t(axis)]);
    return operation("transpose", {{"perm", order}, {"x", x}}, shape, x.type);
}

// Needs at least one value. The other axes are taken from the first: {2, 3} and {2, 5} on axis 1
// give {2, 8}.
Value ProgramBuilder::concat(const std::vector<Value> &values, int axis)
{
    Shape shape = values.front().shape;
    int64_t &size = shape[size_t(axis)];
    size = 0;
    for (const Value &value : values)
        size += value.shape[size_t(axis)];
    return operation("concat", {{"axis", axis}, {"interleave", false}, {"values", values}}, shape,
                     values.front().type);
}

Value ProgramBuilder::slice(const Value &x, int axis, int64_t begin, int64_t end)
{
    // The other axes are kept whole, from 0 to their size. The end is exclusive: 2 to 5 leaves 3
    // elements.
    std::vector<int32_t> first(x.shape.size(), 0), last(x.shape.begin(), x.shape.end());
    Shape shape = x.shape;
    first[size_t(axis)] = int32_t(begin);
    last[size_t(axis)] = int32_t(end);
    shape[size_t(axis)] = end - begin;
    return operation("slice_by_index", {{"begin", first}, {"end", last}, {"x", x}}, shape, x.type);
}

Value ProgramBuilder::reduce(const std::string &kind, const Value &x, const std::vector<int32_t> &axes)
{
    Shape shape = x.shape;
    for (const int32_t axis : axes)
        shape[size_t(axis)] = 1;
    return operation(kind, {{"axes", axes}, {"keep_dims", true}, {"x", x}}, shape, x.type);
}

Value ProgramBuilder::cast(const Value &x, const std::string &type)
{
    return operation("cast", {{"dtype", type}, {"x", x}}, x.shape, type);
}

// One counter serves all stems, so the number alone keeps generated names apart.
std::string ProgramBuilder::newName(const std::string &stem)
{
    return stem + "_" + std::to_string(m_nextName++);
}

void ProgramBuilder::add(Statement statement)
{
    // There is no text to point into, so the line is the statement's position, counted from 1.
    statement.line = int(m_program.statements.size()) + 1;
    m_program.statements.push_back(std::move(statement));
}

// Values become references by name; anything else is first stored as a constant and then referred
// to in the same way. The last branch takes what remains to be a list of floats, so a type added
// to Argument needs a branch of its own before it, or std::get throws.
std::vector<Term> ProgramBuilder::terms(const std::string &stem, const Argument &argument,
                                        const std::string &floatType)
{
    if (const auto *value = std::get_if<Value>(&argument))
        return {ValueName{value->name}};
    if (const auto *values = std::get_if<std::vector<Value>>(&argument)) {
        std::vector<Term> names;
        for (const Value &value : *values)
            names.push_back(ValueName{value.name});
        return names;
    }
    Literal literal;
    if (const auto *flag = std::get_if<bool>(&argument))
        literal = numbers("bool", {double(*flag)});
    else if (const auto *whole = std::get_if<int32_t>(&argument))
        literal = numbers("int32", {double(*whole)});
    else if (const auto *real = std::get_if<float>(&argument))
        literal = numbers(floatType, {double(*real)});
    else if (const auto *text = std::get_if<std::string>(&argument))
        literal = {{"string", {}}, std::vector{*text}};
    else if (const auto *list = std::get_if<std::vector<int32_t>>(&argument))
        literal = listOf("int32", *list);
    else
        literal = listOf(floatType, std::get<std::vector<float>>(argument));
    return {ValueName{constant(stem, std::move(literal)).name}};
}

} // namespace tindrel::compute
