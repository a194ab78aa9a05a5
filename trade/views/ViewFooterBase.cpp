/*
 * Reserves a strip at the lower edge of a page for a footer that the trade configuration supplies
 * as HTML text or as an address. CreateFooter makes its window, LayOutPage divides the client
 * area, and derived pages place their own windows through LayOut. Without a footer window the
 * strip counts as zero high, so the same layout serves both cases. Helpers dock a short list under
 * the main window and check a whole grid column from its header.
 */
#include "trade/views/ViewFooterBase.h"

#include "libs/orders/DealMgr.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/ctl/listctrl.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CViewStrategyBaseFooter, CViewBase)

BEGIN_MESSAGE_MAP(CViewStrategyBaseFooter, CViewBase)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

CViewStrategyBaseFooter::CViewStrategyBaseFooter(UINT templateId)
    : CViewBase(templateId)
{
}

int CViewStrategyBaseFooter::OnCreate(CREATESTRUCT* create)
{
    if (CViewBase::OnCreate(create) == -1)
        return -1;
    CreateFooter(GetFooterID());
    return 0;
}

void CViewStrategyBaseFooter::OnInitialUpdate()
{
    CViewBase::OnInitialUpdate();
    // A footer that could not be made in OnCreate gets a second chance here.
    if (!m_footer.m_hWnd)
        CreateFooter(GetFooterID());
    // The footer is created with an empty rectangle and gets its place only here, so this must
    // follow CreateFooter.
    LayOutPage();
    EnableDeal(DealMgr()->GetActServiceTSID(), DealMgr()->IsConnected());
}

// ---- The footer ---------------------------------------------------------------------------------------------------

void CViewStrategyBaseFooter::CreateFooter(int footerId)
{
    constexpr UINT FooterWndId = 6932;
    // Footer id 0 stands for no footer and skips the lookup.
    auto footer = footerId ? DealMgr()->GetConfigObject().GetFooter(footerId) : std::nullopt;
    if (!footer || footer->IsEmpty())
        return;
    // A height of zero or less makes no window; the two setters below then do nothing and return
    // FALSE.
    m_footerHeight = std::max(0, footer->height);
    if (m_footerHeight > 0 && !m_footer.m_hWnd)
        m_footer.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, FooterWndId);
    if (footer->url.IsEmpty())
        SetFooterHtml(footer->html);
    else
        SetFooterUrl(footer->url);
}

BOOL CViewStrategyBaseFooter::SetFooterHtml(const char* html)
{
    if (m_footer.m_hWnd)
        m_footer.SetHtmlText(html);
    return m_footer.m_hWnd != nullptr;
}

BOOL CViewStrategyBaseFooter::SetFooterUrl(const char* address)
{
    if (m_footer.m_hWnd)
        m_footer.SetHtmlUrl(address);
    return m_footer.m_hWnd != nullptr;
}

// ---- Layout -------------------------------------------------------------------------------------------------------

CRect CViewStrategyBaseFooter::GetAreaAboveFooter() const
{
    CRect area;
    GetClientRect(&area);
    // If the footer is higher than the page, the area becomes empty instead of turning upside
    // down.
    area.bottom = std::max<int>(area.top, area.bottom - GetFooterWndHeight());
    return area;
}

void CViewStrategyBaseFooter::OnSize(UINT type, int width, int height)
{
    CViewBase::OnSize(type, width, height);
    // A minimized or empty window keeps its last layout.
    if (type != SIZE_MINIMIZED && width && height)
        LayOutPage();
}

void CViewStrategyBaseFooter::LayOutPage()
{
    auto area = GetAreaAboveFooter();
    if (m_footer.m_hWnd)
        m_footer.MoveWindow(0, area.bottom, area.Width(), m_footerHeight);
    LayOut(area);
    Invalidate();
}

void CViewStrategyBaseFooter::LayoutFooterArea(CRect area, CWnd* main, CListCtrl* list, int listContentWidth)
{
    constexpr int SummaryRows = 3;
    CRect place;
    if (HandleOf(main)) {
        main->GetWindowRect(&place);
        ScreenToClient(&place);
        // The main window's present top becomes the upper limit, so whatever stands above it is
        // not covered.
        area.top = place.top;
        area.bottom = std::max(area.top, area.bottom);
    }
    // The list is docked first because the main window gets what it leaves.
    area = DockBottomList(area, list, listContentWidth, SummaryRows);
    if (HandleOf(main))
        main->MoveWindow(area);
}

CRect CViewStrategyBaseFooter::DockBottomList(CRect area, CListCtrl* list, int contentWidth, int maxRows)
{
    if (!HandleOf(list))
        return area;
    constexpr int ScrollBarRoom = 17;
    int rows = std::min(list->GetItemCount(), maxRows);
    list->ShowWindow(rows > 0 ? SW_SHOWNA : SW_HIDE);
    CRect row;
    // Without rows the list has just been hidden, and the whole area goes back to the caller.
    if (rows <= 0 || !list->GetItemRect(list->GetTopIndex(), &row, LVIR_BOUNDS))
        return area;
    // Rows beyond the limit need a vertical scroll bar, whose width can in turn call for a
    // horizontal one. With 5 items, a limit of 3, content 290 wide and an area of 300, 290 + 17 =
    // 307 exceeds 300, so 17 is also added to the height.
    int width = contentWidth + (list->GetItemCount() > maxRows ? ScrollBarRoom : 0);
    int scrollBar = width > area.Width() ? ScrollBarRoom : 0;
    // row.top is the offset of the first visible row inside the list, which leaves room for what
    // stands above it. With row.top 20, rows 18 high, 3 rows and no scroll bar, the list takes 20
    // + 3 * 19 + 1 = 78; it never starts above the area.
    int top = std::max<int>(area.top, area.bottom - (row.top + rows * (row.Height() + 1) + scrollBar + 1));
    list->MoveWindow(CRect(area.left, top, area.right, area.bottom));
    area.bottom = top;
    return area;
}

BOOL CViewStrategyBaseFooter::OnEraseBkgnd(CDC* dc)
{
    // The footer's strip is left out, since its own window covers it.
    PaintBackground(*dc, GetAreaAboveFooter());
    return TRUE;
}

void CViewStrategyBaseFooter::PaintBackground(CDC& dc, const CRect& area)
{
    dc.FillSolidRect(area, theme::Adapt(theme::Face));
}

// ---- Orders -------------------------------------------------------------------------------------------------------

void CViewStrategyBaseFooter::OnCheckAllHeaderClick(NMHDR* header)
{
    // The cast alone reads nothing; click is used only after header has proved to come from a
    // grid.
    auto* click = reinterpret_cast<XTP_NM_REPORTRECORDITEM*>(header);
    auto* grid = header ? dynamic_cast<CQotReportCtrl*>(FromHandlePermanent(header->hwndFrom)) : nullptr;
    if (!grid || !click->column || click->column->GetItemIndex() != GetCheckAllColumn())
        return;
    // The flag remembers the last header click, not the state of single boxes, so the first click
    // checks all and the next one unchecks them.
    m_areAllChecked = !m_areAllChecked;
    grid->CheckAllItems(m_areAllChecked, GetCheckAllColumn());
}
