/*
 * Edits two stock lists, index 0 for those never ordered and 1 for those only ordered. The caller
 * fills lists before DoModal and takes them back after IDOK. Typed text goes through Resolve,
 * which turns it into a symbol, and Add, which checks and stores it; ShowLists then refills both
 * views. A list's index also picks its controls, so edits, views and buttons must keep their
 * consecutive numbers.
 */
#include "trade/settings/TradeSafeProdDlg.h"

#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSetting.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/program/Common.h"
#include "platform/text/number.h"
#include "util/SymbolSearch.h"

namespace {

constexpr UINT TemplateId = 25182;
// Those of the second list follow: by one, the buttons by three.
constexpr int FirstEdit = 1121, FirstView = 1225, FirstButton = 1101;
enum Button { Search, Append, Delete, ButtonCount };
enum : UINT { ListFull = 62701, AlreadyThere = 62702, NotListed = 62890, NotTraded = 62891 };

CString NameOf(const CString& symbol)
{
    return COrderUtil::FormatSymbolString(symbol, "", 1);
}

int EditOf(std::size_t list)
{
    return FirstEdit + static_cast<int>(list);
}

}

IMPLEMENT_DYNCREATE(CTradeSafeProdDlg, CDialog)

CTradeSafeProdDlg::CTradeSafeProdDlg(CWnd* parent)
    : CDialog(TemplateId, parent)
{
}

BOOL CTradeSafeProdDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    for (UINT id = FirstView; auto& view : m_views) {
        view.SubclassDlgItem(id++, this);
        view.ModifyStyle(0, LVS_NOCOLUMNHEADER | LVS_SHOWSELALWAYS);
        view.SetExtendedStyle(LVS_EX_FULLROWSELECT);
        CRect area;
        view.GetClientRect(&area);
        view.InsertColumn(0, "", LVCFMT_LEFT, area.Width() * 7 / 8);
    }
    ShowLists();
    return TRUE;
}

void CTradeSafeProdDlg::OnOK()
{
    // Return pressed in an edit field arrives here as OK; it then only looks the text up and
    // leaves the dialog open.
    for (std::size_t list = 0; list < lists.size(); ++list) {
        if (GetFocus() == GetDlgItem(EditOf(list)))
            return static_cast<void>(Resolve(list));
    }
    // Text still waiting in a field is added first, and a refusal keeps the dialog open.
    for (std::size_t list = 0; list < lists.size(); ++list) {
        CString typed;
        GetDlgItemText(EditOf(list), typed);
        if (!typed.Trim().IsEmpty() && !Add(list))
            return;
    }
    CDialog::OnOK();
}

BOOL CTradeSafeProdDlg::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // Control 1105 gives 4: list 1 and, as 4 % 3 is 1, Append.
    int button = LOWORD(wParam) - FirstButton;
    if (button < 0 || button >= 2 * ButtonCount)
        return CDialog::OnCommand(wParam, lParam);
    auto list = static_cast<std::size_t>(button / ButtonCount);
    if (button % ButtonCount == Search)
        Resolve(list);
    else if (button % ButtonCount == Append)
        Add(list);
    else
        Remove(list);
    return TRUE;
}

CString CTradeSafeProdDlg::Resolve(std::size_t list)
{
    CString text;
    GetDlgItemText(EditOf(list), text);
    // A reference into m_resolved, so the symbol found is remembered. While the field still shows
    // its name, no new search is needed.
    auto& symbol = m_resolved[list];
    if (!symbol.IsEmpty() && text == NameOf(symbol))
        return symbol;
    if (auto exact = FindTradedSymbol(ToPlainCodes(text), GX_DEAL_STOCK))
        symbol = exact->id;
    else if (!OpenSymbolSearch(this, text, symbol))
        symbol.Empty();
    if (symbol.IsEmpty())
        GotoDlgCtrl(GetDlgItem(EditOf(list)));
    else
        SetDlgItemText(EditOf(list), NameOf(symbol));
    return symbol;
}

bool CTradeSafeProdDlg::Add(std::size_t list)
{
    auto& symbols = lists[list];
    bool isFull = std::ssize(symbols) >= CTradeSafeSetting::MaxListedProducts;
    // A full list skips the search, which leaves symbol null; ListFull must therefore stay the
    // first test below.
    auto symbol = isFull ? nullptr : FindSymbol(Resolve(list));
    if (!isFull && !symbol)
        return false;
    SetDlgItemText(EditOf(list), "");
    UINT complaint = isFull                                    ? ListFull
        : TradeTypeToKind(symbol->type, 0) != GX_DEAL_STOCK    ? NotListed
        : symbol->tradeId.empty()                              ? NotTraded
        : std::ranges::count(symbols, CString(symbol->id)) > 0 ? AlreadyThere
                                                               : 0u;
    if (complaint) {
        qoShowMessageStr(this, GetString(complaint), MB_OK | MB_ICONWARNING);
        return false;
    }
    symbols.push_back(symbol->id);
    // A stock can't be both forbidden and among the only ones allowed, so adding it here takes it
    // from the other list.
    std::erase(lists[1 - list], symbols.back());
    ShowLists();
    return true;
}

void CTradeSafeProdDlg::Remove(std::size_t list)
{
    // The row is also the index in the list, because ShowLists inserts in list order. It is -1
    // when nothing is selected.
    int row = m_views[list].GetNextItem(-1, LVNI_SELECTED);
    if (row < 0)
        return;
    lists[list].erase(lists[list].begin() + row);
    ShowLists();
}

void CTradeSafeProdDlg::ShowLists()
{
    for (std::size_t list = 0; list < lists.size(); ++list) {
        m_views[list].DeleteAllItems();
        for (auto& symbol : lists[list])
            m_views[list].InsertItem(m_views[list].GetItemCount(), NameOf(symbol));
    }
}
