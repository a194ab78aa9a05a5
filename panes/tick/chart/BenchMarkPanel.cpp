/*
 * Builds and paints the block of texts over a benchmark's chart: a title line, then a grid of
 * cells, three to a row. The constructor reads title and cells from the stock key and then
 * measures them, so texts, column widths and height stay fixed for the life of the object. A later
 * state is a new object, and FindChanges compares the two to get the rectangles to repaint.
 * Drawing uses the stored texts and colours but asks the key again for the price marker, so the
 * key, like the colours and fonts, must outlive the panel.
 */
#include "panes/tick/chart/BenchMarkPanel.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/Texts.h"
#include "panes/tick/TickModeData.h"
#include "platform/gdi/guards.h"
#include "ui/grid/QuoteCellMarks.h"
#include "ui/intraday/DayPlot.h"
#include "util/FontMgr2.h"

using namespace market;

namespace {

// The order here is the order on screen: the first three fields fill the upper row, the other
// three the lower one.
constexpr std::pair<int, UINT> QuoteFields[] = { { FieldPrice, 39001 }, { FieldChange, 40001 },
    { FieldLastVolume, 39005 }, { FieldTime, 39003 }, { FieldChangeRatio, 40002 }, { FieldVolume, 39006 } };
constexpr UINT ColumnHeadIds[] = { 42031, 42032, 42030 };
constexpr double ColumnDivisors[] = { 10000, 10000, 100 };

// The entries of fields line up with ColumnDivisors, and ReadStatistics subtracts row 1 from row
// 0, so neither rows nor columns can be reordered alone.
constexpr struct {
    UINT headId;
    int color;
    int fields[3];
} StatisticsRows[] = {
    { 39011, ColorUp, { FieldTotalBidVolume, FieldTotalBidOrders, FieldAverageBidSize } },
    { 39012, ColorDown, { FieldTotalAskVolume, FieldTotalAskOrders, FieldAverageAskSize } },
    { 39001, ColorValue, { FieldTradedLots, FieldTradeCount, FieldAverageTradeSize } },
};

constexpr int TitleGap = 2;
constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

bool IsIndex(const CStockAttr& symbol)
{
    return IsExchangeIndex(symbol.GetSymbolType()) || symbol.GetSymbolType() == TypeEmergingIndex;
}

// Reading a cell and drawing it both come here, so the marker that is compared and the one that is
// painted are chosen in the same way.
PriceMarker ReadMarker(CStockKey& key)
{
    return ChoosePriceMarker(ReadPriceState(key, true));
}

// Characters reach a little beyond their line.
CRect Inked(CRect cell)
{
    cell.InflateRect(0, 2);
    return cell;
}

void DrawOneLine(CDC& dc, const CString& text, CRect rect, CFontRef& font, COLORREF color, UINT align)
{
    CContextObjHandler<CFont> selected(&dc, font.GetFont());
    CColorText textColor(&dc, color);
    dc.DrawText(text, &rect, OneLine | align);
}

}

PanelColumns PanelColumns::Fit(int width, int cellWidth, int gap, int columns)
{
    // With width 320, cells of 90 and a gap of 8, three columns stretch to (320 - 16) / 3 = 101
    // and fill the row.
    if (int stretched = (width - (columns - 1) * gap) / columns; stretched >= cellWidth)
        return { columns, stretched, gap };
    // Here full gaps no longer fit, so gaps shrink before a column is given up; the added ones
    // reserve at least a pixel between cells. Width 275 still gives 276 / 91 = 3 columns of 90,
    // with a gap of 2. Width 250 gives 2 columns with the gap of 8, and GetCellRect hands the rest
    // to a cut third one.
    int count = std::min(columns, (width + 1) / (cellWidth + 1));
    return { count, cellWidth, count > 1 ? std::min(gap, (width - count * cellWidth) / (count - 1)) : 0 };
}

BenchMarkPanel::BenchMarkPanel(CStockKey& key, const CTickModeData& settings, const CColorSet& colors, int width)
    : m_key(&key)
    , m_colors(&colors)
    , m_titleFont(settings.GetLargerFontRef(FontText))
    , m_textFont(settings.GetFontRef(FontText))
    , m_digitFont(settings.GetFontRef(FontDigit))
    , m_width(width)
{
    CString id;
    key.GetID(id);
    m_title = FormatSymbolTitle(id, {}, settings.GetShowSymbolID());
    m_titleColor = GetSymbolColor(id, &colors);
    // TypeOtherIndex counts as an index for the label of the price, but not for the colour of the
    // last volume, where IsIndex decides alone.
    bool isIndex = IsIndex(key) || key.GetSymbolType() == TypeOtherIndex;
    for (auto [field, labelId] : QuoteFields)
        m_cells.emplace_back(ReadQuoteCell(field)).head
            = GetString(field == FieldPrice && isIndex ? texts::Index : labelId);
    if (key.GetSymbolType() == TypeMarketIndex)
        ReadStatistics();
    // Has to come after the last cell is added, because the widest texts set the columns.
    Measure();
}

BenchMarkPanel::Cell BenchMarkPanel::ReadQuoteCell(int field) const
{
    constexpr int WithoutSign = 1;
    Cell cell { .color = m_colors->GetColor(ColorPlain), .field = field };
    // A currency shows its bid as the price. The cell keeps FieldPrice as its field, so it still
    // gets the room for a price marker.
    int read = field == FieldPrice && m_key->GetSymbolType() == TypeCurrency ? FieldBid : field;
    int value = m_key->GetFieldString(read, cell.value, field == FieldChange ? WithoutSign : 0);
    if (field == FieldPrice && m_key->HasPrice(value)) {
        auto marker = ReadMarker(*m_key);
        cell.color = m_colors->GetColor(ChoosePriceColor(value, m_key->GetField(FieldReference)));
        // Shape and letter go into the number so that a new marker can make the cell unequal to
        // its predecessor though the text is the same. The added 1 keeps the mark from 0, which
        // means no marker, when both are 0.
        cell.mark = 1 + marker.shape + static_cast<unsigned char>(*marker.letter);
    } else if (field == FieldChange) {
        cell.color = m_colors->GetColor(ChoosePriceColor(value, 0));
        // A missing change, INT_MIN, must not pass for a fall: it gives 0 and no triangle, while
        // 250 gives 1 and -250 gives -1.
        cell.mark = value == INT_MIN ? 0 : (value > 0) - (value < 0);
    } else if (field == FieldChangeRatio)
        cell.color = GetChangeColor(m_key, m_colors);
    else if (field == FieldLastVolume || field == FieldVolume) {
        cell.value = FormatChartVolume(*m_key, value, field);
        cell.color = field == FieldLastVolume ? ChooseVolumeColor() : cell.color;
    }
    return cell;
}

COLORREF BenchMarkPanel::ChooseVolumeColor() const
{
    int side = m_key->GetField(FieldSide);
    // An index is coloured by its move from the previous price, other symbols by the side of the
    // last trade.
    int color = IsIndex(*m_key) ? ChoosePriceColor(m_key->GetField(FieldPrice), m_key->GetField(FieldPreviousPrice))
        : side == SideInner     ? ColorDown
        : side == SideOuter     ? ColorUp
                                : ColorPlain;
    return m_colors->GetColor(color == ColorValue ? ColorPlain : color);
}

void BenchMarkPanel::ReadStatistics()
{
    // The row's label goes into column 0 alone. Values are stored as integers and scaled by
    // column: 123456 reads 12.35 in the first column, 250 reads 2.50 in the third.
    auto add = [this](UINT headId, std::size_t column, int value, const char* format, int color) {
        m_cells.push_back({ column == 0 ? GetString(headId) : CString(),
            value == INT_MIN ? "--" : FormatText(format, value / ColumnDivisors[column]), m_colors->GetColor(color) });
    };
    for (UINT headId : ColumnHeadIds)
        m_cells.push_back({ .value = GetString(headId), .color = m_colors->GetColor(ColorPlain), .isText = true });
    for (auto& row : StatisticsRows) {
        for (std::size_t column = 0; column < Columns; ++column)
            add(row.headId, column, m_key->GetField(row.fields[column]), "%.2f", row.color);
    }
    for (std::size_t column = 0; column < Columns; ++column) {
        int difference = CStockAttr::CalcPriceDiff(
            m_key->GetField(StatisticsRows[0].fields[column]), m_key->GetField(StatisticsRows[1].fields[column]));
        add(texts::BidAskDifference, column, difference, "%+.2f", ChoosePriceColor(difference, 0));
    }
}

// ---- Geometry -----------------------------------------------------------------------------------------------------

int BenchMarkPanel::GetMarkRoom(const Cell& cell) const
{
    // The room depends on the field and not on the mark, so columns keep their width when a marker
    // or triangle comes and goes.
    int digit = m_digitFont->ufnGetDigitWidth();
    return cell.field == FieldPrice ? digit + 2 : cell.field == FieldChange ? 2 * digit : 0;
}

void BenchMarkPanel::Measure()
{
    int valueWidth = 0, bareWidth = 0;
    for (auto& cell : m_cells) {
        m_headWidth = std::max<int>(m_headWidth, m_textFont->CalcTextSizeCached(nullptr, cell.head).cx);
        int width
            = (cell.isText ? m_textFont : m_digitFont)->CalcValueSizeCached(nullptr, cell.value).cx + GetMarkRoom(cell);
        // A cell without a head may use its whole width, so it is measured apart. Heads of 40 with
        // values of 60 need 100, and a bare value of 90 then fits without widening the column.
        auto& widest = cell.head.IsEmpty() ? bareWidth : valueWidth;
        widest = std::max(widest, width);
    }
    m_rowHeight = std::max(m_textFont->GetHeight(), m_digitFont->GetHeight());
    m_columns = PanelColumns::Fit(
        m_width, std::max(m_headWidth + valueWidth, bareWidth), m_digitFont->ufnGetDigitWidth(), Columns);
}

CRect BenchMarkPanel::GetTitleRect() const
{
    auto size = m_titleFont->CalcTextSizeCached(nullptr, m_title);
    // The two pixels below the text hold the underline of the hot title, so repainting this
    // rectangle covers it too.
    return { 0, 0, std::min<int>(size.cx, m_width), size.cy + 2 };
}

int BenchMarkPanel::GetHeight() const
{
    // Counts whole rows: the 6 quote cells make 2, and the 15 statistics cells of the market index
    // bring them to 7. A number of cells that three does not divide would lose its last row.
    return GetTitleRect().bottom + TitleGap + static_cast<int>(m_cells.size()) / Columns * m_rowHeight;
}

CRect BenchMarkPanel::GetCellRect(std::size_t index) const
{
    int column = static_cast<int>(index) % Columns, left = column * (m_columns.cellWidth + m_columns.gap);
    int top = GetTitleRect().bottom + TitleGap + static_cast<int>(index) / Columns * m_rowHeight;
    // The column just after the whole ones is kept while it starts inside the panel, and ends at
    // the panel's edge. With no whole column, that is the first one.
    if (column > m_columns.count || left >= m_width)
        return {};
    return { left, top, column == m_columns.count ? m_width : left + m_columns.cellWidth, top + m_rowHeight };
}

std::vector<CRect> BenchMarkPanel::FindChanges(const BenchMarkPanel& before) const
{
    // Any of these can move cells or change the title, so comparing cell by cell would miss what
    // has to be repainted.
    if (m_columns != before.m_columns || m_headWidth != before.m_headWidth || m_title != before.m_title
        || GetHeight() != before.GetHeight())
        return { CRect(0, 0, m_width, GetHeight()) };
    std::vector<CRect> changed;
    for (std::size_t index = 0; index < std::min(m_cells.size(), before.m_cells.size()); ++index) {
        if (m_cells[index] != before.m_cells[index])
            changed.push_back(Inked(GetCellRect(index)));
    }
    return changed;
}

// ---- Painting -----------------------------------------------------------------------------------------------------

void BenchMarkPanel::Draw(CDC& dc, bool isTitleHot) const
{
    int mode = dc.SetBkMode(TRANSPARENT);
    CRect title = GetTitleRect();
    DrawOneLine(dc, m_title, { title.left, title.top, m_width, title.bottom - 2 }, *m_titleFont, m_titleColor, DT_LEFT);
    if (isTitleHot)
        dc.FillSolidRect(title.left, title.bottom - 1, title.Width(), 1, m_titleColor);
    for (std::size_t index = 0; index < m_cells.size(); ++index) {
        if (CRect rect = GetCellRect(index); !rect.IsRectEmpty() && dc.RectVisible(Inked(rect)))
            DrawCell(dc, m_cells[index], rect);
    }
    dc.SetBkMode(mode);
}

void BenchMarkPanel::DrawCell(CDC& dc, const Cell& cell, const CRect& rect) const
{
    CRect room = rect;
    if (!cell.head.IsEmpty()) {
        room.left = std::min(rect.right, rect.left + m_headWidth);
        DrawOneLine(dc, cell.head, { rect.left, rect.top, room.left, rect.bottom }, *m_textFont,
            m_colors->GetColor(ColorPlain), DT_LEFT);
    }
    auto& font = cell.isText ? *m_textFont : *m_digitFont;
    int width = font.CalcValueSizeCached(&dc, cell.value).cx, markRoom = GetMarkRoom(cell);
    CContextObjHandler<CFont> selected(&dc, font.GetFont());
    // The mark gives way first: where value and mark do not fit together, the value alone is drawn
    // and may end in an ellipsis.
    if (cell.mark != 0 && width + markRoom <= room.Width()) {
        CColorText color(&dc, cell.color);
        // With digits 6 wide, a change has 12 of mark room and a triangle of 8. A value of 30
        // ending at 100 starts at 70, and the triangle takes 60 to 68.
        int side = markRoom * 2 / 3, left = room.right - width - markRoom, top = room.top + (room.Height() - side) / 2;
        if (cell.field == FieldPrice)
            room.right = DrawPriceMarker(&dc, room, ReadMarker(*m_key), *m_colors);
        else
            CDrawFunc::DrawTriangle(&dc, { left + 2, top, left + 2 + side, top + side }, cell.mark > 0);
    }
    if (!room.IsRectEmpty())
        DrawOneLine(dc, cell.value, room, font, cell.color, DT_RIGHT);
}
