#include "platform/win/remote.h"

#include "platform/base/clock.h"
#include "platform/base/log.h"

#include <fcntl.h>
#include <list>
#include <map>
#include <mutex>
#include <poll.h>
#include <sys/file.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace {

constexpr int ReplyTimeoutMs = 10'000;
constexpr std::uint32_t LargestText = 1 << 20;

// One connection carries one request; a sent message is answered with its 64-bit result.
struct Request {
    std::uint32_t isSent;
    std::uint32_t message;
    std::uint64_t wParam;
    std::int64_t lParam;
    std::uint32_t size; // of the bytes that follow, of WM_COPYDATA only
    std::uint32_t reserved;
};
static_assert(sizeof(Request) == 32);

class File {
public:
    explicit File(int file = -1)
        : m_file(file)
    {
    }
    File(File&& other) noexcept
        : m_file(std::exchange(other.m_file, -1))
    {
    }
    File& operator=(File&& other) noexcept { return std::swap(m_file, other.m_file), *this; }
    ~File()
    {
        if (m_file >= 0)
            close(m_file);
    }
    int Get() const { return m_file; }
    explicit operator bool() const { return m_file >= 0; }

private:
    int m_file;
};

// Of this user alone; empty when there is none.
std::string RuntimeFolder()
{
    auto* given = std::getenv("XDG_RUNTIME_DIR");
    auto folder = given && *given ? std::string(given) : "/tmp/runtime-" + std::to_string(getuid());
    mkdir(folder.c_str(), 0700);
    struct stat info {};
    bool isOurs = lstat(folder.c_str(), &info) == 0 && S_ISDIR(info.st_mode) && info.st_uid == getuid()
        && !(info.st_mode & 0022);
    return isOurs ? folder : std::string();
}

std::string PathFor(const CString& className)
{
    auto folder = RuntimeFolder();
    auto name = className.Std();
    std::replace(name.begin(), name.end(), '/', '_');
    auto path = folder + "/" + name + ".window";
    return folder.empty() || path.size() >= sizeof(sockaddr_un::sun_path) ? std::string() : path;
}

sockaddr_un AddressOf(const std::string& path)
{
    sockaddr_un address {};
    address.sun_family = AF_UNIX;
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    return address;
}

bool IsSameUser(int connection)
{
    ucred peer {};
    socklen_t size = sizeof peer;
    return getsockopt(connection, SOL_SOCKET, SO_PEERCRED, &peer, &size) == 0 && peer.uid == getuid();
}

void LimitWaiting(int connection)
{
    timeval limit { ReplyTimeoutMs / 1000, 0 };
    setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    setsockopt(connection, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
}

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
        auto count = send(connection, next, size, MSG_NOSIGNAL);
        if (count <= 0)
            return false;
        next += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

File Connect(const std::string& path)
{
    File connection(path.empty() ? -1 : socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
    auto address = AddressOf(path);
    if (!connection || connect(connection.Get(), reinterpret_cast<sockaddr*>(&address), sizeof address) != 0
        || !IsSameUser(connection.Get()))
        return File();
    LimitWaiting(connection.Get());
    return connection;
}

// ---- The side that is called ------------------------------------------------------------------------------------

class Listener {
public:
    Listener(HWND window, std::string path)
        : m_window(window)
        , m_path(std::move(path))
    {
    }

    // False when another process has this name already.
    bool Open()
    {
        // Held as long as the process lives, so that a socket without its holder is a leftover.
        m_lock = File(open((m_path + ".lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600));
        if (!m_lock || flock(m_lock.Get(), LOCK_EX | LOCK_NB) != 0)
            return false;
        unlink(m_path.c_str());
        m_socket = File(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
        auto address = AddressOf(m_path);
        auto oldMask = umask(0177);
        bool isBound = m_socket && bind(m_socket.Get(), reinterpret_cast<sockaddr*>(&address), sizeof address) == 0
            && listen(m_socket.Get(), 16) == 0;
        umask(oldMask);
        return isBound;
    }

    void Close()
    {
        unlink(m_path.c_str());
        shutdown(m_socket.Get(), SHUT_RDWR); // ends accept
    }

    void Run()
    {
        for (;;) {
            File connection(accept4(m_socket.Get(), nullptr, nullptr, SOCK_CLOEXEC));
            if (!connection && errno != EINTR && errno != ECONNABORTED)
                return;
            if (connection && IsSameUser(connection.Get()))
                Serve(connection.Get());
        }
    }

private:
    void Serve(int connection)
    {
        LimitWaiting(connection);
        Request request {};
        if (!ReadAll(connection, &request, sizeof request) || request.size > LargestText)
            return;
        std::string text(request.size, '\0');
        if (!ReadAll(connection, text.data(), text.size()))
            return;
        if (!request.isSent) {
            PostMessage(m_window, request.message, request.wParam, request.lParam);
            return;
        }
        std::int64_t result = 0;
        // Of all messages that carry a pointer only this one can cross.
        if (request.message == WM_COPYDATA) {
            COPYDATASTRUCT data { static_cast<DWORD_PTR>(request.lParam), request.size, text.data() };
            result = SendMessage(m_window, WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
        } else
            result = SendMessage(m_window, request.message, request.wParam, request.lParam);
        WriteAll(connection, &result, sizeof result);
    }

    HWND m_window;
    std::string m_path;
    File m_lock;
    File m_socket;
};

std::map<HWND, std::shared_ptr<Listener>>& TheListeners()
{
    static auto* listeners = new std::map<HWND, std::shared_ptr<Listener>>;
    return *listeners;
}

// ---- The side that calls ----------------------------------------------------------------------------------------

// Only numbers and WM_COPYDATA's bytes leave the process.
class Caller : public RemoteWindow {
public:
    explicit Caller(std::string path)
        : m_path(std::move(path))
    {
    }

    bool Post(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        return message != WM_COPYDATA && Ask({ 0, message, wParam, lParam, 0, 0 }, {});
    }

    LRESULT Send(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        Request request { 1, message, wParam, lParam, 0, 0 };
        std::string_view text;
        if (message == WM_COPYDATA) {
            auto* data = reinterpret_cast<const COPYDATASTRUCT*>(lParam);
            text = { static_cast<const char*>(data->lpData), data->cbData };
            request.wParam = 0;
            request.lParam = static_cast<std::int64_t>(data->dwData);
            request.size = data->cbData;
        }
        auto connection = Ask(request, text);
        std::int64_t result = 0;
        return connection && WaitForReply(connection.Get()) && ReadAll(connection.Get(), &result, sizeof result)
            ? static_cast<LRESULT>(result)
            : 0;
    }

private:
    File Ask(const Request& request, std::string_view text) const
    {
        auto connection = request.size <= LargestText ? Connect(m_path) : File();
        bool isWritten = connection && WriteAll(connection.Get(), &request, sizeof request)
            && WriteAll(connection.Get(), text.data(), text.size());
        return isWritten ? std::move(connection) : File();
    }

    // The other process may be sending to this one at the same moment.
    static bool WaitForReply(int connection)
    {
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

HWND FindRemoteWindow(const char* className)
{
    auto path = PathFor(className);
    bool isThere = static_cast<bool>(Connect(path));
    static std::mutex mutex;
    static std::map<std::string, HWND> known;
    std::lock_guard lock(mutex);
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
    return found || !className || text ? found : FindRemoteWindow(className);
}

CWnd* CWnd::FindWindow(const char* className, const char* text)
{
    auto window = ::FindWindow(className, text);
    if (!window || GetHandleObject(window))
        return FromHandle(window);
    static auto* remotes = new std::map<HWND, CWnd>;
    auto& object = (*remotes)[window];
    object.m_hWnd = window;
    return &object;
}
