/*
 * Turns a parsed program into a plan for given input shapes, reads the weights and runs it. The
 * constructor refuses unsupported operations and bad arguments before anything is planned. After
 * that run() goes through planFor(), load(), copying in, running and copying out, and the first
 * two do nothing when the shapes are the same as last time and the weights are there. The graph
 * links them: planFor() builds it, load() needs it for the weights and then drops it.
 */
#include "compute/program/loaded_program.h"

#include "compute/error.h"
#include "compute/program/arguments.h"
#include "compute/program/fusion/fusion.h"
#include "compute/program/kernels/kernels.h"
#include "compute/program/naming_place.h"
#include "compute/program/tensor_library.h"
#include "compute/program/threads.h"

#include <algorithm>
#include <set>

namespace tindrel::compute
{

namespace
{

// Measured: below this, bfloat16 saves less than a tenth of a second. So text encoders stay exact.
constexpr double largeWork = 2e11;

// Additions and multiplications of a run, roughly.
double workOf(const Graph &graph)
{
    // An element of a product takes as many multiplications as the weight has numbers for each
    // entry of its first dimension. A weight of {320, 768} gives 768, so a result of {2, 77, 320}
    // counts 2 * 768 * 49280, about 7.6e7. Operations without such a weight, matmul aside, count 2
    // for each element.
    double result = 0;
    for (const auto &node : graph.nodes) {
        double perElement = 1;
        if (const Value *weight = node->argument("weight"); weight && weight->shape.size() > 1)
            perElement = double(weight->count() / weight->shape.front());
        else if (node->operation == "matmul")
            perElement = double(node->argument("x")->shape.back());
        result += 2 * perElement * double(node->result()->count());
    }
    return result;
}

// Threads wait for each other after every operation, so small programs are faster with few or one.
int usefulThreads(const Graph &graph)
{
    // With 100 nodes and 1e9 operations in all, 1e9 / 101 / 2e6 = 4.9 gives 4 threads. The added 1
    // keeps a graph without nodes from dividing by zero.
    constexpr double enough = 2e6; // work of one thread between two waits
    return int(std::clamp(workOf(graph) / double(graph.nodes.size() + 1) / enough, 1.0, double(coreCount())));
}

// The pointer has no owner, so the Array must not outlive the tensor. The const_cast holds only as
// long as arrays made from const tensors are just read, as run() does with its inputs.
Array asArray(const Tensor &tensor)
{
    return {Kind::real,
            tensor.shape,
            {},
            {std::shared_ptr<void>(), const_cast<float *>(tensor.values.data())},
            {}};
}

} // namespace

LoadedProgram::LoadedProgram(const ModelSource &source, ModelOptions options)
    : m_file(is_directory(source.path) ? source.path / "model.mil" : source.path)
    , m_options(options)
    , m_operations(tensorLibrary())
    , m_program(source.readProgram())
    , m_constants(source.path)
{
    checkOperations();
    try {
        checkArguments(m_program);
    } catch (const ModelError &error) {
        throw ModelError(m_file.string() + ", " + error.what() + ". Download the model again.");
    }
}

void LoadedProgram::checkOperations() const
{
    // A set, so that the message names each operation once, however many statements use it.
    std::set<std::string> unknown;
    for (const Statement &statement : m_program.statements)
        if (!Constants::isConstant(statement) && !isSupported(statement.operation, m_operations))
            unknown.insert(statement.operation);
    if (unknown.empty())
        return;
    std::string names;
    for (const std::string &name : unknown)
        names += (names.empty() ? "" : ", ") + name;
    throw ModelError(m_file.string() + ": needs operations that are not supported: " + names +
                     ". Choose another version of the model.");
}

template <typename Work>
void LoadedProgram::naming(Work work) const
{
    namingPlace([this] { return m_file.string() + ", "; }, std::move(work));
}

Plan &LoadedProgram::planFor(const std::vector<Sizes> &inputShapes)
{
    if (m_plan && m_plannedShapes == inputShapes)
        return *m_plan;
    // If planning throws, m_plan stays empty, and the next call plans afresh even for the shapes
    // still noted in m_plannedShapes.
    m_plan.reset(); // before the next one takes memory
    naming([&] {
        m_graph.emplace(buildGraph(m_program, inputShapes, m_constants, m_operations));
        // Threads and precision are chosen from the graph as built, before fuse() changes the
        // nodes that workOf() counts.
        m_threads = m_options.threads > 0 ? m_options.threads : usefulThreads(*m_graph);
        const ThreadCount threads(m_threads);
        const bool isReduced = m_options.reducedPrecision.value_or(workOf(*m_graph) > largeWork);
        fuse(*m_graph);
        m_plan = std::make_unique<Plan>(*m_graph, isReduced && kernels().hasShort);
    });
    m_plannedShapes = inputShapes;
    return *m_plan;
}

void LoadedProgram::load()
{
    if (!m_plan || m_plan->isLoaded())
        return;
    const ThreadCount threads(m_threads);
    naming([&] { m_plan->load(*m_graph); });
    // Only after success: if reading throws, the graph is still there for another try.
    m_graph.reset();
}

NamedTensors LoadedProgram::run(const std::vector<Tensor> &inputs)
{
    std::vector<Sizes> shapes;
    for (const Tensor &input : inputs)
        shapes.push_back(input.shape);
    // The reference survives load(), which keeps the same plan, but not a later planFor() with
    // other shapes.
    Plan &plan = planFor(shapes);
    load();
    const ThreadCount threads(m_threads);
    for (size_t i = 0; i < inputs.size(); i++)
        m_operations.copy(asArray(inputs[i]), plan.at(plan.inputs[i].view));
    naming([&] { plan.run(); });
    NamedTensors result;
    for (const Port &output : plan.outputs) {
        Tensor &tensor = result[output.name];
        tensor.shape = output.view.shape;
        tensor.values.resize(size_t(output.view.count()));
        m_operations.copy(plan.at(output.view), asArray(tensor));
    }
    return result;
}

} // namespace tindrel::compute
