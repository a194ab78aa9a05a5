#include "news/list/NewsGrid.h"

#include "libs/controls/FontRef.h"
#include "news/model/NewsArray.h"
#include "platform/gdi/guards.h"
#include "ui/grid/EmptyNote.h"
#include "ui/grid/GridColors.h"

namespace {

constexpr int ColorShadedRow = 58, ColorPlainRow = 59, ColorHoverText = 202;
constexpr UINT TipId = 1;
constexpr UINT LineFormat = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX;

}

BEGIN_MESSAGE_MAP(CNewsGrid, CGrid)
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDBLCLK()
END_MESSAGE_MAP()

CString FormatNewsTime(const RwNewsHeadline& headline)
{
    CString date = headline.Date, time = headline.Time;
    auto day = date.GetLength() == 8 ? date.Mid(4, 2) + "/" + date.Mid(6, 2) : CString("--/--");
    return day + " " + (time.GetLength() == 6 ? time.Left(2) + ":" + time.Mid(2, 2) : CString("--:--"));
}

BOOL CNewsGrid::CreateGrid(CWnd* parent, UINT id)
{
    if (!Create(CRect(), parent, id) || !m_toolTip.Create(this, 0))
        return FALSE;
    ShowHeader(false);
    for (int column = 0; column < ColumnCount; ++column)
        AddColumn("", 0);
    SetFixedColumnCount(ColumnCount);
    SetFirstScrollColumn(ColumnCount);
    EnableColumnResize(false);
    UpdateFont();
    return TRUE;
}

void CNewsGrid::UpdateFont()
{
    CClientDC dc(this);
    if (auto* font = m_owner.GetNewsFont())
        SetRowTextHeight(font->CalcTextSize(&dc, "國").cy);
    FitColumns();
}

void CNewsGrid::FitColumns()
{
    auto* font = m_owner.GetNewsFont();
    if (!font)
        return;
    CClientDC dc(this);
    int marker = IsCompactDisplay() ? 0 : font->CalcTextSize(&dc, ">>").cx + 4;
    int time = font->CalcTextSize(&dc, "00/00 00:000").cx;
    SetColumnWidth(MarkerColumn, marker);
    SetColumnWidth(TimeColumn, time);
    SetColumnWidth(TitleColumn, GetClient().Width() - std::max(marker, GridColumns::MinimumWidth) - time);
    m_cursor.SetPageRows(GetVisibleRowCount());
    Layout();
    Invalidate(FALSE);
}

void CNewsGrid::OnSize(UINT type, int width, int height)
{
    CGrid::OnSize(type, width, height);
    if (type != SIZE_MINIMIZED && width > 0 && height > 0)
        FitColumns();
}

// ---- The list -----------------------------------------------------------------------------------------------------

// What is gone may come back.
void CNewsGrid::Remember()
{
    auto remember = [this](std::optional<RwNewsHeadline>& record, int index) {
        if (auto* item = GetNews() ? GetNews()->GetItem(index) : nullptr)
            record = item->record;
    };
    remember(m_selectedNews, m_cursor.GetSelected());
    remember(m_topNews, m_cursor.GetTop());
}

void CNewsGrid::ShowList(int selected, int top)
{
    m_cursor.SetList(GetNews() ? GetNews()->GetCount() : 0, selected, top);
    m_hover = -1;
    Remember();
    Invalidate(FALSE);
}

void CNewsGrid::FollowList()
{
    auto find = [this](auto& record) { return GetNews() && record ? GetNews()->FindItem(*record) : -1; };
    ShowList(
        m_cursor.IsAtNewest() && !m_isChosen ? 0 : find(m_selectedNews), m_cursor.GetTop() == 0 ? 0 : find(m_topNews));
}

void CNewsGrid::GoToNewest()
{
    m_isChosen = false;
    ShowList(0, 0);
}

void CNewsGrid::Select(int index)
{
    if (!m_cursor.Select(index))
        return;
    ChooseSelected();
    Remember();
    Invalidate(FALSE);
}

bool CNewsGrid::HandleKey(UINT key)
{
    if (!m_cursor.Move(key))
        return false;
    ChooseSelected();
    Remember();
    Invalidate(FALSE);
    return true;
}

bool CNewsGrid::Scroll(int code, int thumbPosition)
{
    int before = m_cursor.GetTop();
    SetHover(-1);
    if (!m_cursor.Scroll(code, thumbPosition))
        return false;
    Remember();
    CRect rows(0, 0, GetClient().right, GetVisibleRowCount() * GetRowHeight());
    ScrollWindow(0, (before - m_cursor.GetTop()) * GetRowHeight(), &rows, &rows);
    return true;
}

void CNewsGrid::SetFocusLook(bool hasFocus)
{
    m_hasFocusLook = hasFocus;
    Invalidate(FALSE);
}

int CNewsGrid::HitTestRow(CPoint point) const
{
    auto cell = HitTest(point);
    int index = cell ? m_cursor.GetTop() + cell->row : -1;
    return index < m_cursor.GetCount() ? index : -1;
}

// ---- The mouse ----------------------------------------------------------------------------------------------------

void CNewsGrid::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT leave { sizeof(TRACKMOUSEEVENT), TME_LEAVE, m_hWnd, 0 };
    TrackMouseEvent(&leave);
    SetHover(HitTestRow(point));
}

void CNewsGrid::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (HitTestRow(point) >= 0)
        GetParent()->SendMessage(WM_LBUTTONDBLCLK, flags);
}

void CNewsGrid::SetHover(int index)
{
    int before = std::exchange(m_hover, index);
    if (before == index)
        return;
    for (int changed : { before, index }) {
        if (changed >= 0)
            InvalidateRow(changed - m_cursor.GetTop(), true);
    }
    ShowTip();
}

// What may be cut in its row.
void CNewsGrid::ShowTip()
{
    m_toolTip.ClearAllToolTip(this);
    auto* item = GetNews() ? GetNews()->GetItem(m_hover) : nullptr;
    if (!item)
        return;
    auto row = GetRowRect(m_hover - m_cursor.GetTop());
    m_toolTip.AddRectTool(this, FormatNewsTime(item->record) + " " + item->GetTitle(), &row, TipId);
}

// ---- Painting -----------------------------------------------------------------------------------------------------

void CNewsGrid::DrawBackground(CDC* dc, const CRect& clip)
{
    if (m_colorSet)
        dc->FillSolidRect(&clip, m_colorSet->GetColor(ColorGridBackground));
    if (m_colorSet && GetNews() && GetNews()->GetCount() == 0)
        DrawEmptyNote(*dc, *m_colorSet, m_owner.GetNewsFont(), GetRowRect(0));
}

void CNewsGrid::DrawGridRow(int row, const CRect& rowRect, CDC* dc)
{
    int index = m_cursor.GetTop() + row;
    auto* font = m_owner.GetNewsFont();
    if (!m_colorSet || !font || !GetNews() || !GetNews()->GetItem(index))
        return;
    bool isSelected = m_hasFocusLook && index == m_cursor.GetSelected();
    int back = isSelected ? m_selectedColor : GetNews()->IsShaded(index) ? ColorShadedRow : ColorPlainRow;
    dc->FillSolidRect(&rowRect, m_colorSet->GetColor(back));
    CContextObjHandler<CFont> selected(dc, font->GetFont());
    CColorText text(dc, m_colorSet->GetColor(index == m_hover ? ColorHoverText : ColorPlain));
    dc->SetBkMode(TRANSPARENT);
    CGrid::DrawGridRow(row, rowRect, dc);
}

void CNewsGrid::DrawGridCell(int row, int column, const CRect& cell, CDC* dc)
{
    int index = m_cursor.GetTop() + row;
    auto* item = GetNews()->GetItem(index);
    auto place = cell;
    if (column == TimeColumn || column == TitleColumn) {
        auto text = column == TimeColumn ? FormatNewsTime(item->record) : item->GetTitle();
        dc->DrawText(text, place, LineFormat | DT_END_ELLIPSIS);
        if (index == m_hover) { // a link
            int width = column == TimeColumn ? cell.Width() : std::min<int>(dc->GetTextExtent(text).cx, cell.Width());
            dc->FillSolidRect(cell.left, cell.bottom - 1, width, 1, m_colorSet->GetColor(ColorPlain));
        }
    } else if (index == m_cursor.GetSelected() && !IsCompactDisplay())
        dc->DrawText(">>", place, LineFormat | DT_RIGHT);
}
