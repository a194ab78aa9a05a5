/*
 * Draws a list whose editable columns show color swatches, and lets the user change them through a
 * pop-up. A click or the space bar leads to EditCell, which notes the cell in m_row and m_column
 * and opens the pop-up. The choice comes back to OnCommand, which writes the cell, tells the
 * parent and forgets the cell. The cell's text is the only store of its color: FormatValue writes
 * it, and ParseValue reads it for drawing and editing alike.
 */
#include "util/ColorListCtrl.h"

#include "libs/controls/SmallControls.h"
#include "libs/files/AttrSet.h"
#include "platform/win/adapt.h"

namespace {

constexpr COLORREF White = RGB(255, 255, 255), Black = RGB(0, 0, 0), Red = RGB(255, 0, 0), Green = RGB(0, 160, 0);
constexpr std::pair<COLORREF, COLORREF> RuleColors[]
    = { { White, Black }, { Red, Green }, { Green, Red } }; // of -1, -2, -3

// Takes a color from 0 up or a rule below 0. Rule -2 gives index 1, red beside green; a value
// below -3 gets only the frame.
void DrawSwatch(CDC& dc, CRect rect, int value)
{
    constexpr int Margin = 3;
    rect.DeflateRect(Margin, Margin);
    auto rule = -value - 1;
    if (value >= 0)
        dc.FillSolidRect(rect, static_cast<COLORREF>(value));
    else if (rule < std::ssize(RuleColors)) {
        auto [first, second] = RuleColors[rule];
        auto middle = rect.CenterPoint().x;
        dc.FillSolidRect(CRect(rect.left, rect.top, middle, rect.bottom), first);
        dc.FillSolidRect(CRect(middle, rect.top, rect.right, rect.bottom), second);
    }
    dc.Draw3dRect(rect, GetSysColor(COLOR_3DSHADOW), GetSysColor(COLOR_3DSHADOW));
}

}

BEGIN_MESSAGE_MAP(CColorListCtrl, CListCtrl)
ON_WM_LBUTTONDOWN()
ON_WM_KEYDOWN()
END_MESSAGE_MAP()

void CColorListCtrl::PreSubclassWindow()
{
    CListCtrl::PreSubclassWindow();
    // With this style the list hands whole rows to DrawItem, which must therefore paint the plain
    // columns too.
    ModifyStyle(0, LVS_OWNERDRAWFIXED);
}

void CColorListCtrl::DrawItem(DRAWITEMSTRUCT* draw)
{
    constexpr int Padding = 4;
    CDC& dc = *CDC::FromHandle(draw->hDC);
    auto row = static_cast<int>(draw->itemID);
    bool isSelected = GetItemState(row, LVIS_SELECTED) != 0;
    dc.FillSolidRect(&draw->rcItem, isSelected ? theme::Selection : theme::Adapt(theme::Field));
    dc.SetTextColor(isSelected ? theme::SelectionText : theme::Adapt(theme::Text));
    dc.SetBkMode(TRANSPARENT);
    auto columns = static_cast<int>(GetHeaderCtrl()->SendMessage(HDM_GETITEMCOUNT));
    for (int column = 0; column < columns; ++column) {
        CRect cell;
        GetSubItemRect(row, column, LVIR_LABEL, cell);
        auto text = GetItemText(row, column);
        if (IsColumnEditable(column)) {
            int value = ParseValue(text);
            // Where the column has no default, -1 stays and is drawn as a rule, white beside
            // black.
            if (value == -1 && m_defaults.contains(column))
                value = static_cast<int>(m_defaults[column]);
            // ParseValue returns a number even for an empty cell, so the text itself decides
            // whether there is a swatch.
            if (!text.IsEmpty())
                DrawSwatch(dc, cell, value);
            continue;
        }
        cell.DeflateRect(Padding, 0);
        dc.DrawText(text, cell, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
}

void CColorListCtrl::SetCellValue(int row, int column, int value)
{
    if (IsColumnEditable(column))
        SetItemText(row, column, FormatValue(value));
}

BOOL CColorListCtrl::GetCellValue(int row, int column, int& value) const
{
    auto text = GetItemText(row, column);
    if (text.IsEmpty())
        return FALSE;
    value = ParseValue(text);
    // A text that reads as -1 gives FALSE although value has been set; an empty cell leaves value
    // untouched.
    return value != -1;
}

CString CColorListCtrl::FormatValue(int value) const
{
    auto color = static_cast<COLORREF>(value);
    // 255 is RGB(255, 0, 0) and becomes "255,0,0"; a rule such as -2 stays a single number.
    return value < 0 ? CString(FormatText("%d", value))
                     : CString(FormatText("%d,%d,%d", GetRValue(color), GetGValue(color), GetBValue(color)));
}

int CColorListCtrl::ParseValue(const CString& text) const
{
    std::vector<int> parts;
    if (!attr_text::Read(text, parts) || parts.empty())
        return -1;
    // Fewer than three numbers leave the first as it stands, so "-2" is a rule and "255" is the
    // same red as "255,0,0".
    return parts.size() < 3 ? parts[0] : static_cast<int>(RGB(parts[0], parts[1], parts[2]));
}

void CColorListCtrl::EditCell(int row, int column)
{
    // OnKeyDown relies on this check: GetNextItem gives -1 when no row is selected.
    if (row < 0 || !IsColumnEditable(column))
        return;
    int count = 0, value = -1;
    const COLORREF* colors = nullptr;
    COLORREF standard = CLR_NONE; // stands for -1
    if (!GetCellColors(row, column, count, colors, standard))
        count = 0;
    GetCellValue(row, column, value);
    CRect cell;
    GetSubItemRect(row, column, LVIR_LABEL, cell);
    ClientToScreen(cell);
    // The pop-up isn't told the cell, so OnCommand has to find it here.
    m_row = row;
    m_column = column;
    auto* popup = new CMyXTColorPopup; // deletes itself
    // A value of -1 cast to COLORREF has the same bits as CLR_NONE; the cast back to int in
    // OnCommand makes it -1 again.
    popup->Create(cell, this, xtColorShowMore, { colors, static_cast<std::size_t>(count) },
        static_cast<COLORREF>(value), standard);
}

BOOL CColorListCtrl::OnCommand(WPARAM wParam, LPARAM lParam)
{
    if (HIWORD(wParam) != XTN_COLORCHOSEN || m_row < 0)
        return CListCtrl::OnCommand(wParam, lParam);
    if (auto* popup = dynamic_cast<CXTColorPopup*>(CWnd::FromHandle(reinterpret_cast<HWND>(lParam)))) {
        SetCellValue(m_row, m_column, static_cast<int>(popup->GetColor()));
        RedrawItems(m_row, m_row);
        ::SendMessage(::GetParent(m_hWnd), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), XTN_COLORCHOSEN),
            reinterpret_cast<LPARAM>(m_hWnd));
    }
    // Cleared only after the parent has been told, as it may ask for the edited cell while it
    // handles the message.
    m_row = m_column = -1;
    return TRUE;
}

void CColorListCtrl::OnLButtonDown(UINT flags, CPoint point)
{
    CListCtrl::OnLButtonDown(flags, point);
    LVHITTESTINFO hit { .pt = point };
    if (SubItemHitTest(&hit) >= 0)
        EditCell(hit.iItem, hit.iSubItem);
}

void CColorListCtrl::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // The first color of the row, for who has no mouse at hand.
    if (key == VK_SPACE && !m_editable.empty())
        return EditCell(GetNextItem(-1, LVNI_SELECTED), *m_editable.begin());
    CListCtrl::OnKeyDown(key, repeat, flags);
}
