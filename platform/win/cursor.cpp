/*
 * Keeps the pointer's shape for each thread and chooses it by the place that the pointer is over.
 * SetCursor only remembers the shape and marks it as not yet shown; ShowCursorNow later sends it
 * to the display, once for each change.
 */
#include "platform/win/dispatch.h"

// The pointer's shape.

namespace {

thread_local HCURSOR theCursor = nullptr;
thread_local bool isShown = false;

int SizingCursor(int hitTest)
{
    switch (hitTest) {
    case HTLEFT:
    case HTRIGHT:
        return IDC_SIZEWE;
    case HTTOP:
    case HTBOTTOM:
        return IDC_SIZENS;
    case HTTOPLEFT:
    case HTBOTTOMRIGHT:
        return IDC_SIZENWSE;
    case HTTOPRIGHT:
    case HTBOTTOMLEFT:
        return IDC_SIZENESW;
    default:
        return IDC_ARROW;
    }
}

}

HCURSOR SetCursor(HCURSOR cursor)
{
    if (cursor != theCursor)
        isShown = false;
    return std::exchange(theCursor, cursor);
}

void ShowCursorNow()
{
    // Without input or a display the shape stays marked as unshown, so a later call tries again.
    auto* display = isShown || !HasInput() ? nullptr : FindDisplay();
    if (!display || GetTopLevels().empty())
        return;
    isShown = true;
    auto system = theCursor ? GetSystemCursorId(theCursor) : 0;
    auto* picture = theCursor && !system ? GetIconSurface(theCursor) : nullptr;
    display->SetCursor(picture, picture ? GetCursorHotSpot(theCursor) : CPoint(), system);
}

LRESULT DefaultSetCursor(WindowRecord& record, WPARAM wParam, LPARAM lParam)
{
    // Hit-test codes can be negative, such as HTTRANSPARENT with -1, so the low half is read as
    // signed.
    auto hit = static_cast<std::int16_t>(LOWORD(static_cast<std::uintptr_t>(lParam)));
    bool isSizing = hit >= HTLEFT && hit <= HTBOTTOMRIGHT;
    // The parents may have a shape of their own; sizing edges are the window's affair.
    if (record.parent && !isSizing && SendMessage(record.parent->handle, WM_SETCURSOR, wParam, lParam))
        return TRUE;
    // wParam still names the window under the pointer when the message has climbed to a parent, so
    // that window's class cursor is used.
    auto* target = FindRecord(reinterpret_cast<HWND>(wParam));
    auto cursor = target && hit == HTCLIENT ? target->windowClass->properties.hCursor : nullptr;
    SetCursor(cursor ? cursor : LoadCursor(static_cast<UINT>(SizingCursor(hit))));
    return TRUE;
}
