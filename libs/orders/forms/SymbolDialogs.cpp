/*
 * Lets the user pick contracts from the futures and option chains and hands them back as one
 * symbol, a spread or two legs with their sides. The entry functions turn the caller's values into
 * one or two legs, run the modal dialog through Choose and translate the result;
 * CallSymbolDlgSearch takes other markets to the general symbol search. Within the dialog,
 * ShowProduct fills the lines, OnPick changes the legs, and ShowQuotes redraws table, leg buttons
 * and OK from both, after each change and on a timer.
 */
#include "libs/orders/forms/SymbolDialogs.h"

#include "libs/market/Fields.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/program/Common.h"
#include "libs/quotes/PriceAge.h"
#include "libs/symbols/SymbolListMgr.h"

namespace text = trade_text;
using text::Text;

namespace {

// Chooses contracts from the chains, with their live quotes: one, a futures spread, or the two legs of a combination.
class CContractDlg : public CTradeDialog {
public:
    struct Leg {
        CString symbol;
        GX_BS side = GX_BS_BUY;
    };

    // Expects one or two legs: legs[0] is read unchecked, and the side and leg controls are arrays
    // of two. The dialog works on its own copy.
    CContractDlg(GX_DEAL market, std::vector<Leg> given, bool asksSide, CWnd* parent)
        : CTradeDialog(Text(text::ChooseProduct), parent)
        , legs(std::move(given))
        , m_market(market)
        , m_asksSide(asksSide)
    {
    }

    BOOL OnInitDialog() override;

    std::vector<Leg> legs;

private:
    // Sides take 103 and 104, leg buttons 105 and 106; a third leg would make the two ranges
    // collide.
    enum : UINT { ProductId = 100, MonthId, TableId, FirstSideId, FirstLegId = FirstSideId + 2 };
    static constexpr int QuoteFields[] = { market::FieldBid, market::FieldAsk, market::FieldPrice };
    // Calls fill columns 0 to 2 and puts 4 to 6, so this has to stay equal to the number of
    // QuoteFields.
    static constexpr int StrikeColumn = 3;

    bool IsForOptions() const { return m_market == GX_DEAL_OPTION || m_market == GX_DEAL_OPTION2; }
    CFutOptSymbolArray& Chains() const { return IsForOptions() ? CStockMgr2::arrOption : CStockMgr2::arrFutures; }
    void StartAtGiven();
    void CreateLegs(CRect line);
    int NumberOf(const CString& name);
    void ShowProduct(CString targetId, CString month = {}); // else its first one
    void ListContracts(CStrikeMonth& chain, const CString& month);
    void ShowQuotes();
    void AddQuotes(CFormTable::Row& row, const CString& symbol) const;
    void OnPick(int row, int column, bool isDouble);
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    // One row of the table. A future or a spread uses only the first key; an option line may lack
    // one of its two.
    struct Line {
        CString caption;
        std::array<PooledKey, 2> keys; // call and put
    };

    GX_DEAL m_market;
    bool m_asksSide;
    std::size_t m_activeLeg = 0;
    std::vector<Line> m_lines;
    // Choices are positions in this list, so nothing may be removed or reordered while the dialog
    // lives.
    std::vector<CString> m_offered; // products and months: they may be listed anew while the dialog is open
    CChoiceBox m_product, m_month;
    CFormTable m_table;
    std::array<CChoiceBox, 2> m_sides;
    std::array<CFormButton, 2> m_legButtons;
};

BOOL CContractDlg::OnInitDialog()
{
    constexpr int Width = 560, Step = CFormControl::Height + 8, RefreshMs = 500;
    CTradeDialog::OnInitDialog();
    // The height beside the table: one step for the product row, and one for each leg when sides
    // are asked. Two legs with sides make three steps.
    int others = Step + (m_asksSide ? Step * static_cast<int>(legs.size()) : 0);
    auto body = LayOut({ Width, others + (IsForOptions() ? 12 : 6) * CFormTable::RowHeight });
    int tableHeight = body.Height() - others;
    m_product.Create(*this, ProductId);
    m_product.MoveWindow(body.left, body.top, 180, CFormControl::Height);
    m_product.onChoice = [this](int product) { ShowProduct(m_offered[product]); };
    m_month.Create(*this, MonthId);
    m_month.SetFace(CChoiceBox::Face::Segments);
    m_month.MoveWindow(body.left + 188, body.top, Width - 188, CFormControl::Height);
    m_month.Show(IsForOptions());
    m_month.onChoice = [this](int month) { ShowProduct(m_offered[m_product.GetValue()], m_offered[month]); };
    m_table.Create(*this, TableId);
    m_table.MoveWindow(body.left, body.top + Step, Width, tableHeight);
    m_table.onPick = [this](int row, int column, bool isDouble) { OnPick(row, column, isDouble); };
    if (m_asksSide)
        CreateLegs({ CPoint(body.left, body.top + Step + tableHeight + 8), CSize(Width, CFormControl::Height) });
    // Comes after all controls exist, since it fills them through ShowProduct.
    StartAtGiven();
    SetTimer(1, RefreshMs);
    m_table.Focus();
    // FALSE tells Windows that the focus has been set here, on the table, and is to stay there.
    return FALSE;
}

void CContractDlg::CreateLegs(CRect line)
{
    constexpr int SideWidth = 130;
    for (UINT leg = 0; leg < legs.size(); ++leg, line.OffsetRect(0, line.Height() + 8)) {
        m_sides[leg].Create(*this, FirstSideId + leg);
        m_sides[leg].SetFace(CChoiceBox::Face::Segments);
        m_sides[leg].MoveWindow(line.left, line.top, SideWidth, line.Height());
        // The leg number is captured by value, because the loop variable is gone when the user
        // clicks.
        m_sides[leg].onChoice = [this, leg](int side) { legs[leg].side = static_cast<GX_BS>(side), ShowQuotes(); };
        m_legButtons[leg].Create(*this, FirstLegId + leg, false);
        m_legButtons[leg].MoveWindow(line.left + SideWidth + 8, line.top, line.Width() - SideWidth - 8, line.Height());
        m_legButtons[leg].onClick = [this, leg] { m_activeLeg = leg, ShowQuotes(); };
    }
}

void CContractDlg::StartAtGiven()
{
    // Starts as the given symbol, so that a single contract is looked up as itself, while a spread
    // is found by its first contract.
    CString first = legs[0].symbol, second;
    COrderUtil::FutureMID2TwoID(legs[0].symbol, first, second);
    auto* chain = Chains().GetStrikeMonth(first);
    // Without a chain for the first leg, all legs are emptied, the second too, and the dialog
    // opens on the first chain, or on an empty table when there are no chains.
    if (!chain) {
        for (auto& leg : legs)
            leg.symbol.Empty();
        auto* usual = Chains().GetAt(0);
        return ShowProduct(usual ? usual->targetId : CString());
    }
    auto* contract = chain->Find(first);
    auto* month = chain->GetStrikeListOnMonth(contract->month1, contract->series);
    ShowProduct(chain->targetId, month ? month->GetTitle() : CString());
}

// Gives each name a lasting number, its position: with three names listed, a new one is appended
// as 3, and asking again returns 3.
int CContractDlg::NumberOf(const CString& name)
{
    auto place = std::ranges::find(m_offered, name);
    auto number = static_cast<int>(place - m_offered.begin());
    if (place == m_offered.end())
        m_offered.push_back(name);
    return number;
}

void CContractDlg::ListContracts(CStrikeMonth& chain, const CString& month)
{
    if (auto list = std::ranges::find(chain.months, month, &COptSymbolList::GetTitle); list != chain.months.end()) {
        for (auto& contract : list->contracts) {
            // Neighbours of equal strike share a line: 18000 call, 18000 put, 18100 call make two.
            // This relies on the list keeping equal strikes together.
            if (m_lines.empty() || m_lines.back().caption != contract.strike)
                m_lines.push_back({ contract.strike });
            // A call goes to key 0 and a put to key 1, as the table and OnPick expect.
            m_lines.back().keys[!contract.isCall] = PooledKey(contract.symbol);
        }
    }
    for (auto first = chain.futures.begin(); first != chain.futures.end(); ++first) {
        if (m_market == GX_DEAL_FUTURES)
            m_lines.push_back({ first->name, { PooledKey(first->symbol) } });
        // Pairs each contract with those after it, so three contracts give 1/2, 1/3 and 2/3, and
        // no pair appears twice or reversed. Pairs for which no spread id can be made are left
        // out.
        for (auto second = first + 1; m_market == GX_DEAL_FUTURES2 && second != chain.futures.end(); ++second) {
            if (CString id; COrderUtil::MakeFutureMProdID(first->symbol, second->symbol, id))
                m_lines.push_back({ first->name + " / " + second->name, { PooledKey(id) } });
        }
    }
}

// Rebuilds both choice boxes and the lines from the chains as they are now, so contracts listed
// since the dialog opened appear on the next choice.
void CContractDlg::ShowProduct(CString targetId, CString month)
{
    std::vector<FormChoice> products, months;
    for (auto& chain : Chains())
        products.push_back({ NumberOf(chain.targetId), chain.name });
    m_product.Set(products, NumberOf(targetId));
    m_lines.clear();
    // The lines are already cleared here, so an unknown product shows an empty table rather than
    // the contracts of the former one.
    auto* chain = Chains().LookupFromTargetID(targetId);
    if (!chain)
        return ShowQuotes();
    if (month.IsEmpty() && !chain->months.empty())
        month = chain->months.front().GetTitle();
    for (auto& list : chain->months)
        months.push_back({ NumberOf(list.GetTitle()), list.GetTitle() });
    m_month.Set(months, NumberOf(month));
    ListContracts(*chain, month);
    // The rows have to be in the table before CentreOn is given one of their numbers.
    ShowQuotes();

    auto level = GetTradeHub()->GetPriceNow(chain->underlying);
    // Prefers the line that holds the first leg. An empty leg is ruled out, as it could match a
    // line whose call or put is missing.
    auto middle = std::ranges::find_if(m_lines, [&](auto& line) {
        return std::ranges::count(line.keys, legs[0].symbol, &PooledKey::GetSymbol) && !legs[0].symbol.IsEmpty();
    });
    // Otherwise options open at the first strike not below the underlying: at 18030, with 18000
    // and 18100 listed, that is 18100. If there is none, the number is -1.
    if (middle == m_lines.end() && IsForOptions())
        middle = std::ranges::find_if(m_lines, [&](auto& line) { return atof(line.caption) >= level; });
    m_table.CentreOn(middle == m_lines.end() ? -1 : static_cast<int>(middle - m_lines.begin()));
}

void CContractDlg::AddQuotes(CFormTable::Row& row, const CString& symbol) const
{
    auto* key = GetTradeHub()->GetPoolStockKey(symbol);
    // Compares with all legs, so both halves of a combination are marked, each across its three
    // quote cells.
    bool isChosen = key && std::ranges::count(legs, symbol, &Leg::symbol);
    for (int field : QuoteFields) {
        auto price = COrderUtil::GetFieldPrice(key, field);
        auto text = price ? COrderUtil::FormatPrice(*price) : CString("--");
        if (price && field == market::FieldPrice)
            text += GetPriceAgeMark(*key);
        row.push_back({ text, Tone::Plain, isChosen });
    }
}

// Builds everything anew from m_lines and legs and keeps no state of its own, so whatever changes
// either of them has to call it afterwards.
void CContractDlg::ShowQuotes()
{
    std::vector<CFormTable::Column> columns;
    auto addColumns = [&](const CString& prefix) {
        for (auto caption : { text::Bid, text::Ask, text::Last })
            columns.push_back({ prefix + Text(caption), DT_RIGHT });
    };
    // Seven columns for options, with the strike in the middle, and four otherwise, with the name
    // first. The cells added below must follow the same order.
    if (IsForOptions())
        addColumns(Text(text::Call));
    columns.push_back({ Text(IsForOptions() ? text::Strike : text::Product), IsForOptions() ? DT_CENTER : DT_LEFT });
    addColumns(IsForOptions() ? Text(text::Put) : "");
    std::vector<CFormTable::Row> rows;
    for (auto& line : m_lines) {
        auto& row = rows.emplace_back();
        if (IsForOptions())
            AddQuotes(row, line.keys[0].GetSymbol());
        row.push_back({ line.caption, Tone::Accent, !IsForOptions() && line.keys[0].GetSymbol() == legs[0].symbol });
        // The index is 1 for options, the put, and 0 otherwise, where the only key belongs to the
        // contract or spread itself.
        AddQuotes(row, line.keys[IsForOptions()].GetSymbol());
    }
    m_table.Set(std::move(columns), std::move(rows));

    // The side boxes and leg buttons were created only when sides are asked; without that they
    // must not be touched.
    for (std::size_t leg = 0; m_asksSide && leg < legs.size(); ++leg) {
        auto& [symbol, side] = legs[leg];
        m_sides[leg].Set(
            { { GX_BS_BUY, Text(text::Buy), Tone::Buy }, { GX_BS_SELL, Text(text::Sell), Tone::Sell } }, side);
        auto name = symbol.IsEmpty() ? Text(text::ChooseInTable) : COrderUtil::FormatSymbolString(symbol, "", 0);
        if (legs.size() > 1)
            name = Text(leg ? text::SecondLeg : text::FirstLeg) + "  " + name;
        m_legButtons[leg].Set(name, CFormButton::Face::Outline, leg == m_activeLeg ? Tone::Accent : Tone::Dim);
    }
    bool areDistinct = legs.size() == 1 || legs[0].symbol != legs[1].symbol;
    // OK needs a symbol in every leg, and two different ones in a pair. Choose's callers rely on
    // this and don't test for empty legs.
    GetOKButton().EnableWindow(areDistinct && std::ranges::none_of(legs, &CString::IsEmpty, &Leg::symbol));
}

// With two legs, clicks on A, B and C give A/B and then A/C: the first leg changes again only
// after its button was pressed.
void CContractDlg::OnPick(int row, int column, bool isDouble)
{
    auto& symbol = m_lines[row].keys[IsForOptions() && column > StrikeColumn].GetSymbol();
    // The strike cell belongs to neither call nor put, and a missing contract has an empty symbol;
    // both leave the legs as they are.
    if (symbol.IsEmpty() || (IsForOptions() && column == StrikeColumn))
        return;
    if (isDouble) { // the first click has chosen it, unless that met another one
        // Confirms only a single leg, and only if the double click is on the contract already
        // chosen. In a pair it does nothing more.
        if (legs.size() == 1 && legs[0].symbol == symbol)
            GetOKButton().OnKey(VK_RETURN, false);
        return;
    }
    legs[m_activeLeg].symbol = symbol;
    m_activeLeg = legs.size() - 1; // two clicks choose a pair, the next one, too
    ShowQuotes();
}

LRESULT CContractDlg::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The timer message ends here; it only redraws, so a choice in progress isn't disturbed by new
    // quotes.
    return message == WM_TIMER ? (ShowQuotes(), 0) : CTradeDialog::WindowProc(message, wParam, lParam);
}

// True only after OK; when the dialog is cancelled, the caller's legs stay as they were.
bool Choose(CWnd* parent, int market, std::vector<CContractDlg::Leg>& legs, bool asksSide)
{
    CContractDlg dialog(static_cast<GX_DEAL>(market), legs, asksSide, parent);
    if (qoDoModal(&dialog) != IDOK)
        return false;
    legs = dialog.legs;
    return true;
}

// The side of the leg that costs more now: a buy pays. Their last prices may be of different days.
GX_BS SideOfWhole(const std::vector<CContractDlg::Leg>& legs)
{
    auto cost = [](auto& leg) { return COrderUtil::GetLastFitPrice(PooledKey(leg.symbol).Get(), leg.side); };
    // The comparison serves as the index: costs of 50 and 30 give 0, the side of the first leg,
    // and so do equal costs.
    return legs[cost(legs[1]) > cost(legs[0])].side;
}

}

int CallSymbolDlgSearch(CWnd* parent, int market, CString& symbol, CString& name)
{
    if (AccountKindOf(static_cast<GX_DEAL>(market)) == GX_ACCOUNT_FUTOPT) {
        // Works on a copy, so a cancelled choice leaves the caller's symbol and name alone;
        // ConvertSymbol fills them only after OK.
        std::vector<CContractDlg::Leg> legs { { symbol } };
        return Choose(parent, market, legs, false) && COrderUtil::ConvertSymbol(legs[0].symbol, market, symbol, name);
    }
    auto* lists = GetTradeHub()->GetQOSymbolListMgr();
    RwSymbolInfo found {};
    return lists && CQOSymbolListMgr::DoSearchUI(lists, lists->GetSymbolTableMgr(), parent, symbol, &found)
        && COrderUtil::ConvertSymbol(found.id, market, symbol, name);
}

int CallSymbolDlgSearchM(CWnd* parent, int market, int& buysFirst, int& buysSecond, GX_BS& side,
    CSymbolInfoFutOpt& first, CSymbolInfoFutOpt& second)
{
    std::vector<CContractDlg::Leg> legs { { first.symbol, buysFirst ? GX_BS_BUY : GX_BS_SELL },
        { second.symbol, buysSecond > 0 ? GX_BS_BUY : GX_BS_SELL } };
    bool isSpread = market == GX_DEAL_FUTURES2;
    if (isSpread) {
        // A spread is chosen as one leg under its joint id, with the side of the whole; any side
        // but a sell counts as a buy.
        legs = { { "", side == GX_BS_SELL ? GX_BS_SELL : GX_BS_BUY } };
        COrderUtil::MakeFutureMProdID(first.symbol, second.symbol, legs[0].symbol);
    }
    if (!Choose(parent, market, legs, true))
        return 0;
    auto whole = isSpread ? legs[0].side : SideOfWhole(legs);
    if (isSpread) {
        // Copied first, because the next line replaces the legs that hold it.
        auto id = legs[0].symbol;
        // The second contract takes the side of the whole and the first the opposite: a bought
        // spread sells the first and buys the second.
        legs = { { "", whole == GX_BS_BUY ? GX_BS_SELL : GX_BS_BUY }, { "", whole } };
        COrderUtil::FutureMID2TwoID(id, legs[0].symbol, legs[1].symbol);
    }
    auto& chains = isSpread ? CStockMgr2::arrFutures : CStockMgr2::arrOption;
    auto *one = chains.GetFutOptSymbolInfo(legs[0].symbol), *other = chains.GetFutOptSymbolInfo(legs[1].symbol);
    // Both contracts must be found before anything is written, so a result of 0 leaves all the
    // caller's values unchanged.
    if (!one || !other)
        return 0;
    first = *one;
    second = *other;
    buysFirst = legs[0].side == GX_BS_BUY;
    buysSecond = legs[1].side == GX_BS_BUY;
    side = whole;
    return 1;
}

// Asks for one leg with its side, which may also be a spread under its joint id. Cancelling
// returns 0 and changes nothing.
int StrategyGetSymbol(int market, CWnd* parent, CString& symbol, CString& name, GX_BS& side)
{
    std::vector<CContractDlg::Leg> legs { { symbol, side == GX_BS_SELL ? GX_BS_SELL : GX_BS_BUY } };
    if (!Choose(parent, market, legs, true))
        return 0;
    side = legs[0].side;
    return COrderUtil::ConvertSymbol(legs[0].symbol, market, symbol, name);
}
