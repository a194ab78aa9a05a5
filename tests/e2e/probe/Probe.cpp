// Loaded into the program before its start. Answers on the socket that E2E_SOCKET names what the windows show, and
// stands for the tray, which the virtual display lacks. Moves the market's clock on, and cuts the line to it. Each
// answer counts as a user's look, or tests would have to wait before each press as long as a hand takes.

#include "demo/testing/TestMarket.h"
#include "libs/quotes/DataNotify.h"
#include "platform/ctl/button.h"
#include "platform/gdi/recorder.h"
#include "platform/toolkit/bars/CommandBar.h"
#include "platform/win/hand.h"
#include "platform/win/loop.h"
#include "platform/win/record.h"
#include "tests/e2e/harness/Sight.h"

#include <cstdlib>
#include <fcntl.h>
#include <sys/socket.h>

namespace {

// Answer looks at the socket once in this period, so a request waits about that long before it is
// seen.
constexpr UINT ListenMs = 15;

int connection = -1;
const char* preloaded = nullptr;

// Drops the ampersands that mark access keys, so "&File " is matched as "File".
std::string Plain(CString text)
{
    text.Remove('&');
    return text.Trim().Std();
}

// Judges by the middle point alone. A parent or child found there counts as the window itself,
// since either is part of the same surface; a point that hits no window counts as covered.
bool IsCovered(HWND window, const CRect& rect)
{
    auto* hit = CWnd::WindowFromPoint(rect.CenterPoint());
    auto* own = CWnd::FromHandle(window);
    return !hit || (hit->m_hWnd != window && !own->IsChild(hit) && !hit->IsChild(own));
}

Seen& AddPart(Sight& sight, Seen::Kind kind, const WindowRecord& record, int window, CRect rect, const CString& text)
{
    // The rectangle comes in client coordinates. It has to be on the screen's before IsCovered
    // looks for the window at its centre.
    rect.OffsetRect(record.ClientOnScreen().TopLeft());
    Seen seen { .kind = kind,
        .parent = window,
        .rect = rect,
        .isEnabled = sight[window].isEnabled,
        .isCovered = IsCovered(record.handle, rect),
        .text = Plain(text) };
    return sight.emplace_back(std::move(seen));
}

void AddCommands(Sight& sight, const WindowRecord& record, int window)
{
    auto* bar = dynamic_cast<CXTPCommandBar*>(record.object);
    if (!bar)
        return;
    for (auto* control : *bar->GetControls()) {
        if (!control->IsVisible() || control->GetRect().IsRectEmpty())
            continue;
        auto& seen = AddPart(sight, Seen::Command, record, window, control->GetRect(), control->GetCaption());
        seen.id = static_cast<int>(control->GetID());
        seen.isEnabled = seen.isEnabled && control->GetEnabled();
        seen.isChecked = control->GetChecked();
        seen.hasFocus = control->GetSelected();
    }
}

// Puts a window ahead of its texts, commands and children, so that their parent index already
// names an entry. A window that isn't shown takes its whole subtree with it.
void AddWindow(Sight& sight, const WindowRecord& record, int parent)
{
    if (!record.IsShown() || record.isDying || record.rect.IsRectEmpty())
        return;
    auto* window = CWnd::FromHandle(record.handle);
    Seen seen { .parent = parent, .id = record.id, .className = window->GetRuntimeClass()->m_lpszClassName };
    window->GetWindowRect(&seen.rect);
    CString text;
    window->GetWindowText(text);
    seen.text = Plain(text);
    // Inherited from the parent's entry: below a disabled dialog everything reads as disabled.
    seen.isEnabled = window->IsWindowEnabled() && (parent < 0 || sight[parent].isEnabled);
    seen.isChecked = record.behaviour && window->SendMessage(BM_GETCHECK) == BST_CHECKED;
    seen.isCovered = IsCovered(record.handle, seen.rect);
    seen.hasFocus = GetFocus() == record.handle;
    seen.isActive = GetActiveWindow() == record.handle;
    // An index, since the entries may move as the list grows.
    int place = static_cast<int>(sight.size());
    sight.push_back(std::move(seen));

    AddCommands(sight, record, place);
    // Clipped to what can be seen: a text from 790 to 830 in a client area 800 wide ends at 800,
    // and its centre moves to 795.
    for (auto& drawn : GetRecordedTexts(record.handle))
        AddPart(sight, Seen::Text, record, place, drawn.rect & record.ClientRect(), drawn.text).color = drawn.color;
    for (auto* child : record.children)
        AddWindow(sight, *child, place);
}

// A timer comes when nothing else waits: the input that has arrived is handled and painted.
void Answer(HWND, UINT, UINT_PTR, DWORD)
{
    char request = 0;
    // Doesn't wait, so the program's own loop goes on when no request has come.
    if (recv(connection, &request, 1, MSG_DONTWAIT) != 1)
        return;
    if (TrayMessage message; request == TrayMessage::Mark) {
        // The body is read before the main window is checked. Without one the message is dropped,
        // but its bytes are gone from the socket and the next request starts at its mark.
        if (recv(connection, &message, sizeof message, MSG_WAITALL) == sizeof message && AfxGetMainWnd())
            AfxGetMainWnd()->PostMessage(message.message, message.wParam, message.lParam);
        return;
    }
    if (MarketMove move; request == MarketMove::Mark) {
        if (recv(connection, &move, sizeof move, MSG_WAITALL) == sizeof move)
            TestMarket().AdvanceTo(move.moment);
        return;
    }
    if (QuoteLine line; request == QuoteLine::Mark) {
        if (recv(connection, &line, sizeof line, MSG_WAITALL) == sizeof line)
            line.isCut ? DataService::Get().Disconnect() : DataService::Get().Connect();
        return;
    }
    if (QuoteStatus status; request == QuoteStatus::Mark) {
        if (recv(connection, &status, sizeof status, MSG_WAITALL) == sizeof status)
            DataService::Get().Post(RWS_SystemStatus, &status.code, sizeof status.code);
        return;
    }
    // Any byte that is none of the marks above asks for a look.
    NoteLook();
    Sight sight;
    // Walks a copy, as windows are sent messages on the way and the list may change meanwhile.
    for (auto* record : std::vector(GetTopLevels()))
        AddWindow(sight, *record, -1);
    auto lines = WriteSight(sight);
    send(connection, lines.data(), lines.size(), MSG_NOSIGNAL);
}

// Runs while the library is loaded, ahead of main. Without E2E_SOCKET no timer is set and nothing
// is answered.
[[gnu::constructor]] void Install()
{
    auto* socket = std::getenv("E2E_SOCKET");
    if (!socket)
        return;
    connection = std::atoi(socket);
    // Keeps the socket and, below, the library out of other programs that this one starts; execv
    // undoes both for its own successor.
    fcntl(connection, F_SETFD, FD_CLOEXEC);
    preloaded = std::getenv("LD_PRELOAD");
    unsetenv("LD_PRELOAD");
    RecordDrawnTexts(true);
    SetTimer(nullptr, 0, ListenMs, Answer);
}

}

// A program that starts again takes this library along.
extern "C" int execv(const char* path, char* const arguments[]) noexcept
{
    setenv("LD_PRELOAD", preloaded, 1);
    fcntl(connection, F_SETFD, 0);
    // Calling execv here would come back to this very function. execve also takes the environment
    // with LD_PRELOAD restored.
    return execve(path, arguments, environ);
}
