/*
 * Runs four callers at once against the shared helpers and counts that each piece runs exactly
 * once per call, even when some throw.
 */
#include "platform/sync/parallel.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>
#include <thread>
#include <vector>

TEST(RunParallel, DoesEachPieceOnceFromManyThreadsAndPassesAFailureOn)
{
    constexpr std::size_t Count = 100;
    std::atomic<int> failures = 0;
    auto call = [&] {
        for (int round = 0; round < 50; ++round) {
            std::vector<int> done(Count); // each by its own thread
            // Needs no atomics: no two pieces share an element, and the call returns after the
            // last one.
            RunParallel(Count, [&](std::size_t index) { ++done[index]; });
            EXPECT_EQ(done, std::vector<int>(Count, 1));
            try {
                RunParallel(Count, [&](std::size_t index) {
                    ++done[index];
                    // Fourteen pieces throw (3, 10, ... 94), yet one exception arrives, and the
                    // rest still run.
                    if (index % 7 == 3)
                        throw std::runtime_error("no");
                });
            } catch (const std::runtime_error&) {
                ++failures;
            }
            EXPECT_EQ(done, std::vector<int>(Count, 2));
        }
    };
    std::vector<std::jthread> callers;
    for (int i = 0; i < 4; ++i)
        callers.emplace_back(call);
    // Joins them; 4 callers with 50 rounds each make 200 failures.
    callers.clear();
    EXPECT_EQ(failures, 200);
    RunParallel(0, [](std::size_t) { FAIL(); });
}
