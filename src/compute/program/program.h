#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace tindrel::compute
{

// "tensor<fp16, [2, ?]>" or a scalar "int32".
struct ValueType {
    std::string element;
    std::vector<int64_t> shape; // -1 where the program says "?"
};

// Constants of any size lie in a file beside the program.
struct BlobReference {
    std::string path;
    uint64_t offset = 0;
};

// The same in a published weight file: the rows of one or more tensors, one after the other.
struct TensorReference {
    std::filesystem::path path;
    std::vector<std::string> names;
    bool isChannelsLast = false; // kernels are stored as [outputs, height, width, inputs]
};

struct Literal {
    ValueType type;
    std::variant<std::vector<double>, std::vector<std::string>, BlobReference, TensorReference> value;
};

struct ValueName {
    std::string name;
};

using Term = std::variant<ValueName, Literal>;

struct Variable {
    std::string name;
    ValueType type;
};

// "tensor<…> a, tensor<…> b = split(x = y, …)[name = …];"
struct Statement {
    std::vector<Variable> results;
    std::string operation;
    std::map<std::string, std::vector<Term>> arguments; // a tuple has several operands
    std::map<std::string, Literal> attributes;
    int line = 0;
};

// The function "main" of a compiled model.
struct Program {
    std::vector<Variable> inputs;
    std::vector<Statement> statements;
    std::vector<std::string> outputs;
};

// Throws ModelError with the line of the text.
Program parseProgram(std::string_view text);

// Reads "model.mil". Throws ModelError with the file's name and the way out.
Program readProgram(const std::filesystem::path &modelFolder);

} // namespace tindrel::compute
