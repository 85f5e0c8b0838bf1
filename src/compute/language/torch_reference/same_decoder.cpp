/*
 * Checks the language decoder against a plain computation with Torch on the same weights. For each
 * form a model is written to a temporary folder, read with all tokens at once, and compared with
 * the reference. Then the decoder forgets and reads the tokens singly, which must lead to nearly
 * the same scores. The fixture holds the tokens and the folder, and translates the reference's
 * weight names into those that the form stores.
 */
#include "compute/language/language_decoder.h"
#include "compute/language/torch_reference/torch_decoder.h"
#include "sample-model/decoder_writer.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace tindrel;
using namespace tindrel::compute;

namespace
{

struct SameDecoder : testing::Test {
    SameDecoder()
    {
        // 37 and 100 share no factor, so the tokens run through all of 0 to 99 before they repeat,
        // three times in all.
        for (int i = 0; i < 300; i++)
            tokens.push_back(i * 37 % 100);
    }
    ~SameDecoder() override { std::filesystem::remove_all(folder); }

    // Torch is given the weights one by one, however the file has them.
    std::vector<float> expected(const DecoderForm &form) const
    {
        const DecoderWeights weights(folder);
        const auto read = [&](const std::string &name, int64_t rows, int64_t columns) {
            // A single row means the factors of a norm, which are stored under their own name in
            // every form.
            if (rows == 1)
                return weights.readAll(name + ".weight", columns);
            std::string stored = name;
            int64_t first = 0;
            const auto partOf = [&](const char *part, const char *whole, int64_t before) {
                const size_t at = stored.find(part);
                if (!form.isJoined || at == std::string::npos)
                    return;
                stored.replace(at, std::string(part).size(), whole);
                first = before;
            };
            // A joined matrix has the rows of the queries, then the keys, then the values. With
            // width 64, 4 heads and 2 key heads, keys is 32: the keys start at row 64 and the
            // values at row 96.
            const int64_t keys = form.keyHeads * form.width / form.heads;
            // The order matters: "qkv_proj" contains "v_proj", and "gate_up_proj" contains
            // "up_proj". Were the keys or the gate renamed first, the later call would match the
            // new name and replace it again.
            partOf("v_proj", "qkv_proj", form.width + keys);
            partOf("k_proj", "qkv_proj", form.width);
            partOf("q_proj", "qkv_proj", 0);
            partOf("up_proj", "gate_up_proj", form.innerWidth);
            partOf("gate_proj", "gate_up_proj", 0);
            // Without an output matrix of its own, the model scores tokens with its embeddings.
            if (name == "lm_head" && !form.hasOutput)
                stored = "model.embed_tokens";
            std::vector<float> result(size_t(rows * columns));
            for (int64_t row = 0; row < rows; row++)
                weights.readRow(stored, first + row,
                                std::span(result).subspan(size_t(row * columns), size_t(columns)));
            return result;
        };
        return torch::decode({form.layers, form.width, form.innerWidth, form.heads, form.keyHeads,
                              form.vocabulary, form.window, 1e-5F},
                             read, {tokens.begin(), tokens.end()});
    }

    static void expectNear(const std::vector<float> &scores, const std::vector<float> &expected, float share)
    {
        ASSERT_EQ(scores.size(), expected.size());
        float squares = 0, errors = 0;
        for (size_t i = 0; i < scores.size(); i++) {
            squares += expected[i] * expected[i];
            errors += (scores[i] - expected[i]) * (scores[i] - expected[i]);
        }
        // The error is relative to the length of the expected scores: 3, 4.05 against 3, 4 gives
        // 0.05 / 5 = 0.01.
        EXPECT_LT(std::sqrt(errors / squares), share);
    }

    std::filesystem::path folder = std::filesystem::temp_directory_path() / "same_decoder";
    std::vector<int> tokens;
};

TEST_F(SameDecoder, InEveryForm)
{
    const std::pair<const char *, DecoderForm> forms[] = {
        {"joined", {}},
        {"apart, shared keys", {.keyHeads = 2, .isJoined = false}},
        {"window", {.window = 140}},
        {"not packed", {.isPacked = false, .hasOutput = false}},
    };
    for (const auto &[name, form] : forms) {
        SCOPED_TRACE(name);
        writeDecoder(folder, form, 1);
        LanguageDecoder decoder(folder);
        const std::vector<float> atOnce = decoder.read(tokens);
        expectNear(atOnce, expected(form), 0.02F); // products take rounded numbers

        // Without this, the single tokens would be read as a continuation of the 300 before.
        decoder.forget();
        std::vector<float> oneByOne;
        for (const int token : tokens)
            oneByOne = decoder.read({&token, 1});
        expectNear(oneByOne, atOnce, 0.02F);
    }
}

} // namespace
