/*
 * Compares the packs that a tile's rule can build, one row for each, with figures worked out from
 * current prices. Fill builds the rows, Recalculate and ComputeRow work out the figures, and
 * SortBy orders the rows and shows them. List row and index in m_rows have to match, as selection,
 * colours and figures are all looked up by that number. The user leaves with the selected packs,
 * or orders the first of them directly through CStrategyConfirmOrderDlg.
 */
#include "trade/strategy/StrategyLookDlg.h"

#include "libs/market/Exchanges.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Common.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/PriceAge.h"
#include "libs/text/Texts.h"
#include "platform/ctl/combobox.h"
#include "shell/AppValues.h"
#include "trade/strategy/CalcInput.h"
#include "trade/strategy/StrategyConfirmOrderDlg.h"

using namespace OptionCalcEng;

namespace {

constexpr UINT WM_CONTRACTS_CHANGED = WM_USER + 0x274;

enum : UINT {
    IntervalLabel = 650,
    IntervalBox = 670,
    ContractBox = 671,
    RecalculateButton = 740,
    OrderBoxButton = 741,
    PlaceOrderButton = 742,
    RangesField = 1121,
    PackList = 1225,
    RangesArrows = 1245,
};

enum : UINT {
    NearMonthText = 37492,
    FarMonthText = 37493,
    ShortDatedText = 64150,
    ChooseText = 37359,
    FirstHeading = 38070,
    NoDirectOrderText = 38080,
    NothingFoundText = 63584,
    VolatilityNoticeText = 64905,
};

// These are list columns and also offsets from FirstHeading, so their order has to match the
// heading texts.
enum { LegsColumn, Premium, ExpectedReturn, Probability, BestProfit, WorstLoss, Ratio, BreakEvens, ColumnCount };

constexpr int Intervals[] = { 50, 100, 200, 300, 400, 500 };
// An index into Intervals, so the usual interval is 100.
constexpr int UsualInterval = 1;
constexpr double UsualRanges = 5, LookMostRanges = 20;
constexpr int LongestHolding = 365;
constexpr double Endless = std::numeric_limits<double>::infinity();

// Outlives the dialog and is shared by its instances. ComputeRow reads the ranges from here, not
// from the field.
double s_lastRanges = UsualRanges; // that a comparison was made with

CString DescribeLeg(const StrategyLeg& leg)
{
    // The side's own value is a character code, which %c prints.
    auto side = static_cast<char>(leg.side);
    auto& contract = leg.contract;
    if (!leg.IsOption())
        return FormatText("%c %s", side, contract.name);
    auto* right = contract.isCall ? "CALL" : "PUT";
    // Keeps the last two digits: 202403 gives month 3.
    int month = contract.month1 % 100;
    auto series = contract.series.IsEmpty() ? CString() : contract.series + " ";
    return FormatText("%c %s %d月%s%s", side, contract.strike, month, series, right);
}

CString DescribePack(const CStrategyPack& pack)
{
    CString text;
    for (auto& leg : pack.legs)
        text += (text.IsEmpty() ? "" : "／") + DescribeLeg(leg);
    return text;
}

CString FormatFigure(const StatData& stat, int column)
{
    switch (column) {
    case Premium:
        return FormatText("%.2f", stat.premium);
    case ExpectedReturn:
        return FormatText("%.2f", stat.expectedReturn);
    case Probability:
        // The probability is a fraction: 0.4567 is shown as 45.67%.
        return FormatText("%.2f%%", stat.profitProbability * 100);
    case BestProfit:
        return FormatText("%.2f", stat.profitTarget);
    case WorstLoss:
        return FormatText("%.2f", stat.maxRisk);
    case Ratio:
        // A risk of 0 can't be divided by, so a text takes the place of the number. GetSortKey
        // treats the same case as infinity, which puts such rows above every finite ratio.
        return stat.maxRisk == 0 ? GetString(texts::Unlimited) : FormatText("%.4f", stat.profitTarget / stat.maxRisk);
    default:
        break;
    }
    CString text;
    // Shows two points at most, as in 9800.00,10200.00; further ones are dropped.
    for (std::size_t i = 0; i < std::min<std::size_t>(stat.breakEvens.size(), 2); ++i)
        text += CString(FormatText(i ? ",%.2f" : "%.2f", stat.breakEvens[i]));
    return text;
}

// Has to follow the columns of FormatFigure, so that rows are ordered by what they show.
// Break-even points are compared by the first one, and a pack without any counts as 0.
double GetSortKey(const StatData& stat, int column)
{
    switch (column) {
    case Premium:
        return stat.premium;
    case ExpectedReturn:
        return stat.expectedReturn;
    case Probability:
        return stat.profitProbability;
    case BestProfit:
        return stat.profitTarget;
    case WorstLoss:
        return stat.maxRisk;
    case Ratio:
        return stat.maxRisk == 0 ? Endless : stat.profitTarget / stat.maxRisk;
    default:
        return stat.breakEvens.empty() ? 0 : stat.breakEvens.front();
    }
}

}

IMPLEMENT_DYNAMIC(CStrategyLookDlg, CXTResizeDialog)

BEGIN_MESSAGE_MAP(CStrategyLookDlg, CXTResizeDialog)
ON_CONTROL(CBN_SELCHANGE, ContractBox, Refill)
ON_CONTROL(CBN_SELCHANGE, IntervalBox, Refill)
ON_BN_CLICKED(RecalculateButton, OnRecalculate)
ON_BN_CLICKED(OrderBoxButton, OnOrderBox)
ON_BN_CLICKED(PlaceOrderButton, OnPlaceOrder)
ON_CONTROL(EN_CHANGE, RangesField, OnRangesChanged)
ON_NOTIFY(LVN_COLUMNCLICK, PackList, OnHeaderClick)
ON_NOTIFY(NM_CUSTOMDRAW, PackList, OnCustomDraw)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
ON_MESSAGE(WM_CONTRACTS_CHANGED, OnContractsChanged)
ON_WM_DESTROY()
END_MESSAGE_MAP()

CStrategyLookDlg::CStrategyLookDlg(CStrategyPane& tile, CWnd* parent)
    : CXTResizeDialog(413, parent)
    , m_tile(tile)
{
}

BOOL CStrategyLookDlg::OnInitDialog()
{
    SetResize(PackList, { 0, 0 }, { 1, 1 });
    SetResize(RecalculateButton, { 1, 0 }, { 1, 0 });
    for (auto id : { OrderBoxButton, PlaceOrderButton })
        SetResize(id, { 1, 1 }, { 1, 1 });
    CXTResizeDialog::OnInitDialog();
    // Without a rule there are no packs to build, so the dialog closes before it touches the list.
    if (!m_tile.GetRule()) {
        EndDialog(IDCANCEL);
        return TRUE;
    }
    CString caption;
    GetWindowText(caption);
    SetWindowText(caption + " " + m_tile.Name + " " + GetString(VolatilityNoticeText));

    m_list.SubclassDlgItem(PackList, this);
    m_list.SetExtendedStyle(LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT | LVS_EX_INFOTIP);
    // The widths start at 0, as FitColumns sets them from the contents.
    for (int column = 0; column < ColumnCount; ++column)
        m_list.InsertColumn(column, GetString(FirstHeading + column), column ? LVCFMT_RIGHT : LVCFMT_LEFT, 0);
    m_ranges.SubclassDlgItem(RangesField, this);
    m_rangesArrows.SubclassDlgItem(RangesArrows, this);
    m_rangesArrows.SetRange(0.5, LookMostRanges);
    m_rangesArrows.SetStep(0.5);
    m_rangesArrows.SetValue(UsualRanges);
    // Comes before the rows are built, because Fill reads interval and contract from these boxes.
    FillChoices();
    Refill();
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    m_list.SetFocus();
    return FALSE;
}

void CStrategyLookDlg::OnDestroy()
{
    // Ends the notices while the window handle is still valid.
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    CXTResizeDialog::OnDestroy();
}

void CStrategyLookDlg::FillChoices()
{
    auto* contracts = static_cast<CComboBox*>(GetDlgItem(ContractBox));
    // The position in the box goes to BuildPacks as the contract number, so the order of these
    // texts matters.
    for (auto text : { NearMonthText, FarMonthText, ShortDatedText })
        contracts->AddString(GetString(text));
    contracts->SetCurSel(NearMonth);
    auto* intervals = static_cast<CComboBox*>(GetDlgItem(IntervalBox));
    bool hasInterval = m_tile.GetRule()->HasStrikeInterval();
    GetDlgItem(IntervalLabel)->EnableWindow(hasInterval);
    intervals->EnableWindow(hasInterval);
    // The interval box then stays empty, its selection reads as -1, and Fill passes an interval of
    // 0.
    if (!hasInterval)
        return;
    for (int interval : Intervals)
        intervals->AddString(CString(FormatText("%d", interval)));
    intervals->SetCurSel(UsualInterval);
}

// ---- The rows -----------------------------------------------------------------------------------------------------

void CStrategyLookDlg::Fill(const CStrategyPackVector& selected)
{
    int interval = static_cast<CComboBox*>(GetDlgItem(IntervalBox))->GetCurSel();
    int contract = static_cast<CComboBox*>(GetDlgItem(ContractBox))->GetCurSel();
    CStrategyPackVector packs;
    m_tile.GetRule()->BuildPacks(interval < 0 ? 0 : Intervals[interval], &packs, contract);
    m_rows.clear();
    // The list must be empty before SortBy runs. SortBy copies the selection of the list into the
    // rows, and old items would overwrite the marks set below.
    m_list.DeleteAllItems();
    for (auto& pack : packs) {
        auto& row = m_rows.emplace_back(Row { .pack = std::move(pack) });
        // Selection survives a rebuild by comparing whole packs; one that is no longer built just
        // drops out.
        row.isSelected = std::ranges::count(selected, row.pack) > 0;
        for (auto& leg : row.pack.legs) {
            // A key is added even if it leads to no contract, because ComputeRow pairs keys and
            // legs by index.
            if (auto* key = row.keys.emplace_back(leg.contract.symbol).Get())
                key->UpdateQuote();
        }
    }
    // Works without messages here, and the rows are sorted by the next call.
    Recalculate(false);
    SortBy(m_sortColumn, m_isAscending);
    FitColumns();
    if (m_rows.empty())
        return void(ShowMessageBoxById(this, NothingFoundText));
    // With nothing selected, the suggested row is taken, or row 0 when there is no suggestion.
    int first = m_list.GetNextItem(-1, LVNI_SELECTED);
    if (first < 0)
        first = std::max(FindSuggested(), 0);
    m_list.SetItemState(first, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    m_list.EnsureVisible(first, FALSE);
}

void CStrategyLookDlg::FitColumns()
{
    constexpr int SortMarkRoom = 14;
    CTradeUtility::AdjustListColWidth(m_list);
    // The automatic width doesn't allow for the sort arrow, so room is added for it.
    for (int column = 0; column < BreakEvens; ++column)
        m_list.SetColumnWidth(column, m_list.GetColumnWidth(column) + SortMarkRoom);
    // The last column gets the larger of two widths: what its rows need and what is left of the
    // list. If the rows need 120 and 80 are left, it becomes 120.
    m_list.SetColumnWidth(BreakEvens, LVSCW_AUTOSIZE);
    int forRows = m_list.GetColumnWidth(BreakEvens);
    m_list.SetColumnWidth(BreakEvens, LVSCW_AUTOSIZE_USEHEADER); // what the others leave
    m_list.SetColumnWidth(BreakEvens, std::max(forRows, m_list.GetColumnWidth(BreakEvens)));
}

// Gives the index in m_rows, or -1 when no pack is suggested.
int CStrategyLookDlg::FindSuggested() const
{
    auto found = std::ranges::find_if(m_rows, [](auto& row) { return row.pack.Suggested; });
    return found == m_rows.end() ? -1 : static_cast<int>(found - m_rows.begin());
}

// With showsErrors the user has asked for this: a wrong number brings a message and the old
// figures stay. Otherwise the last usable number steps in silently, so that new rows still get
// figures.
void CStrategyLookDlg::Recalculate(bool showsErrors)
{
    double ranges = m_ranges.GetNumber();
    // Accepts anything above 0 up to and including 20. After 25 is entered, the field goes back to
    // the number last used.
    if (ranges <= 0 || ranges > LookMostRanges) {
        if (showsErrors)
            ShowMessageBox(this, FormatText(GetString(texts::VolatilityRange), 0, static_cast<int>(LookMostRanges)));
        m_rangesArrows.SetValue(s_lastRanges);
        m_ranges.SetSel(0, -1);
        if (showsErrors)
            return;
        ranges = s_lastRanges;
    }
    // Has to be set before the loop, as ComputeRow takes it from there.
    s_lastRanges = ranges;
    for (auto& row : m_rows)
        ComputeRow(row);
    if (showsErrors)
        SortBy(m_sortColumn, m_isAscending);
}

// Fills in row.stat only when everything succeeds. On failure the row keeps what it had, which for
// a new row is nothing, and OnQuoteNotice tries again later.
bool CStrategyLookDlg::ComputeRow(Row& row) const
{
    std::vector<OptionCalcEng::Item> items;
    // The holding time shrinks to the option that expires first: with 12 and 40 days left it is
    // 12. Futures don't shorten it.
    int days = LongestHolding;
    for (std::size_t i = 0; i < row.pack.legs.size(); ++i) {
        auto& leg = row.pack.legs[i];
        auto* key = row.keys[i].Get();
        double price = key ? CStockMgr2::GetPriceNow(key) : 0;
        // One leg without a price is enough to give up, since figures for the rest would describe
        // another strategy.
        if (price == 0)
            return false;
        items.push_back(MakeCalcItem(leg.contract, leg.side == GX_BS_BUY, price));
        if (leg.IsOption())
            days = std::min(days, items.back().daysLeft);
    }
    // The outlook depends on the underlying of the first option. If there is no option, there is
    // no outlook and the row stays without figures.
    auto* option = row.pack.GetFirstOption();
    auto* chain = option ? CStockMgr2::arrOption.GetStrikeMonth(option->contract.symbol) : nullptr;
    auto outlook = chain ? MakeOutlook(chain->targetId, s_lastRanges, days) : std::nullopt;
    Result result;
    if (!outlook || !COptionCalcEng::CalcStrategyStat(items, *outlook, false, result))
        return false;
    row.stat = result.stat;
    return true;
}

void CStrategyLookDlg::SortBy(int column, bool isAscending)
{
    m_sortColumn = column;
    m_isAscending = isAscending;
    auto keyOf = [=](const Row& row) {
        // Compares strikes as numbers, so 9800 comes before 10200; as text it would come after.
        if (column == LegsColumn)
            return atof(row.pack.legs.front().contract.strike);
        // Rows without figures count as lowest: they come first in ascending order and last in
        // descending order.
        return row.stat ? GetSortKey(*row.stat, column) : -Endless;
    };
    // Must happen before sorting, while list row and index in m_rows still mean the same pack.
    for (int row = 0; row < m_list.GetItemCount(); ++row)
        m_rows[row].isSelected = m_list.GetItemState(row, LVIS_SELECTED) != 0;
    // A stable sort leaves equal rows in their former order, so packs with the same premium stay
    // in the order of the previous sort.
    std::ranges::stable_sort(
        m_rows, [&](auto& a, auto& b) { return isAscending ? keyOf(a) < keyOf(b) : keyOf(a) > keyOf(b); });
    ShowRows();
}

void CStrategyLookDlg::ShowRows()
{
    // Drawing is off while the list is rebuilt, to avoid flicker.
    m_list.SetRedraw(FALSE);
    m_list.DeleteAllItems();
    for (int row = 0; row < std::ssize(m_rows); ++row) {
        m_list.InsertItem(row, DescribePack(m_rows[row].pack));
        ShowFigures(row);
        if (m_rows[row].isSelected)
            m_list.SetItemState(row, LVIS_SELECTED, LVIS_SELECTED);
    }
    m_list.SetRedraw(TRUE);
    auto* header = m_list.GetHeaderCtrl();
    for (int column = 0; column < ColumnCount; ++column) {
        HDITEM item { .mask = HDI_FORMAT };
        header->GetItem(column, &item);
        // Both arrows are cleared first, or the column sorted by before would keep its mark.
        item.fmt &= ~(HDF_SORTUP | HDF_SORTDOWN);
        if (column == m_sortColumn)
            item.fmt |= m_isAscending ? HDF_SORTUP : HDF_SORTDOWN;
        header->SetItem(column, &item);
    }
}

void CStrategyLookDlg::ShowFigures(int row)
{
    // A row without figures keeps its cells blank until ComputeRow succeeds.
    for (int column = Premium; column < ColumnCount && m_rows[row].stat; ++column)
        m_list.SetItemText(row, column, FormatFigure(*m_rows[row].stat, column));
}

// A second click turns the order round; a third goes back to the strikes.
void CStrategyLookDlg::OnHeaderClick(NMHDR* header, LRESULT* result)
{
    *result = 0;
    int column = reinterpret_cast<NMLISTVIEW*>(header)->iSubItem;
    bool isSame = column == m_sortColumn;
    // On another column the first click sets the count to 0 and keeps the direction, the second
    // makes it 1 and reverses, and the third makes it 2 and returns to ascending strikes. The legs
    // column isn't counted and just reverses.
    m_repeatedClicks = isSame && column != LegsColumn ? m_repeatedClicks + 1 : 0;
    if (m_repeatedClicks < 2)
        return SortBy(column, isSame ? !m_isAscending : m_isAscending);
    m_repeatedClicks = 0;
    SortBy(LegsColumn, true);
}

void CStrategyLookDlg::OnCustomDraw(NMHDR* header, LRESULT* result)
{
    // The list asks for colours row by row only if the first stage answers with
    // CDRF_NOTIFYITEMDRAW.
    auto* draw = reinterpret_cast<NMLVCUSTOMDRAW*>(header);
    *result = draw->nmcd.dwDrawStage == CDDS_PREPAINT ? CDRF_NOTIFYITEMDRAW : CDRF_DODEFAULT;
    auto row = static_cast<std::size_t>(draw->nmcd.dwItemSpec);
    if (draw->nmcd.dwDrawStage != CDDS_ITEMPREPAINT || row >= m_rows.size())
        return;
    bool isSuggested = m_rows[row].pack.Suggested;
    draw->clrText = isSuggested ? RGB(255, 0, 0) : RGB(0, 0, 0);
    // Suggested packs have a colour of their own; the others alternate between two backgrounds.
    draw->clrTextBk = isSuggested ? RGB(255, 225, 96) : row % 2 ? RGB(225, 244, 253) : RGB(255, 255, 255);
}

// The figures stay till the user asks anew; only what had no quote yet is filled in.
LRESULT CStrategyLookDlg::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    bool isOfContracts = DataNotify::FromMessage(kind, payload).GetExchange() == market::ExchangeTaiwanFutures;
    if (kind == RWS_ExchChangeEnd && isOfContracts) // they are listed anew once all windows have heard of it
        PostMessage(WM_CONTRACTS_CHANGED);
    // Rows filled in here aren't sorted again, so nothing moves under the user's pointer.
    for (int row = 0; row < std::ssize(m_rows); ++row) {
        if (!m_rows[row].stat && ComputeRow(m_rows[row]))
            ShowFigures(row);
    }
    return 0;
}

LRESULT CStrategyLookDlg::OnContractsChanged(WPARAM, LPARAM)
{
    // The selected packs are copies, taken before Fill clears the rows they come from.
    Fill(GetSelectedPacks());
    return 0;
}

// One decimal is enough; a longer text gives way to the last one.
void CStrategyLookDlg::OnRangesChanged()
{
    CString text;
    m_ranges.GetWindowText(text);
    int point = text.Find('.');
    // With 2.5 the length less the position of the point is 3 - 1 = 2, which is accepted; with
    // 2.55 it is 3, and 2.5 is put back. Putting it back raises this notice again, but that text
    // passes, so it ends there.
    if (point < 0 || text.GetLength() - point <= 2) {
        m_acceptedRanges = text;
        return;
    }
    m_ranges.SetWindowText(m_acceptedRanges);
    m_ranges.SetSel(m_acceptedRanges.GetLength(), m_acceptedRanges.GetLength());
}

// ---- What becomes of them -----------------------------------------------------------------------------------------

CStrategyPackVector CStrategyLookDlg::GetSelectedPacks() const
{
    CStrategyPackVector packs;
    // Each search starts from the row found before, and -1 ends the loop.
    for (int row = m_list.GetNextItem(-1, LVNI_SELECTED); row >= 0; row = m_list.GetNextItem(row, LVNI_SELECTED))
        packs.push_back(m_rows[row].pack);
    return packs;
}

void CStrategyLookDlg::OnOrderBox()
{
    // An empty selection leaves the dialog open with a message.
    m_chosen = GetSelectedPacks();
    if (m_chosen.empty())
        ShowMessageBoxById(this, ChooseText);
    else
        EndDialog(IDOK);
}

void CStrategyLookDlg::OnPlaceOrder()
{
    auto packs = GetSelectedPacks();
    if (packs.empty()) {
        ShowMessageBoxById(this, ChooseText);
        return;
    }
    // Of several selected packs, the topmost one is ordered.
    auto order = MakeStrategyOrder(packs.front());
    if (!order) {
        // An order can fail for two reasons: with live quotes the strategy is taken to be
        // unsuitable, otherwise the prices are too old.
        ShowMessageBoxById(this, AreQuotesLive() ? NoDirectOrderText : OldPricesText);
        return;
    }
    // This window may be gone by the time the inner dialog returns.
    WindowGuard alive(this);
    CStrategyConfirmOrderDlg dialog(*order, this);
    // IDCANCEL although the order was sent: StrategyGallery::Choose then returns no packs, so the
    // caller doesn't receive the same strategy a second time.
    if (qoDoModal(&dialog) == IDOK && alive)
        EndDialog(IDCANCEL);
}
