#include "compute/pipeline/pipeline_kind.h"

#include "compute/tensor_math.h"

namespace tindrel::compute
{

namespace
{

constexpr PipelineKind::RGBFactors rgbFactors{{
    {0.298F, 0.207F, 0.208F},
    {0.187F, 0.286F, 0.173F},
    {-0.158F, 0.189F, 0.264F},
    {-0.184F, -0.271F, -0.473F},
}};
constexpr PipelineKind::RGBFactors xlRGBFactors{{
    {0.4081F, 0.4462F, 0.4720F},
    {-0.2857F, 0.03167F, -0.03883F},
    {0.07361F, 0.1338F, -0.002297F},
    {-0.4095F, -0.2171F, -0.2211F},
}};

// Original size, offset of the cut, and target size.
Tensor sizeIds(Size size, size_t rows)
{
    const auto width = static_cast<float>(size.width);
    const auto height = static_cast<float>(size.height);
    return repeated({{1, 6}, {height, width, 0, 0, height, width}}, rows);
}

// Original size, offset of the cut, and how beautiful the picture is to be: the negative prompt's is not.
Tensor aestheticIds(Size size, size_t)
{
    const auto width = static_cast<float>(size.width);
    const auto height = static_cast<float>(size.height);
    return {{2, 5}, {height, width, 0, 0, 2.5F, height, width, 0, 0, 6}};
}

} // namespace

const PipelineKind mainKind{
    .latentScale = 0.18215F,
    .rgbFactors = rgbFactors,
    .comfortableMemoryGB = 6,
    .checksSafety = true,
};

const PipelineKind instructionKind{
    .latentScale = 0.18215F,
    .rgbFactors = rgbFactors,
    .comfortableMemoryGB = 6,
    .checksSafety = true,
    .followsSize = false,
    .editsImage = true,
};

const PipelineKind xlKind{
    .latentScale = 0.13025F,
    .rgbFactors = xlRGBFactors,
    .comfortableMemoryGB = 9,
    .timeIds = sizeIds,
};

const PipelineKind xlRefinerKind{
    .latentScale = 0.13025F,
    .rgbFactors = xlRGBFactors,
    .comfortableMemoryGB = 9,
    .takesControl = false,
    .followsSize = false,
    .strength = 0.68F,
    .timeIds = aestheticIds,
};

} // namespace tindrel::compute
