/*
 * Ties together the bar of conditions, the table of warrants and the chart of their gains. What
 * the user types reaches OnConditions as text, is stored, and becomes m_assumptions, the numbers
 * MakeCurve computes with. Conditions left open are filled from the quote of the underlying by
 * FillOpenConditions, which has to run before RebuildCurves because the curves read m_assumptions.
 * m_live remembers what was filled in, so that LeaveOpen can tell it from typed values. Clicks in
 * the chart come back as symbols and are turned into rows of the table.
 */
#include "panes/quote/warrants/WarrantAnalysis.h"

#include "libs/market/Fields.h"
#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteGridBlock.h"
#include "panes/quote/QuoteModeData.h"
#include "shell/AppValues.h"
#include "ui/chart/BarChart.h"
#include "ui/quote/QuoteFields.h"
#include "util/ColorSet.h"

namespace {

constexpr UINT ChartId = 8073, NoWarrantsText = 40146;
constexpr int PricesBesideBase = 10; // on each side, one percent apart

// No value when the remaining time is unknown; GetYears then passes on NoNumber.
std::optional<int> GetRemainingDays(CStockKey& warrant)
{
    int days = 0;
    return CWarrantCalcEngine::GetRemDay(&warrant, days) ? std::optional(days) : std::nullopt;
}

}

// With an area from 0 to 1000, a bar of 40, twelve rows of 300 and a row of 20, the table first
// reaches from 40 to 500. Its height of 460 is at least 320, so it is cut to end at 340, and the
// chart gets 340 to 1000.
WarrantPlaces ArrangeWarrantAnalysis(const CRect& area, int barHeight, int heightOfTwelveRows, int rowHeight)
{
    WarrantPlaces places { area, area, area };
    places.conditions.bottom = std::min<int>(area.top + barHeight, area.bottom);
    places.table.top = places.conditions.bottom;
    // An area lower than the bar leaves table and chart without height, but not with a negative
    // one.
    places.table.bottom = std::max<int>(area.CenterPoint().y, places.table.top);
    if (places.table.Height() >= heightOfTwelveRows + rowHeight)
        places.table.bottom = places.table.top + heightOfTwelveRows;
    places.chart.top = places.table.bottom;
    return places;
}

CWarrantAnalysis::CWarrantAnalysis(IQuoteTablePane& table, IWarrantAnalysisPane& pane, const CQuoteGridBlock& grids)
    : m_table(table)
    , m_pane(pane)
    , m_grids(grids)
{
}

bool CWarrantAnalysis::Create(CWnd* parent)
{
    if (!m_conditions.CreateStrip(parent) || !m_chart.Create(parent, ChartId))
        return false;
    auto& settings = *Settings();
    const WarrantConditions conditions { settings.GetBaseSymbol(), settings.GetBasePrice(), settings.GetVolatility(),
        settings.GetHoldDays() };
    m_conditions.SetConditions(conditions);
    // OpenUnderlying reads the symbol from m_assumptions, so this comes first.
    m_assumptions = WarrantAssumptions::Of(conditions);
    m_chart.SetTab(settings.GetWrtChartType());
    m_chart.SetHighlight(settings.GetWrtActiveID());
    OpenUnderlying();
    return true;
}

void CWarrantAnalysis::ApplyLooks(const CColorSet& colors, CFont& font)
{
    for (int i = 0; auto& color : m_curveColors)
        color = colors.GetColor(FirstCurveColor + i++);
    m_conditions.ApplyLooks(colors, font);
    m_chart.ApplyLooks(colors, font);
    // The curves hold copies of their colors.
    RebuildCurves();
}

WarrantPlaces CWarrantAnalysis::GetPlaces(const CRect& area)
{
    constexpr int TableRows = 12, BlockGap = 2;
    auto* grid = m_grids.GetGrid(0);
    // Without a grid there are no row heights to go by; the table takes the whole area.
    if (!grid)
        return { .table = area };
    return ArrangeWarrantAnalysis(area, m_conditions.FitInto(area.Width()),
        grid->GetHeaderHeight() + TableRows * grid->GetRowHeight() + BlockGap, grid->GetRowHeight());
}

void CWarrantAnalysis::Place(const CRect& area)
{
    auto places = GetPlaces(area);
    m_conditions.MoveWindow(places.conditions);
    // SW_SHOWNA shows the bar without activating it.
    m_conditions.ShowWindow(SW_SHOWNA);
    m_chart.MoveWindow(places.chart);
}

// ---- The underlying -----------------------------------------------------------------------------------------------

void CWarrantAnalysis::OpenUnderlying()
{
    m_underlying = std::make_unique<CStockKey>();
    if (m_underlying->Setup(m_assumptions.underlying))
        m_underlying->UpdateQuote();
    else
        m_underlying.reset();
    // Remembered so that OnQuote notices when it changes.
    m_hasTraded = HasTraded();
}

bool CWarrantAnalysis::HasTraded() const
{
    return m_underlying && m_underlying->GetField(market::FieldPrice) != INT_MIN;
}

CListID CWarrantAnalysis::FindWarrants() const
{
    CString warrants;
    if (m_underlying)
        m_underlying->GetExtAttrField(WarrantsOfStock, "V1", warrants);
    return { ListExplicit, warrants };
}

void CWarrantAnalysis::OnConditions(const WarrantConditions& conditions)
{
    auto before = m_assumptions;
    m_assumptions = WarrantAssumptions::Of(conditions);
    StoreConditions(conditions);
    if (conditions.underlying.CompareNoCase(before.underlying) != 0) {
        OpenUnderlying();
        auto warrants = FindWarrants();
        auto* pane = m_conditions.GetParent();
        // The guard is for a pane that is gone after ShowWarrants. The list and the pane pointer
        // are locals, so nothing after that call reads a member.
        WindowGuard alive(pane);
        m_pane.ShowWarrants(warrants);
        if (alive && warrants.GetID().IsEmpty())
            ShowMessageBoxById(pane, NoWarrantsText);
        // Open conditions and curves wait for OnRowsSubscribed.
        return;
    }
    FillOpenConditions();
    m_pane.OnAssumptionsChanged();
    RebuildCurves();
}

void CWarrantAnalysis::StoreConditions(const WarrantConditions& conditions)
{
    auto [underlying, price, volatility, holdingDays] = LeaveOpen(conditions);
    auto& settings = *Settings();
    settings.SetBaseSymbol(underlying);
    settings.SetBasePrice(price);
    settings.SetVolatility(volatility);
    settings.SetHoldDays(holdingDays);
}

// A live value that was filled in is no assumption of the user: another day has another one.
WarrantConditions CWarrantAnalysis::LeaveOpen(WarrantConditions conditions) const
{
    // m_live starts with the open mark itself, so nothing changes here before a value was filled
    // in. With 52.30 filled in, a price of 52.30 becomes open again and 53 is kept.
    if (conditions.price == m_live.price)
        conditions.price = OpenCondition;
    if (conditions.volatility == m_live.volatility)
        conditions.volatility = OpenCondition;
    return conditions;
}

bool CWarrantAnalysis::FillOpenConditions()
{
    auto conditions = m_conditions.GetConditions();
    auto typed = conditions;
    // The conditions stay open until a later quote or subscription tries again.
    if (!m_underlying || !m_underlying->IsQuoteValid())
        return false;
    if (conditions.price == OpenCondition) {
        // Before the first trade the reference price stands in for the last one.
        m_underlying->GetFieldString(HasTraded() ? market::FieldPrice : market::FieldReference, conditions.price);
        m_live.price = conditions.price;
    }
    // The text counts only if the returned volatility is above 0; otherwise the condition stays
    // open.
    if (CString text; conditions.volatility == OpenCondition
        && m_underlying->GetWarrantFieldString(
               market::FieldVolatility, nullptr, {}, text, CanUseUnderlying(nullptr, m_underlying.get()))
            > 0)
        m_live.volatility = conditions.volatility = text;
    if (conditions == typed)
        return false;
    m_conditions.SetConditions(conditions);
    m_assumptions = WarrantAssumptions::Of(conditions);
    return true;
}

// ---- The curves ---------------------------------------------------------------------------------------------------

void CWarrantAnalysis::OnRowsSubscribed()
{
    FillOpenConditions();
    RebuildCurves();
}

bool CWarrantAnalysis::OnQuote(const CString& symbol)
{
    if (m_underlying && m_underlying->IsMyID(symbol)) {
        if (HasTraded() != m_hasTraded) { // a new day, or its first price
            m_hasTraded = !m_hasTraded;
            // Opens the filled conditions again, so that FillOpenConditions below takes the new
            // live values. Later prices don't replace a filled one, which is no longer open.
            m_conditions.SetConditions(LeaveOpen(m_conditions.GetConditions()));
        }
        if (FillOpenConditions()) {
            RebuildCurves();
            return true;
        }
    }
    // The underlying can stand in a row itself, so its quote gets here too when nothing was
    // filled.
    for (int screenRow = 0; auto& row : m_table.GetScreenRows()) {
        if (row.code.CompareNoCase(symbol) == 0)
            m_chart.UpdateCurve(MakeCurve(screenRow, row));
        ++screenRow;
    }
    return false;
}

EffectCurve CWarrantAnalysis::MakeCurve(int screenRow, const CQuoteRowEntry& row) const
{
    EffectCurve curve { .symbol = row.code,
        .name = row.code,
        .color = m_curveColors[screenRow % CurveColorCount],
        .isUnderlying = row.code.CompareNoCase(m_assumptions.underlying) == 0 };
    auto* key = m_table.GetRowKey(row.listIndex);
    // Such a curve has no points, but still its name and color.
    if (!key || !m_underlying || m_assumptions.price == NoNumber)
        return curve;
    key->GetName(curve.name);
    auto years = m_assumptions.GetYears(GetRemainingDays(*key));
    auto isAllowed = CanUseUnderlying(key, m_underlying.get());
    // Twenty-one prices with the base in the middle: a base of 50 gives 45, 45.5 and so on to 55.
    for (int percent = -PricesBesideBase; percent <= PricesBesideBase; ++percent) {
        auto price = m_assumptions.price * (1 + percent / 100.);
        CString text;
        auto gain = key->GetWarrantFieldString(market::FieldAssumedReturn, m_underlying.get(),
            { m_assumptions.volatility, price, years }, text, isAllowed);
        curve.points.push_back({ price, gain == NoNumber ? NoBarValue : gain });
    }
    return curve;
}

void CWarrantAnalysis::RebuildCurves()
{
    std::vector<EffectCurve> curves;
    for (int screenRow = 0; auto& row : m_table.GetScreenRows()) {
        if (row.IsSymbol())
            curves.push_back(MakeCurve(screenRow, row));
        // Rows without a symbol count too, so a color belongs to a place on the screen, and
        // OnQuote, counting the same way, finds the same one. Row 12 has the color of row 0 again.
        ++screenRow;
    }
    m_chart.SetCurves(std::move(curves));
}

void CWarrantAnalysis::OnChartTabChanged(int tab)
{
    Settings()->SetWrtChartType(tab);
}

const CQuoteRowEntry* CWarrantAnalysis::FindShownRow(const CString& symbol) const
{
    auto rows = m_table.GetScreenRows();
    auto found = std::ranges::find(rows, symbol, &CQuoteRowEntry::code);
    return found == rows.end() ? nullptr : &*found;
}

void CWarrantAnalysis::OnWarrantClicked(const CString& symbol)
{
    // A symbol that is no longer on the screen is ignored. The pane selects by screen row, so the
    // index in the list is converted.
    if (auto* row = FindShownRow(symbol))
        m_pane.SelectWarrant(m_grids.FindScreenRow(row->listIndex));
}

void CWarrantAnalysis::OnWarrantDoubleClicked(const CString& symbol)
{
    auto* row = FindShownRow(symbol);
    if (auto* key = row ? m_table.GetRowKey(row->listIndex) : nullptr)
        m_table.OpenSymbol(key);
}

void CWarrantAnalysis::OnWarrantMenu(const CString& symbol, CPoint onScreen)
{
    if (auto* row = FindShownRow(symbol))
        m_table.ShowCellMenu(m_grids.FindScreenRow(row->listIndex), market::FieldName, onScreen);
}
