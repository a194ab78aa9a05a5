/*
 * Runs a resizable dialog with a list of named things and buttons that act on them. OnInitDialog
 * attaches the list, which has to happen before PrepareColumns, AddRow and Select use it.
 * OnCommand turns each button into a call of its own method, and the name and delete questions are
 * asked here in one way for all of them.
 */
#include "libs/controls/NamedListDlg.h"

#include "libs/controls/ListTexts.h"
#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"

namespace {

constexpr UINT NamedListTemplateId = 524;

// AskToDelete puts the name in place of %s, so the text must keep exactly one.
constexpr DialogText AskDelete { 61519, "確定要刪除「%s」嗎?" };

}

BEGIN_MESSAGE_MAP(CNamedListDlg, CXTResizeDialog)
ON_NOTIFY(NM_DBLCLK, ListId, OnActivated)
ON_NOTIFY(LVN_ITEMCHANGED, ListId, OnSelected)
ON_WM_SIZE()
END_MESSAGE_MAP()

CNamedListDlg::CNamedListDlg(CWnd* parent)
    : CXTResizeDialog(NamedListTemplateId, parent)
{
}

BOOL CNamedListDlg::OnInitDialog()
{
    SetResize(ListId, { 0, 0 }, { 1, 1 });
    // The loop needs the button ids from NewButton to DownButton to be consecutive. These buttons
    // keep to the right edge, while the list grows both ways.
    for (int id = NewButton; id <= DownButton; ++id)
        SetResize(id, { 1, 0 }, { 1, 0 });
    SetResize(static_cast<int>(IDOK), { 1, 1 }, { 1, 1 });
    SetResize(static_cast<int>(IDCANCEL), { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    m_list.SubclassDlgItem(ListId, this);
    return TRUE;
}

void CNamedListDlg::PrepareColumns(const DialogText& count, const DialogText& mark)
{
    PrepareList(m_list, { { list_text::Name, 190 }, { count, 60 }, { mark, 50 } });
}

void CNamedListDlg::AddRow(const CString& name, int count, bool isMarked)
{
    int row = m_list.GetItemCount();
    // Appended at the end, so rows stand in the order of the calls.
    m_list.InsertItem(row, name);
    m_list.SetItemText(row, 1, CString(std::to_string(count)));
    m_list.SetItemText(row, 2, isMarked ? "✓" : "");
}

void CNamedListDlg::Select(int row)
{
    // After the last of five rows is deleted, a request for row 4 selects row 3. An empty list
    // gives -1, which selects nothing, and EnableButtons hears that too.
    SelectRow(m_list, std::min(row, m_list.GetItemCount() - 1));
    EnableButtons(GetSelectedRow(m_list));
}

void CNamedListDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    // A size message can arrive before OnInitDialog has attached the list.
    if (m_list.GetSafeHwnd())
        FillLastColumn(m_list);
}

BOOL CNamedListDlg::OnCommand(WPARAM wParam, LPARAM lParam)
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
        return MakeDefault(), TRUE;
    case UpButton:
        return Move(-1), TRUE;
    case DownButton:
        return Move(1), TRUE;
    default:
        return CXTResizeDialog::OnCommand(wParam, lParam);
    }
}

std::optional<CString> CNamedListDlg::AskForNewName(const CString& old, std::function<bool(const CString&)> isTaken)
{
    // The captured references hold because AskForName calls this only before it returns. The old
    // name doesn't count as taken, but it must still be a valid file name.
    auto refuse = [&](const CString& typed) {
        if (!CCheckFileName::IsFileName(typed))
            return CString(BadFileName);
        return !(typed == old) && isTaken(typed) ? CString(list_text::NameIsTaken) : CString();
    };
    auto name = AskForName(this, CString(list_text::Name), old, refuse, LongestListName);
    // An unchanged name gives the same result as cancelling, so callers act only on a real change.
    return name && !(*name == old) ? name : std::nullopt;
}

bool CNamedListDlg::AskToDelete(const CString& name)
{
    CString question;
    question.Format(CString(AskDelete), name);
    return qoShowMessageStr(this, question, MB_OKCANCEL | MB_ICONQUESTION) == static_cast<int>(IDOK);
}
