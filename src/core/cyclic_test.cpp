/*
 * Checks the wrap at both ends for numbers, list elements and enumerators, and that rotation does
 * not wrap.
 */
#include "core/cyclic.h"

#include "core/american_state.h"

#include <QList>
#include <gtest/gtest.h>

namespace tindrel
{

TEST(Cyclic, TheEndsMeet)
{
    // -13 % 12 is -1 in C++, and adding 12 gives 11.
    EXPECT_EQ(modulo(-13, 12), 11);
    EXPECT_EQ(cyclicElement(QList{1, 2, 3}, 3, 1), 1);
    EXPECT_EQ(cyclicElement(QList{1, 2, 3}, 4, 1), std::nullopt);
    EXPECT_EQ(rotated(QList{1, 2, 3, 4}, 1), (QList{2, 3, 4, 1}));
    EXPECT_EQ(rotated(QList{1, 2, 3, 4}, -1), (QList{4, 1, 2, 3}));
    // An offset beyond the size leaves the list as it is; it is not reduced to 3.
    EXPECT_EQ(rotated(QList{1, 2, 3, 4}, 7), (QList{1, 2, 3, 4}));
    EXPECT_EQ(cyclicCase(AmericanState::wyoming, 1), AmericanState::alabama);
    EXPECT_EQ(cyclicCase(AmericanState::alabama, -1), AmericanState::wyoming);
}

} // namespace tindrel
