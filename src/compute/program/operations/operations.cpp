/*
 * Runs operations by name on arrays by handing them to the tensor library. Each argument is
 * wrapped as a tensor over the array's own memory, the name is looked up in five tables, and the
 * function found there reads its arguments through `Call`, whose methods check and convert them.
 * `evaluate` wraps the resulting tensors as new arrays, while `run` copies them into memory the
 * caller has already laid out. Callers get these functions as pointers from `tindrelOperations`,
 * which sets up memory keeping first.
 */
#include "compute/program/operations/call.h"
#include "compute/program/operations/kept_memory.h"

#include <stdexcept>

namespace tindrel::compute
{

namespace
{

at::ScalarType scalarType(Kind kind)
{
    switch (kind) {
    case Kind::real:
        return at::kFloat;
    case Kind::shortReal:
        return at::kBFloat16;
    case Kind::integer:
        return at::kLong;
    default:
        return at::kBool;
    }
}

// The tensor lies where the array does, and so may results; neither must outlive it.
at::Tensor view(const Array &array)
{
    // Empty strides mean that the elements lie densely in row order, which is what `from_blob`
    // assumes when it gets no strides.
    if (array.strides.empty())
        return at::from_blob(array.data.get(), array.shape, scalarType(array.kind));
    return at::from_blob(array.data.get(), array.shape, array.strides, scalarType(array.kind));
}

Array toArray(const at::Tensor &tensor)
{
    const at::ScalarType type = tensor.scalar_type();
    const Kind kind = type == at::kFloat      ? Kind::real
                      : type == at::kBFloat16 ? Kind::shortReal
                      : type == at::kLong     ? Kind::integer
                                              : Kind::boolean;
    auto owner = std::make_shared<at::Tensor>(type == scalarType(kind) ? tensor : tensor.to(at::kFloat));
    // The pointer shares ownership of the tensor but points at its first element, so a result's
    // own memory stays alive as long as a copy of the pointer does.
    return {kind,
            owner->sizes().vec(),
            owner->strides().vec(),
            std::shared_ptr<void>(owner, owner->data_ptr()),
            {}};
}

[[noreturn]] void missing(const char *name)
{
    throw std::invalid_argument(std::string("the argument \"") + name + "\" is missing");
}

OperationClass classify(const std::string &name)
{
    if (elementwiseOperations().count(name))
        return OperationClass::elementwise;
    if (viewOperations().count(name))
        return OperationClass::view;
    const bool isKnown =
        shapeOperations().count(name) || networkOperations().count(name) || imageOperations().count(name);
    return isKnown ? OperationClass::other : OperationClass::unknown;
}

Results call(const std::string &name, const Arguments &arguments)
{
    // The temporary `Call` lives until the function found has returned, so operations may use it
    // freely but must not keep a reference to it.
    for (const OperationTable *table : {&elementwiseOperations(), &viewOperations(), &shapeOperations(),
                                        &networkOperations(), &imageOperations()})
        if (const auto found = table->find(name); found != table->end())
            return found->second(Call(arguments));
    throw std::invalid_argument("there is no operation \"" + name + "\"");
}

// The tensor library's own errors carry a trace of its calls, which says nothing to users.
template <class Function>
auto withPlainErrors(Function function)
{
    // Holds until this function returns, so everything `function` calls runs without recording
    // gradients.
    const at::InferenceMode noGradients;
    try {
        return function();
    } catch (const c10::Error &error) {
        throw std::invalid_argument(error.what_without_backtrace());
    }
}

std::vector<Array> evaluate(const std::string &name, const Arguments &arguments)
{
    return withPlainErrors([&] {
        std::vector<Array> results;
        for (const at::Tensor &tensor : call(name, arguments))
            results.push_back(toArray(tensor));
        return results;
    });
}

void run(const std::string &name, const Arguments &arguments, const std::vector<Array> &results)
{
    withPlainErrors([&] {
        const Results computed = call(name, arguments);
        // Surplus results are ignored; too few are an error, found before anything is written.
        if (computed.size() < results.size())
            throw std::invalid_argument("has only " + std::to_string(computed.size()) + " results");
        for (size_t i = 0; i < results.size(); i++) {
            // `copy_` would broadcast: a result of shape {1} would quietly fill a place of shape
            // {3}. So the shapes must be equal.
            if (computed[i].sizes() != at::IntArrayRef(results[i].shape))
                throw std::invalid_argument("its result has another shape than the program says");
            view(results[i]).copy_(computed[i]);
        }
    });
}

void copy(const Array &from, const Array &to)
{
    // Shapes aren't compared here: `from` may have any shape that broadcasts to that of `to`, and
    // the library throws for others.
    withPlainErrors([&] { view(to).copy_(view(from)); });
}

} // namespace

const std::vector<Array> &Call::values(const char *name) const
{
    // An argument that is present but has no values counts as missing, so callers may use
    // `front()` without a check.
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
        // The pointer walk below needs 64-bit elements without gaps. A tuple of the numbers 2 and
        // 3 and one tensor [2, 3] both give the list 2, 3; reals lose their fraction.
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
    // A scalar and a tensor of shape {1} both pass; an empty tensor fails like one with several
    // numbers.
    if (numbers.size() != 1)
        throw std::invalid_argument(std::string("the argument \"") + name + "\" must be one number");
    return numbers.front();
}

int64_t Call::integer(const char *name, int64_t otherwise) const
{
    return has(name) ? integer(name) : otherwise;
}

int64_t Call::factor(const char *name) const
{
    const int64_t result = integer(name);
    // Accepts 1 to 32768, so the product of two factors is at most 2^30 and can't overflow.
    if (result < 1 || result > (1 << 15))
        throw std::invalid_argument(std::string("the argument \"") + name + "\" can't be " +
                                    std::to_string(result));
    return result;
}

double Call::real(const char *name, double otherwise) const
{
    // `item` throws unless the tensor has exactly one element.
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
    // Axis -1 of 4 dimensions becomes 3, while 4 and -5 are errors. A scalar counts as having one
    // dimension for axis 0, but -1 is refused there.
    const int64_t result = axis < 0 ? axis + rank : axis;
    if (result < 0 || result >= std::max<int64_t>(rank, 1))
        throw std::invalid_argument("axis " + std::to_string(axis) + " of a value with " +
                                    std::to_string(rank) + " dimensions");
    return result;
}

const Operations *tindrelOperations()
{
    // Initialised once, at the first call, so `keepMemory` has run before anyone can reach an
    // operation through the pointers.
    static const Operations operations = [] {
        keepMemory();
        return Operations{classify, evaluate, run, copy, releaseMemory};
    }();
    return &operations;
}

} // namespace tindrel::compute
