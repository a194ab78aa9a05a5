/*
 * Defines the styles, messages and notification codes of text fields, and a window class that
 * wraps them. CEdit keeps no state: its methods send messages to the window, whose behaviour holds
 * the text, selection and limit. They therefore need an existing window, and a program may send
 * the same messages directly with the same effect.
 */
#pragma once

#include "platform/ctl/common.h"

// Has no bit to test: a field is left-aligned when neither ES_CENTER nor ES_RIGHT is set.
constexpr DWORD ES_LEFT = 0;
constexpr DWORD ES_CENTER = 1;
constexpr DWORD ES_RIGHT = 2;
constexpr DWORD ES_MULTILINE = 4;
constexpr DWORD ES_UPPERCASE = 8;
constexpr DWORD ES_LOWERCASE = 0x10;
constexpr DWORD ES_PASSWORD = 0x20;
constexpr DWORD ES_AUTOVSCROLL = 0x40;
constexpr DWORD ES_AUTOHSCROLL = 0x80;
constexpr DWORD ES_NOHIDESEL = 0x100;
constexpr DWORD ES_READONLY = 0x800;
constexpr DWORD ES_WANTRETURN = 0x1000;
constexpr DWORD ES_NUMBER = 0x2000; // digits only
constexpr DWORD ES_DECIMAL = 0x4000; // a number too; its owner says which

constexpr UINT EM_GETSEL = 0xB0;
constexpr UINT EM_SETSEL = 0xB1;
constexpr UINT EM_SCROLLCARET = 0xB7;
constexpr UINT EM_GETLINECOUNT = 0xBA;
constexpr UINT EM_LINEINDEX = 0xBB;
constexpr UINT EM_LINELENGTH = 0xC1;
constexpr UINT EM_REPLACESEL = 0xC2;
constexpr UINT EM_LIMITTEXT = 0xC5;
// The same value as EM_LIMITTEXT, so one handler serves both; a switch cannot list the two.
constexpr UINT EM_SETLIMITTEXT = 0xC5;
constexpr UINT EM_CANUNDO = 0xC6;
constexpr UINT EM_UNDO = 0xC7;
constexpr UINT EM_LINEFROMCHAR = 0xC9;
constexpr UINT EM_GETFIRSTVISIBLELINE = 0xCE;
constexpr UINT EM_SETREADONLY = 0xCF;
constexpr UINT EM_GETPASSWORDCHAR = 0xD2;
constexpr UINT EM_SETMARGINS = 0xD3;
constexpr UINT EM_GETMARGINS = 0xD4;
constexpr UINT EM_GETLIMITTEXT = 0xD5;
constexpr UINT EM_SETCUEBANNER = 0x1501;

constexpr int EN_SETFOCUS = 0x100;
constexpr int EN_KILLFOCUS = 0x200;
constexpr int EN_CHANGE = 0x300;
// Sent before EN_CHANGE, despite the higher number.
constexpr int EN_UPDATE = 0x400;
constexpr int EN_MAXTEXT = 0x501;

// A text field. Positions are bytes of the UTF-8 text; the limit counts Big5 units (ASCII 1, everything else 2).
class CEdit : public CWnd {
public:
    DECLARE_DYNCREATE(CEdit)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    // (0, -1) selects all, (-1, any) nothing.
    void SetSel(int start, int end, BOOL noScroll = FALSE) { SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end); }
    // Takes the positions through pointers, because the packed answer of EM_GETSEL has only 16
    // bits for each.
    void GetSel(int& start, int& end) const
    {
        ::SendMessage(m_hWnd, EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
    }
    void ReplaceSel(const char* text, BOOL canUndo = FALSE)
    {
        SendMessage(EM_REPLACESEL, static_cast<WPARAM>(canUndo), reinterpret_cast<LPARAM>(text));
    }
    // 0 lifts the limit; EM_GETLIMITTEXT then answers 0x7FFFFFFE.
    void LimitText(int units = 0) { SendMessage(EM_LIMITTEXT, static_cast<WPARAM>(units)); }
    void SetLimitText(UINT units) { SendMessage(EM_LIMITTEXT, units); }
    BOOL SetReadOnly(BOOL on = TRUE) { return static_cast<BOOL>(SendMessage(EM_SETREADONLY, static_cast<WPARAM>(on))); }
    int GetLineCount() const { return static_cast<int>(::SendMessage(m_hWnd, EM_GETLINECOUNT)); }
    int GetFirstVisibleLine() const { return static_cast<int>(::SendMessage(m_hWnd, EM_GETFIRSTVISIBLELINE)); }
    BOOL CanUndo() const { return static_cast<BOOL>(::SendMessage(m_hWnd, EM_CANUNDO)); }
    // TRUE even if there was nothing to undo; CanUndo tells that beforehand.
    BOOL Undo() { return static_cast<BOOL>(SendMessage(EM_UNDO)); }
    void Cut() { SendMessage(WM_CUT); }
    void Copy() { SendMessage(WM_COPY); }
    void Paste() { SendMessage(WM_PASTE); }
    void Clear() { SendMessage(WM_CLEAR); }
    // Shown in grey while the field is empty.
    void SetCueBanner(const char* text) { SendMessage(EM_SETCUEBANNER, 0, reinterpret_cast<LPARAM>(text)); }
};
