#include "compute/model.h"

#include "compute/error.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace tindrel::compute;

namespace
{

// A model folder that holds just a program.
class ModelTest : public testing::Test
{
protected:
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() /
        (std::string("model_test_") + testing::UnitTest::GetInstance()->current_test_info()->name());

    void SetUp() override { std::filesystem::create_directories(folder); }
    void TearDown() override { std::filesystem::remove_all(folder); }

    void write(const std::string &function) const
    {
        std::ofstream(folder / "model.mil") << "program(1.0)\n{\n" << function << "\n}\n";
    }
};

TEST_F(ModelTest, RunsBothSpellingsOfConstants)
{
    write(R"(func main<ios16>(tensor<fp16, [2, 2]> x) {
        tensor<fp16, []> two = const()[name = tensor<string, []>("two"), val = tensor<fp16, []>(0x1p+1)];
        fp16 one = const()[name = string("one"), val = fp16(0x1p+0)];
        tensor<fp16, [2, 2]> product = mul(x = x, y = two)[name = tensor<string, []>("product")];
        tensor<fp16, [2, 2]> y = add(x = product, y = one)[name = tensor<string, []>("y")];
    } -> (y);)");
    Model model(folder);
    const NamedTensors result = model.predict({{"x", {{2, 2}, {1, 2, 3, 4}}}, {"unknown", {{1}, {1}}}});
    EXPECT_EQ(result.at("y"), (Tensor{{2, 2}, {3, 5, 7, 9}}));
    EXPECT_THROW(model.predict({{"x", {{3}, {1, 2, 3}}}}), ModelError);
    EXPECT_THROW(model.predict({}), ModelError);
}

} // namespace
