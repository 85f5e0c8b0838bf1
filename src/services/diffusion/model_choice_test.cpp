#include "services/diffusion/model_choice.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(ModelChoice, SomeModelsAreSteeredOnceTheirNetworkHasAName)
{
    EXPECT_EQ(controlNetNames(defaultForSiblingBrand), QStringList("Scribble"));
    EXPECT_TRUE(controlNetNames(AIModel::stableDiffusionV2_1ControlnetCannyMax).isEmpty());
    cannyControlNet.set("Canny");
    EXPECT_EQ(controlNetNames(AIModel::stableDiffusionV2_1ControlnetCannyMax), QStringList("Canny"));
    cannyControlNet.reset();
}

} // namespace tindrel
