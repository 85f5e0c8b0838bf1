#pragma once

#include "compute/model.h"

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <map>
#include <span>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace tindrel
{

// Writes a compiled model folder ("….mlmodelc"): program text, weight file and metadata, spelled as the
// archives of the catalogue spell them. Weights go to disk as they come, so networks of any size fit.
//
//     ProgramWriter program(folder);
//     const auto x = program.input("x", {1, 4});
//     program.output("y", program.binary("mul", x, 2.0F));
//     program.finish();
class ProgramWriter
{
public:
    using Shape = compute::Shape;

    struct Value {
        std::string name;
        std::string type; // "fp32", "fp16", "int32", "bool"
        Shape shape;
    };

    // Numbers and texts become constants of the program; a list of values is a tuple.
    using Argument =
        std::variant<Value, std::vector<Value>, bool, int32_t, float, std::string, std::vector<int32_t>>;
    using Arguments = std::vector<std::pair<std::string, Argument>>;

    // Lower and upper bound of each dimension, for inputs of flexible size.
    using Range = std::vector<std::pair<int64_t, int64_t>>;

    explicit ProgramWriter(std::filesystem::path folder);

    Value input(const std::string &name, const Shape &shape, const std::string &type = "fp32",
                const Range &range = {});
    void output(const std::string &name, const Value &value);
    void userField(const std::string &key, const std::string &text);
    void finish();

    // A constant in the weight file, stored as "fp16" or "fp32".
    Value weight(std::span<const float> values, const Shape &shape, const std::string &type = "fp32");
    // The same as indices into a table of 2, 4, 16, 64 or 256 values, packed to as many bits as they need.
    Value palette(std::span<const uint8_t> indices, std::span<const float> table, const Shape &shape);

    Value operation(const std::string &kind, const Arguments &arguments, const Shape &shape,
                    const std::string &type = "fp32");
    // For operations with several results, such as split.
    std::vector<Value> operation(const std::string &kind, const Arguments &arguments,
                                 const std::vector<Shape> &shapes, const std::string &type = "fp32");

    // Shorthand for the commonest operations; the result's shape follows from the arguments.
    Value unary(const std::string &kind, const Value &x);
    Value binary(const std::string &kind, const Argument &x, const Argument &y); // shapes are broadcast
    Value matmul(const Value &x, const Value &y, bool transposeY = false);
    Value convolution(const Value &x, const Value &weight, int padding = 0); // without bias
    Value reshape(const Value &x, const Shape &shape);
    Value transpose(const Value &x, const std::vector<int32_t> &order);
    Value concat(const std::vector<Value> &values, int axis);
    Value slice(const Value &x, int axis, int64_t begin, int64_t end);
    Value reduce(const std::string &kind, const Value &x, int axis); // keeps the dimension
    Value cast(const Value &x, const std::string &type);

private:
    struct Port {
        Value value;
        Range range;
    };

    std::string newName(const std::string &stem);
    std::string argumentText(const std::string &stem, const Argument &argument, const std::string &floatType);
    std::string constant(const std::string &stem, const std::string &type, const std::string &literal);
    uint64_t store(uint32_t elementType, std::span<const std::byte> data);
    std::string describe(const Port &port) const;

    std::filesystem::path m_folder;
    std::ofstream m_weights;
    uint32_t m_weightCount = 0;
    std::string m_body;
    std::vector<Port> m_inputs;
    std::vector<Port> m_outputs;
    std::map<std::string, int> m_operationCounts;
    std::map<std::string, std::string> m_userFields;
    int m_nextName = 0;
};

} // namespace tindrel
