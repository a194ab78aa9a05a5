/*
 * Paints an exclamation mark in a small child window and flashes it when a warning comes.
 * SetWarning keeps the set of active kinds and starts the timer, OnTimer steps m_state, and
 * OnPaint takes its colors from that state. The window and its control in the bar are hidden
 * together once the last kind is switched off.
 */
#include "app/frame/notices/WarningMsgStatic.h"

#include "platform/toolkit/bars/Control.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr UINT_PTR FlashTimer = 1000;
constexpr UINT FlashMs = 500, HoverMs = 10;
constexpr int Flashes = 10;

struct Colors {
    COLORREF back, text;
};
constexpr COLORREF White = RGB(255, 255, 255), Red = RGB(212, 20, 20), Grey = RGB(215, 215, 229);
// Indexed by State, so the order must be that of the enum. Steady has the same colors as
// SecondFlash.
constexpr Colors ColorsOfState[] = { { Grey, Grey }, { RGB(22, 161, 155), White }, { Red, White },
    { RGB(255, 202, 19), RGB(164, 113, 13) }, { Red, White } };

}

IMPLEMENT_DYNAMIC(CWarningMsgStatic, CWnd)

BEGIN_MESSAGE_MAP(CWarningMsgStatic, CWnd)
ON_WM_PAINT()
ON_WM_TIMER()
ON_WM_MOUSEMOVE()
ON_MESSAGE(WM_MOUSEHOVER, OnHover)
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

BOOL CWarningMsgStatic::Create(CWnd* parent, std::function<void()> onClick)
{
    m_onClick = std::move(onClick);
    return CWnd::Create(AfxRegisterWndClass(0, LoadCursor(IDC_HAND)), "", WS_CHILD, CRect(CPoint(), Size), parent, Id);
}

void CWarningMsgStatic::SetControl(CXTPControl* control)
{
    if (control)
        m_control = control;
}

void CWarningMsgStatic::SetWarning(int kind, bool isOn)
{
    // Switching off comes before the look at the user's setting, so a warning can still be cleared
    // after the user has turned the mark off.
    if (!isOn) {
        m_kinds.erase(kind);
        if (m_kinds.empty())
            Hide();
        return;
    }
    if (auto* parameters = Services().GetSysParam(); parameters && !parameters->MiniWarningMsg)
        return;
    m_kinds.insert(kind);
    m_flashesLeft = Flashes;
    SetTimer(FlashTimer, FlashMs);
    SetState(Steady);
    if (m_control)
        m_control->SetVisible(TRUE);
    ShowWindow(SW_SHOWNA);
}

void CWarningMsgStatic::Hide()
{
    KillTimer(FlashTimer);
    m_kinds.clear();
    m_flashesLeft = 0;
    m_state = Hidden;
    ShowWindow(SW_HIDE);
    if (m_control)
        m_control->SetVisible(FALSE);
}

void CWarningMsgStatic::SetState(State state)
{
    m_state = state;
    // Nothing has to be erased first, as OnPaint fills the whole client area.
    Invalidate(FALSE);
}

void CWarningMsgStatic::OnTimer(UINT_PTR)
{
    // A tick in Steady isn't counted. Starting there with 10 flashes, ticks 1 to 10 alternate the
    // two flash colors, and tick 11 brings the count to 0 and ends in Steady, after 5.5 seconds.
    if (m_state != Steady && --m_flashesLeft <= 0) {
        KillTimer(FlashTimer);
        return SetState(Steady);
    }
    SetState(m_state == FirstFlash ? SecondFlash : FirstFlash);
}

void CWarningMsgStatic::OnPaint()
{
    CPaintDC dc(this);
    CXTPClientRect client(this);
    dc.FillSolidRect(client, ColorsOfState[m_state].back);
    LOGFONT description { .lfHeight = Size.cy, .lfWeight = FW_BOLD, .lfFaceName = "微軟正黑體" };
    CFont font;
    font.CreateFontIndirect(description);
    CContextObjHandler selected(&dc, &font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(ColorsOfState[m_state].text);
    dc.DrawText("！", client, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

void CWarningMsgStatic::OnMouseMove(UINT, CPoint)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_HOVER | TME_LEAVE, .hwndTrack = m_hWnd, .dwHoverTime = HoverMs };
    TrackMouseEvent(&track);
}

LRESULT CWarningMsgStatic::OnHover(WPARAM, LPARAM)
{
    if (m_state == Steady)
        SetState(Hovered);
    return 0;
}

void CWarningMsgStatic::OnMouseLeave()
{
    if (m_state == Hovered)
        SetState(Steady);
}

void CWarningMsgStatic::OnLButtonDown(UINT, CPoint)
{
    // Create must have been given a callback, since calling an empty one throws.
    if (m_state != Hidden)
        m_onClick();
}
