/*
 * Turns typed text into a symbol, by itself where the text is clear and through a dialog where it
 * isn't. OpenSymbolSearch converts the text, tries ResolveSymbol and falls back on AskForSymbol;
 * PickSymbol builds on it, while PickSymbolIntoEdit goes straight to the dialog. The other
 * searches hand over to the dialogs of the symbol lists, and the GetStockInfo functions read texts
 * from service tables. The searches share one pointer to the lists, which must be set before they
 * can find anything.
 */
#include "util/SymbolSearch.h"

#include "libs/login/QOSProxy.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/DataService.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/SymbolSearch.h"
#include "platform/text/number.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/TextLists.h"
#include "util/Values.h"

namespace {

// Borrowed, not owned. ResolveSymbol and AskForSymbol use it unchecked, so whoever calls them must
// test it first.
CQOSymbolListMgr* searchedLists = nullptr;

// Other tables are not read for texts: their first text is empty, and a code stands for itself.
constexpr bool HasEntryTexts(int infoTable)
{
    return infoTable == market::InfoEconomy || infoTable == market::InfoCommodities
        || infoTable == market::InfoForeignFutures || infoTable == market::InfoRawMaterials;
}

CUIntArray ReadExchangesOfLogin(int item)
{
    char text[1024] = {};
    CUIntArray exchanges;
    // The size passed leaves out the last byte of the zeroed buffer, which stays as the
    // terminator.
    if (QOSGetUserInfo(item, text, sizeof text - 1))
        SplitToUIntArray(text, exchanges);
    return exchanges;
}

// The id of the only symbol that the text can mean; empty when there are more, or none.
CString ResolveSymbol(const CString& text)
{
    auto& table = *searchedLists->GetSymbolTableMgr();
    CString id;
    // Only the part before the first space is looked up: "2330 name" asks for "2330". An empty
    // text returns the empty id without a search.
    if (text.IsEmpty() || table.LookUpSymbolGetString(market::FieldId, text.SpanExcluding(" "), id))
        return id;
    auto& feed = DataService::Get().Market();
    auto found = FindSymbols(feed, text, table.GetSearchOrder(), 2);
    // With no hit or several, ReadSymbol has the last word; if that is empty too, OpenSymbolSearch
    // opens the dialog.
    return found.size() == 1 ? CString(feed.Symbols()->At(found.front()).id) : ReadSymbol(table, text);
}

bool AskForSymbol(CWnd* owner, const CString& text, CString& id)
{
    RwSymbolInfo chosen {};
    if (!CQOSymbolListMgr::DoSearchUI(searchedLists, searchedLists->GetSymbolTableMgr(), owner, text, &chosen))
        return false;
    // Written only after a choice, which keeps the caller's id as it was on cancel.
    id = chosen.id;
    return true;
}

CString GetShownName(const CString& id)
{
    // Starts as the id, so that there is something to show if the call below leaves it alone.
    CString shown = id;
    GetSymbolDisplayName(id, shown);
    return shown;
}

}

void SetSearchedLists(CQOSymbolListMgr* lists)
{
    searchedLists = lists;
}
CQOSymbolListMgr* GetSearchedLists()
{
    return searchedLists;
}

std::vector<int> GetUserExchangeOrder()
{
    constexpr int EntitledExchanges = 0, SuggestedExchanges = 6;
    auto* parameters = Services().GetSysParam();
    // The user's own list counts only when the mode is on and the list isn't empty; otherwise the
    // login's suggestion takes its place.
    bool hasOwn = parameters && parameters->UserDefExchMode && parameters->UserDefExch.GetSize() > 0;
    std::vector<int> order;
    for (auto& list : { parameters ? parameters->UserDefExchOrder : CUIntArray(),
             hasOwn ? parameters->UserDefExch : ReadExchangesOfLogin(SuggestedExchanges),
             ReadExchangesOfLogin(EntitledExchanges) }) {
        for (int exchange : list) {
            // The first appearance fixes the place: the lists 3 1, then 1 2, then 2 5 give 3 1 2
            // 5.
            if (std::ranges::find(order, exchange) == order.end())
                order.push_back(exchange);
        }
    }
    return order;
}

bool LookupSymbolName(const CString& symbol)
{
    CString name;
    return searchedLists && searchedLists->GetSymbolTableMgr()->LookUpSymbolGetString(market::FieldName, symbol, name);
}

bool OpenSymbolSearch(CWnd* owner, const CString& text, CString& id)
{
    if (!searchedLists)
        return false;
    // The dialog also starts with the converted text, not with what was typed.
    auto typed = ToPlainCodes(text);
    auto symbol = ResolveSymbol(typed);
    if (symbol.IsEmpty())
        return AskForSymbol(owner, typed, id);
    id = symbol;
    return true;
}

bool PickSymbol(HWND owner, const CString& text, CString& code, CString& name)
{
    if (!OpenSymbolSearch(CWnd::FromHandle(owner), text, code))
        return false;
    name = FormatSymbolTitle(code);
    return true;
}

int PickSymbolIntoEdit(CWnd* edit, CWnd* owner, const CString& text, CString& id, CString& shown)
{
    // A null edit is allowed, and then the choice is only returned; an edit without a window ends
    // the call.
    if (!searchedLists || (edit && !edit->GetSafeHwnd()))
        return 0;
    CString typed = text;
    if (typed.IsEmpty() && edit)
        edit->GetWindowText(typed);
    if (!AskForSymbol(owner, typed.Trim(), id))
        return 0;
    shown = GetShownName(id);
    if (edit)
        edit->SetWindowText(shown);
    return 1;
}

int PickValueToWindow(CWnd* window, int infoTable, const CString& text, CString& value)
{
    if (window && !window->GetSafeHwnd())
        return 0;
    CString current = text, name, code;
    if (current.IsEmpty() && window)
        window->GetWindowText(current);
    // Two different failures: false means that there are no lists, an empty code that nothing was
    // chosen.
    if (!SearchSymbolsUI(window ? window->GetParent() : nullptr, current, name, code, "", "", infoTable)
        || code.IsEmpty())
        return 0;
    value = code;
    // The window shows the text of the entry, so the code can be had only from `value`.
    if (window)
        window->SetWindowText(GetStockInfoEntryText(code, infoTable));
    return 1;
}

bool SearchSymbolsUI(CWnd* owner, const CString& current, CString& name, CString& code, const CString& title,
    const CString& nameHeading, int infoTable)
{
    if (searchedLists)
        CQOSymbolListMgr::DoSearchCommIndi(searchedLists, searchedLists->GetSymbolTableMgr(), owner, current, name,
            code, title, nameHeading, infoTable);
    return searchedLists != nullptr;
}

bool SearchFinancialIndicator(CWnd* owner, const CString& current, CString& name, CString& code)
{
    if (searchedLists)
        CQOSymbolListMgr::DoSearchFinIndi(
            searchedLists, searchedLists->GetSymbolTableMgr(), owner, current, name, code);
    return searchedLists != nullptr;
}

bool SearchOptionIndicator(CWnd* owner, const CString& current, CString& name, CString& code, CString& number)
{
    if (searchedLists)
        CQOSymbolListMgr::DoSearchOptionIndi(
            searchedLists, searchedLists->GetSymbolTableMgr(), owner, current, name, code, number);
    return searchedLists != nullptr;
}

CString GetStockInfoFirstText(int infoTable)
{
    auto* table = HasEntryTexts(infoTable) ? CStockKey::GetInfoArray(infoTable) : nullptr;
    // Each test protects the next one: the table, its first row, then that row's first cell.
    return table && table->GetSize() > 0 && table->GetAt(0)->GetSize() > 0 ? table->GetAt(0)->GetAt(0) : CString();
}

CString GetStockInfoEntryText(const CString& code, int infoTable)
{
    auto* table = HasEntryTexts(infoTable) ? CStockKey::GetInfoArray(infoTable) : nullptr;
    if (!table)
        return code;
    for (int i = 0; i < table->GetSize(); ++i) {
        auto& row = *table->GetAt(i);
        // Rows with fewer than two cells are passed over. A row "A1", "GDP" gives "A1GDP" in the
        // economy table and "GDP" in the others.
        if (row.GetSize() >= 2 && row[0] == code)
            return infoTable == market::InfoEconomy ? row[0] + row[1] : row[1];
    }
    return "Undefined";
}
