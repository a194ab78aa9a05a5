/*
 * Checks where texts land, how they are broken, shortened, measured and clipped, and how the
 * record of drawn texts is kept. Most tests read that record, which holds string, rectangle and
 * color, so they need not recognize glyphs in pixels. Expected positions are computed from
 * measured widths and heights instead of fixed numbers.
 */
#include "platform/gdi/guards.h"
#include "platform/gdi/recorder.h"
#include "platform/gdi/tests/Canvas.h"

#include <gtest/gtest.h>

namespace {

class Texts : public ::testing::Test {
protected:
    Texts()
    {
        // Recording is a switch outside the fixture, so the destructor turns it off again for the
        // tests that follow.
        RecordDrawnTexts(true);
        canvas.dc.SetBkMode(TRANSPARENT);
        width = canvas.dc.GetTextExtent("0").cx;
        height = canvas.dc.GetTextExtent("0").cy;
    }
    ~Texts() override { RecordDrawnTexts(false); }

    // What a call of DrawText shows, line by line.
    std::vector<DrawnText> Draw(const char* text, CRect rect, UINT format)
    {
        // Switching it on again has to start an empty list, since the callers expect the texts of
        // this call alone.
        RecordDrawnTexts(true);
        canvas.dc.DrawText(text, -1, &rect, format);
        return GetRecordedTexts(window);
    }

    static inline const HWND window = reinterpret_cast<HWND>(std::uintptr_t { 3 });
    // Must stand before `canvas`, whose context points to it: members are built in this order and
    // destroyed in reverse.
    Surface surface { 400, 200 };
    struct Target {
        explicit Target(Surface& surface)
        {
            dc.Attach(CreateDeviceContext({ .surface = &surface, .clip = { { 0, 0, 400, 200 } }, .window = window }));
        }
        CDC dc;
    } canvas { surface };
    int width = 0;
    int height = 0;
};

TEST_F(Texts, StandWhereTheirFlagsSay)
{
    CRect cell(10, 20, 110, 60);
    // The cell is 100 wide and 40 high, so with a line height of 16 the middle line would start at
    // 20 + 12 = 32.
    int textWidth = 4 * width, middle = 20 + (40 - height) / 2;
    struct {
        UINT format;
        CPoint at;
    } cases[] = {
        { DT_SINGLELINE, { 10, 20 } }, { DT_SINGLELINE | DT_RIGHT, { 110 - textWidth, 20 } },
        { DT_SINGLELINE | DT_CENTER | DT_VCENTER, { 10 + (100 - textWidth) / 2, middle } },
        { DT_SINGLELINE | DT_RIGHT | DT_BOTTOM, { 110 - textWidth, 60 - height } },
        { DT_VCENTER, { 10, 20 } }, // means nothing without the single line
    };
    for (auto& c : cases) {
        auto drawn = Draw("1234", cell, c.format);
        ASSERT_EQ(drawn.size(), 1u);
        EXPECT_EQ(drawn[0].rect, CRect(c.at, SIZE { textWidth, height })) << "format " << c.format;
    }
}

TEST_F(Texts, AreShortenedMarkedAndBrokenIntoLines)
{
    int wide = canvas.dc.GetTextExtent("國").cx;
    // Three dots fit into the width of one Chinese character, so five widths leave room for four
    // characters. A comma may not begin a line and takes the character before it along. An empty
    // line moves the next one down but leaves no record. A long number is broken only with
    // DT_EDITCONTROL.
    struct {
        const char* text;
        int width;
        UINT format;
        std::vector<CString> lines;
    } cases[] = {
        { "加權指數期貨", 5 * wide, DT_SINGLELINE | DT_END_ELLIPSIS, { "加權指數..." } },
        { "加權指數期貨", 6 * wide, DT_SINGLELINE | DT_END_ELLIPSIS, { "加權指數期貨" } },
        { "&File && &Go", 200, DT_SINGLELINE, { "File & Go" } },
        { "&File", 200, DT_SINGLELINE | DT_NOPREFIX, { "&File" } },
        { "one\r\ntwo\nthree\n", 200, 0, { "one", "two", "three" } },
        { "one\r\n\r\ntwo", 200, 0, { "one", "two" } },
        { "外資買超，投信賣超", 4 * wide, DT_WORDBREAK, { "外資買", "超，投信", "賣超" } },
        { "abc defg hi", 8 * width, DT_WORDBREAK, { "abc defg", "hi" } },
        { "1234567890", 4 * width, DT_WORDBREAK, { "1234567890" } },
        { "1234567890", 4 * width, DT_WORDBREAK | DT_EDITCONTROL, { "1234", "5678", "90" } },
    };
    for (auto& c : cases) {
        std::vector<CString> lines;
        for (auto& text : Draw(c.text, { 0, 0, c.width, 190 }, c.format))
            lines.push_back(text.text);
        EXPECT_EQ(lines, c.lines) << c.text;
    }
}

TEST_F(Texts, StayBetweenThePartsThatAreDrawnAnew)
{
    Draw("between", { 0, 40, 100, 60 }, DT_SINGLELINE);
    canvas.dc.DrawText("covered", -1, CRect(0, 100, 100, 120), DT_SINGLELINE);
    CDC dc;
    // The box around the two parts would include "between", which stands at 40 to 60. Only the
    // parts themselves may decide which records vanish.
    dc.Attach(CreateDeviceContext(
        { .surface = &surface, .clip = { { 0, 0, 400, 30 }, { 0, 90, 400, 200 } }, .window = window }));
    dc.FillSolidRect(0, 0, 400, 200, 0);
    auto left = GetRecordedTexts(window);
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(left[0].text, "between");
}

TEST_F(Texts, AreMeasuredWithoutDrawing)
{
    CRect rect(10, 10, 11, 11);
    // The top left corner stays; right and bottom move to the longest line and the second line's
    // end.
    EXPECT_EQ(canvas.dc.DrawText("1234\n12", -1, &rect, DT_CALCRECT), 2 * height);
    EXPECT_EQ(rect, CRect(10, 10, 10 + 4 * width, 10 + 2 * height));
    EXPECT_TRUE(GetRecordedTexts(window).empty());

    // A text is as wide as its parts, in every face.
    for (auto* face : { "新細明體", "Arial", "Verdana", "Marlett" }) {
        CFont font(face, 15, FW_BOLD);
        CContextObjHandler<CFont> selected(&canvas.dc, &font);
        // "AVA" would come out narrower than its letters if pairs were moved together, and then
        // the sum would not match.
        auto extent = [&](const char* text) { return canvas.dc.GetTextExtent(text).cx; };
        EXPECT_EQ(
            extent("台甲電 2330 AVA"), extent("台甲") + extent("電 23") + extent("30 A") + extent("V") + extent("A"))
            << face;
        TEXTMETRIC metrics;
        canvas.dc.GetTextMetrics(&metrics);
        EXPECT_LE(metrics.tmHeight, 15) << face;
        EXPECT_GE(metrics.tmHeight, 13) << face;
    }
}

TEST_F(Texts, StayInsideTheirRectangleUnlessToldOtherwise)
{
    for (bool clips : { true, false }) {
        Canvas small(60, 20);
        small.dc.SetBkMode(TRANSPARENT);
        CRect cell(10, 2, 20, 18);
        small.dc.DrawText("WWWWWW", -1, &cell, DT_SINGLELINE | (clips ? 0 : DT_NOCLIP));
        // Six letters W are far wider than the 10 units of the cell, so ink passes column 20
        // unless it is clipped.
        EXPECT_EQ(small.Inked().right <= 20, clips);
    }
    Canvas opaque(60, 20);
    CRect cell(10, 2, 50, 18);
    opaque.dc.SetBkColor(RGB(0, 0, 0));
    // The text is a blank, so the ink can only come from the background, which must fill the cell
    // exactly.
    opaque.dc.ExtTextOut(12, 4, ETO_OPAQUE | ETO_CLIPPED, &cell, " ");
    EXPECT_EQ(opaque.Inked(), cell);
}

TEST_F(Texts, RecordsFollowCopiesAndVanishUnderFills)
{
    CDC memory;
    memory.CreateCompatibleDC(&canvas.dc);
    CBitmap bitmap;
    bitmap.CreateCompatibleBitmap(&canvas.dc, 100, 50);
    memory.SelectObject(&bitmap);
    memory.SetTextColor(RGB(255, 0, 0));
    memory.TextOut(5, 5, "105.5");
    canvas.dc.BitBlt(20, 30, 100, 50, &memory, 0, 0, SRCCOPY);
    auto drawn = GetRecordedTexts(window);
    ASSERT_EQ(drawn.size(), 1u);
    EXPECT_EQ(drawn[0].text, "105.5");
    EXPECT_EQ(drawn[0].color, RGB(255, 0, 0));
    // The record moves with the copied pixels: (5, 5) in the bitmap plus the target (20, 30).
    EXPECT_EQ(drawn[0].rect.TopLeft(), CPoint(25, 35));
    canvas.dc.FillSolidRect(0, 0, 200, 100, 0);
    EXPECT_TRUE(GetRecordedTexts(window).empty());
}

}
