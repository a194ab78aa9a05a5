/*
 * Measures what it costs to send a message to a handler, to pass one through the queue, and to
 * send one to 500 windows that have no handler for it. The benchmarks share one set of windows,
 * made on first use.
 */
#include "platform/afx.h"

#include <benchmark/benchmark.h>

// What the program does all day: a notification goes to every registered window, most of which ignore it.

namespace {

constexpr UINT Handled = WM_USER + 1;
constexpr UINT Ignored = WM_USER + 2;

class CReceiver : public CWnd {
public:
    int m_count = 0;

protected:
    LRESULT OnHandled(WPARAM, LPARAM) { return ++m_count; }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(CReceiver, CWnd)
ON_WM_DESTROY()
ON_MESSAGE(Handled, OnHandled)
END_MESSAGE_MAP()

struct Windows {
    Windows()
    {
        top.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 100, 100), nullptr, 0);
        for (auto& receiver : receivers)
            receiver.Create(nullptr, "", 0, CRect(), &top, 1);
    }
    CWnd top;
    std::array<CReceiver, 500> receivers;
};

Windows& TheWindows()
{
    // Never deleted, so no window is destroyed while the program's statics are being torn down.
    static auto* windows = new Windows;
    return *windows;
}

void Sent(benchmark::State& state)
{
    HWND window = TheWindows().receivers[0];
    for (auto _ : state)
        benchmark::DoNotOptimize(SendMessage(window, Handled));
}
BENCHMARK(Sent);

void Posted(benchmark::State& state)
{
    HWND window = TheWindows().receivers[0];
    MSG message;
    constexpr int Batch = 64;
    // Each turn counts as 64 iterations, so the time shown is for one message posted, fetched and
    // dispatched.
    while (state.KeepRunningBatch(Batch)) {
        for (int i = 0; i < Batch; ++i)
            PostMessage(window, Handled);
        // Fetches as many as were posted, so the queue doesn't grow from batch to batch.
        for (int i = 0; i < Batch; ++i) {
            GetMessage(&message);
            DispatchMessage(&message);
        }
    }
}
BENCHMARK(Posted);

void ToldTo500WhoIgnoreIt(benchmark::State& state)
{
    // One iteration is a whole round: 50 microseconds would mean 100 nanoseconds for each window.
    for (auto _ : state) {
        for (auto& receiver : TheWindows().receivers)
            SendMessage(receiver.m_hWnd, Ignored, 1, 2);
    }
}
BENCHMARK(ToldTo500WhoIgnoreIt)->Unit(benchmark::kMicrosecond);

}
