/*
 * Fills, lays out and runs the dialogs that ask before orders are sent and those that report what
 * came of them. Headline, rows, notes and buttons are set first; OnInitDialog then creates the
 * controls, and ShowTable gives the rows to the table and sizes the window around it. A
 * confirmation is modal and its answer is whether OK was pressed. An outcome keeps its own copies
 * of the orders and is described anew when Follow brings a settled one, so the describing has to
 * work both before and after the window exists.
 */
#include "libs/orders/forms/OrderDialogs.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/MissedMarket.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/SentOrder.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/TradingHours.h"
#include "libs/program/Common.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/PriceAge.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/hand.h"

#include <cmath>

namespace text = trade_text;
using Format = CTradeFormatUtil;
using text::Text;

namespace {

constexpr UINT OrderTemplateId = 600;
constexpr int HeadlineHeight = 52, FooterHeight = 56, DialogButtonWidth = 112, ButtonHeight = 34;
constexpr int NarrowestBody = 380, WidestBody = 960, MostShownRows = 13;

// What is lent or deposited then is the broker's to say.
bool IsOnCredit(const COrder& order)
{
    // Any order type of a stock outside this list counts as credit, so a new cash type has to be
    // added here.
    constexpr GX_OT InCash[] = { GX_OT_NONE, GX_OT_CASH, GX_OT_SELLFIRST };
    return order.market == GX_DEAL_STOCK && !std::ranges::count(InCash, order.orderType);
}

Tone ToneOfKind(const COrder& order)
{
    return IsOnCredit(order) ? Tone::Accent : Tone::Plain;
}

bool IsFuture(const COrder& order)
{
    return order.market == GX_DEAL_FUTURES || order.market == GX_DEAL_FUTURES2;
}

// Of its own, or what the market would fill it at.
double FindPrice(const COrder& order, CStockKey* key)
{
    if (order.tradeType == GX_TT_FIXED && !FillsOrders(key)) // the close may be that of yesterday
        return 0;
    // Two legs without a price of their own give 0, which EstimateAmount takes as no estimate.
    return COrderUtil::GetTypePrice(order, key)
        .value_or(order.HasTwoLegs() ? 0 : COrderUtil::GetFitPrice(key, order.side, order.tradeType));
}

bool WillWait(const SentOrder& sent)
{
    // A conditional order is not said to wait for the opening, nor is a change of an order already
    // sent.
    return sent.action == AUTH_NEWORDER && sent.condition.IsEmpty() && !IsMarketOpen(sent.order);
}

CString SideName(const SentOrder& sent)
{
    auto side = Format::FormatBSString(sent.order.side);
    return !sent.condition.IsEmpty() ? Text(text::TouchSide, side)
        : WillWait(sent)             ? Text(text::ReserveSide, side)
                                     : side;
}

CString ActionName(const SentOrder& sent)
{
    return sent.action == AUTH_NEWORDER ? SideName(sent) : GetChangeName(sent.action);
}

// A new order shows its whole quantity, a change what is still open. The newQty of an order counts
// the filled part too, so that is taken off: with 3 filled and a newQty of 8, the text after the
// arrow is 5.
CString DescribeQuantity(const COrder& order, AUTH_OPTION action)
{
    if (action == AUTH_NEWORDER)
        return Format::FormatQty(order, order.GetQty());
    auto open = Format::FormatQty(order, order.GetOpenQty());
    return action == AUTH_CHANGEQTY ? open + " → " + Format::FormatQty(order, order.newQty - order.GetFilledQty())
                                    : open;
}

CString DescribePieces(const SentOrder& sent)
{
    // A single piece gives an empty text, for which AddFact adds no row.
    return sent.pieces.size() > 1 ? Text(text::PieceCount, static_cast<int>(sent.pieces.size())) : "";
}

// Rows are added without asking whether they apply: a condition, pieces or second product that is
// missing is an empty text, and AddFact drops it.
void DescribeOne(CTableDialog& dialog, const SentOrder& sent)
{
    auto& order = sent.order;
    bool isNew = sent.action == AUTH_NEWORDER;
    auto tone = isNew ? ToneOfSide(order.side) : Tone::Accent;
    // With two legs the headline has the trade type and the product gets a row of its own below;
    // otherwise the product is in the headline and that row stays out.
    auto product = order.HasTwoLegs() ? Format::GetTradeTypeString(order.tradeType) : DescribeProduct(order);
    dialog.SetHeadline(ActionName(sent) + "  " + product, tone);
    dialog.SetButtons(Text(text::Confirm, ActionName(sent)), tone);
    dialog.AddFact(Text(text::Account), DescribeAccount(order));
    if (!isNew) {
        dialog.AddFact(Text(text::OrderNo), order.orderNo);
        dialog.AddFact(Text(text::Side), Format::FormatBSString(order.side), ToneOfSide(order.side));
    }
    dialog.AddFact(Text(text::Product), order.HasTwoLegs() ? DescribeProduct(order) : "");
    dialog.AddFact(Text(text::Kind), DescribeOrderKind(order), ToneOfKind(order));
    dialog.AddFact(Text(text::TouchCondition), sent.condition, tone);
    dialog.AddFact(
        Text(sent.action == AUTH_CHANGEPRICE ? text::NewPrice : text::Price), Format::FormatPrice(order), tone);
    // In a buy by amount the quantity is itself the money, so it is captioned as such and needs no
    // estimate below.
    bool isByAmount = order.amountMode && order.IsBuy();
    dialog.AddFact(Text(!isNew          ? text::OpenQty
                           : isByAmount ? text::Amount
                                        : text::Quantity),
        DescribeQuantity(order, sent.action), tone);
    dialog.AddFact(Text(text::Pieces), DescribePieces(sent));
    if (isNew && !isByAmount && !IsFuture(order)) {
        // The temporary PooledKey lives until the end of this statement, so the key is there for
        // the whole call.
        auto amount = EstimateAmount(order, PooledKey(order.symbol).Get(), sent.touchPrice);
        CString missing = order.HasTwoLegs() ? "" : "--"; // two legs of one price cost nothing
        dialog.AddFact(GetAmountCaption(order), amount ? FormatAmount(order, *amount) : missing);
    }
}

void DescribeMany(CTableDialog& dialog, const std::vector<SentOrder>& orders)
{
    // The first order names the action for all, so one call should bring orders of one action. New
    // orders may differ in side, hence the general word for them.
    auto action = orders.front().action == AUTH_NEWORDER ? Text(text::Send) : ActionName(orders.front());
    dialog.SetHeadline(Text(text::ConfirmMany, action, static_cast<int>(orders.size())));
    dialog.SetButtons(Text(text::Confirm, action), Tone::Accent);
    // The last column has no caption; it takes the remark, by which the rows are sorted below.
    dialog.columns = { { Text(text::Account) }, { Text(text::Side) }, { Text(text::Product) }, { Text(text::Kind) },
        { Text(text::Price), DT_RIGHT }, { Text(text::Quantity), DT_RIGHT }, {} };
    for (auto& sent : orders) {
        auto& order = sent.order;
        auto pieces = DescribePieces(sent);
        // A strategy leg without a remark of its own gets the text about its missed market
        // instead, which may be empty.
        bool mayMiss = (order.state & ORDER_STRATEGYLEG) && sent.remark.IsEmpty();
        dialog.rows.push_back({ DescribeAccount(order), { SideName(sent), ToneOfSide(order.side) },
            DescribeProduct(order), { DescribeOrderKind(order), ToneOfKind(order) }, Format::FormatPrice(order),
            DescribeQuantity(order, sent.action) + (pieces.IsEmpty() ? pieces : " (" + pieces + ")"),
            { mayMiss ? DescribeMissedMarket(order) : sent.remark, Tone::Warning } });
    }
    // Rows with a remark come first, where they are seen without scrolling; within both groups the
    // order stays as given.
    std::ranges::stable_partition(dialog.rows, [](auto& row) { return !row.back().text.IsEmpty(); });
}

// A change names what it was about: the rest of the order was filled.
CString DescribeSent(const COrder& order, AUTH_OPTION action)
{
    return Format::FormatOrder(order, DescribeQuantity(order, action), Format::FormatPrice(order));
}

Tone ToneOfOutcome(const COrder& order)
{
    return order.result.HasTrouble() ? Tone::Warning : Tone::Plain;
}

// A floating window waits only for the dialogs that it owns.
void WaitFor(CDialog& dialog, const CWnd* asking)
{
    dialog.SetOwner(asking ? asking->GetTopLevelParent() : nullptr);
}

}

CTradeDialog::CTradeDialog(const CString& title, CWnd* parent)
    : CDialog(OrderTemplateId, parent)
    , m_title(title)
    , m_okText(Text(text::OK))
{
    WaitFor(*this, parent);
}

void CTradeDialog::SetHeadline(const CString& text, Tone tone)
{
    m_headline = text;
    m_headlineTone = tone;
}

void CTradeDialog::SetNotes(const CString& notes)
{
    // A shown window repaints only the rectangle of the last layout. Longer notes get their room
    // when LayOut runs again.
    m_notes = notes;
    if (m_hWnd)
        InvalidateRect(m_notesRect);
}

// The rectangle is used as given: LayOut neither reserves room for the caption nor moves it.
void CTradeDialog::SetCaption(const CString& text, const CRect& rect)
{
    m_caption = text;
    m_captionRect = rect;
}

// To be called before OnInitDialog, which hands the texts and tones to the buttons once.
void CTradeDialog::SetButtons(const CString& ok, Tone tone, bool hasCancel)
{
    m_okText = ok;
    m_okTone = tone;
    m_hasCancel = hasCancel;
}

BOOL CTradeDialog::OnInitDialog()
{
    CDialog::OnInitDialog();
    SetWindowText(m_title);
    // Paint fills the whole client area; without this style it would draw over the controls.
    ModifyStyle(0, WS_CLIPCHILDREN);
    for (auto [button, id] : { std::pair<CFormButton*, UINT>(&m_ok, IDOK), { &m_cancel, IDCANCEL } }) {
        button->Create(*this, id);
        // A click goes through WM_COMMAND, so it ends in the same virtual OnOK or OnCancel as a
        // command from the keyboard.
        button->onClick = [this, command = id] { SendMessage(WM_COMMAND, command); };
    }
    m_ok.Set(m_okText, CFormButton::Face::Filled, m_okTone);
    m_cancel.Set(Text(text::Cancel));
    m_cancel.Show(m_hasCancel);
    // FALSE keeps the dialog manager from setting the focus; when it comes to the dialog itself,
    // WindowProc passes it on to OK.
    return FALSE;
}

// Sizes the window for a body of the wanted size, moves the buttons and returns the rectangle the
// body really gets, which may be lower than asked. The buttons must exist by then. Width is
// settled first, since the height of the notes depends on it.
CRect CTradeDialog::LayOut(CSize body)
{
    constexpr int NotesGap = 10, LowestBody = 3 * CFormTable::RowHeight;
    CRect window, client;
    GetWindowRect(&window);
    GetClientRect(&client);
    auto frame = window.Size() - client.Size();
    auto room = CXTPDrawHelpers::GetWorkArea(GetOwner() ? GetOwner() : this).Size() - frame;
    // This is never below NarrowestBody, which keeps the bounds of the clamp further down in
    // order.
    int widest = std::clamp<int>(room.cx - 2 * Margin, NarrowestBody, WidestBody);
    int headline = MeasureFormText(m_headline, FormFont::Large) + Margin;
    // Once it is shown it never shrinks: a press for its button never falls on what lies below.
    auto least = IsWindowVisible() ? client.Size() - CSize(2 * Margin, FooterHeight) : CSize();
    body.cx = std::clamp<int>(std::max<int>({ body.cx, least.cx, headline }), NarrowestBody, widest);
    CRect place(CPoint(Margin, m_headline.IsEmpty() ? Margin : HeadlineHeight + Margin / 2), body);
    m_notesRect = { place.left + 8, 0, place.right, 0 };
    // DT_CALCRECT may change the rectangle it is given, so a copy is measured and only the height
    // is taken over.
    if (!m_notes.IsEmpty()) {
        CClientDC dc(this);
        CContextObjHandler font(&dc, &GetFormFont(FormFont::Strong));
        auto measured = m_notesRect;
        m_notesRect.bottom = dc.DrawText(m_notes, &measured, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
    }
    // Notes and buttons stay on the screen; the body gives way.
    int below = m_notesRect.Height() + 2 * NotesGap + FooterHeight;
    // In a room 600 high, notes of 20 need 20 + 20 + 56 = 96 below, so the body ends at 504 at the
    // latest. A body that asks for more than three rows, 84 pixels, keeps at least these, even if
    // the footer then leaves the screen.
    place.bottom = std::min<int>(place.bottom, std::max<int>(room.cy - below, place.top + LowestBody));
    m_notesRect.OffsetRect(0, place.bottom + NotesGap);
    // For a shown window least.cy is the present top of the footer, so the footer does not move up
    // when the content gets shorter, unless the screen has no room for it.
    m_footerTop = std::max<int>(m_notesRect.bottom + NotesGap, std::min<int>(least.cy, room.cy - FooterHeight));

    SetWindowPos(nullptr, 0, 0, place.right + Margin + frame.cx, m_footerTop + FooterHeight + frame.cy,
        SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Centred only before it is first shown; a later layout leaves it where the user has moved it.
    if (!IsWindowVisible())
        CenterWindow();
    int top = m_footerTop + (FooterHeight - ButtonHeight) / 2, last = place.right - DialogButtonWidth;
    m_cancel.MoveWindow(last, top, DialogButtonWidth, ButtonHeight);
    // Without Cancel, OK takes the outer place at the right.
    m_ok.MoveWindow(m_hasCancel ? last - DialogButtonWidth - 8 : last, top, DialogButtonWidth, ButtonHeight);
    return place;
}

COLORREF CTradeDialog::GetBackAt(CPoint point) const
{
    // Has to agree with the two fills in Paint, or controls would stand on patches of another
    // colour.
    return point.y >= m_footerTop ? GetLook().band : GetLook().back;
}

BOOL CTradeDialog::PreTranslateMessage(MSG* message)
{
    // Enter is taken before the dialog manager sees it. It goes to the form button that has the
    // focus, and to OK when the focus is on the table or nowhere. The repeat flag goes along, so
    // that the button can tell a held key from a new press.
    if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN) {
        auto* focused = dynamic_cast<CFormButton*>(GetFocus());
        return (focused ? *focused : m_ok).OnKey(VK_RETURN, HIWORD(message->lParam) & KF_REPEAT);
    }
    return CDialog::PreTranslateMessage(message);
}

LRESULT CTradeDialog::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_PAINT)
        return Paint(), 0;
    if (message == WM_SETFOCUS)
        return m_ok.SetFocus(), 0;
    // Nothing is erased, since Paint covers the whole area itself; erasing first would flicker.
    return message == WM_ERASEBKGND ? TRUE : CDialog::WindowProc(message, wParam, lParam);
}

void CTradeDialog::Paint()
{
    CPaintDC dc(this);
    auto& look = GetLook();
    CRect area;
    GetClientRect(&area);
    dc.FillSolidRect(area, look.back);
    dc.FillSolidRect(0, m_footerTop, area.right, FooterHeight, look.band);
    if (!m_headline.IsEmpty()) {
        auto color = look.TextOf(m_headlineTone);
        dc.FillSolidRect(0, 0, area.right, HeadlineHeight, Blend(look.back, color, 9));
        DrawFormText(dc, m_headline, { Margin + 8, 0, area.right - Margin, HeadlineHeight }, color, FormFont::Large);
    }
    DrawFormText(dc, m_caption, m_captionRect, look.text, FormFont::Strong);
    DrawFormText(dc, m_notes, m_notesRect, look.warning, FormFont::Strong, DT_WORDBREAK);
}

// A fact without a value gets no row, so callers can pass on whatever may be missing. An open
// window shows new rows only after ShowTable.
void CTableDialog::AddFact(const CString& label, const CString& value, Tone tone)
{
    if (!value.IsEmpty())
        rows.push_back({ { label, Tone::Dim }, { value, tone } });
}

BOOL CTableDialog::OnInitDialog()
{
    // The base comes first: it creates the buttons, which ShowTable moves by way of LayOut.
    CTradeDialog::OnInitDialog();
    m_table.Create(*this, TableId, false);
    ShowTable();
    return FALSE;
}

void CTableDialog::ShowTable()
{
    constexpr int ScrollBarRoom = 24;
    m_table.Set(columns, rows);
    auto size = m_table.GetNaturalSize();
    // Asks for 13 rows of 28, or 364 pixels, at most; the rest is reached by scrolling. LayOut may
    // give less still on a low screen.
    auto body = LayOut({ size.cx + ScrollBarRoom, std::min<int>(size.cy, MostShownRows * CFormTable::RowHeight) });
    // The table is a tab stop only while some rows are out of sight, when the keyboard is needed
    // to scroll it. This is decided anew each time, as the rows may have changed.
    m_table.ModifyStyle(WS_TABSTOP, body.Height() < size.cy ? WS_TABSTOP : 0);
    m_table.MoveWindow(body);
}

CString DescribeAccount(const COrder& order)
{
    return order.accountText.IsEmpty() ? order.account : order.accountText;
}

CString DescribeOrderKind(const COrder& order)
{
    CString kind;
    if (order.market == GX_DEAL_OVERSEAS) {
        kind = Format::FormatStockTypeString2(order, Format::OverseasKind);
        // A costCurrency below 0 adds nothing, 0 names the foreign currency and anything above it
        // the local one.
        if (order.costCurrency >= 0)
            kind += " " + Text(order.costCurrency ? text::LocalCurrency : text::ForeignCurrency);
        return order.priceType == GX_PT_LONGVALID ? kind + " " + Text(text::LongValid) : kind;
    }
    if (AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT)
        return Format::GetOffserString(order.offsetType) + " " + Format::GetCondString(order.timeInForce);
    return Format::FormatStockTypeString(order, Format::Session | Format::OrderType | Format::Condition);
}

CString DescribeProduct(const COrder& order)
{
    if (order.HasTwoLegs())
        return Format::FormatFutOpt2FootToOne(order);
    return order.FormatSymbolString(order.market == GX_DEAL_OPTION ? 0 : 1);
}

CString GetAmountCaption(const COrder& order)
{
    // The estimate of an order on credit leaves out the charges, so it is called the value of the
    // trade.
    return Text(IsOnCredit(order) ? text::TradeValue : text::Estimate);
}

// Gives none for an unknown symbol, a future, a quantity that is not above 0 or a price that
// cannot be found. Callers must tell none from an amount of 0.
std::optional<double> EstimateAmount(const COrder& order, CStockKey* key, double touchPrice)
{
    auto symbol = FindSymbol(order.symbol);
    if (!symbol || IsFuture(order) || !(order.GetQty() > 0))
        return {};
    // Here the quantity is already the money to spend, so no price is needed.
    if (order.amountMode && order.IsBuy())
        return order.GetQty();
    // A touch price above 0 goes before the order's own price and that of the market.
    auto price = touchPrice > 0 ? touchPrice : FindPrice(order, key);
    if (!(price > 0))
        return {};
    // Futures and options accounts count the contract's ratio: a price of 20 for 3 lots at a ratio
    // of 50 is 3000.
    auto amount = price * order.GetQty() * (AccountKindOf(order.market) == GX_ACCOUNT_FUTOPT ? symbol->ratio : 1);
    if (AccountKindOf(order.market) != GX_ACCOUNT_STOCK || IsOnCredit(order))
        return amount;
    // Charges add to what a buy costs and lower what a sale brings: 100000 with charges of 400
    // becomes 100400 or 99600.
    return amount + (order.IsSell() ? -1 : 1) * COrderUtil::EstimateCharges(order, amount);
}

CString FormatAmount(const COrder& order, double amount)
{
    bool isForeign = order.market == GX_DEAL_OVERSEAS;
    auto text = COrderUtil::ConvertNumber(COrderUtil::FormatPrice(amount, isForeign ? 2 : 0));
    if (isForeign)
        text = order.currencyCode + " " + text;
    // EstimateAmount adds charges for stock accounts only, so amounts of other accounts say that
    // they are without them.
    return AccountKindOf(order.market) == GX_ACCOUNT_STOCK ? text : text + " " + Text(text::WithoutFee);
}

// At night the same contract is traded under another name.
CString DescribeWait(const COrder& order)
{
    auto allDay = GetTradedNow(order);
    // The same symbol means there is no other name to trade under, so the order can only wait.
    // Otherwise the text names the other contract, as traded now or from its next opening.
    if (allDay.symbol == order.symbol)
        return Text(text::WillWait);
    if (IsMarketOpen(allDay))
        return Text(text::TradedNow, allDay.symbolName);
    int opening = GetNextOpening(allDay);
    // The opening is hours and minutes in one number: 845 gives 8 and 45.
    return Text(text::TradedFrom, allDay.symbolName, opening / 100, opening % 100);
}

// Expects at least one order, as both descriptions read the first. Returns only when the user has
// answered, and anything but OK counts as no.
bool ConfirmOrders(const std::vector<SentOrder>& orders, const std::vector<CString>& warnings, CWnd* parent)
{
    constexpr std::size_t MostShownWarnings = 8;
    CTableDialog dialog(Text(text::ConfirmTitle), parent);
    if (orders.size() == 1)
        DescribeOne(dialog, orders.front());
    else
        DescribeMany(dialog, orders);
    CString notes;
    // Runs one step past the limit to add the ellipsis: ten warnings give eight lines and one "…".
    for (std::size_t i = 0; i < warnings.size() && i <= MostShownWarnings; ++i)
        notes += (i < MostShownWarnings ? warnings[i] : "…") + "\n";
    // Only the first order that has to wait is explained, however many there are.
    if (auto waiting = std::ranges::find_if(orders, WillWait); waiting != orders.end())
        notes += DescribeWait(waiting->order);
    dialog.SetNotes(notes.TrimRight());
    return qoDoModal(&dialog) == IDOK;
}

// Needs at least one order, for the time is that of the first one's broker. No parent is given
// here, since Show sets it. Describe only fills in texts at this point, as there is no window yet.
COutcomeDialog::COutcomeDialog(const std::vector<COrder>& orders, AUTH_OPTION action, const CString& occasion)
    : CTableDialog(Text(text::ResultTitle), nullptr)
    , m_orders(orders)
    , m_time(CTradeUtility::GetBrokerTime(orders.front().TSID))
    , m_action(action)
    , m_occasion(occasion)
{
    SetButtons(Text(text::Close), Tone::Accent, false);
    Describe();
}

void COutcomeDialog::Show(CWnd* owner, bool isBeside)
{
    // Kept as the top-level window because PutOneAway compares it with that of the window it is
    // asked about.
    m_pParentWnd = owner ? owner->GetTopLevelParent() : nullptr;
    m_isBeside = isBeside;
    if (isBeside)
        return ShowUnasked(*this, owner);
    WaitFor(*this, owner);
    qoDoModal(this);
}

void COutcomeDialog::Reveal(bool isHis)
{
    // A modal dialog, a closed one or one without a window is left alone.
    if (m_isBeside && !m_isClosed && m_hWnd)
        RevealUnasked(m_hWnd, isHis);
}

void COutcomeDialog::PutAway()
{
    // Only a dialog shown beside the work can be put away by the program; a modal one waits for
    // the user.
    if (m_isBeside)
        OnCancel();
}

// Closes a report of refused new orders once the user sends the like again. Each of its orders
// must have been refused and have a match in the next ones; a report that has only just come
// stays, so that it can be read.
void COutcomeDialog::GiveWay(const std::vector<COrder>& next)
{
    // Price and quantity are left out on purpose of the match: an order sent again with a
    // corrected price still replaces the refused one.
    auto nameOf = [](const COrder& order) {
        return std::tuple(order.account, order.symbol, order.leg2.symbol, order.side, order.leg1Side, order.leg2.side);
    };
    auto isReplaced = [&](const COrder& order) {
        return order.GetOutcome() == OrderOutcome::Refused && std::ranges::count(next, nameOf(order), nameOf);
    };
    if (m_action == AUTH_NEWORDER && std::ranges::all_of(m_orders, isReplaced) && !HasJustCome(*this))
        PutAway();
}

bool COutcomeDialog::PutOneAway(const CWnd& window)
{
    auto passes = [](HWND window, LPARAM topLevel) -> BOOL {
        // For a window that has no object of its own FromHandle makes a plain CWnd, so the cast
        // gives null and the search goes on.
        auto* box = dynamic_cast<COutcomeDialog*>(CWnd::FromHandle(window));
        if (!box || !box->m_isBeside || reinterpret_cast<LPARAM>(box->m_pParentWnd) != topLevel
            || !box->IsWindowVisible() || HasJustCome(*box))
            return TRUE;
        box->PutAway();
        return FALSE;
    };
    // The callback returns FALSE after closing one dialog, which ends the search and makes
    // EnumThreadWindows return FALSE as well; hence the negation, true when one was put away.
    return !EnumThreadWindows(GetCurrentThreadId(), passes, reinterpret_cast<LPARAM>(window.GetTopLevelParent()));
}

void COutcomeDialog::OnOK()
{
    // Set before the base closes the window, so that Reveal does not bring it back while its
    // handle still exists.
    m_isClosed = true;
    CTableDialog::OnOK();
}

void COutcomeDialog::OnCancel()
{
    m_isClosed = true;
    CTableDialog::OnCancel();
}

// Takes over the settled state of an order shown here and describes everything again. An order
// that is not among them, or one settled for another action, changes nothing.
void COutcomeDialog::Follow(const SentOrder& settled)
{
    // A new order is known by its name, a change by its order and what it asks for.
    auto nameOf = [this](const COrder& order) {
        bool isNew = m_action == AUTH_NEWORDER;
        // Both branches must have the same tuple type, so a new order fills the places it does not
        // need with empty values.
        return isNew ? std::tuple(order.CID, CString(), 0., 0.)
                     : std::tuple(order.OID, order.orderNo, order.price, order.newQty);
    };
    auto order = std::ranges::find(m_orders, nameOf(settled.order), nameOf);
    if (order == m_orders.end() || m_action != settled.action)
        return;
    *order = settled.order;
    m_isSettled = true;
    Describe();
}

void COutcomeDialog::Describe()
{
    auto& orders = m_orders;
    auto count = [&](OrderOutcome outcome) {
        return static_cast<int>(std::ranges::count(orders, outcome, &COrder::GetOutcome));
    };
    // One order in trouble is enough to give the whole headline the warning tone.
    auto tone = std::ranges::count(orders, Tone::Warning, ToneOfOutcome) ? Tone::Warning : Tone::Plain;
    CString notes;
    if (count(OrderOutcome::Unclear))
        notes = m_action == AUTH_NEWORDER ? Text(text::UnclearAdvice)
                                          : Text(text::ChangeUnclearAdvice, GetChangeName(m_action));
    // Describe runs again after each settled order, and the rows would pile up without this.
    rows.clear();
    if (orders.size() == 1) {
        auto& order = orders.front();
        SetHeadline(order.result.GetStatusText(), tone);
        AddFact(Text(text::TouchCondition), m_occasion);
        AddFact(Text(text::Account), DescribeAccount(order));
        AddFact(Text(text::EventNew), DescribeSent(order, m_action));
        AddFact(Text(text::Kind), DescribeOrderKind(order));
        if (m_action != AUTH_NEWORDER)
            AddFact(Text(text::OrderNo), order.orderNo);
        AddFact(Text(text::Code), order.result.GetErrorCode());
        // The error text comes before the advice; Trim removes the line break when either of them
        // is empty.
        notes = (order.result.GetErrorText() + "\n" + notes).Trim();
    } else {
        SetHeadline(Text(text::ResultMany, count(OrderOutcome::Accepted), count(OrderOutcome::Refused),
                        count(OrderOutcome::Unclear)),
            tone);
        columns = { { Text(text::Account) }, { Text(text::EventNew) }, { Text(text::Result) } };
        for (auto& order : orders)
            rows.push_back({ DescribeAccount(order), DescribeSent(order, m_action),
                { order.result.GetText(), ToneOfOutcome(order) } });
        // Orders in trouble move to the top, and the others keep their order below them.
        std::ranges::stable_partition(rows, [](auto& row) { return row.back().tone == Tone::Warning; });
    }
    SetNotes(notes);
    // Called from the constructor there is nothing to show yet; OnInitDialog will show the table
    // from these rows.
    if (!m_hWnd)
        return;
    ShowTable();
    // The layout may have moved the notes and the footer, and the headline may be new, so all is
    // repainted and not just the notes.
    Invalidate();
}
