/*
 * Offers plug-ins the program's trading functions: accounts, symbol dialogs, margins, sending
 * orders and settings. Orders come in by two paths: SendOrder takes COrder objects that the caller
 * made, while ISendOrder takes plain records, turns each into a COrder with MakeOrder and writes
 * the outcome back into the record. Methods that open dialogs or send orders switch to the
 * program's own MFC state first, as the call comes in from a plug-in's module. A missing service,
 * account or symbol is told by a 0 or an empty result.
 */
#include "host/plugins/WVTradeHelperImp.h"

#include "libs/market/Fields.h"
#include "libs/orders/forms/SymbolDialogs.h"
#include "libs/orders/Margins.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/program/Common.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/web/QocUtil.h"
#include "platform/res/module.h"
#include "services/accounts/AccountMgr.h"
#include "services/LoginControl.h"
#include "services/StockMgr.h"
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "util/DialogParts.h"
#include "util/ProgramLog.h"
#include "web/AnnounceDlg.h"

namespace {

bool IsOfFutOptAccount(int tradeKind)
{
    return AccountKindOf(static_cast<GX_DEAL>(tradeKind)) == GX_ACCOUNT_FUTOPT;
}

bool HasLimit(GX_PT priceType)
{
    return priceType == GX_PT_LIMIT || priceType == GX_PT_LONGVALID;
}

CWnd* GetOwner()
{
    return GetFrameMgr() ? GetFrameMgr()->GetWnd() : nullptr;
}

// Null for any other kind of order.
COrder* AsOrder(COrderBase* order)
{
    // The cast isn't checked at run time; order type 0 is what proves that the object is a COrder.
    return order && order->GetOrderType() == 0 ? static_cast<COrder*>(order) : nullptr;
}

int GetSignState(const AccInfo& account, int signKind)
{
    // Without a store the answer is 0, which is also the state that OpenSagelotSign lists as
    // unsigned. That is why it checks for the store itself before it asks.
    auto* store = GetAccountMgr();
    return store ? store->GetAccountPermission(account.uid, account.uid, account.id, account.kind, signKind) : 0;
}

}

// ---- Accounts -----------------------------------------------------------------------------------------------------

int CWVTradeHelperImp::IsLoggedIn()
{
    return ::IsLoggedIn();
}

DWORD CWVTradeHelperImp::GetSupportTrade()
{
    auto support = DealMgr()->GetConfigObject().supportTrade;
    // The configured bits are passed on, except that the overseas bit is taken out unless the
    // accounts support it as well.
    return DealMgr()->GetAccountSupportTrade("") & GX_SUPPORT_OVERSEAS ? support : support & ~GX_SUPPORT_OVERSEAS;
}

int CWVTradeHelperImp::HasAccountKind(int tradeKind)
{
    if (tradeKind != GX_DEAL_STOCK && !IsOfFutOptAccount(tradeKind))
        return 0;
    // The right kind of account isn't enough: it must also be allowed to trade that market.
    return std::ranges::any_of(DealMgr()->GetLogins().GetAccounts(), [&](auto& account) {
        return tradeKind == GX_DEAL_STOCK ? account.kind == GX_ACCOUNT_STOCK && account.canStock
                                          : account.kind == GX_ACCOUNT_FUTOPT && account.canFutOpt;
    });
}

int CWVTradeHelperImp::GetAccounts(CPtrArray& accounts, int signKind, BOOL copies)
{
    auto* service = DealMgr()->GetTradeService();
    if (!service)
        return 0;
    for (auto& account : service->GetAccounts()) {
        // A `signKind` of 0 takes all accounts, any other only those with state 1. Copies are made
        // with `new` and belong to the caller, as a CPtrArray doesn't delete what it points to.
        // Without copies the pointers lead into the service's own list: they must not be deleted,
        // nor used once that list changes.
        if (signKind == 0 || GetSignState(account, signKind) == 1)
            accounts.Add(copies ? new AccInfo(account) : const_cast<AccInfo*>(&account));
    }
    // Tells that there was a service to ask, even if no account matched. `accounts` isn't emptied
    // first, so new entries follow those already in it.
    return 1;
}

int CWVTradeHelperImp::CheckAccountSign(CString userId, CString, CString account, int accountKind, int signKind)
{
    auto* store = GetAccountMgr();
    return store ? store->GetAccountPermission(userId, userId, account, accountKind, signKind) : 0;
}

void CWVTradeHelperImp::OpenSagelotSign()
{
    constexpr int Notice = 10028;
    constexpr UINT SignButton = 51499, CloseButton = 51500;
    auto* service = DealMgr()->GetTradeService();
    if (!GetAccountMgr() || !service)
        return;
    CString unsignedAccounts;
    for (auto& account : service->GetAccounts()) {
        // State 0 alone counts as unsigned, and overseas accounts are left out. The ids are joined
        // with commas, such as "A,B", and later put at the end of the notice's HTML.
        if (account.kind != GX_ACCOUNT_OVERSEAS && GetSignState(account, ChannelWeb) == 0)
            unsignedAccounts += (unsignedAccounts.IsEmpty() ? "" : ",") + CString(account.id);
    }
    auto notice = DealMgr()->GetConfigObject().GetHtmlTextMessage(Notice, "Sagelot");
    if (unsignedAccounts.IsEmpty() || !notice)
        return;
    AFX_MANAGE_STATE(nullptr);
    auto* frame = GetMainFrameOf(nullptr);
    CAnnounceDlg dialog(frame ? frame->GetWnd() : GetOwner(), notice->width, notice->height);
    dialog.SetCaption(GetString(ProgramTitleText));
    dialog.SetButtonMode(CAnnounceDlg::TwoNamedButtons);
    dialog.SetButton1Text(SignButton);
    dialog.SetButton2Text(CloseButton);
    dialog.SetBringToTop(TRUE);
    dialog.SetHtmlText(notice->html + unsignedAccounts);
    if (qoDoModal(&dialog) == IDOK && !notice->url.IsEmpty())
        CQocUtil::IEBrowser(notice->url);
}

// ---- Choosers -----------------------------------------------------------------------------------------------------

int CWVTradeHelperImp::SearchStockDlg(CWnd* parent, CPtrArray*, CString& symbol, CString& name)
{
    // A null state makes MFC fall back on the program's base module state, so that resources and
    // window maps are the program's and not the plug-in's. The former state returns when the scope
    // ends.
    AFX_MANAGE_STATE(nullptr);
    return CallSymbolDlgSearch(parent, GX_DEAL_STOCK, symbol, name);
}

int CWVTradeHelperImp::SearchFutureDlg(CWnd* parent, CPtrArray*, CString& symbol, CString& name)
{
    AFX_MANAGE_STATE(nullptr);
    return CallSymbolDlgSearch(parent, GX_DEAL_FUTURES, symbol, name);
}

int CWVTradeHelperImp::SearchFutureMDlg(
    CWnd* parent, CSymbolInfoFutOpt& first, int& buysFirst, CSymbolInfoFutOpt& second, int& buysSecond)
{
    AFX_MANAGE_STATE(nullptr);
    // The dialog call needs a variable for the side of the pair, but this interface has no place
    // for it, so the choice is dropped.
    auto side = GX_BS_NONE;
    return CallSymbolDlgSearchM(parent, GX_DEAL_FUTURES2, buysFirst, buysSecond, side, first, second);
}

int CWVTradeHelperImp::SearchOptionDlg(CWnd* parent, CPtrArray*, CString& symbol, CString& name, int& isCall)
{
    AFX_MANAGE_STATE(nullptr);
    if (!CallSymbolDlgSearch(parent, GX_DEAL_OPTION, symbol, name))
        return 0;
    // `isCall` is set only if the contract is in the option table. Otherwise it keeps the caller's
    // value although the result is still 1.
    if (auto* contract = CStockMgr2::arrOption.GetFutOptSymbolInfo(symbol))
        isCall = contract->isCall;
    return 1;
}

int CWVTradeHelperImp::SearchOptionMDlg(CWnd* parent, CSymbolInfoFutOpt& first, int& buysFirst,
    CSymbolInfoFutOpt& second, int& buysSecond, CString& name, GX_BS& side, COrder* order)
{
    AFX_MANAGE_STATE(nullptr);
    if (!CallSymbolDlgSearchM(parent, GX_DEAL_OPTION2, buysFirst, buysSecond, side, first, second))
        return 0;
    name = first.name + " / " + second.name;
    // The order is optional and is filled only after a confirmed choice, so a cancelled dialog
    // leaves it untouched. Each leg has a side of its own, while `side` is that of the pair.
    if (order) {
        order->market = GX_DEAL_OPTION2;
        order->tradeType = GX_TT_OPTION2;
        order->symbol = first.symbol;
        order->leg2.symbol = second.symbol;
        order->leg1Side = buysFirst ? GX_BS_BUY : GX_BS_SELL;
        order->leg2.side = buysSecond ? GX_BS_BUY : GX_BS_SELL;
        order->side = side;
    }
    return 1;
}

// ---- Money --------------------------------------------------------------------------------------------------------

double CWVTradeHelperImp::CalcFuturesMargin(const CString& symbol, int quantity, double)
{
    return CalcGuaranteeMoneyFutures(symbol, quantity);
}

double CWVTradeHelperImp::CalcFuturesMarginM(
    const CString& symbol, const CString& leg1, const CString& leg2, int quantity, double)
{
    CString first = leg1, second = leg2;
    // One missing leg is enough to work out both anew from the spread's symbol, so a single given
    // leg may be overwritten. The copies are there because the parameters are const.
    if (first.IsEmpty() || second.IsEmpty())
        COrderUtil::FutureMID2TwoID(symbol, first, second);
    return CalcGuaranteeMoneyFuturesM(first, second, quantity);
}

double CWVTradeHelperImp::CalcOptionMargin(
    const CString& symbol, GX_OFFSET offset, GX_BS side, GX_PT priceType, double price, double quantity)
{
    // An order without a limit has no price of its own to reckon with, so the current price takes
    // its place.
    return CalcGuaranteeMoneyOption(
        { symbol, side }, offset, HasLimit(priceType) ? price : GetTradeHub()->GetPriceNow(symbol), quantity);
}

double CWVTradeHelperImp::CalcOptionMarginM(COrder*, const CString& symbol1, GX_BS side1, const CString& symbol2,
    GX_BS side2, double price, int quantity, GX_PT priceType)
{
    if (!HasLimit(priceType)) {
        auto first = GetTradeHub()->GetPriceNow(symbol1), second = GetTradeHub()->GetPriceNow(symbol2);
        // Legs on the same side add up and opposite ones are set off: prices of 50 and 30 give 80
        // or 20. With the cheaper leg first the difference is negative, -20.
        price = side1 == side2 ? first + second : first - second;
    }
    return CalcGuaranteeMoneyOptionM({ symbol1, side1 }, { symbol2, side2 }, price, quantity);
}

double CWVTradeHelperImp::GetTableValue(int tradeKind, WVTableValue* record)
{
    PooledKey key(record ? record->symbol : CString()), legKey(record ? record->legSymbol : CString());
    // The second key is required only if the record names a leg. Both keys live until the return,
    // so the symbols stay held while the price is worked out.
    if (!key.Get() || (!record->legSymbol.IsEmpty() && !legKey.Get()))
        return 0;
    COrder order;
    order.market = static_cast<GX_DEAL>(tradeKind);
    order.tradeType = static_cast<GX_TT>(record->tradeType);
    order.symbol = record->symbol;
    order.leg2.symbol = record->legSymbol;
    // With two legs no key is passed, as `key` belongs to the first leg alone.
    return PriceSteps(order, order.HasTwoLegs() ? nullptr : key.Get()).Step(record->price, record->line);
}

// ---- Orders -------------------------------------------------------------------------------------------------------

CString& CWVTradeHelperImp::GetOrderSource(CString& out, int tradeKind)
{
    return out = tradeKind == GX_DEAL_OPTION ? "7" : "5";
}

COLORREF CWVTradeHelperImp::GetColor(int index)
{
    return ::GetColor(static_cast<ColorIndexQot>(index));
}

CString& CWVTradeHelperImp::ConvertNumber(CString& out, const CString& number, int decimals)
{
    return out = COrderUtil::ConvertNumber(number, decimals);
}

int CWVTradeHelperImp::SendOrder(CPtrArray* orders, AUTH_OPTION option, CWnd* notify, int confirmation, BOOL isSpecial)
{
    COrderArray batch;
    for (int i = 0; orders && i < orders->GetSize(); ++i) {
        auto* order = AsOrder(static_cast<COrderBase*>(orders->GetAt(i)));
        // One item that isn't a COrder stops the whole batch before anything is sent, unlike
        // ISendOrder, which skips such an item and sends the rest.
        if (!order)
            return 0;
        batch.Add(order);
    }
    if (batch.IsEmpty())
        return 0;
    AFX_MANAGE_STATE(nullptr);
    if (!isSpecial)
        return DealMgr()->SendOrder(batch, option, nullptr, GetOwner(), notify, confirmation);
    // The handle is taken before sending, because the window may be destroyed in the meantime and
    // `notify` would then point to nothing. IsWindow checks the handle afterwards.
    HWND listener = notify ? notify->m_hWnd : nullptr;
    int isSent = DealMgr()->SendSpecialOrder(batch, nullptr, GetOwner(), option);
    // The message is sent and not posted, since `batch` is a local variable: the listener must
    // read it during the call and not keep the pointer.
    if (::IsWindow(listener))
        ::SendMessage(listener, WM_ORDER_NOTICE, NoticeBatchAnswered, reinterpret_cast<LPARAM>(&batch));
    return isSent;
}

std::optional<COrder> MakeOrder(const SagelotOrderRec& record)
{
    // Only stocks and the kinds traded on a futures and options account can be made into an order;
    // others give an empty result.
    auto market = static_cast<GX_DEAL>(record.tradeKind);
    if (market != GX_DEAL_STOCK && AccountKindOf(market) != GX_ACCOUNT_FUTOPT)
        return {};
    COrder order;
    order.market = market;
    order.tradeType = static_cast<GX_TT>(record.tradeType);
    order.userId = record.userId;
    order.account = record.account;
    order.account2 = record.account2;
    // If the logins don't know the account, the ids from the record stay as they are.
    if (auto* account = DealMgr()->GetLogins().FindAccount(record.account, market))
        order.SetAccount(*account);
    order.symbol = record.symbol;
    order.symbolName = record.symbolName;
    if (order.HasTwoLegs())
        order.leg2.symbol = record.legSymbol;
    // The second leg follows the side of the order and the first goes against it: buying the pair
    // sells leg 1 and buys leg 2.
    order.leg1Side = record.side == GX_BS_BUY ? GX_BS_SELL : GX_BS_BUY;
    order.leg2.side = record.side == GX_BS_BUY ? GX_BS_BUY : GX_BS_SELL;
    order.side = static_cast<GX_BS>(record.side);
    order.priceType = static_cast<GX_PT>(record.priceType);
    order.price = record.price;
    order.timeInForce = static_cast<GX_COND>(record.condition);
    if (market == GX_DEAL_STOCK)
        order.orderType = static_cast<GX_OT>(record.orderType);
    else
        order.offsetType = static_cast<GX_OFFSET>(record.offset);
    // Stock records count in volume units: 3 with a unit of 1000 becomes 3000. The conversion to
    // double comes before the multiplication, so that it can't overflow an int. GetVolUnit works
    // from the order itself, so market, type and symbol must be set by now.
    order.SetQty(market == GX_DEAL_STOCK ? double(record.quantity) * order.GetVolUnit() : record.quantity);
    order.source = "5";
    DealMgr()->GetOrderTDate(&order);
    return order;
}

int CWVTradeHelperImp::ISendOrder(CPtrArray* records)
{
    if (!records) {
        WriteProgramLog(LogInformation, "CWVTradeHelperImp::ISendOrder parSendOrder Error");
        return static_cast<int>(BatchResult::NothingSent);
    }
    std::vector<std::pair<SagelotOrderRec*, COrder>> batch;
    for (auto* item : *records) {
        auto* record = static_cast<SagelotOrderRec*>(item);
        // Set before anything can fail, so that a record that can't be turned into an order still
        // has a definite outcome.
        if (record)
            record->outcome = OrderOutcome::Unsent;
        if (auto order = record ? MakeOrder(*record) : std::nullopt)
            batch.emplace_back(record, *std::move(order));
        else
            WriteProgramLog(LogInformation,
                record ? "CWVTradeHelperImp::ISendOrder ChangeSagelotOrder2Order(pSagelotOrder, pOrder) Error"
                       : "CWVTradeHelperImp::ISendOrder pSagelotOrder Error");
    }
    // The pointers are collected only once `batch` is complete: adding to the vector may move its
    // orders and would leave earlier pointers dangling. For the same reason it must not grow until
    // the outcomes are read.
    COrderArray orders;
    for (auto& [record, order] : batch)
        orders.Add(&order);
    AFX_MANAGE_STATE(nullptr);
    if (!orders.IsEmpty())
        DealMgr()->SendSpecialOrder(orders, nullptr, GetOwner());
    int accepted = 0, reached = 0;
    for (auto& [record, order] : batch) {
        record->outcome = order.GetOutcome();
        accepted += record->outcome == OrderOutcome::Accepted;
        // An unclear outcome counts as reached, so that the caller isn't told that nothing was
        // sent when an order may be on its way.
        reached += record->outcome == OrderOutcome::Accepted || record->outcome == OrderOutcome::Unclear;
    }
    // Accepted orders are compared with the number of records, not of orders, so skipped records
    // count against AllAccepted. Of 3 records, 2 accepted and 1 skipped give LookAtEach. `reached`
    // is tested first, so an empty list gives NothingSent even though 0 equals 0.
    auto result = reached == 0           ? BatchResult::NothingSent
        : accepted == records->GetSize() ? BatchResult::AllAccepted
                                         : BatchResult::LookAtEach;
    return static_cast<int>(result);
}

BOOL CWVTradeHelperImp::CheckVolValid(COrderBase* given)
{
    auto* order = AsOrder(given);
    return order && order->CheckVolValid();
}

CString CWVTradeHelperImp::GetOrderCheckError(
    COrderBase* order, ORDER_CHECK_ERROR error, const CString& text, GX_TT tradeType)
{
    return AsOrder(order) ? COrderUtil::OrderCheckErrorString(error, text) : CString();
}

int CWVTradeHelperImp::GetOrderTDate(COrderBase* given)
{
    auto* order = AsOrder(given);
    if (!order)
        return 0;
    DealMgr()->GetOrderTDate(order);
    // The date is written into the order itself; one that still equals an empty CTime means that
    // none was found.
    return order->tradeDate != CTime();
}

// ---- Settings -----------------------------------------------------------------------------------------------------

BOOL CWVTradeHelperImp::GetTradeBarSetting(const char* serviceId, int tradeKind, TradeBarSetting* setting)
{
    return setting && DealMgr()->GetConfigObject(serviceId).GetTradeBarSetting(tradeKind, *setting);
}

BOOL CWVTradeHelperImp::GetTradeDefaultSetting(const char* serviceId, TradeDefaultSetting* setting)
{
    return setting && DealMgr()->GetConfigObject(serviceId).GetTradeDefaultSetting(*setting);
}

int CWVTradeHelperImp::GetIntProperty(int tradeKind, const char* name, int* out)
{
    if (!name || !out || std::string_view(name) != "GX_OFFSET" || !IsOfFutOptAccount(tradeKind))
        return 0;
    int condition = DealMgr()->GetTradeSetting()->Safe.FutDefaultCondition;
    // The automatic setting wins if both bits are set. With neither, `*out` keeps the caller's
    // value although the result is 1, so it should hold a default beforehand.
    if (condition & CTradeSafeSetting::ConditionAuto)
        *out = GX_OFFSET_AUTO;
    else if (condition & CTradeSafeSetting::ConditionDayTrade)
        *out = GX_OFFSET_DAYTRADE;
    return 1;
}

BOOL CWVTradeHelperImp::IsTradeSettingOn(int tradeKind)
{
    return !DealMgr()->GetTradeSetting()->IsConfirmed(tradeKind, FindClientOf(GetMainFrameOf(nullptr)));
}

// ---- Symbols ------------------------------------------------------------------------------------------------------

int CWVTradeHelperImp::GetDefaultSymbol(int kind, CString& out)
{
    enum Kind { Stocks, Futures, Options };
    if (kind == Stocks) {
        out = "2330.TW";
        return 1;
    }
    if (kind != Futures && kind != Options)
        return 0;
    for (auto& chain : kind == Futures ? CStockMgr2::arrFutures : CStockMgr2::arrOption) {
        // For options, the strike list nearest to the underlying's current price is used, and its
        // first contract is the answer. A chain whose list is empty is passed over for the next
        // one.
        auto* month
            = kind == Options ? chain.GetNearestStrikeList(GetTradeHub()->GetPriceNow(chain.underlying)) : nullptr;
        auto& contracts = month ? month->contracts : chain.futures;
        if (!contracts.empty()) {
            out = contracts.front().symbol;
            return 1;
        }
    }
    return 0;
}

int CWVTradeHelperImp::GetSymbolTradeKind(const CString& symbol, int* out)
{
    PooledKey key(symbol);
    // The key is held until both the type and the subtype have been read. 0 leaves `*out`
    // unchanged.
    if (!key.Get() || !out)
        return 0;
    *out = TradeTypeToKind(key.Get()->GetSymbolType(), key.Get()->GetSubType());
    return 1;
}

void CWVTradeHelperImp::GetFuturesGroups(CStringArray& out)
{
    constexpr int TaiwanGroups = 1, StrikeStep = 100;
    out.RemoveAll();
    auto* lists = GetSymbolLists();
    if (!lists)
        return;
    for (auto* symbol : { "FITXN*1.TF", "FITEN*1.TF", "FITF*1.TF", "FIMTXN*1.TF" }) {
        CString id;
        GetTradeHub()->SetStcokkeykeep(symbol, true);
        // Symbols without a key are left out, so callers can't count on a fixed number of entries
        // or on their positions. What is added is the key's read id, not the text asked for.
        if (auto* key = GetTradeHub()->GetPoolStockKey(symbol)) {
            key->GetReadID(id);
            out.Add(id);
        }
    }
    void* options = nullptr;
    lists->GetGroupHandle(TaiwanGroups, "G01010,G11010110", &options);
    // Rounds the price down to a whole strike step: 17385.5 becomes 17385, then 173, then 17300.
    auto strike = static_cast<int>(GetTradeHub()->GetPriceNow(CString("TXO00.TF"))) / StrikeStep * StrikeStep;
    CString wanted = FormatText("%d", strike);
    // Zeroed, so that a group without symbols leaves the id empty and nothing is added at the end.
    RwSymbolInfo option {};
    for (int i = 0; i < lists->GetGroupSymbolCount(options); ++i) {
        // The position must be above 0, so the strike has to come after at least one other
        // character of the id.
        if (lists->GetGroupSymbolInfo(options, i, &option) && CString(option.id).Find(wanted) > 0)
            break;
    }
    if (*option.id)
        out.Add(option.id);
}
