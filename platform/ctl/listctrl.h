/*
 * Defines the list-view vocabulary (styles, masks, message numbers, notification codes and
 * structures) and the window class that speaks it. Callers use CListCtrl; its small methods pack
 * their arguments into one message to the control's own window, and the behaviour behind that
 * window does the work and answers. Traffic the other way comes as notifications to the parent,
 * carried in the NM structures. The numbers are shared by both sides, so a change here changes the
 * sender and the receiver at once.
 */
#pragma once

#include "platform/ctl/header.h"

constexpr DWORD LVS_ICON = 0;
constexpr DWORD LVS_REPORT = 1;
constexpr DWORD LVS_SMALLICON = 2;
constexpr DWORD LVS_LIST = 3;
// The low two bits are one number, not separate flags: LVS_LIST (3) contains the bits of
// LVS_REPORT and LVS_SMALLICON. Mask first, then compare for equality.
constexpr DWORD LVS_TYPEMASK = 3;
constexpr DWORD LVS_SINGLESEL = 4;
constexpr DWORD LVS_SHOWSELALWAYS = 8;
constexpr DWORD LVS_SORTASCENDING = 0x10;
constexpr DWORD LVS_SORTDESCENDING = 0x20;
constexpr DWORD LVS_SHAREIMAGELISTS = 0x40;
constexpr DWORD LVS_EDITLABELS = 0x200;
constexpr DWORD LVS_OWNERDRAWFIXED = 0x400;
constexpr DWORD LVS_OWNERDATA = 0x1000;
constexpr DWORD LVS_NOCOLUMNHEADER = 0x4000;
constexpr DWORD LVS_NOSORTHEADER = 0x8000;

constexpr DWORD LVS_EX_GRIDLINES = 1;
constexpr DWORD LVS_EX_SUBITEMIMAGES = 2;
constexpr DWORD LVS_EX_CHECKBOXES = 4;
constexpr DWORD LVS_EX_TRACKSELECT = 8;
constexpr DWORD LVS_EX_HEADERDRAGDROP = 0x10;
constexpr DWORD LVS_EX_FULLROWSELECT = 0x20;
constexpr DWORD LVS_EX_INFOTIP = 0x400;
constexpr DWORD LVS_EX_LABELTIP = 0x4000;
constexpr DWORD LVS_EX_DOUBLEBUFFER = 0x10000;

constexpr UINT LVIF_TEXT = 1;
constexpr UINT LVIF_IMAGE = 2;
constexpr UINT LVIF_PARAM = 4;
constexpr UINT LVIF_STATE = 8;
constexpr UINT LVIF_INDENT = 0x10;
constexpr UINT LVIS_FOCUSED = 1;
constexpr UINT LVIS_SELECTED = 2;
constexpr UINT LVIS_CUT = 4;
constexpr UINT LVIS_DROPHILITED = 8;
constexpr UINT LVIS_STATEIMAGEMASK = 0xF000; // 0x1000 unchecked, 0x2000 checked
constexpr UINT LVCF_FMT = 1;
constexpr UINT LVCF_WIDTH = 2;
constexpr UINT LVCF_TEXT = 4;
constexpr UINT LVCF_SUBITEM = 8;
constexpr UINT LVCF_IMAGE = 0x10;
constexpr int LVCFMT_LEFT = 0;
constexpr int LVCFMT_RIGHT = 1;
constexpr int LVCFMT_CENTER = 2;
constexpr int LVCFMT_JUSTIFYMASK = 3;
constexpr int LVSCW_AUTOSIZE = -1;
constexpr int LVSCW_AUTOSIZE_USEHEADER = -2;
constexpr int LVNI_ALL = 0;
// The same bits as LVIS_FOCUSED and LVIS_SELECTED; the search tests them directly against the row
// states, so the values must stay equal.
constexpr int LVNI_FOCUSED = 1;
constexpr int LVNI_SELECTED = 2;
constexpr int LVIR_BOUNDS = 0;
constexpr int LVIR_ICON = 1;
constexpr int LVIR_LABEL = 2;
constexpr UINT LVHT_NOWHERE = 1;
constexpr UINT LVHT_ONITEMICON = 2;
constexpr UINT LVHT_ONITEMLABEL = 4;
constexpr UINT LVHT_ONITEMSTATEICON = 8;
// Icon, label and state icon together: 2 | 4 | 8.
constexpr UINT LVHT_ONITEM = 0xE;
// These kinds also serve as indexes into the control's array of three image lists; other values
// are turned down.
constexpr int LVSIL_NORMAL = 0;
constexpr int LVSIL_SMALL = 1;
constexpr int LVSIL_STATE = 2;
// A marker compared by address and not a string to read: the control then asks for the text by
// LVN_GETDISPINFO. It is no constexpr because a reinterpret_cast is not allowed in one.
inline char* const LPSTR_TEXTCALLBACKITEM = reinterpret_cast<char*>(static_cast<INT_PTR>(-1));
constexpr int I_IMAGECALLBACK = -1;

constexpr UINT LVM_GETBKCOLOR = 0x1000;
constexpr UINT LVM_SETBKCOLOR = 0x1001;
constexpr UINT LVM_GETIMAGELIST = 0x1002;
constexpr UINT LVM_SETIMAGELIST = 0x1003;
constexpr UINT LVM_GETITEMCOUNT = 0x1004;
constexpr UINT LVM_GETITEM = 0x1005;
constexpr UINT LVM_SETITEM = 0x1006;
constexpr UINT LVM_INSERTITEM = 0x1007;
constexpr UINT LVM_DELETEITEM = 0x1008;
constexpr UINT LVM_DELETEALLITEMS = 0x1009;
constexpr UINT LVM_GETNEXTITEM = 0x100C;
constexpr UINT LVM_FINDITEM = 0x100D;
constexpr UINT LVM_GETITEMRECT = 0x100E;
constexpr UINT LVM_HITTEST = 0x1012;
constexpr UINT LVM_ENSUREVISIBLE = 0x1013;
constexpr UINT LVM_REDRAWITEMS = 0x1015;
constexpr UINT LVM_EDITLABEL = 0x1017;
constexpr UINT LVM_GETCOLUMN = 0x1019;
constexpr UINT LVM_SETCOLUMN = 0x101A;
constexpr UINT LVM_INSERTCOLUMN = 0x101B;
constexpr UINT LVM_DELETECOLUMN = 0x101C;
constexpr UINT LVM_GETCOLUMNWIDTH = 0x101D;
constexpr UINT LVM_SETCOLUMNWIDTH = 0x101E;
constexpr UINT LVM_GETHEADER = 0x101F;
constexpr UINT LVM_GETTEXTCOLOR = 0x1023;
constexpr UINT LVM_SETTEXTCOLOR = 0x1024;
constexpr UINT LVM_GETTOPINDEX = 0x1027;
constexpr UINT LVM_GETCOUNTPERPAGE = 0x1028;
constexpr UINT LVM_UPDATE = 0x102A;
constexpr UINT LVM_SETITEMSTATE = 0x102B;
constexpr UINT LVM_GETITEMSTATE = 0x102C;
constexpr UINT LVM_GETITEMTEXT = 0x102D;
constexpr UINT LVM_SETITEMTEXT = 0x102E;
constexpr UINT LVM_SETITEMCOUNT = 0x102F;
constexpr UINT LVM_SORTITEMS = 0x1030;
constexpr UINT LVM_GETSELECTEDCOUNT = 0x1032;
constexpr UINT LVM_SETEXTENDEDLISTVIEWSTYLE = 0x1036;
constexpr UINT LVM_GETEXTENDEDLISTVIEWSTYLE = 0x1037;
constexpr UINT LVM_GETSUBITEMRECT = 0x1038;
constexpr UINT LVM_SUBITEMHITTEST = 0x1039;
// The upper end of the range that the control passes to its list message handler. A message with a
// higher number needs that range check widened too.
constexpr UINT LVM_SETSELECTIONMARK = 0x1043;

// Notification codes are negative by convention and wrap around in the unsigned type, just as the
// code field of NMHDR holds them.
constexpr UINT LVN_ITEMCHANGING = -100; // a result other than 0 refuses
constexpr UINT LVN_ITEMCHANGED = -101;
constexpr UINT LVN_INSERTITEM = -102;
constexpr UINT LVN_DELETEITEM = -103;
constexpr UINT LVN_DELETEALLITEMS = -104;
constexpr UINT LVN_COLUMNCLICK = -108;
constexpr UINT LVN_BEGINDRAG = -109;
constexpr UINT LVN_ITEMACTIVATE = -114;
constexpr UINT LVN_GETDISPINFO = -150;
constexpr UINT LVN_KEYDOWN = -155;
constexpr UINT LVN_GETINFOTIP = -157;

// One structure for setting and for reading: mask names the fields that count, iItem and iSubItem
// choose the cell. When text is read, pszText must point to a buffer of cchTextMax bytes.
// Initialisers by field name depend on this order of fields.
struct LVITEM {
    UINT mask = 0;
    int iItem = 0;
    int iSubItem = 0;
    UINT state = 0;
    UINT stateMask = 0;
    char* pszText = nullptr;
    int cchTextMax = 0;
    int iImage = 0;
    LPARAM lParam = 0;
    int iIndent = 0;
};

struct LVCOLUMN {
    UINT mask = 0;
    int fmt = 0;
    int cx = 0;
    char* pszText = nullptr;
    int cchTextMax = 0;
    int iSubItem = 0;
    int iImage = 0;
};

// The caller sets pt, in client coordinates; the hit test fills in the rest.
struct LVHITTESTINFO {
    POINT pt;
    UINT flags = 0;
    int iItem = -1;
    int iSubItem = 0;
};

// With LVFI_PARAM the item data alone is compared. Without it the text of column 0 is compared
// with psz, which must then be a valid string.
struct LVFINDINFO {
    UINT flags = 0; // LVFI_*
    const char* psz = nullptr;
    LPARAM lParam = 0;
};
constexpr UINT LVFI_PARAM = 1;
constexpr UINT LVFI_STRING = 2;
constexpr UINT LVFI_PARTIAL = 8;
constexpr UINT LVFI_WRAP = 0x20;

// The header has to stay the first field, here and in the structures below: WM_NOTIFY carries a
// pointer to an NMHDR, which the receiver casts to the larger structure.
struct NMLISTVIEW {
    NMHDR hdr;
    int iItem = -1;
    int iSubItem = 0;
    UINT uNewState = 0;
    UINT uOldState = 0;
    UINT uChanged = 0;
    POINT ptAction;
    LPARAM lParam = 0;
};

// The program may write into the buffer at item.pszText or point that field to a string of its
// own; the control reads the pointer back after the call.
struct NMLVDISPINFO {
    NMHDR hdr;
    LVITEM item;
};

struct NMLVKEYDOWN {
    NMHDR hdr;
    WORD wVKey = 0;
    UINT flags = 0;
};

// The text must be written into the buffer at pszText. When the cell is too narrow for its text,
// the buffer already holds the whole of it.
struct NMLVGETINFOTIP {
    NMHDR hdr;
    DWORD dwFlags = 0;
    char* pszText = nullptr;
    int cchTextMax = 0;
    int iItem = -1;
    int iSubItem = 0;
};

struct NMLVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd;
    COLORREF clrText = 0;
    COLORREF clrTextBk = 0;
    int iSubItem = 0;
};

// A list of rows and columns. Rows are drawn when seen, so that a hundred thousand cost what twenty do; with
// LVS_OWNERDATA the texts stay with the program (LVN_GETDISPINFO).
class CListCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CListCtrl)

    using CWnd::Create;
    // A Create declared here hides those of the base class, hence the using declaration before it.
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int InsertColumn(int index, const char* heading, int format = LVCFMT_LEFT, int width = -1, int subItem = -1);
    int InsertColumn(int index, const LVCOLUMN* column)
    {
        return static_cast<int>(
            SendMessage(LVM_INSERTCOLUMN, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(column)));
    }
    BOOL DeleteColumn(int index)
    {
        return static_cast<BOOL>(SendMessage(LVM_DELETECOLUMN, static_cast<WPARAM>(index)));
    }
    BOOL GetColumn(int index, LVCOLUMN* column) const
    {
        return static_cast<BOOL>(
            ::SendMessage(m_hWnd, LVM_GETCOLUMN, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(column)));
    }
    BOOL SetColumn(int index, const LVCOLUMN* column)
    {
        return static_cast<BOOL>(
            SendMessage(LVM_SETCOLUMN, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(column)));
    }
    int GetColumnWidth(int index) const { return Ask(LVM_GETCOLUMNWIDTH, index); }
    BOOL SetColumnWidth(int index, int width) { return Ask(LVM_SETCOLUMNWIDTH, index, width); }
    CHeaderCtrl* GetHeaderCtrl() const;

    // The result is the row's real place. In a list with a sorting style it can differ from the
    // index asked for.
    int InsertItem(int index, const char* text, int image = 0);
    int InsertItem(const LVITEM* item)
    {
        return static_cast<int>(SendMessage(LVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(item)));
    }
    BOOL DeleteItem(int index) { return Ask(LVM_DELETEITEM, index); }
    BOOL DeleteAllItems() { return Ask(LVM_DELETEALLITEMS); }
    int GetItemCount() const { return Ask(LVM_GETITEMCOUNT); }
    // With LVS_OWNERDATA this sets the number of rows. In other lists it just reserves memory for
    // rows to come, and GetItemCount stays the same.
    BOOL SetItemCount(int count) { return Ask(LVM_SETITEMCOUNT, count); }
    BOOL GetItem(LVITEM* item) const
    {
        return static_cast<BOOL>(::SendMessage(m_hWnd, LVM_GETITEM, 0, reinterpret_cast<LPARAM>(item)));
    }
    BOOL SetItem(const LVITEM* item)
    {
        return static_cast<BOOL>(SendMessage(LVM_SETITEM, 0, reinterpret_cast<LPARAM>(item)));
    }
    BOOL SetItemText(int index, int subItem, const char* text);
    CString GetItemText(int index, int subItem) const;
    BOOL SetItemData(int index, DWORD_PTR data);
    DWORD_PTR GetItemData(int index) const;
    // A negative index applies the change to every row. Bits outside mask keep their value.
    BOOL SetItemState(int index, UINT state, UINT mask);
    UINT GetItemState(int index, UINT mask) const
    {
        return static_cast<UINT>(Ask(LVM_GETITEMSTATE, index, static_cast<LPARAM>(mask)));
    }
    // The number of the state image sits in bits 12 to 15: 0x2000 >> 12 is 2, checked. A row
    // without a state image gives 0 and counts as unchecked.
    BOOL GetCheck(int index) const { return (GetItemState(index, LVIS_STATEIMAGEMASK) >> 12) == 2; }
    // Goes the way of any state change, so the parent hears of it and can refuse it.
    BOOL SetCheck(int index, BOOL check = TRUE)
    {
        return SetItemState(index, check ? 0x2000 : 0x1000, LVIS_STATEIMAGEMASK);
    }

    // The search begins after the given row, so -1 starts at row 0 and passing the last result
    // walks through all matches. The end is -1.
    int GetNextItem(int after, int flags) const { return Ask(LVM_GETNEXTITEM, after, flags); }
    int GetSelectedCount() const { return Ask(LVM_GETSELECTEDCOUNT); }
    int FindItem(const LVFINDINFO* info, int after = -1) const
    {
        return Ask(LVM_FINDITEM, after, reinterpret_cast<LPARAM>(info));
    }
    int HitTest(CPoint point, UINT* flags = nullptr) const;
    int HitTest(LVHITTESTINFO* info) const { return Ask(LVM_HITTEST, 0, reinterpret_cast<LPARAM>(info)); }
    int SubItemHitTest(LVHITTESTINFO* info) const { return Ask(LVM_SUBITEMHITTEST, 0, reinterpret_cast<LPARAM>(info)); }
    // The wanted part (LVIR_*) travels to the control in rect->left, so rect is input and output
    // at once.
    BOOL GetItemRect(int index, RECT* rect, UINT part) const;
    // Here rect.top carries the column and rect.left the part; both are overwritten by the answer
    // on success.
    BOOL GetSubItemRect(int index, int subItem, int part, CRect& rect) const;
    BOOL EnsureVisible(int index, BOOL partialIsFine) { return Ask(LVM_ENSUREVISIBLE, index, partialIsFine); }
    int GetTopIndex() const { return Ask(LVM_GETTOPINDEX); }
    int GetCountPerPage() const { return Ask(LVM_GETCOUNTPERPAGE); }
    BOOL RedrawItems(int first, int last) { return Ask(LVM_REDRAWITEMS, first, last); }
    BOOL Update(int index) { return Ask(LVM_UPDATE, index); }
    // `compare` gets the item data of two rows.
    using Compare = int (*)(LPARAM first, LPARAM second, LPARAM param);
    // Sent directly and not through Ask, whose int parameter would cut a pointer-sized param. A
    // negative result of compare puts the first row before the second.
    BOOL SortItems(Compare compare, DWORD_PTR param)
    {
        return static_cast<BOOL>(SendMessage(LVM_SORTITEMS, param, reinterpret_cast<LPARAM>(compare)));
    }

    // The mask in wParam is 0, which the control takes as all bits: the whole set is replaced, and
    // the old one returned. To add a style, combine it with GetExtendedStyle().
    DWORD SetExtendedStyle(DWORD style)
    {
        return static_cast<DWORD>(Ask(LVM_SETEXTENDEDLISTVIEWSTYLE, 0, static_cast<LPARAM>(style)));
    }
    DWORD GetExtendedStyle() const { return static_cast<DWORD>(Ask(LVM_GETEXTENDEDLISTVIEWSTYLE)); }
    // The control stores the bare pointer and reads the list later, so it must stay alive while it
    // is set. The result is the list set before.
    CImageList* SetImageList(CImageList* images, int kind)
    {
        return reinterpret_cast<CImageList*>(
            SendMessage(LVM_SETIMAGELIST, static_cast<WPARAM>(kind), reinterpret_cast<LPARAM>(images)));
    }
    CImageList* GetImageList(int kind) const
    {
        return reinterpret_cast<CImageList*>(::SendMessage(m_hWnd, LVM_GETIMAGELIST, static_cast<WPARAM>(kind)));
    }
    COLORREF GetBkColor() const { return static_cast<COLORREF>(Ask(LVM_GETBKCOLOR)); }
    BOOL SetBkColor(COLORREF color) { return Ask(LVM_SETBKCOLOR, 0, static_cast<LPARAM>(color)); }
    COLORREF GetTextColor() const { return static_cast<COLORREF>(Ask(LVM_GETTEXTCOLOR)); }
    BOOL SetTextColor(COLORREF color) { return Ask(LVM_SETTEXTCOLOR, 0, static_cast<LPARAM>(color)); }

    // Called for LVS_OWNERDRAWFIXED lists whose parent does not draw them.
    virtual void DrawItem(DRAWITEMSTRUCT*) { }
    // The cell under the mouse, for LVS_EX_INFOTIP and LVS_EX_LABELTIP.
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    // The global SendMessage takes the handle and so works from const methods. The answer is
    // narrowed to int, which suits counts, indexes and colours; methods that return a pointer must
    // call SendMessage themselves. A row of -1 survives the widening to WPARAM, since the receiver
    // casts it back to int.
    int Ask(UINT message, int wParam = 0, LPARAM lParam = 0) const
    {
        return static_cast<int>(::SendMessage(m_hWnd, message, static_cast<WPARAM>(wParam), lParam));
    }
};
