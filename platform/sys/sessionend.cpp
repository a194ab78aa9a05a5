/*
 * Passes ending signals on as a window message through a semaphore, because a handler may call
 * sem_post but not PostMessage, which a waiting thread does instead.
 */
#include "platform/sys/sessionend.h"

#include "platform/base/constants.h"
#include "platform/sync/queue.h"

#include <cerrno>
#include <csignal>
#include <semaphore.h>
#include <thread>

static sem_t theRequest;

void WatchTermination(HWND window)
{
    sem_init(&theRequest, 0, 0);
    std::thread([window] {
        while (sem_wait(&theRequest) != 0 && errno == EINTR) { }
        PostMessage(window, WM_ENDSESSION, TRUE);
    }).detach();

    struct sigaction action {};
    action.sa_handler = [](int) { sem_post(&theRequest); };
    action.sa_flags = SA_RESTART | SA_RESETHAND;
    for (int signal : { SIGTERM, SIGHUP, SIGINT }) {
        // A signal ignored from the start stays ignored, such as SIGHUP under nohup.
        if (struct sigaction before {}; sigaction(signal, nullptr, &before) == 0 && before.sa_handler != SIG_IGN)
            sigaction(signal, &action, nullptr);
    }
}
