/*
 * Opens a pop-up bar from a control and frees that bar with it. A click or a hover leads to
 * OpenPopup, which lets OnSetPopup fill the pop-up or refuse, then ties it to this control and its
 * command bars and shows it. The pop-up is made by GetPopupBar when first needed.
 */
#include "platform/toolkit/bars/ControlPopup.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/win/menu.h"

IMPLEMENT_DYNCREATE(CXTPControlPopup, CXTPControl)

CXTPControlPopup::~CXTPControlPopup()
{
    if (m_popup)
        m_popup->Free();
}

CXTPPopupBar* CXTPControlPopup::GetPopupBar()
{
    if (!m_popup)
        SetCommandBar(new CXTPPopupBar);
    return m_popup;
}

void CXTPControlPopup::SetCommandBar(CXTPPopupBar* popup)
{
    // Without this test, setting the present pop-up again would free it and then keep it.
    if (m_popup == popup)
        return;
    if (m_popup)
        m_popup->Free();
    m_popup = popup;
    if (!m_popup)
        return;
    m_popup->SetParentControl(this);
    m_popup->SetCommandBars(GetCommandBars());
}

void CXTPControlPopup::SetMenu(CMenu* menu)
{
    GetPopupBar()->SetCommandBars(GetCommandBars());
    GetPopupBar()->LoadMenu(menu);
}

BOOL CXTPControlPopup::IsPoppedUp() const
{
    return m_popup && m_popup->IsTrackingMode();
}

CRect CXTPControlPopup::GetSplitRect() const
{
    CRect rect = GetRect();
    // For other types the whole control counts as the arrow, so ActsOnPress holds anywhere on it.
    // A split button from 0 to 40 on a tool bar gives 27 to 40.
    if (m_type == xtpControlSplitButton)
        rect.left = rect.right - (IsOnPopup() ? 18 : 13);
    return rect;
}

BOOL CXTPControlPopup::ActsOnPress(CPoint point) const
{
    return GetSplitRect().PtInRect(point);
}

void CXTPControlPopup::OnClick(BOOL isKeyboard, CPoint point)
{
    if (!GetEnabled())
        return;
    // A keyboard click has no meaningful point, so it opens the pop-up and does not execute.
    if (m_type == xtpControlSplitButton && !isKeyboard && !GetSplitRect().PtInRect(point)) {
        OnExecute();
        return;
    }
    if (!IsPoppedUp())
        OpenPopup(isKeyboard);
    else if (!IsOnPopup())
        menu_tracker::CloseAll();
}

void CXTPControlPopup::OnMouseHover()
{
    if (IsOnPopup() && GetEnabled() && !IsPoppedUp())
        OpenPopup(FALSE);
}

BOOL CXTPControlPopup::OnSetSelected(int selected)
{
    return CXTPControl::OnSetSelected(selected);
}

BOOL CXTPControlPopup::OnSetPopup(BOOL open)
{
    if (open)
        GetPopupBar();
    return TRUE;
}

void CXTPControlPopup::OpenPopup(BOOL selectFirst)
{
    if (IsPoppedUp() || !GetParent())
        return;
    CXTPControlCall call(this);
    // An override of OnSetPopup may get this control removed or take the pop-up away, so both are
    // tested before members are used.
    if (!OnSetPopup(TRUE) || !call || !m_popup)
        return;
    CWnd::CancelToolTips();
    m_popup->SetParentControl(this);
    m_popup->SetCommandBars(GetCommandBars());
    m_popup->Popup(this, selectFirst);
    if (call)
        Redraw();
}

void CXTPControlPopup::ClosePopup()
{
    if (m_popup)
        m_popup->SetTrackingMode(FALSE);
}

void CXTPControlPopup::Copy(const CXTPControl* source, BOOL isRecursive)
{
    CXTPControl::Copy(source, isRecursive);
    auto* other = static_cast<const CXTPControlPopup*>(source);
    m_type = other->m_type;
    // When the source has no pop-up, the present one stays.
    if (other->m_popup)
        SetCommandBar(static_cast<CXTPPopupBar*>(other->m_popup->Clone()));
}
