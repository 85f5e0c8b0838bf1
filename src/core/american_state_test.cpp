/*
 * Checks each conversion once, on rows far from the start, where a row left out earlier would
 * shift the result.
 */
#include "core/american_state.h"

#include <gtest/gtest.h>

namespace tindrel
{

TEST(AmericanState, IsFoundByItsAbbreviation)
{
    EXPECT_EQ(americanState("DC"), AmericanState::districtOfColumbia);
    EXPECT_EQ(abbreviation(AmericanState::wyoming), "WY");
    EXPECT_EQ(displayName(AmericanState::newHampshire), "New Hampshire");
}

} // namespace tindrel
