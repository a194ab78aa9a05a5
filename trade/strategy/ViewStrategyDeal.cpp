/*
 * Runs the order page on which the legs of a strategy are gathered, changed together, analyzed and
 * sent. Legs arrive from other pages, strategy menus, files, the broker's list of positions or the
 * contract dialogs, and pass through AddLegs, which checks the room in the grid. Changes to all
 * rows go through ChangeRows, which stores them and brings the analysis up to date. Before
 * sending, AskAbout puts the questions in a fixed order, and the answers may drop or alter orders.
 */
#include "trade/strategy/ViewStrategyDeal.h"

#include "libs/market/Fields.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/forms/SymbolDialogs.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/MissedMarket.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/text/Texts.h"
#include "libs/tradegrid/ActionCells.h"
#include "pages/TradeLayoutMgr.h"
#include "platform/ctl/popup.h"
#include "platform/toolkit/barcontrols/Gallery.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/PopupBar.h"
#include "trade/strategy/ClosingOrders.h"
#include "trade/strategy/SentStrategies.h"
#include "trade/strategy/StrategyLegs.h"
#include "trade/strategy/StrategyMgr.h"
#include "trade/views/multi/OrderEdits.h"
#include "trade/views/TradeGroups.h"

IMPLEMENT_DYNCREATE(CViewStrategyDeal, CViewTradeM)

namespace {

constexpr int DealMostContracts = 1000;

// The texts for price and term also serve as the command IDs of the menu in OnTerms, so they must
// stay distinct and not 0.
enum DealText : UINT {
    ToQuoteText = 37494,
    ToMarketText = 37495,
    RodText = 37279,
    FokText = 37282,
    IocText = 37283,
    TimesText = 45185,
    NotDealtText = 45197,
    DealShortDatedText = 64140,
    SingleContractText = 7003,
    SomeHeldText = 45603,
    OnlyHeldText = 45604,
    MissedText = 45605,
    MissedLegText = 45606,
    NotHeldLegText = 45616,
    StillOpeningText = 45618,
    OthersLegsText = 45620,
    ReplaceText = 45621,
    NotHeldText = 45623,
};

const MultiOrderPage StrategyPage {
    .templateId = 421,
    .barType = BarFutures,
    .accountKinds = { 0, GX_ACCOUNT_FUTOPT },
    .columns = { { OrderField::Tick, 38120, 36 }, { OrderField::Delete, 38130, 38 }, { OrderField::Side, 38122, 100 },
        { OrderField::Product, 38123, 180 }, { OrderField::ChangeProduct, 38124, 64 },
        { OrderField::LastPrice, 38125, 64 }, { OrderField::Quantity, 38126, 110 }, { OrderField::Price, 38127, 150 },
        { OrderField::Offset, 38128, 60 }, { OrderField::Condition, 38129, 60 } },
    .sendsFromOneAccount = true,
};

// A strategy in the list below its button.
class StrategyItem : public CXTPControlGalleryItem {
public:
    StrategyItem(int id, const CStrategyPane& tile, const Picture& picture)
        : CXTPControlGalleryItem(id)
        , m_picture(picture)
    {
        SetCaption(tile.Name);
        SetTooltip(tile.Description);
    }

    void Draw(CDC* dc, CXTPControlGallery* gallery, CRect rect, BOOL isEnabled, int selected, int pressed,
        int checked) override
    {
        // The base class gets just the strip at the top, which it fills with the caption and the
        // marks of selection; the picture goes below it. An item from 100 downward has its title
        // up to 122.
        CRect title(rect.left, rect.top, rect.right, rect.top + TitleHeight);
        CXTPControlGalleryItem::Draw(dc, gallery, title, isEnabled, selected, pressed, checked);
        PaintPicture(*dc, { rect.left + 4, title.bottom }, m_picture);
    }

    static constexpr int TitleHeight = 22;

private:
    Picture m_picture;
};

}

BEGIN_MESSAGE_MAP(CViewStrategyDeal, CViewTradeM)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_BN_CLICKED(AddOptionButton, OnAddOption)
ON_BN_CLICKED(AddFuturesButton, OnAddFutures)
ON_BN_CLICKED(StrikeUpButton, OnStrikeUp)
ON_BN_CLICKED(StrikeDownButton, OnStrikeDown)
ON_BN_CLICKED(MultiplyButton, OnMultiply)
ON_BN_CLICKED(TermsButton, OnTerms)
ON_BN_CLICKED(TickAllButton, OnTickAll)
ON_BN_CLICKED(DeleteTickedButton, OnDelete)
ON_BN_CLICKED(SendTickedButton, OnSend)
ON_BN_CLICKED(PositionsButton, OnPositions)
ON_BN_CLICKED(ImportButton, OnImport)
ON_BN_CLICKED(ExportButton, OnExport)
ON_COMMAND_RANGE(FirstStrategyButton, LastStrategyButton, OnStrategyButton)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
ON_MESSAGE(WM_XTP_DOCKINGPANE, OnDockingNotice)
END_MESSAGE_MAP()

CViewStrategyDeal::CViewStrategyDeal()
    : CViewTradeM(StrategyPage)
{
}

int CViewStrategyDeal::OnCreate(CREATESTRUCT* create)
{
    // A base class or panels that can't be created stop the window, before there is anything to
    // call the broker with.
    if (CViewTradeM::OnCreate(create) == -1 || !m_panels.Create(*this))
        return -1;
    m_calls = std::make_unique<BrokerCalls>();
    return 0;
}

void CViewStrategyDeal::OnDestroy()
{
    // Handlers given to these calls use the page and its controls, so the calls are let go before
    // the panels and the window.
    m_calls.reset();
    m_panels.Destroy();
    CViewTradeM::OnDestroy();
}

void CViewStrategyDeal::EnableDeal(const char* tsid, BOOL enable)
{
    CViewTradeM::EnableDeal(tsid, enable);
    // Both need an account to work with; the other buttons are of use without one.
    for (int button : { SendTickedButton, PositionsButton })
        GetDlgItem(button)->EnableWindow(HasAccounts());
}

std::vector<int> CViewStrategyDeal::GetTools() const
{
    std::vector<int> tools { AccountFilter };
    for (int index = 0; index < std::ssize(m_strategyButtons); ++index)
        tools.push_back(FirstStrategyButton + index);
    tools.insert(tools.end(),
        { PositionsButton, ImportButton, ExportButton, KeepBox, TickAllButton, DeleteTickedButton, AddOptionButton,
            AddFuturesButton, StrikeUpButton, StrikeDownButton, MultiplyButton, TermsButton, SendTickedButton });
    return tools;
}

void CViewStrategyDeal::LayOut(CRect area)
{
    // The panels take their share of the area first, and the grid with its tools gets what they
    // leave.
    CViewTradeM::LayOut(m_panels.Place(area));
}

LRESULT CViewStrategyDeal::OnDockingNotice(WPARAM code, LPARAM payload)
{
    if (StrategyPanels::OnDockingNotice(code, payload))
        LayOutPage();
    return 1;
}

// ---- The legs -----------------------------------------------------------------------------------------------------

void CViewStrategyDeal::OnRowsChanged()
{
    // Only ticked rows count in the analysis, so ticking is how the user tries a strategy with or
    // without a leg.
    m_panels.GetAnalysis().SetLegs(GetGrid().GetTickedOrders());
}

// Whole strategies from other pages, as they were made there. They stand alone in the analysis.
bool CViewStrategyDeal::Take(std::vector<COrder> orders)
{
    // Nothing to take isn't a failure, whereas AddLegs would return false for it.
    if (orders.empty())
        return true;
    // One order with two legs, or one contract that isn't known, turns the whole strategy away; a
    // part of it would be a different strategy.
    auto isLeg = [](auto& order) { return !order.HasTwoLegs() && FindDealedProd(order.symbol); };
    if (!std::ranges::all_of(orders, isLeg)) {
        qoShowMessage(this, NotDealtText, MB_OK | MB_ICONWARNING);
        return false;
    }
    auto tag = NewStrategyKey();
    for (auto& order : orders) {
        order.state |= ORDER_STRATEGYLEG;
        // Orders without a tag share the new one and so belong together; those that already belong
        // to a strategy keep theirs.
        order.tag = order.tag.IsEmpty() ? tag : order.tag;
    }
    auto isHidden = [this](auto& order) { return !IsShown(order); };
    // The filter is changed only if none of the orders could be seen. With some visible, the
    // user's choice stays and a message tells how many are hidden.
    if (std::ranges::all_of(orders, isHidden))
        TurnTo(orders.front());
    TickAll(false);
    // Counted after TurnTo, which may have brought some into sight, and before the orders are
    // moved away.
    auto hidden = static_cast<int>(std::ranges::count_if(orders, isHidden));
    if (!AddLegs(std::move(orders)))
        return false;
    if (hidden)
        qoShowMessage(this, OthersLegsText, MB_OK | MB_ICONINFORMATION, hidden);
    return true;
}

bool CViewStrategyDeal::AddLegs(std::vector<COrder> legs)
{
    // The order of the tests matters: the room is checked before anything is added, so the legs
    // come in together or not at all.
    return !legs.empty() && CheckOrderCount(GetGrid(), static_cast<int>(legs.size())) && Add(std::move(legs));
}

void CViewStrategyDeal::AddContract(GX_DEAL market)
{
    CString symbol, name;
    GX_BS side = GX_BS_BUY;
    WindowGuard alive(this);
    // Any result but 1 counts as no choice. The page may also have been closed under the dialog.
    if (StrategyGetSymbol(market, this, symbol, name, side) != 1 || !alive)
        return;
    if (auto leg = MakeLeg(symbol, side, 1, ""))
        AddLegs({ *leg });
    else
        qoShowMessage(this, NotDealtText, MB_OK | MB_ICONWARNING);
}

void CViewStrategyDeal::OnRowAction(CQNVStockTradeRec& row, UINT action)
{
    // Only the change of contract differs from the base page; other actions go there.
    if (action != RowChangeSymbol)
        return CViewTradeM::OnRowAction(row, action);
    auto* contract = FindDealedProd(row.Order().symbol);
    // A contract with a series can't be exchanged here, and the user is told so.
    if (contract && !contract->series.IsEmpty())
        qoShowMessage(this, DealShortDatedText, MB_OK | MB_ICONWARNING);
    else if (row.IsOpen())
        ChangeContract(row.Order().bucketKey);
}

void CViewStrategyDeal::ChangeContract(const CString& orderKey)
{
    // A copy, because the row may change or go while the dialog is open. The answer is then
    // applied by key to the order as it stands in the held bucket.
    auto order = GetGrid().Find(orderKey)->Order();
    CString symbol = order.symbol, name;
    GX_BS side = order.side;
    auto bucket = GetBucket().Hold();
    if (StrategyGetSymbol(order.market, this, symbol, name, side) != 1 || !FindDealedProd(symbol))
        return;
    bucket.Change(orderKey, [&](COrder& changed) {
        // The mark of a held position, and an offset that closes it, belong to the old contract.
        // Kept on a new one, they would have the broker close what isn't there.
        if (!IsSameHolding(changed.symbol, symbol)) { // nothing is known to be held of it
            if ((changed.state & ORDER_CLOSESHELD) && changed.offsetType == GX_OFFSET_CLOSE)
                changed.offsetType = GX_OFFSET_AUTO;
            changed.state &= ~(PositionStates | ORDER_ENDSSTRATEGY);
        }
        auto last = changed;
        COrderUtil::SetSymbol(changed, symbol);
        FitUnits(changed, last);
        // If the dialog left the side alone, the order keeps its present one. A side that was
        // chosen there wins.
        changed.SetSide(side == order.side ? changed.side : side); // which another window may have turned
        // The old limit was meant for another contract, so a new one is read from the quotes; an
        // order without a limit carries 0.
        changed.price = changed.HasLimitPrice() ? GetPriceToOrder(changed) : 0;
    });
}

// Applies a change to each open row, stores it and then updates the analysis once. The keys are
// gathered first and the rows looked up again, so that a row that goes or is replaced while
// another is stored does no harm.
void CViewStrategyDeal::ChangeRows(const std::function<void(COrder&)>& change)
{
    std::vector<CString> keys;
    for (auto* row : GetGrid().GetOrderRows())
        keys.push_back(row->Order().bucketKey);
    for (auto& key : keys) {
        auto* row = GetGrid().Find(key);
        if (!row || !row->IsOpen())
            continue;
        // Taken before the change, since Store gets both the new order and the one before it.
        auto before = row->Order();
        change(row->Order());
        // A copy is handed over, because the row would otherwise be set from its own order.
        row->SetTo(COrder(row->Order()));
        Store(row->Order(), before);
    }
    OnRowsChanged();
}

// All or none: a strategy whose legs move apart would be another one. Positions stay what they are, and so does what
// closes them.
void CViewStrategyDeal::StepStrikes(int steps)
{
    constexpr DWORD Stays = PositionStates | ORDER_ENDSSTRATEGY;
    auto moves = [](const COrder& order) { return order.market == GX_DEAL_OPTION && !(order.state & Stays); };
    // A first pass that changes nothing: if a single leg has no strike that many steps away, none
    // of them moves. Futures and held positions don't hinder the others.
    for (auto* row : GetGrid().GetOrderRows()) {
        if (row->IsOpen() && moves(row->Order()) && !FindStrike(row->Order().symbol, steps))
            return;
    }
    ChangeRows([&](COrder& order) {
        if (!moves(order))
            return;
        // The pass above has found a strike for each of these legs. The symbol is copied before
        // the order is changed.
        COrderUtil::SetSymbol(order, CString(FindStrike(order.symbol, steps)->symbol));
        order.price = order.HasLimitPrice() ? GetPriceToOrder(order) : 0;
    });
}

// Opens the menu under the button and returns the chosen command; callers take 0 as no choice.
UINT CViewStrategyDeal::AskBelow(int button, CMenu& menu)
{
    return DropPopupMenu(menu, CXTPWindowRect(GetDlgItem(button)), *this);
}

void CViewStrategyDeal::OnMultiply()
{
    constexpr UINT MostTimes = 10;
    CMenu menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, 1, GetString(SingleContractText));
    for (UINT times = 2; times <= MostTimes; ++times)
        menu.AppendMenu(MF_STRING, times, CString(FormatText(GetString(TimesText), times)));
    WindowGuard alive(this);
    int times = static_cast<int>(AskBelow(MultiplyButton, menu));
    if (!times || !alive)
        return;
    ChangeRows([&](COrder& order) {
        // Command 1 sets a single contract instead of multiplying by one. Otherwise 150 contracts
        // times 10 would be 1500 and are held at 1000.
        order.SetQty(times == 1 ? 1 : std::min<double>(order.GetQty() * times, DealMostContracts));
    });
}

void CViewStrategyDeal::OnTerms()
{
    CMenu menu;
    menu.CreatePopupMenu();
    // The 0 becomes the separator between the choices of price and those of term.
    for (UINT text : { ToQuoteText, ToMarketText, DealText(0), RodText, IocText, FokText })
        menu.AppendMenu(text ? MF_STRING : MF_SEPARATOR, text, text ? GetString(text) : CString());
    WindowGuard alive(this);
    UINT chosen = AskBelow(TermsButton, menu);
    if (!chosen || !alive)
        return;
    ChangeRows([&](COrder& order) {
        PooledKey key(order.symbol);
        // A price the user has entered is kept as the base; without one, as for a market order, it
        // comes from the quotes.
        double limit = order.price > 0 ? order.price : GetPriceToOrder(order);
        if (chosen == ToMarketText)
            return OrderTicket::EnterPrice(order, GX_PT_MARKET, 0);
        if (chosen == ToQuoteText) {
            OrderTicket::EnterPrice(order, GX_PT_LIMIT, order.CalcPricePT4HK(key.Get(), limit, order.IsBuy()));
            order.timeInForce = GX_COND_ROD;
            return;
        }
        // Choosing ROD for a market order thus turns it into a limit order at that price. IOC and
        // FOK leave the kind of price as it is.
        if (chosen == RodText && !order.HasLimitPrice()) // which a market order can't have
            OrderTicket::EnterPrice(order, GX_PT_LIMIT, limit);
        order.timeInForce = chosen == RodText ? GX_COND_ROD : chosen == IocText ? GX_COND_IOC : GX_COND_FOK;
    });
}

// A leg that came before its first quote gets its price with it.
LRESULT CViewStrategyDeal::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    auto result = CViewTradeM::OnQuoteNotice(kind, payload);
    auto notice = DataNotify::FromMessage(kind, payload);
    m_panels.GetAnalysis().OnQuote(notice);
    // Open rows whose limit price is still 0 although the quotes can now give one.
    auto lacksPrice = [](auto* row) {
        auto& order = row->Order();
        return row->IsOpen() && order.HasLimitPrice() && order.price == 0 && GetPriceToOrder(order) > 0;
    };
    // Storing the rows at each quote would be wasteful, so they are changed only when one of them
    // can get its price. After that it no longer counts as lacking one.
    if (notice.IsQuote() && std::ranges::any_of(GetGrid().GetOrderRows(), lacksPrice))
        ChangeRows([](COrder& order) {
            if (order.HasLimitPrice() && order.price == 0)
                order.price = GetPriceToOrder(order);
        });
    return result;
}

// ---- Sending ------------------------------------------------------------------------------------------------------

bool CViewStrategyDeal::CheckAccount()
{
    // Without any account there is nothing to choose, so this isn't reported here; EnableDeal has
    // then disabled the send button.
    bool lacksChoice = HasAccounts() && !GetChosenAccount();
    if (lacksChoice)
        qoShowMessage(this, trade_text::NoAccount, MB_OK | MB_ICONWARNING);
    return !lacksChoice;
}

// What is filled after the strategy has been closed stands alone, and nobody waits for it any more.
bool CViewStrategyDeal::AskAboutStillOpening(const std::vector<COrder>& orders)
{
    std::set<CString> keys;
    CString lines;
    for (auto& order : orders) {
        // The insertion tells whether the tag is new, so a strategy closed by several orders is
        // described once.
        bool closes = order.ClosesStrategy() && keys.insert(order.tag).second;
        if (auto* closed = StrategyMgr() && closes ? StrategyMgr()->FindStrategy(order.tag) : nullptr)
            lines += DescribeStillOpening(*closed, *DealMgr()->GetTradeCenter());
    }
    // No is the default, so a hasty Return doesn't send.
    return lines.IsEmpty()
        || qoShowMessage(this, StillOpeningText, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2, lines) == IDYES;
}

// The user mostly has them here to see the whole, so a quick Return leaves them out.
bool CViewStrategyDeal::AskAboutHeld(std::vector<COrder>& orders)
{
    auto isHeld = [](auto& order) { return (order.state & ORDER_HELD) != 0; };
    auto held = std::ranges::count_if(orders, isHeld);
    if (!held)
        return true;
    // If only held positions are ticked, leaving them out would leave nothing, so it is a plain
    // yes or no.
    if (held == std::ssize(orders))
        return qoShowMessage(this, OnlyHeldText, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2) == IDYES;
    int answer
        = qoShowMessage(this, SomeHeldText, MB_YESNOCANCEL | MB_ICONWARNING | MB_DEFBUTTON2, static_cast<int>(held));
    // Of four orders with one held, Yes sends four, No sends the other three and Cancel sends
    // none.
    if (answer == IDNO)
        std::erase_if(orders, isHeld);
    return answer == IDYES || answer == IDNO;
}

// Once the broker refused one leg, the others would stand alone.
bool CViewStrategyDeal::AskAboutNotHeld(std::vector<COrder>& orders)
{
    // The broker is asked only if an order is marked as closing; otherwise there is nothing to
    // compare.
    auto* account = std::ranges::count(orders, GX_OFFSET_CLOSE, &COrder::offsetType) ? GetChosenAccount() : nullptr;
    auto held = account ? AskForHeld(*account, *this) : std::nullopt;
    if (!held) // without an answer he refuses what isn't there
        return true;
    CString lines;
    // Two outcomes are prepared side by side: here the orders keep their full quantity but may
    // open, while in `orders` they shrink to what is held. For 3 ordered and 2 held, Yes sends 3
    // with the automatic offset and No sends 2 that close.
    auto opening = orders;
    for (std::size_t i = 0; i < orders.size(); ++i) {
        auto& order = orders[i];
        auto ordered = static_cast<int>(order.GetQty());
        int left = order.offsetType == GX_OFFSET_CLOSE ? TakeHeld(*held, order) : ordered;
        if (left == ordered)
            continue;
        lines += CString(FormatText(GetString(NotHeldLegText), order.FormatSymbolString(0), left, ordered));
        opening[i].offsetType = GX_OFFSET_AUTO;
        order.SetQty(left);
    }
    if (lines.IsEmpty())
        return true;
    int answer = qoShowMessage(this, NotHeldText, MB_YESNOCANCEL | MB_ICONWARNING | MB_DEFBUTTON2, lines);
    if (answer == IDYES)
        orders = std::move(opening);
    // After No, an order of which nothing is held has come down to 0 and goes. If none is left,
    // there is nothing to send.
    std::erase_if(orders, [](auto& order) { return order.GetQty() == 0; });
    return answer != IDCANCEL && !orders.empty();
}

// Where only a part of the legs can be filled now, the user decides on the others.
bool CViewStrategyDeal::AskAboutPrices(std::vector<COrder>& orders)
{
    // Asked only where the legs as a group call for it; otherwise the prices stay as entered.
    if (DescribeMissedLegs(orders).IsEmpty())
        return true;
    CString lines;
    auto atMarket = orders; // at the prices that the question shows
    for (auto& order : atMarket) {
        auto market = DescribeMissedMarket(order);
        if (market.IsEmpty())
            continue;
        lines += CString(FormatText(GetString(MissedLegText), CTradeFormatUtil::FormatBSString(order.side),
            order.FormatSymbolString(0), COrderUtil::FormatPrice(order.price), market));
        // A buyer is filled at the ask and a seller at the bid. If that side has no price, the
        // order keeps its own, even after Yes.
        int otherSide = order.IsBuy() ? market::FieldAsk : market::FieldBid;
        if (COrderUtil::GetFieldPrice(PooledKey(order.symbol).Get(), otherSide)) // else it shows none
            order.price = GetPriceToOrder(order);
    }
    // Yes takes the prices of the market, No keeps the entered ones, and Cancel, the default,
    // stops the sending.
    int answer = qoShowMessage(this, MissedText, MB_YESNOCANCEL | MB_ICONWARNING | MB_DEFBUTTON3, lines);
    if (answer == IDYES)
        orders = std::move(atMarket);
    return answer == IDYES || answer == IDNO;
}

// False means that nothing is to be sent. The orders are the caller's list, and after true they
// hold the accounts, quantities, prices and order of sending that were agreed on.
bool CViewStrategyDeal::AskAbout(std::vector<COrder>& orders)
{
    if (!CheckAccount())
        return false;
    if (auto* account = GetChosenAccount()) { // before the questions, under which he may be logged out
        for (auto& order : orders)
            order.SetAccount(*account);
    }
    // The sequence matters: what an earlier answer takes out isn't asked about again, and the
    // prices, which age fastest, come last.
    if (!AskAboutStillOpening(orders) || !AskAboutHeld(orders) || !AskAboutNotHeld(orders) || !AskAboutPrices(orders))
        return false;
    // A sold leg must not be the first to be filled, and what opens a contract would take what another order closes.
    auto isFirst = [](auto& order) { return std::pair(order.IsBuy(), order.offsetType == GX_OFFSET_CLOSE); };
    // The pairs sort downward: buys that close, other buys, sells that close, other sells. Being
    // stable, the sort keeps the user's order within each group.
    std::ranges::stable_sort(orders, std::greater(), isFirst);
    return true;
}

// ---- Open positions -----------------------------------------------------------------------------------------------

// What is added while the broker answers stays.
void CViewStrategyDeal::OnPositions()
{
    if (!CheckAccount())
        return;
    std::set<CString> replaced;
    int prepared = 0;
    for (auto& order : GetShownOrders()) {
        // It isn't known whether the broker has such an order, so its row must stay until that is
        // settled.
        if (order.GetOutcome() == OrderOutcome::Unclear)
            continue;
        replaced.insert(order.bucketKey);
        // Rows that are held positions can simply be fetched again. Only orders the user has
        // prepared are worth a question.
        prepared += !(order.state & ORDER_HELD);
    }
    WindowGuard alive(this);
    if (prepared && qoShowMessage(this, ReplaceText, MB_YESNO | MB_ICONWARNING | MB_DEFBUTTON2, prepared) != IDYES)
        return;
    if (alive)
        AskForPositions(replaced);
}

void CViewStrategyDeal::AskForPositions(const std::set<CString>& replaced)
{
    auto service = DealMgr()->GetTSObject();
    auto* account = GetChosenAccount();
    CComPtr<ITSRequest> request;
    // One request at a time; a second click while an answer is awaited does nothing.
    if (!service || !account || m_calls->IsBusy())
        return;
    GxPRequest_TFXQueryOI(service, &request);
    GetDlgItem(PositionsButton)->EnableWindow(FALSE);
    // Remembered, because the user may choose another account before the answer arrives. The
    // handler runs after this function has returned, so it holds copies of this and of the keys.
    CString asked = account->id;
    if (!request || !m_calls->Start(*service, request, account->id, account->kind, [=, this](auto& result) {
            GetDlgItem(PositionsButton)->EnableWindow(TRUE);
            if (asked == GetChosenAccountId())
                ShowPositions(result, replaced);
            else if (GetChosenAccount()) // they would be ordered for another
                AskForPositions(replaced);
        }))
        GetDlgItem(PositionsButton)->EnableWindow(TRUE);
}

void CViewStrategyDeal::ShowPositions(ITSResult& result, const std::set<CString>& replaced)
{
    CComPtr<ITSResultTFXQueryOI> answer;
    // On a failure the present rows stay, since nothing has been removed yet.
    if (result.GetResultCode() != 0 || !GxPResult_TFXQueryOI(&result, &answer)) {
        ShowUnasked(this, result.GetMsgText(), MB_OK | MB_ICONWARNING);
        return;
    }
    auto legs = MakeLegs(answer->records);
    auto old = GetBucket().GetOrders();
    // Checked again, because an order may have been sent or hidden since the question. Those added
    // meanwhile aren't among the keys and so remain.
    std::erase_if(old, [&](auto& order) {
        return order.GetOutcome() == OrderOutcome::Unclear || !IsShown(order) || !replaced.contains(order.bucketKey);
    });
    // Only the growth needs room: 5 positions in place of 3 rows need 2 more.
    if (!CheckOrderCount(GetGrid(), static_cast<int>(std::ssize(legs) - std::ssize(old))))
        return;
    // The old rows go first, or AddLegs would count them against the limit along with the new
    // ones.
    GetBucket().Remove(old);
    AddLegs(std::move(legs));
}

// ---- Files --------------------------------------------------------------------------------------------------------

void CViewStrategyDeal::OnImport()
{
    WindowGuard alive(this);
    auto path = AskForOrdersFile(*this, StrategyOrders, true);
    if (path.IsEmpty() || !alive)
        return;
    auto orders = LoadOrdersFile(path, StrategyOrders);
    // No list at all means a file that couldn't be read as orders, which differs from one whose
    // orders are all left out below.
    if (!orders) {
        qoShowMessage(this, texts::WrongImportFormat, MB_OK | MB_ICONWARNING);
        return;
    }
    auto leftOut = static_cast<int>(std::erase_if(*orders, [](auto& order) {
        return !(order.state & ORDER_STRATEGYLEG) || !FindDealedProd(order.symbol) || !order.IsListed();
    }));
    // The same file may be read twice: its strategies are then others.
    std::map<CString, CString> tags;
    for (auto& order : *orders) {
        // Legs with the same old tag get the same new key, while each leg without a tag gets its
        // own. Tags A, A, none, B become K1, K1, K2, K3.
        auto& tag = tags[order.tag];
        if (tag.IsEmpty() || order.tag.IsEmpty())
            tag = NewStrategyKey();
        order.tag = tag;
        // Under its new key the leg no longer points to the strategy it was meant to close, so it
        // is read as a plain leg.
        order.state &= ~ORDER_ENDSSTRATEGY;
        // The account in the file may not be one of this user's; AskAbout fills in the chosen one
        // before sending.
        order.account.Empty();
        order.TSID.Empty();
    }
    AddLegs(std::move(*orders));
    if (leftOut && alive) // of a strategy, perhaps, that stands on one leg now
        qoShowMessage(this, OrdersLeftOutText, MB_OK | MB_ICONWARNING, leftOut);
}

// ---- Strategies to choose from ------------------------------------------------------------------------------------

void CViewStrategyDeal::DoPropExchange(CXTPPropExchange* exchange)
{
    CViewTradeM::DoPropExchange(exchange);
    auto* node = dynamic_cast<CXTPPropExchangeXMLNode*>(exchange);
    // The buttons are made once, and only from a layout that is being loaded.
    if (!node || !exchange->IsLoading() || !m_strategyButtons.empty())
        return;
    for (auto& button : node->GetNode().GetFirstChild("StrategyButtons").GetChildren("StrategyButton"))
        AddStrategyButton(button.GetAttributeInt("RefView", -1));
}

void CViewStrategyDeal::AddStrategyButton(int view)
{
    // IDs follow the position in the list. A button that fails below isn't added, so the next one
    // takes its ID and no gap arises.
    int id = FirstStrategyButton + static_cast<int>(m_strategyButtons.size());
    auto* group
        = GetQotViewFace() ? GetTradeLayoutMgr().FindGroup(FirstGroupId + GetQotViewFace()->GetGroupIndex()) : nullptr;
    XmlDocument page;
    // A button is left out without a message if its view isn't given, has no readable XML or finds
    // no free ID.
    if (view < 0 || id > LastStrategyButton || !group || !page.LoadText(group->GetViewXml(view)))
        return;
    auto made = std::make_unique<StrategyButton>();
    made->gallery.Load(page.GetRoot(), static_cast<UINT>(page.GetRoot().GetAttributeInt("ViewData")));
    auto* like = GetDlgItem(PositionsButton);
    CRect place({}, CXTPWindowRect(like).Size());
    CString caption = group->GetViewDescription(view) + " ▼";
    CClientDC dc(this);
    // The font has to be selected before the caption is measured, or the width would be that of
    // another font. The 16 pixels leave 8 on either side.
    CContextObjHandler font(&dc, like->GetFont());
    place.right = dc.GetTextExtent(caption).cx + 2 * 8;
    if (!made->button.Create(caption, WS_CHILD | WS_VISIBLE | BS_NOTIFY, place, this, static_cast<UINT>(id)))
        return;
    made->button.SetFont(like->GetFont());
    m_strategyButtons.push_back(std::move(made));
}

void CViewStrategyDeal::OnStrategyButton(UINT id)
{
    constexpr UINT GalleryCommand = 7017;
    constexpr CSize ItemSize { 212, 161 + StrategyItem::TitleHeight };
    constexpr int Columns = 3, Rows = 3, ScrollBarRoom = 18;
    auto index = id - FirstStrategyButton;
    if (index >= m_strategyButtons.size())
        return;
    auto& strategies = m_strategyButtons[index]->gallery;
    auto& tiles = strategies.GetTiles();
    CXTPControlGalleryItems items;
    items.SetItemSize(ItemSize);
    // An item's ID is the index of its tile, which is how the selection is traced back below.
    for (int tile = 0; auto& one : tiles)
        items.AddItem(new StrategyItem(tile++, *one, strategies.GetPicture(*one)));

    auto* popup = new CXTPPopupBar;
    auto* gallery = new CXTPControlGallery;
    gallery->SetItems(&items);
    // Rounded up and limited to three rows: 7 tiles need 3, while 10 would need 4 and are
    // scrolled.
    int rows = std::min((items.GetCount() + Columns - 1) / Columns, Rows);
    gallery->SetControlSize({ Columns * ItemSize.cx + ScrollBarRoom + 2, rows * ItemSize.cy + 2 });
    popup->GetControls()->Add(gallery, GalleryCommand);
    CXTPWindowRect below(GetDlgItem(static_cast<int>(id)));
    WindowGuard alive(this);
    bool isChosen = CXTPCommandBars::TrackPopupMenu(popup, TPM_RETURNCMD, below.left, below.bottom, this, below) != 0;
    // Read before the popup is freed, because the gallery is one of its controls.
    int chosen = isChosen ? gallery->GetSelectedItem() : -1;
    popup->Free();
    // The page is tested first, since `tiles` refers to one of its members and is gone with it.
    if (!alive || chosen < 0 || chosen >= std::ssize(tiles))
        return;
    auto& tile = *tiles[chosen];
    // Tiles of type 0 open with their comparison here, as there are no two buttons to choose
    // between.
    auto packs = StrategyGallery::Choose(tile, tile.Type == 0, *this);
    if (alive && !packs.empty())
        Take(MakeLegs(packs));
}
