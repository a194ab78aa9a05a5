/*
 * Puts an optional tool bar across the top of a quote window and leaves the rest of the client
 * area to the derived class. LoadBar makes the bar; Rearrange, run by each size change but
 * minimizing, places it and passes what remains to LayOut. Font steps go to the parent tab, if
 * there is one.
 */
#include "trade/mini/MiniTradeBaseWnd.h"

#include "shell/IMainFrame.h"
#include "trade/mini/MiniTradeQuoteTab.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

IMPLEMENT_DYNAMIC(CMiniTradeBaseWnd, CWnd)

BEGIN_MESSAGE_MAP(CMiniTradeBaseWnd, CWnd)
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

CColorSet* CMiniTradeBaseWnd::GetOwnColorSet()
{
    auto* first = GetMainFrameOf(nullptr);
    return first ? first->GetColorSet() : nullptr;
}

CMiniTradeQuoteTab* CMiniTradeBaseWnd::GetQuoteTab() const
{
    return dynamic_cast<CMiniTradeQuoteTab*>(GetParent());
}

BOOL CMiniTradeBaseWnd::PreCreateWindow(CREATESTRUCT& create)
{
    // OnPaint fills the whole client area; without this style it would paint over the bar and the
    // other children.
    create.style |= WS_CLIPCHILDREN;
    return CWnd::PreCreateWindow(create);
}

bool CMiniTradeBaseWnd::LoadBar(UINT id)
{
    if (!m_bar.CreateToolBar(WS_CHILD | WS_VISIBLE, this, id) || !m_bar.LoadToolBar(id))
        return false;
    m_bar.SetContextMenuPresent(FALSE);
    return true;
}

void CMiniTradeBaseWnd::Rearrange()
{
    CRect area;
    GetClientRect(area);
    if (area.IsRectEmpty())
        return;
    if (m_bar.m_hWnd) {
        // With a client area of 300 x 200 and a bar 26 high, LayOut gets the area from 26 down to
        // 200.
        int height = m_bar.CalcSize(area.Width(), FALSE).cy;
        m_bar.MoveWindow(0, 0, area.Width(), height);
        area.top += height;
    }
    LayOut(area);
    Invalidate(FALSE);
}

void CMiniTradeBaseWnd::OnSize(UINT type, int, int)
{
    if (type != SIZE_MINIMIZED)
        Rearrange();
}

void CMiniTradeBaseWnd::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (auto* colors = GetColorSetOf(this))
        dc.FillSolidRect(client, colors->GetColor(ColorPaneBack));
}

// All quotes of the window share one size.
void CMiniTradeBaseWnd::StepFontSize(int size, bool isLarger)
{
    auto* fonts = Services().GetFontMgr();
    if (int next = fonts ? fonts->StepSize(size, isLarger) : 0; next && GetQuoteTab())
        GetQuoteTab()->SetFontSize(next);
}
