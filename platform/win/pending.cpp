/*
 * Answers for a program that has no display: FindDisplay returns null, so GetDisplayWindow creates
 * nothing, and the functions for input, frames and scroll bars do nothing or return a fixed
 * answer. Only the setters of CCmdUI act, and they reach a window only through m_pOther.
 */
#include "platform/win/dispatch.h"

// Windows without a screen: until the drawing contexts and the display are there.

Display* FindDisplay() { return nullptr; }
bool AddressInput(MSG&) { return false; }
void StopMouseTracking(const WindowRecord&) { }
LRESULT DefaultSetCursor(WindowRecord&, WPARAM, LPARAM) { return 0; }
void DefaultCalcSize(const WindowRecord&, RECT&) { }
LRESULT DefaultHitTest(WindowRecord&, CPoint) { return HTCLIENT; }
void DrawWindowFrame(WindowRecord&) { }
void PressScrollBar(WindowRecord&, int, CPoint) { }
CScrollBar* CWnd::GetScrollBarCtrl(int) const { return nullptr; }
INT_PTR CWnd::OnToolHitTest(CPoint, TOOLINFO*) const { return -1; }
void CCmdUI::Enable(BOOL on)
{
    m_bEnableChanged = TRUE;
    if (m_pOther)
        m_pOther->EnableWindow(on);
}
void CCmdUI::SetCheck(int check)
{
    if (m_pOther)
        m_pOther->SendMessage(0xF1, static_cast<WPARAM>(check));
}
void CCmdUI::SetRadio(BOOL on) { SetCheck(on); }
void CCmdUI::SetText(const char* text)
{
    if (m_pOther)
        m_pOther->SetWindowText(text);
}
