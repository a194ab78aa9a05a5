/*
 * Lists the news about one stock over a number of days and keeps the list current. ShowPeriod
 * stores the stock and the dates, Query builds a new array from them, and Arrange fits the grid
 * and the scroll bar to it. Notices from the services and the cage arrive as window messages and
 * lead back to Query, except that a data notice to a hidden view just sets m_isBehind, for the
 * next ShowPeriod to act on. The window has to be created first, because OnCreate makes the cage
 * that ShowPeriod subscribes with.
 */
#include "news/stock/StockNewsView.h"

#include "news/model/RSSNewsCage.h"
#include "news/model/StockNewsArray.h"
#include "news/text/NewsWindow.h"
#include "pages/pane/PaneWnd.h"
#include "pages/settings/ModeData.h"
#include "platform/text/time.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "ui/grid/GridColors.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT GridId = 9100, ScrollBarId = 9101;

}

BEGIN_MESSAGE_MAP(CStockNewsView, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_NEWS_HEADLINES, OnHeadlines)
ON_MESSAGE(WM_NEWS_TEXT, OnTextArrived)
END_MESSAGE_MAP()

int CStockNewsView::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1 || !m_grid.CreateGrid(this, GridId)
        || !m_scrollBar.CreateIn(this, ScrollBarId, GetColorSetOf(this)))
        return -1;
    m_grid.SetSelectedColor(ColorChangedBack);
    // OnPaint fills the whole client area; without this style it would paint over the grid and the
    // scroll bar.
    ModifyStyle(0, WS_CLIPCHILDREN);
    // The cage is given the window handle, so it can't be made before the window exists.
    m_cage = std::make_shared<CRSSNewsCage>(m_hWnd);
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    return 0;
}

void CStockNewsView::OnDestroy()
{
    // Both registrations end while m_hWnd is still valid. The cage is null here if creation failed
    // before it was made.
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    if (m_cage)
        m_cage->Unsubscribe();
    CWnd::OnDestroy();
}

// ---- The news -----------------------------------------------------------------------------------------------------

void CStockNewsView::ShowPeriod(const CString& symbol, int endDate, int days)
{
    if (GetNewsFont() != m_shownFont)
        UpdateLook();
    // exchange stores the new value and returns the old one. m_days must be overwritten after the
    // comparison: going from 31 to 5 days with the same end date counts as a new period because
    // m_days still holds 31 there.
    bool isNewStock = std::exchange(m_symbol, symbol) != symbol;
    bool isNewPeriod = std::exchange(m_endDate, endDate) != endDate || m_days != days;
    m_days = days;
    if (isNewStock)
        m_cage->Subscribe(symbol);
    // The old list goes before the query, as Query can return early and would otherwise leave
    // another stock's news in place. With the same stock and period and nothing missed, the call
    // ends here without asking the services.
    if (isNewStock || isNewPeriod) {
        m_news.reset();
        m_grid.GoToNewest();
    } else if (!m_isBehind)
        return;
    Query();
}

// The service has the older ones by stock alone.
void CStockNewsView::Query()
{
    // Returning here leaves m_isBehind as it was, so news that was missed is still asked for by a
    // later ShowPeriod.
    auto news = m_symbol.IsEmpty() ? nullptr : GetNewsArray();
    if (!news)
        return;
    CNewsCriteria criteria;
    criteria.FilterSymbol = criteria.FilterDate = true;
    criteria.AddSymbols({ m_symbol });
    criteria.lastDate = FormatText("%08d", m_endDate);
    // The last day counts as one of the days: 31 days up to 20240923 go back 30 days, to 20240824.
    // If the end date can't be parsed, firstDate stays unset.
    if (auto end = ParseNewsTime(criteria.lastDate, ""))
        criteria.firstDate = (CTime(end) - CTimeSpan(m_days - 1, 0, 0, 0)).Format("%Y%m%d");
    news->SetRSSCage(m_cage, true);
    news->Query(&criteria);
    if (CStockNewsArray ofStock; ofStock.Load(m_symbol, m_endDate, m_days))
        news->AddStockNews(ofStock);
    // The grid reads the list through GetNews, so the array is filled first and swapped in whole.
    // This destroys the old array, and pointers to its items must not be kept across a query.
    // FollowList and Arrange come after it because the count may have changed.
    m_news = std::move(news);
    m_isBehind = false;
    m_grid.FollowList();
    Arrange();
}

void CStockNewsView::Reload()
{
    if (m_news)
        m_news->RequestUpdate({});
    Query();
}

LRESULT CStockNewsView::OnDataNotify(WPARAM kind, LPARAM payload)
{
    switch (DataNotify::FromMessage(kind, payload).GetKind()) {
    case RWS_DirectoryChange:
    case RWS_NewsProviderChange:
    case RWS_NewsSunrise:
    case RWS_NewsTick:
    case RWS_NewsTickList:
    case RWS_SymbolNewsHeadline:
        // Set before the test for visibility, which also fails when a parent window is hidden. In
        // a visible view Query clears it again once the new list is in place.
        m_isBehind = true;
        if (IsWindowVisible())
            Query();
        break;
    default:
        break;
    }
    return 0;
}

// Queries even while the view is hidden, unlike OnDataNotify.
LRESULT CStockNewsView::OnHeadlines(WPARAM, LPARAM)
{
    Query();
    return 0;
}

LRESULT CStockNewsView::OnTextArrived(WPARAM symbolKey, LPARAM key)
{
    AnnounceNewsText(symbolKey, key);
    return 0;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

CFontRef* CStockNewsView::GetNewsFont() const
{
    // The nearest pane up the chain of parents decides. Without one, or while it has no mode data,
    // the result is null.
    for (auto* window = GetParent(); window; window = window->GetParent()) {
        if (auto* pane = dynamic_cast<CPaneWnd*>(window))
            return pane->GetCurrentModeData() ? pane->GetCurrentModeData()->GetFontRef(FontText) : nullptr;
    }
    return nullptr;
}

LRESULT CStockNewsView::OnColorsChanged(WPARAM, LPARAM)
{
    UpdateLook();
    return 0;
}

void CStockNewsView::UpdateLook()
{
    // Remembered so that ShowPeriod can notice when the pane has another font and call this again.
    m_shownFont = GetNewsFont();
    m_scrollBar.SetColors(GetColorSetOf(this));
    m_grid.UpdateFont();
    Arrange();
}

void CStockNewsView::Arrange()
{
    CRect client;
    GetClientRect(client);
    bool isLonger = m_news && m_news->GetCount() > m_grid.GetVisibleRowCount(std::max<int>(client.bottom, 1));
    CRect bar = client;
    // The grid gives up Thickness pixels on the right for the bar. In display mode 2 it keeps the
    // full width, and the bar, which starts at the grid's right edge, gets a rectangle without
    // width.
    if (isLonger && !IsMainFrameDispMode2(this))
        client.right = std::max<int>(client.right - CFlatScrollbar::Thickness, 0);
    bar.left = client.right;
    PlaceControl(m_scrollBar, isLonger ? bar : CRect());
    m_grid.MoveWindow(client);
    m_scrollBar.ShowView(m_grid.GetCursor().GetView());
    Invalidate(FALSE);
}

void CStockNewsView::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // Sizes can arrive before OnCreate has made the children. The scroll bar is created last, so
    // its handle shows that the grid exists too.
    if (type != SIZE_MINIMIZED && m_scrollBar.GetSafeHwnd())
        Arrange();
}

void CStockNewsView::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (auto* colors = GetColorSetOf(this))
        dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
}

void CStockNewsView::Draw(CDC& dc)
{
    m_grid.Draw(dc);
}

// ---- Input --------------------------------------------------------------------------------------------------------

void CStockNewsView::OpenSelected()
{
    auto* item = m_news ? m_news->GetItem(m_grid.GetCursor().GetSelected()) : nullptr;
    if (auto* window = item ? GetNewsWindow(this) : nullptr)
        window->ShowNews(*item, m_symbol);
}

void CStockNewsView::HandleKey(UINT key)
{
    if (key == VK_RETURN)
        return OpenSelected();
    if (key == VK_HOME || key == VK_END)
        m_grid.Select(key == VK_HOME ? 0 : m_grid.GetCursor().GetCount() - 1);
    else if (!m_grid.HandleKey(key))
        return;
    m_scrollBar.ShowView(m_grid.GetCursor().GetView());
}

void CStockNewsView::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (m_grid.Scroll(static_cast<int>(code), m_scrollBar.GetThumbPosition(position)))
        m_scrollBar.ShowView(m_grid.GetCursor().GetView());
}

BOOL CStockNewsView::OnMouseWheel(UINT, short delta, CPoint)
{
    // The division drops part notches: with a WHEEL_DELTA of 120, a delta of 240 scrolls up two
    // lines, -120 down one, and 60 not at all.
    for (int notches = delta / WHEEL_DELTA; notches != 0; notches -= notches > 0 ? 1 : -1)
        OnVScroll(notches > 0 ? SB_LINEUP : SB_LINEDOWN, 0, nullptr);
    return TRUE;
}

BOOL CStockNewsView::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* notify = AsGridNotify(wParam, lParam);
    if (!notify)
        return CWnd::OnNotify(wParam, lParam, result);
    // The notice gives the row as counted from the top of the view: with row 20 on top, row 3 is
    // item 23. A click below the last item gives an index past the count and opens nothing.
    int index = m_grid.GetCursor().GetTop() + notify->second;
    if (wParam == GridRowClicked && notify->first && index < m_grid.GetCursor().GetCount()) {
        m_grid.Select(index);
        OpenSelected();
    }
    return TRUE;
}
