/*
 * Fills a dialog's list with the symbols that fit a typed text and a chosen market. Attach comes
 * first: it binds the controls and fills the choice of markets. Update then reads both controls
 * anew, searches and rebuilds the rows, with SetText as a way to start it with a given text.
 * m_found holds the numbers of the shown symbols in the order of the rows, which is how
 * GetSelectedIds gets from a row to an id.
 */
#include "libs/symbols/SymbolFinder.h"

#include "libs/controls/ListTexts.h"
#include "libs/quotes/DataService.h"
#include "libs/symbols/SymbolSearch.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"

namespace {

constexpr int AllExchanges = -1;
constexpr std::size_t MostRows = 300;
constexpr DialogText AllText { 61510, "全部市場" };
constexpr DialogText MarketText { 61513, "市場" };

}

void SymbolFinder::Attach(CDialog& dialog, int editId, int exchangeId, int listId, const CSymbolTableMgr& table)
{
    m_dialog = &dialog;
    m_table = &table;
    m_editId = editId;
    m_exchangeId = exchangeId;
    // Needs the dialog's controls to exist, so Attach can't be called before the dialog has its
    // window.
    m_list.SubclassDlgItem(static_cast<UINT>(listId), &dialog);
    CRect place;
    m_list.GetWindowRect(place);
    // The code column takes three tenths of the width but at most 84: a list 200 wide gives it 60,
    // one 300 wide 84 instead of 90.
    PrepareList(m_list,
        { { list_text::Code, std::min(84, place.Width() * 3 / 10) }, { list_text::Name, place.Width() * 2 / 5 },
            { MarketText, 60 } });

    auto add = [&](const CString& name, int exchange) {
        auto index = dialog.SendDlgItemMessage(exchangeId, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(name.GetString()));
        // The index is the one that CB_ADDSTRING returned, as a sorting combo box may not put the
        // text at the end.
        dialog.SendDlgItemMessage(exchangeId, CB_SETITEMDATA, static_cast<WPARAM>(index), exchange);
    };
    add(AllText, AllExchanges);
    for (auto& exchange : DataService::Get().Market().Exchanges()) {
        if (exchange.isListed)
            add(exchange.name, exchange.id);
    }
    dialog.SendDlgItemMessage(exchangeId, CB_SETCURSEL, 0);
}

void SymbolFinder::SetText(const CString& text)
{
    m_dialog->SetDlgItemText(m_editId, text);
    m_dialog->SendDlgItemMessage(m_editId, EM_SETSEL, 0, -1);
    Update();
}

void SymbolFinder::Update()
{
    // Changes may be reported before Attach, when m_dialog is still null.
    if (!m_list.GetSafeHwnd())
        return;
    CString text;
    m_dialog->GetDlgItemText(m_editId, text);
    auto chosen = m_dialog->SendDlgItemMessage(m_exchangeId, CB_GETCURSEL);
    // With nothing chosen the index is -1, for which the combo box returns CB_ERR, also -1. That
    // equals AllExchanges, so all markets are searched.
    auto exchange
        = static_cast<int>(m_dialog->SendDlgItemMessage(m_exchangeId, CB_GETITEMDATA, static_cast<WPARAM>(chosen)));
    auto& market = DataService::Get().Market();
    // One more than is shown is asked for: 301 found means that there are more and 300 are kept,
    // while exactly 300 means that these are all.
    m_found = FindSymbols(
        market, text, exchange == AllExchanges ? m_table->GetSearchOrder() : std::vector { exchange }, MostRows + 1);
    m_hasMore = m_found.size() > MostRows;
    m_found.resize(std::min(m_found.size(), MostRows));

    m_list.SetRedraw(FALSE);
    m_list.DeleteAllItems();
    auto symbols = market.Symbols();
    for (int row = 0; auto number : m_found) {
        auto& symbol = symbols->At(number);
        auto exchangeOf = std::ranges::find(market.Exchanges(), symbol.exchange, &market::Exchange::id);
        m_list.InsertItem(row, m_table->HandleDefaultExchangeSymbol(symbol.id));
        m_list.SetItemText(row, 1, symbol.name.c_str());
        m_list.SetItemText(row, 2, exchangeOf == market.Exchanges().end() ? "" : exchangeOf->name.c_str());
        ++row;
    }
    m_list.SetRedraw(TRUE);
    m_list.Invalidate();
    SelectRow(m_list, 0);
}

std::vector<CString> SymbolFinder::GetSelectedIds() const
{
    std::vector<CString> ids;
    auto symbols = DataService::Get().Market().Symbols();
    for (int row : GetSelectedRows(m_list))
        ids.push_back(symbols->At(m_found[row]).id);
    return ids;
}
