#include "compute/program/fusion/fusion.h"

#include "compute/program/plan.h"
#include "compute/program/small_program.h"
#include "compute/program/tensor_library.h"
#include "compute/program/threads.h"
#include "sample-model/program_writer.h"

#include <cmath>
#include <functional>
#include <random>

using namespace tindrel;
using namespace tindrel::compute;
using Written = ProgramWriter::Value;

namespace
{

// Writes programs of random layers on images [batch, channels, height, width], in the spellings that are
// joined and in ones that nearly are: with parts that are used elsewhere too, in another order, or left out.
class RandomProgram
{
public:
    RandomProgram(const std::filesystem::path &folder, unsigned seed) : m_program(folder), m_random(seed)
    {
        shape = {1 + below(2), 8 * (1 + below(3)), 1 + below(5), 2 + below(5)};
        m_values.push_back(m_program.input("x", shape));
        const std::function<Written(Written)> layers[] = {
            [this](Written x) { return conv(x, 8 * (1 + below(4)), 1); },
            [this](Written x) { return conv(x, 8 * (1 + below(4)), 3); },
            [this](Written x) { return m_program.binary("add", x, anotherLike(x)); },
            [this](Written x) { return m_program.binary("mul", x, m_program.unary("sigmoid", x)); },
            [this](Written x) { return m_program.binary("real_div", x, float(1 + below(2))); },
            [this](Written x) { return m_program.transpose(x, {0, 1, 3, 2}); },
            [this](Written x) { return conv(m_program.slice(x, 1, x.shape[1] / 4, x.shape[1] / 2), 8, 1); },
            [this](Written x) { return conv(m_program.concat({anotherLike(x), x}, 1), 16, 1); },
            [this](Written x) { return m_program.binary("add", x, conv(mean(x, {2, 3}), x.shape[1], 1)); },
            [this](Written x) { return groupNorm(x); },
            [this](Written x) { return rowNorm(x); },
            [this](Written x) { return gate(x); },
            [this](Written x) { return attention(x); },
        };
        for (int64_t i = 3 + below(9); i > 0; i--) {
            const Written &x = below(3) ? m_values.back() : m_values[size_t(below(int64_t(m_values.size())))];
            m_values.push_back(layers[below(std::size(layers))](x));
        }
        m_program.output("a", m_values.back());
        m_program.output("b", m_values[m_values.size() / 2]);
        m_program.finish();
    }

    Sizes shape;

private:
    int64_t below(int64_t count) { return int64_t(m_random() % uint64_t(count)); }

    Written weight(const Shape &shape, float scale)
    {
        std::normal_distribution<float> normal(0, scale);
        std::vector<float> numbers(size_t(elementCount(shape)));
        for (float &number : numbers)
            number = normal(m_random);
        return m_program.weight(numbers, shape);
    }

    Written anotherLike(const Written &x)
    {
        std::vector<Written> fitting;
        for (const Written &value : m_values)
            if (value.shape == x.shape)
                fitting.push_back(value);
        return fitting[size_t(below(int64_t(fitting.size())))];
    }

    Written conv(const Written &x, int64_t channels, int64_t kernel)
    {
        const auto pad = int32_t(kernel / 2);
        const float scale = 1 / std::sqrt(float(x.shape[1] * kernel * kernel));
        return m_program.operation("conv",
                                   {{"bias", weight({channels}, 0.3F)},
                                    {"pad", std::vector<int32_t>(4, pad)},
                                    {"pad_type", std::string("custom")},
                                    {"weight", weight({channels, x.shape[1], kernel, kernel}, scale)},
                                    {"x", x}},
                                   {x.shape[0], channels, x.shape[2], x.shape[3]});
    }

    Written mean(const Written &x, const std::vector<int32_t> &axes)
    {
        Shape reduced = x.shape;
        for (int32_t axis : axes)
            reduced[size_t(axis)] = 1;
        return m_program.operation("reduce_mean", {{"axes", axes}, {"keep_dims", true}, {"x", x}}, reduced);
    }

    // Perhaps scaled and shifted, perhaps used by something else in between.
    Written adjusted(Written x)
    {
        const Shape channels{1, x.shape[1], 1, 1};
        if (below(2))
            x = m_program.binary("mul", x, weight(channels, 1));
        if (below(4) == 0)
            m_values.push_back(x);
        return below(2) ? m_program.binary("add", weight(channels, 1), x) : x;
    }

    Written groupNorm(const Written &x)
    {
        const Written grouped = m_program.reshape(x, {x.shape[0], 4, x.shape[1] / 4, x.shape[2], x.shape[3]});
        const Written centred = m_program.binary("sub", grouped, mean(grouped, {2, 3, 4}));
        const Written variance = mean(m_program.unary("square", centred), {2, 3, 4});
        const Written deviation = m_program.unary("sqrt", m_program.binary("add", variance, 0.01F));
        const Written normed =
            adjusted(m_program.reshape(m_program.binary("real_div", centred, deviation), x.shape));
        return below(2) ? m_program.unary("silu", normed) : normed;
    }

    Written rowNorm(const Written &x)
    {
        const Written centred = m_program.binary("sub", x, mean(x, {1}));
        const Written variance = mean(m_program.binary("mul", centred, centred), {1});
        const Written factor =
            m_program.operation("rsqrt", {{"epsilon", 0.01F}, {"x", variance}}, variance.shape);
        return adjusted(m_program.binary("mul", centred, factor));
    }

    Written gate(const Written &x)
    {
        const Written both = conv(x, 2 * x.shape[1], 1);
        const auto halves = m_program.operation("split", {{"axis", 1}, {"num_splits", 2}, {"x", both}},
                                                std::vector{x.shape, x.shape});
        if (below(4) == 0)
            m_values.push_back(halves[0]);
        return m_program.binary("mul", halves[0], m_program.unary("gelu", halves[1]));
    }

    Written attention(const Written &x)
    {
        const int64_t heads = 2, channels = x.shape[1], size = channels / heads,
                      tokens = x.shape[2] * x.shape[3];
        const Written flat = m_program.reshape(x, {x.shape[0], channels, 1, tokens});
        const Written q = conv(flat, channels, 1), v = conv(flat, channels, 1);
        const Written k = m_program.transpose(conv(flat, channels, 1), {0, 3, 2, 1});
        const auto einsum = [&](const Written &a, const Written &b, int64_t rows) {
            return m_program.operation(
                "einsum", {{"equation", std::string("nchw,nwhu->nchu")}, {"values", std::vector{a, b}}},
                {x.shape[0], rows, 1, tokens});
        };
        std::vector<Written> results;
        for (int64_t first = 0; first < channels; first += size) {
            const Written scores = einsum(m_program.slice(k, 3, first, first + size),
                                          m_program.slice(q, 1, first, first + size), tokens);
            const Written weights = m_program.operation(
                "softmax", {{"axis", 1}, {"x", m_program.binary("mul", scores, 0.3F)}}, scores.shape);
            results.push_back(einsum(m_program.slice(v, 1, first, first + size), weights, size));
        }
        return m_program.reshape(m_program.concat(results, 1), x.shape);
    }

    ProgramWriter m_program;
    std::mt19937 m_random;
    std::vector<Written> m_values;
};

std::vector<Tensor> run(const std::filesystem::path &folder, const Sizes &shape, bool isFused)
{
    const Program program = readProgram(folder);
    Constants constants(folder);
    Graph graph = buildGraph(program, {shape}, constants, tensorLibrary());
    if (isFused)
        fuse(graph);
    Plan plan(graph, false);
    plan.load(graph);
    const Array input = plan.at(plan.inputs.front().view); // channels-last, and all the same for both
    for (int64_t i = 0; i < input.count(); i++)
        input.reals()[i] = std::sin(float(i));
    plan.run();
    std::vector<Tensor> results;
    for (const Port &output : plan.outputs) {
        Tensor &tensor =
            results.emplace_back(Tensor{output.view.shape, std::vector<float>(size_t(output.view.count()))});
        tensorLibrary().copy(plan.at(output.view),
                             {Kind::real, tensor.shape, {}, {std::shared_ptr<void>(), tensor.values.data()}});
    }
    return results;
}

TEST(FusionTest, JoinedOperationsGiveTheSame)
{
    const SmallProgram place("", "");
    const ThreadCount threads(1);
    for (unsigned seed = 0; seed < 60; seed++) {
        SCOPED_TRACE(seed);
        const RandomProgram program(place.folder(), seed);
        const std::vector<Tensor> expected = run(place.folder(), program.shape, false);
        const std::vector<Tensor> results = run(place.folder(), program.shape, true);
        for (size_t i = 0; i < expected.size(); i++) {
            float largest = 1;
            for (float value : expected[i].values)
                largest = std::max(largest, std::abs(value));
            expectNear(results[i], expected[i], 1e-3F * largest);
        }
    }
}

} // namespace
