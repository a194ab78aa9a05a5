/*
 * Turns mouse and key input into changes of selection, focus, check marks and scroll position. A
 * press finds its row with HitTest and changes it directly or through ChooseOnly, while arrow keys
 * and typed text go through MoveTo. m_pressed, m_pressedAt and the mouse capture tie a press to
 * what follows, which is either a drag or a click. IsAlive is asked again where a call before it
 * can have ended the control.
 */
#include "platform/ctl/listview.h"

#include "platform/text/time.h"

void ListControlBehaviour::OnMouseDown(CPoint point, bool isRight)
{
    ::SetFocus(m_window);
    if (!IsAlive())
        return;
    LVHITTESTINFO hit { .pt = point };
    int index = HitTest(hit, false);
    m_pressed = index;
    m_pressedAt = point;
    // Only the left button captures, so only it can lead to a drag or to NM_CLICK.
    if (!isRight)
        CWnd::FromHandle(m_window)->SetCapture();
    // A press on the check box leaves selection and focus as they are.
    if (hit.flags & LVHT_ONITEMSTATEICON) {
        if (!isRight)
            ChangeState(index, Find(index)->state & Checked ? Unchecked : Checked, LVIS_STATEIMAGEMASK);
        return;
    }
    bool isControl = GetKeyState(VK_CONTROL) < 0, isShift = GetKeyState(VK_SHIFT) < 0;
    if (index < 0) {
        if (!isControl && !isShift)
            ChooseOnly(-1, false);
        return;
    }
    // A right press inside a selection of several rows keeps all of them selected.
    if (isRight && Find(index)->state & LVIS_SELECTED)
        ChangeState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    else if (isControl && !IsSingle()) {
        m_anchor = index;
        // Flips the selected bit and sets the focus; the mask keeps the other inverted bits out.
        ChangeState(index, (~Find(index)->state & LVIS_SELECTED) | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    } else
        ChooseOnly(index, isShift);
}

void ListControlBehaviour::OnMouseMove(CPoint point)
{
    if (m_pressed < 0 || ::GetCapture() != m_window)
        return;
    // The longer axis counts: a move by 3 and 3 is still a click, one by 4 and 0 a drag.
    if (std::max(std::abs(point.x - m_pressedAt.x), std::abs(point.y - m_pressedAt.y)) < DragDistance)
        return;
    // Cleared first so that further moves start no second drag. With the capture gone, the release
    // sends no NM_CLICK either.
    int dragged = std::exchange(m_pressed, -1);
    ::ReleaseCapture();
    if (IsAlive())
        Notify(LVN_BEGINDRAG, dragged, 0, m_pressedAt);
}

void ListControlBehaviour::OnMouseUp(CPoint point)
{
    bool wasPressed = ::GetCapture() == m_window;
    m_pressed = -1;
    if (!wasPressed)
        return;
    ::ReleaseCapture();
    LVHITTESTINFO hit { .pt = point };
    // A release beside the rows still notifies, with item -1.
    HitTest(hit, true);
    if (IsAlive())
        Notify(NM_CLICK, hit.iItem, hit.iSubItem, point);
}

// One row, or with `extends` all from the anchor to it; the focus goes along.
void ListControlBehaviour::ChooseOnly(int index, bool extends)
{
    if (!extends || m_anchor < 0 || IsSingle())
        m_anchor = index;
    auto [first, last] = std::minmax(m_anchor, index);
    // Rows outside the range are cleared first: anchor 7 and index 3 keep 3 to 7. The row at index
    // comes last, together with the focus.
    for (int i = 0; m_selectedCount && IsAlive() && i < GetCount(); ++i) {
        if ((i < first || i > last) && Find(i)->state & LVIS_SELECTED)
            ChangeState(i, 0, LVIS_SELECTED);
    }
    if (index < 0)
        return;
    for (int i = first; IsAlive() && i <= last; ++i) {
        if (i != index)
            ChangeState(i, LVIS_SELECTED, LVIS_SELECTED);
    }
    if (IsAlive())
        ChangeState(index, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
}

void ListControlBehaviour::MoveTo(int index)
{
    if (!GetCount())
        return;
    // Lets callers overshoot: of 10 rows, focus 5 and a page of 8 ask for 13 and get 9.
    index = std::clamp(index, 0, GetCount() - 1);
    EnsureVisible(index);
    // Ctrl moves the focus alone, so that Ctrl+Space can then flip that row.
    if (GetKeyState(VK_CONTROL) < 0 && !IsSingle())
        ChangeState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    else
        ChooseOnly(index, GetKeyState(VK_SHIFT) < 0);
}

bool ListControlBehaviour::OnKey(int key)
{
    switch (key) {
    case VK_UP:
        MoveTo(m_focused - 1);
        return true;
    case VK_DOWN:
        MoveTo(m_focused + 1);
        return true;
    case VK_PRIOR:
        MoveTo(m_focused - GetPageRows());
        return true;
    case VK_NEXT:
        MoveTo(m_focused + GetPageRows());
        return true;
    case VK_HOME:
        MoveTo(0);
        return true;
    case VK_END:
        MoveTo(GetCount() - 1);
        return true;
    case VK_LEFT:
        ScrollAcross(m_left - 12);
        return true;
    case VK_RIGHT:
        ScrollAcross(m_left + 12);
        return true;
    case VK_SPACE:
        if (auto* row = Find(m_focused)) {
            if (HasChecks())
                ChangeState(m_focused, row->state & Checked ? Unchecked : Checked, LVIS_STATEIMAGEMASK);
            else
                ChangeState(m_focused, GetKeyState(VK_CONTROL) < 0 ? ~row->state : LVIS_SELECTED, LVIS_SELECTED);
        }
        return true;
    case VK_RETURN:
        Notify(NM_RETURN, m_focused);
        // The program may have closed the window or changed the focus during NM_RETURN.
        if (IsAlive() && m_focused >= 0)
            Notify(LVN_ITEMACTIVATE, m_focused);
        return true;
    default:
        return false;
    }
}

void ListControlBehaviour::OnCharacter(char32_t character)
{
    if (character <= ' ' || GetKeyState(VK_CONTROL) < 0)
        return;
    auto& prefix = m_typed.Add(character, GetTickCount());
    // The search begins after the given row. With focus on 4, a growing prefix may match 4 again,
    // while a repeated letter goes on from 5.
    int found = FindRow(
        m_typed.IsRepeated() ? m_focused : m_focused - 1, { .flags = LVFI_PARTIAL | LVFI_WRAP, .psz = prefix });
    if (found >= 0)
        MoveTo(found);
}
