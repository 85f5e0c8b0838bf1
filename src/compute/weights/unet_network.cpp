/*
 * Writes a diffusion Unet as operations of a program: a noisy sample, a timestep and the text
 * states go in, and the predicted noise comes out. The sample passes down through the levels,
 * through a middle part and up again. The way down pushes its results on a stack, and the way up
 * pops them in reverse, so both have to agree on their number. The embedded time and the text
 * states are kept as members and must be set before the first resnet or transformer. The sizes are
 * checked before anything is written.
 */
#include "compute/weights/networks.h"

#include "compute/error.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

namespace
{

using Value = Layers::Value;

void require(bool condition, const std::string &what)
{
    if (!condition)
        throw ModelError("The sizes make no Unet: " + what);
}

// Made for a single write(). It refers to the layers, config and inputs without owning them, so
// they have to outlive it.
class UNetWriter
{
public:
    UNetWriter(Layers &layers, const UNetConfig &config, const UNetInputs &inputs)
        : m_layers(layers)
        , m_program(layers.program)
        , m_config(config)
        , m_inputs(inputs)
        , m_hasTextTime(config.additionEmbedType == "text_time")
    {
        // Reads m_hasTextTime and the config, so it has to come after the initializers.
        check();
    }

    void write()
    {
        const std::vector<int64_t> &channels = m_config.blockOutChannels;
        const Value sample = input("sample", {m_config.inChannels, m_inputs.height, m_inputs.width});
        const Value timestep = input("timestep", {});
        m_context = input("encoder_hidden_states", {m_config.crossAttentionDim, 1, m_inputs.tokens});
        // Both embeddings are four times the first channel count wide, which lets the second be
        // added to the first.
        Value time = embedding(waves(timestep, channels.front()), "time_embedding");
        if (m_hasTextTime)
            time = m_program.binary("add", time, embedding(textTime(), "add_embedding"));
        // Applied once here, and the result is shared by all resnets.
        m_time = m_program.unary("silu", time);

        Value x = m_layers.conv(sample, "conv_in", channels.front(), m_config.convInKernel);
        // The first entry on the stack is the last one popped, by the final resnet on the way up.
        m_skips = {x};
        for (size_t level = 0; level < levels(); level++)
            x = downStage(x, level);
        x = resnet(x, "mid_block.resnets.0", channels.back());
        // The middle part attends whatever the block types say, with the heads and layer count of
        // the deepest level.
        x = transformer(x, "mid_block.attentions.0", levels() - 1);
        x = resnet(x, "mid_block.resnets.1", channels.back());
        // The comparison comes before the decrement, so three levels give 2, 1, 0 and the unsigned
        // counter never wraps inside the loop.
        for (size_t level = levels(); level-- > 0;)
            x = upStage(x, level);
        x = m_program.unary("silu", m_layers.groupNorm(x, "conv_norm_out", m_config.normNumGroups));
        m_program.output("noise_pred",
                         m_layers.conv(x, "conv_out", m_config.outChannels, m_config.convOutKernel));
    }

private:
    size_t levels() const { return m_config.blockOutChannels.size(); }

    void check() const
    {
        // Has to be first: the shift below and the first and last channel counts in write() need
        // at least one level.
        require(levels() > 0, "there are no levels");
        for (const auto *list :
             {&m_config.layersPerBlock, &m_config.transformerLayersPerBlock, &m_config.numAttentionHeads})
            require(list->size() >= levels(), "a list has fewer entries than there are levels");
        require(m_config.downBlockTypes.size() == levels() && m_config.upBlockTypes.size() == levels(),
                "there must be one kind of block for each level");
        require(std::ranges::all_of(m_config.layersPerBlock, [](int64_t count) { return count > 0; }),
                "a block has no layers");
        // The image is halved between levels, so three levels need a height and width divisible by
        // 4. Otherwise the enlarged images on the way up wouldn't match the ones kept on the way
        // down.
        const int64_t factor = int64_t(1) << (levels() - 1);
        require(m_inputs.height % factor == 0 && m_inputs.width % factor == 0,
                "the image can't be halved at each level");
        if (!m_hasTextTime)
            return;
        require(m_config.additionTimeEmbedDim && m_config.projectionClassEmbeddingsInputDim,
                "\"text_time\" has no sizes");
        // The input of the added embedding is the pooled text followed by the waves of the size
        // values. With 2816 in all and a text of 1280, 1536 remain, which is 6 values of 256 waves
        // each.
        const int64_t rest = *m_config.projectionClassEmbeddingsInputDim - m_inputs.pooledWidth;
        require(m_inputs.pooledWidth > 0 && rest > 0 && rest % *m_config.additionTimeEmbedDim == 0,
                "the pooled text doesn't fit the \"text_time\" addition");
    }

    // Puts the number of rows in front: {4, 64, 64} becomes [rows, 4, 64, 64], and the timestep's
    // empty shape becomes [rows].
    Value input(const std::string &name, ProgramBuilder::Shape shape)
    {
        shape.insert(shape.begin(), m_inputs.rows);
        return m_program.input(name, shape, m_inputs.type);
    }

    // Cosines and sines of each number [rows, numbers], from fast to slow.
    Value waves(const Value &numbers, int64_t width)
    {
        // The timestep has the shape [rows] and counts as one number per row; the size values have
        // a second axis. An odd width is rounded down, which is why the last reshape uses 2 *
        // half.
        const int64_t half = width / 2, count = numbers.shape.size() > 1 ? numbers.shape[1] : 1;
        std::vector<float> frequencies(static_cast<size_t>(half));
        // The frequencies fall from 1 towards 1/10000. With 160 of them, number 80 is 0.01.
        for (size_t i = 0; i < frequencies.size(); i++)
            frequencies[i] = float(std::exp(-std::log(10000.0) * double(i) / double(half)));
        // The shape [rows, count, 1] times [1, 1, half] spreads to one angle for each number and
        // frequency.
        const Value column = m_program.reshape(numbers, {m_inputs.rows, count, 1});
        const Value angles = m_program.binary(
            "mul", column,
            m_program.constant("frequencies", {{m_inputs.type, {1, 1, half}},
                                               std::vector<double>(frequencies.begin(), frequencies.end())}));
        // Joined along the last axis, so that after the reshape each number's cosines and sines
        // stand together before those of the next number.
        const Value both =
            m_program.concat({m_program.unary("cos", angles), m_program.unary("sin", angles)}, 2);
        return m_program.reshape(both, {m_inputs.rows, count * 2 * half, 1, 1});
    }

    // The text as a whole, and the size values.
    Value textTime()
    {
        const int64_t width = *m_config.additionTimeEmbedDim;
        const Value text = input("text_embeds", {m_inputs.pooledWidth});
        // The check has made sure that this division leaves no remainder.
        const Value ids =
            input("time_ids", {(*m_config.projectionClassEmbeddingsInputDim - m_inputs.pooledWidth) / width});
        const Value pooled = m_program.reshape(text, {m_inputs.rows, m_inputs.pooledWidth, 1, 1});
        // The order matters, since the weights of "add_embedding" are tied to the places of their
        // inputs.
        return m_program.concat({pooled, waves(ids, width)}, 1);
    }

    Value embedding(const Value &x, const std::string &name)
    {
        const int64_t width = 4 * m_config.blockOutChannels.front();
        const Value hidden = m_program.unary("silu", m_layers.linear(x, name + ".linear_1", width));
        return m_layers.linear(hidden, name + ".linear_2", width);
    }

    Value resnet(const Value &x, const std::string &name, int64_t channels)
    {
        return m_layers.resnet(x, name, channels, m_config.normNumGroups, m_time);
    }

    // Pushes one result per layer, and one more for the smaller image unless this is the deepest
    // level. Three levels of two layers push 3 + 3 + 2 = 8, which makes 9 with the entry from
    // "conv_in".
    Value downStage(Value x, size_t level)
    {
        const std::string name = "down_blocks." + std::to_string(level);
        const bool attends = m_config.downBlockTypes[level].find("CrossAttn") != std::string::npos;
        for (int64_t i = 0; i < m_config.layersPerBlock[level]; i++) {
            x = resnet(x, name + ".resnets." + std::to_string(i), m_config.blockOutChannels[level]);
            if (attends)
                x = transformer(x, name + ".attentions." + std::to_string(i), level);
            m_skips.push_back(x);
        }
        if (level + 1 < levels()) {
            x = m_layers.downsampled(x, name + ".downsamplers.0.conv", 1);
            m_skips.push_back(x);
        }
        return x;
    }

    // The published names and the block types count the way up from the deepest level, while the
    // other lists count from the first one. With three levels, level 2 is "up_blocks.0" and level
    // 0 is "up_blocks.2".
    Value upStage(Value x, size_t level)
    {
        const size_t stage = levels() - 1 - level;
        const std::string name = "up_blocks." + std::to_string(stage);
        const bool attends = m_config.upBlockTypes[stage].find("CrossAttn") != std::string::npos;
        // One layer more than on the way down, so that the stack comes out even: three levels of
        // two layers pop 3 * 3 = 9 entries.
        for (int64_t i = 0; i <= m_config.layersPerBlock[level]; i++) {
            // Joined along the channels. The resnet then brings the sum of both channel counts
            // back to that of the level.
            x = m_program.concat({x, m_skips.back()}, 1);
            m_skips.pop_back();
            x = resnet(x, name + ".resnets." + std::to_string(i), m_config.blockOutChannels[level]);
            if (attends)
                x = transformer(x, name + ".attentions." + std::to_string(i), level);
        }
        // Level 0 already has the full size of the sample.
        return level > 0 ? m_layers.upsampled(x, name + ".upsamplers.0.conv") : x;
    }

    // The context is x itself for self-attention and the text states for cross-attention. Keys and
    // values are brought to the width of x, so a context of another width fits the queries.
    Value attention(const Value &x, const Value &context, const std::string &name, int64_t heads)
    {
        const int64_t width = x.shape[1];
        const Value queries = m_layers.linear(x, name + ".to_q", width, false);
        const Value keys = m_layers.linear(context, name + ".to_k", width, false);
        const Value values = m_layers.linear(context, name + ".to_v", width, false);
        return m_layers.linear(m_layers.attend(queries, keys, values, heads), name + ".to_out.0", width);
    }

    // One half of a layer, each number times what the other half lets through.
    Value feedForward(const Value &x, const std::string &name)
    {
        const int64_t width = x.shape[1];
        // Four times the width for the numbers and as much for their gate. A width of 320 gives
        // 2560, split into two halves of 1280, whose product returns to 320.
        const Value both = m_layers.linear(x, name + ".net.0.proj", 8 * width);
        const ProgramBuilder::Shape half{x.shape[0], 4 * width, 1, x.shape[3]};
        const std::vector<Value> halves =
            m_program.operation("split", {{"axis", 1}, {"num_splits", 2}, {"x", both}}, {half, half}, x.type);
        const Value gate =
            m_program.operation("gelu", {{"mode", std::string("EXACT")}, {"x", halves[1]}}, half, x.type);
        return m_layers.linear(m_program.binary("mul", halves[0], gate), name + ".net.2", width);
    }

    // Treats each pixel as a token, so that it can attend to the other pixels and to the text. In
    // every block, the two attentions and the feed-forward part norm their input and add their
    // result to the value before the norm.
    Value transformer(const Value &x, const std::string &name, size_t level)
    {
        constexpr int64_t groups = 32; // whatever the resnets have
        const int64_t width = x.shape[1], heads = m_config.numAttentionHeads[level];
        Value h = m_layers.linear(m_layers.groupNorm(x, name + ".norm", groups), name + ".proj_in", width);
        // Height and width become one row of tokens: 64 by 64 pixels make 4096.
        h = m_program.reshape(h, {x.shape[0], width, 1, x.shape[2] * x.shape[3]});
        for (int64_t i = 0; i < m_config.transformerLayersPerBlock[level]; i++) {
            const std::string block = name + ".transformer_blocks." + std::to_string(i);
            const Value normed = m_layers.layerNorm(h, block + ".norm1");
            h = m_program.binary("add", attention(normed, normed, block + ".attn1", heads), h);
            h = m_program.binary(
                "add", attention(m_layers.layerNorm(h, block + ".norm2"), m_context, block + ".attn2", heads),
                h);
            h = m_program.binary("add", feedForward(m_layers.layerNorm(h, block + ".norm3"), block + ".ff"),
                                 h);
        }
        // The reshape restores the height and width, so that the input can be added to the result.
        return m_program.binary("add",
                                m_layers.linear(m_program.reshape(h, x.shape), name + ".proj_out", width), x);
    }

    Layers &m_layers;
    ProgramBuilder &m_program;
    const UNetConfig &m_config;
    const UNetInputs &m_inputs;
    const bool m_hasTextTime;
    // Shaped [rows, crossAttentionDim, 1, tokens], like the states in a transformer, so that
    // linear layers apply to both alike.
    Value m_context;
    Value m_time;
    // Used as a stack, and empty again once the last stage on the way up is written.
    std::vector<Value> m_skips;
};

} // namespace

void writeUNet(Layers &layers, const UNetConfig &config, const UNetInputs &inputs)
{
    UNetWriter(layers, config, inputs).write();
}

} // namespace tindrel::compute
