#include "tools/shake/Watch.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <pthread.h>
#include <sanitizer/common_interface_defs.h>
#include <thread>
#include <utility>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

// A second of the optimised program. It is the processor's time, so that a busy machine counts for nothing.
constexpr auto LongestWork = 3s;
constexpr auto LongestSilence = 60s;
constexpr int StackSignal = SIGUSR2;

std::atomic<int> theBeats;

std::chrono::nanoseconds TimeOf(clockid_t clock)
{
    timespec time {};
    clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

void WatchThread(pthread_t thread)
{
    clockid_t clock = 0;
    pthread_getcpuclockid(thread, &clock);
    int lastBeat = -1;
    bool isTold = false;
    auto work = TimeOf(clock);
    auto silentSince = Clock::now();
    while (true) {
        std::this_thread::sleep_for(20ms);
        if (int beat = theBeats; beat != lastBeat) {
            if (isTold)
                std::fprintf(stderr, "SLOW: went on after %.1f s of work\n",
                    std::chrono::duration<double>(TimeOf(clock) - work).count());
            lastBeat = beat;
            isTold = false;
            work = TimeOf(clock);
            silentSince = Clock::now();
        } else if (!isTold && TimeOf(clock) - work > LongestWork) {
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
    std::signal(StackSignal, [](int) {
        std::fputs("SLOW: seconds without a pause\n", stderr);
        __sanitizer_print_stack_trace();
    });
    std::thread(WatchThread, pthread_self()).detach();
}
