/*
 * Shows two ranking lists of stocks, side by side or stacked, as a Kind describes them. Attach
 * asks the pool for the keys of the chosen market, and incoming data leads to a restart or a new
 * arrangement. Arrange measures the columns with the cells that are drawn later, then fills
 * m_stacks with the lines and m_placed with the column positions. Drawing and HitTest both read
 * these two, so a click meets what is on the screen. m_view scrolls by lines and m_pixels sideways
 * by pixels.
 */
#include "unplaced/level2/RankBase.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "libs/text/StrUtil.h"
#include "panes/tick/TickModeData.h"
#include "shell/IMainFrame.h"
#include "ui/table/StripControls.h"
#include "unplaced/level2/Level2Pane.h"
#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/Values.h"

using namespace market;

IMPLEMENT_DYNAMIC(CRankBase, CTickRowsWnd)

BEGIN_MESSAGE_MAP(CRankBase, CTickRowsWnd)
ON_WM_HSCROLL()
ON_WM_KEYDOWN()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
ON_COMMAND_RANGE(MarketAId, MarketBId, OnMarketButton)
END_MESSAGE_MAP()

namespace {

constexpr UINT VerticalBarId = 7600, HorizontalBarId = 8551;
constexpr UINT MarketATextId = 62602, MarketBTextId = 62603, TimeTextId = 62543;
constexpr int ColorHeadingText = 56, ColorFrame = 388, ColorFirstTitle = 428, ColorSecondTitle = 429;
constexpr int ColorStockName = 430, ColorEvenRow = 433;
constexpr int Places = 10;
constexpr int LinePadding = 6, CellPadding = 2;
// The least gap is the padding on both sides of a cell, 4 pixels, and is added once per column
// wherever the width of a list is computed.
constexpr ColumnFit::Gaps CellGaps { .least = 2 * CellPadding, .most = 10000, .isInCells = true };
// They have the values of SB_LEFT and SB_RIGHT, so OnHScroll takes those codes for small steps as
// well.
constexpr UINT PixelLeft = 6, PixelRight = 7; // scroll codes of the arrows

}

const CRankBase::Column CRankBase::RankColumn { 62540, Column::Rank };
const CRankBase::Column CRankBase::StockColumn { 62541, Column::Stock, FieldId };

CRankBase::CRankBase(const Kind& kind)
    : CTickRowsWnd(VerticalBarId, RowView::Fixed)
    , m_kind(kind)
{
}

bool CRankBase::CreateControls()
{
    // WS_GROUP on the first button opens the group within which the two exclude each other.
    return CreateScrollBar(m_horizontalBar, HorizontalBarId, true)
        && CreateButton(m_marketAButton, MarketAId, WS_GROUP | BS_AUTORADIOBUTTON, MarketATextId)
        && CreateButton(m_marketBButton, MarketBId, BS_AUTORADIOBUTTON, MarketBTextId);
}

// ---- The rankings -------------------------------------------------------------------------------------------------

bool CRankBase::IsSymbolSupported()
{
    return HasLevel2Right(CTickRowsWnd::GetStockKey());
}

int CRankBase::GetMarket() const
{
    // Rank type 2 is market 1; any other type, and a page without mode data, is market 0.
    return GetModeData() && GetModeData()->GetRankType() == 2;
}

void CRankBase::Attach()
{
    // The keys come from the pool and the hot line belongs to the old lists, so both are dropped
    // before the pool is emptied.
    m_keys = {};
    m_hot.reset();
    m_pool.ClearPoolStockKey();
    // Kept so that OnModeDataChanged can tell a change of market from other changes.
    m_market = GetMarket();
    for (int list = 0; list < (m_kind.hasSides ? 2 : 1); ++list) {
        // The prefix 01 in market 1 gives 01BB.SH for the first list and 01BA.SH for the second;
        // without sides it is the single 01B.SH.
        auto symbol = CString(m_kind.symbols) + (m_market ? "B" : "A");
        if (m_kind.hasSides)
            symbol += list ? "A" : "B";
        symbol += ".SH";
        // A refused symbol leaves its key null. The list then shows its ranks with "--" beside
        // them.
        if (!m_pool.AddPoolStockKey(symbol))
            continue;
        auto* key = m_keys[list] = m_pool.GetPoolStockKey(symbol);
        key->UpdateQuote();
        key->UpdateTick(SetTrades);
        // A kind without sides asks for a second set under its one key, in place of a second
        // symbol.
        if (!m_kind.hasSides)
            key->UpdateTick(SetSpecialTrades);
    }
    OnRankingChosen();
}

void CRankBase::OnShowChild(bool isShown)
{
    if (isShown)
        Attach();
    else {
        // The pointers go together with the pool's keys; showing the window again attaches anew.
        m_keys = {};
        m_pool.ClearPoolStockKey();
    }
    CTickRowsWnd::OnShowChild(isShown);
}

void CRankBase::OnReload()
{
    // A hidden window has nothing to reload, since it attaches when it is shown.
    if (!IsChildShown())
        return;
    Attach();
    CTickRowsWnd::OnReload();
}

void CRankBase::OnModeDataChanged()
{
    if (IsChildShown() && m_market != GetMarket())
        OnReload();
}

void CRankBase::OnMarketButton(UINT id)
{
    // OnReload reads the market back through GetMarket, so the type has to be stored first.
    GetModeData()->SetRankType(id == MarketAId ? 1 : 2);
    OnReload();
    NotifyPageChanged();
    ReturnFocus();
}

void CRankBase::OnRwDataNotify(const DataNotify& notify, bool)
{
    // The symbols may have been refused before the tables arrived, so a new table is a reason to
    // try again while the first key is null.
    bool isNewTable = notify.GetKind() == RWS_ExchChange || notify.GetKind() == RWS_ExchSymbolChage;
    if (isNewTable && IsChildShown() && !m_keys[0])
        OnReload();
    else if (m_pool.DoRwSDataNotify(notify) && GetShownKey())
        notify.AsSunrise() ? Restart(Start::NewSymbol) : Rearrange();
}

void CRankBase::LoadRows(CStockKey&, Start)
{
    // There are no rows to fetch, as the cells read the keys directly. What remains is to return
    // both views to their start.
    m_view.ScrollTo(0);
    m_pixels.ScrollTo(0);
}

CString CRankBase::GetTimeText(int list) const
{
    CString text = "--";
    if (auto* key = m_keys[list])
        key->GetFieldString(FieldTime, text);
    return GetString(TimeTextId) + ": " + text;
}

// ---- Cells --------------------------------------------------------------------------------------------------------

CRankBase::Record CRankBase::FindRecord(int list, int row) const
{
    auto* key = m_keys[list];
    // Rows from the current index on are not filled; they give an empty record, which GetCell
    // shows as "--".
    return key && row < key->GetTickCurrentIndex(SetTrades) ? Record { key, SetTrades, row } : Record {};
}

CString CRankBase::Record::GetText(int field) const
{
    CString text;
    // INT_MIN means that there is no value. The text is trimmed before it is returned, and a
    // record without a key gives an empty one.
    return key && key->GetTickFieldString(set, index, field, text) != INT_MIN ? text.TrimRight(), text : CString();
}

CString CRankBase::Record::GetStock() const
{
    constexpr int CodeLength = 6;
    // The first six characters of the id are the code: "123456 X" becomes "123456.SH". A blank id
    // gives an empty text, which the callers take as no stock.
    auto code = GetText(FieldId).Left(CodeLength);
    code.TrimRight();
    return code.IsEmpty() ? code : code + ".SH";
}

CString CRankBase::Record::GetNumber(int field, double divisor, int decimals) const
{
    // Needs a record with a key, which GetCell has checked by then. 12345 with divisor 100 and two
    // decimals is formatted as 123.45.
    int value = key->GetTickField(set, index, field);
    return value == INT_MIN ? CString("--") : CNumberUtil::ConvertNumber(FormatText("%.*f", decimals, value / divisor));
}

ValueCell CRankBase::GetCell(const RankLine& line, const Column& column) const
{
    constexpr double TenThousand = 10000, Hundred = 100;
    // The rank follows from the row alone, so places without a stock are numbered too: row 0 shows
    // 1.
    if (column.content == Column::Rank)
        return { .text = FormatText("%d", line.row + 1), .align = DT_CENTER };
    bool isText = column.content == Column::Stock || column.content == Column::Industry;
    ValueCell cell { .text = "--",
        .align = isText || column.content == Column::Time ? UINT(DT_LEFT) : UINT(DT_RIGHT),
        .isDigits = !isText };
    auto record = FindRecord(line.list, line.row);
    // An empty record returns an empty stock, so this may come before the check.
    auto stock = record.GetStock();
    if (!record || record.GetText(FieldId).IsEmpty())
        return cell;

    cell.color = column.color;
    switch (column.content) {
    case Column::Stock:
        cell.text = FormatSymbolTitle(stock, {}, TRUE);
        cell.userColor = GetSymbolColor(stock, GetColorSet());
        // A symbol without a color of its own gets the name color of this pane instead of the
        // general one.
        if (cell.userColor == GetColorSet()->GetSymbolPlainColor(stock))
            cell.userColor = GetColor(ColorStockName);
        break;
    case Column::Industry: {
        CStringArray* row = nullptr;
        // A row with fewer than two entries leaves the "--" in place.
        if (CStockKey::GetInfoStringArray(InfoIndustries, record.GetText(column.field), &row) && row->GetSize() > 1)
            cell.text = (*row)[1];
        break;
    }
    case Column::Time:
        cell.text = record.GetText(column.field);
        break;
    case Column::Count:
        cell.text = record.GetNumber(column.field, 1, 0);
        break;
    case Column::Price:
        // The stock sets the decimals of its price; without a price the "--" stays.
        if (int price = record.key->GetTickField(record.set, record.index, column.field); price != INT_MIN)
            cell.text = FormatScaledPrice(price, CStockAttr(stock).GetDecimalPt(), 2);
        break;
    case Column::Amount: {
        // The amount is value times factor in units of ten thousand: 500 with a factor of 100 is
        // divided by 100 and shows 5.00. A factor that is absent or below 1 counts as 1.
        int factor = record.key->GetTickField(record.set, record.index, FieldRankAmountFactor);
        cell.text = record.GetNumber(column.field, TenThousand / std::max(factor, 1), 2);
        break;
    }
    case Column::Hundreds:
        cell.text = record.GetNumber(column.field, Hundred, 2);
        break;
    case Column::Rank:
        break;
    }
    return cell;
}

// ---- Layout -------------------------------------------------------------------------------------------------------

RankStack CRankBase::MakeStack(int list) const
{
    // A list is its title, its column titles and ten places, 12 lines in all. Places are listed
    // even when the key has fewer rows, so the height doesn't depend on the data.
    RankStack lines { { RankLine::Title, list }, { RankLine::Columns, list } };
    for (int row = 0; row < Places; ++row)
        lines.push_back({ RankLine::Row, list, row });
    return lines;
}

CRect CRankBase::GetListRect() const
{
    CRect client;
    GetClientRect(&client);
    // The strip above holds the market buttons. In a very low window the rectangle becomes empty
    // and not inverted.
    client.top = std::min<int>(client.top + StripHeight, client.bottom);
    return client;
}

void CRankBase::Arrange(CStockKey&)
{
    // The order matters: the widths decide the fit, the fit decides the stacks, and PlaceBars
    // needs the stacks and sets the page width that is used further down.
    MeasureColumns();
    m_lineHeight = GetMetrics(true).GetLineHeight() + LinePadding;
    auto list = GetListRect();
    int listWidth = m_widths.GetTotalWidth() + m_widths.GetCount() * CellGaps.least;
    auto first = MakeStack(0), second = MakeStack(1);
    auto fit = RankFit::Of(
        list.Size(), { listWidth, m_lineHeight }, static_cast<int>(first.size()), static_cast<int>(second.size()));
    // Stacked, one stack takes the lines of both lists; otherwise each list is a stack of its own.
    if (fit.isStacked)
        first.insert(first.end(), second.begin(), second.end());
    m_stacks = { std::move(first) };
    if (!fit.isStacked)
        m_stacks.push_back(std::move(second));
    PlaceMarketButtons();
    PlaceBars(fit, list);

    int stacks = static_cast<int>(m_stacks.size());
    // The rows of m_pixels are pixels. A page of 1000 gives two stacks 500 each, unless a list
    // needs more; then they reach beyond the page and can be scrolled.
    int width = std::max(m_pixels.GetPageRows() / stacks, listWidth);
    for (int stack = 0; stack < stacks; ++stack) {
        auto& placed = m_placed[stack] = m_widths;
        // Scrolled by 40, with a width of 500, the stacks start 40 pixels left of the list and 460
        // right of its edge.
        int left = list.left - m_pixels.GetPosition() + stack * width;
        placed.Spread(left, left + width, CellGaps);
    }
}

void CRankBase::MeasureColumns()
{
    auto titles = GetMetrics(), cells = GetMetrics(true);
    // One set of widths serves both lists, so their columns line up when stacked. This requires as
    // many columns in the second list as in the first.
    m_widths.Reset(static_cast<int>(m_kind.columns[0].size()));
    for (int list = 0; auto& columns : m_kind.columns) {
        for (int index = 0; auto& column : columns)
            m_widths.Widen(index++, titles.GetWidth(LabelCell(column.titleId)));
        // Places that are scrolled out of sight are measured as well, so the widths don't change
        // while scrolling.
        for (auto& line : MakeStack(list)) {
            if (line.kind != RankLine::Row)
                continue;
            for (int index = 0; auto& column : m_kind.columns[line.list]) {
                auto cell = GetCell(line, column);
                // Text cells need extra room for the indent that DrawRow leaves in front of them.
                m_widths.Widen(index++, cells.GetWidth(cell) + (cell.isDigits ? 0 : GetNameIndent(line.list)));
            }
        }
        ++list;
    }
}

void CRankBase::PlaceMarketButtons()
{
    constexpr int Gap = 6, Circle = 20;
    int left = Gap, height = GetMetrics().GetTextHeight() + 4;
    for (auto [button, textId] :
        { std::pair(&m_marketAButton, MarketATextId), std::pair(&m_marketBButton, MarketBTextId) }) {
        // Circle is the room for the radio mark beside the text.
        CRect place(
            CPoint(left, (StripHeight - height) / 2), CSize(Circle + GetMetrics().GetWidth(LabelCell(textId)), height));
        button->SetFont(GetFontRef(FontText)->GetFont());
        // Both comparisons are true for B in market 1 and both are false for A in market 0; in
        // these cases the button is checked.
        button->SetCheck((button == &m_marketBButton) == (m_market != 0));
        PlaceControl(*button, place);
        left = place.right + Gap;
    }
    m_stripLeft = left;
}

void CRankBase::PlaceBars(const RankFit& fit, const CRect& list)
{
    // The fit alone decides about the room for the bars. In display mode 2 the room stays reserved
    // although the bars are not shown.
    int right = list.right - (fit.hasVerticalBar ? ControlSize : 0);
    int bottom = list.bottom - (fit.hasHorizontalBar ? ControlSize : 0);
    int listWidth = m_widths.GetTotalWidth() + m_widths.GetCount() * CellGaps.least;
    // A line that is cut off at the bottom doesn't count: 250 pixels at 20 a line are 12 rows.
    m_view.SetPageRows((bottom - list.top) / m_lineHeight);
    // The stacks scroll together and the first one sets the length, so a second must not have
    // fewer lines: drawing uses the same row index in both.
    m_view.SetRowCount(static_cast<int>(m_stacks[0].size()));
    m_pixels.SetPageRows(right - list.left);
    m_pixels.SetRowCount(listWidth * static_cast<int>(m_stacks.size()));
    bool isHidden = IsMainFrameDispMode2(this);
    PlaceStrip({ right, list.top, list.right, bottom }, {}, fit.hasVerticalBar && !isHidden);
    m_horizontalBar.ShowView(m_pixels);
    PlaceControl(
        m_horizontalBar, fit.hasHorizontalBar && !isHidden ? CRect(list.left, bottom, right, list.bottom) : CRect());
}

CRect CRankBase::GetLineRect(int stack, int slot) const
{
    // A slot is a place on the screen, counted from the top of the list whatever the scroll
    // position.
    int top = GetListRect().top + slot * m_lineHeight;
    return m_placed[stack].GetRow(top, top + m_lineHeight);
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

void CRankBase::DrawContent(CDC* dc, CStockKey&)
{
    auto titles = GetPainter(dc);
    auto rows = GetPainter(dc, true);
    for (int stack = 0; auto& lines : m_stacks) {
        for (int slot = 0; slot < m_view.GetSlotCount(); ++slot) {
            // The view turns the slot into a line, which is the same index in every stack.
            auto& line = lines[m_view.RowAt(slot)];
            auto rect = GetLineRect(stack, slot);
            // Lines outside the clip region are skipped before their cells are read and formatted.
            if (!dc->RectVisible(rect))
                continue;
            if (line.kind == RankLine::Title)
                DrawTitle(dc, line.list, rect);
            else if (line.kind == RankLine::Columns)
                DrawColumnTitles(titles, line.list, stack, rect);
            else
                DrawRow(rows, line, stack, rect);
        }
        ++stack;
    }
}

// The time gives way to the title.
void CRankBase::DrawTitle(CDC* dc, int list, const CRect& line)
{
    auto* settings = GetModeData();
    auto& titleFont = *settings->GetLargerFontRef(FontBoldDigit);
    CellPainter titles(dc, *GetColorSet(), { titleFont, titleFont });
    titles.FillFramed(line, level2_color::Header, ColorFrame);
    auto title = LabelCell(m_kind.titleIds[list], list ? ColorSecondTitle : ColorFirstTitle, DT_CENTER);
    CRect inner = line;
    inner.DeflateRect(CellPadding, 0);
    int titleWidth = titles.GetWidth(title);
    // Without the smaller font the line shows the title alone.
    if (auto* small = Services().GetFontMgr()->GetFontOfSize(settings->GetFontSize() - 2)) {
        CellPainter times(dc, *GetColorSet(), { *small, *small });
        auto time = LabelCell(GetTimeText(list), ColorValue);
        int timeWidth = times.GetWidth(time);
        // With a title of 100 and a time of 60, a line of 200 holds both, but a title centered in
        // it would touch the time, so it is centered in the remaining 140. From 220 on it stays in
        // the middle of the whole line.
        if (inner.Width() >= titleWidth + timeWidth) {
            times.Draw(time, inner);
            if (inner.Width() < titleWidth + 2 * timeWidth)
                inner.right -= timeWidth;
        }
    }
    titles.Draw(title, inner);
}

void CRankBase::DrawColumnTitles(CellPainter& painter, int list, int stack, const CRect& line)
{
    for (int index = 0; auto& column : m_kind.columns[list]) {
        auto cell = m_placed[stack].GetCell(index++, line.top, line.bottom);
        painter.FillFramed(cell, ColorHeadingBack, ColorFrame);
        painter.Draw(LabelCell(column.titleId, ColorHeadingText, DT_CENTER), cell);
    }
}

int CRankBase::GetRowColor(const RankLine& line) const
{
    // The row counts from the start of its list, so the stripes move along with the rows when
    // scrolling.
    return line.row % 2 ? ColorPaneBack : ColorEvenRow;
}

void CRankBase::DrawRow(CellPainter& painter, const RankLine& line, int stack, const CRect& rect)
{
    for (int index = 0; auto& column : m_kind.columns[line.list]) {
        auto place = m_placed[stack].GetCell(index++, rect.top, rect.bottom);
        // The whole cell is filled before the padding is taken off, so the background reaches the
        // frame.
        painter.FillFramed(place, GetRowColor(line), ColorFrame);
        place.DeflateRect(CellPadding, 0);
        auto cell = GetCell(line, column);
        if (!cell.isDigits) {
            DrawMarker(painter.GetDC(), line, place);
            // In a narrow column the indent ends at the right edge, and the text gets no room.
            place.left = std::min<int>(place.left + GetNameIndent(line.list), place.right);
        }
        painter.Draw(cell, place);
        // The hot line is underlined in its text cells to show that they can be clicked.
        if (cell.isDigits || m_hot != line)
            continue;
        // The underline is as long as the text, or as the cell where the text is cut off. It takes
        // the text's color.
        int width = std::min(painter.GetWidth(cell), place.Width());
        int bottom = place.CenterPoint().y + painter.GetTextHeight() / 2;
        painter.GetDC()->FillSolidRect(
            place.left, bottom, width, 1, cell.userColor == CLR_NONE ? GetColor(cell.color) : cell.userColor);
    }
}

// ---- Mouse and keys -----------------------------------------------------------------------------------------------

std::optional<RankLine> CRankBase::HitTest(CPoint point) const
{
    auto list = GetListRect();
    // The divisor is at least 1, in case no line height has been computed yet.
    int slot = (point.y - list.top) / std::max(m_lineHeight, 1);
    // The division rounds toward zero, so a point just above the list gives slot 0 too; the
    // rectangle has to be checked as well.
    if (!GetShownKey() || !list.PtInRect(point) || slot >= m_view.GetSlotCount())
        return {};
    for (std::size_t stack = 0; stack < m_stacks.size(); ++stack) {
        auto& line = m_stacks[stack][m_view.RowAt(slot)];
        constexpr int NameColumn = 1;
        // Just the second column, the stock in the kinds built on StockColumn, reacts to the
        // mouse. The slot has already fixed the line, so the cell may span the full height.
        if (line.kind == RankLine::Row && m_placed[stack].GetCell(NameColumn, list.top, list.bottom).PtInRect(point))
            return line;
    }
    return {};
}

BOOL CRankBase::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint cursor;
    ::GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    // The exchange stores the new line and returns the old one, so the window is repainted when
    // the pointer enters another line and not at every move.
    if (auto hit = HitTest(cursor); std::exchange(m_hot, hit) != hit)
        Repaint();
    return CTickRowsWnd::OnSetCursor(window, hitTest, message);
}

void CRankBase::OnLButtonDown(UINT flags, CPoint point)
{
    if (auto line = HitTest(point))
        OnRowClick(*line, false);
    else
        CTickRowsWnd::OnLButtonDown(flags, point);
}

void CRankBase::OnLButtonDblClk(UINT, CPoint point)
{
    if (auto line = HitTest(point))
        OnRowClick(*line, true);
}

void CRankBase::OnRowClick(const RankLine& line, bool isDouble)
{
    auto stock = FindRecord(line.list, line.row).GetStock();
    // The ranking can change between the two clicks. A double click is followed if its place still
    // holds the stock that was pressed first.
    if (!isDouble)
        m_pressedStock = stock;
    if (!stock.IsEmpty() && stock == m_pressedStock && !IsMainFrameDispMode2(this))
        GetTickHost()->LinkSymbolToPage(stock, isDouble, true);
}

void CRankBase::OnContextMenu(CWnd*, CPoint onScreen)
{
    auto point = onScreen;
    ScreenToClient(&point);
    auto line = HitTest(point);
    auto stock = line ? FindRecord(line->list, line->row).GetStock() : CString();
    // Away from a stock the message goes on to the default handling.
    if (stock.IsEmpty())
        Default();
    else
        GetTickHost()->TrackSymbolMenu(stock, onScreen);
}

void CRankBase::OnHScroll(UINT code, UINT position, CScrollBar*)
{
    // The standard arrow codes are dropped; small steps arrive as PixelLeft and PixelRight and are
    // turned into those codes for the view.
    if (code == SB_LINELEFT || code == SB_LINERIGHT || !GetShownKey())
        return;
    int step = code == PixelLeft ? SB_LINELEFT : code == PixelRight ? SB_LINERIGHT : static_cast<int>(code);
    // The scroll position is worked into m_placed by Arrange, so a move needs a new arrangement
    // and not just a repaint.
    if (m_pixels.Scroll(step, m_horizontalBar.GetThumbPosition(position), m_pixels.GetPageRows() - 1))
        Rearrange();
}

void CRankBase::OnKeyDown(UINT key, UINT repeats, UINT flags)
{
    // The arrow keys take the same way as the arrows of the bar.
    if (key == VK_LEFT || key == VK_RIGHT)
        SendMessage(WM_HSCROLL, key == VK_LEFT ? PixelLeft : PixelRight);
    else
        CTickRowsWnd::OnKeyDown(key, repeats, flags);
}
