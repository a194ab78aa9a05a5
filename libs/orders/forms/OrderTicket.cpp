#include "libs/orders/forms/OrderTicket.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"

#include <cmath>

namespace text = trade_text;
using Format = CTradeFormatUtil;
using text::Text;

namespace {

const CTPSettingType& SettingOf(GX_DEAL market)
{
    return *DealMgr()->GetTradeSetting()->GetTPSettingType(market);
}

bool RemembersSellingFirst()
{
    return SettingOf(GX_DEAL_STOCK).GetSaveOT16();
}

template <class Value> std::vector<FormChoice> Name(const std::vector<Value>& values, CString (*name)(int))
{
    std::vector<FormChoice> choices;
    for (auto value : values)
        choices.push_back({ value, name(value) });
    return choices;
}

bool IsContract(const COrder& order)
{
    return AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT;
}

std::vector<GX_PT> PriceTypesOf(const COrder& order)
{
    if (order.market == GX_DEAL_EMERGING || order.tradeType == GX_TT_FIXED)
        return { GX_PT_LIMIT };
    if (IsContract(order))
        return { GX_PT_LIMIT, GX_PT_MARKET, GX_PT_RANGEMARKET };
    if (order.IsOddLot())
        return { GX_PT_LIMIT, GX_PT_LIMITUP, GX_PT_LIMITDOWN, GX_PT_REFERENCE };
    if (order.market == GX_DEAL_STOCK)
        return { GX_PT_LIMIT, GX_PT_MARKET, GX_PT_LIMITUP, GX_PT_LIMITDOWN, GX_PT_REFERENCE };
    TradeDefaultSetting defaults;
    DealMgr()->GetConfigObject(order.TSID).GetTradeDefaultSetting(defaults);
    return defaults.allowsLongValid ? std::vector { GX_PT_LIMIT, GX_PT_MARKET, GX_PT_LONGVALID }
                                    : std::vector { GX_PT_LIMIT, GX_PT_MARKET };
}

std::vector<GX_COND> ConditionsOf(const COrder& order)
{
    if (!IsContract(order) && order.tradeType != GX_TT_BOARD)
        return { GX_COND_ROD };
    if (IsContract(order) && !order.HasLimitPrice())
        return { GX_COND_IOC, GX_COND_FOK };
    TradeBarSetting barred;
    if (order.HasLimitPrice())
        DealMgr()->GetConfigObject(order.TSID).GetTradeBarSetting(order.market, barred);
    std::vector conditions { GX_COND_ROD };
    if (!barred.barsLimitIOC)
        conditions.push_back(GX_COND_IOC);
    if (!barred.barsLimitFOK)
        conditions.push_back(GX_COND_FOK);
    return conditions;
}

CString GetUserOf(const CString& tsid)
{
    auto* service = DealMgr()->GetTradeService(tsid);
    return service ? service->GetPlaces().GetUser() : CString();
}

constexpr auto ShownPage = "shown page", ChosenPage = "last page", StockPage = "last page for stocks",
               InShares = " in shares";

CString NameKept(const char* what, int barType, const CString& window)
{
    return FormatText("%s on page %d", what, barType) + window;
}

std::vector<FormChoice> OrderTypesOf(const COrder& order)
{
    std::vector<FormChoice> choices { { GX_OT_CASH, Text(text::Cash) } };
    if (order.market != GX_DEAL_STOCK || order.IsOddLot())
        return choices;
    choices.push_back({ GX_OT_MARGIN, Text(text::MarginPurchase), Tone::Warning });
    choices.push_back({ GX_OT_SHORT, Text(text::ShortSale), Tone::Warning });
    auto* service = DealMgr()->GetTradeService(order.TSID);
    auto* account = service ? service->FindAccount(order.account, order.market) : nullptr;
    bool maySellFirst = account ? account->canSellFirst : order.orderType == GX_OT_SELLFIRST;
    if (maySellFirst && !order.IsBuy())
        choices.push_back({ GX_OT_SELLFIRST, Text(text::SellFirst), Tone::Warning });
    return choices;
}

}

OrderTicket::OrderTicket(const TradePlace& place, AccountChoice::Use use)
    : m_place(place)
    , m_use(use)
{
}

void OrderTicket::Reset(int barType, const CString& tsid)
{
    // A look at another page is no other choice.
    m_sellsFirst = m_sellsFirst && barType != m_barType && !IsOfLastUser() && RemembersSellingFirst();
    m_barType = barType;
    m_order = {};
    m_order.TSID = tsid;
    m_order.market = DealKindOfBar(barType);
    m_order.tradeType = TradeTypeOfBar(barType);
    m_usual.reset();
    SetDefault(Offset);
    SetDefault(Settlement);
    if (!m_order.HasTwoLegs())
        SetDefault(Side);
    m_user.Empty();
    ShowChosenAccount();
    m_chosen.reset();
    m_isSideAhead = false;
    m_areNumbersHeld = false;
    m_contractSize = 0;
    HoldSymbols();
    SetPrice({});
    SetDefaultUnits();
}

bool OrderTicket::IsOfLastUser() const
{
    return !m_user.IsEmpty() && m_user != GetUserOf(m_order.TSID);
}

void OrderTicket::Keep(const CString& window) const
{
    auto* service = DealMgr()->GetTradeService(m_order.TSID);
    if (!service || m_user != GetUserOf(m_order.TSID))
        return;
    auto keep = [&](const char* what, const CString& value) {
        service->GetPlaces().Set(m_place.name, NameKept(what, m_barType, window), value);
    };
    keep("order", m_order.GetXML());
    keep("chosen terms", m_chosen.to_string());
    keep("usual terms", m_usual.to_string());
    bool isOfLastSize = IsContract(m_order) && m_order.symbol.IsEmpty() && !m_areUnitsAhead; // which nobody knows then
    keep("usual quantity", m_areUnitsDefault || isOfLastSize ? "yes" : "");
    keep("numbers of a holding", m_areNumbersHeld ? "yes" : "");
    if (m_barType == BarStock) // only there it is chosen
        keep("sells first", m_sellsFirst ? "yes" : "");
    keep("day of the session", FormatText("%d", m_sessionDay));
}

std::optional<int> OrderTicket::FindLastPage(const CString& tsid, const CString& window) const
{
    auto* service = DealMgr()->GetTradeService(tsid);
    for (auto* which : { ShownPage, ChosenPage }) {
        auto page = service ? service->GetPlaces().Get(m_place.name, which + window) : CString();
        if (!page.IsEmpty())
            return atoi(page);
    }
    return {};
}

void OrderTicket::KeepPage(const CString& window, bool isChosen) const
{
    auto* service = DealMgr()->GetTradeService(m_order.TSID);
    if (!service || m_user != GetUserOf(m_order.TSID))
        return;
    service->GetPlaces().Set(m_place.name, ShownPage + window, FormatText("%d", m_barType));
    if (isChosen)
        service->GetPlaces().Set(m_place.name, ChosenPage + window, FormatText("%d", m_barType), m_place.life);
    if (m_order.market != GX_DEAL_STOCK)
        return;
    auto page = FormatText("%d%s", m_barType, m_order.IsOddLot() ? InShares : "");
    service->GetPlaces().Set(m_place.name, StockPage + window, page, PlaceMemory::EveryRun);
}

int OrderTicket::FindStockPage(const CString& tsid, const CString& window) const
{
    auto* service = DealMgr()->GetTradeService(tsid);
    auto page = service ? service->GetPlaces().Get(m_place.name, StockPage + window) : CString();
    return atoi(page) == BarOddLot ? BarOddLot : BarStock;
}

bool OrderTicket::CountsShares(const CString& window) const
{
    auto* service = DealMgr()->GetTradeService(m_order.TSID);
    return service && service->GetPlaces().Get(m_place.name, StockPage + window).Find(InShares) >= 0;
}

void OrderTicket::CountAsBefore(const CString& window)
{
    if (m_barType == BarStock && FindStockPage(m_order.TSID, window) == BarStock && CountsShares(window)) {
        Set(Session, GX_TT_INTRADAYODD);
        m_chosen.reset(Session);
    }
    KeepPage(window);
}

bool OrderTicket::TakeKept(const CString& window)
{
    auto* service = DealMgr()->GetTradeService(m_order.TSID);
    auto recall
        = [&](const char* what) { return service->GetPlaces().Get(m_place.name, NameKept(what, m_barType, window)); };
    COrder kept;
    if (!service || !kept.ReadXML(recall("order")) || kept.HasNamePassedOn())
        return false;
    auto* account = service->FindAccount(kept.account, m_order.market);
    bool isAnotherClients = account ? m_order.userId != account->uid : !kept.account.IsEmpty();
    if (isAnotherClients && !m_order.account.IsEmpty())
        return false;
    std::bitset<TermCount> chosen(recall("chosen terms").Std());
    if (atoi(recall("day of the session")) != GetTradingDate(GXP_DATE_STOCK, m_order.TSID))
        chosen.reset(Session);
    kept.SetAccount({});
    kept.price = 0;
    Take(kept, true);
    auto units = m_units;
    for (int term = 0; term < TermCount; ++term) {
        if (chosen[term])
            Set(static_cast<Term>(term), Get(kept, static_cast<Term>(term)));
    }
    SetUnits(kept.GetQty() > 0 ? units : std::nullopt); // none after an order that was unclear
    m_areUnitsDefault = !recall("usual quantity").IsEmpty();
    m_areNumbersHeld = !recall("numbers of a holding").IsEmpty();
    m_sellsFirst = !service->GetPlaces().Get(m_place.name, NameKept("sells first", BarStock, window)).IsEmpty();
    m_usual = std::bitset<TermCount>(recall("usual terms").Std());
    FollowDefaults();
    KeepPage(window);
    return true;
}

bool OrderTicket::Fits(const COrder& order) const
{
    return order.market == m_order.market;
}

std::vector<FormChoice> OrderTicket::GetChoices(const COrder& order, int barType, Term term)
{
    switch (term) {
    case Session:
        if (barType == BarOddLot)
            return { { GX_TT_INTRADAYODD, Text(text::Intraday) }, { GX_TT_ODD, Text(text::AfterHours) } };
        if (barType == BarStock)
            return Name<GX_TT>({ GX_TT_BOARD, GX_TT_FIXED, GX_TT_INTRADAYODD, GX_TT_ODD }, Format::GetTradeTypeString);
        return {};
    case OrderType:
        return OrderTypesOf(order);
    case Offset:
        return Name(CDealMgr::GetOffSetAry(order.market), Format::GetOffserString);
    case Settlement:
        return order.market == GX_DEAL_OVERSEAS
            ? std::vector<FormChoice> { { 0, Text(text::ForeignCurrency) }, { 1, Text(text::LocalCurrency) } }
            : std::vector<FormChoice> {};
    case Method: // an amount stays one while the next code is typed
        if (order.IsBuy() && (order.CheckHKUSStatus() || (order.amountMode && order.symbol.IsEmpty())))
            return { { 0, Text(text::ByShares) }, { 1, Text(text::ByAmount) } };
        return { { 0, Text(text::ByShares) } };
    case Side:
        return { { GX_BS_BUY, Text(text::Buy), Tone::Buy }, { GX_BS_SELL, Text(text::Sell), Tone::Sell } };
    case PriceType:
        return Name(PriceTypesOf(order), Format::GetPriceTypeString);
    default:
        return Name(ConditionsOf(order), Format::GetCondString);
    }
}

int OrderTicket::Get(const COrder& order, Term term)
{
    const int values[] = { order.tradeType, order.orderType, order.offsetType, order.costCurrency, order.amountMode,
        order.side, order.priceType, order.timeInForce };
    return values[term];
}

void OrderTicket::Store(COrder& order, Term term, int value)
{
    switch (term) {
    case Session:
        order.tradeType = static_cast<GX_TT>(value);
        break;
    case OrderType:
        order.orderType = static_cast<GX_OT>(value);
        break;
    case Offset:
        order.offsetType = static_cast<GX_OFFSET>(value);
        break;
    case Settlement:
        order.costCurrency = value;
        break;
    case Method:
        order.amountMode = value;
        break;
    case Side:
        order.SetSide(static_cast<GX_BS>(value));
        break;
    case PriceType:
        order.priceType = static_cast<GX_PT>(value);
        order.priceMode = value == GX_PT_RANGEMARKET ? 2 : 0;
        break;
    default:
        order.timeInForce = static_cast<GX_COND>(value);
    }
}

bool OrderTicket::KeepOffered(COrder& order, int barType, Term term)
{
    auto choices = GetChoices(order, barType, term);
    if (choices.empty() || std::ranges::count(choices, Get(order, term), &FormChoice::value))
        return false;
    Store(order, term, choices.front().value);
    return true;
}

void OrderTicket::EnterPrice(COrder& order, GX_PT type, double price)
{
    bool wasForced = !order.HasLimitPrice() && IsContract(order);
    if (type != GX_PT_LIMIT || order.priceType != GX_PT_LONGVALID)
        Store(order, PriceType, type);
    order.price = order.HasLimitPrice() ? price : 0;
    // The market price had forced it on the contract.
    if (wasForced && order.HasLimitPrice() && order.timeInForce == GX_COND_IOC)
        order.timeInForce = GX_COND_ROD;
    KeepOffered(order, BarDefault, Condition);
}

void OrderTicket::Store(Term term, int value)
{
    Store(m_order, term, value);
    m_usual.reset(term);
    if (term == Method) // the number would mean something else
        SetDefaultUnits();
}

int OrderTicket::GetDefault(Term term) const
{
    auto& setting = *DealMgr()->GetTradeSetting();
    return term == Offset    ? setting.Safe.GetDefaultOffset()
        : term == Settlement ? setting.Safe.GetDefaultCurrency()
                             : SettingOf(m_order.market).GetDefBuySell();
}

void OrderTicket::SetDefault(Term term)
{
    Store(term, GetDefault(term));
    m_usual.set(term);
}

void OrderTicket::Set(Term term, int value, bool isForNext)
{
    m_chosen.set(term);
    m_usual.reset(term);
    if (term == Side || (term == OrderType && value == GX_OT_SELLFIRST))
        m_isSideAhead = isForNext || m_order.symbol.IsEmpty();
    if (term == Side)
        m_areNumbersHeld = false;
    if (term == Session)
        m_sessionDay = GetTradingDate(GXP_DATE_STOCK, m_order.TSID);
    if (term == OrderType) {
        m_sellsFirst = value == GX_OT_SELLFIRST;
        m_heldSymbol.reset();
    }
    if (value == Get(term))
        return;
    bool wasOdd = m_order.IsOddLot();
    bool wasForced = IsContract(m_order) && !m_order.HasLimitPrice() && !m_chosen[Condition]; // by the market price
    Store(term, value);
    if (wasForced && m_order.HasLimitPrice())
        Store(Condition, GX_COND_ROD);
    if (term == OrderType && value == GX_OT_SELLFIRST)
        Store(Side, GX_BS_SELL);
    KeepTermsOffered();
    if (wasOdd != m_order.IsOddLot()) // 500 shares must not become 500 lots
        SetDefaultUnits();
    if (HasPriceField() && (!m_price || (term == Session && !m_isPriceEntered))) // each session has its own
        FillCurrentPrice();
}

void OrderTicket::KeepSide(const COrder& begun, bool wasAhead)
{
    Set(Side, begun.side);
    m_isSideAhead = wasAhead || begun.symbol.IsEmpty(); // else it was meant for that one
}

void OrderTicket::RestoreSide(GX_BS side, bool wasUsual)
{
    Set(Side, side);
    m_usual[Side] = wasUsual;
}

bool OrderTicket::FollowClock(bool isPrepared)
{
    auto open = isPrepared ? GetDaySession(m_order.tradeType) : GetOpenSession(m_order.tradeType);
    bool isChosen = m_chosen[Session] && m_sessionDay == GetTradingDate(GXP_DATE_STOCK, m_order.TSID);
    if (open == m_order.tradeType || isChosen || (open == GX_TT_FIXED && m_isPriceEntered))
        return false;
    auto moved = m_order;
    moved.tradeType = open;
    if (KeepOffered(moved, m_barType, PriceType) || KeepOffered(moved, m_barType, Condition))
        return false;
    Set(Session, open);
    m_chosen.reset(Session);
    return true;
}

void OrderTicket::KeepTermsOffered()
{
    if (m_sellsFirst && !m_order.IsBuy() && m_order.symbol != m_heldSymbol) {
        Store(OrderType, GX_OT_SELLFIRST);
        m_chosen.set(OrderType);
    }
    for (auto term : { Session, OrderType, Offset, Method, PriceType, Condition }) {
        if (!KeepOffered(m_order, m_barType, term))
            continue;
        m_chosen.reset(term);
        if (term == Method) // by shares again
            SetDefaultUnits();
    }
    ShowPrice(m_price);
}

void OrderTicket::DropTermsOfHolding()
{
    if (!m_chosen[OrderType] || m_sellsFirst) // which says it anew for each symbol
        Store(OrderType, GX_OT_CASH);
    if (!m_chosen[Offset])
        SetDefault(Offset);
    if (m_areNumbersHeld && !m_order.HasTwoLegs()) { // 17 lots that he holds of one aren't sold of another
        SetDefault(Side);
        SetDefaultUnits();
    }
}

std::vector<const AccInfo*> OrderTicket::GetAccounts() const
{
    auto* service = DealMgr()->GetTradeService(m_order.TSID);
    return service ? service->GetAccountsFor(m_order.market) : std::vector<const AccInfo*>();
}

void OrderTicket::ShowAccounts(CChoiceBox& box)
{
    std::vector<FormChoice> choices;
    int chosen = -1;
    for (auto* account : GetAccounts()) {
        auto place = std::ranges::find(m_offered, CString(account->id));
        int number = static_cast<int>(place - m_offered.begin());
        if (place == m_offered.end())
            m_offered.emplace_back(account->id);
        chosen = m_order.account == account->id ? number : chosen;
        choices.push_back({ number, account->dispId });
    }
    auto absence = !DealMgr()->IsConnected(m_order.TSID) ? text::Offline
        : choices.empty()                                ? text::NoAccountHere
                                                         : text::NoAccount;
    box.Set(choices, chosen, Text(absence));
}

AccountChoice OrderTicket::GetChoice() const
{
    return { m_order.TSID, m_place, { AccountKindOf(m_order.market) }, m_use };
}

bool OrderTicket::ChooseAccount(int choice, const CWnd& form)
{
    if (!GetChoice().Choose(m_offered[choice], form))
        return false;
    ShowChosenAccount();
    return true;
}

bool OrderTicket::FollowChoice(const TradeAccountChange& change, const CWnd& form)
{
    return GetChoice().Follow(change, form) && ShowChosenAccount();
}

bool OrderTicket::ShowChosenAccount()
{
    if (m_user.IsEmpty())
        m_user = GetUserOf(m_order.TSID);
    auto before = m_order.account;
    auto* account = GetChoice().Get().account;
    m_order.SetAccount(account ? *account : AccInfo());
    KeepTermsOffered();
    return m_order.account != before;
}

void OrderTicket::HoldSymbols()
{
    m_key = PooledKey(COrderUtil::GetQuoteSymbol(m_order));
    m_secondKey = PooledKey(m_order.market == GX_DEAL_OPTION2 ? m_order.legSymbol : "");
}

bool OrderTicket::NoteContractSize()
{
    auto symbol = IsContract(m_order) ? FindSymbol(m_order.symbol) : nullptr;
    auto last = symbol ? std::exchange(m_contractSize, symbol->ratio) : 0;
    return last != 0 && last != symbol->ratio;
}

bool OrderTicket::SetSymbol(const CString& id)
{
    auto before = m_order.symbol;
    auto changed = m_order;
    bool isTraded = COrderUtil::SetSymbol(changed, id) && Fits(changed);
    m_isSideAhead = m_isSideAhead && !isTraded;
    bool areUnitsAhead = m_areUnitsAhead;
    if (isTraded)
        m_order = changed;
    else
        m_order.symbol = m_order.symbolName = m_order.legSymbol = m_order.legSymbolName = "";
    HoldSymbols();
    if (m_order.symbol != before)
        DropTermsOfHolding();
    KeepTermsOffered();
    FillCurrentPrice();
    bool wereForOtherSize = NoteContractSize() && !areUnitsAhead; // 20 small contracts must not become 20 large ones
    // Odd shares of an emerging stock are only for the one that brought them.
    if (std::exchange(m_order.oddFlag, FALSE) || m_areUnitsDefault || m_units == 0 || wereForOtherSize
        || (m_order.market == GX_DEAL_OVERSEAS && !m_order.amountMode))
        SetDefaultUnits();
    else
        SetUnits(m_units);
    m_areUnitsAhead = areUnitsAhead && !isTraded;
    return isTraded;
}

// Only what a user enters is taken: the order may come from a list, with numbers and a state of its own.
void OrderTicket::Take(const COrder& order, bool fillsPrice)
{
    auto before = m_order;
    auto chosen = m_chosen, usual = m_usual;
    auto units = m_units, ownUnits = m_areUnitsDefault ? m_units : std::nullopt;
    bool isClick = order.orderType == GX_OT_NONE; // on a price
    bool sellsFirst = m_sellsFirst, isSideAhead = m_isSideAhead, areUnitsAhead = m_areUnitsAhead && !m_areUnitsDefault;
    bool wereHeld = m_areNumbersHeld;
    if (!order.account.IsEmpty())
        GetChoice().TakeFrom(order); // its form hears of that, too
    Reset(m_barType, before.TSID);
    if (m_order.market == GX_DEAL_STOCK && (order.IsOddLot() || m_barType == BarStock))
        Store(Session, order.tradeType);
    m_chosen[Session] = chosen[Session] && m_order.tradeType == before.tradeType;
    if (order.market == GX_DEAL_OPTION2) {
        COrderUtil::ConvertSymbol(order.symbol, order.market, m_order.symbol, m_order.symbolName);
        COrderUtil::ConvertSymbol(order.legSymbol, order.market, m_order.legSymbol, m_order.legSymbolName);
        m_order.leg1Side = order.leg1Side;
        m_order.legSide = order.legSide;
        HoldSymbols();
    } else {
        SetSymbol(order.legSymbol.IsEmpty() ? order.symbol : COrderUtil::GetQuoteSymbol(order));
    }
    // A prepared order still means the contract of its day.
    m_order.lastDay = order.lastDay && order.symbol == m_order.symbol ? order.lastDay : m_order.FindLastDay();
    bool keepsSide = isClick && order.side == GX_BS_NONE && (isSideAhead || m_order.symbol == before.symbol);
    auto& sided = keepsSide ? before : order;
    if (sided.IsBuy() || sided.IsSell()) {
        Store(Side, sided.IsBuy() ? GX_BS_BUY : GX_BS_SELL);
        m_usual[Side] = keepsSide && usual[Side];
    }
    Store(OrderType, isClick ? GX_OT_CASH : order.orderType);
    if (order.offsetType != GX_OFFSET_AUTO && order.offsetType != m_order.offsetType)
        Store(Offset, order.offsetType);
    bool staysValid = before.priceType == GX_PT_LONGVALID && order.priceType == GX_PT_LIMIT;
    Store(PriceType, staysValid ? GX_PT_LONGVALID : order.priceType);
    if (chosen[Settlement]) {
        Store(Settlement, before.costCurrency);
        m_chosen.set(Settlement);
    }
    Store(Condition, order.timeInForce);
    Store(Method, order.amountMode && order.IsBuy());
    if (isClick)
        KeepTermsOf(before, chosen, order.price != 0);
    if (!isClick && m_order.IsSell() && order.orderType != GX_OT_SELLFIRST)
        m_heldSymbol = m_order.symbol;
    m_sellsFirst = sellsFirst && (RemembersSellingFirst() || (isClick && (isSideAhead || IsForSame(before))));
    KeepTermsOffered();

    bool hasPrice = HasPriceField() && order.HasLimitPrice() && std::abs(order.price) < market::MarketPrice / 1000
        && (order.price > 0 || (order.IsDifference() && !fillsPrice));
    SetPrice(hasPrice ? std::optional(order.price) : std::nullopt);
    if (!hasPrice && fillsPrice)
        FillCurrentPrice();
    if (isClick && m_order.amountMode)
        return SetUnits(units);
    if (before.side == GX_BS_NONE) // its number is for the side that comes
        before.side = m_order.side;
    bool keepsUnits = isClick && order.GetQty() == 0 && (areUnitsAhead || IsForSame(before));
    auto& sized = keepsUnits ? before : order;
    m_order.oddFlag = sized.oddFlag;
    bool hasQuantity = sized.GetQty() > 0 || !order.account.IsEmpty();
    if (!hasQuantity || sized.IsOddLot() != m_order.IsOddLot())
        return SetDefaultUnits();
    SetUnits(keepsUnits ? units : sized.GetQty() / m_order.GetVolUnit());
    m_areUnitsDefault = order.account.IsEmpty() && m_units == ownUnits; // one share that is held is no usual lot
    m_areNumbersHeld = !order.account.IsEmpty() || (keepsUnits && wereHeld);
}

bool OrderTicket::IsForSame(const COrder& before) const
{
    return m_order.symbol == before.symbol && m_order.legSymbol == before.legSymbol && m_order.side == before.side;
}

// A price that was clicked says nothing of them. What came with a holding stays for that alone.
void OrderTicket::KeepTermsOf(const COrder& before, std::bitset<TermCount> chosen, bool hasPrice)
{
    bool isSame = IsForSame(before);
    bool takesPrice = !hasPrice || before.tradeType != GX_TT_FIXED;
    bool staysInSession = takesPrice && before.IsOddLot() == m_order.IsOddLot();
    for (auto [term, stays] : { std::pair(Session, chosen[Session] && staysInSession),
             { OrderType, isSame || (chosen[OrderType] && before.orderType != GX_OT_SELLFIRST) },
             { Offset, chosen[Offset] || (isSame && before.offsetType == GX_OFFSET_CLOSE) },
             { Method, isSame || chosen[Method] }, { Condition, chosen[Condition] },
             { PriceType, chosen[PriceType] && !hasPrice && m_order.HasLimitPrice() } }) {
        if (stays)
            Store(term, Get(before, term));
        m_chosen[term] = stays && chosen[term];
    }
}

bool OrderTicket::HasPriceField() const
{
    return m_order.HasLimitPrice() && m_order.tradeType != GX_TT_FIXED;
}

void OrderTicket::SetPrice(std::optional<double> price)
{
    m_isPriceEntered = price.has_value();
    ShowPrice(price);
}

void OrderTicket::ShowPrice(std::optional<double> price)
{
    m_price = price;
    m_order.price = HasPriceField() ? price.value_or(0) : 0;
}

std::optional<double> OrderTicket::GetQuote(int field) const
{
    using namespace market;
    if (m_order.market == GX_DEAL_OPTION2) {
        if (!GetKey() || !m_secondKey.Get() || (field != FieldPrice && field != FieldBid && field != FieldAsk))
            return {};
        // The ask of the whole is what buying it would cost: the ask of a leg that goes with it, the bid of the other.
        auto sideOf = [&](GX_BS leg) {
            bool isAlong = leg == (m_order.side == GX_BS_NONE ? m_order.leg1Side : m_order.side);
            return field == FieldPrice ? GX_BS_NONE : (field == FieldAsk) == isAlong ? GX_BS_BUY : GX_BS_SELL;
        };
        return COrderUtil::GetTwoLegPrice(m_order, COrderUtil::GetLastFitPrice(GetKey(), sideOf(m_order.leg1Side)),
            COrderUtil::GetLastFitPrice(m_secondKey.Get(), sideOf(m_order.legSide)));
    }
    if (m_order.IsOddLot() && (field == FieldPrice || field == FieldBid || field == FieldAsk))
        field = field == FieldPrice ? FieldOddLotPrice : field == FieldBid ? FieldOddLotBid : FieldOddLotAsk;
    if ((field == FieldUpLimit || field == FieldDownLimit) && IsForNextDay(m_order, GetKey()))
        return {}; // it has others, which only the broker knows
    return COrderUtil::GetFieldPrice(GetKey(), field);
}

void OrderTicket::FillCurrentPrice()
{
    enum { LastPrice, OwnSide, OtherSide };
    if (!AreQuotesLive())
        return SetPrice({});
    int kind = m_order.side == GX_BS_NONE ? LastPrice : SettingOf(m_order.market).GetBarPriceType();
    if (m_order.market == GX_DEAL_OPTION2 && kind == LastPrice) // the last ones of two options may be of different days
        kind = OtherSide;
    auto price = GetQuote(kind == LastPrice        ? market::FieldPrice
            : (kind == OwnSide) == m_order.IsBuy() ? market::FieldBid
                                                   : market::FieldAsk);
    if (auto fit = COrderUtil::GetFitPrice3(GetKey(), m_order.tradeType); !price && fit != 0)
        price = fit;
    if (price && m_order.market == GX_DEAL_OPTION2) { // a sum of two prices may lie between the ticks
        PriceSteps steps(m_order, nullptr);
        price = *price <= 0 ? std::nullopt : steps.IsOnTick(*price) ? price : steps.Step(*price, -1);
    }
    m_isPriceEntered = false;
    ShowPrice(price);
}

void OrderTicket::StepPrice(int ticks)
{
    if (m_price)
        SetPrice(PriceSteps(m_order, GetKey()).Step(*m_price, ticks));
    else
        FillCurrentPrice();
}

CString OrderTicket::FormatPrice(double price) const
{
    return PriceSteps(m_order, nullptr).Format(price);
}

int OrderTicket::GetDefaultUnits(const COrder& order)
{
    auto& setting = SettingOf(order.market == GX_DEAL_EMERGING ? GX_DEAL_STOCK : order.market);
    int step = GetQuantityStep(order),
        units = std::max(1, order.IsInShares() ? setting.GetDefShares() : setting.GetDefPieces());
    return (units + step - 1) / step * step;
}

std::optional<double> OrderTicket::GetDefaultUnits() const
{
    return m_order.amountMode ? std::nullopt : std::optional<double>(GetDefaultUnits(m_order));
}

void OrderTicket::SetDefaultUnits()
{
    SetUnits(GetDefaultUnits());
    m_areUnitsDefault = true;
}

bool OrderTicket::FollowDefaults()
{
    auto terms = [this] { return std::tuple(m_order.side, m_order.offsetType, m_order.costCurrency, m_units); };
    auto before = terms();
    bool isBegun = m_order.side != GX_BS_NONE && (m_isPriceEntered || !m_areUnitsDefault);
    if (isBegun && m_order.side != GetDefault(Side)) // what was entered is meant for the side that was shown
        m_usual.reset(Side);
    for (auto term : { Offset, Settlement, Side }) {
        if (m_usual[term])
            SetDefault(term);
    }
    KeepTermsOffered();
    if (m_areUnitsDefault)
        SetDefaultUnits();
    return before != terms();
}

void OrderTicket::SetUnits(std::optional<double> units)
{
    m_units = units;
    m_areUnitsDefault = false;
    m_areUnitsAhead = m_order.symbol.IsEmpty();
    m_areNumbersHeld = false;
    m_order.SetQty(units.value_or(0) * m_order.GetVolUnit());
}

void OrderTicket::StepUnits(int steps)
{
    SetUnits(StepQuantity(m_order, m_units.value_or(0), steps));
}

CString OrderTicket::GetUnitName() const
{
    return m_order.amountMode ? m_order.currencyCode : Format::GetUnitName(m_order);
}

bool OrderTicket::WillWait() const
{
    return !m_order.symbol.IsEmpty() && !IsMarketOpen(m_order) && !HasContractEnded(m_order, GetKey());
}

int OrderTicket::Check(const COrder& order) const
{
    int verdict = order.account.IsEmpty() ? ORDER_NO_ACCOUNT : order.IsValid(GetKey());
    if (verdict == ORDER_TOO_LARGE && SplitQuantity(order, *DealMgr()->GetTradeSetting()).size() > 1)
        verdict = ORDER_VALID;
    bool isWhole = TakesFractions(order) || std::floor(m_units.value_or(0)) == m_units.value_or(0); // else it's rounded
    return verdict == ORDER_VALID && !isWhole ? ORDER_BROKEN_UNIT : verdict;
}

CString OrderTicket::FindFault() const
{
    int verdict = Check(m_order);
    if (verdict == ORDER_VALID && HasPriceField() && !m_price)
        verdict = ORDER_NO_PRICE;
    return COrderUtil::OrderCheckErrorString(verdict);
}

void OrderTicket::NoteLeaving()
{
    m_isSideAhead = m_areNumbersHeld = false;
}

void OrderTicket::KeepRefusedRest(const COrder& sent)
{
    auto meaning = [](const COrder& order) { return std::tuple(order.symbol, order.account, order.GetQty()); };
    double rest = sent.GetOutcome() == OrderOutcome::Accepted ? GetRefusedQty(sent) : 0;
    if (rest > 0 && meaning(sent) == meaning(m_order))
        SetUnits(rest / m_order.GetVolUnit());
}

void OrderTicket::ClearAfterSend()
{
    int options = DealMgr()->GetTradeSetting()->GetOrderOptions(m_order.market);
    bool clearsAll = (options & OptionClearAll) == OptionClearAll;
    m_sellsFirst = m_sellsFirst && RemembersSellingFirst();
    if (m_order.orderType == GX_OT_SELLFIRST ? !RemembersSellingFirst() : clearsAll)
        Store(OrderType, GX_OT_CASH);
    if (clearsAll) {
        SetDefault(Offset);
        SetDefault(Settlement);
        m_chosen.reset(Settlement);
    }
    if ((options & OptionClearSide) && m_order.market != GX_DEAL_OPTION2) // there it says how the legs are read
        SetDefault(Side);
    if (options & OptionClearQty)
        SetDefaultUnits();
    if (options & OptionClearPrice) {
        Store(PriceType, GX_PT_LIMIT);
        Store(Condition, GX_COND_ROD);
        SetPrice({});
    }
    KeepTermsOffered();
}
