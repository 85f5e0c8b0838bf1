#pragma once

#include "compute/program/constants.h"
#include "compute/program/operations/operations.h"

#include <memory>
#include <optional>
#include <unordered_map>

namespace tindrel::compute
{

struct Node;

// What an operation takes or gives. Its shape is known before anything runs.
struct Value {
    std::string name;
    Kind kind = Kind::real;
    Sizes shape;
    bool isPrecise = false; // the program declares more than 16 bits
    Node *producer = nullptr;

    // Constants are read from the weight file only when they are needed.
    mutable std::optional<Array> constant;
    const Statement *source = nullptr;
    int64_t firstElement = 0;

    bool isConstant() const { return constant || source; }
    int64_t count() const { return elementCount(shape); }
};

// An operation of the program, or one of our own that stands for several of them.
struct Node {
    std::string operation;
    std::map<std::string, std::vector<Value *>> arguments;
    std::vector<Value *> results;
    int line = 0;

    Value *result() const { return results.front(); }
    Value *argument(const std::string &name) const;
    bool has(const std::string &name) const { return argument(name) != nullptr; }
};

// A program for inputs of known shapes: nodes in the order in which they run.
class Graph
{
public:
    Graph(Constants &constants, const Operations &operations)
        : m_constants(constants)
        , m_operations(operations)
    {
    }

    std::vector<Value *> inputs;
    std::vector<Value *> outputs;
    std::vector<std::unique_ptr<Node>> nodes;

    Value *addValue(std::string name, Kind kind, Sizes shape, bool isPrecise = false);
    Value *addConstant(Array array);
    Value *addConstant(const Statement &statement);
    Value *addNumbers(std::vector<float> numbers);
    Value *addInteger(int64_t number);
    Value *addReal(float number);
    Value *addText(std::string text);
    // The rows [first, first + count) of a constant's first dimension.
    Value *addRows(const Value &constant, int64_t first, int64_t count);

    const Array &array(const Value &constant) const;
    // For large weights, of which no copy is kept.
    NumberReader open(const Value &constant) const;

    std::vector<double> numbers(const Node &node, const std::string &argument) const;
    Sizes integers(const Node &node, const std::string &argument, Sizes otherwise = {}) const;
    int64_t integer(const Node &node, const std::string &argument, int64_t otherwise) const;
    float real(const Node &node, const std::string &argument, float otherwise) const;
    bool flag(const Node &node, const std::string &argument) const { return integer(node, argument, 0) != 0; }
    std::string text(const Node &node, const std::string &argument, const std::string &otherwise) const;

    const Operations &operations() const { return m_operations; }

    // How many arguments and outputs each value serves.
    std::unordered_map<const Value *, int> uses() const;
    void removeUnused();

private:
    Constants &m_constants;
    const Operations &m_operations;
    std::vector<std::unique_ptr<Value>> m_values;
};

// Resolves every name, computes what is constant, and finds all shapes. `inputShapes` are in the order of the
// program's inputs. Throws ModelError for what cannot run.
Graph buildGraph(const Program &program, const std::vector<Sizes> &inputShapes, Constants &constants,
                 const Operations &operations);

bool isSupported(const std::string &operation, const Operations &operations);

// The shapes of a node's results, from those of its arguments.
std::vector<Sizes> resultShapes(const Graph &graph, const Node &node);

// How a kernel moves over the spatial dimensions of an input [batch, channels, spatial…].
struct Window {
    Sizes strides, dilations, before, after; // the last two: padding
};
Window readWindow(const Graph &graph, const Node &node, const Sizes &x, const Sizes &kernel);

// A product of rows of channels with a constant matrix, in whatever form the program has it.
struct LinearLayer {
    Value *weight = nullptr;
    bool isTransposed = false; // the weight is [inputs, outputs], not [outputs, inputs]
    size_t channelAxis = 0;    // of input and result
};
std::optional<LinearLayer> asLinearLayer(const Graph &graph, const Node &node);

// Axes count from the end when negative.
size_t wrapAxis(int64_t axis, size_t rank);

} // namespace tindrel::compute
