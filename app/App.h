#pragma once

#include "platform/doc/app.h"
#include "shell/AppValues.h"

#include <memory>

class CFrameMgr;
class CLayout;
class CSplashThread;
struct AppServices;

// The program: one static object. Its start and its end each run in a fixed order.
class CqoApp : public CWinApp {
public:
    DECLARE_DYNAMIC(CqoApp)

    CqoApp();
    ~CqoApp() override;

    BOOL InitInstance() override;
    int ExitInstance() override;
    BOOL OnIdle(LONG count) override;
    // The main frame of a running print preview, else the frame manager.
    CWnd* GetMainWnd() override;
    void WinHelp(DWORD_PTR data, UINT command = 1) override;

    CFrameMgr* GetFrameMgr() const { return m_frameMgr; } // null before it is ready and after its end
    void ForgetFrameMgr() { m_frameMgr = nullptr; }
    void SetPreviewMainWnd(CWnd* window) { m_previewMainWnd = window; }
    BOOL SetPrinterOrientation(int orientation); // 1 upright, 2 across

    // The login service has told the program's start state.
    bool IsInitStateReached() const { return m_isInitStateReached; }
    void UpdateAppInitState();
    int GetSalesMode() const { return m_salesMode; } // 0: no sales authorisation
    void SetSalesMode(int mode) { m_salesMode = mode; }

    // Runs after the end of the program, when it is signed.
    void SetUpgradeInstaller(const CString& path) { m_upgradeInstaller = path; }

    // The user's page for a symbol, else the one of its class; kind 1 trend, 0 technical analysis.
    CString GetSymbolPageUrl(int kind, const CString& symbol) const;

    CSplashThread* ShowSplash(int mode); // 0 start, 1 saving; null when the user wants none
    void CloseSplash();

    void RegisterAppList();
    static void LogMemoryStatus();

private:
    bool LoadResourceLibrary(int language);
    void LoadVersionInfo();
    void InitLogging();
    void LogSystemInfo();
    bool HandOver(const CString& arguments);
    bool QocInitPre();
    bool DoInitApp();
    bool QocInitPos();
    void QocTerm();
    void FailStart(const char* logLine);

    std::unique_ptr<AppServices> m_services;
    CFrameMgr* m_frameMgr = nullptr;
    CFrameMgr* m_newFrameMgr = nullptr; // until its window exists
    CWnd* m_previewMainWnd = nullptr;
    std::unique_ptr<CSplashThread> m_splash;
    CString m_upgradeInstaller;
    HANDLE m_instanceLock = nullptr;
    bool m_isInitStateReached = false;
    int m_salesMode = 0;
};

CqoApp& GetApp();
