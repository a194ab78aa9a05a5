/*
 * Owns the service managers and leads them through four phases. StartServices starts a thread that
 * runs InitPre for each and waits until that is done; InitPos then runs on the caller's thread.
 * StopServices calls TermPre on its caller's thread and lets the service thread go on to TermPos,
 * both from last to first. The two threads meet only at the events, and m_sequence must not change
 * while the service thread runs. The free functions at the end reach the managers through the one
 * CQocMgr in the service table.
 */
#include "services/QocMgr.h"

#include "libs/files/RegConfig.h"
#include "libs/quotes/RwObj.h"
#include "libs/text/Texts.h"
#include "libs/web/QocUtil.h"
#include "platform/dlg/msgbox.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sec/trust.h"
#include "platform/sys/process.h"
#include "platform/sys/shell.h"
#include "platform/win/thread.h"
#include "services/LoginDialogs.h"
#include "services/LoginInfo.h"
#include "services/LoginSetting.h"
#include "services/MgrAlert.h"
#include "services/MgrGx2.h"
#include "services/MgrMsg.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/MgrVel.h"
#include "services/ServiceHost.h"
#include "services/SmallMgrs.h"
#include "util/Config.h"
#include "util/Installer.h"
#include "util/ProgramLog.h"
#include "util/SysParam.h"

namespace {

constexpr DWORD ThreadEndMs = 5000;
constexpr UINT NotInstalledText = 37032;

// Why it isn't installed; empty: it is. The download stays for another attempt.
CString InstallUpgrade(const CString& path)
{
    auto folder = CreatePrivateFolder(), output = folder + "/output";
    // The shell's $0 is the installer, $1 the installed folder and $2 the file that takes its
    // output. Because of exec the exit code is that of the installer's script.
    auto installer = StartProcess(
        "sh", { "-c", R"(exec sh "$0" "$1" >"$2" 2>&1)", ToNativePath(path), GetInstalledFolder(), output });
    // Stays 1 when no exit code can be read, so that this counts as a failure and the download is
    // kept.
    DWORD exitCode = 1;
    WaitForSingleObject(installer, INFINITE);
    GetExitCodeProcess(installer, &exitCode);
    CloseHandle(installer);
    // Must be read before the folder that holds it is deleted.
    CString reason = ReadWholeFile(output).value_or("");
    DeleteFolder(folder);
    if (exitCode != 0) {
        WriteProgramLog(LogError, "Qoc: the installer ended with %d: %s\n", exitCode, reason);
        return GetString(NotInstalledText) + "\n[" + reason.TrimRight() + "]";
    }
    DeleteFile(path);
    DeleteFile(GetSignatureFile(path));
    return {};
}

}

// Held by pointer, so the header gets by with forward declarations. The destructor must stay in
// this file, where the type is complete.
struct CQocMgr::Members {
    CMgrQos qos;
    CMgrRw rw;
    CMgrGx2 gx2;
    CMgrMsg msg;
    CMgrDde dde;
    CMgrAlert alert;
    CMgrVel vel;
    CMgrRwQuote rwQuote;
    CMgrRTD rtd;
    CLoginSetting loginSetting;
    CLoginInfo loginInfo;
};

// StopServiceThread sets stop; the service thread sets ready after InitPre and done after TermPos.
struct CQocMgr::ServiceThreadEvents {
    CEvent stop;
    CEvent ready;
    CEvent done;
};

CQocMgr::CQocMgr()
    : m_members(std::make_unique<Members>())
{
}

CQocMgr::~CQocMgr()
{
    m_rssNews.reset();
}

CMgrQos* CQocMgr::Qos()
{
    return &m_members->qos;
}
CMgrRw* CQocMgr::Rw()
{
    return &m_members->rw;
}
CMgrGx2* CQocMgr::Gx2()
{
    return &m_members->gx2;
}
CMgrMsg* CQocMgr::Msg()
{
    return &m_members->msg;
}
CMgrDde* CQocMgr::Dde()
{
    return &m_members->dde;
}
CMgrAlert* CQocMgr::Alert()
{
    return &m_members->alert;
}
CMgrVel* CQocMgr::Vel()
{
    return &m_members->vel;
}
CMgrRwQuote* CQocMgr::RwQuote()
{
    return &m_members->rwQuote;
}
CMgrRTD* CQocMgr::Rtd()
{
    return &m_members->rtd;
}
CLoginSetting* CQocMgr::LoginSetting()
{
    return &m_members->loginSetting;
}
CLoginInfo* CQocMgr::LoginInfo()
{
    return &m_members->loginInfo;
}

std::vector<CMgrObj*> CQocMgr::GetManagers()
{
    // InitPre and InitPos follow this order, TermPre and TermPos the reverse. The login setting
    // and login info take no part in the phases.
    return { Qos(), Rw(), Gx2(), Alert(), Dde(), Msg(), Vel(), RwQuote(), Rtd() };
}

// SetStart must come first: the start texts and the language code are taken over here, and a later
// change doesn't reach them.
BOOL CQocMgr::StartServices()
{
    LoginInfo()->SetFolder(GetProgramFolder());
    LoginInfo()->Load();
    auto adapters = GetNetworkAdapters();
    // The first adapter that has an address; without one the local address stays empty.
    auto adapter = std::ranges::find_if(adapters, [](auto& candidate) { return !candidate.ipAddress.IsEmpty(); });
    if (adapter != adapters.end())
        m_localAddress = adapter->ipAddress;
    m_startTextA = FormatText("%s,%s,%s", m_start.version, m_start.language, GetApplicationId());
    m_startTextB = FormatText("%s,%s,%s", m_start.version, m_start.languageCode, GetApplicationId());
    Rw()->SetLangCode(m_start.languageCode);
    // Must be filled before the thread starts, which walks through it at once.
    m_sequence = GetManagers();
    return StartServiceThread();
}

BOOL CQocMgr::StartServiceThread()
{
    m_hasStarted = m_hasFailed = false;
    m_events = std::make_unique<ServiceThreadEvents>();
    // Suspended until its handle is duplicated: a thread that ended earlier could take its own
    // handle with it, and StopServiceThread needs one to wait for.
    auto* thread = AfxBeginThread([](void* self) { return static_cast<CQocMgr*>(self)->ServiceThread(), 0u; }, this,
        THREAD_PRIORITY_NORMAL, 0, CREATE_SUSPENDED);
    if (!thread)
        return FALSE;
    m_thread = DuplicateHandle(thread->m_hThread);
    thread->ResumeThread();
    WaitForSingleObject(m_events->ready, INFINITE);
    if (m_hasFailed)
        ShowStartFailure();
    return m_hasStarted;
}

void CQocMgr::ServiceThread()
{
    RunFirstPhase();
    m_events->ready.SetEvent();
    // After a failed start nobody has to set stop. TermPos follows at once and for the whole
    // sequence, so it also reaches managers whose InitPre never ran.
    if (m_hasStarted)
        WaitForSingleObject(m_events->stop, INFINITE);
    try {
        for (auto manager = m_sequence.rbegin(); manager != m_sequence.rend(); ++manager)
            (*manager)->TermPos();
    } catch (const std::exception& exception) {
        WriteProgramLog(LogError, "CQocMgr: %s", exception.what());
    }
    // Also reached after an exception caught above, which skips the remaining managers; without it
    // StopServiceThread would wait forever.
    m_events->done.SetEvent();
}

void CQocMgr::RunFirstPhase()
{
    auto hasStarted = true;
    int go = 1;
    for (auto* manager : m_sequence) {
        if (!manager->InitPre(&go)) {
            // The user interface waits for this thread: it shows the message.
            WriteProgramLog(LogError, "CQocMgr::InitPre Failed: %s\n", manager->GetName());
            m_hasFailed = true;
            hasStarted = false;
            break;
        }
        // A manager can clear go without failing. The others still get their InitPre, but the
        // start counts as not made, even if a later one sets go again, and no message is shown.
        hasStarted = hasStarted && go != 0;
    }
    m_hasStarted = hasStarted;
}

void CQocMgr::ShowStartFailure()
{
    CString title, text;
    title.LoadString(texts::ProgramTitle);
    text.Format(texts::LaunchFailed, title);
    auto* owner = m_host && m_host->GetWnd() ? m_host->GetWnd()->m_hWnd : nullptr;
    MessageBox(owner, text, title, MB_ICONERROR | MB_SYSTEMMODAL | MB_TOPMOST);
}

BOOL CQocMgr::InitPos(CWnd* parent)
{
    for (auto* manager : m_sequence) {
        if (manager->InitPos(parent))
            continue;
        WriteProgramLog(LogError, "CQocMgr::InitPos Failed: %s\n", manager->GetName());
        if (m_host)
            m_host->CloseSplash();
        ShowStartFailure();
        return FALSE;
    }
    RwServerOK();
    return TRUE;
}

void CQocMgr::StopServices()
{
    // After a successful start each TermPre is over before the first TermPos, since the service
    // thread waits for stop until then.
    for (auto manager = m_sequence.rbegin(); manager != m_sequence.rend(); ++manager)
        (*manager)->TermPre();
    StopServiceThread();
    m_sequence.clear();
}

void CQocMgr::StopServiceThread()
{
    // Emptied at once, so a second call finds no thread and does nothing.
    auto thread = std::exchange(m_thread, nullptr);
    if (!thread)
        return;
    m_events->stop.SetEvent();
    // No time limit here, as the managers' TermPos may take long. The limit below is only for the
    // thread's own end after that.
    WaitForSingleObject(m_events->done, INFINITE);
    DWORD exitCode = 0;
    if (WaitForSingleObject(thread, ThreadEndMs) == WAIT_TIMEOUT && GetExitCodeThread(thread, &exitCode)
        && exitCode == STILL_ACTIVE)
        TerminateThread(thread, static_cast<DWORD>(-1));
    CloseHandle(thread);
}

IAlertMgr* CQocMgr::GetAlertMgrInterface()
{
    return Alert()->getAlertMgr();
}

void CQocMgr::ResetAlertFolders()
{
    if (auto* config = Services().GetConfig())
        Alert()->ResetFolder(config->GetUserDataFolder(), GetSettingsFolder() + "\\Sound\\");
}

CRssNewsMgr* CQocMgr::GetRssNewsMgr()
{
    // The host is asked only while there is no news manager; otherwise the stored one is returned.
    if (auto* host = m_rssNews ? nullptr : ::GetHost<IRssHost>()) {
        try {
            m_rssNews = host->CreateRssNewsMgr();
        } catch (const CException&) {
            // without news; tried again by the next caller
        }
    }
    return m_rssNews.get();
}

// False for an empty path and for a package handed to the system. True after an installer has run,
// even if it failed and set the problem, and for a file that ReadTrustedInstaller gives no value
// for, which isn't run.
bool CQocMgr::LaunchPendingUpgrade(const CString& path, CString& problem)
{
    if (path.IsEmpty())
        return false;
    WriteProgramLog(LogInformation, "Qoc: Exec Image %s\n", path);
    bool isTrusted = ReadTrustedInstaller(path).has_value();
    if (isTrusted && !CQocUtil::IsInstallExe(path)) {
        ShellExecute("open", ToNativePath(path)); // a package, for the system's own installer
        return false;
    }
    if (isTrusted)
        problem = InstallUpgrade(path);
    return true;
}

// Looked up at each call, so the functions below keep no pointer to an owner that has gone.
static CQocMgr* Owner()
{
    return Services().GetQocMgr();
}

CMgrQos* GetMgrQos()
{
    return Owner() ? Owner()->Qos() : nullptr;
}
CMgrRw* GetMgrRw()
{
    return Owner() ? Owner()->Rw() : nullptr;
}
CMgrGx2* GetMgrGx2()
{
    return Owner() ? Owner()->Gx2() : nullptr;
}
CMgrMsg* GetMgrMsg()
{
    return Owner() ? Owner()->Msg() : nullptr;
}
CMgrDde* GetMgrDde()
{
    return Owner() ? Owner()->Dde() : nullptr;
}
CQoAlertMgr* GetMgrAlert()
{
    return Owner() ? Owner()->Alert() : nullptr;
}
CMgrVel* GetMgrVel()
{
    return Owner() ? Owner()->Vel() : nullptr;
}
CMgrRTD* GetMgrRTD()
{
    return Owner() ? Owner()->Rtd() : nullptr;
}
CLoginSetting* GetLoginSetting()
{
    return Owner() ? Owner()->LoginSetting() : nullptr;
}
IServiceHost* GetServiceHost()
{
    return Owner() ? Owner()->GetHost() : nullptr;
}

ILoginDialogs& GetLoginDialogs()
{
    static ILoginDialogs none;
    auto* dialogs = Owner() ? Owner()->GetLoginDialogs() : nullptr;
    return dialogs ? *dialogs : none;
}

bool IsTradeLoginMode()
{
    return Owner() && Owner()->GetStart().isTradeLogin;
}
CString GetApplicationId()
{
    return GetProductNames().applicationId;
}
