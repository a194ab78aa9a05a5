#pragma once

#include "libs/qoUI/IconButton.h"
#include "libs/qoUI/MultiDocTabCtrl.h"
#include "libs/qoUI/ToolTip.h"
#include "pages/pane/MsgWnd.h"
#include "pages/pane/MultiPaneDataSet.h"

class CMultiPageData;
class CPageData;
class CPageViewWnd;
class CPaneWnd;
class CToolMgr;
class CqoDoc;
class IMainFrame;

// Gives a strip of tabs, of a cell or of the pages, the colours of its main frame.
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
    CPaneData* GetPaneDataOf(const CWnd* pane) const;
    int GetActiveIndex() const { return m_cell ? m_cell->Active : -1; }
    CPaneWnd* GetActivePane() const { return GetPaneWnd(GetActiveIndex()); }
    CPaneData* GetActivePaneData() const { return GetPaneDataAt(GetActiveIndex()); }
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
    int GetCellIndex() const;
    bool IsActiveCell() const;
    void MarkDocModified(int level, bool updatesFrame = false, bool isExact = false);

    // ---- Changes. A pane is initialised when its tab is first shown: a new cell, once it has its size, needs
    // SetActiveTab(GetActiveIndex(), true). Those that take records put them into the cell's own, with its rectangle;
    // when they fail the cell is as it was.
    void SetActiveTab(int index, bool force = false);
    bool RebuildTabs(int activeIndex, TabRecords records);
    bool ReplaceTab(int index, std::unique_ptr<CPaneData> record);
    bool InsertTabs(int afterIndex, TabRecords records); // as many as fit; shows the first of them
    // Without `force` the new pane takes over the list or the symbol that was shown.
    bool SwitchMode(int mode, bool force);
    bool SwitchModeCommand(int mode, bool force); // for the user: not on a locked page; marks the document
    void ClearActiveTab();

    bool IsNameUsed(const CString& name) const;
    CString MakeUniqueName(const CString& name) const; // itself when no tab has it

    // ---- One symbol and list for all tabs
    void ApplyActiveSymbolToTabs();
    void ApplyActiveListToTabs();
    // To the tabs of that group but the source; with `all` to every tab.
    void ApplySymbolToTabs(const CString& symbol, bool all, const CPaneWnd* source, int syncID);
    void ApplyListToPageView();
    bool OnListGroupChanged(int groupKind, const CString& groupId); // true: a tab's list was meant

    // ---- Looks
    void UpdateTabName(int index, bool withSymbol);
    void UpdateCaption(bool withSymbol = true);
    void RefreshTabNames();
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

    CMultiPaneDataSet* m_cell = nullptr;
    std::vector<Tab> m_tabs;
    CBaseMultiDocTabCtrl m_strip;
    CQOTwoStateBtn m_zoomButton;
    CQOToolTip m_toolTip;
    CMsgWnd m_notice;

    DECLARE_MESSAGE_MAP()
};
