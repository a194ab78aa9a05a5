#pragma once

#include "app/frame/BrowserRecycler.h"
#include "platform/toolkit/bars/FrameWnd.h"
#include "platform/toolkit/notice/TrayIcon.h"
#include "services/ProductCatalogue.h"
#include "services/ServiceHost.h"
#include "shell/FrameMessages.h"
#include "shell/FrameMgrFeature.h"
#include "shell/ReportTray.h"

#include <memory>
#include <mutex>
#include <set>

class CAppMenuMap;
class CMainFrame;
class CServerClock;
class CStockMgr;
struct LoginWindows;

// Who asks for a new main frame.
enum class FrameRequest { Start = 0, Quotes = 1, Trade = 2, Reports = 3 };

class CQocTrayIcon : public CXTTrayIcon {
public:
    bool IsAnimating() const { return m_isAnimating; }
    BOOL StartAnimation(UINT delayMs) { return m_isAnimating = true, CXTTrayIcon::StartAnimation(delayMs); }
    BOOL StopAnimation() { return m_isAnimating = false, CXTTrayIcon::StopAnimation(); }

private:
    bool m_isAnimating = false;
};

// The hidden window that owns the main frames and everything that the program has one of.
class CFrameMgr : public CXTPFrameWnd,
                  public IFeatureFrameMgr,
                  public IServiceHost,
                  public IConnectionHost,
                  public ISessionHost,
                  public IUpdateHost,
                  public IUserFilesHost,
                  public IReportTray,
                  public ITrayIcons,
                  public IAlertHost {
public:
    DECLARE_DYNCREATE(CFrameMgr)

    CFrameMgr();
    ~CFrameMgr() override;

    // Window, symbol hub, trade side, clock. FALSE at the first step that fails.
    BOOL Init(int extraFrames);
    BOOL CreateMainFrames(FrameRequest request, CMainFrame* asking = nullptr);
    void SetLastOpenedFrameCount(int count) { m_lastOpenedCap = count; } // 0: no cap

    // ---- Main frames, in the order of their creation
    int GetMainFrameCount() const override { return static_cast<int>(m_frames.size()); }
    IMainFrame* GetMainFrame(int index) override;
    IMainFrame* GetActiveMainFrame() override;
    CMainFrame* GetFrame(int index) const; // null outside
    CMainFrame* GetActiveFrameOfUser() const; // in front, else the first
    const std::vector<CMainFrame*>& GetFrames() const { return m_frames; }
    int NextFrameNumber() const;
    BOOL RemoveMainFrame(CMainFrame* frame); // by a frame that dies; the last one ends the program
    BOOL SendToAllMainFrames(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, bool onlyWhenReady = false) override;
    BOOL SendToFirstRestoredMainFrame(UINT message, WPARAM wParam = 0, LPARAM lParam = 0);

    // ---- The end of the program
    void ExitApplication() override;
    void QuitIfLastApplication();
    bool IsExiting() const override { return m_isExiting; }
    void SetExiting(bool isExiting) override { m_isExiting = isExiting; }

    // ---- Clock
    long long GetServerTime(int force = 0) override;
    void ServerTimeTick(bool force);
    void AddServerTimeNotify(IServerTimeNotify* listener) override;
    void RemoveServerTimeNotify(IServerTimeNotify* listener) override { m_timeListeners.erase(listener); }

    // ---- Login and connection
    void SetLoginState(int state, const CString& text) override;
    void ReloadDefaults() override;
    int GetLoginStateShown() const override { return m_loginState; }
    static CString GetLoginStateText(int state);
    void SetConnStatus(int code) override;
    int GetConnStatus() const override { return m_connStatus; }
    void SetReloginAfterLogout(int on) override { m_reloginAfterLogout = on; }
    bool EndLoginExtras() override { return std::exchange(m_reloginAfterLogout, 0) == 1; }
    void SetConnectLogText(int state, const CString& text); // one line in the log for each change
    void FlushConnectLogText();

    void UpdateCommStatusState(int state) override;

    // ---- After a login
    bool RunFirstRefresh(CWnd* owner) override;
    void RunRefreshDialog(CWnd* owner) override;
    void UpdateAppInitState() override;
    void LoadServerSettings() override;
    void LoadProductCatalogue() override;
    bool HasExpiredProducts() const override { return m_hasExpiredProducts; }
    void SetExpiredProducts(bool hasExpired) { m_hasExpiredProducts = hasExpired; }
    const CString& GetExpiredProductList() const { return m_expiredProducts; } // of exchanges: "7,8"

    // ---- Newer versions
    void CheckAddOnUpdates() override;
    void CheckAddOnVersionsXml(const CString& versions) override;
    void UpgradeContinue(int option) override;
    void ShowForceVersionPrompt(const CString& reason) override;
    // Ends the program, after which the installer runs. False: it is not the publisher's; true also when the user
    // declines.
    bool UpgradeInstall(CString path, bool asks, CWnd* owner);

    void ShowTrayIcons(bool areShown) override;
    void EnableReportTray() override;
    void ShowReportBalloon(int kind, const CString& text); // 0 nothing new
    void PulseReportIcon(const CString& time, const CString& symbol, UINT periodMs = 500) override;

    void InitAlertCentre() override;
    void LogoutAlertCentre() override;
    void OnMsgData(int16_t type) override;
    void ReloadColorList1(); // of symbols, in all frames
    void ReloadColorList2(); // of fields
    void RefreshColors() override; // the user has changed those of symbols or fields

    // ---- Dialogs and notices
    CWnd* GetWnd() override { return this; }
    int ShowAppMessage(const CString& text, CWnd* owner = nullptr, UINT style = MB_OK) override;
    int RunModal(CDialog* dialog) override;
    BOOL ShowModelessDialog(CDialog* dialog, UINT templateId) override;
    void ShowLogoutNotice(const CString& text) override;
    void QueueNotice(int log, const CString& text, int value = 0) override;
    void CloseSplash() override;
    void ShowInMainFrames(const CString& text) override;
    int GetRestrictedUIMode() const { return 0; } // the standard user interface
    void SetVersionType(int type); // the frames load their bars and settings anew

    // ---- Settings for all users, or of each user
    void AnnounceSystemParameters() override;
    void RebuildCommandBars() override;
    void ShowHKUpdateCommand(bool isOn) override;
    void LoadPageNumbers(const CString& folder) override;
    void ReloadMainConfiguration() override;
    std::unique_ptr<IAutoPlayList> CreateAutoPlayList() override;
    int EditSymbolLists(HWND owner, int listType) override;
    int EditTitles(HWND owner) override;
    // To the user's own folder and sections, or back to those of the machine. False: not everything was copied.
    bool MoveUserSettings(bool toPerUser);
    void CopyFrameSettings(bool toPerUser);
    static bool CopyUserFolder(const CString& first, const CString& second, bool fromFirst);

    bool IsCommandEnabled(UINT id);

    // ---- The firm's programs on this machine
    bool ShowAppHelp(const CString& applicationId); // false: the login service names none

    // ---- Features, and what they answer
    const CFeatureList& GetFeatures() const override { return m_features; }
    std::vector<CObject*> ListSubjectHosts() const override { return m_features.List(); }
    bool IsMiniMode() const override;
    void LeaveMiniMode(); // or the hidden one
    BOOL ShowMiniTradeWithOrder(COrder* order, IMainFrame* frame) override;
    void RecycleBrowserWindow(HWND window) override;
    ICompanionBridge* GetCompanionBridge() override;
    IWVApp* GetWVApp() override;
    bool GetHtmlData(const CString& key, CString& value) override;
    bool SetHtmlData(const CString& key, const CString& value) override;

    BOOL OnCmdMsg(UINT id, int code, void* extra, HandlerInfo* handlerInfo) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    DECLARE_MESSAGE_MAP()

private:
    enum Timer : UINT_PTR { SystemTimeTimer = 4, DailyResetTimer, LoginTimer, ExitTimer };

    bool IsFrameNumberTaken(int number) const;
    int NextFrameNumberAtStart() const;
    void SaveFrameNumbers() const;
    void CloseMainFrames();
    void RefreshFrameTitles();
    void LogInWhenDialogsAreClosed();
    friend class CqoApp;

    void InitQocData();
    bool InitStockMgr();
    void StartSystemTimeTimer();
    void StartDailyResetTimer();
    void StopTimers();
    void StartServerClock();
    BOOL CreateTrayIcons();
    BOOL CreateReportTrayIcon();
    void AddTradeMenuItems(CMenu& menu);
    void AddApplicationMenuItems(CMenu& menu);
    void ShowLoginInTray(int state);
    bool ShowLoginWindow(UINT command); // false: the command names none
    bool CanShowLoginWindow(UINT command) const;
    void ShowStateInLoginWindows(int state);
    bool MayShowPopup() const;
    void RemindExpiringProducts();
    void CheckExpiredProducts();
    void AnswerVersionCheck();
    void DestroyOwnedWindows();
    void OnClockTick();
    void RunOneSecondStep();
    void ShowServerTime(long long time);
    void CheckAutoLogout(long long time);
    void CheckDailyReset();
    void AskToExit();
    void OnReloadKeys();
    void LaunchApplication(UINT id);
    void ShowHelpOfCommand(UINT id);
    void ShowNetworkSettings();
    void ShowAlertHistory();

    void OnClose();
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    void OnTimeChange();
    void OnSysCommand(UINT, LPARAM) { } // a hidden window has none
    BOOL OnCopyData(CWnd* sender, COPYDATASTRUCT* data);
    void OnFrameCommand(UINT id);
    void OnUpdateFrameCommand(CCmdUI* command);
    LRESULT OnAlertSetup(WPARAM, LPARAM setup);
    LRESULT OnAlertHistory(WPARAM, LPARAM);
    void ShowAlertSettings(const CString& symbol);
    LRESULT OnNewFrameRequest(WPARAM, LPARAM);
    LRESULT OnShellCommand(WPARAM text, LPARAM);
    LRESULT OnServerTimeNotice(WPARAM date, LPARAM time);
    LRESULT OnFrameClosed(WPARAM, LPARAM);
    LRESULT OnFrameGone(WPARAM, LPARAM frame);
    LRESULT OnOfflineLogout(WPARAM, LPARAM);
    LRESULT OnLaunchBridge(WPARAM kind, LPARAM text);
    LRESULT OnTrayMouse(WPARAM, LPARAM message);
    LRESULT OnShowTrayMenu(WPARAM, LPARAM);

    std::vector<CMainFrame*> m_frames;
    int m_extraFrames = 0;
    int m_lastOpenedCap = 0;
    int m_versionType = 0;
    bool m_isClosing = false; // no frame is made any more
    bool m_isExiting = false; // the user asked for the end
    int m_pendingCloses = 0;
    int m_reloginAfterLogout = 0;
    int m_connStatus = 0;
    bool m_hasLiveQuotes = true; // prices look as if
    int m_loginState = 0;
    std::unique_ptr<CStockMgr> m_stockMgr;
    std::unique_ptr<CAppMenuMap> m_appMenu;
    std::unique_ptr<CQocTrayIcon> m_tray;
    std::unique_ptr<CQocTrayIcon> m_reportTray; // once order reports are on
    std::unique_ptr<CServerClock> m_clock;
    std::set<IServerTimeNotify*> m_timeListeners;
    CBrowserRecycler m_browserRecycler;
    DWORD m_lastSecondStep = 0;
    int m_lastClockSecond = -1;
    bool m_isDailyResetDone = false;
    CWnd* m_modal = nullptr; // the dialog that RunModal runs
    std::unique_ptr<LoginWindows> m_loginWindows; // from Init until the close
    CProductCatalogue m_catalogue;
    bool m_hasExpiredProducts = false;
    CString m_expiredProducts;
    std::mutex m_lock;
    int m_connectLogState = -1;
    CString m_connectLogText;
    bool m_isConnectLogPending = false;
    CFrameMgrFeature::Features m_features; // last, so that they find the rest when they are deleted
};

// For a second start of the program. FALSE: no other one has its window.
BOOL NotifyRunningInstance(); // it opens one more main frame
BOOL SendShellCommandToRunningInstance(const CString& arguments);

// The one frame manager as the application's own code sees it; null before and after.
CFrameMgr* GetAppFrameMgr();
