/*
 * Runs the user's synchronisation between login and logout, along two separate paths: m_cloud
 * exchanges the files of lists and alerts, and the service that GetListService finds exchanges the
 * lists with the broker. OnTradeLogin starts both and OnCloudLogout ends both. SyncFile begins a
 * synchronisation through m_cloud, and OnSyncResult takes its outcome and announces changed data
 * to the rest of the program. MustWaitForLists holds the end of the program back for a while so
 * that the last edits can be stored.
 */
#include "host/cloud/CloudSync.h"

#include "libs/alerts/AlertMgr.h"
#include "libs/cloud/CloudFiles.h"
#include "libs/login/QOSProxy.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "services/LoginItems.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

REGISTER_FEATURE(CCloudSyncEventImp)

namespace {

constexpr UINT SyncLists = 6293, SyncHistory = 6408, SyncSettings = 26094;
constexpr UINT AlertsText = 64153;

const char* GetFileName(int type)
{
    return type == CloudAlerts ? "AlertList.xml" : "SymbolList.xml";
}

// Null without a hub, or when its attached object is of another class, so callers must test the
// result.
CCloudeSvc* GetListService()
{
    auto* hub = GetSymbolHub();
    return hub ? dynamic_cast<CCloudeSvc*>(hub->GetAttachedObject()) : nullptr;
}

}

BEGIN_MESSAGE_MAP(CCloudSyncEventImp, CFrameMgrFeature)
ON_COMMAND(SyncLists, OnSyncLists)
ON_UPDATE_COMMAND_UI(SyncLists, OnUpdateCommand)
ON_COMMAND_RANGE(SyncHistory, SyncHistory, OnCommand)
ON_COMMAND_RANGE(SyncSettings, SyncSettings, OnCommand)
ON_UPDATE_COMMAND_UI(SyncHistory, OnUpdateCommand)
ON_UPDATE_COMMAND_UI(SyncSettings, OnUpdateCommand)
END_MESSAGE_MAP()

CString CCloudUserInfoImp::GetAppID()
{
    return AppValues().Identity().id;
}
CString CCloudUserInfoImp::GetUserID()
{
    return GetUserItem(UserItem::FullId);
}
CString CCloudUserInfoImp::GetLangCode()
{
    return AppValues().Identity().language;
}
CString CCloudUserInfoImp::GetUserPath()
{
    return Services().GetConfig()->GetUserFolder();
}

// ---- Its life -----------------------------------------------------------------------------------------------------

bool CCloudSyncEventImp::InitCloud()
{
    // A second call starts afresh instead of leaving the former cloud subscribed. The new one gets
    // the addresses of m_user and m_authorization, which must stay in place as long as it lives.
    FiniCloud();
    m_cloud = std::make_unique<CQOCloud>();
    m_authorization.isAuthorized = 1;
    m_cloud->InitQOCloud(&m_user, &m_authorization);
    m_cloud->AddCloudSyncEvent(this);
    return true;
}

void CCloudSyncEventImp::FiniCloud()
{
    if (m_cloud)
        m_cloud->RemoveCloudSyncEvent(this);
    m_cloud.reset();
}

std::unique_ptr<ICloudListService> CCloudSyncEventImp::CreateCloudListService()
{
    // Passed as a function, so the service asks for the folder when it names a file and follows a
    // change of user.
    return std::make_unique<CCloudeSvc>([] { return Services().GetConfig()->GetUserFolder(); });
}

void CCloudSyncEventImp::OnTradeLogin()
{
    InitCloud();
    // Must precede SyncFile, which reads the sync settings to decide whether the lists take part.
    if (m_cloud->GetFirstLogin())
        m_cloud->SetIsSyncUserList(true);
    SyncFile(CloudSymbolLists, 0);
    SyncFile(CloudAlerts, 0);
    if (auto* lists = GetListService())
        lists->DnLoadSymbolList();
}

bool CCloudSyncEventImp::TellWhenListsEnd(HWND window)
{
    auto* lists = GetListService();
    return lists && lists->TellWhenEnded(window);
}

bool CCloudSyncEventImp::MustWaitForLists()
{
    constexpr std::chrono::seconds Patience(5); // no window shows any more that the program runs
    auto* lists = GetListService();
    // Meant to be asked repeatedly: the first call that finds changes under way sets the limit,
    // and later ones keep it. If that was at 0 s, a call at 4.9 s still returns true and one at 5
    // s false, even with the answer outstanding.
    if (!lists || !lists->StoreLastChanges())
        return false;
    auto now = std::chrono::steady_clock::now();
    if (!m_endOfPatience)
        m_endOfPatience = now + Patience;
    return now < *m_endOfPatience;
}

void CCloudSyncEventImp::OnCloudLogout()
{
    // Clear writes unstored edits to their owner's file before it empties the lists.
    FiniCloud();
    if (auto* lists = GetListService())
        lists->Clear();
}

// ---- Synchronisation ----------------------------------------------------------------------------------------------

void CCloudSyncEventImp::FollowUser()
{
    // Needs m_cloud and may replace it, so references into the former cloud are void afterwards;
    // SyncFile fetches its settings after this call. While the owner is empty, a moved user folder
    // alone brings a new cloud.
    auto owner = CloudFiles::GetOwner();
    if (m_cloud->GetUserFolder() != m_user.GetUserPath() || (!owner.IsEmpty() && owner != m_cloud->GetOwner()))
        InitCloud();
}

bool CCloudSyncEventImp::SyncFile(int type, int flag)
{
    if (!m_cloud || (type != CloudSymbolLists && type != CloudAlerts))
        return false;
    FollowUser();
    WriteProgramLog(LogInformation, "Sync Start : %s", GetFileName(type));
    m_cloud->Save();
    auto& setting = m_cloud->GetISyncSetting();
    return (type == CloudAlerts ? setting.areAlertsSynced : setting.areListsSynced) && m_cloud->DoSync(type);
}

CString CCloudSyncEventImp::GetCloudListUpdate()
{
    return m_cloud ? m_cloud->GetSymbolListLastUpdate() : CString();
}

bool CCloudSyncEventImp::StoreLists()
{
    auto* lists = GetSymbolLists();
    // True also when there is nothing to save; false comes from SaveSymbolList alone.
    return !lists || !lists->HasUnsavedLists() || lists->SaveSymbolList();
}

void CCloudSyncEventImp::OnSyncResult(int type, int result)
{
    if (result == CloudFailed) {
        WriteProgramLog(LogError, "%s --> Sync Fail!", GetFileName(type));
        bool isLoggedIn = CloudFiles::GetOwner() == m_cloud->GetOwner(); // else his next login makes up for it
        if (auto* notices = GetHost<INoticeHost>(); notices && isLoggedIn)
            notices->ShowCloudNotice(
                GetString(type == CloudAlerts ? AlertsText : texts::OwnSymbols) + " " + GetString(texts::SyncFailed));
        return;
    }
    if (type == CloudAlerts) {
        if (auto* alerts = GetMgrAlert(); alerts && result == CloudChanged) {
            alerts->AlertParamUpdate();
            QOSCall("", -1, QOSC_AlertParameters);
        }
        return;
    }
    WriteProgramLog(LogInformation,
        result == CloudChanged ? "雲端自選股同步成功!!(Res_Changed)" : "雲端自選股同步成功!!(Res_NoChanged)");
    // A failure has returned above, so the first login stays marked until the lists have got
    // through once.
    if (m_cloud->GetFirstLogin()) {
        m_cloud->SetFirstLogin(false);
        m_cloud->Save();
    }
    if (result == CloudChanged) {
        if (auto* lists = GetSymbolLists())
            lists->UpdateQOSymbolList(); // at once: the next key may edit and save them
        QOSCall("", -1, QOSC_UserLists, "ListCntChange");
    }
}

// ---- Commands -----------------------------------------------------------------------------------------------------

void CCloudSyncEventImp::OnSyncLists()
{
    // Takes the same path as an edit: the service fetches the broker's lists, merges them with the
    // local ones and uploads the result if it differs.
    if (auto* lists = GetListService())
        lists->UpLoadSymbolList();
}

void CCloudSyncEventImp::OnCommand(UINT id)
{
    CSingleDBChecker checker;
    auto* parent = CWnd::GetActiveWindow();
    if (!m_cloud || !checker.Check(parent))
        return;
    FollowUser();
    if (id == SyncHistory)
        m_cloud->DoSyncHistDlg(parent);
    else
        m_cloud->DoSyncDlg(parent);
}
