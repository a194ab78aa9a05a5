/*
 * Measures and paints a small popup of names and values beside the mouse pointer. Show takes the
 * lines, sizes the window to fit them and keeps it inside the work area; OnPaint later draws the
 * stored lines. Both use the same font and gaps, so a change to the spacing in one must be made in
 * the other.
 */
#include "trade/strategy/AnalysisGraphicTipWindow.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/adapt.h"

BEGIN_MESSAGE_MAP(CAnalysisGraphicTipWindow, CWnd)
ON_WM_PAINT()
ON_WM_MOUSEMOVE()
END_MESSAGE_MAP()

namespace {

constexpr int Margin = 6, LineGap = 2, ColumnGap = 16, HeadingGap = 5;

}

CAnalysisGraphicTipWindow::~CAnalysisGraphicTipWindow()
{
    // The window has to go while this object is still whole; in the base destructor its messages
    // would no longer find this class.
    if (m_hWnd)
        DestroyWindow();
}

BOOL CAnalysisGraphicTipWindow::CreateTip(CWnd* parent)
{
    // Without activation the focus stays where it was, so keys still reach the window that had
    // them. The size is 0 until Show works it out.
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, AfxRegisterWndClass(0), "", WS_POPUP, 0, 0, 0,
        0, HandleOf(parent), nullptr);
}

void CAnalysisGraphicTipWindow::Show(std::vector<Line> lines, int headingLines, CPoint pointer)
{
    constexpr CSize BesidePointer { 14, 22 };
    m_lines = std::move(lines);
    m_headingLines = headingLines;
    CClientDC dc(this);
    CContextObjHandler font(&dc, XTPPaintManager()->GetRegularFont());
    CSize size;
    for (auto& line : m_lines) {
        auto name = dc.GetTextExtent(line.name), value = dc.GetTextExtent(line.value);
        size.cx = std::max(size.cx, name.cx + ColumnGap + value.cx);
        size.cy += name.cy + LineGap;
    }
    size = size + CSize(2 * Margin, 2 * Margin + HeadingGap);
    auto screen = CXTPDrawHelpers::GetWorkArea(pointer);
    auto at = pointer + BesidePointer;
    // Flips to the other side of the pointer: at x 1900, 100 wide, with the screen ending at 1920,
    // 2014 is too far, so x becomes 1900 - 14 - 100 = 1786.
    if (at.x + size.cx > screen.right)
        at.x = pointer.x - BesidePointer.cx - size.cx;
    if (at.y + size.cy > screen.bottom)
        at.y = pointer.y - BesidePointer.cx - size.cy;
    // Comes last, so that the upper left corner stays visible even where neither side has room.
    at = { std::max(at.x, screen.left), std::max(at.y, screen.top) };
    SetWindowPos(&wndTop, at.x, at.y, size.cx, size.cy, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Invalidate();
}

void CAnalysisGraphicTipWindow::OnPaint()
{
    CPaintDC paint(this);
    CXTPClientRect rect(this);
    auto ground = theme::AdaptGround(theme::Tip), border = theme::Adapt(theme::TipBorder);
    CXTMemDC dc(&paint, rect, ground);
    dc.Draw3dRect(rect, border, border);
    dc.SetBkMode(TRANSPARENT);
    CContextObjHandler font(&dc, XTPPaintManager()->GetRegularFont());
    rect.DeflateRect(Margin, Margin);
    for (int index = 0; auto& line : m_lines) {
        if (index++ == m_headingLines) {
            dc.FillSolidRect(rect.left, rect.top + 1, rect.Width(), 1, border);
            rect.top += HeadingGap;
        }
        auto color = line.color == CLR_DEFAULT ? theme::Text : line.color;
        dc.SetTextColor(theme::AdaptText(color, ground));
        dc.DrawText(line.name, rect, DT_SINGLELINE | DT_NOPREFIX);
        dc.DrawText(line.value, rect, DT_SINGLELINE | DT_NOPREFIX | DT_RIGHT);
        rect.top += dc.GetTextExtent(line.name).cy + LineGap;
    }
}
