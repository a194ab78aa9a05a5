/*
 * Ties a user's folder to two FileSync objects, one for symbol lists and one for alerts, and keeps
 * the settings and the history of replaced lists beside them. InitQOCloud must come first: it sets
 * the paths, builds both objects and loads the settings. DoSync only starts an exchange; its
 * result arrives later in OnSyncEnd, which saves the state of the lists and then tells the
 * listener. FiniQOCloud closes an open dialog and drops both objects.
 */
#include "libs/cloud/QOCloud.h"

#include "libs/cloud/AlertListFile.h"
#include "libs/cloud/CloudDialogs.h"
#include "libs/files/UserFile.h"
#include "libs/symbols/FirstLists.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

namespace {

constexpr std::size_t MostCopies = 20;
constexpr const char *ListsName = "SymbolList", *AlertsName = "AlertList";

}

CQOCloud::CQOCloud() = default;
CQOCloud::~CQOCloud()
{
    FiniQOCloud();
}

void CQOCloud::ForgetLastSync(const CString& userFolder)
{
    for (auto* name : { ListsName, AlertsName })
        FileSync::ForgetLast(userFolder, name);
    // The first lists count as known to all his programs. Left in place, they could still make a
    // list that the cloud lacks pass for deleted.
    DeleteFile(GetFirstListsFile(userFolder + "\\Data"));
}

int CQOCloud::InitQOCloud(ICloudUserInfo* user, IWVCloudAuth* authorization)
{
    // Folder and owner are set before the two FileSyncs, which are given both, and before Load,
    // which builds the name of the setting file from them.
    m_userFolder = user->GetUserPath();
    m_owner = CloudFiles::GetOwner();
    m_folder = m_userFolder + "\\Cloud";
    m_historyFolder = m_folder + "\\" + user->GetHistoryName();
    m_authorization = authorization;
    m_lists = std::make_unique<FileSync>(
        CloudFormat { ListsName, ReadSymbolListFile, ReplaceSymbolLists, GetFirstListsFile(m_userFolder + "\\Data") },
        m_userFolder, m_owner, [this] { return StoreLists(); }, [this](auto& former) { return KeepInHistory(former); },
        [this](auto result) { OnSyncEnd(CloudSymbolLists, result); });
    // Alerts have no edits to store beforehand and no history, so both callbacks simply agree.
    m_alerts = std::make_unique<FileSync>(
        CloudFormat { AlertsName, ReadAlertListFile, ReplaceAlerts, {} }, m_userFolder, m_owner, [] { return true; },
        [](auto&) { return true; }, [this](auto result) { OnSyncEnd(CloudAlerts, result); });
    m_bLogin = true;
    Load();
    return 1;
}

void CQOCloud::FiniQOCloud()
{
    // The dialogs were given this object, so an open one is told to end before anything is
    // dropped. The lock yields null when none is open.
    if (auto dialog = m_dialog.lock())
        dialog->EndDialog(IDCANCEL);
    m_lists.reset();
    m_alerts.reset();
    m_bLogin = false;
}

void CQOCloud::RemoveCloudSyncEvent(IQOCloudSyncEvent* listener)
{
    if (m_listener == listener)
        m_listener = nullptr;
}

// ---- Synchronisation ----------------------------------------------------------------------------------------------

int CQOCloud::DoSync(int type)
{
    auto* sync = type == CloudSymbolLists ? m_lists.get() : type == CloudAlerts ? m_alerts.get() : nullptr;
    bool hasCloud = !CloudFiles::GetOwner().IsEmpty(); // salespeople may have no account of their own
    if (!sync || !hasCloud || !m_bLogin || !m_authorization || !m_authorization->IsAuthorized())
        return 0;
    sync->Start();
    return 1;
}

void CQOCloud::OnSyncEnd(int type, CloudResult result)
{
    if (type == CloudSymbolLists) {
        m_setting.hasLastSyncFailed = result == CloudFailed;
        if (result != CloudFailed) {
            m_setting.lastSync = CTime::GetCurrentTime().Format("%Y/%m/%d %H:%M:%S");
            // Without a version from the cloud, the last known one stays.
            if (!m_lists->GetVersion().IsEmpty())
                m_lastUpdate = m_lists->GetVersion();
        }
        Save();
    }
    if (m_listener)
        m_listener->OnSyncResult(type, result); // which may end this object
}

bool CQOCloud::StoreLists()
{
    return !m_listener || m_listener->StoreLists();
}

// ---- History ------------------------------------------------------------------------------------------------------

bool CQOCloud::KeepInHistory(const std::string& content)
{
    if (content.empty())
        return true;
    CString name = CTime::GetCurrentTime().Format("%Y%m%d-%H%M%S"), path;
    // The empty path forces a first round, so 00 is tried first; a second copy within the same
    // second gets 01.
    for (int i = 0; path.IsEmpty() || PathFileExists(path); ++i)
        path = m_historyFolder + "\\" + name + FormatText("-%02d.xml", i).c_str();
    if (!CreateFolder(m_historyFolder) || !WriteWholeFile(path, content))
        return false;
    // The new copy is already among these names, and the newest come first, so what lies past the
    // 20th is the oldest.
    auto names = ListHistory();
    for (std::size_t i = MostCopies; i < names.size(); ++i)
        DeleteFile(m_historyFolder + "\\" + names[i]);
    return true;
}

std::vector<CString> CQOCloud::ListHistory() const
{
    std::vector<CString> names;
    CFileFind find;
    for (BOOL more = find.FindFile((m_historyFolder + "\\*.xml").Std()); more;) {
        // CFileFind knows a file's name only after FindNextFile, whose result tells of further
        // ones; the last file is therefore still taken.
        more = find.FindNextFile();
        names.push_back(find.GetFileName());
    }
    // The names begin with date and time in fixed width, so descending text order is newest first.
    std::ranges::sort(names, std::greater());
    return names;
}

std::optional<NamedLists> CQOCloud::ReadHistory(const CString& name) const
{
    auto content = ReadWholeFile(m_historyFolder + "\\" + name);
    return content ? ReadSymbolListFile(*content) : std::nullopt;
}

bool CQOCloud::Restore(const CString& name)
{
    // Read into memory before anything is written, since KeepInHistory may delete this very copy
    // as the oldest.
    auto former = ReadWholeFile(m_historyFolder + "\\" + name);
    auto lists = former ? ReadSymbolListFile(*former) : std::nullopt;
    // The order matters. Unsaved edits go into the list file first, so that its copy in the
    // history holds them, and the file is replaced only once that copy is written. A copy without
    // lists is refused.
    if (!lists || lists->empty() || !StoreLists() || !KeepInHistory(ReadWholeFile(GetListFile()).value_or(""))
        || !WriteWholeFile(GetListFile(), *former))
        return false;
    if (m_listener)
        m_listener->OnSyncResult(CloudSymbolLists, CloudChanged);
    return true;
}

// ---- Settings -----------------------------------------------------------------------------------------------------

void CQOCloud::DoSyncDlg(CWnd* parent)
{
    Run(std::make_shared<CloudSettingsDlg>(*this, parent));
}

void CQOCloud::DoSyncHistDlg(CWnd* parent)
{
    Run(std::make_shared<CloudHistoryDlg>(*this, parent));
}

// The quotes may sign in anew meanwhile, which ends this object.
void CQOCloud::Run(std::shared_ptr<CDialog> dialog)
{
    // The member is weak; the parameter keeps the dialog alive through DoModal, after which no
    // member is touched.
    m_dialog = dialog;
    dialog->DoModal();
}

// One client and one user of the quotes belong together from his first login on. Any further one may be somebody else.
bool CQOCloud::IsFurtherClient() const
{
    auto listsOf = [](const CString& userFolder, const CString& owner) {
        return CFileFind().FindFile((userFolder + "\\Cloud\\" + ListsName + "-" + owner + ".xml").Std()) != 0;
    };
    // A record of his lists in this folder means that he has exchanged them here before.
    if (listsOf(m_userFolder, m_owner))
        return false;
    CFileFind users;
    bool isAtHomeElsewhere = false;
    for (BOOL more = users.FindFile((GetFolderOf(m_userFolder) + "\\*").Std()); more && !isAtHomeElsewhere;) {
        more = users.FindNextFile();
        isAtHomeElsewhere = listsOf(users.GetFilePath(), m_owner);
    }
    // A further client is one whose record lies in a neighbouring user folder, or who finds
    // somebody else's here. With no such record he counts as the first.
    return isAtHomeElsewhere || listsOf(m_userFolder, "*");
}

void CQOCloud::Load()
{
    auto file = GetSettingFile();
    if (!PathFileExists(file)) {
        file = m_folder + "\\cloud.xml"; // of an earlier version, which had one for all clients
        if (IsFurtherClient()) {
            m_isFirstLogin = false;
            // The defaults leave both syncs off, and the shared file isn't read, so he doesn't
            // inherit what another client has agreed to.
            m_setting = {};
            return;
        }
    }
    XmlDocument document;
    if (!LoadUserFile(document, file))
        return;
    auto root = document.GetRoot();
    m_isFirstLogin = root.GetAttributeInt("FirstLogin", 1) != 0;
    m_setting.areListsSynced = root.GetAttributeInt("SyncLists") != 0;
    m_setting.areAlertsSynced = root.GetAttributeInt("SyncAlerts") != 0;
    m_setting.hasLastSyncFailed = root.GetAttributeInt("Failed") != 0;
    m_setting.lastSync = root.GetAttribute("LastSync");
    m_lastUpdate = root.GetAttribute("LastUpdate");
}

int CQOCloud::Save()
{
    // Without an owner, the file name would belong to no client.
    if (m_owner.IsEmpty())
        return 0;
    XmlDocument document;
    auto root = document.CreateRoot("Cloud");
    root.SetAttribute("FirstLogin", m_isFirstLogin);
    root.SetAttribute("SyncLists", m_setting.areListsSynced);
    root.SetAttribute("SyncAlerts", m_setting.areAlertsSynced);
    root.SetAttribute("Failed", m_setting.hasLastSyncFailed);
    root.SetAttribute("LastSync", m_setting.lastSync);
    root.SetAttribute("LastUpdate", m_lastUpdate);
    auto file = GetSettingFile();
    auto content = document.ToBytes("utf-8");
    // An unchanged file isn't written again and counts as saved.
    return ReadWholeFile(file) == content || (CreateFolder(m_folder) && WriteWholeFile(file, content));
}
