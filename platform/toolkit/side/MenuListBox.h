#pragma once

#include "platform/toolkit/core/XtDefs.h"

// A column of icons with their texts below. A click tells the notify window by WM_XTP_MENULISTBOX: item index, control
// id.
class CXTMenuListBox : public CWnd {
public:
    DECLARE_DYNCREATE(CXTMenuListBox)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int AddMenuItem(const CString& text, UINT iconId);
    void RemoveAll();
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    int GetItemHeight() const;
    int GetCurSel() const { return m_selected; }
    void SetCurSel(int index);
    void SetMenuNotifyWindow(CWnd* window) { m_notified = HandleOf(window); } // else the parent

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC* dc) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    struct Item {
        CString text;
        HICON icon;
    };
    int HitTest(CPoint point) const;

    std::vector<Item> m_items;
    HWND m_notified = nullptr;
    int m_selected = -1;
    int m_hot = -1;
    int m_pressed = -1;
};
