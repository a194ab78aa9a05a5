/*
 * Shows the user's lists, ticked where they hold all the given symbols, and turns changed ticks
 * into additions and removals. A new list is only a ticked row until OnOK stores it. OnOK doesn't
 * remember the first ticks but works them out again from the lists, so it writes only those whose
 * tick differs from what they hold.
 */
#include "libs/symbols/SymbolDialogs.h"

#include "libs/controls/ListTexts.h"
#include "libs/files/CheckFileName.h"
#include "libs/program/Common.h"
#include "platform/ctl/edit.h"

namespace {

constexpr UINT SymbolAddTemplateId = 522;
constexpr int SymbolText = 1151;
constexpr int ListBox = 1225;
constexpr int NewNameEdit = 1121;
constexpr int NewButton = 1101;

constexpr DialogText Symbols { 61536, "共 %d 個商品" };

bool Holds(const std::vector<CString>& entries, const CString& symbol)
{
    return std::ranges::find(entries, symbol) != entries.end();
}

// True for no symbols at all, whatever the entries are.
bool HoldsAll(const std::vector<CString>& entries, const std::vector<CString>& symbols)
{
    return std::ranges::all_of(symbols, [&](auto& symbol) { return Holds(entries, symbol); });
}

}

BEGIN_MESSAGE_MAP(CSymbolAddDlg, CDialog)
ON_BN_CLICKED(NewButton, OnNewList)
END_MESSAGE_MAP()

CSymbolAddDlg::CSymbolAddDlg(
    CQOSymbolListMgr& lists, std::vector<CString> symbols, const CString& currentList, CWnd* parent)
    : CDialog(SymbolAddTemplateId, parent)
    , m_lists(lists)
    , m_symbols(GetPresentEntries(lists, std::move(symbols)))
    , m_currentList(currentList)
{
}

// The box returns the row, as it may place a name elsewhere than at the end.
int CSymbolAddDlg::AddRow(const CString& name, bool isTicked)
{
    int row = m_list.AddString(name);
    m_list.SetCheck(row, isTicked);
    return row;
}

BOOL CSymbolAddDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    CString shown;
    shown.Format(CString(Symbols), static_cast<int>(m_symbols.size()));
    // A single symbol is shown with its code and name instead of the count.
    if (m_symbols.size() == 1) {
        RwSymbolInfo info {};
        m_lists.GetSymbolInfo(m_symbols.front(), &info);
        shown = m_lists.GetSymbolTableMgr()->HandleDefaultExchangeSymbol(m_symbols.front()) + "  " + info.name;
    }
    SetDlgItemText(SymbolText, shown);

    SendDlgItemMessage(NewNameEdit, EM_LIMITTEXT, LongestListName);
    m_list.SubclassDlgItem(ListBox, this);
    int selected = 0;
    for (int index = 0; index < m_lists.GetQOSymbolListCount(); ++index) {
        QOSymbolListInfo info;
        CQOSymbolList* list = nullptr;
        if (!m_lists.GetQOSymbolListInfo(index, &info) || !m_lists.GetSymbolList(info.id, list))
            continue;
        // A list that holds only some of the symbols is shown without a tick. Left so, it isn't
        // touched; ticked, it gets those it lacks.
        int row = AddRow(info.name, HoldsAll(GetPresentEntries(m_lists, list->entries), m_symbols));
        // The text names the pane's list, perhaps with its kind in front.
        if (m_currentList == info.id || m_currentList == CListID(ListUser, info.id).ToString())
            selected = row;
    }
    m_list.SetCurSel(selected);
    m_list.SetFocus();
    // The focus was set above; TRUE would let the dialog move it to the first control.
    return FALSE;
}

bool CSymbolAddDlg::AddNewList()
{
    CString name;
    GetDlgItemText(NewNameEdit, name);
    name.Trim();
    if (!CCheckFileName::IsValidName(this, name))
        return false;
    // The rows are searched and not the manager, so that new names not stored yet count as taken,
    // too.
    if (m_list.FindStringExact(-1, name) >= 0) {
        qoShowMessageStr(this, CString(list_text::NameIsTaken), MB_OK | MB_ICONEXCLAMATION);
        return false;
    }
    m_list.SetCurSel(AddRow(name, true));
    // Emptied, or OnOK would take the name for another new list and find it taken.
    SetDlgItemText(NewNameEdit, "");
    return true;
}

void CSymbolAddDlg::OnOK()
{
    // A name typed without a press of the button is added as well. If it is refused, the dialog
    // stays open and nothing is stored.
    if (CString name; GetDlgItemText(NewNameEdit, name) > 0 && !AddNewList())
        return;
    for (int row = 0; row < m_list.GetCount(); ++row) {
        CString name;
        m_list.GetText(row, name);
        CQOSymbolList* list = nullptr;
        std::vector<CString> entries;
        // A new name isn't found: list stays null and the entries empty, and storing them below
        // creates the list.
        if (m_lists.GetSymbolList(name, list))
            entries = GetPresentEntries(m_lists, list->entries);
        // Without a list the tick was not there before, even when m_symbols is empty and HoldsAll
        // is true. So a ticked new row is stored, and one unticked again is never made.
        bool wasTicked = list && HoldsAll(entries, m_symbols);
        bool isTicked = m_list.GetCheck(row) != 0;
        if (isTicked == wasTicked)
            continue;
        // Removing takes out each of the symbols; adding skips those already held, so none is
        // doubled and the old order stays.
        for (auto& symbol : m_symbols) {
            if (!isTicked)
                std::erase(entries, symbol);
            else if (!Holds(entries, symbol))
                entries.push_back(symbol);
        }
        m_lists.AddSymbolList(name, ListUser, name, CQOSymbolList { .entries = entries }.GetText());
        m_hasChanged = true;
    }
    CDialog::OnOK();
}
