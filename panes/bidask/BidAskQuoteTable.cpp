/*
 * Draws the bid/ask rows as a table with a heading on top, the rows in view below it and the
 * totals at the bottom edge. Arrange fits the scrolling state and the scroll bar to the number of
 * rows and the window's height, and has to run after either changes. Draw makes the text of the
 * lines anew each time, lets ArrangeColumns choose and size the columns from it, and then paints.
 * The cells of a line are indexed by their full column number, while m_columns knows only the
 * places of the columns shown.
 */
#include "panes/bidask/BidAskQuoteTable.h"

#include "libs/text/Texts.h"
#include "panes/bidask/BidAskPaneWnd.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "ui/intraday/TimeAxis.h"
#include "ui/table/StripControls.h"
#include "util/Values.h"

#include <cmath>

IMPLEMENT_DYNCREATE(CBidAskQuoteTable, CChildPaneSplitWnd)

BEGIN_MESSAGE_MAP(CBidAskQuoteTable, CChildPaneSplitWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_VSCROLL()
ON_WM_KEYDOWN()
ON_WM_LBUTTONDOWN()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

namespace {

constexpr UINT OrderingText = 40212, FirstSideText = 40240, TotalText = 40243;
constexpr int BlockColumns = SideCount + 1; // three sides and how they compare
constexpr int LeastGap = 5, WidestGap = 120;
constexpr int EvenRowBack = 58, OddRowBack = 59, TotalFrame = 126;
constexpr const char* LongestValue = "-9999.99";
constexpr const char* NoValue = "--";
// Fills the totals when there are no rows: with INT_MIN everywhere, each figure comes out as "--".
constexpr BidAskRow NoRow { 0, { INT_MIN, INT_MIN, INT_MIN }, { INT_MIN, INT_MIN, INT_MIN } };

bool IsOrderingColumn(int column)
{
    // Column 0 is the time, and each block of four after it ends with a comparison: columns 4, 8
    // and 12.
    return column > 0 && column % BlockColumns == 0;
}

ValueCell SideCell(int side, const CString& text)
{
    return { .text = text, .color = BidAskColors[side] };
}

// From the right, each name in the color of its side.
void DrawOrdering(CellPainter& painter, const CString& ordering, CRect rect)
{
    // A name has to be one character of three bytes, as a Chinese one is in UTF-8; "買>賣=成" then
    // splits into 成, =, 賣, > and 買. The bytes of such a character are never '=' or '>', so looking
    // at the last byte is enough to tell a sign from a name.
    constexpr std::size_t NameBytes = 3;
    for (auto rest = ordering.Std(); !rest.empty();) {
        auto length = rest.back() == '=' || rest.back() == '>' ? 1 : std::min(rest.size(), NameBytes);
        auto piece = LabelCell(CString(rest.substr(rest.size() - length)));
        for (int side = Bids; side < SideCount; ++side) {
            if (piece.text == GetString(FirstSideText + static_cast<UINT>(side)))
                piece.color = BidAskColors[side];
        }
        painter.Draw(piece, rect);
        // The next piece ends where this one begins.
        rect.right -= painter.GetWidth(piece);
        rest.resize(rest.size() - length);
    }
}

}

CString FormatOrdering(const BidAskValues& values)
{
    std::array<int, SideCount> order { Bids, Offers, Trades };
    // Largest first; being stable, the sort leaves equal sides in the order bids, offers, trades.
    // Values of 500, 300 and 300 give the bids, ">", the offers, "=" and the trades.
    std::ranges::stable_sort(order, std::greater(), [&](int side) { return values[side]; });
    CString text;
    for (int place = 0; place < SideCount; ++place) {
        if (place > 0)
            text += values[order[place]] == values[order[place - 1]] ? "=" : ">";
        text += GetString(FirstSideText + static_cast<UINT>(order[place]));
    }
    return text;
}

std::vector<ValueCell> MakeBidAskCells(const BidAskRow& row, int unit, bool comparesSides)
{
    std::vector<ValueCell> cells { { .text = FormatClock(row.time), .color = ColorPlain, .align = DT_LEFT } };
    auto addOrdering = [&](const BidAskValues& values) {
        // One missing figure is enough to leave the comparison out, since INT_MIN would otherwise
        // be sorted as the smallest value.
        bool isKnown = comparesSides && std::ranges::count(values, INT_MIN) == 0;
        cells.push_back(isKnown ? LabelCell(FormatOrdering(values)) : MissingCell());
    };
    for (auto* counts : { &row.lots, &row.orders }) {
        for (int side = Bids; side < SideCount; ++side) {
            // The test for less than 0 catches INT_MIN as well as a negative difference between
            // two rows. With a unit of 1000, 1234 becomes "1.23"; with a unit of 1 it stays
            // "1234".
            int value = (*counts)[side];
            cells.push_back(SideCell(
                side, value < 0 ? CString(NoValue) : FormatBidAskNumber(value * 1.0 / unit, unit == 1 ? 0 : 2)));
        }
        addOrdering(*counts);
    }
    constexpr int Hundredths = 100;
    BidAskValues averages;
    for (int side = Bids; side < SideCount; ++side) {
        bool isKnown = row.orders[side] != INT_MIN;
        // The comparison works on hundredths, the precision that is shown: 2.504 and 2.496 both
        // become 250 and count as equal, just as both read "2.50". GetAverage gives 0 for missing
        // orders, so these have to be told apart here.
        averages[side] = isKnown ? static_cast<int>(std::lround(row.GetAverage(side) * Hundredths)) : INT_MIN;
        cells.push_back(SideCell(side, isKnown ? FormatBidAskNumber(row.GetAverage(side)) : CString(NoValue)));
    }
    addOrdering(averages);
    return cells;
}

// ---- Life ---------------------------------------------------------------------------------------------------------

BOOL CBidAskQuoteTable::PreCreateWindow(CREATESTRUCT& create)
{
    // Keeps the drawing of the table from painting over the scroll bar, which is a child window.
    create.style |= WS_CLIPCHILDREN;
    return CChildPaneSplitWnd::PreCreateWindow(create);
}

int CBidAskQuoteTable::OnCreate(const CREATESTRUCT*)
{
    // A result of -1 makes the creation of the window fail, so the table does not exist without a
    // pane around it or without its scroll bar.
    return GetPane() && m_scrollBar.CreateIn(this, ScrollBarId, GetColorSetOf(this)) ? 0 : -1;
}

CBidAskPaneWnd* CBidAskQuoteTable::GetPane() const
{
    return GetBidAskPane(*this);
}

std::optional<CellMetrics> CBidAskQuoteTable::GetMetrics() const
{
    auto* settings = GetPane() ? GetPane()->GetBidAskModeData() : nullptr;
    auto* text = settings ? settings->GetFontRef(FontText) : nullptr;
    auto* digits = settings ? settings->GetSmallerFontRef(FontDigit) : nullptr;
    // A value here also means that the pane and its settings exist. Arrange and Draw return early
    // without one, and the methods they call then use both pointers unchecked.
    return text && digits ? std::optional(CellMetrics(*text, *digits)) : std::nullopt;
}

// ---- Changes ------------------------------------------------------------------------------------------------------

void CBidAskQuoteTable::OnReloaded()
{
    // Arrange comes first because the newest position depends on the row count and page size it
    // sets. It has already shown the old position in the scroll bar, hence the second ShowView.
    Arrange();
    m_view.ShowNewest();
    m_scrollBar.ShowView(m_view);
}

void CBidAskQuoteTable::OnRowsChanged()
{
    Arrange();
}

void CBidAskQuoteTable::OnLooksChanged()
{
    m_scrollBar.SetColors(GetColorSetOf(this));
    Arrange();
}

// The heading, the rows and the totals.
void CBidAskQuoteTable::Arrange()
{
    auto metrics = GetMetrics();
    if (!metrics)
        return;
    CRect client;
    GetClientRect(client);
    m_view.SetRowCount(static_cast<int>(GetPane()->GetRows().size()));
    // Two lines go to the heading and the totals: a height of 200 with lines of 20 leaves 8 rows.
    m_view.SetPageRows(client.Height() / metrics->GetLineHeight() - 2);
    bool hasScrollBar = m_view.NeedScrollBar() && !IsMainFrameDispMode2(this);
    PlaceControl(m_scrollBar,
        hasScrollBar ? CRect(client.right - CFlatScrollbar::Thickness, 0, client.right, client.bottom) : CRect());
    m_scrollBar.ShowView(m_view);
    Invalidate(FALSE);
}

void CBidAskQuoteTable::OnSize(UINT type, int width, int height)
{
    // A minimized or empty window keeps the last arrangement instead of working out a page without
    // room.
    if (type != SIZE_MINIMIZED && width > 0 && height > 0)
        Arrange();
}

// ---- Scrolling ----------------------------------------------------------------------------------------------------

void CBidAskQuoteTable::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    if (code == SB_TOP || code == SB_BOTTOM) {
        m_view.ScrollTo(code == SB_TOP ? 0 : m_view.GetLastPosition());
    } else {
        m_view.Scroll(static_cast<int>(code), m_scrollBar.GetThumbPosition(position), m_view.GetPageRows());
    }
    m_scrollBar.ShowView(m_view);
    Invalidate(FALSE);
}

void CBidAskQuoteTable::OnKeyDown(UINT key, UINT, UINT)
{
    auto code = key == VK_HOME ? std::optional<int>(SB_TOP)
        : key == VK_END        ? std::optional<int>(SB_BOTTOM)
                               : GetScrollCodeOfKey(key);
    // Keys take the same path as the scroll bar, so position, bar and drawing are updated in one
    // place. When all rows fit they do nothing.
    if (code && m_view.NeedScrollBar())
        SendMessage(WM_VSCROLL, static_cast<WPARAM>(*code));
}

// The keyboard belongs to the pane.
void CBidAskQuoteTable::OnLButtonDown(UINT, CPoint)
{
    if (GetPane())
        GetPane()->SetFocus();
}

BOOL CBidAskQuoteTable::OnSetCursor(CWnd*, UINT, UINT)
{
    HCURSOR cursor = LoadCursor(IDC_ARROW);
    // The pane gets the address of the cursor and can put its own in place of the arrow.
    if (GetPane())
        GetPane()->GetPageCursor(&cursor);
    ::SetCursor(cursor);
    // TRUE ends the handling of the message, so that no default cursor replaces this one.
    return TRUE;
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CBidAskQuoteTable::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

void CBidAskQuoteTable::PrintTo(CDC& dc)
{
    Draw(dc);
}

std::vector<ValueCell> CBidAskQuoteTable::MakeHeading() const
{
    std::vector<ValueCell> cells { LabelCell(texts::MinuteTime, ColorPlain, DT_LEFT) };
    for (UINT id = texts::MinuteTime; std::ssize(cells) <= CBidAskModeData::ColumnCount;)
        cells.push_back(LabelCell(IsOrderingColumn(static_cast<int>(cells.size())) ? OrderingText : ++id));
    return cells;
}

std::vector<std::vector<ValueCell>> CBidAskQuoteTable::MakeLines() const
{
    auto rows = GetPane()->GetRows();
    auto& settings = *GetPane()->GetBidAskModeData();
    constexpr int LastReportAfterClose = 300; // in seconds; it corrects what went before
    std::vector<TradeSection> sessions;
    GetTradeSections(GetPane()->GetStockKey(), sessions);
    // With a last session that ends at 48600, the row at 48900 gets no comparisons. Without
    // sessions the 0 matches no row, since Update only adds rows with a time above 0.
    int lastReport = sessions.empty() ? 0 : sessions.back().end + LastReportAfterClose;
    std::vector<std::vector<ValueCell>> lines;
    for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
        auto row = GetShownRow(rows, m_view.RowAt(slot), settings.DataMode != 0);
        lines.push_back(MakeBidAskCells(row, settings.GetUnit(), row.time != lastReport));
    }
    // Taken from the last row as it is, so the totals cover the day even when the lines above show
    // single periods.
    auto totals = MakeBidAskCells(rows.empty() ? NoRow : rows.back(), settings.GetUnit());
    totals.front() = LabelCell(TotalText, ColorPlain, DT_LEFT);
    lines.push_back(std::move(totals));
    return lines;
}

// Those at the right give way when the window is narrow.
void CBidAskQuoteTable::ArrangeColumns(
    const CellMetrics& metrics, const std::vector<std::vector<ValueCell>>& lines, int right)
{
    auto& settings = *GetPane()->GetBidAskModeData();
    // This least width keeps the columns in place while their values are short; only a wider cell
    // in view, the heading included, changes them.
    std::vector<int> widths(CBidAskModeData::ColumnCount + 1, metrics.GetWidth({ .text = LongestValue }));
    for (auto& cells : lines) {
        for (int column = 0; auto& cell : cells) {
            widths[column] = std::max(widths[column], metrics.GetWidth(cell));
            ++column;
        }
    }
    m_shownColumns = { 0 };
    for (int column = 1, total = widths[0]; column <= CBidAskModeData::ColumnCount; ++column) {
        if (!settings.ShowCol[column - 1])
            continue;
        total += widths[column] + LeastGap;
        // Stops at the first column that does not fit, even if a narrower one follows, so no gap
        // appears in the order. With widths of 60 and a right edge of 300, the totals run 60, 125,
        // 190, 255 and 320, which leaves four columns including the time.
        if (total > right)
            break;
        m_shownColumns.push_back(column);
    }
    m_columns.Reset(static_cast<int>(m_shownColumns.size()));
    for (int place = 0; int column : m_shownColumns)
        m_columns.Widen(place++, widths[column]);
    m_columns.Spread(0, right, { .least = LeastGap, .most = WidestGap });
}

void CBidAskQuoteTable::DrawLine(CellPainter& painter, const std::vector<ValueCell>& cells, int top, int height) const
{
    for (int place = 0; int column : m_shownColumns) {
        auto rect = m_columns.GetCell(place++, top, top + height);
        // A comparison that is missing has neither sign and is drawn in one piece.
        if (auto& cell = cells[column]; IsOrderingColumn(column) && cell.text.FindOneOf("=>") >= 0)
            DrawOrdering(painter, cell.text, rect);
        else
            painter.Draw(cell, rect);
    }
}

void CBidAskQuoteTable::Draw(CDC& dc)
{
    auto metrics = GetMetrics();
    auto* colors = GetColorSetOf(this);
    if (!metrics || !colors)
        return;
    CRect client;
    GetClientRect(client);
    CellPainter painter(&dc, *colors, *metrics);
    painter.Fill(client, ColorPaneBack);
    if (m_scrollBar.IsWindowVisible())
        client.right -= CFlatScrollbar::Thickness;
    client.DeflateRect(2, 0);

    auto heading = MakeHeading();
    auto lines = MakeLines();
    auto all = lines;
    all.push_back(heading);
    // Has to come before the first DrawLine, which reads the columns set here. The heading is
    // among the lines measured, so that its texts fit too.
    ArrangeColumns(*metrics, all, client.right);
    int height = metrics->GetLineHeight(), top = height;
    DrawLine(painter, heading, 0, height);
    // The last line holds the totals and is left for the end. The stripes go by place on the
    // screen, not by row, and so stay still while scrolling.
    for (int line = 0; line + 1 < std::ssize(lines); ++line, top += height) {
        painter.Fill(CRect(0, top, client.right, top + height), line % 2 ? OddRowBack : EvenRowBack);
        DrawLine(painter, lines[line], top, height);
    }
    // The totals are painted last, over any row that reaches down to them, and are left out when
    // they would touch the heading.
    if (client.Height() < 2 * height + 2)
        return;
    painter.FillFramed(CRect(0, client.bottom - height, client.right, client.bottom), OddRowBack, TotalFrame);
    DrawLine(painter, lines.back(), client.bottom - height, height);
}
