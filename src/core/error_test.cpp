/*
 * Checks that errors carry their fixed or given text, and that a described error joins its parts
 * into one message.
 */
#include "core/described_error.h"

#include <gtest/gtest.h>

using tindrel::Error;

TEST(Error, SpeaksToTheUser)
{
    EXPECT_EQ(Error(Error::Kind::invalidEmail).message(), "Invalid Email");
    EXPECT_STREQ(Error("No starting image").what(), "No starting image");
    const auto message = Error(Error::Kind::siwaEmailMissing).message();
    // Only the start and the end are compared; the address between them comes from Endpoints.
    EXPECT_TRUE(message.startsWith("The email is missing from Apple Identity Token. "));
    EXPECT_TRUE(message.endsWith(" and try again."));
}

TEST(Error, TellsTheReasonAndTheWayOutWhereItKnowsThem)
{
    const tindrel::DescribedError error({"Nothing was saved.", "The disk is full.", "Make room first."});
    EXPECT_EQ(error.message(), "Nothing was saved. The disk is full. Make room first.");
    // The missing reason is a null string, which is removed before joining, so no second space
    // appears.
    EXPECT_EQ(tindrel::DescribedError({"Nothing was saved.", {}, "Try again."}).message(),
              "Nothing was saved. Try again.");
}
