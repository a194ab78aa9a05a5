/*
 * Declares the styles, messages and notification codes of list boxes, and two wrapper classes that
 * turn method calls into those messages. The wrappers hold no rows themselves: state is asked from
 * the window each time, mostly through Ask, so a valid window handle must exist first. The check
 * list adds per-row check and enabled states through messages of its own. Owner drawing runs the
 * other way, from a reflected parent message through OnChildNotify to the virtual methods.
 */
#pragma once

#include "platform/ctl/common.h"

constexpr DWORD LBS_NOTIFY = 1;
constexpr DWORD LBS_SORT = 2;
constexpr DWORD LBS_NOREDRAW = 4;
constexpr DWORD LBS_MULTIPLESEL = 8;
constexpr DWORD LBS_OWNERDRAWFIXED = 0x10;
constexpr DWORD LBS_OWNERDRAWVARIABLE = 0x20;
constexpr DWORD LBS_HASSTRINGS = 0x40;
constexpr DWORD LBS_USETABSTOPS = 0x80;
constexpr DWORD LBS_NOINTEGRALHEIGHT = 0x100;
constexpr DWORD LBS_EXTENDEDSEL = 0x800;
constexpr DWORD LBS_DISABLENOSCROLL = 0x1000;
constexpr DWORD LBS_NOSEL = 0x4000;

constexpr UINT LB_ADDSTRING = 0x180;
constexpr UINT LB_INSERTSTRING = 0x181;
constexpr UINT LB_DELETESTRING = 0x182;
constexpr UINT LB_RESETCONTENT = 0x184;
constexpr UINT LB_SETSEL = 0x185;
constexpr UINT LB_SETCURSEL = 0x186;
constexpr UINT LB_GETSEL = 0x187;
constexpr UINT LB_GETCURSEL = 0x188;
constexpr UINT LB_GETTEXT = 0x189;
constexpr UINT LB_GETTEXTLEN = 0x18A;
constexpr UINT LB_GETCOUNT = 0x18B;
constexpr UINT LB_SELECTSTRING = 0x18C;
constexpr UINT LB_GETTOPINDEX = 0x18E;
constexpr UINT LB_FINDSTRING = 0x18F;
constexpr UINT LB_GETSELCOUNT = 0x190;
constexpr UINT LB_SETTOPINDEX = 0x197;
constexpr UINT LB_GETITEMRECT = 0x198;
constexpr UINT LB_GETITEMDATA = 0x199;
constexpr UINT LB_SETITEMDATA = 0x19A;
constexpr UINT LB_SELITEMRANGE = 0x19B;
constexpr UINT LB_SETITEMHEIGHT = 0x1A0;
constexpr UINT LB_GETITEMHEIGHT = 0x1A1;
constexpr UINT LB_FINDSTRINGEXACT = 0x1A2;
constexpr UINT LB_ITEMFROMPOINT = 0x1A9;
// Our own, for check lists: wParam = item, lParam = new value; an item of -1 turns the boxes on.
constexpr UINT LB_SETCHECK = 0x1C0;
// Answers 0 for a missing row, the same as for an unchecked one.
constexpr UINT LB_GETCHECK = 0x1C1;
constexpr UINT LB_SETITEMENABLED = 0x1C2;
constexpr UINT LB_ISITEMENABLED = 0x1C3;
constexpr UINT LB_SETITEMCOLOR = 0x1C4; // of its text, in any list
// Equal to the first row's index, so test an answer that is a row with >= 0 and not for truth.
constexpr int LB_OKAY = 0;
constexpr int LB_ERR = -1;

constexpr int LBN_SELCHANGE = 1;
constexpr int LBN_DBLCLK = 2;
constexpr int LBN_SELCANCEL = 3;
constexpr int LBN_SETFOCUS = 4;
constexpr int LBN_KILLFOCUS = 5;
// Sent even when the list lacks LBS_NOTIFY.
constexpr int CLBN_CHKCHANGE = 40;

class CListBox : public CWnd {
public:
    DECLARE_DYNCREATE(CListBox)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int AddString(const char* text) { return Ask(LB_ADDSTRING, 0, text); }
    int InsertString(int index, const char* text) { return Ask(LB_INSERTSTRING, index, text); }
    int DeleteString(UINT index) { return Ask(LB_DELETESTRING, static_cast<int>(index)); }
    void ResetContent() { SendMessage(LB_RESETCONTENT); }
    int GetCount() const { return Ask(LB_GETCOUNT); }
    int GetCurSel() const { return Ask(LB_GETCURSEL); }
    // Passing -1 clears the choice of a single list and still returns LB_ERR. A multiple list
    // refuses the call; use SetSel there.
    int SetCurSel(int index) { return Ask(LB_SETCURSEL, index); }
    int GetSel(int index) const { return Ask(LB_GETSEL, index); }
    // Here the flag travels in wParam and the row in lParam, the reverse of the other calls, so
    // Ask does not fit. Row -1 means the whole list.
    int SetSel(int index, BOOL select = TRUE)
    {
        return static_cast<int>(SendMessage(LB_SETSEL, static_cast<WPARAM>(select), index));
    }
    // LB_ERR in a list of single choice.
    int GetSelCount() const { return Ask(LB_GETSELCOUNT); }
    void GetText(int index, CString& text) const;
    int GetTextLen(int index) const { return Ask(LB_GETTEXTLEN, index); }
    // Avoids Ask, whose int result would cut a 64-bit pointer in half. A missing row gives LB_ERR,
    // that is a value with all bits set, which looks the same as such a value stored by the
    // program.
    DWORD_PTR GetItemData(int index) const
    {
        return static_cast<DWORD_PTR>(::SendMessage(m_hWnd, LB_GETITEMDATA, static_cast<WPARAM>(index)));
    }
    int SetItemData(int index, DWORD_PTR data)
    {
        return static_cast<int>(SendMessage(LB_SETITEMDATA, static_cast<WPARAM>(index), static_cast<LPARAM>(data)));
    }
    void SetItemColor(int index, COLORREF color)
    {
        SendMessage(LB_SETITEMCOLOR, static_cast<WPARAM>(index), static_cast<LPARAM>(color));
    }
    // Prefix without case, searched from behind `after` round to it.
    int FindString(int after, const char* prefix) const { return Ask(LB_FINDSTRING, after, prefix); }
    int FindStringExact(int after, const char* text) const { return Ask(LB_FINDSTRINGEXACT, after, text); }
    int SelectString(int after, const char* prefix) { return Ask(LB_SELECTSTRING, after, prefix); }
    int GetTopIndex() const { return Ask(LB_GETTOPINDEX); }
    int SetTopIndex(int index) { return Ask(LB_SETTOPINDEX, index); }
    int GetItemRect(int index, RECT* rect) const
    {
        return static_cast<int>(
            ::SendMessage(m_hWnd, LB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(rect)));
    }
    // A missing row answers the common height.
    int GetItemHeight(int index) const { return Ask(LB_GETITEMHEIGHT, index); }
    int SetItemHeight(int index, UINT height)
    {
        return static_cast<int>(SendMessage(LB_SETITEMHEIGHT, static_cast<WPARAM>(index), height));
    }
    UINT ItemFromPoint(CPoint point, BOOL& isOutside) const;

    // Owner draw, when the parent leaves it to the control.
    virtual void DrawItem(DRAWITEMSTRUCT*) { }
    // Called when the parent left the proposed height as it was. Doing nothing here keeps that
    // height.
    virtual void MeasureItem(MEASUREITEMSTRUCT*) { }

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    // A wParam of -1 widens to all bits set and turns back into -1 when the list casts it to int.
    // The result is narrowed to int, so use this for counts, indices and flags, not for item data.
    int Ask(UINT message, int wParam = 0, const char* text = nullptr) const
    {
        return static_cast<int>(
            ::SendMessage(m_hWnd, message, static_cast<WPARAM>(wParam), reinterpret_cast<LPARAM>(text)));
    }
};

// A list whose items have a check box; a click on the box or the space key sends CLBN_CHKCHANGE.
class CCheckListBox : public CListBox {
public:
    DECLARE_DYNCREATE(CCheckListBox)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetCheck(int index) const { return Ask(LB_GETCHECK, index); }
    // The list limits the value to 0 to 2. An index of -1 names no row but turns the boxes on.
    void SetCheck(int index, int check) { SendMessage(LB_SETCHECK, static_cast<WPARAM>(index), check); }
    // Asks about one row, not about the window; a missing row counts as disabled.
    BOOL IsEnabled(int index) const { return Ask(LB_ISITEMENABLED, index); }
    // The arrow keys step over a disabled row, and clicks on it choose nothing.
    void Enable(int index, BOOL enable = TRUE) { SendMessage(LB_SETITEMENABLED, static_cast<WPARAM>(index), enable); }

protected:
    // Turns the boxes on for the window that this object is attached to.
    void PreSubclassWindow() override;
};
