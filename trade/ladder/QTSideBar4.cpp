/*
 * Offers symbols to choose from and figures on the position or balances: five buttons for futures
 * and options, a list box for stocks. Both bars pass the place of a button or row to Choose, so
 * the controls must keep the order of GetSymbols. CreateChoices makes the controls without a size,
 * and PlaceChoices gives them one. The stock bar keeps the holdings it loaded last in m_heldShown,
 * which decides what IsStored answers and whether FollowAccount may replace the list. Figures that
 * aren't known yet appear as Unknown instead of zero.
 */
#include "trade/ladder/QTSideBar4.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/quotes/PriceAge.h"
#include "platform/toolkit/core/PaintManager.h"
#include "trade/ladder/KeyboardPrices.h"
#include "util/TextLists.h"

BEGIN_MESSAGE_MAP(CQTSideBar4, CQTBarInterface4)
ON_CONTROL_RANGE(BN_CLICKED, FirstProduct, FirstProduct + 4, OnProductButton)
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CQTSideBar4Stk, CQTBarInterface4)
ON_BN_CLICKED(FirstChoice, LoadListSymbols)
ON_BN_CLICKED(FirstChoice + 1, LoadHeldSymbols)
ON_CONTROL(LBN_SELCHANGE, List, OnSymbolChosen)
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotice)
END_MESSAGE_MAP()

namespace {

constexpr UINT FailedText = 59689, PositionText = 59677, AveragePriceText = 59691, MixedText = 59692,
               ProfitText = 59693;
constexpr UINT OwnListText = 59695, HeldText = 59696, FirstBalanceText = 37203;
constexpr auto OwnList = "WVSYSLIST1", StockSuffix = ".TW";
constexpr int ButtonHeight = 24, LeastHeight = 18, ListLines = 5;
constexpr auto Unknown = SideFigure::Unknown;

constexpr auto OptionTarget = "TXO00.TF";
constexpr const char* UsualFutures[] = { "FITXN*1.TF", "FITE*1.TF", "FITF*1.TF", "FIMTXN*1.TF" };

// The nearest call of the index options.
CString FindUsualOption()
{
    auto* chain = CStockMgr2::arrOption.LookupFromTargetID(OptionTarget);
    double price = GetTradeHub()->GetPriceNow(OptionTarget);
    auto* month = chain ? chain->GetNearestStrikeList(price) : nullptr;
    // With no contracts min_element would return the end, which mustn't be dereferenced. The
    // caller gets an empty symbol instead.
    if (!month || month->contracts.empty())
        return {};
    auto distance = [&](auto& contract) { return std::abs(contract.GetStrike() - price); };
    // At a price of 17830 the strikes 17800 and 17900 are 30 and 70 away, so 17800 wins. On a tie
    // the contract listed first is taken.
    return std::ranges::min_element(month->contracts, {}, distance)->symbol;
}

BOOL CreateButton(CXTButton& button, const CString& text, CWnd* parent, UINT id)
{
    if (!button.Create(text, WS_CHILD | WS_VISIBLE, CRect(), parent, id))
        return FALSE;
    button.SetXButtonStyle(xtpButtonUseTheme);
    button.SetFont(XTPPaintManager()->GetRegularFont());
    return TRUE;
}

}

// ---- Futures and options ----------------------------------------------------------------------------------------

BOOL CQTSideBar4::CreateChoices()
{
    UINT id = FirstProduct;
    // Stops at the first button that can't be created and reports the failure.
    return std::ranges::all_of(m_products, [&](auto& button) { return CreateButton(button, "", this, id++); });
}

int CQTSideBar4::PlaceChoices(CSize room)
{
    int top = Gap, count = static_cast<int>(m_products.size());
    // Shares the height among the buttons within limits: 100 pixels for five give 20 each, 200
    // would give 40 and are cut to 24, 60 would give 12 and are raised to 18, which then needs
    // more than the room.
    int height = std::clamp((room.cy - Gap) / count, LeastHeight, ButtonHeight);
    for (auto& button : m_products) {
        button.MoveWindow(Gap, top, room.cx - 2 * Gap, height);
        top += height;
    }
    return top;
}

void CQTSideBar4::ShowSymbols()
{
    for (std::size_t i = 0; i < m_products.size(); ++i) {
        // Buttons beyond the last symbol are emptied and disabled, so they can't pass on an index
        // that has no symbol.
        bool isUsed = i < GetSymbols().size();
        m_products[i].SetWindowText(isUsed ? GetNameOf(GetSymbols()[i]) : CString());
        m_products[i].EnableWindow(isUsed);
    }
}

void CQTSideBar4::OnProductButton(UINT id)
{
    Choose(id - FirstProduct);
    m_owner->RestoreFocus();
}

std::vector<CString> CQTSideBar4::GetDefaultSymbols()
{
    std::vector<CString> symbols;
    for (auto* id : UsualFutures)
        symbols.push_back(CDealMgr::GetTfxNID(id));
    symbols.push_back(FindUsualOption());
    return symbols;
}

void CQTSideBar4::AddFigures(std::vector<SideFigure>& figures) const
{
    auto sum = m_positionSum.value_or(PositionSum());
    if (m_market != GX_DEAL_FUTURES && m_market != GX_DEAL_OPTION)
        figures.push_back(MakeFigure(FailedText, &DaySum::failed));
    // Tells an unknown position from an empty one: without a sum both counts are Unknown, not 0.
    auto count = [&](std::int64_t held) { return m_positionSum ? std::to_string(held) : Unknown; };
    figures.push_back({ PositionText, count(sum.bought), count(sum.sold), false, true });
    if (m_market == GX_DEAL_STOCK)
        return;
    // One average can't describe holdings on both sides, so a text replaces it. With 2 bought and
    // none sold, an average of 17850.5 reads 17850.50; with neither side held it is Unknown.
    bool isMixed = sum.bought && sum.sold;
    figures.push_back({ AveragePriceText,
        isMixed                      ? GetString(MixedText)
            : sum.bought || sum.sold ? CString(FormatText("%.2f", sum.averagePrice))
                                     : CString(Unknown),
        "", true });
    auto profit = m_profit ? COrderUtil::ConvertNumber(FormatText("%.0f", *m_profit)) : CString(Unknown);
    // The question mark marks a profit that rests on quotes that aren't live. An unknown profit
    // gets none.
    figures.push_back({ ProfitText, profit + (m_profit && !AreQuotesLive() ? "?" : ""), "", true });
}

// ---- Stocks -----------------------------------------------------------------------------------------------------

BOOL CQTSideBar4Stk::CreateChoices()
{
    if (!CreateButton(m_ownList, GetString(OwnListText) + "1", this, FirstChoice)
        || !CreateButton(m_held, GetString(HeldText), this, FirstChoice + 1)
        || !m_list.Create(WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL | LBS_NOTIFY, CRect(), this, List))
        return FALSE;
    m_list.SetFont(XTPPaintManager()->GetRegularFont());
    return TRUE;
}

int CQTSideBar4Stk::PlaceChoices(CSize room)
{
    int width = room.cx, middle = width / 2, top = Gap + ButtonHeight + Gap;
    // The list keeps 48 to 120 pixels, even if the room below the buttons is smaller.
    int height = std::clamp<int>(room.cy - top, 2 * ButtonHeight, ListLines * ButtonHeight);
    m_held.MoveWindow(Gap, Gap, middle - Gap - 1, ButtonHeight);
    m_ownList.MoveWindow(middle + 1, Gap, width - middle - Gap - 1, ButtonHeight);
    m_list.MoveWindow(Gap, top, width - 2 * Gap, height);
    return top + height;
}

void CQTSideBar4Stk::ShowSymbols()
{
    m_list.ResetContent();
    for (auto& symbol : GetSymbols())
        m_list.AddString(GetNameOf(symbol));
    // Comes last, as emptying the list also dropped its selection.
    MarkSymbol();
}

void CQTSideBar4Stk::MarkSymbol()
{
    auto& symbols = GetSymbols();
    auto place = std::ranges::find(symbols, m_symbol);
    // -1 clears the selection when the current symbol isn't in the list. Selecting from code sends
    // no LBN_SELCHANGE, so this doesn't lead back to OnSymbolChosen.
    m_list.SetCurSel(place == symbols.end() ? -1 : static_cast<int>(place - symbols.begin()));
}

std::vector<CString> CQTSideBar4Stk::FilterStockSymbols(const CString& symbols)
{
    std::vector<CString> stocks;
    for (auto& symbol : SplitText(symbols, ',')) {
        // The suffix is compared first, without regard to case, so other symbols are dropped
        // before any lookup. A symbol that FindSymbol doesn't know is dropped as well.
        auto found = symbol.Right(3).CompareNoCase(StockSuffix) ? nullptr : FindSymbol(symbol);
        if (found && DealKindOf(*found) == GX_DEAL_STOCK)
            stocks.push_back(symbol);
    }
    return stocks;
}

std::vector<CString> CQTSideBar4Stk::GetDefaultSymbols()
{
    auto held = FilterStockSymbols(m_owner->GetHeldSymbols());
    held.resize(std::min(held.size(), GetMostSymbols()));
    // Remembers the shortened list and returns a copy of it, so that FollowAccount can later
    // compare it with what is shown.
    return *(m_heldShown = std::move(held));
}

bool CQTSideBar4Stk::IsStored(const CString& symbol) const
{
    // After holdings A and B were loaded, A gives false and C true. With nothing remembered each
    // symbol gives true.
    return !m_heldShown || !std::ranges::count(*m_heldShown, symbol);
}

void CQTSideBar4Stk::Show(std::vector<CString> stocks)
{
    SetSymbols(std::move(stocks));
    SaveProductsToSettings();
}

void CQTSideBar4Stk::LoadListSymbols()
{
    // Has to precede Show: symbols from the user's list would otherwise count as holdings if they
    // were among those loaded last.
    m_heldShown.reset();
    Show(FilterStockSymbols(m_owner->GetSymbolList(OwnList)));
    m_list.SetFocus();
}

void CQTSideBar4Stk::LoadHeldSymbols()
{
    Show(GetDefaultSymbols());
    m_list.SetFocus();
}

void CQTSideBar4Stk::FollowAccount()
{
    bool isOfContracts = !IsWindowVisible();
    // An empty m_heldShown equals no list, so a list loaded by LoadListSymbols is never replaced
    // here. The order of the symbols counts in the comparison, too.
    if (!isOfContracts && m_heldShown == GetSymbols()) // else the user has turned to others since
        Show(GetDefaultSymbols());
}

// What an account holds is known a while after its login.
LRESULT CQTSideBar4Stk::OnLoginNotice(WPARAM kind, LPARAM)
{
    if (kind == QOS_Holding)
        FollowAccount();
    return 0;
}

void CQTSideBar4Stk::OnSymbolChosen()
{
    // Without a selection the list returns -1, which would turn into a huge index.
    if (int chosen = m_list.GetCurSel(); chosen >= 0)
        Choose(static_cast<std::size_t>(chosen));
}

bool CQTSideBar4Stk::OrdersByKeys() const
{
    auto* settings = m_owner->GetModeData();
    return settings && settings->isKeyboardOn;
}

// The ladder's keys only lead back there, as Tab does; those of the quantity count here, too.
BOOL CQTSideBar4Stk::PreTranslateMessage(MSG* message)
{
    constexpr WPARAM Back[] = { VK_LEFT, VK_RIGHT, VK_SPACE, VK_OEM_2, VK_DIVIDE, VK_MULTIPLY, VK_TAB };
    bool isForList = message->hwnd == m_list.m_hWnd && OrdersByKeys();
    if (isForList && message->message == WM_LBUTTONUP) // also on the stock that is shown
        m_owner->RestoreFocus();
    // A mouse release also goes on to the base class after the focus has moved; only key presses
    // can be consumed below.
    if (!isForList || message->message != WM_KEYDOWN)
        return CQTBarInterface4::PreTranslateMessage(message);
    // The high word of lParam holds the scan code and the extended-key flag besides the key code.
    // Digit 0 is valid, hence the comparison with zero. This test comes before Back, so a key that
    // counts as a keypad digit doesn't move the focus.
    if (int digit = FindKeypadDigit(static_cast<UINT>(message->wParam), HIWORD(message->lParam)); digit >= 0)
        m_owner->SelectQuantityPreset(digit);
    else if (std::ranges::count(Back, message->wParam))
        m_owner->RestoreFocus();
    else
        return CQTBarInterface4::PreTranslateMessage(message);
    // TRUE ends the handling, so the list box never sees the key.
    return TRUE;
}

void CQTSideBar4Stk::AddFigures(std::vector<SideFigure>& figures) const
{
    UINT label = FirstBalanceText;
    auto held = m_balances.value_or(StockBalances());
    // The order must match the consecutive label ids: 37203 for cash, 37204 for margin, 37205 for
    // short sales.
    for (int balance : { held.cash, held.margin, held.shortSale }) {
        auto text = FormatText("%d", balance);
        figures.push_back({ label++, m_balances ? COrderUtil::ConvertNumber(text) : CString(Unknown), "", true });
    }
}
