#include "compute/sampling/random_generator.h"
#include "torch_normals.h"

#include <gmock/gmock.h>

namespace tindrel::compute
{

// Torch draws few and many in two ways. Latents always fill whole blocks.
TEST(TorchReference, DrawsTheSameNormals)
{
    for (const uint32_t seed : {0U, 42U, 4294967295U})
        for (const int64_t count : {1, 15, 16, 112, 4 * 96 * 64})
            EXPECT_THAT(TorchRandomGenerator(seed).normal({count}).values,
                        testing::Pointwise(testing::FloatNear(1e-5F), torchNormals(seed, count)))
                << count << " from seed " << seed;
}

} // namespace tindrel::compute
