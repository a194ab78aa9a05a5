/*
 * Keeps the reports received and draws them in a grid whose columns are fitted to the width at
 * hand. m_items holds the reports and m_view decides which of them are in sight, so after each
 * change of the items the view must learn the new count before it scrolls or is laid out.
 * RecalcLayout then sets the page size, the scroll bar and the column widths. The fonts are asked
 * of the owner at each use and may be null, so layout and drawing test for them.
 */
#include "trade/customers/ReportGrid.h"

#include "libs/controls/FontRef.h"
#include "pages/settings/ModeData.h"
#include "ui/grid/EmptyNote.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/GridLook.h"
#include "ui/table/StripControls.h"

#include <numeric>

namespace {

constexpr UINT ScrollBarId = 9192, QueryText = 50262, FirstTitle = 50263;
constexpr int ReportLimitText = 347;
constexpr int TextInset = 2;

// A column's least width comes from the sample and the title, not from the reports, so the columns
// don't jump as rows arrive.
struct ColumnLook {
    const char* sample; // null: the query text
    int font;
    UINT align;
    CString CMatchReportShowItem::* text;
};
// Indexed by FillColumn, so the entries have to keep the order of that enum.
constexpr ColumnLook Looks[FillColumnCount] = {
    { nullptr, FontText, DT_LEFT, nullptr },
    { "99:99:99", FontDigit, DT_LEFT, &CMatchReportShowItem::timeText },
    { "A9999", FontDigit, DT_LEFT, &CMatchReportShowItem::orderNumber },
    { "9999999", FontDigit, DT_RIGHT, &CMatchReportShowItem::accountText },
    { "國", FontText, DT_CENTER, &CMatchReportShowItem::kindText },
    { "股票名.(8888)", FontText, DT_LEFT, &CMatchReportShowItem::symbolName },
    { "國國(國)", FontText, DT_LEFT, &CMatchReportShowItem::sideText },
    { "9999.99", FontDigit, DT_RIGHT, &CMatchReportShowItem::priceText },
    { "9999999999", FontDigit, DT_RIGHT, &CMatchReportShowItem::quantityText },
};

CString GetTitle(int column)
{
    // The titles are consecutive string resources in the order of FillColumn.
    return GetString(FirstTitle + static_cast<UINT>(column));
}

// The second leg shares these with the row above.
CString GetCellText(const CMatchReportShowItem& item, int column)
{
    // Blanks the first four columns, from the query to the account.
    if (item.isSecondLeg && column <= FillAccount)
        return {};
    // The query column has a null member pointer in Looks, so it must be handled before that
    // pointer is used.
    return column == FillQuery ? GetString(QueryText) : item.*Looks[column].text;
}

}

// Drops columns from the right until the others fit, then shares out the room left over. Nine
// columns of 50 in a room of 420 need 450, so the last one goes. The spare 20 adds 2 to each of
// the remaining eight, and the last of those also gets the remainder of 4: seven of 52 and one of
// 56 make 420.
FillColumnWidths FitFillColumns(const FillColumnWidths& least, int room)
{
    auto widths = least;
    int total = std::accumulate(widths.begin(), widths.end(), 0);
    std::size_t shown = FillColumnCount;
    // The columns before FillAccount are never dropped, so in a very narrow room the total can
    // still exceed it. This also keeps the divisor below above zero.
    while (total > room && shown > FillAccount)
        total -= std::exchange(widths[--shown], 0);
    if (int spare = room - total; spare > 0) {
        for (std::size_t column = 0; column < shown; ++column)
            widths[column] += spare / static_cast<int>(shown);
        widths[shown - 1] += spare % static_cast<int>(shown);
    }
    return widths;
}

BEGIN_MESSAGE_MAP(CMatchReportGrid, CGrid)
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

BOOL CMatchReportGrid::CreateGrid(CWnd* parent, UINT id)
{
    if (!Create(CRect(), parent, id) || !m_scrollBar.CreateIn(this, ScrollBarId, m_colorSet))
        return FALSE;
    m_view.SetNewestAtTop(true);
    EnableColumnResize(false);
    // Added with no width; RecalcLayout sets the real ones once the fonts are known.
    for (int column = 0; column < FillColumnCount; ++column)
        AddColumn(GetTitle(column), 0);
    // With every column fixed there is no scrolling sideways; a narrow grid hides columns instead.
    SetFixedColumnCount(FillColumnCount);
    SetFirstScrollColumn(FillColumnCount);
    return TRUE;
}

// ---- The rows -----------------------------------------------------------------------------------------------------

// The rows that the user has scrolled to stay in sight, also when old ones make room.
void CMatchReportGrid::AddMessageLines(const CMsgSymbol& message)
{
    std::optional<CMatchReportShowItem> top;
    // Copied by value, because adding lines can move or drop the item that the pointer refers to.
    // While the view follows the newest report there is no place to keep.
    if (auto* item = FindItem(0); item && !m_view.IsFollowing())
        top = *item;
    m_items.AddMessageLines(message);
    // The view needs the new count before ScrollTo, or the index could lie beyond the rows it
    // knows.
    m_view.SetRowCount(m_items.GetCount());
    // A top row that has been dropped to make room isn't found, and the view is then left where it
    // is.
    if (int index = top ? m_items.Find(*top) : -1; index >= 0)
        m_view.ScrollTo(index);
    ShowItems();
}

void CMatchReportGrid::RemoveItems(const CString& channel, const CString& account)
{
    m_items.RemoveItems(channel, account);
    ShowItems();
}

void CMatchReportGrid::Clear()
{
    m_items.Clear();
    ShowItems();
}

void CMatchReportGrid::ShowItems()
{
    m_view.SetRowCount(m_items.GetCount());
    RecalcLayout();
    Invalidate(FALSE);
}

void CMatchReportGrid::Scroll(int code, int thumbPosition)
{
    if (!m_view.Scroll(code, thumbPosition, m_view.GetPageRows()))
        return;
    NoteScrolledByUser();
    m_scrollBar.ShowView(m_view);
    Invalidate(FALSE);
}

bool CMatchReportGrid::HandleKey(UINT key)
{
    auto code = GetScrollCodeOfKey(key);
    if (code)
        Scroll(*code);
    // Tells whether the key is one for scrolling, even if the view couldn't move any further.
    return code.has_value();
}

void CMatchReportGrid::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    Scroll(static_cast<int>(code), m_scrollBar.GetThumbPosition(position));
}

BOOL CMatchReportGrid::OnMouseWheel(UINT, short delta, CPoint)
{
    Scroll(delta > 0 ? SB_PAGEUP : SB_PAGEDOWN);
    return TRUE;
}

// ---- Looks --------------------------------------------------------------------------------------------------------

CFontRef* CMatchReportGrid::GetFont(int kind) const
{
    // Asked for on each call and not kept, so that changed settings count at the next layout or
    // draw.
    auto* settings = m_owner.GetFillSettings();
    return settings ? settings->GetFontRef(kind) : nullptr;
}

int CMatchReportGrid::GetTextHeight() const
{
    auto *text = GetFont(FontText), *digits = GetFont(FontDigit);
    // Text and digits share a row, so the taller font decides; 0 while either font is absent.
    return text && digits ? std::max(text->GetHeight(), digits->GetHeight()) : 0;
}

void CMatchReportGrid::UpdateLook()
{
    m_scrollBar.SetColors(m_colorSet);
    RecalcLayout();
    Invalidate(FALSE);
}

FillColumnWidths CMatchReportGrid::MeasureColumns() const
{
    FillColumnWidths widths {};
    auto *text = GetFont(FontText), *digits = GetFont(FontDigit);
    CClientDC dc(const_cast<CMatchReportGrid*>(this));
    // Without both fonts the loop doesn't run and all widths stay 0.
    for (std::size_t column = 0; text && digits && column < FillColumnCount; ++column) {
        auto& look = Looks[column];
        auto sample = look.sample ? CString(look.sample) : GetString(QueryText);
        auto* font = look.font == FontText ? text : digits;
        // A sample 48 wide under a title 40 wide gives 48 + 2 * (2 + 1) = 54. The margin has to
        // match the inset used when the cells are drawn.
        widths[column] = std::max(font->CalcTextSizeCached(&dc, sample).cx,
                             text->CalcTextSizeCached(&dc, GetTitle(static_cast<int>(column))).cx)
            + 2 * (TextInset + 1);
    }
    return widths;
}

void CMatchReportGrid::RecalcLayout()
{
    if (!m_scrollBar.GetSafeHwnd() || !GetFont(FontText))
        return;
    // The page size goes first, since the need for a scroll bar depends on how many rows fit.
    m_view.SetPageRows(GetVisibleRowCount());
    CRect client = GetClient(), strip = client;
    if (m_view.NeedScrollBar())
        client.right -= CFlatScrollbar::Thickness;
    // Without a scroll bar this leaves an empty strip at the right edge, so the control takes up
    // no room.
    strip.left = client.right;
    PlaceControl(m_scrollBar, strip);
    m_scrollBar.ShowView(m_view);
    // Measured against the width that the scroll bar leaves, so the columns fill the rest without
    // lying under it.
    auto widths = FitFillColumns(MeasureColumns(), client.Width());
    for (int column = 0; column < m_columns.Count(); ++column) {
        auto width = widths[column];
        m_columns[column].width = width;
        m_columns[column].shown = width > 0;
    }
    // Comes last, so that the base class works with the widths just set.
    CGrid::RecalcLayout();
}

void CMatchReportGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(&clip, m_colorSet->GetColor(ColorGridBackground));
}

void CMatchReportGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto* font = GetFont(FontText);
    if (!m_colorSet || !font)
        return;
    DrawGridHeading(dc, *m_colorSet, cell, { .font = font });
    auto inside = cell;
    inside.DeflateRect(TextInset + 1, 1);
    DrawGridLabel(
        dc, font->GetFont(), m_colorSet->GetColor(ColorHeaderText), GetTitle(column), inside, Looks[column].align);
}

void CMatchReportGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    // Tested here for the whole row, because DrawGridCell uses the color set and the fonts without
    // a test.
    if (!m_colorSet || !GetFont(FontText))
        return;
    // Adds 0 or 1 to the color number, so the color for odd rows has to come right after
    // ColorEvenRow.
    dc->FillSolidRect(&rowRect, m_colorSet->GetColor(ColorEvenRow + row % 2));
    CGrid::DrawGridRow(row, rowRect, dc);
    // An empty first row means that there is nothing to show, so the note takes its place.
    if (row == 0 && !FindItem(row))
        DrawEmptyNote(*dc, *m_colorSet, GetFont(FontText), rowRect);
}

void CMatchReportGrid::DrawGridCell(int row, int column, const CRect& cell, CDC* dc)
{
    auto* item = FindItem(row);
    if (!item)
        return;
    auto text = GetCellText(*item, column);
    auto color = column == FillQuery ? m_colorSet->GetColor(ColorPlain)
                                     : FillReportCellColor(m_colorSet->GetStyleColumn(), column, item->side);
    // At a price limit the cell gets a filled background and one fixed text color, in place of the
    // color by side.
    if (column == FillPrice && (item->IsAtUpLimit() || item->IsAtDownLimit())) {
        auto back = item->IsAtUpLimit() ? ColorUpperLimitBack : ColorLowerLimitBack;
        dc->FillSolidRect(&cell, m_colorSet->GetColor(back));
        color = m_colorSet->GetColor(ReportLimitText);
    }
    auto* font = GetFont(Looks[column].font);
    auto inside = cell;
    inside.DeflateRect(TextInset + 1, 0);
    DrawGridLabel(dc, font->GetFont(), color, text, inside, Looks[column].align);
    // Underlines the query text like a link while the mouse is on it. The blank cell of a second
    // leg gets no line.
    if (column == FillQuery && row == m_hotRow && !text.IsEmpty())
        dc->FillSolidRect(
            inside.left, cell.bottom - 1, font->CalcTextSizeCached(dc, text).cx, 1, m_colorSet->GetColor(ColorPlain));
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

std::optional<CMatchReportShowItem> CMatchReportGrid::GetItem(int row) const
{
    auto* item = FindItem(row);
    // Returns a copy, which stays valid when the items change later.
    return item ? std::optional(*item) : std::nullopt;
}

std::optional<CMatchReportShowItem> CMatchReportGrid::HitItem(CPoint point) const
{
    auto cell = HitTest(point);
    return cell && cell->column == FillQuery ? GetSeenItem(cell->row) : std::nullopt;
}

int CMatchReportGrid::HitQuery(CPoint point) const
{
    auto cell = HitTest(point);
    auto item = HitItem(point);
    auto* font = GetFont(FontText);
    // An item is found only where HitTest gave a cell, so the cell can be dereferenced below.
    if (!item || !font || item->isSecondLeg)
        return -1;
    CClientDC dc(const_cast<CMatchReportGrid*>(this));
    // Only the text counts, not the whole cell: with the cell at 10 and a text 28 wide the bound
    // is 10 + 2 + 1 + 28 = 41, so 40 is the last x that hits.
    auto right = cell->rect.left + TextInset + 1 + font->CalcTextSizeCached(&dc, GetString(QueryText)).cx;
    return point.x < right ? cell->row : -1;
}

void CMatchReportGrid::SetHotRow(int row)
{
    auto before = std::exchange(m_hotRow, row);
    // Runs on each mouse move, so nothing is repainted while the pointer stays on the same row.
    if (before == row)
        return;
    InvalidateCell(before, FillQuery);
    InvalidateCell(row, FillQuery);
}

BOOL CMatchReportGrid::OnSetCursor(CWnd*, UINT, UINT)
{
    SetCursor(LoadCursor(IDC_ARROW));
    return TRUE;
}

void CMatchReportGrid::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT leave { sizeof(TRACKMOUSEEVENT), TME_LEAVE, m_hWnd, 0 };
    // Windows sends one WM_MOUSELEAVE for a request, so it is made again on each move. Without it
    // the grid wouldn't learn that the pointer has left.
    TrackMouseEvent(&leave);
    SetHotRow(HitQuery(point));
}

void CMatchReportGrid::OnLButtonDown(UINT flags, CPoint point)
{
    // The item is remembered at the press, since new reports can move the rows before the double
    // click arrives.
    m_pressed = HitItem(point);
    CGrid::OnLButtonDown(flags, point);
}

// Asks for the customer of the first click.
void CMatchReportGrid::OnLButtonDblClk(UINT, CPoint)
{
    // Emptied as it is taken, so one press leads to one query at most.
    auto item = std::exchange(m_pressed, {});
    // The second leg shows no query text and so opens nothing; nor does a report without an
    // account.
    if (item && !item->isSecondLeg && !item->accountText.IsEmpty())
        m_owner.QueryAccount(*item);
}
