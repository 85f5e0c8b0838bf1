/*
 * Lets a test write a short program to a temporary folder, run it as a model and compare the
 * result. The folder lives as long as its SmallProgram.
 */
#pragma once

#include "compute/model.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace tindrel::compute
{

// A folder for tests with a program of a few lines. Constants stand in the text.
class SmallProgram
{
public:
    // `inputs` as in "tensor<fp32, [2, 3]> a, tensor<fp32, [3]> b"; the results of `output` are given back.
    SmallProgram(const std::string &inputs, const std::string &statements,
                 const std::string &output = "result")
    {
        std::string name = "small_program";
        // The folder is named after the running test, so a second object in the same test would
        // use, and later remove, the same one.
        if (const auto *test = testing::UnitTest::GetInstance()->current_test_info())
            name += std::string("_") + test->name();
        m_folder = std::filesystem::temp_directory_path() / (name + ".mlmodelc");
        std::filesystem::create_directories(m_folder / "weights");
        // The stream is a temporary, closed at the end of the statement, so the file is complete
        // before run.
        std::ofstream(m_folder / "model.mil") << "program(1.0)\n{\n    func main<ios16>(" << inputs << ") {\n"
                                              << statements << "\n    } -> (" << output << ");\n}\n";
    }
    // A copy would remove the folder while the other still needs it.
    SmallProgram(const SmallProgram &) = delete;
    SmallProgram &operator=(const SmallProgram &) = delete;
    ~SmallProgram() { std::filesystem::remove_all(m_folder); }

    const std::filesystem::path &folder() const { return m_folder; }

    Tensor run(const NamedTensors &inputs, ModelOptions options = {}) const
    {
        // The model is loaded anew for each call, and only the first result is returned.
        return Model(m_folder, options).predict(inputs).begin()->second;
    }

private:
    std::filesystem::path m_folder;
};

inline std::string typeText(const std::string &element, const Shape &shape)
{
    std::string sizes;
    for (int64_t size : shape)
        sizes += (sizes.empty() ? "" : ", ") + std::to_string(size);
    return "tensor<" + element + ", [" + sizes + "]>";
}

inline void expectNear(const Tensor &result, const Tensor &expected, float tolerance)
{
    // Shapes come first, so the loop has matching values to compare. A failure leaves this
    // function but not the calling test.
    ASSERT_EQ(result.shape, expected.shape);
    for (size_t i = 0; i < expected.values.size(); i++)
        ASSERT_NEAR(result.values[i], expected.values[i], tolerance) << "at " << i;
}

} // namespace tindrel::compute
