#pragma once

#include "compute/program/graph.h"

#include <dnnl.hpp>

namespace tindrel::compute
{

// A primitive of oneDNN with its arguments. Its weights are packed once, in the layout that it prefers.
class Primitive
{
public:
    static dnnl::engine &engine();
    static dnnl::memory::data_type type(Kind kind);

    void set(int argument, const dnnl::memory::desc &description);
    void set(int argument, dnnl::memory memory);
    void pointTo(int argument, void *data);
    void execute();

    // Reads a constant, which has the shape and layout `plain` as float32, into the layout `packed`.
    static dnnl::memory pack(const Graph &graph, const Value &constant, const dnnl::memory::desc &plain,
                             const dnnl::memory::desc &packed);

    dnnl::primitive primitive;

private:
    std::unordered_map<int, dnnl::memory> m_arguments;
};

} // namespace tindrel::compute
