/*
 * Paints one centred line of text on the pane background. SetText stores the text and asks for a
 * repaint, and PaintTo does the drawing both for the window's own paint message and for a caller
 * that brings another device context.
 */
#include "pages/pane/MsgWnd.h"

#include "shell/AppValues.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CMsgWnd, CWnd)

BEGIN_MESSAGE_MAP(CMsgWnd, CWnd)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_SIZE()
END_MESSAGE_MAP()

int CMsgWnd::OnCreate(const CREATESTRUCT* create)
{
    m_font.ResetToDefault();
    return CWnd::OnCreate(create);
}

void CMsgWnd::SetText(const CString& text)
{
    m_text = text;
    // Text set before the window exists is simply kept until the first paint.
    if (m_hWnd)
        Invalidate(FALSE);
}

void CMsgWnd::OnPaint()
{
    CPaintDC dc(this);
    PaintTo(&dc);
}

void CMsgWnd::PaintTo(CDC* dc)
{
    auto* colors = GetColorSetOf(this);
    if (!dc || !colors)
        return;
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));
    auto* font = m_font.GetFontRef();
    if (!font)
        return;
    CContextObjHandler selected(dc, font->GetFont());
    CColorText text(dc, colors->GetColor(ColorPlain));
    CColorBk back(dc, colors->GetColor(ColorPaneBack));
    dc->DrawText(m_text, client, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
}
