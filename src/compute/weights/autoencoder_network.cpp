/*
 * Describes the two halves of an image autoencoder as layers of a program. The encoder goes
 * through the levels from first to last and shrinks the image between them; the decoder goes back
 * from the last level and enlarges it. Both check the sizes before they use them and share the
 * middle part and the closing layers. The names passed along are those under which the layers ask
 * for their weights, so they must match the model's.
 */
#include "compute/weights/networks.h"

#include "compute/error.h"

namespace tindrel::compute
{

namespace
{

using Value = Layers::Value;

// Given to the inputs only; convolutions and norms pass on the type of what they read.
constexpr auto type = "fp16";

// Has to run before the first and last channel counts are read and before the decoder shifts by
// levels less one. The size is halved between levels, so four levels need a height and width
// divisible by 8.
void check(const AutoencoderConfig &config, int64_t height, int64_t width)
{
    const size_t levels = config.blockOutChannels.size();
    const int64_t factor = levels > 0 ? int64_t(1) << (levels - 1) : 1;
    if (levels == 0 || config.latentChannelsOut % 2 != 0 || config.layersPerBlock < 1 ||
        height % factor != 0 || width % factor != 0)
        throw ModelError("The sizes make no autoencoder");
}

// "encoder.down" and 1 make "encoder.down_blocks.1".
std::string stage(const std::string &name, size_t place)
{
    return name + "_blocks." + std::to_string(place);
}

// Every pixel sees all others, with one head.
Value attention(Layers &layers, const Value &x, const std::string &name, int64_t groups)
{
    ProgramBuilder &program = layers.program;
    // The pixels are laid out in one row, so 512 channels of 64 × 64 become {1, 512, 1, 4096}, the
    // form that attend takes.
    const int64_t width = x.shape[1];
    const Value pixels = program.reshape(layers.groupNorm(x, name + ".group_norm", groups),
                                         {x.shape[0], width, 1, x.shape[2] * x.shape[3]});
    const auto project = [&](const char *part) { return layers.linear(pixels, name + part, width); };
    const Value seen = layers.attend(project(".to_q"), project(".to_k"), project(".to_v"), 1);
    // The row is folded back to the shape of x, which the sum with x needs.
    return program.binary("add", program.reshape(layers.linear(seen, name + ".to_out.0", width), x.shape), x);
}

// Keeps both the channels and the size, so it fits between any two layers.
Value middle(Layers &layers, Value x, const std::string &name, int64_t groups)
{
    x = layers.resnet(x, name + ".resnets.0", x.shape[1], groups);
    x = attention(layers, x, name + ".attentions.0", groups);
    return layers.resnet(x, name + ".resnets.1", x.shape[1], groups);
}

// The activation comes between norm and convolution; only the convolution changes the number of
// channels.
Value finish(Layers &layers, const Value &x, const std::string &name, int64_t channels, int64_t groups)
{
    const Value normed = layers.groupNorm(x, name + ".conv_norm_out", groups);
    return layers.conv(layers.program.unary("silu", normed), name + ".conv_out", channels);
}

} // namespace

// `height` and `width` are those of the image. With four levels, 512 × 512 is halved three times
// and leaves as 64 × 64.
void writeImageEncoder(Layers &layers, const AutoencoderConfig &config, int64_t height, int64_t width)
{
    check(config, height, width);
    const std::vector<int64_t> &channels = config.blockOutChannels;
    const int64_t groups = config.normNumGroups;
    const Value image = layers.program.input("z", {1, config.inChannels, height, width}, type);
    Value x = layers.conv(image, "encoder.conv_in", channels.front());
    for (size_t level = 0; level < channels.size(); level++) {
        const std::string name = stage("encoder.down", level);
        for (int64_t i = 0; i < config.layersPerBlock; i++)
            x = layers.resnet(x, name + ".resnets." + std::to_string(i), channels[level], groups);
        // The last level isn't followed by a halving, which is why the factor in check is a power
        // of levels less one. The 0 means no padding above and to the left.
        if (level + 1 < channels.size())
            x = layers.downsampled(x, name + ".downsamplers.0.conv", 0);
    }
    x = finish(layers, middle(layers, x, "encoder.mid_block", groups), "encoder", config.latentChannelsOut,
               groups);
    layers.program.output("latent", layers.linear(x, "quant_conv", config.latentChannelsOut));
}

// Takes the image's size as the encoder does, not that of the latents: 512 with four levels makes
// an input of 64.
void writeImageDecoder(Layers &layers, const AutoencoderConfig &config, int64_t height, int64_t width)
{
    check(config, height, width);
    const std::vector<int64_t> &channels = config.blockOutChannels;
    const int64_t groups = config.normNumGroups, factor = int64_t(1) << (channels.size() - 1);
    const Value latents =
        layers.program.input("z", {1, config.latentChannelsIn, height / factor, width / factor}, type);
    Value x = layers.linear(latents, "post_quant_conv", config.latentChannelsIn);
    x = middle(layers, layers.conv(x, "decoder.conv_in", channels.back()), "decoder.mid_block", groups);
    // Counts down without letting the unsigned level pass below 0: the test comes before the
    // decrement, so the body sees the last level first and 0 last.
    for (size_t level = channels.size(); level-- > 0;) {
        // The blocks are numbered in the order they run, against the levels: of four levels, level
        // 3 is "decoder.up_blocks.0".
        const std::string name = stage("decoder.up", channels.size() - 1 - level);
        // One block more than in the encoder, hence <=: two layers per block make three here.
        for (int64_t i = 0; i <= config.layersPerBlock; i++)
            x = layers.resnet(x, name + ".resnets." + std::to_string(i), channels[level], groups);
        // Level 0 already has the full size. The levels above it double as often as the encoder
        // halves.
        if (level > 0)
            x = layers.upsampled(x, name + ".upsamplers.0.conv");
    }
    layers.program.output("image", finish(layers, x, "decoder", config.outChannels, groups));
}

} // namespace tindrel::compute
