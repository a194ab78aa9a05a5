/*
 * Lets the user name, add, edit and order bookmarks by working directly on the Bookmark objects
 * passed by reference. Typed names go through CheckName, and refusals, from there or from
 * Bookmark, are shown by CheckBookmarkResult, after which the dialog stays open. CBookmarkTree
 * ties its items to paths. The editing dialog turns the selection into a path, changes the bar and
 * then rebuilds the tree with Show, because inserting, removing or moving shifts the paths of
 * other entries. Cancelling does not undo changes already made.
 */
#include "app/frame/bookmarks/BookmarkDialogs.h"

#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "pages/dialogs/FileTree.h"
#include "platform/ctl/edit.h"
#include "platform/text/mbcs.h"

namespace {

enum Template : UINT { NameTemplate = 25344, EditTemplate = 25345, OrderTemplate = 25346, AddPageTemplate = 25359 };
enum {
    BarUpButton = 1101,
    BarDownButton = 1102,
    UpButton = 1102,
    DownButton = 1103,
    AddButton = 1104,
    RenameButton = 1105,
    DeleteButton = 1106,
    NewFolderButton = 1107,
    NameEdit = 1121,
    PromptText = 1151,
    BarList = 1225,
    SourceBox = 1275,
    FirstTree = 1315,
    BarTree = 1316,
};

// A refusal returns false once the user has been told. The length is taken with MbLen, in the
// units of LongestName, and the check as a file name comes last, on a name that is neither empty
// nor too long.
bool CheckName(CWnd* parent, const CString& name)
{
    if (name.IsEmpty())
        return CheckBookmarkResult(parent, BookmarkRefusal::NoName);
    if (MbLen(name) > Bookmark::LongestName)
        return CheckBookmarkResult(parent, BookmarkRefusal::NameTooLong);
    return CCheckFileName::IsValidName(parent, name);
}

bool ReadName(CDialog& dialog, CString& name)
{
    dialog.GetDlgItemText(NameEdit, name);
    if (CheckName(&dialog, name.Trim()))
        return true;
    dialog.GotoDlgCtrl(dialog.GetDlgItem(NameEdit));
    return false;
}

}

bool CheckBookmarkResult(CWnd* parent, BookmarkResult result)
{
    if (result)
        qoShowMessage(parent, static_cast<UINT>(*result), MB_ICONEXCLAMATION);
    return !result;
}

// ---- The tree -----------------------------------------------------------------------------------------------------

void CBookmarkTree::Attach(int id, CWnd* dialog)
{
    SubclassDlgItem(static_cast<UINT>(id), dialog);
    SetTreeImages(*this, m_images);
}

void CBookmarkTree::Clear()
{
    // The paths go first: if deleting items sends a selection change, GetPath then finds nothing
    // and gives the empty path, not a place in the folder shown before.
    m_paths.clear();
    DeleteAllItems();
}

void CBookmarkTree::ShowEntries(const Bookmark& folder, bool isExpanded)
{
    Clear();
    // The folder itself gets no item here, so the empty path matches nothing and SelectPath leaves
    // the selection alone. ShowFolders does add the root, and can therefore select it with the
    // same path.
    AddChildren(folder, {}, TVI_ROOT, true);
    if (isExpanded)
        ExpandAll();
}

void CBookmarkTree::ShowFolders(const Bookmark& root)
{
    Clear();
    AddChildren(root, {}, Add(root, {}, TVI_ROOT), false);
    ExpandAll();
    SelectPath({});
}

void CBookmarkTree::ExpandAll()
{
    for (auto& [item, path] : m_paths)
        Expand(item, TVE_EXPAND);
}

HTREEITEM CBookmarkTree::Add(const Bookmark& entry, const Bookmark::Path& path, HTREEITEM parent)
{
    auto item = entry.IsFolder() ? InsertItem(entry.name, TreeFolderImage, TreeOpenFolderImage, parent)
                                 : InsertItem(entry.name, TreeItemImage, TreeItemImage, parent);
    m_paths.emplace_back(item, path);
    return item;
}

void CBookmarkTree::AddChildren(const Bookmark& folder, Bookmark::Path path, HTREEITEM parent, bool withBookmarks)
{
    // `path` is a copy with one more level, whose last number counts along with the children. It
    // counts skipped bookmarks too, so it stays an index into `children`: behind one bookmark, a
    // folder gets {1} even though it is the first item shown.
    path.push_back(0);
    for (auto& entry : folder.children) {
        if (withBookmarks || entry.IsFolder())
            AddChildren(entry, path, Add(entry, path, parent), withBookmarks);
        ++path.back();
    }
}

Bookmark::Path CBookmarkTree::GetPath(HTREEITEM item) const
{
    auto found = std::ranges::find_if(m_paths, [&](auto& each) { return each.first == item; });
    return found == m_paths.end() ? Bookmark::Path() : found->second;
}

void CBookmarkTree::SelectPath(const Bookmark::Path& path)
{
    auto found = std::ranges::find_if(m_paths, [&](auto& each) { return each.second == path; });
    if (found == m_paths.end())
        return;
    SelectItem(found->first);
    EnsureVisible(found->first);
}

// ---- A name -------------------------------------------------------------------------------------------------------

CBookMarkAdd::CBookMarkAdd(CWnd* parent, const CString& name, Purpose purpose)
    : CDialog(NameTemplate, parent)
    , m_name(name)
    , m_purpose(purpose)
{
}

BOOL CBookMarkAdd::OnInitDialog()
{
    // The rows are indexed by Purpose and must keep its order: RenameBar is 1 and takes title
    // 62935 with prompt 62938.
    constexpr struct {
        UINT title, prompt;
    } Texts[] = { { 62931, 62938 }, { 62935, 62938 }, { 62933, 62939 } };
    CDialog::OnInitDialog();
    SetWindowText(GetString(Texts[m_purpose].title));
    SetDlgItemText(PromptText, GetString(Texts[m_purpose].prompt));
    SetDlgItemText(NameEdit, m_name);
    return TRUE;
}

void CBookMarkAdd::OnOK()
{
    if (ReadName(*this, m_name))
        CDialog::OnOK();
}

// ---- Adding a page ------------------------------------------------------------------------------------------------

CBookMarkAddPageDlg::CBookMarkAddPageDlg(Bookmark& bar, Bookmark page, CWnd* parent)
    : CDialog(AddPageTemplate, parent)
    , m_bar(bar)
    , m_page(std::move(page))
{
}

BOOL CBookMarkAddPageDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    // A name used anywhere in the bar is numbered beforehand, so that the proposal passes the
    // check for taken names in OnOK.
    SetDlgItemText(NameEdit, NumberName(m_page.name, [&](auto& name) { return m_bar.HoldsBookmark(name); }));
    m_folders.Attach(FirstTree, this);
    m_folders.ShowFolders(m_bar);
    return TRUE;
}

void CBookMarkAddPageDlg::OnOK()
{
    auto place = m_folders.GetSelectedPath();
    // Insert would number a taken name by itself, and looks only in the target folder; here a name
    // found at any depth is refused instead. m_page is copied in, so it is still whole for another
    // try after a refusal.
    if (ReadName(*this, m_page.name)
        && CheckBookmarkResult(
            this, m_bar.HoldsBookmark(m_page.name) ? BookmarkRefusal::NameTaken : m_bar.Insert(place, m_page)))
        CDialog::OnOK();
}

// ---- Editing a bar ------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CBookMarkSetCur, CDialog)
ON_CONTROL(CBN_SELCHANGE, SourceBox, OnSourceChosen)
ON_BN_CLICKED(AddButton, OnAdd)
ON_BN_CLICKED(NewFolderButton, OnNewFolder)
ON_BN_CLICKED(RenameButton, OnRename)
ON_BN_CLICKED(DeleteButton, OnDelete)
ON_BN_CLICKED(UpButton, OnUp)
ON_BN_CLICKED(DownButton, OnDown)
ON_NOTIFY(TVN_SELCHANGED, FirstTree, OnSelected)
ON_NOTIFY(NM_DBLCLK, FirstTree, OnSourceDoubleClick)
ON_NOTIFY(TVN_SELCHANGED, BarTree, OnSelected)
ON_NOTIFY(NM_CLICK, BarTree, OnBarClick)
ON_NOTIFY(TVN_ENDLABELEDIT, BarTree, OnRenamed)
END_MESSAGE_MAP()

CBookMarkSetCur::CBookMarkSetCur(CWnd* parent, Bookmark& bar, std::vector<Bookmark> sources)
    : CDialog(EditTemplate, parent)
    , m_bar(bar)
    , m_sources(std::move(sources))
{
}

BOOL CBookMarkSetCur::OnInitDialog()
{
    CDialog::OnInitDialog();
    CString title;
    GetWindowText(title);
    SetWindowText(title + " - " + m_bar.name);
    PrepareButtons();
    m_sourceBox.SubclassDlgItem(SourceBox, this);
    for (auto& source : m_sources)
        m_sourceBox.AddString(source.name);
    // GetSource uses the box's selection as the index into m_sources, so a choice must be set
    // before OnSourceChosen, and `sources` must not be empty. SetCurSel sends no CBN_SELCHANGE,
    // hence the direct call below.
    m_sourceBox.SetCurSel(0);
    m_sourceTree.Attach(FirstTree, this);
    m_barTree.Attach(BarTree, this);
    m_barTree.ModifyStyle(0, TVS_EDITLABELS);
    OnSourceChosen();
    Show({});
    return TRUE;
}

void CBookMarkSetCur::PrepareButtons()
{
    constexpr UINT EditStrip = 51, ActionStrip = 55;
    constexpr int Side = 16;
    constexpr struct {
        UINT id, strip;
        int picture;
        UINT tip;
    } Buttons[] = {
        { UpButton, ActionStrip, 3, 43615 },
        { DownButton, ActionStrip, 4, 43616 },
        { RenameButton, EditStrip, 3, 43617 },
        { DeleteButton, EditStrip, 1, 43618 },
        { NewFolderButton, EditStrip, 2, 43619 },
    };
    m_tips.Create(this);
    for (auto* button = m_buttons.data(); auto& look : Buttons) {
        button->SubclassDlgItem(look.id, this);
        button->SetBitmap(look.strip, Side, Side, look.picture);
        m_tips.AddTool(button++, GetString(look.tip));
    }
}

// While a name is edited, Enter and Escape end that and not the dialog.
BOOL CBookMarkSetCur::PreTranslateMessage(MSG* message)
{
    m_tips.RelayEvent(message);
    bool endsEditing = message->message == WM_KEYDOWN && (message->wParam == VK_RETURN || message->wParam == VK_ESCAPE);
    if (!endsEditing || !m_barTree.GetEditControl())
        return CDialog::PreTranslateMessage(message);
    // Escape passes TRUE and drops the text; Enter passes FALSE and leaves it to OnRenamed to
    // judge.
    m_barTree.EndEditLabelNow(message->wParam == VK_ESCAPE);
    return TRUE;
}

void CBookMarkSetCur::Show(const Bookmark::Path& selected)
{
    m_barTree.ShowEntries(m_bar, true);
    m_barTree.SelectPath(selected);
    EnableButtons();
}

void CBookMarkSetCur::EnableButtons()
{
    auto selected = m_barTree.GetSelectedItem();
    // With nothing selected the path is empty and At gives the source itself, a folder, so Add
    // stays disabled.
    GetDlgItem(AddButton)->EnableWindow(!GetSource().At(m_sourceTree.GetSelectedPath()).IsFolder());
    GetDlgItem(UpButton)->EnableWindow(selected && m_barTree.GetPrevSiblingItem(selected));
    GetDlgItem(DownButton)->EnableWindow(selected && m_barTree.GetNextSiblingItem(selected));
    GetDlgItem(RenameButton)->EnableWindow(selected != nullptr);
    GetDlgItem(DeleteButton)->EnableWindow(selected != nullptr);
}

void CBookMarkSetCur::OnSourceChosen()
{
    m_sourceTree.ShowEntries(GetSource(), false);
    EnableButtons();
}

void CBookMarkSetCur::Insert(Bookmark entry)
{
    // Bookmark::Insert turns `place` into the path of the new entry. With that selected, the next
    // one goes right behind it, or into it if it is a folder.
    auto place = m_barTree.GetSelectedPath();
    if (CheckBookmarkResult(this, m_bar.Insert(place, std::move(entry))))
        Show(place);
}

void CBookMarkSetCur::OnAdd()
{
    // A double click comes here whatever the state of the Add button, so folders are kept out once
    // more.
    if (auto& entry = GetSource().At(m_sourceTree.GetSelectedPath()); !entry.IsFolder())
        Insert(entry);
}

void CBookMarkSetCur::OnNewFolder()
{
    CBookMarkAdd dialog(this, "", CBookMarkAdd::AddFolder);
    if (qoDoModal(&dialog) == IDOK)
        Insert({ dialog.GetName() });
}

void CBookMarkSetCur::OnRename()
{
    // A tree control edits a label only while it has the focus, which a click on the button has
    // taken away.
    m_barTree.SetFocus();
    if (auto* edit = m_barTree.EditLabel(m_barTree.GetSelectedItem()))
        edit->LimitText(Bookmark::LongestName);
}

void CBookMarkSetCur::OnRenamed(NMHDR* header, LRESULT* result)
{
    auto& item = reinterpret_cast<NMTVDISPINFO*>(header)->item;
    *result = FALSE;
    if (!item.pszText)
        return;
    auto name = CString(item.pszText).Trim();
    // The result stays FALSE so that the control does not store the raw text; the trimmed name is
    // set by hand. After a refusal, editing is started again by a posted click, once the control
    // has finished with this notification.
    if (CheckName(this, name) && CheckBookmarkResult(this, m_bar.Rename(m_barTree.GetPath(item.hItem), name)))
        m_barTree.SetItemText(item.hItem, name);
    else
        PostMessage(WM_COMMAND, RenameButton);
}

void CBookMarkSetCur::OnDelete()
{
    auto path = m_barTree.GetSelectedPath();
    if (path.empty())
        return;
    bool hasNext = m_barTree.GetNextSiblingItem(m_barTree.GetSelectedItem()) != nullptr;
    m_bar.Remove(path);
    // The next sibling moves up into the freed place and is selected; without one it is the
    // previous sibling, and without that the folder around. Removing {2,1} as the last entry
    // selects {2,0}; removing {2,0} as the only one gives -1 and then {2}.
    if (!hasNext && --path.back() < 0)
        path.pop_back();
    Show(path);
}

void CBookMarkSetCur::Move(int by)
{
    if (auto path = m_barTree.GetSelectedPath(); !path.empty() && m_bar.Move(path, by))
        Show(path);
}

// Without a selection entries go onto the bar itself.
void CBookMarkSetCur::OnBarClick(NMHDR*, LRESULT*)
{
    CPoint point;
    GetCursorPos(&point);
    m_barTree.ScreenToClient(&point);
    if (!m_barTree.HitTest(point))
        Show({});
}

// ---- Ordering the bars --------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CBookMarkSetSequ, CDialog)
ON_BN_CLICKED(BarUpButton, OnUp)
ON_BN_CLICKED(BarDownButton, OnDown)
ON_CONTROL(LBN_SELCHANGE, BarList, OnSelected)
END_MESSAGE_MAP()

CBookMarkSetSequ::CBookMarkSetSequ(CWnd* parent, Bookmark& root, int selected)
    : CDialog(OrderTemplate, parent)
    , m_root(root)
    , m_selected(selected)
{
}

BOOL CBookMarkSetSequ::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(BarList, this);
    Show();
    return TRUE;
}

void CBookMarkSetSequ::Show()
{
    m_list.ResetContent();
    for (auto& bar : m_root.children)
        m_list.AddString(bar.name);
    m_list.SetCurSel(m_selected);
    OnSelected();
}

void CBookMarkSetSequ::OnSelected()
{
    m_selected = m_list.GetCurSel();
    GetDlgItem(BarUpButton)->EnableWindow(m_selected > 0);
    GetDlgItem(BarDownButton)->EnableWindow(m_selected >= 0 && m_selected + 1 < m_list.GetCount());
}

void CBookMarkSetSequ::Move(int by)
{
    Bookmark::Path path { m_selected };
    // Without a selection, -1 must stop here: moved down it would become 0, which Bookmark::Move
    // accepts as a target.
    if (m_selected < 0 || !m_root.Move(path, by))
        return;
    m_selected = path.back();
    Show();
}
