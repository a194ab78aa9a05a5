/*
 * Defines the button styles, messages and notification codes with their Win32 values and wraps a
 * button window in a small class. The check and pressed state live in the window, not in the
 * object: the inline accessors send a message and cast the answer, so they need a valid m_hWnd.
 * Notifications that the parent gets about the button come back to it through OnChildNotify, and
 * DrawItem is the hook for a button that paints itself.
 */
#pragma once

#include "platform/ctl/common.h"

constexpr DWORD BS_PUSHBUTTON = 0;
constexpr DWORD BS_DEFPUSHBUTTON = 1;
constexpr DWORD BS_CHECKBOX = 2;
constexpr DWORD BS_AUTOCHECKBOX = 3;
constexpr DWORD BS_RADIOBUTTON = 4;
constexpr DWORD BS_3STATE = 5;
constexpr DWORD BS_AUTO3STATE = 6;
constexpr DWORD BS_GROUPBOX = 7;
constexpr DWORD BS_AUTORADIOBUTTON = 9;
constexpr DWORD BS_OWNERDRAW = 0xB;
// The kinds below this mask are numbers, not flags, so mask the style and compare.
// BS_AUTORADIOBUTTON is 9, or 8 + 1, and a test for bit 1 alone would also take it for
// BS_DEFPUSHBUTTON.
constexpr DWORD BS_TYPEMASK = 0xF;
constexpr DWORD BS_LEFTTEXT = 0x20;
constexpr DWORD BS_ICON = 0x40;
constexpr DWORD BS_BITMAP = 0x80;
constexpr DWORD BS_LEFT = 0x100;
constexpr DWORD BS_RIGHT = 0x200;
// Both side bits together: 0x100 | 0x200 = 0x300. A test for BS_LEFT alone is also true for
// centred text; BS_VCENTER is built from BS_TOP and BS_BOTTOM likewise.
constexpr DWORD BS_CENTER = 0x300;
constexpr DWORD BS_TOP = 0x400;
constexpr DWORD BS_BOTTOM = 0x800;
constexpr DWORD BS_VCENTER = 0xC00;
constexpr DWORD BS_PUSHLIKE = 0x1000;
constexpr DWORD BS_MULTILINE = 0x2000;
constexpr DWORD BS_NOTIFY = 0x4000;
constexpr DWORD BS_FLAT = 0x8000;

constexpr UINT BM_GETCHECK = 0xF0;
constexpr UINT BM_SETCHECK = 0xF1;
constexpr UINT BM_GETSTATE = 0xF2;
constexpr UINT BST_DEFAULT = 0x10; // Enter presses it
constexpr UINT BM_SETSTATE = 0xF3;
constexpr UINT BM_SETSTYLE = 0xF4;
constexpr UINT BM_CLICK = 0xF5;
constexpr UINT BM_GETIMAGE = 0xF6;
constexpr UINT BM_SETIMAGE = 0xF7;

constexpr int BN_CLICKED = 0;
constexpr int BN_DISABLE = 4;
constexpr int BN_DOUBLECLICKED = 5;
constexpr int BN_SETFOCUS = 6;
constexpr int BN_KILLFOCUS = 7;

// Kinds of pictures in BM_SETIMAGE and STM_SETIMAGE.
constexpr UINT IMAGE_BITMAP = 0;
constexpr UINT IMAGE_ICON = 1;

// Push buttons, check boxes, radio buttons and group boxes.
class CButton : public CWnd {
public:
    DECLARE_DYNCREATE(CButton)

    using CWnd::Create;
    BOOL Create(const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id);

    UINT GetState() const { return static_cast<UINT>(::SendMessage(m_hWnd, BM_GETSTATE)); }
    void SetState(BOOL isPressed) { SendMessage(BM_SETSTATE, static_cast<WPARAM>(isPressed)); }
    int GetCheck() const { return static_cast<int>(::SendMessage(m_hWnd, BM_GETCHECK)); }
    void SetCheck(int check) { SendMessage(BM_SETCHECK, static_cast<WPARAM>(check)); }
    void Click() { SendMessage(BM_CLICK); }
    HICON GetIcon() const;
    HICON SetIcon(HICON icon); // returns the one before
    HBITMAP GetBitmap() const;
    HBITMAP SetBitmap(HBITMAP bitmap);

    // Called for BS_OWNERDRAW buttons whose parent does not draw them.
    virtual void DrawItem(DRAWITEMSTRUCT*) { }

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
};
