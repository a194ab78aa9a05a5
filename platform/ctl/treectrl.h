#pragma once

#include "platform/ctl/common.h"

class CEdit;
class CImageList;

constexpr DWORD TVS_HASBUTTONS = 1;
constexpr DWORD TVS_HASLINES = 2;
constexpr DWORD TVS_LINESATROOT = 4;
constexpr DWORD TVS_EDITLABELS = 8;
constexpr DWORD TVS_DISABLEDRAGDROP = 0x10;
constexpr DWORD TVS_SHOWSELALWAYS = 0x20;
constexpr DWORD TVS_CHECKBOXES = 0x100;
constexpr DWORD TVS_TRACKSELECT = 0x200;
constexpr DWORD TVS_FULLROWSELECT = 0x1000;

constexpr UINT TVIF_TEXT = 1;
constexpr UINT TVIF_IMAGE = 2;
constexpr UINT TVIF_PARAM = 4;
constexpr UINT TVIF_STATE = 8;
constexpr UINT TVIF_HANDLE = 0x10;
constexpr UINT TVIF_SELECTEDIMAGE = 0x20;
constexpr UINT TVIF_CHILDREN = 0x40;
constexpr UINT TVIS_SELECTED = 2;
constexpr UINT TVIS_CUT = 4;
constexpr UINT TVIS_DROPHILITED = 8;
constexpr UINT TVIS_BOLD = 0x10;
constexpr UINT TVIS_EXPANDED = 0x20;
constexpr UINT TVIS_EXPANDEDONCE = 0x40;
constexpr UINT TVIS_STATEIMAGEMASK = 0xF000; // 0x1000 unchecked, 0x2000 checked
inline const HTREEITEM TVI_ROOT = reinterpret_cast<HTREEITEM>(static_cast<INT_PTR>(-0x10000));
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(static_cast<INT_PTR>(-0xFFFF));
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(static_cast<INT_PTR>(-0xFFFE));
inline const HTREEITEM TVI_SORT = reinterpret_cast<HTREEITEM>(static_cast<INT_PTR>(-0xFFFD));
constexpr UINT TVE_COLLAPSE = 1;
constexpr UINT TVE_EXPAND = 2;
constexpr UINT TVE_TOGGLE = 3;
constexpr UINT TVGN_ROOT = 0;
constexpr UINT TVGN_NEXT = 1;
constexpr UINT TVGN_PREVIOUS = 2;
constexpr UINT TVGN_PARENT = 3;
constexpr UINT TVGN_CHILD = 4;
constexpr UINT TVGN_NEXTVISIBLE = 6;
constexpr UINT TVGN_PREVIOUSVISIBLE = 7;
constexpr UINT TVGN_DROPHILITE = 8;
constexpr UINT TVGN_CARET = 9;
constexpr UINT TVHT_NOWHERE = 1;
constexpr UINT TVHT_ONITEMICON = 2;
constexpr UINT TVHT_ONITEMLABEL = 4;
constexpr UINT TVHT_ONITEMINDENT = 8;
constexpr UINT TVHT_ONITEMBUTTON = 0x10;
constexpr UINT TVHT_ONITEMRIGHT = 0x20;
constexpr UINT TVHT_ONITEMSTATEICON = 0x40;
constexpr UINT TVHT_ONITEM = 0x46;
constexpr int TVSIL_NORMAL = 0;
constexpr int TVSIL_STATE = 2;

constexpr UINT TVM_INSERTITEM = 0x1100;
constexpr UINT TVM_DELETEITEM = 0x1101;
constexpr UINT TVM_EXPAND = 0x1102;
constexpr UINT TVM_GETITEMRECT = 0x1104;
constexpr UINT TVM_GETCOUNT = 0x1105;
constexpr UINT TVM_GETINDENT = 0x1106;
constexpr UINT TVM_SETINDENT = 0x1107;
constexpr UINT TVM_GETIMAGELIST = 0x1108;
constexpr UINT TVM_SETIMAGELIST = 0x1109;
constexpr UINT TVM_GETNEXTITEM = 0x110A;
constexpr UINT TVM_SELECTITEM = 0x110B;
constexpr UINT TVM_GETITEM = 0x110C;
constexpr UINT TVM_SETITEM = 0x110D;
constexpr UINT TVM_EDITLABEL = 0x110E;
constexpr UINT TVM_GETEDITCONTROL = 0x110F;
constexpr UINT TVM_GETVISIBLECOUNT = 0x1110;
constexpr UINT TVM_HITTEST = 0x1111;
constexpr UINT TVM_SORTCHILDREN = 0x1113;
constexpr UINT TVM_ENSUREVISIBLE = 0x1114;
constexpr UINT TVM_ENDEDITLABELNOW = 0x1116;
constexpr UINT TVM_SETITEMHEIGHT = 0x111B;
constexpr UINT TVM_GETITEMHEIGHT = 0x111C;
constexpr UINT TVM_SETBKCOLOR = 0x111D;
constexpr UINT TVM_SETTEXTCOLOR = 0x111E;

constexpr UINT TVN_SELCHANGING = -401; // a result other than 0 refuses
constexpr UINT TVN_SELCHANGED = -402;
constexpr UINT TVN_GETDISPINFO = -403;
constexpr UINT TVN_ITEMEXPANDING = -405; // a result other than 0 refuses
constexpr UINT TVN_ITEMEXPANDED = -406;
constexpr UINT TVN_BEGINDRAG = -407;
constexpr UINT TVN_DELETEITEM = -409;
constexpr UINT TVN_BEGINLABELEDIT = -410; // a result other than 0 refuses
constexpr UINT TVN_ENDLABELEDIT = -411; // a result other than 0 takes the new text
constexpr UINT TVN_KEYDOWN = -412;

struct TVITEM {
    UINT mask = 0;
    HTREEITEM hItem = nullptr;
    UINT state = 0;
    UINT stateMask = 0;
    char* pszText = nullptr;
    int cchTextMax = 0;
    int iImage = 0;
    int iSelectedImage = 0;
    int cChildren = 0; // 1 shows the button before there are children
    LPARAM lParam = 0;
};

struct TVINSERTSTRUCT {
    HTREEITEM hParent = nullptr;
    HTREEITEM hInsertAfter = nullptr;
    TVITEM item;
};

struct TVHITTESTINFO {
    POINT pt;
    UINT flags = 0;
    HTREEITEM hItem = nullptr;
};

struct NMTREEVIEW {
    NMHDR hdr;
    UINT action = 0; // TVC_* of a selection, TVE_* of an expansion
    TVITEM itemOld;
    TVITEM itemNew;
    POINT ptDrag;
};
constexpr UINT TVC_UNKNOWN = 0;
constexpr UINT TVC_BYMOUSE = 1;
constexpr UINT TVC_BYKEYBOARD = 2;

struct NMTVDISPINFO {
    NMHDR hdr;
    TVITEM item;
};

struct NMTVKEYDOWN {
    NMHDR hdr;
    WORD wVKey = 0;
    UINT flags = 0;
};

// Selecting by code notifies like a click.
class CTreeCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CTreeCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    HTREEITEM InsertItem(TVINSERTSTRUCT* item)
    {
        return reinterpret_cast<HTREEITEM>(SendMessage(TVM_INSERTITEM, 0, reinterpret_cast<LPARAM>(item)));
    }
    HTREEITEM InsertItem(const char* text, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST)
    {
        return InsertItem(text, 0, 0, parent, after);
    }
    HTREEITEM InsertItem(
        const char* text, int image, int selectedImage, HTREEITEM parent = TVI_ROOT, HTREEITEM after = TVI_LAST);
    BOOL DeleteItem(HTREEITEM item)
    {
        return static_cast<BOOL>(SendMessage(TVM_DELETEITEM, 0, reinterpret_cast<LPARAM>(item)));
    }
    BOOL DeleteAllItems() { return DeleteItem(TVI_ROOT); }
    UINT GetCount() const { return static_cast<UINT>(::SendMessage(m_hWnd, TVM_GETCOUNT)); }

    HTREEITEM GetNextItem(HTREEITEM item, UINT relation) const
    {
        return reinterpret_cast<HTREEITEM>(
            ::SendMessage(m_hWnd, TVM_GETNEXTITEM, relation, reinterpret_cast<LPARAM>(item)));
    }
    HTREEITEM GetRootItem() const { return GetNextItem(nullptr, TVGN_ROOT); }
    HTREEITEM GetChildItem(HTREEITEM item) const { return GetNextItem(item, TVGN_CHILD); }
    HTREEITEM GetNextSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_NEXT); }
    HTREEITEM GetPrevSiblingItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PREVIOUS); }
    HTREEITEM GetParentItem(HTREEITEM item) const { return GetNextItem(item, TVGN_PARENT); }
    HTREEITEM GetSelectedItem() const { return GetNextItem(nullptr, TVGN_CARET); }
    BOOL ItemHasChildren(HTREEITEM item) const { return GetChildItem(item) != nullptr; }

    BOOL SelectItem(HTREEITEM item)
    {
        return static_cast<BOOL>(SendMessage(TVM_SELECTITEM, TVGN_CARET, reinterpret_cast<LPARAM>(item)));
    }
    BOOL Expand(HTREEITEM item, UINT action)
    {
        return static_cast<BOOL>(SendMessage(TVM_EXPAND, action, reinterpret_cast<LPARAM>(item)));
    }
    BOOL EnsureVisible(HTREEITEM item)
    {
        return static_cast<BOOL>(SendMessage(TVM_ENSUREVISIBLE, 0, reinterpret_cast<LPARAM>(item)));
    }
    HTREEITEM HitTest(CPoint point, UINT* flags = nullptr) const;
    HTREEITEM HitTest(TVHITTESTINFO* info) const
    {
        return reinterpret_cast<HTREEITEM>(::SendMessage(m_hWnd, TVM_HITTEST, 0, reinterpret_cast<LPARAM>(info)));
    }
    BOOL GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const;
    BOOL SortChildren(HTREEITEM item)
    {
        return static_cast<BOOL>(SendMessage(TVM_SORTCHILDREN, 0, reinterpret_cast<LPARAM>(item)));
    }

    BOOL GetItem(TVITEM* item) const
    {
        return static_cast<BOOL>(::SendMessage(m_hWnd, TVM_GETITEM, 0, reinterpret_cast<LPARAM>(item)));
    }
    BOOL SetItem(const TVITEM* item)
    {
        return static_cast<BOOL>(SendMessage(TVM_SETITEM, 0, reinterpret_cast<LPARAM>(item)));
    }
    CString GetItemText(HTREEITEM item) const;
    BOOL SetItemText(HTREEITEM item, const char* text);
    DWORD_PTR GetItemData(HTREEITEM item) const;
    BOOL SetItemData(HTREEITEM item, DWORD_PTR data);
    BOOL SetItemImage(HTREEITEM item, int image, int selectedImage);
    UINT GetItemState(HTREEITEM item, UINT mask) const;
    BOOL SetItemState(HTREEITEM item, UINT state, UINT mask);
    BOOL GetCheck(HTREEITEM item) const { return (GetItemState(item, TVIS_STATEIMAGEMASK) >> 12) == 2; }
    BOOL SetCheck(HTREEITEM item, BOOL check = TRUE)
    {
        return SetItemState(item, check ? 0x2000 : 0x1000, TVIS_STATEIMAGEMASK);
    }

    CEdit* EditLabel(HTREEITEM item);
    CEdit* GetEditControl() const;
    BOOL EndEditLabelNow(BOOL cancel)
    {
        return static_cast<BOOL>(SendMessage(TVM_ENDEDITLABELNOW, static_cast<WPARAM>(cancel)));
    }
    CImageList* SetImageList(CImageList* images, int kind)
    {
        return reinterpret_cast<CImageList*>(
            SendMessage(TVM_SETIMAGELIST, static_cast<WPARAM>(kind), reinterpret_cast<LPARAM>(images)));
    }
    CImageList* GetImageList(int kind) const
    {
        return reinterpret_cast<CImageList*>(::SendMessage(m_hWnd, TVM_GETIMAGELIST, static_cast<WPARAM>(kind)));
    }
    int SetItemHeight(int height)
    {
        return static_cast<int>(SendMessage(TVM_SETITEMHEIGHT, static_cast<WPARAM>(height)));
    }
    COLORREF SetBkColor(COLORREF color)
    {
        return static_cast<COLORREF>(SendMessage(TVM_SETBKCOLOR, 0, static_cast<LPARAM>(color)));
    }
    COLORREF SetTextColor(COLORREF color)
    {
        return static_cast<COLORREF>(SendMessage(TVM_SETTEXTCOLOR, 0, static_cast<LPARAM>(color)));
    }
};
