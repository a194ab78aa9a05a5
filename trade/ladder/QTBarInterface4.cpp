/*
 * Runs the bar beside a ladder, with its list of symbols, its figures and the button that asks for
 * positions anew. The owner hands in orders, positions and balances; they are reduced to sums, and
 * ShowFigures builds the rows again from these, with those that a derived class adds in
 * AddFigures. Quotes of held contracts renew the profit in between. After a reconnection the
 * warning button replaces the normal one until positions or balances arrive. The symbols live in
 * the owner's settings and must be loaded by LoadProducts before new ones are remembered.
 */
#include "trade/ladder/QTBarInterface4.h"

#include "libs/broker/GxObj.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/DataNotify.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/adapt.h"
#include "trade/holdings/Positions.h"

namespace {

constexpr UINT WM_CONTRACTS_LISTED = WM_USER + 1;

}

BEGIN_MESSAGE_MAP(CQTBarInterface4, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_BN_CLICKED(UpdateButton, OnUpdateButton)
ON_BN_CLICKED(WarningButton, OnUpdateButton)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
ON_MESSAGE(WM_TRADESESSION, OnTradeSession)
ON_MESSAGE(WM_CONTRACTS_LISTED, OnContractsListed)
END_MESSAGE_MAP()

namespace {

constexpr UINT UpdateText = 59672, StaleText = 59690;
constexpr UINT OrderedText = 59674, OpenText = 59675, FilledText = 59676, CancelledText = 59688;
constexpr int TopBarButtonHeight = 24;

// A button whose text warns.
class WarningTheme : public CXTButtonTheme {
    COLORREF GetTextColor(const CXTButtonState&) const override { return RGB(255, 0, 0); }
};

}

BOOL CQTBarInterface4::Create(CWnd* parent, UINT id, IQuickTradeWnd2* owner)
{
    // OnCreate runs inside CWnd::Create, so the owner has to be known before that call.
    m_owner = owner;
    return CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id);
}

int CQTBarInterface4::OnCreate(const CREATESTRUCT* create)
{
    // An answer of -1 makes the creation of the whole window fail, here and for the buttons below.
    if (CWnd::OnCreate(create) == -1 || !CreateChoices() || !m_figures.Create(this, Figures))
        return -1;
    for (auto* button : { &m_update, &m_warning }) {
        bool isWarning = button == &m_warning;
        // Both buttons get the same place and the same handler. The warning starts hidden, and
        // ShowStaleness swaps them.
        if (!button->Create(GetString(isWarning ? StaleText : UpdateText), WS_CHILD | (isWarning ? 0 : WS_VISIBLE),
                CRect(), this, isWarning ? WarningButton : UpdateButton))
            return -1;
        button->SetXButtonStyle(xtpButtonUseTheme);
        button->SetFont(XTPPaintManager()->GetRegularFont());
    }
    m_warning.SetTheme(std::make_unique<WarningTheme>());
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    ShowFigures();
    return 0;
}

void CQTBarInterface4::OnDestroy()
{
    // The window has to leave the hub while its handle is still valid.
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    CWnd::OnDestroy();
}

BOOL CQTBarInterface4::OnEraseBkgnd(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, theme::Adapt(theme::Face));
    // TRUE tells Windows that the background is done, so it isn't erased again.
    return TRUE;
}

void CQTBarInterface4::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    LayoutChildren();
}

void CQTBarInterface4::LayoutChildren()
{
    CRect client;
    GetClientRect(client);
    // A size message can arrive before the figures have a window, or while the bar has no area.
    if (client.IsRectEmpty() || !m_figures.m_hWnd)
        return;
    int width = client.Width() - 2 * Gap, figures = m_figures.GetNeededHeight();
    // Three gaps are taken off: below the choices, below the button and below the figures. In a
    // height of 300 with figures of 100 the choices get 300 - 100 - 24 - 9 = 167. If they use it
    // all, the button stands at 170, the figures at 197, and they end at 297.
    int top = PlaceChoices({ client.Width(), client.Height() - figures - TopBarButtonHeight - 3 * Gap }) + Gap;
    for (auto* button : { &m_update, &m_warning })
        button->MoveWindow(Gap, top, width, TopBarButtonHeight);
    m_figures.MoveWindow(Gap, top + TopBarButtonHeight + Gap, width, figures);
}

int CQTBarInterface4::GetNeededHeight() const
{
    // Measured from where the figures stand now, so the answer means something only after
    // LayoutChildren has placed them.
    CRect figures;
    m_figures.GetWindowRect(figures);
    ScreenToClient(figures);
    return figures.bottom + Gap;
}

// ---- Symbols ----------------------------------------------------------------------------------------------------

CString CQTBarInterface4::GetNameOf(const CString& symbol)
{
    auto found = FindSymbol(symbol);
    return found && !found->name.empty() ? CString(found->name) : symbol;
}

BOOL CQTBarInterface4::SetSymbol(const CString& symbol, GX_DEAL market)
{
    // An empty symbol is turned down as well, and the one before it stays.
    if (symbol == m_symbol || symbol.IsEmpty())
        return FALSE;
    m_symbol = symbol;
    m_market = market;
    // Before the stored list is loaded, remembering a symbol would write a nearly empty list over
    // it.
    if (m_hasProducts)
        AddRecentSymbol(symbol);
    MarkSymbol();
    ShowFigures();
    LayoutChildren();
    return TRUE;
}

void CQTBarInterface4::AddRecentSymbol(const CString& symbol)
{
    // A symbol that is listed already keeps its place, and nothing is saved.
    if (std::ranges::count(m_symbols, symbol))
        return;
    m_symbols.insert(m_symbols.begin(), symbol);
    // The new symbol went in at the front, so a full list loses the one at its end.
    m_symbols.resize(std::min(m_symbols.size(), GetMostSymbols()));
    SaveProductsToSettings();
    ShowSymbols();
}

void CQTBarInterface4::SetSymbols(std::vector<CString> symbols)
{
    // Unknown symbols go before the list is cut, so that they don't take places from known ones.
    std::erase_if(symbols, [](auto& symbol) { return !FindSymbol(symbol); });
    symbols.resize(std::min(symbols.size(), GetMostSymbols()));
    m_symbols = std::move(symbols);
    ShowSymbols();
}

void CQTBarInterface4::SaveProductsToSettings()
{
    auto* settings = m_owner->GetModeData();
    if (!settings)
        return;
    // The settings get a copy, and symbols that aren't to be stored are erased from that copy
    // alone. The bar still shows them.
    auto& stored = GetStored(*settings) = m_symbols;
    std::erase_if(stored, [&](auto& symbol) { return !IsStored(symbol); });
}

void CQTBarInterface4::LoadProducts()
{
    auto* settings = m_owner->GetModeData();
    if (!settings)
        return;
    SetSymbols(GetStored(*settings));
    auto symbols = m_symbols;
    FillUp(symbols);
    SetSymbols(std::move(symbols));
    // Set only when there were settings to read; until then SetSymbol doesn't touch the list.
    m_hasProducts = true;
}

// A contract leaves the list of symbols after its last day.
LRESULT CQTBarInterface4::OnContractsListed(WPARAM, LPARAM)
{
    auto isListed = [](auto& symbol) { return FindSymbol(symbol) != nullptr; };
    // One symbol that is no longer found is enough to load the whole list again.
    if (m_hasProducts && !std::ranges::all_of(m_symbols, isListed))
        LoadProducts();
    return 0;
}

void CQTBarInterface4::Choose(std::size_t index)
{
    auto symbol = index < m_symbols.size() ? m_symbols[index] : CString();
    if (auto known = FindSymbol(symbol)) // a contract may have expired while the bar was open
        m_owner->SelectSymbol(symbol, DealKindOf(*known));
}

// ---- Figures ----------------------------------------------------------------------------------------------------

void CQTBarInterface4::UpdateOrders(const std::vector<COrder>& orders)
{
    // The first sum is of the buys and the second of the sells; MakeFigure relies on this order.
    m_orders = { DaySum::Of(orders, true), DaySum::Of(orders, false) };
    ShowFigures();
}

void CQTBarInterface4::ForgetAccount()
{
    // The data must go before UpdateProfit, which then finds no positions, leaves the profit
    // unknown and draws the emptied figures. The warning goes too, as there is nothing left that
    // could be old.
    m_orders.reset();
    m_positions.clear();
    m_positionSum.reset();
    m_balances.reset();
    UpdateProfit();
    ShowStaleness(false);
}

void CQTBarInterface4::UpdatePositions(const std::vector<COrder>& positions)
{
    m_positions.clear();
    for (auto& order : positions)
        m_positions.push_back({ order, { HeldQuote(order.symbol), HeldQuote(order.leg2.symbol) } });
    m_positionSum = PositionSum::Of(positions);
    UpdateProfit();
    ShowStaleness(false);
}

void CQTBarInterface4::UpdateProfit()
{
    // The profit starts as unknown and becomes a number with the first position, so without
    // positions it isn't shown as 0. Positions of 500 and -200 give 300.
    m_profit.reset();
    for (auto& [order, quotes] : m_positions)
        m_profit = m_profit.value_or(0) + GetLiveProfit(order, quotes[0], quotes[1]);
    ShowFigures();
}

CString CQTBarInterface4::GetProfitMark() const
{
    // The profit is one sum over the positions, so the first mark that is found stands for all of
    // it.
    for (auto& position : m_positions) {
        if (auto mark = FindAgeMark(position.quotes); !mark.IsEmpty())
            return mark;
    }
    return {};
}

void CQTBarInterface4::SetStockBalances(int cash, int margin, int shortSale)
{
    m_balances = { cash, margin, shortSale };
    ShowFigures();
    ShowStaleness(false);
}

SideFigure CQTBarInterface4::MakeFigure(UINT labelId, std::int64_t DaySum::* value, bool isLarge) const
{
    // Until orders have come both sides are unknown, which differs from a sum of 0.
    if (!m_orders)
        return { labelId, SideFigure::Unknown, SideFigure::Unknown, false, isLarge };
    // The sums are divided into whole units: with a unit of 1000, 3000 shares show as 3 and 3500
    // as 3 too.
    int unit = COrderUtil::GetVolUnit(m_market, GX_TT_BOARD, m_symbol);
    auto& [buys, sells] = *m_orders;
    return { labelId, std::to_string(buys.*value / unit), std::to_string(sells.*value / unit), false, isLarge };
}

void CQTBarInterface4::ShowFigures()
{
    std::vector<SideFigure> figures { MakeFigure(OrderedText, &DaySum::ordered, true),
        MakeFigure(CancelledText, &DaySum::cancelled), MakeFigure(OpenText, &DaySum::open),
        MakeFigure(FilledText, &DaySum::filled) };
    AddFigures(figures);
    m_figures.Show(std::move(figures));
}

// ---- Notices ----------------------------------------------------------------------------------------------------

void CQTBarInterface4::ShowStaleness(bool isStale)
{
    // Exactly one of the two is shown. SW_SHOWNA doesn't activate it, so a notice in the
    // background leaves the user's focus alone.
    m_update.ShowWindow(isStale ? SW_HIDE : SW_SHOWNA);
    m_warning.ShowWindow(isStale ? SW_SHOWNA : SW_HIDE);
}

void CQTBarInterface4::OnUpdateButton()
{
    m_owner->RefreshPositions();
    // The click gave the focus to the button; the owner takes it back so that typing goes on
    // there.
    m_owner->RestoreFocus();
}

LRESULT CQTBarInterface4::OnQuoteNotice(WPARAM wParam, LPARAM lParam)
{
    auto notice = DataNotify::FromMessage(wParam, lParam);
    auto isChanged = [&](auto& quote) { return quote.IsChangedBy(notice); };
    auto isOf = [&](auto& position) { return std::ranges::any_of(position.quotes, isChanged); };
    if (notice.GetKind() == RWS_ExchChangeEnd) // the contracts are listed anew once all windows have heard of it
        PostMessage(WM_CONTRACTS_LISTED);
    // A quote that belongs to no held position costs nothing here. UpdateProfit draws the figures
    // itself, so one branch is enough.
    if (notice.IsQuote() && std::ranges::any_of(m_positions, isOf))
        UpdateProfit();
    else if (notice.GetConnCode())
        ShowFigures(); // the profit is old, or live again
    return 1;
}

LRESULT CQTBarInterface4::OnTradeSession(WPARAM kind, LPARAM lParam)
{
    // Fills may have been missed.
    if (kind == GXP_NOTIFY_STATE && reinterpret_cast<const GXP_NOTIFY*>(lParam)->code == GXP_STATE_RECONNECTED)
        MarkPositionsStale();
    return 0;
}
