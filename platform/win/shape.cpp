#include "platform/win/dispatch.h"
#include "platform/win/menu.h"

// Outline, opacity and system menu of windows.

int CWnd::SetWindowRgn(HRGN region, BOOL redraw)
{
    auto* record = GetRecord();
    if (!record)
        return FALSE;
    auto* outline = CRgn::FromHandle(region);
    record->shape = outline ? outline->GetRects() : std::vector<CRect>();
    if (auto* display = GetDisplayWindow(*record))
        display->SetShape(record->shape);
    if (redraw)
        Invalidate();
    // What lies below shows through from now on.
    if (record->parent)
        InvalidateWindow(*record->parent, &record->rect, true, false);
    return TRUE;
}

BOOL CWnd::SetLayeredWindowAttributes(COLORREF, BYTE alpha, DWORD flags)
{
    auto* record = GetRecord();
    if (!record || !(flags & LWA_ALPHA))
        return FALSE;
    if (auto* display = GetDisplayWindow(*record))
        display->SetOpacity(alpha);
    return TRUE;
}

BOOL CWnd::FlashWindow(BOOL invert)
{
    auto* record = GetRecord();
    if (record && invert && record->display)
        record->display->AskAttention();
    return GetActiveWindow() == this;
}

// Window managers do not show it; it is offered where the program draws its caption.
CMenu* CWnd::GetSystemMenu(BOOL revert) const
{
    auto* record = GetRecord();
    if (!record)
        return nullptr;
    if (revert) {
        record->systemMenu.reset();
        return nullptr;
    }
    if (!record->systemMenu) {
        record->systemMenu = std::make_shared<CMenu>();
        auto& menu = *record->systemMenu;
        menu.CreatePopupMenu();
        menu.AppendMenu(MF_STRING, SC_RESTORE, "還原(&R)");
        menu.AppendMenu(MF_STRING, SC_MOVE, "移動(&M)");
        menu.AppendMenu(MF_STRING, SC_SIZE, "大小(&S)");
        menu.AppendMenu(MF_STRING, SC_MINIMIZE, "最小化(&N)");
        menu.AppendMenu(MF_STRING, SC_MAXIMIZE, "最大化(&X)");
        menu.AppendMenu(MF_SEPARATOR);
        menu.AppendMenu(MF_STRING, SC_CLOSE, "關閉(&C)\tAlt+F4");
    }
    return record->systemMenu.get();
}
