#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/TradeViewDialogs.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeUtility.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "platform/file/path.h"
#include "platform/sys/process.h"
#include "shell/FeatureRoles.h"
#include "shell/FrameCommands.h"
#include "shell/FrameMgrFeature.h"
#include "shell/Messages.h"
#include "trade/frame/QuoteToOrder.h"
#include "trade/frame/TradeCommands.h"
#include "trade/frame/TradeDock.h"
#include "trade/frame/TradeWorkspace.h"
#include "trade/reports/QuickReportPaneWnd.h"
#include "trade/views/QotView.h"
#include "trade/views/QotViewWnd.h"
#include "ui/PinnedDlg.h"

using namespace trade_command;

namespace {

// Where the user wants clicked prices to go.
enum OrderTarget : int {
    TargetBySetting = -1,
    TargetOrderBar = 0,
    TargetMiniWindow = 1,
    TargetLadder = 2,
    TargetTradePage = 3
};

int ResolveTarget(int target)
{
    return target == TargetBySetting ? DealMgr()->GetTradeSetting()->QuoteToOrderTarget : target;
}

bool WantsMiniWindow(int target)
{
    return target == TargetMiniWindow || target == TargetTradePage;
}

constexpr int OddLotSessions = 4;

bool HasOddLots(const CString& symbol)
{
    PooledKey key(symbol);
    for (int session = 0; key.Get() && session < OddLotSessions; ++session) {
        if (key.Get()->GetOddTradeTime(session) != -1)
            return true;
    }
    return false;
}

// The broker's own order program, which is only ever started from our folders. False: it has none.
bool NotifyTradeProgram(const CString& command)
{
    auto name = DealMgr()->GetConfigObject().GetText("TradeExe");
    if (name.IsEmpty() || name.FindOneOf("/\\") >= 0)
        return false;
    if (auto process = StartProcess(FindInstalledFile(name), { command }))
        CloseHandle(process);
    return true;
}

// A floating window that an order was picked in would hide the form that takes it.
void Uncover(const CWnd& form)
{
    CRect place;
    form.GetWindowRect(&place);
    auto* cover = CWnd::WindowFromPoint(place.CenterPoint());
    auto* dialog = cover ? dynamic_cast<CPinnedDlg*>(cover->GetTopLevelParent()) : nullptr;
    if (dialog && dialog == CWnd::GetActiveWindow() && !dialog->IsTopMost())
        dialog->Hide();
}

// Brings clicked prices and the orders of other windows to an order form, and what the forms send to the gate.
class COrderRouter : public CFrameFeature, public ITradeFeature {
public:
    using CFrameFeature::CFrameFeature;

    bool FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int target, int lots) override;
    bool SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks) override;
    void OpenOrderDialog(COrder* order) override;
    void OnTradeViewShown(bool) override { Dock().OnActivePaneChanged(); }

    void ExtendSymbolMenu(CMenu& menu, const CString& symbol) override;
    void OnSymbolEntered(const CString& symbol) override { PriceToOrder(symbol); }

private:
    CTradeDock& Dock() const { return *FindFrameFeature<CTradeDock>(&Frame()); }
    CTradeWorkspace& Workspace() const { return *FindFrameFeature<CTradeWorkspace>(&Frame()); }
    bool CanTrade(const CString& symbol) const;
    bool TakesClick(const CString& symbol, bool onlyAsks, int target = TargetBySetting) const;
    TradeHost* GetHostWithOrderBar() const;
    CQuickReportPaneWnd* FindOrderEntryOfPage() const;
    CTradeBarCtxInterface* GetShownForm() const;
    CTradeBarCtxInterface* GetShownForm(int target) const; // that clicked prices fill in

    bool Route(const QuoteRequest& request, int target = TargetBySetting);
    bool DoOrderCommand(const COrder& order, int priceRule, int target);
    bool FillOrderBar(const COrder& given, int priceRule);
    void PriceToOrder(const CString& symbol);
    int SendOrders(const COrderArray& orders);
    bool TellChosenMarket(HWND bar) const;
    void TakeSymbol(const COrder& order);
    void TakeGivenOrder(TradeAction action, std::unique_ptr<COrder> order);

    void OnOrderCommand(UINT id);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnFrameRequest(WPARAM request, LPARAM order);

    CString m_menuSymbol;
    CString m_heldSymbol; // of the holding that filled in the last order; empty: none did

    DECLARE_MESSAGE_MAP()
};

constexpr UINT WM_FRAME_REQUEST = WM_USER + 0xc;

}

REGISTER_FEATURE(COrderRouter)

BEGIN_MESSAGE_MAP(COrderRouter, CFrameFeature)
ON_COMMAND_RANGE(BuyLots, Sell, OnOrderCommand)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
ON_MESSAGE(WM_FRAME_REQUEST, OnFrameRequest)
END_MESSAGE_MAP()

// ---- From quotes --------------------------------------------------------------------------------------------------

bool COrderRouter::CanTrade(const CString& symbol) const
{
    return Dock().IsConnected() && IsSymbolTradable(symbol, Dock().GetActiveServiceId());
}

bool COrderRouter::TakesClick(const CString& symbol, bool onlyAsks, int target) const
{
    bool isTaken = CanTrade(symbol);
    if (auto* form = isTaken || onlyAsks || !Dock().IsConnected() ? nullptr : GetShownForm(ResolveTarget(target)))
        form->Refuse(symbol);
    return isTaken;
}

bool COrderRouter::FillTradePaneFromQuote(CStockKey* symbol, int field, bool onlyAsks, int target, int lots)
{
    if (!symbol || !AreQuotesLive() || !IsTradeField(field) || !TakesClick(GetTradedSymbol(*symbol), onlyAsks, target))
        return false;
    if (onlyAsks)
        return ShowTradeCursor(), true;
    auto request = RequestOfField(*symbol, field);
    if (lots == 0 || lots == 1)
        request.isOddLot = lots;
    return Route(request, target);
}

bool COrderRouter::SendPriceToTradePane(CStockKey* symbol, double price, int side, bool onlyAsks)
{
    if (!symbol || !AreQuotesLive() || !TakesClick(GetTradedSymbol(*symbol), onlyAsks))
        return false;
    if (onlyAsks)
        return ShowTradeCursor(), true;
    auto request = RequestOfField(*symbol, market::FieldPrice);
    request.command = static_cast<UINT>(side);
    request.isOddLot = IsOddLotCommand(request.command);
    request.priceType = COrderUtil::IsMarketPrice(price) ? GX_PT_MARKET : GX_PT_LIMIT;
    if (price != market::NoValue && (price != 0 || symbol->HasPrice(0))) // a spread may trade at 0
        request.price = price;
    return Route(request);
}

void COrderRouter::ExtendSymbolMenu(CMenu& menu, const CString& symbol)
{
    if (!CanTrade(symbol))
        return;
    m_menuSymbol = symbol;
    using Items = std::vector<UINT>;
    for (UINT id :
        HasOddLots(symbol) ? Items { 0, BuyLots, SellLots, 0, BuyOddLot, SellOddLot } : Items { 0, Buy, Sell }) {
        if (id)
            menu.AppendMenu(MF_STRING, id, GetString(id));
        else
            menu.AppendMenu(MF_SEPARATOR);
    }
}

void COrderRouter::OnOrderCommand(UINT id)
{
    auto symbol = m_menuSymbol;
    if (!CanTrade(symbol)
        || !Route({ .symbol = symbol, .command = id, .isOddLot = IsOddLotCommand(id), .price = {}, .isClick = false }))
        return;
    if (auto* pane = Frame().GetActivePane();
        pane && id != BuyOddLot && id != SellOddLot && !pane->GetTraits().isSymbolList)
        pane->SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>(symbol.GetString()));
}

// The order bar follows the symbol that the user looks at, when he wants that and sees it.
void COrderRouter::PriceToOrder(const CString& symbol)
{
    auto* form = DealMgr()->GetTradeSetting()->GetPriceToOrder() ? GetShownForm() : nullptr;
    bool follows = form && form->FollowsSymbol() && CanTrade(symbol);
    if (auto order = follows ? FollowSymbol(symbol, *form->GetOrder(), form->GetStockPage()) : std::nullopt)
        FillOrderBar(*order, PriceFromQuote);
}

// ---- To a form ----------------------------------------------------------------------------------------------------

TradeHost* COrderRouter::GetHostWithOrderBar() const
{
    auto* content = Frame().GetActiveContent();
    auto* views = content ? dynamic_cast<CQotViewWnd*>(content->GetWindow(GW_CHILD)) : nullptr;
    if (Frame().GetCurrentWorkspace() == TradeWorkspace)
        return Workspace().GetView();
    return views && views->GetTradeBar() ? views : nullptr;
}

CTradeBarCtxInterface* COrderRouter::GetShownForm() const
{
    auto* bar = GetHostWithOrderBar() ? GetHostWithOrderBar()->GetTradeBar() : Dock().GetShownOrderBar();
    return bar ? bar->GetActiveTradeDlgInterface() : nullptr;
}

CTradeBarCtxInterface* COrderRouter::GetShownForm(int target) const
{
    auto* entry = target == TargetTradePage ? FindOrderEntryOfPage() : nullptr;
    if (auto* view = entry ? dynamic_cast<IReportView*>(entry->GetActiveViewWnd()) : nullptr)
        return view->GetShownForm();
    auto* minis = WantsMiniWindow(target) ? FindFrameMgrFeature<IMiniTradeFeature>() : nullptr;
    auto* form = minis ? minis->FindMiniTradeForm(Frame()) : nullptr;
    return form ? form : GetShownForm();
}

bool COrderRouter::Route(const QuoteRequest& request, int target)
{
    auto made = FillOrderFromQuote(request, GX_BS_NONE, *DealMgr()->GetTradeSetting()); // each form has its own side
    return made && DoOrderCommand(made->order, made->priceRule, ResolveTarget(target));
}

CQuickReportPaneWnd* COrderRouter::FindOrderEntryOfPage() const
{
    auto* page = Frame().GetActivePageView();
    for (int cell = 0; page && cell < page->GetPaneFrameCount(); ++cell) {
        auto* pane = dynamic_cast<CQuickReportPaneWnd*>(page->GetPaneFrameAt(cell)->GetActivePane());
        if (pane && pane->GetSettings() && pane->GetSettings()->GetLayout() == LayoutOrderEntry)
            return pane;
    }
    return nullptr;
}

// What another window can't take comes to the order bar.
bool COrderRouter::DoOrderCommand(const COrder& order, int priceRule, int target)
{
    m_heldSymbol = order.account.IsEmpty() ? CString() : order.symbol;
    if (!order.TSID.IsEmpty()) // what is held with another broker is sold there
        Dock().ActivateService(order.TSID);
    if (auto* entry = target == TargetTradePage ? FindOrderEntryOfPage() : nullptr) {
        Uncover(*entry);
        if (auto* form = dynamic_cast<IReportView*>(entry->GetActiveViewWnd()))
            form->SetOrder(order, priceRule);
        return true;
    }
    auto* ladders = target == TargetLadder ? FindFrameMgrFeature<IQuickTradeFeature>() : nullptr;
    if (ladders && ladders->ShowQuickTradeWithOrder(order))
        return true;
    return (WantsMiniWindow(target) && GetFrameMgr()->ShowMiniTradeWithOrder(&order, priceRule, &Frame()))
        || FillOrderBar(order, priceRule);
}

bool COrderRouter::FillOrderBar(const COrder& given, int priceRule)
{
    auto* form = GetShownForm();
    auto* shown = form ? form->GetOrder() : nullptr;
    auto order = StayInShares(given, priceRule, shown);
    if (Frame().GetCurrentWorkspace() == TradeWorkspace)
        Workspace().ShowGroupOfBar(CTradeUtility::PageOf(order, shown, form ? form->GetStockPage() : BarStock));
    if (auto* host = GetHostWithOrderBar()) {
        if (host->GetTradeBar())
            Uncover(*host->GetTradeBar());
        return host->FillOrderBar(order, priceRule);
    }
    auto* bar = Dock().RevealOrderBar();
    if (auto* page = Dock().GetShownWebBar()) {
        Uncover(*page);
        return page->PutOrder(&order);
    }
    if (bar)
        Uncover(*bar);
    return bar && bar->SetOrder(order, FALSE, priceRule);
}

void COrderRouter::OpenOrderDialog(COrder* order)
{
    if (order && Dock().IsConnected())
        DoOrderCommand(*order, CTradeUtility::GetPriceRuleOpt(order), DealMgr()->GetTradeSetting()->QuoteToOrderTarget);
}

LRESULT COrderRouter::OnFrameRequest(WPARAM request, LPARAM order)
{
    constexpr WPARAM ShowOrder = 8;
    auto* shown = reinterpret_cast<const COrder*>(order);
    return request == ShowOrder && shown
        && DoOrderCommand(*shown, CTradeUtility::GetPriceRuleOpt(shown), TargetMiniWindow);
}

// ---- From forms and pages -----------------------------------------------------------------------------------------

int COrderRouter::SendOrders(const COrderArray& orders)
{
    if (orders.GetSize() == 0 || std::ranges::count(orders, nullptr))
        return 0;
    WindowGuard alive(FrameWnd());
    int opensReport = 0;
    int isSent = DealMgr()->SendOrder(orders, AUTH_NEWORDER, &opensReport, FrameWnd(), GetFrameMgr()->GetWnd());
    if (!isSent || !alive || NotifyTradeProgram(CTradeFormatUtil::FormatQueryCommand(*orders[0])) || !opensReport)
        return isSent;
    if (!IsSameHolding(std::exchange(m_heldSymbol, {}), orders[0]->symbol)) // else he goes on with the next one
        Workspace().ShowReportOf(*orders[0]);
    return isSent;
}

// The broker's order program turns to the market of the docked bar.
bool COrderRouter::TellChosenMarket(HWND changed) const
{
    auto* bar = Dock().GetShownOrderBar();
    if (!bar || bar->m_hWnd != changed)
        return false;
    auto& order = *bar->GetActiveTradeDlgInterface()->GetOrder();
    return NotifyTradeProgram(FormatText(
        "F:%s:%d:%d", Dock().GetActiveServiceId(), static_cast<int>(order.market), static_cast<int>(order.tradeType)));
}

void COrderRouter::TakeSymbol(const COrder& order)
{
    auto symbol = COrderUtil::GetQuoteSymbol(order);
    FrameWnd()->SendMessage(WM_PANE_SETSYMBOLALL, reinterpret_cast<WPARAM>(symbol.GetString()), 0);
    if (order.IsOddLot())
        PriceToOrder(symbol);
}

void COrderRouter::TakeGivenOrder(TradeAction action, std::unique_ptr<COrder> order)
{
    if (order && action == ActionTakeSymbol)
        TakeSymbol(*order);
    else if (order && Dock().IsConnected())
        DoOrderCommand(*order, CTradeUtility::GetPriceRuleOpt(order.get()),
            action == ActionFillOrder ? TargetOrderBar : TargetTradePage);
}

LRESULT COrderRouter::OnTradeAction(WPARAM code, LPARAM payload)
{
    auto* order = reinterpret_cast<COrder*>(payload);
    switch (auto action = static_cast<TradeAction>(static_cast<int>(code))) {
    case ActionSendOrder: {
        COrderArray orders;
        orders.Add(order);
        return SendOrders(orders);
    }
    case ActionSendOrders:
        return payload ? SendOrders(*reinterpret_cast<COrderArray*>(payload)) : 0;
    case ActionAddToBucket:
    case ActionAddListToBucket:
        return Workspace().AddToBucket(code, payload);
    case ActionFillOrder:
    case ActionHandToTradePage:
    case ActionTakeSymbol:
        TakeGivenOrder(action, std::unique_ptr<COrder>(order));
        return 1;
    case ActionOpenMarketPage:
        if (std::unique_ptr<TradeMarketPage> page { reinterpret_cast<TradeMarketPage*>(payload) })
            Workspace().OpenMarketPage(*page);
        return 1;
    case ActionShowReportOf:
        return Workspace().ShowReportOf(*order), 1;
    case ActionOpenViewLocation:
        return FrameWnd()->PostMessage(
            WM_TRADEVIEW_OPEN, MakeViewAddress(DealKindToViewPage(LOWORD(payload)), HIWORD(payload)));
    case ActionQuotaDetail: {
        CTradeServiceMgr services;
        qoTradeViewQuotaDetail(FrameWnd(), order, &services);
        return 1;
    }
    case ActionHidePane:
        Dock().HidePane(static_cast<int>(payload));
        return 1;
    case ActionTradeChanged:
        return TellChosenMarket(reinterpret_cast<HWND>(payload));
    case ActionQuickTrade:
        return FrameWnd()->PostMessage(WM_COMMAND, QuickTrade);
    default:
        return 0;
    }
}
