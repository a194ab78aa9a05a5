#include "platform/ctl/treectrl.h"

#include "platform/ctl/edit.h"

#include <cstring>

IMPLEMENT_DYNCREATE(CTreeCtrl, CWnd)

BOOL CTreeCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("SysTreeView32", "", style, rect, parent, id);
}

HTREEITEM CTreeCtrl::InsertItem(const char* text, int image, int selectedImage, HTREEITEM parent, HTREEITEM after)
{
    TVINSERTSTRUCT insert { parent, after,
        { .mask = TVIF_TEXT | TVIF_IMAGE | TVIF_SELECTEDIMAGE,
            .pszText = const_cast<char*>(text),
            .iImage = image,
            .iSelectedImage = selectedImage } };
    return InsertItem(&insert);
}

HTREEITEM CTreeCtrl::HitTest(CPoint point, UINT* flags) const
{
    TVHITTESTINFO info { .pt = point };
    auto item = HitTest(&info);
    if (flags)
        *flags = info.flags;
    return item;
}

BOOL CTreeCtrl::GetItemRect(HTREEITEM item, RECT* rect, BOOL textOnly) const
{
    std::memcpy(static_cast<void*>(rect), &item, sizeof item);
    return static_cast<BOOL>(
        ::SendMessage(m_hWnd, TVM_GETITEMRECT, static_cast<WPARAM>(textOnly), reinterpret_cast<LPARAM>(rect)));
}

CString CTreeCtrl::GetItemText(HTREEITEM item) const
{
    char text[1024];
    TVITEM answer { .mask = TVIF_TEXT, .hItem = item, .pszText = text, .cchTextMax = sizeof text };
    return GetItem(&answer) ? CString(text) : CString();
}

BOOL CTreeCtrl::SetItemText(HTREEITEM item, const char* text)
{
    TVITEM change { .mask = TVIF_TEXT, .hItem = item, .pszText = const_cast<char*>(text) };
    return SetItem(&change);
}

DWORD_PTR CTreeCtrl::GetItemData(HTREEITEM item) const
{
    TVITEM answer { .mask = TVIF_PARAM, .hItem = item };
    GetItem(&answer);
    return static_cast<DWORD_PTR>(answer.lParam);
}

BOOL CTreeCtrl::SetItemData(HTREEITEM item, DWORD_PTR data)
{
    TVITEM change { .mask = TVIF_PARAM, .hItem = item, .lParam = static_cast<LPARAM>(data) };
    return SetItem(&change);
}

BOOL CTreeCtrl::SetItemImage(HTREEITEM item, int image, int selectedImage)
{
    TVITEM change {
        .mask = TVIF_IMAGE | TVIF_SELECTEDIMAGE, .hItem = item, .iImage = image, .iSelectedImage = selectedImage
    };
    return SetItem(&change);
}

UINT CTreeCtrl::GetItemState(HTREEITEM item, UINT mask) const
{
    TVITEM answer { .mask = TVIF_STATE, .hItem = item, .stateMask = mask };
    return GetItem(&answer) ? answer.state : 0;
}

BOOL CTreeCtrl::SetItemState(HTREEITEM item, UINT state, UINT mask)
{
    TVITEM change { .mask = TVIF_STATE, .hItem = item, .state = state, .stateMask = mask };
    return SetItem(&change);
}

CEdit* CTreeCtrl::EditLabel(HTREEITEM item)
{
    SendMessage(TVM_EDITLABEL, 0, reinterpret_cast<LPARAM>(item));
    return GetEditControl();
}

CEdit* CTreeCtrl::GetEditControl() const
{
    return static_cast<CEdit*>(CWnd::FromHandle(reinterpret_cast<HWND>(::SendMessage(m_hWnd, TVM_GETEDITCONTROL))));
}
