/*
 * Tests class records, rectangles, packed message values, file error texts and the held clock. The
 * two pane types exist for the first test only and enter the registry through static objects that
 * their IMPLEMENT macros define.
 */
#include "platform/base/clock.h"
#include "platform/base/exception.h"
#include "platform/base/object.h"
#include "platform/base/rect.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

struct BasePane : CObject {
    DECLARE_DYNAMIC(BasePane)
};
// Records no creator, which is why CreateObject gives null for this class below.
IMPLEMENT_DYNAMIC(BasePane, CObject)

struct QuotePane : BasePane {
    DECLARE_DYNCREATE(QuotePane)
};
IMPLEMENT_DYNCREATE(QuotePane, BasePane)

}

TEST(RuntimeClass, ObjectsAreMadeByNameWhenTheirBaseFits)
{
    auto* found = CRuntimeClass::FromName("QuotePane");
    ASSERT_EQ(found, RUNTIME_CLASS(QuotePane));
    EXPECT_TRUE(found->IsDerivedFrom(RUNTIME_CLASS(BasePane)));
    std::unique_ptr<CObject> pane(found->CreateObject());
    EXPECT_TRUE(pane->IsKindOf(RUNTIME_CLASS(BasePane)));
    EXPECT_EQ(DYNAMIC_DOWNCAST(QuotePane, pane.get()), pane.get());

    EXPECT_EQ(RUNTIME_CLASS(BasePane)->CreateObject(), nullptr);
    EXPECT_EQ(CRuntimeClass::FromName("NoPane"), nullptr);
    BasePane base;
    EXPECT_EQ(DYNAMIC_DOWNCAST(QuotePane, &base), nullptr);
}

TEST(Rect, CombinesLikeWindowsDo)
{
    // For each pair a and b, common is what & must give and around what | must give.
    struct {
        CRect a, b, common, around;
    } cases[] = {
        { { 0, 0, 10, 10 }, { 5, 5, 20, 8 }, { 5, 5, 10, 8 }, { 0, 0, 20, 10 } },
        { { 0, 0, 10, 10 }, { 10, 0, 20, 10 }, {}, { 0, 0, 20, 10 } }, // the edge lies outside
        { { 0, 0, 10, 10 }, { 3, 3, 3, 9 }, {}, { 0, 0, 10, 10 } }, // an empty one does not count
        { {}, { 5, 5, 1, 1 }, {}, {} },
    };
    for (auto& c : cases) {
        EXPECT_EQ(c.a & c.b, c.common);
        EXPECT_EQ(c.a | c.b, c.around);
    }
    CRect turned(10, 8, 2, 4);
    // 2 - 10: the width is negative while the sides are reversed.
    EXPECT_EQ(turned.Width(), -8);
    turned.NormalizeRect();
    EXPECT_EQ(turned, CRect(2, 4, 10, 8));
    EXPECT_TRUE(turned.PtInRect({ 2, 4 }));
    EXPECT_FALSE(turned.PtInRect({ 10, 7 }));
}

TEST(Types, PackedHalvesKeepTheirSigns)
{
    // -5 travels as 0xFFFB in the low half and must be widened with its sign to come back.
    auto packed = MAKELPARAM(-5, 300);
    EXPECT_EQ(CPoint(packed), CPoint(-5, 300));
    EXPECT_EQ(static_cast<short>(HIWORD(MAKEWPARAM(1, -120))), -120);
    // -6.75 goes to the nearest: (-648 - 48) / 96 is -7.25, cut to -7.
    EXPECT_EQ(MulDiv(-9, 72, 96), -7);
    // The product, 6000000000, needs more than 32 bits before the division brings it back into
    // range.
    EXPECT_EQ(MulDiv(2000000000, 3, 4), 1500000000);
    EXPECT_EQ(MulDiv(1, 1, 0), -1);
}

TEST(FileException, SaysWhatIsWrongWithWhichFile)
{
    EXPECT_STREQ(
        CFileException(CFileException::fileNotFound, ENOENT, "a.xml").what(), "a.xml: No such file or directory");
}

TEST(Clock, NeverRunsBackwardsWhereATestHasMovedItOn)
{
    // The held clock gains a second that never passed outside, so without the lead kept at release
    // the last reading would fall behind moved.
    HoldClock(0);
    MoveClock(1'000'000);
    auto moved = GetSteadyTime();
    ReleaseClock();
    EXPECT_GE(GetSteadyTime(), moved);
}
