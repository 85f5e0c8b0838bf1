/*
 * Turns a prompt into tensors by tokenizing it, cutting it to the length of the model's first
 * input, running the model and weighing the tokens' states. encode() does all of this and caches
 * the result, while encodeTokens() starts from ready ids and bypasses the cache. The tokenizer
 * comes from files in or beside the model, or from the caller.
 */
#include "compute/pipeline/text_encoder.h"

#include "compute/error.h"

#include <algorithm>
#include <iostream>
#include <numeric>

namespace tindrel::compute
{

namespace
{

// The last dimension of the first input is the token count, so [1, 77] gives 77. A shape without
// dimensions or a size below 1 is refused before the cast to an unsigned type.
size_t tokensOf(const Model &model)
{
    const std::vector<Feature> &inputs = model.inputs();
    if (inputs.empty() || inputs.front().shape.empty() || inputs.front().shape.back() < 1)
        throw ModelError(model.path().string() + ": takes no list of tokens. This is another kind of model.");
    return static_cast<size_t>(inputs.front().shape.back());
}

float sum(const Tensor &tensor)
{
    return std::accumulate(tensor.values.begin(), tensor.values.end(), 0.0F);
}

// Weighs each token's states, and keeps the mean of all of them.
void emphasise(Tensor &states, const std::vector<float> &weights)
{
    // An empty list also returns here, which keeps the division by weights.size() below from
    // dividing by zero.
    if (std::ranges::all_of(weights, [](float weight) { return weight == 1; }))
        return;
    const float before = sum(states);
    // The number of values per token: 12 values and 6 weights give 2, so values 2 and 3 take
    // weight 1.
    const size_t width = states.values.size() / weights.size();
    for (size_t i = 0; i < states.values.size(); ++i)
        states.values[i] *= weights[i / width];
    const float after = sum(states);
    // Without a sum to scale by, the weighted states stay as they are; going on would divide by
    // zero or wipe them out.
    if (before == 0 || after == 0)
        return;
    for (float &value : states.values)
        value *= before / after;
}

} // namespace

BPETokenizer readTokenizer(const std::filesystem::path &model)
{
    // The place of vocab.json also decides where merges.txt is read; added_vocab.json is looked
    // for only inside the model.
    const std::filesystem::path folder = exists(model / "vocab.json") ? model : model.parent_path();
    const std::filesystem::path added = model / "added_vocab.json";
    return {BytePairs::fromFile(folder / "merges.txt"), readVocabulary(folder / "vocab.json"),
            exists(added) ? readVocabulary(added) : Vocabulary()};
}

// Members are initialised in the order of their declaration, so m_model is ready for the two that
// read it; the parameter has been moved from by then.
TextEncoder::TextEncoder(Model model)
    : m_model(std::move(model))
    , m_tokenizer(readTokenizer(m_model.path()))
    , m_maxInputLength(tokensOf(m_model))
{
}

TextEncoder::TextEncoder(Model model, BPETokenizer tokenizer, std::string states)
    : m_model(std::move(model))
    , m_tokenizer(std::move(tokenizer))
    , m_states(std::move(states))
    , m_maxInputLength(tokensOf(m_model))
{
}

TextEncoder::Encoding TextEncoder::encode(const std::string &prompt)
{
    // The key is the prompt alone, so after a change to keepsEndToken or the tokenizer, call
    // forget() to drop older results.
    if (const Encoding *known = m_cache.get(prompt))
        return *known;
    BPETokenizer::Tokens tokens = m_tokenizer.tokenize(prompt, m_maxInputLength);
    if (tokens.ids.size() > m_maxInputLength) {
        tokens.texts.resize(m_maxInputLength);
        tokens.ids.resize(m_maxInputLength);
        tokens.weights.resize(m_maxInputLength);
        // The end token replaces the last token kept, so the length stays at the limit.
        if (keepsEndToken) {
            tokens.texts.back() = BPETokenizer::endToken;
            tokens.ids.back() = m_tokenizer.tokenID(tokens.texts.back());
            tokens.weights.back() = 1;
        }
        std::clog << "Needed to truncate input '" << prompt << "' to '" << BPETokenizer::decode(tokens.texts)
                  << "'" << std::endl;
    }
    return m_cache.set(prompt, encodeTokens(tokens.ids, tokens.weights));
}

TextEncoder::Encoding TextEncoder::encodeTokens(const std::vector<int> &ids,
                                                const std::vector<float> &weights)
{
    const Feature &input = m_model.inputs().front();
    // The ids fill the model's own input shape, so their count must match it.
    NamedTensors outputs = m_model.predict({{input.name, {input.shape, {ids.begin(), ids.end()}}}});
    const auto take = [&](const std::string &name) {
        const auto found = outputs.find(name);
        if (found == outputs.end())
            throw ModelError("The text encoder has no output \"" + name +
                             "\". This is another kind of model.");
        // Moving empties the stored tensor, so each output can be taken only once.
        return std::move(found->second);
    };
    Encoding encoding{take("pooled_outputs"), take(m_states)};
    const Shape &shape = encoding.hidden.shape;
    // This guarantees one equal run of values per token, which emphasise() relies on to find each
    // value's weight.
    if (shape.size() != 3 || shape[0] != 1 || shape[1] != static_cast<int64_t>(ids.size()))
        throw ModelError("The text encoder gives no state for each token. This is another kind of model.");
    emphasise(encoding.hidden, weights);
    return encoding;
}

} // namespace tindrel::compute
