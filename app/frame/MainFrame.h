#pragma once

#include "app/frame/CmdMgr.h"
#include "app/frame/CommonPages.h"
#include "app/frame/MenuAddress.h"
#include "app/frame/PaneMgr.h"
#include "app/RecentFileMgr.h"
#include "libs/files/RegConfig.h"
#include "pages/Doc.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "platform/win/menu.h"
#include "shell/FrameFeature.h"
#include "shell/HelpPanes.h"
#include "ui/CustomToolBar.h"
#include "util/ColorSet.h"
#include "util/KeyBoardMap.h"

#include <array>
#include <set>

class CChildFrame;
class CChildViewWnd;
class CColorTableDlg;
class CDialog;
class CPageViewWnd;
class CPaneWnd;
class CQOStatusBar;
class CFAPSymbolComboBoxEditCtrl;
class CQOToolBar;
class XmlNode;
struct HomePageCandidate;
struct QosCommand;
enum FrameBar : UINT;
enum class FrameRequest;

// A window of the terminal: workspaces that its status bar selects, each with one document, and around them menus, tool
// bars and docking panes. Whatever has a state of its own is a CFrameFeature.
class CMainFrame : public CXTPMDIFrameWnd, public IFeatureFrame, public IHelpPanesOwner {
public:
    DECLARE_DYNCREATE(CMainFrame)

    static constexpr UINT ResourceId = 2;
    static constexpr int TopMenuCount = 9;
    enum Timer : UINT_PTR { CommandStateTimer = 2 };
    enum SymbolPageKind { ChartKind = 0, TrendKind = 1 };
    enum MapKind { MenuMap, FavouriteMap, SymbolMap, AccountMap, PopupMap, MapCount };

    CMainFrame();
    ~CMainFrame() override;

    // ---- For the frame manager
    void SetFrameNumber(int number); // from 1; the settings follow
    int FrameNumber() const override { return m_number; }
    void ShowInitialLayout(FrameRequest request, CMainFrame* over);
    void ShowClock(long long time);
    void OnLoginStateChanged(int state);
    bool ImportPackageFile(const CString& path); // tells the user how it went
    bool OpenPageFile(const CString& path) { return OpenUrl(path); }
    bool ImportSymbolListFile(const CString& path);
    bool ConfirmExit(CWnd* parent);
    void ApplyUserSystemParameters();
    void ShowHKUpdateButton(bool show);

    // ---- For the child frames
    int GetPendingWorkspace() const;
    void AddChildFrame(CChildFrame* child) { m_childFrames.push_back(child); }
    void RemoveChildFrame(CChildFrame* child) { std::erase(m_childFrames, child); }
    void SetCurrentWorkspace(int workspace);
    CQOStatusBar* GetStatusBar() const { return m_statusBar.get(); }
    IHelpPanes* GetHelpPanes() override;
    CWVPaneManager* GetPaneManager() const { return m_panes.get(); }

    // ---- Workspaces
    CChildFrame* GetWorkspaceWindow(int workspace) const;
    bool HasWorkspaceWindow(int workspace) const { return GetWorkspaceWindow(workspace) != nullptr; }
    bool IsWorkspaceAvailable(int workspace) const;
    void LoadWorkspaceContent(); // of the current one, when it is first shown to this user
    bool LoadPageWorkspace(int workspace, bool opensStartPage); // else, or when that fails, a new page
    void RefreshWorkspaceTitles();
    void ShowReportWorkspace(bool show); // a salesperson has it
    void ApplyWorkspaceColors(int workspace);

    // ---- Addresses
    // The trend page for the class of the symbol and the user's rights on its exchange.
    static bool GetSymbolPageUrl(const CString& symbol, CString& address);
    bool OpenMenuAddress(const CString& address);
    CqoDoc* OpenDocumentUrl(const CString& address, int flags);
    CqoDoc* NewPageDocument(const CString& layout, bool isSystemLayout);

    // ---- Menus and bars
    BOOL RebuildTopMenus();
    BOOL BuildMenuItem2(CCmdMgr& commands, const XmlNode& node, CMenu& menu); // false: nothing there is for this user
    const std::array<CMenu, TopMenuCount>& GetTopMenus() const { return m_topMenus; }
    const CCmdMgr& GetMenuCommands() const { return Map(MenuMap); }
    bool SubmitSymbolText(CString text, UINT command);

    // ---- IMainFrame
    CWnd* GetWnd() override { return this; }
    CColorSet* GetColorSet() override { return &m_colors; }
    int GetMode() const override { return m_workspace; }
    int GetCurrentWorkspace() const override { return m_workspace; }
    CqoDoc* GetWorkspaceDoc(int workspace) override;
    bool ActivateWorkspace(int workspace) override { return ActivateWorkspace(workspace, false, false); }
    bool IsDispMode2() const override { return m_displayMode == Bare; }
    bool IsShowSync() const override { return m_flags.ShowSync != 0; }
    void SetShowSync(bool show) override { m_flags.ShowSync = show; }
    CString GetHomeAddress(int mode) const override;
    CqoDoc* GetActiveDoc() override;
    CqoView* GetActiveDocView() override;
    bool IsInCurrentWorkspace(CWnd* window) override;
    int GetActiveChildNo() const override { return m_workspace; }
    CqoDoc* OpenNewPage(const CString& layout, int flag) override { return NewPageDocument(layout, flag != 0); }
    bool OpenUrl(const CString& address, int flag = 0) override;
    void OpenUrlItem(int code, const CString& symbol) override;
    void OpenSymbolChartPage(const CString& symbol, int kind, int cell = -1) override;
    bool OpenSymbol(const CString& symbol, int flag = 0) override;
    bool ParseSymbolInput(const CString& typed, CString& symbol) override;
    CString GetSymbolEditText() const override;
    void SetSymbolBoxText(const CString& text, bool takesFocus = true, bool isRecorded = false) override;
    void SetCurrentSymbol(const CString& symbol) override { m_menuSymbol = symbol; }
    CString GetCurrentSymbolText() const override { return m_menuSymbol; }
    void SetCurrentSymbolText(const CString& symbol) override { m_menuSymbol = symbol; }
    CMenu* BuildSymbolMenu(int type, int subType, const CString& symbol) override;
    bool DoesActivePaneTakeDelete() override;
    void FollowActivePane() override;
    int GetToolBarIconCommand(UINT command) const override;
    void SyncGroupBars(int mode, const CListID& list) override;
    void ReloadGroupBars() override;
    CWnd* GetStatusBarWnd() override;
    void SetStatusText(const CString& text) override { SetMessageText(text); }
    void ShowCommandBars(bool show) override;
    void RefreshCommandUI(int flag = 0) override;
    void StopCountdownTimer() override; // ends auto-play
    bool ShowPageSaveDialog(CString& path, bool& isSystemPage) override;
    bool ShowLayoutSaveDialog(CString& path) override;
    void AddRecentFile(CqoDoc* document) override;
    int LookupViewTab(const CString& key, int& tab) override;
    void StoreViewTab(const CString& key, int tab) override { m_viewTabs[key] = tab; }

    // ---- IMainFrame, answered by features
    CWnd* GetInspectorBar() override;
    void HideInspector(int flag = 0) override;
    IWVSymbolAlertInspector* GetAlertInspector() override;
    void HideAlertInspector() override;
    CToolMgr* GetToolMgr() override;
    bool FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int argument, int value) override;
    bool SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks) override;
    void OpenOrderDialog(COrder* order) override;
    void OnTradeViewShown(bool isShown) override;

    // ---- IFeatureFrame
    const CFeatureList& GetFeatures() const override { return m_features; }
    CFrameWnd& GetFrameWnd() override { return *this; }
    bool RunModal(CDialog& dialog) override;
    CRegConfig* GetRegConfig() override { return &m_settings; }
    CString GetSection() const override;
    FrameSettings& GetFrameSettings() override { return m_flags; }
    CXTPCommandBars& GetBars() override { return *GetCommandBars(); }
    CQOToolBar* CreateFrameBar(FrameBar id, CRuntimeClass* barClass) override;
    CQOToolBar* GetFrameBar(FrameBar id) const override;
    bool MayHideBar(FrameBar id) override;
    void HideBars() override;
    void SaveBarLayout() override;
    void RestoreBarLayout() override;
    void RebuildMenus() override;
    int GetDisplayMode() const override { return m_displayMode; }
    void SetDisplayMode(int mode) override;
    int GetWorkspaceKind(int workspace) const override;
    void SwitchWorkspace(int workspace, bool redraws = true, bool locks = true) override;
    bool ActivateWorkspace(int workspace, bool redraws, bool locks) override;
    void SetFrameActive(bool isActive) override;
    void CloseActivePageDialog() override;
    CChildViewWnd* GetActiveContent() override;
    CPageViewWnd* GetActivePageView() override;
    CPaneWnd* GetActivePane() override;
    bool SaveActivePageFor(UINT questionId, UINT buttons) override;
    bool SaveModifiedPages() override { return m_documents.SaveAllModified(); }
    bool CanOpenUrl(const CString& address) const override;
    bool OpenUrlInWorkspace(const CString& address, int workspace, int flags) override;
    CString ExpandMenuSymbol(CString address) override { return ExpandMenuSymbol(address, MenuSource::TopMenu); }
    CString ExpandMenuAddress(CString address) override { return ExpandMenuAddress(address, MenuSource::TopMenu); }

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;
    void GetMessageString(UINT id, CString& message) const override;
    void OnUpdateFrameTitle(BOOL addToTitle) override;

    void SaveUnasked(); // its pages, and which they are
    void KeepChanges(); // the same for the next start after a crash

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    DECLARE_MESSAGE_MAP()

private:
    // Creation and end
    int OnCreate(CREATESTRUCT* create);
    void OnClose();
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    void OnSysCommand(UINT id, LPARAM parameter);
    void OnGetMinMaxInfo(MINMAXINFO* limits);
    void CreateTemplates();
    bool AskWhatToClose(); // false: nothing, or everything is closed already
    void SaveAndClose();
    CString GetWorkspaceTitle() const;
    CString GetConnectionsTitle() const;
    void PlaceWindow(CMainFrame* over);

    // Bars
    bool InitSymbolEditComboBox();
    bool CreateStatusBar();
    bool CreateMenuBar();
    bool CreateToolBars();
    void SizeBarButtons(CQOToolBar& bar) const;
    void LoadCustomBars();
    void SaveCustomBars();
    bool BuildCustomToolBar(int index);
    void FillCommonPagesBar(CQOToolBar& bar);
    void ShowDefaultBars();
    void AttachTopMenus();
    void AttachTopMenus(CXTPCommandBar* bar, UINT firstCommand);
    void FixupMenuBar();
    void LoadAccelerators();
    CSize GetIconSize() const;
    std::vector<CQOToolBar*> GetToolBars() const;
    void SetBarVisible(FrameBar id, bool isVisible);
    void ShowStatusBar(bool show);

    // Pop-ups and boxes on the bars
    LRESULT OnCreateControl(WPARAM wParam, LPARAM request);
    LRESULT OnPopupOpening(WPARAM popup, LPARAM lParam);
    void FillPopup(CXTPPopupBar& popup, UINT id);
    UINT GetFrequencyMenu();
    void UpdateToolbarPrompt(UINT command, UINT popupId);
    static void UpdateUserMenuCaptions(CXTPControls& controls);
    void FillHistory(CXTPPopupBar& popup, bool isBack);
    void AppendFavourites(CMenu& menu, const CString& folder);
    void FillCommonPages(CMenu& menu);
    void OnListBoxChosen(UINT id, NMHDR* header, LRESULT* result);
    void OnSymbolBox(UINT id, NMHDR* header, LRESULT* result);
    void OnPaneKindChosen(NMHDR* header, LRESULT* result);
    void OnButtonOnly(UINT id, NMHDR* header, LRESULT* result) { *result = 1; } // it only opens its pop-up

    // The symbol box
    void SearchSymbol(const CString& text); // always asks
    bool RunKeyCode(CString& text); // false: the text, perhaps changed, is a symbol
    bool ShowSymbol(const CString& symbol);
    bool TryOpenSymbolPage(const CString& symbol, int kind);
    CString WithActiveList(const CString& symbol);
    void FindSymbolPages();
    void NoteSymbolShown(const CString& symbol);
    void OnUpdateSymbolPage(CCmdUI* command);
    bool OpenQuickPage(const CString& text); // false: it is no number of a page or a report
    CFAPSymbolComboBoxEditCtrl* FindSymbolEdit() const; // one in sight on this frame's monitor
    // The same; when there is none and it may, it brings the command window.
    CFAPSymbolComboBoxEditCtrl* GetSymbolEditCtrl(bool mayShowCommandWindow);
    void ShowInSymbolBox(const CString& symbol);

    // Menus
    BOOL InitCommandMaps();
    void InsertGeneralMenu();
    void FillMapMenu(CMenu& menu, int map);
    CCmdMgr& Map(MapKind kind) { return m_commands[kind]; }
    const CCmdMgr& Map(MapKind kind) const { return m_commands[kind]; }
    CString ExpandMenuAddress(CString address, MenuSource source);
    CString ExpandMenuSymbol(CString address, MenuSource source);
    void OpenItem(const CCmdMgr::Command& item, const CString& address);
    bool IsExchangeOfUser(const CString& exchange) const;

    // Settings
    void LoadFrameSettings();
    void SaveFrameSettings();
    bool LoadBarLayout();
    void SaveLastAddresses();
    bool GetLastMonitorRect(CRect& rect) const; // false: none was noted, or it is gone
    CString GetBarProfile() const;

    // Workspaces
    PageEntry GetWorkspaceStartPage(int workspace) const;
    PageEntry GetLastPage(int workspace) const;
    void OpenWorkspaces(); // after a login
    void ApplyBarColors();
    void SwitchBars(int oldKind, int newKind);

    // The page in view
    int GetActivePaneMode();
    std::vector<CPageViewWnd*> GetPageViews();
    CString AppendCellReference(const CString& address);

    // Addresses
    static bool HandleWVUS(const CString& address);
    bool OpenCommandUrl(const CString& address, UINT& id);
    CqoDoc* OpenPageDocument(const CString& address, int workspace, int flags);
    void ShowFileError(UINT textId, const CString& file); // with the last error
    void PostCommandToSelf(UINT id) { PostMessage(WM_COMMAND, id); }

    // Pages and files
    bool IsPageCommandAllowed(UINT id) const;
    void OnNewPage();
    void OnOpenPage();
    void OnCopyPage();
    void OnRestoreSystemPages();
    void OnUpdatePageCommand(CCmdUI* command);
    void OnSystemPage(UINT id);
    void OnUpdateSystemPage(CCmdUI* command);
    void OnMapPage(UINT id);
    void OnRecentFile(UINT id);
    void OnCommonPage(UINT id);
    void OnEditCommonPages();
    void LoadCommonPages();
    void SaveCommonPages(); // tells the user when it can't
    void OnFavourite(UINT id);
    void OnAddFavourite();
    void OnEditFavourites();
    void OnPageNumbers();
    void OnListPageNumbers();
    bool OpenPageNumber(int number);

    // Options
    void OnColorStyle(UINT id);
    void OnUpdateColorStyle(CCmdUI* command);
    void OnSystemParameters();
    HomePageCandidate GetHomePageCandidate();
    void OnSymbolColors();
    void OnFieldColors();
    void EditColors(CColorTableDlg& dialog, CString& colors);
    void OnEditLists(UINT id);
    void OnUpdateCloudLists(CCmdUI* command);
    void OnChooseNews();

    // Outside the frame
    void OnServiceWindow(UINT id);
    void OnUpdateServiceWindow(CCmdUI* command);
    void OnUpdateSymbolAlert(CCmdUI* command);
    void OnUpdateHongKong();
    void OnUpdateProgram();
    void OnHelpContents();
    void OnUpdateHelpContents(CCmdUI* command);
    void OnAbout(UINT id);
    void OnWebSite(UINT id);
    void OnEmbeddedNews();
    void OnExportToSheet(UINT id);

    // Commands
    BOOL RouteCommand(UINT id, int code, void* extra, HandlerInfo* handlerInfo);
    void OnManagerCommand(UINT id);
    void OnLogout();
    void OnUpdateManagerCommand(CCmdUI* command);
    void OnMenuAddress(UINT id);
    void OnUpdateMenuAddress(CCmdUI* command);
    void OnUpdateGeneralItem(CCmdUI* command);
    void OnUpdateSymbolAction(CCmdUI* command);
    void OnSymbolItem(UINT id);
    void OnSymbolItemNow(UINT id);
    void OnSymbolAction(UINT id);
    void OnRelatedSymbols(UINT id);
    void OnBarToggle(UINT id);
    void OnUpdateBarToggle(CCmdUI* command);
    void OnCustomizeBars();
    void OnMenuStyle(UINT id);
    void OnUpdateMenuStyle(CCmdUI* command);
    void OnSimpleBarToggle();
    void OnUpdateSimpleBarToggle(CCmdUI* command);
    void OnStatusBarToggle();
    void OnUpdateStatusBarToggle(CCmdUI* command);
    void OnDisplayCommand(UINT id);
    void OnUpdateDisplayCommand(CCmdUI* command);
    void OnEscape();
    void OnActivePaneMenu();
    void OnHelpPane(UINT id);
    void OnUpdateHelpPane(CCmdUI* command);
    void OnTabCommand(UINT id);
    void OnUpdateTabCommand(CCmdUI* command);
    void OnNumberKey(UINT id);
    void OnWorkspaceCommand(UINT id);
    void OnNewFrame(UINT id);
    void OnUpdateNewFrame(CCmdUI* command);
    void OnSubmitSymbol();
    void OnRefresh();
    void OnUpdateAlways(CCmdUI* command) { command->Enable(); }

    // Messages
    LRESULT OnSetSymbol(WPARAM symbol, LPARAM lParam);
    LRESULT OnSetSymbolInAllCells(WPARAM symbol, LPARAM flag);
    LRESULT OnListChanged(WPARAM list, LPARAM lParam);
    LRESULT OnShowTool(WPARAM tool, LPARAM flags);
    LRESULT OnNewPane(WPARAM mode, LPARAM);
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnRestore(WPARAM stage, LPARAM);
    LRESULT OnFrameRequest(WPARAM request, LPARAM parameter);
    LRESULT OnOpenAddress(WPARAM address, LPARAM);
    LRESULT OnOpenInBrowser(WPARAM address, LPARAM);
    LRESULT OnReportChannel(WPARAM kind, LPARAM state);
    void OnLoginCommand(const QosCommand& command);
    void OnTabFontNotice(int kind);
    void OnTradeServiceConnected();
    void OnLoggedIn();
    void OnLoggedOut();

    int m_number = 1;
    CRegConfig m_settings;
    FrameSettings m_flags;
    CColorSet m_colors;

    std::unique_ptr<CQOStatusBar> m_statusBar;
    std::unique_ptr<CWVPaneManager> m_panes;
    std::array<CustomToolBar, CustomToolBar::Count> m_customBars;
    CKeyBoardMap m_keyCodes { CKeyBoardMap::MainFrame };
    CDocManager m_documents;
    CqoDocTemplate* m_pageTemplate = nullptr;
    CqoDocTemplate* m_tradeTemplate = nullptr; // null: the program has no trade views

    std::array<CCmdMgr, MapCount> m_commands;
    std::array<CMenu, TopMenuCount> m_topMenus;
    std::set<CString> m_expandedGroups;
    std::vector<CString> m_systemPages; // of the bar's buttons; empty: not in this program
    std::array<bool, 2> m_hasSymbolPage {}; // by SymbolPageKind
    CCommonPages m_commonPages;
    CRecentFileMgr m_recentFiles;

    CDialog* m_modal = nullptr; // the one that RunModal runs

    std::vector<CChildFrame*> m_childFrames;
    int m_workspace = -1;
    std::map<int, CString> m_userOfWorkspace; // the section of the settings for which it was filled
    std::map<CString, int> m_viewTabs;
    int m_displayMode = Normal;
    WINDOWPLACEMENT m_placementBefore;
    bool m_isLoggedIn = false;
    std::optional<int> m_reportChannelState; // once order reports are on

    CString m_menuSymbol; // what the commands of a symbol's menu act on
    CString m_pendingText; // of a symbol action
    int m_pendingAction = -1;

    CFrameFeature::Features m_features; // last, so that they find the rest when they are deleted
};
