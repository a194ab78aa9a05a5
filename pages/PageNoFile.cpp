/*
 * Maps page numbers to addresses and captions. The entries of the menus are held in memory only,
 * while the user's are read from and written to PageNo.xml. LoadPageNoFile comes first, because it
 * sets the folder that saving uses.
 */
#include "pages/PageNoFile.h"

#include "libs/files/UserFile.h"
#include "platform/file/file.h"
#include "platform/xml/dom.h"
#include "shell/AppValues.h"

bool CPageNoFile::IsReportNumber(int number)
{
    // These lie in the user's range, so IsUserNumber is true for them as well; SetUserEntries
    // leaves them out.
    constexpr int Reports[] = { 891, 893, 895, 981, 983, 985 };
    return std::ranges::find(Reports, number) != std::end(Reports);
}

bool CPageNoFile::LoadPageNoFile(const CString& dataFolder)
{
    // Kept even when there is no file yet, so that the first save can create it.
    m_folder = dataFolder;
    // Menu entries survive a reload. If the file cannot be loaded, the user has no entries
    // afterwards.
    std::erase_if(m_entries, [](auto& entry) { return IsUserNumber(entry.first); });
    XmlDocument document;
    if (!LoadUserFile(document, m_folder + "\\PageNo.xml"))
        return false;
    for (auto& page : document.SelectNodes("/Configuration/Page")) {
        // A page without an ID gets -1, which is outside the range and is skipped. Of two with the
        // same ID the later one wins.
        int number = page.GetAttributeInt("ID", -1);
        if (IsUserNumber(number))
            m_entries[number] = { page.GetAttribute("URL"), page.GetAttribute("Name") };
    }
    return true;
}

bool CPageNoFile::Save() const
{
    XmlDocument document;
    auto root = document.CreateRoot("Configuration");
    for (auto& [number, entry] : m_entries) {
        if (!IsUserNumber(number))
            continue;
        auto page = root.AddChild("Page");
        page.SetAttribute("ID", number);
        page.SetAttribute("URL", entry.address);
        page.SetAttribute("Name", entry.caption);
    }
    return document.SaveFile(m_folder + "\\PageNo.xml", AppValues().GetXmlEncoding().GetString(), true);
}

void CPageNoFile::SetEntry(int number, const CString& address, const CString& caption)
{
    // Numbers outside 0 to 499 are ignored, so a menu cannot overwrite a user's entry.
    if (number >= 0 && number < FirstUserNumber)
        m_entries[number] = { address, caption };
}

bool CPageNoFile::SetUserEntries(const std::map<int, Entry>& entries)
{
    // The change is made and saved on a copy, which replaces this object only after the file is
    // written. Unsuitable numbers are dropped without an error: of 499, 500 and 891 just 500 is
    // kept.
    auto changed = *this;
    std::erase_if(changed.m_entries, [](auto& entry) { return IsUserNumber(entry.first); });
    for (auto& [number, entry] : entries) {
        if (IsUserNumber(number) && !IsReportNumber(number))
            changed.m_entries[number] = entry;
    }
    if (!changed.Save())
        return false;
    *this = std::move(changed);
    return true;
}

const CPageNoFile::Entry* CPageNoFile::Find(int number) const
{
    // The pointer leads into the map: for a user's number it dies with the next LoadPageNoFile or
    // successful SetUserEntries.
    auto found = m_entries.find(number);
    return found == m_entries.end() ? nullptr : &found->second;
}

void CPageNoFile::ClearSystemEntries()
{
    std::erase_if(m_entries, [](auto& entry) { return !IsUserNumber(entry.first); });
}

bool CPageNoFile::FindWVUSKey(const CString& key, CString& tag) const
{
    // Without a match the tag stays unchanged.
    auto found = m_companionPages.find(key);
    if (found != m_companionPages.end())
        tag = found->second;
    return found != m_companionPages.end();
}
