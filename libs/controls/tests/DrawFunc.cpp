/*
 * Paints on a small white canvas and reads the result back, as a row of '#' and '.' or as the
 * state of the device context. FreshCanvas keeps its canvas static so that the returned context
 * outlives the call. It whitens the canvas each time, or one case would show in the next.
 */
#include "libs/controls/DrawFunc.h"
#include "platform/gdi/guards.h"

#include <gtest/gtest.h>

namespace {

constexpr COLORREF White = RGB(255, 255, 255);
constexpr COLORREF Red = RGB(255, 0, 0);

// The pixels of a row: '#' drawn, '.' not.
CString RowOf(CDC* dc, int y, int width)
{
    CString row;
    for (int x = 0; x < width; ++x)
        row += dc->GetPixel(x, y) == White ? '.' : '#';
    return row;
}

CDC* FreshCanvas(int width, int height)
{
    static CWVMemDC canvas;
    auto* dc = canvas.GetDC(width, height);
    dc->FillSolidRect(0, 0, width, height, White);
    return dc;
}

}

TEST(CDrawFunc, ArtLinesRepeatTheirPatternAndStopBeforeTheEnd)
{
    auto* dc = FreshCanvas(24, 4);
    dc->SetBkMode(TRANSPARENT);
    // 0xAA is 10101010, taken from the highest bit. The end point, x = 12, stays undrawn.
    CDrawFunc::DrawArtLine(dc, { 0, 0 }, { 12, 0 }, 0xAA, Red, White);
    // Running leftward from 12, 0xCC draws 12, 11, 8, 7, 4 and 3.
    CDrawFunc::DrawArtLine(dc, { 12, 1 }, { 0, 1 }, 0xCC, Red, White);
    EXPECT_EQ(RowOf(dc, 0, 14), "#.#.#.#.#.#...");
    EXPECT_EQ(RowOf(dc, 1, 14), "...##..##..##.");
}

TEST(CDrawFunc, ABadgeLeavesTheGroundOfTheTextBesideIt)
{
    auto* dc = FreshCanvas(20, 20);
    CColorBk ground(dc, Red);
    CDrawFunc::DrawTextICON(dc, CRect(0, 0, 20, 20), "x", Red, White);
    EXPECT_EQ(dc->GetBkColor(), Red);
}

TEST(CBar, GrowsFromTheEdgeOfItsKind)
{
    // One thousandth of ten pixels still shows as one pixel, 20 of 10 just fills the bar, and
    // 0x80000000 draws nothing although it is above the maximum.
    struct {
        UINT maximum, value;
        int kind;
        const char* row;
    } cases[] = {
        { 10, 5, 2, "#####....." },
        { 10, 5, 3, ".....#####" },
        { 1000, 1, 2, "#........." },
        { 10, 20, 2, "##########" },
        { 10, 0, 2, ".........." },
        { 0, 5, 2, ".........." },
        { 10, 0x80000000, 3, ".........." },
    };
    for (auto& c : cases) {
        auto* dc = FreshCanvas(10, 2);
        CBar::DrawBar(dc, CRect(0, 0, 10, 2), c.maximum, c.value, Red, c.kind);
        EXPECT_EQ(RowOf(dc, 0, 10), c.row) << c.value << " of " << c.maximum;
    }
}
