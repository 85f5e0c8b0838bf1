#pragma once

#include "compute/program/array.h"
#include "compute/program/program.h"
#include "compute/program/weight_file.h"

namespace tindrel::compute
{

Kind kindOf(std::string_view elementType);
Array makeArray(Kind kind, std::vector<int64_t> shape);

// Turns the constants of a program into values: inline ones, those of the weight file, and compressed ones.
class Constants
{
public:
    explicit Constants(std::filesystem::path modelFolder) : m_folder(std::move(modelFolder)) {}

    // Whether the statement has a constant as its result.
    static bool isConstant(const Statement &statement);
    // Later constants may refer to this one. The statement must stay alive.
    void remember(const Statement &statement);
    Array evaluate(const Statement &statement);
    // A part of a constant of reals.
    void read(const Statement &statement, int64_t first, int64_t count, float *to);
    Array value(const Literal &literal);

private:
    // Numbers as they are stored, read in pieces because a compressed weight may be large.
    struct Stored {
        ValueType type;
        NumberFormat format;
        std::span<const std::byte> data;
        std::vector<double> inlined;

        int64_t count() const { return elementCount(type.shape); }
        void read(int64_t first, int64_t count, float *to) const;
        std::vector<float> all() const;
    };

    Stored stored(const Literal &literal);
    const Literal *literal(const Statement &statement, const std::string &argument) const;
    Stored argument(const Statement &statement, const std::string &name);
    Array expand(const Statement &statement);
    Array lookUp(const Statement &statement);
    Array dequantize(const Statement &statement);
    Array fillSparse(const Statement &statement);
    const WeightFile &file(const std::string &path);

    std::filesystem::path m_folder;
    std::map<std::string, std::unique_ptr<WeightFile>> m_files;
    std::map<std::string, const Literal *> m_named; // later expansions refer to them
};

} // namespace tindrel::compute
