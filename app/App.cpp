#include "app/App.h"

#include "app/CmdParser.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "app/frame/manager/FirmPrograms.h"
#include "app/frame/manager/ProgramClock.h"
#include "app/frame/manager/Tray.h"
#include "app/InstallerCommands.h"
#include "app/OldFiles.h"
#include "app/ShellCmd.h"
#include "app/Splash.h"
#include "app/StartTimes.h"
#include "libs/files/RcFile.h"
#include "libs/files/RegConfig.h"
#include "libs/login/QOSProxy.h"
#include "libs/mini/MiniWV.h"
#include "libs/program/Common.h"
#include "libs/program/ResourceUtil.h"
#include "libs/spreadsheet/ExcelLink.h"
#include "libs/text/Texts.h"
#include "pages/PageNoFile.h"
#include "pages/TempFileStore.h"
#include "pages/XmlConfigMgr.h"
#include "platform/dlg/msgbox.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/sys/crash.h"
#include "platform/sys/monitor.h"
#include "platform/sys/process.h"
#include "platform/sys/shell.h"
#include "platform/win/painted.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "shell/FrameMessages.h"
#include "trade/login/LoginDialogs.h"
#include "util/Config.h"
#include "util/FontMgr2.h"
#include "util/PluginLog.h"
#include "util/ProgramLog.h"
#include "util/RecentSymbols.h"
#include "util/SysParam.h"
#include "util/ThreadPool.h"

#include <thread>

IMPLEMENT_DYNAMIC(CqoApp, CWinApp)

namespace {

constexpr const char* InstanceGuid = "6f0c2b7e-51d4-4f0a-9a3e-2c8d7b1e90f5";
constexpr UINT LanguageText = 60108; // of the program's own table
constexpr UINT LanguageNameText = 43800;
constexpr const char* LaunchOption = "launchNolv";

CQOLog tradeLog;
CQOLog programLog;

CString GetIniFile()
{
    return FindInstalledFile("qo.ini");
}
int ReadIni(const char* section, const char* key, int standard)
{
    return static_cast<int>(GetPrivateProfileInt(section, key, standard, GetIniFile()));
}

AppOptions ReadOptions()
{
    AppOptions options;
    options.editSystemPage = ReadIni("App", "EditSystemPage", 0);
    options.systemTimeIntervalMs = ReadIni("App", "SystemTimeInterval", 200);
    options.extraFrames = std::clamp(ReadIni("App", "AddAP", 0), 0, 4);
    options.logPerformance = ReadIni("App", "LogPerformance", 0) != 0;
    return options;
}

CString JoinArguments(const std::vector<CString>& arguments)
{
    CString joined;
    for (auto& argument : arguments)
        joined += argument + ",";
    return joined;
}

// Not the value behind an option, which may be a token or a password.
void LogArguments(const std::vector<CString>& arguments)
{
    WriteProgramLog(LogInformation, "argc : %d", arguments.size() + 1);
    CCmdParser parser(arguments);
    int place = 1;
    for (auto parameter = parser.GetFirstParam(); parameter; parameter = parser.GetNextParam()) {
        bool isOption = !parameter->name.IsEmpty();
        WriteProgramLog(LogInformation, "argv[%d] : %s", place, isOption ? "/" + parameter->name : parameter->value);
        place += isOption ? 2 : 1;
    }
}

void LogSystemInfo()
{
    CRegKey key;
    if (key.Open(HKEY_LOCAL_MACHINE, "HARDWARE\\DESCRIPTION\\System\\CentralProcessor\\0"))
        WriteProgramLog(LogInformation, "CPU: %s", key.GetString("ProcessorNameString"));
    LogMemoryStatus();
    if (key.Open(HKEY_LOCAL_MACHINE, "SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion"))
        WriteProgramLog(LogInformation, "OS Version: %s %s", key.GetString("ProductName"), key.GetString("CSDVersion"));
    for (auto& adapter : GetNetworkAdapters())
        WriteProgramLog(LogInformation, "MACAddr & IP Info: %s %s", adapter.macAddress, adapter.ipAddress);
}

}

// The objects that there is one of, in the order of the service table; they end in the reverse order.
struct AppServices {
    AppServices()
    {
        auto& table = Services();
        table.Set(&qocMgr);
        qocMgr.SetLoginDialogs(&loginDialogs);
        table.Set(&ownSettings);
        table.Set(&folders);
        table.Set(&fonts);
        table.Set(&parameters);
        table.Set(&pageNumbers);
        table.Set(&configuration);
        table.Set(&recentSymbols);
        table.Set(&logs);
        table.Set(&threads);
    }
    ~AppServices()
    {
        threads.Stop();
        Services() = CServices();
    }

    CLoginDialogs loginDialogs;
    CQocMgr qocMgr;
    CRegConfig ownSettings;
    CConfig folders;
    CFontMgr2 fonts;
    std::unique_ptr<CMonitor> monitors; // asks the screen
    CSysParam parameters;
    CPageNoFile pageNumbers;
    CXmlConfigMgr configuration;
    CRecentSymbolMgr recentSymbols;
    CQoLogMgr logs;
    CThreadPool threads;
};

CqoApp& GetApp()
{
    static CqoApp app;
    return app;
}

CqoApp::CqoApp()
    : CWinApp("qo")
    , m_services(std::make_unique<AppServices>())
{
}

CqoApp::~CqoApp() = default;

int CqoApp::Start(Command command)
{
    m_command = std::move(command);
    int exitCode = Main(JoinArguments(m_command.arguments));
    m_services.reset();
    m_instanceLock.reset(); // the next instance may read what this one has written
    return exitCode;
}

void LogMemoryStatus()
{
    auto memory = GetMemoryStatus();
    WriteProgramLog(LogInformation, "Total Physical Mem: %dMB", memory.totalMB);
    WriteProgramLog(LogInformation, "MemoryLoad: %d%%", memory.loadPercent);
    WriteProgramLog(LogInformation, "Total Physical Available Mem: %dMB", memory.availableMB);
}

// ---- Start --------------------------------------------------------------------------------------------------------

BOOL CqoApp::InitInstance()
{
    InstallCrashReporter(GetProgramFolder() + "\\Log", "qo", true);
    LoadResourceLibrary();
    LoadVersionInfo();
    MarkTime("resources");
    InitLogging();
    LogSystemInfo();
    WriteProgramLog(LogInformation, "QO App InitInstance");
    LogArguments(m_command.arguments);

    CCmdParser parameters(m_command.arguments);
    auto arguments = JoinArguments(m_command.arguments);
    if (HandOver(arguments))
        return FALSE;
    if (auto result = RunInstallerCommands(parameters)) {
        WriteProgramLog(LogInformation, "QO Process Installer Command");
        m_exitCode = *result;
        return FALSE;
    }
    if (auto command = ParseShellCmd(arguments))
        SetPendingShellCmd(*command);
    MarkTime("logs and instance check");

    RegisterAppList();
    if (!QocInitPre()) {
        WriteProgramLog(LogError, "Qoc Init Pre Fail"); // the services have told the user
        CloseSplash();
        QocTerm();
        m_exitCode = 1;
        return FALSE;
    }
    DoInitApp();
    m_priorityClass = SetPriorityClass(nullptr, HIGH_PRIORITY_CLASS) ? HIGH_PRIORITY_CLASS : NORMAL_PRIORITY_CLASS;
    if (!InitMiniWV())
        WriteProgramLog(LogError, "InitMiniWV Fail");
    if (!InitFrames())
        return FALSE;
    if (!HandleKVLCmd() && !QOSIsLogin() && !m_command.isMeasured)
        QOSCall("", -1, QOSC_Login, "");
    SetThreadPriority(THREAD_PRIORITY_ABOVE_NORMAL);
    MarkTime("login request");
    return TRUE;
}

void CqoApp::LoadResourceLibrary()
{
    constexpr int ByUser = 0, Simplified = 2; // any other: traditional
    int language = ReadIni("App", "Lang", ByUser);
    CString own;
    own.LoadString(LanguageText);
    auto wantsSimplified = language == Simplified || (language == ByUser && own == "CN");
    HMODULE library = wantsSimplified ? LoadLibrary("qoVersionTWCN") : nullptr;
    bool isSimplified = library != nullptr;
    if (!library)
        library = LoadLibrary("qoVersion");
    AfxSetResourceHandle(library);
    AppValues().SetLangCode(isSimplified ? "CN" : "TW");
    SetTraditionChinese(!isSimplified);
    qoRCFileInit(AppValues().GetLangCode());
}

void CqoApp::LoadVersionInfo()
{
    VersionRecord record;
    CFileVersion::VersionInfo("", record);
    auto language = GetString(LanguageNameText);
    AppIdentity identity { .company = record.company,
        .product = record.product,
        .name = record.applicationName,
        .id = record.applicationId,
        .version = record.version,
        .shortVersion = record.shortVersion,
        .fullVersion = record.version + "." + record.build,
        .language = language.IsEmpty() ? record.language : language,
        .legal = record.legal,
        .fileName = record.fileName,
        .configFileName = record.configFile,
        .edition = GetPrivateProfileString("App", "Edition", record.edition, GetIniFile()) };
    SetProductNames({ identity.company, identity.product, identity.id });
    SetRegistryKey(identity.company + "\\" + identity.product);
    m_pszProfileName = identity.id;
    m_services->qocMgr.SetStart(
        { identity.version, identity.language, AppValues().GetLangCode(), !identity.edition.IsEmpty() });
    AppValues().SetIdentity(std::move(identity));
}

void CqoApp::InitLogging()
{
    constexpr int LargestMb = 200;
    auto folder = GetProgramFolder() + "\\Log";
    QOLogInit(folder, ReadIni("App", "LogLevel", 255), ReadIni("App", "LogEncrypt", 1) == 1, LargestMb);
    programLog.storage(folder, "QO", "Qo", FALSE);
    tradeLog.storage(folder, "TS", "Qo", TRUE);
    PluginLog().storage(folder, "Plume", "PL", TRUE);
    m_services->logs.Init(&programLog);
}

CString CqoApp::GetInstanceName() const
{
    auto& id = AppValues().Identity().id;
    return m_command.hasOwnFolder ? id + CString(FormatText("-%llx", std::hash<CString>()(GetProgramFolder()))) : id;
}

// The arguments go to the instance that runs; without any it opens one more window. One that is just starting or ending
// has no window for them, so this one waits for that window or for its own turn.
bool CqoApp::HandOver(const CString& arguments)
{
    constexpr int Attempts = 300;
    constexpr auto Pause = std::chrono::milliseconds(50);
    for (int attempt = 0; attempt < Attempts; ++attempt) {
        m_instanceLock = std::make_unique<CMutex>(FALSE, InstanceGuid + GetInstanceName());
        if (!m_instanceLock->AlreadyExisted()) {
            if (attempt > 0) // the one that has ended may have installed a new version
                m_nextStart = m_command.arguments;
            return attempt > 0;
        }
        m_instanceLock.reset();
        if (arguments.IsEmpty() ? NotifyRunningInstance() : SendShellCommandToRunningInstance(arguments))
            break;
        std::this_thread::sleep_for(Pause);
    }
    WriteProgramLog(LogInformation, "QO another instance running");
    return true;
}

void CqoApp::RegisterAppList()
{
    auto& identity = AppValues().Identity();
    auto path = "Software\\" + identity.company + "\\" + identity.product + "\\AppList\\" + identity.id;
    CRegBatch batch;
    CRegKey entry;
    if (!entry.Create(HKEY_CURRENT_USER, path))
        return;
    auto previous = entry.GetString("Version");
    if (!previous.IsEmpty() && previous != identity.version) {
        CRegKey history;
        if (history.Create(entry, "History"))
            history.SetString(FormatText("Hist%d", history.ListValues().size()),
                FormatText("%s,%s,%s", entry.GetString("InstallDate"), previous, entry.GetString("Lang")));
    }
    entry.SetString("Name", identity.name);
    entry.SetString("Executable", identity.fileName);
    entry.SetString("Version", identity.version);
    if (previous != identity.version)
        entry.SetString("InstallDate", CTime::GetCurrentTime().Format("%Y%m%d"));
    entry.SetString("Lang", identity.language);
    entry.SetString("CfgFile", identity.configFileName);
}

bool CqoApp::QocInitPre()
{
    CTickMeter meter("QocInitPre");
    DeleteOldRecords();
    TidyUserFolders();
    MarkTime("old files");
    // The first who asks for the screen gets the windows' thread.
    m_services->monitors = std::make_unique<CMonitor>();
    Services().Set(m_services->monitors.get());
    WriteProgramLog(LogInformation, "Monitor Count: %d", m_services->monitors->GetCount());
    MarkTime("screen");
    ShowSplash(GetStartSplash(AppValues().Identity().shortVersion));
    MarkTime("splash");
    bool isStarted = m_services->qocMgr.StartServices();
    MarkTime("service thread");
    return isStarted;
}

void CqoApp::DoInitApp()
{
    auto& services = *m_services;
    services.folders.SetRoot();
    CTempFileStore::Instance().DeleteStore();
    AppValues().SetOptions(ReadOptions());
    services.ownSettings = OpenProgramSettings();
    CreateFolder(services.folders.GetSystemFolder() + "\\Page");
    CreateFolder(services.folders.GetSystemFolder() + "\\Layout");
    services.fonts.Load(services.folders.GetUserDataFolder());
    services.parameters.Load(services.folders.GetUserRootFolder() + "\\Data");
    services.pageNumbers.LoadPageNoFile(services.folders.GetUserDataFolder());
    services.configuration.Reload();
    services.fonts.SetFaces(services.parameters.TextFont, services.parameters.DigitFont);
    services.recentSymbols.Reload();
    services.qocMgr.ResetAlertFolders();
    constexpr int LeastThreads = 1, MostThreads = 24, TaskSlots = 1024;
    services.threads.Start(LeastThreads, MostThreads, TaskSlots);
    m_hasReadSettings = true;
    MarkTime("settings");
}

bool CqoApp::InitFrames()
{
    auto* frameMgr = new CFrameMgr; // deletes itself with its window
    if (!frameMgr->Init(AppValues().Options().extraFrames)) {
        FailStart("Frame manager init fail");
        if (frameMgr->GetSafeHwnd())
            frameMgr->DestroyWindow();
        else
            delete frameMgr;
        return false;
    }
    m_frameMgr = frameMgr;
    m_pMainWnd = frameMgr;
    MarkTime("frame manager");
    if (!InitExcelServer(AppValues().Identity().edition.IsEmpty() ? "0" : "1", 0))
        WriteProgramLog(LogError, "ExcelServer init fail");
    QocInitPos();
    UpdateAppInitState();
    frameMgr->SetLastOpenedFrameCount(
        static_cast<int>(GetProfileInt("Settings", NameOnThisDesk("LastMonitorOpened"), 0)));
    if (!frameMgr->CreateMainFrames(FrameRequest::Start)) {
        WriteProgramLog(LogError, "Frame manager create main window fail");
        m_exitCode = 1;
        m_pMainWnd = nullptr;
        frameMgr->DestroyWindow();
        return false;
    }
    MarkTime("main frames");
    CloseSplash();
    MarkTime("splash ends");
    return true;
}

void CqoApp::QocInitPos()
{
    CTickMeter meter("QocInitPos");
    FindFrameMgrFeature<CProgramClock>()->StartServerClock();
    FindFrameMgrFeature<CTray>()->CreateTrayIcons(); // the program does without them
    if (auto* login = GetMgrQos())
        login->SetConnState(QOSIsLogin() ? StateLoggedIn : StateLoggedOut);
    if (auto* quotes = GetMgrRw())
        quotes->SetLangCode(AppValues().GetLangCode());
}

void CqoApp::UpdateAppInitState()
{
    int state = 0;
    if (QOSGetAppInitState(&state))
        m_isInitStateReached = state == InitRefreshed || state == InitCancelled;
}

// Another program of the firm started this one and gives the login. Its token is shown nowhere.
bool CqoApp::HandleKVLCmd()
{
    bool isLaunched = false;
    CCmdParser parameters(m_command.arguments);
    for (auto parameter = parameters.GetFirstParam(); parameter; parameter = parameters.GetNextParam()) {
        if (parameter->name != LaunchOption)
            continue;
        if (parameter->value.IsEmpty())
            break;
        WriteProgramLog(LogInformation, "--KVL Cmd: login--");
        m_frameMgr->SendMessage(WM_FRAMEMGR_LAUNCH, 0, reinterpret_cast<LPARAM>(&parameter->value));
        isLaunched = true;
    }
    return isLaunched;
}

void CqoApp::FailStart(const char* logLine)
{
    WriteProgramLog(LogError, logLine);
    CloseSplash();
    _qoSetErrCode(texts::StartFailed);
    qoShowErrMessage();
    m_exitCode = 1;
}

// ---- Run ----------------------------------------------------------------------------------------------------------

CWnd* CqoApp::GetMainWnd()
{
    return m_previewMainWnd ? m_previewMainWnd : CWinApp::GetMainWnd();
}

BOOL CqoApp::OnIdle(LONG count)
{
    auto more = CWinApp::OnIdle(count);
    if (m_frameMgr && count >= 1 && count <= 9) {
        for (auto* frame : m_frameMgr->GetFrames()) {
            if (IsOnScreen(frame->m_hWnd))
                frame->RefreshCommandUI();
        }
    }
    if (m_command.isMeasured && m_frameMgr && !more) {
        m_command.isMeasured = false;
        MarkTime("first picture");
        PrintTimes("from the command to the first usable frame");
        m_frameMgr->ExitApplication();
    }
    return more;
}

void CqoApp::WinHelp(DWORD_PTR, UINT)
{
    if (m_frameMgr)
        FindFrameMgrFeature<CFirmPrograms>()->ShowAppHelp(AppValues().Identity().id);
}

void CqoApp::ShowSplash(const SplashLook& look)
{
    if (m_splash || ReadIni("App", "ShowSplash", 1) != 1)
        return;
    m_splash = std::make_unique<CSplashThread>(look);
    if (!m_splash->CreateThread())
        m_splash.reset();
}

void CqoApp::CloseSplash()
{
    auto splash = std::move(m_splash);
    if (splash && !splash->Close())
        splash.release(); // its thread still uses it
}

// ---- End ----------------------------------------------------------------------------------------------------------

void CqoApp::QocTerm()
{
    CTickMeter meter("QocTerm");
    m_services->qocMgr.StopServices();
    MarkTime("services stopped");
}

int CqoApp::ExitInstance()
{
    if (m_hasReadSettings) { // a start that only handed over must not write what it never read
        m_services->ownSettings.Save("Setting", "ProcessPriority", static_cast<int>(m_priorityClass));
        m_services->recentSymbols.Write();
    }
    m_services->fonts.Release();
    m_services->qocMgr.StopServices(); // of a start that failed
    CString problem;
    if (m_services->qocMgr.LaunchPendingUpgrade(m_upgradeInstaller, problem))
        m_nextStart.emplace();
    CloseSplash();
    if (!problem.IsEmpty())
        AfxMessageBox(problem, MB_OK | MB_ICONWARNING);
    FiniExcelServer();
    FiniMiniWV();
    QOLogFini();
    auto result = CWinApp::ExitInstance();
    MarkTime("logs written");
    PrintTimes("from the end of work to the end of the program");
    return m_exitCode ? m_exitCode : result;
}
