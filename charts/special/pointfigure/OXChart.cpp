/*
 * Turns a series of point-and-figure columns into a grid that scrolls both ways, and answers the
 * tools' questions about it. Data comes in through Load, ReloadKeepView and Update, while Arrange
 * brings the look, the frame and the cell size. These settle m_viewTop, the price of the first
 * row, and LayOutRows then derives the value scale and the axis labels from it. Column indexes
 * count from the oldest loaded column, so loading older ones has to shift the view and the
 * inspected column by the same number.
 */
#include "charts/special/pointfigure/OXChart.h"

#include "charts/engine/Periods.h"
#include "libs/controls/FontRef.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "util/ColorSet.h"

#include <cmath>

namespace {

// Pixels per cell, indexed by m_zoom; the default zoom 3 gives 8. A larger ZoomCount needs a size
// here too, as a missing one would be 0 and Arrange divides by it.
constexpr int CellSizes[COXChart::ZoomCount] = { 1, 2, 4, 8, 12 };
constexpr int PriceDecimals = 4;

// The enumerators count on from 41051, so the strings for open, high, low and close must keep
// consecutive numbers, up to 41054 for the close.
enum Text : UINT {
    TextOpen = 41051,
    TextHigh,
    TextLow,
    TextClose,
    TextColumnTip = 43752,
};

CString FormatBoxPrice(double price, int decimals)
{
    return FormatText("%.*f", decimals, price / BoxPriceUnit);
}

}

// ---- Data and view ------------------------------------------------------------------------------------------------

bool COXChart::Load(CStockKey* key, int frequency, const COXSeries::Parameters& parameters)
{
    // The view's capacity decides how many columns are asked for, so Arrange should have run
    // before.
    if (key)
        m_series.Load(*key, frequency, parameters, m_view.GetCapacity() + 1);
    else
        m_series.Clear();
    m_inspected.reset();
    m_view.Reset(m_series.GetCount());
    PlaceRows();
    LayOutRows();
    // False does not mean that there are no prices: the builder may hold a range too small for a
    // column, and the rows have been placed for it.
    return m_series.GetCount() > 0;
}

void COXChart::ReloadKeepView(CStockKey* key, int frequency, const COXSeries::Parameters& parameters)
{
    // The place is noted in two ways, as a distance from the end and as the first column's date
    // and number, because Load resets the view and may renumber the columns.
    int fromEnd = m_view.GetMaxFirst() - m_view.GetFirst();
    auto first = GetBar(m_view.GetFirst());
    BoxPrice top = m_viewTop;
    if (!Load(key, frequency, parameters) || !first)
        return;
    // Integer division drops to a multiple of the box: a top of 1050 with boxes of 100 becomes
    // 1000.
    m_viewTop = top / m_series.GetBoxSize() * m_series.GetBoxSize(); // a new day may have other boxes
    // The first scroll goes back by the old distance and loads older columns if that needs them,
    // so that FindBar has a chance to find the old first column. If it is gone, the distance
    // stands. A view that stood at the end stays with the newest columns.
    if (fromEnd > 0) {
        ScrollTo(m_view.GetMaxFirst() - fromEnd);
        ScrollTo(FindBar(first->Date, first->Time).value_or(m_view.GetFirst()));
    } else {
        KeepEndInView();
    }
    LayOutRows();
}

void COXChart::Arrange(const ChartLook& look, const ChartFrame& frame, bool hasWholePrices)
{
    // The old cell width must be read before SetBand replaces it; it is compared further down.
    int cell = CellSizes[m_zoom], oldCell = m_view.GetBarWidth(), oldRowCount = m_rowCount;
    m_look = look;
    m_frame = frame;
    m_hasWholePrices = hasWholePrices;
    m_view.SetBand(frame.plot.left, frame.plot.right, cell);
    // Room is left over, so one step back makes ScrollTo load. With a capacity of 50 and the first
    // column at 0 it gets -1 and asks for 51 older columns.
    if (m_view.GetCapacity() > m_series.GetCount() && m_series.HasOlder())
        ScrollTo(m_view.GetFirst() - 1);
    m_grid = frame.plot;
    m_grid.DeflateRect(1, 1, 1, 0);
    // Only whole rows are kept and they stand on the bottom edge: 203 pixels with cells of 8 give
    // 25 rows, and the top moves down by 3.
    m_rowCount = std::max(m_grid.Height() / cell, 0);
    m_grid.top = m_grid.bottom - m_rowCount * cell;
    // With the same rows and cells the vertical position is left alone, so a mere change of look
    // does not undo the user's scrolling.
    if (m_rowCount != oldRowCount || cell != oldCell)
        PlaceRows();
    LayOutRows();
}

bool COXChart::SetZoom(int zoom)
{
    zoom = std::clamp(zoom, 0, ZoomCount - 1);
    return std::exchange(m_zoom, zoom) != zoom;
}

void COXChart::PlaceRows()
{
    auto& builder = m_series.GetBuilder();
    auto shown = m_view.GetShownBars();
    // Without a shown column the builder's whole range is used, which brings a pending range into
    // view.
    BoxPrice highest = builder.GetMaxBox(), lowest = builder.GetMinBox();
    if (!shown.IsEmpty()) {
        auto columns = std::span(m_series.GetColumns()).subspan(shown.first, shown.last - shown.first + 1);
        highest = std::ranges::max(columns, {}, &OXColumn::Top).Top;
        lowest = columns.back().Bottom;
    }
    // With 20 rows and boxes of 100, a last column that ends below at 2000 allows a top of 3900 at
    // most, even if another column reaches 5000. Where the last column is taller than the grid,
    // KeepEndInView then prefers its end to its bottom.
    m_viewTop = std::min(highest, lowest + (m_rowCount - 1) * m_series.GetBoxSize());
    KeepEndInView();
}

void COXChart::KeepEndInView()
{
    if (auto shown = m_view.GetShownBars(); !shown.IsEmpty())
        ShowValue(static_cast<double>(m_series.GetColumns()[shown.last].GetEnd()));
}

void COXChart::LayOutRows()
{
    // Emptied before the check, so that an unusable layout keeps no labels or scale of the former
    // one.
    m_labels.clear();
    m_scale = {};
    if (m_rowCount == 0 || m_series.GetBuilder().IsEmpty() || !m_look.IsUsable())
        return;
    BoxPrice box = m_series.GetBoxSize();
    // A row's price is its upper edge, so the scale reaches one box below the last row's price: 20
    // rows of 100 from 5000 span 3000 to 5000.
    m_scale = { { static_cast<double>(m_viewTop - m_rowCount * box), static_cast<double>(m_viewTop) }, m_grid.top,
        m_grid.bottom };
    int height = m_look.digits->GetHeight(), cell = m_view.GetBarWidth(), free = m_grid.top;
    // Labels are centred on a row's upper edge and skip rows that would overlap. With digits 12
    // high and cells of 8, row 1 is labelled, the next label may start at 20 below the grid's top,
    // and so rows 4 and 7 follow.
    for (int row = 1; row < m_rowCount; ++row) {
        BoxPrice price = m_viewTop - row * box;
        int y = m_grid.top + row * cell;
        // Further rows have lower prices and lie further down, so none of them could pass either.
        if (price <= 0 || y + height / 2 > m_grid.bottom)
            break;
        if (y - height / 2 < free)
            continue;
        m_labels.push_back({ FormatBoxPrice(static_cast<double>(price), m_hasWholePrices ? 0 : PriceDecimals), y });
        free = y + height;
    }
}

COXSeries::Change COXChart::Update(bool& hasMoved)
{
    // Copies what decides the picture: the column count, the last column and the price range.
    // Comparing the copies tells a real move from a trade that changed only the last bar's values.
    auto statusOf = [this] {
        return std::tuple(m_series.GetCount(), m_series.GetCount() > 0 ? m_series.GetColumns().back() : OXColumn(),
            m_series.GetBuilder().GetMinBox(), m_series.GetBuilder().GetMaxBox());
    };
    auto before = statusOf();
    // Both are read before the series is updated, as they tell what the user was looking at.
    bool hadEndInView = false, showedNewest = m_view.ShowsNewest();
    if (m_series.GetCount() > 0) {
        int y = m_scale.ToY(static_cast<double>(m_series.GetColumns().back().GetEnd()));
        hadEndInView = y >= m_grid.top && y < m_grid.bottom;
    }
    auto change = m_series.Update();
    hasMoved = statusOf() != before;
    // After any other change the view is left as it was; on Withdrawn the caller has to reload.
    if (change != COXSeries::Change::Newest || !hasMoved)
        return change;
    // A live bar may also take its reversal back.
    int first = m_view.GetFirst();
    // The column count may have changed either way, so the view is reset, and a user who had
    // scrolled back is returned to the same first column.
    m_view.Reset(m_series.GetCount());
    if (!showedNewest)
        m_view.ScrollTo(first);
    // Element 0 is the column count. While there was none, the rows are placed anew with each move
    // of the range; later they follow the newest end only if it was in sight, so a view scrolled
    // away from it stays.
    if (std::get<0>(before) == 0)
        PlaceRows();
    else if (showedNewest && hadEndInView)
        KeepEndInView();
    LayOutRows();
    return change;
}

bool COXChart::ScrollTo(int first)
{
    // A target before index 0 is made good by loading. For -5 with a capacity of 50, at least 55
    // columns are asked for; if 60 come, the target becomes 55, which is the same column in the
    // new numbering.
    if (first <= 0 && m_series.HasOlder())
        first += LoadOlder(m_view.GetCapacity() - first);
    return m_view.ScrollTo(first);
}

int COXChart::LoadOlder(int columns)
{
    // The series takes the total wanted, not the increase. What it adds goes in front, so the
    // indexes held here must move: an inspected column 10 becomes 30 after 20 more.
    int added = m_series.LoadOlder(m_series.GetCount() + columns);
    m_view.Prepend(added);
    if (m_inspected)
        *m_inspected += added;
    return added;
}

void COXChart::LoadBackTo(int date)
{
    // The bars decide when to stop, not the number of columns added, since more bars need not make
    // another column.
    while (m_series.GetBars().CanReachBackTo(date))
        LoadOlder(1);
}

std::int64_t COXChart::GetLastFirstRow() const
{
    BoxPrice box = m_series.GetBoxSize();
    // The view's own last row counts as well, so the result does not fall below the present first
    // row. With boxes of 100, prices from 1000 to 5000 and 20 rows it is 21: that row is at 2900
    // and the last one at 1000.
    BoxPrice lowest = std::min(m_series.GetBuilder().GetMinBox(), m_viewTop - (m_rowCount - 1) * box);
    return (GetTopPrice() - lowest) / box + 1 - m_rowCount;
}

bool COXChart::ScrollRows(std::int64_t firstRow)
{
    // std::clamp needs an upper bound that is not below the lower one, hence the inner maximum.
    firstRow = std::clamp<std::int64_t>(firstRow, 0, std::max<std::int64_t>(GetLastFirstRow(), 0));
    // GetTopPrice depends on m_viewTop, so the new top must be worked out before that is replaced.
    BoxPrice top = GetTopPrice() - firstRow * m_series.GetBoxSize();
    if (std::exchange(m_viewTop, top) == top)
        return false;
    LayOutRows();
    return true;
}

bool COXChart::ShowValue(double value)
{
    BoxPrice box = m_series.GetBoxSize(), top = m_viewTop;
    // Rounds up to the price of the row that holds the value: 4730 with boxes of 100 lies in row
    // 4800.
    auto price = static_cast<BoxPrice>(std::ceil(value / static_cast<double>(box))) * box;
    // Scrolls no further than needed: a row above the view becomes the first, one below it the
    // last. With a top of 5000 and 20 rows of 100, the price 3000 is just outside and moves the
    // top to 4900.
    if (price > m_viewTop)
        m_viewTop = price;
    else if (m_rowCount > 0 && price <= m_viewTop - m_rowCount * box)
        m_viewTop = price + (m_rowCount - 1) * box;
    if (m_viewTop == top)
        return false;
    LayOutRows();
    return true;
}

bool COXChart::SetInspectedColumn(std::optional<int> column)
{
    // Compares the column in effect, not m_inspected: one that is out of view counts as the last
    // shown, so replacing it may change nothing.
    int before = GetCurrentColumn();
    m_inspected = column;
    return GetCurrentColumn() != before;
}

int COXChart::GetCurrentColumn() const
{
    auto shown = m_view.GetShownBars();
    return m_inspected && shown.Contains(*m_inspected) ? *m_inspected : shown.last;
}

// ---- For the tools ------------------------------------------------------------------------------------------------

std::optional<AreaInfo> COXChart::GetAreaInfo(int area) const
{
    if (area != 0 || !IsUsable())
        return {};
    return AreaInfo { m_grid, m_frame.valueAxis, {}, m_series.GetBars().GetFrequency() };
}

std::optional<LogicPoint> COXChart::GetBar(int index) const
{
    if (index < 0 || index >= m_series.GetCount())
        return {};
    auto& column = m_series.GetColumns()[index];
    auto real = [](BoxPrice price) { return static_cast<double>(price); };
    // The time field carries the column's number within its date, the pair that FindBar looks up.
    // Prices stay in the series' own unit, as the scale expects.
    return LogicPoint { index, real(column.GetEnd()), column.Date, column.Seq, real(column.Open), real(column.Top),
        real(column.Bottom), real(column.Close) };
}

double COXChart::YToValue(int, int y) const
{
    // Rounds to the nearest row edge, unlike PixelToLogic: 12 pixels down with cells of 8 is edge
    // 2 here, but lies in box 1 there. Above the grid the row is negative and the value higher
    // than the top.
    double rows = std::round(1.0 * (y - m_grid.top) / m_view.GetBarWidth());
    return static_cast<double>(m_viewTop) - rows * static_cast<double>(m_series.GetBoxSize());
}

std::optional<LogicPoint> COXChart::PixelToLogic(int area, CPoint point) const
{
    auto shown = GetShownBars();
    if (!GetAreaInfo(area) || shown.IsEmpty())
        return {};
    // A pixel beside the columns takes the nearest shown one. The index is thus in range and
    // GetBar yields a point; GetAreaInfo has made sure of enough rows for the clamp below.
    auto logic = GetBar(std::clamp(XToBar(point.x), shown.first, shown.last));
    int row = std::clamp<int>((point.y - m_grid.top) / m_view.GetBarWidth(), 0, m_rowCount - 1);
    logic->Value = static_cast<double>(m_viewTop - row * m_series.GetBoxSize());
    return logic;
}

std::optional<double> COXChart::GetLineValue(int, int column) const
{
    auto point = GetBar(column);
    return point ? std::optional(point->Value) : std::nullopt;
}

// ---- Texts --------------------------------------------------------------------------------------------------------

const OXColumn* COXChart::FindColumn(const LogicPoint& point) const
{
    if (point.BarIndex < 0 || point.BarIndex >= m_series.GetCount())
        return nullptr;
    auto& column = m_series.GetColumns()[point.BarIndex];
    // The index alone is not enough, because a reload or older columns may have renumbered them
    // since the point was made. The pointer leads into the series, so use it before the series
    // changes.
    return column.Date == point.Date && column.Seq == point.Time ? &column : nullptr;
}

CString COXChart::FormatColumnDate(const OXColumn& column) const
{
    return FormatBarDate(m_series.GetBars().GetFrequency(), column.Date, column.Time);
}

CString COXChart::FormatSymbolPrice(BoxPrice price) const
{
    auto* key = m_series.GetBars().GetKey();
    // Scales to the symbol's own decimals: with two of them, a price of 12.5 units is passed on as
    // 1250.
    return key ? FormatPrice(*key, static_cast<double>(price) * std::pow(10.0, key->GetDecimalPt()) / BoxPriceUnit)
               : CString();
}

CString COXChart::FormatAxisValue(int, double value) const
{
    return FormatBoxPrice(value, PriceDecimals);
}

CString COXChart::FormatBarTime(const LogicPoint& point) const
{
    auto* column = FindColumn(point);
    return column ? FormatColumnDate(*column) : CString();
}

CString COXChart::GetSymbolInfoText(int, const LogicPoint& point) const
{
    auto* column = FindColumn(point);
    if (!column)
        return {};
    CString name;
    m_series.GetBars().GetKey()->GetName(name);
    return FormatText(GetString(TextColumnTip), name, FormatColumnDate(*column), FormatSymbolPrice(column->Open),
        FormatSymbolPrice(column->High), FormatSymbolPrice(column->Low), FormatSymbolPrice(column->Close));
}

std::vector<CInspectItem> COXChart::GetColumnItems(int index) const
{
    if (index < 0 || index >= m_series.GetCount() || !m_look.colors)
        return {};
    auto& column = m_series.GetColumns()[index];
    CString name;
    m_series.GetBars().GetKey()->GetName(name);
    // ShowValues in the window relies on this order: the date first and the four prices last, with
    // the time and the name between them.
    std::vector<CInspectItem> items;
    auto add = [&](const CString& label, const CString& value) {
        items.push_back({ label, value, m_look.colors->GetColor(ColorPlain) });
    };
    add(GetString(texts::Time), FormatBarDate(FreqDay, column.Date, 0));
    // The time is packed as HHMMSS, so 93015 reads 09:30:15. Its label is empty because it
    // continues the date.
    if (IsIntraday(m_series.GetBars().GetFrequency()))
        add({}, FormatText("%02d:%02d:%02d", column.Time / 10000, column.Time / 100 % 100, column.Time % 100));
    add(GetString(texts::SymbolName), name);
    add(GetString(TextOpen), FormatSymbolPrice(column.Open));
    add(GetString(TextHigh), FormatSymbolPrice(column.High));
    add(GetString(TextLow), FormatSymbolPrice(column.Low));
    add(GetString(TextClose), FormatSymbolPrice(column.Close));
    return items;
}

std::vector<CInspectItem> COXChart::GetInspectItems(int, const LogicPoint& point) const
{
    // A point that no longer matches its column gives no items, and then no cursor price either.
    auto items = FindColumn(point) ? GetColumnItems(point.BarIndex) : std::vector<CInspectItem>();
    if (!items.empty()) {
        items.push_back({ GetString(texts::Cursor), FormatBoxPrice(point.Value, PriceDecimals),
            m_look.colors->GetColor(ColorPlain) });
    }
    return items;
}
