/*
 * Packs pages, links and symbol lists into one package file and unpacks them again. A bundle is a
 * flat set of named items: a count, and for each entry items whose names end in its number, such
 * as FileContentFileName_0. An export collects all items in memory before WriteBundle writes them
 * and reads them back. An import of pages reads and checks all entries before it writes the first
 * file. What can't be taken is named in the result, while the rest goes on.
 */
#include "pages/Bundles.h"

#include "libs/files/ImportJudge.h"
#include "libs/files/PackageFile.h"
#include "libs/program/Common.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/Doc.h"
#include "pages/PageFiles.h"
#include "pages/UserFiles.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/xml/dom.h"
#include "shell/AppValues.h"

namespace {

constexpr const char* Storage = "Test";
// The item names are the file format: export and import share them, and bundles already written
// can't be read once one changes.
constexpr const char* CountItem = "FileHeadFileCount";
constexpr const char* IsLinkItem = "FileContentFileExt";
constexpr const char* LinkNameItem = "FileContentQolFileName";
constexpr const char* NameItem = "FileContentFileName";
constexpr const char* TextItem = "FileContentFileText";
constexpr const char* ListItem = "FileContentSymbolList";
constexpr int MostEntries = 1000;
constexpr std::string_view SystemMark = "[ZOLT.RCFILE]";
constexpr std::string_view PageScheme = "page://";
constexpr std::string_view WebScheme = "http://";

// ---- Items --------------------------------------------------------------------------------------------------------

using Items = std::vector<std::pair<std::string, std::string>>; // name, bytes

std::string Numbered(const char* item, int index)
{
    return FormatText("%s_%d", item, index);
}
std::string BytesOf(int32_t number)
{
    // The four bytes as they lie in memory, which ReadNumber copies back the same way.
    return { reinterpret_cast<const char*>(&number), sizeof number };
}

std::string ReadBytes(IPackageFile& package, std::string_view name)
{
    // A negative size is taken as 0, since the cast would turn it into a huge one.
    std::string bytes(static_cast<std::size_t>(std::max(0, package.GetSize(name))), '\0');
    bytes.resize(static_cast<std::size_t>(package.Read(name, bytes.data(), static_cast<int>(bytes.size()))));
    return bytes;
}

int ReadNumber(IPackageFile& package, std::string_view name)
{
    int32_t number = 0;
    // An item that isn't exactly four bytes long reads as 0, so a bundle without a proper count
    // has no entries.
    if (package.GetSize(name) == sizeof number)
        package.Read(name, &number, sizeof number);
    return number;
}

SSFILEHANDLE OpenBundle(const CString& path, int mode)
{
    SSFILEHANDLE package;
    if (!path.IsEmpty())
        ssFileOpen(path, Storage, 0, mode, package);
    return package;
}

bool WriteBundle(const CString& path, const Items& items)
{
    auto package = OpenBundle(path, SSFILE_CREATE);
    if (!package)
        return false;
    for (auto& [name, bytes] : items)
        package->Write(name, bytes.data(), static_cast<int>(bytes.size()));
    // Only its release puts the file in place, and tells nobody how that went.
    package.reset();
    package = OpenBundle(path, SSFILE_READ);
    return package
        && std::ranges::all_of(items, [&](auto& item) { return ReadBytes(*package, item.first) == item.second; });
}

// ---- Pages --------------------------------------------------------------------------------------------------------

struct Entry {
    // A page alone has a name and a text, a link to a page has all four fields, and a link to an
    // address has no text.
    bool isLink = false;
    CString linkName; // below the favourites
    CString name; // of the page below the pages; without a text an address, less "page://" or "http://"
    std::string text;
};

CString GetNameBelow(const CString& folder, const CString& path)
{
    auto name = GetPathBelow(folder, path);
    name.Replace("/", "\\");
    // Where there is no path below the folder, the bare file name has to do and subfolders are
    // lost.
    return name.IsEmpty() ? GetFileName(path) : name;
}

CString ShortenAddress(const CString& address)
{
    std::string_view text = address;
    // An address with another scheme stays whole, and by that scheme RestoreAddress knows to leave
    // it alone.
    for (auto scheme : { PageScheme, WebScheme }) {
        if (text.starts_with(scheme))
            return CString(text.substr(scheme.size()));
    }
    return address;
}

CString RestoreAddress(const CString& name)
{
    // Only the part before the question mark counts, since a query may hold an address with a
    // scheme of its own.
    if (HasUrlScheme(name.SpanExcluding("?")))
        return name;
    return CString(std::string_view(name).starts_with(SystemMark) ? PageScheme : WebScheme) + name;
}

// `path` becomes that of the file which couldn't be read.
std::optional<Entry> ReadEntry(CString& path, const BundleFolders& folders)
{
    Entry entry;
    if (HasExtension(path, LinkExtension)) {
        XmlDocument document;
        CLinkUrl link;
        if (!document.LoadFile(path) || !link.Parse(document.SelectNode("/Link/Param").GetAttribute("Url")))
            return {};
        entry = { true, GetNameBelow(folders.favourites, path),
            ShortenAddress(AppValues().MakeUrlPortable(link.GetAddress())) };
        // These links travel as an address alone. For other page links the text of the page goes
        // along, and the page's name replaces the address.
        if (link.GetKind() != LinkPage || std::string_view(link.GetPath()).starts_with(SystemMark))
            return entry;
        path = AppValues().ReplaceUrlMacros(link.GetPath());
    }
    entry.name = GetNameBelow(folders.pages, path);
    entry.text = ReadWholeFile(path).value_or("");
    // An empty page is refused like an unreadable one, because an entry without a text means a
    // link to an address.
    return entry.text.empty() ? std::nullopt : std::optional(entry);
}

bool MayLieBelow(const char* folder, CString name)
{
    // Names in a bundle have backslashes, while the check is made on a path such as
    // Page/folder/name.
    name.Replace("\\", "/");
    return IsSettingsFile(folder + name);
}

bool IsSound(const Entry& entry)
{
    if (entry.isLink && !MayLieBelow("Favorite/", entry.linkName))
        return false;
    XmlDocument page;
    bool isCutOff = false; // it opens all the same, with what it still has
    // With a text the entry must be a page that parses. Without one only a link that names its
    // address is of use.
    if (!entry.text.empty())
        return MayLieBelow("Page/", entry.name) && ParseDocument(entry.text, page, isCutOff);
    return entry.isLink && !entry.name.IsEmpty();
}

Entry ReadEntry(IPackageFile& package, int index)
{
    Entry entry { ReadNumber(package, Numbered(IsLinkItem, index)) == 1,
        CString(ReadBytes(package, Numbered(LinkNameItem, index))),
        CString(ReadBytes(package, Numbered(NameItem, index))), ReadBytes(package, Numbered(TextItem, index)) };
    // A link without a name of its own is called after its target, less the query and with the
    // extension of links.
    if (entry.isLink && entry.linkName.IsEmpty())
        entry.linkName = GetFileTitle(entry.name.SpanExcluding("?")) + LinkExtension;
    return entry;
}

// The path that it got; empty when it wasn't written.
CString WriteNewFile(const CString& wanted, std::string_view text)
{
    // The path may differ from the wanted one, so whoever refers to the file must use the one
    // returned.
    auto path = CreateFolder(GetFolderOf(wanted)) ? MakeUniqueFileName(wanted, text) : CString();
    return !path.IsEmpty() && WriteWholeFile(path, text) ? path : CString();
}

}

bool WriteLinkFile(const CString& address, const CString& path)
{
    constexpr int LinkVersion = 100;
    XmlDocument document;
    auto root = document.CreateRoot("Link");
    root.SetAttribute("Version", LinkVersion);
    root.AddChild("Param").SetAttribute("Url", AppValues().MakeUrlPortable(address));
    // The link may end up under another name than `path`; the caller learns only whether it was
    // written.
    if (!WriteNewFile(path, document.ToBytes(AppValues().GetXmlEncoding().GetString()) + "\n").IsEmpty())
        return true;
    _qoSetErrCode(texts::LinkNotWritten);
    return false;
}

BundleResult ExportPageBundle(const CString& bundle, const std::vector<CString>& files, const BundleFolders& folders)
{
    Items items;
    std::vector<CString> leftOut;
    int index = 0;
    // A copy, because ReadEntry changes the path to that of the file at fault.
    for (auto path : files) {
        auto entry = ReadEntry(path, folders);
        if (!entry) {
            leftOut.push_back(path);
            continue;
        }
        // The four items share a number, which goes up only with the last of them. Files left out
        // make no gap: if the second of three can't be read, the others get 0 and 1, and the count
        // is 2.
        items.emplace_back(Numbered(IsLinkItem, index), BytesOf(entry->isLink));
        items.emplace_back(Numbered(LinkNameItem, index), entry->linkName.GetString());
        items.emplace_back(Numbered(NameItem, index), entry->name.GetString());
        items.emplace_back(Numbered(TextItem, index++), std::move(entry->text));
    }
    items.emplace_back(CountItem, BytesOf(index));
    return { index > 0 && WriteBundle(bundle, items), std::move(leftOut) };
}

BundleResult ImportPageBundle(const CString& bundle, const BundleFolders& folders)
{
    auto package = OpenBundle(bundle, SSFILE_READ);
    if (!package || folders.pages.IsEmpty())
        return {};
    std::vector<Entry> entries;
    std::vector<CString> leftOut;
    int count = ReadNumber(*package, CountItem);
    for (int index = 0; index < count; ++index) {
        // With a count of 1200 the loop stops at index 1000 and reports "(1001 - 1200)" after the
        // file name. The entries read so far are still imported.
        if (index == MostEntries || !package->Exists(Numbered(NameItem, index))) { // or the count is wrong
            leftOut.emplace_back(FormatText("%s (%d - %d)", GetFileName(bundle), index + 1, count));
            break;
        }
        auto entry = ReadEntry(*package, index);
        if (IsSound(entry))
            entries.push_back(std::move(entry));
        else
            leftOut.push_back(entry.isLink ? entry.linkName : entry.name);
    }
    // Unfit entries are gone by now, so only a failed write can stop this halfway. Files written
    // before that stay.
    for (auto& entry : entries) {
        auto address = RestoreAddress(entry.name);
        if (!entry.text.empty()) {
            auto path = WriteNewFile(folders.pages + "\\" + entry.name, entry.text);
            if (path.IsEmpty())
                return {};
            // The link must lead to where the page really went, not to its name in the bundle.
            address = CLinkUrl::BuildUrl(LinkPage, path);
        }
        if (entry.isLink && !WriteLinkFile(address, folders.favourites + "\\" + entry.linkName))
            return {};
    }
    // A bundle that holds nothing counts as done, but one whose entries were all left out doesn't.
    return { count <= 0 || !entries.empty(), std::move(leftOut) };
}

// ---- Symbol lists -------------------------------------------------------------------------------------------------

bool ExportSymbolListBundle(const CString& bundle, const std::vector<CString>& names, CQOSymbolListMgr& lists)
{
    Items items;
    for (auto& name : names) {
        CQOSymbolList* stored = nullptr;
        // One unknown name fails the whole export, before anything is written.
        if (!lists.GetSymbolList(name, stored))
            return false;
        CListID list(ListUser, name);
        list.SetNameAndList(name, stored->GetText()); // with its headings
        items.emplace_back(Numbered(ListItem, static_cast<int>(items.size())), list.ToStringForList().GetString());
    }
    if (items.empty())
        return false;
    // The count must come last: up to here the number of items is also the number of lists, and
    // gives each its index.
    items.emplace_back(CountItem, BytesOf(static_cast<int32_t>(items.size())));
    return WriteBundle(bundle, items);
}

static std::vector<CListID> ReadLists(IPackageFile& package, std::vector<CString>& leftOut)
{
    std::vector<CListID> lists;
    for (int index = 0, count = ReadNumber(package, CountItem); index < count; ++index) {
        auto item = Numbered(ListItem, index);
        if (!package.Exists(item)) // the count of a damaged bundle may be any number
            break;
        CListID list;
        auto text = ReadBytes(package, item);
        // Nothing is reported for such an item, as it has no name to report.
        if (!list.FromString(CString(text)) || list.GetName().IsEmpty())
            continue;
        // Beyond the limits only the name is kept, and the loop goes on so that each list left out
        // is reported.
        if (std::ssize(lists) < MostEntries && text.size() <= LongestImportedText)
            lists.push_back(list);
        else
            leftOut.push_back(list.GetName());
    }
    return lists;
}

std::vector<CString> FindReplacedLists(const CString& bundle, CQOSymbolListMgr& lists)
{
    std::vector<CString> names, leftOut;
    auto package = OpenBundle(bundle, SSFILE_READ);
    // Reads the lists as the import does, so only those that it would take are compared.
    for (auto& list : package ? ReadLists(*package, leftOut) : std::vector<CListID>()) {
        CQOSymbolList* present = nullptr;
        // A stored list with the same text isn't named, as its symbols wouldn't be lost.
        if (lists.GetSymbolList(list.GetID(), present) && present->GetText() != list.GetSymbols())
            names.push_back(list.GetName());
    }
    return names;
}

BundleResult ImportSymbolListBundle(const CString& bundle, CQOSymbolListMgr& lists)
{
    auto package = OpenBundle(bundle, SSFILE_READ);
    if (!package)
        return {};
    // Sums up what was added, so that the lists are saved once at the end, and only if there is
    // something new.
    int added = 0;
    BundleResult result;
    for (auto& list : ReadLists(*package, result.badFiles))
        added += lists.AddSymbolList(list.GetID(), ListUser, list.GetName(), list.GetSymbols());
    // Entries without a list among them are those of another kind of bundle.
    result.isDone = ReadNumber(*package, CountItem) <= 0 || (added > 0 && lists.SaveSymbolList());
    return result;
}
