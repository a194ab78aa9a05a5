/*
 * Notices when a thread stops calling Beat. The first call starts a second thread, which looks at
 * the shared counter theBeats every 20 ms and compares the work and the waiting since its last
 * change with fixed limits. Past a limit it signals the watched thread, whose handler prints that
 * thread's own stack; a minute of silence ends the process.
 */
#include "tools/shake/Watch.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <pthread.h>
#include <sanitizer/common_interface_defs.h>
#include <string>
#include <thread>
#include <unistd.h>
#include <utility>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

// A second of the optimised program. It is the processor's time, so that a busy machine counts for nothing.
constexpr auto LongestWork = 3s;
// For an answer, a file or another thread.
constexpr auto LongestWait = 1s;
constexpr auto LongestSilence = 60s;
constexpr int StackSignal = SIGUSR2;

std::atomic<int> theBeats;

// What the thread has done until now, and what it has waited for a processor.
struct Spent {
    std::chrono::nanoseconds work {}, queue {};
};

// The kernel's schedstat begins with two numbers in nanoseconds: the time on a processor, then the
// time in the queue for one.
Spent ReadSpent(pid_t thread)
{
    std::ifstream file("/proc/self/task/" + std::to_string(thread) + "/schedstat");
    std::int64_t work = 0, queue = 0;
    file >> work >> queue;
    return { std::chrono::nanoseconds(work), std::chrono::nanoseconds(queue) };
}

double InSeconds(std::chrono::nanoseconds time)
{
    return std::chrono::duration<double>(time).count();
}

void WatchThread(pthread_t thread, pid_t id)
{
    int lastBeat = -1;
    bool isTold = false;
    auto before = ReadSpent(id);
    auto silentSince = Clock::now();
    while (true) {
        std::this_thread::sleep_for(20ms);
        auto spent = ReadSpent(id);
        auto work = spent.work - before.work;
        // Time in the queue doesn't count against the program: of 5 s with 1 s of work and 3.5 s
        // in the queue, 0.5 s are waiting.
        auto wait = Clock::now() - silentSince - work - (spent.queue - before.queue);
        if (int beat = theBeats; beat != lastBeat) {
            if (isTold)
                std::fprintf(stderr, "SLOW: went on after %.1f s of work and %.1f s of waiting\n", InSeconds(work),
                    InSeconds(wait));
            lastBeat = beat;
            isTold = false;
            before = spent;
            silentSince = Clock::now();
        } else if (!isTold && (work > LongestWork || wait > LongestWait)) {
            // Keeps it to one stack for each silence; the next beat then tells how long it took.
            isTold = true;
            pthread_kill(thread, StackSignal);
        } else if (Clock::now() - silentSince > LongestSilence) {
            std::fprintf(stderr, "HANG: no answer for a minute\n");
            pthread_kill(thread, StackSignal);
            std::this_thread::sleep_for(30s); // it reads the symbols first
            _Exit(EXIT_FAILURE);
        }
    }
}

}

void Watch::Beat()
{
    ++theBeats;
    if (std::exchange(m_isBegun, true))
        return;
    // The handler must stand before the watcher runs, since SIGUSR2 without one ends the process.
    std::signal(StackSignal, [](int) {
        std::fputs("SLOW: no answer for a second\n", stderr);
        __sanitizer_print_stack_trace();
    });
    std::thread(WatchThread, pthread_self(), gettid()).detach();
}
