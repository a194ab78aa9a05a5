/*
 * Draws the traded volume at each price as a horizontal line, with prices up the left side and
 * volumes along the bottom. Arrange must run before drawing and hit testing: it finds the price
 * range and the axis maximum, then measures their labels to see how much room the plot keeps.
 * PriceToY and VolumeToX turn values into pixels for the axes, the bars and the row areas, so
 * these agree with each other.
 */
#include "panes/tick/tables/TickPVHChartWnd.h"

#include "libs/controls/DrawFunc.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/PriceVolumeAxes.h"
#include "panes/tick/tables/TableColors.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CTickPVHChartWnd, CTickPVHWnd)

namespace {

constexpr UINT NameId = 39055;
constexpr int LabelGap = 3;

ValueCell VolumeLabel(CStockKey& key, double volume)
{
    auto label = VolumeCell(key, volume, market::FieldLastVolume, table_color::VolumeAxis);
    label.align = DT_CENTER;
    return label;
}

}

CTickPVHChartWnd::CTickPVHChartWnd()
    : CTickPVHWnd(true, NameId)
{
}

void CTickPVHChartWnd::UpdatePriceRange(CStockKey& key)
{
    // INT_MIN at both ends stands for no rows. Otherwise the first row has the highest price and
    // the last row the lowest, since the constructor asks for rows by price.
    m_topPrice = m_bottomPrice = INT_MIN;
    if (m_rows.GetCount() == 0)
        return;
    m_topPrice = m_rows.At(0).price;
    m_bottomPrice = m_rows.At(m_rows.GetCount() - 1).price;
    // A single price would leave a range of zero, so it is widened by one step up and one down.
    if (m_topPrice == m_bottomPrice) {
        m_topPrice = key.FindUpperPrice(m_topPrice);
        m_bottomPrice = key.FindLowerPrice(m_bottomPrice);
    }
    // The widened range must not pass the day's limits: if all trades are at the upper limit, the
    // top falls back to it and one step below remains. Ten days are not cut, as earlier days may
    // have traded outside today's limits.
    if (m_rows.GetPeriod() == PriceVolumes::OneDay && m_limits.upLimit > 0)
        m_topPrice = std::min(m_topPrice, m_limits.upLimit);
    if (m_rows.GetPeriod() == PriceVolumes::OneDay && m_limits.downLimit > 0)
        m_bottomPrice = std::max(m_bottomPrice, m_limits.downLimit);
}

void CTickPVHChartWnd::Arrange(CStockKey& key)
{
    UpdatePriceRange(key);
    m_axisMax = CalcVolumeAxisMax(m_rows.GetMaxVolume());

    auto metrics = GetMetrics(true);
    int line = metrics.GetDigitHeight(), priceWidth = 0;
    for (int price : { m_limits.reference, m_topPrice, m_bottomPrice })
        priceWidth = std::max(priceWidth, metrics.GetWidth(PriceCell(key, price, {})));
    m_plot = GetTableRect();
    // The left margin holds the widest price, the bottom one the volume labels. The right margin
    // takes half a label, because the last one is centred on the plot's edge.
    m_plot.DeflateRect(priceWidth + metrics.GetWidth({ "0" }) + LabelGap, line / 2 + LabelGap,
        (metrics.GetWidth(VolumeLabel(key, m_axisMax)) + metrics.GetWidth({ "-" })) / 2 + 1, 3 * line / 2 + LabelGap);
    LayoutButtons();
}

int CTickPVHChartWnd::PriceToY(int price) const
{
    int last = m_plot.bottom - 1;
    // With prices from 100 to 200 and rows of pixels from 10 to 110, a price of 150 has share 0.5
    // and lands on 60. Prices outside the range are put on the nearest edge, and an empty range
    // gives the bottom. The factor 1.0 makes the subtraction one of doubles, which cannot overflow
    // as int could.
    double share = m_topPrice > m_bottomPrice ? (1.0 * price - m_bottomPrice) / (1.0 * m_topPrice - m_bottomPrice) : 0;
    return static_cast<int>(last - std::clamp(share, 0.0, 1.0) * (last - m_plot.top));
}

int CTickPVHChartWnd::VolumeToX(double volume) const
{
    // A volume of 0 gives the left edge and m_axisMax the last column of the plot. m_axisMax is
    // the divisor and must not be 0.
    return static_cast<int>((m_plot.Width() - 1) * volume / m_axisMax + m_plot.left);
}

CRect CTickPVHChartWnd::GetRowArea(int position)
{
    auto& row = m_rows.At(position);
    // One pixel more above and below the line makes it easier to hit with the mouse.
    return { m_plot.left, PriceToY(row.price) - 1, VolumeToX(row.volume) + 1, PriceToY(row.price) + 2 };
}

void CTickPVHChartWnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto painter = GetPainter(dc, true);
    painter.FillFramed(m_plot, table_color::Plot, table_color::PlotBorder);
    // A plot too small for labels stays an empty frame.
    if (int line = GetMetrics().GetDigitHeight(); m_plot.Width() < 3 * line || m_plot.Height() < 2 * line)
        return;
    if (m_rows.GetCount() > 0)
        DrawPriceAxis(painter, key);
    int parts = CalcVolumeLabelCount(
        m_axisMax, m_plot.Width(), painter.GetWidth({ "00" }), painter.GetWidth(VolumeLabel(key, m_axisMax)));
    if (parts == 0)
        return;
    DrawVolumeAxis(painter, key, parts);
    DrawBars(painter, key);
}

void CTickPVHChartWnd::DrawPriceAxis(CellPainter& painter, CStockKey& key) const
{
    int line = painter.GetDigitHeight();
    auto prices = CalcGridPrices(key, m_bottomPrice, m_topPrice, (m_plot.Height() - line) / line);
    for (int price : prices)
        DrawGridLine(painter.GetDC(), { m_plot.left + 1, PriceToY(price) }, { m_plot.right, PriceToY(price) });
    // The two ends join after the grid is drawn: they get labels but no grid lines, as they lie on
    // the edges of the plot.
    prices.insert(prices.end(), { m_topPrice, m_bottomPrice });
    for (int price : prices) {
        int top = PriceToY(price) - line / 2;
        painter.Draw(PriceCell(key, price, m_limits), { 0, top, m_plot.left - LabelGap, top + line });
    }
}

void CTickPVHChartWnd::DrawVolumeAxis(CellPainter& painter, CStockKey& key, int parts) const
{
    int line = painter.GetDigitHeight(), top = m_plot.bottom + line / 2;
    for (int part = 0; part <= parts; ++part) {
        // A maximum of 100 in three parts gives 0, 33, 67 and 100.
        double volume = std::round(m_axisMax / parts * part);
        auto label = VolumeLabel(key, volume);
        // A small volume may be written as 0 in the label's unit; such a label would repeat the
        // one at the origin.
        if (part > 0 && std::atof(label.text) <= 0)
            continue;
        int x = VolumeToX(volume), half = painter.GetWidth(label) / 2 + 1;
        painter.Draw(label, { x - half, top, x + half, top + line });
        // The last part falls on the right border and gets a label without a grid line.
        if (part > 0 && m_plot.right - x > LabelGap)
            DrawGridLine(painter.GetDC(), { x, m_plot.top + 1 }, { x, m_plot.bottom - 1 });
    }
}

void CTickPVHChartWnd::DrawBars(CellPainter& painter, CStockKey& key) const
{
    auto drawLine = [&](int position, int color) {
        auto& row = m_rows.At(position);
        painter.Fill(
            { m_plot.left + 1, PriceToY(row.price), VolumeToX(row.volume) + 1, PriceToY(row.price) + 1 }, color);
    };
    for (int position = 0; position < m_rows.GetCount(); ++position)
        drawLine(position, table_color::VolumeLine);
    // The line at the last price is drawn again on top, so it must come after the others.
    if (int current = GetCurrentPosition(key); current >= 0)
        drawLine(current, table_color::CurrentVolumeLine);
}

void CTickPVHChartWnd::DrawGridLine(CDC* dc, CPoint from, CPoint to) const
{
    constexpr BYTE Dotted = 0xAA;
    CDrawFunc::DrawArtLine(dc, from, to, Dotted, GetColor(table_color::PlotGrid), GetColor(ColorPaneBack));
}
