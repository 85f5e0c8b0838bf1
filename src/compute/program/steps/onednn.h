#pragma once

#include "compute/program/graph.h"

#include <dnnl.hpp>

namespace tindrel::compute
{

// Memory for packed weights, taken from the system in large pages and given back all at once.
class WeightMemory
{
public:
    void *take(size_t bytes);
    size_t size() const { return m_size; }

private:
    std::vector<std::shared_ptr<std::byte>> m_pages;
    size_t m_used = 0; // of the last page
    size_t m_pageSize = 0;
    size_t m_size = 0;
};

// What is done to each number of a product: the name of an operation, or none.
struct Activation {
    std::string operation;
    float alpha = 0;

    static bool isKnown(const std::string &operation);
    void appendTo(dnnl::post_ops &operations) const;
};

// A primitive of oneDNN with its arguments.
class Primitive
{
public:
    static const dnnl::engine &engine();
    static dnnl::memory::data_type type(Kind kind);

    void set(int argument, const dnnl::memory::desc &description);
    void pointTo(int argument, void *data);
    void execute();

    // Keeps a constant, which as float32 would lie like `plain`, in the layout `packed` that a primitive
    // prefers.
    void setConstant(int argument, const Graph &graph, const Value &constant, const dnnl::memory::desc &plain,
                     const dnnl::memory::desc &packed, WeightMemory &memory);

    dnnl::primitive primitive;

private:
    std::unordered_map<int, dnnl::memory> m_arguments;
};

} // namespace tindrel::compute
