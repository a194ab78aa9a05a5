/*
 * Keeps the columns of a grid window and computes where its header, rows and cells lie.
 * RecalcLayout hands m_columns the header rectangle to arrange them in, and the rectangle and
 * hit-test methods read the result. The setters for width, visibility and fixed count don't
 * rearrange, so RecalcLayout has to follow them; OnSize and SetFirstScrollColumn run it
 * themselves. Row places aren't stored but computed from the client size and text height when
 * asked for.
 */
#include "ui/grid/Grid.h"

#include "shell/AppValues.h"
#include "shell/IMainFrame.h"

// Columns and geometry.

IMPLEMENT_DYNAMIC(CGrid, CWnd)

BEGIN_MESSAGE_MAP(CGrid, CWnd)
ON_WM_PAINT()
ON_MESSAGE(WM_PRINT, OnPrint)
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_SETCURSOR()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_CANCELMODE()
END_MESSAGE_MAP()

BOOL CGrid::Create(const RECT& rect, CWnd* parent, UINT id)
{
    if (!CWnd::Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, rect, parent, id))
        return FALSE;
    m_mainFrame = GetMainFrameOf(this);
    m_colorSet = GetColorSetOf(this);
    return TRUE;
}

BOOL CGrid::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    // Without CS_DBLCLKS no WM_LBUTTONDBLCLK would arrive. Create names no window class and so
    // gets this one.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    return CWnd::PreCreateWindow(create);
}

void CGrid::OnSize(UINT type, int width, int height)
{
    // A window without area keeps its last layout.
    if (type == SIZE_MINIMIZED || width == 0 || height == 0)
        return;
    // WM_SIZE can arrive while CWnd::Create is still running, before Create has set the frame.
    m_mainFrame = GetMainFrameOf(this);
    if (m_columns.mode == GridFromRight)
        m_columns.mode = GridContinued;
    RecalcLayout();
    Invalidate();
}

bool CGrid::IsCompactDisplay() const
{
    return m_mainFrame && m_mainFrame->IsDispMode2();
}

// ---- Columns

int CGrid::AddColumn(const CString& title, int width, bool isShown)
{
    // The result is the new number of columns, so 1 for the first, or -1 when the grid is full.
    if (m_columns.Count() == GridColumns::MaximumCount)
        return -1;
    m_columns.all.push_back({ .width = width, .title = title, .shown = isShown });
    return m_columns.Count();
}

void CGrid::RemoveAllColumns()
{
    m_columns.all.clear();
}

void CGrid::SetColumnTitle(int column, const CString& title)
{
    if (m_columns.Has(column))
        m_columns[column].title = title;
}

bool CGrid::SetColumnWidth(int column, int width, bool repaints)
{
    if (!m_columns.Has(column))
        return false;
    m_columns[column].width = std::max(width, GridColumns::MinimumWidth);
    // A width below the minimum is raised to it, and then the grid is repainted even if the caller
    // didn't ask.
    if (repaints || width < GridColumns::MinimumWidth)
        Invalidate();
    return true;
}

void CGrid::SetColumnShown(int column, bool isShown)
{
    if (m_columns.Has(column))
        m_columns[column].shown = isShown;
}

// On false, info keeps what it held.
bool CGrid::GetColumnInfo(int column, GridColumn& info) const
{
    if (!m_columns.Has(column))
        return false;
    info = m_columns[column];
    return true;
}

void CGrid::GetColumnWidths(CUIntArray& widths) const
{
    widths.RemoveAll();
    for (auto& column : m_columns.all)
        widths.Add(static_cast<UINT>(column.width));
}

// ---- Layout

void CGrid::RecalcLayout()
{
    m_columns.Arrange(GetHeaderRect());
}

bool CGrid::SetFixedColumnCount(int count)
{
    if (count < 0)
        return false;
    m_columns.fixedCount = count;
    return true;
}

void CGrid::SetFirstScrollColumn(int column)
{
    m_columns.firstScrolled = column;
    RecalcLayout();
    auto scrolled = GetClient();
    // What lies left of FrozenRight is not repainted.
    scrolled.left = m_columns.FrozenRight();
    InvalidateRect(&scrolled);
}

bool CGrid::ScrollColumns(int command)
{
    auto width = GetHeaderRect().Width();
    // A page to the right needs another column after the first scrolled one; a step to the left
    // needs a first scrolled column not below the fixed count. False means that nothing was
    // scrolled.
    if (command == GridPageRight && m_columns.firstScrolled + 1 < m_columns.Count())
        SetFirstScrollColumn(m_columns.GetNextPageStart(width));
    else if (command == GridColumnLeft && m_columns.firstScrolled >= m_columns.fixedCount)
        SetFirstScrollColumn(m_columns.StepLeft(width));
    else
        return false;
    return true;
}

// ---- Geometry

CRect CGrid::GetClient() const
{
    CRect client;
    // Before the window exists the rectangle stays empty, so callers get zero sizes instead of a
    // failed call.
    if (GetSafeHwnd())
        GetClientRect(&client);
    return client;
}

CRect CGrid::GetHeaderRect() const
{
    return { 0, 0, GetClient().right, GetHeaderHeight() };
}

CRect CGrid::GetColumnRect(int column) const
{
    return m_columns.Has(column) ? m_columns[column].rect : CRect();
}

int CGrid::GetHeaderHeight() const
{
    constexpr int Margins = 6;
    return m_isHeaderShown ? GetTextHeight() + Margins : 0;
}

int CGrid::GetRowHeight() const
{
    constexpr int MarginsAndLine = 3;
    // A negative m_rowTextHeight stands for the grid's own text height.
    return (m_rowTextHeight < 0 ? GetTextHeight() : m_rowTextHeight) + MarginsAndLine;
}

int CGrid::GetVisibleRowCount(int height) const
{
    if (!GetSafeHwnd())
        return 0;
    // The compact display does without the line below the last row.
    auto room = (height != 0 ? height : GetClient().Height()) - GetHeaderHeight() + (IsCompactDisplay() ? 1 : 0);
    // Only whole rows count, and a header taller than the room gives 0. With a text height of 16
    // the header takes 22 and a row 19: a height of 97 shows 75 / 19 = 3 rows, in the compact
    // display 76 / 19 = 4.
    return std::max(room / GetRowHeight(), 0);
}

CGrid::RowBands CGrid::GetRowBands() const
{
    // A grid without columns has no rows either, so HitTest finds nothing in it.
    return { GetHeaderRect(), GetRowHeight(), m_columns.all.empty() ? 0 : GetVisibleRowCount() };
}

CRect CGrid::RowBands::RectOf(int row) const
{
    if (row < 0 || row >= count)
        return {};
    return { header.left, header.bottom + row * height, header.right, header.bottom + (row + 1) * height };
}

CRect CGrid::CellIn(const CRect& rowRect, int column) const
{
    // A column out of view has no cell, though its index is valid.
    if (rowRect.IsRectEmpty() || !m_columns.Has(column) || !m_columns[column].inView)
        return {};
    return { m_columns[column].rect.left, rowRect.top, m_columns[column].rect.right, rowRect.bottom };
}

CRect CGrid::GetRowRect(int row) const
{
    return GetRowBands().RectOf(row);
}

CRect CGrid::GetCellRect(int row, int column) const
{
    return CellIn(GetRowRect(row), column);
}

std::optional<GridCell> CGrid::HitTest(CPoint point) const
{
    auto bands = GetRowBands();
    auto row = (point.y - bands.header.bottom) / bands.height;
    auto column = m_columns.ColumnAt(point.x);
    // Integer division truncates towards zero: with the header ending at 22 and rows of 19, y = 10
    // would give row 0, so points in the header need their own check.
    if (point.y < bands.header.bottom || row >= bands.count || !column)
        return {};
    return GridCell { row, *column, CellIn(bands.RectOf(row), *column) };
}

std::optional<int> CGrid::HeaderHitTest(CPoint point) const
{
    return PointInHeader(point) ? m_columns.ColumnAt(point.x) : std::nullopt;
}

std::optional<int> CGrid::BorderHitTest(CPoint point) const
{
    return PointInHeader(point) ? m_columns.BorderAt(point.x, GetClient().right) : std::nullopt;
}
