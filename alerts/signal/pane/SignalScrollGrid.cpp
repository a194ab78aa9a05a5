/*
 * Draws the signals as a table that stores no rows of its own: a visible row is looked up in the
 * pane's data at m_topRow plus its own number. Columns are known by position, and GetFieldOf turns
 * a position into a field by way of the order in the pane's settings. Changes of place end in
 * ShowFrom, which clamps the top row, remembers the signal that stands there and rebuilds the
 * columns when a text in view has outgrown them. The mouse handlers look for the text of a symbol
 * under the pointer and pass that symbol on to the pane.
 */
#include "alerts/signal/pane/SignalScrollGrid.h"

#include "alerts/signal/pane/SignalCells.h"
#include "alerts/signal/pane/SignalPaneWnd.h"
#include "alerts/signal/SignalUIDataManager.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/ctl/tooltip.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "ui/grid/EmptyNote.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/GridLook.h"

namespace {

constexpr UINT FirstTitleText = 42051; // + field
constexpr int TextMargin = 6;
constexpr const char* TooNarrow = "...";

// What a column has room for, in digits and in its title's words.
struct Sample {
    const char *digits, *text;
};
// Indexed by field, not by column, so the entries have to stay in the order of the field numbers.
constexpr Sample Samples[SignalFieldCount]
    = { { "99:99:990", "" }, { "", "股票名.(8888)" }, { "0000.00", "成交..." }, { "88+88.88", "漲跌..." },
          { "-00.000", "漲幅%..." }, { "9999.", "單量..." }, { "999999.", "總量..." }, { "", "訊息..." } };

// Decides the font for measuring as well as for drawing, and keeps DrawValue from putting dots in
// place of a text that is too wide.
bool IsTextField(int field)
{
    return field == SignalSymbol || field == SignalMessage;
}

// The time is set in the digit font and still stands at the left, so this is a wider test than
// IsTextField.
bool IsLeftAligned(int field)
{
    return field == SignalTime || IsTextField(field);
}

CString GetTitle(int field)
{
    return GetString(FirstTitleText + static_cast<UINT>(field));
}

}

IMPLEMENT_DYNAMIC(CSignalScrollGrid, CGrid)

BEGIN_MESSAGE_MAP(CSignalScrollGrid, CGrid)
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXT, 0, 0xFFFF, OnToolTipText)
END_MESSAGE_MAP()

BOOL CSignalScrollGrid::Create(UINT id)
{
    // The empty rectangle leaves it to the pane to place the table. Without EnableToolTips, MFC
    // would not ask OnToolHitTest.
    return CGrid::Create(CRect(), &m_pane, id) && EnableToolTips(TRUE);
}

// ---- Columns

bool CSignalScrollGrid::IsCombined() const
{
    return m_pane.IsCombinedTab();
}

// Gives -1 for a position out of range and for a pane without settings, so a result of 0 or more
// also proves that there are settings.
int CSignalScrollGrid::GetFieldOf(int column) const
{
    auto* settings = m_pane.GetSettings();
    return settings && column >= 0 && column < SignalFieldCount ? settings->AllFieldSort[column] : -1;
}

CFontRef* CSignalScrollGrid::GetFontOf(int field) const
{
    auto* settings = m_pane.GetSettings();
    return settings ? settings->GetFontRef(IsTextField(field) ? FontText : FontDigit) : nullptr;
}

int CSignalScrollGrid::GetTextWidth(CDC* dc, int field, const CString& text) const
{
    auto* font = GetFontOf(field);
    if (!font)
        return 0;
    // Has to measure in the way that DrawValue draws, or columns and cut texts would disagree. The
    // dc may be null.
    return (IsTextField(field) ? font->CalcTextSizeCached(dc, text) : font->CalcValueSizeCached(dc, text)).cx;
}

// Uses the settings unchecked: BuildColumns has returned before if there are none, and FitColumn
// then finds no field. The widest of the digit sample, the title sample and the longest text seen
// wins; 48, 40 and 60 give 60 plus TextMargin, so 66.
int CSignalScrollGrid::GetSampleWidth(CDC& dc, int field) const
{
    auto* settings = m_pane.GetSettings();
    auto* text = settings->GetFontRef(FontText);
    auto* digits = settings->GetFontRef(FontDigit);
    if (!text || !digits)
        return GridColumns::MinimumWidth;
    auto width = std::max(digits->CalcTextSizeCached(&dc, Samples[field].digits).cx,
        text->CalcTextSizeCached(&dc, Samples[field].text).cx);
    width = std::max<long>(width, GetTextWidth(&dc, field, m_longest[field]));
    // Each alert has one message, which is the title of its tab.
    for (int tab = 1; field == SignalMessage && tab <= std::ssize(settings->AlertID); ++tab)
        width = std::max(width, text->CalcTextSizeCached(&dc, m_data.GetTabTitle(tab)).cx);
    return static_cast<int>(width) + TextMargin;
}

void CSignalScrollGrid::BuildColumns()
{
    auto* settings = m_pane.GetSettings();
    if (!settings)
        return;
    CClientDC dc(this);
    auto tab = m_pane.GetTab();
    auto& widths = settings->ColumnWidth[tab];
    RemoveAllColumns();
    for (int column = 0; column < SignalFieldCount; ++column) {
        auto field = GetFieldOf(column);
        // The message shows only on a tab of several alerts. The other fields that can't be moved
        // always show, and the movable ones as the user ticked them. Hidden columns are added all
        // the same, so that positions keep matching the settings.
        auto isShown
            = field == SignalMessage ? IsCombined() : !IsMovableSignalField(field) || settings->IsShown(column);
        // A stored width of 0 means that the column is measured, as does an empty list. A list
        // that isn't empty must have an entry for every column.
        auto width = widths.empty() ? 0 : widths[column];
        AddColumn(GetTitle(field), width > 0 ? width : GetSampleWidth(dc, field), isShown);
    }
    SetFixedColumnCount(FrozenSignalColumns);
    SetLayoutMode(GridFromLeft);
    // The tab's settings say where scrolling starts, since the former columns are gone by now.
    SetFirstScrollColumn(settings->StartColumn[tab]);
    Invalidate();
}

void CSignalScrollGrid::FitColumn(int column)
{
    CClientDC dc(this);
    if (auto field = GetFieldOf(column); field >= 0)
        SetColumnWidth(column, GetSampleWidth(dc, field), true);
}

std::vector<int> CSignalScrollGrid::GetWidths() const
{
    std::vector<int> widths;
    // Hidden columns are included, so that the index remains the position.
    for (auto& column : m_columns.all)
        widths.push_back(column.width);
    return widths;
}

bool CSignalScrollGrid::NeedsColumnShift(int room) const
{
    int width = 0;
    for (auto& column : m_columns.all)
        width += column.shown ? column.width : 0;
    return width > room;
}

// ---- Rows

SignalItemPtr CSignalScrollGrid::GetItem(int row) const
{
    // A negative row would otherwise reach a real signal above the view: with m_topRow at 5, row
    // -1 would be signal 4.
    return row < 0 ? nullptr : m_data.GetShownItem(m_topRow + row);
}

int CSignalScrollGrid::GetOverflow() const
{
    // Also the greatest top row there can be: 50 signals with room for 20 give 30. It is 0 when
    // all of them fit.
    return std::max(m_data.GetShownCount() - GetVisibleRowCount(), 0);
}

void CSignalScrollGrid::ScrollTo(int row)
{
    // Tells a move by the user from one made by ReadNewSignals, which goes straight to ShowFrom.
    NoteScrolledByUser();
    ShowFrom(row);
}

void CSignalScrollGrid::ShowFrom(int row)
{
    // GetOverflow is never below 0, as clamp needs its bounds in order. With 100 signals and room
    // for 20, a wish for row 95 ends at 80.
    m_topRow = std::clamp(row, 0, GetOverflow());
    // At the very top no signal is held, so that newer ones come into view. Further down the held
    // signal marks the place to return to.
    m_topItem = m_topRow > 0 ? m_data.GetShownItem(m_topRow) : nullptr;
    // The row numbers now stand for other signals; the next mouse move finds the hot row again.
    m_hotRow = -1;
    // Must follow the change of m_topRow, because the rows in view are counted from it.
    if (TakeLongerTexts())
        BuildColumns();
    Invalidate();
}

// Goes back to the signal that was on top: if it stood at row 5 and three newer ones came in
// above, it is found at 8 and the view stands still. ShowFrom clamps whatever the search gives.
void CSignalScrollGrid::ReadNewSignals()
{
    ShowFrom(m_topItem ? m_data.FindShownItem(*m_topItem) : 0);
}

// Needs no bounds of its own, as ShowFrom clamps each target. Codes that aren't listed, such as
// SB_ENDSCROLL, move nothing.
void CSignalScrollGrid::Scroll(UINT code, int position)
{
    switch (code) {
    case SB_LINEUP:
        return ScrollTo(m_topRow - 1);
    case SB_LINEDOWN:
        return ScrollTo(m_topRow + 1);
    case SB_PAGEUP:
        return ScrollTo(m_topRow - GetVisibleRowCount());
    case SB_PAGEDOWN:
        return ScrollTo(m_topRow + GetVisibleRowCount());
    case SB_TOP:
        return ScrollTo(0);
    case SB_BOTTOM:
        return ScrollTo(GetOverflow());
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        return ScrollTo(position);
    }
}

// Looks only at the rows in view, so a long list costs no more than a short one. The remembered
// texts are replaced only by wider ones, so columns don't shrink again when a long text scrolls
// away.
bool CSignalScrollGrid::TakeLongerTexts()
{
    auto former = m_longest;
    for (int row = 0; row < GetVisibleRowCount(); ++row) {
        auto item = GetItem(row);
        if (!item)
            break;
        // The other fields never get an entry in m_longest and rest on their samples, the message
        // on the tab titles as well.
        for (int field : { SignalSymbol, SignalVolume, SignalTotalVolume }) {
            auto text = FormatSignalCell(*item, field).text;
            if (GetTextWidth(nullptr, field, text) > GetTextWidth(nullptr, field, m_longest[field]))
                m_longest[field] = text;
        }
    }
    return m_longest != former;
}

void CSignalScrollGrid::OnSize(UINT type, int width, int height)
{
    CGrid::OnSize(type, width, height);
    // A taller window can pull the top row up: with 100 signals and the top at 80, room for 30
    // instead of 20 moves it to 70.
    if (height > 0)
        ShowFrom(m_topRow);
}

// ---- Painting

int CSignalScrollGrid::GetTextHeight() const
{
    auto* font = GetFontOf(SignalSymbol);
    return font ? font->GetHeight() : 0;
}

void CSignalScrollGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    // The header, rows and cells use this color set and draw nothing while it is null, so the
    // background has to be painted before them.
    m_colorSet = GetColorSetOf(this);
    if (m_colorSet)
        dc->FillSolidRect(&clip, m_colorSet->GetColor(ColorGridBackground));
}

void CSignalScrollGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto field = GetFieldOf(column);
    if (auto* font = GetFontOf(SignalSymbol); font && m_colorSet)
        DrawGridHeading(
            dc, *m_colorSet, cell, { .title = GetTitle(field), .font = font, .isText = IsLeftAligned(field) });
}

void CSignalScrollGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    if (!m_colorSet)
        return;
    // Counted from the start of the list, so that a signal keeps its stripe while the table
    // scrolls by single rows. The color for odd rows has to follow ColorEvenRow directly.
    dc->FillSolidRect(&rowRect, m_colorSet->GetColor(ColorEvenRow + (m_topRow + row) % 2));
    CGrid::DrawGridRow(row, rowRect, dc);
    DrawGridLines(dc, m_columns, rowRect, row);
    // Limited to the first row, so that the note appears once in an empty table.
    if (row == 0 && !GetItem(row))
        DrawEmptyNote(*dc, *m_colorSet, GetFontOf(SignalSymbol), rowRect);
}

CString CSignalScrollGrid::GetMessageText(const CSignalItem& item) const
{
    auto text = item.alertName;
    // Works on the copy, in place. The market's name is added afterwards, so it takes no part in
    // the substitution.
    m_data.SubstituteParams(item, text);
    return item.marketName.IsEmpty() ? text : text + "(" + item.marketName + ")";
}

void CSignalScrollGrid::DrawGridCell(int row, int column, const CRect& cell, CDC* dc)
{
    auto item = GetItem(row);
    if (!item || !m_colorSet)
        return;
    auto field = GetFieldOf(column);
    auto value = FormatSignalCell(*item, field);
    auto place = GetInsideOfCell({ row, column, cell }, GetClient().right);
    // The formatted value is replaced here, because the parameters come from the data and the
    // alert's color from the pane.
    if (field == SignalMessage)
        value = { .text = GetMessageText(*item), .color = m_pane.GetColorOfAlert(item->alertId) };
    if (field != SignalSymbol)
        return DrawValue(*dc, value, field, place);

    auto color = GetSymbolColor(item->symbol, m_colorSet);
    auto* font = GetFontOf(field);
    if (!font)
        return;
    place.DeflateRect(GridTextMargin, 0);
    DrawGridLabel(dc, font->GetFont(), color, value.text, place);
    // The line runs under the text alone and ends with the cell if the text is wider.
    if (row == m_hotRow) {
        auto width = std::min<int>(font->CalcTextSizeCached(dc, value.text).cx, place.Width());
        dc->FillSolidRect(place.left, place.bottom - 2, width, 1, color);
    }
}

void CSignalScrollGrid::DrawValue(CDC& dc, const SignalCell& value, int field, CRect place)
{
    auto* font = GetFontOf(field);
    if (!font || value.text.IsEmpty())
        return;
    // DrawGridCell has checked m_colorSet before it calls this.
    auto color = m_colorSet->GetColor(value.color);
    // A negative color leaves the stripe of the row visible.
    if (value.backColor >= 0)
        dc.FillSolidRect(&place, m_colorSet->GetColor(value.backColor));
    place.DeflateRect(GridTextMargin, 0);
    auto width = GetTextWidth(&dc, field, value.text);
    auto side = font->GetHeight() / 2;
    // The triangle gives way to the number: a font 14 high makes a side of 7, and beside a text of
    // 40 it needs 47 plus the margin.
    if (value.trend != 0 && width + side + GridTextMargin <= place.Width()) {
        CRect mark(
            CPoint(place.right - width - side - GridTextMargin, place.CenterPoint().y - side / 2), CSize(side, side));
        CColorText usesColor(&dc, color);
        CDrawFunc::DrawTriangle(&dc, mark, value.trend > 0);
    }
    // Part of a number would be another number; dots at its neighbour's end would seem to belong to that one.
    auto isCut = !IsTextField(field) && width > place.Width();
    // Dots need twice their own width. If they are 9 wide, a cell narrower than 18 stays empty.
    if (isCut && place.Width() < 2 * font->CalcTextSizeCached(&dc, TooNarrow).cx)
        return;
    DrawGridLabel(&dc, font->GetFont(), color, isCut ? CString(TooNarrow) : value.text, place,
        IsLeftAligned(field) ? DT_LEFT : DT_RIGHT);
}

// ---- Mouse

int CSignalScrollGrid::FindSymbolText(CPoint point) const
{
    auto cell = HitTest(point);
    auto* font = GetFontOf(SignalSymbol);
    auto item = cell && GetFieldOf(cell->column) == SignalSymbol ? GetSeenItem(cell->row) : nullptr;
    if (!item || !font)
        return -1;
    auto right = cell->rect.left + GridTextMargin + font->CalcTextSizeCached(nullptr, GetSignalSymbolTitle(*item)).cx;
    return point.x <= right ? cell->row : -1;
}

void CSignalScrollGrid::SetHotRow(int row)
{
    auto former = std::exchange(m_hotRow, row);
    // Moves within the same text repaint nothing. Either row may be -1, for none.
    if (former == row)
        return;
    InvalidateCell(former, SignalSymbol);
    InvalidateCell(row, SignalSymbol);
}

void CSignalScrollGrid::OnMouseMove(UINT flags, CPoint point)
{
    // Windows drops the request once the mouse has left, so each move asks again; without it the
    // last hot row would stay underlined.
    TRACKMOUSEEVENT tracking { .cbSize = sizeof tracking, .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&tracking);
    SetHotRow(FindSymbolText(point));
    CGrid::OnMouseMove(flags, point);
}

BOOL CSignalScrollGrid::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (HCURSOR cursor = nullptr; m_pane.GetPageCursor(&cursor)) {
        SetCursor(cursor);
        return TRUE;
    }
    if (FindSymbolText(GetMousePoint()) < 0)
        return CGrid::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(IDC_HAND));
    return TRUE;
}

void CSignalScrollGrid::OnLButtonDown(UINT flags, CPoint point)
{
    auto item = GetSeenItem(FindSymbolText(point));
    // Emptied by a press elsewhere, so that a double click there goes to the grid and not to an
    // earlier symbol.
    m_pressedSymbol = item ? item->symbol : CString();
    if (item)
        m_pane.FollowSymbol(m_pressedSymbol, false);
    else
        CGrid::OnLButtonDown(flags, point);
}

// Windows sends this in place of the second button press, so m_pressedSymbol still comes from the
// first click.
void CSignalScrollGrid::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (!m_pressedSymbol.IsEmpty())
        m_pane.FollowSymbol(m_pressedSymbol, true);
    else
        CGrid::OnLButtonDblClk(flags, point);
}

void CSignalScrollGrid::OnContextMenu(CWnd*, CPoint screen)
{
    // A copy, since ScreenToClient changes the point and the menus need it in screen coordinates.
    auto point = screen;
    ScreenToClient(&point);
    if (auto item = GetSeenItem(FindSymbolText(point)))
        m_pane.ShowSignalSymbolMenu(item->symbol, screen);
    else
        m_pane.ShowPaneMenu(screen);
}

// ---- Tool tips

INT_PTR CSignalScrollGrid::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto cell = HitTest(point);
    if (!cell || !GetItem(cell->row))
        return -1;
    // Each cell has its own number, so the tip changes from cell to cell. With 8 fields, row 3 and
    // column 2 make 26, and OnToolTipText gets row 3 back from 26 / 8. The text itself is asked
    // for only when the tip is to be shown.
    auto tool = static_cast<INT_PTR>(cell->row) * SignalFieldCount + cell->column;
    if (info)
        *info = { .hwnd = GetSafeHwnd(),
            .uId = static_cast<UINT_PTR>(tool),
            .rect = cell->rect,
            .lpszText = LPSTR_TEXTCALLBACK };
    return tool;
}

BOOL CSignalScrollGrid::OnToolTipText(UINT, NMHDR* header, LRESULT*)
{
    auto item = GetItem(static_cast<int>(header->idFrom) / SignalFieldCount);
    if (!item)
        return FALSE;
    m_tipText.Empty();
    for (int column = 0; column < GetColumnCount(); ++column) {
        auto field = GetFieldOf(column);
        if (!IsColumnShown(column) || field == SignalMessage)
            continue;
        if (!m_tipText.IsEmpty())
            m_tipText += "\n";
        m_tipText += GetTitle(field) + " :  " + FormatSignalCell(*item, field).text;
    }
    // The tip reads this pointer after the handler has returned, so the text has to live in a
    // member.
    reinterpret_cast<TOOLTIPTEXT*>(header)->lpszText = m_tipText;
    return TRUE;
}
