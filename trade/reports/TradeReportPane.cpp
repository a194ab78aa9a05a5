/*
 * Places the order grid, the fill grid and their tool rows, and turns clicks, choices and splitter
 * drags into settings. Handlers that change the layout or a ratio write it to m_settings and then
 * call ApplyLayout; Arrange reads it back and notes in m_shownLayout what it has placed. As the
 * settings may be shared with the frame's other report window, OnPaint compares the two and asks
 * for a new layout where they differ. The market, the filter and the fill view are instead kept by
 * Remember and brought back in RestoreChoices.
 */
#include "trade/reports/TradeReportPane.h"

#include "libs/orders/DealMgr.h"
#include "platform/win/adapt.h"
#include "platform/win/theme.h"
#include "shell/FrameCommands.h"
#include "trade/reports/ReportViews.h"
#include "trade/reports/TradeReports.h"

IMPLEMENT_DYNAMIC(CTradeReportPane, CDialog)

BEGIN_MESSAGE_MAP(CTradeReportPane, CReportPanel)
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_SETCURSOR()
ON_COMMAND_RANGE(FirstMarketButton, LastMarketButton, OnMarketButton)
ON_COMMAND(StyleButton, OnStyleButton)
ON_COMMAND(CloseButton, OnCloseButton)
ON_CONTROL(CBN_SELCHANGE, FilterBox, OnFilterChosen)
ON_CONTROL(CBN_SELCHANGE, FillViewBox, OnFillViewChosen)
END_MESSAGE_MAP()

namespace {

constexpr UINT ReportPaneTemplateId = 339;
// In the order of the market buttons, as OnInitDialog uses one counter for both.
constexpr UINT MarketTexts[] = { 38851, 38852, 38854 };
constexpr UINT FilterTexts[] = { 37285, 37286, 41416, 41412 }; // by OrderFilter
constexpr UINT FillViewTexts[] = { 51130, 51129 };
// Positions in the fill view box, so FillViewTexts has to keep the same order.
constexpr int SummaryView = 0, DetailView = 1;
constexpr UINT OrdersText = 51040;
constexpr int SplitterWidth = 6;
constexpr int LabelMargin = 3;

// What its place remembers.
constexpr auto Market = "market", Filter = "filter", FillView = "fills";

int MarketOfButton(int id)
{
    // The ids follow the account kinds from GX_ACCOUNT_STOCK on: 1178 gives that value itself,
    // 1179 the next one. Both ranges have to keep the same order.
    return id - CTradeReportPane::FirstMarketButton + GX_ACCOUNT_STOCK;
}

// Where the splitter begins: by its part of the whole, or in the middle of the room.
int PlaceSplitter(double ratio, int whole, int first, int last)
{
    // A ratio of 0.25 of 800 gives 200. A ratio of 0 with a room from 0 to 794 gives the middle,
    // 397.
    int place = ratio > 0 && ratio <= 1 ? static_cast<int>(whole * ratio) : (first + last) / 2;
    // In a window so small that last lies before first, first wins; std::clamp would not allow
    // such bounds.
    return std::max(first, std::min(place, last));
}

}

CTradeReportPane::CTradeReportPane(CTradeReportModeData* settings, Host host)
    : CReportPanel(ReportPaneTemplateId)
    , m_settings(settings)
    , m_host(host)
{
    // Room is scarce here: not the large font of the bars.
    LOGFONT font;
    theme::GetDefaultFont().GetLogFont(&font);
    for (auto* grid : std::initializer_list<CReportGrid*> { &m_orderGrid, &m_fillGrid }) {
        grid->m_followsColors = host == Host::Docked;
        grid->GetLook()->SetTextFont(font);
        grid->GetLook()->SetCaptionFont(font);
    }
}

BOOL CTradeReportPane::OnInitDialog()
{
    // Without settings from its maker the pane can look for them only now, when it has a window
    // from which to find the main frame.
    if (!m_settings) {
        auto* reports = FindFrameFeature<CTradeReports>(GetMainFrameOf(this));
        m_settings = reports ? &reports->GetModeData() : &m_ownSettings;
        // This changes the shared object, so the frame's floating window also begins side by side
        // until a layout is chosen.
        m_settings->BeginDocked();
    }
    for (int i = 0; i < std::ssize(m_marketButtons); ++i) {
        m_marketButtons[i].SubclassDlgItem(static_cast<UINT>(FirstMarketButton + i), this);
        m_marketButtons[i].SetXButtonStyle(xtpButtonKeepsPushed | xtpButtonThemed);
        m_marketButtons[i].SetWindowText(GetString(MarketTexts[i]));
    }
    m_closeButton.SubclassDlgItem(CloseButton, this);
    SetDlgItemText(OrdersLabel, GetString(OrdersText));
    // RestoreChoices selects entries by position, so the boxes have to be attached and filled
    // before it runs.
    FillChoices();
    m_orderGrid.onSent = [this](auto& order) { ShowQueryPage(order); };
    return CReportPanel::OnInitDialog();
}

void CTradeReportPane::FillChoices()
{
    // InsertString does not sort, even in a box that has CBS_SORT, so a text keeps its index from
    // the table. OnFilterChosen relies on that when it casts the position to OrderFilter.
    auto fill = [this](CComboBox& box, UINT id, std::span<const UINT> texts) {
        box.SubclassDlgItem(id, this);
        for (auto text : texts)
            box.InsertString(-1, GetString(text));
    };
    fill(m_filterBox, FilterBox, FilterTexts);
    fill(m_fillViewBox, FillViewBox, FillViewTexts);
}

void CTradeReportPane::RestoreChoices()
{
    GetChoice().SetKind(Recall(Market, GX_ACCOUNT_NONE));
    auto filter = Recall(Filter, OrderFilter::All);
    // SetCurSel sends no CBN_SELCHANGE, so OnFilterChosen does not run and the grid has to be told
    // separately.
    m_filterBox.SetCurSel(static_cast<int>(filter));
    m_orderGrid.SetFilter(filter);
    // Where nothing is remembered, the docked pane sums up the fills and the floating one lists
    // them singly.
    int view = Recall(FillView, m_host == Host::Docked ? SummaryView : DetailView);
    m_fillViewBox.SetCurSel(view);
    m_fillGrid.SetSummary(view == SummaryView);
}

void CTradeReportPane::OnMarketChosen()
{
    Remember(Market, GetMarket());
}

void CTradeReportPane::SetDockSide(bool isAtSide)
{
    // Combined counts as not vertical: away from the sides it is left alone, and just Vertical
    // turns into Horizontal.
    if (!m_hWnd || isAtSide == (m_settings->GetLayout() == Layout::Vertical))
        return;
    m_settings->SetLayout(isAtSide ? Layout::Vertical : Layout::Horizontal);
    ApplyLayout();
}

// The trade views follow what was done here.
void CTradeReportPane::ShowQueryPage(const COrder& order)
{
    // SendMessage returns after the frame has handled the message, so the pointer to the order
    // stays valid meanwhile; a posted message could arrive after the order is gone.
    if (auto* frame = GetMainFrameOf(this))
        frame->GetWnd()->SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionShowReportOf), reinterpret_cast<LPARAM>(&order));
}

// ---- Layout -------------------------------------------------------------------------------------------------------

ColumnView CTradeReportPane::GetView(ReportKind kind) const
{
    // The view depends on whether the fills are summed up, so SetSummary has to come before the
    // layout is applied, as in OnFillViewChosen.
    return GetTradeReportView(m_settings->GetLayout(), GetMarket(), kind, m_fillGrid.GetReport().IsSummary());
}

void CTradeReportPane::Arrange(CRect client)
{
    // Set first, because ArrangeToolRows reads it. That method takes client by reference, so the
    // grids get the area that it leaves there.
    m_shownLayout = m_settings->GetLayout();
    ArrangeToolRows(client);
    // An empty rectangle means that there is no splitter. Combined leaves it so, and then no line
    // is painted and no click or cursor hits it.
    m_splitter.SetRectEmpty();
    if (m_shownLayout == Layout::Horizontal)
        ArrangeSideBySide(client);
    else if (m_shownLayout == Layout::Vertical)
        ArrangeStacked(client);
    else
        m_orderGrid.MoveWindow(client);
    // SW_SHOWNA shows the grid without activating it, so a change of layout does not take the
    // focus.
    m_fillGrid.ShowWindow(m_shownLayout == Layout::Combined ? SW_HIDE : SW_SHOWNA);
    GetDlgItem(FillsLabel)->ShowWindow(m_shownLayout == Layout::Vertical ? SW_SHOWNA : SW_HIDE);
}

void CTradeReportPane::ArrangeToolRows(CRect& area)
{
    bool isVertical = m_shownLayout == Layout::Vertical, isDocked = m_host == Host::Docked;
    // Counts the markets of the user. With a single one there is nothing to choose, and the market
    // buttons stay hidden.
    int markets = HasMarket(GX_ACCOUNT_STOCK) + HasMarket(GX_ACCOUNT_FUTOPT) + HasMarket(GX_ACCOUNT_OVERSEAS);
    std::vector<Tool> tools { { OrdersLabel, isVertical } };
    for (int id = FirstMarketButton; id <= LastMarketButton; ++id) {
        m_marketButtons[id - FirstMarketButton].SetChecked(MarketOfButton(id) == GetMarket());
        tools.push_back({ id, markets > 1 && HasMarket(MarketOfButton(id)) });
    }
    tools.insert(tools.end(),
        { { AccountBox }, { QueryButton }, { SelectButton }, { FilterBox, isDocked }, { CancelButton },
            { NoticeLight, HasSeveralAccounts() }, { StyleButton, !isVertical },
            { FillViewBox, isDocked && m_shownLayout != Layout::Combined },
            { CloseButton, isDocked && !isVertical, true } });
    ArrangeTools(area, tools);
}

void CTradeReportPane::ArrangeSideBySide(const CRect& area)
{
    // The ratio is taken of area.right, not of the area's width, to match OnMouseMove, which
    // divides by client.right. With another base the splitter would not stay under the mouse.
    int x = PlaceSplitter(m_settings->ratios.horizontal, area.right, area.left, area.right - SplitterWidth);
    m_splitter = { x, area.top, x + SplitterWidth, area.bottom };
    m_orderGrid.MoveWindow(CRect(area.left, area.top, x, area.bottom));
    m_fillGrid.MoveWindow(CRect(m_splitter.right, area.top, area.right, area.bottom));
}

void CTradeReportPane::ArrangeStacked(const CRect& area)
{
    CRect label;
    // A client rectangle begins at 0,0, so the offset further down sets the label's place and
    // keeps its size.
    GetDlgItem(FillsLabel)->GetClientRect(label);
    // What has to fit under the order grid: the splitter, the label and a margin on both sides of
    // it. A label 14 high makes this 6 + 14 + 6 = 26, and the splitter then stops 26 above the
    // bottom.
    int below = SplitterWidth + label.Height() + 2 * LabelMargin;
    int y = PlaceSplitter(m_settings->ratios.vertical, area.bottom, area.top, area.bottom - below);
    m_splitter = { area.left, y, area.right, y + SplitterWidth };
    m_orderGrid.MoveWindow(CRect(area.left, area.top, area.right, y));
    label.OffsetRect(area.left + SplitterWidth, m_splitter.bottom + LabelMargin);
    GetDlgItem(FillsLabel)->MoveWindow(label);
    // In a window too low for both grids the maximum gives the fill grid a height of 0 instead of
    // a negative one.
    m_fillGrid.MoveWindow(CRect(area.left, y + below, area.right, std::max<int>(y + below, area.bottom)));
}

void CTradeReportPane::OnPaint()
{
    // Posted, not called, so that windows are moved after this painting has ended.
    if (m_shownLayout != m_settings->GetLayout()) // by the frame's other report window
        PostMessage(WM_COMMAND, CmdApplyLayout);
    CPaintDC dc(this);
    if (m_splitter.IsRectEmpty())
        return;
    CRect line = m_splitter;
    line.DeflateRect(m_shownLayout == Layout::Horizontal ? 2 : 0, m_shownLayout == Layout::Horizontal ? 0 : 2);
    dc.FillSolidRect(line, theme::Adapt(theme::Border));
}

// ---- The splitter -------------------------------------------------------------------------------------------------

void CTradeReportPane::OnLButtonDown(UINT flags, CPoint point)
{
    // The capture keeps mouse moves coming here while the pointer is over a grid or outside the
    // window. OnMouseMove takes it as the sign of a drag.
    if (m_splitter.PtInRect(point))
        SetCapture();
    else
        CReportPanel::OnLButtonDown(flags, point);
}

void CTradeReportPane::OnLButtonUp(UINT, CPoint)
{
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
}

void CTradeReportPane::OnMouseMove(UINT, CPoint point)
{
    CRect client;
    GetClientRect(client);
    // An empty client rectangle would leave partOf nothing to divide by.
    if (::GetCapture() != m_hWnd || client.IsRectEmpty())
        return;
    // Keeps the splitter's middle under the pointer: at 403 of 800 it stores 400 / 800 = 0.5,
    // which PlaceSplitter turns back into 400. The lower bound of 1 keeps a drag to the edge from
    // storing 0, which would mean never moved.
    auto partOf = [](int place, int whole) { return std::clamp(place - SplitterWidth / 2, 1, whole) / double(whole); };
    if (m_shownLayout == Layout::Horizontal)
        m_settings->ratios.horizontal = partOf(point.x, client.right);
    else
        m_settings->ratios.vertical = partOf(point.y, client.bottom);
    ApplyLayout();
}

BOOL CTradeReportPane::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    CPoint point;
    ::GetCursorPos(&point);
    // m_splitter is held in client coordinates, while GetCursorPos gives those of the screen.
    ScreenToClient(&point);
    if (!m_splitter.PtInRect(point))
        return CReportPanel::OnSetCursor(window, hit, message);
    ::SetCursor(LoadCursor(m_shownLayout == Layout::Horizontal ? IDC_SIZEWE : IDC_SIZENS));
    // TRUE ends the handling here; otherwise the cursor could be set again to another one.
    return TRUE;
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CTradeReportPane::OnMarketButton(UINT id)
{
    SelectMarket(MarketOfButton(static_cast<int>(id)));
}

void CTradeReportPane::OnStyleButton()
{
    // The button goes back and forth between Combined and Horizontal. Vertical takes no part in
    // this, and ArrangeToolRows hides the button there.
    if (m_shownLayout != Layout::Vertical)
        m_settings->SetLayout(m_shownLayout == Layout::Combined ? Layout::Horizontal : Layout::Combined);
    ApplyLayout();
}

void CTradeReportPane::OnCloseButton()
{
    if (auto* frame = GetMainFrameOf(this))
        frame->GetWnd()->SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionHidePane), DockingPaneId);
}

void CTradeReportPane::OnFilterChosen()
{
    m_orderGrid.SetFilter(static_cast<OrderFilter>(m_filterBox.GetCurSel()));
    Remember(Filter, m_filterBox.GetCurSel());
}

void CTradeReportPane::OnFillViewChosen()
{
    m_fillGrid.SetSummary(m_fillViewBox.GetCurSel() == SummaryView);
    Remember(FillView, m_fillViewBox.GetCurSel());
    ApplyLayout();
}
