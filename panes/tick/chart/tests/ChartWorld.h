/*
 * Gives chart tests a market, a user and helpers that wait until a chart is really complete.
 * ShowChart returns only after the worker has finished and its messages are handled, so a test can
 * read values or take pictures at once.
 */
#pragma once

#include "panes/tick/chart/TickChartWnd.h"
#include "panes/tick/tests/TickWorld.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"

#include <thread>

// The demonstration market at ten in the morning.
struct ChartWorld : testing::Test, TickWorld {
    static constexpr const char *Stock = "2330.TW", *Index = "TSE.TW", *Futures = "FITX*1.TF",
                                *NightFutures = "FITXN*1.TF";

    CTickChartWnd& ShowChart(const CString& symbol, CSize size = { 640, 400 })
    {
        auto& chart = ShowChild<CTickChartWnd>(symbol, size);
        WaitForWorker(chart);
        return chart;
    }
    template <class Chart> void WaitForWorker(Chart& chart)
    {
        // A chart that is null ends the wait too. Yielding leaves the processor to the worker.
        for (; chart.GetChart() && chart.GetChart()->GetSeries().IsLoading(); std::this_thread::yield())
            app.Pump();
        // Once more, for messages posted as loading ended and the painting they cause.
        app.Pump();
    }
    // A call of the near month, at the money.
    CString FindOption()
    {
        auto* symbols = stock_source::GetSymbols();
        CStockKey spot;
        spot.Setup(Index);
        spot.UpdateQuote();
        // Takes the first match in list order and has no other end, so the market must contain
        // such a call.
        for (market::SymbolNo number = 0;; ++number) {
            auto& symbol = symbols->At(number);
            if (symbol.id.starts_with("TXO") && symbol.right == 'C'
                && symbol.strike > spot.GetField(market::FieldPrice) - 10000)
                return symbol.id;
        }
    }

    // What the window has painted piece by piece is what it would paint at once.
    testing::AssertionResult IsAsIfRepainted(CWnd& window)
    {
        // Taken before Invalidate, or there would be nothing old left to compare.
        auto kept = TakePicture(window);
        window.Invalidate();
        app.Pump();
        auto whole = TakePicture(window);
        for (int y = 0; y < whole->Height(); ++y) {
            for (int x = 0; x < whole->Width(); ++x) {
                if (kept->Row(y)[x] != whole->Row(y)[x])
                    return testing::AssertionFailure() << "stale at " << x << ", " << y;
            }
        }
        return testing::AssertionSuccess();
    }

    // A short name for the host's own settings; the bases are built before the members, so the
    // host already exists.
    CTickModeData& settings = host.settings;
    TestUser user { app };
};
