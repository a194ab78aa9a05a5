#include "libs/files/SettingsFile.h"

#include "libs/files/PackageFile.h"
#include "libs/program/Common.h"
#include "platform/dlg/common.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/res/texts.h"

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

namespace {

constexpr const char* IdItem = "AppId";
constexpr const char* VersionItem = "Version";
constexpr const char* FilesItem = "Files";
constexpr std::string_view FormatVersion = "1";
constexpr DialogText FileKind { 61667, "系統設定" };
constexpr std::uintmax_t LargestFile = 16 << 20;
constexpr const char* BesideMark = ".new"; // what an import writes first

constexpr DialogText ExportFailed { 61545, "無法匯出系統設定。" };
constexpr DialogText NotOurs { 61546, "這不是本系統的設定檔。" };
constexpr DialogText ImportFailed { 61547, "設定檔已損毀，沒有匯入任何設定。" };
constexpr DialogText AskReplace { 61549, "匯入會取代目前的自選股、欄位、警示與其他設定%s。\n\n要繼續嗎?" };
constexpr DialogText PagesToo { 61544, "，以及這些頁面：\n%s" };
constexpr DialogText NotWritten { 61548, "無法寫入使用者資料夾，沒有匯入任何設定。" };

CString theFolder;

CString GetFilter()
{
    return CString(FileKind) + " (*.qsf)|*.qsf||";
}

// Accounts, passwords, certificates and keys stay on this machine.
bool IsSecret(std::string name)
{
    std::ranges::transform(
        name, name.begin(), [](char each) { return each >= 'A' && each <= 'Z' ? static_cast<char>(each + 32) : each; });
    if (name.ends_with(".qop") || name.ends_with(".qol")) // the user names his pages and layouts as he likes
        return false;
    static constexpr std::string_view Parts[]
        = { "login", "password", "pwd", "account", "cert", ".key", ".pfx", ".pem", "token" };
    return std::ranges::any_of(Parts, [&](std::string_view part) { return name.find(part) != name.npos; });
}

// Unfinished work on a store, which names a file that is deleted once it is done.
bool IsJournal(CString file)
{
    std::string_view name = file.MakeLower();
    return name.ends_with("-journal") || name.ends_with("-wal") || name.ends_with("-shm");
}

// Orders that wait here, customers that are followed, and what the program last had in common with the user's cloud.
bool StaysHere(const std::filesystem::path& nameInFolder)
{
    constexpr const char* Files[] = { "WaitingOrders.txt", "MatchReport.xml", "FirstSymbolList.xml" };
    CString top = nameInFolder.begin()->string(), file = nameInFolder.filename().string();
    return top.CompareNoCase("Cloud") == 0 || IsJournal(file)
        || std::ranges::any_of(Files, [&](auto* name) { return file.CompareNoCase(name) == 0; });
}

// A folder that is called like a file of the program would keep that from ever being saved.
bool TakesPlaceOfFile(const std::filesystem::path& nameInFolder)
{
    CString top = nameInFolder.begin()->string();
    return top.CompareNoCase("Data") == 0
        && std::ranges::any_of(nameInFolder.parent_path(), [](auto& folder) { return folder.has_extension(); });
}

bool IsTransferred(const CString& folder, const std::filesystem::path& file)
{
    auto name = file.lexically_relative(ToNativePath(folder));
    CString top = name.begin()->string();
    return !StaysHere(name) && !TakesPlaceOfFile(name)
        && std::ranges::any_of(SettingsFolders, [&](auto* each) { return top.CompareNoCase(each) == 0; });
}

std::string ReadItem(IPackageFile& package, std::string_view name)
{
    int size = package.GetSize(name);
    std::string content(static_cast<std::size_t>(std::max(0, size)), '\0');
    content.resize(static_cast<std::size_t>(std::max(0, package.Read(name, content.data(), size))));
    return content;
}

bool WriteItem(IPackageFile& package, std::string_view name, std::string_view content)
{
    return package.Create(name) && package.Write(name, content.data(), static_cast<int>(content.size()));
}

std::vector<std::string> SplitLines(const std::string& text)
{
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

bool WriteSettings(
    const CString& file, const CString& settingsFolder, const CString& applicationId, const FileFilter& filter)
{
    auto folder = ToNativePath(settingsFolder);
    SSFILEHANDLE package;
    if (ssFileOpen(file, "qsf", 0, SSFILE_CREATE, package) < 0 || !WriteItem(*package, IdItem, applicationId)
        || !WriteItem(*package, VersionItem, FormatVersion))
        return false;
    std::string names;
    std::error_code error;
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
        entry.increment(error)) {
        auto name = entry->path().lexically_relative(folder).generic_string();
        std::error_code noFile;
        if (!entry->is_regular_file(noFile) || entry->file_size(noFile) > LargestFile || IsSecret(name)
            || !IsTransferred(settingsFolder, entry->path()) || name.find('\n') != name.npos)
            continue;
        std::ifstream source(entry->path(), std::ios::binary);
        std::string content { std::istreambuf_iterator<char>(source), {} };
        auto shared = source ? filter(GetFileName(name), std::move(content)) : std::nullopt;
        if (source && !shared)
            continue;
        if (!shared || !WriteItem(*package, "file/" + name, *shared))
            return false;
        names += name + "\n";
    }
    return !error && WriteItem(*package, FilesItem, names);
}

// Pages that the user has made or changed are named.
bool AskToReplace(CWnd* parent, IPackageFile& package, const std::vector<std::string>& names, const CString& folder)
{
    constexpr int MostNamed = 10;
    CString pages;
    bool replaces = false;
    for (int count = 0; auto& name : names) {
        auto path = folder + "/" + name;
        auto present = ReadWholeFile(path);
        if (!present || *present == ReadItem(package, "file/" + name))
            continue;
        replaces = true;
        if (name.ends_with(".qop") && ++count <= MostNamed + 1)
            pages += (pages.IsEmpty() ? "" : "、") + (count > MostNamed ? CString("…") : GetFileTitle(path));
    }
    if (!pages.IsEmpty())
        pages = FormatText(CString(PagesToo), pages);
    return !replaces
        || qoShowMessageStr(
               parent, CString(FormatText(CString(AskReplace), pages)), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2)
        == IDYES;
}

}

// An earlier export of that name gives way only to a whole one.
bool ExportSettings(
    const CString& file, const CString& settingsFolder, const CString& applicationId, const FileFilter& filter)
{
    auto beside = file + ".part";
    if (WriteSettings(beside, settingsFolder, applicationId, filter) && MoveFile(beside, file, TRUE))
        return true;
    DeleteFile(beside);
    return false;
}

void SetSettingsFolder(const CString& folder)
{
    theFolder = folder;
}

BOOL ShowExportFiles(CWnd* parent, const CString& folder, const CString& defaultName, const CString& applicationId,
    const FileFilter& filter)
{
    CFileDialog dialog(FALSE, "qsf", defaultName, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, GetFilter(), parent);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return FALSE;
    if (ExportSettings(dialog.GetPathName(), folder.IsEmpty() ? theFolder : folder, applicationId, filter))
        return TRUE;
    qoShowMessageStr(parent, CString(ExportFailed), MB_OK | MB_ICONEXCLAMATION);
    return FALSE;
}

BOOL ShowImportDlg(CWnd* parent, CString& file, CString& folder)
{
    CFileDialog dialog(TRUE, "qsf", nullptr, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, GetFilter(), parent);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return FALSE;
    file = dialog.GetPathName();
    folder = theFolder;
    return TRUE;
}

BOOL ShowImportFiles(CWnd* parent, const CString& file, CString& text, const CString& applicationId,
    const FileReview& allows, const std::function<void()>& onAgreed)
{
    text.Empty();
    auto refuse = [&](const DialogText& reason) {
        qoShowMessageStr(parent, CString(reason), MB_OK | MB_ICONEXCLAMATION);
        return FALSE;
    };
    SSFILEHANDLE package;
    if (ssFileOpen(file, "qsf", 0, SSFILE_READ, package) < 0 || CString(ReadItem(*package, IdItem)) != applicationId
        || !package->Exists(FilesItem))
        return refuse(NotOurs);

    // All names are checked before the first file changes.
    struct Item {
        std::string name, target;
    };
    std::vector<Item> items;
    std::set<std::string> known;
    for (auto& name : SplitLines(ReadItem(*package, FilesItem))) {
        auto target = ResolveBelow(theFolder, name);
        if (!target || IsSecret(name) || !package->Exists("file/" + name) || !known.insert(*target).second)
            return refuse(ImportFailed);
        // Left by an import that was cut off. Here it would take the place of what `allows` has seen.
        bool isLeftOver = GetFileExtension(*target).CompareNoCase(BesideMark) == 0;
        if (!isLeftOver && IsTransferred(theFolder, *target))
            items.push_back({ name, *target });
    }
    std::erase_if(
        items, [&](auto& item) { return !allows(GetFileName(item.target), ReadItem(*package, "file/" + item.name)); });
    std::vector<std::string> names;
    for (auto& item : items)
        names.push_back(item.name);
    if (!AskToReplace(parent, *package, names, theFolder))
        return FALSE;
    // All lie beside their places before the first takes its own: a full disk leaves the settings as they were.
    for (auto item = items.begin(); item != items.end(); ++item) {
        CreateFolder(GetFolderOf(item->target));
        if (WriteWholeFile(item->target + BesideMark, ReadItem(*package, "file/" + item->name)))
            continue;
        for (auto written = items.begin(); written != item; ++written)
            DeleteFile(written->target + BesideMark);
        return refuse(NotWritten);
    }
    onAgreed();
    for (auto& item : items) {
        if (!MoveFile(item.target + BesideMark, item.target, TRUE))
            return refuse(ImportFailed);
        text += CString(item.name) + "\n";
    }
    return TRUE;
}
