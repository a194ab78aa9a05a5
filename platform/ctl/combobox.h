/*
 * Wraps a combo box window in an object that keeps no copy of its contents: the inline accessors
 * turn their arguments into a CB_ message for m_hWnd and return the reply, so items, selection and
 * dropped state live in the window alone. Ask carries the calls whose reply fits an int, while
 * item data goes round it to keep pointer width. The calls therefore need a created window first.
 * The empty DrawItem and MeasureItem are the hooks that a derived class fills in for owner-drawn
 * items.
 */
#pragma once

#include "platform/ctl/common.h"

constexpr DWORD CBS_SIMPLE = 1;
constexpr DWORD CBS_DROPDOWN = 2;
// The three kinds are values of one two-bit field, not separate flags: 3 equals CBS_SIMPLE |
// CBS_DROPDOWN. Mask a style with 3 and compare the result, since testing for CBS_DROPDOWN alone
// also matches a drop-down list.
constexpr DWORD CBS_DROPDOWNLIST = 3;
constexpr DWORD CBS_OWNERDRAWFIXED = 0x10;
constexpr DWORD CBS_OWNERDRAWVARIABLE = 0x20;
constexpr DWORD CBS_AUTOHSCROLL = 0x40;
constexpr DWORD CBS_SORT = 0x100;
constexpr DWORD CBS_HASSTRINGS = 0x200;
constexpr DWORD CBS_NOINTEGRALHEIGHT = 0x400;
constexpr DWORD CBS_DISABLENOSCROLL = 0x800;

constexpr UINT CB_GETEDITSEL = 0x140;
constexpr UINT CB_LIMITTEXT = 0x141;
constexpr UINT CB_ADDSTRING = 0x143;
constexpr UINT CB_DELETESTRING = 0x144;
constexpr UINT CB_GETCOUNT = 0x146;
constexpr UINT CB_GETCURSEL = 0x147;
constexpr UINT CB_GETLBTEXT = 0x148;
constexpr UINT CB_GETLBTEXTLEN = 0x149;
constexpr UINT CB_INSERTSTRING = 0x14A;
constexpr UINT CB_RESETCONTENT = 0x14B;
constexpr UINT CB_FINDSTRING = 0x14C;
constexpr UINT CB_SELECTSTRING = 0x14D;
constexpr UINT CB_SETCURSEL = 0x14E;
constexpr UINT CB_SHOWDROPDOWN = 0x14F;
constexpr UINT CB_GETITEMDATA = 0x150;
constexpr UINT CB_SETITEMDATA = 0x151;
constexpr UINT CB_SETITEMHEIGHT = 0x153;
constexpr UINT CB_GETITEMHEIGHT = 0x154;
constexpr UINT CB_GETDROPPEDSTATE = 0x157;
constexpr UINT CB_FINDSTRINGEXACT = 0x158;
constexpr UINT CB_SETDROPPEDWIDTH = 0x160;
constexpr int CB_OKAY = 0;
// Index 0 is a real item, so a result has to be compared with this value; a plain test for zero
// would confuse the first item with failure.
constexpr int CB_ERR = -1;

constexpr int CBN_SELCHANGE = 1;
constexpr int CBN_DBLCLK = 2;
constexpr int CBN_SETFOCUS = 3;
constexpr int CBN_KILLFOCUS = 4;
constexpr int CBN_EDITCHANGE = 5;
constexpr int CBN_EDITUPDATE = 6;
constexpr int CBN_DROPDOWN = 7;
constexpr int CBN_CLOSEUP = 8;
constexpr int CBN_SELENDOK = 9;
constexpr int CBN_SELENDCANCEL = 10;

// The height that the window is created with is that of its dropped state.
class CComboBox : public CWnd {
public:
    DECLARE_DYNCREATE(CComboBox)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int AddString(const char* text) { return Ask(CB_ADDSTRING, 0, text); }
    int InsertString(int index, const char* text) { return Ask(CB_INSERTSTRING, index, text); }
    int DeleteString(UINT index) { return Ask(CB_DELETESTRING, static_cast<int>(index)); }
    void ResetContent() { SendMessage(CB_RESETCONTENT); }
    int GetCount() const { return Ask(CB_GETCOUNT); }
    int GetCurSel() const { return Ask(CB_GETCURSEL); }
    int SetCurSel(int index) { return Ask(CB_SETCURSEL, index); } // no notification
    void GetLBText(int index, CString& text) const;
    int GetLBTextLen(int index) const { return Ask(CB_GETLBTEXTLEN, index); }
    // Sent directly because Ask narrows its reply to int, which would cut off the upper half of a
    // pointer stored as item data in a 64-bit build.
    DWORD_PTR GetItemData(int index) const
    {
        return static_cast<DWORD_PTR>(::SendMessage(m_hWnd, CB_GETITEMDATA, static_cast<WPARAM>(index)));
    }
    int SetItemData(int index, DWORD_PTR data)
    {
        return static_cast<int>(SendMessage(CB_SETITEMDATA, static_cast<WPARAM>(index), static_cast<LPARAM>(data)));
    }
    // Prefix without case, searched from behind `after` round to it.
    int FindString(int after, const char* prefix) const { return Ask(CB_FINDSTRING, after, prefix); }
    // Compares the whole text instead of a prefix. Passing -1 as `after` makes the search start at
    // item 0.
    int FindStringExact(int after, const char* text) const { return Ask(CB_FINDSTRINGEXACT, after, text); }
    // Unlike FindString, this also makes the item that it finds the current selection.
    int SelectString(int after, const char* prefix) { return Ask(CB_SELECTSTRING, after, prefix); }
    void ShowDropDown(BOOL show = TRUE) { SendMessage(CB_SHOWDROPDOWN, static_cast<WPARAM>(show)); }
    BOOL GetDroppedState() const { return Ask(CB_GETDROPPEDSTATE); }
    int SetDroppedWidth(UINT width) { return Ask(CB_SETDROPPEDWIDTH, static_cast<int>(width)); }
    // Index -1: the closed box.
    int SetItemHeight(int index, UINT height)
    {
        return static_cast<int>(SendMessage(CB_SETITEMHEIGHT, static_cast<WPARAM>(index), height));
    }
    int GetItemHeight(int index) const { return Ask(CB_GETITEMHEIGHT, index); }
    BOOL LimitText(int units) { return Ask(CB_LIMITTEXT, units); }

    // Owner draw, when the parent leaves it to the control.
    virtual void DrawItem(DRAWITEMSTRUCT*) { }
    virtual void MeasureItem(MEASUREITEMSTRUCT*) { }

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    // A negative index is sign-extended by the cast to WPARAM, so -1 arrives with every bit set
    // and turns into -1 again when cast back to int. Without a text the LPARAM is 0.
    int Ask(UINT message, int wParam = 0, const char* text = nullptr) const
    {
        return static_cast<int>(
            ::SendMessage(m_hWnd, message, static_cast<WPARAM>(wParam), reinterpret_cast<LPARAM>(text)));
    }
};
