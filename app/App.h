#pragma once

#include "platform/doc/app.h"
#include "shell/AppValues.h"

#include <memory>

class CFrameMgr;
class CMutex;
class CSplashThread;
struct AppServices;
struct SplashLook;

// The program: one static object. Its start and its end each run in a fixed order.
class CqoApp : public CWinApp {
public:
    DECLARE_DYNAMIC(CqoApp)

    CqoApp();
    ~CqoApp() override;

    // What main() found among the arguments.
    struct Command {
        std::vector<CString> arguments; // without those below
        bool isMeasured = false; // ends as soon as a frame can be used
        bool hasOwnFolder = false; // runs beside instances with other folders
    };
    int Start(Command command);

    BOOL InitInstance() override;
    int ExitInstance() override;
    BOOL OnIdle(LONG count) override;
    // The main frame of a running print preview, else the frame manager.
    CWnd* GetMainWnd() override;
    void WinHelp(DWORD_PTR data, UINT command = 1) override;

    CString GetInstanceName() const; // one runs at a time
    CFrameMgr* GetFrameMgr() const { return m_frameMgr; } // null before it is ready and after its end
    void ForgetFrameMgr() { m_frameMgr = nullptr; }

    // The login service has told the program's start state.
    bool IsInitStateReached() const { return m_isInitStateReached; }
    void UpdateAppInitState();

    // Runs at the end of the program, when it is signed. Then the program starts again.
    void SetUpgradeInstaller(const CString& path) { m_upgradeInstaller = path; }
    // After the end: the arguments with which the program starts again, if it does.
    const std::optional<std::vector<CString>>& GetNextStart() const { return m_nextStart; }

    void ShowSplash(const SplashLook& look); // unless the user wants none
    void CloseSplash();

    // Writes the program into the list of the company's programs; an older version goes into its history.
    void RegisterAppList();
    void QocTerm();

private:
    void LoadResourceLibrary();
    void LoadVersionInfo();
    void InitLogging();
    bool HandOver(const CString& arguments);
    bool QocInitPre();
    void DoInitApp();
    bool InitFrames();
    void QocInitPos();
    bool HandleKVLCmd();
    void FailStart(const char* logLine);

    std::unique_ptr<AppServices> m_services;
    Command m_command;
    CFrameMgr* m_frameMgr = nullptr;
    CWnd* m_previewMainWnd = nullptr;
    std::unique_ptr<CSplashThread> m_splash;
    CString m_upgradeInstaller;
    std::optional<std::vector<CString>> m_nextStart;
    std::unique_ptr<CMutex> m_instanceLock;
    bool m_isInitStateReached = false;
    bool m_hasReadSettings = false;
    DWORD m_priorityClass = 0;
    int m_exitCode = 0;
};

CqoApp& GetApp();
// Physical memory, in the log.
void LogMemoryStatus();
