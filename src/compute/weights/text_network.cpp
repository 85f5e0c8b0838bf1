/*
 * Writes a CLIP text encoder as operations of a program. Token numbers pick rows of the embedding
 * table, the position embeddings are added, and the encoder layers work on the result in the
 * layout [1, width, 1, tokens]. Each layer's result is an output of its own. The last one is also
 * normed, and its row at the end token becomes the pooled output. The parameter names are built
 * here piece by piece and have to match the published ones exactly.
 */
#include "compute/weights/networks.h"

#include "compute/error.h"

#include <cmath>

namespace tindrel::compute
{

using Value = Layers::Value;

namespace
{

// Texts are short, so exactness costs nothing.
constexpr auto type = "fp32";

Value activated(ProgramBuilder &program, const Value &x, const std::string &activation)
{
    if (activation == "gelu")
        return program.operation("gelu", {{"mode", std::string("EXACT")}, {"x", x}}, x.shape, x.type);
    // An unknown name is refused, since another function in its place would give wrong results
    // without any error.
    if (activation != "quick_gelu")
        throw ModelError("The text model has an unknown activation \"" + activation + "\"");
    return program.binary("mul", x, program.unary("sigmoid", program.binary("mul", x, 1.773F)));
}

// A token sees itself and what stands before it.
Value causalMask(ProgramBuilder &program, int64_t tokens)
{
    std::vector<double> mask;
    // Rows are queries and columns are keys. Three tokens give 0 -1e9 -1e9, then 0 0 -1e9, then 0
    // 0 0. The value -1e9 fits fp32 but lies beyond the range of fp16, so it depends on the type
    // above.
    for (int64_t query = 0; query < tokens; query++)
        for (int64_t key = 0; key < tokens; key++)
            mask.push_back(query < key ? -1e9 : 0);
    return program.constant("mask", {{type, {1, 1, tokens, tokens}}, std::move(mask)});
}

// Both halves norm their input but add their result to the value before the norm: h is x plus the
// attention, and the result is h plus the feed-forward part. That part widens to four times the
// width and returns, as in 768, 3072, 768.
Value encoderLayer(Layers &layers, const Value &x, const Value &mask, const std::string &name,
                   const CLIPTextModelConfig &config)
{
    ProgramBuilder &program = layers.program;
    const int64_t width = config.modelDims;
    const Value y = layers.layerNorm(x, name + ".layer_norm1");
    const auto project = [&](const char *part) {
        return layers.linear(y, name + ".self_attn." + part, width);
    };
    const Value seen =
        layers.attend(project("q_proj"), project("k_proj"), project("v_proj"), config.numHeads, mask);
    const Value h = program.binary("add", layers.linear(seen, name + ".self_attn.out_proj", width), x);
    const Value inner =
        layers.linear(layers.layerNorm(h, name + ".layer_norm2"), name + ".mlp.fc1", 4 * width);
    return program.binary(
        "add", layers.linear(activated(program, inner, config.hiddenAct), name + ".mlp.fc2", width), h);
}

// [1, width, 1, tokens] as [1, tokens, width]
Value asRows(ProgramBuilder &program, const Value &x)
{
    // The third axis has the size 1, so the reshape drops it without moving numbers. The transpose
    // then swaps width and tokens.
    return program.transpose(program.reshape(x, {1, x.shape[1], x.shape[3]}), {0, 2, 1});
}

} // namespace

void writeTextModel(Layers &layers, const CLIPTextModelConfig &config)
{
    // No layers at all is allowed: the embeddings then go straight to the final norm.
    if (config.numLayers < 0 || config.modelDims < 1 || config.maxLength < 1 || config.vocabSize < 1)
        throw ModelError("The sizes make no text model");
    ProgramBuilder &program = layers.program;
    const int64_t width = config.modelDims, tokens = config.maxLength;
    const auto gather = [&](const Value &from, const Value &places, int axis,
                            const ProgramBuilder::Shape &shape) {
        return program.operation("gather", {{"axis", axis}, {"indices", places}, {"x", from}}, shape, type);
    };
    const std::string embeddings = "text_model.embeddings.";
    // The numbers arrive as fp32, which holds whole numbers up to 16777216 exactly, and are cast
    // because gather takes its indices as integers.
    const Value ids = program.cast(program.input("input_ids", {1, tokens}, type), "int32");
    // Axis 0 of the table [vocabulary, width] is replaced by the indices [1, tokens], which gives
    // [1, tokens, width].
    const Value words =
        gather(layers.parameter(embeddings + "token_embedding.weight", {config.vocabSize, width}), ids, 0,
               {1, tokens, width});
    const Value sum = program.binary(
        "add", words, layers.parameter(embeddings + "position_embedding.weight", {tokens, width}));
    // From rows to the layout that the encoder layers expect; asRows is the way back.
    Value x = program.reshape(program.transpose(sum, {0, 2, 1}), {1, width, 1, tokens});

    const Value mask = causalMask(program, tokens);
    for (int64_t i = 0; i < config.numLayers; i++) {
        x = encoderLayer(layers, x, mask, "text_model.encoder.layers." + std::to_string(i), config);
        program.output("hidden_states_" + std::to_string(i), asRows(program, x));
    }
    // From here on x is [1, tokens, width], so the gather below can pick a token along axis 1.
    x = asRows(program, layers.layerNorm(x, "text_model.final_layer_norm"));

    // The end token has the largest number; what stands there has seen the whole text.
    const Value end =
        program.operation("reduce_argmax", {{"axis", 1}, {"keep_dims", false}, {"x", ids}}, {1}, "int32");
    Value pooled = program.reshape(gather(x, end, 1, {1, 1, width}), {1, width, 1, 1});
    if (config.projectionDim)
        pooled = layers.linear(pooled, "text_projection", *config.projectionDim, false);
    program.output("last_hidden_state", x);
    // The second size is the projection's when there is one, and the width of the model otherwise.
    program.output("pooled_outputs", program.reshape(pooled, {1, pooled.shape[1]}));
}

} // namespace tindrel::compute
