/*
 * Runs two dialogs that narrow a list while the user types and keep the chosen entry for the
 * caller. CSymbolSearchDlg leaves the search and the list to m_finder, and itself shows the count
 * and switches the OK button. CRowPickerDlg filters the rows given to its constructor and
 * remembers in m_shown which of them are listed. Both fill their list once at the end of
 * OnInitDialog, and both store the choice in OnOK before the dialog closes.
 */
#include "libs/symbols/SymbolDialogs.h"

#include "libs/controls/ListTexts.h"
#include "libs/text/Search.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"

namespace {

constexpr UINT SearchTemplate = 520;
constexpr UINT PickerTemplate = 525;
// Both dialogs use the ids of this edit and of the result list, so both templates must keep them.
constexpr int SearchEdit = 1121;
constexpr int SymbolSearchExchangeCombo = 1275;
constexpr int ResultList = 1225;
constexpr int CountText = 1151;

// This text and the next are formatted by the same call with one int, so each needs exactly one
// %d.
constexpr DialogText Found { 61532, "找到 %d 個商品" };
constexpr DialogText FoundMore { 61534, "列出前 %d 個商品，請輸入更完整的代碼或名稱" };
constexpr DialogText NothingFound { 61533, "沒有符合的商品" };

}

// ---- Symbols ----------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CSymbolSearchDlg, CXTResizeDialog)
ON_CONTROL(EN_CHANGE, SearchEdit, OnSearchChanged)
ON_CONTROL(CBN_SELCHANGE, SymbolSearchExchangeCombo, OnSearchChanged)
ON_NOTIFY(NM_DBLCLK, ResultList, OnActivated)
ON_WM_SIZE()
END_MESSAGE_MAP()

CSymbolSearchDlg::CSymbolSearchDlg(const CSymbolTableMgr& table, const CString& text, CWnd* parent)
    : CXTResizeDialog(SearchTemplate, parent)
    , m_table(table)
    , m_text(text)
{
}

BOOL CSymbolSearchDlg::OnInitDialog()
{
    // The pairs say how far the top left and the bottom right corner follow the dialog's growth,
    // across and down. The edit widens, the combo box moves with the right edge, the list grows
    // both ways and the buttons stay in the lower right corner.
    SetResize(SearchEdit, { 0, 0 }, { 1, 0 });
    SetResize(SymbolSearchExchangeCombo, { 1, 0 }, { 1, 0 });
    SetResize(ResultList, { 0, 0 }, { 1, 1 });
    SetResize(CountText, { 0, 1 }, { 1, 1 });
    SetResize(static_cast<int>(IDOK), { 1, 1 }, { 1, 1 });
    SetResize(static_cast<int>(IDCANCEL), { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    // The finder needs its controls before it can take the text. The call after that brings list,
    // count and OK button in line with the starting text.
    m_finder.Attach(*this, SearchEdit, SymbolSearchExchangeCombo, ResultList, m_table);
    m_finder.SetText(m_text);
    OnSearchChanged();
    return TRUE;
}

void CSymbolSearchDlg::OnSearchChanged()
{
    // Must come first, as the count and HasMore below describe the latest search.
    m_finder.Update();
    int count = m_finder.GetMatchCount();
    CString text;
    text.Format(CString(m_finder.HasMore() ? FoundMore : Found), count);
    SetDlgItemText(CountText, count ? text : CString(NothingFound));
    GetDlgItem(static_cast<int>(IDOK))->EnableWindow(count > 0);
}

void CSymbolSearchDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    // WM_SIZE can arrive before OnInitDialog has attached the list, which then has no window yet.
    if (m_finder.GetList().GetSafeHwnd())
        FillLastColumn(m_finder.GetList());
}

BOOL CSymbolSearchDlg::PreTranslateMessage(MSG* message)
{
    // The finder is asked first; a key that it takes doesn't reach the dialog's own handling.
    return m_finder.TakeKey(*message) || CXTResizeDialog::PreTranslateMessage(message);
}

void CSymbolSearchDlg::OnOK()
{
    // Without a selection the dialog stays open. Of several selected symbols the first one is
    // taken.
    auto ids = m_finder.GetSelectedIds();
    if (ids.empty())
        return;
    m_symbol = ids.front();
    CXTResizeDialog::OnOK();
}

// ---- Rows of a table --------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CRowPickerDlg, CXTResizeDialog)
ON_CONTROL(EN_CHANGE, SearchEdit, OnSearchChanged)
ON_NOTIFY(NM_DBLCLK, ResultList, OnActivated)
ON_WM_SIZE()
END_MESSAGE_MAP()

CRowPickerDlg::CRowPickerDlg(
    std::vector<Row> rows, const CString& current, const CString& title, const CString& nameHeading, CWnd* parent)
    : CXTResizeDialog(PickerTemplate, parent)
    , m_rows(std::move(rows))
    , m_current(current)
    , m_title(title)
    , m_nameHeading(nameHeading)
{
}

BOOL CRowPickerDlg::OnInitDialog()
{
    SetResize(SearchEdit, { 0, 0 }, { 1, 0 });
    SetResize(ResultList, { 0, 0 }, { 1, 1 });
    SetResize(static_cast<int>(IDOK), { 1, 1 }, { 1, 1 });
    SetResize(static_cast<int>(IDCANCEL), { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    // An empty title keeps the one of the template.
    if (!m_title.IsEmpty())
        SetWindowText(m_title);
    m_list.SubclassDlgItem(ResultList, this);
    PrepareList(m_list, { { list_text::Code, 90 }, { list_text::Name, 200 } });
    // Comes after PrepareList, which makes the column whose heading is replaced here. The cast is
    // harmless because SetColumn only reads the text.
    if (!m_nameHeading.IsEmpty()) {
        LVCOLUMN column { .mask = LVCF_TEXT, .pszText = const_cast<char*>(m_nameHeading.GetString()) };
        m_list.SetColumn(1, &column);
    }
    OnSearchChanged();
    return TRUE;
}

void CRowPickerDlg::OnSearchChanged()
{
    CString text;
    GetDlgItemText(SearchEdit, text);
    text.Trim();
    m_shown.clear();
    m_list.DeleteAllItems();
    // The first row is selected when the current code is not among those that fit.
    int selected = 0;
    for (std::size_t index = 0; index < m_rows.size(); ++index) {
        auto& row = m_rows[index];
        if (!Finds(text, row.code) && !Finds(text, row.name))
            continue;
        // The size of m_shown is the number of the row about to be inserted, so it is read before
        // the push_back below.
        if (row.code == m_current)
            selected = static_cast<int>(m_shown.size());
        int at = m_list.InsertItem(static_cast<int>(m_shown.size()), row.code);
        m_list.SetItemText(at, 1, row.name);
        // Ties list rows to m_rows: if only the rows 1 and 3 fit, m_shown is { 1, 3 } and list row
        // 1 means m_rows[3]. The list must therefore keep the order of insertion.
        m_shown.push_back(index);
    }
    SelectRow(m_list, selected);
    GetDlgItem(static_cast<int>(IDOK))->EnableWindow(!m_shown.empty());
}

void CRowPickerDlg::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    if (m_list.GetSafeHwnd())
        FillLastColumn(m_list);
}

BOOL CRowPickerDlg::PreTranslateMessage(MSG* message)
{
    return PassKeysToList(*this, *message, SearchEdit, m_list) || CXTResizeDialog::PreTranslateMessage(message);
}

void CRowPickerDlg::OnOK()
{
    int row = GetSelectedRow(m_list);
    if (row < 0)
        return;
    // Points into m_rows, so the choice is valid only as long as the dialog object lives and its
    // rows stay unchanged.
    m_chosen = &m_rows[m_shown[row]];
    CXTResizeDialog::OnOK();
}
