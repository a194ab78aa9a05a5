/*
 * Fills a grid of calls and a grid of puts from the page that the pane holds. ShowRows subscribes
 * the contracts on the screen, has the feed build their cells and then computes the columns made
 * from both sides. After that OnQuote and UpdateAll refresh cells, and OnServerTime ends their
 * change marks. Row numbers count within the page and are shared by a call and its put, whereas
 * the feed's buffers are searched by the row's own index. Computed columns are repainted in the
 * grid of the puts.
 */
#include "panes/option/grids/CallPutTable.h"

#include "libs/controls/FontRef.h"
#include "libs/market/FieldSet.h"
#include "libs/symbols/Title.h"
#include "panes/option/OptionFeed.h"
#include "panes/option/OptionModeData.h"
#include "platform/text/time.h"
#include "ui/table/StripControls.h"

namespace {

// Their cells have the number in the text alone.
constexpr FieldSet NumbersInText { market::FieldIntrinsicValue, market::FieldTimeValue, market::FieldBasis,
    market::FieldSpread, market::FieldMoneyness };

// What a column has room for at least.
const char* GetSample(int column)
{
    switch (column) {
    case market::FieldOpenInterest:
    case market::FieldVolume:
        return "999999";
    case market::FieldLastVolume:
        return "999";
    case market::FieldBid:
    case market::FieldAsk:
        return "999.99";
    case market::FieldPrice:
        return "999.99s";
    case market::FieldChange:
        return "+999.99";
    case market::FieldChangeRatio:
        return "+99.99%";
    case market::FieldGamma:
        return "0.999999";
    case ColumnSyntheticLong:
    case ColumnSyntheticShort:
        return "99999.9";
    default:
        return "9999.99";
    }
}

}

CString GetOptionColumnTitle(int column)
{
    constexpr UINT FirstComputedText = 43451;
    // The titles of computed columns are consecutive string resources in the order of the columns,
    // so the column after ColumnSyntheticLong has text 43452. Reordering one means reordering the
    // other.
    if (IsComputedColumn(column))
        return GetString(FirstComputedText + static_cast<UINT>(column - ColumnSyntheticLong));
    char name[CQOTitleMgr::FieldNameSize] = "";
    CQOTitleMgr::GetFieldName(column, name);
    return name;
}

COptCallPutTable::COptCallPutTable(IOptionPane& pane, COptionFeed& feed)
    : m_pane(pane)
    , m_feed(feed)
    , m_calls(pane, CallGridId)
    , m_puts(pane, PutGridId)
{
}

void COptCallPutTable::Place(const CRect& calls, const CRect& puts)
{
    PlaceControl(m_calls, calls);
    PlaceControl(m_puts, puts);
}

COptGrid& COptCallPutTable::GetShownGrid()
{
    return GetGrid(m_pane.GetOptionData()->ShowType != COptionModeData::LayoutPuts);
}

// ---- Columns

int COptCallPutTable::MeasureTitle(CDC& dc, const CString& title)
{
    constexpr int MarginsAndSortMark = 16;
    auto* font = m_pane.GetOptionData()->GetFontRef(FontText);
    return font ? font->CalcTextSizeCached(&dc, title).cx + MarginsAndSortMark : 0;
}

// Takes the widest of the title, the sample and the texts now on the screen. A title of 40 gives
// 56, a sample of 52 gives 60 and a cell of 70 gives 78, so the column gets 78. Rows scrolled out
// of view are not measured.
int COptCallPutTable::MeasureColumn(CDC& dc, int column)
{
    constexpr int Margins = 8;
    int width = MeasureTitle(dc, GetOptionColumnTitle(column));
    auto* digits = m_pane.GetOptionData()->GetFontRef(FontDigit);
    if (!digits)
        return width;
    width = std::max<int>(width, digits->CalcTextSizeCached(&dc, GetSample(column)).cx + Margins);
    // A triangle stands before a change, as wide as a sign.
    const char* marker = column == market::FieldPrice ? "s" : column == market::FieldChange ? "+" : "";
    // Both sides are measured, so a field is equally wide among the calls and the puts. A hidden
    // side has no rows here, and a row that the feed hasn't built has no cell to measure.
    for (bool isCall : { true, false }) {
        for (auto* row : GetShownRows(isCall))
            if (auto* cell = m_feed.GetBuffer(isCall).FindCell(row->index, column))
                width = std::max<int>(width, digits->CalcValueSizeCached(&dc, cell->text + marker).cx + Margins);
    }
    return width;
}

void COptCallPutTable::SetColumns()
{
    auto& settings = *m_pane.GetOptionData();
    CClientDC dc(&m_pane.GetWnd());
    std::vector<CString> titles;
    std::vector<UINT> widths;
    int widest = 0;
    for (auto column : m_pane.GetColumnIDs()) {
        auto width = MeasureColumn(dc, column);
        titles.push_back(GetOptionColumnTitle(column));
        widths.push_back(static_cast<UINT>(width));
        widest = std::max(widest, width);
    }
    // Transposed, each contract is a column and the fields run downwards. Any column may then hold
    // the widest field, so all get one width, the largest among fields and titles.
    if (m_pane.IsTransposed()) {
        titles.clear();
        if (auto* page = m_pane.GetPage()) {
            for (auto* row : page->calls) {
                titles.push_back(GetMonthText(*row));
                widest = std::max(widest, MeasureTitle(dc, titles.back()));
            }
        }
        widths.assign(titles.size(), static_cast<UINT>(widest));
    }
    // Saved widths apply only if there is one for each column: 8 saved widths are ignored for 10
    // columns. The scroll position is reset before the columns are replaced.
    auto setColumns = [&](COptGrid& grid, std::size_t count, const std::vector<UINT>& saved) {
        titles.resize(count);
        widths.resize(count);
        grid.ResetScroll();
        grid.SetColumns(titles, saved.size() == count ? saved : widths);
    };
    // The puts come first because setColumns cuts the shared titles and widths to its count. The
    // calls may need fewer, and cutting for them first would lose the computed columns of the
    // puts.
    setColumns(m_puts, titles.size(), settings.GetPutGridColWidths());
    auto callColumns = m_pane.IsTransposed() ? titles.size() : settings.GetTitleIDs().size();
    setColumns(m_calls, callColumns, settings.GetCallGridColWidths());
    m_calls.SetLeftAligned(settings.ShowType != COptionModeData::LayoutBoth);
    m_puts.SetLeftAligned(true);
    // The saved position may come from a longer set of columns: 9 in a grid of 8 columns becomes
    // 7.
    if (settings.GetFirstCol() > 0) {
        for (auto* grid : { &m_calls, &m_puts })
            grid->SetFirstScrollColumn(std::min(settings.GetFirstCol(), grid->GetColumnCount() - 1));
    }
}

void COptCallPutTable::ResizeColumn(int column, int width)
{
    // The puts can have more columns than the calls, so a width is set only where the column
    // exists.
    for (auto* grid : { &m_calls, &m_puts })
        if (column < grid->GetColumnCount())
            grid->ResizeColumn(column, width);
}

void COptCallPutTable::SetResizing(bool isResizing)
{
    for (auto* grid : { &m_calls, &m_puts })
        grid->SetResizeActive(isResizing);
}

void COptCallPutTable::ShiftColumns(bool isRight, bool isCallSide)
{
    // With computed columns the two grids differ in their columns, so only the side that was asked
    // for moves; otherwise both move together.
    auto hasOwnColumns = std::ranges::any_of(m_pane.GetColumnIDs(), IsComputedColumn) && !m_pane.IsTransposed();
    if (!hasOwnColumns || isCallSide)
        m_calls.ShiftColumns(isRight);
    if (!hasOwnColumns || !isCallSide)
        m_puts.ShiftColumns(isRight);
    m_pane.GetOptionData()->SetGridAlign(isRight ? GridFromRight : GridFromLeft);
    m_pane.GetOptionData()->SetFirstCol(m_calls.GetFirstScrollColumn());
}

void COptCallPutTable::SaveColumnWidths()
{
    m_pane.GetOptionData()->SetCallGridColWidths(m_calls.GetWidths());
    m_pane.GetOptionData()->SetPutGridColWidths(m_puts.GetWidths());
}

// ---- Rows

std::vector<OptionRow*> COptCallPutTable::GetShownRows(bool isCall)
{
    auto* page = m_pane.GetPage();
    int hiddenLayout = isCall ? COptionModeData::LayoutPuts : COptionModeData::LayoutCalls;
    if (!page || m_pane.GetOptionData()->ShowType == hiddenLayout)
        return {};
    auto& rows = page->GetSide(isCall);
    if (m_pane.IsTransposed())
        return rows;
    // Both ends are clamped, since the scroll position can lie beyond a page that has become
    // shorter. From 30 with 20 visible rows of 40, rows 30 to 39 are returned; from 50, none.
    auto first = std::min<std::size_t>(static_cast<std::size_t>(m_pane.GetScrollTop()), rows.size());
    auto last = std::min(first + static_cast<std::size_t>(m_pane.GetVisibleRowCount()), rows.size());
    return { rows.begin() + first, rows.begin() + last };
}

// The feed gets the contracts of both sides in one list. Rows without a contract are missing from
// it but are still passed on to be built.
void COptCallPutTable::Subscribe(std::span<OptionRow* const> calls, std::span<OptionRow* const> puts)
{
    std::vector<CString> contracts;
    for (auto side : { calls, puts })
        for (auto* row : side)
            if (row->HasContract())
                contracts.push_back(row->symbol);
    m_feed.Show(contracts);
    m_feed.BuildRows(calls, true);
    m_feed.BuildRows(puts, false);
}

void COptCallPutTable::ShowRows()
{
    Subscribe(GetShownRows(true), GetShownRows(false));
    // No marks here: rows that have just scrolled into view are not changes.
    ComputeColumns(false);
    m_calls.Invalidate();
    m_puts.Invalidate();
}

void COptCallPutTable::Sort()
{
    auto* page = m_pane.GetPage();
    auto sort = m_pane.GetSort();
    if (!page || m_pane.IsTransposed() || std::ranges::count(m_pane.GetColumnIDs(), sort.field) == 0)
        return;
    // Sorting needs the values of the whole page, so all its rows are subscribed and built, not
    // just those on the screen. ShowRows goes back to the visible ones.
    Subscribe(page->calls, page->puts);
    std::vector<std::optional<double>> values;
    for (int row = 0; row < page->GetRowCount(); ++row) {
        if (IsComputedColumn(sort.field)) {
            // Has to run before Get, which reads what was computed for this row.
            ComputeRow(row, false);
            values.push_back(m_computed.Get(row, sort.field)->value);
            continue;
        }
        auto* cell = m_feed.GetBuffer(sort.isCall).FindCell(page->GetSide(sort.isCall)[row]->index, sort.field);
        // Missing values become empty so that SortRowsByValue puts them last; INT_MIN would
        // otherwise sort as the smallest number. Fields in NumbersInText are parsed from their
        // text instead of taking the cell's value.
        auto isMissing = !cell || cell->value == INT_MIN || cell->text == "--";
        if (isMissing)
            values.push_back(std::nullopt);
        else
            values.push_back(NumbersInText.Has(sort.field) ? std::atof(cell->text) : cell->value);
    }
    // Reads from copies, because the page is overwritten in place. Calls and puts move by the same
    // order, which keeps each pair on one row: for the order 2, 0, 1 the old row 2 becomes row 0.
    auto calls = page->calls, puts = page->puts;
    for (std::size_t place = 0; auto row : SortRowsByValue(values, sort.state == OptionSort::Ascending)) {
        page->calls[place] = calls[row];
        page->puts[place++] = puts[row];
    }
    // Computed values are kept by row number, and those numbers now belong to other contracts.
    m_computed.Clear();
}

// ---- Changes

void COptCallPutTable::UpdateCells(int row, bool isCall, bool isTrade)
{
    // Holds the changes of this row only, as UpdateAll reads the list after each call. The
    // computed columns follow last because they are derived from the prices the feed has just
    // updated. The caller makes sure that there is a page.
    m_changedFields.clear();
    m_feed.UpdateRow(*m_pane.GetPage()->GetSide(isCall)[row], isTrade, m_changedFields);
    for (auto field : m_changedFields)
        GetGrid(isCall).RepaintField(row, field);
    ComputeRow(row, true);
}

void COptCallPutTable::OnQuote(const char* contract, bool isTrade)
{
    auto* page = m_pane.GetPage();
    if (!page)
        return;
    int first = GetFirstRow(), rowCount = page->GetRowCount();
    // The end is clamped to the page: from row 10 with 20 visible and 25 in all, rows 10 to 24 are
    // searched. Quotes for rows off the screen find no match and change nothing.
    int last = m_pane.IsTransposed() ? rowCount : std::min(first + m_pane.GetVisibleRowCount(), rowCount);
    for (int row = first; row < last; ++row) {
        bool isCall = page->calls[row]->symbol.CompareNoCase(contract) == 0;
        if (isCall || page->puts[row]->symbol.CompareNoCase(contract) == 0)
            return UpdateCells(row, isCall, isTrade);
    }
}

// What follows the underlying moves all the time; marks on it would hide those of the contract's own changes.
void COptCallPutTable::UpdateAll()
{
    for (bool isCall : { true, false }) {
        for (int row = GetFirstRow(); auto* contract : GetShownRows(isCall)) {
            UpdateCells(row++, isCall, false);
            // Only the cells that this pass changed lose their marks.
            for (auto field : m_changedFields)
                if (auto* cell = m_feed.GetBuffer(isCall).FindCell(contract->index, field))
                    cell->changed = cell->highlight = 0;
        }
    }
}

void COptCallPutTable::ComputeRow(int row, bool marksChanges)
{
    for (auto column : m_computed.Update(row, *m_pane.GetPage(), m_pane.GetColumnIDs(), m_feed, marksChanges))
        m_puts.RepaintField(row, column);
}

void COptCallPutTable::ComputeColumns(bool marksChanges)
{
    // ComputeRow dereferences the page, so the check has to come first.
    if (!m_pane.GetPage() || std::ranges::none_of(m_pane.GetColumnIDs(), IsComputedColumn))
        return;
    int first = GetFirstRow();
    for (int row = first, last = first + static_cast<int>(GetShownRows(true).size()); row < last; ++row)
        ComputeRow(row, marksChanges);
}

void COptCallPutTable::OnServerTime()
{
    // One second before now, in whole seconds; cells and computed values share this limit.
    auto threshold = CTime::GetCurrentTime().GetTime() - 1;
    for (bool isCall : { true, false }) {
        for (int row = GetFirstRow(); auto* contract : GetShownRows(isCall)) {
            auto* cells = m_feed.GetBuffer(isCall).FindRow(contract->index);
            // A row that the feed doesn't have gives an empty list, and the row number still
            // advances, so the rows after it are repainted in the right place.
            for (auto field : cells ? cells->EndChangeMarks(threshold) : std::vector<int>())
                GetGrid(isCall).RepaintField(row, field);
            ++row;
        }
    }
    for (auto [row, column] : m_computed.EndMarks(threshold))
        m_puts.RepaintField(row, column);
}
