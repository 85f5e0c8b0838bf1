/*
 * Chooses among the tables of packed kernels that are compiled per processor. How many can run is
 * taken from runnableKernels(), so the list here must keep the same order and number of variants.
 * The last runnable one counts as the best and is looked up once.
 */
#include "compute/program/kernels/packed_kernels.h"

#include "compute/program/kernels/kernels.h"

namespace tindrel::compute
{

namespace packed
{
extern const PackedKernels kernelsForAnyProcessor;
extern const PackedKernels kernelsForAvx2;
extern const PackedKernels kernelsForAvx512;
extern const PackedKernels kernelsForAvx512Bfloat16;
} // namespace packed

std::span<const PackedKernels *const> runnablePackedKernels()
{
    static constexpr const PackedKernels *all[] = {&packed::kernelsForAnyProcessor, &packed::kernelsForAvx2,
                                                   &packed::kernelsForAvx512,
                                                   &packed::kernelsForAvx512Bfloat16};
    return std::span(all).first(runnableKernels().size());
}

const PackedKernels &packedKernels()
{
    static const PackedKernels &best = *runnablePackedKernels().back();
    return best;
}

} // namespace tindrel::compute
