/*
 * Shows tips in small popup windows that do not take the focus. A tool, named by the pair hwnd and
 * uId, is registered with TTM_ADDTOOL; mouse moves relayed to the control find the tool under the
 * pointer and start a timer, which shows the tip. The second half keeps one tip per thread: a
 * message watcher looks for the nearest window with tips enabled, asks its OnToolHitTest,
 * registers the answer as a tool and relays the move. Texts handed over are copied into the
 * control.
 */
#include "platform/ctl/tooltip.h"

#include "platform/backend/display.h"
#include "platform/ctl/behaviour.h"
#include "platform/text/time.h"
#include "platform/win/adapt.h"
#include "platform/win/loop.h"

#include <set>

IMPLEMENT_DYNCREATE(CToolTipCtrl, CWnd)

BOOL CToolTipCtrl::Create(CWnd* owner, DWORD style)
{
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, "tooltips_class32", "", WS_POPUP | style, 0, 0,
        0, 0, owner ? owner->GetSafeHwnd() : nullptr, nullptr);
}

BOOL CToolTipCtrl::AddTool(CWnd* window, const char* text, const RECT* rect, UINT_PTR id)
{
    TOOLINFO tool { .hwnd = window->GetSafeHwnd(), .uId = id, .lpszText = const_cast<char*>(text) };
    if (rect)
        tool.rect = *rect;
    else {
        // A tool that is a whole window has the window's handle as id and the parent as hwnd, so
        // that the parent gets the notifications. A window without a parent stands for itself.
        tool.uFlags = TTF_IDISHWND;
        tool.uId = reinterpret_cast<UINT_PTR>(tool.hwnd);
        if (auto* parent = window->GetParent())
            tool.hwnd = parent->GetSafeHwnd();
    }
    return static_cast<BOOL>(SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&tool)));
}

namespace {

// How a tool of AddTool is told again.
TOOLINFO Name(CWnd* window, UINT_PTR id)
{
    TOOLINFO tool { .hwnd = window->GetSafeHwnd(), .uId = id };
    // Id 0 means the whole window here. hwnd and uId must come out just as in AddTool, or the
    // control would not find the tool.
    if (id == 0) {
        tool.uFlags = TTF_IDISHWND;
        tool.uId = reinterpret_cast<UINT_PTR>(tool.hwnd);
        if (auto* parent = window->GetParent())
            tool.hwnd = parent->GetSafeHwnd();
    }
    return tool;
}

}

void CToolTipCtrl::DelTool(CWnd* window, UINT_PTR id)
{
    auto tool = Name(window, id);
    SendMessage(TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&tool));
}

void CToolTipCtrl::UpdateTipText(const char* text, CWnd* window, UINT_PTR id)
{
    auto tool = Name(window, id);
    tool.lpszText = const_cast<char*>(text);
    SendMessage(TTM_UPDATETIPTEXT, 0, reinterpret_cast<LPARAM>(&tool));
}

namespace {

constexpr UINT_PTR ShowTimer = 1;
constexpr UINT_PTR HideTimer = 2;

// Keeps the tools and at most one tip. A move over a new tool leads through Relay, ShowTimer and
// Show to a visible window; HideTimer, a press or another tool leads to Hide. Code that sends
// messages to a tool's window must check IsAlive afterwards, as the answer may destroy the tip.
class ToolTipBehaviour : public StandardControl {
public:
    using StandardControl::StandardControl;

    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Tool {
        TOOLINFO info;
        CString text;
        bool asks = false;

        HWND Window() const { return info.uFlags & TTF_IDISHWND ? reinterpret_cast<HWND>(info.uId) : info.hwnd; }
    };

    void Paint(CDC& dc, const CRect& clip) override;
    void OnHotChanged() override { }
    Tool* Find(const TOOLINFO& info);
    Tool* FindAt(const MSG& mouse);
    void SetText(Tool& tool, const TOOLINFO& info);
    void Relay(const MSG& message);
    void Show();
    void Hide();
    void Place(CPoint at);
    CString AskText(const Tool& tool);
    CSize Measure() const;
    UINT TextFlags() const
    {
        return (m_maximumWidth > 0 ? DT_WORDBREAK : DT_SINGLELINE) | (Style() & TTS_NOPREFIX ? DT_NOPREFIX : 0);
    }

    std::vector<Tool> m_tools;
    // Tested for null and not followed: the vector may have moved its tools since. hwnd and uId in
    // m_currentInfo tell which tool it was.
    const void* m_current = nullptr; // identity of the tool under the mouse
    TOOLINFO m_currentInfo;
    CString m_shown;
    CPoint m_mouse;
    int m_initialMs = 500;
    int m_reshowMs = 100;
    int m_popMs = 5000;
    int m_maximumWidth = -1;
    DWORD m_hiddenAt = 0;
    bool m_isActive = true;
    bool m_isVisible = false;
    COLORREF m_back = theme::Tip;
    COLORREF m_text = theme::Text;
};

const bool isToolTipRegistered = RegisterControlClass({ { .style = CS_DROPSHADOW, .lpszClassName = "tooltips_class32" },
    MakeBehaviour<ToolTipBehaviour>, MakeControlObject<CToolTipCtrl> });

LRESULT ToolTipBehaviour::Handle(UINT message, WPARAM wParam, LPARAM lParam)
{
    auto* info = reinterpret_cast<TOOLINFO*>(lParam);
    switch (message) {
    case WM_NCHITTEST:
        // Lets the mouse through to the window below, so that the tip does not come between the
        // pointer and its tool.
        return HTTRANSPARENT;
    case WM_MOUSEACTIVATE:
        return MA_NOACTIVATE;
    case WM_TIMER:
        wParam == ShowTimer ? Show() : Hide();
        return 0;
    case TTM_ACTIVATE:
        m_isActive = wParam != 0;
        if (!m_isActive)
            Hide();
        return 0;
    case TTM_ADDTOOL: {
        // Adding a tool that is there already changes its text alone; rectangle and flags stay.
        if (auto* old = Find(*info)) {
            SetText(*old, *info);
            return TRUE;
        }
        m_tools.push_back({ *info });
        SetText(m_tools.back(), *info);
        return TRUE;
    }
    case TTM_DELTOOL:
        std::erase_if(
            m_tools, [info](auto& tool) { return tool.info.hwnd == info->hwnd && tool.info.uId == info->uId; });
        return 0;
    case TTM_NEWTOOLRECT:
        if (auto* tool = Find(*info))
            tool->info.rect = info->rect;
        return 0;
    case TTM_RELAYEVENT:
        Relay(*reinterpret_cast<const MSG*>(lParam));
        return 0;
    case TTM_GETTOOLINFO: {
        auto* tool = Find(*info);
        if (!tool)
            return FALSE;
        // The struct copy would overwrite the caller's buffer with the tool's null pointer, so the
        // buffer is put aside first.
        auto* text = info->lpszText;
        *info = tool->info;
        info->lpszText = text;
        CopyToBuffer(tool->text, text, 80);
        return TRUE;
    }
    case TTM_SETTOOLINFO:
    case TTM_UPDATETIPTEXT:
        if (auto* tool = Find(*info)) {
            SetText(*tool, *info);
            if (m_isVisible && m_currentInfo.hwnd == info->hwnd && m_currentInfo.uId == info->uId)
                Show();
        }
        return 0;
    case TTM_GETTOOLCOUNT:
        return std::ssize(m_tools);
    case TTM_TRACKACTIVATE:
        if (wParam && Find(*info)) {
            m_currentInfo = Find(*info)->info;
            Show();
        } else
            Hide();
        return 0;
    case TTM_TRACKPOSITION:
        m_mouse = CPoint(lParam);
        if (m_isVisible)
            Place(m_mouse);
        return 0;
    case TTM_SETDELAYTIME: {
        // The low word is signed: with TTDT_AUTOMATIC, 0xFFFF is -1 and brings back 500, 100 and
        // 5000 ms. A time of 200 gives 40 for reshowing and 2000 until the tip goes.
        int time = static_cast<std::int16_t>(lParam & 0xFFFF);
        if (wParam == TTDT_AUTOMATIC) {
            m_initialMs = time < 0 ? 500 : time;
            m_reshowMs = m_initialMs / 5;
            m_popMs = m_initialMs * 10;
        } else if (wParam == TTDT_RESHOW)
            m_reshowMs = time;
        else
            (wParam == TTDT_AUTOPOP ? m_popMs : m_initialMs) = time;
        return 0;
    }
    case TTM_GETDELAYTIME:
        return wParam == TTDT_RESHOW ? m_reshowMs : wParam == TTDT_AUTOPOP ? m_popMs : m_initialMs;
    case TTM_SETMAXTIPWIDTH:
        return std::exchange(m_maximumWidth, static_cast<int>(lParam));
    case TTM_GETMAXTIPWIDTH:
        return m_maximumWidth;
    case TTM_POP:
        Hide();
        return 0;
    case TTM_UPDATE:
        Redraw();
        return 0;
    }
    return StandardControl::Handle(message, wParam, lParam);
}

// hwnd and uId together identify a tool. The pointer holds until a tool is added or removed.
ToolTipBehaviour::Tool* ToolTipBehaviour::Find(const TOOLINFO& info)
{
    auto found = std::find_if(m_tools.begin(), m_tools.end(),
        [&](auto& tool) { return tool.info.hwnd == info.hwnd && tool.info.uId == info.uId; });
    return found == m_tools.end() ? nullptr : &*found;
}

void ToolTipBehaviour::SetText(Tool& tool, const TOOLINFO& info)
{
    // LPSTR_TEXTCALLBACK is a mark and no address, so it must not be read as text.
    tool.asks = info.lpszText == LPSTR_TEXTCALLBACK;
    tool.text = tool.asks ? CString() : CString(info.lpszText);
    // The caller's text may go after this call; nothing may reach it through the tool.
    tool.info.lpszText = nullptr;
}

ToolTipBehaviour::Tool* ToolTipBehaviour::FindAt(const MSG& mouse)
{
    // The first tool added wins where rectangles overlap. A rectangle is in client coordinates of
    // its window, like the lParam.
    for (auto& tool : m_tools) {
        if (tool.Window() != mouse.hwnd)
            continue;
        if (tool.info.uFlags & TTF_IDISHWND || CRect(tool.info.rect).PtInRect(CPoint(mouse.lParam)))
            return &tool;
    }
    return nullptr;
}

void ToolTipBehaviour::Relay(const MSG& message)
{
    switch (message.message) {
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
    case WM_MOUSEWHEEL:
    case WM_KEYDOWN:
        ::KillTimer(m_window, ShowTimer);
        // m_current stays set, so moves within the same tool do not bring the tip back after a
        // press.
        return Hide();
    case WM_MOUSEMOVE:
        break;
    default:
        return;
    }
    auto* tool = m_isActive ? FindAt(message) : nullptr;
    m_mouse = message.pt;
    // Still the same tool: a running timer or visible tip is left alone, or small moves would put
    // the tip off again and again.
    if (tool && m_current && m_currentInfo.hwnd == tool->info.hwnd && m_currentInfo.uId == tool->info.uId)
        return;
    // Must be read before Hide, which changes both values. The unsigned difference also holds when
    // the tick count wraps.
    bool wasShown = m_isVisible || GetTickCount() - m_hiddenAt < 500;
    Hide();
    ::KillTimer(m_window, ShowTimer);
    m_current = tool;
    if (!tool)
        return;
    m_currentInfo = tool->info;
    ::SetTimer(m_window, ShowTimer, static_cast<UINT>(std::max(1, wasShown ? m_reshowMs : m_initialMs)));
}

CString ToolTipBehaviour::AskText(const Tool& tool)
{
    if (!tool.asks)
        return tool.text;
    // The text is asked for at each showing, so it can change between two tips. The answer comes
    // as a pointer or in szText and is copied at once.
    TOOLTIPTEXT request {
        .hdr = { m_window, tool.info.uId, TTN_NEEDTEXT }, .uFlags = tool.info.uFlags, .lParam = tool.info.lParam
    };
    ::SendMessage(tool.info.hwnd, WM_NOTIFY, tool.info.uId, reinterpret_cast<LPARAM>(&request));
    return request.lpszText ? CString(request.lpszText) : CString(request.szText);
}

void ToolTipBehaviour::Show()
{
    ::KillTimer(m_window, ShowTimer);
    // The tool may have been removed or its window hidden while the timer ran.
    auto* tool = Find(m_currentInfo);
    if (!tool || !::IsWindowVisible(tool->info.hwnd))
        return Hide();
    m_shown = AskText(*tool);
    // The tool's window may have destroyed the tip while it was asked; no text means no tip.
    if (!IsAlive() || m_shown.IsEmpty())
        return;
    // A tracked tip stays where TTM_TRACKPOSITION put it and has no time limit.
    if (!(m_currentInfo.uFlags & TTF_TRACK)) {
        ::GetCursorPos(&m_mouse);
        ::SetTimer(m_window, HideTimer, static_cast<UINT>(std::max(1, m_popMs)));
    }
    m_isVisible = true;
    // Placed before TTN_SHOW and shown after it, so a move made in answer holds and is not seen as
    // a jump.
    Place(m_mouse);
    NMHDR header { m_window, m_currentInfo.uId, TTN_SHOW }; // the tool's window may move it
    ::SendMessage(m_currentInfo.hwnd, WM_NOTIFY, header.idFrom, reinterpret_cast<LPARAM>(&header));
    if (!IsAlive())
        return;
    CWnd::FromHandle(m_window)->ShowWindow(SW_SHOWNOACTIVATE);
    Redraw();
}

void ToolTipBehaviour::Hide()
{
    ::KillTimer(m_window, HideTimer);
    // A tip that is hidden already must not renew m_hiddenAt, which would keep the short delay
    // alive.
    if (!std::exchange(m_isVisible, false))
        return;
    m_hiddenAt = GetTickCount();
    ::ShowWindow(m_window, SW_HIDE);
}

CSize ToolTipBehaviour::Measure() const
{
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, Font());
    CRect text(0, 0, m_maximumWidth > 0 ? m_maximumWidth : 4000, 0);
    dc.DrawText(m_shown, &text, TextFlags() | DT_CALCRECT);
    // Twice the margins of 6 and 4 by which Paint shrinks the rectangle.
    return { text.Width() + 12, text.Height() + 8 };
}

void ToolTipBehaviour::Place(CPoint at)
{
    constexpr int BelowPointer = 20;
    bool isExact = m_currentInfo.uFlags & TTF_TRACK;
    auto size = Measure();
    CRect rect(CPoint(at.x, at.y + (isExact ? 0 : BelowPointer)), size);
    for (auto& monitor : GetDisplay().GetMonitors()) {
        if (!monitor.bounds.PtInRect(at))
            continue;
        rect.OffsetRect(std::min(0, monitor.workArea.right - rect.right), 0);
        // Flips above the pointer when there is no room below: at y 1020, with height 24 and a
        // work area down to 1040, the top goes from 1040 to 992.
        if (rect.bottom > monitor.workArea.bottom)
            rect.MoveToXY(rect.left, at.y - size.cy - 4);
    }
    CWnd::FromHandle(m_window)->SetWindowPos(
        &CWnd::wndTopMost, rect.left, rect.top, rect.Width(), rect.Height(), SWP_NOACTIVATE);
}

void ToolTipBehaviour::Paint(CDC& dc, const CRect&)
{
    auto rect = ClientRect();
    dc.FillSolidRect(rect, theme::AdaptGround(m_back));
    auto border = theme::Adapt(theme::TipBorder);
    dc.Draw3dRect(rect, border, border);
    rect.DeflateRect(6, 4);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::AdaptText(m_text));
    dc.DrawText(m_shown, &rect, TextFlags());
}

// ---- The tip of all windows -------------------------------------------------------------------------------------

struct ThreadTip {
    std::set<HWND> windows;
    CToolTipCtrl control;
    HWND owner = nullptr; // the window that was asked last
    TOOLINFO last;
};

ThreadTip& TheTip()
{
    // Never destroyed: its window goes with the others.
    thread_local auto* tip = new ThreadTip;
    return *tip;
}

// Frees a text that a hit test allocated with new[]; the callback mark is no memory.
void FreeText(TOOLINFO& tool)
{
    if (tool.lpszText != LPSTR_TEXTCALLBACK)
        delete[] tool.lpszText;
    tool.lpszText = nullptr;
}

}

CToolTipCtrl* GetThreadToolTip()
{
    auto& tip = TheTip().control;
    if (!::IsWindow(tip.GetSafeHwnd())) {
        // The handle of a destroyed window has to go before a new one is created.
        tip.m_hWnd = nullptr;
        tip.Create(nullptr, TTS_ALWAYSTIP | TTS_NOPREFIX);
    }
    return &tip;
}

// A mouse or key message on its way to a window.
static void FilterToolTipMessage(const MSG& message)
{
    auto& tip = TheTip();
    if (tip.windows.empty() || message.message < WM_MOUSEFIRST || message.message > WM_MOUSELAST)
        return;
    if (message.message != WM_MOUSEMOVE) {
        if (!::IsWindow(tip.control.GetSafeHwnd()))
            return;
        tip.control.RelayEvent(const_cast<MSG*>(&message)); // a press also calls off the tip that is due
        return tip.control.Pop();
    }
    // The mouse may be over a child; the nearest window upward with tips enabled answers.
    auto window = message.hwnd;
    while (window && !tip.windows.contains(window))
        window = ::GetParent(window);
    auto* owner = CWnd::FromHandle(window);
    if (!owner) {
        // Relays the move once after leaving, so that the control sees the mouse off its tool;
        // clearing last stops further ones.
        if (std::exchange(tip.last, {}).hwnd && ::IsWindow(tip.control.GetSafeHwnd()))
            tip.control.RelayEvent(const_cast<MSG*>(&message));
        return;
    }

    constexpr int UsualWidth = 500; // whatever another window has set for its own tips
    if (std::exchange(tip.owner, window) != window)
        GetThreadToolTip()->SetMaxTipWidth(UsualWidth);
    CPoint point = message.pt;
    owner->ScreenToClient(&point);
    TOOLINFO hit { .hwnd = window, .uId = static_cast<UINT_PTR>(-1) };
    auto id = owner->OnToolHitTest(point, &hit);
    bool isSame = id != -1 && tip.last.hwnd == window && tip.last.uId == hit.uId && tip.last.rect == hit.rect;
    auto* control = GetThreadToolTip();
    if (!isSame) {
        // TTM_ADDTOOL changes just the text of a tool it knows, so the old one must go first for a
        // new rectangle to count.
        if (tip.last.hwnd)
            control->SendMessage(TTM_DELTOOL, 0, reinterpret_cast<LPARAM>(&tip.last));
        tip.last = {};
        control->Pop();
        if (id != -1) {
            // The hit test may have changed hwnd; notifications have to go to the window that
            // answered.
            hit.hwnd = window;
            control->SendMessage(TTM_ADDTOOL, 0, reinterpret_cast<LPARAM>(&hit));
            tip.last = hit;
        }
    }
    // The control has its own copy of the text by now. last shares the freed pointer, so it is
    // cleared too.
    FreeText(hit);
    tip.last.lpszText = nullptr;
    // The tip sees the move in the coordinates of the window that answered.
    MSG relayed = message;
    relayed.hwnd = tip.last.uFlags & TTF_IDISHWND ? reinterpret_cast<HWND>(tip.last.uId) : window;
    relayed.lParam = MAKELPARAM(point.x, point.y);
    control->RelayEvent(&relayed);
}

BOOL CWnd::EnableToolTips(BOOL enable)
{
    SetMessageWatcher(FilterToolTipMessage);
    auto& windows = TheTip().windows;
    // Drops handles of destroyed windows, which the system could give to other windows later.
    std::erase_if(windows, [](HWND window) { return !::IsWindow(window); });
    return enable ? windows.insert(m_hWnd).second : static_cast<BOOL>(windows.erase(m_hWnd));
}

void CWnd::CancelToolTips(BOOL)
{
    // Does not create the tip just to hide it.
    if (auto& tip = TheTip().control; ::IsWindow(tip.GetSafeHwnd()))
        tip.Pop();
}
