/*
 * Translates the nodes of a graph, in their order, into steps that read and write views of
 * buffers. plan() gives the inputs buffers, looks ahead for attention results that can be written
 * straight into a join, and has add() pick a method for each node. m_views tells where a value
 * lies, and a node's results must be entered there before a later node reads them. An operation
 * without a method of its own becomes a mere view if the tensor library can make one, else a call
 * of the library.
 */
#include "compute/program/planner.h"

#include "compute/error.h"
#include "compute/program/naming_place.h"
#include "compute/program/steps/attention_step.h"
#include "compute/program/steps/call_step.h"
#include "compute/program/steps/convolution_step.h"
#include "compute/program/steps/linear_step.h"
#include "compute/program/steps/norm_step.h"

#include <algorithm>
#include <sys/mman.h>

namespace tindrel::compute
{

namespace
{

// Row-major, but for one axis that is the innermost.
Sizes withLast(size_t rank, size_t axis)
{
    // For rank 4 and axis 1 this turns 0, 1, 2, 3 into 0, 2, 3, 1, from the outermost axis to the
    // innermost.
    Sizes result = rowMajor(rank);
    std::rotate(result.begin() + std::ptrdiff_t(axis), result.begin() + std::ptrdiff_t(axis) + 1,
                result.end());
    return result;
}

std::vector<float> toFloats(const std::vector<double> &numbers)
{
    return {numbers.begin(), numbers.end()};
}

} // namespace

// The buffers and steps belong to the caller and are filled in place, so they must outlive the
// planner.
Planner::Planner(const Graph &graph, std::vector<Buffer> &buffers, std::vector<std::unique_ptr<Step>> &steps)
    : m_graph(graph)
    , m_buffers(buffers)
    , m_steps(steps)
{
}

void Planner::plan()
{
    for (const Value *input : m_graph.inputs)
        m_views[input] =
            allocate(input, input->shape.size() == 4 ? channelsLast(4) : rowMajor(input->shape.size()));
    // Must come before the nodes are added: an attention node is reached before the join that
    // decides where its result goes.
    findParts();
    for (const auto &node : m_graph.nodes) {
        const auto place = [&] {
            return "line " + std::to_string(node->line) + ", " + node->operation + " \"" +
                   node->result()->name + "\": ";
        };
        namingPlace(place, [&] { add(*node); });
    }
    // Gives a constant that is an output its buffer, and throws if no node has made the output.
    for (const Value *output : m_graph.outputs)
        view(output);
}

void Planner::add(const Node &node)
{
    static const std::unordered_map<std::string, Method> methods{
        {"attention", &Planner::addAttention},  {"concat", &Planner::addConcat},
        {"conv", &Planner::addConvolution},     {"group_norm", &Planner::addGroupNorm},
        {"linear", &Planner::addMatrixProduct}, {"matmul", &Planner::addMatrixProduct},
        {"row_norm", &Planner::addRowNorm},     {"upsample_nearest_neighbor", &Planner::addEnlargement},
    };
    // A method found here may still hand the node to addCall() when it meets a case that its step
    // does not cover.
    if (const auto method = methods.find(node.operation); method != methods.end())
        return (this->*method->second)(node);
    // When addView() declines, it has entered no result and added no step, so the call can start
    // afresh.
    const bool mayBeView = m_graph.operations().classify(node.operation) == OperationClass::view;
    if (!mayBeView || !addView(node))
        addCall(node);
}

// ---- Values in memory ----

View Planner::view(const Value *value)
{
    // A constant gets its buffer when it is first asked for, and later readers find it in m_views.
    // Anything else must have been entered by the node that makes it, so a miss means that it is
    // read before it exists.
    const auto found = m_views.find(value);
    if (found != m_views.end())
        return found->second;
    if (!value->isConstant())
        throw ModelError("there is no value \"" + value->name + "\"");
    m_buffers.push_back({value->kind, value->count(), value});
    return m_views[value] = denseView(int(m_buffers.size()) - 1, value->shape, rowMajor(value->shape.size()));
}

// Does not enter the view in m_views; the caller has to, or later nodes will not find the value.
View Planner::allocate(const Value *value, const Sizes &order)
{
    m_buffers.push_back({value->kind, value->count()});
    return denseView(int(m_buffers.size()) - 1, value->shape, order);
}

// The copying step is appended at once, so this must be called before the step that reads the copy
// is appended. m_views keeps pointing to the original, and another reader that needs such a layout
// gets a copy of its own.
View Planner::copied(const View &from, Kind kind, const Sizes &order)
{
    m_buffers.push_back({kind, from.count()});
    const View to = denseView(int(m_buffers.size()) - 1, from.shape, order);
    m_steps.push_back(std::make_unique<CopyStep>(m_graph.operations(), from, to));
    return to;
}

View Planner::asRowsOn(const Value *value, size_t channelAxis)
{
    const View view = this->view(value);
    // Memory that can already be walked as rows along this axis is used as it is; only other
    // layouts cost a copy.
    if (asRows(view, channelAxis))
        return view;
    return copied(view, value->kind, withLast(view.shape.size(), channelAxis));
}

View Planner::channelsLastView(const Value *value)
{
    const View view = this->view(value);
    const Sizes order = channelsLast(view.shape.size());
    const View wanted = denseView(view.buffer, view.shape, order);
    // The stride of an axis of size 1 is never used to move, so a difference there does not
    // matter. For the shape [1, 4, 8, 8] the strides of axes 1 to 3 must be 1, 32 and 4, while
    // that of axis 0 may be anything.
    for (size_t i = 0; i < view.shape.size(); i++)
        if (view.shape[i] != 1 && view.strides[i] != wanted.strides[i])
            return copied(view, value->kind, order);
    return view;
}

// Results lie like the input that has their shape, so that later steps go through memory in one direction.
Sizes Planner::orderLike(const Node &node, const Value *result)
{
    const size_t rank = result->shape.size();
    const Value *model = nullptr;
    // Only the rank has to agree, and the input with the most elements wins. When [1, 64, 1, 1] is
    // added to [1, 64, 32, 32], the result follows the latter. Constants have no say, and without
    // another candidate the result is row-major.
    for (const auto &[name, values] : node.arguments)
        for (const Value *value : values)
            if (!value->isConstant() && value->shape.size() == rank &&
                (!model || value->count() > model->count()))
                model = value;
    return model ? memoryOrder(view(model)) : rowMajor(rank);
}

// Operation and line are what Plan::run() names a step by. Steps from copied() do not pass through
// here.
void Planner::append(std::unique_ptr<Step> step, const Node &node)
{
    step->operation = node.operation;
    step->line = node.line;
    m_steps.push_back(std::move(step));
}

// ---- Operations of the tensor library ----

void Planner::addCall(const Node &node)
{
    Arguments arguments;
    std::vector<Operand> inputs;
    for (const auto &[name, values] : node.arguments)
        for (Value *value : values) {
            // Weights are not read yet.
            const bool isKnown =
                (value->constant || (value->source && value->kind != Kind::real)) && !m_views.contains(value);
            arguments[name].push_back(isKnown ? m_graph.array(*value)
                                              : Array{value->kind, {}, {}, nullptr, {}});
            if (!isKnown)
                inputs.push_back({view(value)});
        }
    auto step = std::make_unique<CallStep>(m_graph.operations(), std::move(arguments));
    step->inputs = std::move(inputs);
    // The inputs have their views by now, which orderLike() needs to choose a layout for the
    // results.
    for (const Value *result : node.results) {
        m_views[result] = allocate(result, orderLike(node, result));
        step->results.push_back({m_views[result]});
    }
    append(std::move(step), node);
}

// The tensor library is asked on zeros whether it can look at the input in the wanted way.
bool Planner::addView(const Node &node)
{
    const Value *x = node.argument("x");
    if (!x)
        return false;
    const View from = view(x);
    const size_t size = elementSize(x->kind);
    // The size of the whole buffer and not just of x, since the offset and strides of x may reach
    // anywhere in it.
    const size_t bytes = size_t(m_buffers[size_t(from.buffer)].count) * size;
    if (bytes > m_zerosSize) {
        // Pages that are only read cost no memory of their own, as the system backs them with its
        // page of zeros. Taking at least 4 GiB of addresses thus costs little and saves mapping
        // anew for each larger buffer.
        m_zerosSize = std::max<size_t>(bytes, size_t(1) << 32);
        void *address =
            mmap(nullptr, m_zerosSize, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
        if (address == MAP_FAILED)
            throw TooLittleMemory();
        // The length is captured by value because m_zerosSize changes when a larger mapping takes
        // over, while this one must be unmapped with its own size.
        m_zeros = {address, [length = m_zerosSize](void *memory) { munmap(memory, length); }};
    }
    auto *base = static_cast<std::byte *>(m_zeros.get());
    Arguments arguments;
    for (const auto &[name, values] : node.arguments)
        for (Value *value : values)
            if (name == "x")
                arguments[name] = {
                    {x->kind, from.shape, from.strides, {m_zeros, base + size_t(from.offset) * size}, {}}};
            else if (value->isConstant())
                arguments[name].push_back(m_graph.array(*value));
            else
                return false;
    std::vector<View> views;
    // The library sees the true shape and strides of x, so what it returns can be used for the
    // real buffer unchanged.
    for (const Array &array : m_graph.operations().evaluate(node.operation, arguments)) {
        const auto *data = static_cast<const std::byte *>(array.data.get());
        // A result of another kind, or one outside the zeros, means that the library made new
        // memory instead of a view. An empty buffer fails here too, as no address lies within zero
        // bytes.
        if (array.kind != x->kind || data < base || data >= base + bytes)
            return false;
        // The distance in bytes becomes an offset in elements: 256 bytes into the zeros is offset
        // 64 for elements of 4 bytes.
        views.push_back({from.buffer, (data - base) / std::ptrdiff_t(size), array.shape, array.strides});
    }
    // Entered only after all results have passed, so that a refusal leaves nothing behind. No step
    // is needed, as later steps read the buffer of x through these views.
    for (size_t i = 0; i < node.results.size(); i++)
        m_views[node.results[i]] = views.at(i);
    return true;
}

// ---- Moving ----

void Planner::addConcat(const Node &node)
{
    if (m_graph.flag(node, "interleave"))
        return addCall(node);
    const Value *result = node.result();
    const size_t axis = wrapAxis(m_graph.integer(node, "axis", 0), result->shape.size());
    if (!m_views.contains(result)) // else its parts were written to their places
        m_views[result] = allocate(result, orderLike(node, result));
    // Where the next value starts along the axis. Values of 77 and 256 entries start at 0 and 77.
    // It also advances past those that need no copy.
    int64_t first = 0;
    for (const Value *value : node.arguments.at("values")) {
        const int64_t count = value->shape[axis];
        if (!m_parts.contains(value))
            append(std::make_unique<CopyStep>(m_graph.operations(), view(value),
                                              sliced(m_views[result], axis, first, count)),
                   node);
        first += count;
    }
}

// Finds results of attention that are only joined, so that they can be written where they are wanted.
void Planner::findParts()
{
    // Relies on nodes standing after those they read: an inner join is judged before the outer
    // one, which can then treat it as a part.
    const auto uses = m_graph.uses();
    for (const auto &node : m_graph.nodes) {
        if (node->operation != "concat" || m_graph.flag(*node, "interleave"))
            continue;
        const size_t axis = wrapAxis(m_graph.integer(*node, "axis", 0), node->result()->shape.size());
        int64_t first = 0;
        for (const Value *value : node->arguments.at("values")) {
            const bool canWriteAnywhere =
                value->producer && (value->producer->operation == "attention" || m_assembled.contains(value));
            // With a second reader, or when joined twice, the value could not simply live in this
            // one place.
            if (canWriteAnywhere && uses.at(value) == 1)
                m_parts[value] = {node->result(), axis, first};
            first += value->shape[axis];
        }
        // Only a join without any copied value counts as written in place and may itself be part
        // of a larger join.
        if (std::ranges::all_of(node->arguments.at("values"),
                                [&](const Value *value) { return m_parts.contains(value); }))
            m_assembled.insert(node->result());
    }
}

// Follows joins outwards until one has a view or is part of nothing, and cuts the value's slice
// out of it on the way back. The first part to ask allocates the whole in its own order, and its
// siblings find it in m_views. A part at 2 within a join that starts at 4 along the same axis
// lands at 6.
View Planner::placeFor(const Value *value, const Sizes &order)
{
    if (const auto known = m_views.find(value); known != m_views.end())
        return known->second;
    const auto found = m_parts.find(value);
    if (found == m_parts.end())
        return m_views[value] = allocate(value, order);
    const Part &part = found->second;
    const View whole = placeFor(part.whole, order);
    return m_views[value] = sliced(whole, part.axis, part.first, value->shape[part.axis]);
}

// Each pixel is written several times.
void Planner::addEnlargement(const Node &node)
{
    const Value *x = node.argument("x"), *result = node.result();
    const Sizes &from = x->shape, &to = result->shape;
    // The test for an empty x must stand before the remainders, which would otherwise divide by
    // zero.
    if (from.size() != 4 || x->count() == 0 || to[2] % from[2] != 0 || to[3] % from[3] != 0)
        return addCall(node);
    const int64_t rows = to[2] / from[2], columns = to[3] / from[3];
    View source = view(x), target = m_views[result] = allocate(result, memoryOrder(source));
    // Splits height and width into pixel and repetition, and a stride of 0 makes the source stand
    // still while a pixel is repeated. From 64 x 64 to 128 x 128 with 4 channels last, target
    // strides of 512 and 4 become 1024, 512, 8 and 4. Only these local views change; m_views keeps
    // the one with four axes.
    source.shape = target.shape = {from[0], from[1], from[2], rows, from[3], columns};
    source.strides = {source.strides[0], source.strides[1], source.strides[2], 0, source.strides[3], 0};
    target.strides = {target.strides[0], target.strides[1],           target.strides[2] * rows,
                      target.strides[2], target.strides[3] * columns, target.strides[3]};
    append(std::make_unique<CopyStep>(m_graph.operations(), source, target), node);
}

// ---- Products with constants ----

Activation Planner::activationOf(const Node &node) const
{
    return {m_graph.text(node, "activation", ""), m_graph.real(node, "alpha", 0)};
}

void Planner::addConvolution(const Node &node)
{
    // Comes first, so that a convolution that amounts to a linear layer takes the path of matrix
    // products.
    if (const auto layer = asLinearLayer(m_graph, node))
        return addProduct(node, *layer);
    Value *x = node.argument("x"), *weight = node.argument("weight");
    if (x->shape.size() > 5)
        throw ModelError("only convolutions of up to three dimensions are supported");
    if (!weight->isConstant())
        return addCall(node);
    // Leaves out the two channel axes of the weight: [320, 4, 3, 3] gives a kernel of [3, 3].
    const Sizes kernel(weight->shape.begin() + 2, weight->shape.end());
    const Window window = readWindow(m_graph, node, x->shape, kernel);
    const int64_t groups = m_graph.integer(node, "groups", 1);
    ConvolutionStep::Options options{weight, node.argument("bias"), groups,
                                     window, activationOf(node),    node.has("addition")};
    auto step = std::make_unique<ConvolutionStep>(options);
    const Value *result = node.result();
    // Offers to take x as bfloat16 unless the result must be precise. Plan::chooseKinds() has the
    // last word.
    step->inputs.push_back({channelsLastView(x), !result->isPrecise});
    if (options.hasAddition)
        step->inputs.push_back({channelsLastView(node.argument("addition"))});
    m_views[result] = allocate(result, channelsLast(result->shape.size()));
    step->results.push_back({m_views[result]});
    append(std::move(step), node);
}

void Planner::addMatrixProduct(const Node &node)
{
    // A product that does not fit the form of a linear layer is left to the tensor library.
    if (const auto layer = asLinearLayer(m_graph, node))
        addProduct(node, *layer);
    else
        addCall(node);
}

void Planner::addProduct(const Node &node, const LinearLayer &layer)
{
    const Value *result = node.result();
    auto step = std::make_unique<LinearStep>(LinearStep::Options{
        layer, node.argument("bias"), activationOf(node), node.has("factor"), node.has("addition")});
    step->inputs.push_back({asRowsOn(node.argument("x"), layer.channelAxis), !result->isPrecise});
    // The options tell only which of these exist, so their order after x has to stay as it is.
    for (const char *name : {"factor", "addition"})
        if (node.has(name))
            step->inputs.push_back({asRowsOn(node.argument(name), layer.channelAxis)});
    m_views[result] = allocate(result, withLast(result->shape.size(), layer.channelAxis));
    step->results.push_back({m_views[result]});
    append(std::move(step), node);
    m_steps.back()->operation = "linear"; // however the program spells it
}

// ---- Norms and attention ----

void Planner::addGroupNorm(const Node &node)
{
    const Value *result = node.result();
    GroupNormStep::Options options{result->shape[0],
                                   m_graph.integer(node, "groups", 1),
                                   m_graph.real(node, "epsilon", 0),
                                   toFloats(m_graph.numbers(node, "gamma")),
                                   toFloats(m_graph.numbers(node, "beta")),
                                   m_graph.flag(node, "silu"),
                                   {}};
    // Gathered before the step is made, because the options describe the addition as it lies after
    // a possible copy.
    std::vector<Operand> inputs{{channelsLastView(node.argument("x"))}};
    if (node.has("addition")) {
        inputs.push_back({asRowsOn(node.argument("addition"), 1)});
        options.addition = asRows(inputs.back().view, 1);
    }
    m_views[result] = allocate(result, channelsLast(result->shape.size()));
    auto step = std::make_unique<GroupNormStep>(std::move(options));
    step->inputs = std::move(inputs);
    step->results.push_back({m_views[result]});
    append(std::move(step), node);
}

void Planner::addRowNorm(const Node &node)
{
    const Value *result = node.result();
    const auto axis = size_t(m_graph.integer(node, "axis", 0));
    const View input = asRowsOn(node.argument("x"), axis);
    m_views[result] = allocate(result, withLast(result->shape.size(), axis));
    // Both views can be taken as rows without a test: asRowsOn() has seen to the input, and the
    // result was allocated with this axis innermost.
    auto step = std::make_unique<RowNormStep>(RowNormStep::Options{
        m_graph.real(node, "epsilon", 0), toFloats(m_graph.numbers(node, "gamma")),
        toFloats(m_graph.numbers(node, "beta")), *asRows(input, axis), *asRows(m_views[result], axis)});
    step->inputs.push_back({input});
    step->results.push_back({m_views[result]});
    append(std::move(step), node);
}

void Planner::addAttention(const Node &node)
{
    // [images, heads, tokens, channels]
    const auto arranged = [&](const View &view, const char *axes) {
        View result = permuted(view, m_graph.integers(node, axes));
        // Without an axis for heads there is a single one: [2, 4096, 320] becomes [2, 1, 4096,
        // 320]. Its stride may be 0, as it is never stepped along.
        if (result.shape.size() == 3) {
            result.shape.insert(result.shape.begin() + 1, 1);
            result.strides.insert(result.strides.begin() + 1, 0);
        }
        return result;
    };
    // A head's channels lie together, and the heads of a token, as the layers before and after have them.
    Sizes order = m_graph.integers(node, "result_axes");
    // With axes 0, 1, 2, 3 the order becomes 0, 2, 1, 3. For 8 heads of 40 channels, the 320
    // numbers of a token are then contiguous.
    if (order.size() == 4)
        std::swap(order[1], order[2]);
    const Value *result = node.result();
    // May be a slice of a join, in which case addConcat() later finds the numbers already there
    // and copies nothing.
    const View place = placeFor(result, order);
    auto step = std::make_unique<AttentionStep>(
        arranged(view(node.argument("q")), "q_axes"), arranged(view(node.argument("k")), "k_axes"),
        arranged(view(node.argument("v")), "v_axes"), arranged(place, "result_axes"),
        m_graph.real(node, "scale", 1), result->isPrecise);
    // Only the step directly before is tried, so no other step can lie between the two that are
    // merged. A merged step is dropped here, but its result keeps the view that placeFor()
    // entered.
    auto *last = m_steps.empty() ? nullptr : dynamic_cast<AttentionStep *>(m_steps.back().get());
    if (!last || !last->merge(*step))
        append(std::move(step), node);
}

} // namespace tindrel::compute
