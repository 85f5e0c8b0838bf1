#pragma once

#include "compute/program/array.h"
#include "compute/program/program.h"
#include "compute/program/weight_file.h"

#include <functional>

namespace tindrel::compute
{

Kind kindOf(std::string_view elementType);
Array makeArray(Kind kind, Sizes shape);

// Numbers that are too large become the largest.
int64_t toInteger(double number);

// Reads a part of a constant's numbers; from any thread, and several at once.
using NumberReader = std::function<void(int64_t first, int64_t count, float *to)>;

class SafetensorsFile;

// Turns the constants of a program into values: inline ones, those of the weight file, and compressed ones.
class Constants
{
public:
    explicit Constants(std::filesystem::path modelFolder);
    ~Constants();

    // Whether the statement has a constant as its result.
    static bool isConstant(const Statement &statement);

    // Later constants may refer to this one. The statement must stay alive.
    void remember(const Statement &statement);

    Array evaluate(const Statement &statement);
    Array evaluate(const Literal &literal);

    // For large constants of reals, which are expanded while they are read.
    NumberReader open(const Statement &statement);

private:
    struct Stored {
        ValueType type;
        NumberFormat format;
        std::span<const std::byte> data;
        std::vector<double> inlined;

        int64_t count() const { return elementCount(type.shape); }
        void read(int64_t first, int64_t count, float *to) const;
        std::vector<float> all() const;
    };

    const Literal *literal(const Statement &statement, const std::string &argument) const;
    Stored stored(const Literal &literal);
    Stored argument(const Statement &statement, const std::string &name);
    void useShape(const Statement &statement, Stored &bareNumbers, int bits);
    NumberReader openTensors(const Literal &literal);
    NumberReader lookUp(const Statement &statement);
    NumberReader dequantize(const Statement &statement);
    NumberReader fillSparse(const Statement &statement);
    const WeightFile &file(const std::string &path);

    std::filesystem::path m_folder;
    std::map<std::string, std::unique_ptr<WeightFile>> m_files;
    std::map<std::filesystem::path, std::unique_ptr<SafetensorsFile>> m_tensorFiles;
    std::map<std::string, const Literal *> m_named;
};

} // namespace tindrel::compute
