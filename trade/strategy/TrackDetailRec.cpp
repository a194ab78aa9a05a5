/*
 * Builds the grid rows of one tracked strategy: the first leg shares the top row with the date,
 * profit, buttons and alert, and the further legs become child rows. The rows work on the orders
 * inside the top row's own copy of the strategy. ShowPrices therefore reads the prices into that
 * copy first and then lets the rows show them.
 */
#include "trade/strategy/TrackDetailRec.h"

#include "libs/quotes/StockKey.h"
#include "libs/tradegrid/ActionCells.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/rows/LiveProfitCell.h"

#include <ranges>

IMPLEMENT_DYNCREATE(CTrackDetailRec, CStockTradeRec)

CTrackDetailRec::CTrackDetailRec(const TrackedStrategy& strategy, bool isTicked)
    : m_strategy(strategy)
    , m_quote(strategy.legs.front().symbol)
{
    // The order is the one inside m_strategy, not a second copy, so what ReadPrices writes there
    // is what ShowPrice reads. The legs must not be added to or removed while rows point at them.
    SetOrder(&m_strategy.legs.front());
    AddItem(new CQotRecItemCheck(isTicked));
    AddItem(new CXTPReportRecordItemText(
        strategy.createTime.GetTime() > 0 ? strategy.createTime.Format("%Y/%m/%d") : CString("--")));
    AddLegCells(*GetOrder());
    AddStrategyCells();
    // The first leg is already on this row. A strategy of three legs thus gets two child rows.
    for (auto& leg : m_strategy.legs | std::views::drop(1))
        GetChilds()->Add(new CTrackDetailRec(&leg));
    SetExpanded(TRUE);
    ShowPrices();
}

CTrackDetailRec::CTrackDetailRec(COrder* leg)
    : m_quote(leg->symbol)
{
    SetOrder(leg);
    AddItem(new CXTPReportRecordItem);
    AddItem(new CXTPReportRecordItem);
    AddLegCells(*leg);
    // Empty cells keep a child row as long as its parent, so that the Column values fit both.
    for (int column = Profit; column <= Status; ++column)
        AddItem(new CXTPReportRecordItem);
}

void CTrackDetailRec::AddLegCells(const COrder& leg)
{
    AddItem(new CReportRecordItemProdID(leg.FormatSymbolString(0), leg.symbol));
    AddItem(new CXTPReportRecordItemNumber);
    AddItem(new CXTPReportRecordItemNumber(leg.IsSell() ? -leg.GetQty() : leg.GetQty()));
}

void CTrackDetailRec::AddStrategyCells()
{
    std::vector<CString> symbols;
    std::ranges::transform(m_strategy.legs, std::back_inserter(symbols), &COrder::symbol);
    AddItem(new LiveProfitCell(symbols));
    // The order of the pairs must match the columns Edit, Delete, SendSame and SendOpposite.
    for (auto [action, picture] : { std::pair { RowEdit, PictureEdit }, { RowDelete, PictureDelete },
             { RowOrder, PictureSend }, { RowSend, PictureSend } })
        AddItem(new CQotRecItemButton({ CArgs { action, picture } }));
    AddItem(new CXTPReportRecordItemText);
}

bool CTrackDetailRec::IsQuotedBy(const DataNotify& notice) const
{
    if (m_quote.IsChangedBy(notice))
        return true;
    // The cast is there just to reach the child list, which is read and not changed.
    auto& legs = *const_cast<CTrackDetailRec*>(this)->GetChilds();
    for (int leg = 0; leg < legs.GetCount(); ++leg) {
        if (static_cast<CTrackDetailRec*>(legs.GetAt(leg))->IsQuotedBy(notice))
            return true;
    }
    return false;
}

void CTrackDetailRec::ShowPrice()
{
    auto* cell = static_cast<CXTPReportRecordItemNumber*>(GetItem(Price));
    cell->SetValue(GetOrder()->RTPrice);
    cell->SetCaption(CStockMgr2::FormatPriceNow(m_quote.Get()));
}

void CTrackDetailRec::ShowPrices()
{
    // This has to come first: the price cells and the profit below show what it writes into the
    // legs and lastGain.
    ReadPrices(m_strategy);
    ShowPrice();
    for (int leg = 0; leg < GetChilds()->GetCount(); ++leg)
        static_cast<CTrackDetailRec*>(GetChilds()->GetAt(leg))->ShowPrice();
    auto alert = JudgeProfit(m_strategy.lastGain, m_strategy.profitAlert, m_strategy.lossAlert);
    auto* profit = static_cast<CReportRecordItemNumber*>(GetItem(Profit));
    profit->SetValue(m_strategy.lastGain);
    profit->SetBackgroundColor(alert.back);
    // White letters are for the strong color of a point that is reached, black for the pale one
    // near it, and the default where there is no alert.
    profit->SetTextColor(alert.back == CLR_DEFAULT ? CLR_DEFAULT : alert.isReached ? RGB(255, 255, 255) : RGB(0, 0, 0));
    static_cast<CXTPReportRecordItemText*>(GetItem(Status))->SetValue(alert.text);
}
