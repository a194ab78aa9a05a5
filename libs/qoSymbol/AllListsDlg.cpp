/*
 * Shows the symbol lists of one type with their sizes and lets the user create, edit, rename,
 * delete and reorder them. Each action changes the shared m_lists at once, notes that in
 * m_hasChanged and calls ShowLists, which fills the grid anew and brings the buttons up to date.
 * Storing waits for OK, and Cancel reads the stored lists back over the changes. A row number
 * doubles as the index in m_lists, so the grid must keep the manager's order.
 */
#include "libs/qoSymbol/SymbolDialogs.h"

#include "libs/qoCommon/Common.h"
#include "libs/qoUtil/CheckFileName.h"

namespace {

constexpr UINT TemplateId = 524;
constexpr int ListId = 1225;
// Numbered without gaps from 1101 to 1107. OnInitDialog loops from NewButton to DownButton, so a
// new button belongs between these two, and the values must match the dialog template.
enum : int { NewButton = 1101, EditButton, RenameButton, DeleteButton, DefaultButton, UpButton, DownButton };

constexpr DialogText NameText { 61512, "名稱" };
constexpr DialogText CountText { 61518, "商品數" };
constexpr DialogText CloudTitle { 61516, "雲端商品組合" };
constexpr DialogText DefaultMark { 61528, "預設" };
constexpr DialogText AskDelete { 61519, "確定要刪除「%s」嗎?" };
constexpr DialogText OneStays { 61520, "至少要保留一個組合。" };
constexpr DialogText NameIsTaken { 61517, "已經有這個名稱的組合。" };
constexpr DialogText BadName { 61500,
    "名稱不可為空白，前後不可有空格或句點，也不可包含下列字元:\n\\ / : * ? \" < > |" };

}

BEGIN_MESSAGE_MAP(CAllListsDlg, CXTResizeDialog)
ON_NOTIFY(NM_DBLCLK, ListId, OnActivated)
ON_NOTIFY(LVN_ITEMCHANGED, ListId, OnSelected)
ON_WM_SIZE()
END_MESSAGE_MAP()

CAllListsDlg::CAllListsDlg(CQOSymbolListMgr& lists, int type, CWnd* parent)
    : CXTResizeDialog(TemplateId, parent)
    , m_lists(lists)
    , m_type(type)
{
}

BOOL CAllListsDlg::OnInitDialog()
{
    SetResize(ListId, { 0, 0 }, { 1, 1 });
    for (int id = NewButton; id <= DownButton; ++id)
        SetResize(id, { 1, 0 }, { 1, 0 });
    SetResize(static_cast<int>(IDOK), { 1, 1 }, { 1, 1 });
    SetResize(static_cast<int>(IDCANCEL), { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    // The list has to be attached to its control before PrepareList can add columns to it.
    m_list.SubclassDlgItem(ListId, this);
    PrepareList(m_list, { { NameText, 190 }, { CountText, 60 }, { DefaultMark, 50 } });
    if (m_type == ListCloud) {
        // The service makes, names and orders them.
        SetWindowText(CString(CloudTitle));
        for (int id : { NewButton, RenameButton, DeleteButton, DefaultButton, UpButton, DownButton })
            GetDlgItem(id)->ShowWindow(SW_HIDE);
    }
    int chosen = 0;
    m_lists.GetDefaultListIdx(chosen);
    // Only the user's own lists have a default to start on. The index may be negative when there
    // is none, hence the lower bound of 0.
    ShowLists(m_type == ListUser ? std::max(0, chosen) : 0);
    return TRUE;
}

void CAllListsDlg::ShowLists(int selected)
{
    int standard = -1;
    m_lists.GetDefaultListIdx(standard);
    m_list.DeleteAllItems();
    for (int index = 0; index < m_lists.GetQOSymbolListCount(m_type); ++index) {
        QOSymbolListInfo info;
        if (!m_lists.GetQOSymbolListInfo(index, &info, m_type))
            continue;
        CStringArray ids;
        m_lists.GetSymbolListIDs(m_type, info.id, nullptr, &ids);
        m_list.InsertItem(index, info.name);
        m_list.SetItemText(index, 1, CString(std::to_string(ids.GetSize())));
        m_list.SetItemText(index, 2, m_type == ListUser && index == standard ? "✓" : "");
    }
    // The wanted row may be gone: after deleting row 2 of three, two remain and row 1 is selected.
    // An empty grid gives -1.
    SelectRow(m_list, std::min(selected, m_list.GetItemCount() - 1));
    // Called directly so that the buttons are right even if no selection message arrives, as with
    // an empty grid. The handler ignores both arguments.
    OnSelected(nullptr, nullptr);
}

void CAllListsDlg::OnSelected(NMHDR*, LRESULT*)
{
    int row = GetSelectedRow(m_list), last = m_list.GetItemCount() - 1;
    auto enable = [this](int id, bool isEnabled) { GetDlgItem(id)->EnableWindow(isEnabled); };
    for (int id : { EditButton, RenameButton, DefaultButton })
        enable(id, row >= 0);
    // Needs a second row, so the only list left cannot be deleted.
    enable(DeleteButton, row >= 0 && last > 0);
    enable(UpButton, row > 0);
    enable(DownButton, row >= 0 && row < last);
}

void CAllListsDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    // The size message can arrive before OnInitDialog has attached the list, when there is no
    // window to adjust yet.
    if (m_list.GetSafeHwnd())
        FillLastColumn(m_list);
}

// Returns the list's id, by which the manager finds it, and not the name shown in the grid. It is
// empty when no row is selected.
CString CAllListsDlg::GetSelectedName() const
{
    QOSymbolListInfo info {};
    int row = GetSelectedRow(m_list);
    return row >= 0 && m_lists.GetQOSymbolListInfo(row, &info, m_type) ? CString(info.id) : CString();
}

BOOL CAllListsDlg::OnCommand(WPARAM wParam, LPARAM lParam)
{
    switch (LOWORD(wParam)) {
    case NewButton:
        return Create(), TRUE;
    case EditButton:
        return Edit(), TRUE;
    case RenameButton:
        return Rename(), TRUE;
    case DeleteButton:
        return Delete(), TRUE;
    case DefaultButton:
        // The |= keeps an earlier change on record when this call changes nothing; a plain
        // assignment would make OK skip the saving.
        m_hasChanged |= m_lists.SetDefaultList(GetSelectedRow(m_list)) != 0;
        return ShowLists(GetSelectedRow(m_list)), TRUE;
    case UpButton:
        return Move(-1), TRUE;
    case DownButton:
        return Move(1), TRUE;
    default:
        return CXTResizeDialog::OnCommand(wParam, lParam);
    }
}

void CAllListsDlg::Create()
{
    CListEditDlg dialog(m_lists, "", m_type, this);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return;
    m_hasChanged = true;
    // The old row count is the index of a list added at the end: with rows 0 to 2 it is 3.
    // ShowLists limits it if there is no such row.
    ShowLists(m_list.GetItemCount());
}

void CAllListsDlg::Edit()
{
    auto name = GetSelectedName();
    if (name.IsEmpty())
        return;
    int row = GetSelectedRow(m_list);
    CListEditDlg dialog(m_lists, name, m_type, this);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return;
    m_hasChanged |= dialog.HasChanged();
    ShowLists(row);
}

void CAllListsDlg::Rename()
{
    auto old = GetSelectedName();
    auto name = AskForName(this, CString(NameText), old, [&](const CString& typed) {
        if (!CCheckFileName::IsFileName(typed))
            return CString(BadName);
        // The text returned is the complaint, and an empty one accepts the name. The old name is
        // let through although the manager knows it, and then ends below without a change.
        return !(typed == old) && m_lists.CheckValidSymbolList(typed) ? CString(NameIsTaken) : CString();
    });
    if (!name || *name == old)
        return;
    m_hasChanged |= m_lists.RenameSymbolList(old, *name) != 0;
    ShowLists(GetSelectedRow(m_list));
}

void CAllListsDlg::Delete()
{
    int row = GetSelectedRow(m_list);
    auto name = GetSelectedName();
    CString question;
    question.Format(CString(AskDelete), name);
    // An empty name ends the test before the question is shown, so nothing is asked without a
    // selection.
    if (name.IsEmpty() || qoShowMessageStr(this, question, MB_OKCANCEL | MB_ICONQUESTION) != static_cast<int>(IDOK))
        return;
    if (!m_lists.RemoveSymbolList(name)) {
        qoShowMessageStr(this, CString(OneStays), MB_OK | MB_ICONEXCLAMATION);
        return;
    }
    m_hasChanged = true;
    // The same row now holds the list that followed the deleted one.
    ShowLists(row);
}

void CAllListsDlg::Move(int by)
{
    int row = GetSelectedRow(m_list);
    // A move the manager refuses leaves both the selection and m_hasChanged as they were.
    if (!m_lists.MoveSymbolList(row, row + by))
        return;
    m_hasChanged = true;
    // The selection goes along with the list, so repeated clicks keep moving the same one.
    ShowLists(row + by);
}

void CAllListsDlg::OnOK()
{
    // If saving fails the dialog stays open with the edits still in place. Without a change
    // nothing is written.
    if (!m_hasChanged || SaveEditedLists(m_lists, this))
        CXTResizeDialog::OnOK();
}

void CAllListsDlg::OnCancel()
{
    // As they are stored.
    if (m_hasChanged)
        m_lists.UpdateQOSymbolList();
    // Cleared because the lists are again the stored ones.
    m_hasChanged = false;
    CXTResizeDialog::OnCancel();
}
