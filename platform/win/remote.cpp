/*
 * Carries a start notice or a text from one process to a window of another over a local socket
 * whose path comes from the window's class name. On the receiving side a detached thread accepts
 * connections one by one and turns each request into a posted or sent window message. On the
 * calling side a handle stands for the other window, and posting or sending through it opens a
 * connection, writes a fixed header and then the text. Only a text waits for an answer. FindWindow
 * looks among the calling thread's windows first and turns to other processes last.
 */
#include "platform/win/remote.h"

#include "platform/base/clock.h"
#include "platform/base/log.h"
#include "platform/net/localsocket.h"

#include <list>
#include <map>
#include <mutex>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr int ReplyTimeoutMs = 10'000;
constexpr std::uint32_t LargestText = 1 << 20;

// One connection carries one request. A text is answered with the window's 64-bit result.
enum class Kind : std::uint32_t { AnotherStart, Text };
struct Request {
    Kind kind;
    std::uint32_t size; // of the text that follows
};
// The struct travels as raw bytes, so both processes must agree on its layout.
static_assert(sizeof(Request) == 8);

std::string PathFor(const CString& className)
{
    return GetLocalSocketPath(className.Std() + ".window");
}

// A stream may deliver less than was asked for, say the 8 header bytes as 3 and 5, so this loops
// until all have come. A closed connection or an error gives false; a size of 0 succeeds without
// touching the socket.
bool ReadAll(int connection, void* target, std::size_t size)
{
    auto* next = static_cast<char*>(target);
    while (size > 0) {
        auto count = recv(connection, next, size, 0);
        if (count <= 0)
            return false;
        next += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

bool WriteAll(int connection, const void* source, std::size_t size)
{
    auto* next = static_cast<const char*>(source);
    while (size > 0) {
        // Without MSG_NOSIGNAL, writing to a peer that has gone would raise SIGPIPE, which by
        // default ends the process.
        auto count = send(connection, next, size, MSG_NOSIGNAL);
        if (count <= 0)
            return false;
        next += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

SystemFile Connect(const std::string& path)
{
    return ConnectLocalSocket(path, SOCK_STREAM, ReplyTimeoutMs);
}

// ---- The side that is called ------------------------------------------------------------------------------------

class Listener {
public:
    Listener(HWND window, std::string path)
        : m_window(window)
        , m_socket(std::move(path))
    {
    }

    bool Open() { return m_socket.Open(SOCK_STREAM); }
    void Close() { m_socket.Close(); }

    void Run()
    {
        SystemFile connection;
        while (m_socket.Accept(connection, ReplyTimeoutMs))
            Serve(connection.Get());
    }

private:
    void Serve(int connection)
    {
        Request request {};
        // The size is checked before the buffer is made, so a header cannot make this process
        // allocate more than LargestText.
        if (!ReadAll(connection, &request, sizeof request) || request.size > LargestText)
            return;
        std::string text(request.size, '\0');
        if (!ReadAll(connection, text.data(), text.size()))
            return;
        if (request.kind == Kind::AnotherStart)
            PostMessage(m_window, WM_ANOTHERSTART);
        if (request.kind != Kind::Text)
            return;
        // Only size and bytes crossed the socket, so the window sees 0 for dwData and for the
        // sender. The data points into `text`, which must live until SendMessage returns.
        COPYDATASTRUCT data { 0, request.size, text.data() };
        std::int64_t result = SendMessage(m_window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
        WriteAll(connection, &result, sizeof result);
    }

    HWND m_window;
    LocalListener m_socket;
};

std::map<HWND, std::shared_ptr<Listener>>& TheListeners()
{
    // Never deleted, so a window that closes during static destruction still finds the map.
    static auto* listeners = new std::map<HWND, std::shared_ptr<Listener>>;
    return *listeners;
}

// ---- The side that calls ----------------------------------------------------------------------------------------

class Caller : public RemoteWindow {
public:
    explicit Caller(std::string path)
        : m_path(std::move(path))
    {
    }

    // True means that the request was written, not that the window has handled it.
    bool Post(UINT message, WPARAM, LPARAM) override
    {
        return message == WM_ANOTHERSTART && Ask(Kind::AnotherStart, {});
    }

    // A result of 0 may be the window's own answer or stand for a failure: another message, no
    // connection, a text that is too long or no reply in time.
    LRESULT Send(UINT message, WPARAM, LPARAM lParam) override
    {
        if (message != WM_COPYDATA)
            return 0;
        auto* data = reinterpret_cast<const COPYDATASTRUCT*>(lParam);
        auto connection = Ask(Kind::Text, { static_cast<const char*>(data->lpData), data->cbData });
        std::int64_t result = 0;
        return connection && WaitForReply(connection.Get()) && ReadAll(connection.Get(), &result, sizeof result)
            ? static_cast<LRESULT>(result)
            : 0;
    }

private:
    // Returns the connection still open, for the reply to be read from it, or an empty one on
    // failure. A text of exactly 1,048,576 bytes still goes; one byte more is refused before
    // connecting.
    SystemFile Ask(Kind kind, std::string_view text) const
    {
        Request request { kind, static_cast<std::uint32_t>(text.size()) };
        auto connection = text.size() <= LargestText ? Connect(m_path) : SystemFile();
        bool isWritten = connection && WriteAll(connection.Get(), &request, sizeof request)
            && WriteAll(connection.Get(), text.data(), text.size());
        return isWritten ? std::move(connection) : SystemFile();
    }

    // The other process may be sending to this one at the same moment.
    static bool WaitForReply(int connection)
    {
        // If both window threads merely blocked, each would wait for an answer that the other
        // could not give. So the wait is cut into 1000 steps of 10 ms, with sent messages served
        // in between. The time spent serving them is not counted. A closed connection also ends
        // the wait, and the ReadAll that follows then fails.
        constexpr int StepMs = 10;
        pollfd wanted { connection, POLLIN, 0 };
        for (int waited = 0; waited < ReplyTimeoutMs; waited += StepMs) {
            if (poll(&wanted, 1, StepMs) > 0)
                return true;
            ServeSentMessages();
        }
        return false;
    }

    std::string m_path;
};

}

void OpenToOtherProcesses(HWND window, const CString& className)
{
    auto path = PathFor(className);
    auto listener = std::make_shared<Listener>(window, path);
    if (path.empty() || !listener->Open())
        return;
    TheListeners()[window] = listener;
    // The thread holds a reference of its own, so erasing the map entry does not destroy the
    // Listener while Run is using it.
    std::thread([listener] { listener->Run(); }).detach();
}

void CloseToOtherProcesses(HWND window)
{
    auto& listeners = TheListeners();
    if (auto found = listeners.find(window); found != listeners.end()) {
        found->second->Close();
        listeners.erase(found);
    }
}

bool HasRemoteWindow(const char* className)
{
    return HasLocalListener(PathFor(className));
}

HWND FindRemoteWindow(const char* className)
{
    auto path = PathFor(className);
    // Connecting is only a probe: the connection is dropped at once, and Serve over there returns
    // when its first read fails. It happens before the lock, so a slow peer does not hold up other
    // threads here.
    bool isThere = static_cast<bool>(Connect(path));
    static std::mutex mutex;
    static std::map<std::string, HWND> known;
    std::lock_guard lock(mutex);
    // The first look at a path adds a null entry. A handle is kept for later calls while the peer
    // answers; once it does not, the handle is released and set to null, and the next success
    // allocates a new one.
    auto& handle = known[path];
    if (isThere && !IsWindow(handle))
        handle = AllocateRemoteHandle(new Caller(path));
    else if (!isThere && handle)
        ReleaseRemoteHandle(std::exchange(handle, nullptr));
    return handle;
}

// ---- Finding windows --------------------------------------------------------------------------------------------

HWND FindWindow(const char* className, const char* text)
{
    HWND found = nullptr;
    struct Wanted {
        const char* className;
        const char* text;
        HWND& found;
    } wanted { className, text, found };
    EnumThreadWindows(
        GetCurrentThreadId(),
        [](HWND window, LPARAM param) -> BOOL {
            auto& search = *reinterpret_cast<Wanted*>(param);
            char name[128];
            GetClassName(window, name, sizeof name);
            CString caption;
            CWnd::FromHandle(window)->GetWindowText(caption);
            if ((search.className && CString(name).CompareNoCase(search.className) != 0)
                || (search.text && caption != search.text))
                return TRUE;
            search.found = window;
            return FALSE;
        },
        reinterpret_cast<LPARAM>(&wanted));
    // Other processes are asked only for a class name without a caption, as the socket is found by
    // class name alone.
    return found || !className || text ? found : FindRemoteWindow(className);
}

CWnd* CWnd::FindWindow(const char* className, const char* text)
{
    auto window = ::FindWindow(className, text);
    if (!window || GetHandleObject(window))
        return FromHandle(window);
    static auto* remotes = new std::map<HWND, CWnd>;
    // Map nodes do not move, so the returned pointer stays good when further remote windows are
    // added.
    auto& object = (*remotes)[window];
    object.m_hWnd = window;
    return &object;
}
