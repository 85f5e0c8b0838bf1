#include "core/record_difference.h"

#include "core/editable.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(RecordDifference, HoldsWhatChangedAndWhatWasTakenAway)
{
    Editable<double> strength(0.5);
    EXPECT_EQ(toJson(strength), R"({"defaultValue":0.5,"value":0.5})");
    Editable<double> changed = strength;
    changed.value = 2;
    EXPECT_EQ(differences(strength, changed), (QJsonObject{{"value", 2}}));
    changed = strength;
    changed.max = 1;
    EXPECT_EQ(differences(changed, strength), (QJsonObject{{"max", QJsonValue()}}))
        << "a value was taken away";
}

} // namespace tindrel
