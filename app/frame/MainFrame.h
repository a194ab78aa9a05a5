#pragma once

#include "app/frame/PaneMgr.h"
#include "libs/files/RegConfig.h"
#include "pages/AutoPlay.h"
#include "pages/Doc.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "shell/FrameFeature.h"
#include "shell/HelpPanes.h"
#include "util/ColorSet.h"

class CChildFrame;
class CDialog;
class CFrameBars;
class CFrameMenus;
class CQOStatusBar;
class PageMove;
struct QosCommand;
enum class FrameRequest;

// A window of the terminal: workspaces that its status bar selects, each with one document, and around them menus, tool
// bars and docking panes. Whatever has a state of its own is a CFrameFeature.
class CMainFrame : public CXTPMDIFrameWnd, public IFeatureFrame, public IHelpPanesOwner {
public:
    DECLARE_DYNCREATE(CMainFrame)

    static constexpr UINT ResourceId = 2;

    CMainFrame();
    ~CMainFrame() override;

    // ---- For the frame manager
    void SetFrameNumber(int number); // from 1; the settings follow
    int FrameNumber() const override { return m_number; }
    void ShowInitialLayout(FrameRequest request, CMainFrame* over);
    void ApplyUserSystemParameters();
    void SaveUnasked(); // its pages, and which they are
    void KeepChanges(); // the same for the next start after a crash

    // ---- For the child frames
    int GetPendingWorkspace() const;
    void AddChildFrame(CChildFrame* child) { m_childFrames.push_back(child); }
    void RemoveChildFrame(CChildFrame* child) { std::erase(m_childFrames, child); }
    void SetCurrentWorkspace(int workspace);

    // ---- For its features
    CQOStatusBar* GetStatusBar() const { return m_statusBar.get(); }
    CWVPaneManager* GetPaneManager() const { return m_panes.get(); }
    IHelpPanes* GetHelpPanes() override;
    CqoDocTemplate& GetPageTemplate() const { return *m_pageTemplate; }
    void LoadFrameSettings();
    void SaveFrameSettings();
    void ShowReportWorkspace(bool show); // a salesperson has it
    void ApplyWorkspaceColors(int workspace);
    void FollowInLastPages(const PageMove& move);

    // ---- IMainFrame
    CWnd* GetWnd() override { return this; }
    CColorSet* GetColorSet() override { return &m_colors; }
    int GetCurrentWorkspace() const override { return m_workspace; }
    CqoDoc* GetWorkspaceDoc(int workspace) override;
    bool ActivateWorkspace(int workspace) override { return ActivateWorkspace(workspace, false, false); }
    bool IsDispMode2() const override { return m_displayMode == Bare; }
    bool IsShowSync() const override { return m_flags.ShowSync != 0; }
    void SetShowSync(bool show) override { m_flags.ShowSync = show; }
    CString GetHomeAddress(int workspace) const override;
    CqoDoc* GetActiveDoc() override;
    CqoView* GetActiveDocView() override;
    bool IsInCurrentWorkspace(CWnd* window) override;
    bool OpenUrl(const CString& address, int flag = 0) override;
    bool DoesActivePaneTakeDelete() override;
    void FollowActivePane() override;
    CWnd* GetStatusBarWnd() override;
    void SetStatusText(const CString& text) override { SetMessageText(text); }
    void ShowCommandBars(bool show) override;
    void RefreshCommandUI() override;

    // ---- IFeatureFrame
    const CFeatureList& GetFeatures() const override { return m_features; }
    CFrameWnd& GetFrameWnd() override { return *this; }
    bool RunModal(CDialog& dialog) override;
    CRegConfig* GetRegConfig() override { return &m_settings; }
    CString GetSection() const override;
    FrameSettings& GetFrameSettings() override { return m_flags; }
    CXTPCommandBars& GetBars() override { return *GetCommandBars(); }
    CQOToolBar* GetFrameBar(FrameBar id) const override;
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
    bool SaveModifiedPages() override { return m_documents.SaveAllModified(); }
    bool CanOpenUrl(const CString& address) const override;
    bool OpenUrlInWorkspace(const CString& address, int workspace, int flags) override;
    CqoDoc* OpenDocumentUrl(const CString& address, int flags) override;
    CqoDoc* NewPageDocument(const CString& layout, bool isSystemLayout) override;

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;
    void GetMessageString(UINT id, CString& message) const override;
    void OnUpdateFrameTitle(BOOL addToTitle) override;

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
    void CreateTemplates();
    bool InitSymbolEditComboBox(); // all bars
    bool CreateStatusBar();
    void PlaceWindow(CMainFrame* over);
    bool AskWhatToClose(); // false: nothing, or everything is closed already
    void SaveAndClose();
    CString GetWorkspaceTitle() const;
    CFrameBars& Bars() const;
    CFrameMenus& Menus() const;
    void ShowActiveList(); // on the bars

    // Settings
    void SaveFlags();
    void SaveLastAddresses();
    bool GetLastMonitorRect(CRect& rect) const; // false: none was noted, or it is gone

    // Workspaces
    CChildFrame* GetWorkspaceWindow(int workspace) const;
    bool IsWorkspaceAvailable(int workspace) const;
    void LoadWorkspaceContent(); // of the current one, when it is first shown to this user
    void FollowDocument(); // with the side panel
    void RefreshWorkspaceTitles();
    PageEntry GetWorkspaceStartPage(int workspace) const; // where its user left it, if he wants that
    PageEntry GetWorkspaceHome(int workspace) const; // his own, or the delivered one
    void OpenWorkspaces(); // after a login
    void SwitchBars(int oldKind, int newKind);

    // Addresses
    bool OpenCommandUrl(const CString& address, UINT& id);
    CqoDoc* OpenPageDocument(const CString& address, int workspace, int flags);
    void PostCommandToSelf(UINT id) { PostMessage(WM_COMMAND, id); }

    // Commands
    BOOL RouteCommand(UINT id, int code, void* extra, HandlerInfo* handlerInfo);
    void OnManagerCommand(UINT id);
    void OnLogout();
    void OnUpdateManagerCommand(CCmdUI* command);
    void OnDisplayCommand(UINT id);
    void OnUpdateDisplayCommand(CCmdUI* command);
    void OnEscape();
    void OnTabCommand(UINT id);
    void OnUpdateTabCommand(CCmdUI* command);
    void OnNumberKey(UINT id);
    void OnWorkspaceCommand(UINT id);
    void OnNewFrame(UINT id);
    void OnUpdateNewFrame(CCmdUI* command);

    // Messages
    LRESULT OnQuoteNotify(WPARAM kind, LPARAM payload);
    LRESULT OnLoginNotify(WPARAM kind, LPARAM payload);
    LRESULT OnRestore(WPARAM stage, LPARAM);
    LRESULT OnFrameRequest(WPARAM request, LPARAM parameter);
    void OnLoginCommand(const QosCommand& command);
    void OnLoggedIn();
    void OnLoggedOut();

    int m_number = 1;
    CRegConfig m_settings;
    FrameSettings m_flags;
    CColorSet m_colors;

    std::unique_ptr<CQOStatusBar> m_statusBar;
    std::unique_ptr<CWVPaneManager> m_panes;
    CDocManager m_documents;
    CqoDocTemplate* m_pageTemplate = nullptr;
    CqoDocTemplate* m_tradeTemplate = nullptr; // null: the program has no trade views

    CDialog* m_modal = nullptr; // the one that RunModal runs

    std::vector<CChildFrame*> m_childFrames;
    int m_workspace = -1;
    std::map<int, CString> m_userOfWorkspace; // the section of the settings for which it was filled
    int m_displayMode = Normal;
    WINDOWPLACEMENT m_placementBefore;
    bool m_isLoggedIn = false;

    CFrameFeature::Features m_features; // last, so that they find the rest when they are deleted
};

PageEntry LoadLastPage(const CRegConfig& settings, const CString& section, int workspace); // where its user left it
