/*
 * Fills a module window with a link grid and passes its messages on: sizes, keys and colours go to
 * the grid, and a choice in the grid comes back as a notification that ends in OnChosen.
 */
#include "pages/LinkGridViewWnd.h"

#include "libs/controls/FontRef.h"
#include "pages/pane/PaneCommands.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "ui/BarCommands.h"
#include "util/Services.h"

namespace {

constexpr UINT GridId = 9570, CmdReload = 6203;

}

BEGIN_MESSAGE_MAP(CLinkGridViewWnd, CChildViewWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_KEYDOWN()
ON_NOTIFY(0, GridId, OnChoice)
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
ON_UPDATE_COMMAND_UI_RANGE(CmdFontLarger, CmdFontDefault, OnUpdateDisabled)
ON_UPDATE_COMMAND_UI_RANGE(PaneKindCaption, PaneKindBox, OnUpdateDisabled)
ON_UPDATE_COMMAND_UI(CmdReload, OnUpdateDisabled)
END_MESSAGE_MAP()

int CLinkGridViewWnd::OnCreate(const CREATESTRUCT* create)
{
    // With -1 the window isn't created. The grid starts without a size and gets one from OnSize.
    if (CChildViewWnd::OnCreate(create) == -1
        || !m_grid->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), this, GridId))
        return -1;
    if (auto* fonts = Services().GetFontMgr())
        m_grid->SetFontSize(fonts->GetRange14Size(), fonts->GetRange14Size());
    OnColorsChanged(0, 0);
    return 0;
}

void CLinkGridViewWnd::OnSize(UINT, int width, int height)
{
    // Sizes can arrive before the grid has a window, and are 0 while minimized.
    if (width > 0 && height > 0 && m_grid->GetSafeHwnd())
        m_grid->MoveWindow(0, 0, width, height);
}

void CLinkGridViewWnd::OnChoice(NMHDR* header, LRESULT*)
{
    // A copy, so that OnChosen may refill the grid while it still uses the item.
    auto item = m_grid->GetItems()[reinterpret_cast<LinkGridChoice*>(header)->index];
    OnChosen(item);
}

LRESULT CLinkGridViewWnd::OnColorsChanged(WPARAM, LPARAM)
{
    if (auto* colors = GetColorSetOf(this))
        m_grid->SetColors(*colors);
    return 0;
}

BOOL CLinkGridViewWnd::PreTranslateMessage(MSG* message)
{
    // A typed space goes on to the focused window without the base class seeing it.
    return !(message->message == WM_CHAR && message->wParam == ' ') && CChildViewWnd::PreTranslateMessage(message);
}

// The view around has set the scale.
void CLinkGridViewWnd::OnPrint(CDC* dc, int, int, CPrintInfo*)
{
    // The whole-number ratio of device to logical width, at least 1: 4800 over 1000 gives 4.
    m_grid->Print(*dc, std::max<int>(1, dc->GetViewportExt().cx / std::max<int>(1, dc->GetWindowExt().cx)));
}
