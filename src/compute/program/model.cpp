#include "compute/model.h"

#include "compute/error.h"
#include "compute/program/description.h"
#include "compute/program/interpreter.h"

#include <algorithm>
#include <mutex>

namespace tindrel::compute
{

namespace
{

std::string describe(const Shape &shape)
{
    std::string result;
    for (int64_t size : shape)
        result += (result.empty() ? "" : " × ") + (size < 0 ? "?" : std::to_string(size));
    return "[" + result + "]";
}

bool fits(const Shape &shape, const Shape &declared)
{
    return std::ranges::equal(shape, declared, [](int64_t a, int64_t b) { return a == b || b < 0; });
}

Shape withoutOnes(Shape shape)
{
    std::erase(shape, 1);
    return shape;
}

// The guidance embedding of distilled models comes as one row; the program may want one for each image, and
// more dimensions.
Tensor fitted(const Tensor &tensor, const Variable &input)
{
    const Shape &declared = input.type.shape;
    if (fits(tensor.shape, declared) || std::ranges::count(declared, -1) > 0)
        return tensor;
    if (withoutOnes(tensor.shape) == withoutOnes(declared))
        return {declared, tensor.values};
    const size_t wanted = size_t(elementCount(declared)), given = tensor.values.size();
    if (input.name != "timestep_cond" || given == 0 || wanted % given != 0)
        return tensor;
    Tensor result{declared, {}};
    while (result.values.size() < wanted)
        result.values.insert(result.values.end(), tensor.values.begin(), tensor.values.end());
    return result;
}

Array toArray(const Tensor &tensor, Kind kind)
{
    Array result = makeArray(kind, tensor.shape);
    for (size_t i = 0; i < tensor.values.size(); i++) {
        if (kind == Kind::real)
            result.reals()[i] = tensor.values[i];
        else if (kind == Kind::integer)
            result.integers()[i] = int64_t(tensor.values[i]);
        else
            result.booleans()[i] = tensor.values[i] != 0;
    }
    return result;
}

Tensor toTensor(const Array &array)
{
    Tensor result{array.shape, std::vector<float>(size_t(array.count()))};
    for (size_t i = 0; i < result.values.size(); i++)
        result.values[i] = array.kind == Kind::real      ? array.reals()[i]
                           : array.kind == Kind::integer ? float(array.integers()[i])
                                                         : float(array.booleans()[i]);
    return result;
}

} // namespace

struct Model::Implementation {
    std::filesystem::path folder;
    ModelOptions options;
    Description description;
    mutable std::mutex mutex; // loads, runs and unloads never overlap
    std::unique_ptr<Interpreter> interpreter;

    void load()
    {
        if (!interpreter)
            interpreter = std::make_unique<Interpreter>(folder);
    }

    Array input(const Variable &variable, const NamedTensors &inputs) const
    {
        const auto fail = [&](const std::string &what) {
            return ModelError(folder.string() + ": the input \"" + variable.name + "\" " + what);
        };
        const Kind kind = kindOf(variable.type.element);
        const auto found = inputs.find(variable.name);
        if (found == inputs.end()) {
            const auto feature = std::ranges::find(description.inputs, variable.name, &Feature::name);
            if (feature == description.inputs.end() || !feature->isOptional)
                throw fail("is missing");
            return toArray({feature->shape, std::vector<float>(size_t(elementCount(feature->shape)))}, kind);
        }
        const Tensor tensor = fitted(found->second, variable);
        if (!fits(tensor.shape, variable.type.shape) ||
            elementCount(tensor.shape) != int64_t(tensor.values.size()))
            throw fail("has the shape " + describe(tensor.shape) + ", but the model takes " +
                       describe(variable.type.shape));
        return toArray(tensor, kind);
    }
};

Model::Model(std::filesystem::path folder, ModelOptions options) : m(std::make_unique<Implementation>())
{
    m->description = readDescription(folder);
    m->folder = std::move(folder);
    m->options = options;
}

Model::Model(Model &&) noexcept = default;
Model &Model::operator=(Model &&) noexcept = default;
Model::~Model() = default;

const std::vector<Feature> &Model::inputs() const
{
    return m->description.inputs;
}

const std::vector<Feature> &Model::outputs() const
{
    return m->description.outputs;
}

const std::map<std::string, std::string> &Model::userFields() const
{
    return m->description.userFields;
}

void Model::load()
{
    const std::lock_guard lock(m->mutex);
    m->load();
}

void Model::unload()
{
    const std::lock_guard lock(m->mutex);
    m->interpreter.reset();
}

bool Model::isLoaded() const
{
    const std::lock_guard lock(m->mutex);
    return m->interpreter != nullptr;
}

NamedTensors Model::predict(const NamedTensors &inputs)
{
    const std::lock_guard lock(m->mutex);
    m->load();
    std::map<std::string, Array> values;
    for (const Variable &variable : m->interpreter->inputs())
        values[variable.name] = m->input(variable, inputs);
    NamedTensors result;
    for (const auto &[name, array] : m->interpreter->run(std::move(values)))
        result[name] = toTensor(array);
    return result;
}

} // namespace tindrel::compute
