/*
 * Draws up to two lines for a stock: a bar that weighs the two sides of its volume against each
 * other, and below it the same sides as labelled numbers. The minute bars are built when the rows
 * load and again on each change; the layout then takes the recent part of the bar from them, while
 * the totals come from the key.
 */
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/hk/children/HKTable.h"
#include "panes/tick/InOutVolumes.h"
#include "panes/tick/quotes/QuoteSheetWnd.h"

// How much of a Hong Kong stock was traded at the bid and how much at the ask.
class CTickQuoteHKModuleWnd : public HKTable<CQuoteSheetWnd> {
public:
    DECLARE_DYNCREATE(CTickQuoteHKModuleWnd)

protected:
    bool IsSupported(CStockKey&) override { return true; } // it stands beside the tabs
    void LoadRows(CStockKey& key, Start start) override;
    void TakeChange(CStockKey& key, const DataNotify& notify) override;
    void LayOut(CellSheet& sheet, CStockKey& key) override;

private:
    MinuteBars m_minutes;
};

IMPLEMENT_DYNCREATE(CTickQuoteHKModuleWnd, CQuoteSheetWnd)

void CTickQuoteHKModuleWnd::LoadRows(CStockKey& key, Start)
{
    Subscribe(market::SetTrades);
    m_minutes.ResetToRecent(key);
    m_minutes.BuildMinuteBars(key);
}

void CTickQuoteHKModuleWnd::TakeChange(CStockKey& key, const DataNotify& notify)
{
    // Only a change of the tick list that touches the trades starts the bars again. After other
    // notices the build below goes on from the bars as they stand.
    if (notify.AsTickListChange() && notify.ChangesAnySet({ market::SetTrades }))
        m_minutes.ResetToRecent(key);
    m_minutes.BuildMinuteBars(key);
    HKTable::TakeChange(key, notify);
}

void CTickQuoteHKModuleWnd::LayOut(CellSheet& sheet, CStockKey& key)
{
    constexpr int NoBarAttribute = 7, BarMargin = 2;
    if (key.GetSymbolType() != market::TypeGeneralStock)
        return;
    // A delayed stock gets an empty InOut in place of its totals, for the bar and the numbers
    // alike.
    auto total = IsDelayedHongKongStock(&key) ? InOut() : GetTotalInOut(key);
    auto area = sheet.GetArea();
    CRect line(area.left + BarMargin, area.top, area.right - BarMargin, area.top + sheet.GetLineHeight());
    // The bar takes a whole line and pushes the numbers down by one; where the attribute is 1 they
    // move up to the top line. If there's no room for the bar, the numbers aren't drawn either.
    if (GetSymbolAttrV1(NoBarAttribute, &key) != 1) {
        if (!sheet.Fits(line))
            return;
        auto bar = line;
        bar.DeflateRect(0, BarMargin);
        AddInOutBar(sheet, total, m_minutes.GetRecentInOut(), bar);
        line.OffsetRect(0, line.Height());
    }
    if (!sheet.Fits(line))
        return;
    InOutCells cells(total);
    int gap = sheet.GetMarkWidth() / 3, middle = line.CenterPoint().x;
    int label = sheet.GetWidth(cells.innerLabel) + gap, share = sheet.GetWidth(cells.outer);
    sheet.Add(cells.innerLabel, { line.left, line.top, line.left + label, line.bottom });
    sheet.Add(cells.inner, { line.left + label, line.top, middle, line.bottom });
    // The outer number is set flush right, but it starts no nearer to the middle than the width of
    // the inner label, so a long one can't cover its own label. With middle 100, label 20, right
    // edge 198 and share 90, the greater of 108 and 120 makes it start at 120.
    int outer = std::max(line.right - share, middle + label);
    sheet.Add(cells.outerLabel, { middle, line.top, outer - gap, line.bottom });
    sheet.Add(cells.outer, { outer, line.top, line.right, line.bottom });
}
