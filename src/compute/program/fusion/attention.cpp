/*
 * Finds attention that is written as two products with a softmax between them, and makes it one
 * "attention" node. fuseAttention() tries each node as the second product; asAttention() goes back
 * from there through softmax, scaling and transpositions to the first, and findRoles() tells from
 * the letters what each dimension is for. Letters connect the steps: the inputs of both products
 * are described in the letters of the second, and places() turns these into axes. Operations that
 * already name attention only get their arguments rearranged.
 */
#include "compute/program/fusion/fusion.h"

#include "compute/program/kernels/kernels.h"

#include <algorithm>
#include <cmath>

namespace tindrel::compute
{

namespace
{

// A product of two values whose dimensions have letters, as in "bik,bkj->bij".
struct Product {
    Value *x = nullptr, *y = nullptr;
    std::string xLetters, yLetters, letters;
};

std::optional<Product> asProduct(const Graph &graph, const Node *node)
{
    if (!node)
        return {};
    if (node->operation == "einsum") {
        const std::vector<Value *> &values = node->arguments.at("values");
        std::string equation = graph.text(*node, "equation", "");
        std::erase(equation, ' ');
        const size_t comma = equation.find(','), arrow = equation.find("->");
        if (values.size() != 2)
            return {};
        return Product{values[0], values[1], equation.substr(0, comma),
                       equation.substr(comma + 1, arrow - comma - 1), equation.substr(arrow + 2)};
    }
    if (node->operation != "matmul")
        return {};
    Value *x = node->argument("x"), *y = node->argument("y");
    const size_t rank = x->shape.size();
    // The leading dimensions must agree, because they get the same letters in both factors below.
    if (rank < 3 || y->shape.size() != rank ||
        !std::equal(x->shape.begin(), x->shape.end() - 2, y->shape.begin()))
        return {};
    // Rank 4 with transpose_y gives "abik,abjk->abij". The batch letters end at h, so they don't
    // collide with i, j and k.
    const std::string batch = std::string("abcdefgh").substr(0, rank - 2);
    return Product{x, y, batch + (graph.flag(*node, "transpose_x") ? "ki" : "ik"),
                   batch + (graph.flag(*node, "transpose_y") ? "jk" : "kj"), batch + "ij"};
}

// Goes back through transpositions, so that the letters are those of what was transposed.
Value *untransposed(const Graph &graph, Value *value, std::string &letters)
{
    while (const Node *node = madeBy(value, {"transpose"})) {
        std::string before = letters;
        const Sizes axes = graph.integers(*node, "perm");
        // Dimension i of the result is dimension perm[i] of the input: letters "abik" with perm
        // {0, 2, 1, 3} become "aibk".
        for (size_t i = 0; i < axes.size(); i++)
            before[wrapAxis(axes[i], axes.size())] = letters[i];
        letters = before;
        value = node->argument("x");
    }
    return value;
}

bool has(const std::string &letters, char letter)
{
    return letters.find(letter) != std::string::npos;
}

// Where the letters are among a value's dimensions.
Value *places(Graph &graph, const std::string &wanted, const std::string &letters)
{
    Array array = makeArray(Kind::integer, {int64_t(wanted.size())});
    // Wanted "bhqc" among "bqhc" gives {0, 2, 1, 3}. A letter that isn't there would give -1.
    for (size_t i = 0; i < wanted.size(); i++)
        array.integers()[i] = int64_t(letters.find(wanted[i]));
    return graph.addConstant(std::move(array));
}

// scores = queries × keys × scale; result = softmax(scores) × values
struct Attention {
    Value *queries = nullptr, *keys = nullptr, *values = nullptr;
    float scale = 1;
    std::string queryLetters, keyLetters, valueLetters, resultLetters;
    std::string batch;
    // 0 is a role not found yet. The channel is '*' once the products are matched, and a value
    // channel of '!' means there was more than one.
    char query = 0, key = 0, channel = 0, valueChannel = 0;
};

// Goes back through products with single numbers, which make up the scale. None when there is another factor.
Value *unscaled(const Graph &graph, Value *value, float &scale)
{
    // The order of the steps doesn't matter to the scale: a division by 8 and a multiplication by
    // 2 make 0.25.
    while (const Node *scaling = madeBy(value, {"mul", "real_div"})) {
        const auto scaled = withNumber(graph, *scaling);
        if (!scaled)
            return nullptr;
        scale *= scaling->operation == "mul" ? scaled->number : 1 / scaled->number;
        value = scaled->value;
    }
    return value;
}

// Finds which letters count images and heads, queries and the values' channels. False when the dimensions are
// not those of attention.
bool findRoles(Attention &attention, const std::string &weightLetters)
{
    // Take "bhqk,bkhc->bqhc" with k as the key: b and h are in queries, keys and values and form
    // the batch, while q is in the queries alone. A second letter like q, or any other
    // combination, means that this isn't attention.
    for (char letter : weightLetters) {
        if (letter == attention.key)
            continue;
        const bool isInKeys = has(attention.keyLetters, letter),
                   isInQueries = has(attention.queryLetters, letter);
        if (isInKeys && isInQueries && has(attention.valueLetters, letter))
            attention.batch += letter;
        else if (isInQueries && !isInKeys && !has(attention.valueLetters, letter) && !attention.query)
            attention.query = letter;
        else
            return false;
    }
    // A second letter that the weights lack makes the channel '!', which no value has as a letter,
    // so isComplete() fails.
    for (char letter : attention.valueLetters)
        if (!has(weightLetters, letter))
            attention.valueChannel = attention.valueChannel ? '!' : letter;
    // Each value has to consist of the batch, one token dimension and one channel. A first product
    // that sums over two dimensions has '*' twice and is refused.
    const size_t rank = attention.batch.size() + 2;
    const auto isComplete = [&](const std::string &text, char token, char channel) {
        return text.size() == rank && std::ranges::count(text, channel) == 1 && has(text, token);
    };
    return attention.query && attention.valueChannel && attention.batch.size() <= 2 &&
           !attention.batch.empty() && isComplete(attention.queryLetters, attention.query, '*') &&
           isComplete(attention.keyLetters, attention.key, '*') &&
           isComplete(attention.valueLetters, attention.key, attention.valueChannel) &&
           isComplete(attention.resultLetters, attention.query, attention.valueChannel);
}

std::optional<Attention> asAttention(const Graph &graph, const Product &second, bool isWeightFirst)
{
    std::string weightLetters = isWeightFirst ? second.xLetters : second.yLetters;
    Attention result;
    result.values = isWeightFirst ? second.y : second.x;
    // This also changes weightLetters to the letters of the softmax's own result, and so of the
    // scores, which have the same dimensions.
    const Node *softmax =
        madeBy(untransposed(graph, isWeightFirst ? second.x : second.y, weightLetters), {"softmax"});
    if (!softmax)
        return {};
    Value *scores = softmax->argument("x");
    const size_t axis = wrapAxis(graph.integer(*softmax, "axis", -1), scores->shape.size());
    scores = unscaled(graph, scores, result.scale);
    if (!scores)
        return {};
    // The letters of the second product are used for both.
    std::string letters = weightLetters;
    // Now letters describes the first product's result, while weightLetters still describes the
    // scores after any transposition. A mask added to the scores ends the search here, as an
    // addition is no product.
    const auto first = asProduct(graph, untransposed(graph, scores, letters)->producer);
    if (!first || first->letters.size() != letters.size() || scores->shape.size() != letters.size())
        return {};
    // Letters are matched by their place in the first product's result. With "abik,abjk->abij"
    // first and "abik" as the weights, i stays, j becomes k and the summed k becomes '*', so the
    // inputs are "abi*" and "abk*". Unrenamed, k would be the channel in one product and the key
    // in the other.
    const auto renamed = [&](std::string text) {
        for (char &letter : text) {
            const size_t place = first->letters.find(letter);
            letter = place == std::string::npos ? '*' : letters[place]; // '*': summed over
        }
        return text;
    };
    // Softmax runs over the keys, so its axis gives their letter, and the factor with that letter
    // holds the keys.
    result.key = weightLetters[axis];
    const std::string x = renamed(first->xLetters), y = renamed(first->yLetters);
    const bool isKeyFirst = has(x, result.key);
    result.keys = isKeyFirst ? first->x : first->y;
    result.queries = isKeyFirst ? first->y : first->x;
    result.keyLetters = isKeyFirst ? x : y;
    result.queryLetters = isKeyFirst ? y : x;
    result.valueLetters = isWeightFirst ? second.yLetters : second.xLetters;
    result.resultLetters = second.letters;
    result.channel = '*';
    return findRoles(result, weightLetters) ? std::optional(result) : std::nullopt;
}

// Products repeat what has only one image, head, token or channel; attention doesn't.
bool isEven(const Attention &a)
{
    // Expects letters that are present, as findRoles() has checked; the result of find() is used
    // as an index directly.
    const auto size = [](const Value *value, const std::string &letters, char letter) {
        return value->shape[letters.find(letter)];
    };
    return size(a.queries, a.queryLetters, a.channel) == size(a.keys, a.keyLetters, a.channel) &&
           size(a.keys, a.keyLetters, a.key) == size(a.values, a.valueLetters, a.key) &&
           std::ranges::all_of(a.batch, [&](char letter) {
               const int64_t count = size(a.queries, a.queryLetters, letter);
               return count == size(a.keys, a.keyLetters, letter) &&
                      count == size(a.values, a.valueLetters, letter);
           });
}

// Newer programs say in one operation what it is.
void renameAttention(Graph &graph, Node &node)
{
    Value *query = node.argument("query"), *key = node.argument("key"), *value = node.argument("value");
    const size_t rank = query->shape.size();
    const auto isLikeQuery = [&](const Value *other) {
        return std::equal(query->shape.begin(), query->shape.end() - 2, other->shape.begin());
    };
    // All conditions come before the first change, so a node that doesn't qualify keeps its
    // operation and arguments.
    if (node.has("attn_mask") || rank > 4 || !isLikeQuery(key) || !isLikeQuery(value) ||
        key->shape.back() > maximumHeadSize || value->shape.back() > maximumHeadSize)
        return;
    const std::string letters = std::string("abcd").substr(0, rank);
    // The dimensions are in the order the axes name them, so rank 4 gives {0, 1, 2, 3}, and one
    // constant serves all four arguments.
    Value *axes = places(graph, letters, letters);
    node.operation = "attention";
    node.arguments = {{"q", {query}},     {"k", {key}},       {"v", {value}},         {"q_axes", {axes}},
                      {"k_axes", {axes}}, {"v_axes", {axes}}, {"result_axes", {axes}}};
    // Keys with 64 channels give 1 / 8 = 0.125.
    node.arguments["scale"] = {graph.addReal(1 / std::sqrt(float(key->shape.back())))};
}

} // namespace

void fuseAttention(Graph &graph)
{
    for (const auto &node : graph.nodes) {
        if (node->operation == "scaled_dot_product_attention")
            renameAttention(graph, *node);
        // A node that was just renamed is no product, so the loop moves on from it.
        const auto product = asProduct(graph, node.get());
        if (!product)
            continue;
        // The softmax may be on either side of the second product, so both are tried.
        auto attention = asAttention(graph, *product, true);
        if (!attention)
            attention = asAttention(graph, *product, false);
        if (!attention)
            continue;
        const Attention &a = *attention;
        const auto sizeOf = [](const Value *value, const std::string &letters, char letter) {
            return value->shape[letters.find(letter)];
        };
        if (!isEven(a) || sizeOf(a.keys, a.keyLetters, a.channel) > maximumHeadSize ||
            sizeOf(a.values, a.valueLetters, a.valueChannel) > maximumHeadSize)
            continue;
        // The node is rewritten in place, so users of its result need no change. The softmax and
        // the first product remain in the graph until fuse() removes what is unused, and they stay
        // if something else needs them.
        node->operation = "attention";
        // Each list of axes goes batch, token, channel, with the batch letters in the same order,
        // so that equal positions mean the same images and heads.
        node->arguments = {
            {"q", {a.queries}},
            {"k", {a.keys}},
            {"v", {a.values}},
            {"scale", {graph.addReal(a.scale)}},
            {"q_axes", {places(graph, a.batch + a.query + a.channel, a.queryLetters)}},
            {"k_axes", {places(graph, a.batch + a.key + a.channel, a.keyLetters)}},
            {"v_axes", {places(graph, a.batch + a.key + a.valueChannel, a.valueLetters)}},
            {"result_axes", {places(graph, a.batch + a.query + a.valueChannel, a.resultLetters)}}};
    }
}

} // namespace tindrel::compute
