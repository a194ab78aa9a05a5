/*
 * Holds what is entered in one order form and carries it from one order to the next. Beside the
 * order stands an origin for each term, the price and the quantity, and these origins decide what
 * a default, a click or a new symbol may replace. Changes of a term end in KeepTermsOffered, which
 * puts back whatever the market, session or account doesn't offer. The phase goes from entering
 * through Leave and Answer to BeginNext, and entries made meanwhile are marked as ahead. Take,
 * TurnFrom and TakeKept rebuild the entry from a clicked or listed order, another page or the
 * stored one.
 */
#include "libs/orders/forms/OrderTicket.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"

#include <cmath>
#include <ranges>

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

// Tells board lots from shares for stock accounts; contracts and overseas orders are neither, as
// far as their accounts are of another kind.
bool IsInLots(const COrder& order)
{
    return AccountKindOf(order.market) == GX_ACCOUNT_STOCK && !order.IsInShares();
}

double GetContractSize(const COrder& order) // 0: none
{
    constexpr int MonthLength = 5; // as in FITX01.TF
    if (!IsContract(order))
        return 0;
    // For FITX01.TF the fallback cuts the last 5 characters and looks up FITX*1.TF.
    auto symbol = FindSymbol(order.symbol);
    if (!symbol) // a future that has ended was as large as the near one
        symbol = FindSymbol(order.symbol.Left(order.symbol.GetLength() - MonthLength) + "*1.TF");
    return symbol ? symbol->ratio : 0;
}

// The first type is the one KeepOffered falls back on, so a limit price leads each list. Odd lots
// are tested before the stock market because their orders can be of that market too.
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
    // For the markets left, the broker's settings say whether an order may stay valid for long.
    TradeDefaultSetting defaults;
    DealMgr()->GetConfigObject(order.TSID).GetTradeDefaultSetting(defaults);
    return defaults.allowsLongValid ? std::vector { GX_PT_LIMIT, GX_PT_MARKET, GX_PT_LONGVALID }
                                    : std::vector { GX_PT_LIMIT, GX_PT_MARKET };
}

std::vector<GX_COND> ConditionsOf(const COrder& order)
{
    // Stock orders outside the board session, and other orders that are no contracts, can only be
    // ROD.
    if (!IsContract(order) && order.tradeType != GX_TT_BOARD)
        return { GX_COND_ROD };
    if (IsContract(order) && !order.HasLimitPrice())
        return { GX_COND_IOC, GX_COND_FOK };
    // The bars concern limit prices, so for a market price the setting stays at its defaults and
    // isn't asked for.
    TradeBarSetting barred;
    if (order.HasLimitPrice())
        DealMgr()->GetConfigObject(order.TSID).GetTradeBarSetting(order.market, barred);
    std::vector<GX_COND> conditions;
    if (order.market != GX_DEAL_OPTION2) // no exchange keeps a pair waiting
        conditions.push_back(GX_COND_ROD);
    if (!barred.barsLimitIOC)
        conditions.push_back(GX_COND_IOC);
    if (!barred.barsLimitFOK)
        conditions.push_back(GX_COND_FOK);
    // A pair for which both are barred gets an empty list, and KeepOffered then leaves its
    // condition as it is.
    return conditions;
}

// The key under which a place remembers that its user last counted in shares; "yes" means so, an
// empty value lots.
constexpr auto CountsShares = "counts shares";

// Users who trade from one place find each their own.
CString NameKept(const char* what, const CString& user, int barType, const CString& window)
{
    // The user, the page and the window are all part of the key, so that two windows on the same
    // page don't overwrite each other's entry.
    return FormatText("%s of %s on page %d", what, GetMarkOf(user), barType) + window;
}

// Whether what was clicked says which one it shall be.
bool NamesTerm(const COrder& clicked, OrderTicket::Term term, const COrder& last)
{
    // An order without an order type is a click on a quote, and one with price 0 is a click on a
    // mere symbol, which names less.
    bool isPrice = clicked.orderType == GX_OT_NONE, namesPrice = isPrice && clicked.price != 0;
    switch (term) {
    case OrderTicket::Session: // none by a symbol alone, nor the close by a price
        if (isPrice && clicked.market == GX_DEAL_EMERGING) // which is that of lots and of odd shares
            return false;
        // A click names the session when it changes between lots and shares and has a price or a
        // side. A price also names one after the fixed session, which takes no price.
        return (clicked.IsInShares() != last.IsInShares() && (namesPrice || clicked.side != GX_BS_NONE))
            || (namesPrice && last.tradeType == GX_TT_FIXED);
    case OrderTicket::Settlement:
        return false;
    case OrderTicket::Side:
        return true;
    case OrderTicket::PriceType:
        // A click on a limit price doesn't end a long valid order, whose price is a limit as well;
        // a market price names the type in any case.
        return !clicked.HasLimitPrice() || (last.priceType != GX_PT_LONGVALID && (namesPrice || !isPrice));
    default:
        return !isPrice;
    }
}

std::vector<FormChoice> OrderTypesOf(const COrder& order)
{
    std::vector<FormChoice> choices { { GX_OT_CASH, Text(text::Cash) } };
    if (order.market != GX_DEAL_STOCK || order.IsOddLot())
        return choices;
    choices.push_back({ GX_OT_MARGIN, Text(text::MarginPurchase), Tone::Warning });
    choices.push_back({ GX_OT_SHORT, Text(text::ShortSale), Tone::Warning });
    auto* account = DealMgr()->FindAccountOf(order);
    // While the account isn't known, an order that already sells first keeps that type; otherwise
    // KeepOffered would turn it into a cash order.
    bool maySellFirst = account ? account->canSellFirst : order.orderType == GX_OT_SELLFIRST;
    // An order without a side is offered this too, since choosing it makes the order a sale.
    if (maySellFirst && !order.IsBuy())
        choices.push_back({ GX_OT_SELLFIRST, Text(text::SellFirst), Tone::Warning });
    return choices;
}

}

OrderTicket::OrderTicket(const TradePlace& place)
    : m_place(place)
{
}

void OrderTicket::Press()
{
    // The order is about to go to an account other than the one the window shows, so AsksUser will
    // ask about it.
    if (auto* shown = GetChoice().Get().account; shown && m_order.account != shown->id)
        m_unseen = m_order.account;
    GetChoice().Choose(m_order.account, AccountChoice::Look);
    if (IsAsPressed() || m_order.symbol.IsEmpty())
        return;
    // Entries meant for the next order are now what the user wants to send, so they become those
    // of this one. With the phase no longer on its way, Answer ignores a late reply to the order
    // before.
    std::ranges::replace(m_origins, Origin::Ahead, Origin::Chosen);
    m_phase = Phase::Refused;
}

void OrderTicket::Leave(const COrder& sent)
{
    m_sentId = sent.CID;
    m_unseen.Empty();
    NoteUnit(sent);
    if (m_phase != Phase::Entering) // the next one can begin before this one has left
        m_phase = Phase::OnItsWay;
}

// Acts only on the last order sent and only while it is on its way, so a second or late reply
// changes nothing. It returns whether the form has to be drawn again.
bool OrderTicket::Answer(const COrder& sent, OrderOutcome outcome)
{
    if (m_phase != Phase::OnItsWay || !IsLast(sent))
        return false;
    bool isAsPressed = IsAsPressed(), isSame = sent.side == m_order.side && sent.price == m_order.price;
    m_phase = outcome == OrderOutcome::Refused ? Phase::Refused : Phase::Answered;
    auto before = GetShown();
    if (outcome == OrderOutcome::Unclear && (isAsPressed || isSame)) // another press must not repeat it
        EmptyUnits();
    // The refused part of an order stays ready to be sent again: 3000 shares refused at 1000 to
    // the unit leave 3. The origin is raised to at least Held, because FollowDefaults replaces a
    // usual quantity.
    if (double rest = GetRefusedQty(sent); outcome == OrderOutcome::Accepted && isAsPressed && rest > 0)
        PutUnits(rest / m_order.GetVolUnit(), std::max(m_origins[Quantity], Origin::Held));
    if (outcome == OrderOutcome::Accepted && isAsPressed)
        ClearAfterSend();
    FollowWindow();
    return GetShown() != before;
}

// Does nothing while an order is being entered, so it can be called before any change.
void OrderTicket::BeginNext()
{
    if (m_phase == Phase::Entering)
        return;
    // Something entered ahead belongs to the account shown when it was entered, so the window's
    // account is taken only without such entries.
    if (!std::ranges::count(m_origins, Origin::Ahead))
        TakeAccountOfWindow();
    ClearAfterSend();
    if (!IsAhead(Session))
        Change(Session, TradeTypeOfBar(m_barType), Origin::Usual);
    // The values stay in the form, but HasEntries no longer counts them as entered for the order
    // that begins.
    std::ranges::replace(m_origins, Origin::Chosen, Origin::Left);
    m_phase = Phase::Entering;
}

void OrderTicket::Reset(int barType, const CString& tsid)
{
    // A look at another page is no other choice.
    m_sellsFirst = m_sellsFirst && barType != m_barType && !IsOfLastUser() && RemembersSellingFirst();
    m_barType = barType;
    m_phase = Phase::Entering;
    // The order is emptied before tsid is read, so tsid must not refer to m_order.TSID; callers
    // pass a copy. Market and session are set before the defaults, which are looked up by them.
    m_order = {};
    m_order.TSID = tsid;
    m_order.market = DealKindOfBar(barType);
    m_order.tradeType = TradeTypeOfBar(barType);
    m_origins.fill(Origin::Usual);
    SetDefault(Side);
    // TakeAccountOfWindow fills in the present user only when none is set. The line on selling
    // first needs the old one, so this comes after it.
    m_user.Empty();
    TakeAccountOfWindow();
    // With no size noted, the first contract put in can't look like a change of size.
    m_contractSize = 0;
    m_quotes.Hold(m_order);
    PutPrice({}, Origin::Usual);
    SetDefaultUnits();
}

PlaceMemory& OrderTicket::GetPlaces() const
{
    return DealMgr()->GetLogins(m_order.TSID).GetPlaces();
}

bool OrderTicket::IsOfLastUser() const
{
    return !m_user.IsEmpty() && m_user != GetPlaces().GetUser();
}

// Stores nothing once another user has taken the place, since the entry would end up among his.
void OrderTicket::Keep(const CString& window) const
{
    if (m_user != GetPlaces().GetUser())
        return;
    auto keep = [&](const char* what, const CString& value) {
        GetPlaces().Set(m_place.name, NameKept(what, m_user, m_barType, window), value);
    };
    keep("order", m_order.GetXML());
    // A contract size without a symbol means that the quantity was counted for a contract that is
    // gone.
    bool isOfLastSize = m_contractSize != 0 && m_order.symbol.IsEmpty();
    auto origins = m_origins;
    origins[Quantity] = isOfLastSize ? Origin::Usual : origins[Quantity]; // nobody knows it then
    for (int one : std::initializer_list<int> { Side, Quantity }) { // an order elsewhere left them where no code stands
        if (m_order.symbol.IsEmpty() && origins[one] == Origin::Left)
            origins[one] = Origin::Usual;
    }
    // One character per origin, in the order of the array. TakeKept reads them back by position
    // and number, so a new order of either would give stored entries another meaning.
    CString text;
    for (auto origin : origins)
        text += static_cast<char>(origin);
    keep("origins", text);
    auto phase = m_phase == Phase::OnItsWay ? Phase::Answered : m_phase; // no answer will find it
    keep("phase", FormatText("%d", static_cast<int>(phase)));
    if (m_barType == BarStock) // only there it is chosen
        keep("sells first", m_sellsFirst ? "yes" : "");
    keep("day of the session", FormatText("%d", m_sessionDay));
}

// Returns false without touching the ticket when there is nothing usable stored, or when a side
// was chosen before the symbol.
bool OrderTicket::TakeKept(const CString& window)
{
    auto recall = [&](const char* what, std::optional<int> page = {}) {
        return GetPlaces().Get(m_place.name, NameKept(what, m_user, page.value_or(m_barType), window));
    };
    COrder kept;
    if (!kept.ReadXML(recall("order")) || kept.HasNamePassedOn()
        || (kept.symbol.IsEmpty() && !IsUsual(Side))) // a side that was chosen since
        return false;
    // The product goes in first because it sets origins of its own, which the stored ones then
    // replace.
    TakeProduct(kept);
    m_sellsFirst = !recall("sells first", BarStock).IsEmpty();
    m_sessionDay = atoi(recall("day of the session"));
    auto origins = recall("origins").Left(static_cast<int>(m_origins.size())); // an earlier program may have had more
    std::ranges::transform(origins.Std(), m_origins.begin(), [](char origin) { return static_cast<Origin>(origin); });
    m_phase = static_cast<Phase>(atoi(recall("phase")));
    // HasEntries judges by origins and phase, so both have to be restored before this. An entry
    // that holds nothing keeps the window's account.
    if (HasEntries() && !kept.account.IsEmpty())
        TakeAccountOf(kept);
    // Stores the values without Put, which would overwrite the origins just read.
    for (int term = 0; term < TermCount; ++term)
        Store(m_order, static_cast<Term>(term), Get(kept, static_cast<Term>(term)));
    // The volume unit depends on session and method, so the kept order is divided by its own: 2000
    // shares at 1000 to the unit are 2.
    auto units = kept.GetQty() / kept.GetVolUnit();
    PutUnits(units > 0 ? std::optional(units) : std::nullopt, m_origins[Quantity]); // none after an unclear order
    // A price the user entered or that came with a holding is kept; a usual or clicked one has
    // aged and is replaced by the current one.
    if (kept.price != 0 && m_origins[Price] > Origin::Clicked)
        PutPrice(kept.price, m_origins[Price]);
    else
        FillCurrentPrice();
    // The settings may have changed since, so values that are still usual follow them now.
    FollowDefaults();
    return true;
}

// The first choice is what KeepOffered falls back on. An empty list means that the order has no
// such term, and its value is then left alone.
std::vector<FormChoice> OrderTicket::GetChoices(const COrder& order, int barType, Term term)
{
    switch (term) {
    case Session:
        if (order.market == GX_DEAL_EMERGING)
            return { { GX_TT_EMERGING, Text(text::BoardLot) }, { GX_TT_INTRADAYODD, Text(text::OddLot) } };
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
    case Method: // an amount stays one while the next code is typed, or its side is still to be chosen
        if (!order.IsSell() && (order.CheckHKUSStatus() || (order.amountMode && order.symbol.IsEmpty())))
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

// Tells whether the page shows a field for the term at all. It asks for a made-up purchase at the
// market price, not for the order entered, so fields don't come and go as the user types; a market
// price also passes by the broker's bars on limit orders.
bool OrderTicket::HasTerm(Term term) const
{
    COrder widest;
    widest.TSID = m_order.TSID;
    widest.market = m_order.market;
    widest.tradeType = TradeTypeOfBar(m_barType);
    widest.SetSide(GX_BS_BUY);
    widest.amountMode = widest.market == GX_DEAL_OVERSEAS;
    widest.priceType = GX_PT_MARKET;
    return GetChoices(widest, m_barType, term).size() > 1;
}

int OrderTicket::Get(const COrder& order, Term term)
{
    // Emerging stocks keep their session in oddFlag, not in tradeType; Store does the reverse.
    int session = order.market == GX_DEAL_EMERGING && order.oddFlag ? GX_TT_INTRADAYODD : order.tradeType;
    // The values stand in the order of the Term enumeration, which indexes them; Quantity and
    // Price have no place here.
    const int values[] = { session, order.orderType, order.offsetType, order.costCurrency, order.amountMode, order.side,
        order.priceType, order.timeInForce };
    return values[term];
}

void OrderTicket::Store(COrder& order, Term term, int value)
{
    switch (term) {
    case Session:
        if (order.market == GX_DEAL_EMERGING)
            order.oddFlag = value != GX_TT_EMERGING;
        else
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
        // The price mode has to go along with the type, or an order turned from a range market
        // price to a limit would keep the 2.
        order.priceMode = value == GX_PT_RANGEMARKET ? 2 : 0;
        break;
    default:
        order.timeInForce = static_cast<GX_COND>(value);
    }
}

// Returns whether the value had to change, so FollowClock can try a session on a copy and see what
// it would cost.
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
    // Read before the type changes, for afterwards nothing tells that the condition was forced.
    bool wasForced = !order.HasLimitPrice() && IsContract(order);
    // A limit price typed into a long valid order leaves that type, which takes a price too.
    if (type != GX_PT_LIMIT || order.priceType != GX_PT_LONGVALID)
        Store(order, PriceType, type);
    order.price = order.HasLimitPrice() ? price : 0;
    // The market price had forced it on the contract.
    if (wasForced && order.HasLimitPrice() && order.timeInForce == GX_COND_IOC)
        order.timeInForce = GX_COND_ROD;
    // The page plays no part in the conditions, so the default one will do.
    KeepOffered(order, BarDefault, Condition);
}

void OrderTicket::Put(Term term, int value, Origin origin)
{
    Store(m_order, term, value);
    m_origins[term] = origin;
}

int OrderTicket::GetDefault(Term term) const
{
    auto& safe = DealMgr()->GetTradeSetting()->Safe;
    switch (term) {
    case Session:
        return Get(Session); // by the page and the clock
    case OrderType:
        // A sale of the held symbol is an ordinary one even while the user sells first. With no
        // held symbol set, the comparison is true for every symbol.
        return m_sellsFirst && !m_order.IsBuy() && m_order.symbol != m_heldSymbol ? GX_OT_SELLFIRST : GX_OT_CASH;
    case Offset:
        return safe.GetDefaultOffset();
    case Settlement:
        return safe.GetDefaultCurrency();
    case Side:
        // For two legs the side says how they are read, so a setting must not fill it in.
        return m_order.HasTwoLegs() ? GX_BS_NONE : SettingOf(m_order.market).GetDefBuySell();
    default:
        return Get(COrder(), term);
    }
}

// Gives the origin of an entry made now: chosen for the order in the form, or ahead when the last
// one hasn't been left yet or no symbol stands there. It notes a count in shares at once, but not
// one in lots, so that AsksUser can still ask whether lots are meant.
OrderTicket::Origin OrderTicket::NoteEntry() const
{
    if (!IsInLots(m_order))
        NoteUnit(m_order);
    return m_phase == Phase::Entering && !m_order.symbol.IsEmpty() ? Origin::Chosen : Origin::Ahead;
}

void OrderTicket::NoteUnit(const COrder& order) const
{
    if (!IsContract(order))
        GetPlaces().Set(m_place.name, CountsShares, IsInLots(order) ? "" : "yes");
}

bool OrderTicket::AsksUser() const
{
    // Someone who last counted in shares and now stands on lots would order far more than he means
    // with the same number.
    bool isLedToLots = IsInLots(m_order) && !GetPlaces().Get(m_place.name, CountsShares).IsEmpty();
    return isLedToLots || m_order.account == m_unseen || GetChoice().AsksFor(m_order.account);
}

void OrderTicket::ConfirmClient(const COrder& sent)
{
    AccountChoice(sent.TSID, m_place, { AccountKindOf(sent.market) }).Confirm(sent.userId, sent.account);
}

void OrderTicket::Set(Term term, int value)
{
    Change(term, value, NoteEntry());
    if (term == Session) {
        // FollowClock respects the chosen session for this trading date and no longer.
        m_sessionDay = GetTradingDate(GXP_DATE_STOCK, m_order.TSID);
        // Choosing a session settles the unit, so lots are noted here as well and the question
        // about them ends.
        NoteUnit(m_order);
    }
}

void OrderTicket::Change(Term term, int value, Origin origin)
{
    auto before = m_order;
    bool isForced = IsContract(m_order) && !m_order.HasLimitPrice(); // the condition
    Put(term, value, origin);
    // The side is put first, since DropHeld would otherwise set a side that came with a holding
    // back to its default.
    if (term == Side && value != before.side)
        DropHeld();
    if (term == OrderType) {
        m_sellsFirst = value == GX_OT_SELLFIRST;
        m_heldSymbol.reset();
    }
    if (term == OrderType && m_sellsFirst) {
        // As a usual value the type is found anew by GetDefault, which gives selling first as soon
        // as the side is no purchase. Setting the side therefore brings the type back even if a
        // purchase had ruled it out.
        m_origins[OrderType] = Origin::Usual; // from now on
        Set(Side, GX_BS_SELL);
    }
    // Choosing the value that already stands there has still marked it with its new origin.
    if (value == Get(before, term))
        return;
    // The condition was there only because a contract at the market price can't be ROD, so with a
    // limit price it may return to its default.
    if (isForced && m_order.HasLimitPrice() && m_origins[Condition] <= Origin::Clicked)
        m_origins[Condition] = Origin::Usual;
    KeepTermsOffered();
    if (term == Method || before.IsInShares() != m_order.IsInShares()) // 500 shares must not become 500 lots
        SetDefaultUnits();
    // A price that stands is replaced only by a change of session, and only if it is a usual one.
    // A missing one is filled in unless the user has emptied the field himself.
    if (HasPriceField() && (m_price ? term == Session && IsUsual(Price) : m_origins[Price] <= Origin::Clicked))
        FillCurrentPrice(); // each session has its own
}

void OrderTicket::TurnFrom(int barType, OrderTicket& from, bool isForCode)
{
    // Finishes the other ticket's last order first, so that what was sent doesn't count as an
    // entry here.
    from.BeginNext();
    auto last = from.GetEntry();
    // Both are asked of the other ticket before this one is reset and filled.
    bool keepsAccount = from.KeepsAccount(), isInShares = isForCode && from.StaysInShares();
    Reset(barType, last.order.TSID);
    m_sellsFirst = last.sellsFirst;
    bool isForSame = Fits(last.order);
    if (!isForSame) { // what was entered is for another order
        std::ranges::replace(last.origins, Origin::Clicked, Origin::Left);
        std::ranges::replace(last.origins, Origin::Chosen, Origin::Left);
    }
    // For the same kind of order an odd lot stays one where this page has odd lots. Otherwise it
    // stays only when the user goes on to a code, was counting in shares and can choose a session
    // here.
    bool staysOdd = isForSame ? last.order.IsOddLot() && m_order.IsOddLot() : isInShares && HasTerm(Session);
    if (staysOdd)
        Put(Session, Get(last.order, Session), isForSame ? last.origins[Session] : Origin::Left);
    if (isForSame) // in lots or odd lots
        PutSymbol(last.order.symbol);
    if (isForSame && keepsAccount)
        TakeAccountOf(last.order);
    // Lots stay lots between markets that both count them, unless the quantity was a default or a
    // click.
    bool staysInLots
        = IsInLots(last.order) && IsInLots(m_order) && last.units && last.origins[Quantity] > Origin::Clicked;
    // Comes after the symbol, which may have set the default quantity.
    if (staysOdd || staysInLots)
        PutUnits(last.units, last.origins[Quantity]);
    bool isOwn = last.origins[Side] != Origin::Usual && (isForSame || last.origins[Side] != Origin::Held);
    if (isOwn && !last.order.HasTwoLegs() && !m_order.HasTwoLegs())
        Put(Side, last.order.side, last.origins[Side]); // a sale must not become a purchase
    KeepTermsOffered();
    if (isForSame && last.price && last.origins[Price] > Origin::Held)
        PutPrice(last.price, last.origins[Price]);
    else
        FillCurrentPrice();
}

bool OrderTicket::FollowClock(bool isPrepared)
{
    // An order on its way is compared with the entry when its answer comes, so the clock must not
    // move it meanwhile.
    if (m_phase == Phase::OnItsWay)
        return false;
    auto open = isPrepared ? GetDaySession(m_order.tradeType) : GetOpenSession(m_order.tradeType);
    // A session the user has chosen holds for the trading date he chose it on.
    bool isChosen
        = m_origins[Session] > Origin::Clicked && m_sessionDay == GetTradingDate(GXP_DATE_STOCK, m_order.TSID);
    // The fixed session has no price field, so moving there would drop a price that was entered.
    if (open == m_order.tradeType || isChosen || (open == GX_TT_FIXED && !IsUsual(Price)))
        return false;
    auto moved = m_order;
    moved.tradeType = open;
    // Tried on a copy: a board order with FOK stays where it is when odd lots open, as these take
    // ROD only and the move would change what was asked for.
    if (KeepOffered(moved, m_barType, PriceType) || KeepOffered(moved, m_barType, Condition))
        return false;
    Change(Session, open, Origin::Usual);
    return true;
}

void OrderTicket::KeepTermsOffered()
{
    int wasAmount = m_order.amountMode;
    // The order of the terms matters. Price types depend on the session and conditions on both, so
    // each list is asked for after what it depends on has settled.
    for (auto term : { Session, OrderType, Offset, Settlement, Method, PriceType, Condition }) {
        if (IsUsual(term))
            SetDefault(term);
        if (KeepOffered(m_order, m_barType, term))
            m_origins[term] = Origin::Usual;
    }
    // The number was an amount of money and would otherwise be read as a number of shares.
    if (m_order.amountMode != wasAmount) // by shares again
        SetDefaultUnits();
    // The type or session may have gained or lost its price field, so the order's price is set
    // again from m_price.
    ShowPrice(m_price);
}

// What came with a holding is for that holding alone.
void OrderTicket::DropHeld()
{
    // The old origins are copied first because the calls below give new ones, and a value must be
    // judged by what it was.
    auto held = m_origins;
    std::ranges::replace(m_origins, Origin::Held, Origin::Usual);
    if (held[Side] == Origin::Held)
        SetDefault(Side);
    if (held[Quantity] == Origin::Held)
        SetDefaultUnits();
    if (held[Price] == Origin::Held)
        FillCurrentPrice();
}

std::vector<const AccInfo*> OrderTicket::GetAccounts() const
{
    return DealMgr()->GetLogins(m_order.TSID).GetAccountsFor(m_order.market);
}

CString OrderTicket::GetLoginOffer() const
{
    constexpr auto LogInToFutures = static_cast<text::Id>(45157);
    if (AccountKindOf(m_order.market) != GX_ACCOUNT_FUTOPT || !m_order.account.IsEmpty()
        || !DealMgr()->IsConnected(m_order.TSID))
        return {};
    // Without a known client any account counts as his, so the offer then appears only if the list
    // is empty.
    auto isHis = [client = FindClient()](auto* account) { return client.IsEmpty() || client == account->uid; };
    return std::ranges::none_of(GetAccounts(), isHis) ? Text(LogInToFutures) : CString();
}

void OrderTicket::ShowAccounts(CChoiceBox& box)
{
    std::vector<FormChoice> choices;
    int chosen = -1;
    for (auto* account : GetAccounts()) {
        // A choice's number is its place in m_offered, to which this only adds. If A and B were 0
        // and 1 and A goes away, B stays 1, so a click on an older list still means the same
        // account.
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
    return { m_order.TSID, m_place, { AccountKindOf(m_order.market) } };
}

// Takes a number that ShowAccounts has given out. It returns true once the choice is accepted,
// even if the account is the same as before.
bool OrderTicket::ChooseAccount(int choice)
{
    return GetChoice().Choose(m_offered[choice]) && (TakeAccountOfWindow(), true);
}

bool OrderTicket::HasEntries(int first) const
{
    // While an order is entered, what came with a holding counts too; after sending, only what is
    // ahead does. Values left by the last order don't count in either case.
    auto least = m_phase == Phase::Entering ? Origin::Held : Origin::Ahead;
    auto isOfThis = [=](auto origin) { return origin >= least && origin != Origin::Left; };
    return m_phase == Phase::Refused || std::ranges::any_of(m_origins | std::views::drop(first), isOfThis);
}

bool OrderTicket::OnWindowTurned(const TradeAccountChange& change)
{
    return change.takesOrders && GetChoice().IsIn(change) ? TakeAccountOfWindow() : FollowWindow();
}

void OrderTicket::TakeAccountOf(const COrder& order)
{
    if (auto* known = DealMgr()->GetLogins(m_order.TSID).FindAccount(order.account, order.market))
        return m_order.SetAccount(*known);
    // An account that isn't signed in is kept by its id and user, so the order still names it and
    // isn't moved to another account.
    m_order.SetAccount({});
    m_order.account = order.account;
    m_order.userId = order.userId;
}

bool OrderTicket::TakeAccountOfWindow()
{
    if (m_user.IsEmpty())
        m_user = GetPlaces().GetUser();
    auto before = m_order.account;
    auto* account = GetChoice().Get().account;
    m_order.SetAccount(account ? *account : AccInfo());
    // The order types offered depend on the account, so they are looked at again.
    KeepTermsOffered();
    return m_order.account != before;
}

// Reports a change only between two known sizes: from 200 to 50 is one, from none to 200 isn't. An
// order without a size leaves the last one noted, so a symbol deleted and typed anew is compared
// with the one before.
bool OrderTicket::NoteContractSize(const COrder& order, double& last)
{
    auto size = GetContractSize(order);
    auto before = size != 0 ? std::exchange(last, size) : 0;
    return before != 0 && before != size;
}

bool OrderTicket::PutSymbol(const CString& id)
{
    auto product = m_order;
    // Tried on a copy, since a code that is unknown or not for this page must not leave half a
    // product in the order. The symbol is then emptied and the rest kept.
    bool isTraded = COrderUtil::SetSymbol(product, id) && Fits(product);
    if (!isTraded) {
        product = m_order;
        product.symbol = product.symbolName = product.leg2.symbol = product.leg2.name = "";
    }
    SetProduct(product);
    return isTraded;
}

void OrderTicket::SetLegs(const COrder& legs)
{
    // Done before the side is set, which it could otherwise put back to the default.
    DropHeld();
    m_order.side = legs.side;
    m_origins[Side] = Origin::Chosen;
    if (m_order.market != GX_DEAL_OPTION2)
        return void(PutSymbol(COrderUtil::GetQuoteSymbol(legs)));
    auto product = m_order;
    COrderUtil::ConvertSymbol(legs.symbol, legs.market, product.symbol, product.symbolName);
    COrderUtil::ConvertSymbol(legs.leg2.symbol, legs.market, product.leg2.symbol, product.leg2.name);
    product.leg1Side = legs.leg1Side;
    product.leg2.side = legs.leg2.side;
    // The last day depends on both legs, so it is found after they are in.
    product.lastDay = product.FindLastDay();
    SetProduct(product);
}

void OrderTicket::SetProduct(const COrder& product)
{
    auto last = std::exchange(m_order, product).symbol;
    // Comes before anything that asks for a price, for the quotes follow the keys held here and
    // not the order.
    m_quotes.Hold(m_order);
    if (!IsSameHolding(m_order.symbol, last)) {
        DropHeld();
        for (auto term : { PriceType, Condition }) // of a price of the last one
            m_origins[term] = IsClicked(term) ? Origin::Usual : m_origins[term];
        // Another symbol starts in the page's own session unless the user goes on counting in
        // shares.
        if (m_order.IsInShares() && !StaysInShares())
            Change(Session, TradeTypeOfBar(m_barType), Origin::Usual);
    }
    KeepTermsOffered();
    FillCurrentPrice();
    // The size is compared on the left so that it is noted even when the quantity was entered
    // ahead.
    bool isForOtherSize = NoteContractSize(m_order, m_contractSize) && !IsAhead(Quantity);
    // A quantity for a contract of another size would mean another value, so it gives way to the
    // default. For overseas orders by shares that happens with each product put in.
    if (IsUsual(Quantity) || m_units.value_or(0) == 0 || isForOtherSize
        || (m_order.market == GX_DEAL_OVERSEAS && !m_order.amountMode))
        SetDefaultUnits();
    else
        PutUnits(m_units, m_origins[Quantity]);
    if (IsOther(last, m_origins))
        TakeAccountOfWindow();
    NoteSymbol();
}

// Than the last one, of which nothing is left that the user has entered himself.
bool OrderTicket::IsOther(const CString& lastSymbol, const Origins& origins) const
{
    return !IsSameHolding(m_order.symbol, lastSymbol) && std::ranges::max(origins) <= Origin::Left;
}

void OrderTicket::NoteSymbol()
{
    // Once there is a symbol, what was entered ahead belongs to this order.
    if (!m_order.symbol.IsEmpty())
        std::ranges::replace(m_origins, Origin::Ahead, Origin::Chosen);
}

void OrderTicket::TakeProduct(const COrder& order)
{
    if (order.leg2.symbol.IsEmpty())
        PutSymbol(order.symbol);
    else
        SetLegs(order);
    // The odd lot page keeps its own session when the order is in lots, which it doesn't offer.
    if (HasTerm(Session) && (order.IsInShares() || m_barType != BarOddLot))
        Put(Session, Get(order, Session), Origin::Usual);
    // A prepared order still means the contract of its day.
    m_order.lastDay = order.lastDay && order.symbol == m_order.symbol ? order.lastDay : m_order.FindLastDay();
    // Remembers that this sale is of something held, so GetDefault doesn't turn it into selling
    // first.
    if (order.IsSell() && order.orderType != GX_OT_NONE && order.orderType != GX_OT_SELLFIRST)
        m_heldSymbol = m_order.symbol;
}

// Only what a user enters is taken: the order may come from a list, with numbers and a state of its own.
void OrderTicket::Take(const COrder& order, bool fillsPrice)
{
    // Reset wipes the entry and the account, so both are asked for before it.
    auto last = GetEntry();
    bool keepsAccount = KeepsAccount();
    Reset(m_barType, last.order.TSID);
    TakeProduct(order);
    if (!order.account.IsEmpty())
        TakeAccountOf(order);
    else if (keepsAccount && !IsOther(last.order.symbol, last.origins))
        TakeAccountOf(last.order);
    TakeTerms(order, last);
    bool isClick = order.orderType == GX_OT_NONE; // on a price
    bool isMeant = isClick && (order.side == GX_BS_NONE || IsForSame(last.order));
    m_sellsFirst = last.sellsFirst && (isMeant || RemembersSellingFirst());
    // Whether there is a price field depends on the terms, so they are settled before the price is
    // looked at.
    KeepTermsOffered();

    // Amounts near market::MarketPrice stand for no real price and are left out. Below or at 0, a
    // price is taken only for a difference, and only when the current one isn't to be filled in.
    bool hasPrice = HasPriceField() && order.HasLimitPrice() && std::abs(order.price) < market::MarketPrice / 1000
        && (order.price > 0 || (order.IsDifference() && !fillsPrice));
    if (hasPrice || !fillsPrice)
        PutPrice(hasPrice ? std::optional(order.price) : std::nullopt, isClick ? Origin::Clicked : Origin::Held);
    else
        FillCurrentPrice();
    // Comes last, because the unit depends on the session and method settled above.
    TakeUnits(order, last);
    NoteSymbol();
}

void OrderTicket::TakeTerms(const COrder& order, const Entry& last)
{
    bool isClick = order.orderType == GX_OT_NONE;
    // A side that came with one holding must not pass on to another symbol.
    bool isOfHolding = last.origins[Side] == Origin::Held && !IsSameHolding(m_order.symbol, last.order.symbol);
    if (isClick && order.side == GX_BS_NONE && !isOfHolding)
        Put(Side, last.order.side, last.origins[Side]);
    else if (order.IsBuy() || order.IsSell())
        Put(Side, order.IsBuy() ? GX_BS_BUY : GX_BS_SELL, isClick ? Origin::Clicked : Origin::Held);
    // A click on a symbol alone says nothing about type or condition, so these stay usual and
    // follow the defaults.
    auto clicked = order.price != 0 || !order.HasLimitPrice() ? Origin::Clicked : Origin::Usual; // only a symbol
    Put(PriceType, order.priceType, clicked);
    Put(Condition, order.timeInForce, clicked);
    if (!isClick) {
        Put(OrderType, order.orderType, Origin::Held);
        // Only purchases can be by amount, so a listed sale is taken by shares.
        Put(Method, order.amountMode && order.IsBuy(), Origin::Held);
        if (order.offsetType != GX_OFFSET_AUTO)
            Put(Offset, order.offsetType, Origin::Held);
    }
    bool isSame = isClick && IsForSame(last.order);
    for (auto term : { Session, OrderType, Offset, Settlement, Method, Side, PriceType, Condition }) {
        auto origin = last.origins[term];
        // What the user entered before wins over the new order unless that names the term itself.
        // What came with a holding lasts only through a click for the same order.
        if (origin > Origin::Clicked ? !NamesTerm(order, term, last.order) : isSame && origin == Origin::Held)
            Put(term, Get(last.order, term), origin);
    }
}

void OrderTicket::TakeUnits(const COrder& order, const Entry& last)
{
    bool isClick = order.orderType == GX_OT_NONE; // which brings none of its own
    // A click has no quantity, so the last entry is the one whose quantity and unit are judged.
    auto& counted = isClick ? last.order : order;
    // Shares the user typed himself stay through a click on the other side of the same symbol.
    bool areOwnShares = last.order.IsInShares() && last.origins[Quantity] > Origin::Clicked; // for either side
    bool isForIt = !isClick || last.origins[Quantity] == Origin::Ahead || IsForSame(last.order)
        || (areOwnShares && m_order.symbol == last.order.symbol);
    bool isKnown = counted.GetQty() > 0 || !order.account.IsEmpty(); // nothing may be left of a holding
    // 5 lots must not become 5 shares, nor an amount a number of shares.
    bool isInItsUnit = counted.IsInShares() == m_order.IsInShares() && counted.amountMode == m_order.amountMode;
    if (!isForIt || !isKnown || !isInItsUnit)
        return SetDefaultUnits();
    // A listed quantity is in shares or contracts: 5000 at a volume unit of 1000 gives 5. The last
    // entry is in units already and keeps its origin.
    isClick ? PutUnits(last.units, last.origins[Quantity])
            : PutUnits(order.GetQty() / m_order.GetVolUnit(), Origin::Held);
}

// As far as that one had a side.
bool OrderTicket::IsForSame(const COrder& last) const
{
    auto sides = [](const COrder& order) { return std::tuple(order.side, order.leg1Side, order.leg2.side); };
    return IsSameHolding(m_order.symbol, last.symbol) && m_order.leg2.symbol == last.leg2.symbol
        && (sides(m_order) == sides(last) || last.side == GX_BS_NONE);
}

bool OrderTicket::HasPriceField() const
{
    // Orders of the fixed session have the limit type too, yet no price to enter.
    return m_order.HasLimitPrice() && m_order.tradeType != GX_TT_FIXED;
}

void OrderTicket::PutPrice(std::optional<double> price, Origin origin)
{
    m_origins[Price] = origin;
    // FollowDay compares this day with that of the quotes; it is 0 without a symbol.
    m_priceDay = GetKey() ? GetKey()->GetTradingDate() : 0;
    ShowPrice(price);
}

void OrderTicket::ShowPrice(std::optional<double> price)
{
    // m_price keeps the number even while the order has no price field, so going to the market
    // price and back to a limit shows it again.
    m_price = price;
    m_order.price = HasPriceField() ? price.value_or(0) : 0;
}

std::optional<double> OrderTicket::GetCurrentPrice() const
{
    return FillsOrders(GetKey()) ? m_quotes.GetCurrent(m_order) : std::nullopt;
}

bool OrderTicket::FollowDay()
{
    int day = GetKey() ? GetKey()->GetTradingDate() : 0;
    if (m_priceDay <= 0) // it had come before the first quote
        m_priceDay = day;
    // A price the user entered himself isn't replaced by a new trading day, nor is an empty field
    // filled.
    if (!m_price || day <= m_priceDay || m_origins[Price] > Origin::Held || m_phase == Phase::OnItsWay)
        return false;
    FillCurrentPrice();
    return true;
}

void OrderTicket::StepPrice(int ticks)
{
    // From an empty field the first step only fills in the current price, whatever the number of
    // ticks.
    SetPrice(m_price ? PriceSteps(m_order, GetKey()).Step(*m_price, ticks) : GetCurrentPrice());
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
    // Rounds up to a whole step: 150 with a step of 100 becomes 200.
    return (units + step - 1) / step * step;
}

void OrderTicket::SetDefaultUnits()
{
    // No amount of money is a sensible default, so the field stays empty.
    PutUnits(m_order.amountMode ? std::nullopt : std::optional<double>(GetDefaultUnits(m_order)), Origin::Usual);
}

bool OrderTicket::FollowDefaults()
{
    auto before = GetShown();
    // With a price or quantity entered, the side shown was part of what the user saw. A changed
    // setting must then not turn his purchase into a sale, so the side is marked as chosen.
    bool isBegun = m_order.side != GX_BS_NONE && (!IsUsual(Price) || !IsUsual(Quantity));
    if (IsUsual(Side) && m_order.side != GetDefault(Side)) // what was entered is for the side that was shown
        isBegun ? Put(Side, m_order.side, Origin::Chosen) : SetDefault(Side);
    KeepTermsOffered();
    if (IsUsual(Quantity))
        SetDefaultUnits();
    return before != GetShown();
}

void OrderTicket::SetUnits(std::optional<double> units)
{
    PutUnits(units, NoteEntry());
    AdoptSide();
}

void OrderTicket::PutUnits(std::optional<double> units, Origin origin)
{
    // An empty field is kept apart from 0 here, while the order gets 0 for both.
    m_units = units;
    m_origins[Quantity] = origin;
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

// The order has to carry this ticket's quantity, because the test for whole units reads m_units.
int OrderTicket::Check(const COrder& order) const
{
    int verdict = !DealMgr()->FindAccountOf(order) ? ORDER_NO_ACCOUNT : order.IsValid(GetKey());
    // A quantity above the limit for one order is allowed if it can be sent as several.
    if (verdict == ORDER_TOO_LARGE && SplitQuantity(order, *DealMgr()->GetTradeSetting()).size() > 1)
        verdict = ORDER_VALID;
    bool isWhole = TakesFractions(order) || std::floor(m_units.value_or(0)) == m_units.value_or(0); // else it's rounded
    return verdict == ORDER_VALID && !isWhole ? ORDER_BROKEN_UNIT : verdict;
}

int OrderTicket::FindFault() const
{
    int verdict = Check(m_order);
    // An empty price is 0 in the order, just as an entered 0 is, so only m_price shows that it is
    // missing.
    return verdict == ORDER_VALID && HasPriceField() && !m_price ? ORDER_NO_PRICE : verdict;
}

void OrderTicket::ClearAfterSend()
{
    int options = DealMgr()->GetTradeSetting()->GetOrderOptions(m_order.market);
    auto side = m_order.side;
    // The option is a set of bits, and clearing everything needs all of them.
    bool clearsAll = (options & OptionClearAll) == OptionClearAll;
    // Only the origin is reset here; KeepTermsOffered at the end gives usual terms their default
    // values. What was entered ahead is spared, being for the next order.
    auto clear = [this](int term) { m_origins[term] = IsAhead(term) ? Origin::Ahead : Origin::Usual; };
    m_sellsFirst = m_sellsFirst && (IsAhead(Side) || RemembersSellingFirst());
    // Selling first is cleared in any case, and GetDefault brings it back if m_sellsFirst still
    // holds.
    if (clearsAll || m_order.orderType == GX_OT_SELLFIRST)
        clear(OrderType);
    if (clearsAll)
        clear(Offset), clear(Settlement);
    if (!(options & OptionClearSide))
        AdoptSide();
    else if (!IsAhead(Side) && m_order.market != GX_DEAL_OPTION2) // there it says how the legs are read
        SetDefault(Side);
    // A holding's quantity and price don't fit an order for the other side.
    if (m_order.side != side)
        DropHeld();
    if ((options & OptionClearQty) && !IsAhead(Quantity))
        SetDefaultUnits();
    if (options & OptionClearPrice) {
        clear(PriceType), clear(Condition);
        if (!IsAhead(Price))
            PutPrice({}, Origin::Usual);
    }
    KeepTermsOffered();
}
