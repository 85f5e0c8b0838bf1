/*
 * Checks that openImageModel refuses settings it can't follow, with a message that names the file
 * and mostly the key. errorWith writes a small set of settings files with one change, opens the
 * folder and returns the text of the ModelError. No weights are written, so even accepted settings
 * end in an error, which the last expectation uses.
 */
#include "compute/pipeline/open_model.h"

#include "compute/error.h"
#include "compute/pipeline/tiny_models.h"

#include <gmock/gmock.h>

namespace tindrel::compute
{

namespace
{

struct OpenModelTest : ModelFolderTest {
    // The settings of a whole model without weights, but for one that comes last and counts.
    std::string errorWith(const std::string &changedFile, const std::string &setting) const
    {
        const std::pair<const char *, const char *> files[] = {
            {"unet/config.json",
             R"("sample_size": 64, "block_out_channels": [32, 64], "cross_attention_dim": 32,
                "flip_sin_to_cos": true, "class_embed_type": null, "resnet_time_scale_shift": "default",
                "down_block_types": ["DownBlock2D", "DownBlock2D"], "up_block_types": ["UpBlock2D", "UpBlock2D"])"},
            {"vae/config.json", R"("block_out_channels": [32, 32, 32, 32])"},
            {"scheduler/scheduler_config.json",
             R"("num_train_timesteps": 1000, "prediction_type": "epsilon")"},
            {"text_encoder/config.json",
             R"("num_hidden_layers": 1, "hidden_size": 32, "num_attention_heads": 1)"}};
        // The files are written anew on each call, so the change of an earlier example doesn't
        // linger.
        for (const auto &[name, settings] : files) {
            create_directories((folder / name).parent_path());
            // The stream is a temporary that closes at the end of the statement, so the text is
            // written out before the folder is opened.
            std::ofstream(folder / name)
                << "{" << settings << (name == changedFile ? ", " + setting : "") << "}";
        }
        try {
            // Only ModelError is turned into a text; another exception escapes and fails the test.
            openImageModel(folder);
        } catch (const ModelError &error) {
            return error.what();
        }
        return {};
    }
};

} // namespace

// Each would change the picture or take all memory. People read the message.
TEST_F(OpenModelTest, RefusesSettingsThatItDoesNotFollow)
{
    const std::string unet = "unet/config.json", noise = "scheduler/scheduler_config.json";
    const std::pair<std::string, std::string> examples[] = {
        {unet, R"("flip_sin_to_cos": false)"},
        {unet, R"("freq_shift": 1)"},
        {unet, R"("act_fn": "gelu")"},
        {unet, R"("class_embed_type": "timestep")"},
        {unet, R"("resnet_time_scale_shift": "scale_shift")"},
        {unet, R"("sample_size": 100000)"},
        {unet, R"("block_out_channels": [2147483648, 64])"},
        {unet, R"("addition_time_embed_dim": 0)"},
        {noise, R"("prediction_type": "sample")"},
        {noise, R"("beta_schedule": "squaredcos_cap_v2")"},
        {noise, R"("num_train_timesteps": 2147483647)"},
        {"vae/config.json", R"("block_out_channels": [32, 32, 32])"},
        {"vae/config.json", R"("act_fn": "gelu")"},
        {"vae/config.json", R"("shift_factor": 0.1159)"},
    };
    for (const auto &[file, setting] : examples) {
        SCOPED_TRACE(setting);
        const std::string error = errorWith(file, setting);
        EXPECT_THAT(error, testing::HasSubstr((folder / file).string()));
        // substr keeps the key with its quotes, so the message has to show it in that form. The
        // autoencoder is excepted, because a wrong number of blocks is reported without a key.
        if (file != "vae/config.json")
            EXPECT_THAT(error, testing::HasSubstr(setting.substr(0, setting.find(':'))));
    }
    // The counterpart: a valid size passes all settings and fails at the first missing weights,
    // those of the text encoder. So the refusals above come from the changed setting and not from
    // the rest of the files.
    EXPECT_THAT(errorWith(unet, R"("sample_size": 32)"), testing::HasSubstr("model.fp16.safetensors"));
}

} // namespace tindrel::compute
