/*
 * Paints combo boxes in two manners: a flat one in colors set by its user, and lists whose rows
 * show a line in place of their text. The flat box keeps the closed field's text in m_shown,
 * separate from the selection; OnSelChange refreshes it when the user chooses, and screen and
 * print output both go through Draw. The line boxes share one DrawItem, which paints the row's
 * ground, sets the text color and passes the row's number to DrawLine of the derived class.
 */
#include "libs/controls/ComboBoxes.h"

#include "platform/afx.h"
#include "platform/win/adapt.h"
#include "platform/win/theme.h"

// ---- In the colors of a pane -----------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CQOCustomizeComboBox, CComboBox)

BEGIN_MESSAGE_MAP(CQOCustomizeComboBox, CComboBox)
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_CONTROL_REFLECT_EX(CBN_SELCHANGE, OnSelChange)
END_MESSAGE_MAP()

namespace {

constexpr int ArrowWidth = 16;
constexpr int RowMargin = 3;

int RowHeight(const CWnd* window)
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, window->GetFont() ? window->GetFont() : &theme::GetDefaultFont());
    // A full-height character is measured, so rows have room for Chinese text as well as Latin.
    // The margin counts above and below: a character 16 high gives a row of 22.
    return dc.GetTextExtent("國").cy + 2 * RowMargin;
}

}

void CQOCustomizeComboBox::SetCurSelString(int index)
{
    // An index out of range, such as -1, leaves the field blank. The selection itself is not
    // touched, and as CB_SETCURSEL sends no notification, code that selects a row must call this
    // too.
    m_shown.Empty();
    if (index >= 0 && index < GetCount())
        GetLBText(index, m_shown);
    Invalidate(FALSE);
}

void CQOCustomizeComboBox::SetColor(COLORREF& which, COLORREF color)
{
    which = color;
    // Colors may be set before the window exists; the first paint then picks them up.
    if (m_hWnd)
        Invalidate(FALSE);
}

BOOL CQOCustomizeComboBox::OnSelChange()
{
    SetCurSelString(GetCurSel());
    auto* owner = GetOwner();
    // An owner that is also the parent gets the message by the usual way, so telling it here would
    // tell it twice.
    if (!m_tellsOwner || m_isTelling || !owner || owner == GetParent())
        return FALSE;
    // The owner may destroy this box while it handles the message, so the flag is reset only if
    // the window still lives.
    WindowGuard alive(this);
    m_isTelling = true; // the owner's message comes by here, too
    owner->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), CBN_SELCHANGE), reinterpret_cast<LPARAM>(m_hWnd));
    if (alive)
        m_isTelling = false;
    // FALSE lets the notification go on to the parent after the reflection.
    return FALSE;
}

void CQOCustomizeComboBox::MeasureItem(MEASUREITEMSTRUCT* measure)
{
    measure->itemHeight = static_cast<UINT>(RowHeight(this));
}

void CQOCustomizeComboBox::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* dc = CDC::FromHandle(draw->hDC);
    bool isSelected = draw->itemState & ODS_SELECTED;
    CRect rect = draw->rcItem;
    dc->FillSolidRect(rect, isSelected ? theme::Selection : m_back);
    // An item number of -1, as for an empty list, turns negative by the cast; only the ground is
    // painted then.
    if (static_cast<int>(draw->itemID) < 0)
        return;
    CString text;
    GetLBText(static_cast<int>(draw->itemID), text);
    CColorText color(dc, isSelected ? theme::SelectionText : m_text);
    int mode = dc->SetBkMode(TRANSPARENT);
    rect.DeflateRect(RowMargin, 0);
    dc->DrawText(text, rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    dc->SetBkMode(mode);
}

void CQOCustomizeComboBox::Draw(CDC& dc, CRect rect)
{
    if (rect.IsRectEmpty())
        return;
    dc.FillSolidRect(rect, m_back);
    dc.Draw3dRect(rect, m_border, m_border);
    CRect arrow { rect.right - ArrowWidth, rect.top, rect.right, rect.bottom };
    theme::DrawArrow(dc, arrow, theme::Arrow::Down, m_text);
    rect.DeflateRect(RowMargin, 0);
    // The text ends where the arrow begins: in a box 100 wide it gets the pixels from 3 to 84, and
    // longer text ends in an ellipsis.
    rect.right = arrow.left;
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    CColorText color(&dc, m_text);
    int mode = dc.SetBkMode(TRANSPARENT);
    dc.DrawText(m_shown, rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    dc.SetBkMode(mode);
}

void CQOCustomizeComboBox::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    Draw(dc, client);
}

LRESULT CQOCustomizeComboBox::OnPrintClient(WPARAM wParam, LPARAM)
{
    Printing(CDC::FromHandle(reinterpret_cast<HDC>(wParam)));
    return 0;
}

void CQOCustomizeComboBox::Printing(CDC* dc, int offset)
{
    CRect client;
    GetClientRect(client);
    // The offset moves the box right and down by the same amount.
    client.OffsetRect(offset, offset);
    if (dc)
        Draw(*dc, client);
}

// ---- Lines ------------------------------------------------------------------------------------------------------

void CQoLineComboBox::PreSubclassWindow()
{
    CComboBox::PreSubclassWindow();
    // Owner drawing brings the rows to DrawItem. The strings must be kept by the box, since
    // DrawItem reads each row's number from its text.
    ModifyStyle(0, CBS_OWNERDRAWFIXED | CBS_HASSTRINGS);
}

void CQoLineComboBox::MeasureItem(MEASUREITEMSTRUCT* measure)
{
    measure->itemHeight = static_cast<UINT>(RowHeight(this));
}

void CQoLineComboBox::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* dc = CDC::FromHandle(draw->hDC);
    bool isSelected = draw->itemState & ODS_SELECTED;
    CRect rect = draw->rcItem;
    dc->FillSolidRect(rect,
        isSelected                           ? theme::Selection
            : draw->itemState & ODS_DISABLED ? theme::Adapt(theme::DisabledField)
                                             : theme::Adapt(theme::Field));
    if (static_cast<int>(draw->itemID) < 0)
        return;
    CString text;
    GetLBText(static_cast<int>(draw->itemID), text);
    // DrawLine takes its color from the DC, so the text color has to be set before it is called.
    CColorText color(dc,
        isSelected                           ? theme::SelectionText
            : draw->itemState & ODS_DISABLED ? theme::Adapt(theme::DisabledText)
                                             : theme::Adapt(theme::Text));
    rect.DeflateRect(6, 0);
    // Text that is no number gives 0, which the width box draws as 1 pixel and the style box as a
    // solid line.
    DrawLine(*dc, rect, std::atoi(text));
}

IMPLEMENT_DYNCREATE(CQoLineWidthComboBox, CComboBox)

void CQoLineWidthComboBox::DrawLine(CDC& dc, const CRect& rect, int value)
{
    // At least 1 pixel and at most the row's height. The line is centred: a width of 3 in a height
    // of 14 starts 5 pixels down.
    int width = std::clamp(value, 1, std::max(1, rect.Height()));
    dc.FillSolidRect(rect.left, rect.top + (rect.Height() - width) / 2, rect.Width(), width, dc.GetTextColor());
}

IMPLEMENT_DYNCREATE(CQoLineStyleComboBox, CComboBox)

void CQoLineStyleComboBox::DrawLine(CDC& dc, const CRect& rect, int value)
{
    // Of the pen styles: solid, dashes, dots, both in turn, two dots between dashes. In pixels on and off.
    static constexpr std::initializer_list<int> Patterns[]
        = { { 1, 0 }, { 8, 4 }, { 2, 2 }, { 8, 3, 2, 3 }, { 8, 3, 2, 3, 2, 3 } };
    // Numbers above 4 use the last pattern.
    auto& pattern = Patterns[std::clamp(value, 0, 4)];
    int y = rect.top + rect.Height() / 2;
    if (value <= 0)
        return dc.FillSolidRect(rect.left, y, rect.Width(), 1, dc.GetTextColor());
    for (int x = rect.left; x < rect.right;) {
        // Lengths alternate between drawn and skipped, and each pattern has an even count, so each
        // round starts with a dash. Style 1 over 20 pixels draws 0 to 8, skips to 12 and draws 12
        // to 20. The last dash is cut at the right edge.
        for (bool isDrawn = true; int length : pattern) {
            if (isDrawn)
                dc.FillSolidRect(x, y, std::min<int>(length, rect.right - x), 1, dc.GetTextColor());
            isDrawn = !isDrawn;
            x += length;
            if (x >= rect.right)
                break;
        }
    }
}
