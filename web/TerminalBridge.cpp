#include "web/TerminalBridge.h"

#include "libs/program/SingleDBChecker.h"
#include "libs/symbols/FindSymbol.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "pages/pane/SymbolCommands.h"
#include "pages/XmlConfig.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/StockMgr.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"
#include "util/Config.h"
#include "util/Services.h"
#include "util/TextLists.h"
#include "web/DLProgressDlg.h"
#include "web/HtmlDataStore.h"
#include "web/WebAddress.h"
#include "web/WebSites.h"

namespace {

// Of IMainFrame::OpenUrlItem and the configuration.
enum AddressItem {
    CompanyItem = 0,
    SearchPage = 3,
    TrendItem = 51,
    ChartItem = 52,
    AnyAddressItem = 62,
    WarrantItem = 95
};

constexpr const char* MenuSymbolMacro = "[ZOLT.MENUSYMBOL]";

CString FindSymbolId(const CString& text)
{
    CString id;
    auto* hub = GetSymbolHub();
    return hub && !text.IsEmpty() && hub->LookUpSymbolGetString(market::FieldId, text, id) ? id : CString();
}

}

IMainFrame* CTerminalBridge::GetFrame()
{
    return GetMainFrameOf(GetBridgeWnd());
}

bool CTerminalBridge::IsInFront()
{
    return GetFrame() && GetFrame()->IsInCurrentWorkspace(GetBridgeWnd());
}

// A page must not take the keyboard from what the user has begun elsewhere.
bool CTerminalBridge::MayTakeFocus()
{
    auto *page = GetBridgeWnd(), *focus = CWnd::GetFocus();
    return page->IsWindowVisible() && (!focus || page->IsChild(focus) || focus->IsChild(page));
}

int CTerminalBridge::ExecCommand(const CString& name, const CString& parameter, const CString&)
{
    if (name == "WVNavigateUrl") {
        OpenFrameAddress(parameter);
        return GetFrame() != nullptr;
    }
    if (name == "ExecTick" || name == "ExecK")
        ExecSymbolCommand(parameter, name);
    else if (name == "SymbolContextMenu")
        ShowQuickMenu(parameter);
    else if (name == "OpenDefaultBrowser")
        OpenDefaultBrowser(parameter, {});
    else
        return 0;
    return 1;
}

void CTerminalBridge::GetAppValue(const CString& name, const CString& argument, const CString&, CString& value)
{
    auto* colors = GetColorSetOf(GetBridgeWnd());
    if (name == "APPVERSION" || name == "DDESERVERNAME")
        value = AppValues().GetAppInfo(name);
    else if (name == "DATASET")
        value = GetString(texts::DefaultDataSet);
    else if (name == "SLVTYPE" && colors)
        value = colors->GetStyleName();
    else if (name == "COLORSET" && colors)
        value.Format("%d", colors->GetStyleColumn());
    else if (int isEntitled = 0; name == "SYMBOLAUTH")
        value = GetSymbolHub() && GetSymbolHub()->LookUpSymbolClass(argument, &isEntitled) && isEntitled ? "1" : "0";
    else
        value = AppValues().GetUserMacroValue(name);
}

// ---- Symbols and lists --------------------------------------------------------------------------------------------

void CTerminalBridge::FindSymbol(const CString& query, const CString&, const CString&, CString& result)
{
    if (CSingleDBChecker checker; checker.Check(GetBridgeWnd()))
        DoQuery(GetBridgeWnd()->GetSafeHwnd(), query, result);
}

void CTerminalBridge::GetSymbolText(const CString& symbol, CString& text)
{
    if (symbol.Find('.') < 0)
        return;
    CString name;
    bool isKnown = GetSymbolHub() && GetSymbolHub()->LookUpSymbolGetString(market::FieldName, symbol, name);
    text = isKnown ? CSymbolTableMgr::GetSymbolAndExchID(symbol).first + " " + name : symbol;
}

void CTerminalBridge::GetSymbolLists(const CString&, CString& text)
{
    auto* lists = ::GetSymbolLists();
    for (int index = 0, count = lists ? lists->GetSymbolListCount() : 0; index < count; ++index) {
        CString id, name, symbols;
        if (lists->GetSymbolListInfo(index, id, name, symbols) && lists->GetSymoblIDList(id, symbols))
            text += name + ":" + symbols + (index + 1 < count ? ";" : "");
    }
}

void CTerminalBridge::GetTradeHoldings(const CString& account, CString& text)
{
    auto* lists = ::GetSymbolLists();
    auto* service = lists && account.IsEmpty() ? GetActiveSvcAccount() : nullptr;
    auto* user = service ? service->FindAccount(service->UID()) : nullptr;
    if (!user)
        return;
    std::vector<CString> held;
    for (auto& own : user->GetAccounts()) {
        CString symbols;
        lists->GetTSSymbolLists(service->TSID(), own.kind, own.id, symbols);
        for (auto& symbol : SplitText(symbols, ',')) {
            if (!std::ranges::count(held, symbol))
                held.push_back(symbol);
        }
    }
    text = JoinText(held);
}

void CTerminalBridge::AddToSymbolList(const CString& symbols, const CString&)
{
    if (GetBridgeWnd())
        AddToUserLists(*GetBridgeWnd(), symbols);
}

void CTerminalBridge::SetSymbolInput(const CString& text)
{
    if (auto* frame = GetFrame()) {
        frame->StopCountdownTimer();
        frame->SetSymbolBoxText(text, MayTakeFocus());
    }
}

void CTerminalBridge::TrackSymbolMenu(const CString& symbol)
{
    auto* frame = GetFrame();
    auto id = FindSymbolId(symbol);
    CStockAttr attributes(id);
    auto menu = frame && !id.IsEmpty() ? frame->GetSymbolMenu(&attributes) : nullptr;
    if (!menu)
        return;
    frame->SetMenuSymbol(id);
    CPoint pointer;
    GetCursorPos(&pointer);
    CXTPCommandBars::TrackPopupMenu(menu.get(), TPM_RIGHTBUTTON, pointer.x, pointer.y, frame->GetWnd());
}

// ---- Other pages --------------------------------------------------------------------------------------------------

CString CTerminalBridge::GetMenuSymbol()
{
    auto symbol = FindSymbolId(GetFrame() ? GetFrame()->GetCurrentSymbolText().SpanExcluding("|") : CString());
    CListID list;
    if (symbol.IsEmpty() && GetSymbolHub())
        GetSymbolHub()->GetFirstListSymbol(symbol, &list);
    return symbol.IsEmpty() ? CString("TSE.TW") : symbol;
}

// The text ends up in an address, so it must be a symbol; a list may follow it.
void CTerminalBridge::OpenSymbolItem(int item, CString symbol)
{
    symbol.Replace(MenuSymbolMacro, GetMenuSymbol());
    auto code = symbol.SpanExcluding("|");
    auto id = FindSymbolId(code);
    if (GetFrame() && !id.IsEmpty() && symbol.Find("://") < 0)
        GetFrame()->OpenUrlItem(item, item == CompanyItem ? id : id + symbol.Mid(code.GetLength()));
}

void CTerminalBridge::OpenSymbolPage(const CString& symbol, const CString& mode)
{
    OpenSymbolItem(mode[0] == '1' ? CompanyItem : TrendItem, symbol);
}

void CTerminalBridge::OpenSymbolChart(const CString& symbol, const CString&)
{
    OpenSymbolItem(ChartItem, symbol);
}

void CTerminalBridge::OpenUrlItem(const CString& text)
{
    OpenSymbolItem(CompanyItem, text);
}

void CTerminalBridge::OpenSearchUrl(const CString& parameter)
{
    if (!parameter.IsEmpty())
        OpenFrameAddress(FillAddressTemplate(GetConfigUrl(SearchPage), { parameter }));
}

void CTerminalBridge::ExecSymbolCommand(const CString& symbol, const CString& command)
{
    if (command.CompareNoCase("ExecTick") == 0)
        OpenSymbolItem(TrendItem, symbol);
    else if (command.CompareNoCase("ExecK") == 0)
        OpenSymbolItem(ChartItem, symbol);
    else if (command.CompareNoCase("ExecWarrant") == 0)
        OpenFrameAddress(ExpandWebAddress(GetConfigUrl(WarrantItem), symbol.IsEmpty() ? GetMenuSymbol() : symbol));
}

void CTerminalBridge::OpenFrameAddress(const CString& address)
{
    auto target = address;
    target.Replace(MenuSymbolMacro, GetMenuSymbol());
    target = ExpandWebAddress(target);
    if (GetFrame() && MayPageOpen(target))
        GetFrame()->OpenUrlItem(AnyAddressItem, target);
}

// ---- Values -------------------------------------------------------------------------------------------------------

CString* CTerminalBridge::GetFrameValue(char kind, const CString& name)
{
    auto* store = FindFrameFeature<CPageValues>(GetFrame());
    return store ? &store->values[CString(FormatText("%d_%c_%s", GetFrame()->GetMode(), kind, name))] : nullptr;
}

void CTerminalBridge::SetFrameTexts(const CString& first, const CString& second, const CString& third)
{
    for (int index = 0; auto& text : { first, second, third }) {
        if (auto* value = GetFrameValue('s', CString(std::to_string(index++))))
            *value = text;
    }
}

void CTerminalBridge::GetFrameText(int index, CString& value)
{
    if (auto* stored = GetFrameValue('s', CString(std::to_string(index))))
        value = *stored;
}

void CTerminalBridge::SetFrameNamedText(const CString& name, const CString& value)
{
    if (auto* stored = GetFrameValue('n', name))
        *stored = value;
}

void CTerminalBridge::GetFrameNamedText(const CString& name, CString& value)
{
    if (auto* stored = GetFrameValue('n', name))
        value = *stored;
}

void CTerminalBridge::SaveHtmlData(const CString& name, const CString& value)
{
    CHtmlDataStore::OfUser().Write(name, value);
}

void CTerminalBridge::LoadHtmlData(const CString& name, CString& value)
{
    CHtmlDataStore::OfUser().Read(name, value);
}

void CTerminalBridge::GetPaneState(int* isActive)
{
    *isActive = IsInFront();
}

void CTerminalBridge::ReadRegistry(const CString& path, int* exists)
{
    *exists = HasStoredValue(path);
}

void CTerminalBridge::DownloadFile(const CString&, const CString& address, const CString&, int* isDone)
{
    *isDone = CDLProgressDlg::DownloadToTemp(GetBridgeWnd(), ExpandWebAddress(address));
}
