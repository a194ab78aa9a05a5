#include "app/frame/AppMenu.h"

#include "libs/files/RegConfig.h"
#include "libs/web/QocUtil.h"
#include "platform/file/file.h"
#include "platform/sec/trust.h"
#include "platform/text/mbcs.h"
#include "util/TextLists.h"

#include <algorithm>

namespace {

bool IsNewer(const CString& version, const CString& than)
{
    int isNoVersion = 0;
    return CQocUtil::VerStrLarger(version, than, isNoVersion) || isNoVersion;
}

// Each value is "date,version,language".
std::vector<CAppMenuItem::Release> ReadHistory(const CRegKey& entry)
{
    std::vector<CAppMenuItem::Release> history;
    CRegKey key;
    for (auto& name : key.Open(entry, "History") ? key.ListValues() : std::vector<CString>()) {
        if (auto fields = SplitText(key.GetString(name), ','); fields.size() >= 2)
            history.push_back({ fields[0], fields[1] });
    }
    std::ranges::stable_sort(history, {}, &CAppMenuItem::Release::installDate);
    return history;
}

}

void CAppMenuItem::OfferUpdate(const CString& newVersion, const CString& language, const CString& address)
{
    if (address.IsEmpty() || !IsNewer(newVersion, HasUpdate() ? offeredVersion : version))
        return;
    DropDownload();
    CopyFixed(upgrade.applicationId, id);
    CopyFixed(upgrade.version, offeredVersion = newVersion);
    CopyFixed(upgrade.language, language);
    CopyFixed(upgrade.address, address);
    auto file = GetUpgradeFilePath();
    if (CFileStatus status; CFile::GetStatus(file, status)) {
        upgrade.state = UpgradeComplete;
        upgrade.received = upgrade.total = static_cast<DWORD>(status.m_size);
        CopyFixed(upgrade.address, file);
    } else if (PathFileExists(GetPartFile(file)))
        upgrade.state = UpgradePartial;
}

void CAppMenuItem::DropDownload()
{
    if (HasUpdate()) {
        auto file = GetUpgradeFilePath();
        for (auto& path : { file, GetPartFile(file), GetSignatureFile(file) })
            DeleteFile(path);
    }
    upgrade = {};
}

CString CAppMenuItem::GetUpgradeFilePath() const
{
    if (upgrade.state == UpgradeComplete)
        return upgrade.address;
    auto own = GetFileName(CString(upgrade.address).SpanExcluding("?"));
    CString name = FormatText("%s_%s_%s_%s", upgrade.applicationId, upgrade.language, offeredVersion,
        own.IsEmpty() ? CString("QoSetup") : own);
    // The server's texts name no other folder.
    name.Replace('/', '_');
    name.Replace('\\', '_');
    return GetProgramFolder() + "\\Download\\" + name;
}

void CAppMenuMap::Load()
{
    m_items.clear();
    auto& names = GetProductNames();
    CRegKey list;
    if (!list.Open(HKEY_CURRENT_USER, "Software\\" + names.company + "\\" + names.product + "\\AppList"))
        return;
    auto nextCommand = FirstCommand;
    for (auto& id : list.ListKeys()) {
        CRegKey entry;
        bool isOwn = id.CompareNoCase(names.applicationId) == 0;
        if ((!isOwn && nextCommand > LastCommand) || !entry.Open(list, id))
            continue;
        m_items.push_back({ id, entry.GetString("Name"), entry.GetString("Executable"), entry.GetString("Version"),
            entry.GetString("InstallDate"), ReadHistory(entry), isOwn ? 0 : nextCommand++ });
    }
}

const CAppMenuItem* CAppMenuMap::Find(UINT command) const
{
    auto found = std::ranges::find(m_items, command, &CAppMenuItem::command);
    return found == m_items.end() ? nullptr : &*found;
}
