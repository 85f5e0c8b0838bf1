#pragma once

#include "compute/weights/layers.h"
#include "compute/weights/safetensors.h"

#include <set>

namespace tindrel::compute
{

// The weight file of a network, whose parameters are asked for by their published names. Files that were
// converted for another runtime have names of their own, and kernels with the channels last: they serve as
// well.
//
//     ParameterFile file(path);
//     ProgramBuilder program;
//     Layers layers(program, file.parametersOf(program));
class ParameterFile
{
public:
    explicit ParameterFile(const std::filesystem::path &path);

    const std::filesystem::path &path() const { return m_path; }

    // Each asked for must be there, with the shape that the network needs: else it throws ModelError.
    Parameters parametersOf(ProgramBuilder &program);

    // Tensors that nobody has asked for. Published files hold some.
    std::vector<std::string> unused() const;

private:
    TensorReference find(const std::string &name, const ProgramBuilder::Shape &shape);

    std::filesystem::path m_path;
    SafetensorsFile m_file;
    bool m_isConverted = false;
    std::set<std::string> m_used;
};

} // namespace tindrel::compute
