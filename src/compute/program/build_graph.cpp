/*
 * Turns a program and the actual input shapes into a Graph of nodes and values. Statements are
 * taken in order: constants become values at once, results get their shapes worked out and
 * compared with the declared ones, and what depends on constants alone is computed here, unless it
 * would grow too much. A name table links each statement to the values made before it, so operands
 * must be defined before they are used. A Builder makes one graph, which build moves out at the
 * end.
 */
#include "compute/program/graph.h"

#include "compute/error.h"
#include "compute/program/naming_place.h"
#include "compute/tensor_math.h"

#include <algorithm>

namespace tindrel::compute
{

namespace
{

class Builder
{
public:
    Builder(const Program &program, Constants &constants, const Operations &operations)
        : m_program(program)
        , m_constants(constants)
        , m_graph(constants, operations)
    {
    }

    Graph build(const std::vector<Sizes> &inputShapes)
    {
        for (size_t i = 0; i < m_program.inputs.size(); i++) {
            const Variable &input = m_program.inputs[i];
            checkSize(inputShapes.at(i));
            m_graph.inputs.push_back(declare(input, inputShapes.at(i)));
            // One input of another shape than declared is enough to loosen the check of all
            // results: with [2, 4, 16, 12] given for [2, 4, 8, 8], only their number of axes is
            // compared.
            m_isFlexible = m_isFlexible || input.type.shape != inputShapes[i];
        }
        for (const Statement &statement : m_program.statements) {
            const auto place = [&] {
                return "line " + std::to_string(statement.line) + ", " + statement.operation + " \"" +
                       statement.results.front().name + "\": ";
            };
            namingPlace(place, [&] { add(statement); });
        }
        for (const std::string &output : m_program.outputs)
            m_graph.outputs.push_back(find(output));
        m_graph.removeUnused();
        return std::move(m_graph);
    }

private:
    Value *declare(const Variable &variable, const Sizes &shape)
    {
        const std::string &element = variable.type.element;
        Value *value = m_graph.addValue(variable.name, kindOf(element), shape, element == "fp32");
        // A name declared again stands for the newer value from then on.
        m_values[variable.name] = value;
        return value;
    }

    Value *find(const std::string &name) const
    {
        const auto found = m_values.find(name);
        if (found == m_values.end())
            throw ModelError("there is no value \"" + name + "\"");
        return found->second;
    }

    void add(const Statement &statement)
    {
        if (Constants::isConstant(statement)) {
            m_constants.remember(statement);
            m_values[statement.results.front().name] = m_graph.addConstant(statement);
            return;
        }
        auto node = std::make_unique<Node>();
        node->operation = statement.operation;
        node->line = statement.line;
        // Stays true only while every operand is constant. Results that evaluate has filled in
        // count as such, so folding carries on from statement to statement.
        bool isConstant = true;
        for (const auto &[name, operands] : statement.arguments)
            for (const Term &operand : operands) {
                const auto *literal = std::get_if<Literal>(&operand);
                Value *value = literal ? m_graph.addConstant(m_constants.evaluate(*literal))
                                       : find(std::get<ValueName>(operand).name);
                node->arguments[name].push_back(value);
                isConstant = isConstant && value->isConstant();
            }
        // Needs only the shape of x, not its numbers, so the answer is a constant even where x
        // isn't.
        if (node->operation == "shape") {
            addShape(statement, *node);
            return;
        }
        // Has to come before resultShapes, which then finds the padding in numbers.
        makePaddingExplicit(*node);

        const std::vector<Sizes> shapes = resultShapes(m_graph, *node);
        // More shapes than declared results are fine, and the rest is ignored; fewer would leave a
        // result without one.
        if (shapes.size() < statement.results.size())
            throw ModelError("it has only " + std::to_string(shapes.size()) + " results");
        for (size_t i = 0; i < statement.results.size(); i++) {
            const Variable &variable = statement.results[i];
            checkSize(shapes[i]);
            if (m_isFlexible ? shapes[i].size() != variable.type.shape.size()
                             : shapes[i] != variable.type.shape)
                throw ModelError("the result has the shape " + describe(shapes[i]) +
                                 ", but the program says " + describe(variable.type.shape));
            node->results.push_back(declare(variable, shapes[i]));
            // A plain pointer: it stays right when the node moves into m_graph.nodes, since only
            // the owner changes. For a computed result evaluate clears it, as the node ends with
            // this method.
            node->results.back()->producer = node.get();
        }
        if (isConstant && m_graph.operations().classify(node->operation) != OperationClass::unknown &&
            isWorthKeeping(*node))
            evaluate(*node);
        else
            m_graph.nodes.push_back(std::move(node));
    }

    // Nothing else is prepared for values without numbers, or for more than any machine holds.
    static void checkSize(const Sizes &shape)
    {
        constexpr double largest = 1e12; // elements
        // Counted as a double, because a product of whole numbers could overflow and slip below
        // the limit: four sizes of 100000 make 1e20, more than an int64_t holds.
        double count = 1;
        for (const int64_t size : shape) {
            if (size < 1)
                throw ModelError("a value of the shape " + describe(shape) + " would be empty");
            count *= double(size);
        }
        if (count > largest)
            throw ModelError("a value of the shape " + describe(shape) + " is too large");
    }

    // Constants are computed once, unless few numbers would become very many: those take memory only while
    // they are needed.
    static bool isWorthKeeping(const Node &node)
    {
        constexpr int64_t few = 1 << 22;
        // given starts at few, so small results are kept however little they came from: three
        // given numbers may become up to 4194304 + 3 = 4194307, and with one more the operation
        // stays a node.
        int64_t given = few, made = 0;
        for (const auto &[name, values] : node.arguments)
            for (const Value *value : values)
                given += value->count();
        for (const Value *result : node.results)
            made += result->count();
        return made <= given;
    }

    void addShape(const Statement &statement, const Node &node)
    {
        const Sizes &shape = node.arguments.at("x").front()->shape;
        // For x of [2, 4, 16, 12] this is a list of four integers: 2, 4, 16 and 12.
        Array array = makeArray(Kind::integer, {int64_t(shape.size())});
        std::ranges::copy(shape, array.integers());
        m_values[statement.results.front().name] = m_graph.addConstant(std::move(array));
    }

    // "same" depends on the input's size, which is known by now.
    void makePaddingExplicit(Node &node)
    {
        if (!node.has("pad_type") || node.operation == "conv_transpose")
            return;
        Sizes kernel;
        // A weight's first two axes are channels, the rest is the kernel: [8, 4, 3, 3] gives 3 and
        // 3. Without such a weight the sizes come from "kernel_sizes".
        if (const Value *weight = node.argument("weight"); weight && weight->shape.size() > 2)
            kernel.assign(weight->shape.begin() + 2, weight->shape.end());
        else
            kernel = m_graph.integers(node, "kernel_sizes");
        const Value *x = node.argument("x");
        if (!x || x->shape.size() != kernel.size() + 2 || kernel.empty())
            throw ModelError("the kernel doesn't fit the input");
        const Window window = readWindow(m_graph, node, x->shape, kernel);
        // Two numbers for each axis, before and after in turn: 1 and 2 for the height with 0 and 1
        // for the width become [1, 2, 0, 1].
        Array padding = makeArray(Kind::integer, {int64_t(2 * kernel.size())});
        for (size_t i = 0; i < kernel.size(); i++) {
            padding.integers()[2 * i] = window.before[i];
            padding.integers()[2 * i + 1] = window.after[i];
        }
        // Both arguments are replaced, so whoever reads the node later finds numbers and need not
        // work out "same" again.
        node.arguments["pad"] = {m_graph.addConstant(std::move(padding))};
        node.arguments["pad_type"] = {m_graph.addText("custom")};
    }

    void evaluate(Node &node)
    {
        Arguments arguments;
        for (const auto &[name, values] : node.arguments)
            for (Value *value : values)
                arguments[name].push_back(m_graph.array(*value));
        std::vector<Array> results;
        // run gets arrays of the right kind and shape to write into, in the order of the node's
        // results.
        for (const Value *value : node.results)
            results.push_back(makeArray(value->kind, value->shape));
        m_graph.operations().run(node.operation, arguments, results);
        for (size_t i = 0; i < results.size(); i++) {
            node.results[i]->constant = std::move(results[i]);
            node.results[i]->producer = nullptr;
        }
    }

    const Program &m_program;
    Constants &m_constants;
    Graph m_graph;
    std::unordered_map<std::string, Value *> m_values;
    bool m_isFlexible = false; // then the program's own shapes are those of one size only
};

} // namespace

bool isSupported(const std::string &operation, const Operations &operations)
{
    // "shape" is named apart because add answers it without asking Operations.
    return operation == "shape" || operations.classify(operation) != OperationClass::unknown;
}

Graph buildGraph(const Program &program, const std::vector<Sizes> &inputShapes, Constants &constants,
                 const Operations &operations)
{
    return Builder(program, constants, operations).build(inputShapes);
}

} // namespace tindrel::compute
