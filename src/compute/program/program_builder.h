#pragma once

#include "compute/program/program.h"

#include <cstdint>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace tindrel::compute
{

// Writes a program operation by operation, spelled as compiled models spell theirs:
//
//     ProgramBuilder program;
//     const auto x = program.input("x", {1, 4});
//     program.output("y", program.binary("mul", x, 2.0F));
//     run(program.program());
class ProgramBuilder
{
public:
    using Shape = std::vector<int64_t>;

    struct Value {
        std::string name;
        std::string type; // "fp32", "fp16", "int32", "bool"
        Shape shape;
    };

    // Numbers and texts become constants of the program; a list of values is a tuple.
    using Argument = std::variant<Value, std::vector<Value>, bool, int32_t, float, std::string,
                                  std::vector<int32_t>, std::vector<float>>;
    using Arguments = std::vector<std::pair<std::string, Argument>>;

    const Program &program() const { return m_program; }

    Value input(const std::string &name, const Shape &shape, const std::string &type = "fp32");
    void output(const std::string &name, const Value &value);
    Value constant(const std::string &stem, Literal value);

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
    // The dimensions stay, with size 1.
    Value reduce(const std::string &kind, const Value &x, const std::vector<int32_t> &axes);
    Value reduce(const std::string &kind, const Value &x, int axis)
    {
        return reduce(kind, x, std::vector{axis});
    }
    Value cast(const Value &x, const std::string &type);

protected:
    std::string newName(const std::string &stem);
    void add(Statement statement);

    Program m_program;

private:
    std::vector<Term> terms(const std::string &stem, const Argument &argument, const std::string &floatType);

    int m_nextName = 0;
};

} // namespace tindrel::compute
