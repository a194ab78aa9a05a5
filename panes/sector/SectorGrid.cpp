/*
 * Shows the industries of a sector pane as a table with an optional bar column, and turns clicks,
 * keys and scrolling into calls to the pane. Names, figures and the selection stay in the pane and
 * are asked for by position; a row on the screen is the position less m_topRow. Settings, size and
 * row changes lead to RecalcLayout, which measures the columns, fits them to the room and places
 * the scroll bar. SetTopRow is the one place that moves the rows. One timer turns the pages,
 * another removes the marks of changed cells.
 */
#include "panes/sector/SectorGrid.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/text/Texts.h"
#include "pages/pane/PrintChild.h"
#include "panes/sector/SectorFigures.h"
#include "panes/sector/SectorModeData.h"
#include "panes/sector/SectorPaneWnd.h"
#include "platform/base/clock.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/table/StripControls.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr UINT ScrollBarId = 8058, RotateButtonId = 8428;
constexpr UINT SectorGridFirstTitle = 40302, FirstBarTitle = 40310; // bar titles: + kind
constexpr UINT ShortShareTitle = 40318, ShortAverageTitle = 40319;
constexpr int ButtonSize = 16, TextMargin = 3;
constexpr int ColorBarAxis = 73, ColorUnchanged = 78;
// Marks are removed on a tick, so one stays for its second and up to about a tenth more.
constexpr UINT MarkTickMs = 100;
constexpr std::int64_t MarkTime = 1000000; // microseconds
// Without DT_NOPREFIX an ampersand in a name would be drawn as an underline.
constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;

const CSysParam& Parameters()
{
    // The defaults are static because the function returns a reference, which has to outlive the
    // call.
    static const CSysParam defaults;
    auto* parameters = Services().GetSysParam();
    return parameters ? *parameters : defaults;
}

CString FormatOptional(const std::optional<double>& value)
{
    return value ? CString(FormatText("%.2f", *value)) : CString("--");
}

}

IMPLEMENT_DYNAMIC(CSectorGrid, CGrid)

BEGIN_MESSAGE_MAP(CSectorGrid, CGrid)
ON_WM_SIZE()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
ON_WM_VSCROLL()
ON_WM_TIMER()
ON_BN_CLICKED(RotateButtonId, OnRotateButton)
END_MESSAGE_MAP()

CSectorGrid::CSectorGrid(CSectorPaneWnd& pane)
    : m_pane(pane)
{
}

CSectorGrid::~CSectorGrid()
{
    // The window goes while this object is still whole. Left to the base destructors, its last
    // messages would arrive after the members here are gone.
    if (GetSafeHwnd())
        DestroyWindow();
}

BOOL CSectorGrid::Create(CWnd* parent, UINT id)
{
    // The chain stops at the first failure, and the tips come before the button, which is given
    // them. Sizes may already arrive during these calls; RecalcLayout and PlaceScrollBar therefore
    // check that the columns and the scroll bar exist.
    if (!CGrid::Create(CRect(), parent, id) || !m_tips.Create(this, 0)
        || !m_scrollBar.CreateIn(this, ScrollBarId, nullptr)
        || !CreateRotateButton(m_rotateButton, *this, RotateButtonId, m_tips))
        return FALSE;
    EnableColumnResize(false); // the columns share the width
    // Titles and real widths follow in RecalcLayout, which sets them once all the columns are
    // there.
    for (int column = 0; column < SectorColumnCount; ++column)
        AddColumn({}, GridColumns::MinimumWidth);
    return TRUE;
}

CSectorModeData& CSectorGrid::Settings() const
{
    return *m_pane.GetSettings();
}

int CSectorGrid::GetRowCount() const
{
    return m_pane.GetGroupCount();
}

// ---- Columns and rows

void CSectorGrid::ApplySettings()
{
    ShowHeader(Settings().GetShowHeader());
    m_rotateButton.SetCheck(Settings().GetCycleMode());
    // Setting a timer that already runs replaces it, so a new interval takes effect at once and
    // the current wait starts afresh.
    if (Settings().GetCycleMode())
        SetTimer(RotationTimer, static_cast<UINT>(Settings().GetCycleSec()) * 1000, nullptr);
    else
        KillTimer(RotationTimer);
    RecalcLayout();
    Invalidate(FALSE);
}

void CSectorGrid::ApplyColors()
{
    if (!m_colorSet)
        return;
    m_scrollBar.ColorSetChange(m_colorSet->GetStyleColumn());
    m_rotateButton.SetBackColor(m_colorSet->GetColor(ColorPaneBack));
    Invalidate(FALSE);
}

void CSectorGrid::OnRowsChanged()
{
    // The marks belong to positions, and after a change of rows a position may be another
    // industry. Starting over also keeps the list as long as the rows, which MarkChanged and
    // IsMarked check before they index it.
    m_markEnds.assign(static_cast<std::size_t>(GetRowCount()), {});
    RecalcLayout();
    // Fewer rows may leave the old top row too far down; SetTopRow brings it back into range.
    SetTopRow(m_topRow);
}

int CSectorGrid::GetTextHeight() const
{
    auto* font = m_pane.GetSettings() ? Settings().GetFontRef(FontText) : nullptr;
    return font ? font->GetHeight() : 0;
}

bool CSectorGrid::NeedsScrollBar() const
{
    // This decides more than the bar: the rotate button is shown and hidden with it, RecalcLayout
    // reserves its width, and the timed paging rests while it is false.
    return GetRowCount() > GetVisibleRowCount() && !IsCompactDisplay();
}

CString CSectorGrid::GetTitle(int column) const
{
    if (column == SectorName && Settings().GetNationalIndex())
        return GetString(texts::IndexName);
    return GetString(column == SectorBar ? FirstBarTitle + static_cast<UINT>(Settings().GetType())
                                         : SectorGridFirstTitle + static_cast<UINT>(column));
}

CString CSectorGrid::GetShortTitle(int column) const
{
    return column == SectorShare       ? GetString(ShortShareTitle)
        : column == SectorAverageShare ? GetString(ShortAverageTitle)
                                       : GetTitle(column);
}

int CSectorGrid::GetSortMarkSize(int column) const
{
    bool isSorted = column == Settings().GetSortColumn() && Settings().GetSortType() != CSectorModeData::SortNone;
    // 0 means no mark, and DrawHeaderCell uses it as that test. Otherwise the mark is a square of
    // half the text height.
    return isSorted ? GetTextHeight() / 2 : 0;
}

// Returns the width each column would like, with 0 for one that is hidden. The probes are sample
// texts that stand for the longest usual content, so widths don't jump with each quote. Without
// both fonts all widths are 0.
std::vector<int> CSectorGrid::MeasureColumns() const
{
    constexpr const char* Probes[SectorColumnCount] = { "國國國國(8)", "99:99:990", "99999.990", "9999.990", "+99.990",
        "99999.990", "99.990", "99.990", "+99.990", "國國國國國0" };
    auto& settings = Settings();
    auto *text = settings.GetFontRef(FontText), *digits = settings.GetFontRef(FontDigit);
    std::vector<int> widths(SectorColumnCount);
    if (!text || !digits)
        return widths;
    auto measure = [&](const CString& probe) {
        // Either font may be the wider one, so the larger size is taken.
        return std::max(text->CalcTextSizeCached(nullptr, probe).cx, digits->CalcTextSizeCached(nullptr, probe).cx);
    };
    for (int column = 0; column < SectorColumnCount; ++column) {
        // The name is always shown and the bar depends on the pane; only the others follow the
        // table's switches, which are counted without the name and so lie one below the column.
        bool isShown = column == SectorName || (column == SectorBar && m_pane.HasBarColumn())
            || (column != SectorBar && settings.GetShowTable() && settings.GetShowField(column - 1));
        // With a probe of 60 pixels, a short title of 40 and a sort mark of 8, the column asks for
        // the larger of 60 and 48, plus 6 for the margins: 66.
        if (isShown)
            widths[column] = 2 * TextMargin
                + std::max<int>(measure(Probes[column]),
                    text->CalcTextSizeCached(nullptr, GetShortTitle(column)).cx + GetSortMarkSize(column));
    }
    // Names may be longer than the probe. All the rows are measured, not just the visible ones, so
    // that the column keeps its width while scrolling.
    for (int position = 0; position < GetRowCount(); ++position)
        widths[SectorName] = std::max<int>(widths[SectorName], measure(m_pane.GetGroupName(position)) + 2 * TextMargin);
    // Room for the mark of the selected row is kept in every row, so names don't shift when the
    // selection moves. GetNameRect leaves the same space.
    widths[SectorName] += text->CalcTextSizeCached(nullptr, GetMoreMark(this)).cx;
    // The triangle in DrawGridCell needs twice half the digit height beside the number, which is
    // about one full height.
    if (widths[SectorChange] > 0 && settings.GetShowUpDownSymbol())
        widths[SectorChange] += digits->GetHeight();
    return widths;
}

void CSectorGrid::RecalcLayout()
{
    // Until the settings and all the columns exist there is nothing to measure, but the base
    // layout and the scroll bar are still brought up to date.
    if (m_pane.GetSettings() && GetColumnCount() == SectorColumnCount) {
        int room = GetClient().Width() - (NeedsScrollBar() ? CFlatScrollbar::Thickness : 0);
        auto widths = FitSectorColumns(MeasureColumns(), room);
        for (int column = 0; column < SectorColumnCount; ++column) {
            int width = widths[column];
            SetColumnTitle(column, GetTitle(column));
            SetColumnShown(column, width > 0);
            SetColumnWidth(column, width);
        }
    }
    CGrid::RecalcLayout();
    PlaceScrollBar();
}

void CSectorGrid::PlaceScrollBar()
{
    if (!m_scrollBar.GetSafeHwnd())
        return;
    auto client = GetClient();
    int left = client.right - CFlatScrollbar::Thickness;
    int show = NeedsScrollBar() ? SWP_SHOWWINDOW : SWP_HIDEWINDOW;
    // The button takes the lowest 16 pixels of the strip: in a client area 200 high the bar gets
    // 184.
    m_scrollBar.SetWindowPos(nullptr, left, 0, CFlatScrollbar::Thickness, std::max(0, client.Height() - ButtonSize),
        SWP_NOZORDER | SWP_NOACTIVATE | static_cast<UINT>(show));
    m_rotateButton.SetWindowPos(nullptr, left, client.bottom - ButtonSize, ButtonSize, ButtonSize,
        SWP_NOZORDER | SWP_NOACTIVATE | static_cast<UINT>(show));
    // A scroll range ends at nMax - nPage + 1. With 30 rows, 10 of them visible, that is 29 - 10 +
    // 1 = 20, the same last top row that SetTopRow allows.
    SCROLLINFO info { .cbSize = sizeof info,
        .fMask = SIF_ALL,
        .nMax = std::max(0, GetRowCount() - 1),
        .nPage = static_cast<UINT>(GetVisibleRowCount()),
        .nPos = m_topRow };
    m_scrollBar.SetScrollInfo(info);
}

void CSectorGrid::OnSize(UINT type, int width, int height)
{
    CGrid::OnSize(type, width, height);
    RecalcLayout();
    // A taller window may show more rows than are left below the top one. With 30 rows and the top
    // at 20, growing from 10 to 15 visible rows moves the top to 15.
    SetTopRow(m_topRow);
}

// ---- Scrolling

void CSectorGrid::SetTopRow(int row)
{
    // Callers may pass any row, even a negative one or one past the end; the clamp here is what
    // they rely on. With no rows, or with all of them visible, the result is 0.
    row = std::clamp(row, 0, std::max(0, GetRowCount() - std::max(1, GetVisibleRowCount())));
    // The position is remembered only while rows are visible, so a window without room doesn't
    // overwrite the stored one.
    if (GetVisibleRowCount() > 0 && m_pane.GetSettings())
        Settings().SetScreenStart(CSectorModeData::PartTable, static_cast<UINT>(row));
    m_scrollBar.SetScrollPos(row);
    // The thumb is set before this exit, so it returns to its place even when a drag or a key
    // asked for a row out of range and nothing moved.
    if (std::exchange(m_topRow, row) == row)
        return;
    // Another name may now lie under the mouse. The next mouse move finds it again.
    m_hotName = -1;
    auto rows = GetClient();
    rows.top = GetHeaderHeight();
    InvalidateRect(rows, FALSE);
}

// Scrolls no further than needed. With 10 visible rows and the top at 0, position 12 moves the top
// to 3 and becomes the last visible row.
void CSectorGrid::ShowPosition(int position)
{
    int visible = std::max(1, GetVisibleRowCount());
    if (position < m_topRow)
        SetTopRow(position);
    else if (position >= m_topRow + visible)
        SetTopRow(position - visible + 1);
}

void CSectorGrid::ScrollPages(int pages)
{
    SetTopRow(m_topRow + pages * std::max(1, GetVisibleRowCount()));
}

void CSectorGrid::OnVScroll(UINT code, UINT position, CScrollBar*)
{
    switch (code) {
    case SB_LINEUP:
    case SB_LINEDOWN:
        return SetTopRow(m_topRow + (code == SB_LINEDOWN ? 1 : -1));
    case SB_PAGEUP:
    case SB_PAGEDOWN:
        return ScrollPages(code == SB_PAGEDOWN ? 1 : -1);
    case SB_TOP:
        return SetTopRow(0);
    case SB_BOTTOM:
        // This is past the last possible top row on purpose; SetTopRow reduces it.
        return SetTopRow(GetRowCount());
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        return SetTopRow(static_cast<int>(position));
    }
}

// The arrow and page keys move the selection rather than the rows, and stop at the first and last
// row. The result tells whether the key belongs to the grid, which is also true of a movement key
// when there are no rows.
bool CSectorGrid::HandleKey(UINT key)
{
    int page = std::max(1, GetVisibleRowCount());
    int step = key == VK_UP ? -1 : key == VK_DOWN ? 1 : key == VK_PRIOR ? -page : key == VK_NEXT ? page : 0;
    if (key == VK_SCROLL)
        OnRotateButton();
    else if (step != 0 && GetRowCount() > 0)
        m_pane.ChooseGroup(std::clamp(m_pane.GetSelectedPosition() + step, 0, GetRowCount() - 1));
    return key == VK_SCROLL || step != 0;
}

void CSectorGrid::OnRotateButton()
{
    Settings().SetCycleMode(!Settings().GetCycleMode());
    // Sets the button's check and the timer from the new setting, which the click and the Scroll
    // Lock key both need.
    ApplySettings();
    m_pane.MarkDocModified(ViewChange);
    // The click may have left the focus on the button; it goes back to the pane.
    m_pane.SetFocus();
}

void CSectorGrid::OnTimer(UINT_PTR id)
{
    if (id == RotationTimer) {
        // A busy pane only skips this turn, as the timer goes on. With 25 rows and 10 visible the
        // top row runs 0, 10, 15 and then 0 again: the last page is filled rather than short.
        if (!m_pane.IsBusy() && NeedsScrollBar())
            m_topRow + GetVisibleRowCount() >= GetRowCount() ? SetTopRow(0) : ScrollPages(1);
    } else if (id == MarkTimer) {
        // An end of 0 means no mark. The timer stops itself once no mark is left, and MarkChanged
        // starts it again.
        bool isAnyLeft = false;
        for (int position = 0; auto& ends : m_markEnds) {
            for (int column = 0; auto& end : ends) {
                if (end != 0 && end <= GetSteadyTime()) {
                    end = 0;
                    InvalidateCell(position - m_topRow, column);
                }
                isAnyLeft |= end != 0;
                ++column;
            }
            ++position;
        }
        if (!isAnyLeft)
            KillTimer(MarkTimer);
    } else {
        Default();
    }
}

// The pane must already hold the new figures, since they are compared with the ones passed in.
// Rows out of view are skipped, so scrolling to them later shows no marks.
void CSectorGrid::MarkChanged(int position, const SectorFigures& before)
{
    int row = position - m_topRow;
    if (row < 0 || row >= GetVisibleRowCount() || position >= std::ssize(m_markEnds))
        return;
    // Starts after the name, which is not among the figures. The bar column differs with any
    // change, which gets it redrawn.
    for (int column = SectorTime; column < SectorColumnCount; ++column) {
        if (m_pane.GetFigures(position).IsSameIn(column, before))
            continue;
        // Another change during the second sets a new end, so the mark stays a full second after
        // the latest one.
        m_markEnds[position][column] = GetSteadyTime() + MarkTime;
        InvalidateCell(row, column);
    }
    SetTimer(MarkTimer, MarkTickMs, nullptr);
}

bool CSectorGrid::IsMarked(int position, int column) const
{
    return position < std::ssize(m_markEnds) && m_markEnds[position][column] != 0;
}

// ---- Drawing

void CSectorGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(clip, m_colorSet->GetColor(ColorPaneBack));
}

void CSectorGrid::DrawHeaderCell(int column, const CRect& cell, CDC* dc)
{
    auto* font = m_pane.GetSettings() ? Settings().GetFontRef(FontText) : nullptr;
    if (!font || !m_colorSet)
        return;
    bool isPressed = m_columns[column].pressed;
    auto light = m_colorSet->GetColor(ColorHeaderLight), shadow = m_colorSet->GetColor(ColorHeaderShadow);
    // Swapping the two edge colors makes a pressed header look sunk.
    dc->Draw3dRect(cell, isPressed ? shadow : light, isPressed ? light : shadow);
    auto rect = cell;
    rect.DeflateRect(TextMargin, 1);
    // The mark takes the right end and the title gets what is left, so the test for a cut title
    // below has to come after it.
    if (int size = GetSortMarkSize(column)) {
        CRect mark(CPoint(rect.right - size, cell.CenterPoint().y - size / 2), CSize(size, size));
        CDrawFunc::Draw3DTriangle(dc, mark, Settings().GetSortType() == CSectorModeData::SortAscending);
        rect.right = mark.left - 1;
    }
    CContextObjHandler<CFont> usesFont(dc, font->GetFont());
    CColorText usesColor(dc, m_colorSet->GetColor(ColorHeaderText));
    int mode = dc->SetBkMode(TRANSPARENT);
    UINT align = column == SectorName ? DT_LEFT : column == SectorBar ? DT_CENTER : DT_RIGHT;
    bool isCut = font->CalcTextSizeCached(nullptr, m_columns[column].title).cx > rect.Width();
    dc->DrawText(isCut ? GetShortTitle(column) : m_columns[column].title, &rect, OneLine | align);
    dc->SetBkMode(mode);
}

void CSectorGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    if (m_topRow + row >= GetRowCount() || !m_colorSet)
        return;
    // The stripes go by the row on the screen, not by the position, so they stay in place while
    // the rows scroll.
    dc->FillSolidRect(rowRect, m_colorSet->GetColor(row % 2 == 0 ? ColorEvenRow : ColorOddGridRow));
    int mode = dc->SetBkMode(TRANSPARENT);
    CGrid::DrawGridRow(row, rowRect, dc);
    dc->SetBkMode(mode);
    // Drawn after the cells, or their change marks could cover it.
    if (Parameters().GetGridLineType() == GridLinesBoth)
        dc->FillSolidRect(rowRect.left, rowRect.bottom - 1, rowRect.Width(), 1, GridLineColor);
}

// Relies on DrawGridRow, which has already ruled out rows past the end and a missing color set.
// The order matters: the change mark may fill the whole cell, so the text has to come after it.
void CSectorGrid::DrawGridCell(int row, int column, const CRect& cell, CDC* dc)
{
    int position = m_topRow + row;
    auto* font = Settings().GetFontRef(column == SectorName ? FontText : FontDigit);
    if (!font)
        return;
    if (Parameters().GetGridLineType() != GridLinesNone)
        dc->FillSolidRect(cell.right - 1, cell.top, 1, cell.Height(), GridLineColor);
    if (column != SectorBar && IsMarked(position, column))
        DrawChangeMark(dc, cell, font->GetHeight());
    if (column == SectorBar)
        return DrawBar(position, cell, dc);

    CContextObjHandler<CFont> usesFont(dc, font->GetFont());
    auto [text, color, isNumber, triangle] = GetCellText(position, column);
    auto rect = cell;
    rect.DeflateRect(TextMargin, 0);
    if (column == SectorName) {
        rect = GetNameRect(position, cell);
        if (position == m_pane.GetSelectedPosition()) {
            CColorText usesMarkColor(dc, m_colorSet->GetColor(ColorCursorMark));
            CRect mark(cell.left, cell.top, rect.left, cell.bottom);
            dc->DrawText(GetMoreMark(this), &mark, OneLine | DT_LEFT);
        }
        // The line goes under the name alone, so it is drawn before the rectangle is widened to
        // the cell for the text.
        if (position == m_hotName)
            dc->FillSolidRect(rect.left, rect.bottom - 2, rect.Width(), 1, color);
        rect.right = cell.right;
    }
    CColorText usesColor(dc, color);
    int width = font->CalcTextSizeCached(dc, text).cx;
    // A part of a number would read as another number.
    if (isNumber && width > rect.Width())
        text = "...";
    // The width is still that of the full number, so one replaced by dots gets no triangle. With a
    // font 14 high the triangle is 7 wide and starts 14 pixels before the number, which leaves a
    // gap of 7. The odd width gives it a middle pixel for its tip.
    if (int size = font->GetHeight() / 2; triangle != 0 && width + 2 * size <= rect.Width()) {
        CRect mark(CPoint(rect.right - width - 2 * size, cell.CenterPoint().y - size / 2), CSize(size | 1, size));
        CDrawFunc::DrawTriangle(dc, mark, triangle > 0);
    }
    dc->DrawText(text, &rect, OneLine | (isNumber ? DT_RIGHT : DT_LEFT));
}

CSectorGrid::CellText CSectorGrid::GetCellText(int position, int column) const
{
    auto& figures = m_pane.GetFigures(position);
    auto plain = m_colorSet->GetColor(ColorPlain);
    auto signColor = [&](auto value) {
        // A missing value is plain, while a real zero has a color of its own.
        return value ? m_colorSet->GetColor(*value > 0 ? ColorUp : *value < 0 ? ColorDown : ColorValue) : plain;
    };
    switch (column) {
    case SectorName:
        return { m_pane.GetGroupName(position), GetSymbolColor(m_colorSet, m_pane.GetGroupSymbol(position)), false };
    case SectorTime:
        return { figures.time, plain };
    case SectorIndex:
        // The index is colored by its change, as its own value has no direction.
        return { figures.index, signColor(figures.change) };
    case SectorChange: {
        int sign = Settings().GetShowUpDownSymbol() ? figures.change.value_or(0) : 0;
        return { figures.changeText, signColor(figures.change), true, sign };
    }
    case SectorChangeRatio:
        return { figures.changeRatioText, signColor(figures.changeRatio) };
    case SectorTurnover: {
        constexpr int OfHundredMillion = 10000;
        auto turnover = figures.turnover;
        // The field counts units of 10,000, so 123456 is shown as 12.35 hundred million.
        return { FormatOptional(turnover ? std::optional(double(*turnover) / OfHundredMillion) : std::nullopt), plain };
    }
    case SectorShare:
        return { FormatOptional(figures.share), plain };
    case SectorAverageShare:
        return { FormatOptional(figures.averageShare), plain };
    case SectorShareDifference: {
        auto difference = figures.GetShareDifference();
        // Only a rise needs a sign added: a fall brings its minus from the formatting, and zero
        // and "--" have none.
        return { (difference && *difference > 0 ? "+" : "") + FormatOptional(difference), signColor(difference) };
    }
    default:
        return {};
    }
}

// Shares start at an axis on the left, as they have no direction; the other kinds grow to both
// sides of the middle. The axis is drawn even for an industry without a value.
void CSectorGrid::DrawBar(int position, const CRect& cell, CDC* dc) const
{
    constexpr int AxisMargin = 5;
    int kind = Settings().GetType();
    bool isShare = kind == CSectorModeData::KindShare;
    int axis = isShare ? cell.left + AxisMargin : cell.CenterPoint().x;
    dc->FillSolidRect(axis, cell.top, 1, cell.Height(), m_colorSet->GetColor(ColorBarAxis));
    auto value = m_pane.GetFigures(position).GetCompared(kind);
    double largest = m_pane.GetLargestCompared();
    // Leaves before the division when every value is 0 or none is known.
    if (!value || largest == 0)
        return;
    int room = (isShare ? cell.right - axis : cell.Width() / 2) - AxisMargin;
    // In a cell 110 wide with the axis in the middle, the room is 55 - 5 = 50, so 1.5 against a
    // largest of 3 gives 25 pixels. The largest has to be an absolute value, or a deep fall would
    // leave the cell. At least one pixel is drawn, so a zero shows as well.
    int length = std::max(1, static_cast<int>(std::abs(*value) / largest * room));
    int quarter = cell.Height() / 4;
    auto color = isShare ? ColorVolume : *value > 0 ? ColorUp : *value < 0 ? ColorDown : ColorUnchanged;
    dc->FillSolidRect(*value < 0 ? axis - length : axis + 1, cell.top + quarter, length, cell.Height() - 2 * quarter,
        m_colorSet->GetColor(color));
}

void CSectorGrid::DrawChangeMark(CDC* dc, const CRect& cell, int textHeight) const
{
    auto color = m_colorSet->GetColor(ColorChangedFrame);
    // With any other setting nothing is drawn, though the marks are still timed and their cells
    // redrawn.
    int mark = Parameters().GetShowDataUpdateBkClr();
    if (mark == ChangeMarkFill)
        FillCellBackground(dc, m_colorSet, cell);
    else if (mark == ChangeMarkFrame)
        CDrawFunc::DrawChartBorder(dc, cell, color);
    else if (mark == ChangeMarkLine)
        dc->FillSolidRect(cell.left + 1, cell.CenterPoint().y + textHeight / 2, cell.Width() - 2, 1, color);
}

void CSectorGrid::PaintContent(CDC& dc, int scale)
{
    PaintTo(&dc);
    // The scroll bar and the button are windows of their own, so they are printed one by one over
    // the grid.
    PrintChild(dc, m_scrollBar, scale, [&] { m_scrollBar.Printing(&dc); });
    PrintChild(dc, m_rotateButton, scale, [&] { m_rotateButton.Printing(&dc); });
}

// ---- The mouse

CRect CSectorGrid::GetNameRect(int position, const CRect& cell) const
{
    auto* font = Settings().GetFontRef(FontText);
    int left = cell.left + TextMargin + (font ? font->CalcTextSizeCached(nullptr, GetMoreMark(this)).cx : 0);
    int width = font ? font->CalcTextSizeCached(nullptr, m_pane.GetGroupName(position)).cx : 0;
    return { left, cell.top, std::min<int>(left + width, cell.right), cell.bottom };
}

std::optional<int> CSectorGrid::FindName(CPoint point) const
{
    auto cell = HitTest(point);
    int position = cell ? m_topRow + cell->row : -1;
    bool isHit = cell && position < GetRowCount() && cell->column == SectorName
        && GetNameRect(position, cell->rect).PtInRect(point);
    return isHit ? std::optional(position) : std::nullopt;
}

void CSectorGrid::SetHotName(int position)
{
    if (position == m_hotName)
        return;
    // Both cells need redrawing, the one that loses the underline and the one that gains it; -1
    // stands for no name.
    for (int each : { std::exchange(m_hotName, position), position })
        InvalidateCell(each - m_topRow, SectorName);
}

BOOL CSectorGrid::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    HCURSOR cursor = nullptr;
    auto cell = HitTest(GetMousePoint());
    // The page's own cursor goes first. Otherwise the hand appears just where OnLButtonDown would
    // choose a row.
    if (!m_pane.GetPageCursor(&cursor) && cell && m_topRow + cell->row < GetRowCount()
        && (cell->column == SectorBar || FindName(GetMousePoint())))
        cursor = LoadCursor(IDC_HAND);
    if (!cursor)
        return CGrid::OnSetCursor(window, hitTest, message);
    SetCursor(cursor);
    return TRUE;
}

void CSectorGrid::OnMouseMove(UINT flags, CPoint point)
{
    TRACKMOUSEEVENT track { .cbSize = sizeof track, .dwFlags = TME_LEAVE, .hwndTrack = GetSafeHwnd() };
    // Windows ends the tracking when it reports that the mouse has left, so each move asks for it
    // again.
    TrackMouseEvent(&track);
    SetHotName(FindName(point).value_or(-1));
    CGrid::OnMouseMove(flags, point);
}

void CSectorGrid::OnMouseLeave()
{
    SetHotName(-1);
}

CString CSectorGrid::GetRowName(int row) const
{
    return m_pane.GetGroupSymbol(m_topRow + row);
}

// Only the name and the bar choose a row, so that a click into the figures doesn't move the other panes.
void CSectorGrid::OnLButtonDown(UINT flags, CPoint point)
{
    m_pane.SetFocus();
    auto cell = HitTest(point);
    // A click outside the cells, such as one on the header, is left to the base class.
    if (!cell)
        return CGrid::OnLButtonDown(flags, point);
    int position = m_topRow + cell->row;
    if (position < GetRowCount() && (cell->column == SectorBar || FindName(point)))
        m_pane.ChooseGroup(position);
}

void CSectorGrid::OnLButtonDblClk(UINT flags, CPoint point)
{
    // The first click of the pair has already come through OnLButtonDown, so the industry is
    // chosen by the time it is opened.
    if (auto name = FindName(point))
        m_pane.OpenGroup(*name);
    else if (HeaderHitTest(point))
        CGrid::OnLButtonDown(flags, point); // two quick clicks sort twice
}

void CSectorGrid::OnContextMenu(CWnd*, CPoint point)
{
    auto inside = point;
    ScreenToClient(&inside);
    // The hit test needs client coordinates, while the menu gets the point as it came, in screen
    // coordinates. Away from a name the menu is shown for -1.
    m_pane.ShowGroupMenu(FindName(inside).value_or(-1), point);
}
