/*
 * Loads the layers of a language model and runs tokens through them. The constructor and check
 * both ask Sources for names and shapes; the first builds the matrices, the second just measures
 * them. read cuts the tokens into pieces, and readPiece takes each through the layers: attention,
 * then the gated part, each adding its result to the states. The products share the buffer
 * "projected" in Work, so a result must be used before the next product. m_memory carries keys and
 * values from call to call, and its count gives the next token's position.
 */
#include "compute/language/language_decoder.h"

#include "compute/error.h"
#include "compute/program/threads.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace tindrel::compute
{

namespace
{

// Bounds the buffers in Work, however long the text is.
constexpr int64_t mostTogether = 256; // tokens

std::string nameOf(int64_t layer, const char *part)
{
    return "model.layers." + std::to_string(layer) + "." + part;
}

// Each row brought to the size 1, and scaled.
void normalize(const float *x, const std::vector<float> &factors, float epsilon, ProductInput &result,
               int64_t row)
{
#pragma clang fp reassociate(on)
    // Divides by the root of the mean square: 3 and 4 have the mean 12.5 and become about 0.85 and
    // 1.13 before the factors. Epsilon keeps a row of zeros from dividing by zero. Sums may be
    // reordered here, which lets the compiler use vector instructions.
    const size_t width = factors.size();
    float squares = 0;
    for (size_t i = 0; i < width; i++)
        squares += x[i] * x[i];
    const float scale = 1 / std::sqrt(squares / float(width) + epsilon);
    float *to = result.row(row);
    for (size_t i = 0; i < width; i++)
        to[i] = x[i] * scale * factors[i];
    // Done here so that a product may follow as soon as the rows are normalized.
    result.prepare(row);
}

// Turns pairs of channels, half a head apart, by an angle that tells the token's position.
void turn(float *head, size_t width, const float *cosines, const float *sines)
{
    for (size_t i = 0; i < width / 2; i++) {
        // Both are read before either is written, as the second result needs the old left value
        // too.
        const float left = head[i], right = head[i + width / 2];
        head[i] = left * cosines[i] - right * sines[i];
        head[i + width / 2] = right * cosines[i] + left * sines[i];
    }
}

} // namespace

// What lies in memory while tokens pass through the layers.
struct LanguageDecoder::Work {
    // The buffer for results has to hold the widest of the four products. Measuring one layer is
    // enough, since the shapes of all come from the same configuration.
    Work(const DecoderConfiguration &c, const Layer &layer, int64_t tokens)
        : count(tokens)
        , states(size_t(tokens * c.width))
        , normed(tokens, c.width)
        , attended(tokens, c.heads * c.headWidth)
        , gated(tokens, c.innerWidth)
        , projected(size_t(tokens * std::max({layer.attention.step(), layer.gates.step(),
                                              layer.attended.step(), layer.gated.step()})))
        , cosines(size_t(tokens * c.headWidth / 2))
        , sines(cosines.size())
    {
    }

    // Rows of the product lie "step" apart and those of the states "width" apart, so each has its
    // own index.
    void addProjected(int64_t step, int64_t width)
    {
        for (int64_t row = 0; row < count; row++)
            for (int64_t i = 0; i < width; i++)
                states[size_t(row * width + i)] += projected[size_t(row * step + i)];
    }

    // Tokens in the current piece. The last piece may have fewer than the buffers have room for.
    int64_t count;
    std::vector<float> states; // of the tokens, layer by layer
    ProductInput normed, attended, gated;
    std::vector<float> projected; // the result of the last product
    std::vector<float> cosines, sines;
};

// Where the weights are. Projections of the same input come joined or apart.
struct LanguageDecoder::Sources {
    const DecoderConfiguration &configuration;
    const DecoderWeights &weights;

    // A model without an output matrix of its own scores tokens with the matrix that also holds
    // their first states.
    WeightMatrix::Source output() const
    {
        return {{weights.find("lm_head.weight") ? "lm_head" : "model.embed_tokens"},
                configuration.vocabulary,
                configuration.width};
    }

    std::vector<float> norm(const std::string &name) const
    {
        return weights.readAll(name + ".weight", configuration.width);
    }

    // In the order of a layer's members.
    std::array<WeightMatrix::Source, 4> matrices(int64_t layer) const
    {
        // The heads together may be wider or narrower than a token's state, because the
        // configuration can set their width. With 32 heads and 8 key heads of 128, attention gives
        // 4096 + 2 * 1024 = 6144 numbers.
        const DecoderConfiguration &c = configuration;
        const int64_t attended = c.heads * c.headWidth, keys = c.keyHeads * c.headWidth;
        // Takes the joined matrix if the files have it. Otherwise the parts are listed in the same
        // order, so the rows mean the same either way: queries, keys, values, or gates before what
        // they gate.
        const auto named = [&](const char *joined, std::initializer_list<const char *> apart) {
            if (weights.find(nameOf(layer, joined) + ".weight"))
                return std::vector{nameOf(layer, joined)};
            std::vector<std::string> result;
            for (const char *part : apart)
                result.push_back(nameOf(layer, part));
            return result;
        };
        return {{{named("self_attn.qkv_proj", {"self_attn.q_proj", "self_attn.k_proj", "self_attn.v_proj"}),
                  attended + 2 * keys, c.width},
                 {{nameOf(layer, "self_attn.o_proj")}, c.width, attended},
                 {named("mlp.gate_up_proj", {"mlp.gate_proj", "mlp.up_proj"}), 2 * c.innerWidth, c.width},
                 {{nameOf(layer, "mlp.down_proj")}, c.width, c.innerWidth}}};
    }
};

// The configuration and weights are declared first and so are ready when the norm and the output
// matrix are read through them.
LanguageDecoder::LanguageDecoder(const std::filesystem::path &folder)
    : m_configuration(DecoderConfiguration::fromFile(folder / "config.json"))
    , m_weights(folder)
    , m_norm(Sources{m_configuration, m_weights}.norm("model.norm"))
    , m_output(m_weights, Sources{m_configuration, m_weights}.output())
    , m_memory(m_configuration)
{
    const Sources sources{m_configuration, m_weights};
    for (int64_t i = 0; i < m_configuration.layers; i++) {
        // The names follow the order in which matrices() returns them; the shapes alone would not
        // reveal a swap in every model.
        const auto [attention, attended, gates, gated] = sources.matrices(i);
        m_layers.push_back({sources.norm(nameOf(i, "input_layernorm")),
                            sources.norm(nameOf(i, "post_attention_layernorm")),
                            {m_weights, attention},
                            {m_weights, attended},
                            {m_weights, gates},
                            {m_weights, gated}});
    }
}

size_t LanguageDecoder::check(const std::filesystem::path &folder)
{
    const auto configuration = DecoderConfiguration::fromFile(folder / "config.json");
    const DecoderWeights weights(folder);
    const Sources sources{configuration, weights};
    // The norms are read and dropped, just to throw when one is missing or has the wrong size.
    // They are left out of the returned size.
    sources.norm("model.norm");
    size_t size = sources.output().check(weights);
    // The first states are read from the file row by row, so their matrix is checked but not
    // counted here.
    WeightMatrix::Source{{"model.embed_tokens"}, configuration.vocabulary, configuration.width}.check(
        weights);
    for (int64_t i = 0; i < configuration.layers; i++) {
        sources.norm(nameOf(i, "input_layernorm"));
        sources.norm(nameOf(i, "post_attention_layernorm"));
        for (const WeightMatrix::Source &matrix : sources.matrices(i))
            size += matrix.check(weights);
    }
    return size;
}

std::vector<float> LanguageDecoder::read(std::span<const int> tokens)
{
    const DecoderConfiguration &c = m_configuration;
    if (tokens.empty())
        throw ModelError("There is nothing to read.");
    // One Work serves all pieces. 600 tokens go through it as 256, 256 and 88.
    Work work(c, m_layers.front(), std::min(int64_t(tokens.size()), mostTogether));
    while (!tokens.empty()) {
        const size_t count = std::min(tokens.size(), size_t(mostTogether));
        readPiece(tokens.first(count), work);
        tokens = tokens.subspan(count);
    }
    // Just the last token of the last piece is scored, and row 0 of the normed input is free for
    // it by now.
    normalize(work.states.data() + (work.count - 1) * c.width, m_norm, c.epsilon, work.normed, 0);
    std::vector<float> scores(size_t(m_output.step()));
    m_output.multiply(work.normed, 1, scores.data());
    // Cuts off the rows that fill up the last blocks: a vocabulary of 1000 has 1024 scores until
    // here.
    scores.resize(size_t(c.vocabulary));
    return scores;
}

void LanguageDecoder::readPiece(std::span<const int> tokens, Work &work)
{
    const DecoderConfiguration &c = m_configuration;
    work.count = int64_t(tokens.size());
    for (int64_t row = 0; row < work.count; row++) {
        const int token = tokens[size_t(row)];
        // Tested before the row is looked up, and before this piece changes the memory. Pieces
        // read earlier stay remembered.
        if (token < 0 || token >= c.vocabulary)
            throw ModelError("There is no token " + std::to_string(token));
        m_weights.readRow("model.embed_tokens", token, {work.states.data() + row * c.width, size_t(c.width)});
        for (int64_t i = 0; i < c.headWidth / 2; i++) {
            // Positions go on from what is remembered. With base 10000, heads of 128 and no
            // scaling, pair 32 turns by 10000 to the power of -0.5, or 0.01, per token, so by 1
            // radian at position 100. The heads and layers share these angles.
            const double angle = double(m_memory.count() + row) * c.turnScale *
                                 std::pow(c.turnBase, -2 * double(i) / double(c.headWidth));
            work.cosines[size_t(row * c.headWidth / 2 + i)] = float(std::cos(angle));
            work.sines[size_t(row * c.headWidth / 2 + i)] = float(std::sin(angle));
        }
    }
    // Comes before the layers, in which many threads store keys and values.
    m_memory.makeRoom(work.count);
    for (int64_t i = 0; i < c.layers; i++) {
        const Layer &layer = m_layers[size_t(i)];
        for (int64_t row = 0; row < work.count; row++)
            normalize(work.states.data() + row * c.width, layer.inputNorm, c.epsilon, work.normed, row);
        layer.attention.multiply(work.normed, work.count, work.projected.data());
        // Takes queries, keys and values out of the projected numbers and leaves its result in
        // "attended", so the next product may overwrite them.
        attend(i, work);
        layer.attended.multiply(work.attended, work.count, work.projected.data());
        work.addProjected(layer.attended.step(), c.width);

        // These states already contain what attention added.
        for (int64_t row = 0; row < work.count; row++)
            normalize(work.states.data() + row * c.width, layer.outputNorm, c.epsilon, work.normed, row);
        layer.gates.multiply(work.normed, work.count, work.projected.data());
        inParallel(work.count, [&](int64_t row) {
            // The first innerWidth numbers of a row are the gates, the next ones what they are
            // applied to.
            const float *gate = work.projected.data() + row * layer.gates.step();
            packedKernels().gate(gate, gate + c.innerWidth, c.innerWidth, work.gated.row(row));
            work.gated.prepare(row);
        });
        layer.gated.multiply(work.gated, work.count, work.projected.data());
        work.addProjected(layer.gated.step(), c.width);
    }
    // Not before the last layer is through: attend takes the count as the position of the piece's
    // first token, which must be the same in each layer.
    m_memory.add(work.count);
}

// Each token remembers its keys and values; then each asks all before it, as far as the window reaches.
void LanguageDecoder::attend(int64_t layer, Work &work)
{
    const DecoderConfiguration &c = m_configuration;
    const int64_t step = m_layers[size_t(layer)].attention.step(), half = c.headWidth / 2;
    const int64_t before = m_memory.count(), sharing = c.heads / c.keyHeads;
    const float scale = 1 / std::sqrt(float(c.headWidth));
    // A row holds the query heads first, then the key heads, then as many value heads.
    const auto headAt = [&](int64_t row, int64_t head) {
        return work.projected.data() + row * step + head * c.headWidth;
    };
    const auto turnHead = [&](int64_t row, float *head) {
        turn(head, size_t(c.headWidth), work.cosines.data() + row * half, work.sines.data() + row * half);
    };
    // Has to finish before the queries start, because a token also asks earlier ones of the same
    // piece. Keys are turned before they are stored, values aren't.
    inParallel(work.count, c.keyHeads, [&](int64_t row, int64_t head) {
        float *key = headAt(row, c.heads + head);
        turnHead(row, key);
        m_memory.remember(layer, head, before + row, key, headAt(row, c.heads + c.keyHeads + head));
    });
    inParallel(work.count, c.heads, [&](int64_t row, int64_t head) {
        float *query = headAt(row, head);
        turnHead(row, query);
        // The end is exclusive and includes the token itself. With 10 tokens before, the first row
        // and a window of 4, tokens 7 to 10 are asked.
        const int64_t last = before + row + 1, first = c.window ? std::max<int64_t>(last - *c.window, 0) : 0;
        const std::unique_ptr<float[]> scores(new float[size_t(last + 2 * memoryPiece)]);
        // With 32 heads and 8 key heads, queries 0 to 3 read key head 0.
        packedKernels().recall(query, c.headWidth, m_memory.head(layer, head / sharing), first, last, scale,
                               scores.get(), work.attended.row(row) + head * c.headWidth);
    });
    // Waits until the heads have filled their parts of the row, since preparing reads the full
    // row.
    inParallel(work.count, [&](int64_t row) { work.attended.prepare(row); });
}

} // namespace tindrel::compute
