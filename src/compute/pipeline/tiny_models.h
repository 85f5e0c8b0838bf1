#pragma once

// Networks of a few operations for tests. Their answers show what they were given.

#include "compute/tensor_math.h"
#include "sample-model/program_writer.h"

#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <string>

namespace tindrel::compute
{

// A folder that lasts as long as its test.
class ModelFolderTest : public testing::Test
{
protected:
    using Value = ProgramWriter::Value;

    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() /
        (std::string("tindrel_") + testing::UnitTest::GetInstance()->current_test_info()->name());

    void SetUp() override { std::filesystem::create_directories(folder); }
    void TearDown() override { std::filesystem::remove_all(folder); }

    std::filesystem::path writeModel(const std::string &name,
                                     const std::function<void(ProgramWriter &)> &write) const
    {
        const std::filesystem::path path = folder / (name + ".mlmodelc");
        ProgramWriter program(path);
        write(program);
        program.finish();
        return path;
    }

    // The words "a", "b" and "c" have the numbers 1, 2 and 3; all else is 0.
    void writeTokenizer() const
    {
        std::ofstream(folder / "merges.txt") << "#\n";
        std::ofstream(folder / "vocab.json") << R"({"a</w>": 1, "b</w>": 2, "c</w>": 3})";
    }

    // Each token's state holds its number, `width` times; the pooled output holds that of the first word.
    std::filesystem::path writeTextEncoder(const std::string &name = "TextEncoder", int64_t width = 2) const
    {
        writeTokenizer();
        return writeModel(name, [&](ProgramWriter &program) {
            const Value ids = program.input("input_ids", {1, 6});
            const std::vector<float> ones(static_cast<size_t>(width), 1);
            const Value states =
                program.binary("mul", program.reshape(ids, {1, 6, 1}), program.weight(ones, {1, 1, width}));
            program.output("last_hidden_state", states);
            program.output("pooled_outputs", program.reshape(program.slice(states, 1, 1, 2), {1, width}));
        });
    }
};

} // namespace tindrel::compute
