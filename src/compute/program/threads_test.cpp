#include "compute/program/threads.h"

#include "compute/error.h"

#include <gtest/gtest.h>
#include <vector>

using namespace tindrel::compute;

namespace
{

TEST(Threads, DoEachPieceOnce)
{
    std::vector<int> counts(1000);
    inPieces(1000, 7, [&](int64_t first, int64_t count) {
        for (int64_t i = first; i < first + count; i++)
            counts[size_t(i)]++;
    });
    inParallel(20, 50, [&](int64_t row, int64_t column) { counts[size_t(50 * row + column)]++; });
    EXPECT_EQ(counts, std::vector<int>(1000, 2));
}

// One that left its thread would end the process.
TEST(Threads, CarryAnErrorOut)
{
    const auto fail = [](int64_t) { throw ModelError("too large"); };
    EXPECT_THROW(inParallel(1000, fail), ModelError);
    EXPECT_THROW(inParallel(1, fail), ModelError);
}

} // namespace
