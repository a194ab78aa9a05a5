/*
 * Shows the orders or the fills of one account in two grids that share the same space, with the
 * tools that suit the visible one. The layout in m_layout decides kind, market and style; changes
 * by the user go through TakeLayout, which tells the owner, while SetLayout takes the owner's own
 * change without an echo. The order filter and the summing of stock fills are remembered under the
 * pane's place instead of in the layout.
 */
#include "trade/reports/QuickReportPane.h"

#include "trade/reports/ReportViews.h"

IMPLEMENT_DYNCREATE(CQuickReportPane, CDialog)

BEGIN_MESSAGE_MAP(CQuickReportPane, CReportPanel)
ON_COMMAND(StatusButton, OnStatusButton)
ON_COMMAND(ShowButton, OnShowButton)
ON_COMMAND(CmdToggleStyle, OnToggleStyle)
END_MESSAGE_MAP()

namespace {

constexpr UINT QuickReportTemplateId = 390;
constexpr UINT FirstFilterItem = 58238, LastFilterItem = 58241; // + OrderFilter
constexpr UINT SummaryItem = 65150, DetailItem = 65151;

// What its place remembers.
constexpr auto Market = "market", Filter = "filter", SumsStockFills = "sums stock fills";

// Rebuilds the menu on each use, so no check mark is left from the last time. The callers take 0
// as nothing chosen.
UINT ChooseFromMenu(CDropDownButton& button, std::initializer_list<UINT> items, UINT checked)
{
    button.ClearMenu();
    for (auto id : items)
        button.AddItem(id, GetString(id));
    button.GetMenu().CheckMenuItem(checked, MF_BYCOMMAND | MF_CHECKED);
    return button.TrackMenu();
}

}

CQuickReportPane::CQuickReportPane()
    : CReportPanel(QuickReportTemplateId)
{
}

BOOL CQuickReportPane::CreateView(CWnd* parent, const Setup& setup)
{
    // These three must be set before Create, because the initialization of the dialog reads them.
    // A layout that is neither orders nor fills becomes stock orders in the first style.
    m_layout = ListLayout::Of(setup.layout).value_or(ListLayout());
    m_isOfPage = true;
    m_startsWithSummary = setup.sumsFills;
    if (!Create(parent, setup.place))
        return FALSE;
    m_orderGrid.ShowOnly(setup.tradeTypes);
    m_fillGrid.ShowOnly(setup.tradeTypes);
    return TRUE;
}

BOOL CQuickReportPane::OnInitDialog()
{
    m_statusButton.SubclassDlgItem(StatusButton, this);
    // The original caption is saved before any filter can replace it, since ApplyFilter needs it
    // to go back to showing all orders.
    m_statusButton.GetWindowText(m_statusCaption);
    m_showButton.SubclassDlgItem(ShowButton, this);
    m_fillGrid.SetSummary(m_startsWithSummary);
    return CReportPanel::OnInitDialog();
}

void CQuickReportPane::RestoreChoices()
{
    // A pane of a page takes the market from its stored layout, others from what their place
    // remembers.
    GetChoice().SetKind(m_isOfPage ? m_layout.market : Recall(Market, m_layout.market));
    ApplyFilter(Recall(Filter, OrderFilter::All));
}

// The button names the filter as long as it hides orders.
void CQuickReportPane::ApplyFilter(OrderFilter filter)
{
    m_orderGrid.SetFilter(filter);
    m_statusButton.SetWindowText(
        filter == OrderFilter::All ? m_statusCaption : GetString(FirstFilterItem + static_cast<UINT>(filter)));
}

void CQuickReportPane::SetLayout(ReportLayout layout)
{
    // m_layout is set first, so a market choice reported back during SelectMarket finds nothing
    // changed and calls no one. Before the window exists, the layout is just kept.
    m_layout = ListLayout::Of(layout).value_or(ListLayout());
    if (!m_hWnd)
        return;
    SelectMarket(m_layout.market);
    ApplyLayout();
}

void CQuickReportPane::TakeLayout(ListLayout layout)
{
    // The new layout is stored before the callback runs, so GetLayout already returns it there.
    if (std::exchange(m_layout, layout) != layout && onLayoutChanged)
        onLayoutChanged(GetLayout());
}

void CQuickReportPane::OnMarketChosen()
{
    Remember(Market, GetMarket());
    TakeLayout({ m_layout.kind, GetMarket(), m_layout.isSecondStyle });
}

void CQuickReportPane::OnAccountShown()
{
    // The first account shown counts as no change and leaves the summary from the setup alone.
    // Later, going from stock to futures turns summing off, and coming back to stock recalls the
    // user's choice.
    if (std::exchange(m_shownMarket, GetMarket()).value_or(GetMarket()) != GetMarket())
        m_fillGrid.SetSummary(GetMarket() == GX_ACCOUNT_STOCK && Recall(SumsStockFills, m_startsWithSummary));
}

ColumnView CQuickReportPane::GetView(ReportKind kind) const
{
    return GetQuickReportView(GetMarket(), kind, m_layout.isSecondStyle, m_fillGrid.GetReport().IsSummary());
}

void CQuickReportPane::Arrange(CRect client)
{
    bool isOrders = m_layout.kind == ReportKind::Orders;
    // Outside the stock market the button stays as long as a summary is shown, so that the user
    // can get back to the details.
    bool maySum = GetMarket() == GX_ACCOUNT_STOCK || m_fillGrid.GetReport().IsSummary();
    ArrangeTools(client,
        { { AccountBox }, { QueryButton }, { SelectButton, isOrders }, { CancelButton, isOrders },
            { StatusButton, isOrders }, { ShowButton, !isOrders && maySum }, { NoticeLight, HasSeveralAccounts() } });
    m_orderGrid.MoveWindow(client);
    m_fillGrid.MoveWindow(client);
    m_orderGrid.ShowWindow(isOrders ? SW_SHOWNA : SW_HIDE);
    m_fillGrid.ShowWindow(isOrders ? SW_HIDE : SW_SHOWNA);
}

void CQuickReportPane::OnStatusButton()
{
    // Menu items and filters run in parallel: Filled is 2, so its item is 58240, and subtracting
    // the first item gives the filter back.
    auto checked = FirstFilterItem + static_cast<UINT>(m_orderGrid.GetReport().GetFilter());
    auto items = { FirstFilterItem, FirstFilterItem + 1, FirstFilterItem + 2, LastFilterItem };
    auto chosen = ChooseFromMenu(m_statusButton, items, checked);
    if (!chosen)
        return;
    ApplyFilter(static_cast<OrderFilter>(chosen - FirstFilterItem));
    Remember(Filter, m_orderGrid.GetReport().GetFilter());
}

void CQuickReportPane::OnShowButton()
{
    auto checked = m_fillGrid.GetReport().IsSummary() ? SummaryItem : DetailItem;
    auto chosen = ChooseFromMenu(m_showButton, { DetailItem, SummaryItem }, checked);
    if (!chosen)
        return;
    // The choice is remembered for stock only, as OnAccountShown recalls it for no other market.
    if (GetMarket() == GX_ACCOUNT_STOCK)
        Remember(SumsStockFills, chosen == SummaryItem);
    m_fillGrid.SetSummary(chosen == SummaryItem);
    ApplyLayout();
}

void CQuickReportPane::OnToggleStyle()
{
    TakeLayout({ m_layout.kind, m_layout.market, !m_layout.isSecondStyle });
    ApplyLayout();
}
