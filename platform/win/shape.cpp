/*
 * Applies outline and opacity to a window's display counterpart, where it has one, and builds its
 * system menu on demand. Outline and menu are also kept in the window's record, and without a
 * record each call fails.
 */
#include "platform/res/texts.h"
#include "platform/win/dispatch.h"
#include "platform/win/menu.h"

// Outline, opacity and system menu of windows.

namespace {

constexpr DialogText CaptionRestoreText { 61650, "還原(&R)" }, MoveText { 61651, "移動(&M)" },
    SizeWindowText { 61652, "大小(&S)" }, MinimizeText { 61653, "最小化(&N)" },
    MaximizeWindowText { 61654, "最大化(&X)" }, CaptionCloseText { 61655, "關閉(&C)" };

}

int CWnd::SetWindowRgn(HRGN region, BOOL redraw)
{
    auto* record = GetRecord();
    if (!record)
        return FALSE;
    auto* outline = CRgn::FromHandle(region);
    // Without a region the list is empty, which takes away an earlier outline.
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
    // Only opacity is supported; a call that sets just a color key returns FALSE.
    if (!record || !(flags & LWA_ALPHA))
        return FALSE;
    if (auto* display = GetDisplayWindow(*record))
        display->SetOpacity(alpha);
    return TRUE;
}

// Window managers do not show it; it is offered where the program draws its caption.
CMenu* CWnd::GetSystemMenu(BOOL revert) const
{
    auto* record = GetRecord();
    if (!record)
        return nullptr;
    if (revert) {
        // Drops the record's hold on the menu, so pointers from earlier calls must no longer be
        // used. The next plain call builds a new one.
        record->systemMenu.reset();
        return nullptr;
    }
    // Built once and then handed out again, so what a caller changes in the menu lasts until a
    // revert.
    if (!record->systemMenu) {
        record->systemMenu = std::make_shared<CMenu>();
        auto& menu = *record->systemMenu;
        menu.CreatePopupMenu();
        menu.AppendMenu(MF_STRING, SC_RESTORE, CString(CaptionRestoreText));
        menu.AppendMenu(MF_STRING, SC_MOVE, CString(MoveText));
        menu.AppendMenu(MF_STRING, SC_SIZE, CString(SizeWindowText));
        menu.AppendMenu(MF_STRING, SC_MINIMIZE, CString(MinimizeText));
        menu.AppendMenu(MF_STRING, SC_MAXIMIZE, CString(MaximizeWindowText));
        menu.AppendMenu(MF_SEPARATOR);
        menu.AppendMenu(MF_STRING, SC_CLOSE, CString(CaptionCloseText) + "\tAlt+F4");
    }
    return record->systemMenu.get();
}
