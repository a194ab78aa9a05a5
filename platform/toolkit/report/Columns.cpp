/*
 * Holds the columns of a report, their order, and the keys for sorting and grouping. The
 * collection owns its columns, while the sort and group keys only point at them, so a key must go
 * before its column does. Each column points back to the collection and through it to the control;
 * without either, setters merely store their value. Changes that affect widths or order end in
 * AdjustLayout on the control, and Layout shares out the width that is there.
 */
#include "platform/toolkit/report/Columns.h"

#include "platform/toolkit/report/Items.h"
#include "platform/toolkit/report/ReportControl.h"

IMPLEMENT_DYNCREATE(CXTPReportColumn, CObject)
IMPLEMENT_DYNAMIC(CXTPReportColumns, CObject)

// ---- One column -------------------------------------------------------------------------------------------------

CXTPReportColumn::CXTPReportColumn() = default;
CXTPReportColumn::~CXTPReportColumn() = default;

CXTPReportColumn::CXTPReportColumn(
    int itemIndex, const CString& caption, int width, BOOL isAutoSize, int icon, BOOL isSortable, BOOL isVisible)
    : m_caption(caption)
    , m_itemIndex(itemIndex)
    , m_icon(icon)
    , m_width(width)
    , m_wantedWidth(width)
    , m_isAutoSize(isAutoSize)
    , m_isSortable(isSortable)
    , m_isVisible(isVisible)
{
}

int CXTPReportColumn::GetIndex() const
{
    return m_columns ? m_columns->IndexOf(this) : -1;
}

CXTPReportControl* CXTPReportColumn::GetControl() const
{
    return m_columns ? m_columns->GetControl() : nullptr;
}

void CXTPReportColumn::SetCaption(const CString& caption)
{
    m_caption = caption;
    if (auto* control = GetControl())
        control->RedrawControl();
}

void CXTPReportColumn::SetIconID(int icon)
{
    m_icon = icon;
    if (auto* control = GetControl())
        control->RedrawControl();
}

void CXTPReportColumn::SetWidth(int width)
{
    // The wanted width is kept apart from the current one, since Layout overwrites m_width but
    // starts from the wanted width each time.
    m_wantedWidth = m_width = std::max(width, 0);
    if (auto* control = GetControl())
        control->AdjustLayout();
}

void CXTPReportColumn::SetVisible(BOOL on)
{
    if (std::exchange(m_isVisible, on) == on)
        return;
    if (auto* control = GetControl())
        control->AdjustLayout();
}

// 1 for ascending, -1 for descending, 0 when the column is not a sort key or belongs to no
// collection.
int CXTPReportColumn::GetSortOrder() const
{
    if (!m_columns)
        return 0;
    for (auto& key : m_columns->GetSortOrder()) {
        if (key.column == this)
            return key.isAscending ? 1 : -1;
    }
    return 0;
}

CXTPReportRecordItemEditOptions* CXTPReportColumn::GetEditOptions()
{
    // Made at the first request and owned by the column, so the pointer is good only as long as
    // the column lives.
    if (!m_editOptions)
        m_editOptions = std::make_unique<CXTPReportRecordItemEditOptions>();
    return m_editOptions.get();
}

// ---- All of them ------------------------------------------------------------------------------------------------

CXTPReportColumn* CXTPReportColumns::Add(CXTPReportColumn* column)
{
    // From here on the collection owns the column and deletes it in Remove or Clear.
    column->m_columns = this;
    m_columns.emplace_back(column);
    if (m_control)
        m_control->AdjustLayout();
    return column;
}

void CXTPReportColumns::Remove(CXTPReportColumn* column)
{
    auto isIt = [column](auto& key) { return key.column == column; };
    // The keys go first, because erasing from m_columns destroys the column and the pointer is
    // dead afterwards.
    std::erase_if(m_sortOrder, isIt);
    std::erase_if(m_groupsOrder, isIt);
    std::erase_if(m_columns, [column](auto& other) { return other.get() == column; });
    if (m_control)
        m_control->AdjustLayout();
}

void CXTPReportColumns::Clear()
{
    m_sortOrder.clear();
    m_groupsOrder.clear();
    m_columns.clear();
    if (m_control)
        m_control->AdjustLayout();
}

CXTPReportColumn* CXTPReportColumns::GetAt(int index) const
{
    return index >= 0 && index < GetCount() ? m_columns[index].get() : nullptr;
}

CXTPReportColumn* CXTPReportColumns::Find(int itemIndex) const
{
    auto found = std::find_if(
        m_columns.begin(), m_columns.end(), [itemIndex](auto& column) { return column->GetItemIndex() == itemIndex; });
    return found == m_columns.end() ? nullptr : found->get();
}

int CXTPReportColumns::IndexOf(const CXTPReportColumn* column) const
{
    auto found
        = std::find_if(m_columns.begin(), m_columns.end(), [column](auto& other) { return other.get() == column; });
    return found == m_columns.end() ? -1 : static_cast<int>(found - m_columns.begin());
}

int CXTPReportColumns::GetVisibleColumnsCount() const
{
    return static_cast<int>(
        std::count_if(m_columns.begin(), m_columns.end(), [](auto& column) { return column->IsVisible(); }));
}

CXTPReportColumn* CXTPReportColumns::GetVisibleAt(int index) const
{
    for (auto& column : m_columns) {
        // The index counts down on visible columns only. With the first of three hidden, index 1
        // gives the third; a negative or too large index gives null.
        if (column->IsVisible() && index-- == 0)
            return column.get();
    }
    return nullptr;
}

void CXTPReportColumns::ChangeColumnOrder(int position, int itemIndex)
{
    // An unknown item index makes Find return null, for which IndexOf gives -1.
    int from = IndexOf(Find(itemIndex));
    if (from < 0)
        return;
    // The position is the index after the move: in A, B, C, D, moving A to 2 gives B, C, A, D. At
    // least one column exists here, so the clamp bounds are in order.
    position = std::clamp(position, 0, GetCount() - 1);
    auto column = std::move(m_columns[from]);
    m_columns.erase(m_columns.begin() + from);
    m_columns.insert(m_columns.begin() + position, std::move(column));
    if (m_control)
        m_control->AdjustLayout();
}

void CXTPReportColumns::SetSortColumn(CXTPReportColumn* column, BOOL isAscending)
{
    // A null column therefore just ends the sorting. The control is not told here.
    m_sortOrder.clear();
    AddSortColumn(column, isAscending);
}

void CXTPReportColumns::AddSortColumn(CXTPReportColumn* column, BOOL isAscending)
{
    if (column)
        m_sortOrder.push_back({ column, isAscending });
}

void CXTPReportColumns::AddGroupColumn(CXTPReportColumn* column, BOOL isAscending)
{
    if (column)
        m_groupsOrder.push_back({ column, isAscending });
}

int CXTPReportColumns::Layout(int total, bool mayShrink)
{
    int sum = 0, flexible = 0;
    for (auto& column : m_columns) {
        if (!column->IsVisible())
            continue;
        // Starting from the wanted widths keeps repeated layouts from adding up.
        column->m_width = std::max(column->m_wantedWidth, column->m_minimumWidth);
        sum += column->m_width;
        if (column->IsAutoSize())
            flexible += column->m_width;
    }
    // A negative spare means too little room; then the columns shrink only if mayShrink allows it,
    // and the sum may exceed the total.
    int spare = total - sum;
    if (!spare || !flexible || (spare < 0 && !mayShrink))
        return sum;

    // Shared by width; what a limit refuses is left to the next ones.
    for (auto& column : m_columns) {
        // Flexible reaches 0 when only columns of width 0 remain; MulDiv cannot divide by that and
        // would return -1.
        if (!column->IsVisible() || !column->IsAutoSize() || flexible <= 0)
            continue;
        int old = column->m_width;
        // For a total of 400 with flexible columns of 100 and 200 and a fixed one of 50, spare is
        // 50. The first gets MulDiv(50, 100, 300) = 17, the second all of the remaining 33, so
        // rounding loses nothing.
        int width = std::max(column->m_minimumWidth, old + MulDiv(spare, old, flexible));
        if (column->m_maximumWidth)
            width = std::min(width, column->m_maximumWidth);
        column->m_width = width;
        flexible -= old;
        spare -= width - old;
        sum += width - old;
    }
    return sum;
}
