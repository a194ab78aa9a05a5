/*
 * Shows the symbol lists of one kind as rows and carries out the commands on them. The commands
 * change the list manager at once, note in m_hasChanged that something changed, and rebuild the
 * rows through ShowLists, which keeps m_names in step with them. OnOK saves only after a change.
 * TakeBack undoes the changes, with the manager's own revert or, for cloud lists, with the texts
 * kept in m_cloudEdits.
 */
#include "libs/symbols/SymbolDialogs.h"

#include "libs/controls/ListTexts.h"
#include "libs/program/Common.h"

#include <ranges>

namespace {

constexpr DialogText AllListsCountText { 61518, "商品數" };
constexpr DialogText DefaultMark { 61528, "預設" };
constexpr DialogText OneStays { 61520, "至少要保留一個組合。" };

}

CAllListsDlg::CAllListsDlg(CQOSymbolListMgr& lists, int type, CWnd* parent)
    : CNamedListDlg(parent)
    , m_lists(lists)
    , m_type(type)
{
}

BOOL CAllListsDlg::OnInitDialog()
{
    CNamedListDlg::OnInitDialog();
    PrepareColumns(AllListsCountText, DefaultMark);
    if (m_type == ListCloud) {
        // The service makes, names and orders them.
        SetWindowText(CString(list_text::CloudLists));
        for (int id : { NewButton, RenameButton, DeleteButton, DefaultButton, UpButton, DownButton })
            GetDlgItem(id)->ShowWindow(SW_HIDE);
    }
    int chosen = 0;
    m_lists.GetDefaultListIdx(chosen);
    // The default mark concerns user lists only, so other kinds open on their first row. A
    // negative index counts as row 0.
    ShowLists(m_type == ListUser ? std::max(0, chosen) : 0);
    return TRUE;
}

void CAllListsDlg::ShowLists(int selected)
{
    // Stays -1, which equals no index, if the manager sets nothing.
    int standard = -1;
    m_lists.GetDefaultListIdx(standard);
    m_list.DeleteAllItems();
    m_names.clear();
    for (int index = 0; index < m_lists.GetQOSymbolListCount(m_type); ++index) {
        QOSymbolListInfo info;
        // A list that can't be read gets neither a row nor a name, so m_names[row] still fits the
        // row.
        if (!m_lists.GetQOSymbolListInfo(index, &info, m_type))
            continue;
        CStringArray ids;
        m_lists.GetSymbolListIDs(m_type, info.id, nullptr, &ids);
        m_names.emplace_back(info.id);
        AddRow(info.name, ids.GetSize(), m_type == ListUser && index == standard);
    }
    Select(selected);
}

void CAllListsDlg::EnableButtons(int row)
{
    // With three rows last is 2: row 0 can't go up and row 2 can't go down. With one row last is
    // 0, which keeps the only list from being deleted.
    int last = m_list.GetItemCount() - 1;
    auto enable = [this](int id, bool isEnabled) { GetDlgItem(id)->EnableWindow(isEnabled); };
    for (int id : { EditButton, RenameButton, DefaultButton })
        enable(id, row >= 0);
    enable(DeleteButton, row >= 0 && last > 0);
    enable(UpButton, row > 0);
    enable(DownButton, row >= 0 && row < last);
}

CString CAllListsDlg::GetSelectedName() const
{
    int row = GetSelectedRow(m_list);
    return row < 0 ? CString() : m_names[row];
}

CString CAllListsDlg::GetTextOf(const CString& name) const
{
    CQOSymbolList* list = nullptr;
    return m_lists.GetSymbolList(name, list, m_type) ? list->GetText() : CString();
}

void CAllListsDlg::TakeBack()
{
    if (m_type != ListCloud)
        return static_cast<void>(m_lists.RevertSymbolLists());
    // Newest first: after edits A to B and B to C, the text C goes back to B, which then matches
    // the first edit and goes back to A. In the other order it would stop at B.
    for (auto& [name, before, after] : m_cloudEdits | std::views::reverse) {
        if (GetTextOf(name) == after) // else the service has brought another one
            m_lists.AddSymbolList(name, ListCloud, name, before);
    }
}

void CAllListsDlg::Create()
{
    CListEditDlg dialog(m_lists, "", m_type, this);
    if (qoDoModal(&dialog) != static_cast<int>(IDOK))
        return;
    m_hasChanged = true;
    // The count is taken before the rebuild, so it is the index of a list appended at the end.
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
    // The text after the edit is read back from the manager, since TakeBack compares it with what
    // the manager holds then.
    if (m_type == ListCloud && dialog.HasChanged())
        m_cloudEdits.push_back({ name, dialog.GetFormerText(), GetTextOf(name) });
    ShowLists(row);
}

void CAllListsDlg::Rename()
{
    auto old = GetSelectedName();
    auto name = AskForNewName(old, [this](const CString& typed) { return m_lists.CheckValidSymbolList(typed) != 0; });
    if (!name)
        return;
    m_hasChanged |= m_lists.RenameSymbolList(old, *name) != 0;
    ShowLists(GetSelectedRow(m_list));
}

void CAllListsDlg::Delete()
{
    int row = GetSelectedRow(m_list);
    auto name = GetSelectedName();
    if (name.IsEmpty() || !AskToDelete(name))
        return;
    // The manager may refuse although the button was enabled; nothing has changed then.
    if (!m_lists.RemoveSymbolList(name)) {
        qoShowMessageStr(this, CString(OneStays), MB_OK | MB_ICONEXCLAMATION);
        return;
    }
    m_hasChanged = true;
    // The same row now means the list that followed the deleted one.
    ShowLists(row);
}

void CAllListsDlg::MakeDefault()
{
    int row = GetSelectedRow(m_list);
    m_hasChanged |= m_lists.SetDefaultList(row) != 0;
    ShowLists(row);
}

void CAllListsDlg::Move(int by)
{
    int row = GetSelectedRow(m_list);
    if (!m_lists.MoveSymbolList(row, row + by))
        return;
    m_hasChanged = true;
    ShowLists(row + by);
}

void CAllListsDlg::OnOK()
{
    // If saving fails the dialog stays open, with the changes still in the manager.
    if (!m_hasChanged || SaveEditedLists(m_lists, this))
        CNamedListDlg::OnOK();
}
