/*
 * Gives dialogs their keyboard: Tab, arrows, Enter, Escape and mnemonics. IsDialogMessage takes a
 * message before it is dispatched, asks the focused control by WM_GETDLGCODE whether it wants the
 * key, and returns TRUE if the dialog has used it up. Searches run over a fresh list of visible
 * controls in window order, or over the siblings of one group, turned so that the search starts
 * behind the current control. Tab and mnemonics work from the outermost connected dialog, Enter
 * and Escape from the one that owns the commands. Setting the focus can destroy windows, so
 * handles are checked again afterwards.
 */
#include "platform/dlg/navigation.h"

#include "platform/ctl/button.h"
#include "platform/ctl/edit.h"
#include "platform/win/hand.h"

#include <cctype>

namespace {

// With a message the control can decide about that very key; without one it tells its general
// kind.
UINT CodeOf(const CWnd& control, const MSG* message = nullptr)
{
    return static_cast<UINT>(
        ::SendMessage(control, WM_GETDLGCODE, message ? message->wParam : 0, reinterpret_cast<LPARAM>(message)));
}

bool IsPushButton(const CWnd& control)
{
    return CodeOf(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON);
}

bool HasControls(const CWnd& window)
{
    return window.GetExStyle() & WS_EX_CONTROLPARENT;
}

// All controls in tab order, with those of panes in their place.
void Collect(const CWnd& parent, std::vector<CWnd*>& controls)
{
    // A hidden pane is left out with its contents, and so is a disabled one. A disabled plain
    // control stays in the list, so callers have to test for it. The pane itself is not added.
    for (auto* child = parent.GetTopWindow(); child; child = child->GetNextWindow()) {
        if (!(child->GetStyle() & WS_VISIBLE))
            continue;
        if (HasControls(*child)) {
            if (child->GetStyle() & WS_DISABLED)
                continue;
            Collect(*child, controls);
        } else
            controls.push_back(child);
    }
}

bool TakesTab(const CWnd& control)
{
    // Visibility is not tested here; the callers get their controls from Collect, which has left
    // out the hidden ones.
    return control.GetStyle() & WS_TABSTOP && !(control.GetStyle() & WS_DISABLED);
}

// A part of a control, as the field of a combo box, stands for the whole.
CWnd* WholeControl(const CWnd* dialog, CWnd* part)
{
    // Climbs until the parent is the dialog or a pane. The edit field of a combo box in a pane
    // gives the combo box; null gives null, and the dialog gives itself.
    while (part && part != dialog) {
        auto* parent = part->GetParent();
        if (!parent || parent == dialog || HasControls(*parent))
            return part;
        part = parent;
    }
    return part;
}

// Tab and mnemonics reach through dialogs that are part of a larger one.
CWnd* RootOf(CWnd* dialog)
{
    // Climbing needs a parent marked WS_EX_CONTROLPARENT, so a dialog put into a plain window is
    // its own root.
    while (dialog->GetStyle() & WS_CHILD && (HasControls(*dialog) || dialog->GetStyle() & DS_CONTROL)) {
        auto* parent = dialog->GetParent();
        if (!parent || !HasControls(*parent))
            break;
        dialog = parent;
    }
    return dialog;
}

char32_t FindMnemonic(const CString& text)
{
    // A doubled ampersand is a literal one and is skipped as a pair: "A && B &C" goes on behind
    // the pair and gives 'C'. An ampersand at the very end counts for nothing.
    for (int at = text.Find('&'); at >= 0 && at + 1 < text.GetLength(); at = text.Find('&', at + 2)) {
        if (text[at + 1] != '&')
            return static_cast<char32_t>(std::toupper(static_cast<unsigned char>(text[at + 1])));
    }
    return 0;
}

// As if the button was clicked; it may stand in a pane of the dialog.
void Command(CWnd* dialog, UINT id, CWnd* button)
{
    // The command goes to the button's own parent, so a pane hears of its buttons itself. Without
    // a button the dialog gets it with a null handle.
    auto* receiver = button ? button->GetParent() : dialog;
    auto window = button ? button->GetSafeHwnd() : nullptr;
    receiver->SendMessage(WM_COMMAND, MAKEWPARAM(static_cast<int>(id), BN_CLICKED), reinterpret_cast<LPARAM>(window));
}

// The same on each page, whatever letters its controls have.
CWnd* FindWizardButton(const CWnd& sheet, char32_t key)
{
    for (auto id : { ID_WIZBACK, ID_WIZNEXT, ID_WIZFINISH }) {
        auto* button = sheet.GetDlgItem(static_cast<int>(id));
        CString text;
        if (button)
            button->GetWindowText(text);
        // For a missing button the text is empty and its mnemonic 0. The key is never 0, as
        // PressMnemonic lets through just digits and capitals, so the comparison fails before the
        // null pointer is used.
        if (FindMnemonic(text) == key && button->IsWindowVisible() && button->IsWindowEnabled())
            return button;
    }
    return nullptr;
}

bool PressMnemonic(CWnd* dialog, char32_t key)
{
    // Virtual key codes equal the characters for 0 to 9 and A to Z, so one test serves both Alt
    // with a key and typed letters. VK_F1, 0x70, lies above 'Z' and is refused.
    if (key < '0' || (key > '9' && key < 'A') || key > 'Z')
        return false;
    if (auto* button = FindWizardButton(*dialog, key)) {
        button->SendMessage(BM_CLICK);
        return true;
    }
    std::vector<CWnd*> controls;
    Collect(*dialog, controls);
    auto* focus = WholeControl(dialog, CWnd::GetFocus());
    auto start = std::find(controls.begin(), controls.end(), focus);
    // The search starts behind the focus and ends with it, so controls that share a letter take
    // turns: with five controls and the focus on index 3 the order is 4, 0, 1, 2, 3. Without a
    // focused control, -1 makes it start at 0. An empty list never reaches the modulo.
    auto count = std::ssize(controls), first = start == controls.end() ? -1 : start - controls.begin();
    for (std::ptrdiff_t step = 1; step <= count; ++step) {
        auto index = (first + step) % count;
        auto* control = controls[index];
        CString text;
        control->GetWindowText(text);
        auto code = CodeOf(*control);
        // The text of an edit field is its content and not a label; "R&D" typed into one must not
        // answer to D.
        bool hasMnemonic = !(code & (DLGC_WANTCHARS | DLGC_HASSETSEL)) && FindMnemonic(text) == key;
        if (!hasMnemonic || control->GetStyle() & WS_DISABLED)
            continue;
        if (code & DLGC_BUTTON) {
            if (!IsPushButton(*control))
                FocusDialogControl(control);
            // Moving the focus can run handlers that destroy the control, so its handle is tested
            // before the click.
            if (control->GetSafeHwnd())
                control->SendMessage(BM_CLICK);
            return true;
        }
        // A label names the control behind it.
        for (auto next = index + 1; next < count; ++next) {
            auto* named = controls[next];
            // The first tab stop behind the label gets the focus. If there is none, the key still
            // counts as used.
            if (TakesTab(*named)) {
                FocusDialogControl(named);
                return true;
            }
        }
        return true;
    }
    return false;
}

// Text that no control has taken. Where there is a field, whoever has found his way about the dialog meant none.
bool IsStray(const CWnd& dialog)
{
    std::vector<CWnd*> controls;
    Collect(dialog, controls);
    auto takesText = [](auto* control) { return TakesTab(*control) && CodeOf(*control) & DLGC_HASSETSEL; };
    return std::ranges::none_of(controls, takesText) || IsFirstPressSince(GetComingTime(dialog));
}

void PressEnter(CWnd* dialog, CWnd* part)
{
    auto* button = GetDefaultButton(dialog);
    if (!button)
        button = GetDefaultButton(part); // a page has none, but its lists do
    // A disabled default button swallows Enter; falling through to IDOK would get round its being
    // disabled.
    if (button) {
        if (button->IsWindowEnabled())
            Command(dialog, static_cast<UINT>(button->GetDlgCtrlID()), button);
        return;
    }
    auto answer = static_cast<DWORD>(dialog->SendMessage(DM_GETDEFID));
    // Reached when there is no default button to press. An id that the dialog names is sent even
    // if no control has it, and IDOK stands in if it names none.
    UINT id = HIWORD(answer) == DC_HASDEFID ? LOWORD(answer) : IDOK;
    Command(dialog, id, nullptr);
}

void PressArrow(CWnd* dialog, CWnd* focus, bool isBackwards)
{
    auto* next = GetNextDlgGroupItem(dialog, focus, isBackwards);
    if (!next || next == focus)
        return;
    HWND handle = next->GetSafeHwnd();
    FocusDialogControl(next);
    // A radio button that is already checked, perhaps by getting the focus, is not clicked a
    // second time. The handle was taken beforehand, since the focus change may destroy the window.
    if (::IsWindow(handle) && CodeOf(*next) & DLGC_RADIOBUTTON && !next->SendMessage(BM_GETCHECK))
        next->SendMessage(BM_CLICK);
}

// Enter and Escape of a dialog that is part of another one belong to that.
CWnd* CommandTarget(CWnd* dialog)
{
    // Stricter than RootOf: without DS_CONTROL a child dialog keeps its own Enter and Escape, even
    // where Tab runs on through its parent.
    while (dialog->GetStyle() & WS_CHILD && dialog->GetStyle() & DS_CONTROL && dialog->GetParent()
        && HasControls(*dialog->GetParent()))
        dialog = dialog->GetParent();
    return dialog;
}

BOOL NavigateByKey(CWnd* dialog, CWnd* focus, const MSG& message)
{
    auto code = CodeOf(*focus, &message);
    if (code & DLGC_WANTMESSAGE)
        return FALSE;
    auto* root = RootOf(dialog);
    bool isShift = GetKeyState(VK_SHIFT) < 0;
    switch (message.wParam) {
    case VK_TAB:
        if (code & DLGC_WANTTAB || GetKeyState(VK_CONTROL) < 0)
            return FALSE;
        // Getting the same control as a search from nowhere means that Tab has wrapped. With stops
        // A, B and C, Tab on C gives A, so LeaveByTab is asked first and A gets the focus only if
        // nobody outside takes it. From A to B it is not asked.
        if (auto* next = GetNextDlgTabItem(root, focus, isShift);
            next && (next != GetNextDlgTabItem(root, nullptr, isShift) || !LeaveByTab(*root, isShift)))
            FocusDialogControl(next);
        return TRUE;
    case VK_LEFT:
    case VK_UP:
    case VK_RIGHT:
    case VK_DOWN:
        if (code & DLGC_WANTARROWS)
            return FALSE;
        PressArrow(dialog, focus, message.wParam == VK_LEFT || message.wParam == VK_UP);
        return TRUE;
    case VK_RETURN:
        if (!(HIWORD(message.lParam) & KF_REPEAT)) // or it would press the button again and again
            PressEnter(CommandTarget(dialog), dialog);
        return TRUE;
    case VK_ESCAPE: {
        auto* target = CommandTarget(dialog);
        // Without a cancel button IDCANCEL is still sent, which lets a message box with Yes and No
        // turn it into IDNO. A disabled one blocks Escape.
        auto* cancel = target->GetDlgItem(static_cast<int>(IDCANCEL));
        if (!cancel || cancel->IsWindowEnabled())
            Command(target, IDCANCEL, cancel);
        return TRUE;
    }
    default:
        return FALSE;
    }
}

}

BOOL IsDialogMessage(CWnd* dialog, MSG* message)
{
    auto* focus = CWnd::FromHandle(message->hwnd);
    // Messages for windows outside the dialog are left to the caller.
    if (!focus || (focus != dialog && !dialog->IsChild(focus)))
        return FALSE;
    switch (message->message) {
    case WM_KEYDOWN:
        return NavigateByKey(dialog, focus, *message);
    case WM_SYSKEYDOWN:
        return PressMnemonic(RootOf(dialog), static_cast<char32_t>(message->wParam));
    case WM_CHAR:
        // A control that wants characters keeps them, so its letters never act as mnemonics
        // without Alt.
        if (CodeOf(*focus, message) & (DLGC_WANTCHARS | DLGC_WANTMESSAGE)) {
            NoteTakenText();
            return FALSE;
        }
        // Where no text can be typed, a letter alone is enough.
        if (MayAnswer() && message->wParam <= 'z'
            && PressMnemonic(RootOf(dialog), static_cast<char32_t>(std::toupper(static_cast<int>(message->wParam)))))
            return TRUE;
        // Control characters and the space are not counted as text.
        if (message->wParam > VK_SPACE && IsStray(*RootOf(dialog)))
            NoteStrayText();
        return FALSE;
    default:
        return FALSE;
    }
}

CWnd* GetNextDlgTabItem(CWnd* dialog, CWnd* from, bool isBackwards)
{
    std::vector<CWnd*> controls;
    Collect(*dialog, controls);
    if (isBackwards)
        std::reverse(controls.begin(), controls.end());
    // The list is turned so that the control behind the start comes first and the start last: from
    // B in A, B, C the order is C, A, B. A lone tab stop therefore finds itself. With a null or
    // unlisted start the search begins at the first control, or backwards at the last.
    auto start = std::find(controls.begin(), controls.end(), WholeControl(dialog, from));
    auto begin = start == controls.end() ? controls.begin() : start + 1;
    std::rotate(controls.begin(), begin, controls.end());
    auto found = std::find_if(controls.begin(), controls.end(), [](auto* control) { return TakesTab(*control); });
    return found == controls.end() ? nullptr : *found;
}

bool LeaveByTab(CWnd& part, bool isBackwards)
{
    auto* root = RootOf(&part);
    std::vector<CWnd*> controls;
    Collect(*root, controls);
    if (isBackwards)
        std::reverse(controls.begin(), controls.end());
    auto isOfPart = [&](auto* control) { return part.IsChild(control); };
    // Finds the place behind the part's last control. With X, P1, P2, Y and a part that holds P1
    // and P2, the order becomes Y, X, P1, P2 and Y gets the focus; backwards it is X.
    auto behind = std::find_if(controls.rbegin(), controls.rend(), isOfPart).base();
    std::rotate(controls.begin(), behind, controls.end());
    auto found = std::ranges::find_if(controls, [&](auto* each) { return TakesTab(*each) && !isOfPart(each); });
    if (found != controls.end()) {
        FocusDialogControl(*found);
        return true;
    }
    // Nothing else in the root takes Tab, which is sure to happen if the part is the root itself.
    // The root and then its parents are asked in turn until one answers nonzero.
    for (auto* around = root; around; around = around->GetParent()) {
        if (around->SendMessage(WM_LEAVEBYTAB, isBackwards, reinterpret_cast<LPARAM>(part.m_hWnd)))
            return true;
    }
    return false;
}

CWnd* GetNextDlgGroupItem(CWnd* dialog, CWnd* from, bool isBackwards)
{
    auto* control = WholeControl(dialog, from);
    if (!control || control == dialog)
        return nullptr;
    auto* first = control;
    // A group runs from a control with WS_GROUP, or the first sibling, up to the next one with
    // WS_GROUP. It stays among siblings and does not enter panes.
    while (!(first->GetStyle() & WS_GROUP) && first->GetNextWindow(GW_HWNDPREV))
        first = first->GetNextWindow(GW_HWNDPREV);
    std::vector<CWnd*> group;
    for (auto* each = first; each && (each == first || !(each->GetStyle() & WS_GROUP)); each = each->GetNextWindow())
        group.push_back(each);
    if (isBackwards)
        std::reverse(group.begin(), group.end());
    // The walk back has passed no other group start, so the control is in the list and the step
    // behind it is valid. It ends up last and is returned itself if nothing else is usable, which
    // PressArrow takes as no move.
    std::rotate(group.begin(), std::find(group.begin(), group.end(), control) + 1, group.end());
    auto found = std::find_if(group.begin(), group.end(), [](auto* each) {
        bool isUsable = each->GetStyle() & WS_VISIBLE && !(each->GetStyle() & WS_DISABLED);
        return isUsable && !(CodeOf(*each) & DLGC_STATIC);
    });
    return found == group.end() ? nullptr : *found;
}

void FocusDialogControl(CWnd* control)
{
    HWND window = control->GetSafeHwnd();
    ::SetFocus(window);
    // Text fields are selected whole, so that typing replaces the content, provided the window has
    // survived the focus change.
    if (::IsWindow(window) && CodeOf(*control) & DLGC_HASSETSEL)
        ::SendMessage(window, EM_SETSEL, 0, -1);
}

CWnd* GetDefaultButton(CWnd* dialog)
{
    auto* focus = CWnd::GetFocus();
    // A focused push button goes before the dialog's own default, so Enter presses the button the
    // user is on.
    if (focus && dialog->IsChild(focus) && IsPushButton(*focus))
        return focus;
    auto answer = static_cast<DWORD>(dialog->SendMessage(DM_GETDEFID));
    return HIWORD(answer) == DC_HASDEFID ? dialog->GetDlgItem(LOWORD(answer)) : nullptr;
}

void MoveDefaultLook(CWnd* dialog, UINT oldId, UINT newId)
{
    // The old button comes first, so that with equal ids the default look is what remains. Just
    // the type bits are replaced: 0x0101 becomes 0x0100 and keeps its alignment. Testing for a
    // push button keeps a check box from being turned into one.
    for (auto [id, look] : { std::pair(oldId, BS_PUSHBUTTON), std::pair(newId, BS_DEFPUSHBUTTON) }) {
        auto* button = dialog->GetDlgItem(static_cast<int>(id));
        if (button && IsPushButton(*button))
            button->SendMessage(BM_SETSTYLE, (button->GetStyle() & 0xFFFF & ~BS_TYPEMASK) | look, TRUE);
    }
}
