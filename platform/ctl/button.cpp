/*
 * Implements the button class in two parts: CButton, the object that callers hold and that talks
 * to the window by messages, and ButtonBehaviour, which keeps the state and answers them. Mouse,
 * keyboard and BM_CLICK all end in Click, which updates an automatic check mark and then notifies
 * the parent. Painting chooses among push button, mark, group frame and owner drawing by the style
 * bits. Handlers run during a focus change or notification may end the window, so notifications
 * come last or are followed by a check.
 */
#include "platform/ctl/button.h"

#include "platform/ctl/behaviour.h"
#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CButton, CWnd)

BOOL CButton::Create(const char* text, DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("BUTTON", text, style, rect, parent, id);
}

HICON CButton::GetIcon() const
{
    return reinterpret_cast<HICON>(::SendMessage(m_hWnd, BM_GETIMAGE, IMAGE_ICON));
}

HICON CButton::SetIcon(HICON icon)
{
    // The result is the icon set before. The control deletes neither, so both remain the caller's
    // to manage.
    return reinterpret_cast<HICON>(SendMessage(BM_SETIMAGE, IMAGE_ICON, reinterpret_cast<LPARAM>(icon)));
}

HBITMAP CButton::GetBitmap() const
{
    return reinterpret_cast<HBITMAP>(::SendMessage(m_hWnd, BM_GETIMAGE, IMAGE_BITMAP));
}

HBITMAP CButton::SetBitmap(HBITMAP bitmap)
{
    return reinterpret_cast<HBITMAP>(SendMessage(BM_SETIMAGE, IMAGE_BITMAP, reinterpret_cast<LPARAM>(bitmap)));
}

BOOL CButton::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // A drawing request that the parent passes back ends in DrawItem, where a derived class can
    // draw the button itself; TRUE marks it as handled.
    if (message != WM_DRAWITEM)
        return CWnd::OnChildNotify(message, wParam, lParam, result);
    DrawItem(reinterpret_cast<DRAWITEMSTRUCT*>(lParam));
    return TRUE;
}

namespace {

class ButtonBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    enum class Kind { Push, Check, Radio, Group, OwnerDraw };

    // Derived from the style at each call, because BM_SETSTYLE can turn one kind into another.
    Kind GetKind() const;
    bool IsAutomatic() const;
    theme::State GetState() const;
    UINT GetDialogCode() const;

    void Paint(CDC& dc, const CRect& clip) override;
    void PaintPush(CDC& dc);
    void PaintMark(CDC& dc, Kind kind);
    void PaintGroup(CDC& dc);
    void PaintContent(CDC& dc, CRect rect, UINT alignment, COLORREF color);
    UINT TextFlags(UINT horizontal) const;

    void SetCheck(int check);
    void SetPressed(bool isPressed);
    void Click();
    void CheckInGroup();
    void OnMouseDown();
    void OnMouseUp(CPoint point);
    void NotifyWhenAsked(int code);
    void RedrawDefaultButtons() const;

    // 0, 1 or 2; SetCheck clamps other values into this range.
    int m_check = BST_UNCHECKED;
    // Whether the button looks pressed. During a mouse press this follows the pointer in and out,
    // so it can be false while m_isHeld is true.
    bool m_isPressed = false;
    bool m_isHeld = false; // between press and release
    // Both pictures are borrowed from the caller and never deleted here.
    HICON m_icon = nullptr;
    HBITMAP m_bitmap = nullptr;
};

// The constant exists for its initializer, which registers the class before any window can be made
// from it.
const bool isRegistered = RegisterControlClass({
    .windowClass = { .style = CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, .lpszClassName = "BUTTON" },
    .makeBehaviour = MakeBehaviour<ButtonBehaviour>,
    .makeObject = MakeControlObject<CButton>,
});

ButtonBehaviour::Kind ButtonBehaviour::GetKind() const
{
    // The type is a number in the low bits, not a set of flags, so it is masked and compared as a
    // whole.
    switch (Style() & BS_TYPEMASK) {
    case BS_CHECKBOX:
    case BS_AUTOCHECKBOX:
    case BS_3STATE:
    case BS_AUTO3STATE:
        return Kind::Check;
    case BS_RADIOBUTTON:
    case BS_AUTORADIOBUTTON:
        return Kind::Radio;
    case BS_GROUPBOX:
        return Kind::Group;
    case BS_OWNERDRAW:
        return Kind::OwnerDraw;
    default:
        return Kind::Push;
    }
}

bool ButtonBehaviour::IsAutomatic() const
{
    // The other check and radio types leave it to the parent to change the mark after a click.
    auto type = Style() & BS_TYPEMASK;
    return type == BS_AUTOCHECKBOX || type == BS_AUTO3STATE || type == BS_AUTORADIOBUTTON;
}

theme::State ButtonBehaviour::GetState() const
{
    // Enter presses the focused push button, whichever is the default one otherwise.
    auto* focused = GetBehaviour<ButtonBehaviour>(::GetFocus());
    // With the focus on another push button, the one styled as default loses its default look;
    // with the focus on a check box it keeps it.
    bool isOtherFocused = focused && focused != this && focused->GetKind() == Kind::Push;
    bool isDefault
        = GetKind() == Kind::Push && (HasFocus() || ((Style() & BS_TYPEMASK) == BS_DEFPUSHBUTTON && !isOtherFocused));
    return { IsHot(), m_isPressed, !IsEnabled(), HasFocus(), isDefault, m_check };
}

UINT ButtonBehaviour::GetDialogCode() const
{
    switch (GetKind()) {
    case Kind::Group:
        return DLGC_STATIC;
    case Kind::Radio:
        return DLGC_BUTTON | DLGC_RADIOBUTTON;
    case Kind::Push:
        // The dialog code tells these two apart to move the default style from button to button.
        return DLGC_BUTTON | ((Style() & BS_TYPEMASK) == BS_DEFPUSHBUTTON ? DLGC_DEFPUSHBUTTON : DLGC_UNDEFPUSHBUTTON);
    default:
        return DLGC_BUTTON;
    }
}

LRESULT ButtonBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_GETDLGCODE:
        return GetDialogCode();
    case WM_NCHITTEST:
        // Lets the mouse through to the controls that the frame surrounds.
        if (GetKind() == Kind::Group)
            return HTTRANSPARENT;
        break;
    case WM_LBUTTONDBLCLK:
        // Where a double click is not reported, it counts as another press, so that quick clicks
        // on a check box each take effect.
        if (GetKind() == Kind::Radio || GetKind() == Kind::OwnerDraw || Style() & BS_NOTIFY) {
            NotifyCommand(m_window, BN_DOUBLECLICKED);
            return 0;
        }
        [[fallthrough]];
    case WM_LBUTTONDOWN:
        OnMouseDown();
        return 0;
    case WM_MOUSEMOVE:
        // Dragging out releases the look but not the hold, so coming back presses again. A press
        // by the space key has no capture and ignores the mouse.
        if (m_isHeld && ::GetCapture() == m_window)
            SetPressed(ClientRect().PtInRect(CPoint(lParam)));
        break;
    case WM_LBUTTONUP:
        OnMouseUp(CPoint(lParam));
        return 0;
    case WM_KEYDOWN:
        if (wParam == VK_SPACE) {
            // Repeats of a key held down are swallowed without starting another press.
            if (!(HIWORD(lParam) & KF_REPEAT)) {
                m_isHeld = true;
                SetPressed(true);
            }
            return 0;
        }
        break;
    case WM_KEYUP:
        if (wParam == VK_SPACE && m_isHeld) {
            // The press is over before Click runs, and no member is touched after it, since the
            // parent's handler may end the window.
            m_isHeld = false;
            SetPressed(false);
            Click();
            return 0;
        }
        break;
    case WM_SETFOCUS:
    case WM_KILLFOCUS: {
        // Gives up a press under way, so that a release arriving later does not click.
        if (message == WM_KILLFOCUS)
            m_isHeld = false, SetPressed(false);
        auto result = StandardControl::Handle(message, wParam, lParam);
        // The default look depends on the focus, so the button styled as default has to be drawn
        // again too.
        if (GetKind() == Kind::Push)
            RedrawDefaultButtons();
        NotifyWhenAsked(message == WM_SETFOCUS ? BN_SETFOCUS : BN_KILLFOCUS);
        return result;
    }
    case WM_CANCELMODE:
    case WM_CAPTURECHANGED:
        // Losing the capture cancels the press without a click.
        m_isHeld = false;
        SetPressed(false);
        break;
    case BM_CLICK:
        if (!IsEnabled())
            return 0;
        SetPressed(true);
        SetPressed(false);
        Click();
        return 0;
    case BM_GETCHECK:
        return m_check;
    case BM_SETCHECK:
        SetCheck(static_cast<int>(wParam));
        return 0;
    case BM_GETSTATE:
        // The check value fills the lowest two bits and the flags are added above them.
        return m_check | (m_isPressed ? BST_PUSHED : 0) | (HasFocus() ? BST_FOCUS : 0)
            | (GetState().isDefault ? BST_DEFAULT : 0);
    case BM_SETSTATE:
        SetPressed(wParam != 0);
        return 0;
    case BM_SETSTYLE: {
        // Replaces only the low half, which holds the button's own styles: 0x50010001 with 0
        // becomes 0x50010000, and WS_TABSTOP and the other window styles stay.
        auto style = (Style() & 0xFFFF0000) | (wParam & 0xFFFF);
        if (style != Style()) {
            SetStyle(static_cast<DWORD>(style));
            Redraw();
        }
        return 0;
    }
    case BM_GETIMAGE:
        return wParam == IMAGE_ICON ? reinterpret_cast<LRESULT>(m_icon) : reinterpret_cast<LRESULT>(m_bitmap);
    case BM_SETIMAGE: {
        // This only marks the window, so the later painting already finds the new picture.
        Redraw();
        if (wParam == IMAGE_ICON)
            return reinterpret_cast<LRESULT>(std::exchange(m_icon, reinterpret_cast<HICON>(lParam)));
        return reinterpret_cast<LRESULT>(std::exchange(m_bitmap, reinterpret_cast<HBITMAP>(lParam)));
    }
    }
    return StandardControl::Handle(message, wParam, lParam);
}

void ButtonBehaviour::SetCheck(int check)
{
    auto kind = GetKind();
    // A plain push button has no check state, so the request is ignored.
    if (kind != Kind::Check && kind != Kind::Radio)
        return;
    // Tab goes to the chosen button of a group.
    if (kind == Kind::Radio)
        SetStyle(check ? Style() | WS_TABSTOP : Style() & ~WS_TABSTOP);
    if (std::exchange(m_check, std::clamp(check, 0, 2)) != m_check)
        Redraw();
}

void ButtonBehaviour::SetPressed(bool isPressed)
{
    // Draws again only on a real change; mouse moves within the button call this over and over.
    if (std::exchange(m_isPressed, isPressed) != isPressed)
        Redraw();
}

void ButtonBehaviour::OnMouseDown()
{
    if (GetKind() == Kind::Group)
        return;
    // The focus change may run a handler that ends this window.
    ::SetFocus(m_window);
    if (!IsAlive())
        return;
    // With the capture, the release arrives here even if the pointer has left the button.
    CWnd::FromHandle(m_window)->SetCapture();
    m_isHeld = true;
    SetPressed(true);
}

void ButtonBehaviour::OnMouseUp(CPoint point)
{
    // Cleared before ReleaseCapture, whose WM_CAPTURECHANGED comes back to this object and then
    // finds nothing left to cancel. A release without a press is ignored.
    if (!std::exchange(m_isHeld, false))
        return;
    SetPressed(false);
    if (::GetCapture() == m_window)
        ::ReleaseCapture();
    // Letting go outside the button calls the click off.
    if (IsAlive() && ClientRect().PtInRect(point))
        Click();
}

void ButtonBehaviour::Click()
{
    // The mark changes before the parent hears of the click, so its handler reads the new state.
    // Two states go 0, 1, 0; three go 0, 1, 2, 0.
    if (IsAutomatic()) {
        if (GetKind() == Kind::Radio)
            CheckInGroup();
        else
            SetCheck((m_check + 1) % ((Style() & BS_TYPEMASK) == BS_AUTO3STATE ? 3 : 2));
    }
    NotifyCommand(m_window, BN_CLICKED);
}

void ButtonBehaviour::CheckInGroup()
{
    auto* self = CWnd::FromHandle(m_window);
    auto* first = self;
    // Goes back to the sibling that opens the group, or to the first sibling if none has WS_GROUP.
    while (!(first->GetStyle() & WS_GROUP)) {
        auto* previous = first->GetNextWindow(GW_HWNDPREV);
        if (!previous)
            break;
        first = previous;
    }
    // Goes forward until the next group opens; the first one is let through although it has
    // WS_GROUP itself. With A and D opening groups in A, B, C, D, a click on C clears A and B and
    // stops at D.
    for (auto* other = first; other && (other == first || !(other->GetStyle() & WS_GROUP));
        other = other->GetNextWindow()) {
        auto* button = GetBehaviour<ButtonBehaviour>(*other);
        // Siblings that are not buttons give null and are passed over, as are radio buttons that
        // the parent manages.
        if (button && button != this && (button->Style() & BS_TYPEMASK) == BS_AUTORADIOBUTTON)
            button->SetCheck(BST_UNCHECKED);
    }
    // SetCheck moves WS_TABSTOP along with the mark, so Tab then reaches this button and not the
    // cleared ones.
    SetCheck(BST_CHECKED);
}

void ButtonBehaviour::RedrawDefaultButtons() const
{
    auto* top = CWnd::FromHandle(m_window)->GetTopLevelParent();
    if (!top)
        return;
    EnumChildWindows(
        *top,
        [](HWND child, LPARAM) -> BOOL {
            auto* button = GetBehaviour<ButtonBehaviour>(child);
            if (button && (button->Style() & BS_TYPEMASK) == BS_DEFPUSHBUTTON)
                button->Redraw();
            return TRUE;
        },
        0);
}

void ButtonBehaviour::NotifyWhenAsked(int code)
{
    // The focus change before this may have ended the window.
    if (IsAlive() && Style() & BS_NOTIFY)
        NotifyCommand(m_window, static_cast<UINT>(code));
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void ButtonBehaviour::Paint(CDC& dc, const CRect&)
{
    auto kind = GetKind();
    if (kind == Kind::OwnerDraw) {
        // The background is laid first, so the parent's drawing starts from a filled ground.
        auto colors = AskColors(dc, WM_CTLCOLORBTN, theme::Face);
        FillBackground(dc, ClientRect(), colors);
        UINT state = (m_isPressed ? ODS_SELECTED : 0) | (HasFocus() ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED)
            | (IsHot() ? ODS_HOTLIGHT : 0);
        SendDrawItem(m_window, ODT_BUTTON, 0, state, ODA_DRAWENTIRE, dc, ClientRect(), 0);
    } else if (kind == Kind::Group)
        PaintGroup(dc);
    else if (kind == Kind::Push || Style() & BS_PUSHLIKE)
        PaintPush(dc);
    else
        PaintMark(dc, kind);
}

void ButtonBehaviour::PaintPush(CDC& dc)
{
    auto rect = ClientRect();
    FillBackground(dc, rect, AskColors(dc, WM_CTLCOLORBTN, theme::Face));
    auto state = GetState();
    // A checked button with BS_PUSHLIKE stays down. The shift of the content below goes by
    // m_isPressed alone.
    state.isPressed |= m_check == BST_CHECKED;
    theme::DrawPushButton(dc, rect, state);
    rect.DeflateRect(4, 2);
    if (m_isPressed)
        rect.OffsetRect(0, 1);
    // BS_CENTER is BS_LEFT and BS_RIGHT together, so it serves as the mask. With neither set, a
    // push button centres its content, while PaintMark aligns left.
    auto alignment = Style() & BS_CENTER;
    PaintContent(dc, rect, alignment == BS_LEFT ? DT_LEFT : alignment == BS_RIGHT ? DT_RIGHT : DT_CENTER, theme::Text);
}

void ButtonBehaviour::PaintMark(CDC& dc, Kind kind)
{
    constexpr int MarkWidth = 13;
    constexpr int Gap = 5;
    auto rect = ClientRect();
    auto colors = AskColors(dc, WM_CTLCOLORSTATIC, theme::Face);
    FillBackground(dc, rect, colors);

    CRect mark = rect, content = rect;
    // In a width of 100 the mark takes 0 to 13 and the content starts at 18; with BS_LEFTTEXT the
    // mark takes 87 to 100 and the content ends at 82.
    if (Style() & BS_LEFTTEXT) {
        mark.left = mark.right - MarkWidth;
        content.right = mark.left - Gap;
    } else {
        mark.right = mark.left + MarkWidth;
        content.left = mark.right + Gap;
    }
    // Keeps the mark beside the first line of a text that starts at the top.
    if (Style() & BS_MULTILINE && (Style() & BS_VCENTER) == BS_TOP)
        mark.bottom = mark.top + LineHeight();
    if (kind == Kind::Radio)
        theme::DrawRadioMark(dc, mark, GetState());
    else
        theme::DrawCheckMark(dc, mark, GetState());
    auto alignment = Style() & BS_CENTER;
    PaintContent(dc, content,
        alignment == BS_CENTER      ? DT_CENTER
            : alignment == BS_RIGHT ? DT_RIGHT
                                    : DT_LEFT,
        GetReadableText(dc, colors));

    if (HasFocus() && !Text().IsEmpty()) {
        CRect ring(0, 0, content.Width(), 0);
        // Only measures: the rectangle comes back with the size of the text.
        dc.DrawText(Text(), &ring, TextFlags(DT_LEFT) | DT_CALCRECT);
        // A text of 50 by 16 in a content 20 high gets a ring of 54 by 18, starting 2 to the left
        // and 1 below the top, if the width allows.
        int height = std::min(ring.Height() + 2, content.Height());
        ring = CRect(CPoint(content.left - 2, content.top + (content.Height() - height) / 2),
            CSize(std::min<int>(ring.Width() + 4, content.Width() + 2), height));
        theme::DrawFocusRing(dc, ring);
    }
}

void ButtonBehaviour::PaintGroup(CDC& dc)
{
    auto rect = ClientRect();
    auto colors = AskColors(dc, WM_CTLCOLORSTATIC, theme::Face);
    FillBackground(dc, rect, colors);
    auto text = Text();
    CRect frame = rect, gap;
    // The upper edge runs through the middle of the title: with lines of 16 it lies 8 below the
    // top.
    frame.top += LineHeight() / 2;
    if (!text.IsEmpty()) {
        CRect title(rect.left + 9, rect.top, rect.right - 8, rect.top + LineHeight());
        CRect measured = title;
        dc.DrawText(text, &measured, DT_SINGLELINE | DT_CALCRECT);
        // The frame is left open behind the title, 3 wider on each side. Without a title the gap
        // stays empty.
        gap = { title.left - 3, title.top, std::min<int>(measured.right, title.right) + 3, title.bottom };
        // A text colour still equal to the theme's means that the parent chose none, and the title
        // takes the accent.
        dc.SetTextColor(theme::Adapt(!IsEnabled()          ? theme::DisabledText
                : colors.text == theme::Adapt(theme::Text) ? theme::Accent
                                                           : colors.text));
        dc.DrawText(text, &title, DT_SINGLELINE | DT_END_ELLIPSIS);
    }
    theme::DrawGroupFrame(dc, frame, gap);
}

UINT ButtonBehaviour::TextFlags(UINT horizontal) const
{
    // DrawText places text vertically only for single lines, so PaintContent centres several lines
    // itself.
    if (Style() & BS_MULTILINE)
        return horizontal | DT_WORDBREAK;
    auto vertical = Style() & BS_VCENTER;
    return horizontal | DT_SINGLELINE | (vertical == BS_TOP ? DT_TOP : vertical == BS_BOTTOM ? DT_BOTTOM : DT_VCENTER);
}

void ButtonBehaviour::PaintContent(CDC& dc, CRect rect, UINT alignment, COLORREF color)
{
    auto text = Text();
    CSize picture = m_icon ? GetIconSize(m_icon) : CSize();
    CBitmap bitmap;
    if (m_bitmap) {
        // Borrowed to read its size and surface; the Detach below comes before the local object
        // ends.
        bitmap.Attach(m_bitmap);
        picture = bitmap.GetSize();
    }
    // These styles show the picture alone; the window text is not drawn.
    bool hasText = !text.IsEmpty() && !(Style() & (BS_ICON | BS_BITMAP));
    if (picture.cx) {
        constexpr int Gap = 4;
        int width = picture.cx + (hasText ? Gap + dc.GetTextExtent(text).cx : 0);
        // Unless aligned left, picture and text are centred as one. With a width of 100, a picture
        // of 16 and a text of 40, the whole is 60 wide, the picture starts at 20 and the text at
        // 40. The maximum keeps a wide content from starting left of the rectangle.
        int left = alignment == DT_LEFT ? rect.left : std::max<int>(rect.left, rect.left + (rect.Width() - width) / 2);
        int top = rect.top + (rect.Height() - picture.cy) / 2;
        if (m_icon)
            dc.DrawIcon(left, top, m_icon);
        else if (auto* surface = bitmap.GetSurface())
            dc.DrawSurface(left, top, *surface);
        rect.left = left + picture.cx + Gap;
        alignment = DT_LEFT;
    }
    bitmap.Detach();
    if (!hasText)
        return;
    dc.SetTextColor(theme::Adapt(IsEnabled() ? color : theme::DisabledText));
    if (Style() & BS_MULTILINE) {
        CRect measured(0, 0, rect.Width(), 0);
        dc.DrawText(text, &measured, TextFlags(alignment) | DT_CALCRECT);
        // Centres the lines for each vertical style but BS_TOP: 26 in a height of 40 move down by
        // 7. Text that is too tall starts at the top.
        if ((Style() & BS_VCENTER) != BS_TOP)
            rect.top += std::max(0, (rect.Height() - measured.Height()) / 2);
    }
    dc.DrawText(text, &rect, TextFlags(alignment));
}

}
