/*
 * Computes a decoder's scores in the most direct way, as a reference: no memory of earlier tokens,
 * every matrix fetched by name when it is needed. The tokens become rows of embeddings; each layer
 * adds attention and then a gated product to them; the last row, normed, is multiplied by the
 * output matrix. Tensors stay [tokens, width] between the steps and are split by heads within
 * attention.
 */
#include "torch_decoder.h"

#include <ATen/ATen.h>
#include <cmath>

namespace tindrel::compute::torch
{

namespace
{

class Decoder
{
public:
    Decoder(const DecoderSizes &sizes, const ReadWeights &read) : m_sizes(sizes), m_read(read) {}

    at::Tensor run(const std::vector<int64_t> &tokens)
    {
        const auto &s = m_sizes;
        at::Tensor x = matrix("model.embed_tokens", s.vocabulary, s.width)
                           .index_select(0, at::tensor(tokens, at::kLong));
        for (int64_t i = 0; i < s.layers; i++) {
            const std::string layer = "model.layers." + std::to_string(i) + ".";
            // Both steps of a layer read a normed copy but add to x itself, and the second one
            // sees what the first has added.
            x = x + attend(layer + "self_attn.", norm(layer + "input_layernorm", x));
            const at::Tensor y = norm(layer + "post_attention_layernorm", x);
            const at::Tensor gate =
                at::silu(at::linear(y, matrix(layer + "mlp.gate_proj", s.innerWidth, s.width)));
            const at::Tensor up = at::linear(y, matrix(layer + "mlp.up_proj", s.innerWidth, s.width));
            x = x + at::linear(gate * up, matrix(layer + "mlp.down_proj", s.width, s.innerWidth));
        }
        // Just the last token's row is scored, so the result is a vector with one score for each
        // entry of the vocabulary.
        return at::linear(norm("model.norm", x).select(0, -1), matrix("lm_head", s.vocabulary, s.width));
    }

private:
    at::Tensor matrix(const std::string &name, int64_t rows, int64_t columns)
    {
        return at::tensor(m_read(name, rows, columns)).view({rows, columns});
    }

    at::Tensor norm(const std::string &name, const at::Tensor &x)
    {
        const at::Tensor factors = at::tensor(m_read(name, 1, m_sizes.width));
        // Divides each row by its root mean square: 1, 7 has the mean square 25 and becomes 0.2,
        // 1.4 before the factors. Epsilon keeps a row of zeros from dividing by zero.
        return x * at::rsqrt((x * x).mean(-1, true) + double(m_sizes.epsilon)) * factors;
    }

    // [heads, tokens, channels], with pairs of channels turned by the token's position
    at::Tensor heads(const at::Tensor &x, int64_t count, bool isTurned)
    {
        const int64_t tokens = x.size(0), channels = m_sizes.width / m_sizes.heads;
        // The split must come before the transposition: each row is cut into heads first, then the
        // heads move to the front.
        const at::Tensor result = x.view({tokens, count, channels}).transpose(0, 1);
        if (!isTurned)
            return result;
        // One speed for each pair, falling from 1: with 8 channels they are 1, 0.1, 0.01 and
        // 0.001.
        const at::Tensor speeds =
            at::pow(10000.0, at::arange(channels / 2, at::kDouble) * (-2.0 / double(channels)));
        const at::Tensor angles = at::arange(tokens, at::kDouble).unsqueeze(1) * speeds;
        const at::Tensor cosines = at::cos(angles).to(at::kFloat), sines = at::sin(angles).to(at::kFloat);
        // A pair is channel i and channel i + channels / 2, not two neighbours. Weights laid out
        // for neighbours would need another order.
        const at::Tensor left = result.slice(2, 0, channels / 2), right = result.slice(2, channels / 2);
        return at::cat({left * cosines - right * sines, right * cosines + left * sines}, 2);
    }

    at::Tensor attend(const std::string &name, const at::Tensor &x)
    {
        const auto &s = m_sizes;
        const int64_t tokens = x.size(0), channels = s.width / s.heads, keyWidth = s.keyHeads * channels;
        const at::Tensor queries =
            heads(at::linear(x, matrix(name + "q_proj", s.width, s.width)), s.heads, true);
        // Several query heads share one head of keys and values: with 8 heads and 2 key heads,
        // queries 0 to 3 use the first and 4 to 7 the second. Values aren't turned, since position
        // matters just for the match of queries and keys.
        const auto shared = [&](const char *part, bool isTurned) {
            return heads(at::linear(x, matrix(name + part, keyWidth, s.width)), s.keyHeads, isTurned)
                .repeat_interleave(s.heads / s.keyHeads, 0);
        };
        at::Tensor scores =
            at::matmul(queries, shared("k_proj", true).transpose(1, 2)) / std::sqrt(double(channels));
        const at::Tensor place = at::arange(tokens);
        // Rows are the tokens that look, columns those looked at; a negative distance is a token
        // still to come. With a window of 2, a token sees itself and the one before.
        const at::Tensor distance = place.unsqueeze(1) - place;
        at::Tensor isHidden = distance < 0;
        if (s.window > 0)
            isHidden = isHidden | (distance >= s.window);
        // Minus infinity becomes a weight of exactly 0 in softmax. Distance 0 is never hidden, so
        // no row is without a finite entry.
        scores = scores.masked_fill(isHidden, -INFINITY);
        const at::Tensor result = at::matmul(at::softmax(scores, -1), shared("v_proj", false));
        return at::linear(result.transpose(0, 1).reshape({tokens, s.width}),
                          matrix(name + "o_proj", s.width, s.width));
    }

    // References, not copies: a Decoder must not outlive the arguments of decode(), where it lives
    // for one expression.
    const DecoderSizes &m_sizes;
    const ReadWeights &m_read;
};

} // namespace

std::vector<float> decode(const DecoderSizes &sizes, const ReadWeights &read,
                          const std::vector<int64_t> &tokens)
{
    // The result is copied out through a raw pointer, which needs the values to lie in one
    // unbroken run.
    const at::Tensor scores = Decoder(sizes, read).run(tokens).contiguous();
    return {scores.data_ptr<float>(), scores.data_ptr<float>() + scores.numel()};
}

} // namespace tindrel::compute::torch
