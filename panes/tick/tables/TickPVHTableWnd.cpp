/*
 * Lays the rows out in groups of a price and a volume column, filled from top to bottom and then
 * from left to right. Arrange measures the columns, decides how many groups and rows fit and
 * passes the page size to m_view. Drawing and hit testing then ask GetSlot for the same
 * rectangles, so Arrange has to come first.
 */
#include "panes/tick/tables/TickPVHTableWnd.h"

#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/tables/TableColors.h"

IMPLEMENT_DYNCREATE(CTickPVHTableWnd, CTickPVHWnd)
IMPLEMENT_DYNCREATE(CTickPVHTableWnd1, CTickPVHTableWnd)

namespace {

constexpr UINT PriceTableNameId = 39054;
constexpr int RowGap = 2, GroupGap = 44;

}

CTickPVHTableWnd::CTickPVHTableWnd(bool isByPrice)
    : CTickPVHWnd(isByPrice, PriceTableNameId)
{
}

void CTickPVHTableWnd::Arrange(CStockKey& key)
{
    auto metrics = GetMetrics();
    m_table = GetTableRect();
    // The widths start from the titles and grow with every row, in view or not, so that scrolling
    // does not shift the columns.
    m_priceWidth = metrics.GetWidth(LabelCell(texts::Traded));
    m_volumeWidth = metrics.GetWidth(LabelCell(texts::TotalVolume));
    for (int position = 0; position < m_rows.GetCount(); ++position) {
        auto& row = m_rows.At(position);
        m_priceWidth = std::max(m_priceWidth, metrics.GetWidth(PriceCell(key, row.price, {})));
        m_volumeWidth = std::max(m_volumeWidth, metrics.GetWidth(VolumeCell(key, row.volume, market::FieldLastVolume)));
    }
    int pair = m_priceWidth + m_volumeWidth;
    m_headerHeight = metrics.GetTextHeight() - 1;
    m_rowHeight = metrics.GetDigitHeight() - 1;
    // With a width of 500 and a pair of 100, 500 / 144 gives 3 groups, and the margin is (500 -
    // 300) / 6 = 33. Each group has it twice: before the price and between price and volume. One
    // group is kept even where it does not fit.
    m_groups = std::max(m_table.Width() / (pair + GroupGap), 1);
    m_margin = std::max((m_table.Width() - pair * m_groups) / (2 * m_groups), 0);
    m_rowsPerGroup = std::max((m_table.Height() - m_headerHeight - RowGap) / (m_rowHeight + RowGap), 0);

    m_view.SetRowCount(m_rows.GetCount());
    m_view.SetPageRows(m_rowsPerGroup * m_groups);
    // The wish to centre is used up only when at least one row fits; until then it waits for a
    // later layout.
    if (m_rowsPerGroup > 0 && std::exchange(m_wantsCentring, false))
        m_view.CenterOn(GetCurrentPosition(key));
    LayoutButtons();
}

int CTickPVHTableWnd::GetPageStep() const
{
    constexpr int FewRows = 5;
    // Paging moves by one group if that has five rows or more, else by the whole page.
    return m_rowsPerGroup >= FewRows ? m_rowsPerGroup : m_view.GetPageRows();
}

// The groups are packed against the right edge. Where not even one fits, the volume gives way.
CTickPVHTableWnd::Pair CTickPVHTableWnd::GetPair(int group, int top, int height) const
{
    int edge = m_table.right - (m_groups - 1 - group) * (m_priceWidth + m_volumeWidth + 2 * m_margin);
    // With a table 60 wide, a price of 40 and a volume of 30, the left edge would be -10 and is
    // moved to 0. The price then takes 40, and the 20 that remain are too few for the volume,
    // whose rectangle stays empty.
    int left = std::max<int>(edge - m_volumeWidth - m_margin - m_priceWidth, m_table.left);
    CRect price(left, top, std::min(left + m_priceWidth, edge), top + height);
    return { price,
        edge - price.right >= m_volumeWidth ? CRect(edge - m_volumeWidth, top, edge, top + height) : CRect() };
}

CTickPVHTableWnd::Pair CTickPVHTableWnd::GetSlot(int slot) const
{
    // With 13 rows in a group, slot 15 is the third row of the second group. m_rowsPerGroup must
    // be above 0 here.
    int top = m_table.top + m_headerHeight + slot % m_rowsPerGroup * (m_rowHeight + RowGap) + RowGap;
    return GetPair(slot / m_rowsPerGroup, top, m_rowHeight);
}

CRect CTickPVHTableWnd::GetRowArea(int position)
{
    int slot = m_view.SlotOf(position);
    // A row scrolled out of view has an empty area, which no mouse position can hit.
    if (slot < 0 || slot >= m_view.GetSlotCount())
        return {};
    auto [price, volume] = GetSlot(slot);
    return { price.left, price.top, std::max(price.right, volume.right), price.bottom };
}

void CTickPVHTableWnd::DrawContent(CDC* dc, CStockKey& key)
{
    auto painter = GetPainter(dc);
    for (int group = 0; group < m_groups; ++group) {
        auto [price, volume] = GetPair(group, m_table.top, m_headerHeight);
        painter.Draw(LabelCell(texts::Traded, table_color::PriceTableTitle), price);
        painter.Draw(LabelCell(texts::TotalVolume, table_color::PriceTableTitle), volume);
    }
    int current = GetCurrentPosition(key);
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        auto& row = m_rows.At(m_view.RowAt(slot));
        auto price = PriceCell(key, row.price, m_limits);
        // Where the price has a limit color, the volume beside it takes the plain up or down
        // color.
        int color = price.color == ColorUpperLimit ? ColorUp : price.color == ColorLowerLimit ? ColorDown : price.color;
        if (m_view.RowAt(slot) == current) {
            color = table_color::CurrentVolume;
            // A price in a box keeps its own color; without a box it is marked as the current one.
            if (price.boxColor == NoColor)
                price.color = table_color::CurrentPrice;
        }
        auto cells = GetSlot(slot);
        painter.Draw(price, cells.price);
        painter.Draw(VolumeCell(key, row.volume, market::FieldLastVolume, color), cells.volume);
    }
}
