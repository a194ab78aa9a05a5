/*
 * Shows a point-and-figure chart in a pane's window. It hands the pane's stock key, frequency and
 * settings to m_chart, passes notifications, scrolling and zooming on to it, and draws the columns
 * it holds. When the chart reports a change of view, OnViewChanged brings the scroll bars, the
 * inspector's values and the picture up to date. Layout and data depend on each other: the size
 * decides how many columns to load, and the loaded box size decides how wide the price axis is.
 */
#include "charts/special/pointfigure/OXChartWnd.h"

#include "charts/engine/ChartPainter.h"
#include "charts/kchart/InspectWnd.h"
#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "charts/special/pointfigure/OXSymbols.h"
#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockKey.h"
#include "shell/IMainFrame.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(COXChartWnd, CTABaseWnd)

namespace {

constexpr int LongestScroll = 1 << 30; // rows that a scroll bar can count
// Sample texts that are only measured, to set the width of the price axis.
constexpr char WidestPrice[] = "99999.9999", WidestWholePrice[] = "999999";

}

// ---- Data ---------------------------------------------------------------------------------------------------------

void COXChartWnd::RefreshAll()
{
    if (!GetModeData())
        return;
    ReleaseData();
    // Load asks for as many columns as the view can hold, so the view needs its size first.
    Arrange();
    // Without permission to show data the key is null, which empties the chart.
    m_chart.Load(CanShowData() ? GetStockKey() : nullptr, GetFrequency(), GetModeData()->GetAreas().main.OX);
    Arrange(); // the width of the prices is known now
    ShowLoadedBars();
}

void COXChartWnd::ReloadKeepView()
{
    m_chart.ReloadKeepView(CanShowData() ? GetStockKey() : nullptr, GetFrequency(), GetModeData()->GetAreas().main.OX);
    ShowLoadedBars();
}

void COXChartWnd::OnModeDataChanged(const CKChartModeData& old)
{
    // Other settings, such as the grid or the line width, do not alter the columns and need only a
    // new layout.
    if (old.GetAreas().main.OX != GetModeData()->GetAreas().main.OX)
        RefreshAll();
    else
        RecalcLayout();
}

void COXChartWnd::OnDataNotify(const DataNotify& notify)
{
    auto* key = GetStockKey();
    if (!key || !key->IsNotifyForMe(notify) || !CanShowData())
        return;
    switch (notify.GetKind()) {
    // These two go on to the incremental update below; the next group rebuilds the series and
    // keeps the place.
    case RWS_SymbolChange:
    case RWS_SymbolTick:
        break;
    case RWS_ExchChange:
    case RWS_ExchSymbolChage:
    case RWS_Sunrise:
    case RWS_SymbolTickListChange:
    case RWS_HistoryChange:
        return ReloadKeepView();
    default:
        return;
    }
    // Must be asked before Update, which may move the view.
    bool hasMoved = false, showedNewest = m_chart.GetView().ShowsNewest();
    // The update could not be carried through in place, and Update has left the view alone, so
    // everything is loaded again.
    if (m_chart.Update(hasMoved) == COXSeries::Change::Withdrawn)
        return ReloadKeepView();
    // The title is refreshed even when no column has moved, as the last bar's values may be new.
    InvalidateTitle();
    if (hasMoved)
        OnViewChanged();
    // The tool follows to the newest column only if it was already tracking and that column was on
    // screen.
    if (hasMoved && showedNewest && IsToolTracking())
        AnchorToolToNewest();
}

// ---- Layout and view ----------------------------------------------------------------------------------------------

bool COXChartWnd::HasWholePrices() const
{
    auto* key = GetStockKey();
    // Row prices are multiples of the box, so a box of whole units makes them whole too and the
    // axis can do without decimals.
    return m_chart.GetSeries().GetBoxSize() % BoxPriceUnit == 0
        || (key && key->GetSymbolType() == market::TypeMarketIndex && IsMainFrameDispMode2(this));
}

// There is no time axis: the columns reach down to the edge.
void COXChartWnd::Arrange()
{
    auto look = GetLook();
    auto frame = LayOutFrame(std::array { 1.0 });
    // The chart is told of an unusable layout too, so that it does not go on with the former
    // frame.
    if (!look.IsUsable() || frame.plot.IsRectEmpty())
        return m_chart.Arrange(look, frame, false);
    // The time axis lends its bottom edge before it is emptied; the other way round the edge would
    // be lost.
    frame.plot.bottom = frame.valueAxis.bottom = frame.timeAxis.bottom;
    frame.timeAxis.SetRectEmpty();
    if (!frame.valueAxis.IsRectEmpty()) {
        CClientDC dc(nullptr);
        int width = look.digits->CalcTextSizeCached(&dc, HasWholePrices() ? WidestWholePrice : WidestPrice).cx;
        // The gap must be taken before either edge moves. With a gap of 4, texts 60 wide and a
        // right edge at 800, the axis starts at 732 and the plot ends at 728.
        int gap = frame.valueAxis.left - frame.plot.right;
        frame.valueAxis.left = frame.valueAxis.right - width - 2 * gap;
        frame.plot.right = frame.valueAxis.left - gap;
    }
    // The areas are set from the plot again because its edges have just changed.
    frame.areas = { frame.plot };
    m_chart.Arrange(look, frame, HasWholePrices());
    auto* inspector = GetPane()->GetInspectWnd();
    inspector->SetHasMainChart(true);
    inspector->SetChartRects({ frame.plot });
}

void COXChartWnd::OnViewChanged()
{
    auto& view = m_chart.GetView();
    GetPane()->SetScrollRange(SB_HORZ, view.GetMaxFirst(), view.GetCapacity(), view.GetFirst());
    // Rows are counted in 64 bits but the scroll bar takes an int, so positions are held between 0
    // and LongestScroll.
    auto position = [](std::int64_t row) { return static_cast<int>(std::clamp<std::int64_t>(row, 0, LongestScroll)); };
    GetPane()->SetScrollRange(SB_VERT, position(m_chart.GetLastFirstRow()), std::max(m_chart.GetRowCount(), 1),
        position(m_chart.GetFirstRow()));
    ShowValues();
    Invalidate(FALSE);
}

void COXChartWnd::ShowValues()
{
    constexpr int PriceCount = 4; // behind the others
    auto* inspector = GetPane()->GetInspectWnd();
    auto items = m_chart.GetColumnItems(m_chart.GetCurrentColumn());
    if (!(inspector->GetStyle() & WS_VISIBLE) || items.empty())
        return inspector->ClearItems();
    // Puts the date and the four prices into one section and what lies between, the time if there
    // is one and the name, into another. An item added behind the prices in GetColumnItems would
    // break this split.
    CInspectWnd::Section column(items.end() - PriceCount, items.end());
    column.insert(column.begin(), items.front());
    inspector->SetItems({ column, { items.begin() + 1, items.end() - PriceCount } });
}

bool COXChartWnd::MoveViewTo(int column)
{
    auto shown = GetShownBars();
    int capacity = m_chart.GetView().GetCapacity();
    // Moves as little as possible: a column to the left becomes the first, one to the right the
    // last. For column 120 with a capacity of 50 the view starts at 71.
    return !shown.Contains(column) && m_chart.ScrollTo(column < shown.first ? column : column - capacity + 1);
}

// The bar's arrows go as far as its pages; the keys go by one column.
void COXChartWnd::OnScroll(int code, int position)
{
    CTABaseWnd::OnScroll(code == SB_LEFT ? SB_PAGELEFT : code == SB_RIGHT ? SB_PAGERIGHT : code, position);
}

void COXChartWnd::OnVScroll(int code, int position)
{
    // The row may leave the range here, since ScrollRows limits it: a page up from row 1 gives -3
    // and ends at 0.
    auto row = m_chart.GetFirstRow();
    switch (code) {
    case SB_LINEUP:
    case SB_LINEDOWN:
        row += code == SB_LINEUP ? -1 : 1;
        break;
    case SB_PAGEUP:
    case SB_PAGEDOWN:
        row += code == SB_PAGEUP ? -PageRows : PageRows;
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        // The position is in the same rows that OnViewChanged gave the scroll bar.
        row = position;
        break;
    case SB_TOP:
    case SB_BOTTOM:
        row = code == SB_TOP ? 0 : m_chart.GetLastFirstRow();
        break;
    default:
        return;
    }
    ForwardToolValue(nullptr);
    if (m_chart.ScrollRows(row))
        OnViewChanged();
    NotifyTool(false);
}

void COXChartWnd::OnZoomCommand(UINT command)
{
    // Any command but the default and zooming in goes one step out. At either end SetZoom limits
    // the step and returns false, so there is no new layout.
    int zoom = command == CmdZoomDefault ? COXChart::DefaultZoom : m_chart.GetZoom() + (command == CmdZoomIn ? 1 : -1);
    if (m_chart.SetZoom(zoom))
        RecalcLayout();
}

// ---- Tools --------------------------------------------------------------------------------------------------------

std::optional<LogicPoint> COXChartWnd::SnapPoint(int area, const LogicPoint& from, int columns, int rows)
{
    if (!GetAreaInfo(area))
        return {};
    ScrollToBar(from.BarIndex + columns);
    auto shown = GetShownBars();
    // If the target is still not shown after scrolling, the nearest shown column is taken instead.
    auto point = shown.IsEmpty() ? std::nullopt : GetBar(std::clamp(from.BarIndex + columns, shown.first, shown.last));
    if (!point)
        return {};
    // Without a vertical step the point takes the column's own end. Otherwise it starts from the
    // old value, and positive steps go down: two rows from 5000 with boxes of 100 give 4800.
    if (rows != 0) {
        auto& range = m_chart.GetScale().GetRange();
        auto& builder = m_chart.GetSeries().GetBuilder();
        double value = from.Value - rows * static_cast<double>(m_chart.GetSeries().GetBoxSize());
        // The limits join the visible rows with the range of the loaded prices, so a step can
        // leave the view but not go on without end.
        point->Value = std::clamp(value, std::min(range.min, static_cast<double>(builder.GetMinBox())),
            std::max(range.max, static_cast<double>(builder.GetMaxBox())));
    }
    if (m_chart.ShowValue(point->Value))
        OnViewChanged();
    return point;
}

void COXChartWnd::OnPointInspected(int, const LogicPoint* point)
{
    // Resting on the newest column turns tracking on, which OnDataNotify asks about later; another
    // column or no point turns it off.
    SetToolTracking(point && point->BarIndex + 1 == m_chart.GetSeries().GetCount());
    if (m_chart.SetInspectedColumn(point ? std::optional(point->BarIndex) : std::nullopt))
        ShowValues();
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void COXChartWnd::FillInfoHeader(TAInfoLine::Content& content) const
{
    auto& bars = m_chart.GetSeries().GetBars();
    // Tells of the last price bar, which is not the same as the last column.
    content.TellOf(bars, bars.GetCount() - 1);
}

void COXChartWnd::DrawChart(CDC& dc, const CRect& clip)
{
    auto& frame = m_chart.GetFrame();
    if (!m_chart.GetLook().IsUsable() || frame.areas.empty())
        return;
    auto& grid = m_chart.GetGrid();
    bool isUsable = m_chart.IsUsable();
    // A grid too small to use is still drawn, but without labels and columns.
    auto labels = isUsable ? std::span<const ScaleLabel>(m_chart.GetLabels()) : std::span<const ScaleLabel>();
    SingleAreaChart { m_chart.GetLook(), frame, m_chart.GetView(), grid, m_chart.GetScale(), labels, {},
        GetModeData()->ShowGrid, GetModeData()->LineWidth }
        .Draw(dc, clip, *this, [&](const Plot& plot) {
            if (isUsable)
                DrawColumns(plot);
        });
    // Prices are there but no column yet, so their range so far is marked instead.
    if (isUsable && m_chart.GetSeries().GetCount() == 0 && !m_chart.GetSeries().GetBuilder().IsEmpty())
        DrawPendingRange({ dc, *m_chart.GetLook().colors, *m_chart.GetLook().text, m_chart.GetView(), grid, clip & grid,
            m_chart.GetScale() });
}

void COXChartWnd::DrawColumns(const Plot& plot) const
{
    // A column may reach beyond the rows in view, so drawing is confined to the plot area.
    ClipScope inGrid(plot.dc, plot.area);
    OXSymbols symbols(plot, m_chart.GetView().GetBarWidth());
    auto box = static_cast<double>(m_chart.GetSeries().GetBoxSize());
    auto shown = plot.GetBars();
    for (int index = shown.first; index <= shown.last; ++index) {
        auto& column = m_chart.GetSeries().GetColumns()[index];
        int top = plot.scale.ToY(static_cast<double>(column.Top));
        // A box is named by its upper edge, so the lowest one reaches a box further down. From
        // 5000 to 4800 with boxes of 100 there are three boxes, and the symbols must cover 4700 to
        // 5000.
        int bottom = plot.scale.ToY(static_cast<double>(column.Bottom) - box);
        symbols.DrawColumn(plot.view.SlotLeft(index), top, bottom, column.isRising);
    }
}

// Prices have not yet gone far enough for a column.
void COXChartWnd::DrawPendingRange(const Plot& plot) const
{
    constexpr int ColorPending = 27, SmallestSymbol = 4;
    auto& builder = m_chart.GetSeries().GetBuilder();
    int cell = plot.view.GetBarWidth(), left = plot.view.SlotLeft(0);
    int top = plot.scale.ToY(static_cast<double>(builder.GetMaxBox()));
    // One cell more, for the same reason as in DrawColumns: the lowest price is only the upper
    // edge of its box.
    int bottom = plot.scale.ToY(static_cast<double>(builder.GetMinBox())) + cell;
    for (int y = std::max<int>(top, plot.area.top); y < std::min<int>(bottom, plot.area.bottom); y += cell) {
        // Cells of 1 or 2 pixels have no room for a symbol and join into a vertical line; larger
        // ones get a dash across the middle.
        if (cell < SmallestSymbol)
            plot.dc.FillSolidRect(left + 1, y, 1, cell, plot.GetColor(ColorPending));
        else
            plot.dc.FillSolidRect(left, y + cell / 2, cell, 1, plot.GetColor(ColorPending));
    }
}
