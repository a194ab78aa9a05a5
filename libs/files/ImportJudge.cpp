#include "libs/files/ImportJudge.h"

#include "libs/files/SqlStore.h"
#include "libs/program/Common.h"
#include "platform/res/texts.h"
#include "platform/text/mbcs.h"

#include <algorithm>
#include <sqlite3.h>

namespace {

constexpr DialogText LeftOut { 61543, "下列項目不是可以匯入的資料，沒有匯入：\n\n%s" };

constexpr std::string_view StoreEnding = ".db";
constexpr std::string_view SystemFileStore = "qosysfilesqlite"; // then the language

// What the program writes into each folder of the user.
struct FileKind {
    std::string_view folder, ending;
    bool hasFolders = false; // that the user makes
};
constexpr FileKind Kinds[] = { { "data", ".xml" }, { "data", StoreEnding }, { "page", ".qop", true },
    { "layout", ".qos", true }, { "favorite", ".qol", true }, { "recent", ".qol" }, { "sound", ".wav" } };

// Customers that are followed, strategies that are tracked, and what the program last had in common with the cloud.
constexpr std::string_view FilesOfThisMachine[] = { "matchreport.xml", "strategyhistory.xml", "firstsymbollist.xml" };

std::string ToLower(std::string_view text)
{
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(),
        [](char each) { return each >= 'A' && each <= 'Z' ? static_cast<char>(each + 32) : each; });
    return lower;
}

std::vector<std::string> SplitFolders(std::string_view name)
{
    std::vector<std::string> parts;
    for (std::size_t slash = 0; slash != name.npos; name.remove_prefix(slash == name.npos ? 0 : slash + 1)) {
        slash = name.find('/');
        parts.emplace_back(name.substr(0, slash));
    }
    return parts;
}

// Accounts, passwords, certificates and keys.
bool IsSecret(std::string_view name)
{
    static constexpr std::string_view Parts[]
        = { "login", "password", "pwd", "account", "cert", ".key", ".pfx", ".pem", "token" };
    return std::ranges::any_of(Parts, [&](std::string_view part) { return name.find(part) != name.npos; });
}

// Those of web pages are theirs.
bool IsKnownStore(std::string_view name)
{
    return name == "stockvalues.db" || name.starts_with(SystemFileStore);
}

bool IsBounded(const XmlNode& node, std::size_t longestText, int depth = 0)
{
    constexpr int Deepest = 64;
    constexpr std::size_t LongestList = 10'000;
    auto children = node.GetChildren();
    auto attributes = node.GetAttributes();
    return depth < Deepest && children.size() <= LongestList && attributes.size() <= LongestList
        && std::ranges::all_of(
            attributes, [&](auto& each) { return each.second.Std().size() <= longestText; })
        && std::ranges::all_of(children, [&](auto& child) { return IsBounded(child, longestText, depth + 1); });
}

// The user's copies of delivered pages, each under its name. Those that are delivered no longer are looked for in the
// whole store at the next start.
bool HoldsSystemFiles(sqlite3* store, std::size_t size)
{
    constexpr std::size_t LargestStore = 4 << 20;
    constexpr int MostFiles = 100;
    if (size > LargestStore)
        return false;
    auto names = PrepareSql(store, "SELECT TRIM(id), FileContent FROM tn_string_data");
    int result = names ? sqlite3_step(names.get()) : SQLITE_ERROR;
    for (int count = 0; result == SQLITE_ROW && ++count <= MostFiles; result = sqlite3_step(names.get())) {
        if (!IsPlainName(CString(reinterpret_cast<const char*>(sqlite3_column_text(names.get(), 0)))))
            return false;
    }
    return result == SQLITE_DONE;
}

// A page that was cut off opens with what it still has.
bool IsSoundPage(std::string_view content)
{
    XmlDocument document;
    return !document.LoadBytes(content) || IsBounded(document);
}

// Every login reads all of them, and what their texts list.
bool IsSoundDocument(std::string_view content)
{
    constexpr std::size_t LargestDocument = 4 << 20;
    XmlDocument document;
    return content.size() <= LargestDocument && document.LoadBytes(content)
        && IsBounded(document.GetRoot(), LongestImportedText);
}

}

bool IsPlainName(std::string_view name)
{
    constexpr std::size_t LongestName = 250; // the file system's 255, less what marks a file that isn't whole yet
    auto isOfPath = [](unsigned char each) { return each < ' ' || each == '/' || each == '\\'; };
    return !name.empty() && name.size() <= LongestName && name.front() != '.' && std::ranges::none_of(name, isOfPath);
}

bool IsBounded(const XmlDocument& document)
{
    return IsBounded(document.GetRoot(), std::string_view::npos);
}

bool IsSettingsFile(std::string_view name)
{
    constexpr std::size_t DeepestFolder = 16;
    auto parts = SplitFolders(name);
    if (parts.size() < 2 || parts.size() > DeepestFolder || !std::ranges::all_of(parts, IsPlainName))
        return false;
    auto file = ToLower(parts.back()), folder = ToLower(parts.front());
    auto kind
        = std::ranges::find_if(Kinds, [&](auto& each) { return each.folder == folder && file.ends_with(each.ending); });
    if (kind == std::end(Kinds))
        return false;
    if (kind->hasFolders) // the user names these as he likes, but a folder may not take the place of a file
        return std::ranges::none_of(
            parts.begin() + 1, parts.end() - 1, [&](auto& part) { return ToLower(part).ends_with(kind->ending); });
    return parts.size() == 2 && !IsSecret(file)
        && std::ranges::find(FilesOfThisMachine, file) == std::end(FilesOfThisMachine)
        && (kind->ending != StoreEnding || IsKnownStore(file));
}

bool IsSystemFileStore(std::string_view name)
{
    return ToLower(name.substr(name.rfind('/') + 1)).starts_with(SystemFileStore);
}

bool MayComeIn(std::string_view name, std::string_view content)
{
    if (!IsSettingsFile(name) || content.size() > LargestImportedFile)
        return false;
    auto file = ToLower(name.substr(name.rfind('/') + 1));
    if (file.ends_with(StoreEnding)) {
        auto store = OpenPlainStore(content);
        return store && (!IsSystemFileStore(name) || HoldsSystemFiles(store.get(), content.size()));
    }
    return file.ends_with(".wav") || (file.ends_with(".qop") ? IsSoundPage(content) : IsSoundDocument(content));
}

CString JoinSomeNames(const std::vector<CString>& names, const char* separator)
{
    constexpr std::size_t MostNamed = 10;
    constexpr int LongestShown = 80;
    CString text;
    for (std::size_t i = 0; i < std::min(names.size(), MostNamed); ++i)
        text += (i > 0 ? separator : "") + MbLeft(names[i], LongestShown);
    return names.size() > MostNamed ? text + separator + "…" : text;
}

void ShowLeftOut(CWnd* parent, const std::vector<CString>& names)
{
    if (!names.empty())
        qoShowMessageStr(
            parent, CString(FormatText(CString(LeftOut), JoinSomeNames(names, "\n"))), MB_OK | MB_ICONEXCLAMATION);
}
