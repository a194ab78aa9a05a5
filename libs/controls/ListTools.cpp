/*
 * Helpers for dialogs built round a report list: they read and move the selection, size the
 * columns, let a search field drive the list and ask for a name. The selection is kept in the list
 * control alone, so SelectRow and PassKeysToList read it anew on each call. PrepareList inserts
 * the columns first, as FillLastColumn has nothing to stretch without them; a dialog calls the
 * latter again when its size changes.
 */
#include "libs/controls/ListTools.h"

#include "libs/program/Common.h"
#include "platform/ctl/edit.h"

int GetSelectedRow(const CListCtrl& list)
{
    return list.GetNextItem(-1, LVNI_SELECTED);
}

std::vector<int> GetSelectedRows(const CListCtrl& list)
{
    std::vector<int> rows;
    for (int row = -1; (row = list.GetNextItem(row, LVNI_SELECTED)) >= 0;)
        rows.push_back(row);
    return rows;
}

void SelectRow(CListCtrl& list, int row)
{
    // The selected rows are collected before one changes, and cleared even when the new row is out
    // of range, so -1 just empties the selection.
    for (int old : GetSelectedRows(list)) {
        if (old != row)
            list.SetItemState(old, 0, LVIS_SELECTED | LVIS_FOCUSED);
    }
    if (row < 0 || row >= list.GetItemCount())
        return;
    list.SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    list.EnsureVisible(row, FALSE);
}

void PrepareList(CListCtrl& list, std::initializer_list<std::pair<DialogText, int>> columns)
{
    list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_LABELTIP);
    for (int index = 0; auto& [heading, width] : columns)
        list.InsertColumn(index++, CString(heading), LVCFMT_LEFT, width);
    FillLastColumn(list);
}

void FillLastColumn(CListCtrl& list)
{
    constexpr int ScrollBar = 18;
    auto* header = list.GetHeaderCtrl();
    int last = header ? static_cast<int>(header->SendMessage(HDM_GETITEMCOUNT)) - 1 : -1;
    if (last < 0)
        return;
    CRect client;
    list.GetWindowRect(client);
    // Room for a scroll bar is set aside even when none shows. A list 400 wide with columns of 190
    // and 60 leaves 400 - 18 - 2 - 250 = 130; one 300 wide leaves 30, which is raised to 50.
    int left = client.Width() - ScrollBar - 2;
    for (int column = 0; column < last; ++column)
        left -= list.GetColumnWidth(column);
    constexpr int Narrowest = 50;
    list.SetColumnWidth(last, std::max(Narrowest, left));
}

bool PassKeysToList(CDialog& dialog, const MSG& message, int editId, CListCtrl& list)
{
    if (message.message != WM_KEYDOWN || CWnd::GetFocus() != dialog.GetDlgItem(editId))
        return false;
    // A page is one row fewer than fit, so 10 visible rows make steps of 9. Without a selection
    // row is -1 and Down goes to row 0; in an empty list SelectRow finds no row to choose.
    int row = GetSelectedRow(list), page = std::max(1, list.GetCountPerPage() - 1), last = list.GetItemCount() - 1;
    switch (message.wParam) {
    case VK_UP:
        SelectRow(list, std::max(0, row - 1));
        return true;
    case VK_DOWN:
        SelectRow(list, std::min(last, row + 1));
        return true;
    case VK_PRIOR:
        SelectRow(list, std::max(0, row - page));
        return true;
    case VK_NEXT:
        SelectRow(list, std::min(last, row + page));
        return true;
    default:
        return false;
    }
}

namespace {

constexpr UINT TemplateId = 526;
constexpr int ListNameEdit = 1121;

class NameDialog : public CDialog {
public:
    NameDialog(CWnd* parent, const CString& title, const CString& name, std::function<CString(const CString&)> refuse,
        int longest)
        : CDialog(TemplateId, parent)
        , m_title(title)
        , m_name(name)
        , m_refuse(std::move(refuse))
        , m_longest(longest)
    {
    }

    const CString& GetName() const { return m_name; }

private:
    BOOL OnInitDialog() override
    {
        CDialog::OnInitDialog();
        SetWindowText(m_title);
        SetDlgItemText(ListNameEdit, m_name);
        SendDlgItemMessage(ListNameEdit, EM_LIMITTEXT, m_longest);
        SendDlgItemMessage(ListNameEdit, EM_SETSEL, 0, -1);
        return TRUE;
    }

    void OnOK() override
    {
        // Copied while the controls still exist, because AskForName reads m_name after the dialog
        // has closed. An empty name reaches m_refuse too, which has to turn it down if it isn't
        // wanted.
        GetDlgItemText(ListNameEdit, m_name);
        m_name.Trim();
        if (auto reason = m_refuse(m_name); !reason.IsEmpty()) {
            qoShowMessageStr(this, reason, MB_OK | MB_ICONEXCLAMATION);
            GotoDlgCtrl(GetDlgItem(ListNameEdit));
            return;
        }
        CDialog::OnOK();
    }

    CString m_title;
    CString m_name;
    std::function<CString(const CString&)> m_refuse;
    int m_longest;
};

}

std::optional<CString> AskForName(
    CWnd* parent, const CString& title, const CString& name, std::function<CString(const CString&)> refuse, int longest)
{
    NameDialog dialog(parent, title, name, std::move(refuse), longest);
    return qoDoModal(&dialog) == static_cast<int>(IDOK) ? std::optional(dialog.GetName()) : std::nullopt;
}
