#pragma once

#include "pages/pane/CellHeader.h"
#include "pages/pane/ContentCommands.h"
#include "pages/pane/MsgWnd.h"
#include "pages/pane/PaneTabs.h"
#include "pages/pane/TabCommands.h"
#include "pages/pane/TabRelay.h"
#include "pages/pane/ToolCommands.h"

class CMultiPageData;
class CPageData;
class CPageViewWnd;
class CPaneWnd;
class CToolMgr;
class CWizardPropertySheet;
class CqoDoc;
class IMainFrame;

// One cell of a page: a pane for each tab of its record, of which one is shown. A child of the page's split window,
// created with its CMultiPaneDataSet* as the parameter. Deletes itself.
class CPaneFrame : public CWnd {
public:
    DECLARE_DYNCREATE(CPaneFrame)

    // ---- Tabs; null outside
    CMultiPaneDataSet& GetCellData() const { return *m_cell; }
    int GetTabCount() const { return m_tabs.GetCount(); }
    CPaneWnd* GetPaneWnd(int index) const { return m_tabs.GetPane(index); }
    CPaneData* GetPaneDataAt(int index) const { return m_tabs.GetRecord(index); }
    int GetActiveIndex() const { return m_cell ? m_cell->Active : -1; }
    CPaneWnd* GetActivePane() const { return GetPaneWnd(GetActiveIndex()); }
    CPaneData* GetActivePaneData() const { return GetPaneDataAt(GetActiveIndex()); }
    CModeData* GetShownSettings() const;
    CString GetShownSymbol() const;
    const PaneTabs& GetTabs() const { return m_tabs; }
    CBaseMultiDocTabCtrl& GetTabStrip() { return m_header.GetTabs(); }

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
    void ChooseShownSymbol(); // for the menus of the frame, when it is the active cell
    bool IsPageEditable() const; // neither delivered nor locked
    void MarkDocModified(int level, bool updatesFrame = false, bool isExact = false);

    // ---- Changes. A pane is initialised when its tab is first shown: a new cell, once it has its size, needs
    // SetActiveTab(GetActiveIndex(), true). Those that take records put them into the cell's own, with its rectangle
    // and sync group; when they fail the cell is as it was.
    void SetActiveTab(int index, bool force = false);
    bool RebuildTabs(int activeIndex, TabRecords records);
    bool InsertTabs(int afterIndex, TabRecords records); // as many as fit; shows the first of them
    bool RemoveTab(int index); // but the last
    void OrderTabs(const CUIntArray& order); // as PaneTabs does
    // Without `force` the new pane takes over the list or the symbol that was shown.
    bool SwitchMode(int mode, bool force);
    bool SwitchModeCommand(int mode, bool force); // for the user: not on a locked page; marks the document
    void ClearActiveTab();
    void TakeWizardResult(CWizardPropertySheet& finished, bool force); // for the shown tab

    TabRelay& GetRelay() { return m_relay; } // for what goes from tab to tab

    // ---- Looks
    void UpdateCaption(); // and the titles of all tabs
    void OnTabFontChanged();
    void SetZoomButtonState(bool isPressed) { m_header.SetZoomed(isPressed); }
    // A page rule's text in place of the panes; an empty one brings them back.
    void ShowNotice(const CString& text);
    void RecalcLayout();
    void UpdateRotationTimer(bool on); // runs from the creation on, while the record says so
    void OnActivateCell(bool isActive);
    void PrintCell(CDC* dc, int scale, int dx, int dy); // without the pane
    void MarkAllClosing() { m_tabs.MarkClosing(); }

    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { DeleteSelf(); }

private:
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
    void DrawBorder(CDC& dc) const;
    bool HasZoomButton() const;
    bool IsNoticeShown() const { return !m_notice.GetText().IsEmpty(); }

    // Tabs
    LRESULT OnTabSelected(WPARAM tab, LPARAM);
    LRESULT OnTabClose(WPARAM, LPARAM);
    LRESULT OnTabMenu(WPARAM place, LPARAM);
    void ShowTab(int index, CPaneWnd* previous, bool takesFocus);
    bool SpliceTabs(int first, int count, TabRecords records, int shownIndex);
    bool ReplaceShownPane(int mode, bool force);
    void CarryOver(CModeData* from, CModeData& to, bool force) const;
    void RefillStrip();
    void UpdateTabName(int index, bool withSymbol);
    void RefreshTabNames();

    CMultiPaneDataSet* m_cell = nullptr;
    PaneTabs m_tabs { *this };
    TabRelay m_relay { *this };
    CellHeader m_header;
    CMsgWnd m_notice;
    CTabCommands m_tabCommands { *this };
    CContentCommands m_contentCommands { *this, m_tabCommands };
    CToolCommands m_toolCommands { *this };

    DECLARE_MESSAGE_MAP()
};
