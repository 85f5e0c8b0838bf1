#pragma once

#include "compute/program/program_builder.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <span>

namespace tindrel
{

// Writes a compiled model folder ("….mlmodelc"): program text, weight file and metadata, spelled as the
// archives of the catalogue spell them. Weights go to disk as they come, so networks of any size fit.
//
//     ProgramWriter program(folder);
//     const auto x = program.input("x", {1, 4});
//     program.output("y", program.binary("mul", x, 2.0F));
//     program.finish();
class ProgramWriter : public compute::ProgramBuilder
{
public:
    // Lower and upper bound of each dimension, for inputs of flexible size.
    using Range = std::vector<std::pair<int64_t, int64_t>>;

    explicit ProgramWriter(std::filesystem::path folder);

    using ProgramBuilder::input;
    Value input(const std::string &name, const Shape &shape, const std::string &type, const Range &range);
    void userField(const std::string &key, const std::string &text);
    void finish();

    // A constant in the weight file, stored as "fp16" or "fp32".
    Value weight(std::span<const float> values, const Shape &shape, const std::string &type = "fp32");
    // The same as indices into a table of 2, 4, 16, 64 or 256 values, packed to as many bits as they need.
    Value palette(std::span<const uint8_t> indices, std::span<const float> table, const Shape &shape);

private:
    compute::Literal store(const std::string &type, const Shape &shape, std::span<const std::byte> data);
    std::string metadata() const;

    std::filesystem::path m_folder;
    std::ofstream m_weights;
    uint32_t m_weightCount = 0;
    std::map<std::string, Range> m_ranges; // of inputs
    std::map<std::string, std::string> m_userFields;
};

} // namespace tindrel
