/*
 * Runs MergeLists over a table of small cases: first meetings without a base, additions,
 * deletions, changes and new orders on either side, and sides that are empty. Each row is
 * independent of the others.
 */
#include "libs/cloud/ListMerge.h"

#include <gtest/gtest.h>

TEST(ListMerge, KeepsWhatEitherSideHasDone)
{
    const NamedList a { "a", { "1", "2" } }, b { "b", { "3" } }, c { "c", { "4" } };
    struct {
        const char* what;
        // The first three stand in the order of MergeLists' arguments. In "changed by both", 1 was
        // deleted there, 7 added here and 8 added there, which leaves 2, 7, 8. In "nothing would
        // be left", the empty side counts as having none yet, so `a` isn't deleted.
        NamedLists base, mine, theirs, merged;
    } cases[] = {
        { "the first time", {}, { a }, { b }, { a, b } },
        { "the same name for the first time", {}, { { "a", { "1", "9" } } }, { a }, { { "a", { "1", "9", "2" } } } },
        { "added there", { a }, { a }, { a, b }, { a, b } },
        { "added here and there", { a }, { a, b }, { a, c }, { a, b, c } },
        { "deleted here", { a, b }, { a }, { a, b }, { a } },
        { "deleted there", { a, b }, { a, b }, { a }, { a } },
        { "deleted there, changed here", { a, b }, { a, { "b", { "3", "5" } } }, { a }, { a, { "b", { "3", "5" } } } },
        { "changed there", { a }, { a }, { { "a", { "2" } } }, { { "a", { "2" } } } },
        { "changed by both", { a }, { { "a", { "1", "2", "7" } } }, { { "a", { "2", "8" } } },
            { { "a", { "2", "7", "8" } } } },
        { "ordered anew there", { a, b }, { a, b }, { b, a }, { b, a } },
        { "ordered anew here", { a, b }, { b, a }, { a, b }, { b, a } },
        { "ordered anew there, added here", { a, b }, { a, b, c }, { b, a }, { b, a, c } },
        { "sorted there, added here", { { "a", { "1", "2", "3" } } }, { { "a", { "1", "2", "3", "4" } } },
            { { "a", { "3", "1", "2" } } }, { { "a", { "3", "1", "2", "4" } } } },
        { "sorted here, deleted and added there", { { "a", { "1", "2", "3" } } }, { { "a", { "3", "1", "2" } } },
            { { "a", { "1", "3", "4" } } }, { { "a", { "3", "1", "4" } } } },
        { "none there", { a, b }, { a, { "b", { "3", "5" } } }, {}, { a, { "b", { "3", "5" } } } },
        { "nothing would be left", { a }, { a }, {}, { a } },
    };
    // EXPECT goes on after a failure, so one run shows each failing row by its `what`.
    for (auto& test : cases)
        EXPECT_EQ(MergeLists(test.base, test.mine, test.theirs), test.merged) << test.what;
}
