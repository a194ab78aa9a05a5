/*
 * Ties a grid row to its order and picks the row's colors. The record either owns the order or
 * points to one kept elsewhere, and m_order serves both cases. Colors are settled in layers: row
 * background, then the toolkit's record and cell settings, then the signal colors, which override
 * everything.
 */
#include "libs/tradegrid/StockTradeRec.h"

#include "libs/orders/TradeColor.h"
#include "libs/tradegrid/QotReportCtrl.h"

IMPLEMENT_DYNCREATE(CStockTradeRec, CXTPReportRecord)

namespace {

constexpr auto OddRow = ColorIndexQot(11);
constexpr auto EvenRow = ColorIndexQot(12);
constexpr COLORREF SignalText = RGB(255, 255, 255);
constexpr COLORREF SignalBackground = RGB(10, 36, 106);

bool IsSecond(const CXTPReportRow* row)
{
    return row && row->GetIndex() % 2;
}

}

void CStockTradeRec::SetOrder(std::unique_ptr<COrder> order)
{
    m_ownOrder = std::move(order);
    m_order = m_ownOrder.get();
}

void CStockTradeRec::SetOrder(COrder* order)
{
    // Passing the order that the record already owns keeps it alive; any other pointer ends that
    // ownership. A borrowed order must outlive its use here.
    if (order != m_ownOrder.get())
        m_ownOrder.reset();
    m_order = order;
}

COrder* CStockTradeRec::OrderOf(const CXTPReportRecord* record)
{
    auto* row = dynamic_cast<const CStockTradeRec*>(record);
    return row ? row->m_order : nullptr;
}

CString CStockTradeRec::GetFormat(int decimals)
{
    // -1 gives "%.15g", which drops trailing zeros; 2 gives "%.2f".
    return decimals < 0 ? CString("%.15g") : CString(FormatText("%%.%df", decimals));
}

COLORREF CStockTradeRec::GetSideColor(int side)
{
    bool isBuy = side == GX_BS_BUY || side == GX_BS_OPENBUY;
    bool isSell = side == GX_BS_SELL || side == GX_BS_LONGSELL;
    return GetColor(isBuy ? QotColorBuy : isSell ? QotColorSell : QotColorOther);
}

void CStockTradeRec::SetBSTextColor(CXTPReportRecordItem* cell, const COrder& order, int leg)
{
    // Leg 0 is the first leg, or the whole order if it has just one.
    cell->SetTextColor(GetSideColor(leg ? order.leg2.side : order.HasTwoLegs() ? order.leg1Side : order.side));
}

COLORREF CStockTradeRec::BuySellMode()
{
    if (!m_order || !(m_order->IsBuy() || m_order->IsSell()))
        return CLR_NONE;
    return GetColor(m_order->IsBuy() ? QotColorBuyBase : QotColorSellBase);
}

COLORREF CStockTradeRec::EvenOddMode(const CXTPReportRow* row)
{
    return GetColor(IsSecond(row) ? EvenRow : OddRow);
}

void CStockTradeRec::GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    DoGetItemMetrics(args, metrics);
}

void CStockTradeRec::DoGetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    COLORREF tint = BuySellMode();
    // These are defaults and must be set before the base call, which can replace them.
    metrics->background = tint == CLR_NONE ? EvenOddMode(args->row) : tint;
    metrics->foreground = RGB(0, 0, 0);
    CXTPReportRecord::GetItemMetrics(args, metrics);
    ShowSignal(*metrics);
}

void CStockTradeRec::DoGetItemMetrics2(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    CXTPReportRecord::GetItemMetrics(args, metrics);
    if (auto* look = dynamic_cast<CQotRepPaintMgr*>(args->control->GetPaintManager())) {
        // A cell with its own background keeps its text color too, as the two belong together.
        // Otherwise the text is adapted to the grid's background and every second row gets a
        // stripe.
        if (metrics->background == CLR_NONE) {
            metrics->foreground = look->MakeReadable(metrics->foreground);
            metrics->background = IsSecond(args->row) ? look->GetStripeColor() : CLR_NONE;
        }
    }
    ShowSignal(*metrics);
}

void CStockTradeRec::ShowSignal(XTP_REPORTRECORDITEM_METRICS& metrics) const
{
    if (!m_isSignal)
        return;
    metrics.foreground = SignalText;
    metrics.background = SignalBackground;
}
