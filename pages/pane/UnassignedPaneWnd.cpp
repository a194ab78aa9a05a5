/*
 * Paints a cell without content: the mode's name, centred in a frame whose light and dark edges
 * swap once a second. Draw leaves the frame's rectangle in m_frame, which the timer invalidates
 * and the mouse handlers test against, so both work with the place last painted. When the pane
 * data reports a missing kind, Draw puts a note below the caption in place of the frame, and
 * neither the flashing nor the hand cursor applies.
 */
#include "pages/pane/UnassignedPaneWnd.h"

#include "pages/pane/PaneData.h"
#include "services/LoginControl.h"
#include "shell/AppValues.h"
#include "shell/Messages.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

IMPLEMENT_DYNCREATE(CUnassignedPaneWnd, CPaneWnd)

BEGIN_MESSAGE_MAP(CUnassignedPaneWnd, CPaneWnd)
ON_WM_CREATE()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SETCURSOR()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnLookChanged)
ON_MESSAGE(WM_PANE_AFTERLOGIN, OnLookChanged)
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR FlashTimer = 1;
constexpr UINT FlashPeriodMs = 1000;
constexpr UINT MissingKindText = 58451;

}

// It wants no data, so the symbol hub doesn't learn of it.
int CUnassignedPaneWnd::OnCreate(const CREATESTRUCT*)
{
    SetTimer(FlashTimer, FlashPeriodMs);
    return 0;
}

bool CUnassignedPaneWnd::IsStandingIn() const
{
    // Without pane data it counts as an ordinary empty pane.
    return GetPaneData() && GetPaneData()->IsKindMissing();
}

// ---- Drawing ------------------------------------------------------------------------------------------------------

CFontRef* CUnassignedPaneWnd::ChooseCaptionFont(CDC* dc, const CString& caption, int width) const
{
    auto* fonts = Services().GetFontMgr();
    if (!fonts)
        return nullptr;
    auto* chosen = fonts->GetFontOfSize(fonts->GetSmallestListSize());
    // Tries the sizes in this order and stops at the first that makes the caption wider than two
    // thirds of the pane. In a pane 300 wide the limit is 200: a caption of 180 is taken, one of
    // 210 ends the search. The starting font isn't measured, so a narrow pane still gets it.
    for (int size : { fonts->GetThirteenthListSize(), fonts->GetRange14Size() }) {
        auto* font = fonts->GetFontOfSize(size);
        if (font && font->CalcTextSizeCached(dc, caption).cx > width * 2 / 3)
            break;
        chosen = font ? font : chosen;
    }
    return chosen;
}

void CUnassignedPaneWnd::Draw(CDC* dc)
{
    auto* colors = GetColorSetOf(this);
    if (!dc || !colors)
        return;
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, colors->GetColor(ColorPaneBack));
    auto caption = GetModeName();
    auto* font = ChooseCaptionFont(dc, caption, client.Width());
    if (!font)
        return;

    CSize size = font->CalcTextSizeCached(dc, caption);
    // A caption wider than the pane runs over evenly on both sides: 140 in a width of 100 starts
    // at -20.
    CRect text(CPoint((client.Width() - size.cx) / 2, (client.Height() - size.cy) / 2), size);
    CContextObjHandler selected(dc, font->GetFont());
    CColorText ink(dc, colors->GetColor(ColorPlain));
    CColorBk ground(dc, colors->GetColor(ColorPaneBack));
    dc->DrawText(caption, text, DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
    if (IsStandingIn())
        return DrawMissingKindNote(
            dc, CRect(0, text.bottom, client.right, client.bottom), colors->GetColor(ColorTabText));

    CSize margin = font->CalcTextSizeCached(dc, "國");
    auto light = colors->GetColor(ColorHeadingLight), dark = colors->GetColor(ColorHeadingBack);
    if (m_isFlashed)
        std::swap(light, dark);
    m_frame = text;
    m_frame.InflateRect(margin.cx, margin.cy);
    dc->Draw3dRect(m_frame, light, dark);
    // The second rectangle lies one pixel outside the first, and m_frame ends as the outer one, so
    // invalidating it repaints both.
    m_frame.InflateRect(1, 1);
    dc->Draw3dRect(m_frame, light, dark);
}

void CUnassignedPaneWnd::DrawMissingKindNote(CDC* dc, CRect place, COLORREF color) const
{
    constexpr int Size = 12, Margin = 8;
    auto* font = Services().GetFontMgr()->GetFontOfSize(Size);
    CContextObjHandler selected(dc, font ? font->GetFont() : nullptr);
    CColorText ink(dc, color);
    place.DeflateRect(Margin, Margin);
    dc->DrawText(GetString(MissingKindText), place, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
}

void CUnassignedPaneWnd::OnTimer(UINT_PTR id)
{
    if (id != FlashTimer || IsSplitterTracking() || !IsWindowVisible() || IsStandingIn())
        return;
    m_isFlashed = !m_isFlashed;
    // Draw fills the background itself, so no erasing is asked for.
    InvalidateRect(m_frame, FALSE);
}

LRESULT CUnassignedPaneWnd::OnLookChanged(WPARAM, LPARAM)
{
    Invalidate();
    return 0;
}

// ---- Input --------------------------------------------------------------------------------------------------------

void CUnassignedPaneWnd::OnKeyDown(UINT key, UINT, UINT)
{
    if (key == VK_RETURN)
        OpenContentWizardOnEmpty();
}

// Beside the frame the first click only picks the cell, for pasting or splitting, and the wizard doesn't come up.
void CUnassignedPaneWnd::OnLButtonDown(UINT, CPoint point)
{
    if (!IsLoggedIn())
        return;
    // The order matters. In the frame the cell becomes active before the wizard is asked for;
    // elsewhere it does so afterwards, so a click on an inactive cell only activates it and the
    // next one asks.
    if (m_frame.PtInRect(point))
        ActivatePaneFrame();
    OpenContentWizardOnEmpty();
    ActivatePaneFrame();
}

void CUnassignedPaneWnd::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (!m_frame.PtInRect(point)) // there the first click has asked already
        CPaneWnd::OnLButtonDblClk(flags, point);
}

BOOL CUnassignedPaneWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (HCURSOR pagesOwn = nullptr; IsStandingIn() || GetPageCursor(&pagesOwn))
        return CPaneWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(IDC_HAND));
    // TRUE ends the handling, or the default would replace the hand.
    return TRUE;
}
