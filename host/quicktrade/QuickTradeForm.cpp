/*
 * Runs the entry strip of a ladder window: account, code, quantity, terms of the order and two
 * lines of notes. m_ticket holds the order in preparation. The controls write into it through the
 * callbacks set in Create, and ShowAll, ShowNumbers and ShowChoices, each calling the next, bring
 * it back to the screen. MakeOrder copies that order, adds side and price, and hands it out only
 * if the ticket's check passes; OnOrderLeaves, Tell and OnOrderSettled then turn its fate into the
 * note. Create must run before the rest, as it sets m_settings, which is only borrowed and must
 * outlive the form.
 */
#include "host/quicktrade/QuickTradeForm.h"

#include "libs/market/Fields.h"
#include "libs/orders/forms/SymbolDialogs.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"
#include "libs/text/Texts.h"
#include "platform/text/number.h"
#include "trade/ladder/QTModeData4.h"

namespace text = trade_text;
using text::Text;

namespace {

constexpr int Margin = 6, Gap = 6, SettingsWidth = 70, QuantityWidth = 150, NoteHeight = 19;
// Their sequence here is also the one in which LayOut places them from left to right. The values
// serve as indexes into m_terms and as offsets from FirstTermId.
constexpr OrderTicket::Term Terms[] = { OrderTicket::OrderType, OrderTicket::Offset, OrderTicket::Condition };

bool IsOnLadder(GX_DEAL market)
{
    return market == GX_DEAL_STOCK || market == GX_DEAL_FUTURES || market == GX_DEAL_OPTION;
}

}

BOOL CQuickTradeForm::Create(CWnd& parent, const TradePlace& place, CQTModeData4& settings, const CString& service)
{
    AccountChoice(service, place, {}).Open();
    m_ticket = OrderTicket(place.As(TradePlace::OneClickForm));
    m_settings = &settings;
    if (!CreateEx(WS_EX_CONTROLPARENT, AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), "",
            WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), &parent, 1))
        return FALSE;
    m_account.Create(*this, AccountId);
    m_account.onChoice = [this](int choice) {
        // A choice that the ticket turns down changes nothing, so the window isn't told of it.
        if (!m_ticket.ChooseAccount(choice))
            return;
        m_status.TurnTo(m_ticket.GetOrder().account);
        ShowChoices();
        onAccount();
    };
    m_account.onEmpty = [this] {
        if (!GetLoginOffer().IsEmpty())
            onLogin(m_ticket.FindClient());
    };
    m_options.Create(*this, SettingsId); // before the entry, from whose end Tab leads to the ladder
    m_options.Set(GetString(texts::Settings), CFormButton::Face::Link);
    m_options.onClick = [this] { onSettings(); };
    for (auto term : Terms) {
        m_terms[term].Create(*this, FirstTermId + static_cast<UINT>(term));
        m_terms[term].onChoice = [this, term](int value) { m_ticket.Set(term, value), DropComplaint(), ShowChoices(); };
    }
    m_symbol.onEdit = [this] { OnSymbolTyped(); };
    m_symbol.onMore = [this] { OnSearch(); };
    // Typing doesn't redraw the entry, which would rewrite the text under the user's hands. Steps
    // do, since the new number exists only in the ticket until ShowAll writes it.
    m_quantity.onEdit = [this] { m_ticket.SetUnits(m_quantity.GetNumber()), DropComplaint(); };
    m_quantity.onStep = [this](int steps) { m_ticket.StepUnits(steps), DropComplaint(), ShowAll(); };
    m_quantity.onMore = [this] { OnQuantityMenu(); };
    m_symbol.Create(*this, SymbolId, false);
    m_symbol.GetEdit().SetCueBanner(Text(text::SymbolCue));
    m_quantity.Create(*this, QuantityId, true);
    // The market that it returns to says whose default account it begins with.
    BeginPage(Takes(settings.lastSymbol) ? CTradeUtility::PageOf(*FindSymbol(settings.lastSymbol)) : BarStock, service);
    m_ticket.SetSymbol(settings.lastSymbol); // none if it has ended: the user says what is traded in its place
    ShowAll();
    return TRUE;
}

// ---- The order ----------------------------------------------------------------------------------------------------

bool CQuickTradeForm::Takes(const CString& id)
{
    auto symbol = FindSymbol(id);
    return symbol && IsOnLadder(DealKindOf(*symbol));
}

bool CQuickTradeForm::IsSymbolListed() const
{
    return m_ticket.GetOrder().IsListed();
}

// Doesn't call onSymbol: only typing and searching do, so a caller from outside has to bring the
// rest of the window along itself. False leaves the entry as it was.
bool CQuickTradeForm::SetSymbol(const CString& id)
{
    auto symbol = FindSymbol(id);
    if (!symbol || !TakeSymbol(*symbol))
        return false;
    ShowAll();
    return true;
}

bool CQuickTradeForm::TakeSymbol(const market::Symbol& symbol)
{
    auto market = DealKindOf(symbol);
    if (!IsOnLadder(market))
        return false;
    // KeepTerms has to come before BeginPage, whose Reset would lose the terms and quantity of the
    // market being left. Within one market both are skipped, so the terms stay when the symbol
    // changes.
    if (market != GetMarket()) {
        KeepTerms();
        BeginPage(CTradeUtility::PageOf(symbol), GetServiceId());
    }
    DropNote();
    return m_ticket.SetSymbol(CString(symbol.id));
}

// The click says which side it is: until then the terms of both are offered.
void CQuickTradeForm::BeginPage(int barType, const CString& tsid)
{
    m_ticket.Reset(barType, tsid);
    m_ticket.Set(OrderTicket::Side, GX_BS_NONE);
    // What the ticket has kept for this client goes first. The saved settings are only the second
    // choice, and only if they were written for the same market: terms of a futures order aren't
    // put on a stock.
    if (!m_ticket.TakeKept(m_ticket.FindClientMark()) && m_settings->lastDeal == GetMarket())
        TakeTerms(*m_settings);
    m_ticket.TakeAccountOfWindow(); // no order is ever begun here
}

void CQuickTradeForm::TakeTerms(const CQTModeData4& settings)
{
    m_ticket.Set(OrderTicket::OrderType, settings.lastOrderType);
    m_ticket.Set(OrderTicket::Offset, settings.lastOffset);
    m_ticket.Set(OrderTicket::Condition, settings.lastCondition);
    // KeepTerms writes 0 when there was no quantity; that 0 is passed over here, and the ticket
    // keeps the quantity it has.
    if (settings.lastQuantity > 0)
        m_ticket.SetUnits(settings.lastQuantity);
}

// Keeps the terms twice: in the ticket under the client's mark, and in the shared settings, from
// which the next Create takes its symbol. Without a symbol nothing is written, so an empty form
// doesn't wipe what was saved before.
void CQuickTradeForm::KeepTerms() const
{
    if (GetSymbol().IsEmpty())
        return;
    m_ticket.Keep(m_ticket.FindClientMark()); // each client finds his own quantity
    auto& order = m_ticket.GetOrder();
    m_settings->lastSymbol = order.symbol;
    m_settings->lastDay = order.lastDay;
    m_settings->lastDeal = order.market;
    m_settings->lastOrderType = order.orderType;
    m_settings->lastOffset = order.offsetType;
    m_settings->lastCondition = order.timeInForce;
    m_settings->lastTradeType = order.tradeType;
    m_settings->lastQuantity = COrderUtil::Double2Long(m_ticket.GetUnits().value_or(0));
}

// While quotes are old, and for the next day, only the broker knows the limits.
void CQuickTradeForm::SetPrice(COrder& order, QuickPrice kind, double price)
{
    PooledKey key(order.symbol);
    bool areLimitsKnown = AreQuotesLive() && IsMarketOpen(order) && !IsForNextDay(order, key.Get());
    // For example, AtUpLimit with live quotes in an open market becomes GX_PT_LIMIT with the price
    // from FieldUpLimit; with old quotes it becomes GX_PT_LIMITUP. AtPrice is GX_PT_LIMIT in both
    // cases.
    auto priceType = kind == AtMarket       ? GX_PT_MARKET
        : kind == AtPrice || areLimitsKnown ? GX_PT_LIMIT
        : kind == AtUpLimit                 ? GX_PT_LIMITUP
                                            : GX_PT_LIMITDOWN;
    // The price type goes in first, so that KeepOffered goes over the terms of the order as it
    // will be. MakeOrder passes a copy, so the terms chosen in the ticket stay as they are.
    OrderTicket::Store(order, OrderTicket::PriceType, priceType);
    for (auto term : Terms)
        OrderTicket::KeepOffered(order, BarDefault, term);
    int limit = kind == AtUpLimit ? market::FieldUpLimit : market::FieldDownLimit;
    // A clicked price is taken as given. Otherwise an order without a limit price carries 0, and
    // so does one whose limit is absent from the quote fields.
    order.price = kind == AtPrice ? price
        : !order.HasLimitPrice()  ? 0
                                  : COrderUtil::GetFieldPrice(key.Get(), limit).value_or(0);
}

// Works on a copy, so the ticket itself stays without a side. An entry whose text doesn't stand
// for the ticket's symbol counts as no symbol: with a half-typed code, a press must not trade the
// symbol taken before it.
std::optional<COrder> CQuickTradeForm::MakeOrder(GX_BS side, QuickPrice kind, double price)
{
    auto order = m_ticket.GetOrder();
    order.SetSide(side);
    SetPrice(order, kind, price);
    int verdict = HasTakenCode() ? m_ticket.Check(order) : ORDER_NO_SYMBOL;
    if (verdict == ORDER_VALID)
        return order;
    ShowAll(); // the next press means what stands there then
    Complain(verdict);
    return {};
}

// Null when the order's account isn't among those the ticket now lists.
const AccInfo* CQuickTradeForm::GetAccount() const
{
    auto accounts = m_ticket.GetAccounts();
    auto found
        = std::ranges::find_if(accounts, [&](auto* account) { return m_ticket.GetOrder().account == account->id; });
    return found == accounts.end() ? nullptr : *found;
}

void CQuickTradeForm::SetQuantity(int units)
{
    m_ticket.SetUnits(units);
    DropComplaint();
    ShowAll();
}

void CQuickTradeForm::RefreshAccounts()
{
    if (m_ticket.TakeAccountOfWindow())
        DropComplaint(); // it may be back
    ShowNumbers(); // the code is his to enter
}

// ---- The user -----------------------------------------------------------------------------------------------------

std::shared_ptr<const market::Symbol> CQuickTradeForm::FindTyped() const
{
    auto code = ToPlainCodes(m_symbol.GetText());
    std::shared_ptr<const market::Symbol> symbol;
    // The first market that knows the code wins, beginning with the present one, so a code found
    // in several doesn't switch the market. The present one comes up again later in the list,
    // which only repeats a failed search.
    for (auto market : { GetMarket(), GX_DEAL_STOCK, GX_DEAL_FUTURES, GX_DEAL_OPTION })
        symbol = symbol ? symbol : FindTradedSymbol(code, market);
    return symbol;
}

// True if the entry shows the symbol's own code, or another text that leads to the same symbol.
bool CQuickTradeForm::HasTakenCode() const
{
    auto symbol = FindTyped();
    return m_symbol.GetText() == EntryCodeOf(GetSymbol(), GetMarket())
        || (symbol && CDealMgr::GetTfxNID(symbol->id) == GetSymbol());
}

// Puts the code of the ticket's symbol back over a text that was never taken.
void CQuickTradeForm::DropCode()
{
    if (HasTakenCode())
        return;
    DropComplaint();
    ShowAll();
}

void CQuickTradeForm::OnSymbolTyped()
{
    DropComplaint();
    auto symbol = FindTyped();
    // Runs at each edit, so a text that is no symbol yet, or is the present one, passes without
    // complaint.
    if (!symbol || symbol->id == GetSymbol().Std() || !TakeSymbol(*symbol))
        return;
    // ShowNumbers rather than ShowAll: the code is still being typed and must not be rewritten.
    ShowNumbers(); // another market has another quantity
    onSymbol();
}

void CQuickTradeForm::OnSearch()
{
    // The dialog runs messages, and this window may be destroyed meanwhile; alive is tested before
    // any member is touched again.
    WindowGuard alive(this);
    CString symbol = HasTakenCode() ? GetSymbol() : m_symbol.GetText(), name;
    if (!CallSymbolDlgSearch(this, GetMarket(), symbol, name) || !alive)
        return;
    SetSymbol(symbol) ? onSymbol() : Complain(ORDER_WRONG_MARKET);
}

void CQuickTradeForm::OnQuantityMenu()
{
    std::vector<FormChoice> choices;
    for (int units : m_settings->GetVol())
        choices.push_back({ units, CString(FormatText("%d", units)) });
    auto rect = m_quantity.GetPartRect(CEntryBox::More);
    if (auto chosen = PickChoice(m_quantity, choices, COrderUtil::Double2Long(m_ticket.GetUnits().value_or(0)), rect))
        SetQuantity(*chosen);
}

// ---- Its look -----------------------------------------------------------------------------------------------------

void CQuickTradeForm::SetNote(const CString& note, Tone tone)
{
    m_status.Set(note, tone);
    InvalidateRect(m_noteRect);
}

void CQuickTradeForm::OnOrderLeaves(const COrder& order)
{
    m_ticket.Leave(order);
    ConfirmClient(order);
    SetNote(Text(text::Sending), Tone::Dim);
}

// The list must not be empty. Its last order decides whether the ticket has moved on, in which
// case the note is left alone.
void CQuickTradeForm::Tell(const std::vector<COrder>& sent)
{
    if (!m_ticket.IsOvertaken(sent.back()))
        ShowOutcome(sent);
}

void CQuickTradeForm::ShowOutcome(const std::vector<COrder>& sent)
{
    auto count = [&](OrderOutcome outcome) {
        return static_cast<int>(std::ranges::count(sent, outcome, &COrder::GetOutcome));
    };
    int accepted = count(OrderOutcome::Accepted), refused = count(OrderOutcome::Refused);
    auto unclear = std::ranges::find(sent, OrderOutcome::Unclear, &COrder::GetOutcome);
    // Counts are shown only if something was accepted and nothing is unclear: of 5 orders with 3
    // accepted and 2 refused, the note gives 3 and 2 as a warning. If all 5 are refused, the last
    // one speaks for them; if one is unclear, the first such order does.
    if (sent.size() > 1 && accepted > 0 && unclear == sent.end())
        return SetNote(Text(text::ResultMany, accepted, refused, 0), refused ? Tone::Warning : Tone::Accent);
    m_status.Tell(unclear == sent.end() ? sent.back() : *unclear, m_ticket.GetOrder().account);
    InvalidateRect(m_noteRect);
}

// An answer that comes later changes the note only while the note is about that order.
void CQuickTradeForm::OnOrderSettled(const COrder& order)
{
    if (m_status.Follows(order))
        ShowOutcome({ order });
}

void CQuickTradeForm::RenewNote()
{
    m_status.Renew(m_ticket.GetOrder().account);
    InvalidateRect(m_noteRect);
}

void CQuickTradeForm::DropNote()
{
    m_status.Drop();
    InvalidateRect(m_noteRect);
}

// Clears neither the word on an order nor a dim note, such as the one that OnOrderLeaves sets
// while sending.
void CQuickTradeForm::DropComplaint()
{
    if (!m_status.IsOfOrder() && m_status.GetNote().tone != Tone::Dim)
        SetNote({}, Tone::Plain);
}

// Empty as soon as there is one account, so the offer to log in takes the place of the account
// list and never stands beside it.
CString CQuickTradeForm::GetLoginOffer() const
{
    return m_ticket.GetAccounts().empty() ? m_ticket.GetLoginOffer() : CString();
}

void CQuickTradeForm::Complain(int verdict)
{
    auto login = verdict == ORDER_NO_ACCOUNT ? GetLoginOffer() : CString();
    SetNote(login.IsEmpty() ? COrderUtil::OrderCheckErrorString(verdict) : login, Tone::Warning);
}

void CQuickTradeForm::SetLack(const CString& text)
{
    m_lack = text;
    InvalidateRect(m_lackRect);
}

void CQuickTradeForm::ShowAll()
{
    m_symbol.SetText(EntryCodeOf(GetSymbol(), GetMarket()));
    ShowNumbers();
}

void CQuickTradeForm::ShowNumbers()
{
    m_quantity.SetText(m_ticket.GetUnits() ? COrderUtil::FormatPrice(*m_ticket.GetUnits()) : "");
    ShowChoices();
}

void CQuickTradeForm::ShowChoices()
{
    auto& order = m_ticket.GetOrder();
    m_ticket.ShowAccounts(m_account);
    // Comes after ShowAccounts, since it replaces what that has put into the control.
    if (auto login = GetLoginOffer(); !login.IsEmpty())
        m_account.Set({}, -1, login);
    for (auto term : Terms) {
        auto choices = m_ticket.GetChoices(term);
        // A term with a single choice leaves nothing to decide and is hidden. LayOut has to
        // follow, as it closes the gaps that hidden terms leave.
        m_terms[term].Show(choices.size() > 1);
        m_terms[term].Set(std::move(choices), m_ticket.Get(term));
    }
    m_symbol.SetNote(order.symbol.IsEmpty() ? "" : order.FormatSymbolString(0));
    m_quantity.SetNote(m_ticket.GetUnitName());
    LayOut();
}

void CQuickTradeForm::LayOut()
{
    CRect area;
    GetClientRect(&area);
    constexpr int Step = CFormControl::Height + Gap / 2;
    int right = area.right - Margin, y = Gap / 2;
    // In a width of 300, right is 294: the account takes 6 to 218 and the settings 224 to 294.
    // Below them the code takes 6 to 138 and the quantity 144 to 294.
    m_account.MoveWindow(Margin, y, right - SettingsWidth - Gap - Margin, CFormControl::Height);
    m_options.MoveWindow(right - SettingsWidth, y, SettingsWidth, CFormControl::Height);
    y += Step;
    m_symbol.MoveWindow(Margin, y, right - QuantityWidth - Gap - Margin, CFormControl::Height);
    m_quantity.MoveWindow(right - QuantityWidth, y, QuantityWidth, CFormControl::Height);
    y += Step;
    int x = Margin;
    for (auto term : Terms) {
        if (!m_terms[term].IsShown())
            continue;
        int width = m_terms[term].GetNaturalWidth();
        m_terms[term].MoveWindow(x, y, width, CFormControl::Height);
        x += width + Gap;
    }
    y += Step;
    m_noteRect = { Margin + 2, y, right, y + NoteHeight };
    m_lackRect = m_noteRect + CPoint(0, NoteHeight);
    // The notes are drawn on the form itself, so their old places must be painted over too.
    Invalidate();
}

void CQuickTradeForm::Paint()
{
    CPaintDC dc(this);
    CRect area;
    GetClientRect(&area);
    dc.FillSolidRect(area, GetLook().back);
    auto& note = m_status.GetNote();
    DrawFormText(dc, note.text, m_noteRect, GetLook().TextOf(note.tone));
    DrawFormText(dc, m_lack, m_lackRect, GetLook().TextOf(Tone::Warning));
}

// Elsewhere Return is for the window.
BOOL CQuickTradeForm::PreTranslateMessage(MSG* message)
{
    // KF_REPEAT is set while the key is held down, which lets OnKey tell a fresh press from a
    // repeated one.
    bool isOnSettings = message->message == WM_KEYDOWN && message->hwnd == m_options.m_hWnd;
    return (isOnSettings && m_options.OnKey(static_cast<UINT>(message->wParam), HIWORD(message->lParam) & KF_REPEAT))
        || CWnd::PreTranslateMessage(message);
}

LRESULT CQuickTradeForm::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT:
        return Paint(), 0;
    case WM_ERASEBKGND:
        // Paint fills the whole area itself; erasing first would only make it flicker.
        return TRUE;
    case WM_SIZE:
        // The size is also reported while CreateEx runs, when there are no controls to move yet.
        if (m_options.m_hWnd)
            LayOut();
        return 0;
    default:
        return CWnd::WindowProc(message, wParam, lParam);
    }
}
