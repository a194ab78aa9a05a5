/*
 * Keeps one symbol's key, its stock list and the shown children together in a pane window, and
 * serves as the host those children talk to. Through ITickHost a child can reach the key, its
 * pool, the settings and the pane without knowing this class. Window messages and commands arrive
 * at the private handlers through the message map; a chosen tab and a child command both end in
 * SelectChildType. The key, the children and the tabs are members by value, so they live exactly
 * as long as the pane object.
 */
#pragma once

#include "pages/pane/PaneWnd.h"
#include "pages/pane/TitleSymbolEntry.h"
#include "panes/tick/TickChildren.h"
#include "panes/tick/TickCommands.h"
#include "panes/tick/TickGroupRow.h"
#include "panes/tick/TickHostKey.h"
#include "panes/tick/TickInfoBar.h"
#include "panes/tick/TickTabCtrl.h"

class CDialog;
struct QosCommand;

// The pane that shows one symbol in depth: up to three children at once, the last of them chosen by tabs. While its own
// tab is hidden it holds no data.
class CTickPaneWnd : public CPaneWnd, public ITickHost, public IOrderFormHost {
public:
    // Run-time creation goes through the default constructor, so that constructor has to stay even
    // if another is added.
    DECLARE_DYNCREATE(CTickPaneWnd)

    CTickPaneWnd();
    ~CTickPaneWnd() override;

    bool SetSymbol(const CString& symbol, bool force = false); // false: it is locked
    bool SelectChildType(int type); // false: nothing has changed
    void ApplySettings(const CTickModeData& edited);
    // Refers to the pane's own vector, not to a copy. Copy it before doing something that may
    // change the offer, and don't keep the reference longer than the pane.
    const std::vector<int>& GetOfferedTypes() const { return m_offered.types; }
    CTickChildWnd* GetShownChild(int position) const { return m_children.At(position); }
    CString GetCurrentTabTitle();
    bool TrackNameMenu(CPoint onScreen); // false: the point isn't on the name

    // CPaneWnd
    void Initialize() override;
    void Activate(bool isShown) override;
    void OnOptionChanged(int option) override;
    void Refresh() override;
    void Draw(CDC* dc) override;
    void Paint(CDC* dc, int scale) override;
    void OnModeDataChanged(CModeData* edited) override;
    CString GetDefaultTitle(bool withSymbol) override;
    bool GetSymbolID(CString& symbol) override;
    // The pane keeps ownership. The result is null as long as no list has been put into
    // m_stockList.
    CStockList* GetListHolder() override { return m_stockList.get(); }
    bool MatchesSymbol(const CString& symbol) override;
    bool IsPaneHotKey(const MSG* message) override;
    bool HandleKeyText(const CString& code) override;
    int OnFunctionKey(int key, bool& isHandled) override;
    CTickChildWnd* GetToolTarget() override;
    void ShowInspector(bool isActive) override;

    // IOrderFormHost: a page with order entry takes its own prices.
    bool FillOrderFromQuote(CStockKey& quote, int field, bool onlyAsks) override;

    // ITickHost
    CTickModeData* GetTickModeData() override;
    // Hands out the pane's one key instead of a copy, so a change made through this pointer is
    // seen by everyone who uses it.
    CStockKey* GetStockKey() override { return m_stockKey; }
    CStockkeyPoolMgr& GetKeyPool() override { return m_stockKey.GetPool(); }
    bool IsHostReady() const override { return IsInitialized(); }
    CPaneWnd* GetHostPane() override { return this; }
    bool IsChildTypeAvailable() override;
    // The qualified name is needed: a plain PutOffRepaint() would find this very override and call
    // itself without end.
    bool PutOffRepaint() override { return CPaneWnd::PutOffRepaint(); }
    void NotifyPageChanged(int level) override;
    void ScrollChildren(int tickIndex) override;
    bool OnChildKey(UINT key) override;
    void LinkSymbolToPage(const CString& symbol, bool opens, bool follows) override;
    void OpenSymbolPage(const CString& symbol) override;
    void TrackSymbolMenu(const CString& symbol, CPoint onScreen) override;
    void SetActiveToolChild(CTickChildWnd* child) override;
    void OnChildShowWindow(CTickChildWnd* child, bool isShown) override;
    void EndToolModeOfTarget() override;

protected:
    // What a page that is built on this one may do in its own way.
    virtual CRuntimeClass* GetChildClass(int type) const;
    virtual void LayoutChildren();
    virtual void LoadBenchmarks(bool takesStoredMarks);
    int OnRwDataNotify(const DataNotify& notify) override;
    void ShowPutOff() override;

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    int OnCreate(const CREATESTRUCT* create);
    void OnDestroy();

private:
    // The values share one id space within the window, so a new timer needs a number of its own.
    // UINT_PTR is also the type of the id that OnTimer receives.
    enum Timer : UINT_PTR { TabTimer = 1, SymbolTimer = 2 };

    // Dereferences without a check, so use it only where GetTickModeData() can't return null.
    CTickModeData& Settings() { return *GetTickModeData(); }
    void ShowSymbol(bool isNew);
    void ShowChildren(bool isNewSymbol);
    void ReloadList();
    void StepSymbol(int step, bool tellsPage);
    void AnnounceSymbol(bool tellsPage);
    void ApplyLooks();
    void UpdateTimers();
    void UpdateTitle();
    void HideFrameInspector();
    void ForwardToChildren(UINT message, WPARAM wParam, LPARAM lParam);
    void NotifyChildren(const DataNotify& notify, bool concerns);
    bool IsShownBenchmark(const char* symbol);
    void OnServiceCommand(const QosCommand& command);

    void OnSize(UINT type, int width, int height);
    // TRUE tells Windows that the background is done although nothing was drawn, which avoids
    // flicker. In return, painting has to cover the whole client area, or old pixels remain.
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnTimer(UINT_PTR id);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM record);
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM);
    LRESULT OnForceSymbol(WPARAM symbol, LPARAM);
    LRESULT OnListChanged(WPARAM list, LPARAM);
    LRESULT OnColorSetChanged(WPARAM, LPARAM);
    LRESULT OnPaneReload(WPARAM, LPARAM);
    LRESULT OnShowTool(WPARAM tool, LPARAM shows);

    // Commands, menus and input
    void TellChildrenOfSettings();
    void OpenAddress(const CString& address);
    // Takes the symbol by value: a menu runs its own message loop, and a referenced member could
    // change before the command is handled.
    void TrackMenu(CMenu& menu, CPoint onScreen, CString symbol);
    void ShowPageMenu(CPoint onScreen);
    void ToggleZoom();
    bool OfferKeyToTool(UINT message, UINT key, UINT repeats, UINT flags);
    void OpenHongKongPage();

    // Reads the type back from the tab control, so it must run after the selection has changed.
    // Without a selected tab the type is ChildNone.
    void OnTabSelected() { SelectChildType(m_tabCtrl.GetCurType()); }
    void OnTabRotation();
    void OnSettingsCommand();
    void OnFontSizeCommand(UINT id);
    void OnChooseSymbol();
    void OnChartDialogCommand(UINT id);
    void OnAddToList();
    void ToggleShowTitle();
    void OnScaleCommand(UINT id);
    // Command ids are laid out as CmdTickChild + type, so CmdTickChild + 3 selects type 3. An id
    // below CmdTickChild would wrap around in the unsigned subtraction.
    void OnChildCommand(UINT id) { SelectChildType(static_cast<int>(id - CmdTickChild)); }
    void OnStepCommand(UINT id);
    void OnUpdateCommand(CCmdUI* command);
    void OnContextMenu(CWnd* window, CPoint point);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnKeyUp(UINT key, UINT repeats, UINT flags);
    void OnChar(UINT character, UINT repeats, UINT flags);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);

    // Declared before the list, the children and the tabs, hence destroyed after them. Moving it
    // down would let the key go first.
    TickHostKey m_stockKey;
    // Empty until a list is assigned; GetListHolder lends out the bare pointer.
    std::unique_ptr<CStockList> m_stockList;
    CTickChildren m_children;
    OfferedTypes m_offered;
    CTickTabCtrl m_tabCtrl;
    CTickInfoBar m_infoBar;
    // Gets the pane while that is still being constructed. The members declared below don't exist
    // yet at that moment, so its constructor mustn't use them.
    CTickGroupRow m_groupRow { *this };
    CTitleSymbolEntry m_symbolEntry;
    // Doesn't own the child and isn't reset by itself when the child is destroyed.
    CTickChildWnd* m_toolChild = nullptr;
    CString m_menuSymbol; // of a child's menu, while that is open
    CString m_pressedSymbol; // by the name in the title; the page may go on to another before the second click
    bool m_isForwarding = false;

    DECLARE_MESSAGE_MAP()
};
