/*
 * Shows the tape of trades as one page spread over several tables side by side. Trades arrive on
 * the service's thread in m_incoming, a timer moves them to m_tape on the window's thread, and the
 * tables paint from there. ShowTrades then redraws as little as it can, or everything if a column
 * had to grow. The tables share one set of column widths and one cache of symbols, both kept here.
 * The source must end before the tables and the queue do.
 */
#include "alerts/monitor/trades/RIRMatchGrids.h"

#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/RIRPaneWnd.h"
#include "alerts/monitor/trades/MatchGrid.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/market/FieldSet.h"
#include "libs/text/Texts.h"
#include "shell/AppValues.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/GridLook.h"

namespace {

constexpr UINT MatchGridWindowId = 9031, FirstTableId = 9032;
constexpr UINT_PTR MergeTimer = 1;
constexpr UINT MergeMs = 25; // a trade has waited in the queue already
constexpr int TableGap = 1, LeastRowsWithGap = 4;

}

bool IsLabelColumn(int field)
{
    return IsSymbolLabelField(field) || field == market::FieldExchange;
}

BEGIN_MESSAGE_MAP(RIRMatchGrids, CWnd)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
END_MESSAGE_MAP()

RIRMatchGrids::RIRMatchGrids() = default;

// Destroyed here, while the class is still whole, so that OnDestroy runs and ends the source.
RIRMatchGrids::~RIRMatchGrids()
{
    DestroyWindow();
}

bool RIRMatchGrids::Create(RIRPaneWnd& pane)
{
    m_pane = &pane;
    if (!pane.GetSymbolList()
        || !CWnd::Create(
            AfxRegisterWndClass(0), "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), &pane, MatchGridWindowId))
        return false;
    // The column setting counts tables here, not the fields within a table.
    for (int number = 0; number < pane.GetSettings()->GetColumn(); ++number) {
        auto& table = *m_tables.emplace_back(std::make_unique<CMatchGrid>(*this, number));
        if (!table.Create(CRect(), this, FirstTableId + static_cast<UINT>(number)))
            return false;
        table.EnableColumnResize(false);
    }
    SetUpColumns();
    // Runs on the service's thread and may touch nothing but the locked queue. It starts after the
    // tables and columns are set up.
    m_source.emplace(*pane.GetSymbolList(), [this](MatchGridItem item) { m_incoming.Add(std::move(item)); });
    SetTimer(MergeTimer, MergeMs);
    return true;
}

void RIRMatchGrids::OnDestroy()
{
    // The source goes first, so that no trade is received while the rest is taken apart. The
    // tables go before the window that is their parent.
    m_source.reset();
    m_tables.clear();
    CWnd::OnDestroy();
}

void RIRMatchGrids::SetShown(bool isShown)
{
    // While hidden, the trades gather in the queue, which keeps the newest 400. The first tick
    // after showing brings them all at once.
    if (isShown)
        SetTimer(MergeTimer, MergeMs);
    else
        KillTimer(MergeTimer);
}

CFontRef* RIRMatchGrids::GetFont(bool forDigits) const
{
    return m_pane->GetSettings()->GetFontRef(forDigits ? FontDigit : FontText);
}

const MatchSymbol& RIRMatchGrids::GetSymbol(const CString& id)
{
    // The symbol is looked up at its first use and then kept until ApplyFieldSettings empties the
    // cache. References to it must not be held beyond that.
    return m_symbols.try_emplace(id, id).first->second;
}

std::vector<CString> RIRMatchGrids::GetSymbols() const
{
    std::vector<CString> symbols;
    for (auto& item : m_tape.GetItems()) {
        // A symbol with many trades is listed once, at the place of its oldest trade on the tape.
        if (!std::ranges::count(symbols, item.symbol))
            symbols.push_back(item.symbol);
    }
    return symbols;
}

std::vector<MatchGridItem> RIRMatchGrids::TakeTrades()
{
    // Trades that still wait in the queue are put on the tape first, or the next view would lack
    // them. The tape itself isn't emptied.
    ShowTrades(m_incoming.TakeAll());
    return { m_tape.GetItems().begin(), m_tape.GetItems().end() };
}

// ---- Columns

void RIRMatchGrids::SetUpColumns()
{
    auto& settings = *m_pane->GetSettings();
    auto& columns = m_pane->GetColumns();
    for (auto& table : m_tables) {
        table->RemoveAllColumns();
        for (auto& column : columns)
            table->AddColumn(column.title, GridColumns::MinimumWidth);
        // All columns are fixed, so none of them scrolls sideways.
        table->SetFixedColumnCount(table->GetColumnCount());
        table->ShowHeader(settings.ShowHeader);
        table->SetRowTextHeight(table->GetTextHeight());
    }
    m_widths.assign(columns.size(), 0);
    auto* font = GetFont(false);
    // The widths start from the headings, with one wide character as spare room. Without a font
    // they stay 0.
    for (std::size_t column = 0; font && column < columns.size(); ++column)
        m_widths[column] = static_cast<int>(font->CalcTextSizeCached(nullptr, columns[column].title + "國").cx);
    // The trades on the tape are measured again, because the widths were just reset and the fields
    // or fonts may be others now.
    WidenColumns({ std::vector<MatchGridItem>(m_tape.GetItems().begin(), m_tape.GetItems().end()) });
    ApplyWidths();
}

// Widths grow here and never shrink, so the columns don't jitter as trades come and go.
// SetUpColumns alone starts them over. The result tells whether the tables need a new layout.
bool RIRMatchGrids::WidenColumns(std::span<const MatchGridItem> items)
{
    auto *text = GetFont(false), *digits = GetFont(true);
    if (!text || !digits)
        return false;
    auto digit = static_cast<int>(digits->CalcTextSizeCached(nullptr, "8").cx);
    auto isWider = false;
    for (auto& item : items) {
        auto& symbol = GetSymbol(item.symbol);
        for (std::size_t column = 0; column < m_widths.size(); ++column) {
            auto field = m_pane->GetColumnField(static_cast<int>(column));
            auto cell = FormatMatchCell(symbol, item.trade, field);
            auto size = IsLabelColumn(field) ? text->CalcTextSizeCached(nullptr, cell.text)
                                             : digits->CalcValueSizeCached(nullptr, cell.text);
            // Besides the margins, a digit 8 wide gives most columns 4 more, and the change column
            // 16 to leave room for its triangle.
            auto need = static_cast<int>(size.cx) + 2 * GridTextMargin
                + (field == market::FieldChange ? 2 * digit : digit / 2);
            isWider |= need > m_widths[column];
            m_widths[column] = std::max(m_widths[column], need);
        }
    }
    return isWider;
}

void RIRMatchGrids::ApplyWidths()
{
    for (auto& table : m_tables) {
        for (int column = 0; column < std::ssize(m_widths); ++column)
            table->SetColumnWidth(column, m_widths[column]);
        table->Layout();
        table->Invalidate();
    }
}

void RIRMatchGrids::ApplyFieldSettings()
{
    // Emptied before the columns are measured, so that the symbols are looked up afresh.
    m_symbols.clear();
    SetUpColumns();
    ArrangeTables();
}

// ---- Places

void RIRMatchGrids::Layout(const CRect& client, const CRect& title)
{
    auto place = client;
    // The tables start below the title, which the pane keeps for DrawTitle. A title taller than
    // the pane gives a height of 0, not a negative one.
    place.top = std::max(place.top, title.bottom);
    MoveWindow(place.left, place.top, place.Width(), std::max(place.Height(), 0));
}

void RIRMatchGrids::OnSize(UINT, int, int)
{
    ArrangeTables();
}

void RIRMatchGrids::ArrangeTables()
{
    CRect area;
    GetClientRect(area);
    auto count = static_cast<int>(m_tables.size());
    if (count == 0 || area.IsRectEmpty())
        return;
    // With an area 304 wide and 3 tables, each gets 100 and they start at 0, 101 and 202. The last
    // one takes the remaining 102, so no strip is left at the right.
    auto width = (area.Width() - TableGap * (count - 1)) / count;
    for (int number = 0; number < count; ++number)
        m_tables[number]->MoveWindow(number * (width + TableGap), 0,
            number == count - 1 ? area.right - number * (width + TableGap) : width, area.Height());
    // Asked after the tables have been moved, since the number of rows follows from their new
    // height. Three tables of 20 rows make a page of 60. Tables of fewer than 4 rows have no gap,
    // as it would take up too much of them.
    auto rows = m_tables.front()->GetVisibleRowCount();
    m_tape.SetRowCount(rows * count, rows >= LeastRowsWithGap);
    for (auto& table : m_tables)
        table->Invalidate();
    Invalidate();
}

// ---- Trades

void RIRMatchGrids::OnTimer(UINT_PTR id)
{
    // While held, the timer goes on but the trades stay in the queue, so the page stands still.
    if (id == MergeTimer && !m_isHeld)
        ShowTrades(m_incoming.TakeAll());
}

void RIRMatchGrids::ShowTrades(const std::vector<MatchGridItem>& items)
{
    if (items.empty())
        return;
    // Read before the tape changes, since the redrawing below starts from it. It is -1 while the
    // tape is empty.
    auto oldRow = m_tape.GetNewestRow();
    for (auto& item : items)
        m_tape.Put(item);
    // Those that went by unseen don't count.
    auto seen = std::min<std::size_t>(items.size(), static_cast<std::size_t>(std::max(m_tape.GetRowCount(), 0)));
    // New widths redraw all tables, so there is no need to go through single rows afterwards.
    if (WidenColumns(std::span(items).last(seen)))
        return ApplyWidths();
    // The row that was the newest has to lose its mark; -1 is ignored.
    RedrawRow(oldRow);
    // One row more than there are new trades, because the gap moves along. With 10 rows, the
    // newest in row 8 and 2 new trades, rows 9 and 0 get the trades and row 1 becomes the gap.
    // From -1 the first step leads to row 0.
    for (std::size_t step = 1; step <= std::min(seen + 1, static_cast<std::size_t>(m_tape.GetRowCount())); ++step)
        RedrawRow((oldRow + static_cast<int>(step)) % std::max(m_tape.GetRowCount(), 1));
}

void RIRMatchGrids::RedrawRow(int pageRow)
{
    // The reverse of the tables' own conversion: with 20 rows in a table, page row 23 is row 3 of
    // table 1. A row beyond the last table is left out, which can happen while sizes change.
    auto rows = m_tables.empty() ? 0 : m_tables.front()->GetVisibleRowCount();
    if (pageRow < 0 || rows == 0 || pageRow / rows >= std::ssize(m_tables))
        return;
    auto& table = *m_tables[pageRow / rows];
    table.InvalidateRect(table.GetRowRect(pageRow % rows));
}

// ---- Painting

void RIRMatchGrids::OnColorChange()
{
    for (auto& table : m_tables)
        table->Invalidate();
    Invalidate();
}

// The tables are clipped out by WS_CLIPCHILDREN, so the color shows in the gaps between them.
void RIRMatchGrids::OnPaint()
{
    CPaintDC dc(this);
    CRect area;
    GetClientRect(area);
    if (auto* colors = GetColorSetOf(this))
        dc.FillSolidRect(area, colors->GetColor(ColorPaneBack));
}

// The title lies above this window, so it is drawn with the device context that the caller passes
// in.
void RIRMatchGrids::DrawTitle(CDC& dc, const CRect& title, CFontRef& font)
{
    auto* colors = GetColorSetOf(this);
    auto name = m_pane->GetListName();
    if (colors)
        DrawGridLabel(
            &dc, font.GetFont(), colors->GetColor(ColorPlain), name + "  " + GetString(texts::TradeTicker), title);
}
