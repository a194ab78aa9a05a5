#include "pages/dialogs/FileDialogs.h"

#include "libs/controls/ListTools.h"
#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "libs/text/Texts.h"
#include "pages/dialogs/Texts.h"
#include "pages/Doc.h"
#include "pages/NavMgr.h"
#include "pages/StoredPages.h"
#include "platform/ctl/edit.h"
#include "platform/file/path.h"
#include "shell/AppValues.h"
#include "shell/FrameCommands.h"
#include "shell/FrameMgrFeature.h"
#include "shell/IMainFrame.h"

namespace {

enum Template : UINT {
    OpenTemplate = 561,
    SaveTemplate = 562,
    LayoutTemplate = 563,
    AddFavouriteTemplate = 564,
    EditFavouritesTemplate = 565,
    FolderTemplate = 566,
};
enum {
    NewFolderButton = 1101,
    RenameButton = 1102,
    DeleteButton = 1103,
    MoveButton = 1104,
    NameEdit = 1121,
    SystemPageBox = 1198,
};
constexpr int FileLongestName = 60;

// The path of a name that is free in the folder, or is that of `self`.
std::optional<CString> AskForFreeName(
    CWnd* parent, UINT titleId, const CString& folder, const CString& extension, const UserFile& self = {})
{
    auto name = AskForName(parent, GetString(titleId), self.title, [&](const CString& typed) {
        if (!CCheckFileName::IsFileName(typed))
            return GetString(texts::BadName);
        bool isTaken = typed != self.title && PathFileExists(folder + "\\" + typed + extension);
        return isTaken ? GetString(page_text::NameTaken) : CString();
    });
    return name && *name != self.title ? std::optional(folder + "\\" + *name + extension) : std::nullopt;
}

// Pages that are open go on in the file that has been moved, alone or with its folder.
void FollowInWorkspaces(const CString& from, const CString& to)
{
    auto* manager = GetFrameMgr();
    for (int index = 0; manager && index < manager->GetMainFrameCount(); ++index) {
        for (int workspace = 0; workspace < PageWorkspaces; ++workspace) {
            auto* document = manager->GetMainFrame(index)->GetWorkspaceDoc(workspace);
            if (!document)
                continue;
            document->GetNavMgr()->FollowMove(from, to);
            if (document->GetKind() != LinkPage || document->IsUntitledPage() || document->IsSystemPage())
                continue;
            if (auto moved = GetMovedPath(document->GetUrl(), from, to); !moved.IsEmpty())
                document->SetPathName(moved);
        }
    }
}

class CChooseFolderDlg : public CFileTreeDlg {
public:
    CChooseFolderDlg(CWnd* parent, const UserFolder& folder)
        : CFileTreeDlg(FolderTemplate, parent, folder, CFileTree::FoldersOnly)
    {
    }
    const CString& GetFolder() const { return m_chosen; }

private:
    void OnSelected() override { m_chosen = m_tree.GetSelectedFolder(); }

    CString m_chosen;
};

}

void FollowMovedPages(const CString& from, const CString& to)
{
    if (auto* links = FindFrameMgrFeature<IPageLinks>())
        links->OnPageMoved(from, to);
    FollowMovedFile(from, to);
    FollowInWorkspaces(from, to);
}

// ---- The tree and its buttons -------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CFileTreeDlg, CDialog)
ON_BN_CLICKED(NewFolderButton, OnNewFolder)
ON_BN_CLICKED(RenameButton, OnRename)
ON_BN_CLICKED(DeleteButton, OnDelete)
ON_BN_CLICKED(MoveButton, OnMove)
ON_NOTIFY(TVN_SELCHANGED, CFileTree::ControlId, OnSelectionChanged)
ON_NOTIFY(NM_DBLCLK, CFileTree::ControlId, OnDoubleClick)
END_MESSAGE_MAP()

CFileTreeDlg::CFileTreeDlg(UINT templateId, CWnd* parent, UserFolder folder, CFileTree::Content content)
    : CDialog(templateId, parent)
    , m_folder(std::move(folder))
    , m_content(content)
{
}

BOOL CFileTreeDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CreateFolder(m_folder.path);
    m_tree.Attach(this);
    Show(m_folder.path);
    return TRUE;
}

void CFileTreeDlg::Show(const CString& selected)
{
    m_tree.Clear();
    m_tree.AddFolder(m_folder, m_content);
    m_tree.SelectPath(selected);
    OnSelected();
}

void CFileTreeDlg::EnableItem(int id, bool isEnabled)
{
    if (auto* item = GetDlgItem(id))
        item->EnableWindow(isEnabled);
}

void CFileTreeDlg::OnSelected()
{
    for (int button : { RenameButton, DeleteButton, MoveButton })
        EnableItem(button, m_tree.GetSelectedFile() && !m_tree.IsRootSelected());
}

void CFileTreeDlg::OnDoubleClick(NMHDR*, LRESULT*)
{
    if (auto* file = m_tree.GetSelectedFile(); file && !file->isFolder)
        OnFileChosen();
}

void CFileTreeDlg::OnNewFolder()
{
    auto path = AskForFreeName(this, page_text::NewFolder, m_tree.GetSelectedFolder(), "");
    if (!path)
        return;
    if (!CreateFolder(*path))
        qoShowMessage(this, page_text::NotChanged, MB_ICONEXCLAMATION, GetFileName(*path));
    Show(*path);
}

void CFileTreeDlg::OnRename()
{
    auto file = *m_tree.GetSelectedFile();
    auto extension = file.isFolder ? CString() : m_folder.extension;
    if (auto path = AskForFreeName(this, page_text::Rename, GetFolderOf(file.path), extension, file))
        Move(file, *path);
}

void CFileTreeDlg::OnMove()
{
    auto file = *m_tree.GetSelectedFile();
    CChooseFolderDlg dialog(this, m_folder);
    if (qoDoModal(&dialog) != IDOK)
        return;
    auto target = dialog.GetFolder() + "\\" + GetFileName(file.path);
    if (!PathFileExists(target))
        Move(file, target);
    else if (ToNativePath(target) != ToNativePath(file.path))
        qoShowMessage(this, page_text::NameTaken, MB_ICONEXCLAMATION);
}

void CFileTreeDlg::Move(const UserFile& file, const CString& target)
{
    // A folder can't go into itself.
    if (!GetPathBelow(file.path, target).IsEmpty() || !MoveFile(file.path, target)) {
        qoShowMessage(this, page_text::NotChanged, MB_ICONEXCLAMATION, file.title);
        return;
    }
    FollowMovedPages(file.path, target);
    Show(target);
}

void CFileTreeDlg::OnDelete()
{
    auto file = *m_tree.GetSelectedFile();
    auto question = file.isFolder ? page_text::AskDeleteFolder : page_text::AskDeleteFile;
    if (qoShowMessage(this, question, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, file.title) != IDYES)
        return;
    if (!(file.isFolder ? DeleteFolder(file.path) : DeleteFile(file.path)))
        qoShowMessage(this, page_text::NotChanged, MB_ICONEXCLAMATION, file.title);
    Show(GetFolderOf(file.path));
}

CEditFavDlg::CEditFavDlg(CWnd* parent)
    : CFileTreeDlg(EditFavouritesTemplate, parent, UserFolder::Favourites())
{
}

// ---- Opening ------------------------------------------------------------------------------------------------------

CPageOpenDlg::CPageOpenDlg(CWnd* parent)
    : CFileTreeDlg(OpenTemplate, parent, UserFolder::Pages())
{
}

void CPageOpenDlg::OnSelected()
{
    CFileTreeDlg::OnSelected();
    auto* file = m_tree.GetSelectedFile();
    m_path = file && !file->isFolder ? file->path : CString();
    EnableItem(IDOK, !m_path.IsEmpty());
}

void CPageOpenDlg::OnOK()
{
    if (!m_path.IsEmpty())
        CDialog::OnOK();
}

// ---- Saving -------------------------------------------------------------------------------------------------------

CFileNameDlg::CFileNameDlg(UINT templateId, CWnd* parent, UserFolder folder, const CString& name)
    : CFileTreeDlg(templateId, parent, std::move(folder))
    , m_path(name)
{
}

BOOL CFileNameDlg::OnInitDialog()
{
    CFileTreeDlg::OnInitDialog();
    bool isPath = !GetPathBelow(m_folder.path, m_path).IsEmpty();
    if (isPath)
        m_tree.SelectPath(m_path);
    SendDlgItemMessage(NameEdit, EM_LIMITTEXT, FileLongestName);
    SetDlgItemText(NameEdit, isPath ? GetFileTitle(m_path) : m_path);
    GotoDlgCtrl(GetDlgItem(NameEdit));
    return FALSE;
}

void CFileNameDlg::OnSelected()
{
    if (auto* file = m_tree.GetSelectedFile(); file && !file->isFolder)
        SetDlgItemText(NameEdit, file->title);
}

void CFileNameDlg::OnOK()
{
    CString name;
    GetDlgItemText(NameEdit, name);
    name.Trim();
    if (!CCheckFileName::IsValidName(this, name)) {
        GotoDlgCtrl(GetDlgItem(NameEdit));
        return;
    }
    m_path = m_tree.GetSelectedFolder() + "\\" + name + m_folder.extension;
    constexpr UINT Question = MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2;
    if (!PathFileExists(m_path) || qoShowMessage(this, dialog_text::Replace.id, Question, name) == IDYES)
        CDialog::OnOK();
}

CPageSaveDlg::CPageSaveDlg(CWnd* parent, const CString& name)
    : CFileNameDlg(SaveTemplate, parent, UserFolder::Pages(), name)
{
}

BOOL CPageSaveDlg::OnInitDialog()
{
    GetDlgItem(SystemPageBox)->ShowWindow(AppValues().CanEditSystemPage() ? SW_SHOW : SW_HIDE);
    return CFileNameDlg::OnInitDialog();
}

void CPageSaveDlg::OnOK()
{
    m_isSystemPage = IsDlgButtonChecked(SystemPageBox) != 0;
    CFileNameDlg::OnOK();
}

CLayoutSaveDlg::CLayoutSaveDlg(CWnd* parent)
    : CFileNameDlg(LayoutTemplate, parent, UserFolder::Layouts(), "")
{
}

CAddFavDlg::CAddFavDlg(const CString& name, CWnd* parent)
    : CFileNameDlg(AddFavouriteTemplate, parent, UserFolder::Favourites(), name)
{
}
