/*
 * A button that shows a color, and the pop-up of colors that it opens. A click makes the button
 * send itself WM_XT_SHOWCOLORPOPUP, whose handler creates the pop-up with the button as owner. The
 * pop-up captures the mouse but leaves the focus with the owner, and observes the owner's messages
 * for keys and loss of focus. Choose passes a color to OnColorChosen, which sends WM_COMMAND to
 * the owner; the button reads the color from the pop-up, which still exists then, and notifies in
 * turn. Only afterwards does the pop-up close, and a self-deleting one is freed in PostNcDestroy.
 */
#include "platform/toolkit/dialogs/ColorPicker.h"

#include "platform/dlg/common.h"
#include "platform/res/texts.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/adapt.h"
#include "platform/win/control.h"

IMPLEMENT_DYNCREATE(CXTColorPopup, CWnd)
IMPLEMENT_DYNCREATE(CXTColorPicker, CXTButton)

BEGIN_MESSAGE_MAP(CXTColorPopup, CWnd)
ON_WM_PAINT()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_RBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

BEGIN_MESSAGE_MAP(CXTColorPicker, CXTButton)
ON_MESSAGE(WM_XT_SHOWCOLORPOPUP, OnShowPopup)
ON_CONTROL_REFLECT(BN_CLICKED, OnClicked)
END_MESSAGE_MAP()

namespace {

constexpr DialogText DefaultText { 61660, "預設顏色" }, MoreText { 61661, "其他顏色..." };
constexpr int Columns = 8;
constexpr int CellSize = 20;
constexpr int ColorPickerMargin = 5;
constexpr int TextHeight = 24;
constexpr std::size_t MostColors = 64;

constexpr COLORREF StandardColors[] = {
    RGB(0, 0, 0),
    RGB(128, 0, 0),
    RGB(0, 128, 0),
    RGB(128, 128, 0),
    RGB(0, 0, 128),
    RGB(128, 0, 128),
    RGB(0, 128, 128),
    RGB(128, 128, 128),
    RGB(192, 192, 192),
    RGB(255, 0, 0),
    RGB(0, 255, 0),
    RGB(255, 255, 0),
    RGB(0, 0, 255),
    RGB(255, 0, 255),
    RGB(0, 255, 255),
    RGB(255, 255, 255),
    RGB(255, 128, 128),
    RGB(255, 192, 128),
    RGB(255, 255, 160),
    RGB(160, 230, 160),
    RGB(160, 230, 230),
    RGB(160, 190, 255),
    RGB(210, 170, 255),
    RGB(255, 170, 220),
    RGB(160, 60, 30),
    RGB(220, 110, 20),
    RGB(200, 160, 0),
    RGB(60, 130, 50),
    RGB(30, 120, 140),
    RGB(40, 80, 170),
    RGB(100, 60, 160),
    RGB(170, 40, 110),
};

}

// ---- The squares ------------------------------------------------------------------------------------------------

CXTColorPopup::~CXTColorPopup()
{
    if (m_hWnd)
        DestroyWindow();
}

void CXTColorPopup::PostNcDestroy()
{
    // The owner usually outlives the pop-up, and its messages must not reach an object that is
    // gone. This has to come before DeleteSelf.
    RemoveMessageObserver(m_owner, this);
    if (m_isSelfDeleting)
        DeleteSelf();
}

BOOL CXTColorPopup::Create(const CRect& anchor, CWnd* owner, DWORD style, std::span<const COLORREF> colors,
    COLORREF current, COLORREF defaultColor)
{
    m_owner = HandleOf(owner);
    m_style = style;
    // An empty list stands for the standard colors. Of a longer list than MostColors, the rest is
    // dropped.
    if (colors.empty())
        colors = StandardColors;
    m_colors.assign(colors.begin(), colors.begin() + std::min(colors.size(), MostColors));
    m_color = current;
    m_default = defaultColor;

    // Rounded up, so that a started row counts: 32 colors give 39 / 8 = 4 rows, 33 give 5.
    // GetCellRect must count the same way.
    int rows = (static_cast<int>(m_colors.size()) + Columns - 1) / Columns;
    int texts = (m_default != CLR_DEFAULT) + ((m_style & xtColorShowMore) != 0);
    // With the 32 standard colors and both text lines this is 10 + 8 * 20 = 170 wide and 10 + 4 *
    // 20 + 2 * 24 = 138 high.
    CSize size { 2 * ColorPickerMargin + Columns * CellSize,
        2 * ColorPickerMargin + rows * CellSize + texts * TextHeight };
    CRect room = CXTPDrawHelpers::GetWorkArea(anchor);
    // Pushed left if it would pass the right edge; the left edge wins if the room is too narrow.
    int x = std::max<int>(room.left, std::min<int>(anchor.left, room.right - size.cx));
    // Below the anchor if it fits there, otherwise above it, but not beyond the top of the work
    // area.
    int y = anchor.bottom + size.cy <= room.bottom ? anchor.bottom : std::max<int>(room.top, anchor.top - size.cy);
    if (!CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)),
            "", WS_POPUP, x, y, size.cx, size.cy, HandleOf(owner->GetTopLevelParent()), nullptr))
        return FALSE;
    // The keys are read from the owner's messages, so the owner needs the focus.
    owner->SetFocus();
    AddMessageObserver(m_owner, this);
    ShowWindow(SW_SHOWNOACTIVATE);
    // With the capture, clicks outside arrive here too, and OnLButtonDown can close the pop-up on
    // them.
    SetCapture();
    return TRUE;
}

CRect CXTColorPopup::GetCellRect(int cell) const
{
    int top = ColorPickerMargin + (m_default != CLR_DEFAULT ? TextHeight : 0);
    // Cells count row by row. Cell 10 is column 2 of row 1: x is 5 + 40 = 45, and y is 29 + 20 =
    // 49 when the default line stands above.
    if (cell >= 0)
        return { CPoint(ColorPickerMargin + cell % Columns * CellSize, top + cell / Columns * CellSize),
            CSize(CellSize, CellSize) };
    int rows = (static_cast<int>(m_colors.size()) + Columns - 1) / Columns;
    // The negative cells are the text lines, as wide as the grid: Default above the squares, any
    // other below the last row.
    int y = cell == Default ? ColorPickerMargin : top + rows * CellSize;
    return { ColorPickerMargin, y, ColorPickerMargin + Columns * CellSize, y + TextHeight };
}

int CXTColorPopup::HitTest(CPoint point) const
{
    // Whether a line is offered must be tested first, since GetCellRect answers for hidden ones as
    // well. Without a default color its rectangle would lie over the first row of squares.
    if (m_default != CLR_DEFAULT && GetCellRect(Default).PtInRect(point))
        return Default;
    if (m_style & xtColorShowMore && GetCellRect(More).PtInRect(point))
        return More;
    for (int i = 0; i < std::ssize(m_colors); ++i) {
        if (GetCellRect(i).PtInRect(point))
            return i;
    }
    return None;
}

void CXTColorPopup::OnPaint()
{
    CPaintDC dc(this);
    CContextObjHandler font(&dc, &theme::GetDefaultFont());
    dc.SetBkMode(TRANSPARENT);
    CXTPClientRect client(this);
    dc.FillSolidRect(client, theme::Adapt(theme::Field));
    dc.Draw3dRect(client, theme::Adapt(theme::StrongBorder), theme::Adapt(theme::StrongBorder));

    auto drawHot = [&](CRect rect, bool isHot, bool isCurrent) {
        if (!isHot && !isCurrent)
            return;
        auto border = theme::Adapt(theme::HotBorder);
        // The cell under the mouse or the keys takes precedence over the mark of the current
        // color.
        dc.FillSolidRect(rect, theme::Adapt(isHot ? theme::HotFill : theme::HotRow));
        dc.Draw3dRect(rect, border, border);
    };
    auto drawSwatch = [&](CRect rect, COLORREF color) {
        dc.FillSolidRect(rect, color);
        dc.Draw3dRect(rect, theme::Adapt(theme::Border), theme::Adapt(theme::Border));
    };
    for (int i = 0; i < std::ssize(m_colors); ++i) {
        CRect rect = GetCellRect(i);
        auto color = m_colors[i];
        drawHot(rect, i == m_hot, color == m_color);
        // The swatch leaves 3 pixels on each side, where the highlight drawn before it stays
        // visible.
        rect.DeflateRect(3, 3);
        drawSwatch(rect, color);
    }
    for (int line : { Default, More }) {
        if (line == Default ? m_default == CLR_DEFAULT : !(m_style & xtColorShowMore))
            continue;
        CRect rect = GetCellRect(line);
        rect.DeflateRect(0, 1);
        drawHot(rect, line == m_hot, false);
        // CLR_NONE as default keeps the line but has no color to show, so only the text is drawn.
        if (line == Default && m_default != CLR_NONE)
            drawSwatch({ rect.left + 4, rect.top + 4, rect.left + 18, rect.bottom - 4 }, m_default);
        CColorText color(&dc, theme::Adapt(theme::Text));
        dc.DrawText(CString(line == Default ? DefaultText : MoreText), rect, DT_CENTER | DT_SINGLELINE | DT_VCENTER);
    }
}

void CXTColorPopup::OnMouseMove(UINT, CPoint point)
{
    int hit = HitTest(point);
    // Repaints only when another cell becomes hot, and without erasing, as OnPaint fills the whole
    // client area.
    if (std::exchange(m_hot, hit) != hit)
        Invalidate(FALSE);
}

void CXTColorPopup::OnLButtonUp(UINT, CPoint point)
{
    // A release beside the cells gives None, and Choose then leaves the pop-up open.
    Choose(HitTest(point));
}

void CXTColorPopup::OnLButtonDown(UINT, CPoint point)
{
    if (!CXTPClientRect(this).PtInRect(point))
        Close();
}

void CXTColorPopup::OnCaptureChanged(CWnd*)
{
    // Another window has taken the mouse, so clicks outside would no longer be noticed. m_isBusy
    // keeps this from closing a second time during Close, or while the color dialog opens.
    if (!m_isBusy)
        Close();
}

bool CXTColorPopup::OnObserved(HWND, UINT message, WPARAM wParam, LPARAM, LRESULT& result)
{
    // While the color dialog is open, the owner's loss of focus must not close the pop-up, and the
    // owner's keys are its own again.
    if (m_isBusy)
        return false;
    if (message == WM_KILLFOCUS)
        Close();
    else if (message == WM_GETDLGCODE)
        result = DLGC_WANTALLKEYS;
    else if (message == WM_KEYDOWN)
        OnKey(static_cast<UINT>(wParam));
    // The pop-up may already be deleted after Close or Choose, so only the parameter is read here,
    // no member. Asking for all keys keeps a dialog from using the arrows, Return and Escape
    // itself.
    return message == WM_GETDLGCODE || message == WM_KEYDOWN || message == WM_CHAR;
}

void CXTColorPopup::OnKey(UINT key)
{
    int last = static_cast<int>(m_colors.size()) - 1;
    int step = key == VK_LEFT ? -1 : key == VK_RIGHT ? 1 : key == VK_UP ? -Columns : key == VK_DOWN ? Columns : 0;
    if (step) {
        // From no cell or a text line, the first arrow key goes to square 0, so the arrows don't
        // reach the text lines. With 32 colors, Down leads from 5 to 13, but from 30 it would lead
        // to 38, past the last one, and nothing moves.
        int next = m_hot < 0 ? 0 : m_hot + step;
        if (next >= 0 && next <= last) {
            m_hot = next;
            Invalidate(FALSE);
        }
    } else if (key == VK_RETURN || key == VK_SPACE)
        Choose(m_hot);
    else if (key == VK_ESCAPE)
        Close();
}

void CXTColorPopup::Close()
{
    m_isBusy = true; // its end takes the mouse away once more
    // For a self-deleting pop-up this ends in PostNcDestroy, so callers must not touch members
    // afterwards.
    DestroyWindow();
}

void CXTColorPopup::Choose(int cell)
{
    if (cell == None)
        return;
    if (cell == More) {
        // Set before hiding, because hiding and the dialog take away capture and focus, either of
        // which would close the pop-up.
        m_isBusy = true;
        // DoModal runs its own message loop, in which this window can be destroyed. The guard is
        // asked before each further use of a member.
        WindowGuard alive(this);
        ShowWindow(SW_HIDE); // the dialog opens in its place
        CColorDialog dialog(m_color, 0, CWnd::FromHandle(m_owner));
        bool isChosen = dialog.DoModal() == static_cast<INT_PTR>(IDOK);
        if (!alive)
            return;
        if (isChosen)
            OnColorChosen(dialog.GetColor());
        if (alive)
            Close();
        return;
    }
    // The owner's handler runs inside OnColorChosen and may destroy the pop-up, so closing it
    // needs the same check.
    WindowGuard alive(this);
    OnColorChosen(cell == Default ? m_default : m_colors[cell]);
    if (alive)
        Close();
}

void CXTColorPopup::OnColorChosen(COLORREF color)
{
    // Stored before the message goes out, since the owner asks GetColor while handling it.
    // SendMessage returns only after that, so the handle stays usable for the handler.
    m_color = color;
    if (::IsWindow(m_owner))
        ::SendMessage(
            m_owner, WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), XTN_COLORCHOSEN), reinterpret_cast<LPARAM>(m_hWnd));
}

// ---- The button -------------------------------------------------------------------------------------------------

void CXTColorPicker::SetColor(COLORREF color)
{
    m_color = color;
    if (m_hWnd)
        Invalidate();
}

void CXTColorPicker::SetDefaultColor(COLORREF color)
{
    // Repainted because the default is the color on show as long as m_color is CLR_DEFAULT.
    m_default = color;
    if (m_hWnd)
        Invalidate();
}

void CXTColorPicker::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* dc = CDC::FromHandle(draw->hDC);
    CRect rect = draw->rcItem;
    auto state = GetFaceState(*draw);
    // Only the face is taken from the base class; arrow and swatch stand in place of picture and
    // text.
    DrawFace(dc, rect, state);
    constexpr int ArrowWidth = 14;
    CRect arrow { rect.right - ArrowWidth - 2, rect.top, rect.right - 2, rect.bottom };
    theme::DrawArrow(
        *dc, arrow, theme::Arrow::Down, theme::Adapt(state.isDisabled ? theme::DisabledText : theme::Text));
    // Keeps the swatch clear of the arrow: on a button 60 wide it runs from 4 to 42, and the arrow
    // from 44 to 58.
    rect.DeflateRect(4, 4, ArrowWidth + 4, 4);
    if (rect.IsRectEmpty())
        return;
    dc->FillSolidRect(rect, state.isDisabled ? theme::Adapt(theme::DisabledField) : GetColor());
    dc->Draw3dRect(rect, theme::Adapt(theme::Border), theme::Adapt(theme::Border));
}

void CXTColorPicker::OnClicked()
{
    SendMessage(WM_XT_SHOWCOLORPOPUP);
}

LRESULT CXTColorPicker::OnShowPopup(WPARAM, LPARAM)
{
    // Self-deleting by default, so after a successful Create nobody here has to keep the pointer.
    // The empty list below brings the standard colors.
    auto* popup = new CXTColorPopup;
    if (!popup->Create(CXTPWindowRect(this), this, m_style, {}, GetColor(), m_default) && !popup->m_hWnd)
        delete popup;
    return 0;
}

BOOL CXTColorPicker::OnCommand(WPARAM wParam, LPARAM lParam)
{
    // The code alone is not enough: the sender must really be a color pop-up. Everything else goes
    // to the base class.
    auto* popup = HIWORD(wParam) == XTN_COLORCHOSEN
        ? DYNAMIC_DOWNCAST(CXTColorPopup, CWnd::FromHandle(reinterpret_cast<HWND>(lParam)))
        : nullptr;
    if (!popup)
        return CXTButton::OnCommand(wParam, lParam);
    // The color is set before the notification, so that a handler asking GetColor gets the new
    // one.
    SetColor(popup->GetColor());
    NotifyCommand(m_hWnd, XTN_COLORCHOSEN);
    return TRUE;
}
