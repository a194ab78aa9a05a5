#include "libs/controls/Progress.h"

#include "platform/base/clock.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CProgressCtrlEx, CWnd)

BEGIN_MESSAGE_MAP(CProgressCtrlEx, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR MoveTimer = 1;
constexpr UINT FrameMs = 40;
constexpr int Blocks = 5;

}

BOOL CProgressCtrlEx::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", style | WS_CHILD, rect, parent, id);
}

BOOL CProgressCtrlEx::AttachTo(CWnd* parent, UINT id)
{
    auto* control = parent ? parent->GetDlgItem(static_cast<int>(id)) : nullptr;
    if (!control)
        return FALSE;
    CRect place;
    control->GetWindowRect(place);
    parent->ScreenToClient(place);
    control->ShowWindow(SW_HIDE);
    return Create(WS_VISIBLE, place, parent, 0);
}

void CProgressCtrlEx::SetColors(COLORREF block, COLORREF back, COLORREF border, COLORREF shade)
{
    m_block = block;
    m_back = back;
    m_border = border;
    m_shade = shade;
    if (m_hWnd)
        Invalidate(FALSE);
}

void CProgressCtrlEx::Start()
{
    if (!m_hWnd)
        return;
    m_isRunning = true;
    m_startedAt = GetSteadyTime();
    SetTimer(MoveTimer, FrameMs);
}

void CProgressCtrlEx::End()
{
    m_isRunning = false;
    if (!m_hWnd)
        return;
    KillTimer(MoveTimer);
    Invalidate(FALSE);
}

void CProgressCtrlEx::OnTimer(UINT_PTR)
{
    Invalidate(FALSE);
}

void CProgressCtrlEx::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (client.IsRectEmpty())
        return;
    auto border = theme::Adapt(m_border);
    dc.FillSolidRect(client, theme::AdaptGround(m_back));
    dc.Draw3dRect(client, border, border);
    if (!m_isRunning)
        return;
    client.DeflateRect(2, 2);
    dc.IntersectClipRect(client);
    int train = Blocks * m_blockWidth;
    auto travelled = (GetSteadyTime() - m_startedAt) * m_speed / 1'000'000;
    int left = client.left + static_cast<int>(travelled % (client.Width() + train)) - train;
    for (int block = 0; block < Blocks; ++block, left += m_blockWidth)
        dc.GradientFill(CRect { left, client.top, left + m_blockWidth - 2, client.bottom }, m_shade, m_block, true);
}
