/*
 * Writes a network once into a local program, with parameters resolved against the weight file,
 * and returns a source that hands out copies of it.
 */
#include "compute/weights/open_network.h"

#include "compute/error.h"

namespace tindrel::compute
{

ModelSource openNetwork(ParameterFile &weights, const std::function<void(Layers &)> &write)
{
    ProgramBuilder program;
    Layers layers(program, weights.parametersOf(program));
    write(layers);
    const auto written = std::make_shared<const Program>(program.program());
    return {weights.path(), describe(*written), [written] { return *written; }};
}

} // namespace tindrel::compute
