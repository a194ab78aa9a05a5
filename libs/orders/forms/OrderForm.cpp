/*
 * Turns what the user types, picks and clicks into one order and hands it to the owner window for
 * sending or storing. m_ticket holds that order; the controls only show it: a callback writes to
 * the ticket, and then ShowAll, ShowNumbers or ShowChoices brings the controls up to date. ShowAll
 * calls ShowNumbers, which calls ShowChoices, which ends in LayOut, so callers take the narrowest
 * one that covers their change. Submit checks the ticket and passes a copy of the order to the
 * owner through Tell. Quotes, connection changes, answers and the clock come back through
 * WindowProc and end in the ticket, in m_status or in a repaint.
 */
#include "libs/orders/forms/OrderForm.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/forms/SymbolDialogs.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SendPress.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwProxy.h"
#include "libs/text/Texts.h"
#include "platform/base/clock.h"
#include "platform/dlg/navigation.h"
#include "platform/text/number.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/hand.h"

#include <ranges>

namespace text = trade_text;
using Term = OrderTicket::Term;
using text::Text;

namespace {

// The values index m_links and follow the order of the names in CreateButtons. LayOutBand places
// them from the last, so SafetyLink stands furthest right.
enum Link { QuotaLink, SettingsLink, SafetyLink };
constexpr int Margin = 10, Gap = 6, LineGap = Gap / 2, LineHeight = 24, QuoteWidth = 104;
constexpr int BandHeight = 34, OrderCaptionHeight = 18;
constexpr int UprightLabelWidth = 66, QuotesInUprightLine = 3, ClearWidth = 50;
constexpr UINT_PTR HoursTimer = 1;
constexpr UINT HoursTimerMs = 1000;

// Indexed by the bar type in ShowChoices, so the entries must stand in the order of those types.
constexpr text::Id PageNames[BarTypeCount] = { text::Stock, text::Futures, text::Futures2, text::Option, text::Option2,
    text::Emerging, text::Overseas, text::OddLot };

// A field that isn't named here falls through to the reference price; one that is added to
// GetQuoteFields needs its own case.
text::Id CaptionOfQuote(int field)
{
    using namespace market;
    return field == FieldPrice    ? text::Last
        : field == FieldBid       ? text::Bid
        : field == FieldAsk       ? text::Ask
        : field == FieldUpLimit   ? text::LimitUp
        : field == FieldDownLimit ? text::LimitDown
                                  : text::Reference;
}

// A bar that is narrower has two lines of fields.
constexpr int NarrowestRow = 900, NarrowestBar = 640;

// The one that bears this code, whatever its market. Empty: none, or several.
CString FindInOneMarket(const CString& code)
{
    // A set, so that one id found under two markets still counts as one; only different ids make
    // the code ambiguous.
    std::set<CString> found;
    for (auto market : { GX_DEAL_STOCK, GX_DEAL_FUTURES, GX_DEAL_OVERSEAS }) {
        if (auto symbol = FindTradedSymbol(code, market); symbol && DealKindOf(*symbol) != GX_DEAL_NONE)
            found.insert(symbol->id);
    }
    return found.size() == 1 ? *found.begin() : CString();
}

// The second leg without the words that it shares with the first, so that both strikes fit.
CString DescribeBriefly(COrder order)
{
    // References into the order, which is a copy made for this call; the caller's names stay
    // whole.
    auto &first = order.symbolName.Std(), &second = order.leg2.name.Std();
    auto at = static_cast<std::size_t>(std::ranges::mismatch(first, second).in2 - second.begin());
    // The cast is needed because isalnum is undefined for negative values, which bytes beyond
    // ASCII have where char is signed.
    auto isAlphanumeric = [&](std::size_t i) { return std::isalnum(static_cast<unsigned char>(second[i])); };
    // Goes back from the first difference to the start of a word or number, and never into the
    // middle of a UTF-8 character, whose further bytes look like 10xxxxxx. With "TXO 20000 Call"
    // and "TXO 20500 Call" the difference is at index 6; the digits lead back to index 4, which
    // leaves "20500 Call". Equal names leave nothing.
    while (at > 0 && ((second[at] & 0xC0) == 0x80 || (isAlphanumeric(at) && isAlphanumeric(at - 1))))
        --at;
    order.leg2.name = second.substr(at);
    return DescribeProduct(order);
}

}

COrderForm::COrderForm(const TradePlace& place)
    : m_place(place)
    , m_ticket(place)
{
}

BOOL COrderForm::Create(CWnd& holder, const CString& tsid, int barType, const Options& options)
{
    // Both are set before anything else, since CreateFields reads the shape and ShowPage reads the
    // offered pages and the tsid.
    m_options = options;
    m_tsid = tsid;
    if (!CreateEx(WS_EX_CONTROLPARENT | WS_EX_KEEPSCLEAR, AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), "",
            WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), &holder, 1))
        return FALSE;
    CreateFields();
    CreateButtons();
    // The registrations go by window handle, so they can only follow a successful CreateEx.
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    DealMgr()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    if (auto* center = DealMgr()->GetTradeCenter())
        center->AddNotifyWnd(m_hWnd);
    SetTimer(HoursTimer, HoursTimerMs);
    int usual = FindOwnPage(barType);
    // The page kept from before comes first, then the one that FindOwnPage gives for the asked
    // type, then the asked type itself. ShowPage refuses only a page that the options don't offer,
    // so Create fails when none of the three is among them.
    return ShowPage(GetLastPages().Find().value_or(usual), true) || ShowPage(usual, true) || ShowPage(barType, true);
}

// The keyboard comes to the symbol first, and by Tab to every field.
void COrderForm::CreateFields()
{
    m_pages.Create(*this, PagesId, false);
    m_pages.SetFace(CChoiceBox::Face::Tabs);
    m_pages.onChoice = [this](int page) { ChoosePage(page); };
    m_account.Create(*this, AccountId, false);
    m_account.onChoice = [this](int choice) {
        if (m_ticket.ChooseAccount(choice))
            ShowAccount();
    };
    m_account.onEmpty = [this] {
        if (!DealMgr()->IsConnected(m_tsid))
            Tell(ActionAccountDialog);
    };
    // The index serves as the Term, as the place in m_terms and as the offset of the control's id.
    // The lambda takes it by value, since the loop variable is gone when a choice is made.
    for (UINT term = 0; term < m_terms.size(); ++term) {
        m_terms[term].Create(*this, FirstTermId + term, false);
        m_terms[term].onChoice = [this, term](int value) { Choose(static_cast<Term>(term), value); };
    }
    m_terms[OrderTicket::Side].SetFace(CChoiceBox::Face::Segments);

    m_symbol.onEdit = [this] { OnSymbolTyped(); };
    m_symbol.onMore = [this] { OnSearch(); };
    // Typing ends in ShowChoices, stepping in ShowNumbers. ShowNumbers writes the text of both
    // number fields anew, which would reformat a number under the user's hands.
    m_price.onEdit = [this] { m_ticket.SetPrice(m_price.GetNumber()), DropStatus(), ShowChoices(); };
    m_price.onStep = [this](int ticks) { m_ticket.StepPrice(ticks), DropStatus(), ShowNumbers(); };
    m_price.onMore = [this] { OnPriceMenu(); };
    m_quantity.onEdit = [this] { m_ticket.SetUnits(m_quantity.GetNumber()), DropStatus(), ShowChoices(); };
    m_quantity.onStep = [this](int steps) { m_ticket.StepUnits(steps), DropStatus(), ShowNumbers(); };
    m_quantity.onMore = [this] { OnQuantityMenu(); };
    for (auto [entry, id] : { std::pair(&m_symbol, SymbolId), { &m_price, PriceId }, { &m_quantity, QuantityId } }) {
        // Before Create, and in step with GetPlaces, which then reserves no width for the buttons.
        if (m_options.shape == Shape::KeyboardRow)
            entry->HideButtons();
        entry->Create(*this, id, id != SymbolId);
    }
    m_symbol.GetEdit().SetCueBanner(Text(text::SymbolCue));
}

void COrderForm::CreateButtons()
{
    m_legs.Create(*this, LegsId);
    m_legs.onClick = [this] { OnSearch(); };
    m_send.Create(*this, SendId);
    // The button has two jobs: while the ticket offers a login, ShowChoices puts that offer on it
    // and a click asks for the account dialog; otherwise it submits.
    m_send.onClick = [this] {
        if (m_ticket.GetLoginOffer().IsEmpty())
            return Submit();
        // A local is enough for the pointer below, because Tell returns only when the owner has
        // handled the message.
        auto client = m_ticket.FindClient();
        Tell(ActionAccountDialog, reinterpret_cast<LPARAM>(client.GetString()));
    };
    m_clear.Create(*this, ClearId);
    m_clear.Set(Text(text::Clear));
    m_clear.onClick = [this] {
        // The same page with a reset: ShowPage then neither keeps the old order nor takes back a
        // kept one, so what is cleared stays cleared.
        ShowPage(GetPage(), true);
        GetProductField().Focus();
    };

    constexpr text::Id names[] = { text::Quota, text::Settings, text::Safety };
    for (UINT link = 0; link < m_links.size(); ++link) {
        m_links[link].Create(*this, FirstLinkId + link, false);
        m_links[link].Set(Text(names[link]), CFormButton::Face::Link);
    }
    m_links[QuotaLink].onClick = [this] {
        auto order = m_ticket.GetOrder();
        Tell(ActionQuotaDetail, reinterpret_cast<LPARAM>(&order));
    };
    // Both open the same settings; only the last member of the request differs.
    for (auto link : { SettingsLink, SafetyLink }) {
        m_links[link].onClick = [this, link] {
            TradeSettingsRequest request { GetTopLevelParent(), m_ticket.FindClient(), link == SafetyLink };
            Tell(ActionOpenSettings, reinterpret_cast<LPARAM>(&request));
        };
    }
}

// A new order begins in the session that is open.
void COrderForm::ResetTicket(int barType)
{
    m_ticket.BeginNext();
    m_ticket.Reset(barType, m_tsid);
    // After Reset, so that the new page is the one that is kept.
    KeepPage();
    FollowClock();
}

void COrderForm::KeepPage(bool isChosen) const
{
    // While the ticket still belongs to the last user, his page isn't recorded for the next one.
    // ChoosePage and AnnounceSymbol pass true for what the user did himself; ResetTicket and
    // TurnTicket leave it at the default.
    if (!m_ticket.IsOfLastUser())
        GetLastPages().Keep(GetPage(), isChosen);
}

void COrderForm::KeepOrder()
{
    if (m_ticket.GetPhase() == OrderTicket::Phase::OnItsWay) // another click must not repeat it
        m_ticket.EmptyUnits();
    // The counterpart of TakeKeptOrder, which passes the same window. It has to run before the
    // ticket is reset or turned, since that overwrites the order.
    m_ticket.Keep(m_options.window);
}

void COrderForm::TakeKeptOrder()
{
    // With nothing kept, the ticket and the fields stay as they are.
    if (!m_ticket.TakeKept(m_options.window))
        return;
    FollowClock();
    ShowAll();
}

void COrderForm::TurnTicket(int barType, OrderTicket& from, bool isForCode)
{
    // The source may be this form's own ticket, as when ShowPage turns it to another page, so
    // TurnFrom must cope with reading from the object that it changes.
    m_ticket.TurnFrom(barType, from, isForCode);
    KeepPage();
    FollowClock();
}

LRESULT COrderForm::Tell(TradeAction action, LPARAM payload)
{
    // The form is a child of the bar, so the receiver is the bar's owner. SendMessage is
    // synchronous, which is why callers may pass pointers to locals. Without an owner the answer
    // is 0, which Submit reads as not taken.
    auto* owner = GetParent()->GetOwner();
    return owner ? owner->SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(action), payload) : 0;
}

void COrderForm::SetOptions(const Options& options)
{
    bool isOther = options.addsToBucket != m_options.addsToBucket;
    if (isOther)
        NoteFollowing(*this);
    m_options = options;
    if (isOther && FollowClock())
        ShowNumbers();
    // Changes nothing while the present page is still offered. If the new options lack it, the
    // first offered page begins with a new order; if they offer none, the page stays.
    if (!ShowPage(GetPage(), false) && !m_options.pages.empty())
        ShowPage(m_options.pages.front(), true);
    ShowChoices();
    if (isOther)
        NoteBegun(); // its button says so from now on
}

BOOL COrderForm::ShowPage(int barType, bool resets)
{
    // The only case that answers FALSE; a page that is shown already counts as success.
    if (!std::ranges::count(m_options.pages, barType))
        return FALSE;
    bool isOther = barType != GetPage();
    if (!isOther && !resets)
        return TRUE;
    if (isOther) {
        // Must come before the ticket is reset or turned below, or there would be nothing left to
        // keep.
        KeepOrder();
        NoteFollowing(*this);
    }
    // A reset begins an empty order on the page; without it the present order is carried over to
    // the other page as far as TurnFrom takes it.
    resets ? ResetTicket(barType) : TurnTicket(barType, m_ticket, false);
    SetStatus(barType == BarOddLot ? Text(text::OddLotHint) : "", Tone::Dim);
    ShowAll();
    // Only a fresh start on another page takes up a kept order. On the same page it would undo the
    // Clear button, and a carried-over order would be overwritten.
    if (isOther && resets)
        TakeKeptOrder();
    return TRUE;
}

BOOL COrderForm::SetOrder(const COrder* order, BOOL takesFocus, int priceRule)
{
    // Checked before anything is touched, so an order that doesn't fit leaves the form as it was.
    if (!order || !m_ticket.Fits(*order))
        return FALSE;
    m_ticket.BeginNext();
    m_ticket.Take(*order, priceRule == PriceFromQuote);
    FollowClock();
    SetStatus({});
    ShowAll();
    NoteFollowing(*this);
    if (takesFocus)
        m_terms[OrderTicket::Side].Focus();
    return TRUE;
}

void COrderForm::Refuse(const CString& symbol)
{
    m_ticket.BeginNext();
    // The earlier product goes too; otherwise the message would speak of one symbol while the
    // button sends another.
    m_ticket.SetSymbol("");
    ShowAll();
    SetStatus(COrderUtil::OrderCheckErrorString(ORDER_WRONG_MARKET, symbol));
}

BOOL COrderForm::LoadOrder(const COrder* order, BOOL takesFocus)
{
    return SetOrder(order, takesFocus, CTradeUtility::GetPriceRuleOpt(order));
}

void COrderForm::EnableDeal(const char* tsid, BOOL enable, int)
{
    // Set before Refresh, whose ShowChoices uses it for the state of the button.
    m_isEnabled = enable;
    if (tsid && *tsid && m_tsid != tsid) {
        // The order is kept before m_tsid changes and ResetTicket empties the ticket. A null,
        // empty or unchanged tsid skips all this and leads only to Refresh.
        KeepOrder();
        m_tsid = tsid;
        ResetTicket(GetPage());
        ShowAll();
        TakeKeptOrder();
        NoteFollowing(*this);
    }
    Refresh();
}

// A login or logout changes the account alone. The next user of the program sees nothing of the last.
void COrderForm::Refresh()
{
    // Compared at the end, so that others hear of a change only when the order really differs.
    auto shown = m_ticket.GetOrder().GetXML();
    // Remembered here, because the steps below replace the last user's ticket and the question
    // would then be answered differently.
    bool isNextUser = m_ticket.IsOfLastUser();
    if (!isNextUser)
        m_ticket.FollowWindow();
    // For the next user, an order in the stock market goes back to the usual stock page. From any
    // other market, or where that page isn't offered, the present page is emptied instead.
    if (isNextUser && (m_ticket.GetOrder().market != GX_DEAL_STOCK || !ShowPage(FindOwnPage(BarStock), true)))
        ResetTicket(GetPage());
    // A message also goes when the account of its order is no longer there.
    if (isNextUser || !DealMgr()->FindAccountOf(m_ticket.GetOrder())) {
        m_status = {};
        InvalidateRect(m_statusRect);
    }
    if (isNextUser)
        ShowAll();
    bool isOther = FollowClock();
    // FollowDefaults stands first because it must run even when the session has changed; the other
    // way round, the || would skip it.
    if (m_ticket.FollowDefaults() || isOther)
        ShowNumbers();
    ShowChoices();
    if (m_ticket.GetOrder().GetXML() != shown)
        NoteFollowing(*this);
}

bool COrderForm::CanDeal() const
{
    // ShowChoices greys the button by this, and MaySend asks again, since Enter can reach Submit
    // without the button.
    return m_isEnabled && DealMgr()->IsConnected(m_tsid) && !m_ticket.GetAccounts().empty();
}

void COrderForm::ChoosePage(int barType)
{
    bool isOther = barType != GetPage();
    if (!ShowPage(barType, false))
        return;
    // ShowPage has just carried the order over. If no symbol came along, there is room for the one
    // kept earlier; otherwise it would overwrite what the user brought.
    if (isOther && m_ticket.GetOrder().symbol.IsEmpty())
        TakeKeptOrder(); // a look at another market takes nothing away
    // ShowPage may have kept the page as one that the program turned to; this marks it as the
    // user's own choice.
    KeepPage(true);
    GetProductField().Focus();
    if (onPageChosen)
        onPageChosen();
}

void COrderForm::ShowAccount()
{
    m_status.TurnTo(m_ticket.GetOrder().account);
    ShowChoices();
}

void COrderForm::Choose(Term term, int value)
{
    m_ticket.Set(term, value);
    SetStatus({});
    // Not just ShowChoices: another price type can take the price field away or bring it back.
    ShowNumbers();
    if (term == OrderTicket::Session)
        NoteBegun();
}

// Stocks have two.
int COrderForm::FindOwnPage(int page) const
{
    // BarStock stands for either stock page here; other pages are their own.
    return page == BarStock ? GetStockPage() : page;
}

COrderForm* COrderForm::TurnToMarketOf(const market::Symbol& symbol)
{
    int page = CTradeUtility::PageOf(symbol), ownPage = FindOwnPage(page);
    // Null when the symbol can't be dealt in or no form has its page. Where findForm is set it
    // alone decides; otherwise this form serves if it offers the page.
    auto* form = DealKindOf(symbol) == GX_DEAL_NONE    ? nullptr
        : findForm                                     ? findForm(page)
        : std::ranges::count(m_options.pages, ownPage) ? this
                                                       : nullptr;
    if (!form)
        return nullptr;
    KeepOrder();
    // Another form keeps the page that it has, while this one turns to the page of the symbol.
    // Nothing is drawn for the receiving form here: the caller must go on with the returned form,
    // set the symbol there and show it.
    form->TurnTicket(form == this ? ownPage : form->GetPage(), m_ticket, true);
    if (form != this)
        ShowAll(); // without what was typed for the other
    if (onPageChosen)
        onPageChosen();
    return form;
}

void COrderForm::OnSymbolTyped()
{
    auto code = m_symbol.GetText();
    auto market = m_ticket.GetOrder().market;
    m_ticket.BeginNext();
    // The present market is asked first. A code that belongs to another market hands the entry
    // over to the form that TurnToMarketOf finds.
    auto symbol = FindTradedSymbol(ToPlainCodes(code), market);
    auto* form = symbol && DealKindOf(*symbol) != market ? TurnToMarketOf(*symbol) : this;
    if (form && form != this) { // he goes on typing there
        form->m_symbol.Focus();
        form->m_symbol.GetEdit().SetWindowText(code);
        // The caret goes to the end with nothing selected, so the next character is appended
        // instead of replacing the code.
        return form->m_symbol.GetEdit().SetSel(code.GetLength(), code.GetLength());
    }
    // A code that isn't known empties the symbol at once, so that the product of an earlier code
    // can't be sent under the text that now stands in the field.
    bool isKnown = m_ticket.SetSymbol(symbol ? CString(symbol->id) : "");
    FollowClock();
    SetStatus({});
    // ShowAll would rewrite the symbol field while the user types in it.
    ShowNumbers();
    NoteBegun();
    if (isKnown)
        AnnounceSymbol();
}

void COrderForm::OnSearch()
{
    auto last = m_ticket.GetOrder();
    // The search dialogs run their own message loop, in which this window can be destroyed. After
    // them no member may be touched before alive has been asked.
    WindowGuard alive(this);
    if (last.HasTwoLegs()) {
        auto legs = last;
        // Anything but a sale counts as buying the first leg, and anything but a purchase as
        // selling the second, so a pair without sides opens as buy and sell.
        int buysFirst = legs.leg1Side != GX_BS_SELL, buysSecond = legs.leg2.side == GX_BS_BUY;
        CSymbolInfoFutOpt first { legs.symbol }, second { legs.leg2.symbol };
        if (!CallSymbolDlgSearchM(this, legs.market, buysFirst, buysSecond, legs.side, first, second) || !alive)
            return;
        legs.symbol = first.symbol;
        legs.leg2.symbol = second.symbol;
        legs.leg1Side = buysFirst ? GX_BS_BUY : GX_BS_SELL;
        legs.leg2.side = buysSecond ? GX_BS_BUY : GX_BS_SELL;
        m_ticket.BeginNext();
        m_ticket.SetLegs(legs);
        return ShowFound();
    }
    // The search starts from the product on the ticket, or from the typed text if there is none.
    // The dialog writes its result into the same variable.
    CString symbol = last.symbol.IsEmpty() ? m_symbol.GetText() : last.symbol, name;
    bool isFound = CallSymbolDlgSearch(this, last.market, symbol, name);
    if (alive && !isFound && GetFocus() == &m_symbol.GetEdit())
        m_symbol.Focus(); // so that the next code doesn't join the one that was searched for
    if (alive && isFound)
        TakeFound(symbol);
}

void COrderForm::TakeFound(const CString& symbol)
{
    // A copy, on which the symbol is tried first; the ticket changes only once a form is found
    // that takes it.
    auto order = m_ticket.GetOrder();
    auto* form = !COrderUtil::SetSymbol(order, symbol) ? nullptr
        : m_ticket.Fits(order)                         ? this
                                                       : TurnToMarketOf(*FindSymbol(symbol));
    if (!form)
        return Refuse(symbol);
    // All on the form that was found, which may be another than this one.
    form->m_ticket.BeginNext();
    form->m_ticket.SetSymbol(symbol);
    form->ShowFound();
}

void COrderForm::ShowFound()
{
    FollowClock();
    SetStatus({});
    ShowAll();
    // The product is settled, so the keyboard goes on to the next step of the way in OnReturn.
    m_terms[OrderTicket::Side].Focus();
    AnnounceSymbol();
}

void COrderForm::AnnounceSymbol()
{
    KeepPage(true);
    auto order = m_ticket.GetOrder();
    Tell(ActionSymbolShown, reinterpret_cast<LPARAM>(&order));
}

void COrderForm::OnPriceMenu()
{
    constexpr int TicksEachSide = 8, Current = -1;
    // The menu is centred on the entered price, else on the last one while quotes are live.
    // Without either it holds only the entry for the current price.
    auto middle = m_ticket.GetPrice();
    if (!middle && AreQuotesLive())
        middle = m_ticket.GetQuote(market::FieldPrice);
    auto prices
        = middle ? PriceSteps(m_ticket.GetOrder(), GetKey()).Around(*middle, TicksEachSide) : std::vector<double>();
    std::vector<FormChoice> choices { { Current, Text(text::CurrentPrice) } };
    for (int index = 0; auto price : prices) {
        auto caption = m_ticket.FormatPrice(price);
        // Each quote that equals the price adds its word, so a price that is both last and bid
        // bears both. Quotes that aren't live mark nothing.
        for (int field : AreQuotesLive() ? GetQuoteFields() : std::vector<int>())
            caption += m_ticket.GetQuote(field) == price ? "  " + Text(CaptionOfQuote(field)) : CString();
        choices.push_back({ index++, caption });
    }
    // Compared after the menu closes: messages run while it is open, and its prices belong to the
    // symbol for which they were made.
    auto symbol = m_ticket.GetOrder().symbol;
    auto picked = PickChoice(m_price, choices, static_cast<int>(std::ranges::find(prices, middle) - prices.begin()));
    if (!picked || symbol != m_ticket.GetOrder().symbol)
        return;
    // The choice is an index into prices, or -1 for the current price, which is asked for only
    // now, since it can have moved while the menu was open.
    m_ticket.SetPrice(*picked == Current ? m_ticket.GetCurrentPrice() : prices[*picked]);
    DropStatus();
    ShowNumbers();
}

void COrderForm::OnQuantityMenu()
{
    std::vector<FormChoice> choices;
    for (int units : QuantityChoices(m_ticket.GetOrder()))
        choices.push_back({ units, FormatText("%d %s", units, m_ticket.GetUnitName()) });
    auto symbol = m_ticket.GetOrder().symbol;
    // The entered quantity is preselected, or 0 when the field holds none.
    auto units = PickChoice(m_quantity, choices, COrderUtil::Double2Long(m_ticket.GetUnits().value_or(0)));
    if (!units || symbol != m_ticket.GetOrder().symbol)
        return;
    m_ticket.SetUnits(*units);
    DropStatus();
    ShowNumbers();
}

void COrderForm::OnQuoteClick(CPoint point)
{
    if (!AreQuotesLive())
        return;
    // The same list that PaintQuotes draws from, so a price that isn't visible can't be clicked. A
    // field without a price does nothing.
    for (auto& [field, rect] : GetShownQuotes()) {
        if (auto price = rect.PtInRect(point) ? m_ticket.GetQuote(field) : std::nullopt) {
            // The order must be one with a limit before the clicked price can be its limit.
            if (!m_ticket.GetOrder().HasLimitPrice())
                m_ticket.Set(OrderTicket::PriceType, GX_PT_LIMIT);
            m_ticket.SetPrice(price);
            DropStatus();
            ShowNumbers();
            return m_price.Focus();
        }
    }
}

BOOL COrderForm::PreTranslateMessage(MSG* message)
{
    // Moves the focus to the control that is clicked; the message then goes on to it as usual.
    if (message->message == WM_LBUTTONDOWN) {
        for (auto* stop : GetStops()) {
            if (stop->m_hWnd == message->hwnd)
                stop->Focus();
        }
    }
    // Where nothing can be typed, nothing happens: else the page around the form would begin a symbol.
    if (message->message == WM_IME_STARTCOMPOSITION || (message->message == WM_CHAR && message->wParam > VK_SPACE)) {
        auto* edit = dynamic_cast<CEdit*>(GetFocus());
        // TRUE swallows the character: it passes only when an edit that isn't read-only has the
        // focus. Space and control characters are not above VK_SPACE and don't come here.
        return !edit || (edit->GetStyle() & ES_READONLY);
    }
    // Combinations with Ctrl are left alone, so Ctrl+B and Ctrl+S don't change the side.
    if (message->message != WM_KEYDOWN || GetKeyState(VK_CONTROL) < 0)
        return FALSE;
    auto key = static_cast<UINT>(message->wParam);
    bool isRepeated = HIWORD(message->lParam) & KF_REPEAT;
    // When there is nothing to close, the key goes on to whoever handles it next.
    if (key == VK_ESCAPE) // closes the message, never the window
        return !isRepeated && CloseOutcome();
    // A held key acts once. Its repeats are swallowed, or one long press would run through the
    // fields and send the order.
    if (key == VK_RETURN)
        return isRepeated || (OnReturn(), TRUE);
    if (key == VK_TAB)
        return OnTab(GetKeyState(VK_SHIFT) < 0), TRUE;
    // Key codes of letters are the capitals, so small letters work as well. In the product field
    // they belong to the code and are typed.
    if ((key == 'B' || key == 'S') && !GetProductField().HasFocus())
        return Choose(OrderTicket::Side, key == 'B' ? GX_BS_BUY : GX_BS_SELL), TRUE;
    auto* focused = dynamic_cast<CFormControl*>(GetFocus());
    return focused && focused->OnKey(key, isRepeated);
}

bool COrderForm::CloseOutcome()
{
    auto* sender = GetParent()->GetOwner(); // the bar may float beside the frame, whose box it is
    return sender && COutcomeDialog::PutOneAway(*sender);
}

// The same way each time, whatever is filled in already.
void COrderForm::OnReturn()
{
    if (GetProductField().HasFocus()) {
        // After sending, Submit leaves the focus here. Another Enter then only closes the message
        // and doesn't start on the way to a second order.
        if (m_ticket.GetPhase() != OrderTicket::Phase::Entering)
            return void(CloseOutcome());
        if (m_ticket.GetOrder().symbol.IsEmpty()) {
            // The typed code matched nothing in the present market, so all of them are searched.
            // An unknown or ambiguous code opens the search dialog.
            auto typed = FindInOneMarket(ToPlainCodes(m_symbol.GetText()));
            return typed.IsEmpty() ? OnSearch() : TakeFound(typed);
        }
    }
    if (m_clear.HasFocus() || m_send.HasFocus())
        return void(dynamic_cast<CFormControl&>(*GetFocus()).OnKey(VK_RETURN, false));
    // In this shape the way ends at the quantity, without a stop at the button.
    if (m_quantity.HasFocus() && m_options.shape == Shape::KeyboardRow)
        return Submit();
    auto stops = GetStops();
    const CFormControl* way[] = { &GetProductField(), &m_terms[OrderTicket::Side], &m_price, &m_quantity, &m_send };
    // The stop that has the focus stays even if it isn't on the way, since MoveFocus needs it as
    // its start. From the session field, for example, Enter goes on to the side.
    std::erase_if(stops, [&](auto* stop) { return !stop->HasFocus() && !std::ranges::count(way, stop); });
    MoveFocus(1, stops);
}

void COrderForm::OnTab(bool isBackwards)
{
    auto stops = GetStops();
    // Only the last stop in the direction of travel tries to leave the form; when LeaveByTab finds
    // nowhere to go, the focus wraps round.
    bool isLast = (isBackwards ? stops.front() : stops.back())->HasFocus();
    if (!isLast || !LeaveByTab(*this, isBackwards))
        MoveFocus(isBackwards ? -1 : 1, stops);
}

std::vector<CFormControl*> COrderForm::GetStops()
{
    // The order here is the order of Tab: tabs, account, the fields from left to right, then the
    // two buttons. Hidden and disabled controls drop out, and the links are no stops at all.
    std::vector<CFormControl*> stops { &m_pages, &m_account };
    for (auto& place : GetPlaces())
        stops.push_back(place.control);
    stops.insert(stops.end(), { &m_send, &m_clear });
    std::erase_if(stops, [](auto* stop) { return !stop->IsShown() || !stop->IsWindowEnabled(); });
    return stops;
}

void COrderForm::MoveFocus(int step, const std::vector<CFormControl*>& stops)
{
    auto current = std::ranges::find_if(stops, &CFormControl::HasFocus);
    auto count = std::ssize(stops);
    // The count is added because % of a negative number is negative in C++. Of 5 stops, one back
    // from the first gives (0 - 1 + 5) % 5 = 4, one on from the last (4 + 1 + 5) % 5 = 0.
    stops[(current - stops.begin() + step + count) % count]->Focus();
}

CFormControl& COrderForm::GetProductField()
{
    // ShowChoices shows exactly one of the two.
    return m_legs.IsShown() ? static_cast<CFormControl&>(m_legs) : m_symbol;
}

CFormControl* COrderForm::FindFieldOf(int fault)
{
    const std::pair<CFormControl*, std::vector<int>> fields[] = { { &m_account, { ORDER_NO_ACCOUNT } },
        { &m_price, { ORDER_NO_PRICE, ORDER_ABOVE_LIMIT, ORDER_BELOW_LIMIT, ORDER_OFF_TICK } },
        { &m_quantity, { ORDER_NO_QUANTITY, ORDER_NO_AMOUNT, ORDER_TOO_LARGE, ORDER_BROKEN_UNIT } },
        { &m_terms[OrderTicket::Side], { ORDER_NO_SIDE } },
        { &m_terms[OrderTicket::PriceType], { ORDER_WRONG_PRICETYPE } },
        { &m_terms[OrderTicket::OrderType], { ORDER_WRONG_ORDERTYPE } },
        { &m_terms[OrderTicket::Condition], { ORDER_WRONG_CONDITION } } };
    auto found = std::ranges::find_if(fields, [=](auto& field) { return std::ranges::count(field.second, fault); });
    // A fault that the table doesn't list is taken as one of the product.
    return found == std::end(fields) ? &GetProductField() : found->first;
}

CString COrderForm::DescribeFault(int fault) const
{
    // Tells text that can't be read as a number from an empty field: the fault is the same, but
    // "missing" would puzzle a user who sees his entry there.
    auto holdsNoNumber = [](auto& field) { return !field.GetText().IsEmpty() && !field.GetNumber(); };
    if (fault == ORDER_NO_PRICE && holdsNoNumber(m_price))
        return Text(text::WrongPrice);
    if (fault == ORDER_NO_QUANTITY && holdsNoNumber(m_quantity))
        return GetString(texts::WrongQuantity);
    return fault == ORDER_BROKEN_UNIT ? COrderUtil::OrderCheckErrorString(fault, m_ticket.GetOrder())
                                      : COrderUtil::OrderCheckErrorString(fault);
}

bool COrderForm::MaySend()
{
    // The timer can be up to a second behind, and the order must be checked for the session and
    // day that hold now.
    NoticeMarketHours();
    if (!CanDeal()) // keys reach a grey button, too
        return SetStatus(Text(DealMgr()->IsConnected(m_tsid) ? text::NoAccount : text::NotLoggedIn)), false;
    if (HasJustCome(*this))
        return SetStatus(Text(m_status.IsOfOrder() ? text::StillSending : text::JustTurned)), false;
    int fault = m_ticket.FindFault();
    if (fault == ORDER_VALID)
        return true;
    SetStatus(DescribeFault(fault));
    // After the message, the user stands in the field that he has to correct.
    FindFieldOf(fault)->Focus();
    return false;
}

// While the broker is silent, the user may enter and send the next order.
void COrderForm::Submit()
{
    // Asked before the press is noted in the ticket. A second press stops below without a new
    // message, so the first one's result stays readable.
    bool isSecond = SendPress::IsSecond(); // the line tells what the first one has led to
    m_ticket.Press();
    // Takes the focus off the button and the numbers, so that a further Enter doesn't send again.
    // It comes before MaySend, which may move the focus to a faulty field.
    if (IsChild(GetFocus()))
        GetProductField().Focus();
    if (isSecond || !MaySend())
        return;
    auto order = m_ticket.GetOrder();
    // WM_ORDER_LEAVES compares this id to tell whether the order that leaves is this form's.
    order.CID = GxPNewClientOrderID(); // by which it is known on its way
    // The order is marked as a waiting one only if the user was told so; ShowChoices withdraws
    // m_saidItWaits as soon as the order would no longer wait.
    order.state |= (m_saidItWaits ? ORDER_PREORDER : 0u) | (m_ticket.AsksUser() ? ORDER_ISASKED : 0u);
    // Points to a local, valid until Tell returns. Messages run meanwhile and a second Submit can
    // begin inside the first; it finds the outer order here and puts it back when it is done.
    auto* earlier = std::exchange(m_sending, &order);
    WindowGuard alive(this);
    SetStatus({});
    bool isTaken = Tell(m_options.addsToBucket ? ActionAddToBucket : ActionSendOrder, reinterpret_cast<LPARAM>(&order));
    if (!alive)
        return;
    m_sending = earlier;
    // The owner got a pointer to this very order, so what became of it can be read from it now.
    auto outcome = order.GetOutcome();
    if (m_options.addsToBucket) {
        SetStatus(isTaken ? Text(text::Added, CTradeFormatUtil::FormatOrder(order)) : "", Tone::Plain);
        if (isTaken)
            m_ticket.Leave(order), NoteBegun(), SendPress::NoteStored();
        // The bucket answers only yes or no, which is translated here so that Answer below serves
        // both ways.
        outcome = isTaken ? OrderOutcome::Accepted : OrderOutcome::Refused;
    } else if (!m_ticket.IsOvertaken(order)) {
        ShowOutcome(order);
    }
    bool isOther = m_ticket.Answer(order, outcome);
    m_status.Renew(m_ticket.GetOrder().account);
    if (!isOther)
        return ShowChoices(); // a number that is just being typed stays
    NoteReplaced(*this);
    ShowNumbers();
}

void COrderForm::ShowOutcome(const COrder& order)
{
    // The status gets the account now on the ticket beside the order, since the user may have
    // changed it after sending.
    m_status.Tell(order, m_ticket.GetOrder().account);
    InvalidateRect(m_statusRect);
}

void COrderForm::OnOrderAnswered(const COrder& order)
{
    // An unclear order is settled later, and a refusal can prove wrong.
    if ((m_sending && m_ticket.IsLast(order)) || m_status.Follows(order))
        ShowOutcome(order);
}

void COrderForm::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    auto notice = DataNotify::FromMessage(kind, payload);
    if (notice.GetExchange() || notice.AsExchSymbolChange())
        DropEndedSymbol();
    // Fetched after DropEndedSymbol, which may just have emptied the product.
    auto* key = GetKey();
    // On BarOption2 a quote of any symbol repaints; elsewhere only one that concerns the key does.
    bool isNewPrice = key && notice.IsQuote() && (GetPage() == BarOption2 || key->IsNotifyForMe(notice));
    if (isNewPrice || notice.GetConnCode()) { // or its prices are old, or live again
        // Only marks the areas; Paint reads the prices itself, so a burst of quotes ends in few
        // repaints.
        InvalidateRect(m_quoteRect);
        InvalidateRect(m_statusRect); // an estimate at the market
    }
}

// A contract leaves the list of symbols after its last day.
void COrderForm::DropEndedSymbol()
{
    // A copy, because SetSymbol empties the ticket's order while the message still needs the old
    // symbol.
    auto order = m_ticket.GetOrder();
    if (order.symbol.IsEmpty() || order.IsListed())
        return;
    m_ticket.SetSymbol("");
    // News of an order on its way or unclear matters more and isn't overwritten.
    if (!m_sending && !m_status.IsUnclear())
        SetStatus(COrderUtil::OrderCheckErrorString(ORDER_NO_SYMBOL, order.FormatSymbolString(0)));
    ShowNumbers();
}

void COrderForm::NoticeMarketHours()
{
    bool isOtherSession = FollowClock();
    // Said only if a product is entered and the line isn't telling of an order.
    if (isOtherSession && !m_status.IsOfOrder() && !m_ticket.GetOrder().symbol.IsEmpty())
        SetStatus(Text(text::OtherSession, CTradeFormatUtil::GetTradeTypeString(m_ticket.Get(OrderTicket::Session))));
    // FollowDay comes first so that it runs each time, even when the session has changed.
    if (m_ticket.FollowDay() || isOtherSession) {
        ShowNumbers();
        // Compares with what ShowChoices showed last. The timer comes every second, and without
        // this test the form would be laid out and repainted each time.
        NoteReplaced(*this); // its fields may have moved
    } else if (WillWait() != m_willWait || HasContractEnded(m_ticket.GetOrder(), GetKey()) != m_hasEnded) {
        ShowChoices();
    }
}

LRESULT COrderForm::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT:
        return Paint(), 0;
    case WM_ERASEBKGND:
        // Paint fills the whole area itself; erasing before it would flicker.
        return TRUE;
    case WM_SIZE:
        // CreateEx already sends WM_SIZE, before the controls have windows that could be moved.
        if (m_send.m_hWnd)
            LayOut();
        return 0;
    case WM_DESTROY:
        // The last chance to keep an unfinished order, while the form's members are still whole.
        KeepOrder();
        return CWnd::WindowProc(message, wParam, lParam);
    case WM_LBUTTONDOWN:
        return OnQuoteClick({ LOWORD(lParam), HIWORD(lParam) }), 0;
    case WM_TIMER:
        return NoticeMarketHours(), 0;
    case WM_RW_NOTIFY:
        return OnQuoteNotice(wParam, lParam), 0;
    case WM_TRADE_ACTION:
        if (static_cast<int>(wParam) == ActionConnectionChanged)
            Refresh();
        else if (static_cast<int>(wParam) == ActionAccountChanged
            && m_ticket.OnWindowTurned(*reinterpret_cast<const TradeAccountChange*>(lParam)))
            ShowAccount();
        return 0;
    case WM_ORDER_LEAVES:
        // Only for the order that this form is sending. wParam points to a variable of the sender,
        // which learns whether the focus is still in this form; for other orders it stays
        // untouched.
        if (auto& order = *reinterpret_cast<const COrder*>(lParam); m_sending && m_sending->CID == order.CID) {
            m_ticket.Leave(order);
            m_ticket.ConfirmClient(order);
            NoteBegun();
            SetStatus(Text(text::Sending), Tone::Dim);
            *reinterpret_cast<NextStep*>(wParam) = IsChild(GetFocus()) ? NextStep::TypesOn : NextStep::GoesOn;
        }
        return 0;
    case WM_TRADE_ORDERS_CHANGED:
        m_status.Renew(m_ticket.GetOrder().account);
        InvalidateRect(m_statusRect);
        return 0;
    case WM_ORDER_NOTICE:
        if (wParam == NoticeOrderAnswered)
            OnOrderAnswered(*reinterpret_cast<COrderArray*>(lParam)->GetAt(0));
        return 0;
    default:
        return CWnd::WindowProc(message, wParam, lParam);
    }
}

void COrderForm::DropStatus()
{
    m_status.Drop();
    InvalidateRect(m_statusRect);
}

void COrderForm::ShowAll()
{
    auto& order = m_ticket.GetOrder();
    // The one place among the Show methods that writes the product field; the others leave typed
    // text alone.
    m_symbol.SetText(EntryCodeOf(COrderUtil::GetQuoteSymbol(order), order.market));
    ShowNumbers();
    NoteBegun();
}

void COrderForm::ShowNumbers()
{
    // Three cases: without a price field the entry is fixed and shows how the order's price reads;
    // with one it shows the entered price, or nothing.
    auto price = m_ticket.HasPriceField() ? m_ticket.GetPrice() : std::nullopt;
    m_price.Fix(!m_ticket.HasPriceField());
    m_price.SetText(!m_ticket.HasPriceField() ? CTradeFormatUtil::FormatPrice(m_ticket.GetOrder())
            : price                           ? m_ticket.FormatPrice(*price)
                                              : CString());
    m_quantity.SetText(m_ticket.GetUnits() ? COrderUtil::FormatPrice(*m_ticket.GetUnits()) : "");
    ShowChoices();
}

void COrderForm::ShowChoices()
{
    auto& order = m_ticket.GetOrder();
    std::vector<FormChoice> pages;
    for (int page : m_options.pages)
        pages.push_back({ page, Text(PageNames[page]) });
    m_pages.Set(pages, GetPage());
    m_ticket.ShowAccounts(m_account);
    for (std::size_t term = 0; term < m_terms.size(); ++term) {
        // With nothing to choose it keeps its place.
        m_terms[term].Show(m_ticket.HasTerm(static_cast<Term>(term)));
        m_terms[term].Set(m_ticket.GetChoices(static_cast<Term>(term)), m_ticket.Get(static_cast<Term>(term)));
    }

    // Nobody knows the code of an option, and its name needs the room.
    bool hasLegs = GetPage() == BarOption2 || (GetPage() == BarOption && m_options.shape != Shape::KeyboardRow);
    m_symbol.Show(!hasLegs);
    m_symbol.SetNote(order.symbol.IsEmpty() ? "" : order.FormatSymbolString(0));
    m_legs.Show(hasLegs);
    m_legs.Set(!order.symbol.IsEmpty() ? DescribeBriefly(order)
                                       : Text(order.HasTwoLegs() ? text::ChooseLegs : text::ChooseContract));
    m_quantity.SetNote(m_ticket.GetUnitName());
    m_willWait = WillWait();
    // Can only be withdrawn here: if the order stops waiting and later waits again, the user has
    // to be told anew.
    m_saidItWaits = m_saidItWaits && m_willWait;
    m_hasEnded = HasContractEnded(order, GetKey());
    auto sendText = m_options.addsToBucket
        ? Text(text::AddToBucket)
        : Text(m_willWait ? text::ReserveSide : text::SendSide, CTradeFormatUtil::FormatBSString(order.side));
    // No login is offered while the form is disabled.
    auto login = m_isEnabled ? m_ticket.GetLoginOffer() : CString();
    m_send.Set(login.IsEmpty() ? sendText : login, CFormButton::Face::Filled,
        ToneOfSide(login.IsEmpty() ? order.side : GX_BS_NONE));
    // The button stays usable for a login even though no order can be sent.
    m_send.EnableWindow(CanDeal() || !login.IsEmpty());
    m_links[QuotaLink].Show(m_options.showsLinks && GetPage() == BarStock);
    m_links[SettingsLink].Show(m_options.showsLinks);
    m_links[SafetyLink].Show(m_options.showsLinks);
    // Which controls are shown and how wide they are may have changed above.
    LayOut();
}

void COrderForm::SetStatus(const CString& text, Tone tone)
{
    m_status.Set(text, tone);
    InvalidateRect(m_statusRect);
}

CSize COrderForm::GetBarSize(int width)
{
    // Matches LayOutLines in a bar: the band and a gap are 34 + 3, then come two lines of fields
    // with a gap of 3 each, then one line for quotes and one for messages at 24 each.
    constexpr int TwoLines = 2 * (CFormControl::Height + LineGap + LineHeight);
    return width < NarrowestRow ? CSize(NarrowestBar, BandHeight + LineGap + TwoLines) : CSize(NarrowestRow, 110);
}

std::vector<COrderForm::Place> COrderForm::GetPlaces()
{
    // The most that LayOutRow may take from a field. A price that is cut off could be misread, so
    // it gives nothing.
    constexpr int NameGive = 42, SideGive = 12, QuantityGive = 12; // never the price
    int buttons = m_options.shape == Shape::KeyboardRow ? 0 : 50;
    auto term = [&](Term which, text::Id caption, int give = 0) {
        return Place { &m_terms[which], Text(caption), m_terms[which].GetNaturalWidth(), give };
    };
    // The order is that on the screen and that of Tab. The price type must stand directly before
    // the price: LayOutUpright puts both on one line, and the shared caption lets LayOutRow label
    // them once.
    std::vector<Place> places { { &m_symbol, Text(text::Product), 150, NameGive },
        { &m_legs, Text(text::Product), GetPage() == BarOption2 ? 300 : 200, NameGive },
        term(OrderTicket::Session, text::Session), term(OrderTicket::OrderType, text::Kind),
        term(OrderTicket::Offset, text::Offset), term(OrderTicket::Settlement, text::Settlement),
        term(OrderTicket::Side, text::Side, SideGive), term(OrderTicket::Method, text::Method),
        term(OrderTicket::PriceType, text::Price), { &m_price, Text(text::Price), 80 + buttons },
        { &m_quantity, Text(m_ticket.GetOrder().amountMode ? text::Amount : text::Quantity), 74 + buttons,
            QuantityGive },
        term(OrderTicket::Condition, text::Condition) };
    std::erase_if(places, [](auto& place) { return !place.control->IsShown(); });
    return places;
}

void COrderForm::LayOut()
{
    CRect area;
    GetClientRect(&area);
    m_labels.clear();
    bool isUpright = m_options.shape == Shape::Upright;
    // LayOutLines reads from this whether it fills a bar or an upright form, so it comes first.
    m_pages.Show(!isUpright);
    // The preferred layout answers false when the area is too small; LayOutLines then places every
    // field again.
    if (isUpright ? !LayOutUpright(area) : !LayOutRow(area))
        LayOutLines(area);
    Invalidate();
}

// The links and tabs give way to the account, whose last digits tell it from others.
void COrderForm::LayOutBand(const CRect& area)
{
    constexpr int LinkWidth = 62, LeastAccount = 148;
    m_bandRect = { 0, 0, area.right, BandHeight };
    // The tabs shrink so that the account keeps 148. In an area 640 wide, right is 634 and tabs of
    // 500 get 634 - 20 - 148 = 466; the account begins at 486 and has the 148 up to right.
    int right = area.right - Gap, tabsWidth = std::min(m_pages.GetNaturalWidth(), right - 2 * Margin - LeastAccount),
        left = tabsWidth + 2 * Margin;
    m_pages.MoveWindow(Gap / 2, 0, tabsWidth, BandHeight);
    int accountWidth = std::clamp(right - left, 0, m_account.GetNaturalWidth());
    m_account.MoveWindow(left, 4, accountWidth, BandHeight - 8);
    for (auto link = m_links.rbegin(); link != m_links.rend(); ++link) {
        // A hidden link, or one that would cover the account, gets no width and the next one takes
        // its place. Coming from the last, the quota link is the first to give way.
        int width = link->IsShown() && right - LinkWidth >= left + accountWidth ? LinkWidth : 0;
        link->MoveWindow(right -= width, 0, width, BandHeight);
    }
}

std::vector<COrderForm::Place> COrderForm::GetPlacesWithButtons()
{
    constexpr int SendWidth = 92, SendGive = 20, ClearGive = 10;
    auto places = GetPlaces();
    places.insert(places.end(), { { &m_send, {}, SendWidth, SendGive }, { &m_clear, {}, ClearWidth, ClearGive } });
    return places;
}

bool COrderForm::LayOutRow(const CRect& area)
{
    constexpr int MostGrowth = 24;
    LayOutBand(area);
    auto places = GetPlacesWithButtons();
    // One gap is added because the loop counts a gap after each place, and the last needs none.
    int spare = area.Width() - 2 * Margin + Gap;
    for (auto& place : places)
        spare -= place.width + Gap;
    // Runs from the right, so Clear gives first. If 35 are missing, Clear gives 10, the send
    // button 20 and the quantity 5, and the product keeps its width.
    for (auto& place : places | std::views::reverse) { // the name at last
        int less = std::clamp(-spare, 0, place.give);
        place.width -= less;
        spare += less;
    }
    // The band is in place by now, and LayOutLines builds on it.
    if (spare < 0 || area.Width() < NarrowestRow)
        return false;
    // The product takes what it needs first, then the numbers and the button.
    auto grow = [&](Place& place, int most) {
        int more = std::min(spare, most);
        place.width += more;
        spare -= more;
    };
    grow(places.front(), GetPage() == BarOption2 ? 100 : GetPage() == BarOption || GetPage() == BarFutures2 ? 130 : 50);
    int x = Margin, top = BandHeight + OrderCaptionHeight;
    for (auto& place : places) {
        if (place.control == &m_price || place.control == &m_quantity || place.control == &m_send)
            grow(place, MostGrowth);
        place.control->MoveWindow(x, top, place.width, CFormControl::Height);
        // Neighbours with the same caption, the price type and the price, share the label of the
        // first.
        if (m_labels.empty() || m_labels.back().text != place.caption)
            m_labels.push_back({ place.caption, { x + 2, BandHeight + 1, x + place.width + Gap, top } });
        x += place.width + Gap;
    }
    top += CFormControl::Height + 2;
    // As wide as the quotes that there are, and the messages get the rest: five quotes take 520,
    // none leaves the line to them.
    m_quoteRect
        = { Margin + 2, top, Margin + 2 + static_cast<int>(GetQuoteFields().size()) * QuoteWidth, top + LineHeight };
    m_statusRect = { m_quoteRect.right, top, area.right - Margin, top + LineHeight };
    return true;
}

bool COrderForm::LayOutUpright(const CRect& area)
{
    constexpr int RowStep = CFormControl::Height + Gap, SendHeight = 36, WideClear = 70;
    int left = Margin + UprightLabelWidth, width = area.right - Margin - left;
    m_bandRect = { 0, 0, area.right, RowStep + Gap };
    m_account.MoveWindow(Margin, Gap, area.Width() - 2 * Margin, CFormControl::Height);
    int y = m_bandRect.bottom + Margin;
    for (auto& place : GetPlaces()) {
        bool isWide = place.control == &m_legs && GetPage() == BarOption2;
        int x = isWide ? Margin : left, own = isWide ? width + UprightLabelWidth : width;
        // Goes back up by one row to stand beside the price type, which was placed just before and
        // took only its natural width.
        bool sharesLine = place.control == &m_price && m_terms[OrderTicket::PriceType].IsShown();
        if (sharesLine) {
            int taken = m_terms[OrderTicket::PriceType].GetNaturalWidth() + Gap;
            y -= RowStep;
            x += taken;
            own -= taken;
        } else if (!isWide) {
            m_labels.push_back({ place.caption, { Margin + 2, y, left, y + CFormControl::Height } });
        }
        place.control->MoveWindow(
            x, y, place.control == &m_terms[OrderTicket::PriceType] ? place.width : own, CFormControl::Height);
        y += RowStep;
    }
    m_quoteRect = { Margin + 2, y, area.right - Margin, y + 2 * LineHeight };
    y = m_quoteRect.bottom + Gap;
    m_send.MoveWindow(Margin, y, area.Width() - 2 * Margin - WideClear - Gap, SendHeight);
    m_clear.MoveWindow(area.right - Margin - WideClear, y, WideClear, SendHeight);
    m_statusRect = { Margin + 2, y + SendHeight + Gap, area.right - Margin, area.bottom };
    // False if not even one line for messages fits below the buttons.
    return m_statusRect.top + LineHeight <= area.bottom;
}

// Upright in a low window, or in a narrow bar: as many fields beside one another as fit, without captions, and lower
// ones before the button or the line for messages is cut off. In a bar the price begins the second line, so that no
// choice moves a field to another one.
void COrderForm::LayOutLines(const CRect& area)
{
    constexpr int Edge = Margin / 2, LeastHeight = 22;
    bool isBar = m_pages.IsShown();
    int room = area.Width() - 2 * Edge + Gap;
    auto places = GetPlacesWithButtons();
    // The first place with this caption is the price type if it is shown, else the price, so the
    // pair moves to the second line together.
    auto price = std::ranges::find(places, Text(text::Price), &Place::caption);
    std::vector<std::span<Place>> fieldLines;
    for (std::span rest(places); !rest.empty(); rest = rest.subspan(fieldLines.back().size())) {
        std::size_t count = 0;
        auto isFull = [&](int left) { return rest[count].width + Gap > left || (isBar && &rest[count] == &*price); };
        // A line takes at least one field, even one that is too wide; otherwise the outer loop
        // would never end.
        for (int left = room; count < rest.size() && (count == 0 || !isFull(left)); ++count)
            left -= rest[count].width + Gap;
        fieldLines.push_back(rest.first(count));
    }
    int lineCount = static_cast<int>(fieldLines.size()) + !isBar; // with that of the account
    // Shares out the height that is left after the band and one line of text. An upright form 150
    // high with four lines of fields and the account: (150 - 6 - 24) / 5 - 3 = 21, which is raised
    // to 22.
    int wanted = (area.Height() - (isBar ? BandHeight + LineGap : Gap) - LineHeight) / lineCount - LineGap;
    int height = std::clamp(wanted, LeastHeight, CFormControl::Height);

    m_labels.clear();
    if (!isBar) {
        m_bandRect = { 0, 0, area.right, height + Gap };
        m_account.MoveWindow(Edge, LineGap, area.Width() - 2 * Edge, height);
    }
    // In a bar the band's rectangle is the one that LayOutBand set during the failed LayOutRow.
    int y = m_bandRect.bottom + LineGap;
    for (auto& line : fieldLines) {
        int x = Edge, spare = room, count = static_cast<int>(line.size());
        for (auto& place : line)
            spare -= place.width + Gap;
        for (auto& place : line) {
            // Dividing what is left by the fields that are left loses nothing to rounding: 10 over
            // three fields gives 3, 3 and 4.
            int more = std::max(0, spare) / count--;
            spare -= more;
            place.control->MoveWindow(x, y, place.width + more, height);
            x += place.width + more + Gap;
        }
        y += height + LineGap;
    }

    // Three lines give two to the quotes and one to messages, two give one each. With a single
    // line both get the same rectangle, and GetShownQuotes makes way for a message.
    int lines = std::clamp((area.bottom - y) / LineHeight, 1, 3);
    m_quoteRect = { Margin, y, area.right - Edge, y + std::max(1, lines - 1) * LineHeight };
    m_statusRect = m_quoteRect;
    if (lines > 1)
        m_statusRect.OffsetRect(0, m_quoteRect.Height());
}

std::vector<int> COrderForm::GetQuoteFields() const
{
    using namespace market;
    auto& setting = *DealMgr()->GetTradeSetting()->GetTPSettingType(m_ticket.GetOrder().market);
    if (!m_options.showsQuote || !setting.GetShowBarRTPrice() || !GetKey())
        return {};
    // Without limits for the day, or for two legs, only the last price, bid and ask are shown. The
    // count also sets the width of the quotes in LayOutRow.
    if (m_ticket.GetOrder().HasTwoLegs() || !COrderUtil::GetFieldPrice(GetKey(), FieldUpLimit))
        return { FieldPrice, FieldBid, FieldAsk };
    return { FieldPrice, FieldBid, FieldAsk, FieldUpLimit, FieldDownLimit };
}

CRect COrderForm::GetQuoteRect(int index) const
{
    int line = m_options.shape == Shape::Upright ? index / QuotesInUprightLine : 0;
    return { m_quoteRect.TopLeft() + CSize((index - line * QuotesInUprightLine) * QuoteWidth, line * LineHeight),
        CSize(QuoteWidth, LineHeight) };
}

std::vector<std::pair<int, CRect>> COrderForm::GetShownQuotes() const
{
    std::vector<std::pair<int, CRect>> shown;
    // On a shared line a message, or the note that the contract has ended, takes the place of the
    // quotes.
    if (SharesLine() && (m_hasEnded || !m_status.GetNote().text.IsEmpty()))
        return shown;
    for (int field : GetQuoteFields()) {
        auto rect = GetQuoteRect(static_cast<int>(shown.size()));
        // What doesn't fit in the height is left out, for the mouse as well as for the eye.
        if (rect.bottom > m_quoteRect.bottom)
            break;
        shown.emplace_back(field, rect);
    }
    return shown;
}

COLORREF COrderForm::GetBackAt(CPoint point) const
{
    auto& look = GetLook();
    auto tone = ToneOfSide(m_ticket.GetOrder().side);
    if (m_bandRect.PtInRect(point))
        return look.band;
    // Outside the band the background is tinted with the color of the side, if one is chosen.
    return tone == Tone::Plain ? look.back : Blend(look.back, look.TextOf(tone), 8);
}

void COrderForm::PaintQuotes(CDC& dc)
{
    constexpr int CaptionWidth = 29;
    auto& look = GetLook();
    // Without a reference, as with two legs, the prices stay plain.
    auto reference = m_ticket.GetOrder().HasTwoLegs() ? std::nullopt : m_ticket.GetQuote(market::FieldReference);
    for (auto [field, rect] : GetShownQuotes()) {
        auto price = m_ticket.GetQuote(field);
        // Prices that aren't live are dimmed whatever their value, so that nobody takes them for
        // current ones.
        auto tone = !AreQuotesLive()                       ? Tone::Dim
            : !price || !reference || *price == *reference ? Tone::Plain
            : *price > *reference                          ? Tone::Buy
                                                           : Tone::Sell;
        DrawFormText(dc, Text(CaptionOfQuote(field)), rect, look.dim, FormFont::Small);
        // The rectangle is a copy, so moving its edge doesn't shift the place that can be clicked.
        rect.left += CaptionWidth;
        auto text = price ? m_ticket.FormatPrice(*price) : CString("--");
        if (price && field == market::FieldPrice)
            text += GetPriceAgeMark(*GetKey());
        DrawFormText(dc, text, rect, look.TextOf(tone), FormFont::Strong);
    }
}

void COrderForm::Paint()
{
    CPaintDC dc(this);
    auto& look = GetLook();
    CRect area;
    GetClientRect(&area);
    // The bottom edge no longer belongs to the band for PtInRect, so this point yields the color
    // of the area below it.
    dc.FillSolidRect(area, GetBackAt({ 0, m_bandRect.bottom }));
    dc.FillSolidRect(m_bandRect, look.band);
    bool isUpright = m_options.shape == Shape::Upright;
    for (auto& label : m_labels)
        DrawFormText(dc, label.text, label.rect, look.dim, isUpright ? FormFont::Normal : FormFont::Small);
    auto [status, tone] = m_status.GetNote();
    // Kept before the estimate is written into status, because the test for the waiting note below
    // asks whether there was a message.
    bool isFree = status.IsEmpty();
    PaintQuotes(dc);

    auto& order = m_ticket.GetOrder();
    auto color = look.TextOf(tone);
    // The estimate appears only when there is no message and the line isn't shared with the
    // quotes.
    if (auto amount = isFree && !SharesLine() ? EstimateAmount(order, GetKey()) : std::nullopt) {
        status = GetAmountCaption(order) + "  " + FormatAmount(order, *amount);
        color = look.text;
    }
    if (((m_willWait && !SharesLine()) || m_hasEnded) && isFree) { // else the button says that it waits
        // The end of the contract replaces the estimate; the note on waiting goes in front of it.
        status = m_hasEnded ? COrderUtil::OrderCheckErrorString(ORDER_CONTRACT_ENDED)
                            : DescribeWait(order) + "  " + status;
        color = look.warning;
    }
    // Only the upright form has room for several lines, as its rectangle can reach down to the
    // lower edge.
    DrawFormText(dc, status, m_statusRect, color, FormFont::Normal, isUpright ? DT_WORDBREAK : DT_LEFT);
}
