#include "app/App.h"

#include "app/CmdParser.h"
#include "app/InstallerCommands.h"
#include "app/OldFiles.h"
#include "app/ShellCmd.h"
#include "app/Splash.h"
#include "app/StartTimes.h"
#include "app/frame/FrameMgr.h"
#include "app/frame/MainFrame.h"
#include "libs/QOSProxy/QOSProxy.h"
#include "libs/qoCommon/Common.h"
#include "libs/qoExcelAp/ExcelLink.h"
#include "libs/qoRcFile/RcFile.h"
#include "libs/qoUtil/RegConfig.h"
#include "pages/PageNoFile.h"
#include "pages/TempFileStore.h"
#include "pages/XmlConfigMgr.h"
#include "platform/dlg/msgbox.h"
#include "platform/file/ini.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/sys/monitor.h"
#include "platform/sys/process.h"
#include "platform/sys/shell.h"
#include "platform/win/remote.h"
#include "services/LoginControl.h"
#include "services/LoginSetting.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"
#include "services/QocMgr.h"
#include "shell/LinkUrl.h"
#include "trade/login/LoginDialogs.h"
#include "util/Config.h"
#include "util/FontMgr2.h"
#include "util/ProgramLog.h"
#include "util/RecentSymbols.h"
#include "util/SysParam.h"
#include "util/ThreadPool.h"

IMPLEMENT_DYNAMIC(CqoApp, CWinApp)

namespace {

constexpr const char* InstanceGuid = "6f0c2b7e-51d4-4f0a-9a3e-2c8d7b1e90f5";
constexpr const char* FrameMgrClass = "ZoltFrameMgr";
constexpr UINT StartFailedText = 35001;
constexpr UINT LanguageText = 60108; // of the program's own table
constexpr UINT WM_NEWFRAME = WM_USER + 0x384;
constexpr UINT WM_LAUNCHBRIDGE = WM_USER + 0x1b6;

CQOLog tradeLog;
CQOLog orderLog;
CQOLog programLog;

CString GetIniFile() { return GetProgramFolder() + "\\qo.ini"; }
int ReadIni(const char* section, const char* key, int standard) { return static_cast<int>(GetPrivateProfileInt(section, key, standard, GetIniFile())); }

AppOptions ReadOptions()
{
    AppOptions options;
    options.checkSanity = ReadIni("App", "CheckSanity", 1);
    options.editSystemPage = ReadIni("App", "EditSystemPage", 0);
    options.debugPage = ReadIni("App", "DebugPage", 0);
    options.disableFontScaling = ReadIni("App", "DisableFontMgrScaling", 0);
    options.runtimeVersion = ReadIni("App", "OryxRTVersion", -1);
    options.systemTimeIntervalMs = ReadIni("App", "SystemTimeInterval", 200);
    options.execOrder = ReadIni("App", "ExecOrder", 0);
    options.extraFrames = std::clamp(ReadIni("App", "AddAP", 0), 0, 4);
    options.connectionMessages = ReadIni("App", "ConnMsg", 1);
    options.logPerformance = ReadIni("App", "LogPerformance", 0) != 0;
    options.quoteApiEnable = ReadIni("RT", "QuoteAPIEnable", -1);
    options.quoteApiCount = ReadIni("RT", "QuoteAPICount", -1);
    options.userLevel = ReadIni("User", "UserLevel", 0);
    options.echo = ReadIni("RT", "Echo", 1);
    options.noDelay = ReadIni("RT", "NoDelay", 0);
    options.echoPeriod = ReadIni("RT", "EchoPeriod", 100);
    options.monitor = GetPrivateProfileString("RT", "Monitor", "", GetIniFile()).TrimRight();
    options.supportHKDelay = ReadIni("RT", "SupportHKDelayRT", 0) != 0;
    return options;
}

CString JoinArguments(const std::vector<CString>& arguments)
{
    CString joined;
    for (auto& argument : arguments)
        joined += argument + ",";
    return joined;
}

// "Key=Value" lines of the resource library.
CString FindVersionValue(std::string_view data, std::string_view key)
{
    CString text(data);
    int at = 0;
    for (auto line = text.Tokenize("\r\n", at); at != -1; line = text.Tokenize("\r\n", at)) {
        if (std::string_view(line).starts_with(key) && line[static_cast<int>(key.size())] == '=')
            return line.Mid(static_cast<int>(key.size()) + 1);
    }
    return {};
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
        table.SetRegConfigs(&ownSettings, &machineSettings, &userSettings);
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
    CRegConfig machineSettings;
    CRegConfig userSettings;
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
    , m_services(std::make_unique<AppServices>()) { }

CqoApp::~CqoApp() = default;

int CqoApp::Start(Command command)
{
    m_command = std::move(command);
    return Main(JoinArguments(m_command.arguments));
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
    LoadResourceLibrary();
    LoadVersionInfo();
    MarkTime("resources");
    InitLogging();
    LogSystemInfo();
    WriteProgramLog(LogInformation, "QO App InitInstance");
    WriteProgramLog(LogInformation, "argc : %d", m_command.arguments.size() + 1);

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
    if (!DoInitApp()) {
        FailStart("DoInitApp Fail");
        return FALSE;
    }
    SetPriorityClass(nullptr, HIGH_PRIORITY_CLASS);
    if (!InitFrames())
        return FALSE;
    if (!RunLaunchCommand() && !QOSIsLogin() && !m_command.isMeasured)
        QOSCall("", -1, QOSC_Login, "");
    SetThreadPriority(THREAD_PRIORITY_ABOVE_NORMAL);
    MarkTime("login request");
    return TRUE;
}

bool CqoApp::LoadResourceLibrary()
{
    constexpr int ByUser = 0, Simplified = 2; // 1: traditional
    int language = ReadIni("App", "Lang", ByUser);
    CString own;
    own.LoadString(LanguageText);
    auto wantsSimplified = language == Simplified || (language == ByUser && own == "CN");
    HMODULE library = wantsSimplified ? LoadLibrary("qoVersionTWCN") : nullptr;
    bool isSimplified = library != nullptr;
    if (!library && language >= ByUser && language <= Simplified)
        library = LoadLibrary("qoVersion");
    AfxSetResourceHandle(library);
    AppValues().SetLangCode(isSimplified ? "CN" : library ? CString("TW") : own);
    SetTraditionChinese(!isSimplified);
    qoRCFileInit(AppValues().GetLangCode());
    return library;
}

void CqoApp::LoadVersionInfo()
{
    auto data = FindResourceText(ResourceKind::Version, 1);
    AppIdentity identity;
    identity.company = FindVersionValue(data, "Company");
    identity.product = FindVersionValue(data, "Product");
    identity.name = FindVersionValue(data, "AppName");
    identity.id = FindVersionValue(data, "AppId");
    identity.version = FindVersionValue(data, "Version");
    identity.shortVersion = FindVersionValue(data, "ShortVersion");
    identity.fullVersion = identity.version + "." + FindVersionValue(data, "Build");
    identity.language = FindVersionValue(data, "Language");
    identity.legal = FindVersionValue(data, "Legal");
    identity.fileName = FindVersionValue(data, "FileName");
    identity.configFileName = FindVersionValue(data, "CfgFile");
    identity.edition = FindVersionValue(data, "Edition");
    SetProductNames({ identity.company, identity.product, identity.id });
    SetRegistryKey(identity.company + "\\" + identity.product);
    m_pszProfileName = identity.id;
    m_services->qocMgr.SetStart({ identity.version, identity.language, AppValues().GetLangCode(), !identity.edition.IsEmpty() });
    AppValues().SetIdentity(std::move(identity));
}

void CqoApp::InitLogging()
{
    constexpr int KeptDays = 7, LargestMb = 200;
    auto folder = GetProgramFolder() + "\\Log";
    QOLogInit(folder, 15, ReadIni("App", "LogLevel", 255), ReadIni("App", "LogEncrypt", 1) == 1, ReadIni("App", "LogPeriod", 30) != 0, KeptDays, LargestMb, TRUE);
    programLog.storage(folder, "QO", "Qo", TRUE, FALSE);
    tradeLog.storage(folder, "TS", "Qo", TRUE, TRUE);
    orderLog.storage(folder, "Plume", "PL", TRUE, TRUE);
    m_services->logs.Init(&programLog);
}

CString CqoApp::GetInstanceName() const
{
    auto& id = AppValues().Identity().id;
    return m_command.hasOwnFolder ? id + CString(FormatText("-%llx", std::hash<CString>()(GetProgramFolder()))) : id;
}

// The arguments go to the instance that runs; without any it opens one more window.
bool CqoApp::HandOver(const CString& arguments)
{
    m_instanceLock = std::make_unique<CMutex>(FALSE, InstanceGuid + GetInstanceName());
    if (!m_instanceLock->AlreadyExisted())
        return false;
    auto running = FindRemoteWindow(FrameMgrClass + GetInstanceName());
    WriteProgramLog(LogInformation, "QO another instance running");
    if (!running)
        return true;
    if (arguments.IsEmpty()) {
        ::PostMessage(running, WM_NEWFRAME);
        return true;
    }
    auto text = "ShellCmd:" + arguments;
    COPYDATASTRUCT data { 0, static_cast<DWORD>(text.GetLength()), const_cast<char*>(text.GetString()) };
    ::SendMessage(running, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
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
            history.SetString(FormatText("Hist%d", history.ListValues().size()), FormatText("%s,%s,%s", entry.GetString("InstallDate"), previous, entry.GetString("Lang")));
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
    MarkTime("old files");
    // The first who asks for the screen gets the windows' thread.
    m_services->monitors = std::make_unique<CMonitor>();
    Services().Set(m_services->monitors.get());
    MarkTime("screen");
    ShowSplash(GetStartSplash(AppValues().Identity().shortVersion));
    MarkTime("splash");
    bool isStarted = m_services->qocMgr.StartServices();
    MarkTime("service thread");
    return isStarted;
}

bool CqoApp::DoInitApp()
{
    auto& services = *m_services;
    services.folders.SetRoot();
    CTempFileStore::Instance().DeleteStore();
    AppValues().SetOptions(ReadOptions());
    services.machineSettings.Open(-2);
    services.userSettings.Open(-1);
    services.ownSettings.Init(HKEY_CURRENT_USER, GetApplicationKeyPath());
    CreateFolder(services.folders.GetSystemFolder() + "\\Page");
    CreateFolder(services.folders.GetSystemFolder() + "\\Layout");
    services.fonts.Load(services.folders.GetUserDataFolder());
    services.parameters.Load(services.folders.GetUserRootFolder() + "\\Data");
    services.pageNumbers.Load(services.folders.GetUserDataFolder());
    services.configuration.Reload();
    services.fonts.SetFaces(services.parameters.TextFont, services.parameters.DigitFont);
    services.recentSymbols.Reload();
    constexpr int LeastThreads = 1, MostThreads = 24, TaskSlots = 1024;
    services.threads.Start(LeastThreads, MostThreads, TaskSlots);
    MarkTime("settings");
    return true;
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
    InitExcelServer(AppValues().Identity().edition.IsEmpty() ? "0" : "1", 0);
    if (!QocInitPos()) {
        WriteProgramLog(LogError, "Qoc Init Pos Fail");
        return false;
    }
    UpdateAppInitState();
    frameMgr->SetLastOpenedFrameCount(static_cast<int>(GetProfileInt("Settings", "LastMonitorOpened", 0)));
    if (!frameMgr->CreateMainFrames(FrameRequest::Start)) {
        WriteProgramLog(LogError, "Frame manager create main window fail");
        CloseSplash();
        return false;
    }
    MarkTime("main frames");
    CloseSplash();
    MarkTime("splash ends");
    return true;
}

bool CqoApp::QocInitPos()
{
    CTickMeter meter("QocInitPos");
    m_frameMgr->StartServerClock();
    m_frameMgr->CreateTrayIcons(); // the program does without them
    if (auto* login = GetMgrQos())
        login->SetConnState(QOSIsLogin() ? 2 : 0);
    if (auto* quotes = GetMgrRw())
        quotes->SetLangCode(AppValues().GetLangCode());
    return true;
}

void CqoApp::UpdateAppInitState()
{
    int state = 0;
    if (QOSGetAppInitState(&state))
        m_isInitStateReached = state == 2 || state == 3;
}

// Another program of the firm started this one and gives the login. Its token is shown nowhere.
bool CqoApp::RunLaunchCommand()
{
    bool isLaunched = false;
    CCmdParser parameters(m_command.arguments);
    for (auto parameter = parameters.GetFirstParam(); parameter; parameter = parameters.GetNextParam()) {
        if (parameter->name != "launchNolv")
            continue;
        if (parameter->value.IsEmpty())
            break;
        WriteProgramLog(LogInformation, "--KVL Cmd: login--");
        m_frameMgr->SendMessage(WM_LAUNCHBRIDGE, 0, reinterpret_cast<LPARAM>(&parameter->value));
        isLaunched = true;
    }
    return isLaunched;
}

void CqoApp::FailStart(const char* logLine)
{
    WriteProgramLog(LogError, logLine);
    CloseSplash();
    _qoSetErrCode(StartFailedText);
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
            if (frame->IsWindowVisible())
                frame->RefreshCommandState();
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
    constexpr int HelpAddress = 23;
    char text[1024] = {};
    CLinkUrl link;
    if (!QOSGetUserInfo(HelpAddress, text, sizeof text - 1, AppValues().Identity().id) || !link.Parse(text))
        return;
    if (auto* frame = m_frameMgr ? m_frameMgr->GetActiveMainFrame() : nullptr)
        frame->OpenUrl(MakeHelpAddress(link.GetPath(), link.GetQuery()));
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
    m_services->recentSymbols.Write();
    m_services->fonts.Release();
    CloseSplash();
    m_services->qocMgr.LaunchPendingUpgrade(m_upgradeInstaller);
    FiniExcelServer();
    QOLogFini();
    auto result = CWinApp::ExitInstance();
    MarkTime("logs written");
    PrintTimes("from the end of work to the end of the program");
    return m_exitCode ? m_exitCode : result;
}
