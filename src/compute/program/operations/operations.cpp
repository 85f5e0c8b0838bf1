#include "compute/program/operations/call.h"

#include <stdexcept>

namespace tindrel::compute
{

namespace
{

at::ScalarType scalarType(Kind kind)
{
    return kind == Kind::real ? at::kFloat : kind == Kind::integer ? at::kLong : at::kBool;
}

// The tensor lies where the array does and keeps it alive: results such as a reshape share their argument's
// memory.
at::Tensor view(const Array &array)
{
    return at::from_blob(
        array.data.get(), array.shape, [data = array.data](void *) {}, scalarType(array.kind));
}

Array toArray(at::Tensor tensor)
{
    if (tensor.is_floating_point())
        tensor = tensor.to(at::kFloat);
    else if (tensor.scalar_type() != at::kBool)
        tensor = tensor.to(at::kLong);
    tensor = tensor.contiguous();
    const Kind kind = tensor.scalar_type() == at::kFloat  ? Kind::real
                      : tensor.scalar_type() == at::kLong ? Kind::integer
                                                          : Kind::boolean;
    void *data = tensor.data_ptr();
    std::vector<int64_t> shape = tensor.sizes().vec();
    auto owner = std::make_shared<at::Tensor>(std::move(tensor));
    return {kind, std::move(shape), std::shared_ptr<void>(owner, data), {}};
}

[[noreturn]] void missing(const char *name)
{
    throw std::invalid_argument(std::string("the argument \"") + name + "\" is missing");
}

const OperationTable &allOperations()
{
    static const OperationTable all = [] {
        OperationTable result;
        for (const OperationTable *table :
             {&elementwiseOperations(), &shapeOperations(), &networkOperations(), &imageOperations()})
            result.insert(table->begin(), table->end());
        return result;
    }();
    return all;
}

bool isKnown(const std::string &name)
{
    return allOperations().count(name) > 0;
}

std::vector<Array> run(const std::string &name, const Arguments &arguments)
{
    const at::InferenceMode noGradients;
    std::vector<Array> result;
    try {
        for (at::Tensor &tensor : allOperations().at(name)(Call(arguments)))
            result.push_back(toArray(std::move(tensor)));
    } catch (const c10::Error &error) {
        throw std::invalid_argument(error.what_without_backtrace());
    }
    return result;
}

} // namespace

const std::vector<Array> &Call::values(const char *name) const
{
    const auto found = m_arguments.find(name);
    if (found == m_arguments.end() || found->second.empty())
        missing(name);
    return found->second;
}

at::Tensor Call::tensor(const char *name) const
{
    return view(values(name).front());
}

c10::optional<at::Tensor> Call::optionalTensor(const char *name) const
{
    return has(name) ? c10::optional<at::Tensor>(tensor(name)) : c10::nullopt;
}

std::vector<at::Tensor> Call::tensors(const char *name) const
{
    std::vector<at::Tensor> result;
    for (const Array &array : values(name))
        result.push_back(view(array));
    return result;
}

std::vector<int64_t> Call::integers(const char *name) const
{
    std::vector<int64_t> result;
    for (const Array &array : values(name)) {
        const at::Tensor numbers = view(array).to(at::kLong).contiguous();
        const int64_t *first = numbers.data_ptr<int64_t>();
        result.insert(result.end(), first, first + numbers.numel());
    }
    return result;
}

std::vector<int64_t> Call::integers(const char *name, std::vector<int64_t> otherwise) const
{
    return has(name) ? integers(name) : std::move(otherwise);
}

int64_t Call::integer(const char *name) const
{
    const std::vector<int64_t> numbers = integers(name);
    if (numbers.size() != 1)
        throw std::invalid_argument(std::string("the argument \"") + name + "\" must be one number");
    return numbers.front();
}

int64_t Call::integer(const char *name, int64_t otherwise) const
{
    return has(name) ? integer(name) : otherwise;
}

double Call::real(const char *name, double otherwise) const
{
    return has(name) ? tensor(name).to(at::kDouble).item<double>() : otherwise;
}

bool Call::flag(const char *name, bool otherwise) const
{
    return has(name) ? integer(name) != 0 : otherwise;
}

std::string Call::text(const char *name, const std::string &otherwise) const
{
    return has(name) ? values(name).front().text : otherwise;
}

int64_t wrapAxis(int64_t axis, int64_t rank)
{
    const int64_t result = axis < 0 ? axis + rank : axis;
    if (result < 0 || result >= std::max<int64_t>(rank, 1))
        throw std::invalid_argument("axis " + std::to_string(axis) + " of a value with " +
                                    std::to_string(rank) + " dimensions");
    return result;
}

const Operations *tindrelOperations()
{
    static const Operations operations{isKnown, run};
    return &operations;
}

} // namespace tindrel::compute
