/*
 * Holds the bookmarks as a tree of Bookmark values, finds and changes entries by path, and reads
 * and writes the tree as XML. The changing methods test first and change last, so a refusal leaves
 * the tree and the path as they were. CBookmarkFile keeps the bars as children of an unnamed root;
 * Load must come before Save, which writes nothing unless m_isLoaded is set. References and
 * pointers from At and GetBar hold only until a list of children along the way changes.
 */
#include "app/frame/bookmarks/Bookmarks.h"

#include "libs/files/UserFile.h"
#include "libs/text/Texts.h"
#include "platform/file/path.h"
#include "platform/text/mbcs.h"
#include "shell/AppValues.h"
#include "util/Config.h"
#include "util/Services.h"

namespace {

constexpr UINT FirstBarNameText = 62990;
constexpr UINT LastBarNameText = 62994;

// `path` must not be empty, as the root has no parent.
Bookmark::Path ParentOf(const Bookmark::Path& path)
{
    return { path.begin(), path.end() - 1 };
}

// The file keeps an address escaped once more than XML asks.
CString Unescape(CString address)
{
    constexpr std::pair<const char*, const char*> Entities[]
        = { { "&amp;", "&" }, { "&quot;", "\"" }, { "&apos;", "'" }, { "&lt;", "<" }, { "&gt;", ">" } };
    for (auto [entity, character] : Entities)
        address.Replace(entity, character);
    return address;
}

void ReadEntries(const XmlNode& element, Bookmark& folder, int level = 0)
{
    constexpr int DeepestRead = 64; // a file from elsewhere may be nested until the stack ends
    for (auto& child : element.GetChildren()) {
        bool isFolder = child.GetName().CompareNoCase("FOLDER") == 0;
        Bookmark entry { child.GetAttribute(isFolder ? "Name" : "Text") };
        if (isFolder && level < DeepestRead)
            ReadEntries(child, entry, level + 1);
        else
            entry.address = Unescape(child.GetAttribute("Url"));
        // An item without an address would pass for a folder from then on, so an entry whose kind
        // doesn't match its element is dropped, as is one without a name.
        if (!entry.name.IsEmpty() && entry.IsFolder() == isFolder)
            folder.children.push_back(std::move(entry));
    }
}

void WriteEntries(const Bookmark& folder, XmlNode element)
{
    // Each entry is a copy, so the replacements below change the text for the file and not the
    // bookmarks in memory.
    for (auto entry : folder.children) {
        auto child = element.AddChild(entry.IsFolder() ? "FOLDER" : "ITEM");
        if (entry.IsFolder()) {
            child.SetAttribute("Name", entry.name);
            WriteEntries(entry, child);
            continue;
        }
        entry.name.Replace("&", GetString(texts::WideAmpersand));
        entry.address.Replace("&", "&amp;");
        child.SetAttribute("Text", entry.name);
        child.SetAttribute("Url", entry.address);
    }
}

void ReadBars(const XmlNode& element, Bookmark& root)
{
    for (auto& bar : element.GetChildren())
        ReadEntries(bar, root.children.emplace_back(Bookmark { bar.GetAttribute("Name") }));
}

}

CString NumberName(const CString& name, const std::function<bool(const CString&)>& isTaken)
{
    auto numbered = name;
    // The number goes onto the plain name each time, giving "News(2)" and not "News(1)(1)".
    for (int number = 1; isTaken(numbered); ++number)
        numbered = CString(FormatText("%s(%d)", name, number));
    return numbered;
}

CString ShortenBookmarkName(const CString& name)
{
    constexpr int Widest = 16;
    if (MbLen(name) <= Widest)
        return name;
    CString start = MbLeft(name, Widest);
    // MbLeft comes back a unit short when a two-unit character straddles the limit; asking for 17
    // then takes that character in. After 15 single units and a double one, the cut is at 17 and
    // not at 15.
    return (MbLen(start) == Widest ? start : CString(MbLeft(name, Widest + 1))) + "...";
}

// ---- Entries ------------------------------------------------------------------------------------------------------

Bookmark& Bookmark::At(const Path& path)
{
    auto* entry = this;
    for (int place : path)
        entry = &entry->children.at(place);
    return *entry;
}

int Bookmark::FindChild(const CString& wanted, bool isFolder) const
{
    auto found = std::ranges::find_if(
        children, [&](auto& child) { return child.IsFolder() == isFolder && child.name.CompareNoCase(wanted) == 0; });
    return found == children.end() ? -1 : static_cast<int>(found - children.begin());
}

bool Bookmark::HoldsBookmark(const CString& wanted) const
{
    return FindChild(wanted, false) >= 0
        || std::ranges::any_of(children, [&](auto& child) { return child.HoldsBookmark(wanted); });
}

BookmarkResult Bookmark::Insert(Path& place, Bookmark entry)
{
    auto target = At(place).IsFolder() ? place : ParentOf(place);
    auto& folder = At(target);
    // For a bookmark at {1,2} the target is the folder {1} and the position 3; for a folder it is
    // that folder itself and the place after its last child.
    int position = target == place ? static_cast<int>(folder.children.size()) : place.back() + 1;
    if (std::ssize(folder.children) >= MostEntries)
        return BookmarkRefusal::TooManyEntries;
    // The length of the target's path is its level below the bar, so this must be called on a bar:
    // into {0,1} a folder may still go, as the third level, but not into {0,1,0}.
    if (entry.IsFolder() && std::ssize(target) >= MostFolderLevels)
        return BookmarkRefusal::TooDeep;
    if (entry.IsFolder() && folder.FindChild(entry.name, true) >= 0)
        return BookmarkRefusal::NameTaken;
    if (!entry.IsFolder())
        entry.name = NumberName(entry.name, [&](auto& each) { return folder.FindChild(each, false) >= 0; });
    folder.children.insert(folder.children.begin() + position, std::move(entry));
    place = target;
    place.push_back(position);
    return {};
}

BookmarkResult Bookmark::Rename(const Path& path, const CString& newName)
{
    int holder = At(ParentOf(path)).FindChild(newName, At(path).IsFolder());
    // Finding the entry itself is no clash, which allows a change of case alone, as from "news" to
    // "News".
    if (holder >= 0 && holder != path.back())
        return BookmarkRefusal::NameTaken;
    At(path).name = newName;
    return {};
}

void Bookmark::Remove(const Path& path)
{
    auto& siblings = At(ParentOf(path)).children;
    siblings.erase(siblings.begin() + path.back());
}

bool Bookmark::Move(Path& path, int by)
{
    auto& siblings = At(ParentOf(path)).children;
    int to = path.back() + by;
    if (to < 0 || to >= std::ssize(siblings))
        return false;
    // exchange stores the new place in `path` and hands back the old one. The two entries swap, so
    // with a step other than 1 those between them stay put.
    std::iter_swap(siblings.begin() + std::exchange(path.back(), to), siblings.begin() + to);
    return true;
}

// ---- The file -----------------------------------------------------------------------------------------------------

CString CBookmarkFile::GetUsersPath()
{
    return Services().GetConfig()->GetUserDataFolder() + "\\BookMark.xml";
}

bool CBookmarkFile::Load(const XmlNode& delivered)
{
    m_root = {};
    XmlDocument document;
    m_isLoaded = LoadUserFile(document, m_path, "BOOKMARK");
    ReadBars(m_isLoaded ? document.GetRoot() : delivered, m_root);
    // A file that is there but could not be loaded ends here, with the delivered bars in m_root
    // and m_isLoaded false.
    if (m_isLoaded || PathFileExists(m_path))
        return m_isLoaded;
    for (UINT text = FirstBarNameText; text <= LastBarNameText; ++text)
        AddBar(GetString(text));
    // Save refuses while this is false, so it is set before the new file is written.
    m_isLoaded = true;
    Save();
    return true;
}

BookmarkResult CBookmarkFile::Save() const
{
    XmlDocument document;
    auto root = document.CreateRoot("BOOKMARK");
    for (auto& bar : m_root.children) {
        auto element = root.AddChild("CATEGORY");
        element.SetAttribute("Name", bar.name);
        WriteEntries(bar, element);
    }
    if (m_isLoaded && document.SaveFile(m_path, AppValues().GetXmlEncoding().GetString(), true))
        return {};
    return BookmarkRefusal::NotSaved;
}

Bookmark* CBookmarkFile::GetBar(int index)
{
    return index >= 0 && index < GetBarCount() ? &m_root.At({ index }) : nullptr;
}

BookmarkResult CBookmarkFile::AddBar(const CString& name)
{
    if (GetBarCount() >= MostBars)
        return BookmarkRefusal::TooManyBars;
    if (m_root.FindChild(name, true) >= 0)
        return BookmarkRefusal::NameTaken;
    m_root.children.push_back({ name });
    return {};
}
