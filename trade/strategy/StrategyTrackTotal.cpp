/*
 * Shows a report grid with one row per contract and side, where the number in the tracked
 * strategies stands beside the number held in the account. Show rebuilds the rows from the
 * compared positions, and ShowQuote later refreshes just the price cells that a quote notice
 * concerns. Clicks on the account box and the refresh button go on to the owning page, so
 * CreatePanel has to be given that page before the dialog can be used.
 */
#include "trade/strategy/StrategyTrackTotal.h"

#include "libs/orders/HeldContract.h"
#include "libs/quotes/StockKey.h"
#include "libs/tradegrid/Cells.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "shell/Messages.h"
#include "trade/rows/GridColors.h"
#include "trade/strategy/StrategyColumns.h"
#include "trade/strategy/TrackedStrategy.h"

namespace {

constexpr COLORREF TooFewColor = RGB(245, 251, 183), TooManyColor = RGB(182, 252, 184);

class PositionRec : public CStockTradeRec {
public:
    // The cells are added in column order: name, tracked, held, price. A sold position is shown
    // with negative numbers, so 3 tracked and 2 held on the sell side read -3 and -2, both on the
    // "too few" background.
    explicit PositionRec(const TrackedPosition& position)
        : m_quote(position.order.symbol)
    {
        SetOrder(std::make_unique<COrder>(position.order));
        AddItem(new CReportRecordItemProdID(position.order.FormatSymbolString(0), position.order.symbol));
        int side = position.order.IsSell() ? -1 : 1;
        for (int volume : { position.tracked, position.held }) {
            auto* cell = AddItem(new CXTPReportRecordItemNumber(side * volume));
            if (position.held == position.tracked)
                continue;
            cell->SetBackgroundColor(position.held < position.tracked ? TooFewColor : TooManyColor);
            // Both backgrounds are pale whatever the color set, so the text is fixed at black to
            // stay readable on them.
            cell->SetTextColor(RGB(0, 0, 0));
        }
        AddItem(new CXTPReportRecordItemNumber);
        ShowPrice();
    }

    bool IsQuotedBy(const DataNotify& notice) const { return m_quote.IsChangedBy(notice); }
    void ShowPrice()
    {
        // Index of the cell that the constructor adds last; it must be there before ShowPrice is
        // called, and it moves if a cell is added before it.
        constexpr int PriceColumn = 3;
        auto* cell = static_cast<CXTPReportRecordItemNumber*>(GetItem(PriceColumn));
        cell->SetValue(CStockMgr2::GetPriceNow(m_quote.Get()));
        cell->SetCaption(CStockMgr2::FormatPriceNow(m_quote.Get()));
    }

private:
    void GetItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics) override
    {
        DoGetItemMetrics2(args, metrics);
    }

    HeldQuote m_quote;
};

}

BEGIN_MESSAGE_MAP(CStrategyTrackTotal, CXTResizeDialog)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

BOOL CStrategyTrackTotal::CreatePanel(CWnd& page)
{
    constexpr UINT TemplateId = 365;
    m_page = &page;
    return Create(TemplateId, &page);
}

BOOL CStrategyTrackTotal::OnInitDialog()
{
    m_grid.ReplacePlaceholder(this, Placeholder);
    SetResize(AccountBox, { 0, 0 }, { 1, 0 });
    SetResize(Placeholder, { 0, 0 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    GetDlgItem(Heading)->SetFont(m_fonts.GetSecondTextFont());
    FollowColorSet(m_grid);
    return CCustomReportHeader::InitHeader(&m_grid, StrategyTrackTotalColumns);
}

BOOL CStrategyTrackTotal::OnCommand(WPARAM wParam, LPARAM lParam)
{
    auto control = LOWORD(wParam);
    if (control != AccountBox && control != RefreshButton)
        return CXTResizeDialog::OnCommand(wParam, lParam);
    // The original parameters are passed on, so the page can handle the notification as if the
    // control were its own. TRUE keeps the base class from handling it as well.
    m_page->SendMessage(WM_COMMAND, wParam, lParam);
    return TRUE;
}

LRESULT CStrategyTrackTotal::OnColorsChanged(WPARAM, LPARAM)
{
    FollowColorSet(m_grid);
    return 0;
}

void CStrategyTrackTotal::Show(const std::vector<TrackedPosition>& positions)
{
    m_grid.Clear();
    for (auto& position : positions)
        m_grid.AddRecord(new PositionRec(position));
    m_grid.Populate();
    m_grid.AdjustColWidth();
}

void CStrategyTrackTotal::ShowQuote(const DataNotify& notice)
{
    bool hasChanged = false;
    for (int i = 0; i < m_grid.GetRecords()->GetCount(); ++i) {
        auto* row = static_cast<PositionRec*>(m_grid.GetRecords()->GetAt(i));
        // A notice without a connection code names no single contract, so it refreshes each row.
        if (!notice.GetConnCode() && !row->IsQuotedBy(notice))
            continue;
        row->ShowPrice();
        hasChanged = true;
    }
    // Widths are adjusted once after the loop, and not at all when no row was concerned.
    if (hasChanged)
        m_grid.GrowColumns();
}
