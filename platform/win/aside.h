#pragma once

#include "platform/sync/waitable.h"
#include "platform/win/thread.h"

#include <memory>
#include <optional>
#include <thread>
#include <type_traits>

// Runs what blocks on a thread beside this one, which serves messages meanwhile: the caller's window may be gone
// afterwards. Nothing when the time runs out or the program ends first; the function then goes on by itself, so it owns
// all that it uses. The program's end waits a while for what must not be cut short.
template <class Function>
auto AskAside(Function ask, DWORD timeoutMs = INFINITE, DWORD endWaitsMs = 0) -> std::optional<decltype(ask())>
{
    struct Work {
        CEvent isDone;
        std::optional<decltype(ask())> answer;
    };
    auto work = std::make_shared<Work>();
    std::thread([work, ask = std::move(ask)]() mutable {
        work->answer = ask();
        work->isDone.SetEvent();
    }).detach();
    auto ended = WaitWithMessages(work->isDone, timeoutMs);
    if (ended == WAIT_FAILED)
        ended = WaitForSingleObject(work->isDone, endWaitsMs);
    return ended == WAIT_OBJECT_0 ? std::move(work->answer) : std::nullopt;
}
