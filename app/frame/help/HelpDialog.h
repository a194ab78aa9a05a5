/*
 * Declares the side panel, which holds the data of all its trees but one tree control, so that a
 * change of kind swaps the data behind the same window. m_kinds says which tabs there are and
 * m_kind which data is on show, while painting and hit tests go by the m_tabRow that the layout
 * leaves behind.
 */
#pragma once

#include "app/frame/help/HelpSymbolTrees.h"
#include "app/frame/help/HelpTreeCtrl.h"
#include "shell/HelpPanes.h"

class CRegConfig;
class CWVPaneManager;

// The side panel: a row of tabs above one tree, and an arrow that folds it to a strip.
class CWVHelpDialog : public CWnd {
public:
    static constexpr UINT CollapseButton = 741;
    // Also the width up to which RecalcLayout keeps the tree hidden.
    static constexpr int CollapsedWidth = 10;

    BOOL Create(CWnd& frame, CWVPaneManager& panes);

    void SetKindList(const std::vector<int>& kinds);
    const std::vector<int>& GetKindList() const { return m_kinds; }
    void SelectKind(int kind);
    int GetCurrentKind() const { return m_kind; }
    bool SetContent(int type, const CString& text); // of IHelpPanes; true: there is something to show
    void ResetTrees() { m_menu.Reset(); }
    void ApplyFonts();
    void SetTabsVisible(bool isVisible);
    void SetCollapsed(bool isCollapsed);
    bool IsCollapsed() const { return m_isCollapsed; }
    void LoadState(const CRegConfig& store);
    void SaveState(CRegConfig& store) const;

    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

private:
    void OnDestroy();
    void OnSize(UINT, int, int) { RecalcLayout(); }
    void OnPaint();
    void OnSetFocus(CWnd*);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnItemExpanding(NMHDR* header, LRESULT* result);
    void OnSelChanged(NMHDR* header, LRESULT* result);
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void OnShowWindow(BOOL isShown, UINT);
    void ToggleCollapsed();

    CWVHelpTreeDataBase& GetContent();
    void ShowTree();
    void RecalcLayout();
    CRect GetTabRect(int position) const;
    int HitTestTab(CPoint point) const; // its position, or -1

    CWVPaneManager* m_panes = nullptr;
    // The five data objects stand before m_tree and are therefore destroyed after it, so they
    // outlive the control that shows them.
    CWVHelpTreeDataStockUserList m_symbols;
    CWVHelpTreeDataStockUserGroup m_groups;
    CTecPointTreeData m_indicators;
    CWVHelpMyFavorite m_favourites;
    CWVHelpHTMLData m_menu;
    CWVHelpTreeCtrl m_tree;
    CArrowButton m_arrow;
    std::vector<int> m_kinds; // that have a tab
    // May be a kind without a tab, as SetContent switches to HelpMenu without asking m_kinds.
    int m_kind = HelpSymbols;
    bool m_showsTabs = true;
    bool m_isCollapsed = false;
    // Set by RecalcLayout; has no height while the tabs are hidden.
    CRect m_tabRow;

    DECLARE_MESSAGE_MAP()
};
