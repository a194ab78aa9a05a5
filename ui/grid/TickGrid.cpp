#include "ui/grid/TickGrid.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKeyPool.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/QuoteCellDraw.h"
#include "ui/quote/QuoteDataBuf.h"
#include "util/SysParam.h"

// Columns, rows, their order and the selection.

IMPLEMENT_DYNAMIC(CTickGrid, CLiveGrid)

BEGIN_MESSAGE_MAP(CTickGrid, CLiveGrid)
ON_WM_SIZE()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

CTickGrid::CTickGrid(ITickGridOwner& owner)
    : m_owner(owner)
{
}

// ---- Columns

void CTickGrid::SetColumnField(int column, int field)
{
    if (column >= std::ssize(m_fields))
        m_fields.resize(static_cast<std::size_t>(column) + 1, -1);
    m_fields[column] = field;
}

int CTickGrid::GetColumnField(int column) const
{
    return column >= 0 && column < std::ssize(m_fields) ? m_fields[column] : -1;
}

void CTickGrid::SetColumnWidth(int column, int width)
{
    if (m_columns.Has(column))
        m_columns[column].width = std::max(width, 0);
}

void CTickGrid::RecalcLayout()
{
    m_columns.fixedCount = m_columns.Count();
    m_columns.firstScrolled = m_columns.Count() + 1;
    for (auto& column : m_columns.all)
        column.shown = column.width > 0;
    CGrid::RecalcLayout();
}

int CTickGrid::GetColumnWidthForField(int field, const CString& text) const
{
    using namespace market;
    auto* font = GetFontOf(field);
    if (!font)
        return 0;
    auto widthOf
        = [font](const CString& sample) { return static_cast<int>(font->CalcTextSizeCached(nullptr, sample).cx); };
    auto digit = widthOf("0");
    switch (field) {
    case FieldId:
        return GetMarkWidth() + widthOf(text) + digit;
    case FieldName: // with room for the mark of alerts
        return (IsColumnShown(0) ? 0 : GetMarkWidth()) + widthOf(text) + (GetIWVSymbolAlertMgr() ? 5 : 1) * digit;
    case FieldTime:
        return widthOf("00:00:000");
    case FieldPrice:
    case FieldBid:
    case FieldAsk:
    case FieldChange:
        return widthOf(text) + 2 * digit;
    default:
        return widthOf(text) + digit;
    }
}

// ---- Rows

CStockKey* CTickGrid::GetRowKey(int index) const
{
    return m_pool ? m_pool->GetPoolStockKey(m_rows.GetSymbol(index)) : nullptr;
}

void CTickGrid::SetSymbols(const std::vector<CString>& symbols)
{
    m_rows.SetSymbols(symbols);
    m_selected = 0;
    m_hotCell = {};
    ForgetMarks();
    Invalidate();
}

void CTickGrid::SetDataSource(CQuoteDataBuf* buffer)
{
    m_buffer = buffer;
    Resort();
}

void CTickGrid::SetTopRow(int position)
{
    MoveTopRow(std::max(position, 0));
    ClearVisibleFlashes();
}

bool CTickGrid::RedrawRowIfChanged(int index)
{
    auto* cells = m_buffer ? m_buffer->FindRow(index) : nullptr;
    auto row = m_rows.GetPosition(index) - m_topRow;
    if (!cells || row < 0 || row >= GetVisibleRowCount())
        return false;
    for (int column = 0; column < GetColumnCount(); ++column) {
        if (auto* item = m_buffer->FindCell(index, GetColumnField(column)); item && item->changed)
            InvalidateCell(row, column);
    }
    return true;
}

// ---- Order

TickGridRows::Cell CTickGrid::ReadSortCell(int index, int field) const
{
    return GetSortCell(m_buffer ? m_buffer->FindCell(index, field) : nullptr);
}

void CTickGrid::OrderRows()
{
    auto field = GetSortField();
    std::vector<TickGridRows::Cell> cells;
    for (int index = 0; field >= 0 && index < GetRowCount(); ++index)
        cells.push_back(ReadSortCell(index, field));
    m_rows.Sort(std::move(cells), m_sort.mark, IsTextQuoteField(field));
}

void CTickGrid::Resort()
{
    OrderRows();
    FollowSelection();
    Invalidate();
}

void CTickGrid::SortByHeader(int column)
{
    if (GetColumnField(column) < 0)
        return;
    m_sort = m_sort.AfterClickOn(column);
    m_owner.StoreGridSort(m_sort);
    Resort();
}

void CTickGrid::ApplyRowOrder(const CString& symbols)
{
    if (symbols == m_rows.GetOrder() || !m_rows.ApplyOrder(symbols))
        return;
    FollowSelection();
    Invalidate();
}

// ---- Selection

CString CTickGrid::GetSelectedSymbol() const
{
    return m_selected >= 0 && m_selected < GetRowCount() ? m_rows.GetSymbol(m_selected) : CString();
}

CString CTickGrid::GetRowName(int row) const
{
    int index = m_rows.GetIndex(m_topRow + row);
    return index < 0 ? CString() : m_rows.GetSymbol(index);
}

void CTickGrid::InvalidateMark(int index)
{
    for (int column = 0; column < GetColumnCount(); ++column) {
        if (BearsCursorMark(column))
            InvalidateCell(m_rows.GetPosition(index) - m_topRow, column);
    }
}

void CTickGrid::SelectIndex(int index)
{
    if (index < 0 || index >= GetRowCount())
        return;
    for (auto each : { std::exchange(m_selected, index), index })
        InvalidateMark(each);
}

bool CTickGrid::MoveSelection(int step)
{
    auto next = m_rows.GetIndex(m_rows.GetPosition(m_selected) + step);
    if (next < 0)
        return false;
    SelectIndex(next);
    ShowSelection();
    return true;
}

// While the server sorts again and again, the user may want the view to stay.
void CTickGrid::FollowSelection()
{
    auto& parameters = GridParameters();
    if (!m_isRealTimeSort || !parameters.HasRealTimeSort() || !parameters.FieldAutoSort
        || !parameters.FixCursorCommodity)
        ShowSelection();
}

void CTickGrid::ShowSelection()
{
    auto position = m_rows.GetPosition(m_selected);
    auto visible = GetVisibleRowCount();
    if (position < 0 || visible == 0 || (position >= m_topRow && position < m_topRow + visible))
        return;
    m_owner.ScrollGridTo(position < m_topRow ? position : position - visible + 1);
}

// ---- Change marks

CQuoteDataArray* CTickGrid::FindRowData(int row) const
{
    return m_buffer->FindRow(m_rows.GetIndex(m_topRow + row));
}

void CTickGrid::ClearVisibleFlashes()
{
    for (int row = 0, count = m_buffer ? GetVisibleRowCount() : 0; row < count; ++row) {
        if (auto* cells = m_buffer->FindRow(m_rows.GetIndex(m_topRow + row)))
            cells->EndChangeMarks(std::numeric_limits<std::int64_t>::max());
    }
}

void CTickGrid::OnSize(UINT type, int width, int height)
{
    CGrid::OnSize(type, width, height);
    if (type == SIZE_MINIMIZED || width == 0 || height == 0)
        return;
    ClearVisibleFlashes();
    ForgetMarks();
}
