/*
 * Puts a text field on a bar as two objects: a control that takes part in the bar's layout, and an
 * edit window that holds the text while it exists. OnAdded creates the window and is tried again
 * from SetRect; OnRemoved saves the text and destroys the window. Read-only and enabled state go
 * from the control down to the window, while focus and destruction come back through
 * CXTPControlFieldOwner. Without a window m_text stands for the content, and GetEditText picks
 * whichever applies.
 */
#include "platform/toolkit/barcontrols/ControlEdit.h"

#include "platform/toolkit/bars/CommandBars.h"

IMPLEMENT_DYNCREATE(CXTPControlEditCtrl, CEdit)
IMPLEMENT_DYNCREATE(CXTPControlEdit, CXTPControl)

// ---- The field --------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CXTPControlEditCtrl, CEdit)
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_MOUSEMOVE()
ON_MESSAGE(WM_IME_STARTCOMPOSITION, OnStartComposition)
ON_MESSAGE(WM_IME_ENDCOMPOSITION, OnEndComposition)
END_MESSAGE_MAP()

BOOL CXTPControlEditCtrl::CreateOn(CXTPControl* control, CXTPControlFieldOwner* owner, const CString& text)
{
    auto* bar = control->GetParent();
    DWORD style = WS_CHILD | ES_AUTOHSCROLL | (control->GetEnabled() ? 0 : WS_DISABLED);
    if (!Create(style, CRect(), bar, control->GetID()))
        return FALSE;
    SetFont(control->GetPaintManager()->GetRegularFont(), FALSE);
    SetWindowText(text);
    // From here on it speaks for the control.
    m_control = control;
    m_owner = owner;
    return TRUE;
}

void CXTPControlEditCtrl::Destroy()
{
    // Cleared before DestroyWindow, because OnKillFocus and PostNcDestroy can run inside it and
    // would call back into a control that may itself be in its destructor.
    m_owner = nullptr;
    m_control = nullptr;
    DestroyWindow();
}

void CXTPControlEditCtrl::PostNcDestroy()
{
    // There is still an owner only if the window went by another way than Destroy; the control
    // must then drop its pointer before this object is gone.
    if (m_owner)
        m_owner->OnFieldDestroyed();
    DeleteSelf();
}

void CXTPControlEditCtrl::OnSetFocus(CWnd* old)
{
    CEdit::OnSetFocus(old);
    if (m_owner)
        m_owner->OnFieldFocus(TRUE, HandleOf(old));
}

void CXTPControlEditCtrl::OnKillFocus(CWnd* next)
{
    // A flag left set would make OnHookKeyDown pass Enter and Escape to the window after the focus
    // returns.
    m_isComposing = FALSE;
    CEdit::OnKillFocus(next);
    if (m_owner)
        m_owner->OnFieldFocus(FALSE, HandleOf(next));
}

// The bar does not see the mouse over its fields.
void CXTPControlEditCtrl::OnMouseMove(UINT flags, CPoint point)
{
    if (m_control && m_control->GetParent())
        m_control->GetParent()->SetSelected(m_control);
    CEdit::OnMouseMove(flags, point);
}

LRESULT CXTPControlEditCtrl::OnStartComposition(WPARAM, LPARAM)
{
    m_isComposing = TRUE;
    return Default();
}

LRESULT CXTPControlEditCtrl::OnEndComposition(WPARAM, LPARAM)
{
    // The flag falls only after the default handling, so IsComposing still holds while the edit
    // window finishes the composition.
    auto result = Default();
    m_isComposing = FALSE;
    return result;
}

// ---- The control ------------------------------------------------------------------------------------------------

CXTPControlEdit::~CXTPControlEdit()
{
    OnRemoved();
}

CString CXTPControlEdit::GetEditText() const
{
    if (!m_edit)
        return m_text;
    CString text;
    m_edit->GetWindowText(text);
    return text;
}

void CXTPControlEdit::SetEditText(const char* text)
{
    m_text = text;
    // Writing an equal text again would only disturb the caret and selection.
    if (m_edit && GetEditText() != m_text)
        m_edit->SetWindowText(text);
}

void CXTPControlEdit::SetReadOnly(BOOL readOnly)
{
    m_isReadOnly = readOnly;
    if (m_edit)
        m_edit->SetReadOnly(readOnly);
}

void CXTPControlEdit::OnAdded()
{
    if (m_edit || !GetParent() || !GetParent()->GetSafeHwnd() || IsOnPopup())
        return;
    m_edit = CreateEditControl();
    if (!m_edit->CreateOn(this, this, m_text)) {
        delete std::exchange(m_edit, nullptr);
        return;
    }
    m_edit->SetReadOnly(m_isReadOnly);
}

void CXTPControlEdit::OnRemoved()
{
    if (!m_edit)
        return;
    // Read while m_edit is still set; afterwards GetEditText would return the old m_text.
    m_text = GetEditText();
    std::exchange(m_edit, nullptr)->Destroy();
}

BOOL CXTPControlEdit::IsFocused() const
{
    return m_edit && ::GetFocus() == m_edit->GetSafeHwnd();
}
CSize CXTPControlEdit::GetSize(CDC* dc)
{
    return GetPaintManager()->DrawControlEdit(dc, this, FALSE);
}
void CXTPControlEdit::Draw(CDC* dc)
{
    GetPaintManager()->DrawControlEdit(dc, this, TRUE);
}

void CXTPControlEdit::OnCalcDynamicSize(DWORD mode)
{
    SetHideFlags(mode & xtpLayoutVertical ? GetHideFlags() | xtpHideVertical : GetHideFlags() & ~xtpHideVertical);
}

void CXTPControlEdit::SetRect(CRect rect)
{
    CXTPControl::SetRect(rect);
    // A control added before its bar had a window gets its field here, at the first layout after
    // that.
    OnAdded();
    PlaceEdit();
}

void CXTPControlEdit::PlaceEdit()
{
    if (!m_edit)
        return;
    CRect field = GetRect();
    // With a label of 40, a control from 0,0 to 140,22 gives a field from 43,2 to 138,20. A label
    // that leaves no width makes the field empty, and the window is hidden.
    field.left += m_labelWidth;
    field.DeflateRect(3, 2, 2, 2);
    bool isShown = IsVisible() && !field.IsRectEmpty();
    if (isShown)
        m_edit->MoveWindow(field);
    if (!m_edit->IsWindowVisible() == isShown)
        m_edit->ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
}

void CXTPControlEdit::SetHideFlags(DWORD flags)
{
    CXTPControl::SetHideFlags(flags);
    PlaceEdit();
}

void CXTPControlEdit::SetEnabled(BOOL enabled)
{
    if (GetEnabled() == enabled)
        return;
    CXTPControl::SetEnabled(enabled);
    if (m_edit)
        m_edit->EnableWindow(enabled);
}

void CXTPControlEdit::OnClick(BOOL, CPoint)
{
    if (!m_edit || !GetEnabled())
        return;
    m_edit->SetFocus();
    m_edit->SetSel(0, -1);
}

int CXTPControlEdit::OnHookKeyDown(UINT key, LPARAM)
{
    if (!IsFocused())
        return xtpKeyIgnored;
    if (m_edit->IsComposing())
        return xtpKeyForWindow;
    if (key == VK_RETURN) {
        OnExecute();
        return xtpKeyTaken;
    }
    if (key != VK_ESCAPE)
        return xtpKeyIgnored;
    // m_textBefore dates from the arrival of the focus and Enter does not renew it here, so Escape
    // also takes back text that was already executed.
    SetEditText(m_textBefore);
    ::SetFocus(::IsWindow(m_focusBefore) ? m_focusBefore : HandleOf(GetParent()->GetOwnerSite()));
    return xtpKeyTaken;
}

void CXTPControlEdit::OnSetFocus()
{
    m_textBefore = GetEditText();
    Redraw();
}

void CXTPControlEdit::OnKillFocus()
{
    Redraw();
}

void CXTPControlEdit::OnFieldChanged()
{
    // Keeps m_text current, since OnFieldDestroyed only drops the pointer and can no longer read
    // the window. It is set before OnEditChanged so that overrides find the new text.
    m_text = GetEditText();
    OnEditChanged();
}

void CXTPControlEdit::Copy(const CXTPControl* source, BOOL isRecursive)
{
    CXTPControl::Copy(source, isRecursive);
    auto* other = static_cast<const CXTPControlEdit*>(source);
    m_text = other->GetEditText();
    m_showsLabel = other->m_showsLabel;
    m_isReadOnly = other->m_isReadOnly;
}
