#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/MultiDocTabCtrl.h"
#include "libs/controls/ToolTip.h"
#include "pages/pane/MsgWnd.h"
#include "pages/pane/MultiPaneDataSet.h"

class CListID;
class CMultiPageData;
class CPageData;
class CPageViewWnd;
class CPaneWnd;
class CToolMgr;
class CWizardPropertySheet;
class CqoDoc;
class IMainFrame;

// Gives a strip of tabs, of a cell or of the pages, the colors of its main frame.
void ApplyTabStripColors(CBaseMultiDocTabCtrl& strip);

// One cell of a page: a pane for each tab of its record, of which one is shown. A child of the page's split window,
// created with its CMultiPaneDataSet* as the parameter. Deletes itself.
class CPaneFrame : public CWnd {
public:
    DECLARE_DYNCREATE(CPaneFrame)

    // ---- Tabs; null outside
    CMultiPaneDataSet& GetCellData() const { return *m_cell; }
    int GetTabCount() const { return static_cast<int>(m_tabs.size()); }
    CPaneWnd* GetPaneWnd(int index) const;
    CPaneData* GetPaneDataAt(int index) const;
    int GetActiveIndex() const { return m_cell ? m_cell->Active : -1; }
    CPaneWnd* GetActivePane() const { return GetPaneWnd(GetActiveIndex()); }
    CPaneData* GetActivePaneData() const { return GetPaneDataAt(GetActiveIndex()); }
    CModeData* GetShownSettings() const;
    CBaseMultiDocTabCtrl& GetTabStrip() { return m_strip; }

    bool IsMultiSync() const { return m_cell && m_cell->MultiSync; }
    bool IsRotating() const { return m_cell && m_cell->Rotate; }
    bool IsTabStripShown() const { return GetTabCount() > 1 || (m_cell && m_cell->ShowTab); }

    // ---- What is around it
    CPageViewWnd* GetPageView() const;
    CqoDoc* GetDocument() const;
    CMultiPageData* GetPageSet() const;
    CPageData* GetPageData() const; // the page that holds it, shown or not
    IMainFrame* GetMainFrame() const;
    CToolMgr* GetToolMgr() const;
    bool IsOnCurrentPage() const;
    bool IsActiveCell() const;
    void MakeActiveCell();
    bool IsPageEditable() const; // neither delivered nor locked
    void MarkDocModified(int level, bool updatesFrame = false, bool isExact = false);

    // ---- Changes. A pane is initialised when its tab is first shown: a new cell, once it has its size, needs
    // SetActiveTab(GetActiveIndex(), true). Those that take records put them into the cell's own, with its rectangle
    // and sync group; when they fail the cell is as it was.
    void SetActiveTab(int index, bool force = false);
    bool RebuildTabs(int activeIndex, TabRecords records);
    bool InsertTabs(int afterIndex, TabRecords records); // as many as fit; shows the first of them
    // Without `force` the new pane takes over the list or the symbol that was shown.
    bool SwitchMode(int mode, bool force);
    bool SwitchModeCommand(int mode, bool force); // for the user: not on a locked page; marks the document
    void ClearActiveTab();
    void TakeWizardResult(CWizardPropertySheet& finished, bool force); // for the shown tab

    bool IsNameUsed(const CString& name) const;
    CString MakeUniqueName(const CString& name) const; // itself when no tab has it

    // ---- One symbol and list for all tabs
    void ApplyActiveSymbolToTabs();
    void ApplyActiveListToTabs();
    // To the tabs of that group but the source; with `all` to every tab.
    void ApplySymbolToTabs(const CString& symbol, bool all, const CPaneWnd* source, int syncID);
    void ApplyListToPageView();
    void AnnounceShownList(); // with its symbol, to the page view, as if the user had chosen them
    bool OnListGroupChanged(int groupKind, const CString& groupId); // true: a tab's list was meant

    // ---- Looks
    void UpdateTabName(int index, bool withSymbol);
    void RefreshTabNames();
    void UpdateCaption(); // and the titles of all tabs
    void OnTabFontChanged();
    void SetZoomButtonState(bool isPressed);
    // A page rule's text in place of the panes; an empty one brings them back.
    void ShowNotice(const CString& text);
    void RecalcLayout();
    void UpdateRotationTimer(bool on); // runs from the creation on, while the record says so
    void OnActivateCell(bool isActive);
    void PrintCell(CDC* dc, int scale, int dx, int dy); // without the pane
    void MarkAllClosing();

    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { DeleteSelf(); }

private:
    struct Tab {
        CPaneWnd* pane;
        CPaneData* record;
    };

    // The window
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSetFocus(CWnd* old);
    void OnTimer(UINT_PTR id);
    void OnInitMenuPopup(CMenu* menu, UINT position, BOOL isSystemMenu);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
    void RotateTabs();
    void ApplyTabColors();
    void ApplyTabFont();
    void DrawBorder(CDC& dc) const;
    int GetStripHeight() const;
    bool HasZoomButton() const;
    bool IsNoticeShown() const { return !m_notice.GetText().IsEmpty(); }

    // Tabs
    CPaneWnd* CreatePane(CPaneData& record, int mode);
    std::vector<Tab> CreatePanes(const TabRecords& records);
    void DestroyPane(CPaneWnd* pane);
    void ShowTab(int index, CPaneWnd* previous, bool takesFocus);
    bool SpliceTabs(int first, int count, TabRecords records, int shownIndex);
    bool ReplaceShownPane(int mode, bool force);
    void CarryOver(CModeData* from, CModeData& to, bool force) const;
    void GiveSymbol(int index, const CString& symbol);
    void GiveList(int index, const CListID& list);
    bool ForHiddenTabs(const std::function<void(int)>& give);
    void RefillStrip();

    // Commands
    bool CanChangeCell() const;
    bool CanChangeTabs() const { return CanChangeCell() && !IsRotating(); }
    bool CanDeleteTab() const { return CanChangeTabs() && GetTabCount() > 1; }
    LRESULT OnTabSelected(WPARAM tab, LPARAM);
    LRESULT OnTabClose(WPARAM, LPARAM);
    LRESULT OnTabMenu(WPARAM place, LPARAM);
    void OnAddTab();
    void OnDeleteTab();
    void OnRenameTab();
    void OnOrderTabs();
    void OnMultiSync();
    void OnShowTabStrip();
    void OnTabRotation();
    void OnZoomButton();
    void OnShowCrossLine();
    void OnSwitchMode(UINT id);
    void OnModeBox(NMHDR* header, LRESULT* result);
    BOOL OnFontSize(UINT id);
    BOOL OnPaneSettings(UINT id);
    void OnReferenceSettings();
    void OnRestoreSystemPage();
    void OnUpdateChangeTab(CCmdUI* command) { command->Enable(CanChangeTabs()); }
    void OnUpdateDeleteTab(CCmdUI* command) { command->Enable(CanDeleteTab()); }
    void OnUpdateAddTab(CCmdUI* command);
    void OnUpdateOrderTabs(CCmdUI* command);
    void OnUpdateMultiSync(CCmdUI* command);
    void OnUpdateShowTabStrip(CCmdUI* command);
    void OnUpdateTabRotation(CCmdUI* command);
    void OnUpdateShowCrossLine(CCmdUI* command);
    void OnUpdateSwitchMode(CCmdUI* command);
    void OnUpdateModeBox(CCmdUI* command);
    void OnUpdateFontSize(CCmdUI* command);
    void OnUpdatePaneSettings(CCmdUI* command);
    void OnUpdateKindCommand(CCmdUI* command);
    void OnUpdateRestoreSystemPage(CCmdUI* command);
    void OnUpdateListSelector(CCmdUI* command);

    // Settings
    bool RunWizard(CWizardPropertySheet& wizard); // true: finished, and the cell is still there
    void OnContentWizard();
    void OnNewPane(UINT id);
    void OnSettingsCommand(UINT id);
    void OnUpdateSettingsCommand(CCmdUI* command);

    // Drawing tools
    void OnSelectTool(UINT id);
    void OnToolGroup(UINT id);
    void OnClearTools();
    void UpdateToolCommand(CCmdUI* command, int toolCommand) const;
    void OnUpdateSelectTool(CCmdUI* command);
    void OnUpdateToolGroup(CCmdUI* command);
    void OnUpdateClearTools(CCmdUI* command);

    CMultiPaneDataSet* m_cell = nullptr;
    std::vector<Tab> m_tabs;
    CBaseMultiDocTabCtrl m_strip;
    CQOTwoStateBtn m_zoomButton;
    CQOToolTip m_toolTip;
    CMsgWnd m_notice;
    CFontSize m_tabFont;
    bool m_isHandingOn = false;
    bool m_isAnnouncing = false;

    DECLARE_MESSAGE_MAP()
};
