#pragma once

#include "platform/backend/printer.h"
#include "platform/text/string.h"
#include "platform/win/loop.h"
#include "platform/win/thread.h"

class CFrameWnd;
class CPrintDialog;

// The program: one static object of a derived class. main() hands it the command line and returns what it answers.
class CWinApp : public CWinThread {
public:
    DECLARE_DYNAMIC(CWinApp)

    explicit CWinApp(const char* appName = nullptr);
    ~CWinApp() override;

    // InitInstance, then the message loop until the main window dies; ExitInstance in any case.
    int Main(const CString& commandLine = {});

    BOOL InitInstance() override { return TRUE; }
    // Brings the state of the frames' bars up to date at count 0.
    BOOL OnIdle(LONG count) override;
    // Asked when somebody wants help on a command or a window.
    virtual void WinHelp(DWORD_PTR data, UINT command = 1);

    // Starts with the settings that were chosen last, and keeps the new ones.
    virtual INT_PTR DoPrintDialog(CPrintDialog* dialog);
    PrinterSettings m_printer;

    // Settings lie in the registry below Software\<company>\<profile name>.
    void SetRegistryKey(const char* company) { m_pszRegistryKey = company; }
    UINT GetProfileInt(const char* section, const char* entry, int defaultValue) const;
    CString GetProfileString(const char* section, const char* entry, const char* defaultText = "") const;
    BOOL WriteProfileInt(const char* section, const char* entry, int value);
    // A null text deletes the entry, a null entry the section.
    BOOL WriteProfileString(const char* section, const char* entry, const char* text);

    CString m_pszAppName;
    CString m_pszProfileName; // the application's name unless set
    CString m_pszRegistryKey;
    CString m_lpCmdLine;
    int m_nCmdShow = SW_SHOWNORMAL;

private:
    CString GetSectionPath(const char* section) const;
};

// Null in programs without an application object.
CWinApp* AfxGetApp();
const char* AfxGetAppName();
// All frame windows of the program, the newest last.
const std::vector<CFrameWnd*>& GetFrames();
