/*
 * Keeps the user's symbol lists alike here and in his cloud, by merging both with a base, the
 * result of the last sync. DoSync schedules a run: Fetch gets the cloud's copy, Merge joins it
 * with the local file and stores the result if the cloud needs it, and Adopt writes it here. A
 * conflict or an edit made meanwhile leads back to Fetch. Finish ends the run, saves the state and
 * tells the listener. InitQOCloud has to come first, since DoSync refuses without its files and
 * authorization.
 */
#include "libs/qoCloud/QOCloud.h"

#include "libs/qoCloud/CloudDialogs.h"
#include "libs/qoUtil/UserFile.h"
#include "platform/dlg/modal.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

namespace {

constexpr const char* ListName = "SymbolList.xml";
constexpr int MostAttempts = 5;
constexpr std::size_t MostCopies = 20;

}

CQOCloud::CQOCloud() = default;
CQOCloud::~CQOCloud()
{
    FiniQOCloud();
}

// The user is asked only here, but the authorization is kept as a plain pointer and must stay
// alive while DoSync may be called.
int CQOCloud::InitQOCloud(ICloudUserInfo* user, IWVCloudAuth* authorization)
{
    m_userFolder = user->GetUserPath();
    m_folder = m_userFolder + "\\Cloud";
    m_historyFolder = m_folder + "\\" + user->GetHistoryName();
    m_authorization = authorization;
    m_files = std::make_unique<CloudFiles>();
    m_bLogin = true;
    Load();
    return 1;
}

void CQOCloud::FiniQOCloud()
{
    m_files.reset();
    // A run cut off here may not reach Finish. If m_isRunning stayed set, DoSync would only note
    // further requests and start nothing.
    m_bLogin = m_isRunning = m_isDue = false;
}

void CQOCloud::RemoveCloudSyncEvent(IQOCloudSyncEvent* listener)
{
    if (m_listener == listener)
        m_listener = nullptr;
}

// ---- Synchronisation ----------------------------------------------------------------------------------------------

int CQOCloud::DoSync(int type, int)
{
    if (type != CloudSymbolLists || !m_bLogin || !m_files || !m_authorization || !m_authorization->IsAuthorized())
        return 0;
    if (m_isRunning) {
        // However many requests come during a run, one more run follows it.
        m_isDue = true;
        return 1;
    }
    m_isRunning = true;
    m_attempts = 0;
    m_files->CallLater([this] { Fetch(); });
    return 1;
}

void CQOCloud::Fetch()
{
    // A dialog may be editing the lists, and would write over what comes now.
    if (!GetModalWindows().empty())
        return m_files->CallLater([this] { Fetch(); });
    // Counts the attempts of one run: after five the sixth fails. Waiting for a dialog to close
    // isn't counted.
    bool isAsked = ++m_attempts <= MostAttempts && m_files->Fetch(ListName, [this](std::optional<CloudCopy> copy) {
        copy ? Merge(*copy) : Finish(CloudFailed);
    });
    if (!isAsked)
        Finish(CloudFailed);
}

// Another user's cloud lacks these lists because he never had them, not because he has deleted them.
CString CQOCloud::GetBaseFile() const
{
    std::string owner = CloudFiles::GetOwner().Std();
    // Leaves only letters and digits, which can stand in a file name: "a.b@c" becomes "abc".
    std::erase_if(owner, [](unsigned char sign) { return !std::isalnum(sign); });
    return m_folder + "\\SymbolList-" + CString(owner) + ".xml";
}

void CQOCloud::Merge(const CloudCopy& theirs)
{
    m_mine = ReadWholeFile(GetListFile()).value_or("");
    // A missing or empty file means no lists, while one that can't be read gives no value and
    // stops the merge below.
    auto mine = m_mine.empty() ? NamedLists() : ReadSymbolListFile(m_mine);
    auto others = theirs.version ? ReadSymbolListFile(theirs.content) : NamedLists();
    if (!mine || !others || (mine->empty() && others->empty()))
        return Finish(CloudFailed); // unreadable lists are neither replaced nor spread
    // Without a file in the cloud, or here, none was deleted on purpose.
    auto base = theirs.version && !mine->empty()
        ? ReadSymbolListFile(ReadWholeFile(GetBaseFile()).value_or("")).value_or(NamedLists())
        : NamedLists();
    // The base tells a deletion from an addition: a list that the cloud has and this side lacks
    // was deleted here if the base has it, and is new there if not.
    auto lists = MergeLists(base, *mine, *others);
    // Without a change the text stays byte for byte, so that Adopt sees nothing to write.
    auto merged = lists == *mine ? m_mine : ReplaceSymbolLists(m_mine, lists);
    if (lists == *others)
        return Adopt(merged, theirs.version);
    // Passes on the version that was merged, so that a copy stored by another device meanwhile
    // gives a conflict and a new merge instead of being overwritten. The callback holds its own
    // copy of the text, as this method has returned by then.
    bool isAsked = m_files->Store(ListName, { theirs.version, merged }, [=, this](auto outcome, int version) {
        if (outcome == CloudFiles::Outcome::Stored)
            Adopt(merged, version);
        else if (outcome == CloudFiles::Outcome::Conflict)
            Fetch();
        else
            Finish(CloudFailed);
    });
    if (!isAsked)
        Finish(CloudFailed);
}

void CQOCloud::Adopt(const std::string& merged, int version)
{
    if (!GetModalWindows().empty() || ReadWholeFile(GetListFile()).value_or("") != m_mine)
        return Fetch(); // the user has changed them meanwhile
    bool isChanged = merged != m_mine;
    // The former lists go into the history first; if that fails they aren't overwritten.
    if (isChanged && (!KeepInHistory(m_mine) || !WriteWholeFile(GetListFile(), merged)))
        return Finish(CloudFailed);
    // The base is written after the lists. The other way round, a failed write of the lists would
    // make new ones from the cloud look deleted here, and the next run would delete them there.
    if (!CreateFolder(m_folder) || !WriteWholeFile(GetBaseFile(), merged))
        return Finish(isChanged ? CloudChanged : CloudFailed); // merging without it loses nothing
    m_lastUpdate = FormatText("%d", version);
    Finish(isChanged ? CloudChanged : CloudUnchanged);
}

void CQOCloud::Finish(CloudResult result)
{
    m_isRunning = false;
    m_setting.hasLastSyncFailed = result == CloudFailed;
    if (result != CloudFailed)
        m_setting.lastSync = CTime::GetCurrentTime().Format("%Y/%m/%d %H:%M:%S");
    Save();
    // Both flags are cleared before DoSync, so that it schedules a new run instead of noting the
    // request again.
    bool isDue = std::exchange(m_isDue, false);
    if (isDue)
        DoSync(CloudSymbolLists, 0);
    if (m_listener)
        m_listener->OnSyncResult(CloudSymbolLists, result); // which may end this object
}

// ---- History ------------------------------------------------------------------------------------------------------

bool CQOCloud::KeepInHistory(const std::string& content)
{
    // Nothing to keep counts as success, or a user without a local file could never adopt the
    // cloud's lists.
    if (content.empty())
        return true;
    CString name = CTime::GetCurrentTime().Format("%Y%m%d-%H%M%S"), path;
    // Copies made within the same second get -00, -01 and so on, so none replaces another.
    for (int i = 0; path.IsEmpty() || PathFileExists(path); ++i)
        path = m_historyFolder + "\\" + name + FormatText("-%02d.xml", i).c_str();
    if (!CreateFolder(m_historyFolder) || !WriteWholeFile(path, content))
        return false;
    auto names = ListHistory();
    // The names come newest first, so those from index 20 on are the oldest.
    for (std::size_t i = MostCopies; i < names.size(); ++i)
        DeleteFile(m_historyFolder + "\\" + names[i]);
    return true;
}

std::vector<CString> CQOCloud::ListHistory() const
{
    std::vector<CString> names;
    CFileFind find;
    for (BOOL more = find.FindFile((m_historyFolder + "\\*.xml").Std()); more;) {
        // FindNextFile has to come before GetFileName, and tells whether another file follows; the
        // last one is therefore still listed.
        more = find.FindNextFile();
        names.push_back(find.GetFileName());
    }
    // The names begin with date and time in fixed width, so their order as text is their order in
    // time.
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
    // Read before KeepInHistory, which adds a copy and may delete this very one if it was the
    // oldest of 20.
    auto former = ReadWholeFile(m_historyFolder + "\\" + name);
    auto lists = former ? ReadSymbolListFile(*former) : std::nullopt;
    if (!lists || lists->empty() || !KeepInHistory(ReadWholeFile(GetListFile()).value_or(""))
        || !WriteWholeFile(GetListFile(), *former))
        return false;
    // The base stays as it was, so the next sync treats the restored lists like an edit by the
    // user.
    if (m_listener)
        m_listener->OnSyncResult(CloudSymbolLists, CloudChanged);
    return true;
}

// ---- Settings -----------------------------------------------------------------------------------------------------

void CQOCloud::DoSyncDlg(CWnd* parent)
{
    CloudSettingsDlg(*this, parent).DoModal();
}

void CQOCloud::DoSyncHistDlg(CWnd* parent)
{
    CloudHistoryDlg(*this, parent).DoModal();
}

void CQOCloud::Load()
{
    XmlDocument document;
    // Without a readable file the members keep the values they have.
    if (!LoadUserFile(document, m_folder + "\\cloud.xml"))
        return;
    auto root = document.GetRoot();
    m_isFirstLogin = root.GetAttributeInt("FirstLogin", 1) != 0;
    m_setting.areListsSynced = root.GetAttributeInt("SyncLists") != 0;
    m_setting.hasLastSyncFailed = root.GetAttributeInt("Failed") != 0;
    m_setting.lastSync = root.GetAttribute("LastSync");
    m_lastUpdate = root.GetAttribute("LastUpdate");
}

int CQOCloud::Save()
{
    XmlDocument document;
    auto root = document.CreateRoot("Cloud");
    root.SetAttribute("FirstLogin", m_isFirstLogin);
    root.SetAttribute("SyncLists", m_setting.areListsSynced);
    root.SetAttribute("Failed", m_setting.hasLastSyncFailed);
    root.SetAttribute("LastSync", m_setting.lastSync);
    root.SetAttribute("LastUpdate", m_lastUpdate);
    // Non-zero only when both the folder and the file could be written.
    return CreateFolder(m_folder) && document.SaveFile(m_folder + "\\cloud.xml", "utf-8");
}
