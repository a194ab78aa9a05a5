/*
 * Holds a scrollable column of groups, each with an optional caption and a list of links. The
 * panel owns its groups and each group owns its links, while raw pointers lead back up from link
 * to group and from group to panel. Mouse and keyboard handlers work on the links and report to
 * the parent window through one message whose first parameter says what happened.
 */
#pragma once

#include "platform/toolkit/core/ToolTipContext.h"

class CXTPTaskPanel;
class CXTPTaskPanelGroup;

// A link in a group.
class CXTPTaskPanelGroupItem {
public:
    int GetID() const { return m_id; }
    const CString& GetCaption() const { return m_caption; }
    void SetCaption(const CString& caption);
    const CString& GetTooltip() const { return m_tooltip; }
    // Only stores the text; nothing is laid out or repainted for it.
    void SetTooltip(const CString& text) { m_tooltip = text; }
    void SetItemSelected(BOOL isSelected);
    const CRect& GetRect() const { return m_rect; }

private:
    friend class CXTPTaskPanel;
    friend class CXTPTaskPanelGroup;
    CXTPTaskPanelGroup* m_group = nullptr;
    int m_id = 0;
    CString m_caption;
    CString m_tooltip;
    CRect m_rect;
    BOOL m_isSelected = FALSE;
};

class CXTPTaskPanelGroup {
public:
    explicit CXTPTaskPanelGroup(CXTPTaskPanel* panel, int id)
        : m_panel(panel)
        , m_id(id)
    {
    }

    int GetID() const { return m_id; }
    const CString& GetCaption() const { return m_caption; }
    void SetCaption(const CString& caption);
    void ShowCaption(BOOL show);
    BOOL IsExpanded() const { return m_isExpanded; }
    void SetExpanded(BOOL on);
    // Stores the flag alone: a group that is collapsed at this moment stays collapsed.
    void SetExpandable(BOOL on) { m_isExpandable = on; }

    CXTPTaskPanelGroupItem* AddLinkItem(int id);
    int GetItemCount() const { return static_cast<int>(m_items.size()); }
    CXTPTaskPanelGroupItem* GetAt(int index) const;
    CXTPTaskPanelGroupItem* FindItem(int id) const;
    void Clear();

private:
    friend class CXTPTaskPanel;
    friend class CXTPTaskPanelGroupItem;

    CXTPTaskPanel* m_panel;
    int m_id;
    CString m_caption;
    // Each link is its own heap object, so its address survives growth of the vector and ends only
    // with the link itself.
    std::vector<std::unique_ptr<CXTPTaskPanelGroupItem>> m_items;
    CRect m_captionRect;
    BOOL m_showsCaption = TRUE;
    BOOL m_isExpanded = TRUE;
    BOOL m_isExpandable = TRUE;
};

// Groups of links, one below the other. Tells its parent by WM_XTP_TASKPANEL: 1 clicked, 2 focused, 7 fired by the
// program / item.
class CXTPTaskPanel : public CWnd {
public:
    DECLARE_DYNCREATE(CXTPTaskPanel)

    using CWnd::Create;
    // The using-declaration above keeps the CWnd overloads callable, which this one would
    // otherwise hide.
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    CXTPTaskPanelGroup* AddGroup(int id);
    int GetGroupCount() const { return static_cast<int>(m_groups.size()); }
    CXTPTaskPanelGroup* GetAt(int index) const;
    CXTPTaskPanelGroup* FindGroup(int id) const;
    void RemoveAll();
    void SetMargins(const CRect& outer, int itemGap);

    void SetFocusedItem(CXTPTaskPanelGroupItem* item);
    CXTPTaskPanelGroupItem* HitTest(CPoint point) const;
    void Reposition();

    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

protected:
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    // TRUE tells Windows that the background is dealt with, so whatever OnPaint leaves uncovered
    // keeps its old pixels.
    BOOL OnEraseBkgnd(CDC* dc) { return TRUE; }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnKeyDown(UINT key, UINT repeat, UINT flags);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    // Inside a dialog, arrow keys would otherwise move the focus between controls instead of
    // arriving here as key messages.
    UINT OnGetDlgCode() { return DLGC_WANTARROWS; }
    DECLARE_MESSAGE_MAP()

private:
    friend class CXTPTaskPanelGroup;
    void NotifyOwner(int code, CXTPTaskPanelGroupItem* item);
    void ScrollTo(int position);

    std::vector<std::unique_ptr<CXTPTaskPanelGroup>> m_groups;
    // These three point into links owned by the groups and must not outlive them, so removing
    // links has to reset them first.
    CXTPTaskPanelGroupItem* m_focused = nullptr;
    CXTPTaskPanelGroupItem* m_hot = nullptr;
    CXTPTaskPanelGroupItem* m_pressed = nullptr;
    CRect m_margins { 6, 6, 6, 6 };
    int m_itemGap = 4;
    int m_scroll = 0;
    int m_height = 0;
};
