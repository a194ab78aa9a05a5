/*
 * Shows a short list of headlines in a docked bar and keeps it current while the bar is visible.
 * Messages from the symbol hub, the login and the chosen news source lead to QueryNews, which
 * builds a new list, or insert a single headline into the present one. Both ways end in
 * OnNewsChanged, which updates the grid and lays out the scroll bar again. While hidden, the bar
 * drops its subscription and ignores data, and showing it loads everything afresh.
 */
#include "news/bars/DockNewsBar.h"

#include "libs/login/QOSProxy.h"
#include "libs/text/Texts.h"
#include "news/model/RSSNewsCage.h"
#include "news/text/NewsWindow.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "ui/table/StripControls.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT BarId = 59431, BarMenu = 9421;
// CalcDynamicLayout adds this margin to the height and Arrange takes it off again, so both must
// use the same value.
constexpr int Border = 2;

}

IMPLEMENT_DYNAMIC(CDockNewsBar, CControlBar)

BEGIN_MESSAGE_MAP(CDockNewsBar, CControlBar)
ON_WM_DESTROY()
ON_WM_SHOWWINDOW()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_CONTEXTMENU()
ON_WM_KEYDOWN()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
ON_MESSAGE(WM_NEWS_HEADLINES, OnHeadlines)
ON_MESSAGE(WM_NEWS_TEXT, OnTextArrived)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
END_MESSAGE_MAP()

CDockNewsBar::~CDockNewsBar()
{
    // Destroying the window here lets OnDestroy run while the members it needs still exist.
    DestroyWindow();
}

bool CDockNewsBar::CreateBar(CFrameWnd& frame)
{
    // The window comes from CWnd::Create and not from a control bar's own creation, so the
    // alignment is set by hand. Without WS_VISIBLE it starts hidden.
    m_dwStyle = CBRS_ALIGN_BOTTOM;
    if (!CWnd::Create(AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), GetString(texts::Notice),
            WS_CHILD | WS_CLIPCHILDREN, CRect(), &frame, BarId)
        || !m_grid.CreateGrid(this, Grid) || !m_scrollBar.CreateIn(this, ScrollBar, GetColorSetOf(this)))
        return false;
    m_grid.SetFocusLook(false);
    // Needs the window handle, so it cannot be made before the window.
    m_cage = std::make_shared<CRSSNewsCage>(m_hWnd);
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    return true;
}

void CDockNewsBar::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    // There is no cage if creation failed at the grid or the scroll bar, yet the window is still
    // destroyed through here.
    if (m_cage)
        m_cage->Unsubscribe();
    CControlBar::OnDestroy();
}

void CDockNewsBar::ApplySettings(const CNewsBarModeData& settings)
{
    m_settings = settings;
    m_grid.UpdateFont();
    // A hidden bar only remembers the settings and the font. OnShowWindow subscribes and loads
    // when it appears.
    if (!IsVisible())
        return;
    Subscribe();
    ReloadNews();
    // Row count and font decide the height of the bar, so the frame has to lay out its bars again.
    GetDockingFrame()->RecalcLayout();
}

CSize CDockNewsBar::CalcDynamicLayout(int, DWORD mode)
{
    const CGrid& grid = m_grid;
    // The frame decides the width, the settings the height: 3 rows of 20 pixels need 3 * 20 + 2 *
    // 2 = 64.
    return { CControlBar::CalcFixedLayout((mode & LM_STRETCH) != 0, TRUE).cx,
        m_settings.Rows * grid.GetRowHeight() + 2 * Border };
}

// ---- The list -----------------------------------------------------------------------------------------------------

CNewsCriteria CDockNewsBar::GetCriteria() const
{
    CNewsCriteria criteria;
    if (auto* hub = GetSymbolHub())
        hub->FillNewsCriteria(&criteria);
    // Comes after the hub has filled in its part, so the bar's own choice is applied on top of it.
    m_settings.Select(criteria);
    return criteria;
}

void CDockNewsBar::Subscribe()
{
    // Also ends a subscription that no longer fits, for example after the settings have turned to
    // another source.
    if (ShowsChosenNews() && IsVisible())
        m_cage->Subscribe();
    else
        m_cage->Unsubscribe();
}

void CDockNewsBar::ReloadNews()
{
    m_grid.GoToNewest();
    QueryNews();
}

void CDockNewsBar::QueryNews()
{
    // If no array is to be had, the old list stays on show.
    auto news = GetNewsArray();
    if (!news)
        return;
    // The array must know the cage before the query that is to read from it.
    if (ShowsChosenNews())
        news->SetRSSCage(m_cage);
    auto criteria = GetCriteria();
    news->Query(&criteria, MostNews);
    // The grid reads its rows through m_news, so the new list takes over only once it is filled.
    m_news = std::move(news);
    OnNewsChanged();
}

void CDockNewsBar::OnNewsChanged()
{
    m_grid.FollowList();
    // The number of headlines decides whether the scroll bar needs room.
    Arrange();
}

void CDockNewsBar::OnShowWindow(BOOL isShown, UINT status)
{
    CControlBar::OnShowWindow(isShown, status);
    // WM_SHOWWINDOW arrives before the window's visible state changes. That is why isShown decides
    // here and not Subscribe, which asks IsVisible.
    if (!isShown)
        return m_cage->Unsubscribe();
    if (ShowsChosenNews())
        m_cage->Subscribe();
    // Whatever came in while the bar was hidden was ignored, so the list is read anew.
    ReloadNews();
}

LRESULT CDockNewsBar::OnDataNotify(WPARAM kind, LPARAM payload)
{
    if (!IsVisible())
        return 0;
    auto notify = DataNotify::FromMessage(kind, payload);
    switch (notify.GetKind()) {
    case RWS_DirectoryChange:
    case RWS_NewsProviderChange:
    case RWS_NewsSunrise:
    case RWS_NewsTickList:
        // These changes do not concern chosen news, which reports through OnHeadlines.
        if (!ShowsChosenNews())
            QueryNews();
        break;
    case RWS_NewsTick:
        // A single headline is put into the present list without a new query. If InsertNews does
        // not take it, nothing is redrawn.
        if (auto* key = notify.AsNews(); key && m_news && !ShowsChosenNews()) {
            if (auto criteria = GetCriteria(); m_news->InsertNews(*key, &criteria, MostNews))
                OnNewsChanged();
        }
        break;
    default:
        break;
    }
    return 0;
}

LRESULT CDockNewsBar::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    constexpr int LoggedIn = 2;
    // The payload is a command only for this kind of message, so the kind is checked before the
    // pointer is used.
    auto* command = kind == QOS_Command ? reinterpret_cast<const QosCommand*>(payload) : nullptr;
    if (IsVisible() && command && command->command == QOSC_State && std::atoi(command->text) == LoggedIn)
        ReloadNews();
    return 0;
}

LRESULT CDockNewsBar::OnHeadlines(WPARAM, LPARAM)
{
    // Queries without GoToNewest, so new headlines do not send the user back to the top.
    if (IsVisible())
        QueryNews();
    return 0;
}

LRESULT CDockNewsBar::OnTextArrived(WPARAM symbolKey, LPARAM key)
{
    // Passed on even while the bar is hidden, unlike data, login and headline messages.
    AnnounceNewsText(symbolKey, key);
    return 0;
}

LRESULT CDockNewsBar::OnReload(WPARAM, LPARAM)
{
    if (!IsVisible() || !m_news)
        return 0;
    if (auto* hub = GetSymbolHub())
        hub->RefreshNews();
    // Updates the array at hand and does not replace it, as QueryNews would.
    m_news->RequestUpdate({});
    OnNewsChanged();
    return 0;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

void CDockNewsBar::Arrange()
{
    // A size message can arrive while the bar is being created, before its controls exist.
    if (!m_scrollBar.GetSafeHwnd())
        return;
    CRect client;
    GetClientRect(client);
    client.DeflateRect(Border, Border, Border, Border);
    auto strip = client;
    // The scroll bar takes its strip from the right only if there are more headlines than rows.
    // With 3 rows, 4 headlines bring it up. Otherwise the strip has no width and the grid fills
    // the client area.
    if (m_news && m_news->GetCount() > m_settings.Rows)
        client.right = std::max<int>(client.right - CFlatScrollbar::Thickness, 0);
    strip.left = client.right;
    PlaceControl(m_scrollBar, strip);
    m_grid.MoveWindow(client);
    ShowPosition();
}

void CDockNewsBar::OnSize(UINT type, int width, int height)
{
    CControlBar::OnSize(type, width, height);
    Arrange();
}

void CDockNewsBar::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    // The margin shows this colour, as the window is created with WS_CLIPCHILDREN and the children
    // paint themselves.
    if (auto* colors = GetColorSetOf(this))
        dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
}

LRESULT CDockNewsBar::OnColorsChanged(WPARAM, LPARAM)
{
    m_scrollBar.SetColors(GetColorSetOf(this));
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    return 0;
}

// ---- The user -----------------------------------------------------------------------------------------------------

void CDockNewsBar::OpenSelected()
{
    // With no list or no item at the selected row, nothing opens.
    auto* item = m_news ? m_news->GetItem(m_grid.GetCursor().GetSelected()) : nullptr;
    if (auto* window = GetNewsWindow(this); window && item)
        window->ShowNews(*item);
}

BOOL CDockNewsBar::OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    auto* notify = AsGridNotify(wParam, lParam);
    if (!notify || notify->grid != m_grid.GetSafeHwnd())
        return CControlBar::OnNotify(wParam, lParam, result);
    // The grid reports the row relative to the first one in view: with top 4 and second 2, the
    // headline is number 6.
    int index = m_grid.GetCursor().GetTop() + notify->second;
    // The keys are handled by the bar and not by the grid, so the bar takes the focus.
    SetFocus();
    // The comparison with the count leaves out clicks on the empty space below the last headline.
    if (wParam == GridRowClicked && notify->first && index < m_grid.GetCursor().GetCount()) {
        m_grid.Select(index);
        OpenSelected();
    }
    return TRUE;
}

void CDockNewsBar::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    if (key == VK_RETURN)
        OpenSelected();
    else if (m_grid.HandleKey(key))
        ShowPosition();
    else
        CControlBar::OnKeyDown(key, repeats, flags);
}

void CDockNewsBar::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (m_grid.Scroll(static_cast<int>(code), m_scrollBar.GetThumbPosition(position)))
        ShowPosition();
}

BOOL CDockNewsBar::OnMouseWheel(UINT, short delta, CPoint)
{
    // A delta of 240 makes two steps and a positive one scrolls up. Less than one notch gives 0
    // steps and moves nothing.
    for (int steps = std::abs(delta / WHEEL_DELTA); steps > 0; --steps)
        OnVScroll(delta > 0 ? SB_LINEUP : SB_LINEDOWN, 0, nullptr);
    return TRUE;
}

void CDockNewsBar::OnContextMenu(CWnd*, CPoint screen)
{
    CMenu menus;
    // The frame is the menu's owner, so the chosen command goes to it and not to the bar.
    if (menus.LoadMenu(BarMenu))
        CXTPCommandBars::TrackPopupMenu(menus.GetSubMenu(0), TPM_RIGHTBUTTON, screen.x, screen.y, GetDockingFrame());
}
