#pragma once

#include "compute/program/graph.h"
#include "compute/program/steps/step.h"

#include <dnnl.hpp>

namespace tindrel::compute
{

// What is done to each number of a product: the name of an operation, or none.
struct Activation {
    std::string operation;
    float alpha = 0;

    static bool isKnown(const std::string &operation);
    void appendTo(dnnl::post_ops &operations) const;
};

// A primitive of oneDNN with its arguments. Its constants lie in the layout that it prefers. Large ones that
// the program declares with 16 bits keep these, and are widened into the notes for each run.
class Primitive
{
public:
    static const dnnl::engine &engine();
    static dnnl::memory::data_type type(Kind kind);

    // What oneDNN chooses for an operation. Version 2 takes the description by itself.
    template <typename Operation>
    static auto choose(const dnnl::primitive_attr &attributes, const auto &...description)
    {
        using Choice = typename Operation::primitive_desc;
        if constexpr (requires { typename Operation::desc; })
            return Choice(typename Operation::desc(description...), attributes, engine());
        else
            return Choice(engine(), description..., attributes);
    }

    // How a constant would lie as float32.
    struct Plain {
        dnnl::memory::dims sizes, steps;
    };

    dnnl::primitive primitive;

    void set(int argument, const dnnl::memory::desc &description);
    void setScratchpad(const dnnl::memory::desc &description);
    // `packed` tells how the primitive wants the constant, in numbers of `kind`.
    void setConstant(int argument, const Value &constant, const Plain &plain, Kind kind,
                     const dnnl::memory::desc &packed);

    Room room() const;
    void placeNotes(void *notes);
    void readConstants(const Graph &graph, std::byte *to);
    void pointTo(int argument, void *data);
    void execute();

private:
    struct Constant {
        int argument;
        const Value *value; // as long as the graph lives
        Plain plain;
        dnnl::memory::desc packed;
        bool isNarrow;
        std::byte *data = nullptr;

        int64_t count() const { return int64_t(packed.get_size() / sizeof(float)); } // of a narrow one
        size_t size() const;
    };

    std::unordered_map<int, dnnl::memory> m_arguments;
    std::vector<Constant> m_constants;
    size_t m_scratchpadSize = 0;
};

} // namespace tindrel::compute
