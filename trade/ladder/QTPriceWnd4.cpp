/*
 * Shows a price ladder and turns clicks, buttons and keys on it into requests to the window's
 * owner. Everything shown comes through RefreshLadder: it reads the quote, updates the rows in
 * m_prices, scrolls where needed and hands the grid finished lines, so changes of symbol, settings
 * or orders lead there. Orders and cancellations go the other way, from a click, command or key
 * through Ask, which decides whether the owner hears of them. Both directions share m_prices for
 * the rows and m_price for the last price, so that an order can be judged by the price that was
 * seen. Without a key for the symbol the ladder is empty.
 */
#include "trade/ladder/QTPriceWnd4.h"

#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeColor.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/program/QoLogMgr.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/PriceAge.h"
#include "platform/ctl/seenplaces.h"
#include "platform/win/hand.h"
#include "platform/win/keyboardstays.h"
#include "shell/AppValues.h"
#include "util/Services.h"

BEGIN_MESSAGE_MAP(CQTPriceWnd4, CWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_KEYDOWN()
END_MESSAGE_MAP()

namespace {

constexpr UINT GridId = 6950;
// Both the margin that OnSize leaves round the grid and the number of one-pixel frames that
// OnPaint draws in it; a wider margin needs no other change there.
constexpr int FrameWidth = 4;
constexpr COLORREF FrameEnd = RGB(192, 192, 192), KeyboardFrame = RGB(241, 102, 112);

constexpr UINT UnusualPriceText = 60519, NoBidText = 60533, NoAskText = 60534;
constexpr UINT NoTradeText = 38892;

// Takes digits with at most one point, so atof never meets a sign, an exponent or a separator:
// "12.5" gives 12.5 and ".5" gives 0.5, while "1,000", "-3", "." and an empty text give nothing.
// "0" does pass, so the caller still has to check for a positive price.
std::optional<double> ParsePrice(const CString& text)
{
    bool isPlain = !text.IsEmpty() && text.SpanIncluding("0123456789.") == text;
    return isPlain && std::ranges::count(text.Std(), '.') <= 1 && text != "." ? std::optional(atof(text))
                                                                              : std::nullopt;
}

bool IsUsualPrice(CStockKey& key, double price)
{
    auto quote = LadderPrices::Quote::Read(key);
    double exact = price * CStockMgr2::GetDecimalBase(&key);
    int units = COrderUtil::Double2Long(exact);
    return !quote.upLimit || !quote.downLimit
        || (std::abs(exact - units) < 1e-4 && units >= quote.downLimit && units <= quote.upLimit
            && key.CheckUpperPrice(units) == units);
}

void WriteLog(const CString& text)
{
    if (auto* log = Services().GetLogMgr())
        log->WriteLog("CQTPriceWnd4", "Touch", text);
}

}

// ---- The window -------------------------------------------------------------------------------------------------

int CQTPriceWnd4::OnCreate(const CREATESTRUCT* create)
{
    return CWnd::OnCreate(create) == -1 || !m_grid.CreateLadder(this, GridId, this) ? -1 : 0;
}

void CQTPriceWnd4::OnSize(UINT type, int width, int height)
{
    // Also arrives before the grid exists and with an empty area; neither leaves anything to lay
    // out. The grid has to be moved first, since centring and the number of lines depend on its
    // page size.
    CWnd::OnSize(type, width, height);
    if (!width || !height || !m_grid.m_hWnd)
        return;
    m_grid.MoveWindow(FrameWidth, FrameWidth, width - 2 * FrameWidth, height - 2 * FrameWidth);
    if (m_settings.isCentred)
        CentreRows();
    RefreshLadder();
}

void CQTPriceWnd4::OnPaint()
{
    CPaintDC dc(this);
    CRect rect;
    GetClientRect(rect);
    bool takesKeys = m_settings.isKeyboardOn && ::GetFocus() == m_grid.m_hWnd && HasUserChosenWindow();
    for (int frame = 0; frame < FrameWidth; ++frame) {
        // With the keyboard active, frames 2 and 3 take the keyboard colour; otherwise only frame
        // 3, next to the grid, differs from the rest.
        bool isInner = frame >= (takesKeys ? 2 : FrameWidth - 1);
        COLORREF color = !isInner ? GetColor(QotColorNeither) : takesKeys ? KeyboardFrame : FrameEnd;
        dc.Draw3dRect(rect, color, color);
        rect.DeflateRect(1, 1);
    }
}

BOOL CQTPriceWnd4::PreTranslateMessage(MSG* message)
{
    // Keys pressed in the grid are handled by this window too. Tab and anything with Ctrl keep
    // their usual way through the base class.
    bool isOurs = message->hwnd == m_hWnd || message->hwnd == m_grid.m_hWnd;
    if (message->message != WM_KEYDOWN || !isOurs || message->wParam == VK_TAB || GetKeyState(VK_CONTROL) < 0)
        return CWnd::PreTranslateMessage(message);
    if (m_owner && BeginsCode(*message)) {
        // BeginCode is expected to have moved the focus by the time it returns, so the message is
        // readdressed to the new focus window. FALSE lets it be translated and dispatched there;
        // TRUE would swallow the first character.
        m_owner->BeginCode();
        message->hwnd = ::GetFocus(); // its first character is typed there
        return FALSE;
    }
    // Sent straight to OnKeyDown, whichever of the two windows had the key. TRUE then keeps the
    // grid from getting it a second time.
    SendMessage(WM_KEYDOWN, message->wParam, message->lParam);
    return TRUE;
}

// ---- What it shows ----------------------------------------------------------------------------------------------

CStockKey* CQTPriceWnd4::GetKey() const
{
    // Looked up at each call, not kept. Null without a pool or a symbol, so callers that
    // dereference it check first.
    return m_pool && !m_symbol.IsEmpty() ? m_pool->GetPoolStockKey(m_symbol) : nullptr;
}

double CQTPriceWnd4::ToPrice(int units) const
{
    return units / CStockMgr2::GetDecimalBase(GetKey());
}

BOOL CQTPriceWnd4::SetSymbol(const CString& symbol, GX_DEAL market)
{
    if (symbol.IsEmpty())
        return FALSE;
    // Choosing the same symbol again rebuilds the ladder but keeps the prices already seen.
    if (symbol != m_symbol) {
        m_grid.ForgetPrices();
        m_price.Forget();
    }
    m_symbol = symbol;
    m_market = market;
    m_waiting.SetSymbol(symbol);
    m_keyboard.Clear();
    m_orders.Clear();
    m_prices.Clear();
    m_grid.SetMarketButtons(market == GX_DEAL_STOCK);
    // The first refresh fills the emptied m_prices, without which there is no centre to scroll to;
    // the second fills the lines from the new top row.
    RefreshLadder();
    CentreRows();
    RefreshLadder();
    return TRUE;
}

void CQTPriceWnd4::ResetLadder()
{
    // With the symbol empty, whatever SetSymbol gets next counts as a different one, and the
    // prices seen are forgotten then.
    m_symbol.Empty();
    m_market = GX_DEAL_STOCK;
    m_keyboard.Clear();
    m_orders.Clear();
    m_waiting.Clear();
    m_prices.Clear();
    m_grid.SetMarketButtons(true);
    RefreshLadder();
}

void CQTPriceWnd4::ApplySettings(const CQTModeData4& settings)
{
    // Both comparisons need the old settings, so they come before the assignment to m_settings.
    bool movesRows = settings.isCentred != m_settings.isCentred;
    if (settings.isKeyboardOn != m_settings.isKeyboardOn)
        m_keyboard.Clear();
    m_settings = settings;
    ModifyStyleEx(WS_EX_CONTROLPARENT, settings.isKeyboardOn ? WS_EX_CONTROLPARENT : 0); // Tab leads to the grid
    m_grid.ApplySettings(settings);
    m_grid.SetCentred(settings.isCentred != 0);
    if (movesRows) {
        m_prices.Clear();
        RefreshLadder();
        CentreRows();
    }
    RefreshLadder();
    Invalidate(FALSE);
}

// Puts the centre row just above the middle of the page: with 20 rows and the centre at row 50,
// the top row is 50 - 10 + 1 = 41. Near the start of the ladder it stops at row 0. It only
// scrolls; the caller has to fill the lines afterwards.
void CQTPriceWnd4::CentreRows()
{
    m_isOffCentre = false;
    m_grid.SetTopRow(std::max(0, m_prices.GetCentre() - m_grid.GetPageRows() / 2 + 1));
}

void CQTPriceWnd4::RefreshLadder()
{
    if (!m_grid.m_hWnd)
        return;
    auto* key = GetKey();
    if (!key) {
        m_grid.SetRowCount(0);
        m_grid.ShowLines({});
        return;
    }
    // A new trading day makes the rows and the prices seen obsolete even though the symbol is the
    // same.
    if (auto day = key->GetTradingDate(); std::exchange(m_day, day) != day) {
        m_prices.Clear();
        m_keyboard.Clear(); // its prices are those of the day before
        m_grid.ForgetPrices();
    }
    // Taken before Update, to tell afterwards whether the rows have moved.
    int oldCentre = m_prices.GetCentre(), oldCount = m_prices.GetCount();
    auto quote = LadderPrices::Quote::Read(*key);
    // While the user aims at a row and the last price is still in sight, the rows stay put, so
    // that a click doesn't land on another price.
    bool followsPrice = m_settings.isCentred && !(m_grid.IsAiming() && m_grid.ShowsPrice(quote.price));
    m_prices.Update(*key, quote, followsPrice);
    m_price.Show(quote.price);
    bool hasMoved = m_prices.GetCentre() != oldCentre || m_prices.GetCount() != oldCount;
    m_grid.SetRowCount(m_prices.GetCount());
    // Remembered across calls: a move that came while the user was aiming is made up for by the
    // first refresh that follows the price again. A changed number of rows centres at once, as the
    // old top row may no longer fit.
    m_isOffCentre |= hasMoved;
    if (m_prices.GetCount() != oldCount || (m_isOffCentre && followsPrice))
        CentreRows();
    ShowLines(*key);
    if (hasMoved)
        m_grid.UpdateWindow(); // a key means the price that is seen
}

void CQTPriceWnd4::ShowLines(CStockKey& key)
{
    LadderFace face { key, CStockMgr2::GetDecimalBase(&key), COrderUtil::GetVolUnit(m_market, GX_TT_BOARD, m_symbol),
        m_settings.isCentred != 0, m_settings.isKeyboardOn != 0, LadderBook::Read(key), m_settings, m_prices, m_orders,
        m_waiting, m_keyboard };
    // A ladder shorter than the page gets only as many lines as it has prices, and the last of
    // them is the summary.
    int count = std::min(m_grid.GetPageRows(), m_prices.GetCount());
    std::vector<LadderLine> lines;
    for (int line = 0; line < count; ++line)
        lines.push_back(MakeLine(face, line, count));
    m_grid.ShowLines(std::move(lines));
}

LadderLine CQTPriceWnd4::MakeLine(const LadderFace& face, int line, int count) const
{
    if (line == count - 1)
        return face.MakeSummary();
    // The day's limits stay in sight while the rows between them move.
    if (m_settings.isCentred && line == 0)
        return face.MakeLine(0);
    if (m_settings.isCentred && line == count - 2)
        return face.MakeLine(m_prices.GetLast());
    return face.MakeLine(m_grid.GetTopRowIndex() + line);
}

void CQTPriceWnd4::UpdateWorkingOrders(const std::vector<COrder>& orders)
{
    m_orders.Clear();
    for (auto& order : orders)
        m_orders.Add(order);
    RefreshLadder();
}

// Replaces the orders of one price and side and leaves the others alone; an empty list just
// removes them. Orders in the list that belong elsewhere are skipped, as adding them would count
// them twice.
void CQTPriceWnd4::UpdateWorkingOrdersAtPrice(double price, GX_BS side, const std::vector<COrder>& orders)
{
    bool isBuy = side == GX_BS_BUY;
    m_orders.Remove(price, isBuy);
    for (auto& order : orders) {
        if (PriceKey(order.price) == PriceKey(price) && order.IsBuy() == isBuy)
            m_orders.Add(order);
    }
    RefreshLadder();
}

void CQTPriceWnd4::ApplyMITChanges(MitChange change, const std::vector<CTaskRecord>& tasks)
{
    // A replacement is a clearing followed by additions, so it falls through to the same loop as
    // newly added tasks.
    if (change == MitReplaced)
        m_waiting.Clear();
    for (auto& task : tasks) {
        if (change == MitRemoved)
            m_waiting.Remove(task.id);
        else
            m_waiting.Add(task);
    }
    RefreshLadder();
}

void CQTPriceWnd4::ClearMIT()
{
    m_waiting.Clear();
    RefreshLadder();
}

// ---- Orders -----------------------------------------------------------------------------------------------------

template <class Request> void CQTPriceWnd4::Ask(Request request)
{
    // A modal dialog disables the top-level window, so nothing is sent while a question is open.
    // The request runs before Ask returns, which is why callers may capture their locals by
    // reference.
    if (!m_owner || !GetTopLevelParent()->IsWindowEnabled())
        return;
    if (HasJustCome(*this))
        return TellGone(*this);
    request(*m_owner);
}

// True means that the user has been told and the caller must stop without ordering.
bool CQTPriceWnd4::RefusesOldPrices()
{
    if (AreQuotesLive())
        return false;
    qoShowMessage(this, OldPricesText, MB_OK);
    return true;
}

void CQTPriceWnd4::Order(GX_BS side, double price)
{
    // Drops zero and negative prices, and a NaN as well, since no comparison with it holds.
    if (price > 0)
        Ask([&](auto& owner) { owner.PlaceQuickOrder(side, AtPrice, price); });
}

// Stocks take no market orders here; the day's limit does the same.
void CQTPriceWnd4::OrderAtMarket(GX_BS side)
{
    auto kind = m_market != GX_DEAL_STOCK ? AtMarket : side == GX_BS_BUY ? AtUpLimit : AtDownLimit;
    if (GetKey())
        Ask([&](auto& owner) { owner.PlaceQuickOrder(side, kind, 0); });
}

void CQTPriceWnd4::OrderAtRow(GX_BS side, int row)
{
    // GetSpreadOrder is 0 while the keyboard is on, so a click then gives a single order whatever
    // laysOrders says.
    if (!m_settings.GetSpreadOrder())
        return Order(side, ToPrice(m_prices.GetPrice(row)));
    std::vector<double> prices;
    for (int next : m_prices.GetSpread(row, side == GX_BS_BUY, m_settings.spreadCount, m_settings.spreadTicks))
        prices.push_back(ToPrice(m_prices.GetPrice(next)));
    if (!prices.empty())
        Ask([&](auto& owner) { owner.PlaceSpreadOrders(side, AtPrice, prices); });
}

// Lays orders from a given price away from the market side: buys go down, sales up. With a tick of
// 0.5, three orders two ticks apart and a buy at 100, the prices are 100, 99 and 98. The first
// price is always sent as given.
void CQTPriceWnd4::SendSpreadOrdersFromPrice(GX_BS side, QuickPrice kind, double price)
{
    auto* key = GetKey();
    if (!key || !(price > 0) || !m_prices.GetCount())
        return;
    bool isBuy = side == GX_BS_BUY;
    int units = COrderUtil::Double2Long(price * CStockMgr2::GetDecimalBase(key));
    std::vector<double> prices { price };
    while (std::ssize(prices) < m_settings.spreadCount) {
        for (int tick = 0; tick < m_settings.spreadTicks; ++tick)
            units = isBuy ? LadderPrices::StepDown(*key, units) : LadderPrices::StepUp(*key, units);
        // Row 0 holds the highest price and the last row the lowest; a step beyond either ends the
        // series, so fewer orders than spreadCount may go out.
        if (units < m_prices.GetPrice(m_prices.GetLast()) || units > m_prices.GetPrice(0))
            break;
        prices.push_back(ToPrice(units));
    }
    Ask([&](auto& owner) { owner.PlaceSpreadOrders(side, kind, prices); });
}

void CQTPriceWnd4::Cancel(GX_BS side, double price)
{
    Ask([&](auto& owner) { owner.CancelOrdersAtPrice(price, side); });
}

// Needs a key, which OnLadderClick has checked. Without any trade there is no price to compare the
// touch price with, so nothing is added.
void CQTPriceWnd4::AddMit(GX_BS side, double price)
{
    auto traded = COrderUtil::GetTradedPrice(GetKey());
    if (!traded) {
        qoShowMessage(this, NoTradeText, MB_OK);
        return;
    }
    // The price that the user saw says which way the order waits; during a trial the last trade does.
    double last = IsOpeningTrial(*GetKey()) ? *traded : ToPrice(m_price.GetSeen());
    // Written before Ask, so the log also holds requests that Ask then drops.
    WriteLog(FormatText(
        "%s: asks for a %s at %g, the last price is %g", m_symbol, side == GX_BS_BUY ? "buy" : "sale", price, last));
    Ask([&](auto& owner) { owner.AddMITOrder(side, price, last); });
}

// Also without any: its owner tells that one may just have been touched.
void CQTPriceWnd4::CancelMit(const std::vector<CString>& ids)
{
    WriteLog(FormatText("%s: takes back %d", m_symbol, static_cast<int>(ids.size())));
    Ask([&](auto& owner) { owner.CancelMITOrders(ids); });
}

void CQTPriceWnd4::OnLadderClick(const LadderPlace& place, LadderClick click)
{
    // A place without a price has nothing to order or cancel at.
    if (!place.price || !GetKey())
        return;
    auto side = IsBuyColumn(place.column) ? GX_BS_BUY : GX_BS_SELL;
    double price = ToPrice(place.price);
    bool isMit = place.column <= MitBuys || place.column >= MitSells;
    // The order of the tests matters. Cancelling comes first and works even when quotes are old;
    // RefusesOldPrices comes last in its condition, so that its message appears only for a click
    // meant as an order, outside the price column.
    if (click == LadderClick::Delete && isMit)
        CancelMit(m_waiting.GetIds(price, side == GX_BS_BUY));
    else if (click == LadderClick::Delete || (click == LadderClick::RightButton && IsOrderColumn(place.column)))
        Cancel(side, price);
    else if (click != LadderClick::Order || place.column == PriceCell || RefusesOldPrices())
        return;
    else if (IsOrderColumn(place.column))
        OrderAtRow(side, m_prices.Find(place.price));
    else if (isMit)
        AddMit(side, price);
}

void CQTPriceWnd4::OrderAtTypedPrice(GX_BS side)
{
    auto price = ParsePrice(m_grid.GetTypedPrice());
    if (!price || !(*price > 0)) {
        ShowMessageBoxById(this, trade_text::WrongPrice, MB_OK);
        return;
    }
    auto* key = GetKey();
    // The question below lets other messages run, so the symbol is copied and the window guarded
    // before it. Afterwards `alive` has to be tested first, because m_symbol belongs to the
    // window.
    auto symbol = m_symbol;
    WindowGuard alive(this);
    bool isWanted
        = key && (IsUsualPrice(*key, *price) || ShowMessageBoxById(this, UnusualPriceText, MB_YESNO) == IDYES);
    if (alive && isWanted && symbol == m_symbol) // which the owner may have changed meanwhile
        Order(side, *price);
}

void CQTPriceWnd4::OrderAtQuote(GX_BS side, int field)
{
    if (RefusesOldPrices())
        return;
    // False without a key, so the message below dereferences the key only where there is one.
    bool isHidden = GetKey() && !FillsOrders(GetKey()); // from this user: there may well be one
    if (auto price = isHidden ? std::nullopt : COrderUtil::GetFieldPrice(GetKey(), field))
        return Order(side, *price);
    qoShowMessageStr(this,
        isHidden ? DescribeLateRights(*GetKey()) : GetString(field == market::FieldBid ? NoBidText : NoAskText), MB_OK);
}

void CQTPriceWnd4::ToggleCentred()
{
    auto* settings = m_owner ? m_owner->GetModeData() : nullptr;
    if (!settings)
        return;
    // Changed in a copy, because ApplySettings compares with m_settings and would otherwise see no
    // change and leave the rows as they were. The owner's settings get the same value, so that the
    // next time it hands them over the choice stays.
    auto shown = m_settings;
    shown.isCentred = settings->isCentred = !settings->isCentred;
    ApplySettings(shown);
}

void CQTPriceWnd4::OnLadderCommand(UINT command)
{
    switch (command) {
    case CancelBuys:
    case CancelSells:
        Ask([&](auto& owner) { owner.CancelAllOrders(command == CancelBuys ? GX_BS_BUY : GX_BS_SELL); });
        break;
    case BuyNow:
    case SellNow:
        OrderAtMarket(command == BuyNow ? GX_BS_BUY : GX_BS_SELL);
        break;
    case BuyAtTyped:
    case SellAtTyped:
        OrderAtTypedPrice(command == BuyAtTyped ? GX_BS_BUY : GX_BS_SELL);
        break;
    case BuyAtBid:
    case SellAtBid:
        OrderAtQuote(command == BuyAtBid ? GX_BS_BUY : GX_BS_SELL, market::FieldBid);
        break;
    case BuyAtAsk:
    case SellAtAsk:
        OrderAtQuote(command == BuyAtAsk ? GX_BS_BUY : GX_BS_SELL, market::FieldAsk);
        break;
    case CancelMitBuys:
    case CancelMitSells:
        CancelMit(m_waiting.GetIds(command == CancelMitBuys));
        break;
    case ToggleCentre:
        ToggleCentred();
        break;
    }
}

// ---- Keys -------------------------------------------------------------------------------------------------------

void CQTPriceWnd4::OrderByKey(GX_BS side)
{
    if (RefusesOldPrices())
        return;
    bool isBuy = side == GX_BS_BUY;
    // If the row has scrolled out of sight, this press only brings it back; it takes another press
    // to order.
    if (!m_grid.ShowsRow(m_keyboard.GetRow(m_prices, isBuy))) {
        CentreRows(); // only a price in sight is ordered at
        return RefreshLadder();
    }
    // The row is counted from the price that was seen, not from one that arrived since: with 1000
    // seen and 1005 traded a moment ago, the row at or below 1000 is the middle.
    int seen = m_price.GetSeen(); // 0: the symbol was just chosen, and its present price counts
    int middle = seen ? m_prices.FindAtOrBelow(seen) : m_prices.GetCentre();
    int row = m_keyboard.GetRow(m_prices, isBuy, middle);
    Order(side, ToPrice(m_prices.GetPrice(row)));
}

void CQTPriceWnd4::MoveKeyboardPrices(bool isUp)
{
    // How far the keyboard prices may stand from the middle: on a page of 20 rows 9, or 8 when
    // centred, where a line at either end is taken by the day's limits. On a tiny page the result
    // would be negative, hence the floor of 0.
    int rowsBesideMiddle = m_grid.GetPageRows() / 2 - (m_settings.isCentred ? 2 : 1);
    m_keyboard.Move(m_prices, isUp, std::max(0, rowsBesideMiddle));
    for (bool isBuy : { true, false }) {
        if (!m_grid.ShowsRow(m_keyboard.GetRow(m_prices, isBuy)))
            CentreRows();
    }
    RefreshLadder();
    // Painted at once, so that the next key press acts on rows the user can see.
    m_grid.UpdateWindow();
}

bool CQTPriceWnd4::BeginsCode(const MSG& keyDown) const
{
    bool isPreset
        = m_settings.isKeyboardOn && FindKeypadDigit(static_cast<UINT>(keyDown.wParam), HIWORD(keyDown.lParam)) >= 0;
    // The test for ASCII has to precede isalnum, which is undefined for values beyond an unsigned
    // char. A keypad digit that picks a quantity never starts a code.
    return !isPreset && keyDown.typed < 0x80 && std::isalnum(static_cast<int>(keyDown.typed)) && HasUserChosenWindow();
}

void CQTPriceWnd4::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // The base class or the owner may destroy this window while handling the key, so members are
    // read again only after `alive` is tested.
    WindowGuard alive(this);
    CWnd::OnKeyDown(key, repeat, flags);
    bool isRepeated = (flags & KF_REPEAT) != 0;
    bool takesKeys = m_settings.isKeyboardOn && HasUserChosenWindow();
    int digit = takesKeys && m_owner ? FindKeypadDigit(key, flags) : -1;
    if (digit >= 0)
        return m_owner->SelectQuantityPreset(digit);
    if (m_owner && !isRepeated && (key == VK_ESCAPE || key == VK_HOME || key == VK_INSERT))
        m_owner->OnCommandKey(key);
    if (!alive)
        return;
    if (!takesKeys)
        return Invalidate(FALSE); // its frame shows it
    // Moving the prices repeats while the key is held down; the other actions run only on the
    // first press, so a held key doesn't send a series of orders.
    auto action = FindLadderKey(m_settings.hotKeys, key, GetKeyState(VK_SHIFT) < 0);
    if (action == LadderKey::Up || action == LadderKey::Down)
        MoveKeyboardPrices(action == LadderKey::Up);
    else if (!isRepeated)
        RunKey(action);
}

void CQTPriceWnd4::RunKey(LadderKey action)
{
    switch (action) {
    case LadderKey::Buy:
    case LadderKey::Sell:
        return OrderByKey(action == LadderKey::Buy ? GX_BS_BUY : GX_BS_SELL);
    case LadderKey::BuyAtMarket:
    case LadderKey::SellAtMarket:
        return OrderAtMarket(action == LadderKey::BuyAtMarket ? GX_BS_BUY : GX_BS_SELL);
    case LadderKey::CancelAll:
        return Ask([](auto& owner) { owner.CancelAllOrders(GX_BS_NONE); });
    case LadderKey::CancelBuys:
        return Ask([](auto& owner) { owner.CancelAllOrders(GX_BS_BUY); });
    case LadderKey::CancelSells:
        return Ask([](auto& owner) { owner.CancelAllOrders(GX_BS_SELL); });
    case LadderKey::Centre:
        CentreRows();
        return RefreshLadder();
    // OnKeyDown handles the moves itself, and a key without an action does nothing.
    case LadderKey::None:
    case LadderKey::Up:
    case LadderKey::Down:
        return;
    }
}
