#include "compute/program/kernels/kernels.h"

namespace tindrel::compute
{

// Each is kernels_for_processor.cpp, compiled with other flags.
extern const Kernels kernelsForAnyProcessor;
extern const Kernels kernelsForAvx2;
extern const Kernels kernelsForAvx512;
extern const Kernels kernelsForAvx512Bfloat16;

std::span<const Kernels *const> runnableKernels()
{
    static constexpr const Kernels *all[] = {&kernelsForAnyProcessor, &kernelsForAvx2, &kernelsForAvx512,
                                             &kernelsForAvx512Bfloat16};
    static const size_t count = [] {
        if (!__builtin_cpu_supports("avx2") || !__builtin_cpu_supports("fma"))
            return 1;
        const bool hasAvx512 = __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512bw") &&
                               __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512vl");
        return !hasAvx512 ? 2 : __builtin_cpu_supports("avx512bf16") ? 4 : 3;
    }();
    return std::span(all).first(count);
}

const Kernels &kernels()
{
    static const Kernels &best = *runnableKernels().back();
    return best;
}

} // namespace tindrel::compute
