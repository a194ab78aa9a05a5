/*
 * Works out how much volume was traded at the bid and at the ask, gathers it by minute, and draws
 * the shares as a bar with percentages. GetTickInOutVolume splits a single trade; MinuteBars feeds
 * its result into bars through AddTrade, and SumWindow keeps a sixteen-minute total on each bar.
 * The newest bar's total is what GetRecentInOut gives to the thin row of the bar, below the day's
 * shares. Indexes take another path than stocks, by way of running sums instead of the side of a
 * trade. BuildMinuteBars continues from m_nextTick, so calls must follow one symbol until a reset.
 */
#include "panes/tick/InOutVolumes.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradeVolume.h"
#include "panes/tick/TickChildWnd.h"
#include "ui/table/CellSheet.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr int ColorBarBorder = 301, ColorBarBack = 302, ColorFallingBar = 33;
constexpr UINT InnerTextId = 39120, OuterTextId = 39121;
constexpr int SecondsOfDay = 86400;

InOut MakeInOut(int inner, int outer)
{
    // If one side is missing, both become 0; otherwise the other side would appear to hold the
    // whole volume.
    return inner == NoValue || outer == NoValue ? InOut() : InOut { inner, outer };
}

InOut GetRunningSides(CStockKey& key, int index)
{
    return MakeInOut(key.GetTickField(SetSideValues, index, FieldInnerVolume),
        key.GetTickField(SetSideValues, index, FieldOuterVolume));
}

// Across midnight too.
int SecondsBetween(int earlier, int later)
{
    // From 86390 to 10 it gives 20. An earlier time that is really the later one gives nearly a
    // whole day, which callers use to tell the direction.
    return (later - earlier + SecondsOfDay) % SecondsOfDay;
}

void DrawRow(CDC* dc, const CColorSet& colors, const CRect& rect, RatioBar::Row row, bool isLeftFalling)
{
    double sum = row.left + row.middle + row.right;
    if (sum <= 0)
        return dc->FillSolidRect(rect, colors.GetColor(ColorBarBack));
    auto fill = [&](double from, double to, int color) {
        // A part that doesn't start at the left edge leaves one pixel free, where the frame color
        // painted before shows as a divider. At a width of 100 with shares 600 and 400, the parts
        // cover 0 to 60 and 61 to 100.
        int left = rect.left + static_cast<int>(rect.Width() * from / sum) + (from > 0);
        int right = rect.left + static_cast<int>(rect.Width() * to / sum);
        if (right > left)
            dc->FillSolidRect(CRect(left, rect.top, right, rect.bottom), colors.GetColor(color));
    };
    fill(0, row.left, isLeftFalling ? ColorFallingBar : ColorUp);
    fill(row.left, row.left + row.middle, ColorPlain);
    fill(row.left + row.middle, sum, isLeftFalling ? ColorUp : ColorFallingBar);
}

// Shares are whole thousandths, as a figure carries integers: 3 inner of 8 is 375. NoShare keeps
// "nothing traded" apart from a true inner share of 0.
constexpr int NoShare = -1, WholeShare = 1000;

int GetInnerShare(InOut sides)
{
    auto sum = sides.inner + sides.outer;
    return sum > 0 ? static_cast<int>(sides.inner * WholeShare / sum) : NoShare;
}

void DrawShares(CellPainter& painter, const CellSheet::Item& item)
{
    auto row = [](int inner) {
        // An all-zero row has no sum, so it is painted as plain background.
        return inner == NoShare ? RatioBar::Row() : RatioBar::Row { double(inner), 0, double(WholeShare - inner) };
    };
    DrawRatioBar(painter.GetDC(), painter.GetColors(), item.rect, { row(item.values[0]), row(item.values[1]) });
}

}

InOut GetTickInOutVolume(CStockKey& key, int tickIndex)
{
    if (GetTickKind(&key) == SetSideValues) {
        // The sums lag one record behind the index's ticks.
        if (tickIndex < 1 || tickIndex > key.GetTickCurrentIndex(SetSideValues))
            return {};
        // Running sums have to be subtracted to get a single tick: tick 5 is record 4 minus record
        // 3.
        auto now = GetRunningSides(key, tickIndex - 1), before = GetRunningSides(key, tickIndex - 2);
        return { now.inner - before.inner, now.outer - before.outer };
    }
    int volume = std::max(GetTradeLots(key, SetTrades, tickIndex), 0);
    int side = key.GetTickField(SetTrades, tickIndex, FieldSide);
    // A trade marked with neither side counts for neither, so the two sides can add up to less
    // than the bar's volume.
    return { side == SideInner ? volume : 0, side == SideOuter ? volume : 0 };
}

InOut GetTotalInOut(CStockKey& key)
{
    if (GetTickKind(&key) == SetSideValues)
        return GetRunningSides(key, key.GetTickCurrentIndex(SetSideValues) - 1);
    return MakeInOut(key.GetField(FieldInnerVolume), key.GetField(FieldOuterVolume));
}

bool MinuteBars::BuildMinuteBars(CStockKey& key)
{
    int count = std::max(key.GetTickCurrentIndex(SetTrades), 0);
    // Taken before the reset below, which sets m_nextTick back to 0.
    bool hasChanged = count != m_nextTick;
    // Fewer trades than were already read means that the list began anew, so the old bars no
    // longer belong to it.
    if (count < m_nextTick)
        Reset();
    for (int type = key.GetSymbolType(), subType = key.GetSubType(); m_nextTick < count; ++m_nextTick) {
        int time = key.GetTickField(SetTrades, m_nextTick, FieldTime);
        int price = key.GetTickField(SetTrades, m_nextTick, FieldPrice);
        int volume = GetTradeLots(key, SetTrades, m_nextTick);
        // An unusable trade is passed over for good, as the loop moves m_nextTick on regardless.
        if (time >= 0 && volume >= 0 && IsValidFieldValue(price, type, subType))
            AddTrade(m_nextTick, time, price, volume, GetTickInOutVolume(key, m_nextTick));
    }
    return hasChanged;
}

void MinuteBars::ResetToRecent(CStockKey& key)
{
    Reset();
    auto timeOf = [&](int tick) { return std::max(key.GetTickField(SetTrades, tick, FieldTime), 0); };
    m_nextTick = std::max(key.GetTickCurrentIndex(SetTrades) - 1, 0);
    // Twice the window on both sides of the last trade, which may be a late one.
    constexpr int Reach = 2 * WindowMinutes * 60;
    // With the last trade at 10:00 the start is 9:28, and the loop steps back over trades from
    // 9:28 to 10:32, stopping at the first outside. No bars are made here; the next
    // BuildMinuteBars reads from that trade on.
    int start = (timeOf(m_nextTick) - Reach + SecondsOfDay) % SecondsOfDay;
    while (m_nextTick > 0 && SecondsBetween(start, timeOf(m_nextTick - 1) % SecondsOfDay) <= 2 * Reach)
        --m_nextTick;
}

void MinuteBars::AddTrade(int tickIndex, int time, int price, int volume, InOut sides)
{
    // Rounds down to the minute, 34265 to 34260, and folds times past midnight into the day, 90000
    // to 3600.
    int minute = time / 60 * 60 % SecondsOfDay;
    auto own = m_bars.rbegin();
    // A late trade lies a few minutes back; anything else is a new minute.
    while (own != m_bars.rend() && own->minute != minute && SecondsBetween(minute, own->minute) < WindowMinutes * 60)
        ++own;
    // The search has stopped at the trade's own minute or at the bar before it. With bars at 10:00
    // and 10:02, a trade of 10:01 passes the second and goes in between. The insertion invalidates
    // the old iterator, so it is made again to point to the new bar.
    if (own == m_bars.rend() || own->minute != minute)
        own = std::make_reverse_iterator(
            m_bars.insert(own.base(), { minute, price, price, price, price, 0, {}, tickIndex }) + 1);
    own->high = std::max(own->high, price);
    own->low = std::min(own->low, price);
    own->close = price;
    own->volume += volume;
    own->sides += sides;
    own->endTick = tickIndex + 1;
    // The reverse position turned into an index: the middle one of three bars gives 1. Later bars
    // may have this minute in their windows, so they are summed again too.
    for (auto bar = static_cast<std::size_t>(m_bars.rend() - own - 1); bar < m_bars.size(); ++bar)
        SumWindow(bar);
}

void MinuteBars::SumWindow(std::size_t bar)
{
    auto& last = m_bars[bar];
    last.recent = {};
    // The window includes the bar itself. For a bar at 10:20 it reaches back to 10:05; 10:04 is
    // 960 seconds away and stays out.
    for (++bar; bar > 0 && SecondsBetween(m_bars[bar - 1].minute, last.minute) < WindowMinutes * 60; --bar)
        last.recent += m_bars[bar - 1].sides;
}

void DrawRatioBar(CDC* dc, const CColorSet& colors, const CRect& rect, const RatioBar& bar)
{
    dc->FillSolidRect(rect, colors.GetColor(ColorBarBorder));
    auto main = rect;
    main.DeflateRect(1, 1);
    if (bar.main.left + bar.main.middle + bar.main.right <= 0)
        return dc->FillSolidRect(main, colors.GetColor(ColorBarBack));
    auto second = main;
    // At a height of 14 the frame leaves 12 inside: 4 for the thin row, one line of frame color,
    // and 7 for the main row.
    int height = std::max((rect.Height() + 1) / 3, 4);
    if (bar.isSecondAbove) {
        second.bottom = second.top + height - 1;
        main.top = second.bottom + 1;
    } else {
        second.top = second.bottom - height + 1;
        main.bottom = second.top - 1;
    }
    DrawRow(dc, colors, main, bar.main, bar.isLeftFalling);
    DrawRow(dc, colors, second, bar.second, bar.isLeftFalling);
}

InOutCells::InOutCells(InOut total)
    : innerLabel(LabelCell(InnerTextId, ColorDown, DT_LEFT))
    , outerLabel(LabelCell(OuterTextId, ColorUp))
{
    auto percent = [&](std::int64_t part) -> CString {
        auto sum = total.inner + total.outer;
        // Without any volume both sides read 0.00%, which avoids a division by zero.
        return FormatText("%.2f%%", sum > 0 ? 100.0 * double(part) / double(sum) : 0.0);
    };
    inner = { .text = percent(total.inner), .color = ColorDown, .align = DT_LEFT };
    outer = { .text = percent(total.outer), .color = ColorUp };
}

void AddInOutBar(CellSheet& sheet, InOut total, InOut recent, const CRect& rect)
{
    // The order of the values matters: DrawShares takes the first as the main row and the second
    // as the thin one.
    sheet.AddFigure(DrawShares, rect, NoColor, { GetInnerShare(total), GetInnerShare(recent) });
}

int PlaceInOutRow(CellSheet& sheet, InOut total, InOut recent, int top)
{
    constexpr int NarrowestBar = 30;
    const InOutCells cells(total);
    int digit = sheet.GetMarkWidth(), labelWidth = sheet.GetWidth(cells.innerLabel) + digit / 3;
    // Both sides get the width of the wider percentage, so the bar stays centered and doesn't
    // shift as one of them grows.
    int shareWidth = std::max(sheet.GetWidth(cells.inner), sheet.GetWidth(cells.outer)) + digit * 3 / 2;
    int left = sheet.GetArea().left, bottom = top + sheet.GetLineHeight();
    // Each call cuts the next piece off the line, so the calls must run from left to right. A
    // width of 0 only looks at the current position.
    auto take = [&](int width) {
        left += width;
        return CRect(left - width, top, left, bottom);
    };
    if (!sheet.Fits(take(0)))
        return bottom;
    sheet.Add(cells.innerLabel, take(labelWidth));
    sheet.Add(cells.inner, take(shareWidth));
    // The bar takes what the cells leave: 140 of 300 with labels of 20 and shares of 60. On a
    // narrow sheet it keeps 30, and the row runs past the right edge.
    auto bar = take(std::max(sheet.GetArea().Width() - 2 * (labelWidth + shareWidth), NarrowestBar));
    bar.DeflateRect(0, 2);
    AddInOutBar(sheet, total, recent, bar);
    sheet.Add(cells.outerLabel, take(labelWidth));
    sheet.Add(cells.outer, take(shareWidth));
    return bottom;
}

int PlaceInOutRow(CellSheet& sheet, CStockKey& key, InOut recent, int top)
{
    // The row is still placed, with zero shares, so what lies below keeps its position.
    if (!IsTickSymbolType(&key) || IsDelayedHongKongStock(&key) || key.GetTickCurrentIndex(SetTrades) <= 0)
        return PlaceInOutRow(sheet, InOut(), InOut(), top);
    return PlaceInOutRow(sheet, GetTotalInOut(key), recent, top);
}
