/*
 * Writes three files when a fatal signal arrives, then lets the process end. InstallCrashReporter
 * does in advance what needs memory or a lock: it builds the paths, reads the zone offset and sets
 * OnCrash as the handler. OnCrash gathers signal, address and stack into a Crash, from which
 * WriteReport, WriteStackLog, WriteDump and ShowMessage compose their texts in Line buffers on the
 * stack. The first crashing thread keeps isReporting set for good, and others that crash wait
 * until the process is gone.
 */
#include "platform/sys/crash.h"

#include "platform/base/clock.h"
#include "platform/file/path.h"

#include <atomic>
#include <charconv>
#include <chrono>
#include <csignal>
#include <execinfo.h>
#include <fcntl.h>
#include <span>
#include <sys/resource.h>
#include <sys/stat.h>
#include <ucontext.h>
#include <unistd.h>

// What runs after a crash takes no memory and no lock.

namespace {

constexpr std::pair<int, const char*> Crashes[] = {
    { SIGSEGV, "ACCESS_VIOLATION" },
    { SIGBUS, "IN_PAGE_ERROR" },
    { SIGILL, "ILLEGAL_INSTRUCTION" },
    { SIGFPE, "INT_DIVIDE_BY_ZERO" },
    { SIGABRT, "NONCONTINUABLE_EXCEPTION" },
};
constexpr int DeepestStack = 128;

// Text in a fixed buffer, so that a handler can compose it without the heap. What doesn't fit is
// cut off; one byte stays kept for the closing zero, so GetText gives a complete C string even
// then.
class Line {
public:
    Line& operator<<(std::string_view text)
    {
        m_length += text.copy(m_text + m_length, sizeof m_text - 1 - m_length);
        m_text[m_length] = '\0';
        return *this;
    }

    // Pads with zeros up to `digits` but cuts nothing: with two digits 7 gives "07" and 123 gives
    // "123". The 24 characters hold the 20 digits of the largest 64-bit number.
    Line& AddNumber(std::uint64_t number, std::size_t digits, int base = 10)
    {
        char text[24];
        std::string_view shown(text, std::to_chars(text, std::end(text), number, base).ptr);
        for (auto count = shown.size(); count < digits; ++count)
            *this << "0";
        return *this << shown;
    }
    Line& AddHex(std::uint64_t number, std::size_t digits = 16) { return AddNumber(number, digits, 16); }

    const char* GetText() const { return m_text; }
    bool WriteTo(int file) const { return write(file, m_text, m_length) >= 0; }

private:
    char m_text[4096] = {};
    std::size_t m_length = 0;
};

// Folder and prefix without a date. The writers extend copies, so this one stays as installed.
Line theFileStart;
Line theStackLogFolder;
bool isMessageShown = false;
std::chrono::seconds theZoneOffset;
struct sigaction thePrevious[NSIG];
std::atomic_flag isReporting;

void AddRegisters([[maybe_unused]] Line& line, [[maybe_unused]] const ucontext_t& context)
{
#ifdef __x86_64__
    constexpr std::pair<const char*, int> Registers[] = {
        { "RAX:", REG_RAX },
        { "RBX:", REG_RBX },
        { "RCX:", REG_RCX },
        { "RDX:", REG_RDX },
        { "RSI:", REG_RSI },
        { "RDI:", REG_RDI },
        { "RIP:", REG_RIP },
        { "RSP:", REG_RSP },
        { "RBP:", REG_RBP },
        { "Flags:", REG_EFL },
    };
    line << "\r\nRegisters:\r\n";
    for (auto [name, index] : Registers)
        (line << name).AddHex(static_cast<std::uint64_t>(context.uc_mcontext.gregs[index])) << "\r\n";
#endif
}

struct Crash {
    int signal;
    std::uintptr_t address;
    const ucontext_t& context;
    std::span<void*> frames;
    // Fixed when the Crash is built, so that the files agree on the moment. Whole seconds, shifted
    // to local time.
    std::chrono::sys_seconds now
        = std::chrono::sys_seconds(std::chrono::seconds(GetWallTime() / 1'000'000)) + theZoneOffset;

    Line& AddDate(Line& line, std::string_view between) const
    {
        std::chrono::year_month_day date(floor<std::chrono::days>(now));
        line.AddNumber(static_cast<int>(date.year()), 4) << between;
        line.AddNumber(static_cast<unsigned>(date.month()), 2) << between;
        return line.AddNumber(static_cast<unsigned>(date.day()), 2);
    }

    Line& AddTime(Line& line, std::string_view between) const
    {
        std::chrono::hh_mm_ss time(now - floor<std::chrono::days>(now));
        line.AddNumber(time.hours().count(), 2) << between;
        line.AddNumber(time.minutes().count(), 2) << between;
        return line.AddNumber(time.seconds().count(), 2);
    }
};

int OpenToAppend(const Line& path)
{
    return open(path.GetText(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
}

// The signal must be in Crashes, since the name is read from whatever the search returns. OnCrash
// is installed for no others.
void WriteHead(int file, const Crash& crash)
{
    Line head;
    head << "------------------------------------------------------------------------\r\n[";
    crash.AddTime(head, ":") << "] Exception from [ExceptionLogger]\r\nException code: ";
    head.AddHex(crash.signal, 8) << " " << std::ranges::find(Crashes, crash.signal, [](auto& known) {
        return known.first;
    })->second << "\r\nFault address:  ";
    head.AddHex(crash.address) << "\r\n";
    AddRegisters(head, crash.context);
    head.WriteTo(file);
}

void WriteReport(const Crash& crash)
{
    auto path = theFileStart;
    int file = OpenToAppend(crash.AddDate(path, "") << ".rpt");
    WriteHead(file, crash);
    (Line() << "\r\nCall stack:\r\n").WriteTo(file);
    // Goes straight to the descriptor; backtrace_symbols would allocate its result.
    backtrace_symbols_fd(crash.frames.data(), static_cast<int>(crash.frames.size()), file);
    (Line() << "\r\n").WriteTo(file);
    close(file);
}

void WriteStackLog(const Crash& crash)
{
    // Fails when the folder exists already, which does no harm here.
    mkdir(theStackLogFolder.GetText(), 0700);
    auto path = theStackLogFolder;
    (crash.AddDate(path << "/UnhandledException_", "") << "_").AddNumber(getpid(), 1) << ".log";
    int file = OpenToAppend(path);
    Line time;
    crash.AddTime(crash.AddDate(time, "-") << " ", ":") << " ";
    // One frame per call, so that each line can begin with the date and time.
    for (auto& frame : crash.frames) {
        time.WriteTo(file);
        backtrace_symbols_fd(&frame, 1, file);
    }
    close(file);
}

void WriteDump(const Crash& crash)
{
    auto path = theFileStart;
    int file = OpenToAppend(crash.AddTime(crash.AddDate(path, "") << "-", "") << ".dmp");
    WriteHead(file, crash);
    (Line() << "\r\nMemory map:\r\n").WriteTo(file);
    int map = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    char block[4096];
    // Ends with the map, at a read error, or when a block can't be written whole.
    for (ssize_t count; (count = read(map, block, sizeof block)) > 0 && write(file, block, count) == count;) { }
    close(map);
    close(file);
}

// This process can't be trusted with a window any more.
void ShowMessage(const Crash& crash, int cause)
{
    Line text;
    // AddNumber takes an unsigned number, so a negative cause would come out huge; it is shown as
    // 0.
    text << "*** Unhandled Exception! See console output for more infos!\n   ExpCode: 0x";
    (text.AddHex(crash.signal, 8) << "\n   ExpFlags: ").AddNumber(std::max(cause, 0), 1) << "\n   ExpAddress: 0x";
    text.AddHex(crash.address, 8) << "\n   Please report!\n";
    crash.AddDate(text << theFileStart.GetText(), "") << ".rpt\n";
    text.WriteTo(STDERR_FILENO);
    // _Fork skips the atfork handlers, which could take locks. The parent returns here, also when
    // the fork fails; the child alone goes on.
    if (!isMessageShown || _Fork() != 0)
        return;
    // The handler runs with signals blocked, and a mask survives exec. Without this the new
    // program would start with them blocked.
    sigset_t none;
    sigemptyset(&none);
    sigprocmask(SIG_SETMASK, &none, nullptr);
    execl("/proc/self/exe", "qo", CrashMessageOption.data(), text.GetText(), nullptr);
    _exit(1);
}

void OnCrash(int signal, siginfo_t* info, void* context)
{
    while (isReporting.test_and_set())
        sleep(1); // the other thread ends the process
    void* frames[DeepestStack];
    // A positive si_code comes from the kernel. After abort or kill si_addr holds no fault
    // address, so 0 is reported.
    Crash crash { signal, info->si_code > 0 ? reinterpret_cast<std::uintptr_t>(info->si_addr) : 0,
        *static_cast<ucontext_t*>(context), std::span(frames, backtrace(frames, DeepestStack)) };
    WriteReport(crash);
    WriteStackLog(crash);
    WriteDump(crash);
    ShowMessage(crash, info->si_code);
    // From here on the signals go to whoever had them before. One sent by abort or kill wouldn't
    // repeat, so it is raised again; as it is blocked, it waits until this handler returns.
    for (auto [number, name] : Crashes)
        sigaction(number, &thePrevious[number], nullptr);
    // A fault comes again by itself, with its address.
    if (info->si_code <= 0)
        raise(signal);
}

}

void InstallCrashReporter(const CString& folder, const CString& prefix, bool showsMessage)
{
    CreateFolder(folder);
    theFileStart = Line() << ToNativePath(folder) << "/" << prefix;
    theStackLogFolder = Line() << ToNativePath(folder) << "/unhanded_exception_logs";
    isMessageShown = showsMessage;
    // localtime_r may take a lock and read zone files, so the offset is worked out now.
    auto now = std::time(nullptr);
    std::tm local {};
    theZoneOffset = std::chrono::seconds(localtime_r(&now, &local)->tm_gmtoff);

    // A later call changes just the paths and the message. Installing twice would store OnCrash in
    // thePrevious as its own predecessor, and the repeated fault would then wait on isReporting
    // forever.
    static bool isInstalled = false;
    if (std::exchange(isInstalled, true))
        return;
    // The system's own dump would hold passwords. With a limit of none it still goes to programs that collect dumps.
    constexpr rlimit OneByte { 1, 1 };
    setrlimit(RLIMIT_CORE, &OneByte);
    void* frame = nullptr;
    backtrace(&frame, 1); // its first call loads a library
    static char reserve[256 * 1024]; // for a stack that has run over
    stack_t stack { .ss_sp = reserve, .ss_flags = 0, .ss_size = sizeof reserve };
    sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    // Keeps other signals from interrupting the report on this thread.
    sigfillset(&action.sa_mask);
    for (auto [crash, name] : Crashes)
        sigaction(crash, &action, &thePrevious[crash]);
}
