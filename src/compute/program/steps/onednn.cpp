#include "compute/program/steps/onednn.h"

namespace tindrel::compute
{

namespace
{

dnnl::stream &stream()
{
    static dnnl::stream stream(Primitive::engine());
    return stream;
}

} // namespace

dnnl::engine &Primitive::engine()
{
    static dnnl::engine engine(dnnl::engine::kind::cpu, 0);
    return engine;
}

dnnl::memory::data_type Primitive::type(Kind kind)
{
    return kind == Kind::shortReal ? dnnl::memory::data_type::bf16 : dnnl::memory::data_type::f32;
}

void Primitive::set(int argument, const dnnl::memory::desc &description)
{
    m_arguments[argument] = dnnl::memory(description, engine(), nullptr);
}

void Primitive::set(int argument, dnnl::memory memory)
{
    m_arguments[argument] = std::move(memory);
}

void Primitive::pointTo(int argument, void *data)
{
    m_arguments.at(argument).set_data_handle(data);
}

void Primitive::execute()
{
    primitive.execute(stream(), m_arguments);
    stream().wait();
}

dnnl::memory Primitive::pack(const Graph &graph, const Value &constant, const dnnl::memory::desc &plain,
                             const dnnl::memory::desc &packed)
{
    dnnl::memory from(plain, engine(), const_cast<float *>(graph.read(constant))), to(packed, engine());
    dnnl::reorder(from, to).execute(stream(), from, to);
    stream().wait();
    return to;
}

} // namespace tindrel::compute
