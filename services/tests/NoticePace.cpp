#include "services/NoticePace.h"

#include <gtest/gtest.h>

TEST(NoticePace, RestsOnlyInAStormAndAfterAllThatWaited)
{
    struct {
        int waiting, taken, costEach;
        std::int64_t rest;
    } rounds[] = {
        { 1, 900, 50, 0 }, // few
        { 1, 3000, 1, 0 }, // cheap
        { 2000, 1999, 10, 0 }, { 2000, 2000, 10, NoticePace::RoundTime - 20'000 },
        { 2000, 2000, 40, 0 }, // late already
    };
    for (auto& round : rounds) {
        NoticePace pace;
        pace.Resume(0, round.waiting);
        for (int i = 0; i < round.taken; ++i)
            pace.Count(round.costEach);
        auto now = round.taken * round.costEach;
        pace.Resume(now, 5000);
        EXPECT_EQ(pace.GetRest(now), round.rest) << round.taken << " at " << round.costEach;
        pace.Resume(now + round.rest, 5000);
        EXPECT_EQ(pace.GetRest(now + round.rest), 0);
    }
}
