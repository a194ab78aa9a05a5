#include "demo/testing/TestDealing.h"
#include "platform/testing/modal.h"
#include "platform/win/modal.h"

#include <benchmark/benchmark.h>
#include <chrono>

namespace {

// From the confirming click until the send has returned: the broker has had the request and has answered it, so the
// way to the wire is shorter than this. Under 3 ms.
void ClickToWire(benchmark::State& state)
{
    using Clock = std::chrono::steady_clock;
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    TestQuotes quotes;
    TestDealing trading;
    CWnd window;
    window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 800, 600), nullptr, 0);
    for (auto _ : state) {
        auto order = TestDealing::MakeOrder("2888.TW", GX_BS_BUY, 1, GX_TT_INTRADAYODD);
        COrderArray orders;
        orders.Add(&order);
        ModalUser user;
        Clock::time_point clicked;
        user.OnNext([&](CWnd& dialog) {
            quotes.app.Pump();
            clicked = Clock::now();
            dialog.SendMessage(WM_COMMAND, IDOK);
        });
        if (!DealMgr()->SendOrder(orders, AUTH_NEWORDER, nullptr, &window, &window))
            return state.SkipWithError("the order was not accepted");
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - clicked).count());
    }
    window.DestroyWindow();
}
BENCHMARK(ClickToWire)->UseManualTime()->Iterations(200)->Unit(benchmark::kMillisecond);

}
