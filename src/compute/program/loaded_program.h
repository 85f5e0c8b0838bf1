#pragma once

#include "compute/program/model_source.h"
#include "compute/program/plan.h"

namespace tindrel::compute
{

// A program, planned for the shapes that its inputs had last, and its weights in memory.
class LoadedProgram
{
public:
    // Throws ModelError when the program cannot run, whatever the reason.
    explicit LoadedProgram(const ModelSource &source, ModelOptions options = {});

    LoadedProgram(const LoadedProgram &) = delete;
    LoadedProgram &operator=(const LoadedProgram &) = delete;
    ~LoadedProgram() { m_operations.releaseMemory(); }

    const std::vector<Variable> &inputs() const { return m_program.inputs; }

    // Makes a plan unless the last one is for these shapes, in the order of the inputs. It tells what it will
    // take in memory; weights are read by load().
    Plan &planFor(const std::vector<Sizes> &inputShapes);
    void load(); // for the last plan

    // In the order of the inputs, each of a shape that the program declares.
    NamedTensors run(const std::vector<Tensor> &inputs);

private:
    void checkOperations() const;
    template <typename Work>
    void naming(Work work) const; // the file, in what it throws

    std::filesystem::path m_file;
    ModelOptions m_options;
    const Operations &m_operations;
    Program m_program;
    Constants m_constants;
    std::optional<Graph> m_graph; // until the weights are read
    std::unique_ptr<Plan> m_plan;
    int m_threads = 1;
    std::vector<Sizes> m_plannedShapes;
};

} // namespace tindrel::compute
