/*
 * Lays out a stock's odd-lot quote from top to bottom: title, trade fields, a framed heading with
 * the trial match, the inner and outer volumes, and the book. LoadRows prepares the title and the
 * ladder, which LayOut then places in the sheet; each part starts where the one before it ended.
 * The trade status badge is no cell of the sheet, so it is painted after it and has its own
 * repaint on a change.
 */
#include "panes/tick/quotes/TickOddQuoteWnd.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/chart/TickChartOptions.h"
#include "panes/tick/InOutVolumes.h"
#include "panes/tick/quotes/OddLotCells.h"
#include "panes/tick/quotes/PanelParts.h"
#include "panes/tick/quotes/QuoteCells.h"
#include "panes/tick/tables/TableColors.h"
#include "panes/tick/TickChildTypes.h"
#include "platform/gdi/guards.h"
#include "ui/table/TradeStatusMark.h"
#include "util/FontMgr2.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr UINT TrialHeadingTextId = 65132;
constexpr int ColorTrialFrame = 395;

struct Entry {
    int field; // 0: blank
    UINT labelId;
};
// The first six entries form the left side and the last six the right, so the trading day stands
// beside the time.
constexpr Entry TradeEntries[] = { { FieldTradingDay, 65120 }, { FieldOddLotPrice, 65121 },
    { FieldOddLotLastVolume, 65122 }, { FieldOddLotVolume, 65123 }, { FieldOddLotDifference, 65124 },
    { FieldPrice, 65125 }, { FieldOddLotTime, 65126 }, { FieldOddLotChange, 65127 }, { FieldOddLotChangeRatio, 65128 },
    { FieldOddLotHigh, 65129 }, { FieldOddLotLow, 65130 }, { FieldOddLotReference, 65131 } };
// The empty entry makes the count even: price and volume stand on the left, the time on the right
// above a blank.
constexpr Entry TrialEntries[]
    = { { FieldOddLotTrialPrice, 65133 }, { FieldOddLotTrialVolume, 65134 }, { FieldOddLotTrialTime, 65135 }, {} };

int PlaceEntries(CellSheet& sheet, CStockKey& key, const CColorSet& colors, std::span<const Entry> entries, int top)
{
    std::vector<LabelledCell> pairs;
    for (auto [field, labelId] : entries) {
        // A blank still takes up its place in the list; without it the halves would part
        // elsewhere.
        pairs.push_back(field == 0
                ? LabelledCell()
                : LabelledCell { LabelCell(labelId, ColorQuoteTitle, DT_LEFT), ReadOddLotValue(key, colors, field) });
    }
    return PlacePairs(sheet, pairs, top);
}

}

IMPLEMENT_DYNCREATE(CTickOddQuoteWnd, CQuoteSheetWnd)

bool CTickOddQuoteWnd::IsSupported(CStockKey& key)
{
    return HasOddLotSession(&key) && IsChildTypeAvailable();
}

bool CTickOddQuoteWnd::DrawUnsupportedNotice(CDC* dc)
{
    DrawNotice(dc, FormatText(GetString(texts::PageNotSupported), GetTickChildTitle(ChildOddQuote)));
    return true;
}

bool CTickOddQuoteWnd::CanFillTradePane(int field, bool onlyAsks) const
{
    // The price of the ordinary market is refused when the cursor merely asks, but not on a double
    // click.
    return !onlyAsks || field != FieldPrice;
}

void CTickOddQuoteWnd::LoadRows(CStockKey& key, Start)
{
    CString symbol;
    key.GetID(symbol);
    m_title = LabelCell(
        FormatSymbolTitle(symbol, {}, TRUE) + " " + GetTickChildTitle(ChildOddQuote), ColorQuoteTitle, DT_LEFT);
    // A fresh ladder for each load, so nothing it kept from another symbol carries over.
    m_ladder = DepthLadder(DepthLadder::ShortBars);
}

void CTickOddQuoteWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    CQuoteSheetWnd::TakeChange(key, notify);
    // Comparing sheets cannot reveal a new status, as the badge lies outside them; its area is
    // therefore repainted on every change.
    auto badge = GetBadgeRect();
    Repaint(&badge);
}

CRect CTickOddQuoteWnd::GetBadgeRect() const
{
    auto badge = GetInnerRect();
    // Starts where the title text ends and runs to the right edge, one line high.
    badge.left += GetMetrics().GetWidth(m_title);
    badge.bottom = badge.top + GetMetrics().GetLineHeight();
    return badge;
}

void CTickOddQuoteWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    auto& area = sheet.GetArea();
    int line = sheet.GetLineHeight();
    sheet.Add(m_title, { area.left, area.top, area.right, area.top + line });
    int top = PlaceEntries(sheet, key, *GetColorSet(), TradeEntries, area.top + line);

    auto heading = LabelCell(TrialHeadingTextId, ColorQuoteTitle, DT_CENTER);
    // The box fits the heading with 6 pixels to spare: a text of 40 gives a box of 46.
    CRect box(area.left, top, area.left + sheet.GetWidth(heading) + 6, top + line);
    sheet.AddFrame(box, ColorTrialFrame);
    sheet.Add(heading, box);
    top = PlaceEntries(sheet, key, *GetColorSet(), TrialEntries, box.bottom);

    // Negative volumes count as 0, so an inner volume of -1 leaves that side empty.
    InOut sides { std::max(key.GetField(FieldOddLotInnerVolume), 0),
        std::max(key.GetField(FieldOddLotOuterVolume), 0) };
    top = PlaceInOutRow(sheet, sides, sides, top + 1);
    m_ladder.PlaceAlone(sheet, DepthBlock::OfOddLots(key), top + 1);
}

void CTickOddQuoteWnd::DrawContent(CDC* dc, CStockKey& key)
{
    // The sheet goes first, or its title row could cover the badge.
    CQuoteSheetWnd::DrawContent(dc, key);
    CContextObjHandler<CFont> font(dc, GetFontRef(FontText)->GetFont());
    auto badge = GetBadgeRect();
    PaintTradeStatusMark(dc, &badge, &key, GetColorSet());
}
