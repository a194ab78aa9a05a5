/*
 * Makes owner-drawn buttons without WS_VISIBLE and gives them their tips; PlaceControl then moves,
 * shows or hides a control only where something differs, so repeated layouts cause no needless
 * repainting.
 */
#include "ui/table/StripControls.h"

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "libs/text/Texts.h"

bool CreateStripButton(CButton& button, CWnd& parent, UINT id, CQOToolTip& tips, UINT tip)
{
    return button.Create("", WS_CHILD | WS_CLIPSIBLINGS | BS_OWNERDRAW, CRect(), &parent, id)
        && tips.AddWindowTool(&button, GetString(tip));
}

bool CreateRotateButton(CQOTwoStateBtn& button, CWnd& parent, UINT id, CQOToolTip& tips)
{
    constexpr UINT Strip = 57;
    constexpr CSize Cell { 16, 16 };
    button.InitBitmap(Strip, Cell, 0);
    return CreateStripButton(button, parent, id, tips, texts::Rotate);
}

void PlaceControl(CWnd& control, const CRect& rect)
{
    if (!control.GetSafeHwnd())
        return;
    CRect present;
    control.GetWindowRect(&present);
    // GetWindowRect answers in screen coordinates, but MoveWindow takes those of the parent.
    control.GetParent()->ScreenToClient(&present);
    bool isWanted = !rect.IsRectEmpty();
    if (isWanted && present != rect)
        control.MoveWindow(rect);
    // The control's own style counts, as IsWindowVisible would also say no while just the parent
    // is hidden.
    if (isWanted != ((control.GetStyle() & WS_VISIBLE) != 0))
        control.ShowWindow(isWanted ? SW_SHOWNA : SW_HIDE);
}
