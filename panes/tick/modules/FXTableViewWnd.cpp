/*
 * Gives the cross rate table a window that fills the page and hands on to it whatever the
 * surroundings send: data notifications, new colors, reloads, the end of a login, font commands
 * and printing. It enters itself at the symbol hub on creation and leaves on destruction, so data
 * notifications reach the table between the two.
 */
#include "panes/tick/modules/FXTableViewWnd.h"

#include "services/StockMgr.h"
#include "shell/Messages.h"
#include "util/FontCommands.h"

IMPLEMENT_DYNCREATE(CFXTableViewWnd, CChildViewWnd)

BEGIN_MESSAGE_MAP(CFXTableViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_MESSAGE(WM_RW_NOTIFY, OnDataNotify)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_MESSAGE(WM_PANE_RELOAD, OnReload)
ON_MESSAGE(WM_PANE_AFTERLOGIN, OnAfterLogin)
ON_COMMAND_RANGE(CmdFontLarger, CmdFontDefault, OnFontCommand)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateFontCommand)
END_MESSAGE_MAP()

int CFXTableViewWnd::OnCreate(const CREATESTRUCT* create)
{
    constexpr UINT TableId = 5000;
    if (CChildViewWnd::OnCreate(create) == -1
        || !m_table.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), this, TableId))
        return -1;
    // Without a hub to take the window, creation fails just as it does without the table.
    return GetSymbolHub() && GetSymbolHub()->AddNotifyWnd(m_hWnd) ? 0 : -1;
}

void CFXTableViewWnd::OnDestroy()
{
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(m_hWnd);
    CChildViewWnd::OnDestroy();
}

void CFXTableViewWnd::OnSize(UINT, int width, int height)
{
    // The table keeps its last size while this window has no area.
    if (width > 0 && height > 0 && m_table.GetSafeHwnd())
        m_table.MoveWindow(0, 0, width, height);
}

LRESULT CFXTableViewWnd::OnDataNotify(WPARAM kind, LPARAM payload)
{
    m_table.OnDataNotify(DataNotify::FromMessage(kind, payload));
    return 0;
}

LRESULT CFXTableViewWnd::OnColorsChanged(WPARAM, LPARAM)
{
    m_table.OnColorsChanged();
    return 0;
}

LRESULT CFXTableViewWnd::OnReload(WPARAM, LPARAM)
{
    m_table.Reload();
    return 0;
}

LRESULT CFXTableViewWnd::OnAfterLogin(WPARAM, LPARAM)
{
    m_table.UpdateLayout();
    return 0;
}

// The view around has set the scale.
void CFXTableViewWnd::OnPrint(CDC* dc, int, int, CPrintInfo*)
{
    // The scale is device units for a logical unit: a viewport of 2400 over a window of 800 gives
    // 3. It is at least 1, and a window extent of 0 cannot become the divisor.
    m_table.Print(*dc, std::max<int>(1, dc->GetViewportExt().cx / std::max<int>(1, dc->GetWindowExt().cx)));
}
