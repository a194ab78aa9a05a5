/*
 * Exports the settings folder of a user into one package and imports such a package again. An
 * export walks the folder, passes each file through the caller's filter and lists the names it
 * wrote. An import goes through fixed stages: check the package, judge each listed file, ask the
 * user, apply the caller's veto, write new files beside the old ones and then move them into
 * place. SetSettingsFolder must have run before an import, as the targets are resolved below that
 * folder.
 */
#include "libs/files/SettingsFile.h"

#include "libs/files/ImportJudge.h"
#include "libs/files/PackageFile.h"
#include "libs/files/RcFile.h"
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
// Counts accepted files only: once 5000 are in, further names are left out.
constexpr std::size_t MostFiles = 5000;
constexpr const char* BesideMark = ".new"; // what an import writes first

constexpr DialogText ExportFailed { 61545, "無法匯出系統設定，請確認資料夾可以寫入。" };
constexpr DialogText TooLarge { 61564, "下列檔案太大，沒有匯出：\n\n%s" };
constexpr DialogText NotOurs { 61546, "這不是本系統的設定檔。" };
constexpr DialogText ImportFailed { 61547, "設定檔已損毀，沒有匯入任何設定。" };
// The %s takes PagesToo with the page titles filled in, or nothing when no page is replaced.
constexpr DialogText AskReplace { 61549, "匯入會取代目前的自選股、欄位、警示與其他設定%s。\n\n要繼續嗎?" };
constexpr DialogText PagesToo { 61544, "，以及這些頁面：\n%s" };
constexpr DialogText NotWritten { 61548, "無法寫入使用者資料夾，沒有匯入任何設定。" };

CString theFolder;

CString GetFilter()
{
    return CString(FileKind) + " (*.qsf)|*.qsf||";
}

std::string ReadItem(IPackageFile& package, std::string_view name)
{
    // A missing item reports -1, which makes an empty buffer. The text is then cut to what was
    // really read: a size of 10 with 6 bytes read gives 6 characters, and a negative result gives
    // none.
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
    // A final line break adds no empty entry: "a\nb\n" gives two lines.
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

std::optional<std::vector<CString>> WriteSettings(
    const CString& file, const CString& settingsFolder, const CString& applicationId, const FileFilter& filter)
{
    auto folder = ToNativePath(settingsFolder);
    SSFILEHANDLE package;
    if (ssFileOpen(file, "qsf", 0, SSFILE_CREATE, package) < 0 || !WriteItem(*package, IdItem, applicationId)
        || !WriteItem(*package, VersionItem, FormatVersion))
        return {};
    std::string names;
    std::vector<CString> tooLarge;
    std::error_code error;
    // The forms with an error code don't throw. A failure while walking ends the loop and makes
    // the whole export fail, so an incomplete folder never passes for a complete one.
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
        entry.increment(error)) {
        // Names are relative to the folder and use forward slashes, such as "Page/a.qop", so that
        // they don't depend on where the user's folder lies.
        auto name = entry->path().lexically_relative(folder).generic_string();
        std::error_code noFile;
        if (!IsSettingsFile(name) || !entry->is_regular_file(noFile))
            continue;
        if (entry->file_size(noFile) > LargestImportedFile) {
            tooLarge.emplace_back(name);
            continue;
        }
        std::ifstream source(entry->path(), std::ios::binary);
        std::string content { std::istreambuf_iterator<char>(source), {} };
        // None from the filter keeps a readable file out without a word. A file that can't be
        // opened also gives none, but ends the export as failed below.
        auto shared = source ? filter(GetFileName(name), std::move(content)) : std::nullopt;
        if (source && !shared)
            continue;
        if (!shared || !WriteItem(*package, "file/" + name, *shared))
            return {};
        names += name + "\n";
    }
    // The list is written last and names only files that are in the package. The import refuses a
    // package without it, which covers one that was broken off.
    return !error && WriteItem(*package, FilesItem, names) ? std::optional(std::move(tooLarge)) : std::nullopt;
}

// The name as the package lists it, and the path below the settings folder that it will replace.
struct ImportedFile {
    std::string name, target;
};

// Pages that the user has made or changed are named.
bool AskToReplace(CWnd* parent, IPackageFile& package, const std::vector<ImportedFile>& files, const ImportSteps& steps)
{
    std::vector<CString> pages;
    bool replaces = false;
    for (auto& file : files) {
        auto content = ReadItem(package, "file/" + file.name);
        // The store of system files is compared file by file, as the import joins it with the
        // present one; only contents that differ count as replaced.
        if (IsSystemFileStore(file.name)) {
            for (auto& replaced : ListReplacedFiles(file.target, content)) {
                replaces = true;
                if (auto title = steps.getPageTitle(replaced); !title.IsEmpty()) // else a layout or the like
                    pages.push_back(title);
            }
            continue;
        }
        auto present = ReadWholeFile(file.target);
        // Files that are new or equal to the present ones replace nothing.
        if (!present || *present == content)
            continue;
        replaces = true;
        if (file.name.ends_with(".qop"))
            pages.push_back(GetFileTitle(file.target));
    }
    auto pagesToo = pages.empty() ? CString() : CString(FormatText(CString(PagesToo), JoinSomeNames(pages, "、")));
    // Without anything to replace the user isn't asked and the import goes on. The second button,
    // No, is the default.
    return !replaces
        || qoShowMessageStr(
               parent, CString(FormatText(CString(AskReplace), pagesToo)), MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2)
        == IDYES;
}

// All lie beside their places before the first takes its own: a full disk leaves the settings as they were.
bool WriteBeside(IPackageFile& package, const std::vector<ImportedFile>& files)
{
    for (auto file = files.begin(); file != files.end(); ++file) {
        CreateFolder(GetFolderOf(file->target));
        auto content = std::optional(ReadItem(package, "file/" + file->name));
        // The joined store is written in place of the package's, so the user's other system files
        // survive the move. None, as for an unreadable store, fails the whole step.
        if (IsSystemFileStore(file->name))
            content = JoinStores(file->target, *content);
        if (content && WriteWholeFile(file->target + BesideMark, *content))
            continue;
        // Removes the files written before the failing one; no target has been touched yet.
        for (auto written = files.begin(); written != file; ++written)
            DeleteFile(written->target + BesideMark);
        return false;
    }
    return true;
}

}

// An earlier export of that name gives way only to a whole one.
std::optional<std::vector<CString>> ExportSettings(
    const CString& file, const CString& settingsFolder, const CString& applicationId, const FileFilter& filter)
{
    // WriteSettings releases its package on return, which is when the content takes effect, so the
    // move finds a finished file.
    auto beside = file + ".part";
    auto tooLarge = WriteSettings(beside, settingsFolder, applicationId, filter);
    if (tooLarge && MoveFile(beside, file, TRUE))
        return tooLarge;
    DeleteFile(beside);
    return {};
}

void SetSettingsFolder(const CString& folder)
{
    theFolder = folder;
}

// TRUE also when files were too large and left out, which the user is told; FALSE when he cancels
// or the export fails.
BOOL ShowExportFiles(CWnd* parent, const CString& folder, const CString& defaultName, const CString& applicationId,
    const FileFilter& filter)
{
    CFileDialog dialog(FALSE, "qsf", defaultName, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, GetFilter(), parent);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return FALSE;
    auto tooLarge = ExportSettings(dialog.GetPathName(), folder.IsEmpty() ? theFolder : folder, applicationId, filter);
    if (!tooLarge)
        qoShowMessageStr(parent, CString(ExportFailed), MB_OK | MB_ICONEXCLAMATION);
    else if (!tooLarge->empty())
        qoShowMessageStr(
            parent, CString(FormatText(CString(TooLarge), JoinSomeNames(*tooLarge, "\n"))), MB_OK | MB_ICONEXCLAMATION);
    return tooLarge.has_value();
}

// On cancel both outputs keep their former values.
BOOL ShowImportDlg(CWnd* parent, CString& file, CString& folder)
{
    CFileDialog dialog(TRUE, "qsf", nullptr, OFN_HIDEREADONLY | OFN_FILEMUSTEXIST, GetFilter(), parent);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return FALSE;
    file = dialog.GetPathName();
    folder = theFolder;
    return TRUE;
}

BOOL ShowImportFiles(
    CWnd* parent, const CString& file, CString& text, const CString& applicationId, const ImportSteps& steps)
{
    text.Empty();
    auto refuse = [&](const DialogText& reason) {
        qoShowMessageStr(parent, CString(reason), MB_OK | MB_ICONEXCLAMATION);
        return FALSE;
    };
    SSFILEHANDLE package;
    // The order matters: the package may be used only once it has opened.
    if (ssFileOpen(file, "qsf", 0, SSFILE_READ, package) < 0 || CString(ReadItem(*package, IdItem)) != applicationId
        || !package->Exists(FilesItem))
        return refuse(NotOurs);

    // All are judged before the first changes.
    std::vector<ImportedFile> items;
    std::vector<CString> leftOut;
    // Holds listed names and accepted targets together. A name listed twice is left out the second
    // time, and so is a different name that resolves to a target already taken; otherwise two
    // items would share one ".new" file.
    std::set<std::string> known;
    for (auto& name : SplitLines(ReadItem(*package, FilesItem))) {
        auto source = "file/" + name;
        // The content is read only for a new name that is below the limit and present.
        bool mayComeIn = known.insert(name).second && items.size() < MostFiles && package->Exists(source)
            && MayComeIn(name, ReadItem(*package, source));
        auto target = mayComeIn ? ResolveBelow(theFolder, name) : std::nullopt;
        if (!target || !known.insert(*target).second)
            leftOut.emplace_back(name);
        else
            items.push_back({ name, *target });
    }
    // Shown before the question, so the user decides knowing what won't come.
    ShowLeftOut(parent, leftOut);
    if (!AskToReplace(parent, *package, items, steps))
        return FALSE;
    // Last: the broker may be told what the user agrees to there.
    std::erase_if(items,
        [&](auto& item) { return !steps.allows(GetFileName(item.target), ReadItem(*package, "file/" + item.name)); });
    // Must precede WriteBeside, which reads the user's present store to join it.
    steps.onAgreed();
    if (!WriteBeside(*package, items))
        return refuse(NotWritten);
    // From here on new contents are complete on disk and only moves remain.
    steps.onChange();
    for (auto& item : items) {
        if (!MoveFile(item.target + BesideMark, item.target, TRUE))
            return refuse(ImportFailed);
        // Added after the move, so the text names just the files that are in place.
        text += CString(item.name) + "\n";
    }
    return TRUE;
}
