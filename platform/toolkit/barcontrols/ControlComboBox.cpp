/*
 * Puts a combo box on a command bar: a field drawn by the paint manager, an optional edit window
 * over it, and a drop-down that is itself a Windows list box. The rows live in that list box's
 * window, which is created hidden at the first request for a row and so also serves while closed.
 * Clicks and keys open the list; a row chosen there goes through Choose, which sets the text,
 * closes the list and executes the control. The current text is kept in the edit window while
 * there is one and in m_text otherwise, so creating and removing the field must carry it across.
 */
#include "platform/toolkit/barcontrols/ControlComboBox.h"

#include "platform/toolkit/bars/CommandBars.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/popup/MenuTracker.h"

IMPLEMENT_DYNCREATE(CXTPControlComboBoxEditCtrl, CXTPControlEditCtrl)
IMPLEMENT_DYNCREATE(CXTPControlComboBoxList, CXTPPopupBar)
IMPLEMENT_DYNCREATE(CXTPControlComboBox, CXTPControlPopup)

CXTPControlComboBox* CXTPControlComboBoxEditCtrl::GetControlComboBox() const
{
    return DYNAMIC_DOWNCAST(CXTPControlComboBox, m_control);
}

// ---- The list ---------------------------------------------------------------------------------------------------

// What a pop-up bar does with the mouse and with painting is the list box's own affair here.
BEGIN_MESSAGE_MAP(CXTPControlComboBoxList, CWnd)
ON_WM_DESTROY()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_NCLBUTTONDOWN()
ON_WM_ACTIVATEAPP()
END_MESSAGE_MAP()

namespace {

constexpr UINT SizingBottom = 6; // WM_SIZING's number of that edge
// Least height in pixels, borders included, that dragging can leave.
constexpr int SmallestHeight = 24;

}

CXTPControlComboBox* CXTPControlComboBoxList::GetComboBox() const
{
    return DYNAMIC_DOWNCAST(CXTPControlComboBox, GetParentControl());
}

CFont* CXTPControlComboBoxList::GetListFont() const
{
    return GetPaintManager()->GetRegularFont();
}

BOOL CXTPControlComboBoxList::CreateListBox()
{
    // No LBS_SORT, so rows stay in the order they were added. LBS_NOINTEGRALHEIGHT keeps the exact
    // height that Popup and SizeTo ask for, where a list box would otherwise shrink to whole rows.
    DWORD style = WS_POPUP | WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_HASSTRINGS | LBS_NOINTEGRALHEIGHT;
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, "LISTBOX", "", style, 0, 0, 0, 0,
        HandleOf(GetOwnerWindow()), nullptr);
}

BOOL CXTPControlComboBoxList::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message != WM_CTLCOLORLISTBOX)
        return CXTPPopupBar::OnChildNotify(message, wParam, lParam, result);
    auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
    dc->SetTextColor(GetPaintManager()->GetColor(xtpColorText));
    dc->SetBkColor(GetPaintManager()->GetColor(xtpColorWindow));
    *result = 0;
    return TRUE;
}

BOOL CXTPControlComboBoxList::SharesKeyboard() const
{
    auto* combo = GetComboBox();
    return combo && combo->IsEditable();
}

BOOL CXTPControlComboBoxList::Popup(CXTPControlPopup* control, BOOL)
{
    auto* combo = DYNAMIC_DOWNCAST(CXTPControlComboBox, control);
    if (!combo || !combo->GetParent() || !EnsureListBox())
        return FALSE;
    SetFont(GetListFont(), FALSE);
    // The handle is kept because Prepare may lead to the window being destroyed or the control
    // leaving its bar; both are checked again before anything is shown.
    auto window = m_hWnd;
    Prepare();
    if (!::IsWindow(window) || !combo->GetParent())
        return FALSE;
    // Owner-drawn lists keep their own row height. For others it is measured on a full-height
    // Chinese character, so that mixed text fits, with 4 pixels of air.
    if (!(GetStyle() & LBS_OWNERDRAWFIXED)) {
        CClientDC dc(nullptr);
        CContextObjHandler font(&dc, GetListFont());
        SendMessage(LB_SETITEMHEIGHT, 0, dc.GetTextExtent("國").cy + 4);
    }
    // An empty list still gets the height of one row, and the inner max keeps the upper bound of
    // clamp from falling below the lower. With 30 rows, a limit of 12 and rows of 18 pixels the
    // height is 12 * 18 + 2 = 218, the 2 being the borders.
    int rows = std::clamp(combo->GetCount(), 1, std::max(1, combo->GetDropDownItemCount()));
    auto rowHeight = static_cast<int>(SendMessage(LB_GETITEMHEIGHT));
    ShowAtComboBox(
        combo, { std::max<int>(combo->GetDropDownWidth(), combo->GetFieldRect().Width()), rows * rowHeight + 2 });
    SetTrackingMode(TRUE);
    return TRUE;
}

void CXTPControlComboBoxList::ShowAtComboBox(CXTPControlComboBox* combo, CSize size)
{
    CRect field = combo->GetFieldRect();
    combo->GetParent()->ClientToScreen(&field);
    auto rect = PlacePopup({ field.left, field.bottom }, size, CXTPDrawHelpers::GetWorkArea(field), field, 0, false);
    SetWindowPos(&wndTopMost, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE);
    ShowWindow(SW_SHOWNA);
}

void CXTPControlComboBoxList::SetTrackingMode(BOOL on)
{
    // A drag cannot outlive the open list; a flag left set would keep OnKillFocus from closing it
    // next time.
    if (!on)
        m_isSizing = FALSE;
    CXTPPopupBar::SetTrackingMode(on);
}

int CXTPControlComboBoxList::FindRow(CPoint point) const
{
    // LB_ITEMFROMPOINT answers with the nearest row even for a point outside, so such points are
    // sorted out first.
    if (!CXTPClientRect(this).PtInRect(point))
        return -1;
    auto found = ::SendMessage(m_hWnd, LB_ITEMFROMPOINT, 0, MAKELPARAM(point.x, point.y));
    return HIWORD(static_cast<std::uintptr_t>(found)) ? -1 : LOWORD(static_cast<std::uintptr_t>(found));
}

// Rows out of range stop at the ends: of 5 rows, 7 becomes 4 and -3 becomes 0. An empty list is
// left alone.
void CXTPControlComboBoxList::MoveTo(int row)
{
    int count = static_cast<int>(SendMessage(LB_GETCOUNT));
    if (count > 0)
        SendMessage(LB_SETCURSEL, static_cast<WPARAM>(std::clamp(row, 0, count - 1)));
}

void CXTPControlComboBoxList::OnMouseMove(UINT, CPoint point)
{
    if (m_isSizing) {
        // The mouse is captured during the drag and its point is relative to the client area,
        // while SizeTo wants a screen position.
        ClientToScreen(&point);
        SizeTo(point.y);
        return;
    }
    int row = FindRow(point);
    if (row >= 0 && row != SendMessage(LB_GETCURSEL))
        SendMessage(LB_SETCURSEL, static_cast<WPARAM>(row));
}

void CXTPControlComboBoxList::OnLButtonUp(UINT, CPoint point)
{
    if (m_isSizing) {
        ClientToScreen(&point);
        SizeTo(point.y);
        // With the capture set, the release arrives as a client message, so it is passed on as the
        // non-client one that ends a press on the border. m_isSizing is cleared last: until then a
        // loss of focus does not close the list.
        ReleaseCapture();
        SendMessage(WM_NCLBUTTONUP, HTBOTTOM, MAKELPARAM(point.x, point.y));
        m_isSizing = FALSE;
        return;
    }
    int row = FindRow(point);
    if (auto* combo = row >= 0 ? GetComboBox() : nullptr) {
        CXTPControlCall call(combo);
        combo->Choose(row);
    }
}

// The window manager does not size pop-ups.
void CXTPControlComboBoxList::OnNcLButtonDown(UINT hitTest, CPoint point)
{
    if (hitTest != HTBOTTOM) {
        Default();
        return;
    }
    m_isSizing = TRUE;
    // Distance from the pointer to the lower edge, so that the edge doesn't jump to the pointer.
    // Pressed at 497 with the edge at 500 it is 3; a pointer moved to 547 then puts the edge at
    // 550.
    m_sizingGrip = CXTPWindowRect(this).bottom - point.y;
    SetCapture();
}

void CXTPControlComboBoxList::SizeTo(int screenY)
{
    CRect rect = CXTPWindowRect(this);
    rect.bottom = std::max<int>(rect.top + SmallestHeight, screenY + m_sizingGrip);
    // The handler of WM_SIZING gets the address of rect and may alter it, so the size is taken
    // from rect only afterwards.
    SendMessage(WM_SIZING, SizingBottom, reinterpret_cast<LPARAM>(static_cast<RECT*>(rect)));
    SetWindowPos(nullptr, 0, 0, rect.Width(), rect.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// Keys while the list is open. xtpKeyTaken ends the matter here, xtpKeyIgnored lets the key go on,
// and xtpKeyForWindow leaves it to an input method that is composing text in the field.
int CXTPControlComboBoxList::OnHookKeyDown(UINT key, LPARAM)
{
    auto* combo = GetComboBox();
    if (!combo)
        return xtpKeyIgnored;
    if (combo->GetEditCtrl() && combo->GetEditCtrl()->IsComposing())
        return xtpKeyForWindow;
    CXTPControlCall call(combo);
    int row = static_cast<int>(SendMessage(LB_GETCURSEL));
    // One row less than fit, so that a row of the old page stays in view: 216 pixels with rows of
    // 18 give 12 - 1 = 11. Both max calls guard against zero, in the divisor and in the step.
    int page
        = std::max(1, CXTPClientRect(this).Height() / std::max(1, static_cast<int>(SendMessage(LB_GETITEMHEIGHT))) - 1);
    switch (key) {
    case VK_UP:
    case VK_DOWN:
        MoveTo(row < 0 ? 0 : row + (key == VK_DOWN ? 1 : -1));
        return xtpKeyTaken;
    case VK_PRIOR:
    case VK_NEXT:
        MoveTo(row + (key == VK_NEXT ? page : -page));
        return xtpKeyTaken;
    case VK_HOME:
    case VK_END:
        // In an editable box these keys belong to the caret; the break leads to the xtpKeyIgnored
        // below.
        if (combo->IsEditable())
            break;
        MoveTo(key == VK_HOME ? 0 : static_cast<int>(SendMessage(LB_GETCOUNT)) - 1);
        return xtpKeyTaken;
    case VK_RETURN:
        if (row >= 0)
            combo->Choose(row);
        else {
            // Without a selected row Enter stands for the typed text. The list is closed first,
            // and the control is executed only if call still holds after that.
            SetTrackingMode(FALSE);
            if (call)
                combo->OnExecute();
        }
        return xtpKeyTaken;
    case VK_ESCAPE:
    case VK_F4:
        SetTrackingMode(FALSE);
        return xtpKeyTaken;
    case VK_TAB:
        SetTrackingMode(FALSE);
        return xtpKeyIgnored;
    default:
        break;
    }
    if (combo->IsEditable())
        return xtpKeyIgnored;
    // In a box without typing, a character jumps to the next row that begins with it. The search
    // starts after the current row and wraps around, so repeating the key walks through all rows
    // with that initial.
    if (auto character = GetMnemonicOf(key)) {
        std::string prefix;
        AppendCharacter(prefix, character);
        if (int found = combo->FindString(row, prefix.c_str()); found >= 0)
            MoveTo(found);
    }
    return xtpKeyTaken;
}

// Rows exist only in the window of the source, so they are read from it one by one; a source
// without a window or rows leaves this list untouched. Item data is copied as a bare value: if it
// is a pointer, both lists then refer to the same object.
void CXTPControlComboBoxList::Copy(const CXTPCommandBar* source)
{
    CXTPPopupBar::Copy(source);
    auto list = source->GetSafeHwnd();
    auto count = list ? static_cast<int>(::SendMessage(list, LB_GETCOUNT)) : 0;
    if (!count || !EnsureListBox())
        return;
    for (int i = 0; i < count; ++i) {
        CString text;
        auto length = static_cast<int>(::SendMessage(list, LB_GETTEXTLEN, static_cast<WPARAM>(i)));
        ::SendMessage(list, LB_GETTEXT, static_cast<WPARAM>(i), reinterpret_cast<LPARAM>(text.GetBuffer(length)));
        text.ReleaseBuffer();
        // Data goes to the index the list box returns, since a list created with a sorting style
        // may put the row elsewhere than at i.
        auto row = SendMessage(LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.GetString()));
        SendMessage(
            LB_SETITEMDATA, static_cast<WPARAM>(row), ::SendMessage(list, LB_GETITEMDATA, static_cast<WPARAM>(i)));
    }
    SendMessage(LB_SETCURSEL, static_cast<WPARAM>(::SendMessage(list, LB_GETCURSEL)));
}

// ---- The box ----------------------------------------------------------------------------------------------------

CXTPControlComboBox::CXTPControlComboBox()
    : CXTPControlPopup(xtpControlPopup)
{
    SetCommandBar(new CXTPControlComboBoxList);
}

CXTPControlComboBox::~CXTPControlComboBox()
{
    // The field's window must not outlive the control it reports to.
    OnRemoved();
}

// Sends a message to the list box, creating its window if need be, so even GetCount may create it.
// LB_ERR, which is -1, comes back when there is no list or no window; the result is cut to int.
int CXTPControlComboBox::Ask(UINT message, int wParam, const char* text) const
{
    auto* list = GetList();
    if (!list || !list->EnsureListBox())
        return LB_ERR;
    return static_cast<int>(list->SendMessage(message, static_cast<WPARAM>(wParam), reinterpret_cast<LPARAM>(text)));
}

CString CXTPControlComboBox::GetText(int index) const
{
    CString text;
    int length = Ask(LB_GETTEXTLEN, index);
    if (length <= 0)
        return text;
    GetList()->SendMessage(LB_GETTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(text.GetBuffer(length)));
    text.ReleaseBuffer();
    return text;
}

DWORD_PTR CXTPControlComboBox::GetItemData(int index) const
{
    // Not by way of Ask, whose int would cut off the upper half of a 64-bit value.
    return GetList() && GetList()->EnsureListBox()
        ? static_cast<DWORD_PTR>(GetList()->SendMessage(LB_GETITEMDATA, static_cast<WPARAM>(index)))
        : 0;
}

void CXTPControlComboBox::SetItemData(int index, DWORD_PTR data)
{
    if (GetList() && GetList()->EnsureListBox())
        GetList()->SendMessage(LB_SETITEMDATA, static_cast<WPARAM>(index), static_cast<LPARAM>(data));
}

// A negative index clears both selection and text.
void CXTPControlComboBox::SetCurSel(int index)
{
    Ask(LB_SETCURSEL, index);
    SetEditText(index >= 0 ? GetText(index) : CString());
}

CString CXTPControlComboBox::GetEditText() const
{
    if (!m_edit)
        return m_text;
    CString text;
    m_edit->GetWindowText(text);
    return text;
}

void CXTPControlComboBox::SetEditText(const char* text)
{
    if (m_text != text)
        Redraw();
    m_text = text;
    // An equal text is not set again, which would move the caret.
    if (!m_edit || GetEditText() == m_text)
        return;
    // Setting the window's text reports a change just as typing does; the flag makes
    // OnFieldChanged stop before OnEditChanged, which would drop the selected row.
    m_isSettingText = true;
    m_edit->SetWindowText(text);
    m_isSettingText = false;
}

void CXTPControlComboBox::SetDropDownListStyle(BOOL isEditable)
{
    if (std::exchange(m_isEditable, isEditable) == isEditable)
        return;
    if (isEditable)
        CreateEdit();
    else
        OnRemoved();
    RequestLayout();
}

// Tried from OnAdded, SetRect and SetDropDownListStyle, as the bar may get its window later than
// the control is added. Repeated calls do no harm: an existing field is kept, and the result tells
// whether there is one.
BOOL CXTPControlComboBox::CreateEdit()
{
    // In menus the list alone is offered: a field there would take the focus from the program's window.
    if (m_edit || !m_isEditable || IsOnPopup() || !GetParent() || !GetParent()->GetSafeHwnd())
        return m_edit != nullptr;
    m_edit = CreateEditControl();
    if (!m_edit->CreateOn(this, this, m_text)) {
        delete std::exchange(m_edit, nullptr);
        return FALSE;
    }
    PlaceEdit();
    return TRUE;
}

void CXTPControlComboBox::OnRemoved()
{
    if (!m_edit)
        return;
    // The text is saved before its window goes. m_edit is cleared before Destroy, so that
    // notifications during the destruction find no field.
    m_text = GetEditText();
    std::exchange(m_edit, nullptr)->Destroy();
}

// ---- Its place --------------------------------------------------------------------------------------------------

int CXTPControlComboBox::GetThumbWidth() const
{
    return 16;
}

int CXTPControlComboBox::GetLabelWidth() const
{
    if (!GetParent())
        return 0;
    // An icon takes its width and 4 pixels, a caption its width and 6: icon 16 and caption 40 give
    // 20 + 46 = 66.
    int width
        = GetStyle() == xtpButtonIcon || GetStyle() == xtpButtonIconAndCaption ? GetParent()->GetIconSize().cx + 4 : 0;
    if (!IsLabelVisible() || GetCaption().IsEmpty())
        return width;
    CClientDC dc(nullptr);
    return width + GetPaintManager()->DrawControlText(&dc, const_cast<CXTPControlComboBox*>(this), CRect(), FALSE).cx
        + 6;
}

CRect CXTPControlComboBox::GetFieldRect() const
{
    CRect field = GetRect();
    field.left = std::min<int>(field.right, field.left + GetLabelWidth());
    return field;
}

void CXTPControlComboBox::PlaceEdit()
{
    if (!m_edit)
        return;
    CRect place = GetFieldRect();
    // Leaves the frame and the thumb uncovered: a field from 100 to 220 gets an edit window from
    // 103 to 203, as 220 - (16 + 1) = 203.
    place.DeflateRect(3, 1, GetThumbWidth() + 1, 1);
    bool isShown = IsVisible() && !place.IsRectEmpty();
    if (isShown)
        m_edit->MoveWindow(place);
    // True only when the window's visibility differs from the one wanted. SW_SHOWNA shows it
    // without activating it.
    if (!m_edit->IsWindowVisible() == isShown)
        m_edit->ShowWindow(isShown ? SW_SHOWNA : SW_HIDE);
}

void CXTPControlComboBox::OnCalcDynamicSize(DWORD mode)
{
    // Hidden on a vertical bar. The flags pass through SetHideFlags, which also hides or shows the
    // edit window.
    SetHideFlags(mode & xtpLayoutVertical ? GetHideFlags() | xtpHideVertical : GetHideFlags() & ~xtpHideVertical);
}

CSize CXTPControlComboBox::GetSize(CDC* dc)
{
    return GetPaintManager()->DrawControlComboBox(dc, this, FALSE);
}
void CXTPControlComboBox::Draw(CDC* dc)
{
    GetPaintManager()->DrawControlComboBox(dc, this, TRUE);
}

void CXTPControlComboBox::SetRect(CRect rect)
{
    CXTPControlPopup::SetRect(rect);
    CreateEdit();
    PlaceEdit();
}

void CXTPControlComboBox::SetHideFlags(DWORD flags)
{
    CXTPControlPopup::SetHideFlags(flags);
    PlaceEdit();
}

void CXTPControlComboBox::SetEnabled(BOOL enabled)
{
    if (GetEnabled() == enabled)
        return;
    CXTPControlPopup::SetEnabled(enabled);
    if (m_edit)
        m_edit->EnableWindow(enabled);
}

void CXTPControlComboBox::DrawEditText(CDC* dc, CRect rect)
{
    dc->DrawText(GetEditText(), &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

// ---- Use --------------------------------------------------------------------------------------------------------

BOOL CXTPControlComboBox::IsFocused() const
{
    return m_edit && ::GetFocus() == m_edit->GetSafeHwnd();
}

void CXTPControlComboBox::OnClick(BOOL isKeyboard, CPoint)
{
    if (!GetEnabled() || (m_edit && m_edit->IsComposing()))
        return;
    // By keyboard an editable box first gets the focus; once it has it, the same key executes. All
    // other clicks toggle the list.
    if (isKeyboard && m_edit) {
        if (IsFocused())
            OnExecute();
        else
            m_edit->SetFocus();
        return;
    }
    if (IsDropped())
        ClosePopup();
    else
        OpenPopup(FALSE);
}

BOOL CXTPControlComboBox::OnSetPopup(BOOL open)
{
    if (open) {
        // The field takes the focus before the list opens, which also records the text and row
        // that RestoreBefore returns to.
        if (m_edit && !IsFocused())
            m_edit->SetFocus();
        return GetCount() > 0;
    }
    // Walking through the list changes nothing until a row is chosen.
    Ask(LB_SETCURSEL, GetEditText().IsEmpty() ? -1 : FindStringExact(-1, GetEditText()));
    return TRUE;
}

void CXTPControlComboBox::Choose(int index)
{
    CXTPControlCall call(this);
    SetCurSel(index);
    ClosePopup();
    if (!call)
        return;
    // OnSetPopup selects by text and finds the first match: with rows "10", "12", "10" and index 2
    // it would leave row 0 selected.
    Ask(LB_SETCURSEL, index); // texts may occur twice
    // All text is selected, so that typing replaces it.
    if (m_edit)
        m_edit->SetSel(0, -1);
    OnExecute();
}

// Keys while the field has the focus and the list is not handling them. IsFocused implies that
// m_edit is set, which the next check relies on.
int CXTPControlComboBox::OnHookKeyDown(UINT key, LPARAM)
{
    if (!IsFocused())
        return xtpKeyIgnored;
    if (m_edit->IsComposing())
        return xtpKeyForWindow;
    switch (key) {
    case VK_RETURN:
        OnExecute();
        return xtpKeyTaken;
    case VK_ESCAPE:
        RestoreBefore();
        LeaveField();
        return xtpKeyTaken;
    case VK_UP:
    case VK_DOWN:
    case VK_F4:
        OpenPopup(FALSE);
        return xtpKeyTaken;
    default:
        return xtpKeyIgnored;
    }
}

void CXTPControlComboBox::RestoreBefore()
{
    // SetEditText doesn't count as typing, so the selection set after it stays.
    SetEditText(m_textBefore);
    Ask(LB_SETCURSEL, m_selectionBefore);
}

void CXTPControlComboBox::LeaveField()
{
    auto* site = GetParent() ? GetParent()->GetOwnerSite() : nullptr;
    ::SetFocus(::IsWindow(m_focusBefore) && ::IsWindowVisible(m_focusBefore) ? m_focusBefore : HandleOf(site));
}

// Gaining the focus records the previous window, text and row for RestoreBefore and LeaveField;
// each new gain overwrites them.
void CXTPControlComboBox::OnFieldFocus(BOOL hasFocus, HWND other)
{
    CXTPControlCall call(this);
    if (hasFocus) {
        m_focusBefore = other;
        m_textBefore = GetEditText();
        m_selectionBefore = GetCurSel();
        OnSetFocus();
    } else
        OnKillFocus();
}

void CXTPControlComboBox::OnSetFocus()
{
    Redraw();
}

void CXTPControlComboBox::OnKillFocus()
{
    if (GetList() && !GetList()->IsSizing())
        ClosePopup();
    Redraw();
}

void CXTPControlComboBox::OnFieldChanged()
{
    // m_text follows every change, also one made by SetEditText; only typing goes on to
    // OnEditChanged.
    m_text = GetEditText();
    if (m_isSettingText)
        return;
    OnEditChanged();
}

// GetCurSel is -1 after typing, even if the text equals that of a row, until OnSetPopup(FALSE)
// looks it up again.
void CXTPControlComboBox::OnEditChanged()
{
    // A typed text stands for itself.
    if (GetCurSel() >= 0)
        Ask(LB_SETCURSEL, -1);
}

void CXTPControlComboBox::Copy(const CXTPControl* source, BOOL isRecursive)
{
    CXTPControlPopup::Copy(source, isRecursive); // with the list
    // The cast is unchecked: the source must be a combo box. m_text is set before the style,
    // because a field created by SetDropDownListStyle starts with it.
    auto* other = static_cast<const CXTPControlComboBox*>(source);
    m_text = other->GetEditText();
    m_dropDownWidth = other->m_dropDownWidth;
    m_dropDownItemCount = other->m_dropDownItemCount;
    SetDropDownListStyle(other->m_isEditable);
}
