/*
 * Collects folders a user is likely to start from and makes new ones on request. ListPlaces works
 * from HOME: it reads the desktop's folder settings, adds what is mounted for that user and keeps
 * the entries that are directories at that moment. AskForNewFolder runs a small modal dialog that
 * creates the folder before it closes, so a path that comes back names a folder just made.
 */
#include "platform/dlg/places.h"

#include "platform/ctl/button.h"
#include "platform/ctl/edit.h"
#include "platform/dlg/dialog.h"
#include "platform/dlg/msgbox.h"
#include "platform/res/texts.h"

#include <fstream>

namespace fs = std::filesystem;

namespace {

// Lines such as XDG_DESKTOP_DIR="$HOME/桌面".
std::vector<fs::path> ReadDesktopFolders(const fs::path& home)
{
    auto* config = std::getenv("XDG_CONFIG_HOME");
    // Without such a file the stream fails, the loop does not run and the list stays empty.
    std::ifstream file((config ? config : home / ".config") / "user-dirs.dirs");
    std::vector<fs::path> folders;
    for (std::string line; std::getline(file, line);) {
        for (std::string_view key :
            { "XDG_DESKTOP_DIR=", "XDG_DOCUMENTS_DIR=", "XDG_DOWNLOAD_DIR=", "XDG_PICTURES_DIR=" }) {
            if (!line.starts_with(key))
                continue;
            CString folder(line.substr(key.size()));
            folder.Remove('"');
            folder.Replace("$HOME", home.c_str());
            folders.emplace_back(folder.Std());
        }
    }
    return folders;
}

class CNewFolderDlg : public CDialog {
public:
    CNewFolderDlg(CWnd& owner, fs::path parent)
        : m_parent(std::move(parent))
    {
        constexpr DWORD Shown = WS_CHILD | WS_VISIBLE | WS_TABSTOP;
        m_template.title = dialog_text::NewFolderTitle;
        m_template.rect = { 0, 0, 170, 49 };
        m_template.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
        m_template.controls = {
            { NameId, "EDIT", "", { 7, 7, 156, 14 }, Shown | WS_BORDER | ES_AUTOHSCROLL, 0 },
            { IDOK, "BUTTON", dialog_text::Ok, { 59, 28, 50, 14 }, Shown | BS_DEFPUSHBUTTON, 0 },
            { IDCANCEL, "BUTTON", dialog_text::Cancel, { 113, 28, 50, 14 }, Shown, 0 },
        };
        InitModalIndirect(&m_template, &owner);
    }

    const fs::path& GetFolder() const { return m_made; }

private:
    static constexpr int NameId = 1152;

    void OnOK() override
    {
        CString name;
        GetDlgItemText(NameId, name);
        m_made = m_parent / name.Trim().Std();
        std::error_code error;
        // create_directory is also false for a folder that exists already, so a repeated name ends
        // in the message and the dialog stays open. A slash is refused first, because it could
        // lead elsewhere than to a direct child of the parent.
        if (name.FindOneOf("/\\") < 0 && fs::create_directory(m_made, error))
            return CDialog::OnOK();
        MessageBox(this, CString(dialog_text::FolderNotMade), CString(dialog_text::NewFolderTitle), MB_ICONWARNING);
    }

    fs::path m_parent;
    fs::path m_made;
    DialogTemplate m_template;
};

}

std::vector<FilePlace> ListPlaces()
{
    std::vector<FilePlace> places;
    std::error_code error;
    if (auto* home = std::getenv("HOME")) {
        places.push_back({ dialog_text::Home, home });
        auto folders = ReadDesktopFolders(home);
        for (fs::path mounts : { "/media", "/run/media" }) {
            // With HOME=/home/user this looks in /media/user and /run/media/user. A directory that
            // cannot be read gives the end iterator and adds nothing.
            for (fs::directory_iterator at(mounts / fs::path(home).filename(), error), end; at != end;
                at.increment(error))
                folders.push_back(at->path());
        }
        for (auto& folder : folders) {
            // A setting of "$HOME/" expands to a path that ends in a slash and has no filename, so
            // home is not listed twice.
            if (folder.has_filename() && fs::is_directory(folder, error))
                places.push_back({ CString(folder.filename().string()), folder });
        }
    }
    places.push_back({ dialog_text::Computer, "/" });
    return places;
}

std::optional<fs::path> AskForNewFolder(CWnd& owner, const fs::path& parent)
{
    CNewFolderDlg dialog(owner, parent);
    return dialog.DoModal() == static_cast<INT_PTR>(IDOK) ? std::optional(dialog.GetFolder()) : std::nullopt;
}
