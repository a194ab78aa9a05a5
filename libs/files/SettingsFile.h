#pragma once

#include "platform/text/string.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class CWnd;

// Of one user. Those of other users may lie beside them.
constexpr const char* SettingsFolders[]
    = { "Data", "Page", "Layout", "Favorite", "Recent", "Sound", "Cloud", "Plugin" };

// The user's settings in one ".qsf" file. They lie in this folder, which is set after every login.
void SetSettingsFolder(const CString& folder);

// The content without what stays on this machine. None: all of it does.
using FileFilter = std::function<std::optional<std::string>(const CString& fileName, std::string content)>;
// Writes the files of the user with this folder into one, but those with accounts, passwords and keys. Gives back the
// names of those that are too large for an import; none when it fails.
std::optional<std::vector<CString>> ExportSettings(
    const CString& file, const CString& folder, const CString& applicationId, const FileFilter& filter);
// Asks for a file and exports into it; tells what it leaves out. An empty folder: the one above.
BOOL ShowExportFiles(CWnd* parent, const CString& folder, const CString& defaultName, const CString& applicationId,
    const FileFilter& filter);
// Chooses the file; `folder` is where the settings will go.
BOOL ShowImportDlg(CWnd* parent, CString& file, CString& folder);
// What the program does in an import. Files are named without their folders.
struct ImportSteps {
    std::function<CString(const CString& fileName)> getPageTitle = [](auto& name) { return name; }; // a delivered one's
    std::function<bool(const CString& fileName, std::string_view content)> allows
        = [](auto&, auto) { return true; }; // else it stays as it is
    std::function<void()> onAgreed = [] { }; // before what comes is joined with what is there
    std::function<void()> onChange = [] { }; // just before the first changes
};
// Puts them in place of the present ones, if the user agrees; delivered pages that the file doesn't hold stay. Refuses
// another program's file; tells what else it leaves out. `text` names what came.
BOOL ShowImportFiles(
    CWnd* parent, const CString& file, CString& text, const CString& applicationId, const ImportSteps& steps);
