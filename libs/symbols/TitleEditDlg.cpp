/*
 * Lets the user build the columns of one set from a searchable list of fields. The constructor
 * unpacks the set into m_columns; OnAdd inserts a new column there, OnStack puts a field below
 * those of the selected one, and both redraw through ShowRows. ShowFields refills the source list
 * whenever the search text or the group changes. OnOK checks the input, then packs m_columns back
 * into m_title.
 */
#include "libs/symbols/TitleDialogs.h"

#include "libs/controls/ListTexts.h"
#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "libs/text/Search.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"

namespace {

constexpr UINT TitleEditTemplateId = 530;
constexpr int TitleEditNameEdit = 1121;
constexpr int TitleEditSearchEdit = 1122;
constexpr int CycleEdit = 1123;
constexpr int GroupCombo = 1275;
constexpr int LongestCycle = 600; // seconds
constexpr int MostColumns = 60;

constexpr DialogText AllFields { 61530, "全部欄位" };
constexpr DialogText FieldText { 61524, "欄位" };
constexpr DialogText SecondLevel { 61525, "第二層" };
constexpr DialogText ThirdLevel { 61526, "第三層" };
constexpr DialogText NeedsColumn { 61527, "請至少選擇一個欄位。" };

// An id without a name gives an empty text, which ShowRows uses for the unused levels of a column.
CString NameOf(int field)
{
    char name[CQOTitleMgr::FieldNameSize];
    return CQOTitleMgr::GetFieldName(field, name) ? CString(name) : CString();
}

}

BEGIN_MESSAGE_MAP(CTitleEditDlg, CRowsEditDlg)
ON_CONTROL(EN_CHANGE, TitleEditSearchEdit, OnSearchChanged)
ON_CONTROL(CBN_SELCHANGE, GroupCombo, OnSearchChanged)
ON_CONTROL(LBN_DBLCLK, SourceList, OnAdd)
ON_BN_CLICKED(AddButton, OnAdd)
ON_BN_CLICKED(SecondAddButton, OnStack)
END_MESSAGE_MAP()

CTitleEditDlg::CTitleEditDlg(
    const CQOTitleMgr& titles, CQOTitle title, std::function<bool(const CString&)> isNameTaken, CWnd* parent)
    : CRowsEditDlg(TitleEditTemplateId, parent)
    , m_titles(titles)
    , m_title(std::move(title))
    , m_isNameTaken(std::move(isNameTaken))
    , m_name(m_title.GetName())
    , m_cycleSeconds(m_title.GetCycleTime())
{
    // GetTitleField returns 0 past the last column, which ends the loop.
    QOTitleField field;
    for (int column = 0; m_title.GetTitleField(column, &field); ++column)
        m_columns.push_back(field);
}

void CTitleEditDlg::DoDataExchange(CDataExchange* exchange)
{
    CRowsEditDlg::DoDataExchange(exchange);
    DDX_Text(exchange, TitleEditNameEdit, m_name);
    DDX_SpinBox(exchange, CycleEdit, m_cycle, 0, LongestCycle, 0, m_cycleSeconds);
    // Makes UpdateData fail for a cycle outside 0 to 600 seconds, and OnOK then keeps the dialog
    // open.
    DDV_MinMaxSpinBox(exchange, CycleEdit, m_cycle, 0, LongestCycle, 0);
}

BOOL CTitleEditDlg::OnInitDialog()
{
    SetResize(TitleEditNameEdit, { 0, 0 }, { 1, 0 });
    SetResize(TitleEditSearchEdit, { 0, 0 }, { 0.5, 0 });
    CRowsEditDlg::OnInitDialog();

    CUIntArray groups;
    CStringArray names;
    m_titles.GetFieldGroupNames(groups, names);
    auto addGroup = [this](const CString& name) {
        SendDlgItemMessage(GroupCombo, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.GetString()));
    };
    // Comes first, so a group's place in the combo box is its index plus 1; ShowFields subtracts
    // that again.
    addGroup(CString(AllFields));
    for (int index = 0; index < names.GetSize(); ++index)
        addGroup(names[index]);
    // Selecting by message sends no CBN_SELCHANGE, so ShowFields has to be called below. It needs
    // m_fields, which must be attached before.
    SendDlgItemMessage(GroupCombo, CB_SETCURSEL, 0);
    m_fields.SubclassDlgItem(SourceList, this);
    PrepareList(m_list, { { FieldText, 90 }, { SecondLevel, 70 }, { ThirdLevel, 70 } });
    // The name of a system's set is fixed.
    SendDlgItemMessage(TitleEditNameEdit, EM_SETREADONLY, m_title.IsSystemTitle());
    ShowFields();
    ShowRows(0);
    return TRUE;
}

// Enter after a search adds what it has found; the next one ends the dialog.
BOOL CTitleEditDlg::PreTranslateMessage(MSG* message)
{
    auto* search = GetDlgItem(TitleEditSearchEdit);
    if (message->message != WM_KEYDOWN || message->wParam != VK_RETURN || GetFocus() != search
        || search->GetWindowTextLength() == 0)
        return CRowsEditDlg::PreTranslateMessage(message);
    // Clearing the text raises EN_CHANGE, which refills the list through ShowFields. If nothing
    // was found, the key is swallowed and the text stays, so a mistyped search doesn't close the
    // dialog.
    if (GetChosenField() > 0) {
        OnAdd();
        search->SetWindowText("");
    }
    return TRUE;
}

void CTitleEditDlg::ShowFields()
{
    CString text;
    GetDlgItemText(TitleEditSearchEdit, text);
    text.Trim();
    auto chosen = static_cast<int>(SendDlgItemMessage(GroupCombo, CB_GETCURSEL));
    CUIntArray groups, fields;
    CStringArray names;
    m_titles.GetFieldGroupNames(groups, names);
    m_fields.SetRedraw(FALSE);
    m_fields.ResetContent();
    for (int group = 0; group < groups.GetSize(); ++group) {
        // Entry 0 stands for all groups; entry 3 shows only group 2.
        if (chosen > 0 && group != chosen - 1)
            continue;
        m_titles.GetFieldGroupContent(static_cast<int>(groups[group]), fields);
        for (int index = 0; index < fields.GetSize(); ++index) {
            auto name = NameOf(static_cast<int>(fields[index]));
            // AddString returns the place where the name ended up, also in a sorted list. The item
            // data carries the field id, since the position in a filtered list doesn't tell it.
            if (Finds(text, name))
                m_fields.SetItemData(m_fields.AddString(name), fields[index]);
        }
    }
    m_fields.SetRedraw(TRUE);
    m_fields.Invalidate();
    // Selects the first hit, which is what Enter in the search box adds. In an empty list nothing
    // gets selected and GetChosenField returns 0.
    m_fields.SetCurSel(0);
}

void CTitleEditDlg::ShowRows(int selected)
{
    m_list.DeleteAllItems();
    for (int row = 0; auto& column : m_columns) {
        m_list.InsertItem(row, NameOf(column.level[0]));
        m_list.SetItemText(row, 1, NameOf(column.level[1]));
        m_list.SetItemText(row, 2, NameOf(column.level[2]));
        ++row;
    }
    // Limits the selection to the last row: asking for row 2 with two rows left selects row 1, and
    // without rows it is -1.
    SelectRow(m_list, std::min(selected, static_cast<int>(m_columns.size()) - 1));
}

int CTitleEditDlg::GetChosenField() const
{
    int index = m_fields.GetCurSel();
    return index < 0 ? 0 : static_cast<int>(m_fields.GetItemData(index));
}

void CTitleEditDlg::OnAdd()
{
    int field = GetChosenField();
    if (field <= 0 || std::ssize(m_columns) >= MostColumns)
        return;
    // The new column goes behind the selected one. ShowRows then selects it, so fields added in a
    // row keep their order: with row 2 selected they land in rows 3, 4 and so on.
    int at = GetSelectedRow(m_list) + 1;
    m_columns.insert(m_columns.begin() + at, { { field } });
    ShowRows(at);
    // On to the next field, so that several can be added in a row.
    m_fields.SetCurSel(std::min(m_fields.GetCurSel() + 1, m_fields.GetCount() - 1));
}

// Fills the first free level of the selected column, so levels stay filled from the top; OnOK
// stops writing a column at its first 0. A column with three fields stays as it is.
void CTitleEditDlg::OnStack()
{
    int row = GetSelectedRow(m_list), field = GetChosenField();
    if (row < 0 || field <= 0)
        return;
    for (auto& level : m_columns[row].level) {
        if (level > 0)
            continue;
        level = field;
        return ShowRows(row);
    }
}

void CTitleEditDlg::OnOK()
{
    if (!UpdateData())
        return;
    m_name.Trim();
    // A system set skips the name checks, as its edit box is read-only.
    if (!m_title.IsSystemTitle()) {
        if (!CCheckFileName::IsValidName(this, m_name))
            return GotoDlgCtrl(GetDlgItem(TitleEditNameEdit));
        if (m_isNameTaken(m_name)) {
            qoShowMessageStr(this, CString(list_text::NameIsTaken), MB_OK | MB_ICONEXCLAMATION);
            return GotoDlgCtrl(GetDlgItem(TitleEditNameEdit));
        }
    }
    if (m_columns.empty()) {
        qoShowMessageStr(this, CString(NeedsColumn), MB_OK | MB_ICONEXCLAMATION);
        return;
    }
    // Packs the columns into the text form that ChangeTitleField parses: {48, 78, 0} becomes
    // "48:78". m_title changes only from here on, after all checks.
    CString fields;
    for (auto& column : m_columns) {
        fields += fields.IsEmpty() ? "" : ",";
        for (std::size_t level = 0; level < std::size(column.level) && column.level[level] > 0; ++level)
            fields.AppendFormat(level == 0 ? "%d" : ":%d", column.level[level]);
    }
    m_title.SetName(m_name);
    m_title.SetCycleTime(m_cycleSeconds);
    m_title.ChangeTitleField(fields);
    EndDialog(static_cast<int>(IDOK));
}
