/*
 * Tests the building of line-break boxes from closing prices alone. A table covers extending and
 * turning at their limits, and a second test requires an update to give the same boxes as a full
 * build.
 */
#include "charts/special/linebreak/TLBBoxes.h"

#include <gtest/gtest.h>

namespace {

std::vector<TABar> MakeBars(std::initializer_list<int> closes)
{
    std::vector<TABar> bars;
    for (int close : closes)
        bars.push_back({ .close = close });
    return bars;
}

}

TEST(TLBBoxes, ExtendOrTurnBeyondTheLastOnes)
{
    using Boxes = std::vector<TLBBox>;
    // The inner pair is where a box starts and ends, followed by its first and last bar.
    Boxes rising { { { 90, 100 }, 0, 1 }, { { 100, 110 }, 1, 2 }, { { 110, 120 }, 2, 3 } };
    auto with = [&](TLBBox box) {
        auto boxes = rising;
        boxes.push_back(box);
        return boxes;
    };
    // With three lines a fall must pass 90, the bottom of the third last box: 90 itself adds
    // nothing, 89 turns. The new box starts at 110, the bottom of the last one. Zero lines count
    // as one.
    struct {
        int lines;
        std::vector<TABar> bars;
        Boxes boxes;
    } cases[] = {
        { 3, MakeBars({ 50, 50, 50 }), {} },
        { 3, MakeBars({ 90, 100, 110, 120, 105, 120 }), rising },
        { 3, MakeBars({ 90, 100, 110, 120, 90 }), rising },
        { 3, MakeBars({ 90, 100, 110, 120, 89 }), with({ { 110, 89 }, 1, 4 }) },
        { 1, MakeBars({ 90, 100, 110, 120, 109 }), with({ { 110, 109 }, 3, 4 }) },
        { 0, MakeBars({ 90, 100, 110, 120, 109 }), with({ { 110, 109 }, 3, 4 }) },
    };
    for (int index = 0; auto& c : cases) {
        TLBBoxes boxes;
        boxes.Build(c.bars, c.lines);
        EXPECT_EQ(boxes.GetAll(), c.boxes) << index;
        ++index;
    }
}

TEST(TLBBoxes, AnUpdateGivesWhatAFullBuildWould)
{
    auto bars = MakeBars({ 50, 50, 52, 55, 51, 49, 47, 46, 52, 56, 57, 40, 41, 60 });
    TLBBoxes whole;
    whole.Build(bars, 2);
    EXPECT_GT(whole.GetCount(), 8);
    for (int changed = 0; changed < std::ssize(bars); ++changed) {
        auto before = bars;
        // The updated object has seen a wrong close in its last bar, which Update must undo before
        // it goes on.
        before[changed].close = 1000;
        TLBBoxes updated;
        updated.Build(std::span(before).first(changed + 1), 2);
        updated.Update(bars, changed);
        EXPECT_EQ(updated.GetAll(), whole.GetAll()) << changed;
    }
}
