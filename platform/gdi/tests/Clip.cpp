/*
 * Checks how regions combine, how clipping limits drawing, what a context reports on release and
 * how mapping scales for print. Region results are compared point by point with plain set logic;
 * most other tests draw and then look at pixels. The printer test depends on the order StartDoc,
 * StartPage, drawing, EndPage, EndDoc, because it also checks when the file appears.
 */
#include "platform/gdi/context.h"
#include "platform/gdi/region.h"
#include "platform/gdi/tests/Canvas.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>

namespace {

TEST(Region, CombinesLikeSetsOfPixels)
{
    // The fixed seed makes a failing round repeat on the next run.
    std::mt19937 random(7);
    auto number = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    auto make = [&] {
        std::vector<CRect> rects;
        // One to six rectangles with sides of 0 to 5, so empty ones can occur. The furthest edge
        // is 11 + 5 = 16, which the 18 by 18 grid below covers.
        for (int i = number(6); i >= 0; --i) {
            int x = number(12), y = number(12);
            rects.emplace_back(x, y, x + number(6), y + number(6));
        }
        return Region(std::span<const CRect>(rects));
    };
    for (int round = 0; round < 200; ++round) {
        Region a = make(), b = make();
        Region both = a & b, either = a | b, only = a - b, one = a ^ b;
        for (int y = 0; y < 18; ++y) {
            for (int x = 0; x < 18; ++x) {
                POINT p { x, y };
                bool inA = a.Contains(p), inB = b.Contains(p);
                ASSERT_EQ(both.Contains(p), inA && inB);
                ASSERT_EQ(either.Contains(p), inA || inB);
                ASSERT_EQ(only.Contains(p), inA && !inB);
                ASSERT_EQ(one.Contains(p), inA != inB);
            }
        }
        // The rectangles of a region must not overlap, or code that walks them would handle a
        // pixel twice.
        for (auto& first : either.Rects()) {
            for (auto& second : either.Rects())
                ASSERT_TRUE(&first == &second || (first & second).IsRectEmpty());
        }
        // Equal sets must also give equal lists, whatever the order of the operands.
        ASSERT_EQ(either.Rects(), (b | a).Rects());
    }
}

TEST(Region, TellsWhatLiesInsideAFigure)
{
    CRgn triangle, hole, ring;
    POINT corners[] = { { 0, 0 }, { 20, 0 }, { 0, 20 } };
    triangle.CreatePolygonRgn(corners, 3, ALTERNATE);
    EXPECT_TRUE(triangle.PtInRegion(2, 2));
    EXPECT_FALSE(triangle.PtInRegion(15, 15));

    // Corners as wide as the box make circles around (20, 20) with radii 20 and 10. The point (20,
    // 5) is 15 from the center and so in the ring, while (1, 1) is about 27 away.
    ring.CreateRoundRectRgn(0, 0, 40, 40, 40, 40);
    hole.CreateRoundRectRgn(10, 10, 30, 30, 20, 20);
    EXPECT_EQ(ring.CombineRgn(&ring, &hole, RGN_DIFF), COMPLEXREGION);
    EXPECT_TRUE(ring.PtInRegion(20, 5));
    EXPECT_FALSE(ring.PtInRegion(20, 20));
    EXPECT_FALSE(ring.PtInRegion(1, 1));
}

TEST(Clip, BoxIsTheUpdateRegionsBounds)
{
    Canvas canvas(40, 40, 2, { { 2, 2, 10, 10 }, { 20, 20, 30, 30 } });
    CRect box;
    EXPECT_EQ(canvas.dc.GetClipBox(&box), COMPLEXREGION);
    EXPECT_EQ(box, CRect(2, 2, 30, 30));
    canvas.dc.FillSolidRect(0, 0, 40, 40, 0);
    EXPECT_EQ(canvas.CountBlack(), (64 + 100) * 4);

    canvas.dc.SetViewportOrg(5, 5);
    canvas.dc.GetClipBox(&box);
    EXPECT_EQ(box, CRect(-3, -3, 25, 25));
    // The rectangle is in logical units: with the origin at (5, 5) it means 5 to 8 on the surface,
    // inside the first part only.
    EXPECT_EQ(canvas.dc.IntersectClipRect(0, 0, 3, 3), SIMPLEREGION);
    canvas.dc.GetClipBox(&box);
    EXPECT_EQ(box, CRect(0, 0, 3, 3));
    EXPECT_EQ(canvas.dc.IntersectClipRect(100, 100, 200, 200), NULLREGION);
    canvas.dc.GetClipBox(&box);
    EXPECT_EQ(box, CRect());
}

TEST(Clip, ExcludedPartsStayUntouched)
{
    Canvas canvas(6, 3);
    CRect middle(2, 0, 4, 3);
    canvas.dc.ExcludeClipRect(&middle);
    canvas.dc.MoveTo(0, 1);
    canvas.dc.LineTo(6, 1);
    EXPECT_EQ(canvas.Picture(), "......\n##..##\n......\n");
}

struct Drawn {
    static inline CRect rect;
    static void Remember(HWND, const CRect& changed) { rect = changed; }
};

TEST(Contexts, TellWhatTheyChangedWhenReleased)
{
    Surface surface(50, 50, 2);
    auto window = reinterpret_cast<HWND>(std::uintptr_t { 7 });
    HDC dc = CreateDeviceContext({ .surface = &surface,
        .origin = { 5, 5 },
        .clip = { { 0, 0, 40, 40 } },
        .window = window,
        .onDrawn = Drawn::Remember });
    // The fills cover (3, 4) to (8, 10) and, cut at the clip edge, (30, 30) to (40, 40); the
    // report is the box around both, without the origin. On the surface the first one starts at
    // ((3 + 5) * 2, (4 + 5) * 2) = (16, 18).
    CDC::FromHandle(dc)->FillSolidRect(3, 4, 5, 6, 0);
    CDC::FromHandle(dc)->FillSolidRect(30, 30, 50, 50, 0);
    ReleaseDeviceContext(dc);
    EXPECT_EQ(Drawn::rect, CRect(3, 4, 40, 40));
    EXPECT_EQ(surface.Row(18)[16], 0xFF000000u);
}

TEST(Mapping, ScalesFiguresTextAndPensForThePrinter)
{
    auto path = std::filesystem::temp_directory_path() / ("gdi-print" + std::to_string(getpid()) + ".pdf");
    // A file left by an earlier run would spoil the check before EndDoc.
    std::filesystem::remove(path);
    CDC dc;
    ASSERT_TRUE(dc.CreatePrinterDC({ .file = path.string() }));
    EXPECT_TRUE(dc.IsPrinting());
    EXPECT_EQ(dc.GetDeviceCaps(LOGPIXELSX), 300);
    EXPECT_GT(dc.GetDeviceCaps(PHYSICALWIDTH), dc.GetDeviceCaps(HORZRES));
    EXPECT_GT(dc.GetDeviceCaps(HORZRES), 2000);
    ASSERT_GT(dc.StartDoc("quotes"), 0);
    ASSERT_GT(dc.StartPage(), 0);

    dc.SetMapMode(MM_ANISOTROPIC);
    dc.SetWindowExt(100, 100);
    dc.SetViewportExt(300, 300);
    dc.SetViewportOrg(30, 30);
    CRect rect(10, 10, 20, 20);
    // 300 / 100 makes a unit 3 pixels, so 10 becomes 10 * 3 + 30 = 60 and 20 becomes 90.
    dc.LPtoDP(&rect);
    EXPECT_EQ(rect, CRect(60, 60, 90, 90));

    dc.MoveTo(10, 10);
    dc.LineTo(20, 10);
    // Back to plain pixels for GetPixel. The pen of one unit became 3 pixels thick, rows 60 to 62,
    // and the line's end at column 90 is left out.
    dc.SetMapMode(MM_TEXT);
    dc.SetViewportOrg(0, 0);
    auto isBlack = [&](int x, int y) { return dc.GetPixel(x, y) == RGB(0, 0, 0); };
    EXPECT_TRUE(isBlack(60, 60) && isBlack(89, 62));
    EXPECT_FALSE(isBlack(59, 60) || isBlack(90, 60) || isBlack(60, 63));

    Canvas screen(10, 10);
    EXPECT_EQ(dc.GetTextExtent("甲級金 2882"), screen.dc.GetTextExtent("甲級金 2882"));
    EXPECT_GT(dc.EndPage(), 0);
    EXPECT_FALSE(std::filesystem::exists(path)) << "the file appears when it is whole";
    EXPECT_GT(dc.EndDoc(), 0);
    EXPECT_GT(std::filesystem::file_size(path), 1000u);
    std::filesystem::remove(path);

    CDC nowhere;
    ASSERT_TRUE(nowhere.CreatePrinterDC({ .file = "/no/such/folder/page.pdf" }));
    EXPECT_EQ(nowhere.StartDoc("quotes"), 0);
}

}
