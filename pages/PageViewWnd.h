#pragma once

#include "libs/controls/Area.h"
#include "libs/controls/MultiDocTabCtrl.h"
#include "pages/ChildViewWnd.h"
#include "pages/PageData.h"
#include "pages/SymbolRelay.h"
#include "pages/SyncGroupPicker.h"
#include "util/FontSize.h"

#include <optional>
#include <vector>

class CDialog;
class CListID;
class CNavMgr;
class CPageSplitWnd;
class CPaneFrame;
class CPaneWnd;

// Shows the pages of a document, one at a time, and keeps their panes on one another's symbols. Without a page set, as
// while the document changes its content, everything answers null, 0 or false.
class CPageViewWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CPageViewWnd)

    static constexpr UINT RotationTimer = 6149;
    static constexpr int PageTabsWidth = 25;

    // ---- What is shown
    CMultiPageData* GetPageSet() const;
    CPageData* GetPageData() const; // the current page
    CPageSplitWnd* GetActiveSplitWnd() const; // its window
    CPageSplitWnd* FindSplitWnd(const CPageData* page) const; // null until the page is first shown
    CPaneFrame* GetActiveCell() const { return m_activeCell; }
    CPaneWnd* GetActivePane() const; // the shown pane of the active cell
    bool SetActiveCell(CPaneFrame* cell);
    int GetPaneFrameCount() const; // cells of the current page
    CPaneFrame* GetPaneFrameAt(int index) const;
    int GetPaneFrameIndex(const CPaneFrame* cell) const;
    // The page that a cell stands on, which need not be the current one.
    CPageData* GetPageOf(const CPaneFrame* cell) const;
    bool SelectPage(int index);
    // Selects the page that holds the pane; true when that is the current one afterwards.
    bool ShowPaneOfWnd(const CWnd* pane);
    void ForgetCell(const CPaneFrame* cell); // called by a dying cell

    // Not null while a splitter is dragged: panes put their repainting off until OnSplitterTracking(false).
    CPageSplitWnd* IsSplitterTracking() const;
    bool IsCellZoomed() const;
    bool CanZoomCell() const;
    void ToggleZoom();
    bool IsSynchronised() const; // all pages follow one symbol
    bool IsLocked() const;
    const SyncGroupPicker& GetGroupPicker() const { return m_groupPicker; }

    // ---- Symbols
    SymbolRelay& GetRelay() { return m_relay; } // for what goes from pane to pane
    // On a delivered symbol page: opens the page of the symbol's class when that is another one.
    bool RedirectSymbolPage(const CString& symbol, const CString& listText);
    bool GetCellReference(CString& symbol, CString& listText) const; // of the active pane
    const CListID* GetActiveListID() const;

    // ---- To the shown pane of every cell of the current page
    void BroadcastOption(int running); // 1 live, 0 paused
    void SetPageVisible(bool isVisible);

    // ---- For panes and helpers
    void MarkChanged(int level);
    void UpdateCaptions();
    void InvalidateCells();
    void TrimSystemPageMenu(CMenu* menu) const;
    bool GetPageCursor(HCURSOR* cursor) const; // the one that replaces the pane's own

    // ---- For the main frame
    void Refresh();
    void OnFontsChanged(); // in the system parameters
    void RefreshAfterLogin();
    void SetRotation(bool isOn); // pages rotate while this and the set's Rotate are on
    void CancelDialog(); // the view's own modal one
    void OnCmdApplyDefaultFont(); // to every pane of every page
    void PrepareClose();
    CNavMgr* GetNavMgr() const;

    // CChildViewWnd
    void OnInitialView() override;
    void OnPrint(CDC* dc, int mode, int orientation, CPrintInfo* info) override;
    int CancelTool(int key) override;
    int BroadcastPageEvent(int event) override;
    void OnActivateView(int active) override;
    int HandleKeyCode(const CString& code) override;
    int GetActiveSymbol(CString& symbol) override;
    int GetActiveListName(CString& name) override;
    int RefreshAll() override;
    int ExecuteKBCommand(int id) override;
    int OnKeyCommand(UINT key) override;
    int AcceptsSymbol(const CString& symbol, bool check) override;
    bool IsPageState(PageState state) const override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

protected:
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnListChanged(WPARAM list, LPARAM sortText);
    void OnCmdRestoreSystemPage();
    // Around a change of the cells that the shown page consists of.
    void ClosePages();
    void ShowPages();

    bool m_appliesParameters = true; // those of the address, at the initial view

private:
    friend class CActivePaneGuard;
    friend class CPageSplitWnd;

    CPageSplitWnd* CreateSplitWnd(CPageData& page);
    void DestroySplitWnd(const CPageData* page);
    void ShowCurrentPage();
    void HideCurrentPage();
    bool TurnToPage(int index);
    void FillPageTabs();
    bool HasPageTabs() const;
    CRect GetPageRect() const;
    void PlaceChildren();
    void ActivateStoredCell();
    void OnLayoutChanged(CPageSplitWnd& window);
    void UpdateRotationTimer();
    bool CanRotateNow() const;

    void OnSize(UINT, int, int) { PlaceChildren(); }
    void OnSetFocus(CWnd* old);
    void OnTimer(UINT_PTR id);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    LRESULT OnSetSymbolInAllCells(WPARAM symbol, LPARAM flag);
    LRESULT OnNewPane(WPARAM mode, LPARAM);
    LRESULT OnTellOmissions(WPARAM, LPARAM);
    LRESULT OnPageTabSelected(WPARAM index, LPARAM);
    LRESULT OnPageTabMenu(WPARAM point, LPARAM);

    // ---- Commands
    bool CanChangePages() const;
    bool CanChangeLayout() const;
    bool IsEnabled(UINT command) const;
    bool IsChecked(UINT command) const;
    bool Confirm(UINT questionId, const CString& argument = {}); // false too when the view has gone meanwhile
    bool RunDialog(CDialog& dialog); // the same
    CAreaSplit GetSplitWay(UINT command) const;

    void OnSplit(UINT command);
    void OnMerge();
    void OnDeleteCell();
    void OnUndo();
    void OnCopy();
    void OnCut();
    void OnPaste(UINT command);
    void OnLock();
    void OnAskRestoreSystemPage();
    void OnInitPage();
    void OnChooseContent();
    void OnShowSyncMarks();
    void OnSyncPages();
    void OnSetRotation();
    void OnAddPage();
    void OnRenamePage();
    void OnOrderPages();
    void OnDeletePage();
    void OnPickSyncGroup();
    void FollowDefaultFont(); // with the panes that have none of their own
    void ReplaceFont(const std::optional<CFontSize>& former); // by the default; null: whichever it is

    CBaseMultiDocTabCtrl m_pageTabs;
    std::vector<CPageSplitWnd*> m_splitWnds; // children, which delete themselves
    CPaneFrame* m_activeCell = nullptr;
    SymbolRelay m_relay { *this };
    SyncGroupPicker m_groupPicker { *this };
    CFontSize m_defaultFont; // that the panes were given
    bool m_isFrameShown = true;
    int m_openPaneMenus = 0;
    CDialog* m_dialog = nullptr; // while it runs

    DECLARE_MESSAGE_MAP()
};
