#include "libs/orders/forms/OrderForm.h"

#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/forms/SymbolDialogs.h"
#include "libs/orders/OrderGate.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/TradingHours.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/RwProxy.h"
#include "platform/base/clock.h"
#include "platform/dlg/navigation.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/hand.h"
#include "platform/win/keyboardstays.h"

namespace text = trade_text;
using Term = OrderTicket::Term;
using text::Text;

namespace {

enum Link { QuotaLink, SettingsLink, SafetyLink };
constexpr int Margin = 10, Gap = 6, BandHeight = 34, OrderCaptionHeight = 18, LineHeight = 24, QuoteWidth = 104;
constexpr int UprightLabelWidth = 66, QuotesInUprightLine = 3;
constexpr UINT_PTR HoursTimer = 1;
constexpr UINT HoursTimerMs = 1000;

constexpr text::Id PageNames[BarTypeCount] = { text::Stock, text::Futures, text::Futures2, text::Option, text::Option2,
    text::Emerging, text::Overseas, text::OddLot };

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

// Some brokers hand out futures accounts only after a login of their own, which the send button then offers.
constexpr auto LogInToFutures = static_cast<text::Id>(45157);

bool LacksFuturesLogin(const OrderTicket& ticket)
{
    auto& order = ticket.GetOrder();
    if (AccountKindOf(order.market) != GX_ACCOUNT_FUTOPT || !DealMgr()->IsConnected(order.TSID))
        return false;
    auto client = ticket.FindClient();
    auto isHis = [&](auto* account) { return client.IsEmpty() || client == account->uid; };
    return std::ranges::none_of(ticket.GetAccounts(), isHis);
}

// The second leg without the words that it shares with the first, so that both strikes fit.
CString DescribeBriefly(COrder order)
{
    auto &first = order.symbolName.Std(), &second = order.legSymbolName.Std();
    auto at = static_cast<std::size_t>(std::ranges::mismatch(first, second).in2 - second.begin());
    auto isAlphanumeric = [&](std::size_t i) { return std::isalnum(static_cast<unsigned char>(second[i])); };
    while (at > 0 && ((second[at] & 0xC0) == 0x80 || (isAlphanumeric(at) && isAlphanumeric(at - 1))))
        --at;
    order.legSymbolName = second.substr(at);
    return DescribeProduct(order);
}

}

COrderForm::COrderForm(const TradePlace& place)
    : m_place(place)
    , m_ticket(place, AccountChoice::Use::Form)
{
}

BOOL COrderForm::Create(CWnd& holder, const CString& tsid, int barType, const Options& options)
{
    m_options = options;
    m_tsid = tsid;
    if (!CreateEx(WS_EX_CONTROLPARENT | WS_EX_KEEPSCLEAR, AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW), "",
            WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), &holder, 1))
        return FALSE;
    CreateFields();
    CreateButtons();
    StockMgr()->AddNotifyWnd(m_hWnd);
    DealMgr()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    if (auto* center = DealMgr()->GetTradeCenter())
        center->AddNotifyWnd(m_hWnd);
    SetTimer(HoursTimer, HoursTimerMs);
    int usual = FindOwnPage(barType);
    return ShowPage(GetLastPages().Find().value_or(usual), true) || ShowPage(usual, true) || ShowPage(barType, true);
}

// Whoever comes into the form begins with its symbol, where no arrow key turns the account or a term. All of them are
// reached by its own Tab.
void COrderForm::CreateFields()
{
    m_pages.Create(*this, PagesId, false);
    m_pages.SetFace(CChoiceBox::Face::Tabs);
    m_pages.onChoice = [this](int page) { ChoosePage(page); };
    m_account.Create(*this, AccountId, false);
    m_account.onChoice = [this](int choice) { OnAccount(choice); };
    m_account.onEmpty = [this] {
        if (!DealMgr()->IsConnected(m_tsid))
            Tell(ActionAccountDialog);
    };
    for (UINT term = 0; term < m_terms.size(); ++term) {
        m_terms[term].Create(*this, FirstTermId + term, false);
        m_terms[term].onChoice = [this, term](int value) { Choose(static_cast<Term>(term), value); };
    }
    m_terms[OrderTicket::Side].SetFace(CChoiceBox::Face::Segments);

    m_symbol.onEdit = [this] { OnSymbolTyped(); };
    m_symbol.onMore = [this] { OnSearch(); };
    m_price.onEdit = [this] { m_ticket.SetPrice(m_price.GetNumber()), OnNumberTyped(); };
    m_price.onStep = [this](int ticks) { m_ticket.StepPrice(ticks), NoteEntry(), ShowNumbers(); };
    m_price.onMore = [this] { OnPriceMenu(); };
    m_quantity.onEdit = [this] { m_ticket.SetUnits(m_quantity.GetNumber()), OnNumberTyped(); };
    m_quantity.onStep = [this](int steps) { m_ticket.StepUnits(steps), NoteEntry(), ShowNumbers(); };
    m_quantity.onMore = [this] { OnQuantityMenu(); };
    for (auto [entry, id] : { std::pair(&m_symbol, SymbolId), { &m_price, PriceId }, { &m_quantity, QuantityId } }) {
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
    m_send.onClick = [this] {
        if (!LacksFuturesLogin(m_ticket))
            return Submit();
        auto client = m_ticket.FindClient();
        Tell(ActionAccountDialog, reinterpret_cast<LPARAM>(client.GetString()));
    };
    m_clear.Create(*this, ClearId);
    m_clear.Set(Text(text::Clear));
    m_clear.onClick = [this] {
        ShowPage(GetPage(), true);
        FocusFirstGap(); // he types the next code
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
    m_links[SettingsLink].onClick = [this] { Tell(ActionOpenSettings, TRUE); };
    m_links[SafetyLink].onClick = [this] { Tell(ActionOpenSettings, FALSE); };
}

// Prepared orders may leave on another day.
bool COrderForm::FollowClock()
{
    return m_ticket.FollowClock(m_options.addsToBucket);
}

// A new order begins in the session that is open.
void COrderForm::ResetTicket(int barType)
{
    m_ticket.Reset(barType, m_tsid);
    if (barType == BarStock && GetStockPage() == BarStock && CountsShares())
        m_ticket.SetSession(GX_TT_INTRADAYODD);
    KeepPage();
    FollowClock();
    m_typing.NotePage(false);
}

void COrderForm::KeepPage(bool isChosen) const
{
    if (!m_ticket.IsOfLastUser())
        GetLastPages().Keep(GetPage(), m_ticket.GetOrder(), isChosen);
}

void COrderForm::KeepOrder()
{
    bool isOnItsWay = m_sending && !m_sending->isFollowed && !m_sending->isEdited;
    ClearWhatHasLeft();
    if (isOnItsWay) // another click must not repeat it
        m_ticket.EmptyUnits();
    m_ticket.Keep(m_options.window);
}

void COrderForm::TakeKeptOrder()
{
    if (!m_ticket.TakeKept(m_options.window))
        return;
    KeepPage();
    FollowClock();
    ShowAll();
}

void COrderForm::TurnTicket(int barType)
{
    auto begun = m_ticket.GetEntry();
    ResetTicket(barType);
    NoteTurnFrom(begun.order);
    m_ticket.TurnFrom(begun);
}

// Whoever has counted shares may go on so, without having seen where a symbol has led him.
void COrderForm::NoteTurnFrom(const COrder& last)
{
    auto& order = m_ticket.GetOrder();
    bool hasCountedShares = last.market == GX_DEAL_OVERSEAS || CountsShares();
    m_typing.NotePage(hasCountedShares && AccountKindOf(order.market) == GX_ACCOUNT_STOCK && !order.IsInShares());
}

LRESULT COrderForm::Tell(TradeAction action, LPARAM payload)
{
    auto* owner = GetParent()->GetOwner();
    return owner ? owner->SendMessage(WM_TRADE_ACTION, static_cast<WPARAM>(action), payload) : 0;
}

void COrderForm::SetOptions(const Options& options)
{
    bool isOther = options.addsToBucket != m_options.addsToBucket;
    if (isOther)
        m_press.NoteTurned();
    m_options = options;
    if (isOther && !m_sending && FollowClock())
        ShowNumbers();
    if (!ShowPage(GetPage(), false) && !m_options.pages.empty())
        ShowPage(m_options.pages.front(), true);
    ShowChoices();
    if (isOther)
        m_saidItWaits = m_willWait; // its button says so from now on
}

BOOL COrderForm::ShowPage(int barType, bool resets)
{
    if (!std::ranges::count(m_options.pages, barType))
        return FALSE;
    bool isOther = barType != GetPage();
    if (!isOther && !resets)
        return TRUE;
    if (isOther) {
        KeepOrder();
        m_press.NoteTurned();
    }
    resets ? ResetTicket(barType) : TurnTicket(barType);
    SetStatus(barType == BarOddLot ? Text(text::OddLotHint) : "", Tone::Dim);
    ShowAll();
    if (isOther && resets)
        TakeKeptOrder();
    return TRUE;
}

BOOL COrderForm::SetOrder(const COrder* order, BOOL takesFocus, int priceRule)
{
    if (!order || !m_ticket.Fits(*order))
        return FALSE;
    ClearWhatHasLeft();
    m_ticket.Take(*order, priceRule == PriceFromQuote);
    FollowClock();
    KeepPage();
    SetStatus({});
    ShowAll();
    if (!order->HasLimitPrice())
        m_typing.NoteChoice(OrderTicket::PriceType, true);
    bool isOnlySeen = order->side == GX_BS_NONE && priceRule == PriceFromQuote;
    if (order->market == GX_DEAL_STOCK && !isOnlySeen) // whoever clicks its price knows that it is traded in lots
        m_typing.NoteLots();
    if (isOnlySeen || !IsLedByUser()) // it follows a look, or another program, and nobody has read it yet
        m_press.NoteTurned();
    else
        m_press.NoteFilledIn();
    if (takesFocus || GetFocus() == &m_send)
        FocusFirstGap();
    return TRUE;
}

BOOL COrderForm::LoadOrder(const COrder* order, BOOL takesFocus)
{
    return SetOrder(order, takesFocus, CTradeUtility::GetPriceRuleOpt(order));
}

void COrderForm::EnableDeal(const char* tsid, BOOL enable, int)
{
    m_isEnabled = enable;
    if (tsid && *tsid && m_tsid != tsid) {
        KeepOrder();
        m_tsid = tsid;
        ResetTicket(GetPage());
        ShowAll();
        TakeKeptOrder();
        m_press.NoteTurned();
    }
    Refresh();
}

// Who signs in or out changes the account alone, but the next user of the program sees nothing of the last.
void COrderForm::Refresh()
{
    auto shown = m_ticket.GetOrder().GetXML();
    bool isNextUser = m_ticket.IsOfLastUser();
    if (!isNextUser)
        m_ticket.ShowChosenAccount();
    else if (m_ticket.GetOrder().market != GX_DEAL_STOCK || !ShowPage(FindOwnPage(BarStock), true))
        ResetTicket(GetPage());
    if (isNextUser || m_ticket.GetOrder().account.IsEmpty()) {
        m_status = {};
        InvalidateRect(m_statusRect);
    }
    if (isNextUser)
        ShowAll();
    bool isOther = FollowClock();
    if (m_ticket.FollowDefaults() || isOther)
        ShowNumbers();
    ShowChoices();
    if (m_ticket.GetOrder().GetXML() != shown) // somebody beside him has saved his settings, or signed in
        m_press.NoteTurned();
}

bool COrderForm::CanDeal() const
{
    return m_isEnabled && DealMgr()->IsConnected(m_tsid) && !m_ticket.GetAccounts().empty();
}

void COrderForm::ChoosePage(int barType)
{
    bool beginsWithCode = m_typing.BeginsWithCode();
    if (!ShowPage(barType, false))
        return;
    KeepPage(true);
    m_typing.NotePage(false); // he knows where he is
    if (beginsWithCode && m_ticket.GetOrder().symbol.IsEmpty()) // the side is that of the last order
        m_ticket.ClearAfterSend();
    ShowNumbers();
    FocusFirstGap();
    if (beginsWithCode) // though the last one stands there still
        m_typing.AwaitCode();
    if (onPageChosen)
        onPageChosen();
}

void COrderForm::OnAccount(int choice)
{
    if (m_ticket.ChooseAccount(choice, *this))
        ShowAccount();
}

void COrderForm::ShowAccount()
{
    m_status.TurnTo(m_ticket.GetOrder().account);
    ShowChoices();
}

void COrderForm::OnAccountElsewhere(const TradeAccountChange& change)
{
    if (m_ticket.FollowChoice(change, *this))
        ShowAccount();
}

void COrderForm::Choose(Term term, int value)
{
    if (term == OrderTicket::Side) { // by another term he doesn't mean to turn it
        if (m_typing.ShowsLastNumbers())
            ClearWhatHasLeft();
        m_typing.NoteBeforeSide(m_ticket.GetEntry());
    }
    m_ticket.Set(term, value, m_typing.ShowsLastNumbers());
    KeepPage();
    NoteEdit();
    SetStatus({});
    ShowNumbers();
    m_typing.NoteChoice(term, !m_ticket.GetOrder().symbol.IsEmpty());
    if (term == OrderTicket::Session)
        m_saidItWaits = m_willWait;
}

// Stocks have two.
int COrderForm::FindOwnPage(int page) const
{
    return page == BarStock ? GetStockPage() : page;
}

void COrderForm::OnSymbolTyped()
{
    m_isEnteredAstray = !HasUserChosenWindow();
    // Whatever became of the last order, he counts on fields as after one that was taken.
    if (m_typing.ShowsLast() && !m_ticket.GetOrder().symbol.IsEmpty())
        m_ticket.ClearAfterSend();
    ClearWhatHasLeft();
    auto typed = m_symbol.GetText().Trim();
    auto symbol = FindTradedSymbol(typed, m_ticket.GetOrder().market);
    if (symbol && DealKindOf(*symbol) != m_ticket.GetOrder().market) {
        int page = FindOwnPage(CTradeUtility::PageOf(*symbol));
        if (DealKindOf(*symbol) != GX_DEAL_NONE && std::ranges::count(m_options.pages, page)) {
            KeepOrder();
            TurnTicket(page);
            if (onPageChosen)
                onPageChosen();
        }
    }
    if (m_ticket.GetOrder().oddFlag)
        m_typing.NotePage(true);
    bool isKnown = m_ticket.SetSymbol(symbol ? CString(symbol->id) : "");
    SetStatus({});
    ShowNumbers();
    NoteBegun();
    if (isKnown)
        AnnounceSymbol();
}

// After a click on the button a number has the keyboard still, and it may be the next code that he types there.
void COrderForm::OnNumberTyped()
{
    auto form = DescribeForTyping();
    if (!m_typing.IsCode(form)) {
        NoteEntry();
        return ShowChoices();
    }
    if (form.field == BlindTyping::Field::Quantity)
        m_ticket.EmptyUnits();
    BeginCode(form.number);
}

void COrderForm::OnSearch()
{
    auto order = m_ticket.GetOrder();
    WindowGuard alive(this);
    if (order.HasTwoLegs()) {
        int buysFirst = order.leg1Side != GX_BS_SELL, buysSecond = order.legSide == GX_BS_BUY;
        CSymbolInfoFutOpt first { order.symbol }, second { order.legSymbol };
        auto side = order.side;
        if (!CallSymbolDlgSearchM(this, order.market, buysFirst, buysSecond, side, first, second) || !alive)
            return;
        ClearWhatHasLeft();
        order = m_ticket.GetOrder(); // an answer may have cleared it meanwhile
        order.side = side;
        order.symbol = first.symbol;
        order.legSymbol = second.symbol;
        order.lastDay = 0;
        order.leg1Side = buysFirst ? GX_BS_BUY : GX_BS_SELL;
        order.legSide = buysSecond ? GX_BS_BUY : GX_BS_SELL;
        order.orderType = GX_OT_NONE; // what else was chosen stays
        order.offsetType = GX_OFFSET_AUTO; // but not what came with the last two
        order.price = 0;
        if (SetOrder(&order, TRUE, PriceFromQuote))
            AnnounceSymbol();
    } else {
        CString symbol = order.symbol.IsEmpty() ? m_symbol.GetText() : order.symbol, name;
        bool isFound = CallSymbolDlgSearch(this, order.market, symbol, name);
        if (alive && !isFound && GetFocus() == &m_symbol.GetEdit())
            m_symbol.Focus(); // so that the next code doesn't join the one that was searched for
        if (!alive || !isFound)
            return;
        if (!COrderUtil::SetSymbol(order, symbol)
            || (!m_ticket.Fits(order)
                && !ShowPage(FindOwnPage(CTradeUtility::TransTTToTradeType(order.tradeType)), false)))
            return SetStatus(COrderUtil::OrderCheckErrorString(ORDER_WRONG_MARKET, symbol));
        ClearWhatHasLeft();
        m_ticket.SetSymbol(symbol);
        SetStatus({});
        ShowAll();
        if (m_options.shape == Shape::KeyboardRow) // he may type on without having seen the search
            m_typing.AwaitCode();
        FocusFirstGap();
        AnnounceSymbol();
    }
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
    auto middle = m_ticket.GetPrice();
    if (!middle && AreQuotesLive())
        middle = m_ticket.GetQuote(market::FieldPrice);
    auto prices
        = middle ? PriceSteps(m_ticket.GetOrder(), GetKey()).Around(*middle, TicksEachSide) : std::vector<double>();
    std::vector<FormChoice> choices { { Current, Text(text::CurrentPrice) } };
    for (int index = 0; auto price : prices) {
        auto caption = m_ticket.FormatPrice(price);
        for (int field : AreQuotesLive() ? GetQuoteFields() : std::vector<int>())
            caption += m_ticket.GetQuote(field) == price ? "  " + Text(CaptionOfQuote(field)) : CString();
        choices.push_back({ index++, caption });
    }
    auto symbol = m_ticket.GetOrder().symbol;
    auto picked = PickChoice(m_price, choices, static_cast<int>(std::ranges::find(prices, middle) - prices.begin()));
    if (!picked || symbol != m_ticket.GetOrder().symbol)
        return;
    if (*picked == Current)
        m_ticket.FillCurrentPrice();
    else
        m_ticket.SetPrice(prices[*picked]);
    NoteEntry();
    ShowNumbers();
}

void COrderForm::OnQuantityMenu()
{
    std::vector<FormChoice> choices;
    for (int units : QuantityChoices(m_ticket.GetOrder()))
        choices.push_back({ units, FormatText("%d %s", units, m_ticket.GetUnitName()) });
    auto symbol = m_ticket.GetOrder().symbol;
    auto units = PickChoice(m_quantity, choices, COrderUtil::Double2Long(m_ticket.GetUnits().value_or(0)));
    if (!units || symbol != m_ticket.GetOrder().symbol)
        return;
    m_ticket.SetUnits(*units);
    NoteEntry();
    ShowNumbers();
}

// Whoever clicks the price wants to enter one, though the last order was at the market. What he types must not join the
// quantity: 3 lots at 12 aren't 312.
void COrderForm::OnClick(CPoint point)
{
    if (ChildWindowFromPoint(point) != &m_price)
        return OnQuoteClick(point);
    if (!m_ticket.GetOrder().HasLimitPrice())
        Choose(OrderTicket::PriceType, GX_PT_LIMIT);
    m_price.IsWindowEnabled() ? m_price.Focus() : void(SetFocus()); // a session may have one price alone
}

void COrderForm::OnQuoteClick(CPoint point)
{
    if (!AreQuotesLive())
        return;
    for (auto& [field, rect] : GetShownQuotes()) {
        if (auto price = rect.PtInRect(point) ? m_ticket.GetQuote(field) : std::nullopt) {
            if (!m_ticket.GetOrder().HasLimitPrice())
                m_ticket.Set(OrderTicket::PriceType, GX_PT_LIMIT);
            m_ticket.SetPrice(price);
            NoteEntry();
            return ShowNumbers();
        }
    }
}

BOOL COrderForm::PreTranslateMessage(MSG* message)
{
    if (message->message != WM_KEYDOWN || message->wParam == VK_SHIFT || GetKeyState(VK_CONTROL) < 0)
        return FALSE;
    auto key = static_cast<UINT>(message->wParam);
    bool isRepeated = HIWORD(message->lParam) & KF_REPEAT;
    if (!isRepeated && ClosesOutcome(key))
        return TRUE;
    auto step = m_typing.Read({ key, message->typed, isRepeated }, DescribeForTyping());
    if (step == BlindTyping::Step::ToCode || step == BlindTyping::Step::ToNumber) {
        if (step == BlindTyping::Step::ToCode)
            BeginCode();
        else
            FocusField(m_typing.BeginNumbers(m_ticket.HasPriceField()));
        message->hwnd = ::GetFocus();
        return GetFocus()->GetParent()->PreTranslateMessage(message);
    }
    if (step != BlindTyping::Step::OfField)
        return Take(step), TRUE;
    auto* focused = dynamic_cast<CFormControl*>(GetFocus());
    if (key != VK_TAB && focused && focused->OnKey(key, isRepeated))
        return TRUE;
    if (key != VK_TAB && key != VK_RETURN)
        return FALSE;
    return MoveFocus(key == VK_TAB && GetKeyState(VK_SHIFT) < 0 ? -1 : 1), TRUE;
}

// Else Escape would close the window in which he orders, and Return give his last order once more.
bool COrderForm::ClosesOutcome(UINT key)
{
    auto* sender = GetParent()->GetOwner(); // the bar may float beside the frame, whose box it is
    if (key == VK_ESCAPE)
        return sender && COutcomeDialog::PutOneAway(*sender);
    bool isAnswer = (key == VK_RETURN || key == VK_SPACE) && GetFocus() == &m_send && !m_sending;
    return sender && isAnswer && m_typing.ShowsLast() && m_press.PutOutcomeAway(*sender);
}

std::array<std::pair<BlindTyping::Field, CFormControl*>, 6> COrderForm::GetTypingFields()
{
    using Field = BlindTyping::Field;
    return { { { Field::Code, &m_symbol }, { Field::Legs, &m_legs }, { Field::Side, &m_terms[OrderTicket::Side] },
        { Field::Price, &m_price }, { Field::Quantity, &m_quantity }, { Field::Send, &m_send } } };
}

void COrderForm::FocusField(BlindTyping::Field wanted)
{
    if (wanted == BlindTyping::Field::Code && m_legs.IsShown())
        wanted = BlindTyping::Field::Legs;
    for (auto [field, control] : GetTypingFields()) {
        if (field == wanted)
            control->Focus();
    }
}

// A confirmation that its user has cancelled leaves none.
bool COrderForm::HasWarning() const
{
    auto& note = m_status.GetNote();
    return note.tone == Tone::Warning && !note.text.IsEmpty() && !m_status.IsOfTaken();
}

BlindTyping::Form COrderForm::DescribeForTyping()
{
    using Field = BlindTyping::Field;
    auto* focus = GetFocus();
    BlindTyping::Form form { .order = m_ticket.GetOrder(),
        .field = dynamic_cast<CFormControl*>(focus) ? Field::Other : Field::None,
        .hasCode = m_symbol.IsShown(),
        .isPriceEntered = m_ticket.IsPriceEntered(),
        .isForKeyboard = m_options.shape == Shape::KeyboardRow,
        .isLastSilent = m_sending && !m_sending->isFollowed,
        .hasWarning = HasWarning(),
        .units = m_ticket.GetUnits() };
    for (auto [field, control] : GetTypingFields()) {
        if (control == focus || control->IsChild(focus))
            form.field = field;
    }
    using enum OrderTicket::Term;
    for (auto term : { Session, OrderType, Offset, Settlement, Method, PriceType }) {
        bool isBeforeSide = term < Method;
        if (focus == &m_terms[term] && (m_symbol.IsShown() || !isBeforeSide))
            form.textField = isBeforeSide ? Field::Code : Field::Price;
    }
    if (form.field == Field::Price || form.field == Field::Quantity) {
        auto& entry = form.field == Field::Price ? m_price : m_quantity;
        form.isTyped = !entry.IsWholeSelected();
        form.number = entry.GetText();
    }
    return form;
}

void COrderForm::Take(BlindTyping::Step step)
{
    using Step = BlindTyping::Step;
    switch (step) {
    case Step::Buy:
        return Choose(OrderTicket::Side, GX_BS_BUY);
    case Step::Sell:
        return Choose(OrderTicket::Side, GX_BS_SELL);
    case Step::ToGap:
        if (GetFocus() == &m_send) // where he may take the other side of his last order for sent
            SetStatus(Text(text::SideChosen));
        return FocusFirstGap();
    case Step::ToSide:
        return FocusField(BlindTyping::Field::Side);
    case Step::ToSend:
        return FocusField(BlindTyping::Field::Send);
    case Step::Search:
        return OnSearch();
    case Step::Send:
        return Submit();
    case Step::TellSide:
        return SetStatus(Text(text::SideChosen));
    case Step::AskReturn:
        return SetStatus(Text(text::ReturnAgain));
    case Step::AskQuantity:
        return RefuseQuantity(Text(text::QuantityAgain));
    case Step::TakePrice:
        m_ticket.SetPrice(m_ticket.GetUnits());
        return RefuseQuantity(COrderUtil::OrderCheckErrorString(ORDER_NO_QUANTITY));
    case Step::GiveBackPrice:
        m_ticket.FillCurrentPrice();
        ShowNumbers();
        return Take(m_options.shape == Shape::KeyboardRow ? Step::Send : Step::ToSend);
    case Step::RefuseCode:
        TakeBackSide();
        RefuseQuantity(COrderUtil::OrderCheckErrorString(ORDER_NO_QUANTITY));
        BeginNext();
        return;
    default:
        return;
    }
}

void COrderForm::RefuseQuantity(const CString& reason)
{
    m_ticket.EmptyUnits();
    ShowNumbers();
    SetStatus(reason);
}

void COrderForm::BeginCode(const CString& digits)
{
    m_symbol.Focus();
    auto typed = digits + TakeBackSide();
    if (m_typing.BeginsWithCode())
        m_ticket.ClearAfterSend();
    if (typed.IsEmpty())
        return;
    m_symbol.GetEdit().SetWindowText(typed);
    m_symbol.GetEdit().SetSel(typed.GetLength(), typed.GetLength());
}

CString COrderForm::TakeBackSide()
{
    auto letters = m_typing.TakeBackLetters();
    if (!letters.text.IsEmpty())
        m_ticket.RestoreSide(letters.before);
    return letters.text;
}

void COrderForm::MoveFocus(int step)
{
    std::vector<CFormControl*> stops { &m_account };
    for (auto& place : GetPlaces())
        stops.push_back(place.control);
    stops.insert(stops.end(), { &m_send, &m_clear });
    std::erase_if(stops, [](auto* stop) { return !stop->IsShown() || !stop->IsWindowEnabled(); });
    auto current
        = std::ranges::find_if(stops, [](auto* stop) { return stop == GetFocus() || stop->IsChild(GetFocus()); });
    auto count = std::ssize(stops), next = current - stops.begin() + step;
    if ((next < 0 || next == count) && LeaveByTab(*this, step < 0))
        return;
    stops[(next + count) % count]->Focus();
}

void COrderForm::FocusFirstGap()
{
    FocusField(m_typing.GoToGap(m_ticket.GetOrder(), m_ticket.HasPriceField()));
}

// Whoever opens the window for ordering by keyboard types a code, though his last order may stand there.
void COrderForm::BeginTyping()
{
    m_options.shape == Shape::KeyboardRow ? LeadToCode() : FocusFirstGap();
}

void COrderForm::LeadToCode()
{
    FocusField(BlindTyping::Field::Code);
    m_typing.AwaitCode();
}

bool COrderForm::MaySend()
{
    if (!CanDeal()) // he may have typed it without a look at the button
        return SetStatus(Text(DealMgr()->IsConnected(m_tsid) ? text::NoAccount : text::NotLoggedIn)), false;
    if (m_typing.ShowsLast() && m_press.IsSecond())
        return false;
    // Another window was minimised, and what he sees there now may be another program's.
    if (!HasUserChosenWindow() && !std::exchange(m_isEnteredAstray, true)) {
        SetStatus(Text(text::CameByItself));
        return FocusFirstGap(), false;
    }
    bool isForFormer = NoticeMarketHours() || m_press.IsForFormer(*this);
    bool isAsked = m_willWait && !m_saidItWaits;
    if (isForFormer && !isAsked) {
        bool isLastTaken = m_sending || m_status.GetNote().tone == Tone::Accent; // and not to be ordered anew
        if (m_status.GetNote().tone != Tone::Warning) // else it says what has turned, or went wrong
            SetStatus(Text(isLastTaken ? text::StillSending : text::JustTurned));
        return false;
    }
    if (auto fault = m_ticket.FindFault(); !fault.IsEmpty())
        return SetStatus(fault), false;
    return true;
}

// While the broker is silent, the user may enter and send the next order.
void COrderForm::Submit()
{
    if (!MaySend())
        return void(BeginNext());
    auto order = m_ticket.GetOrder();
    order.CID = GxPNewClientOrderID(); // by which it is known on its way
    order.state |= m_saidItWaits ? ORDER_PREORDER : 0u; // else he is asked
    auto entered = m_ticket.GetOrder().GetXML();
    Sending sending { order };
    auto* earlier = std::exchange(m_sending, &sending);
    WindowGuard alive(this);
    SetStatus({});
    bool isTaken = Tell(m_options.addsToBucket ? ActionAddToBucket : ActionSendOrder, reinterpret_cast<LPARAM>(&order));
    if (!alive)
        return;
    m_sending = earlier;
    if (m_options.addsToBucket) {
        SetStatus(isTaken ? Text(text::Added, CTradeFormatUtil::FormatOrder(order)) : "", Tone::Plain);
        if (isTaken) {
            m_press.NoteSent();
            EndEntry();
        }
    } else if (IsLast(sending))
        ShowOutcome(order);
    if (!sending.leftAt)
        BeginNext();
    else
        m_typing.NoteAnswer();
    bool isAsEntered = isTaken && !sending.isFollowed && m_ticket.GetOrder().GetXML() == entered;
    bool isUnclear = sending.wasUnclear || order.GetOutcome() == OrderOutcome::Unclear;
    if (!isAsEntered && !(isUnclear && IsLast(sending) && m_typing.ShowsLastNumbers()))
        return;
    if (isAsEntered && !sending.isEdited) {
        m_ticket.KeepRefusedRest(order);
        m_ticket.ClearAfterSend();
    }
    if (isUnclear) // whatever the settings: another click must not repeat what the user was told of
        m_ticket.EmptyUnits();
    if (m_ticket.GetOrder().GetXML() != entered)
        m_press.NoteTurned();
    ShowNumbers();
}

// Whoever orders by keyboard types on, whatever became of the order and whether or not he has read it: a code must not
// become a quantity. What he entered stays until then, for he may only want to correct it.
NextStep COrderForm::BeginNext()
{
    if (m_options.shape != Shape::KeyboardRow) // there he does so from the button
        return GetFocus() == &m_send ? NextStep::TypesOn : NextStep::GoesOn;
    if (!IsChild(GetFocus()))
        return NextStep::GoesOn;
    LeadToCode();
    return NextStep::TypesOn;
}

// What follows is for the next order. A number that is typed must not join what has left: 1 lot and then 5 aren't 15.
void COrderForm::EndEntry()
{
    m_typing.AwaitCode();
    m_ticket.NoteSymbol();
    m_saidItWaits = m_willWait;
    for (auto* entry : { &m_price, &m_quantity }) {
        if (GetFocus() == &entry->GetEdit())
            entry->Focus();
    }
}

// The next order begins: its user counts on fields that are as after an answer.
void COrderForm::ClearWhatHasLeft()
{
    if (m_sending && m_sending->leftAt && !std::exchange(m_sending->isFollowed, true) && !m_sending->isEdited)
        m_ticket.ClearAfterSend();
}

void COrderForm::ShowOutcome(const COrder& order)
{
    m_status.Tell(order, m_ticket.GetOrder().account);
    InvalidateRect(m_statusRect);
}

void COrderForm::OnOrderAnswered(const COrder& order)
{
    // It may be settled while the user still reads that it is unclear, and a refusal may prove wrong.
    bool isSent = m_sending && m_sending->order.CID == order.CID;
    if (isSent)
        m_sending->wasUnclear |= m_sending->order.GetOutcome() == OrderOutcome::Unclear;
    if ((isSent && IsLast(*m_sending)) || m_status.Follows(order))
        ShowOutcome(order);
}

void COrderForm::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    auto notice = DataNotify::FromMessage(kind, payload);
    if (notice.GetExchange() || notice.AsExchSymbolChange())
        DropEndedSymbol();
    auto* key = GetKey();
    bool isNewPrice = key && notice.IsQuote() && (GetPage() == BarOption2 || key->IsNotifyForMe(notice));
    if (isNewPrice || notice.GetConnCode()) { // or its prices are old, or live again
        InvalidateRect(m_quoteRect);
        InvalidateRect(m_statusRect); // an estimate at the market
    }
}

// A contract leaves the list of symbols after its last day.
void COrderForm::DropEndedSymbol()
{
    auto order = m_ticket.GetOrder();
    if (order.symbol.IsEmpty() || order.IsListed())
        return;
    m_ticket.SetSymbol("");
    if (!m_sending && !m_status.IsUnclear())
        SetStatus(COrderUtil::OrderCheckErrorString(ORDER_NO_SYMBOL, order.FormatSymbolString(0)));
    ShowNumbers();
}

bool COrderForm::WillWait() const
{
    return !m_options.addsToBucket && m_ticket.WillWait();
}

// The price field has come or gone while the user may have been in it, or have typed half a price into the next one.
void COrderForm::TurnNumbers()
{
    bool isInQuantity = GetFocus() == &m_quantity.GetEdit();
    if (isInQuantity && !m_quantity.IsWholeSelected())
        m_ticket.EmptyUnits();
    ShowNumbers();
    if (isInQuantity)
        FocusFirstGap();
}

bool COrderForm::NoticeMarketHours()
{
    if (!m_sending && m_ticket.FollowDay()) {
        ShowNumbers();
        NoteReplaced(*this);
        return true;
    }
    bool hadPrice = m_ticket.HasPriceField();
    if (!m_sending && FollowClock()) {
        if (!m_status.IsOfOrder() && !m_ticket.GetOrder().symbol.IsEmpty())
            SetStatus(
                Text(text::OtherSession, CTradeFormatUtil::GetTradeTypeString(m_ticket.Get(OrderTicket::Session))));
        m_ticket.HasPriceField() == hadPrice ? ShowNumbers() : TurnNumbers();
        NoteReplaced(*this); // its fields may have moved
        return true;
    }
    if (WillWait() == m_willWait && HasContractEnded(m_ticket.GetOrder(), GetKey()) == m_hasEnded)
        return false;
    ShowChoices();
    return m_willWait;
}

LRESULT COrderForm::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_PAINT:
        return Paint(), 0;
    case WM_ERASEBKGND:
        return TRUE;
    case WM_SIZE:
        if (m_send.m_hWnd)
            LayOut();
        return 0;
    case WM_DESTROY:
        KeepOrder();
        return CWnd::WindowProc(message, wParam, lParam);
    case WM_LBUTTONDOWN:
        return OnClick({ LOWORD(lParam), HIWORD(lParam) }), 0;
    case WM_TIMER:
        return NoticeMarketHours(), 0;
    case WM_RW_NOTIFY:
        return OnQuoteNotice(wParam, lParam), 0;
    case WM_TRADE_ACTION:
        if (static_cast<int>(wParam) == ActionAccountChanged)
            OnAccountElsewhere(*reinterpret_cast<const TradeAccountChange*>(lParam));
        else if (static_cast<int>(wParam) == ActionConnectionChanged)
            Refresh();
        return 0;
    case WM_ORDER_LEAVES:
        if (m_sending && m_sending->order.CID == reinterpret_cast<const COrder*>(lParam)->CID) {
            m_press.NoteSent();
            SetStatus(Text(text::Sending), Tone::Dim);
            if (!std::exchange(m_sending->leftAt, m_press.GetSentTime())) {
                *reinterpret_cast<NextStep*>(wParam) = BeginNext();
                EndEntry();
            }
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

void COrderForm::NoteEntry()
{
    m_typing.NoteNumber();
    m_ticket.NoteSymbol();
    NoteEdit();
    DropStatus();
}

void COrderForm::NoteEdit()
{
    m_isEnteredAstray = !HasUserChosenWindow();
    if (m_sending)
        m_sending->isEdited = true;
}

void COrderForm::DropStatus()
{
    m_status.Drop();
    InvalidateRect(m_statusRect);
}

void COrderForm::ShowAll()
{
    auto& order = m_ticket.GetOrder();
    m_symbol.SetText(EntryCodeOf(COrderUtil::GetQuoteSymbol(order), order.market));
    ShowNumbers();
    NoteBegun();
}

void COrderForm::NoteBegun()
{
    m_typing.BeginOrder();
    m_saidItWaits = m_willWait;
}

void COrderForm::ShowNumbers()
{
    auto price = m_ticket.HasPriceField() ? m_ticket.GetPrice() : std::nullopt;
    m_typing.NoteNumbers(m_ticket.HasPriceField());
    bool losesPrice = !m_ticket.HasPriceField() && GetFocus() == &m_price.GetEdit();
    m_price.Enable(m_ticket.HasPriceField());
    if (losesPrice) // what he types next would be lost
        FocusFirstGap();
    m_price.SetText(price ? m_ticket.FormatPrice(*price) : "");
    m_price.GetEdit().SetCueBanner(m_ticket.HasPriceField() ? "" : CTradeFormatUtil::FormatPrice(m_ticket.GetOrder()));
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
        // With nothing to choose it keeps its place, for the next click aims at the fields as they stood.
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
    if (!std::exchange(m_willWait, WillWait()) && m_willWait) // also while he types
        m_press.NoteTurned();
    m_saidItWaits = m_saidItWaits && m_willWait;
    m_hasEnded = HasContractEnded(order, GetKey());
    auto sendText = m_options.addsToBucket
        ? Text(text::AddToBucket)
        : Text(m_willWait ? text::ReserveSide : text::SendSide, CTradeFormatUtil::FormatBSString(order.side));
    bool offersLogin = m_isEnabled && LacksFuturesLogin(m_ticket);
    m_send.Set(offersLogin ? Text(LogInToFutures) : sendText, CFormButton::Face::Filled,
        ToneOfSide(offersLogin ? GX_BS_NONE : order.side));
    m_send.EnableWindow(CanDeal() || offersLogin);
    m_links[QuotaLink].Show(m_options.showsLinks && GetPage() == BarStock);
    m_links[SettingsLink].Show(m_options.showsLinks);
    m_links[SafetyLink].Show(m_options.showsLinks);
    LayOut();
}

void COrderForm::SetStatus(const CString& text, Tone tone)
{
    m_status.Set(text, tone);
    InvalidateRect(m_statusRect);
}

std::vector<COrderForm::Place> COrderForm::GetPlaces()
{
    int buttons = m_options.shape == Shape::KeyboardRow ? 0 : 50;
    auto term = [&](Term which, text::Id caption) {
        return Place { &m_terms[which], Text(caption), m_terms[which].GetNaturalWidth() };
    };
    std::vector<Place> places { { &m_symbol, Text(text::Product), 150 }, { &m_legs, Text(text::Product), 200 },
        term(OrderTicket::Session, text::Session), term(OrderTicket::OrderType, text::Kind),
        term(OrderTicket::Offset, text::Offset), term(OrderTicket::Settlement, text::Settlement),
        term(OrderTicket::Side, text::Side), term(OrderTicket::Method, text::Method),
        term(OrderTicket::PriceType, text::Price), { &m_price, Text(text::Price), 80 + buttons },
        { &m_quantity, Text(m_ticket.GetOrder().amountMode ? text::Amount : text::Quantity), 74 + buttons },
        term(OrderTicket::Condition, text::Condition) };
    std::erase_if(places, [](auto& place) { return !place.control->IsShown(); });
    return places;
}

void COrderForm::LayOut()
{
    CRect area;
    GetClientRect(&area);
    m_labels.clear();
    m_pages.Show(m_options.shape != Shape::Upright);
    if (m_options.shape != Shape::Upright)
        LayOutRow(area);
    else if (LayOutUpright(area); m_statusRect.top + LineHeight > area.bottom)
        LayOutLines(area);
    Invalidate();
}

void COrderForm::LayOutRow(const CRect& area)
{
    constexpr int LinkWidth = 62, SendWidth = 92, ClearWidth = 50, MostGrowth = 24, MostLoss = 50;
    m_bandRect = { 0, 0, area.right, BandHeight };
    int tabsWidth = m_pages.GetNaturalWidth();
    m_pages.MoveWindow(Gap / 2, 0, tabsWidth, BandHeight);
    int right = area.right - Gap;
    for (auto link = m_links.rbegin(); link != m_links.rend(); ++link) {
        if (link->IsShown())
            link->MoveWindow(right -= LinkWidth, 0, LinkWidth, BandHeight);
    }
    int left = tabsWidth + 2 * Margin;
    m_account.MoveWindow(left, 4, std::clamp(right - left - Gap, 0, m_account.GetNaturalWidth()), BandHeight - 8);

    auto places = GetPlaces();
    places.insert(places.end(), { { &m_send, {}, SendWidth }, { &m_clear, {}, ClearWidth } });
    int spare = area.Width() - 2 * Margin + Gap;
    for (auto& place : places)
        spare -= place.width + Gap;
    m_clear.Show(spare >= 0);
    spare += spare < 0 ? ClearWidth + Gap : 0;
    // The product takes what it needs first, then the numbers and the button; in a narrow row they give way.
    auto grow = [&](Place& place, int most) {
        int more = std::clamp(spare, -std::min(most, MostLoss), most);
        place.width += more;
        spare -= more;
    };
    grow(places.front(), GetPage() == BarOption2 ? 200 : GetPage() == BarOption || GetPage() == BarFutures2 ? 130 : 50);
    int x = Margin, top = BandHeight + OrderCaptionHeight;
    for (auto& place : places) {
        if (place.control == &m_price || place.control == &m_quantity || place.control == &m_send)
            grow(place, MostGrowth);
        place.control->MoveWindow(x, top, place.width, CFormControl::Height);
        if (m_labels.empty() || m_labels.back().text != place.caption)
            m_labels.push_back({ place.caption, { x + 2, BandHeight + 1, x + place.width + Gap, top } });
        x += place.width + Gap;
    }
    top += CFormControl::Height + 2;
    m_quoteRect
        = { Margin + 2, top, Margin + 2 + static_cast<int>(GetQuoteFields().size()) * QuoteWidth, top + LineHeight };
    m_statusRect = { m_quoteRect.right, top, area.right - Margin, top + LineHeight };
}

void COrderForm::LayOutUpright(const CRect& area)
{
    constexpr int RowStep = CFormControl::Height + Gap, SendHeight = 36, ClearWidth = 70;
    int left = Margin + UprightLabelWidth, width = area.right - Margin - left;
    m_bandRect = { 0, 0, area.right, RowStep + Gap };
    m_account.MoveWindow(Margin, Gap, area.Width() - 2 * Margin, CFormControl::Height);
    int y = m_bandRect.bottom + Margin;
    for (auto& place : GetPlaces()) {
        bool isWide = place.control == &m_legs && GetPage() == BarOption2;
        int x = isWide ? Margin : left, own = isWide ? width + UprightLabelWidth : width;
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
    m_send.MoveWindow(Margin, y, area.Width() - 2 * Margin - ClearWidth - Gap, SendHeight);
    m_clear.MoveWindow(area.right - Margin - ClearWidth, y, ClearWidth, SendHeight);
    m_statusRect = { Margin + 2, y + SendHeight + Gap, area.right - Margin, area.bottom };
}

// Upright in a low window: as many fields beside one another as fit, without captions, and lower ones before the button
// or the line for messages is cut off.
void COrderForm::LayOutLines(const CRect& area)
{
    constexpr int SendWidth = 92, ClearWidth = 50, Edge = Margin / 2, LineGap = Gap / 2, LeastHeight = 22;
    int room = area.Width() - 2 * Edge + Gap;
    auto places = GetPlaces();
    places.insert(places.end(), { { &m_send, {}, SendWidth }, { &m_clear, {}, ClearWidth } });
    std::vector<std::span<Place>> fieldLines;
    for (std::span rest(places); !rest.empty(); rest = rest.subspan(fieldLines.back().size())) {
        std::size_t count = 0;
        for (int left = room; count < rest.size() && (count == 0 || rest[count].width + Gap <= left); ++count)
            left -= rest[count].width + Gap;
        fieldLines.push_back(rest.first(count));
    }
    int wanted = (area.Height() - Gap - LineHeight) / static_cast<int>(1 + fieldLines.size()) - LineGap;
    int height = std::clamp(wanted, LeastHeight, CFormControl::Height);

    m_labels.clear();
    m_bandRect = { 0, 0, area.right, height + Gap };
    m_account.MoveWindow(Edge, LineGap, area.Width() - 2 * Edge, height);
    int y = m_bandRect.bottom + LineGap;
    for (auto& line : fieldLines) {
        int x = Edge, spare = room, count = static_cast<int>(line.size());
        for (auto& place : line)
            spare -= place.width + Gap;
        for (auto& place : line) {
            int more = std::max(0, spare) / count--;
            spare -= more;
            place.control->MoveWindow(x, y, place.width + more, height);
            x += place.width + more + Gap;
        }
        y += height + LineGap;
    }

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

bool COrderForm::SharesLine() const
{
    return m_options.shape == Shape::Upright && m_statusRect.top == m_quoteRect.top;
}

std::vector<std::pair<int, CRect>> COrderForm::GetShownQuotes() const
{
    std::vector<std::pair<int, CRect>> shown;
    if (SharesLine() && (m_hasEnded || !m_status.GetNote().text.IsEmpty()))
        return shown;
    for (int field : GetQuoteFields()) {
        auto rect = GetQuoteRect(static_cast<int>(shown.size()));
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
    return tone == Tone::Plain ? look.back : Blend(look.back, look.TextOf(tone), 8);
}

void COrderForm::PaintQuotes(CDC& dc)
{
    constexpr int CaptionWidth = 29;
    auto& look = GetLook();
    auto reference = m_ticket.GetOrder().HasTwoLegs() ? std::nullopt : m_ticket.GetQuote(market::FieldReference);
    for (auto [field, rect] : GetShownQuotes()) {
        auto price = m_ticket.GetQuote(field);
        auto tone = !AreQuotesLive()                       ? Tone::Dim
            : !price || !reference || *price == *reference ? Tone::Plain
            : *price > *reference                          ? Tone::Buy
                                                           : Tone::Sell;
        DrawFormText(dc, Text(CaptionOfQuote(field)), rect, look.dim, FormFont::Small);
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
    dc.FillSolidRect(area, GetBackAt({ 0, m_bandRect.bottom }));
    dc.FillSolidRect(m_bandRect, look.band);
    bool isUpright = m_options.shape == Shape::Upright;
    for (auto& label : m_labels)
        DrawFormText(dc, label.text, label.rect, look.dim, isUpright ? FormFont::Normal : FormFont::Small);
    auto [status, tone] = m_status.GetNote();
    bool isFree = status.IsEmpty();
    PaintQuotes(dc);

    auto& order = m_ticket.GetOrder();
    auto color = look.TextOf(tone);
    if (auto amount = isFree && !SharesLine() ? EstimateAmount(order, GetKey()) : std::nullopt) {
        status = Text(text::Estimate) + "  " + FormatAmount(order, *amount);
        color = look.text;
    }
    if (((m_willWait && !SharesLine()) || m_hasEnded) && isFree) { // else the button says that it waits
        status = m_hasEnded ? COrderUtil::OrderCheckErrorString(ORDER_CONTRACT_ENDED)
                            : Text(text::WillWait) + "  " + status;
        color = look.warning;
    }
    DrawFormText(dc, status, m_statusRect, color, FormFont::Normal, isUpright ? DT_WORDBREAK : DT_LEFT);
}
