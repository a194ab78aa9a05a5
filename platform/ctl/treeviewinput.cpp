/*
 * Turns clicks, keys and typed characters into selection, expansion, ticks and text edits. Mouse
 * input is sorted by what HitTest finds, keys by row number. An edit runs from BeginEdit, which
 * places an EDIT window over the text and observes its messages, to EndEdit, which asks the parent
 * whether the new text holds. Notifications and focus changes can run the parent's code, which may
 * destroy the control, so IsAlive is checked before members are used again.
 */
#include "platform/ctl/treeview.h"

#include "platform/ctl/edit.h"
#include "platform/text/time.h"

void TreeBehaviour::OnMouseDown(CPoint point, bool isDouble, bool isRight)
{
    // Asked before SetFocus, which would make it true. The click that merely brings focus to the
    // tree must not start an edit.
    bool hadFocus = HasFocus();
    // Ends the edit before the hit test, since the parent's answer may change the tree.
    EndEdit(true);
    ::SetFocus(m_window);
    if (!IsAlive())
        return;
    UINT flags = 0;
    auto* item = HitTest(point, flags);
    NMHDR header;
    if (isRight) {
        m_dropTarget = nullptr;
        return;
    }
    if (item && flags & TVHT_ONITEMBUTTON) {
        Expand(item, TVE_TOGGLE);
        return;
    }
    if (item && flags & TVHT_ONITEMSTATEICON && Style() & TVS_CHECKBOXES) {
        NotifyParent(m_window, header, NM_CLICK);
        if (IsAlive())
            ToggleCheck(*item);
        return;
    }
    bool isOnItem = flags & TVHT_ONITEM || (item && Style() & TVS_FULLROWSELECT);
    if (isDouble) {
        // A nonzero answer from the parent suppresses the toggle.
        if (!NotifyParent(m_window, header, NM_DBLCLK) && IsAlive() && isOnItem)
            Expand(item, TVE_TOGGLE);
        return;
    }
    if (isOnItem) {
        // Only a click on the text of the entry already selected, in a tree that had focus, starts
        // an edit.
        if (item == m_selected && hadFocus && Style() & TVS_EDITLABELS && flags & TVHT_ONITEMLABEL) {
            BeginEdit(item);
            return;
        }
        Select(item, TVC_BYMOUSE);
        if (!IsAlive())
            return;
        // The selection may not have moved to this entry; a drag is prepared only if it did.
        m_dragged = item == m_selected ? item : nullptr;
        m_pressedAt = point;
        CWnd::FromHandle(m_window)->SetCapture();
    }
    NotifyParent(m_window, header, NM_CLICK);
}

bool TreeBehaviour::OnKey(int key)
{
    auto& rows = Rows();
    // Without a selection row is -1, so Down goes to row 0, and Up gives -2, which goTo clamps to
    // 0.
    int row = RowOf(m_selected), last = static_cast<int>(rows.size()) - 1;
    auto goTo = [&](int target) {
        // An empty tree has last -1, and std::clamp needs its lower bound not above the upper.
        if (last >= 0)
            Select(rows[std::clamp(target, 0, last)], TVC_BYKEYBOARD);
        return true;
    };
    switch (key) {
    case VK_UP:
        return goTo(row - 1);
    case VK_DOWN:
        return goTo(row + 1);
    case VK_PRIOR:
        return goTo(row - GetPageRows());
    case VK_NEXT:
        return goTo(row + GetPageRows());
    case VK_HOME:
        return goTo(0);
    case VK_END:
        return goTo(last);
    }
    // The keys above work without a selection; those below act on the selected entry.
    if (!m_selected)
        return false;
    switch (key) {
    case VK_LEFT:
        // The first press closes an open entry, the next moves to its parent; top entries stay, as
        // the root can't be selected.
        if (m_selected->state & TVIS_EXPANDED)
            Expand(m_selected, TVE_COLLAPSE);
        else if (m_selected->parent != &m_root)
            Select(m_selected->parent, TVC_BYKEYBOARD);
        return true;
    case VK_RIGHT:
        if (!(m_selected->state & TVIS_EXPANDED))
            Expand(m_selected, TVE_EXPAND);
        else if (!m_selected->children.empty())
            Select(m_selected->children.front().get(), TVC_BYKEYBOARD);
        return true;
    case VK_ADD:
        Expand(m_selected, TVE_EXPAND);
        return true;
    case VK_SUBTRACT:
        Expand(m_selected, TVE_COLLAPSE);
        return true;
    case VK_SPACE:
        if (Style() & TVS_CHECKBOXES)
            ToggleCheck(*m_selected);
        return true;
    case VK_F2:
        if (Style() & TVS_EDITLABELS)
            BeginEdit(m_selected);
        return true;
    case VK_RETURN: {
        NMHDR header;
        NotifyParent(m_window, header, NM_RETURN);
        return true;
    }
    default:
        return false;
    }
}

void TreeBehaviour::OnCharacter(char32_t character)
{
    if (character <= ' ' || GetKeyState(VK_CONTROL) < 0)
        return;
    auto& prefix = m_typed.Add(character, GetTickCount());
    auto& rows = Rows();
    // A repeated letter starts one row further on, to step through the matches. With row 4 of 6
    // selected, the search tries 5, 0, 1, 2, 3, 4.
    int count = static_cast<int>(rows.size()), start = RowOf(m_selected) + (m_typed.IsRepeated() ? 1 : 0);
    for (int step = 0; step < count; ++step) {
        auto* item = rows[(std::max(start, 0) + step) % count];
        if (HasPrefixNoCase(item->text, prefix)) {
            Select(item, TVC_BYKEYBOARD);
            return;
        }
    }
}

// ---- Changing a text in place ---------------------------------------------------------------------------------------

void TreeBehaviour::BeginEdit(Item* item)
{
    if (IsRoot(item) || m_edit)
        return;
    // A copy, so the parent gets a writable buffer that is not the entry's own text.
    auto text = item->text;
    NMTVDISPINFO begin { .item = Describe(item) };
    begin.item.pszText = text.GetBuffer();
    // A nonzero answer forbids the edit.
    if (NotifyParent(m_window, begin.hdr, TVN_BEGINLABELEDIT) || !IsAlive())
        return;
    // Must come before GetTextRect, because scrolling moves the row.
    EnsureVisible(item);
    CRect rect = GetTextRect(*item);
    // Leaves 20 pixels to type in and at least 60 in all, cut at the window's edge: a text from 40
    // to 70 gets a field from 40 to 100.
    rect.right = std::min<int>(std::max<int>(rect.right + 20, rect.left + 60), ClientRect().right);
    auto* edit = CreateTemplateControl(0, "EDIT", item->text, WS_CHILD | WS_VISIBLE | WS_BORDER | ES_AUTOHSCROLL, rect,
        CWnd::FromHandle(m_window), EditId);
    if (!edit)
        return;
    m_edited = item;
    m_edit = edit->GetSafeHwnd();
    edit->SetFont(Font());
    AddMessageObserver(m_edit, this);
    ::SendMessage(m_edit, EM_SETSEL, 0, -1);
    ::SetFocus(m_edit);
}

void TreeBehaviour::EndEdit(bool takes)
{
    if (!m_edit)
        return;
    // Both are cleared first: destroying the window takes its focus away, and an EndEdit called
    // from there then returns at once.
    auto* edited = std::exchange(m_edited, nullptr);
    auto window = std::exchange(m_edit, nullptr);
    CString text;
    CWnd::FromHandle(window)->GetWindowText(text);
    RemoveMessageObserver(window, this);
    bool hadFocus = ::GetFocus() == window;
    ::DestroyWindow(window);
    if (!IsAlive())
        return;
    if (hadFocus)
        ::SetFocus(m_window);
    NMTVDISPINFO end { .item = Describe(edited) };
    end.item.mask |= TVIF_TEXT;
    // A null text tells the parent that the edit was cancelled.
    end.item.pszText = takes ? text.GetBuffer() : nullptr;
    // The entry changes only if the parent answers nonzero.
    if (NotifyParent(m_window, end.hdr, TVN_ENDLABELEDIT) && takes && IsAlive()) {
        edited->text = text;
        Redraw();
    }
}

bool TreeBehaviour::OnObserved(HWND, UINT message, WPARAM wParam, LPARAM, LRESULT& result)
{
    switch (message) {
    // Claims Return and Escape, which a dialog would otherwise use for its default and cancel
    // buttons.
    case WM_GETDLGCODE:
        result = DLGC_WANTALLKEYS;
        return true;
    case WM_KEYDOWN:
        if (wParam != VK_RETURN && wParam != VK_ESCAPE)
            return false;
        EndEdit(wParam == VK_RETURN);
        return true;
    case WM_KILLFOCUS:
        // Leaving the field keeps what was typed; only Escape drops it.
        EndEdit(true);
        return true;
    default:
        return false;
    }
}
