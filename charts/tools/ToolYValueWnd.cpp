/*
 * Keeps one small child window on the chart that asks for it. Show creates it when needed, stores
 * font and text, then moves it; OnPaint draws from these two, so they are set before the window is
 * shown. Mouse hits pass through to the chart.
 */
#include "charts/tools/ToolYValueWnd.h"

#include "charts/tools/FigurePainter.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CToolYValueWnd, CWnd)

BEGIN_MESSAGE_MAP(CToolYValueWnd, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_NCHITTEST()
END_MESSAGE_MAP()

CSize CToolYValueWnd::CalcSize(CFontRef& font, const CString& text)
{
    constexpr int Padding = 3;
    CClientDC dc(nullptr);
    return { font.CalcValueSizeCached(&dc, text).cx + 2 * Padding, font.GetHeight() };
}

void CToolYValueWnd::Show(CWnd& chart, CFontRef& font, const CString& text, const CRect& place)
{
    // The tag belongs to one chart at a time; for another it is created anew.
    if (GetSafeHwnd() && GetParent() != &chart)
        DestroyWindow();
    if (!GetSafeHwnd() && !Create(nullptr, "", WS_CHILD, place, &chart, 0))
        return;
    // A mere move leaves the content as it is and asks for no repaint.
    if (m_font != &font || m_text != text)
        Invalidate(FALSE);
    // Just the address is kept, so the font must live as long as the tag may paint.
    m_font = &font;
    m_text = text;
    SetWindowPos(
        nullptr, place.left, place.top, place.Width(), place.Height(), SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void CToolYValueWnd::Hide()
{
    if (GetSafeHwnd())
        ShowWindow(SW_HIDE);
}

void CToolYValueWnd::OnPaint()
{
    CPaintDC dc(this);
    auto* colors = GetColorSetOf(this);
    if (!colors || !m_font)
        return;
    CRect client;
    GetClientRect(client);
    auto color = colors->GetColor(ColorToolValueText);
    dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
    dc.Draw3dRect(client, color, color);
    CContextObjHandler selected(&dc, m_font->GetFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(color);
    dc.DrawText(m_text, client, DT_SINGLELINE | DT_VCENTER | DT_CENTER);
}
