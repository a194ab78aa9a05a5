#pragma once

#include "libs/quotes/DataNotify.h"
#include "platform/afx.h"
#include "shell/PaneKinds.h"

class CColorSet;
class CListID;
class CMenu;
class CModeData;
class CMultiPageData;
class CPageViewWnd;
class CPaneData;
class CPaneFrame;
class CStockAttr;
class CStockKey;
class CStockList;
class CToolMgr;
class IMainFrame;

// The content of one tab of a cell. While its window lives it gets the notifications of the symbol hub, shown or not.
// Those of data reach the handlers of DataReceiver; the others and the WM_PANE_ messages are left to each kind. Outside
// a cell or a page, what needs one does nothing. Deletes itself.
class CPaneWnd : public CWnd, protected DataReceiver {
public:
    DECLARE_DYNCREATE(CPaneWnd)

    // ---- What each kind may answer in its own way
    virtual CPageViewWnd* GetPageView() const;
    virtual CPaneData* GetPaneData() const { return m_record; } // there from WM_CREATE on

    virtual void Initialize() { m_isInitialized = true; } // when its tab is first shown
    virtual void Activate(bool isShown) { m_isActive = isShown; } // later changes of the shown tab
    virtual void OnViewVisible(bool isVisible) { }
    virtual void OnOptionChanged(int option) { } // 1 live, 0 paused
    virtual int OnPageEvent(int code) { return 0; }
    virtual void OnSplitterTracking(bool isTracking);
    virtual void Refresh() { } // its font has changed
    virtual void MarkClosing() { m_isClosing = true; }

    // WM_PAINT runs these three in turn.
    virtual void DrawBackground(CDC* dc) { }
    virtual void Draw(CDC* dc) { }
    virtual void DrawOverlay(CDC* dc) { }

    // Printing
    virtual void Paint(CDC* dc, int scale) { Draw(dc); }
    virtual void PaintAt(CDC* dc, int scale, int page, const CRect& area, int dx, int dy);
    virtual void PrintAsDocument() { }
    virtual int GetPrintPageCount(int scale, const CRect& area, bool isPreview, int lineHeight) { return 1; }
    virtual bool GetPrintScale(int& scale); // false: the view fits the pane to the paper

    virtual bool CanEditSettings(bool hasModeData) { return hasModeData; }
    virtual void OnModeDataChanged(CModeData* edited) { } // a copy
    virtual bool CopySelection() { return false; } // false: the page copies the cell
    virtual void TrimContextMenu(CMenu* menu) { }
    // Tabs that follow their cell's symbol are named without it.
    virtual CString GetDefaultTitle(bool withSymbol);

    virtual bool GetSymbolID(CString& symbol) { return false; }
    virtual CStockList* GetListHolder() { return nullptr; }
    virtual bool GetSymbolListText(CString& text);
    virtual CPaneWnd* FindChild(const CString& symbol) { return nullptr; } // an inner pane that shows it
    virtual bool MatchesSymbol(const CString& symbol);

    virtual bool IsPaneHotKey(const MSG* message);
    virtual bool HandleKeyText(const CString& text) { return false; }
    virtual int OnFunctionKey(int key, bool& isHandled);
    virtual int ExecuteKBCommand(int command) { return 0; }

    // Drawing tools
    virtual CWnd* GetToolTarget() { return nullptr; }
    virtual int CancelTool(int key) { return 0; }
    virtual void ShowInspector(bool isActive);

    // ---- State
    bool IsInitialized() const { return m_isInitialized && !m_isClosing; }
    bool IsClosing() const { return m_isClosing; }
    bool IsShown() const { return m_isShown; }
    bool IsBusy() const { return m_openMenus > 0; } // with a menu or its settings; nothing takes turns meanwhile
    // For new data. True while a splitter is dragged: ShowPutOff follows.
    bool PutOffRepaint();

    // ---- Its record
    int GetCurrentModeNo() const;
    const PaneTraits& GetTraits() const { return GetPaneTraits(GetCurrentModeNo()); }
    CModeData* GetModeData(int mode) const;
    CModeData* GetCurrentModeData() const;
    CString GetModeName() const;
    CString GetPaneName() const;
    CString GetTitle(bool withSymbol); // the user's name for the tab, else the default

    // ---- What is around it
    CPaneFrame* GetPaneFrame() const;
    CMultiPageData* GetPageSet() const;
    IMainFrame* GetMainFrame() const;
    CToolMgr* GetToolMgr() const;
    CPaneWnd* GetActivePaneOfPage() const;
    bool IsSplitterTracking() const;
    bool HasMultipleCells() const;
    bool IsInActivePage() const; // on the page that its view shows
    bool IsActivePane() const; // and the shown tab of its cell
    bool IsInActiveView() const; // in the document that the main frame shows
    bool IsPageLocked() const;
    bool IsCellRotating() const;
    bool IsRotating() const; // its cell's tabs, or the pages
    bool HasComRule() const;
    bool GetPageCursor(HCURSOR* cursor) const;
    CString GetSymbolEditText() const;

    void ActivatePaneFrame();
    void RefreshActiveCell(); // hands symbol and list on to the other tabs, where they follow
    void RefreshCellTabNames();
    void MarkDocModified(int level, bool updatesFrame = false, bool isExact = false);
    void OpenUrlItem(int item, const CString& symbol);
    void OpenContentWizardOnEmpty();
    void OpenAlertSettings(CStockKey* key);
    // One for all panes, at least that large; null when it can't be made.
    static CDC* GetMemDC(int width, int height);

    // ---- Menus. Where one was asked for by the keyboard, it opens in the middle. The pane may end meanwhile.
    CPoint GetMenuPlace(CPoint point) const;
    UINT TrackMenu(CMenu& menu, CPoint point, UINT flags = 0); // the chosen command with TPM_RETURNCMD, else 0
    void TrackContextMenu(CMenu& menu, CPoint point); // with what the menus of all panes have
    std::unique_ptr<CMenu> GetSymbolMenu(const CStockAttr* symbol) const;
    static void AppendAlertMenu(CMenu* menu);
    static void AppendSystemPageMenu(CMenu* menu);
    static void AppendUSChartMenu(CMenu* menu);
    // The companion program has live charts of what is only known here by its close.
    static bool OffersCompanionCharts(CStockKey& key);
    void TrimSystemPageMenu(CMenu* menu) const;
    void OnMenuCommand(UINT command, CStockKey* key);

    // ---- Following. A sync text is "<symbol>" or "<symbol>|<list id>".
    static CString JoinSyncText(const CString& symbol, const CString& listText);
    static CString BuildSymbolSyncText(const CStockAttr* symbol, const CStockList* list, bool skipsExplicitList);
    CString GetSyncText(); // empty without a symbol
    void BroadcastSymbol(const CString& symbol, bool opens, bool follows, const CString& extra = {});
    void SyncSymbolToPage(const CStockAttr* symbol, const CStockList* list, const CString& text = {});
    void SetPageRuleSymbol(const CString& symbol = {}); // it has changed its symbol; empty: that of its settings
    void ApplyListToPage();
    void ApplyListToPageID(int mode, const CListID& list); // to the bars of the main frame
    void NotifySyncGroup(int syncID, const CListID& list);
    void PassListOn(int mode, const CListID& list); // to both; the pane may end meanwhile

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void PostNcDestroy() override { DeleteSelf(); }

    CColorSet* DrawGround(CDC& dc); // the colors to draw on it with; null outside a main frame
    // Dispatches once the pane is initialised. For kinds that hand notifications on whole: to keys, lists or children.
    // Non-zero: it concerned the pane.
    virtual int OnRwDataNotify(const DataNotify& notify);
    virtual void ShowPutOff() { RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN); }

    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();
    void OnPaint();
    void OnCancelMode();
    void OnContextMenu(CWnd* window, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);

    bool m_isActive = false;
    // For the kinds to keep: whether the tab is shown, and that data came while it was not.
    bool m_isShown = true;
    bool m_isDataPending = false;

private:
    LRESULT OnDataMessage(WPARAM kind, LPARAM payload);
    void OnCmdOpenChartPage(UINT id);
    void OnCmdPaneOptions();
    void OnCmdApplyDefaultFont();
    void OnCmdRestoreSystemPage();
    void OnCompanionChart(UINT id);
    void OnUpdateCompanionChart(CCmdUI* command);
    void OnUpdateAddToList(CCmdUI* command);
    void OnUpdateNewPane(CCmdUI* command);

    friend class CActivePaneGuard;
    friend class PaneTabs;
    CPaneData* m_record = nullptr;
    bool m_isInitialized = false;
    bool m_isClosing = false;
    bool m_isRepaintPutOff = false;
    int m_openMenus = 0;

    DECLARE_MESSAGE_MAP()
};
