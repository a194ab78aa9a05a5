#pragma once

#include "libs/qoUI/MultiDocTabCtrl.h"
#include "pages/ChildViewWnd.h"
#include "pages/PageData.h"
#include "pages/PageRuleMgr.h"

#include <deque>
#include <optional>
#include <vector>

class CListID;
class CNavMgr;
class CPageSplitWnd;
class CPaneFrame;
class CPaneWnd;

// Shows the pages of a document, one at a time, and keeps their panes on one another's symbols. Without a page set, as while
// the document changes its content, everything answers null, 0 or false.
class CPageViewWnd : public CChildViewWnd {
public:
    DECLARE_DYNCREATE(CPageViewWnd)

    static constexpr UINT RotationTimer = 6149;
    static constexpr int CurrentPage = -1;

    // ---- What is shown
    CMultiPageData* GetPageSet() const;
    CPageData* GetPageData() const; // the current page
    CPageSplitWnd* GetActiveSplitWnd() const; // its window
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
    bool IsPickingSyncGroup() const { return m_pickedGroup.has_value(); }

    // ---- Following. A symbol may be "<symbol>|<list>".
    // For a click (a double click opens) in `source`. With `follow` the active pane takes the symbol, with `group` the panes of
    // its sync group. `extra` replaces the symbol as the main frame's current one.
    bool FollowSymbol(
        const CString& symbol, CPaneWnd* source, bool open, bool follow, bool group, const CString& extra = {});
    bool TakeSymbol(const CString& symbol); // from the main frame's symbol box; false: not taken
    // With the set's SyncSymbol: to the active cell of every other page.
    void SyncPageSetSymbol(const CListID* list, const CString& symbol);
    // For a pane that has changed its own symbol: to the other cells of its group on its page.
    void PropagateSyncGroup(CPaneWnd* source, int syncID, const CString& symbol);
    void SendListToSyncGroup(CPaneWnd* sender, int syncID, const CListID& list);
    void PassListToFrameBars(int mode, const CListID& list);
    void ApplyActiveCellToTabs(); // when the tabs of the active cell follow one symbol
    void ShareSortedOrder(const CString& text);
    // On a delivered symbol page: opens the page of the symbol's class when that is another one.
    bool RedirectSymbolPage(const CString& symbol, const CString& listText);
    bool GetCellReference(CString& symbol, CString& listText) const; // of the active pane
    const CListID* GetActiveListID() const;
    bool HasComRule() const;

    // ---- To the shown pane of every cell of the current page
    void BroadcastOption(int running); // 1 live, 0 paused
    void SetPageVisible(bool isVisible);

    // ---- For panes
    void TrimSystemPageMenu(CMenu* menu) const;
    bool GetPageCursor(HCURSOR* cursor) const; // the one that replaces the pane's own

    // ---- For the main frame
    void Refresh();
    void OnTabFontChanged();
    void RefreshAfterLogin();
    void SetRotation(bool isOn); // pages rotate while this and the set's Rotate are on
    void CancelDialog(); // the view's own modal one
    void ApplyDefaultFont(); // to every pane of every page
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
    int ResolveSymbolInput(const CString& text, CString& symbol) override;
    int AcceptsSymbol(const CString& symbol, bool check) override;
    bool IsPageState(PageState state) const override;
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;

protected:
    std::optional<int> m_pickedGroup; // while the user picks its cells
    CPaneFrame* m_activeCell = nullptr;
};
