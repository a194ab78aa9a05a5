/*
 * Two arrows that step a number, usually shown in a neighbouring field, the buddy. The behaviour
 * observes the buddy's messages to follow its arrow keys, its enabling and its end. A step reads
 * the number from the field, asks the parent, clamps or wraps, writes the field and reports the
 * scroll. Field and parent run code of their own on the way, so the control may be gone after such
 * a call and IsAlive is asked before going on.
 */
#include "platform/ctl/spin.h"

#include "platform/ctl/behaviour.h"
#include "platform/ctl/edit.h"

#include <cstdlib>

IMPLEMENT_DYNCREATE(CSpinButtonCtrl, CWnd)

BOOL CSpinButtonCtrl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create("msctls_updown32", "", style, rect, parent, id);
}

namespace {

constexpr UINT_PTR SpinRepeatTimer = 1;
constexpr UINT FirstRepeatMs = 400;
constexpr UINT RepeatMs = 60;
constexpr int Width = 17;

class SpinBehaviour : public StandardControl, public MessageObserver {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void Paint(CDC& dc, const CRect& clip) override;
    bool OnObserved(HWND, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;
    bool IsHorizontal() const { return Style() & UDS_HORZ; }
    CRect GetArrow(bool isUp) const;
    int HitTest(CPoint point) const; // 1 up, -1 down, 0 none
    void SetBuddy(HWND buddy);
    void StandBeside(HWND buddy);
    void Step(int direction);
    void Change(int direction);
    void SetPosition(int position);
    void ReadBuddy();
    void WriteBuddy();

    HWND m_buddy = nullptr;
    // May be greater than m_high; the up arrow then counts down.
    int m_low = 0;
    int m_high = 100;
    int m_position = 0;
    // This and m_hot hold what HitTest returns: 1, -1 or 0.
    int m_pressed = 0;
    int m_hot = 0;
};

const bool isSpinRegistered
    = RegisterControlClass({ { .style = CS_HREDRAW | CS_VREDRAW, .lpszClassName = "msctls_updown32" },
        MakeBehaviour<SpinBehaviour>, MakeControlObject<CSpinButtonCtrl> });

LRESULT SpinBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_CREATE:
        if (Style() & UDS_AUTOBUDDY) {
            // A unit may stand between the field and its arrows.
            auto* previous = CWnd::FromHandle(m_window)->GetNextWindow(GW_HWNDPREV);
            // Goes back past windows that call themselves static, which other spin buttons do as
            // well.
            while (previous && previous->SendMessage(WM_GETDLGCODE) & DLGC_STATIC)
                previous = previous->GetNextWindow(GW_HWNDPREV);
            if (previous)
                SetBuddy(*previous);
        }
        return 0;
    case WM_DESTROY:
        // Otherwise the buddy would go on reporting to an observer that no longer exists.
        if (::IsWindow(m_buddy))
            RemoveMessageObserver(std::exchange(m_buddy, nullptr), this);
        break;
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (m_buddy && Style() & UDS_ARROWKEYS)
            ::SetFocus(m_buddy);
        // The change of focus may have led to this window's end.
        if (!IsAlive())
            return 0;
        m_pressed = HitTest(CPoint(lParam));
        CWnd::FromHandle(m_window)->SetCapture();
        ::SetTimer(m_window, SpinRepeatTimer, FirstRepeatMs);
        Redraw();
        // Comes last, as the parent may destroy the control during it. The timer is already set by
        // then, so holding the button repeats after 400 ms and then every 60.
        Step(m_pressed);
        return 0;
    case WM_TIMER:
        ::SetTimer(m_window, SpinRepeatTimer, RepeatMs);
        // Away from the pressed arrow the steps pause, but the timer runs on, so they resume when
        // the pointer returns.
        if (m_hot == m_pressed)
            Step(m_pressed);
        return 0;
    case WM_MOUSEMOVE:
        if (std::exchange(m_hot, HitTest(CPoint(lParam))) != m_hot)
            Redraw();
        break;
    case WM_MOUSELEAVE:
        // Keeps a held button from stepping on once the pointer is reported gone.
        m_hot = 0;
        break;
    case WM_LBUTTONUP:
        // Brings WM_CAPTURECHANGED, which stops the timer and clears the pressed arrow.
        if (::GetCapture() == m_window)
            ::ReleaseCapture();
        return 0;
    case WM_CAPTURECHANGED:
    case WM_CANCELMODE:
        ::KillTimer(m_window, SpinRepeatTimer);
        m_pressed = 0;
        Redraw();
        break;
    case UDM_GETBUDDY:
        return reinterpret_cast<LRESULT>(m_buddy);
    case UDM_SETRANGE:
        // The high end is in the low word and the low end in the high word, both signed.
        // UDM_GETRANGE packs them the same way.
        m_high = GET_X_LPARAM(lParam);
        m_low = GET_Y_LPARAM(lParam);
        return 0;
    case UDM_GETRANGE:
        return MAKELONG(m_high, m_low);
    case UDM_SETRANGE32:
        m_low = static_cast<int>(wParam);
        m_high = static_cast<int>(lParam);
        return 0;
    case UDM_GETRANGE32:
        *reinterpret_cast<int*>(wParam) = m_low;
        *reinterpret_cast<int*>(lParam) = m_high;
        return 0;
    case UDM_SETPOS:
    case UDM_SETPOS32: {
        int old = m_position;
        SetPosition(message == UDM_SETPOS ? GET_X_LPARAM(lParam) : static_cast<int>(lParam));
        // The buddy shows the clamped number, not the one asked for.
        WriteBuddy();
        return old;
    }
    case UDM_GETPOS:
    case UDM_GETPOS32:
        // The user may have typed since. With 250 typed in a range of 0 to 100 this gives 100,
        // while the field keeps its text until the next write.
        ReadBuddy();
        return m_position;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

// Stops observing the former buddy first, so that at most one window reports here.
void SpinBehaviour::SetBuddy(HWND buddy)
{
    if (::IsWindow(m_buddy))
        RemoveMessageObserver(m_buddy, this);
    m_buddy = buddy;
    if (!buddy)
        return;
    AddMessageObserver(buddy, this);
    if (Style() & (UDS_ALIGNLEFT | UDS_ALIGNRIGHT))
        StandBeside(buddy);
}

// Takes its place inside the buddy's, which becomes narrower.
void SpinBehaviour::StandBeside(HWND buddy)
{
    auto* parent = CWnd::FromHandle(Parent());
    auto* edit = CWnd::FromHandle(buddy);
    CRect rect;
    edit->GetWindowRect(&rect);
    parent->ScreenToClient(&rect);
    // Nothing would be left of the field, so both windows stay where they are.
    if (rect.Width() <= Width)
        return;
    CRect own = rect;
    // A field from 0 to 100 becomes 0 to 83, with the arrows at 83 to 100.
    if (Style() & UDS_ALIGNRIGHT)
        own.left = rect.right -= Width;
    else
        own.right = rect.left += Width;
    edit->MoveWindow(rect);
    CWnd::FromHandle(m_window)->MoveWindow(own);
}

// Returns true just for an arrow key that it has turned into a step.
bool SpinBehaviour::OnObserved(HWND, UINT message, WPARAM wParam, LPARAM, LRESULT&)
{
    if (message == WM_DESTROY) {
        // Forgets the handle while it is still valid, so later reads and writes pass the dead
        // field by.
        RemoveMessageObserver(std::exchange(m_buddy, nullptr), this);
        return false;
    }
    if (message == WM_ENABLE)
        ::EnableWindow(m_window, static_cast<BOOL>(wParam));
    if (message != WM_KEYDOWN || !(Style() & UDS_ARROWKEYS) || (wParam != VK_UP && wParam != VK_DOWN) || !IsEnabled())
        return false;
    Step(wParam == VK_UP ? 1 : -1);
    return true;
}

// What is typed next replaces the number.
void SpinBehaviour::Step(int direction)
{
    if (!direction)
        return;
    Change(direction);
    if (IsAlive() && m_buddy && ::GetFocus() == m_buddy)
        ::SendMessage(m_buddy, EM_SETSEL, 0, -1);
}

void SpinBehaviour::Change(int direction)
{
    // A step starts from what is typed: 42 in the field becomes 43, whatever the stored position
    // was.
    ReadBuddy();
    NMUPDOWN change { .iPos = m_position, .iDelta = m_low <= m_high ? direction : -direction };
    // A nonzero answer refuses the step. The parent may also alter iPos or iDelta, as the next
    // number is worked out from them afterwards.
    if (NotifyParent(m_window, change.hdr, UDN_DELTAPOS) || !IsAlive())
        return;
    auto [least, most] = std::minmax(m_low, m_high);
    int next = change.iPos + change.iDelta;
    // In 0 to 9, a step up from 9 gives 10 and so goes to 0. Without UDS_WRAP SetPosition holds it
    // at 9.
    if (Style() & UDS_WRAP && (next < least || next > most))
        next = next < least ? most : least;
    SetPosition(next);
    WriteBuddy();
    if (!IsAlive())
        return;
    auto scroll = IsHorizontal() ? WM_HSCROLL : WM_VSCROLL;
    ::SendMessage(Parent(), scroll, MAKEWPARAM(SB_THUMBPOSITION, m_position), reinterpret_cast<LPARAM>(m_window));
}

void SpinBehaviour::SetPosition(int position)
{
    // Sorted first, because the range may be given the wrong way round.
    auto [least, most] = std::minmax(m_low, m_high);
    m_position = std::clamp(position, least, most);
}

void SpinBehaviour::ReadBuddy()
{
    if (!(Style() & UDS_SETBUDDYINT) || !::IsWindow(m_buddy))
        return;
    CString text;
    CWnd::FromHandle(m_buddy)->GetWindowText(text);
    // Takes out the separators that WriteBuddy puts in, since strtol would stop at the first:
    // "1,250" would read as 1.
    text.Remove(',');
    char* end = nullptr;
    long value = std::strtol(text, &end, 10);
    // A text that does not begin with a number leaves the position alone. Clamping matters where
    // long is wider than int.
    if (end != text.GetString())
        SetPosition(static_cast<int>(std::clamp<long>(value, INT32_MIN, INT32_MAX)));
}

void SpinBehaviour::WriteBuddy()
{
    if (!(Style() & UDS_SETBUDDYINT) || !::IsWindow(m_buddy))
        return;
    CString text;
    text.Format("%d", m_position);
    if (!(Style() & UDS_NOTHOUSANDS)) {
        int first = m_position < 0 ? 1 : 0;
        // Goes from the right, so places still to come do not shift: 1234567 gets commas at 4 and
        // 1. Stopping at `first` keeps -123 from becoming "-,123".
        for (int at = text.GetLength() - 3; at > first; at -= 3)
            text.Insert(at, ",");
    }
    CString old;
    auto* buddy = CWnd::FromHandle(m_buddy);
    buddy->GetWindowText(old);
    // Setting the same text again would move the caret and report a change that is none.
    if (!(old == text))
        buddy->SetWindowText(text);
}

// Up is the right half of a horizontal control and the upper half of a vertical one. An odd height
// gives up the extra row: 21 is split into 11 and 10.
CRect SpinBehaviour::GetArrow(bool isUp) const
{
    auto rect = ClientRect();
    if (IsHorizontal())
        (isUp ? rect.left : rect.right) = rect.left + rect.Width() / 2;
    else
        (isUp ? rect.bottom : rect.top) = rect.top + (rect.Height() + 1) / 2;
    return rect;
}

int SpinBehaviour::HitTest(CPoint point) const
{
    return GetArrow(true).PtInRect(point) ? 1 : GetArrow(false).PtInRect(point) ? -1 : 0;
}

void SpinBehaviour::Paint(CDC& dc, const CRect&)
{
    using theme::Arrow;
    FillBackground(dc, ClientRect(), { .back = theme::Field });
    for (int direction : { 1, -1 }) {
        auto arrow
            = IsHorizontal() ? (direction > 0 ? Arrow::Right : Arrow::Left) : (direction > 0 ? Arrow::Up : Arrow::Down);
        theme::DrawSpinButton(dc, GetArrow(direction > 0), arrow,
            { .isHot = IsHot() && m_hot == direction,
                .isPressed = m_pressed == direction,
                .isDisabled = !IsEnabled() });
    }
}

}
