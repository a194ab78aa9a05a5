/*
 * Sets up the columns of a quote grid, holds a copy of the pane's rows and moves a cursor that
 * stops only on rows of the list. Titles, fonts and the data buffer belong to the pane and are
 * asked for anew when needed, so they can change or be missing between calls. A row becomes an
 * entry by adding m_topRow; GetEntry and IsListRow then decide whether it shows a symbol, and
 * cursor moves and cell repaints depend on their answer. SetTitleLevel has to come before
 * BuildColumns, which takes the titles from that level.
 */
#include "panes/quote/QuoteGrid.h"

#include "libs/controls/FontRef.h"
#include "libs/symbols/Title.h"
#include "libs/text/Texts.h"
#include "platform/ctl/tooltip.h"
#include "services/StockList.h"
#include "services/TitleList.h"
#include "ui/grid/FieldRoles.h"
#include "ui/quote/QuoteDataBuf.h"

// Columns, rows, the cursor and the end of change marks.

namespace {

CString GetColumnTitle(const CTitleList& titles, int level, int column)
{
    // The one column beyond the title set is the message column, which has no field name there.
    if (column >= titles.GetCount())
        return GetString(texts::Message);
    char name[CQOTitleMgr::FieldNameSize] = {};
    titles.GetFieldName(level, column, name);
    return name;
}

}

IMPLEMENT_DYNAMIC(CQuoteGrid, CLiveGrid)

BEGIN_MESSAGE_MAP(CQuoteGrid, CLiveGrid)
ON_WM_PAINT()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_CONTEXTMENU()
ON_NOTIFY_EX_RANGE(TTN_SHOW, 0, 0xFFFF, OnToolTipShow)
END_MESSAGE_MAP()

CQuoteGrid::CQuoteGrid(IQuoteGridPane& pane)
    : m_pane(pane)
{
}

// ---- Columns

bool CQuoteGrid::BuildColumns(const CUIntArray& widths)
{
    auto content = m_pane.GetGridContent();
    if (!content.titles)
        return false;
    RemoveAllColumns();
    auto titleCount = content.titles->GetCount();
    // The title set decides the count, not the widths: with 12 titles, 5 widths still give 12
    // columns, while 13 or 20 widths give 13, the last being the message column. No widths at all
    // give no columns.
    auto count = widths.IsEmpty() ? 0 : std::clamp<int>(widths.GetSize(), titleCount, titleCount + 1);
    for (int column = 0; column < count; ++column) {
        constexpr UINT Widest = 10000; // the widths come from the page file
        // Capped while still unsigned, so that a huge value can't turn negative in the cast.
        // Columns without a stored width get 0.
        auto width = column < widths.GetSize() ? std::min(widths[column], Widest) : 0;
        AddColumn(GetColumnTitle(*content.titles, m_titleLevel, column), static_cast<int>(width));
    }
    SetRowTextHeight(content.textFont ? content.textFont->GetHeight() : -1);
    RecalcLayout();
    return true;
}

// Takes the level as an argument and leaves m_titleLevel alone; the fields of the cells follow
// only with SetTitleLevel.
bool CQuoteGrid::RefreshColumnTitles(int level)
{
    auto* titles = m_pane.GetGridContent().titles;
    if (!titles)
        return false;
    // Stops at the title set, so the message column keeps its title.
    for (int column = 0; column < std::min(GetColumnCount(), titles->GetCount()); ++column) {
        auto title = GetColumnTitle(*titles, level, column);
        if (title == m_columns[column].title)
            continue;
        SetColumnTitle(column, title);
        InvalidateColumnRows(column);
    }
    return true;
}

void CQuoteGrid::SetAlign(int align)
{
    SetLayoutMode(align == GridFromRight ? GridFromRight : GridFromLeft);
    Invalidate();
}

void CQuoteGrid::RecalcLayout()
{
    if (!m_pane.GetGridContent().titles)
        return;
    // With a single column to scroll, the scroll position goes back to that column before the base
    // class lays out the grid; otherwise it could stay scrolled out of view.
    if (GetLayoutMode() == GridFromLeft && GetColumnCount() == GetFixedColumnCount() + 1)
        m_columns.firstScrolled = GetFixedColumnCount();
    CGrid::RecalcLayout();
}

int CQuoteGrid::GetField(const QuoteGridContent& content, int column) const
{
    return column < content.titles->GetCount() ? content.titles->GetFieldID(m_titleLevel, column) : FieldMessage;
}

// ---- Rows

void CQuoteGrid::SetRows(const std::vector<CQuoteRowEntry>& entries, int count)
{
    // The entries are copied, so the pane can rebuild its table without touching these. A count
    // beyond the table is cut to its size; m_rowCount is not changed and has its own setter.
    m_entries.assign(entries.begin(), entries.begin() + std::clamp<std::ptrdiff_t>(count, 0, std::ssize(entries)));
    ForgetMarks();
}

bool CQuoteGrid::SetRowCount(int count)
{
    if (count < 0)
        return false;
    m_rowCount = count;
    return true;
}

// Keeps the address of the pane's pointer, not the list, so a list that the pane puts in its place
// is seen at once. The holder itself must outlive the grid or be replaced here.
void CQuoteGrid::SetListHolder(const std::unique_ptr<CStockList>* holder)
{
    m_listHolder = holder;
    ForgetMarks();
}

bool CQuoteGrid::SetTopRow(int entry)
{
    if (IsTrackerShown())
        return false;
    MoveTopRow(entry);
    return true;
}

int CQuoteGrid::GetRowListIndex(int entry) const
{
    return entry >= 0 && entry < std::ssize(m_entries) ? m_entries[entry].listIndex : -1;
}

// Headings carry list indexes from SectionStep upwards, which sets them apart from symbols.
bool CQuoteGrid::IsSubTitleRow(int row) const
{
    return GetRowListIndex(m_topRow + row) >= CQuoteRowEntry::SectionStep;
}

const CQuoteRowEntry* CQuoteGrid::GetEntry(int row) const
{
    auto entry = m_topRow + row;
    // A negative list index also stands for an entry beyond m_entries, so the access below stays
    // in range even when m_rowCount is larger than the copy.
    if (row < 0 || entry >= m_rowCount || GetRowListIndex(entry) < 0 || (IsSubTitleRow(row) && !m_showsSubTitleRows))
        return nullptr;
    return &m_entries[entry];
}

bool CQuoteGrid::IsListRow(int row) const
{
    auto* entry = GetEntry(row);
    // The list is compared as it is now: it can have become shorter since the entries were copied.
    return entry && entry->IsSymbol() && GetList() && entry->listIndex < GetList()->GetCount();
}

std::optional<CQuoteGrid::SymbolRow> CQuoteGrid::GetSymbolRow(int row) const
{
    if (!IsListRow(row))
        return {};
    SymbolRow found { m_pane.GetGridContent(), row, GetEntry(row)->listIndex };
    // Gives nothing unless titles, both fonts and the color set are there, so the users of a
    // SymbolRow need not check them again.
    if (!found.content.titles || !found.content.textFont || !found.content.digitFont || !m_colorSet)
        return {};
    GetList()->GetSymbolCodeText(found.listIndex, found.symbol);
    found.key = m_pane.GetRowKey(found.listIndex);
    found.showsTrial = IsShowingSimQuote(found.key);
    return found;
}

std::optional<int> CQuoteGrid::FindListRow(int from, int step) const
{
    // A start outside the visible rows finds nothing, which is how MoveCursor learns that the grid
    // has ended. The step must not be 0, or the loop would stay on one row.
    for (int row = from, count = GetVisibleRowCount(); row >= 0 && row < count; row += step) {
        if (IsListRow(row))
            return row;
    }
    return {};
}

int CQuoteGrid::GetRowsHeight(int rows) const
{
    if (rows <= 0 || !GetSafeHwnd())
        return 0;
    // With a header of 20 and rows of 18, five rows take 110, or 109 in compact display outside
    // mini trade.
    return GetHeaderHeight() + rows * GetRowHeight() - (IsCompactDisplay() && !m_pane.IsMiniTrade() ? 1 : 0);
}

CFontRef* CQuoteGrid::GetTextFont() const
{
    return m_pane.GetGridContent().textFont;
}

CString CQuoteGrid::GetRowName(int row) const
{
    return GetEntry(row) ? GetEntry(row)->code : CString();
}

// ---- Cursor

void CQuoteGrid::PlaceCursor(int row)
{
    // The old row is repainted as well, to remove its mark.
    InvalidateRow(std::exchange(m_cursorRow, row), false);
    InvalidateRow(row, false);
}

void CQuoteGrid::SetCursorShown(bool isShown)
{
    if (std::exchange(m_isCursorShown, isShown) != isShown)
        InvalidateRow(m_cursorRow, false);
}

bool CQuoteGrid::SetCursorRow(int row)
{
    // Searches onwards in the direction of the move, then back. With the cursor on 2 and a heading
    // at 5, it tries 6 and below first, then 4, 3 and so on. If no row fits, the cursor becomes
    // -1.
    auto step = row >= m_cursorRow ? 1 : -1;
    auto found = FindListRow(row, step);
    if (!found)
        found = FindListRow(row, -step);
    PlaceCursor(found.value_or(-1));
    return found.has_value();
}

bool CQuoteGrid::MoveCursor(int step)
{
    auto found = FindListRow(m_cursorRow + step, step);
    // Unlike SetCursorRow, a failed move leaves the cursor in its place.
    PlaceCursor(found.value_or(m_cursorRow));
    return found.has_value();
}

// ---- Change marks

bool CQuoteGrid::RepaintChangedCell(int entry)
{
    auto content = m_pane.GetGridContent();
    auto row = entry - m_topRow;
    // The entry may belong to another grid or be scrolled away; then there is no cell here to
    // repaint.
    if (!content.buffer || !content.titles || !IsListRow(row) || row >= GetVisibleRowCount())
        return false;
    auto isAnyChanged = false;
    for (int column = 0; column < GetColumnCount(); ++column) {
        // The changed flags are only read here, so a second call before they are reset marks the
        // same cells again.
        if (auto* item = content.buffer->FindCell(GetRowListIndex(entry), GetField(content, column));
            item && item->changed) {
            InvalidateCell(row, column);
            isAnyChanged = true;
        }
    }
    return isAnyChanged;
}

bool CQuoteGrid::IsStill() const
{
    auto content = m_pane.GetGridContent();
    return IsResizeActive() || m_pane.IsSplitterDragged() || !content.buffer || !content.titles;
}

CQuoteDataArray* CQuoteGrid::FindRowData(int row) const
{
    // The buffer must exist for a list row; IsStill answers true while there is none.
    return IsListRow(row) ? m_pane.GetGridContent().buffer->FindRow(GetEntry(row)->listIndex) : nullptr;
}
