#include "platform/toolkit/report/ReportControl.h"

#include "platform/ctl/scrollbar.h"
#include "platform/toolkit/core/ImageManager.h"
#include "platform/win/control.h"

#include <limits>

IMPLEMENT_DYNCREATE(CXTPReportControl, CWnd)

BEGIN_MESSAGE_MAP(CXTPReportControl, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_RBUTTONUP()
ON_WM_RBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_CANCELMODE()
ON_WM_MOUSEWHEEL()
ON_WM_SETCURSOR()
ON_WM_VSCROLL()
ON_WM_HSCROLL()
ON_WM_KEYDOWN()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_ENABLE()
ON_WM_GETDLGCODE()
END_MESSAGE_MAP()

namespace {

constexpr int ReportWheelRows = 3;
constexpr int LineWidth = 24; // of a horizontal scroll step
constexpr int RowDragStart = 4;
constexpr int MaximumLayouts = 3; // scroll bars come and go by the layout that they change

}

CXTPReportControl::Dispatch::~Dispatch()
{
    if (--m_graveyard->depth == 0)
        std::exchange(m_graveyard->objects, {}).clear();
}

CXTPReportControl::CXTPReportControl()
    : m_paintManager(std::make_unique<CXTPReportPaintManager>())
    , m_header(std::make_unique<CXTPReportHeader>(this, &m_columns))
{
}

CXTPReportControl::~CXTPReportControl()
{
    if (m_hWnd)
        DestroyWindow();
    if (m_images)
        m_images->Release();
}

BOOL CXTPReportControl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", style, rect, parent, id);
}

BOOL CXTPReportControl::PreCreateWindow(CREATESTRUCT& create)
{
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    create.style |= WS_CLIPCHILDREN;
    return CWnd::PreCreateWindow(create);
}

int CXTPReportControl::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    AdjustLayout();
    return 0;
}

void CXTPReportControl::OnDestroy()
{
    m_editor.Cancel();
    CWnd::OnDestroy();
}

void CXTPReportControl::Retire(std::unique_ptr<CObject> object)
{
    if (m_graveyard->depth)
        m_graveyard->objects.push_back(std::move(object));
}

// ---- Rows from records ------------------------------------------------------------------------------------------

std::unique_ptr<CXTPReportRow> CXTPReportControl::MakeRow(CXTPReportRecord* record, int index)
{
    std::unique_ptr<CXTPReportRow> row(CreateRow());
    row->m_control = this;
    row->m_record = record;
    row->m_index = index;
    if (record)
        record->m_row = row.get();
    return row;
}

// Priorities come before values, groups before the sort columns.
std::vector<CXTPReportRecord*> CXTPReportControl::SortRecords(const CXTPReportRecords& records, bool isTopLevel) const
{
    std::vector<CXTPReportRecord*> sorted;
    sorted.reserve(static_cast<std::size_t>(records.GetCount()));
    for (int i = 0; i < records.GetCount(); ++i) {
        auto* record = records.GetAt(i);
        if (record->IsVisible() && !record->IsFiltered())
            sorted.push_back(record);
    }
    std::vector<CXTPReportSortKey> keys;
    if (isTopLevel)
        keys = m_columns.GetGroupsOrder();
    keys.insert(keys.end(), m_columns.GetSortOrder().begin(), m_columns.GetSortOrder().end());
    if (keys.empty())
        return sorted;
    std::stable_sort(sorted.begin(), sorted.end(), [&keys](auto* a, auto* b) {
        for (auto& key : keys) {
            auto* first = a->GetItem(key.column);
            auto* second = b->GetItem(key.column);
            int order = 0;
            if (!first || !second)
                order = (first != nullptr) - (second != nullptr);
            else if (first->GetSortPriority() != second->GetSortPriority())
                order = first->GetSortPriority() < second->GetSortPriority() ? -1 : 1;
            else
                order = first->Compare(key.column, second);
            if (order)
                return key.isAscending ? order < 0 : order > 0;
        }
        return false;
    });
    return sorted;
}

void CXTPReportControl::AddRecordRow(CXTPReportRecord* record, CXTPReportRow* parent, int level, OwnedRows& rows)
{
    auto row = MakeRow(record, -1);
    row->m_parent = parent;
    row->m_level = level;
    if (record->HasChildren()) {
        m_hasChildRows = true;
        BuildRows(*record->GetChilds(), row.get(), row->m_children);
    }
    rows.push_back(std::move(row));
}

void CXTPReportControl::BuildRows(const CXTPReportRecords& records, CXTPReportRow* parent, OwnedRows& rows)
{
    auto sorted = SortRecords(records, !parent);
    rows.reserve(sorted.size());
    if (!parent && !m_columns.GetGroupsOrder().empty()) {
        BuildGroups(sorted, 0, nullptr, "", rows);
        return;
    }
    for (auto* record : sorted)
        AddRecordRow(record, parent, parent ? parent->m_level + 1 : 0, rows);
}

void CXTPReportControl::BuildGroups(std::span<CXTPReportRecord* const> records, std::size_t depth,
    CXTPReportRow* parent, const CString& path, OwnedRows& rows)
{
    if (depth == m_columns.GetGroupsOrder().size()) {
        for (auto* record : records)
            AddRecordRow(record, parent, 0, rows);
        return;
    }
    auto* column = m_columns.GetGroupsOrder()[depth].column;
    auto captionOf = [column](CXTPReportRecord* record) {
        auto* item = record->GetItem(column);
        return item ? item->GetGroupCaption(column) : CString();
    };
    for (std::size_t first = 0; first < records.size();) {
        auto caption = captionOf(records[first]);
        auto end = first + 1;
        while (end < records.size() && captionOf(records[end]) == caption)
            ++end;
        auto group = std::make_unique<CXTPReportGroupRow>();
        group->m_control = this;
        group->m_parent = parent;
        group->m_level = static_cast<int>(depth);
        group->m_column = column;
        group->m_caption = caption;
        group->m_path = path + "\x1F" + caption;
        group->m_isExpanded = !m_foldedGroups.contains(group->m_path);
        BuildGroups(records.subspan(first, end - first), depth + 1, group.get(), group->m_path, group->m_children);
        rows.push_back(std::move(group));
        first = end;
    }
}

void CXTPReportControl::Flatten(const OwnedRows& rows, bool isShown)
{
    for (auto& row : rows) {
        row->m_index = isShown ? static_cast<int>(m_rows.m_flat.size()) : -1;
        if (isShown)
            m_rows.m_flat.push_back(row.get());
        if (!row->m_children.empty())
            Flatten(row->m_children, isShown && row->IsExpanded());
    }
}

void CXTPReportControl::DropRows()
{
    ++m_generation;
    m_rows.m_flat.clear();
    for (auto& row : std::exchange(m_rows.m_top, {}))
        Retire(std::move(row));
    for (auto& [index, row] : std::exchange(m_rows.m_virtual, {}))
        Retire(std::move(row));
    m_visible.clear();
}

void CXTPReportControl::Populate()
{
    if (IsVirtualMode()) {
        ++m_generation;
        m_editor.OnRowsChanged();
        AdjustLayout();
        RedrawControl();
        return;
    }
    // Selection and focus stay with their records.
    std::vector<CXTPReportRecord*> selected;
    for (int i = m_selected.m_indices.GetFirst(); i >= 0; i = m_selected.m_indices.GetNext(i)) {
        if (auto* row = m_rows.GetAt(i); row && row->m_record)
            selected.push_back(row->m_record);
    }
    auto* focusedRow = GetFocusedRow();
    auto* focused = focusedRow ? focusedRow->m_record : nullptr;
    int oldFocus = m_focusedRow;

    DropRows();
    m_hasChildRows = false;
    BuildRows(m_records, nullptr, m_rows.m_top);
    Flatten(m_rows.m_top, true);

    m_selected.m_indices.Clear();
    for (auto* record : selected) {
        if (record->m_row && record->m_row->m_index >= 0)
            m_selected.m_indices.Add(record->m_row->m_index, record->m_row->m_index);
    }
    m_focusedRow = focused && focused->m_row ? focused->m_row->m_index : -1;
    // Keys go on from where the lost record stood.
    if (m_focusedRow < 0 && oldFocus >= 0)
        m_focusedRow = std::min(oldFocus, m_rows.GetCount() - 1);
    m_selectionAnchor = m_focusedRow;
    m_editor.OnRowsChanged();
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::RebuildFlatRows()
{
    if (IsVirtualMode())
        return;
    std::vector<CXTPReportRow*> selected;
    for (int i = m_selected.m_indices.GetFirst(); i >= 0; i = m_selected.m_indices.GetNext(i))
        selected.push_back(m_rows.GetAt(i));
    auto* focused = GetFocusedRow();
    for (auto& row : m_rows.m_flat) {
        if (auto* group = dynamic_cast<CXTPReportGroupRow*>(row); !group)
            continue;
        else if (group->m_isExpanded)
            m_foldedGroups.erase(group->m_path);
        else
            m_foldedGroups.insert(group->m_path);
    }
    m_rows.m_flat.clear();
    m_visible.clear();
    Flatten(m_rows.m_top, true);

    m_selected.m_indices.Clear();
    for (auto* row : selected) {
        if (row && row->m_index >= 0)
            m_selected.m_indices.Add(row->m_index, row->m_index);
    }
    while (focused && focused->m_index < 0)
        focused = focused->m_parent;
    m_focusedRow = m_selectionAnchor = focused ? focused->m_index : -1;
    m_editor.OnRowsChanged();
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::SetVirtualMode(CXTPReportRecord* record, int count)
{
    bool wasVirtual = IsVirtualMode();
    if (record != m_virtualRecord.get()) {
        m_editor.Cancel();
        DropRows();
        if (m_virtualRecord)
            Retire(std::move(m_virtualRecord));
        m_virtualRecord.reset(record);
    }
    m_rows.m_virtualCount = record ? std::max(0, count) : -1;
    while (!m_rows.m_virtual.empty() && m_rows.m_virtual.rbegin()->first >= m_rows.m_virtualCount)
        Retire(std::move(m_rows.m_virtual.extract(std::prev(m_rows.m_virtual.end())).mapped()));
    if (!record || !wasVirtual) {
        m_selected.m_indices.Clear();
        m_focusedRow = m_selectionAnchor = -1;
    } else {
        m_selected.m_indices.Remove(count, std::numeric_limits<int>::max() - 1);
        m_focusedRow = std::min(m_focusedRow, count - 1);
    }
    if (!record) {
        Populate();
        return;
    }
    AdjustLayout();
    RedrawControl();
}

// A scroll through a long list would leave a row behind for each that was seen.
void CXTPReportControl::ForgetUnseenVirtualRows()
{
    if (m_graveyard->depth || m_rows.m_virtual.size() < 4 * m_visible.size() + 64)
        return;
    int first = m_visible.empty() ? 0 : m_visible.front().index;
    int last = m_visible.empty() ? -1 : m_visible.back().index;
    std::erase_if(m_rows.m_virtual, [=](auto& entry) { return entry.first < first || entry.first > last; });
}

void CXTPReportControl::SetAllExpanded(BOOL on)
{
    std::vector<const OwnedRows*> open { &m_rows.m_top };
    while (!open.empty()) {
        auto* rows = open.back();
        open.pop_back();
        for (auto& row : *rows) {
            if (auto* group = dynamic_cast<CXTPReportGroupRow*>(row.get()))
                group->m_isExpanded = on;
            else if (row->m_record)
                row->m_record->SetExpanded(on);
            if (!row->m_children.empty())
                open.push_back(&row->m_children);
        }
    }
    RebuildFlatRows();
}

void CXTPReportControl::ApplySortOrder(CXTPReportColumn* column)
{
    if (IsVirtualMode())
        RedrawControl();
    else
        Populate();
    NotifyItem(XTP_NM_REPORT_SORTORDERCHANGED, nullptr, nullptr, column);
}

// ---- Layout -----------------------------------------------------------------------------------------------------

void CXTPReportControl::EndUpdate()
{
    if (m_updateDepth == 0 || --m_updateDepth > 0)
        return;
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::RedrawControl()
{
    if (m_hWnd && !m_updateDepth)
        Invalidate(FALSE);
}

void CXTPReportControl::RedrawRow(int index)
{
    if (CRect rect = FindRowRect(index); !rect.IsRectEmpty() && !m_updateDepth)
        InvalidateRect(rect, FALSE);
}

void CXTPReportControl::AdjustLayout()
{
    if (!m_hWnd || m_updateDepth)
        return;
    m_needsLayout = true;
    if (m_isLayingOut)
        return;
    m_isLayingOut = true;
    for (int i = 0; i < MaximumLayouts && std::exchange(m_needsLayout, false); ++i)
        LayOutOnce();
    m_isLayingOut = false;
    m_editor.Place();
    ForgetUnseenVirtualRows();
}

void CXTPReportControl::LayOutOnce()
{
    CRect client;
    GetClientRect(client);
    CClientDC dc(nullptr);
    int headerHeight = m_showsHeader ? m_header->GetHeight(&dc, client.Width()) : 0;
    int footerHeight = m_showsFooter ? m_paintManager->GetFooterHeight(this, &dc, client.Width()) : 0;
    m_headerRect = { client.left, client.top, client.right, client.top + headerHeight };
    m_footerRect = { client.left, std::max<int>(m_headerRect.bottom, client.bottom - footerHeight), client.right,
        client.bottom };
    m_rowsRect = { client.left, m_headerRect.bottom, client.right, m_footerRect.top };

    m_columnsWidth = m_columns.Layout(client.Width(), !m_hasHorizontalScroll);
    m_scrollX = std::clamp(m_scrollX, 0, std::max(0, m_columnsWidth - client.Width()));
    m_header->AdjustLayout({ client.left - m_scrollX, m_headerRect.top,
        std::max<int>(client.right, client.left - m_scrollX + m_columnsWidth), m_headerRect.bottom });

    int lastTop = FindLastTopRow(dc);
    m_topRow = std::clamp(m_topRow, 0, lastTop);
    PlaceRows(dc);
    UpdateScrollBars(lastTop);
}

// The top row with which the last page is full.
int CXTPReportControl::FindLastTopRow(CDC& dc)
{
    int room = m_rowsRect.Height();
    int index = m_rows.GetCount();
    while (index > 0) {
        room -= m_rows.GetAt(index - 1)->GetHeight(&dc, m_rowsRect.Width());
        if (room < 0)
            break;
        --index;
    }
    return std::min(index, std::max(0, m_rows.GetCount() - 1));
}

void CXTPReportControl::PlaceRows(CDC& dc)
{
    m_visible.clear();
    m_fullRows = 0;
    int y = m_rowsRect.top;
    for (int i = m_topRow; i < m_rows.GetCount() && y < m_rowsRect.bottom; ++i) {
        int height = std::max(1, m_rows.GetAt(i)->GetHeight(&dc, m_rowsRect.Width()));
        m_visible.push_back({ i, y, height });
        y += height;
        m_fullRows += y <= m_rowsRect.bottom;
    }
}

void CXTPReportControl::UpdateScrollBars(int lastTopRow)
{
    int page = GetPageRows();
    SCROLLINFO rows { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMin = 0,
        .nMax = lastTopRow + page - 1,
        .nPage = static_cast<UINT>(page),
        .nPos = m_topRow };
    if (lastTopRow == 0)
        rows.nMax = 0, rows.nPage = 1;
    SetScrollInfo(SB_VERT, &rows);
    if (!m_hWnd || m_needsLayout)
        return;
    int width = m_rowsRect.Width();
    bool isScrollable = m_hasHorizontalScroll && m_columnsWidth > width && width > 0;
    SCROLLINFO columns { .fMask = SIF_RANGE | SIF_PAGE | SIF_POS,
        .nMin = 0,
        .nMax = isScrollable ? m_columnsWidth - 1 : 0,
        .nPage = isScrollable ? static_cast<UINT>(width) : 1,
        .nPos = m_scrollX };
    SetScrollInfo(SB_HORZ, &columns);
}

void CXTPReportControl::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    if (!width || !height)
        return;
    AdjustLayout();
    RedrawControl();
}

CRect CXTPReportControl::FindRowRect(int index) const
{
    if (m_visible.empty() || index < m_visible.front().index || index > m_visible.back().index)
        return {};
    auto& row = m_visible[index - m_visible.front().index];
    return { m_rowsRect.left, row.top, m_rowsRect.right, row.top + row.height };
}

CXTPReportColumn* CXTPReportControl::GetTreeColumn() const
{
    for (int i = 0; m_hasChildRows && i < m_columns.GetCount(); ++i) {
        if (auto* column = m_columns.GetAt(i); column->IsVisible())
            return column;
    }
    return nullptr;
}

CXTPReportRow* CXTPReportControl::HitTest(CPoint point)
{
    if (!m_rowsRect.PtInRect(point))
        return nullptr;
    for (auto& row : m_visible) {
        if (point.y >= row.top && point.y < row.top + row.height) {
            auto* found = m_rows.GetAt(row.index);
            // Its record may have gone since the last Populate.
            return found && (found->IsGroupRow() || found->GetRecord()) ? found : nullptr;
        }
    }
    return nullptr;
}

// ---- Scrolling --------------------------------------------------------------------------------------------------

void CXTPReportControl::SetTopRow(int index)
{
    if (!m_hWnd || m_updateDepth) {
        m_topRow = std::max(0, index);
        return;
    }
    CClientDC dc(nullptr);
    int lastTop = FindLastTopRow(dc);
    index = std::clamp(index, 0, lastTop);
    if (index == m_topRow)
        return;
    m_editor.Commit();
    int old = std::exchange(m_topRow, index);
    auto before = m_visible;
    PlaceRows(dc);
    UpdateScrollBars(lastTop);
    ForgetUnseenVirtualRows();

    // What stays in sight is copied, so that a step costs no more than the rows that came.
    auto topOf = [](const std::vector<VisibleRow>& rows, int row) -> std::optional<int> {
        if (rows.empty() || row < rows.front().index || row > rows.back().index)
            return {};
        return rows[row - rows.front().index].top;
    };
    auto from = topOf(before, std::max(old, index)), to = topOf(m_visible, std::max(old, index));
    if (from && to)
        ScrollWindow(0, *to - *from, m_rowsRect, m_rowsRect);
    else
        InvalidateRect(m_rowsRect, FALSE);
}

void CXTPReportControl::EnsureVisible(CXTPReportRow* row)
{
    if (row)
        EnsureVisible(row->GetIndex());
}

void CXTPReportControl::EnsureVisible(int index)
{
    if (index < 0 || index >= m_rows.GetCount() || m_visible.empty())
        return;
    if (index < m_topRow) {
        SetTopRow(index);
        return;
    }
    CRect rect = FindRowRect(index);
    if (!rect.IsRectEmpty() && (rect.bottom <= m_rowsRect.bottom || index == m_topRow))
        return;
    // The first top row with which it fits as the last one.
    CClientDC dc(nullptr);
    int top = index;
    int room = m_rowsRect.Height() - m_rows.GetAt(index)->GetHeight(&dc, m_rowsRect.Width());
    while (top > 0) {
        room -= m_rows.GetAt(top - 1)->GetHeight(&dc, m_rowsRect.Width());
        if (room < 0)
            break;
        --top;
    }
    SetTopRow(top);
}

void CXTPReportControl::ScrollColumnsTo(int x)
{
    x = std::clamp(x, 0, std::max(0, m_columnsWidth - m_rowsRect.Width()));
    if (x == m_scrollX)
        return;
    m_editor.Commit();
    m_scrollX = x;
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    SCROLLINFO info;
    switch (code) {
    case SB_LINEUP:
        SetTopRow(m_topRow - 1);
        break;
    case SB_LINEDOWN:
        SetTopRow(m_topRow + 1);
        break;
    case SB_PAGEUP:
        SetTopRow(m_topRow - GetPageRows());
        break;
    case SB_PAGEDOWN:
        SetTopRow(m_topRow + GetPageRows());
        break;
    case SB_TOP:
        SetTopRow(0);
        break;
    case SB_BOTTOM:
        SetTopRow(m_rows.GetCount() - 1);
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        // The message has only 16 bits for it.
        SetTopRow(GetScrollInfo(SB_VERT, &info, SIF_TRACKPOS) ? info.nTrackPos : static_cast<int>(position));
        break;
    }
}

void CXTPReportControl::OnHScroll(UINT code, UINT position, CScrollBar* bar)
{
    SCROLLINFO info;
    switch (code) {
    case SB_LINELEFT:
        ScrollColumnsTo(m_scrollX - LineWidth);
        break;
    case SB_LINERIGHT:
        ScrollColumnsTo(m_scrollX + LineWidth);
        break;
    case SB_PAGELEFT:
        ScrollColumnsTo(m_scrollX - m_rowsRect.Width());
        break;
    case SB_PAGERIGHT:
        ScrollColumnsTo(m_scrollX + m_rowsRect.Width());
        break;
    case SB_LEFT:
        ScrollColumnsTo(0);
        break;
    case SB_RIGHT:
        ScrollColumnsTo(m_columnsWidth);
        break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        ScrollColumnsTo(GetScrollInfo(SB_HORZ, &info, SIF_TRACKPOS) ? info.nTrackPos : static_cast<int>(position));
        break;
    }
}

BOOL CXTPReportControl::OnMouseWheel(UINT flags, short delta, CPoint point)
{
    if (m_rows.GetCount() <= m_fullRows)
        return CWnd::OnMouseWheel(flags, delta, point);
    SetTopRow(m_topRow - delta / 120 * ReportWheelRows);
    return TRUE;
}

// ---- Selection --------------------------------------------------------------------------------------------------

void CXTPReportControl::SelectRows(int first, int last, bool isSelected)
{
    first = std::max(first, 0);
    last = std::min(last, m_rows.GetCount() - 1);
    if (first > last)
        return;
    auto old = m_selected.m_indices;
    if (isSelected && m_isSingleSelection) {
        m_selected.m_indices.Clear();
        last = first;
    }
    if (isSelected)
        m_selected.m_indices.Add(first, last);
    else
        m_selected.m_indices.Remove(first, last);
    if (m_selected.m_indices == old)
        return;
    for (auto& row : m_visible) {
        if (old.Contains(row.index) != m_selected.Contains(row.index))
            RedrawRow(row.index);
    }
}

void CXTPReportControl::SetFocusedRow(int index, bool selects)
{
    if (index >= m_rows.GetCount())
        return;
    int old = std::exchange(m_focusedRow, std::max(index, -1));
    m_selectionAnchor = m_focusedRow;
    RedrawRow(old);
    RedrawRow(m_focusedRow);
    if (!selects)
        return;
    if (m_focusedRow < 0) {
        m_selected.Clear();
        return;
    }
    SelectRows(0, m_focusedRow - 1, false);
    SelectRows(m_focusedRow + 1, m_rows.GetCount() - 1, false);
    SelectRows(m_focusedRow, m_focusedRow);
    EnsureVisible(m_focusedRow);
}

void CXTPReportControl::SelectByClick(int index, UINT flags)
{
    bool isToggle = (flags & MK_CONTROL) && !m_isSingleSelection;
    bool isRange = (flags & MK_SHIFT) && !m_isSingleSelection && m_selectionAnchor >= 0;
    if (!isToggle && !isRange) {
        SetFocusedRow(index);
        return;
    }
    int anchor = m_selectionAnchor;
    SetFocusedRow(index, false);
    if (isToggle)
        SelectRows(index, index, !m_selected.Contains(index));
    else {
        m_selectionAnchor = anchor;
        auto [first, last] = std::minmax(anchor, index);
        SelectRows(0, first - 1, false);
        SelectRows(last + 1, m_rows.GetCount() - 1, false);
        SelectRows(first, last);
    }
    EnsureVisible(index);
}

void CXTPReportControl::MoveFocus(int index, bool extends)
{
    if (int last = m_rows.GetCount() - 1; last >= 0)
        SelectByClick(std::clamp(index, 0, last), extends ? MK_SHIFT : 0);
}

// ---- Notifications ----------------------------------------------------------------------------------------------

LRESULT CXTPReportControl::NotifyItem(UINT code, XTP_NM_REPORTRECORDITEM& notification)
{
    if (!m_hWnd)
        return 0;
    Dispatch dispatch(*this);
    return NotifyParent(m_hWnd, notification.hdr, code);
}

LRESULT CXTPReportControl::NotifyItem(
    UINT code, CXTPReportRow* row, CXTPReportRecordItem* item, CXTPReportColumn* column, CPoint point, int hyperlink)
{
    XTP_NM_REPORTRECORDITEM notification {
        .row = row, .item = item, .column = column, .hyperlink = hyperlink, .pt = point
    };
    return NotifyItem(code, notification);
}

void CXTPReportControl::NotifyItemMetrics(XTP_REPORTRECORDITEM_DRAWARGS& args, XTP_REPORTRECORDITEM_METRICS& metrics)
{
    XTP_NM_REPORTITEMMETRICS notification { .args = &args, .metrics = &metrics };
    NotifyParent(m_hWnd, notification.hdr, XTP_NM_REPORT_GETITEMMETRICS);
}

// ---- The mouse --------------------------------------------------------------------------------------------------

CXTPReportControl::Cell CXTPReportControl::FindCell(CPoint point)
{
    Cell cell;
    cell.row = HitTest(point);
    if (!cell.row)
        return cell;
    cell.item = cell.row->HitTest(point, &cell.rect, &cell.column);
    if (cell.item)
        cell.hyperlink = cell.item->HitTestHyperlink(point);
    return cell;
}

bool CXTPReportControl::ToggleExpansion(const Cell& cell, CPoint point)
{
    if (!cell.row->HasChildren())
        return false;
    CRect box;
    if (cell.row->IsGroupRow()) {
        CRect row = cell.row->GetRect();
        box = { row.left, row.top, row.left + (cell.row->GetLevel() + 1) * m_paintManager->m_treeIndent + 2,
            row.bottom };
    } else if (cell.row->GetIndent(cell.column))
        box = cell.row->GetExpandBoxRect(cell.rect);
    if (!box.PtInRect(point))
        return false;
    cell.row->SetExpanded(!cell.row->IsExpanded());
    return true;
}

bool CXTPReportControl::ToggleCheck(const Cell& cell, CPoint point)
{
    if (!cell.item || !cell.item->IsCheckboxShown() || !cell.item->IsEditable())
        return false;
    CRect place = cell.rect;
    place.left += cell.row->GetIndent(cell.column);
    // A box alone in its cell is hit anywhere.
    if (!cell.item->GetCaption(cell.column).IsEmpty()
        && !cell.item->GetCheckBoxRect(place, cell.column).PtInRect(point))
        return false;
    cell.item->SetChecked(!cell.item->IsChecked());
    RedrawRow(cell.row->GetIndex());
    NotifyItem(XTP_NM_REPORT_CHECKED, cell.row, cell.item, cell.column, point);
    return true;
}

// Each step may end in a handler that builds the rows anew or ends the window.
void CXTPReportControl::ClickCell(const Cell& cell, CPoint point, UINT flags)
{
    Dispatch dispatch(*this);
    WindowGuard alive(this);
    int generation = m_generation;
    auto isCurrent = [&] { return alive && generation == m_generation; };

    if (ToggleExpansion(cell, point))
        return;
    BOOL isTaken = FALSE;
    if (cell.item) {
        XTP_REPORTRECORDITEM_CLICKARGS args { { this, cell.row, cell.column, cell.item, cell.rect }, point,
            cell.hyperlink };
        isTaken = cell.item->OnClick(&args);
        if (isCurrent() && !isTaken)
            isTaken = ToggleCheck(cell, point);
        if (isCurrent() && !isTaken && cell.hyperlink >= 0) {
            NotifyItem(XTP_NM_REPORT_HYPERLINK, cell.row, cell.item, cell.column, point, cell.hyperlink);
            isTaken = true;
        }
    }
    if (isCurrent())
        NotifyItem(NM_CLICK, cell.row, cell.item, cell.column, point, cell.hyperlink);
    if (isCurrent() && !isTaken && !(flags & (MK_CONTROL | MK_SHIFT)))
        EditItem(cell.row, cell.column);
}

void CXTPReportControl::OnLButtonDown(UINT flags, CPoint point)
{
    WindowGuard alive(this);
    if (::GetFocus() != m_hWnd)
        SetFocus();
    if (!alive)
        return;
    m_pressedAt = point;
    m_pressedRow = -1;
    m_narrowsOnRelease = false;
    if (m_headerRect.PtInRect(point)) {
        m_header->OnLButtonDown(point);
        return;
    }
    auto cell = FindCell(point);
    if (!cell.row) {
        if (m_rowsRect.PtInRect(point) && !(flags & (MK_CONTROL | MK_SHIFT)))
            m_selected.Clear();
        return;
    }
    m_pressedRow = cell.row->GetIndex();
    m_focusedColumn = cell.column;
    if (m_allowsRowDrag && m_selected.Contains(m_pressedRow) && m_selected.GetCount() > 1
        && !(flags & (MK_CONTROL | MK_SHIFT)))
        m_narrowsOnRelease = true;
    else
        SelectByClick(m_pressedRow, flags);
    if (alive)
        SetCapture();
}

void CXTPReportControl::OnLButtonUp(UINT flags, CPoint point)
{
    int pressed = std::exchange(m_pressedRow, -1);
    if (m_header->IsTracking()) {
        auto* column = m_header->GetPressedColumn();
        WindowGuard alive(this);
        m_header->OnLButtonUp(point);
        if (alive && column && m_columns.IndexOf(column) >= 0 && m_header->HitTest(point) == column)
            NotifyItem(NM_CLICK, nullptr, nullptr, column, point);
        return;
    }
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    if (std::exchange(m_isDraggingRows, false)) {
        DropDraggedRows();
        return;
    }
    if (pressed < 0)
        return;
    if (std::exchange(m_narrowsOnRelease, false))
        SetFocusedRow(pressed);
    auto cell = FindCell(point);
    if (cell.row && cell.row->GetIndex() == pressed)
        ClickCell(cell, point, flags);
}

void CXTPReportControl::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (m_headerRect.PtInRect(point)) {
        // The border of a column: as wide as what stands in it.
        if (auto* column = m_header->HitTestBorder(point)) {
            int width = column->GetMinWidth();
            for (auto& row : m_visible)
                CalcMaxItemWidth(column, m_rows.GetAt(row.index)->GetRecord(), width);
            column->SetAutoSize(FALSE);
            column->SetWidth(width);
            return;
        }
        m_header->OnLButtonDown(point);
        return;
    }
    auto cell = FindCell(point);
    if (!cell.row) {
        NotifyItem(NM_DBLCLK, nullptr, nullptr, nullptr, point);
        return;
    }
    Dispatch dispatch(*this);
    WindowGuard alive(this);
    int generation = m_generation;
    if (cell.row->IsGroupRow()) {
        cell.row->SetExpanded(!cell.row->IsExpanded());
        return;
    }
    if (cell.item) {
        XTP_REPORTRECORDITEM_CLICKARGS args { { this, cell.row, cell.column, cell.item, cell.rect }, point,
            cell.hyperlink };
        cell.item->OnDblClick(&args);
    }
    if (alive && generation == m_generation)
        NotifyItem(NM_DBLCLK, cell.row, cell.item, cell.column, point, cell.hyperlink);
}

void CXTPReportControl::OnRButtonDown(UINT, CPoint point)
{
    WindowGuard alive(this);
    if (::GetFocus() != m_hWnd)
        SetFocus();
    if (!alive)
        return;
    auto cell = FindCell(point);
    if (cell.row && !cell.row->IsSelected())
        SetFocusedRow(cell.row->GetIndex());
    if (cell.row)
        m_focusedColumn = cell.column;
}

void CXTPReportControl::OnRButtonUp(UINT flags, CPoint point)
{
    WindowGuard alive(this);
    auto cell = FindCell(point);
    auto* column = m_headerRect.PtInRect(point) ? m_header->HitTest(point) : cell.column;
    // Answered: the receiver showed its menu.
    if (!NotifyItem(NM_RCLICK, cell.row, cell.item, column, point, cell.hyperlink) && alive)
        CWnd::OnRButtonUp(flags, point);
}

void CXTPReportControl::OnRButtonDblClk(UINT, CPoint point)
{
    auto cell = FindCell(point);
    NotifyItem(NM_RDBLCLK, cell.row, cell.item, cell.column, point, cell.hyperlink);
}

void CXTPReportControl::OnMouseMove(UINT flags, CPoint point)
{
    if (!std::exchange(m_isTrackingMouse, true)) {
        TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
        ::TrackMouseEvent(&track);
    }
    if (m_header->IsTracking()) {
        m_header->OnMouseMove(point);
        return;
    }
    m_header->SetHotColumn(
        m_headerRect.PtInRect(point) && ::GetCapture() != m_hWnd ? m_header->HitTest(point) : nullptr);
    if (m_isDraggingRows
        || (m_pressedRow >= 0 && m_allowsRowDrag && !IsVirtualMode()
            && std::abs(point.y - m_pressedAt.y) > RowDragStart)) {
        TrackRowDrag(point);
        return;
    }
    if (auto cell = FindCell(point); cell.item) {
        Dispatch dispatch(*this);
        XTP_REPORTRECORDITEM_CLICKARGS args { { this, cell.row, cell.column, cell.item, cell.rect }, point,
            cell.hyperlink };
        cell.item->OnMouseMove(flags, point, &args);
    }
}

void CXTPReportControl::OnMouseLeave()
{
    m_isTrackingMouse = false;
    m_header->SetHotColumn(nullptr);
}

void CXTPReportControl::OnCancelMode()
{
    m_header->OnCancelMode();
    m_pressedRow = -1;
    if (std::exchange(m_isDraggingRows, false))
        RedrawControl();
    CWnd::OnCancelMode();
}

BOOL CXTPReportControl::OnSetCursor(CWnd* window, UINT hit, UINT message)
{
    if (window == this && hit == HTCLIENT) {
        CPoint point;
        ::GetCursorPos(&point);
        ScreenToClient(&point);
        UINT cursor = 0;
        if (m_headerRect.PtInRect(point))
            cursor = m_header->HitTestBorder(point) ? IDC_SIZEWE : 0;
        else if (FindCell(point).hyperlink >= 0)
            cursor = IDC_HAND;
        if (cursor) {
            ::SetCursor(LoadCursor(cursor));
            return TRUE;
        }
    }
    return CWnd::OnSetCursor(window, hit, message);
}

// ---- Dragging rows ----------------------------------------------------------------------------------------------

void CXTPReportControl::TrackRowDrag(CPoint point)
{
    m_isDraggingRows = true;
    if (point.y < m_rowsRect.top)
        SetTopRow(m_topRow - 1);
    else if (point.y >= m_rowsRect.bottom)
        SetTopRow(m_topRow + 1);
    int drop = m_rows.GetCount();
    for (auto& row : m_visible) {
        if (point.y < row.top + row.height / 2) {
            drop = row.index;
            break;
        }
    }
    if (std::exchange(m_dropRow, drop) != drop)
        RedrawControl();
}

void CXTPReportControl::DropDraggedRows()
{
    int drop = std::exchange(m_dropRow, -1);
    RedrawControl();
    std::vector<CXTPReportRecord*> moved;
    for (int i = 0; i < m_selected.GetCount(); ++i) {
        if (auto* row = m_selected.GetAt(i); row && row->m_record)
            moved.push_back(row->m_record);
    }
    if (moved.empty() || drop < 0)
        return;
    auto* records = moved.front()->GetRecords();
    auto* before = m_rows.GetAt(drop);
    // Below the last row of the same list, when there is none of it at that place.
    int position = before && before->m_record && before->m_record->GetRecords() == records
        ? before->m_record->GetIndex()
        : drop ? records->GetCount()
               : 0;
    records->Move(position, moved);
    Populate();
}

// ---- Keys and focus ---------------------------------------------------------------------------------------------

void CXTPReportControl::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    WindowGuard alive(this);
    auto* row = GetFocusedRow();
    auto* column = GetFocusedColumn();
    auto* record = row ? row->GetRecord() : nullptr;
    XTP_NM_REPORTRECORDITEM notification {
        .row = row, .item = record ? record->GetItem(column) : nullptr, .column = column, .key = key
    };
    NotifyItem(NM_KEYDOWN, notification);
    if (!alive || !notification.key)
        return;
    row = GetFocusedRow();
    bool extends = ::GetKeyState(VK_SHIFT) < 0;
    bool hasControl = ::GetKeyState(VK_CONTROL) < 0;
    switch (notification.key) {
    case VK_UP:
        MoveFocus(m_focusedRow - 1, extends);
        break;
    case VK_DOWN:
        MoveFocus(m_focusedRow + 1, extends);
        break;
    case VK_PRIOR:
        MoveFocus(m_focusedRow - GetPageRows(), extends);
        break;
    case VK_NEXT:
        MoveFocus(m_focusedRow + GetPageRows(), extends);
        break;
    case VK_HOME:
        MoveFocus(0, extends);
        break;
    case VK_END:
        MoveFocus(m_rows.GetCount() - 1, extends);
        break;
    case VK_LEFT:
    case VK_RIGHT:
        if (row && row->HasChildren() && row->IsExpanded() != (notification.key == VK_RIGHT))
            row->SetExpanded(notification.key == VK_RIGHT);
        else
            ScrollColumnsTo(m_scrollX + (notification.key == VK_RIGHT ? LineWidth : -LineWidth));
        break;
    case VK_SPACE:
        if (row && row->GetRecord() && !row->IsGroupRow()) {
            for (int i = 0; i < m_columns.GetCount(); ++i) {
                auto* item = row->GetRecord()->GetItem(m_columns.GetAt(i));
                if (!item || !m_columns.GetAt(i)->IsVisible() || !item->IsCheckboxShown())
                    continue;
                Cell cell {
                    .row = row, .item = item, .column = m_columns.GetAt(i), .rect = row->GetItemRect(m_columns.GetAt(i))
                };
                CRect place = cell.rect;
                place.left += row->GetIndent(cell.column);
                ToggleCheck(cell, item->GetCheckBoxRect(place, cell.column).CenterPoint());
                break;
            }
        }
        break;
    case VK_F2:
        EditItem(row, column);
        break;
    case 'A':
        if (hasControl && !m_isSingleSelection)
            SelectRows(0, m_rows.GetCount() - 1);
        break;
    default:
        CWnd::OnKeyDown(key, repeat, flags);
    }
}

UINT CXTPReportControl::OnGetDlgCode()
{
    return DLGC_WANTARROWS;
}

void CXTPReportControl::OnSetFocus(CWnd* old)
{
    CWnd::OnSetFocus(old);
    RedrawRow(m_focusedRow);
}

void CXTPReportControl::OnKillFocus(CWnd* next)
{
    CWnd::OnKillFocus(next);
    RedrawRow(m_focusedRow);
}

void CXTPReportControl::OnEnable(BOOL isEnabled)
{
    CWnd::OnEnable(isEnabled);
    RedrawControl();
}

BOOL CXTPReportControl::PreTranslateMessage(MSG* message)
{
    return m_editor.OnKey(*message) || CWnd::PreTranslateMessage(message);
}

// ---- Editing ----------------------------------------------------------------------------------------------------

BOOL CXTPReportControl::EditItem(CXTPReportRow* row, CXTPReportColumn* column)
{
    auto* record = row ? row->GetRecord() : nullptr;
    if (!m_allowsEdit || !record || !column || !column->IsEditable() || !record->IsEditable())
        return FALSE;
    EnsureVisible(row);
    XTP_REPORTRECORDITEM_ARGS args { this, row, column, record->GetItem(column), row->GetItemRect(column) };
    if (!args.item || !args.item->IsEditable() || args.item->IsCheckboxShown() || args.rect.IsRectEmpty())
        return FALSE;
    Dispatch dispatch(*this);
    args.item->OnBeginEdit(&args);
    return m_editor.IsOpen();
}

BOOL CXTPReportControl::OnCommand(WPARAM wParam, LPARAM lParam)
{
    auto* editor = m_editor.GetWindow();
    if (lParam && editor && editor->m_hWnd == reinterpret_cast<HWND>(lParam)) {
        m_editor.OnNotification(HIWORD(wParam));
        return TRUE;
    }
    return CWnd::OnCommand(wParam, lParam);
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void CXTPReportControl::OnPaint()
{
    CPaintDC dc(this);
    if (!m_updateDepth)
        OnDraw(&dc);
}

LRESULT CXTPReportControl::OnPrintClient(WPARAM wParam, LPARAM)
{
    if (auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam)); dc)
        OnDraw(dc);
    return 0;
}

void CXTPReportControl::DrawRows(CDC* dc, const CRect& clip)
{
    auto saved = dc->SaveDC();
    dc->IntersectClipRect(m_rowsRect);
    int bottom = m_rowsRect.top;
    for (auto& place : m_visible) {
        CRect rect { m_rowsRect.left, place.top, m_rowsRect.right, place.top + place.height };
        bottom = rect.bottom;
        if (rect.bottom <= clip.top || rect.top >= clip.bottom)
            continue;
        auto* row = m_rows.GetAt(place.index);
        if (row && (row->IsGroupRow() || row->GetRecord()))
            row->Draw(dc, rect);
        else
            dc->FillSolidRect(rect, m_paintManager->GetControlBackColor(this));
    }
    if (bottom < m_rowsRect.bottom)
        dc->FillSolidRect(m_rowsRect.left, bottom, m_rowsRect.Width(), m_rowsRect.bottom - bottom,
            m_paintManager->GetControlBackColor(this));
    if (m_rows.GetCount() == 0)
        m_paintManager->DrawNoItems(dc, m_rowsRect);
    if (m_isDraggingRows) {
        CRect next = FindRowRect(m_dropRow);
        dc->FillSolidRect(m_rowsRect.left,
            (next.IsRectEmpty() ? std::min<int>(bottom, m_rowsRect.bottom) : next.top) - 1, m_rowsRect.Width(), 2,
            m_paintManager->m_highlightColor);
    }
    dc->RestoreDC(saved);
}

void CXTPReportControl::OnDraw(CDC* dc)
{
    CRect clip;
    dc->GetClipBox(clip);
    CRect part;
    if (part.IntersectRect(clip, m_headerRect))
        m_header->Draw(dc, m_headerRect);
    if (part.IntersectRect(clip, m_rowsRect))
        DrawRows(dc, clip);
    if (part.IntersectRect(clip, m_footerRect))
        m_paintManager->FillFooter(dc, m_footerRect);
}

void CXTPReportControl::CalcMaxItemWidth(CXTPReportColumn* column, CXTPReportRecord* record, int& width)
{
    auto* item = record && column ? record->GetItem(column) : nullptr;
    if (!item)
        return;
    constexpr int Margins = 10;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, m_paintManager->GetTextFont());
    width = std::max<int>(width, dc.GetTextExtent(item->GetCaption(column)).cx + Margins);
}

INT_PTR CXTPReportControl::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    auto& self = const_cast<CXTPReportControl&>(*this);
    constexpr int ColumnsPerRow = 1000; // tool ids
    if (m_headerRect.PtInRect(point)) {
        auto* column = m_header->HitTest(point);
        if (!column)
            return -1;
        CString text = column->GetTooltip();
        if (text.IsEmpty()) {
            CClientDC dc(nullptr);
            CContextObjHandler font(&dc, m_paintManager->GetCaptionFont());
            if (dc.GetTextExtent(column->GetCaption()).cx > column->GetWidth() - 8)
                text = column->GetCaption();
        }
        if (text.IsEmpty())
            return -1;
        CXTPToolTipContext::FillInToolInfo(info, this, column->GetRect(), column->GetIndex() + 1, text);
        return column->GetIndex() + 1;
    }
    auto cell = self.FindCell(point);
    if (!cell.item)
        return -1;
    CString text = cell.item->GetTooltip();
    if (text.IsEmpty()) {
        int width = 0;
        self.CalcMaxItemWidth(cell.column, cell.row->GetRecord(), width);
        if (width > cell.rect.Width())
            text = cell.item->GetCaption(cell.column);
    }
    if (text.IsEmpty())
        return -1;
    INT_PTR id = static_cast<INT_PTR>(cell.row->GetIndex() + 1) * ColumnsPerRow + cell.column->GetIndex();
    CXTPToolTipContext::FillInToolInfo(info, this, cell.rect, id, text);
    return id;
}

// ---- Parts and settings -----------------------------------------------------------------------------------------

void CXTPReportControl::SetPaintManager(CXTPReportPaintManager* manager)
{
    if (manager == m_paintManager.get())
        return;
    m_paintManager.reset(manager ? manager : new CXTPReportPaintManager);
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::SetReportHeader(CXTPReportHeader* header)
{
    if (header == m_header.get())
        return;
    if (header)
        m_header.reset(header);
    else
        m_header = std::make_unique<CXTPReportHeader>(this, &m_columns);
    AdjustLayout();
    RedrawControl();
}

CXTPImageManager* CXTPReportControl::GetImageManager() const
{
    return m_images ? m_images : XTPImageManager();
}

void CXTPReportControl::SetImageManager(CXTPImageManager* images)
{
    if (images)
        images->AddRef();
    if (auto* old = std::exchange(m_images, images))
        old->Release();
    RedrawControl();
}

void CXTPReportControl::ShowHeader(BOOL show)
{
    m_showsHeader = show;
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::ShowFooter(BOOL show)
{
    m_showsFooter = show;
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::SetGridStyle(BOOL isVertical, int style)
{
    (isVertical ? m_verticalGrid : m_horizontalGrid) = style;
    RedrawControl();
}

void CXTPReportControl::EnablePreviewMode(BOOL on, int maximumLines)
{
    m_isPreviewMode = on;
    m_paintManager->m_maximumPreviewLines = maximumLines;
    AdjustLayout();
    RedrawControl();
}

void CXTPReportControl::ShowHorizontalScrollBar(BOOL on)
{
    m_hasHorizontalScroll = on;
    AdjustLayout();
    RedrawControl();
}
