/*
 * Declares the styles, messages and notifications of the STATIC control and the window class that
 * programs use for it. The icon and bitmap methods only send messages, so the pictures themselves
 * are held by the control. Owner drawing comes back the other way: a WM_DRAWITEM reflected to the
 * object ends in the virtual DrawItem.
 */
#pragma once

#include "platform/ctl/button.h"

constexpr DWORD SS_LEFT = 0;
constexpr DWORD SS_CENTER = 1;
constexpr DWORD SS_RIGHT = 2;
constexpr DWORD SS_ICON = 3;
constexpr DWORD SS_BLACKRECT = 4;
constexpr DWORD SS_GRAYRECT = 5;
constexpr DWORD SS_WHITERECT = 6;
constexpr DWORD SS_BLACKFRAME = 7;
constexpr DWORD SS_GRAYFRAME = 8;
constexpr DWORD SS_WHITEFRAME = 9;
constexpr DWORD SS_SIMPLE = 0xB;
constexpr DWORD SS_LEFTNOWORDWRAP = 0xC;
constexpr DWORD SS_OWNERDRAW = 0xD;
constexpr DWORD SS_BITMAP = 0xE;
constexpr DWORD SS_ETCHEDHORZ = 0x10;
constexpr DWORD SS_ETCHEDVERT = 0x11;
constexpr DWORD SS_ETCHEDFRAME = 0x12;
// The type is a number in the low five bits, not a set of flags, so mask before comparing:
// SS_CENTERIMAGE with SS_BITMAP is 0x20E, which masks to 0xE.
constexpr DWORD SS_TYPEMASK = 0x1F;
constexpr DWORD SS_REALSIZECONTROL = 0x40;
constexpr DWORD SS_NOPREFIX = 0x80;
constexpr DWORD SS_NOTIFY = 0x100;
// For pictures this also keeps the window from taking their size; for text it means a single line,
// centred vertically.
constexpr DWORD SS_CENTERIMAGE = 0x200;
constexpr DWORD SS_SUNKEN = 0x1000;
constexpr DWORD SS_ENDELLIPSIS = 0x4000;

constexpr UINT STM_SETICON = 0x170;
constexpr UINT STM_GETICON = 0x171;
constexpr UINT STM_SETIMAGE = 0x172;
constexpr UINT STM_GETIMAGE = 0x173;
// Our own: shows the bitmap or icon (wParam: IMAGE_*) of that number; the static owns it.
constexpr UINT STM_LOADPICTURE = 0x17F;

constexpr int STN_CLICKED = 0;
constexpr int STN_DBLCLK = 1;
constexpr int STN_ENABLE = 2;
constexpr int STN_DISABLE = 3;

class CStatic : public CWnd {
public:
    DECLARE_DYNCREATE(CStatic)

    using CWnd::Create;
    // Statics created with the default id share it, so one that must be found by number needs its
    // own.
    BOOL Create(const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id = 0xFFFF);

    HICON GetIcon() const { return reinterpret_cast<HICON>(::SendMessage(m_hWnd, STM_GETICON)); }
    HICON SetIcon(HICON icon); // returns the one before
    HBITMAP GetBitmap() const { return reinterpret_cast<HBITMAP>(::SendMessage(m_hWnd, STM_GETIMAGE, IMAGE_BITMAP)); }
    HBITMAP SetBitmap(HBITMAP bitmap);

    // Called for SS_OWNERDRAW statics whose parent does not draw them.
    virtual void DrawItem(DRAWITEMSTRUCT*) { }

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};
