/*
 * Sets up the lists, titles and services of the symbol hub, and moves them to the right user and
 * folder at each login. Init creates the objects and loads them for the user known at the start.
 * OnLoggedIn then refreshes rights and lists, switches the folder through UseUserFolder and loads
 * again what lies in it, so the order of its steps matters. InitSymbolListMgr is shared by both
 * and by ReloadUserFiles, and reads from whatever folder the config names at that moment.
 * OnLoginCommand reloads single parts when the login service reports a change.
 */
#include "services/StockMgr.h"

#include "libs/alerts/AlertMgr.h"
#include "libs/files/Folders.h"
#include "libs/files/RcFile.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/file/registry.h"
#include "platform/xml/dom.h"
#include "services/LoginControl.h"
#include "services/LoginItems.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrGx2.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/SymbolSearch.h"
#include "util/SysParam.h"

// The start of the symbol hub, and what it does after each login.

namespace {

constexpr int HostSize = 260;
constexpr UINT LastDefaultSymbolText = 47276;
constexpr UINT AddinProgramIdText = 47301;
constexpr UINT CloudListsId = 9701;
constexpr int InfoTables[] = { 1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 9, 17, 21, 22, 14, 15, 24, 26, 28, 29, 30, 36 };

constexpr int AlertListFile = 4; // of the cloud

constexpr int InitRuleVersion = 1;
constexpr int InitRuleFiles[] = { 2245, 2247, 2248, 2249 }; // system files that version 1 brings anew

void ResetInitRuleFiles()
{
    for (auto id : InitRuleFiles) {
        // Ids without a file name are passed over.
        if (auto name = qoRcMapIDToFileName(id); !name.IsEmpty())
            qoRcDoResetSysFileByName(name);
    }
}

}

// The objects are made before the checks that can return 0, so a failed start leaves them in place
// until Term releases them. Hosts that aren't there leave their member null, which is why later
// code tests the news cage, play list and cloud service before use.
int CStockMgr::Init()
{
    m_symbolLists = std::make_unique<CQOSymbolListMgr>();
    // The search gets a plain pointer and doesn't own the lists; Term takes it back before they
    // go.
    SetSearchedLists(m_symbolLists.get());
    m_titles = std::make_unique<CQOTitleMgr>();
    if (auto* news = GetHost<INewsHost>())
        m_newsCage = news->CreateNewsCage();
    if (auto* files = GetHost<IUserFilesHost>())
        m_autoPlayList = files->CreateAutoPlayList();
    if (auto* cloud = GetHost<ICloudHost>())
        m_cloudLists = cloud->CreateCloudListService();
    char text[HostSize];
    // The size passed is one less than the buffer, which leaves room for a final zero.
    if (!QOSGetHtmlHost(text, sizeof text - 1))
        return 0;
    m_strHtmlServer = text;
    m_strUserId = GetUserItem(UserItem::FullId);
    if (m_strUserId.IsEmpty())
        return 0;
    InitSymbolListMgr();
    CStockAttr::DebugStart(); // this and the next prepare a live service
    CStockAttr::SetSpreadInfo();
    for (auto table : InfoTables)
        CStockKey::AddInfoData(table);
    if (m_newsCage)
        m_newsCage->LoadCategories();
    if (auto* alerts = GetMgrAlert())
        alerts->GetNewStockKey();
    if (auto* parameters = Services().GetSysParam(); parameters && parameters->CheckColorSections()) {
        parameters->SaveAndNotify();
        QOSCall("", -1, QOSC_Colors);
    }
    return 1;
}

// Can run many times. Whoever changes the user folder has to do so before calling this, or the
// files of the previous one are loaded.
int CStockMgr::InitSymbolListMgr()
{
    auto* config = Services().GetConfig();
    if (!config || !m_symbolLists || !m_titles)
        return 0;
    auto folder = config->GetUserDataFolder();
    CStringArray symbols;
    // The default symbols are string resources with consecutive ids, both ends included. Ids
    // without a text are left out.
    for (auto id = texts::FirstDefaultSymbol; id <= LastDefaultSymbolText; ++id) {
        CString symbol;
        if (symbol.LoadString(id))
            symbols.Add(symbol);
    }
    if (!m_symbolLists->Init(folder, symbols) || !m_titles->Init(folder))
        return 0;
    m_titles->InitVersion();
    qoStockSetValueFile(folder + "\\StockValues.db");
    // Mode 1 means that the user has chosen the exchanges. They are joined by commas without one
    // in front: 3 and 5 give "3", then "3,5".
    if (auto* parameters = Services().GetSysParam(); parameters && parameters->GetUserDefExchMode() == 1) {
        CUIntArray exchanges;
        parameters->GetUserDefExch(exchanges);
        CString ids;
        for (auto exchange : exchanges)
            ids += (ids.IsEmpty() ? "" : ",") + CString(FormatText("%u", exchange));
        m_symbolLists->SetUseUserDefExch(1);
        m_symbolLists->UpdateDefaultExch(ids);
    }
    GetSymbolTableMgr()->SetSearchOrder(GetUserExchangeOrder());
    // A failure here also leaves the play list unloaded.
    if (m_cloudLists && !m_cloudLists->Create(this, CloudListsId))
        return 0;
    if (m_autoPlayList)
        m_autoPlayList->Load(folder);
    return 1;
}

// Runs after the exchange rights have been reloaded and before the windows hear of the login. It
// is also reached when the same user comes back, so whatever depends on a change of user is
// compared first.
void CStockMgr::OnLoggedIn()
{
    auto* config = Services().GetConfig();
    char text[HostSize];
    // If the service names no host, the one known so far stays in use.
    if (QOSGetHtmlHost(text, sizeof text - 1))
        m_strHtmlServer = text;
    // The logout keeps m_strUserId, so this is true only for somebody else. An empty id counts as
    // no answer and changes nothing.
    if (auto user = GetUserItem(UserItem::FullId); !user.IsEmpty() && user != m_strUserId) {
        m_strUserId = user;
        if (!IsTradeLoginMode()) // else he has just signed in there
            GetMgrGx2()->LogoutAll(); // the last user may have gone on trading without quotes
        RefreshSalesAuthorization(0); // the customers of the last user are not his
        m_bSalesAuthValid = 1; // nor is a refusal
    }
    if (m_symbolLists) {
        GetSymbolTableMgr()->InitAuthorizedExch();
        GetSymbolTableMgr()->SetSearchOrder(GetUserExchangeOrder());
        m_symbolLists->ReLoadDefaultExch();
        m_symbolLists->UpdateQOSymbolList();
        // Remembered in the member because OnLoggedOut needs it to know whether there are extra
        // lists to remove.
        m_features = GetExtraValue("Features");
        if (!m_features.IsEmpty())
            m_symbolLists->AddExtraQOInfo(m_features);
    }
    LoadExchAuthMap();
    RefreshVelMode();
    RefreshSalesAuthorization(2);
    if (m_cloudLists)
        m_cloudLists->SetSymbolListMgr(m_symbolLists.get());
    // Has to come before everything below that asks for the user data folder: the alerts, page
    // numbers, system files and the second loading of the lists.
    UseUserFolder();
    TellHost(&IAlertHost::InitAlertCentre); // with the hits in this user's folder
    if (config) {
        auto folder = config->GetUserDataFolder();
        qoRCSetPath(folder);
        qoRCFileInit(Services().GetQocMgr()->GetStart().languageCode);
        TellHost(&IUserFilesHost::LoadPageNumbers, folder);
        for (auto& own : { config->GetUserPageFolder(), config->GetUserLayoutFolder(), config->GetUserFavoriteFolder(),
                 config->GetUserRecentFolder(), folder })
            gfnBuildFolders(own);
        TellHost(&IPluginHost::ConnectCommandService, true);
        // The old container is copied before ApplyInitRule resets some of the system files, so
        // that the copy doesn't follow the reset.
        PrepareSystemFiles();
        ApplyInitRule();
        RegisterExcelAddinPath();
    }
    // The folder may be another one since UseUserFolder, so lists, titles and the play list are
    // loaded from there.
    InitSymbolListMgr();
    TellHost(&IPluginHost::ConnectCommandService, true);
    TellHost(&ISessionHost::LoadServerSettings);
    m_uiFunctions = GetExtraValue("UIFunc");
    // Depends on m_uiFunctions, which must be filled first.
    ReadRealTimeSort();
    TellHost(&IUserFilesHost::ShowHKUpdateCommand, IsHKUpdateEnabled());
    // Stores the new user and compares the old one in a single step: after A, a login of B gives
    // true, and a further login of B gives false.
    bool isOther = std::exchange(m_userOfTradeFiles, m_strUserId) != m_strUserId;
    if (DealMgr()->IsConnected()) // he has gone on trading, but the logout before has ended the cloud
        TellHost(&ICloudHost::OnTradeLogin);
    else if (isOther && config) // he may prepare orders before he signs in to trade
        ReloadTradeFiles();
}

// Needs the config and the lists that Init makes.
void CStockMgr::ReloadUserFiles()
{
    auto folder = Services().GetConfig()->GetUserDataFolder();
    qoRCSetPath(folder);
    Services().GetQocMgr()->ResetAlertFolders();
    TellHost(&IUserFilesHost::LoadPageNumbers, folder);
    TellHost(&IUserFilesHost::ReloadDefaults);
    // Goes back to the default exchanges first. InitSymbolListMgr turns the user's own on again if
    // the parameters still ask for them.
    m_symbolLists->SetUseUserDefExch(0);
    m_symbolLists->ReLoadDefaultExch();
    InitSymbolListMgr();
}

void CStockMgr::UseUserFolder()
{
    auto* config = Services().GetConfig();
    auto* parameters = Services().GetSysParam();
    // Without this setting the users share one folder, and neither parameters nor bars need to be
    // reloaded.
    if (!config || !parameters || !parameters->SaveSettingByAcc)
        return;
    config->SetUserFolderName(m_strUserId);
    // The folder name is set above, so this reads the new user's file. If that fails, the defaults
    // replace the values in memory, which would otherwise still be those of the previous user.
    if (!parameters->Load(config->GetUserDataFolder()))
        parameters->ResetDefaults();
    Services().GetQocMgr()->ResetAlertFolders();
    TellHost(&IUserFilesHost::ReloadDefaults);
    TellHost(&IUserFilesHost::RebuildCommandBars);
}

// Containers of system files as earlier versions left them: what they hold moves into the store, once.
void CStockMgr::PrepareSystemFiles()
{
    auto* config = Services().GetConfig();
    auto folder = config->GetUserDataFolder() + "\\";
    auto container = folder + "qoSysFile.dll", old = folder + "OldqoSysFile.dll";
    // There is one store for each language, so a change of language can find none although the
    // import has been done before.
    auto store = folder + "QoSysFileSQLite" + Services().GetQocMgr()->GetStart().languageCode + ".db";
    if (!PathFileExists(store)) {
        // An earlier import has renamed the container. For a store in another language it gets its
        // first name back, is read again, and is renamed once more below.
        if (!PathFileExists(container) && PathFileExists(old))
            MoveFile(old, container);
        qoCopyDllInfoToDB(container, store);
    }
    // TRUE lets the move replace an old container that is already there.
    if (PathFileExists(container))
        MoveFile(container, old, TRUE);
}

void CStockMgr::ApplyInitRule()
{
    auto file = Services().GetConfig()->GetUserDataFolder() + "\\InitRule.xml";
    if (PathFileExists(file)) {
        XmlDocument document;
        // A file that can't be read ends this as well, without a reset. Only a missing file or a
        // lower value goes on: 0 resets the files and writes 1, while 1 returns here.
        if (!document.LoadFile(file)
            || document.SelectNode("/Setting/InitRule").GetAttributeInt("value") >= InitRuleVersion)
            return;
    }
    // The reset comes before the new value is saved, so if the program ends in between, the next
    // login repeats it.
    ResetInitRuleFiles();
    XmlDocument document;
    auto rule = document.CreateRoot("Setting").AddChild("InitRule");
    rule.SetAttribute("ver", "1.0");
    rule.SetAttribute("value", InitRuleVersion);
    document.SaveFile(file, "utf-8", true);
}

// The data folder can differ from user to user, so the path is written again at each login.
void CStockMgr::RegisterExcelAddinPath()
{
    CRegKey addIns, key;
    if (addIns.Open(HKEY_CURRENT_USER, "Software\\Microsoft\\Office\\Excel\\Addins")
        && key.Create(addIns, GetString(AddinProgramIdText)))
        key.SetString("UserDataPath", Services().GetConfig()->GetUserDataFolder());
}

void CStockMgr::ReadRealTimeSort()
{
    // The name may stand anywhere in the text, at position 0 too, hence the comparison with >= 0.
    if (auto* parameters = Services().GetSysParam())
        parameters->SetRealTimeSort(m_uiFunctions.Find("RTSORT") >= 0);
}

// Deals with one reported change at a time; commands without a case are ignored here. OnQOSNotify
// passes the command on to the windows afterwards, when the reloaded data is in place.
void CStockMgr::OnLoginCommand(const QosCommand& command)
{
    auto* config = Services().GetConfig();
    CString text(command.text);
    switch (command.command) {
    case QOSC_SymbolLists:
    case QOSC_UserLists:
        if (m_symbolLists)
            m_symbolLists->UpdateQOSymbolList();
        if (text.CompareNoCase("TSSymbolList") < 0)
            TellHost(&ICloudHost::OnUserListsChanged, text);
        break;
    case QOSC_AlertParameters:
        if (auto* cloud = GetHost<ICloudHost>())
            cloud->SyncCloudFile(AlertListFile, 0);
        break;
    case QOSC_Titles:
        if (m_titles)
            m_titles->Update();
        break;
    case QOSC_SystemParameters:
        if (auto* parameters = Services().GetSysParam())
            parameters->Reload();
        // The flag comes from the login and not from the parameter file, so it is set again after
        // a reload.
        ReadRealTimeSort();
        break;
    case QOSC_PageNumbers:
        if (config)
            TellHost(&IUserFilesHost::LoadPageNumbers, config->GetUserDataFolder());
        break;
    case QOSC_Defaults:
        TellHost(&IUserFilesHost::ReloadDefaults);
        break;
    case QOSC_Configuration:
        // The part before the first comma names the program that is meant: "12,abc" concerns only
        // the one whose id is "12".
        if (!text.IsEmpty() && text.SpanExcluding(",") == GetApplicationId())
            TellHost(&IUserFilesHost::ReloadMainConfiguration);
        break;
    case QOSC_InitState: {
        TellHost(&ISessionHost::UpdateAppInitState);
        int state = 0;
        // The host hears of each such command, but the default exchanges are reloaded only if the
        // state can be read and is InitRefreshed.
        if (QOSGetAppInitState(&state) && state == InitRefreshed && m_symbolLists)
            m_symbolLists->ReLoadDefaultExch();
        break;
    }
    case QOSC_CloudLists:
        if (m_cloudLists)
            m_cloudLists->OnListsChanged();
        break;
    default:
        break;
    }
}
