/*
 * Checks how a single quote cell chooses its marker, text and colors, and what it paints. The
 * fixture starts a test world, fills one key from it and draws cells straight into the frame's
 * window; the tests then read back pixels or drawn texts. Colors are counted by exact match, so a
 * blended pixel counts for none of them.
 */
#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "platform/testing/drawn.h"
#include "services/tests/World.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/PriceMarker.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/grid/tests/GridFrame.h"
#include "ui/quote/QuoteDataBuf.h"
#include "ui/TradingState.h"

namespace {

class QuoteCellTest : public testing::Test {
protected:
    QuoteCellTest()
    {
        // The world has to run before the key asks for its quote.
        EXPECT_TRUE(world.Start());
        key.Setup("2330.TW");
        key.UpdateQuote();
        frame.colors.ApplyStyle(2);
    }
    CRect Draw(int field, const CQuoteDataItem& item)
    {
        CClientDC dc(&frame);
        // Wipes what an earlier Draw left, so that Count and the search for stray pixels see this
        // cell alone.
        dc.FillSolidRect(CRect(0, 0, 200, 60), Paper);
        CRect text = cell;
        text.DeflateRect(2, 1);
        return DrawQuoteCell(&dc, frame.colors, cell, text, { field, "2330.TW", &key, &buffer, &item }, style);
    }
    // Pixels of that color in the cell.
    int Count(int colorId)
    {
        CClientDC dc(&frame);
        int count = 0;
        for (int y = cell.top; y < cell.bottom; ++y) {
            for (int x = cell.left; x < cell.right; ++x)
                count += dc.GetPixel(x, y) == frame.colors.GetColor(colorId);
        }
        return count;
    }
    // A text that wasn't drawn gives Paper, so the comparison fails instead of throwing.
    COLORREF ColorOf(const char* text) { return FindText(frame, text).value_or(DrawnText { .color = Paper }).color; }

    static constexpr COLORREF Paper = RGB(1, 2, 3);
    World world;
    GridFrame frame { { 200, 60 } };
    CFontRef font { std::make_unique<CFont>("Verdana", -15) };
    CStockKey key;
    CQuoteDataBuf buffer;
    // 108 wide and 20 high; the expected pixel counts rest on this size.
    CRect cell { 20, 20, 128, 40 };
    QuoteCellStyle style { .font = &font, .showsPriceMarker = true, .showsTriangle = true };
};

}

TEST(PriceMarker, TellsTheMostUrgentThing)
{
    // The precedence shows where two reasons meet: delayed data wins over state 2, and state 1
    // wins over a risen price. Without a previous price there is no arrow. The letters of states 4
    // and 5 need showsTrial, and an odd lot in state 4 shows its arrow even then.
    struct {
        PriceState price;
        PriceMarker::Shape shape;
        std::string_view letter;
    } cases[] = {
        { { .state = '0', .price = 11, .previous = 10 }, PriceMarker::Up, "" },
        { { .state = '0', .price = 10, .previous = 10 }, PriceMarker::Even, "" },
        { { .state = '0', .price = 9, .previous = 10 }, PriceMarker::Down, "" },
        { { .state = '0', .price = 9 }, PriceMarker::None, "" },
        { { .freshness = PriceState::Delayed, .state = '2' }, PriceMarker::Letter, "d" },
        { { .state = '1', .price = 11, .previous = 10 }, PriceMarker::Letter, "s" },
        { { .state = '2' }, PriceMarker::Letter, "!" },
        { { .state = '4', .showsTrial = true }, PriceMarker::Letter, "*" },
        { { .state = '5', .showsTrial = true }, PriceMarker::Letter, "#" },
        { { .state = '5', .price = 11, .previous = 10 }, PriceMarker::None, "" },
        { { .state = '4', .price = 11, .previous = 10, .isOddLot = true, .showsTrial = true }, PriceMarker::Up, "" },
        { { .direction = '1', .isOddLot = true }, PriceMarker::Letter, "*" },
    };
    for (auto& c : cases) {
        auto marker = ChoosePriceMarker(c.price);
        EXPECT_EQ(marker.shape, c.shape) << "case " << &c - cases;
        EXPECT_EQ(marker.letter, c.letter) << "case " << &c - cases;
    }
    EXPECT_EQ(ChooseStateArrow({ .state = '0', .direction = '2' }).shape, PriceMarker::Up);
    EXPECT_EQ(ChooseStateArrow({ .state = '4', .direction = '2' }).shape, PriceMarker::None);
}

TEST_F(QuoteCellTest, WithoutAQuoteOnlyCodeAndNameShow)
{
    // An item left from before must not show once the key is null.
    CQuoteDataItem stale { .value = 100, .text = "1.00" };
    EXPECT_EQ(FormatQuoteCellText({ 48, "2330.TW", nullptr, &buffer, &stale }, frame.colors).text, "--");
    EXPECT_EQ(FormatQuoteCellText({ 1, "2330.TW" }, frame.colors).text, "2330.TW");
    EXPECT_EQ(FormatQuoteCellText({ 2, "2330.TW" }, frame.colors).text, "晶圓代工");

    auto price = FormatQuoteCellText({ 48, "2330.TW", &key }, frame.colors);
    EXPECT_EQ(price.value, key.GetField(48));
    EXPECT_EQ(price.color, frame.colors.GetColor(ColorDown));
    // The name of two characters gets a wide space between them.
    EXPECT_EQ(SpreadShortName(&key, "代工"), "代　工");
    EXPECT_EQ(SpreadShortName(&key, "鴻KY"), "鴻KY");
}

TEST_F(QuoteCellTest, ALimitPriceStandsOnItsColor)
{
    // At the value of field 10 each of these three fields takes the upper limit's colors.
    for (int field : { 48, 39, 228 }) {
        Draw(field, { .value = key.GetField(10), .text = "1060" });
        EXPECT_GT(Count(ColorUpperLimitBack), 300) << field;
        EXPECT_EQ(ColorOf("1060"), frame.colors.GetColor(ColorUpperLimit)) << field;
    }
    CString rules;
    // Repeats one rule 50 times per color style, with commas only between. After the reload the
    // same value stands on the lower limit's color in field 49.
    for (int i = 0; i < 50 * ColorStyleCount; ++i)
        rules += i == 0 ? "-3" : ",-3";
    frame.colors.ReloadList2(rules);
    Draw(49, { .value = key.GetField(10), .text = "1060" });
    EXPECT_GT(Count(ColorLowerLimitBack), 300);
}

TEST_F(QuoteCellTest, MarksAChangeAsTheUserChose)
{
    // The frame's pixels count each corner once: two rows of 108 and two sides of 20 - 2 = 18,
    // together 252. The line is 2 pixels shorter than the cell. No mark comes without a highlight
    // or on a text that isn't a number.
    struct {
        int mark;
        const char* text;
        int highlight;
        bool isFilled;
        int framePixels;
    } cases[] = {
        { ChangeMarkFill, "12", 1, true, 0 },
        { ChangeMarkFrame, "12", 1, false, 2 * 108 + 2 * 18 },
        { ChangeMarkLine, "12", 1, false, 106 },
        { 2, "12", 1, false, 0 },
        { ChangeMarkFill, "12", 0, false, 0 },
        { ChangeMarkFill, "市價", 1, false, 0 },
    };
    for (auto& c : cases) {
        style.changeMark = c.mark;
        Draw(52, { .value = 12, .text = c.text, .highlight = c.highlight, .changed = 1 });
        EXPECT_EQ(Count(ColorChangedBack) > 0, c.isFilled) << "case " << &c - cases;
        EXPECT_EQ(Count(ColorChangedFrame), c.framePixels) << "case " << &c - cases;
    }
}

TEST_F(QuoteCellTest, BarsShowTheirShares)
{
    Draw(80, { .value = 25000, .text = "75.00" });
    // A share of 75 gives three parts against one; the tolerance of 40 is two columns of a cell 20
    // high.
    EXPECT_NEAR(Count(ColorUp), 3 * Count(ColorLowerLimitBack), 40);
    EXPECT_GT(Count(ColorUp), 0);
    EXPECT_TRUE(DrawnTexts(frame).empty());
    Draw(80, { .value = -1, .text = "--" });
    EXPECT_EQ(Count(ColorUp) + Count(ColorLowerLimitBack), 0);

    // Both signs share one scale, so +100 gets a quarter of the pixels of -400. One step beyond
    // the range, -401 shows a dash.
    buffer.range161Min = -400;
    buffer.range161Max = 100;
    Draw(161, { .value = -400, .text = "-4" });
    auto whole = Count(ColorDown);
    Draw(161, { .value = 100, .text = "+1" });
    EXPECT_EQ(4 * Count(ColorUp), whole);
    Draw(161, { .value = -401, .text = "-4.01" });
    EXPECT_TRUE(ShowsText(frame, "-"));

    Draw(126, { .text = "UD" });
    // One down arrow sets the measure: two up arrows must have twice its pixels.
    auto arrow = Count(ColorDown);
    Draw(126, { .text = "UUDE" });
    EXPECT_EQ(Count(ColorUp), 2 * arrow);
    EXPECT_GT(Count(ColorPlain), 0);
}

TEST_F(QuoteCellTest, NothingReachesBeyondTheCell)
{
    style.changeMark = ChangeMarkFrame;
    buffer.range160Max = buffer.range161Max = 1;
    for (int width : { 3, 9, 14, 30, 70 }) {
        cell.right = cell.left + width;
        for (int field : { 2, 48, 78, 80, 103, 126, 160, 161, 228 }) {
            Draw(field,
                { .value = key.GetField(10),
                    .text = field == 126 ? "UDUDUDUDUDUDUD" : "1060.25",
                    .highlight = 1,
                    .changed = 1 });
            CClientDC dc(&frame);
            int outside = 0;
            // Looks 5 pixels above and below the cell and well past its right edge, which is at
            // most 90.
            for (int y = 15; y < 45; ++y) {
                for (int x = 0; x < 120; ++x)
                    outside += !cell.PtInRect({ x, y }) && dc.GetPixel(x, y) != Paper;
            }
            EXPECT_EQ(outside, 0) << "field " << field << ", width " << width;
        }
    }
}

TEST_F(QuoteCellTest, ANumberIsShownWholeOrAsDots)
{
    style.showsPriceMarker = style.showsTriangle = true;
    for (int field : { 48, 78, 52 }) {
        bool wasShown = false;
        for (int width = 24; width < 110; width += 2) {
            cell.right = cell.left + width;
            Draw(field, { .value = 106025, .text = "1060.25" });
            bool isShown = ShowsText(frame, "1060.25");
            // Dots are allowed only until the number first fits; from then on each wider cell must
            // show it whole.
            EXPECT_TRUE(isShown || (!wasShown && ShowsText(frame, "..."))) << field << " in " << width;
            wasShown = isShown;
        }
        EXPECT_TRUE(wasShown) << field;
    }
}

TEST_F(QuoteCellTest, AHaltComesBeforeADeferredMatch)
{
    // Both reasons are present here and the halt wins. Further down, state 12 is the number, not a
    // digit's character.
    EXPECT_EQ(GetHaltStateText('2', '1'), "暫停交易");
    EXPECT_EQ(GetStateBadge('0', '2', &frame.colors)->text, "緩");
    EXPECT_EQ(GetStateBadge(12, 0, &frame.colors)->text, "開");
    EXPECT_FALSE(GetStateBadge('0', '0', &frame.colors));
}
