#include "compute/program/kernels/kernels.h"

#include "compute/program/kernels/packed_kernels.h"

#include <dnnl.h>

namespace tindrel::compute
{

// Each is kernels_for_processor.cpp, compiled with other flags.
extern const Kernels kernelsForAnyProcessor;

#ifdef __x86_64__

extern const Kernels kernelsForAvx2;
extern const Kernels kernelsForAvx512;
extern const Kernels kernelsForAvx512Bfloat16;

std::span<const Kernels *const> runnableKernels()
{
    static constexpr const Kernels *all[] = {&kernelsForAnyProcessor, &kernelsForAvx2, &kernelsForAvx512,
                                             &kernelsForAvx512Bfloat16};
    // The products' library can be held to older processors, by ONEDNN_MAX_CPU_ISA: so these are held too.
    static const size_t count = [] {
        const int processor = dnnl_get_effective_cpu_isa();
        const auto has = [processor](int kind) { return (processor & kind) == kind; };
        return !has(dnnl_cpu_isa_avx2) || !__builtin_cpu_supports("fma") ? 1
               : !has(dnnl_cpu_isa_avx512_core)                          ? 2
               : !has(dnnl_cpu_isa_avx512_core_bf16)                     ? 3
                                                                         : 4;
    }();
    return std::span(all).first(count);
}

#else

std::span<const Kernels *const> runnableKernels()
{
    static constexpr const Kernels *all[] = {&kernelsForAnyProcessor};
    return all;
}

#endif

const Kernels &kernels()
{
    static const Kernels &best = *runnableKernels().back();
    return best;
}

const PackedKernels &packedKernels()
{
    return *kernels().packed;
}

} // namespace tindrel::compute
