/*
 * Remembers visited pages as link files in one folder, together with a list of their paths, newest
 * first, that is stored as numbered values and a count. AddDocument writes the link, removes older
 * entries for the same address or title, puts the new one in front and then thins out the folder.
 * Init must come before Load, and BuildMenu shows the list behind an anchor control.
 */
#include "app/frame/pagefiles/RecentFileMgr.h"

#include "app/App.h"
#include "libs/files/CheckFileName.h"
#include "libs/files/RegConfig.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "platform/file/file.h"
#include "platform/file/ini.h"
#include "platform/toolkit/bars/CommandBar.h"
#include "platform/xml/dom.h"
#include "services/StockMgr.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"

namespace {

constexpr UINT LinkExtensionText = 36032;
// Keeps the numbers in BuildMenu to one digit each, so that one key picks an entry.
constexpr int MostEntries = 9;
constexpr std::size_t MostLinkFiles = 100;
constexpr int FirstPassingModule = 8, LastPassingModule = 16;
constexpr const char* UserMacro = "[ZOLT.USER]";

const CConfig& Folders()
{
    return *Services().GetConfig();
}
CString GetValueName(std::size_t index)
{
    // Load and Save both go by this form; the newest entry is Recent0.
    return FormatText("Recent%d", index);
}

CString ReadLinkedAddress(const CString& path)
{
    XmlDocument document;
    // A link file that can't be loaded gives an empty address.
    return document.LoadFile(path) ? document.SelectNode("/Link/Param").GetAttribute("Url") : CString();
}

bool IsRemembered(const CqoDoc& document)
{
    // A page that still bears the loading text has no title of its own to be listed under.
    if (document.IsUntitledPage() || document.IsModuleStartPage()
        || document.GetTitle().CompareNoCase(GetString(texts::Loading)) == 0)
        return false;
    // Module kinds 8 to 16 are left out; 7 and 17 are still remembered.
    if (document.GetKind() == LinkModule)
        return document.GetModuleKind() < FirstPassingModule || document.GetModuleKind() > LastPassingModule;
    auto excluded = GetSiteSetting("UnlistedProvider");
    // The setting excludes addresses that contain it anywhere; when it is empty nothing is
    // excluded.
    return excluded.IsEmpty() || document.GetUrl().Find(excluded) < 0;
}

}

void CRecentFileMgr::Init(int count)
{
    m_entries.clear();
    // A count of 12 becomes 9, and a negative one 0, which keeps the list empty.
    m_capacity = static_cast<std::size_t>(std::clamp(count, 0, MostEntries));
    // Taken once, so that Load and Save go by the same account until the next Init.
    m_account = GetSymbolHub() ? GetSymbolHub()->GetUserId() : CString();
}

CString CRecentFileMgr::GetSection() const
{
    auto* parameters = Services().GetSysParam();
    // With settings kept by account, account A1 uses the section A1-Setting; otherwise, or without
    // an account, it is Setting.
    return !m_account.IsEmpty() && parameters && parameters->SaveSettingByAcc ? m_account + "-Setting"
                                                                              : CString("Setting");
}

void CRecentFileMgr::Load(const CRegConfig& store)
{
    m_entries.clear();
    // A negative stored count turns into a huge unsigned number, so the capacity wins and the loop
    // stays bounded.
    auto count = std::min(m_capacity, static_cast<std::size_t>(store.Load(GetSection(), "Count", 0)));
    for (std::size_t i = 0; i < count; ++i) {
        auto path = store.Load(GetSection(), GetValueName(i), "");
        // Links lie nowhere else, wherever the program's folder was when they were stored.
        if (!path.IsEmpty())
            m_entries.push_back(Folders().GetRecentFolder() + "\\" + GetFileName(path));
    }
}

void CRecentFileMgr::Save(CRegConfig& store) const
{
    CRegBatch batch;
    for (std::size_t i = 0; i < m_entries.size(); ++i) {
        auto path = m_entries[i];
        // The user's folder is stored as a macro below the root folder. Load takes only the file
        // name from the path, so it needn't resolve this.
        path.Replace(Folders().GetUserFolder(), Folders().GetRootFolder() + "\\" + UserMacro);
        store.Save(GetSection(), GetValueName(i), path.GetString());
    }
    // Values of a formerly longer list may remain in the store; the count keeps Load from reading
    // them.
    store.Save(GetSection(), "Count", static_cast<int>(m_entries.size()));
}

bool CRecentFileMgr::AddDocument(CqoDoc& document)
{
    // A web page chooses its own title, which must not lead out of the folder.
    auto path = Folders().GetRecentFolder() + "\\" + CCheckFileName::MakeFileName(document.GetTitle()) + "."
        + GetString(LinkExtensionText);
    // Nothing enters the list unless its link file was written. The address comparison that
    // follows reads that file, so it can't come earlier.
    if (!IsRemembered(document) || !CreateFolder(GetFolderOf(path)) || !document.SaveLinkFile(path))
        return false;
    // A page that has been renamed stands there once.
    std::erase_if(
        m_entries, [address = ReadLinkedAddress(path)](auto& entry) { return ReadLinkedAddress(entry) == address; });
    // This removes an entry of the same title too, whose link file has just been overwritten.
    AddPath(path);
    Prune(MostLinkFiles);
    return true;
}

void CRecentFileMgr::AddPath(const CString& path)
{
    std::erase_if(
        m_entries, [title = GetFileTitle(path)](auto& entry) { return GetFileTitle(entry).CompareNoCase(title) == 0; });
    m_entries.insert(m_entries.begin(), path);
    // The smaller size is taken because resize would otherwise pad a short list with empty paths:
    // 3 entries at a capacity of 8 stay 3.
    m_entries.resize(std::min(m_entries.size(), m_capacity));
}

bool CRecentFileMgr::RemoveByPath(const CString& path)
{
    return std::erase_if(m_entries, [&](auto& entry) { return entry.CompareNoCase(path) == 0; }) > 0;
}

CString CRecentFileMgr::GetEntry(int index) const
{
    return index >= 0 && index < std::ssize(m_entries) ? m_entries[index] : CString();
}

void CRecentFileMgr::Prune(std::size_t mostFiles)
{
    // Two at a time still shrink the folder, since each added document brings at most one new
    // file: 105 files become 103 in one call.
    constexpr std::size_t MostAtOnce = 2;
    std::multimap<CTime, CString> byUse;
    CFileFind find;
    for (BOOL more = find.FindFile(Folders().GetRecentFolder() + "\\*." + GetString(LinkExtensionText)); more;) {
        // MFC needs this call before the found file can be asked for its path; the result says
        // whether another follows, so the last file is still handled.
        more = find.FindNextFile();
        if (CFileStatus status; CFile::GetStatus(find.GetFilePath(), status))
            byUse.emplace(std::max(status.m_atime, status.m_mtime), find.GetFilePath());
    }
    for (std::size_t i = 0; i < MostAtOnce && byUse.size() > mostFiles; ++i)
        DeleteFile(byUse.extract(byUse.begin()).mapped());
}

void CRecentFileMgr::BuildMenu(CXTPControl& anchor) const
{
    auto* controls = anchor.GetParent()->GetControls();
    int place = anchor.GetIndex() + 1;
    // Removes what the last opening left. The place isn't advanced, because each removal moves the
    // next control into it.
    for (auto* next = controls->GetAt(place); next && next->GetID() >= FirstCommand && next->GetID() <= LastCommand;
        next = controls->GetAt(place))
        controls->Remove(next);
    for (int i = 0; i < std::ssize(m_entries); ++i) {
        // Ampersands in the title are doubled, or they would mark access keys: R&D as the first
        // entry becomes "&1 R&&D".
        CString caption = FormatText("&%d %s", i + 1, EscapeAmpersands(GetFileTitle(GetEntry(i))));
        auto* entry = controls->Add(xtpControlButton, FirstCommand + static_cast<UINT>(i), place + i, caption);
        // Keeps the toolkit's command update from overriding the enabled state set below.
        entry->SetFlags(xtpControlManualUpdate);
        entry->SetTemporary(TRUE);
        // A separator precedes the first entry only, and only when something stands above the
        // anchor.
        entry->SetBeginGroup(i == 0 && place > 1);
        entry->SetEnabled(GetApp().IsInitStateReached());
    }
    anchor.SetFlags(anchor.GetFlags() | xtpControlManualUpdate);
    anchor.SetEnabled(FALSE);
    // The anchor is a greyed line that shows only while there are no entries. Hidden or not, it
    // keeps marking the place for the next opening.
    anchor.SetVisible(m_entries.empty());
}
