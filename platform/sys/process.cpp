/*
 * Starts programs and makes their end something to wait for. StartProcess lets Spawn create the
 * process and shares one ProcessObject between the returned handle and a detached thread. That
 * thread sits in WaitForEnd, stores the exit code under the lock of all waitable objects and wakes
 * the waiters. The other functions find the object again by its handle.
 */
#include "platform/sys/process.h"

#include "platform/file/path.h"

#include <cerrno>
#include <csignal>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

extern char** environ;

namespace {

// Doubles as the mark for "still running". No ended process can give it, as exit codes reach only
// 255 and 128 plus a signal stays below that.
constexpr DWORD StillActive = 259;

class ProcessObject : public Waitable {
public:
    explicit ProcessObject(pid_t id)
        : m_id(id)
    {
    }

    // Reads m_exitCode without locking, because the caller holds the lock already; calling
    // GetExitCode here would lock it a second time.
    bool IsReady(DWORD) const override { return m_exitCode != StillActive; }

    pid_t GetId() const { return m_id; }
    DWORD GetExitCode() const
    {
        auto lock = LockAll();
        return m_exitCode;
    }
    bool Kill()
    {
        // Under the lock the number is still this process's: Finish has not given it back.
        auto lock = LockAll();
        return m_exitCode == StillActive && kill(m_id, SIGKILL) == 0;
    }

    // On a thread of its own, until the process ends.
    void WaitForEnd()
    {
        siginfo_t info {};
        // Waits without the lock. WNOWAIT leaves the ended process in place, so its number can't
        // go to another one until waitpid collects it under the lock.
        while (waitid(P_PID, static_cast<id_t>(m_id), &info, WEXITED | WNOWAIT) < 0 && errno == EINTR) { }
        auto lock = LockAll();
        int status = 0;
        waitpid(m_id, &status, 0);
        // An exit with 3 gives 3; an end by SIGKILL (9) gives 137.
        m_exitCode
            = WIFEXITED(status) ? static_cast<DWORD>(WEXITSTATUS(status)) : 128 + static_cast<DWORD>(WTERMSIG(status));
        WakeWaiters();
    }

private:
    pid_t m_id;
    DWORD m_exitCode = StillActive;
};

pid_t Spawn(const std::string& program, const std::vector<CString>& arguments, const std::string& folder,
    const std::vector<CString>& secrets)
{
    // The secrets come first because getenv takes the first match, so they win over inherited
    // variables of the same name. The array only borrows the texts, which must live until
    // posix_spawnp returns.
    std::vector<char*> environment;
    for (auto& secret : secrets)
        environment.push_back(const_cast<char*>(secret.GetString()));
    for (auto** variable = environ; *variable; ++variable)
        environment.push_back(*variable);
    environment.push_back(nullptr);
    // By custom the first argument is the program itself.
    std::vector<char*> texts { const_cast<char*>(program.c_str()) };
    for (auto& argument : arguments)
        texts.push_back(const_cast<char*>(argument.GetString()));
    texts.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // With the browser engine's files it would keep web pages alive after this program's end.
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    if (!folder.empty())
        posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
    // The program begins with the signals that every program begins with.
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    // Without these flags the mask and the defaults set above would be ignored.
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);

    pid_t id = 0;
    int error = posix_spawnp(&id, program.c_str(), &actions, &attributes, texts.data(), environment.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    // posix_spawnp returns the error itself instead of setting errno. No child has the number 0,
    // so it can stand for failure.
    return error ? 0 : id;
}

// Nice values run backwards: 19 yields to nearly everything, -10 goes ahead. Unknown classes count
// as normal.
int ToNice(DWORD priorityClass)
{
    switch (priorityClass) {
    case IDLE_PRIORITY_CLASS:
        return 19;
    case BELOW_NORMAL_PRIORITY_CLASS:
        return 5;
    case ABOVE_NORMAL_PRIORITY_CLASS:
        return -5;
    case HIGH_PRIORITY_CLASS:
        return -10;
    default:
        return 0;
    }
}

}

HANDLE StartProcess(std::string_view program, const std::vector<CString>& arguments, std::string_view folder,
    const std::vector<CString>& secrets)
{
    // A bare name must stay as it is, since posix_spawnp searches PATH only for names without a
    // slash.
    bool hasFolder = program.find_first_of("/\\") != std::string_view::npos;
    auto id = Spawn(hasFolder ? ToNativePath(program) : std::string(program), arguments, ToNativePath(folder), secrets);
    if (!id)
        return nullptr;
    auto process = std::make_shared<ProcessObject>(id);
    // The thread's own reference keeps the object alive, so the process is collected even when
    // nobody keeps the handle.
    std::thread([process] { process->WaitForEnd(); }).detach();
    return RegisterWaitable(process);
}

BOOL GetExitCodeProcess(HANDLE handle, DWORD* exitCode)
{
    // For an unknown handle `exitCode` stays untouched.
    auto process = FindWaitable<ProcessObject>(handle);
    if (process)
        *exitCode = process->GetExitCode();
    return process != nullptr;
}

BOOL TerminateProcess(HANDLE handle)
{
    auto process = FindWaitable<ProcessObject>(handle);
    return process && process->Kill();
}

DWORD GetProcessId(HANDLE handle)
{
    auto process = FindWaitable<ProcessObject>(handle);
    return process ? static_cast<DWORD>(process->GetId()) : 0;
}

BOOL SetPriorityClass(HANDLE process, DWORD priorityClass)
{
    return setpriority(PRIO_PROCESS, process ? GetProcessId(process) : 0, ToNice(priorityClass)) == 0;
}

// Quotes are dropped and may stand inside a part: `-a "b c" x="1 2"` gives `-a`, `b c` and `x=1
// 2`. An empty pair gives an empty part, and an unclosed quote reaches to the end. Backslashes
// have no special meaning.
std::vector<CString> SplitArguments(std::string_view text)
{
    std::vector<CString> arguments;
    bool isQuoted = false;
    bool isInside = false;
    for (char c : text) {
        if (c == '"')
            isQuoted = !isQuoted;
        bool isBlank = !isQuoted && (c == ' ' || c == '\t');
        if (!isBlank && !isInside)
            arguments.emplace_back();
        isInside = !isBlank;
        if (!isBlank && c != '"')
            arguments.back() += c;
    }
    return arguments;
}
