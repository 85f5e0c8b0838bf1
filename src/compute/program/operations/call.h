#pragma once

#include "compute/program/operations/operations.h"

#include <ATen/ATen.h>
#include <c10/util/Optional.h>

namespace tindrel::compute
{

// The arguments of one operation, read by name.
class Call
{
public:
    explicit Call(const Arguments &arguments) : m_arguments(arguments) {}

    bool has(const char *name) const { return m_arguments.count(name) > 0; }
    at::Tensor tensor(const char *name) const;
    c10::optional<at::Tensor> optionalTensor(const char *name) const;
    std::vector<at::Tensor> tensors(const char *name) const;

    int64_t integer(const char *name) const;
    int64_t integer(const char *name, int64_t otherwise) const;
    int64_t factor(const char *name) const; // positive, and its square is a number too
    double real(const char *name, double otherwise) const;
    bool flag(const char *name, bool otherwise = false) const;
    std::string text(const char *name, const std::string &otherwise) const;
    std::vector<int64_t> integers(const char *name) const;
    std::vector<int64_t> integers(const char *name, std::vector<int64_t> otherwise) const;

private:
    const std::vector<Array> &values(const char *name) const;

    const Arguments &m_arguments;
};

using Results = std::vector<at::Tensor>;
using TensorOperation = Results (*)(const Call &);
using OperationTable = std::map<std::string, TensorOperation>;

const OperationTable &elementwiseOperations();
const OperationTable &viewOperations();
const OperationTable &shapeOperations();
const OperationTable &networkOperations();
const OperationTable &imageOperations();

// Wraps negative axes round.
int64_t wrapAxis(int64_t axis, int64_t rank);

} // namespace tindrel::compute
