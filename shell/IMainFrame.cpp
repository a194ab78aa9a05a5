#include "shell/IMainFrame.h"

#include "libs/market/Fields.h"
#include "libs/quotes/StockAttr.h"
#include "platform/win/menu.h"
#include "services/StockMgr.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameFeature.h"

bool IMainFrame::ShowPageSaveDialog(CString& path, bool& isSystemPage)
{
    return AskFeature(this, &IPagesFeature::ShowPageSaveDialog, path, isSystemPage);
}

bool IMainFrame::ShowLayoutSaveDialog(CString& path)
{
    return AskFeature(this, &IPagesFeature::ShowLayoutSaveDialog, path);
}

void IMainFrame::AddRecentFile(CqoDoc* document)
{
    AskFeature(this, &IRecentPagesFeature::AddRecentFile, document);
}

void IMainFrame::StopCountdownTimer()
{
    AskFeature(this, &IAutoPlayFeature::StopCountdownTimer);
}

bool IMainFrame::ParseSymbolInput(const CString& typed, CString& symbol)
{
    return AskFeature(this, &ISymbolBoxFeature::ParseSymbolInput, typed, symbol);
}

CString IMainFrame::GetSymbolEditText()
{
    return AskFeature(this, &ISymbolBoxFeature::GetSymbolEditText);
}

void IMainFrame::SetSymbolBoxText(const CString& text, bool takesFocus)
{
    AskFeature(this, &ISymbolBoxFeature::SetSymbolBoxText, text, takesFocus);
}

bool IMainFrame::OpenSymbol(const CString& symbol)
{
    return AskFeature(this, &ISymbolPagesFeature::OpenSymbol, symbol);
}

void IMainFrame::OpenSymbolChartPage(const CString& symbol, int kind)
{
    AskFeature(this, &ISymbolPagesFeature::OpenSymbolChartPage, symbol, kind);
}

CString IMainFrame::GetCurrentSymbolText()
{
    return AskFeature(this, &ISymbolMenuFeature::GetCurrentSymbolText);
}

void IMainFrame::SetCurrentSymbolText(const CString& symbol)
{
    AskFeature(this, &ISymbolMenuFeature::SetCurrentSymbolText, symbol);
    AskFeature(this, &ISymbolBoxFeature::OnSymbolChosen, symbol);
}

std::unique_ptr<CMenu> IMainFrame::BuildSymbolMenu(const CString& symbol)
{
    auto* hub = GetSymbolHub();
    int type = 0, subType = 0;
    if (!hub || !hub->LookUpSymbolGetInt(market::FieldSymbolType, symbol, type))
        return nullptr;
    hub->LookUpSymbolGetInt(market::FieldSubType, symbol, subType);
    return AskFeature(this, &ISymbolMenuFeature::BuildSymbolMenu, type, subType, symbol);
}

std::unique_ptr<CMenu> IMainFrame::GetSymbolMenu(const CStockAttr* symbol)
{
    if (!symbol)
        return nullptr;
    CString id;
    symbol->GetID(id);
    return AskFeature(this, &ISymbolMenuFeature::BuildSymbolMenu, symbol->GetSymbolType(), symbol->GetSubType(), id);
}

void IMainFrame::OpenUrlItem(int code, const CString& symbol)
{
    AskFeature(this, &ISymbolMenuFeature::OpenUrlItem, code, symbol);
}

void IMainFrame::SyncGroupBars(int mode, const CListID& list)
{
    AskFeature(this, &IBarControlsFeature::SyncGroupBars, mode, list);
}

void IMainFrame::ReloadGroupBars()
{
    AskFeature(this, &IBarControlsFeature::ReloadGroupBars);
}

int IMainFrame::GetToolBarIconCommand(UINT command)
{
    auto* bars = FindFrameFeature<IBarControlsFeature>(this);
    return bars ? bars->GetToolBarIconCommand(command) : -1;
}

CWnd* IMainFrame::GetInspectorBar()
{
    return AskFeature(this, &IInspectorFeature::GetInspectorBar);
}

void IMainFrame::HideInspector(int flag)
{
    AskFeature(this, &IInspectorFeature::HideInspector, flag);
}

IWVSymbolAlertInspector* IMainFrame::GetAlertInspector()
{
    return AskFeature(this, &IAlertInspectorFeature::GetAlertInspector);
}

void IMainFrame::HideAlertInspector()
{
    AskFeature(this, &IAlertInspectorFeature::HideAlertInspector);
}

CToolMgr* IMainFrame::GetToolMgr()
{
    return AskFeature(this, &IToolsFeature::GetToolMgr);
}

bool IMainFrame::FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int argument, int value)
{
    return AskFeature(this, &ITradeFeature::FillTradePaneFromQuote, symbol, field, onlyAsks, argument, value);
}

bool IMainFrame::SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks)
{
    return AskFeature(this, &ITradeFeature::SendPriceToTradePane, symbol, price, side, onlyAsks);
}

void IMainFrame::OpenOrderDialog(COrder* order)
{
    AskFeature(this, &ITradeFeature::OpenOrderDialog, order);
}

void IMainFrame::OnTradeViewShown(bool isShown)
{
    AskFeature(this, &ITradeFeature::OnTradeViewShown, isShown);
}
