/*
 * Declares the bar and the items it owns. Items come from AddItem and live until RemoveAll or the
 * end of the bar, so pointers handed out hold until then. An item keeps only a handle to its
 * client window and a pointer back to the bar, which its caption setter uses for repainting.
 */
#pragma once

#include "platform/toolkit/core/ToolTipContext.h"

class CXTPShortcutBar;

class CXTPShortcutBarItem {
public:
    int GetID() const { return m_id; }
    // FromHandle may give a temporary object, so use the pointer at once and do not keep it.
    CWnd* GetClientWindow() const { return CWnd::FromHandle(m_window); }
    const CString& GetCaption() const { return m_caption; }
    void SetCaption(const CString& caption);
    const CString& GetTooltip() const { return m_tooltip; }
    void SetTooltip(const CString& text) { m_tooltip = text; }
    // In client coordinates of the bar; empty until the bar has been placed with a window.
    const CRect& GetRect() const { return m_rect; }

private:
    friend class CXTPShortcutBar;
    CXTPShortcutBar* m_bar = nullptr;
    int m_id = 0;
    HWND m_window = nullptr;
    CString m_caption;
    CString m_tooltip;
    CRect m_rect;
};

// Caption buttons below the window of the selected one. Several items may share a window. Tells its parent by
// WM_XTP_SHORTCUTBAR: 2 a mouse press / point, answered 1 when handled; 3 another selection / item.
class CXTPShortcutBar : public CWnd {
public:
    DECLARE_DYNCREATE(CXTPShortcutBar)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    CXTPShortcutBarItem* AddItem(int id, CWnd* window);
    void RemoveAll();
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    CXTPShortcutBarItem* GetItem(int index) const;
    CXTPShortcutBarItem* FindItem(int id) const;
    void SelectItem(CXTPShortcutBarItem* item);
    CXTPShortcutBarItem* GetSelectedItem() const { return m_selected; }
    CXTPShortcutBarItem* HitTest(CPoint point) const;
    void SetItemHeight(int height);
    CXTPToolTipContext* GetToolTipContext() { return &m_tips; }

    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    // OnPaint covers the background itself; erasing first would flicker.
    BOOL OnEraseBkgnd(CDC* dc) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    friend class CXTPShortcutBarItem;
    // Call after any change to the items, the selection or the item height.
    void Place();

    // Held by pointer, so an item keeps its address when the vector grows.
    std::vector<std::unique_ptr<CXTPShortcutBarItem>> m_items;
    CXTPShortcutBarItem* m_selected = nullptr;
    CXTPShortcutBarItem* m_hot = nullptr;
    CXTPShortcutBarItem* m_pressed = nullptr;
    CXTPToolTipContext m_tips;
    int m_itemHeight = 26;
};
