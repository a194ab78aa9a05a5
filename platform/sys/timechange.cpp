#include "platform/sys/timechange.h"

#include "platform/base/constants.h"
#include "platform/sync/queue.h"

#include <cerrno>
#include <limits>
#include <sys/timerfd.h>
#include <thread>
#include <unistd.h>

// A timer that never runs out, but that the system ends when the clock is set.
static bool WaitForNewTime(int timer)
{
    itimerspec never {};
    never.it_value.tv_sec = std::numeric_limits<std::time_t>::max();
    if (timerfd_settime(timer, TFD_TIMER_ABSTIME | TFD_TIMER_CANCEL_ON_SET, &never, nullptr) != 0)
        return errno == ECANCELED;
    std::uint64_t count = 0;
    while (read(timer, &count, sizeof count) < 0) {
        if (errno != EINTR)
            return errno == ECANCELED;
    }
    return true;
}

void WatchTimeChange(HWND window)
{
    int timer = timerfd_create(CLOCK_REALTIME, TFD_CLOEXEC);
    if (timer < 0)
        return;
    std::thread([window, timer] {
        while (WaitForNewTime(timer) && PostMessage(window, WM_TIMECHANGE)) { }
        close(timer);
    }).detach();
}
