/*
 * Guards a model that is planned, loaded and run on demand, and checks named inputs against what
 * the program declares. The public methods that touch this state take the mutex and then call
 * Implementation, whose own methods expect it to be held. predict() loads what is not loaded yet,
 * puts the inputs in the program's order and hands them to LoadedProgram::run(). unload() drops
 * the program but keeps the source, from which the next load starts again.
 */
#include "compute/model.h"

#include "compute/error.h"
#include "compute/program/loaded_program.h"
#include "compute/tensor_math.h"

#include <algorithm>
#include <mutex>

namespace tindrel::compute
{

namespace
{

// The number of dimensions must agree, and a negative declared size takes any: {2, 4, 64, 64} fits
// {-1, 4, 64, 64}, but {4, 64, 64} does not.
bool fits(const Shape &shape, const Shape &declared)
{
    return std::ranges::equal(shape, declared, [](int64_t a, int64_t b) { return a == b || b < 0; });
}

// The guidance embedding of distilled models comes as one row; the program may want one for each image, and
// more dimensions.
Tensor fitted(const Tensor &tensor, const Variable &input)
{
    const Shape &declared = input.type.shape;
    if (input.name != "timestep_cond" || tensor.shape == declared || std::ranges::count(declared, -1) > 0)
        return tensor;
    // For a declared {2, 256, 1, 1} and 256 given numbers, wanted is 512 and the row goes in
    // twice. If the given count does not divide the wanted one, the tensor stays as it is and
    // input() refuses its shape.
    const size_t wanted = size_t(elementCount(declared)), given = tensor.values.size();
    if (given == 0 || wanted % given != 0)
        return tensor;
    Tensor result{declared, {}};
    while (result.values.size() < wanted)
        result.values.insert(result.values.end(), tensor.values.begin(), tensor.values.end());
    return result;
}

} // namespace

struct Model::Implementation {
    ModelSource source;
    ModelOptions options;
    mutable std::mutex mutex; // loads, runs and unloads never overlap
    std::unique_ptr<LoadedProgram> program;
    // This is for the default shapes, whatever a later run plans for, and it outlasts unload(), so
    // memoryToLoad() need not plan again.
    std::optional<size_t> size; // in memory, once it was planned
    bool isLoaded = false;

    const Feature *feature(const std::string &name) const
    {
        const auto found = std::ranges::find(source.description.inputs, name, &Feature::name);
        return found == source.description.inputs.end() ? nullptr : &*found;
    }

    // The declared shape, or the default one where the program is flexible.
    Shape defaultShape(const Variable &variable) const
    {
        const Feature *feature = this->feature(variable.name);
        return feature && fits(feature->shape, variable.type.shape) ? feature->shape : variable.type.shape;
    }

    void plan()
    {
        if (program)
            return;
        // Kept in a local until all is done, so that an exception leaves program empty and the
        // next call starts over.
        auto planned = std::make_unique<LoadedProgram>(source, options);
        std::vector<Sizes> shapes;
        for (const Variable &variable : planned->inputs())
            shapes.push_back(defaultShape(variable));
        // A size of -1 that the description does not settle either cannot be planned for.
        const bool isKnown = std::ranges::none_of(
            shapes, [](const Sizes &shape) { return std::ranges::count(shape, -1) > 0; });
        if (isKnown) // else the first run says
            size = planned->planFor(shapes).size();
        program = std::move(planned);
    }

    void load()
    {
        plan();
        program->load();
        isLoaded = true;
    }

    Tensor input(const Variable &variable, const NamedTensors &inputs) const
    {
        const auto fail = [&](const std::string &what) {
            return ModelError(source.path.string() + ": the input \"" + variable.name + "\" " + what);
        };
        const auto found = inputs.find(variable.name);
        // A missing optional input becomes zeros of the default shape; one that the description
        // does not list counts as required.
        if (found == inputs.end()) {
            const Feature *feature = this->feature(variable.name);
            if (!feature || !feature->isOptional)
                throw fail("is missing");
            const Shape shape = defaultShape(variable);
            return {shape, std::vector<float>(size_t(elementCount(shape)))};
        }
        // The count of values is checked besides the shape, because run() copies by the shape
        // alone and would read past the end of too few values.
        Tensor tensor = fitted(found->second, variable);
        if (!fits(tensor.shape, variable.type.shape) ||
            elementCount(tensor.shape) != int64_t(tensor.values.size()))
            throw fail("has the shape " + describe(tensor.shape) + ", but the model takes " +
                       describe(variable.type.shape));
        return tensor;
    }
};

Model::Model(const std::filesystem::path &folder, ModelOptions options)
    : Model(compiledModel(folder), options)
{
}

// Nothing is read from the program here; that waits for plan().
Model::Model(ModelSource source, ModelOptions options)
    : m(new Implementation{std::move(source), options, {}, {}, {}})
{
}

Model::Model(Model &&) noexcept = default;
Model &Model::operator=(Model &&) noexcept = default;
Model::~Model() = default;

const std::filesystem::path &Model::path() const
{
    return m->source.path;
}

const std::vector<Feature> &Model::inputs() const
{
    return m->source.description.inputs;
}

const std::vector<Feature> &Model::outputs() const
{
    return m->source.description.outputs;
}

const std::map<std::string, std::string> &Model::userFields() const
{
    return m->source.description.userFields;
}

AttentionImplementation Model::attentionImplementation() const
{
    return m->source.description.attention;
}

void Model::load()
{
    const std::lock_guard lock(m->mutex);
    m->load();
}

void Model::unload()
{
    const std::lock_guard lock(m->mutex);
    m->program.reset();
    m->isLoaded = false;
}

bool Model::isLoaded() const
{
    // Waits for a running predict() to end, as that holds the mutex throughout.
    const std::lock_guard lock(m->mutex);
    return m->isLoaded;
}

size_t Model::memoryToLoad()
{
    const std::lock_guard lock(m->mutex);
    if (m->isLoaded)
        return 0;
    if (!m->size)
        m->plan();
    // Also 0 when flexible sizes kept plan() from measuring.
    return m->size.value_or(0);
}

NamedTensors Model::predict(const NamedTensors &inputs)
{
    const std::lock_guard lock(m->mutex);
    // Implementation's load(), not the public one, which would lock the same mutex a second time
    // and never get it.
    m->load();
    std::vector<Tensor> values;
    // Goes by the program's inputs, in the order that run() needs, so names that the program does
    // not know are ignored.
    for (const Variable &variable : m->program->inputs())
        values.push_back(m->input(variable, inputs));
    return m->program->run(values);
}

} // namespace tindrel::compute
