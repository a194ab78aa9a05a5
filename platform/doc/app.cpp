/*
 * Keeps the one application object of the program and runs its main thread from start to exit
 * code. Main stores the command line and lets InitInstance build the windows, then enters the
 * message loop or, after a failure, goes straight to ExitInstance. When the loop is idle, OnIdle
 * tells the frames on screen to refresh their bars. The settings calls share one registry path
 * below HKEY_CURRENT_USER and open the key anew for each access.
 */
#include "platform/doc/app.h"

#include "platform/doc/print.h"
#include "platform/file/registry.h"
#include "platform/win/dispatch.h"
#include "platform/win/painted.h"

IMPLEMENT_DYNAMIC(CWinApp, CWinThread)

namespace {

CWinApp* theApp = nullptr;

}

CWinApp* AfxGetApp()
{
    return theApp;
}
const char* AfxGetAppName()
{
    return theApp ? theApp->m_pszAppName.GetString() : "";
}

CWinApp::CWinApp(const char* appName)
    : m_pszAppName(appName)
{
    ASSERT(!theApp);
    theApp = this;
    // The object is static, so it must not be deleted when its thread ends.
    m_bAutoDelete = FALSE;
    AdoptThisThread();
}

CWinApp::~CWinApp()
{
    theApp = nullptr;
}

int CWinApp::Main(const CString& commandLine)
{
    m_lpCmdLine = commandLine;
    FindDisplay(); // belongs to this thread, whoever shows the first window
    bool isReady = InitInstance();
    // InitInstance can fail after it has made the main window, which must be gone before
    // ExitInstance.
    if (!isReady && m_pMainWnd)
        m_pMainWnd->DestroyWindow();
    int exitCode = isReady ? Run() : ExitInstance();
    JoinEndedThreads();
    return exitCode;
}

BOOL CWinApp::OnIdle(LONG count)
{
    if (count > 0)
        return FALSE;
    // Handles are collected instead of pointers, because an update handler may destroy frames and
    // so change the list during the loop.
    std::vector<HWND> windows;
    if (auto* main = GetMainWnd())
        windows.push_back(*main);
    for (auto* frame : GetFrames())
        windows.push_back(*frame);
    for (auto window : windows) {
        auto* frame = IsOnScreen(window) ? CWnd::FromHandle(window) : nullptr;
        // Child frames are reached from the frame around them.
        if (!frame || frame->GetStyle() & WS_CHILD)
            continue;
        frame->SendMessage(WM_IDLEUPDATECMDUI, TRUE);
        if (IsWindow(window))
            frame->SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE, 0, TRUE, TRUE);
    }
    return TRUE;
}

void CWinApp::WinHelp(DWORD_PTR, UINT) { }

INT_PTR CWinApp::DoPrintDialog(CPrintDialog* dialog)
{
    dialog->m_printer = m_printer;
    auto result = dialog->DoModal();
    if (result == IDOK)
        m_printer = dialog->m_printer;
    return result;
}

// ---- Settings ---------------------------------------------------------------------------------------------------

CString CWinApp::GetSectionPath(const char* section) const
{
    // Company "Maker", application "Editor" and section "View" give Software\Maker\Editor\View. A
    // null or empty section gives the path without the last part.
    auto path = "Software\\" + m_pszRegistryKey + "\\" + (m_pszProfileName.IsEmpty() ? m_pszAppName : m_pszProfileName);
    return section && *section ? path + "\\" + section : path;
}

UINT CWinApp::GetProfileInt(const char* section, const char* entry, int defaultValue) const
{
    CRegKey key;
    return key.Open(HKEY_CURRENT_USER, GetSectionPath(section)) ? key.GetDword(entry, static_cast<DWORD>(defaultValue))
                                                                : static_cast<UINT>(defaultValue);
}

CString CWinApp::GetProfileString(const char* section, const char* entry, const char* defaultText) const
{
    CRegKey key;
    return key.Open(HKEY_CURRENT_USER, GetSectionPath(section)) ? key.GetString(entry, defaultText ? defaultText : "")
                                                                : CString(defaultText);
}

BOOL CWinApp::WriteProfileInt(const char* section, const char* entry, int value)
{
    CRegKey key;
    // A negative value keeps its bits: -1 is stored as 0xFFFFFFFF, and the UINT from GetProfileInt
    // becomes -1 again when cast to int.
    return key.Create(HKEY_CURRENT_USER, GetSectionPath(section)) && key.SetDword(entry, static_cast<DWORD>(value));
}

BOOL CWinApp::WriteProfileString(const char* section, const char* entry, const char* text)
{
    if (!entry)
        return RegDeleteTree(HKEY_CURRENT_USER, GetSectionPath(section));
    CRegKey key;
    if (!key.Create(HKEY_CURRENT_USER, GetSectionPath(section)))
        return FALSE;
    return text ? key.SetString(entry, text) : key.DeleteValue(entry);
}
