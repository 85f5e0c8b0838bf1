#include "compute/program/kernels/kernels.h"

namespace tindrel::compute
{

// Each is kernels_for_processor.cpp, compiled with other flags.
extern const Kernels kernelsForAnyProcessor;
extern const Kernels kernelsForAvx2;
extern const Kernels kernelsForAvx512;
extern const Kernels kernelsForAvx512Bfloat16;

const Kernels &kernels()
{
    static const Kernels &best = []() -> const Kernels & {
        const bool hasAvx512 = __builtin_cpu_supports("avx512f") && __builtin_cpu_supports("avx512bw") &&
                               __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512vl");
        if (hasAvx512)
            return __builtin_cpu_supports("avx512bf16") ? kernelsForAvx512Bfloat16 : kernelsForAvx512;
        if (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma"))
            return kernelsForAvx2;
        return kernelsForAnyProcessor;
    }();
    return best;
}

} // namespace tindrel::compute
