/*
 * Two dialogs about the numbers of pages: one gives numbers to the user's pages, the other picks a
 * page by its number. The first gathers pages and existing numbers into m_rows in its constructor,
 * changes only those rows while it is open, and hands the result to CPageNoFile in OnOK. Its list
 * shows m_rows in the same order, so a row number is also an index. The second shows the available
 * entries and returns the number read from the chosen row.
 */
#include "pages/dialogs/PageNoDialogs.h"

#include "libs/controls/ListTools.h"
#include "libs/program/Common.h"
#include "pages/dialogs/FileTree.h"
#include "pages/dialogs/Texts.h"
#include "pages/Doc.h"
#include "platform/file/path.h"

namespace {

constexpr UINT EditTemplate = 206;
constexpr UINT ListTemplate = 569;
enum { SetButton = 1101, PageNoDeleteButton = 1102, NumberEdit = 1121, PageList = 1225 };
constexpr int NumberWidth = 60;

// Both dialogs call this after CDialog::OnInitDialog and rely on its columns: 0 for the number, 1
// for the name.
void PrepareNumberList(CListCtrl& list, CWnd* dialog)
{
    list.SubclassDlgItem(PageList, dialog);
    list.ModifyStyle(0, LVS_SINGLESEL);
    PrepareList(list, { { { page_text::NumberColumn }, NumberWidth }, { { page_text::NameColumn }, 0 } });
}

CString FormatNumber(int number)
{
    // In a row 0 means that the page has no number, and it shows as empty text.
    return number ? CString(FormatText("%d", number)) : CString();
}

}

BEGIN_MESSAGE_MAP(CPageNoDlg, CDialog)
ON_BN_CLICKED(SetButton, OnSet)
ON_BN_CLICKED(PageNoDeleteButton, OnDelete)
ON_NOTIFY(LVN_ITEMCHANGED, PageList, OnSelected)
END_MESSAGE_MAP()

CPageNoDlg::CPageNoDlg(CWnd* parent, CPageNoFile& numbers, const CString& shownPage)
    : CDialog(EditTemplate, parent)
    , m_numbers(numbers)
{
    auto folder = UserFolder::Pages().path;
    for (auto& path : CollectUserFiles(folder, PageExtension)) {
        // The path below the folder tells apart pages of the same name in different folders. It is
        // shown without its extension.
        auto place = GetPathBelow(folder, path);
        if (place == GetPathBelow(folder, shownPage))
            m_firstSelected = static_cast<int>(m_rows.size());
        m_rows.push_back({ { MakePageAddress(path), GetFileTitle(path) }, place.Left(place.ReverseFind('.')) });
    }
    // A number whose page is gone is shown too, so that it can be deleted.
    for (auto& [number, entry] : numbers.GetEntries()) {
        if (!CPageNoFile::IsUserNumber(number))
            continue;
        // Only a row still without a number will do. If a page has two numbers, the second finds
        // none and gets a row of its own, so neither is lost on saving.
        auto row = std::ranges::find_if(
            m_rows, [&](auto& each) { return !each.number && each.page.address == entry.address; });
        if (row != m_rows.end())
            row->number = number;
        else
            m_rows.push_back({ entry, entry.caption, number });
    }
}

BOOL CPageNoDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    PrepareNumberList(m_list, this);
    for (auto& row : m_rows)
        m_list.SetItemText(m_list.InsertItem(m_list.GetItemCount(), FormatNumber(row.number)), 1, row.place);
    SelectRow(m_list, m_firstSelected);
    // Needed for an empty list, where no selection is reported: it disables the edit box and the
    // buttons.
    OnSelected(nullptr, nullptr);
    if (m_rows.empty())
        return TRUE;
    // FALSE tells Windows that the focus is already set. With no rows the edit box is disabled, so
    // the default focus is left to apply.
    GotoDlgCtrl(GetDlgItem(NumberEdit));
    return FALSE;
}

CPageNoDlg::Row* CPageNoDlg::GetSelected()
{
    int row = GetSelectedRow(m_list);
    return row < 0 ? nullptr : &m_rows[row];
}

void CPageNoDlg::ShowNumbers()
{
    // Rewrites the numbers of all rows, since taking a number over changes two of them.
    for (int index = 0; auto& row : m_rows)
        m_list.SetItemText(index++, 0, FormatNumber(row.number));
    OnSelected(nullptr, nullptr);
}

void CPageNoDlg::OnSelected(NMHDR*, LRESULT*)
{
    auto* row = GetSelected();
    // This replaces whatever was typed but not yet set for the row selected before.
    SetDlgItemText(NumberEdit, FormatNumber(row ? row->number : 0));
    GetDlgItem(NumberEdit)->EnableWindow(row != nullptr);
    GetDlgItem(SetButton)->EnableWindow(row != nullptr);
    GetDlgItem(PageNoDeleteButton)->EnableWindow(row && row->number);
}

bool CPageNoDlg::TakeTypedNumber()
{
    auto* row = GetSelected();
    int number = static_cast<int>(GetDlgItemInt(NumberEdit));
    if (!row)
        return false;
    // A number outside the user's range or one kept for reports is refused, and the focus returns
    // to the box for another try.
    if (!CPageNoFile::IsUserNumber(number) || CPageNoFile::IsReportNumber(number)) {
        qoShowMessage(
            this, page_text::BadNumber, MB_ICONEXCLAMATION, CPageNoFile::FirstUserNumber, CPageNoFile::LastNumber);
        GotoDlgCtrl(GetDlgItem(NumberEdit));
        return false;
    }
    // A number belongs to one row at most, which OnOK relies on. If page A has the number typed
    // for page B, the user is asked: yes sets A to 0 and gives it to B, no leaves both as they
    // are. Typing a row's own number again asks nothing.
    auto holder = std::ranges::find(m_rows, number, &Row::number);
    if (holder != m_rows.end() && &*holder != row) {
        if (qoShowMessage(this, page_text::AskMoveNumber, MB_YESNO | MB_ICONQUESTION, number, holder->place) != IDYES)
            return false;
        holder->number = 0;
    }
    row->number = number;
    ShowNumbers();
    return true;
}

void CPageNoDlg::OnDelete()
{
    // Changes just the row; the file keeps the number until OnOK. ShowNumbers then empties the
    // edit box, so OnOK doesn't take the old number again.
    if (auto* row = GetSelected())
        row->number = 0;
    ShowNumbers();
}

void CPageNoDlg::OnOK()
{
    CString typed;
    GetDlgItemText(NumberEdit, typed);
    // A number still in the box counts as if it had been set, and if it is refused the dialog
    // stays open. An empty box changes nothing, so the selected row keeps its number.
    if (!typed.Trim().IsEmpty() && !TakeTypedNumber())
        return;
    // Rows without a number are left out, which is how a deleted number disappears from the user's
    // entries.
    std::map<int, CPageNoFile::Entry> entries;
    for (auto& row : m_rows) {
        if (row.number)
            entries[row.number] = row.page;
    }
    // On failure the dialog stays open with the rows as edited.
    if (m_numbers.SetUserEntries(entries))
        CDialog::OnOK();
    else
        qoShowMessage(this, page_text::NumbersNotSaved, MB_ICONEXCLAMATION);
}

// ---- The list -----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CPageNoListDlg, CDialog)
ON_NOTIFY(NM_DBLCLK, PageList, OnChosen)
END_MESSAGE_MAP()

CPageNoListDlg::CPageNoListDlg(CWnd* parent, const CPageNoFile& numbers)
    : CDialog(ListTemplate, parent)
    , m_numbers(numbers)
{
}

BOOL CPageNoListDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    PrepareNumberList(m_list, this);
    for (auto& [number, entry] : m_numbers.GetEntries()) {
        // Entries that aren't available are skipped, so a row here is no index into the entries;
        // OnOK reads the number back from the text.
        if (IsAddressAvailable(entry.address))
            m_list.SetItemText(
                m_list.InsertItem(m_list.GetItemCount(), CString(FormatText("%02d", number))), 1, entry.caption);
    }
    SelectRow(m_list, 0);
    return TRUE;
}

void CPageNoListDlg::OnOK()
{
    int row = GetSelectedRow(m_list);
    if (row < 0)
        return;
    // Leading zeros don't matter: 7 is shown as "07", and atoi makes it 7 again.
    m_number = atoi(m_list.GetItemText(row, 0));
    CDialog::OnOK();
}
