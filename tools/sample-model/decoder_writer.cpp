/*
 * Writes a language model with made-up weights: its sizes as JSON, then its tensors, plus a helper
 * that packs given numbers into 4 bits. A writer first lists the tensors as name, type, shape and
 * a function; the numbers are drawn when that function runs. Each list entry with random content
 * takes the next seed, so adding or moving one changes the content of those after it. Packed
 * matrices keep eight numbers in a 32-bit word, beside half-precision scales and biases.
 */
#include "decoder_writer.h"

#include "files.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace tindrel
{

namespace
{

constexpr int64_t group = 64; // numbers that share a scale and a bias

class Writer
{
public:
    Writer(const DecoderForm &form, uint32_t seed) : m_form(form), m_seed(seed) {}

    // Hands over the collected list by moving it out, so it is meant to be called once for each
    // writer.
    std::vector<TensorToWrite> tensors()
    {
        const DecoderForm &f = m_form;
        // With the default form a head is 128 / 4 = 32 wide, and keys and values take 4 × 32 = 128
        // rows each. A joined matrix then has 128 + 2 × 128 = 384 rows.
        const int64_t headWidth = f.width / f.heads, keys = f.keyHeads * headWidth;
        m_result.push_back(numbers("model.embed_tokens.weight", {f.vocabulary, f.width}, 0, 1));
        addNorm("model.norm");
        for (int64_t i = 0; i < f.layers; i++) {
            const std::string layer = "model.layers." + std::to_string(i) + ".";
            addNorm(layer + "input_layernorm");
            addNorm(layer + "post_attention_layernorm");
            if (f.isJoined) {
                addMatrix(layer + "self_attn.qkv_proj", f.width + 2 * keys, f.width);
                addMatrix(layer + "mlp.gate_up_proj", 2 * f.innerWidth, f.width);
            } else {
                addMatrix(layer + "self_attn.q_proj", f.width, f.width);
                addMatrix(layer + "self_attn.k_proj", keys, f.width);
                addMatrix(layer + "self_attn.v_proj", keys, f.width);
                addMatrix(layer + "mlp.gate_proj", f.innerWidth, f.width);
                addMatrix(layer + "mlp.up_proj", f.innerWidth, f.width);
            }
            addMatrix(layer + "self_attn.o_proj", f.width, f.width);
            addMatrix(layer + "mlp.down_proj", f.width, f.innerWidth);
        }
        if (f.hasOutput)
            addMatrix("lm_head", f.vocabulary, f.width);
        return std::move(m_result);
    }

private:
    TensorToWrite numbers(const std::string &name, compute::Shape shape, float mean, float deviation)
    {
        size_t count = 1;
        for (const int64_t size : shape)
            count *= size_t(size);
        // The function captures copies and its own seed, so it gives the same numbers whenever and
        // in whichever order it is called. The count is taken beforehand because the shape is
        // moved away here.
        return {name, "F16", std::move(shape), [=, seed = m_seed++] {
                    std::minstd_rand random(seed);
                    std::normal_distribution<float> normal(mean, deviation);
                    std::vector<float> values(count);
                    std::ranges::generate(values, [&] { return normal(random); });
                    return storedAs("F16", values);
                }};
    }

    void addNorm(const std::string &name)
    {
        m_result.push_back(numbers(name + ".weight", {m_form.width}, 1, 0.1F));
    }

    // Sums of such products keep the size of what was multiplied.
    void addMatrix(const std::string &name, int64_t rows, int64_t columns)
    {
        // A sum of 128 products with weights of deviation 1 / √128 = 0.088 has the deviation of a
        // single factor again.
        const float deviation = 1 / std::sqrt(float(columns));
        if (!m_form.isPacked) {
            m_result.push_back(numbers(name + ".weight", {rows, columns}, 0, deviation));
            return;
        }
        constexpr float spread = 4.6F; // the deviation of even numbers from 0 to 15
        const float scale = deviation / spread;
        // Eight numbers of 4 bits fill one word. Columns must be a multiple of 64, or the group
        // counts below are rounded down.
        const auto words = size_t(rows * columns / 8);
        m_result.push_back({name + ".weight", "U32", {rows, columns / 8}, [words, seed = m_seed++] {
                                std::mt19937_64 random(seed);
                                std::vector<uint32_t> numbers(words);
                                // Even random bits make each 4-bit number evenly spread from 0 to
                                // 15, so whole words can be drawn at once.
                                std::ranges::generate(numbers, [&] { return uint32_t(random() >> 32); });
                                const auto bytes = std::as_bytes(std::span(numbers));
                                return std::vector(bytes.begin(), bytes.end());
                            }});
        m_result.push_back(numbers(name + ".scales", {rows, columns / group}, scale, scale / 10));
        // Moves the middle of 0 to 15 to zero: 0 stands for about -7.5 × scale and 15 for 7.5 ×
        // scale.
        m_result.push_back(numbers(name + ".biases", {rows, columns / group}, -7.5F * scale, scale / 10));
    }

    const DecoderForm &m_form;
    uint32_t m_seed;
    std::vector<TensorToWrite> m_result;
};

} // namespace

// Takes the numbers row by row. Both their count and the columns must be multiples of 64, as whole
// groups are read and no group may reach into the next row.
void appendPacked(const std::string &name, int64_t columns, std::vector<float> numbers,
                  std::vector<TensorToWrite> &to)
{
    std::vector<float> scales, biases;
    std::vector<std::byte> words;
    for (size_t first = 0; first < numbers.size(); first += group) {
        const auto [least, most] = std::ranges::minmax(std::span(numbers).subspan(first, group));
        // Rounded to half precision before use, since that is how scales are stored. The lower
        // limit avoids a division by zero when all numbers of a group are equal.
        const float scale = std::max(float(_Float16((most - least) / 15)), 1e-4F), bias = least;
        scales.push_back(scale);
        biases.push_back(bias);
        const auto number = [&](size_t place) {
            // Adding 0.5 before cutting off rounds to the nearest. From -0.3 to 0.45 the scale is
            // about 0.05, so 0.1 becomes 8, which reads back as 8 × 0.05 - 0.3 = 0.1. The largest
            // comes to about 15.5 and needs the limit.
            return unsigned(std::clamp((numbers[place] - bias) / scale + 0.5F, 0.0F, 15.0F));
        };
        // The earlier number goes into the lower half of the byte: 3 and 10 give 0xA3.
        for (size_t i = first; i < first + group; i += 2)
            words.push_back(std::byte(number(i) | number(i + 1) << 4));
    }
    const int64_t rows = int64_t(numbers.size()) / columns, groups = columns / group;
    to.push_back(
        {name + ".weight", "U32", {rows, columns / 8}, [words = std::move(words)] { return words; }});
    to.push_back(TensorToWrite::reals(name + ".scales", {rows, groups}, std::move(scales), "F16"));
    to.push_back(TensorToWrite::reals(name + ".biases", {rows, groups}, std::move(biases), "F16"));
}

DecoderForm fullSizeDecoder(int64_t layers)
{
    // What is not named keeps its default: packed, joined, with an output matrix and no window.
    return {.layers = layers,
            .width = 3072,
            .innerWidth = 8192,
            .heads = 32,
            .keyHeads = 32,
            .vocabulary = 32064};
}

void writeDecoder(const std::filesystem::path &folder, const DecoderForm &form, uint32_t seed)
{
    std::filesystem::create_directories(folder);
    std::string text = "{";
    const auto add = [&](const char *name, int64_t value) {
        text += (text.size() > 1 ? ", " : "") + inQuotes(name) + ": " + std::to_string(value);
    };
    add("num_hidden_layers", form.layers);
    add("hidden_size", form.width);
    add("intermediate_size", form.innerWidth);
    add("num_attention_heads", form.heads);
    add("num_key_value_heads", form.keyHeads);
    add("vocab_size", form.vocabulary);
    // Left out when 0, which stands for attention without a limit.
    if (form.window > 0)
        add("sliding_window", form.window);
    writeFile(folder / "config.json", text + "}\n");
    writeSafetensors(folder / "model.safetensors", Writer(form, seed).tensors());
}

} // namespace tindrel
