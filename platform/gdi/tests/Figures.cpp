/*
 * Pins down which pixels lines, rectangles, polygons and pens cover, and how a context keeps
 * selected pens and saved states. One table of drawings with their expected pictures serves two
 * tests, once at scale 1 and once enlarged to scales 2 and 3. The inverting tests use operations
 * that undo themselves, so that a stray, blended or doubled pixel shows up.
 */
#include "platform/gdi/guards.h"
#include "platform/gdi/tests/Canvas.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

struct FigureCase {
    const char* name;
    std::function<void(CDC&)> draw;
    std::string expected;
};

// The pictures have 4 rows of 6 characters plus a line break. The test at higher scales cuts them
// by these sizes, so a new figure must keep to them.
const FigureCase Figures[] = {
    { "a filled rectangle ends before right and bottom", [](CDC& dc) { dc.FillSolidRect(1, 1, 3, 2, 0); },
        "......\n"
        ".###..\n"
        ".###..\n"
        "......\n" },
    { "a line leaves its last point out",
        [](CDC& dc) { dc.MoveTo(1, 1), dc.LineTo(4, 1), dc.MoveTo(5, 3), dc.LineTo(5, 0); },
        "......\n"
        ".###.#\n"
        ".....#\n"
        ".....#\n" },
    { "a slanted line takes one point a column", [](CDC& dc) { dc.MoveTo(0, 0), dc.LineTo(6, 3); },
        "#.....\n"
        ".##...\n"
        "...##.\n"
        ".....#\n" },
    { "dots go on around corners",
        [](CDC& dc) {
            // The pattern is three points on, three off, and it runs on through the corners. The
            // first path has six points, (0, 0) to (2, 0) and then (2, 1) to (4, 1), so its second
            // half falls into the gap. Starting afresh at the steps 2 and 4 would blacken the
            // whole last row.
            CPen dotted(PS_DOT, 1, RGB(0, 0, 0));
            CContextObjHandler<CPen> pen(&dc, &dotted);
            dc.MoveTo(0, 0), dc.LineTo(2, 0), dc.LineTo(2, 1), dc.LineTo(5, 1);
            POINT steps[] = { { 0, 3 }, { 2, 3 }, { 4, 3 }, { 6, 3 } };
            dc.Polyline(steps, 4);
        },
        "###...\n"
        "......\n"
        "......\n"
        "###...\n" },
    { "a wide line with square ends is not smoothed",
        [](CDC& dc) {
            CPen wide(PS_SOLID | PS_ENDCAP_SQUARE, 2, RGB(0, 0, 0));
            CContextObjHandler<CPen> pen(&dc, &wide);
            // Half the width, 1, goes to either side of the path, and the square ends add 1 more:
            // the first stretch covers columns 0 to 5 in rows 0 and 1, and the second reaches down
            // to row 3.
            POINT corner[] = { { 1, 1 }, { 5, 1 }, { 5, 3 } };
            dc.Polyline(corner, 3);
        },
        "######\n"
        "######\n"
        "....##\n"
        "....##\n" },
    { "a dot stands between two dashes",
        [](CDC& dc) {
            CPen dashDot(3, 1, RGB(0, 0, 0));
            CContextObjHandler<CPen> pen(&dc, &dashDot);
            // The pattern counts from the line's start, although that lies off the canvas: column
            // 0 is the ninth and last point of the dash, columns 1 to 3 are the gap, 4 and 5
            // belong to the dot.
            dc.MoveTo(-8, 0), dc.LineTo(6, 0);
        },
        "#...##\n"
        "......\n"
        "......\n"
        "......\n" },
    { "a rectangle's border lies inside", [](CDC& dc) { dc.Rectangle(0, 0, 5, 4); },
        "#####.\n"
        "#...#.\n"
        "#...#.\n"
        "#####.\n" },
    { "edges with the lower right one on top", [](CDC& dc) { dc.Draw3dRect(0, 0, 4, 3, RGB(0, 0, 0), RGB(255, 0, 0)); },
        "###?..\n"
        "#..?..\n"
        "????..\n"
        "......\n" },
    { "a polygon with its outline",
        [](CDC& dc) {
            CBrush black(RGB(0, 0, 0));
            CContextObjHandler<CBrush> brush(&dc, &black);
            POINT corners[] = { { 0, 0 }, { 4, 0 }, { 2, 2 } };
            dc.Polygon(corners, 3);
        },
        "#####.\n"
        ".###..\n"
        "..#...\n"
        "......\n" },
};

TEST(Figures, CoverTheirExactPixels)
{
    for (auto& figure : Figures) {
        Canvas canvas(6, 4);
        figure.draw(canvas.dc);
        EXPECT_EQ(canvas.Picture(), figure.expected) << figure.name;
    }
}

TEST(Figures, TakeWholeBlocksAtHigherScales)
{
    for (int scale : { 2, 3 }) {
        for (auto& figure : Figures) {
            if (std::string(figure.name).find("slanted") != std::string::npos
                || std::string(figure.name).find("polygon") != std::string::npos)
                continue; // these are finer there
            Canvas canvas(6, 4, scale);
            figure.draw(canvas.dc);
            std::string expected;
            for (std::size_t line = 0; line < 4; ++line) {
                std::string wide;
                // A row takes 7 characters with its line break, so row 2 starts at 14. Its
                // characters are repeated `scale` times, and then the row itself.
                for (char c : figure.expected.substr(line * 7, 6))
                    wide.append(static_cast<std::size_t>(scale), c);
                for (int i = 0; i < scale; ++i)
                    expected += wide + '\n';
            }
            EXPECT_EQ(canvas.Picture(), expected) << figure.name << " at scale " << scale;
        }
    }
}

TEST(Figures, DrawnTwiceWithAnInvertingPenLeaveNoTrace)
{
    // Both modes undo themselves only if the second drawing hits the same pixels as the first and
    // none is blended with its background, as smoothed edges would be.
    CPen thin(PS_SOLID, 1, RGB(90, 80, 70)), wide(PS_SOLID, 3, RGB(10, 200, 30)), dotted(PS_DOT, 1, RGB(255, 0, 0));
    const POINT corners[] = { { 3, 3 }, { 30, 8 }, { 12, 30 }, { 35, 35 }, { -20, 50 } };
    const std::function<void(CDC&)> figures[] = {
        [&](CDC& dc) { dc.Polyline(corners, 5); },
        [&](CDC& dc) { dc.Polygon(corners, 5); },
        [&](CDC& dc) { dc.Rectangle(5, 5, 33, 20); },
        [&](CDC& dc) { dc.Ellipse(2, 4, 36, 30); },
        [&](CDC& dc) {
            CContextObjHandler<CPen> pen(&dc, &wide);
            dc.Ellipse(2, 4, 36, 30), dc.Polyline(corners, 5);
        },
        [&](CDC& dc) {
            CContextObjHandler<CPen> pen(&dc, &dotted);
            dc.MoveTo(0, 7), dc.LineTo(39, 20);
        },
        [&](CDC& dc) {
            CRect rect(3, 3, 30, 20);
            dc.InvertRect(&rect);
        },
    };
    for (int scale : { 1, 2 }) {
        for (int mode : { R2_NOT, R2_XORPEN }) {
            for (std::size_t i = 0; i < std::size(figures); ++i) {
                Canvas canvas(40, 40, scale);
                CRect all(0, 0, 40, 40);
                // A background of many colors shows whether each pixel gets back its own value.
                canvas.dc.GradientFill(&all, RGB(10, 20, 30), RGB(200, 100, 250), false);
                CROP2 rule(&canvas.dc, mode);
                CContextObjHandler<CPen> pen(&canvas.dc, &thin);
                auto before = canvas.surface;
                // Reads the surface as one block, which needs rows that follow each other without
                // padding.
                auto pixels
                    = [](Surface& s) { return std::vector(s.Row(0), s.Row(0) + s.DeviceWidth() * s.DeviceHeight()); };
                figures[i](canvas.dc);
                EXPECT_NE(pixels(canvas.surface), pixels(before)) << "figure " << i;
                figures[i](canvas.dc);
                EXPECT_EQ(pixels(canvas.surface), pixels(before))
                    << "figure " << i << ", mode " << mode << ", scale " << scale;
            }
        }
    }
}

TEST(Figures, JoinedStretchesInvertEachPointOnce)
{
    for (int scale : { 1, 2, 3 }) {
        Canvas canvas(20, 20, scale);
        CROP2 rule(&canvas.dc, R2_NOT);
        POINT steps[] = { { 0, 0 }, { 5, 0 }, { 5, 5 }, { 12, 5 }, { 12, 10 }, { 2, 10 }, { 2, 19 } };
        canvas.dc.Polyline(steps, 7);
        // The summands are the lengths of the six stretches. A stretch leaves its last point to
        // the next one; a corner inverted by both would turn white again and be missing from the
        // count.
        EXPECT_EQ(canvas.CountBlack(), (5 + 5 + 7 + 5 + 10 + 9) * scale * scale) << "scale " << scale;
    }
}

TEST(Figures, FarAwayEndsCostNothingAndKeepTheirSlope)
{
    Canvas canvas(10, 10);
    // The ends are two billion apart, so a walk from point to point would take far too long, and
    // products of such lengths do not fit into 32 bits.
    canvas.dc.MoveTo(-1'000'000'000, -1'000'000'000);
    canvas.dc.LineTo(1'000'000'000, 1'000'000'000);
    EXPECT_EQ(canvas.CountBlack(), 10);
    EXPECT_EQ(canvas.dc.GetPixel(7, 7), RGB(0, 0, 0));
}

TEST(Contexts, GiveBackWhatWasSelected)
{
    Canvas canvas(4, 4);
    CPen red(PS_SOLID, 1, RGB(255, 0, 0));
    auto* first = canvas.dc.SelectObject(&red);
    LOGPEN pen;
    ASSERT_TRUE(first->GetLogPen(&pen));
    EXPECT_EQ(pen.lopnColor, RGB(0, 0, 0));
    {
        CPen green(PS_SOLID, 1, RGB(0, 255, 0));
        EXPECT_EQ(canvas.dc.SelectObject(&green), &red);
    }
    // The pen is gone for its owner, not for the context.
    canvas.dc.SetPixel(0, 0, 0);
    canvas.dc.MoveTo(0, 1);
    canvas.dc.LineTo(1, 1);
    EXPECT_EQ(canvas.dc.GetPixel(0, 1), RGB(0, 255, 0));
    // The object for green has been destroyed, so the context must hand back a pen that still
    // carries its color.
    auto* orphan = canvas.dc.SelectObject(first);
    ASSERT_TRUE(orphan->GetLogPen(&pen));
    EXPECT_EQ(pen.lopnColor, RGB(0, 255, 0));

    int level = canvas.dc.SaveDC();
    canvas.dc.SetTextColor(RGB(1, 2, 3));
    canvas.dc.SetViewportOrg(2, 2);
    canvas.dc.SaveDC();
    // Going back to the first level also drops the one saved after it, so nothing is left for the
    // last RestoreDC.
    EXPECT_TRUE(canvas.dc.RestoreDC(level));
    EXPECT_EQ(canvas.dc.GetTextColor(), RGB(0, 0, 0));
    EXPECT_EQ(canvas.dc.GetViewportOrg(), CPoint(0, 0));
    EXPECT_FALSE(canvas.dc.RestoreDC(-1));
}

}
