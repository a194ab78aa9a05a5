/*
 * Takes a snapshot of a quote table and draws it on paper page by page. The constructor does the
 * gathering and measuring in a fixed order: columns, then cells, then column widths and page
 * breaks, each step reading what the one before it stored. PrintPage afterwards only reads, so
 * pages can be drawn in any order and more than once. A page is one group of columns crossed with
 * one slice of rows, and all slices of a group come before the next group.
 */
#include "panes/quote/QuotePrinter.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "panes/quote/QuoteColumnMeter.h"
#include "panes/quote/QuoteFeed.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuoteTablePane.h"
#include "services/TitleList.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/QuoteCellText.h"
#include "ui/quote/QuoteDataBuf.h"

using enum market::Field;

namespace {

// Padding is the whole amount added to a row's height or a title's width; QuotePrinterMargin is
// taken off at each side by PrintFrame.
constexpr int Padding = 20, QuotePrinterMargin = 4;
constexpr COLORREF Ink = RGB(0, 0, 0), Paper = RGB(255, 255, 255);

void PrintText(CDC& dc, const CString& text, CRect rect, bool isLeft)
{
    dc.SetTextColor(Ink);
    dc.DrawText(text, rect, (isLeft ? DT_LEFT : DT_RIGHT) | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

// Gives the room inside.
CRect PrintFrame(CDC& dc, CRect rect)
{
    // One unit more to the right and below puts this border on the line where the neighbouring
    // cell draws its own, so shared borders stay one unit thick.
    dc.Draw3dRect(CRect(rect.left, rect.top, rect.right + 1, rect.bottom + 1), Ink, Ink);
    rect.DeflateRect(QuotePrinterMargin, QuotePrinterMargin);
    return rect;
}

bool IsText(int field)
{
    return IsTextQuoteField(field) || field == FieldMessage;
}

}

// m_rowsPerPage is computed from m_rowHeight, so the members must stay declared in that order. A
// font height of 30 gives rows of 50, and paper 1000 high takes 20 of them. The minimum of 1 keeps
// the divisions by it valid on very low paper.
CQuotePrinter::CQuotePrinter(IQuoteTablePane& pane, CQuoteFeed& feed, CStockList& list,
    std::span<const CQuoteRowEntry> rows, CFontRef& font, CSize paper)
    : m_font(font)
    , m_rowHeight(font.GetHeight() + Padding)
    , m_rowsPerPage(std::max<int>(1, paper.cy / m_rowHeight)) // the titles push the last row into the margin
    , m_showsUpDownSymbol(pane.GetGridContent().showsUpDownSymbol)
{
    CollectColumns(pane);
    CollectPrintData(pane, feed, list, rows);
    // Rounds up: 45 rows at 20 a page give (45 + 19) / 20 = 3 pages. An empty list still gets one
    // page with the titles.
    m_rowPageCount = std::max<int>(1, (static_cast<int>(m_rows.size()) + m_rowsPerPage - 1) / m_rowsPerPage);
    PaginateColumns(paper.cx);
}

void CQuotePrinter::CollectColumns(IQuoteTablePane& pane)
{
    auto& titles = *pane.GetGridContent().titles;
    for (int column = 0; column < titles.GetCount(); ++column) {
        char title[CQOTitleMgr::FieldNameSize];
        titles.GetFieldName(0, column, title);
        m_columns.push_back({ titles.GetFieldID(0, column), title });
    }
    // The message column is not among the titles, so it is appended by hand and prints last.
    if (pane.GetQuoteModeData()->GetShowMessageField())
        m_columns.push_back({ FieldMessage, GetString(texts::Message) });
}

void CQuotePrinter::CollectPrintData(
    IQuoteTablePane& pane, CQuoteFeed& feed, CStockList& list, std::span<const CQuoteRowEntry> rows)
{
    CQuoteDataBuf buffer;
    feed.Subscribe(rows);
    feed.BuildRows(buffer, list, *pane.GetGridContent().titles, rows);
    // The ranges are copied because the buffer ends with this function, while PrintGraphic scales
    // its bars by them on later pages.
    m_ratioRange = { buffer.range160Min, buffer.range160Max };
    m_changeRange = { buffer.range161Min, buffer.range161Max };
    // The formatter asks for colors, but only its text and value are kept; the real color set
    // arrives with PrintPage.
    const CColorSet unused;
    auto collect = [&](const CQuoteRowEntry& row, CStockKey* key, int field) {
        Cell cell;
        if (int colorId = 0; field == FieldMessage)
            return pane.GetSignalMessage(row.code, cell.text, colorId), cell;
        // The underlying fields are tested as one span of the enumeration, so they must stay
        // adjacent there. From here on, the key is that of the underlying.
        if (key && field >= FieldUnderlyingPrice && field <= FieldUnderlyingChangeRatio)
            key = feed.GetUnderlyingKey(key);
        auto content = FormatQuoteCellText(
            { field, row.code.Std(), key, &buffer, buffer.FindCell(row.listIndex, field) }, unused);
        // INT_MIN stands for "no number". The drawing code compares with it before it uses a
        // value.
        cell = { content.text, content.HasValue() ? content.value : INT_MIN };
        if (key && IsTradePriceField(field) && content.HasValue() && content.value != 0)
            cell.marker = ChoosePriceMarker(ReadPriceState(*key, IsShowingSimQuote(key)));
        if (key && field == FieldKBar)
            cell.candle = QuoteCandle::Of(key,
                { key->GetField(FieldOpen), key->GetField(FieldHigh), key->GetField(FieldLow),
                    key->GetField(FieldPrice) });
        return cell;
    };
    // A row gets either a heading or one cell per column, in the order of m_columns. Code that
    // indexes the cells must therefore test the heading first.
    for (auto& row : rows) {
        if (row.IsSection() && pane.GetQuoteModeData()->GetShowSubTitle())
            m_rows.push_back({ row.text });
        // Sections leave here too, whether or not their heading was stored, and so do entries with
        // a negative list index.
        if (!row.IsSymbol())
            continue;
        auto& cells = m_rows.emplace_back().cells;
        for (auto& column : m_columns)
            cells.push_back(collect(row, feed.FindKey(row.code), column.field));
    }
}

// A column is as wide as its title plus 20 or its widest cell plus 8, whichever is more: a title
// of 60 and a cell of 90 give 98.
void CQuotePrinter::PaginateColumns(int paperWidth)
{
    auto measure = [this](const CString& text) { return m_font.CalcTextSize(nullptr, text).cx; };
    QuoteColumnMeter meter(measure, measure, { m_showsUpDownSymbol, true });
    m_columnPageStarts = { 0 };
    int used = 0;
    for (std::size_t index = 0; index < m_columns.size(); ++index) {
        auto& column = m_columns[index];
        column.width = measure(column.title) + Padding;
        for (auto& row : m_rows) {
            if (!row.heading)
                column.width = std::max(
                    column.width, meter.MeasureCell(column.field, row.cells[index].text) + 2 * QuotePrinterMargin);
        }
        // With paper 500 wide and three columns of 200, the third would reach 600 and starts a new
        // page, so the starts become 0, 2 and the end 3. The test of `used` lets a column wider
        // than the paper have a page to itself instead of leaving an empty one before it.
        if (used > 0 && used + column.width >= paperWidth) {
            m_columnPageStarts.push_back(index);
            used = 0;
        }
        used += column.width;
    }
    // The end mark lets PrintPage read the start of the next group even for the last one, and is
    // why GetPageCount subtracts one.
    m_columnPageStarts.push_back(m_columns.size());
}

void CQuotePrinter::PrintPage(CDC& dc, const CColorSet& colors, int page) const
{
    if (page < 1 || page > GetPageCount())
        return;
    // With 3 row pages, page 5 belongs to group 4 / 3 = 1 and shows row slice 4 % 3 = 1, which at
    // 20 rows a page begins at row 20.
    auto group = (page - 1) / m_rowPageCount;
    CContextObjHandler<CFont> font(&dc, m_font.GetFont());
    dc.SetBkMode(TRANSPARENT);
    int top = 0;
    // Reads `top` by reference, so the same function serves the titles and each later row. It
    // returns the full width, which the heading rows span.
    auto forEachColumn = [&](auto print) {
        int left = 0;
        for (auto index = m_columnPageStarts[group]; index < m_columnPageStarts[group + 1]; ++index) {
            print(index, PrintFrame(dc, { left, top, left + m_columns[index].width, top + m_rowHeight }));
            left += m_columns[index].width;
        }
        return left;
    };
    auto width = forEachColumn(
        [&](auto index, CRect rect) { PrintText(dc, m_columns[index].title, rect, IsText(m_columns[index].field)); });

    auto first = static_cast<std::size_t>((page - 1) % m_rowPageCount * m_rowsPerPage);
    // The last slice may be short. `first` never passes the end, because the page count was
    // derived from the same row count.
    for (auto& row : std::span(m_rows).subspan(first, std::min<std::size_t>(m_rowsPerPage, m_rows.size() - first))) {
        top += m_rowHeight;
        if (row.heading)
            PrintText(dc, *row.heading, PrintFrame(dc, { 0, top, width, top + m_rowHeight }), true);
        else
            forEachColumn(
                [&](auto index, CRect rect) { PrintCell(dc, colors, m_columns[index].field, row.cells[index], rect); });
    }
}

void CQuotePrinter::PrintCell(CDC& dc, const CColorSet& colors, int field, const Cell& cell, CRect rect) const
{
    if (PrintGraphic(dc, colors, field, cell, rect))
        return;
    // The marker takes its room at the right, and the text then ends at the edge that is returned.
    if (IsTradePriceField(field) && cell.value != INT_MIN)
        rect.right = DrawPriceMarker(&dc, rect, cell.marker, colors);
    bool hasDirection = GetFieldTraits(field).face == FieldFace::Change && cell.value != INT_MIN && cell.value != 0;
    if (hasDirection && m_showsUpDownSymbol) {
        // The odd side gives the triangle a middle line. With a side of 13 and a text of 60, it
        // starts 60 + 17 units left of the right edge, which leaves a gap of 4 before
        // right-aligned text.
        int side = dc.GetTextExtent("8", 1).cx | 1;
        CPoint corner(rect.right - dc.GetTextExtent(cell.text).cx - side * 4 / 3, rect.CenterPoint().y - side / 2);
        dc.SetTextColor(colors.GetColor(cell.value > 0 ? ColorUp : ColorDown));
        CDrawFunc::DrawTriangle(&dc, { corner, CSize(side, side) }, cell.value > 0);
    }
    // In black and without its triangle, nothing else would tell a fall from a rise.
    bool needsSign = hasDirection && !m_showsUpDownSymbol && cell.value < 0 && cell.text.Find('-') < 0;
    PrintText(dc, needsSign ? "-" + cell.text : cell.text, rect, IsText(field));
}

// False means that nothing was drawn and the caller prints the text. Each branch also asks for its
// data, so a graphic field without any falls through to that text.
bool CQuotePrinter::PrintGraphic(CDC& dc, const CColorSet& colors, int field, const Cell& cell, const CRect& rect) const
{
    constexpr int FewColorBits = 8;
    // Devices with 8 bits per pixel or fewer get two fixed tones here in place of those of the
    // color set.
    bool hasColors = dc.GetDeviceCaps(BITSPIXEL) > FewColorBits;
    auto up = hasColors ? colors.GetColor(ColorUp) : RGB(237, 27, 35);
    auto down = hasColors ? colors.GetColor(ColorLowerLimitBack) : RGB(186, 217, 128);
    if (field == FieldKBar && cell.candle)
        cell.candle->Draw(&dc, colors, rect, true);
    else if ((field == FieldTrend || field == FieldSecondTrend) && cell.text != "--")
        DrawTrendMarks(&dc, rect, cell.text.Std(), colors);
    else if (field == FieldInnerOuterRatio && cell.value != INT_MIN)
        DrawInnerOuterBar(&dc, rect, cell.value, down, up, Paper);
    else if (field == FieldVolumeRatio && cell.value != INT_MIN)
        DrawRangeBar(&dc, rect, m_ratioRange, up, cell.value);
    else if (field == FieldChangeBar && cell.value != INT_MIN)
        DrawSignedRangeBar(&dc, rect, m_changeRange, up, colors.GetColor(ColorDown), cell.value, Paper);
    else
        return false;
    return true;
}
