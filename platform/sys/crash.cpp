#include "platform/sys/crash.h"

#include "platform/file/path.h"

#include <atomic>
#include <charconv>
#include <chrono>
#include <csignal>
#include <execinfo.h>
#include <fcntl.h>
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

class Line {
public:
    Line& operator<<(std::string_view text)
    {
        m_length += text.copy(m_text + m_length, sizeof m_text - 1 - m_length);
        m_text[m_length] = '\0';
        return *this;
    }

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

Line theFileStart;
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

void WriteReport(int signal, const siginfo_t& info, const ucontext_t& context)
{
    using namespace std::chrono;
    auto now = floor<seconds>(system_clock::now()) + theZoneOffset;
    year_month_day date(floor<days>(now));
    hh_mm_ss time(now - floor<days>(now));
    auto path = theFileStart;
    path.AddNumber(static_cast<int>(date.year()), 4)
            .AddNumber(static_cast<unsigned>(date.month()), 2)
            .AddNumber(static_cast<unsigned>(date.day()), 2)
        << ".rpt";
    int file = open(path.GetText(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);

    Line head;
    head << "------------------------------------------------------------------------\r\n[";
    ((head.AddNumber(time.hours().count(), 2) << ":").AddNumber(time.minutes().count(), 2) << ":")
        .AddNumber(time.seconds().count(), 2);
    head << "] Exception from [ExceptionLogger]\r\nException code: ";
    head.AddHex(signal, 8) << " " << std::ranges::find(Crashes, signal, [](auto& crash) { return crash.first; })->second
                           << "\r\nFault address:  ";
    head.AddHex(info.si_code > 0 ? reinterpret_cast<std::uintptr_t>(info.si_addr) : 0) << "\r\n";
    AddRegisters(head, context);
    (head << "\r\nCall stack:\r\n").WriteTo(file);
    void* frames[DeepestStack];
    backtrace_symbols_fd(frames, backtrace(frames, DeepestStack), file);
    (Line() << "\r\n").WriteTo(file);
    close(file);
    (Line() << "*** Unhandled Exception! See " << path.GetText() << "\n   Please report!\n").WriteTo(STDERR_FILENO);
}

void OnCrash(int signal, siginfo_t* info, void* context)
{
    while (isReporting.test_and_set())
        sleep(1); // the other thread ends the process
    WriteReport(signal, *info, *static_cast<ucontext_t*>(context));
    for (auto [crash, name] : Crashes)
        sigaction(crash, &thePrevious[crash], nullptr);
    // A fault comes again by itself, with its address.
    if (info->si_code <= 0)
        raise(signal);
}

}

void InstallCrashReporter(const CString& folder, const CString& prefix)
{
    CreateFolder(folder);
    theFileStart = Line() << ToNativePath(folder) << "/" << prefix;
    auto now = std::time(nullptr);
    std::tm local {};
    theZoneOffset = std::chrono::seconds(localtime_r(&now, &local)->tm_gmtoff);

    static bool isInstalled = false;
    if (std::exchange(isInstalled, true))
        return;
    void* frame = nullptr;
    backtrace(&frame, 1); // its first call loads a library
    static char reserve[256 * 1024]; // for a stack that has run over
    stack_t stack { .ss_sp = reserve, .ss_flags = 0, .ss_size = sizeof reserve };
    sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_sigaction = OnCrash;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK;
    sigfillset(&action.sa_mask);
    for (auto [crash, name] : Crashes)
        sigaction(crash, &action, &thePrevious[crash]);
}
