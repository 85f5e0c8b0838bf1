/*
 * Checks that an opened weight file gives back the stored shapes, formats and numbers, and that
 * files which are cut short or contradict themselves are refused. Whole files come from
 * writeSafetensors, while the contradictory ones are put together from a description written by
 * hand. The fixture turns a refusal into its message, so that a test can tell it from a file that
 * opens.
 */
#include "compute/weights/safetensors.h"

#include "compute/error.h"
#include "compute/read_text.h"
#include "sample-model/files.h"
#include "sample-model/safetensors_writer.h"

#include <gtest/gtest.h>

namespace tindrel::compute
{

namespace
{

class Safetensors : public testing::Test
{
protected:
    const std::filesystem::path file = std::filesystem::temp_directory_path() / "tindrel_test.safetensors";
    void TearDown() override { std::filesystem::remove(file); }

    // Only the first of the eight length bytes is set, which is the lowest one, so a description
    // may have at most 255 characters. The given number of filler bytes follows as the tensor
    // data.
    void write(const std::string &description, size_t bytes)
    {
        std::string content(8, '\0');
        content[0] = char(description.size());
        writeFile(file, content + description + std::string(bytes, '\1'));
    }

    std::string failure() const
    {
        try {
            SafetensorsFile weights(file);
        } catch (const ModelError &error) {
            return error.what();
        }
        return "none";
    }
};

} // namespace

TEST_F(Safetensors, GivesEachTensorAsItIsStored)
{
    // Each of these is exact in F16 and BF16 too, as it needs only a few binary digits:
    // 0.0009765625 is 2 to the power of -10. So they must come back equal, not just close.
    const std::vector<float> numbers{1, -2.5F, 0.0009765625F, 96, 5, 6};
    writeSafetensors(file, {TensorToWrite::reals("a.half", {2, 3}, numbers, "F16"),
                            TensorToWrite::reals("brain", {6}, numbers, "BF16"),
                            TensorToWrite::reals("c", {3, 1, 2}, numbers),
                            {"packed", "U32", {1}, [] { return std::vector<std::byte>(4, std::byte{2}); }}});
    const SafetensorsFile weights(file);
    EXPECT_EQ(weights.tensors().size(), 4U);
    EXPECT_EQ(weights.at("a.half").shape, (Shape{2, 3}));
    EXPECT_EQ(weights.at("packed").format, numberFormat("uint32"));
    for (const char *name : {"a.half", "brain", "c"}) {
        const SafetensorsFile::Stored &tensor = weights.at(name);
        std::vector<float> read(size_t(tensor.count()));
        readNumbers(tensor.format, tensor.data.data(), 0, tensor.count(), read.data());
        EXPECT_EQ(read, numbers) << name;
    }
    EXPECT_EQ(weights.find("d"), nullptr);
    EXPECT_THROW(weights.at("d"), ModelError);
}

TEST_F(Safetensors, RefusesWhatIsCutOrContradictsItself)
{
    writeSafetensors(file, {TensorToWrite::reals("a", {300}, std::vector<float>(300))});
    const std::string whole = readText(file);
    // Cuts within the length, within the description, and one byte before the end of the numbers.
    for (const size_t size : {size_t(3), size_t(20), whole.size() - 1}) {
        writeFile(file, whole.substr(0, size));
        EXPECT_NE(failure().find("fetch the model again"), std::string::npos) << size;
    }

    const auto tensor = [](const std::string &shape, const std::string &offsets,
                           const std::string &type = "F32") {
        return R"({"a":{"dtype":")" + type + R"(","shape":)" + shape + R"(,"data_offsets":)" + offsets + "}}";
    };
    // Two F32 numbers fill 8 bytes, so this one opens. It shows that the refusals below come from
    // what each description changes.
    write(tensor("[2]", "[0,8]"), 8);
    EXPECT_EQ(failure(), "none");
    // In order: a range past the end, a range that runs backwards, 12 bytes of shape in 8 bytes of
    // data, a negative size, a size that would overflow, a missing offset, a shape that is no
    // list, an unknown format, a tensor that is no object, and a description that is none.
    for (const std::string &description :
         {tensor("[2]", "[8,16]"), tensor("[2]", "[8,0]"), tensor("[3]", "[0,8]"), tensor("[-2]", "[0,8]"),
          tensor("[4611686018427387904,4]", "[0,0]"), tensor("[2]", "[0]"), tensor("2", "[0,8]"),
          tensor("[2]", "[0,8]", "F7"), std::string(R"({"a":3})"), std::string("[]")}) {
        write(description, 8);
        EXPECT_NE(failure(), "none") << description;
    }
    // Refused for its extension, whatever it holds.
    EXPECT_THROW(SafetensorsFile("/etc/hostname"), ModelError);
}

} // namespace tindrel::compute
