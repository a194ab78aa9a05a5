/*
 * Implements the combo box as two cooperating windows: the closed box, with an edit child unless
 * it is a plain drop-down list, and a popup list that holds the rows even while hidden. Combo
 * messages about rows are translated and sent on to the list, so the rows and the selection are
 * kept only there. Opening remembers the selection and gives the list the mouse capture, while the
 * keyboard focus stays with the box or its edit. Closing either keeps the new selection or
 * restores the remembered one, then notifies the parent. Since a handler may destroy the window,
 * the code checks IsAlive before it goes on after a notification.
 */
#include "platform/ctl/combobox.h"

#include "platform/ctl/edit.h"
#include "platform/ctl/listbehaviour.h"
#include "platform/ctl/listbox.h"
#include "platform/ctl/seenplaces.h"
#include "platform/text/time.h"
#include "platform/win/adapt.h"
#include "platform/win/record.h"

IMPLEMENT_DYNCREATE(CComboBox, CWnd)

BOOL CComboBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("COMBOBOX", "", style, rect, parent, id);
}

void CComboBox::GetLBText(int index, CString& text) const
{
    text.Empty();
    int length = GetLBTextLen(index);
    // Covers both a failed call, where CB_ERR is negative, and a row with empty text. Either way
    // the caller gets an empty string and no buffer is opened.
    if (length <= 0)
        return;
    ::SendMessage(m_hWnd, CB_GETLBTEXT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(text.GetBuffer(length)));
    text.ReleaseBuffer();
}

BOOL CComboBox::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // Drawing and measuring requests that the parent sends back end in the virtual methods. TRUE
    // marks them as handled; everything else goes to the base class.
    if (message == WM_DRAWITEM)
        DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    else if (message == WM_MEASUREITEM)
        MeasureItem(reinterpret_cast<MEASUREITEMSTRUCT*>(lParam));
    else
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    return TRUE;
}

namespace {

constexpr int EditId = 1001;
constexpr int ComboBoxButtonWidth = 18;
constexpr int MostRows = 20; // that a list shows without being asked for more

class ComboBehaviour;

// The rows, also while the list is closed. Dropped, it has the mouse; the keys stay with the combo box.
class ComboListBehaviour : public ListBehaviour {
public:
    using ListBehaviour::ListBehaviour;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void SetHot(int index);
    // The row under the mouse, if there is one, stands in for the selection. Moving the mouse
    // therefore changes only the highlight, and the selection stays as it was until a row is
    // chosen.
    int GetMarked() const { return m_hot >= 0 ? m_hot : GetSelected(); }
    void TakeMouse();
    std::optional<int> FindMeant(int index) const // where the row is now that the user had seen there
    {
        return m_seenRows.Follow(index, ListRows());
    }

private:
    SeenPlaces::Places ListRows() const;
    void Paint(CDC& dc, const CRect& clip) override;
    ComboBehaviour* Combo() const;
    HWND ComboWindow() const;
    // Programs set the styles on the combo box, not on the popup, so owner drawing, sorting and
    // stored strings are all looked up there at each call.
    DWORD ComboStyle() const { return static_cast<DWORD>(::GetWindowLong(ComboWindow(), GWL_STYLE)); }

    OwnerDraw GetOwnerDraw() const override
    {
        return ComboStyle() & CBS_OWNERDRAWFIXED   ? OwnerDraw::Fixed
            : ComboStyle() & CBS_OWNERDRAWVARIABLE ? OwnerDraw::Variable
                                                   : OwnerDraw::None;
    }
    bool HasStrings() const override { return GetOwnerDraw() == OwnerDraw::None || ComboStyle() & CBS_HASSTRINGS; }
    bool IsSorted() const override { return ComboStyle() & CBS_SORT; }
    bool IsMultiple() const override { return false; }
    bool ShowsFocus() const override { return true; }
    bool IsMarked(int index) const override { return m_hot >= 0 ? index == m_hot : ListBehaviour::IsMarked(index); }
    HWND GetColorist() const override { return ::GetParent(ComboWindow()); }
    // The list's own notifications end here. ComboBehaviour sends the CBN_ codes itself, because
    // their order depends on how the list is closed.
    void Notify(int) override { }
    void SendDraw(CDC& dc, const CRect& rect, int index, UINT state) override;
    int MeasureRow(int index, int standard) override;
    void OnPress(CPoint point);

    int m_hot = -1;
    // In screen coordinates, to tell a real movement from a WM_MOUSEMOVE sent while the pointer
    // rests.
    CPoint m_mouse;
    // Set while OnPress gives up the capture for the scroll bar, so that WM_CAPTURECHANGED does
    // not close the list.
    bool m_isScrolling = false;
    SeenPlaces m_seenRows; // since the user has opened the list
};

class ComboBehaviour : public StandardControl, public MessageObserver {
public:
    using StandardControl::StandardControl;
    // WM_DESTROY normally destroys the list and clears the handle. This catches a list that is
    // still there when the behaviour goes without that message.
    ~ComboBehaviour() override
    {
        if (::IsWindow(m_list))
            ::DestroyWindow(m_list);
    }

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Close(bool takes);
    // By Tab or a click elsewhere: what the keys have chosen counts.
    void GoOn() { Close(List().GetSelected() != m_before); }
    bool IsDropped() const { return m_isDropped; }
    // The user clicked a row.
    void Choose(int index);

private:
    enum class Kind { Simple, DropDown, List };
    // The low two style bits number the kinds from 1, the enum from 0. CBS_DROPDOWNLIST is 3 and
    // gives List (2); a style with neither bit set is raised to 1 and counts as Simple (0).
    Kind GetKind() const { return static_cast<Kind>(std::max<DWORD>(Style() & 3, CBS_SIMPLE) - 1); }
    // Valid only while m_list is a live window, since the result is dereferenced unchecked. Handle
    // and OnObserved test that before they use it.
    ComboListBehaviour& List() const { return *static_cast<ComboListBehaviour*>(GetBehaviourOf(m_list)); }
    bool IsEditable() const { return m_edit != nullptr; }
    bool HasAnyFocus() const { return HasFocus() || (m_edit && ::GetFocus() == m_edit); }

    void Make();
    void Paint(CDC& dc, const CRect& clip) override;
    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;
    LRESULT HandleComboMessage(UINT message, WPARAM wParam, LPARAM lParam);
    void Open();
    void OnFocusLost() { ::GetKeyState(VK_TAB) < 0 ? GoOn() : Close(false); }
    bool OnKey(int key);
    void OnCharacter(char32_t character);
    void MoveTo(int index);
    void ShowChoice();
    void LayOut();
    int GetClosedHeight() const { return GetFieldHeight() + 6; }
    int GetFieldHeight() const;
    CRect GetButton() const;
    void NotifyCode(int code) { NotifyCommand(m_window, static_cast<UINT>(code)); }

    HWND m_list = nullptr;
    HWND m_edit = nullptr;
    int m_fieldHeight = 0; // set by the program or measured
    // The height the caller asked for, closed box included; Open subtracts the box again.
    int m_droppedHeight = 0;
    // Zero until the program sets it. The list is never narrower than the box, so a smaller value
    // has no effect.
    int m_droppedWidth = 0;
    int m_before = -1; // the choice that the program knows while the list is open
    bool m_isDropped = false;
    // Set while ShowChoice writes to the edit field, so that the program is not told of its own or
    // the list's change as if the user had typed it.
    bool m_isShowingChoice = false;
    TypeAhead m_typed;
};

// The initializer exists for its effect: both window classes are registered during static
// initialization, before Make needs the class of the list.
const bool areRegistered = [] {
    RegisterControlClass({ { .style = CS_DBLCLKS, .lpszClassName = "COMBOBOX" }, MakeBehaviour<ComboBehaviour>,
        MakeControlObject<CComboBox> });
    RegisterControlClass({ { .style = CS_DROPSHADOW, .lpszClassName = "ComboLBox" }, MakeBehaviour<ComboListBehaviour>,
        MakeControlObject<CListBox> });
    return true;
}();

// ---- The list ---------------------------------------------------------------------------------------------------

HWND ComboListBehaviour::ComboWindow() const
{
    // Stored by WM_CREATE from the creation parameter that Make passes. Before that message the
    // value is null, so styles cannot be looked up yet.
    return reinterpret_cast<HWND>(::GetWindowLong(m_window, GWL_USERDATA));
}

ComboBehaviour* ComboListBehaviour::Combo() const
{
    return GetBehaviour<ComboBehaviour>(ComboWindow());
}

void ComboListBehaviour::SendDraw(CDC& dc, const CRect& rect, int index, UINT state)
{
    SendDrawItem(ComboWindow(), ODT_COMBOBOX, index, state, ODA_DRAWENTIRE, dc, rect,
        FindItem(index) ? FindItem(index)->data : 0);
}

int ComboListBehaviour::MeasureRow(int index, int standard)
{
    auto combo = ComboWindow();
    MEASUREITEMSTRUCT measure { ODT_COMBOBOX, static_cast<UINT>(::GetDlgCtrlID(combo)), static_cast<UINT>(index), 0,
        static_cast<UINT>(standard), FindItem(index) ? FindItem(index)->data : 0 };
    ::SendMessage(::GetParent(combo), WM_MEASUREITEM, measure.CtlID, reinterpret_cast<LPARAM>(&measure));
    // An unchanged height is taken to mean that the parent did not answer, and the combo box
    // object is asked instead. A parent that really wants the standard height takes this path too.
    // The minimum of 1 matters because Open divides by a row height.
    if (static_cast<int>(measure.itemHeight) == standard) {
        if (auto* box = DYNAMIC_DOWNCAST(CComboBox, CWnd::FromHandle(combo)))
            box->MeasureItem(&measure);
    }
    return std::max(1, static_cast<int>(measure.itemHeight));
}

void ComboListBehaviour::SetHot(int index)
{
    // The exchange stores the new row and yields the old one, so repeated moves within one row
    // cause no redraw. An index of -1 hands the highlight back to the selection.
    if (std::exchange(m_hot, index) != index)
        Redraw();
}

SeenPlaces::Places ComboListBehaviour::ListRows() const
{
    SeenPlaces::Places rows;
    // FindItem gives null past the last row, which ends the loop. Each row is recorded with its
    // text and the half-open range it covers, so row 3 becomes 3 to 4.
    for (int index = 0; auto* item = FindItem(index); ++index)
        rows.push_back({ item->text, index, index + 1 });
    return rows;
}

void ComboListBehaviour::Paint(CDC& dc, const CRect& clip)
{
    // Records the rows at the moment they are drawn. If the program inserts or removes rows before
    // the click arrives, FindMeant can compare the list with what was on the screen.
    m_seenRows.Show(ListRows(), false);
    ListBehaviour::Paint(dc, clip);
}

// Starts a round of mouse handling, at opening and again after scrolling. The remembered rows are
// dropped so that clicks are judged by what is painted from now on, and the current pointer
// position is stored so that the first message without movement highlights nothing. The capture
// brings clicks outside the list here too.
void ComboListBehaviour::TakeMouse()
{
    m_isScrolling = false;
    m_seenRows = {};
    ::GetCursorPos(&m_mouse);
    CWnd::FromHandle(m_window)->SetCapture();
}

LRESULT ComboListBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE:
        ::SetWindowLong(m_window, GWL_USERDATA,
            reinterpret_cast<INT_PTR>(reinterpret_cast<const CREATESTRUCT*>(lParam)->lpCreateParams));
        break;
    case WM_MOUSEACTIVATE:
        // A click must not activate the popup. That would take the focus from the combo box, whose
        // WM_KILLFOCUS closes the list.
        return MA_NOACTIVATE;
    case WM_MOUSEMOVE: {
        // Where it only lies, the keys choose.
        CPoint screen(lParam);
        CWnd::FromHandle(m_window)->ClientToScreen(&screen);
        // The exchange stands first in the condition so that the position is updated even where no
        // row is hit. Windows also sends this message when something changes under a resting
        // pointer; without the comparison that would take the highlight away from the row the keys
        // have reached.
        if (int index = HitTest(CPoint(lParam)); std::exchange(m_mouse, screen) != screen && index >= 0)
            SetHot(index);
        return 0;
    }
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
    case WM_RBUTTONDOWN:
        OnPress(CPoint(lParam));
        return 0;
    case WM_LBUTTONUP:
        // Also the end of a press that began on the combo box's arrow.
        if (int index = HitTest(CPoint(lParam)); index >= 0 && Combo())
            Combo()->Choose(index);
        return 0;
    case WM_CAPTURECHANGED:
        // lParam is the window that gains the capture. If another window takes it, clicks outside
        // would no longer arrive here, so the list closes as cancelled.
        if (!m_isScrolling && Combo() && Combo()->IsDropped() && reinterpret_cast<HWND>(lParam) != m_window)
            Combo()->Close(false);
        return 0;
    }
    return ListBehaviour::Handle(message, wParam, lParam);
}

// A press inside the rows does nothing, since the release chooses. Outside the window it closes
// the list, and as the capture has brought the click here, the window under it does not get it.
// What remains is the frame with the scroll bar.
void ComboListBehaviour::OnPress(CPoint point)
{
    if (ClientRect().PtInRect(point))
        return;
    CPoint screen = point;
    CWnd::FromHandle(m_window)->ClientToScreen(&screen);
    CRect window;
    ::GetWindowRect(m_window, &window);
    if (!window.PtInRect(screen)) {
        if (auto* combo = Combo())
            combo->GoOn();
        return;
    }
    // The scroll bar needs the mouse itself, so the capture is released first and the press is
    // sent again as a non-client one, in screen coordinates. The flag has to be set before the
    // release, which triggers WM_CAPTURECHANGED. Afterwards the list may be closed or gone, hence
    // the checks before the mouse is taken back.
    m_isScrolling = true;
    ::ReleaseCapture();
    ::SendMessage(m_window, WM_NCLBUTTONDOWN, HTVSCROLL, MAKELPARAM(screen.x, screen.y));
    if (IsAlive() && Combo() && Combo()->IsDropped())
        TakeMouse();
}

// ---- The box ----------------------------------------------------------------------------------------------------

void ComboBehaviour::Make()
{
    CWnd list;
    // The combo box is passed twice: as the owner of the popup and as the creation parameter that
    // the list keeps to find its way back.
    list.CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, "ComboLBox", "",
        WS_POPUP | WS_BORDER | WS_VSCROLL, 0, 0, 0, 0, m_window, nullptr, m_window);
    // Detach leaves the window to this class, so the local wrapper does not take it along at the
    // end of the function.
    m_list = list.Detach();
    if (GetKind() != Kind::List) {
        auto* self = CWnd::FromHandle(m_window);
        auto* edit = CreateTemplateControl(0, "EDIT", "", WS_CHILD | WS_VISIBLE | ES_AUTOHSCROLL, {}, self, EditId);
        m_edit = edit ? edit->GetSafeHwnd() : nullptr;
        if (m_edit)
            AddMessageObserver(m_edit, this);
    }
    // Owner-drawn rows have a height only the program knows, so the field takes over that of row
    // 0. The list must exist by now, because it does the asking.
    if (Style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE))
        m_fieldHeight = List().GetRowHeight(0);
}

int ComboBehaviour::GetFieldHeight() const
{
    // Zero means that nobody has set a height. With a line height of 13 the field gets 15, and the
    // closed box 15 + 6 = 21.
    return m_fieldHeight ? m_fieldHeight : std::max(15, LineHeight());
}

CRect ComboBehaviour::GetButton() const
{
    auto rect = ClientRect();
    // In a box 100 wide the button starts at 82. One narrower than 18 is all button, not a
    // rectangle that begins left of the box.
    rect.left = std::max<int>(rect.left, rect.right - ComboBoxButtonWidth);
    return rect;
}

void ComboBehaviour::LayOut()
{
    if (!m_edit)
        return;
    auto rect = ClientRect();
    rect.DeflateRect(2, 2);
    // The edit field ends one pixel before the button. A box of 100 by 21 gives it the area from
    // (2, 2) to (81, 19).
    rect.right = GetButton().left - 1;
    CWnd::FromHandle(m_edit)->MoveWindow(rect);
}

LRESULT ComboBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_NCCREATE: {
        auto* create = reinterpret_cast<const CREATESTRUCT*>(lParam);
        // The height at creation includes the dropped list. It must be saved here, because
        // WM_CREATE shrinks the window to its closed height.
        m_droppedHeight = create->cy;
        // The scroll bar is the list's.
        SetStyle(Style() & ~(WS_VSCROLL | WS_HSCROLL));
        return TRUE;
    }
    case WM_NCCALCSIZE:
        return 0; // draws its own border
    case WM_CREATE: {
        Make();
        CRect rect;
        ::GetWindowRect(m_window, &rect);
        CWnd::FromHandle(m_window)->SetWindowPos(
            nullptr, 0, 0, rect.Width(), GetClosedHeight(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
        return m_list ? 0 : -1;
    }
    case WM_DESTROY:
        if (m_edit)
            RemoveMessageObserver(m_edit, this);
        if (::IsWindow(m_list))
            ::DestroyWindow(std::exchange(m_list, nullptr));
        m_isDropped = false;
        return StandardControl::Handle(message, wParam, lParam);
    }
    // The owner's end takes the list first.
    if (!::IsWindow(m_list))
        return StandardControl::Handle(message, wParam, lParam);

    switch (message) {
    case WM_WINDOWPOSCHANGING: {
        // Callers give the height with the dropped list; the closed box keeps its own.
        auto* place = reinterpret_cast<WINDOWPOS*>(lParam);
        // With a closed height of 21, a request for 200 is kept as the dropped height and the
        // window becomes 21 high. A request for 21 or less leaves the dropped height alone, which
        // is why the class can resize itself to GetClosedHeight without losing it.
        if (!(place->flags & SWP_NOSIZE)) {
            if (place->cy > GetClosedHeight())
                m_droppedHeight = place->cy;
            place->cy = GetClosedHeight();
        }
        return 0;
    }
    case WM_SIZE:
        LayOut();
        Redraw();
        return 0;
    case WM_GETDLGCODE: {
        auto* key = reinterpret_cast<const MSG*>(lParam);
        // While the list is open, Enter and Escape belong to it. Without DLGC_WANTMESSAGE the
        // dialog would use them for its default and cancel buttons. lParam may be null when no
        // particular key is asked about.
        bool closes = m_isDropped && key && key->message == WM_KEYDOWN
            && (key->wParam == VK_RETURN || key->wParam == VK_ESCAPE);
        return DLGC_WANTARROWS | DLGC_WANTCHARS | (closes ? DLGC_WANTMESSAGE : 0);
    }
    case WM_SETFONT: {
        auto result = StandardControl::Handle(message, wParam, lParam);
        ::SendMessage(m_list, message, wParam, lParam);
        if (m_edit)
            ::SendMessage(m_edit, message, wParam, lParam);
        // The new font can change the line height and with it the closed height, so the box is
        // resized after the font has been stored.
        CRect rect;
        ::GetWindowRect(m_window, &rect);
        CWnd::FromHandle(m_window)->SetWindowPos(
            nullptr, 0, 0, rect.Width(), GetClosedHeight(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
        return result;
    }
    case WM_ENABLE:
        Close(false);
        if (m_edit)
            ::EnableWindow(m_edit, static_cast<BOOL>(wParam));
        break;
    case WM_SHOWWINDOW:
        if (!wParam)
            Close(false);
        break;
    case WM_GETTEXT:
    case WM_GETTEXTLENGTH: {
        // An editable box answers with what stands in its field, which need not match a row.
        // Otherwise the selected row is the text, empty if there is none.
        if (m_edit)
            return ::SendMessage(m_edit, message, wParam, lParam);
        auto* item = List().FindItem(List().GetSelected());
        CString text = item ? item->text : CString();
        if (message == WM_GETTEXT)
            CopyToBuffer(text, reinterpret_cast<char*>(lParam), static_cast<int>(wParam));
        return text.GetLength();
    }
    case WM_SETTEXT:
        return m_edit ? ::SendMessage(m_edit, message, wParam, lParam) : TRUE;
    case WM_SETFOCUS:
        // The focus is passed on to the edit field with all its text selected. CBN_SETFOCUS is
        // then sent from OnObserved, so the program hears of it once.
        if (m_edit) {
            ::SetFocus(m_edit);
            ::SendMessage(m_edit, EM_SETSEL, 0, -1);
            return 0;
        }
        Redraw();
        NotifyCode(CBN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        // Focus that goes to the own edit field stays within the combo box. It must neither close
        // the list nor be reported.
        if (m_edit && reinterpret_cast<HWND>(wParam) == m_edit)
            return 0;
        OnFocusLost();
        if (!IsAlive())
            return 0;
        Redraw();
        NotifyCode(CBN_KILLFOCUS);
        return 0;
    case WM_CANCELMODE:
        Close(false);
        break;
    case WM_COMMAND:
        if (LOWORD(wParam) == EditId && !m_isShowingChoice) {
            if (HIWORD(wParam) == EN_UPDATE)
                NotifyCode(CBN_EDITUPDATE);
            else if (HIWORD(wParam) == EN_CHANGE)
                NotifyCode(CBN_EDITCHANGE);
        }
        return 0;
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORSTATIC:
        return ::SendMessage(Parent(), message, wParam, lParam);
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!HasAnyFocus())
            ::SetFocus(m_window);
        if (!IsAlive())
            return 0;
        m_isDropped ? Close(false) : Open();
        return 0;
    case WM_MOUSEWHEEL:
        if (m_isDropped)
            return ::SendMessage(m_list, message, wParam, lParam);
        if (!HasAnyFocus())
            break;
        // A closed box moves one row per message, whatever the size of the turn; a positive delta
        // goes up. Without the focus the message is left to the default handling.
        MoveTo(List().MoveBy(List().GetSelected(), static_cast<short>(HIWORD(wParam)) > 0 ? -1 : 1));
        return 0;
    case WM_KEYDOWN:
        if (OnKey(static_cast<int>(wParam)))
            return 0;
        break;
    case WM_SYSKEYDOWN:
        if (wParam == VK_DOWN || wParam == VK_UP) {
            m_isDropped ? Close(true) : Open();
            return 0;
        }
        break;
    case WM_CHAR:
        OnCharacter(static_cast<char32_t>(wParam));
        return 0;
    }
    if (message >= CB_GETEDITSEL && message <= CB_SETDROPPEDWIDTH)
        return HandleComboMessage(message, wParam, lParam);
    return StandardControl::Handle(message, wParam, lParam);
}

LRESULT ComboBehaviour::HandleComboMessage(UINT message, WPARAM wParam, LPARAM lParam)
{
    // These messages differ from their list box counterparts only in the number. Both parameters
    // and the result pass through unchanged; the ones that also affect the box are handled below.
    struct {
        UINT combo;
        UINT list;
    } constexpr same[] = {
        { CB_ADDSTRING, LB_ADDSTRING },
        { CB_GETCOUNT, LB_GETCOUNT },
        { CB_GETCURSEL, LB_GETCURSEL },
        { CB_GETLBTEXT, LB_GETTEXT },
        { CB_GETLBTEXTLEN, LB_GETTEXTLEN },
        { CB_INSERTSTRING, LB_INSERTSTRING },
        { CB_FINDSTRING, LB_FINDSTRING },
        { CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT },
        { CB_GETITEMDATA, LB_GETITEMDATA },
        { CB_SETITEMDATA, LB_SETITEMDATA },
    };
    for (auto& pair : same) {
        if (pair.combo == message)
            return ::SendMessage(m_list, pair.list, wParam, lParam);
    }
    auto index = static_cast<int>(wParam);
    switch (message) {
    case CB_SETCURSEL: {
        auto result = ::SendMessage(m_list, LB_SETCURSEL, wParam);
        // A choice made by the program becomes the one to return to, so closing an open list
        // neither undoes it nor reports it as the user's. It is read back from the list, not taken
        // from wParam.
        m_before = List().GetSelected();
        ShowChoice();
        return result;
    }
    case CB_SELECTSTRING: {
        auto found = ::SendMessage(m_list, LB_SELECTSTRING, wParam, lParam);
        m_before = List().GetSelected();
        if (found >= 0)
            ShowChoice();
        return found;
    }
    case CB_DELETESTRING: {
        // Must be asked before the deletion, which can change both the selection and the numbering
        // of the rows.
        bool wasChosen = List().GetSelected() == index;
        auto result = ::SendMessage(m_list, LB_DELETESTRING, wParam);
        if (wasChosen)
            ShowChoice();
        return result;
    }
    case CB_RESETCONTENT:
        ::SendMessage(m_list, LB_RESETCONTENT);
        m_before = -1;
        ShowChoice();
        return CB_OKAY;
    case CB_SHOWDROPDOWN:
        if (wParam && !m_isDropped)
            Open();
        else if (!wParam)
            Close(false);
        return TRUE;
    case CB_GETDROPPEDSTATE:
        return m_isDropped;
    case CB_SETDROPPEDWIDTH:
        m_droppedWidth = index;
        return index;
    case CB_GETITEMHEIGHT:
        return index < 0 ? GetFieldHeight() : List().GetRowHeight(index);
    case CB_SETITEMHEIGHT:
        // A row index addresses the list, a negative one the field of the closed box. A field
        // height of 20 makes the box 26 high. The client width serves as the window width here
        // because WM_NCCALCSIZE leaves no border outside the client area.
        if (index >= 0)
            return ::SendMessage(m_list, LB_SETITEMHEIGHT, wParam, lParam);
        m_fieldHeight = static_cast<int>(lParam);
        CWnd::FromHandle(m_window)->SetWindowPos(
            nullptr, 0, 0, ClientRect().Width(), GetClosedHeight(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
        return CB_OKAY;
    case CB_LIMITTEXT:
        return m_edit ? ::SendMessage(m_edit, EM_LIMITTEXT, wParam) : TRUE;
    case CB_GETEDITSEL:
        return m_edit ? ::SendMessage(m_edit, EM_GETSEL) : CB_ERR;
    default:
        return CB_ERR;
    }
}

// Brings the box in line with the selection of the list. Without an edit field a redraw is enough,
// since Paint reads the selection itself; with one the text is replaced, and emptied if no row is
// selected.
void ComboBehaviour::ShowChoice()
{
    if (!m_edit)
        return Redraw();
    auto* item = List().FindItem(List().GetSelected());
    m_isShowingChoice = true;
    CWnd::FromHandle(m_edit)->SetWindowText(item ? item->text.GetString() : "");
    if (::GetFocus() == m_edit)
        ::SendMessage(m_edit, EM_SETSEL, 0, -1);
    m_isShowingChoice = false;
}

// ---- Opening and closing ----------------------------------------------------------------------------------------

void ComboBehaviour::Open()
{
    if (m_isDropped || !IsEnabled() || GetKind() == Kind::Simple)
        return;
    // The handler may fill the list, or end the window.
    NotifyCode(CBN_DROPDOWN);
    // The handler may also have opened the list itself through CB_SHOWDROPDOWN, and then the work
    // is already done.
    if (!IsAlive() || m_isDropped)
        return;
    auto& list = List();
    CRect box;
    ::GetWindowRect(m_window, &box);
    int rowHeight = list.GetRowHeight(0);
    // The requested height only counts if it gives more than 20 rows. With rows of 15 and a box of
    // 21, 200 gives 11, so 20 are allowed; 400 gives 25. Five entries then make a list of 5 * 15 +
    // 2 = 77, and an empty one still shows the space of one row.
    int wanted = std::max((m_droppedHeight - GetClosedHeight()) / rowHeight, MostRows);
    int height = std::clamp(list.GetCount(), 1, wanted) * rowHeight + 2;
    CRect drop(box.left, box.bottom, box.left + std::max(box.Width(), m_droppedWidth), box.bottom + height);

    // The monitor under the centre of the box wins and ends the search; the primary one is the
    // fallback. If neither is found, the work area equals the list's own rectangle and nothing is
    // moved.
    CRect work = drop;
    for (auto& monitor : GetDisplay().GetMonitors()) {
        if (monitor.bounds.PtInRect(box.CenterPoint()) || monitor.isPrimary) {
            work = monitor.workArea;
            if (monitor.bounds.PtInRect(box.CenterPoint()))
                break;
        }
    }
    if (drop.bottom > work.bottom) {
        // The list goes to the side with more room, cut to whole rows. With a box from 900 to 921
        // and a work area from 0 to 1000, 79 are left below and 900 above, so a list 302 high
        // opens upwards at 598.
        int below = work.bottom - box.bottom, above = box.top - work.top;
        int room = std::max(below, above);
        height = std::min(height, std::max(1, (room - 2) / rowHeight) * rowHeight + 2);
        drop.top = above > below ? box.top - height : box.bottom;
        drop.bottom = drop.top + height;
    }
    // Shifts the list left by what sticks out on the right; the minimum with 0 keeps it from ever
    // moving right.
    drop.OffsetRect(std::min(0, work.right - drop.right), 0);

    auto* window = CWnd::FromHandle(m_list);
    // Close compares against this to tell whether anything was chosen, so it has to be stored
    // before keys or mouse can change the selection. The size is set before EnsureVisible because
    // the visible rows depend on it, and the mouse is taken once the list is shown.
    m_before = list.GetSelected();
    m_isDropped = true;
    list.SetHot(-1);
    window->ModifyStyleEx(WS_EX_FOLLOWSFRAME, theme::FollowsFrame(m_window) ? WS_EX_FOLLOWSFRAME : 0);
    window->SetWindowPos(&CWnd::wndTopMost, drop.left, drop.top, drop.Width(), drop.Height(), SWP_NOACTIVATE);
    list.EnsureVisible(m_before);
    window->ShowWindow(SW_SHOWNOACTIVATE);
    list.TakeMouse();
    Redraw();
}

void ComboBehaviour::Close(bool takes)
{
    if (!m_isDropped)
        return;
    // Cleared first: releasing the capture below sends WM_CAPTURECHANGED to the list, which would
    // otherwise call Close again.
    m_isDropped = false;
    bool isNew = takes && List().GetSelected() != m_before;
    ::ShowWindow(m_list, SW_HIDE);
    if (::GetCapture() == m_list)
        ::ReleaseCapture();
    List().SetHot(-1);
    // A cancelled list gets its old selection back, and the box shows it again. This comes before
    // the notifications, so their handlers already read the final choice.
    if (!takes && List().GetSelected() != m_before) {
        List().Select(m_before);
        ShowChoice();
    }
    Redraw();
    // The parent hears first whether the choice was taken, then that the list is closed, and last
    // of a new selection. Each step may end the window.
    NotifyCode(takes ? CBN_SELENDOK : CBN_SELENDCANCEL);
    if (IsAlive())
        NotifyCode(CBN_CLOSEUP);
    if (isNew && IsAlive())
        NotifyCode(CBN_SELCHANGE);
}

void ComboBehaviour::Choose(int index)
{
    // The click refers to the row as it was drawn. If that row can no longer be found, the user is
    // told so and nothing is selected, rather than another row that has moved into its place.
    auto meant = List().FindMeant(index);
    if (!meant)
        return TellGone(*CWnd::FromHandle(m_list), List().GetItemRect(index).CenterPoint());
    auto* item = List().FindItem(*meant);
    if (!m_isDropped || !item || !item->isEnabled)
        return;
    // Clicking the row that was already chosen also sends CBN_SELCHANGE. Close does so only for a
    // changed selection, so the two cases together give exactly one message.
    bool isOld = *meant == m_before;
    List().Select(*meant);
    ShowChoice();
    Close(true);
    if (isOld && IsAlive())
        NotifyCode(CBN_SELCHANGE);
}

// ---- Keys -------------------------------------------------------------------------------------------------------

void ComboBehaviour::MoveTo(int index)
{
    auto& list = List();
    if (!list.FindItem(index))
        return;
    list.SetHot(-1);
    if (index == list.GetSelected())
        return;
    list.Select(index);
    ShowChoice();
    // In an open list the move is provisional: m_before keeps the old row, and Close decides. In a
    // closed box the move is final and is reported at once.
    if (m_isDropped) // it counts when he takes it
        return;
    NotifyCode(CBN_SELENDOK);
    if (IsAlive())
        NotifyCode(CBN_SELCHANGE);
}

bool ComboBehaviour::OnKey(int key)
{
    auto& list = List();
    // In an open list the keys continue from the highlighted row. With the mouse on row 7 and row
    // 2 selected, Down starts from 7.
    int selected = m_isDropped ? list.GetMarked() : list.GetSelected();
    int page = std::max(1, MostRows / 2);
    switch (key) {
    case VK_F4:
        m_isDropped ? Close(true) : Open();
        return true;
    case VK_RETURN:
    case VK_ESCAPE:
        if (!m_isDropped)
            return false;
        // Enter on a row that is only highlighted by the mouse chooses it as a click would. If the
        // highlight is the selection, closing is enough; Escape closes without taking it.
        if (key == VK_RETURN && selected != list.GetSelected())
            Choose(selected);
        else
            Close(key == VK_RETURN);
        return true;
    case VK_LEFT:
    case VK_RIGHT:
    case VK_HOME:
    case VK_END:
        // With an edit field these keys move its caret, so they are returned as not handled.
        if (IsEditable())
            return false;
        MoveTo(key == VK_HOME   ? list.MoveBy(0, 0)
                : key == VK_END ? list.MoveBy(list.GetCount() - 1, 0)
                                : list.MoveBy(selected, key == VK_LEFT ? -1 : 1));
        return true;
    case VK_UP:
        MoveTo(list.MoveBy(selected, -1));
        return true;
    case VK_DOWN:
        MoveTo(list.MoveBy(selected, 1));
        return true;
    case VK_PRIOR:
        MoveTo(list.MoveBy(selected, -page));
        return true;
    case VK_NEXT:
        MoveTo(list.MoveBy(selected, page));
        return true;
    default:
        return false;
    }
}

void ComboBehaviour::OnCharacter(char32_t character)
{
    if (character <= ' ' || IsEditable())
        return;
    auto& prefix = m_typed.Add(character, GetTickCount());
    int selected = List().GetSelected();
    // The search is given the row before the selected one while the prefix grows, so the current
    // row may match again. The same letter typed repeatedly starts from the selected row and moves
    // on. With row 4 selected, that is 3 or 4.
    MoveTo(List().FindPrefix(m_typed.IsRepeated() ? selected : selected - 1, prefix));
}

// The edit field's keys that mean the list, and its focus, which is the combo box's own.
bool ComboBehaviour::OnObserved(HWND, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result)
{
    if (!::IsWindow(m_list))
        return false;
    switch (message) {
    case WM_KEYDOWN:
        // Keys that OnKey does not use return false and reach the edit field as ordinary input.
        return OnKey(static_cast<int>(wParam));
    case WM_SYSKEYDOWN:
        if (wParam != VK_DOWN && wParam != VK_UP)
            return false;
        m_isDropped ? Close(true) : Open();
        return true;
    case WM_MOUSEWHEEL:
        ::SendMessage(m_window, message, wParam, lParam);
        return true;
    case WM_GETDLGCODE:
        if (!m_isDropped)
            return false;
        // While the list is open, the combo box answers for Enter and Escape, and the extra flag
        // keeps the field's text selectable by the dialog. Closed, the edit field answers for
        // itself.
        result = Handle(message, wParam, lParam) | DLGC_HASSETSEL;
        return true;
    case WM_SETFOCUS:
        Redraw();
        NotifyCode(CBN_SETFOCUS);
        return !IsAlive();
    case WM_KILLFOCUS:
        // The combo box hands the focus straight back to the edit field in its own WM_SETFOCUS, so
        // this is no loss.
        if (reinterpret_cast<HWND>(wParam) == m_window)
            return false;
        OnFocusLost();
        if (!IsAlive())
            return true;
        Redraw();
        NotifyCode(CBN_KILLFOCUS);
        // If a handler has destroyed the window, the message counts as handled, so the edit field
        // does not go on with it.
        return !IsAlive();
    default:
        return false;
    }
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void ComboBehaviour::Paint(CDC& dc, const CRect&)
{
    auto rect = ClientRect();
    theme::DrawComboBox(dc, rect, GetButton(),
        { .isHot = IsHot(), .isPressed = m_isDropped, .isDisabled = !IsEnabled(), .isFocused = HasAnyFocus() });
    // The edit child covers the field and paints itself, so only the frame and the button are
    // drawn here.
    if (m_edit)
        return;
    CRect field(rect.left + 1, rect.top + 1, GetButton().left, rect.bottom - 1);
    auto colors = AskColors(
        dc, IsEnabled() ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC, IsEnabled() ? theme::Field : theme::DisabledField);
    if (!colors.isTransparent)
        FillBackground(dc, field, colors);
    field.DeflateRect(2, 2);
    auto& list = List();
    auto* item = list.FindItem(list.GetSelected());
    dc.SetTextColor(IsEnabled() ? colors.text : theme::DisabledText);
    if (Style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE)) {
        // The program draws the field with the same routine as a row; ODS_COMBOBOXEDIT tells it
        // which of the two is meant. The focus is passed on as a state, so no ring is added here.
        if (item)
            list.DrawItem(dc, field, list.GetSelected(),
                ODS_COMBOBOXEDIT | (IsEnabled() ? 0 : ODS_DISABLED) | (HasFocus() ? ODS_FOCUS : 0));
        return;
    }
    if (HasFocus() && !m_isDropped)
        theme::DrawFocusRing(dc, field);
    field.left += 2;
    if (item)
        dc.DrawText(item->text, &field, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

}
