/*
 * Puts chart panes on a page over the demo market and gives tests one handle on time. A test shows
 * a page with ShowChart or ChartTab, moves time with Advance or Seek, then reads the pane, its
 * settings and its chart through the accessors. Market time and the clock behind the timers are
 * separate, so both have to be moved together.
 */
#pragma once

#include "charts/kchart/KChartCommands.h"
#include "charts/kchart/KChartModeData.h"
#include "charts/kchart/KChartPaneWnd.h"
#include "charts/kchart/TAChartWnd.h"
#include "libs/market/Calendar.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/StockKey.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

// Chart panes on the demo market. Market and clock stand still until a test moves them.
class KChartWorld : public PageWorld {
public:
    KChartWorld()
    {
        RwConnect(RwRealTime);
        Seek(100000);
    }

    // `attributes` and `elements` are those of the pane's settings.
    static CString ChartTab(const CString& symbol, int frequency = FreqDay, const CString& attributes = {},
        const CString& elements = {}, int syncID = -1)
    {
        return FormatText("<Param Mode='10' SyncID='%d'/><Mode Index='10' ShowTitle='1' LockSymbol='0' SymbolID='%s' "
                          "Freq='%d' %s>%s</Mode>",
            syncID, symbol, frequency, attributes, elements);
    }
    bool ShowChart(
        const CString& symbol, int frequency = FreqDay, const CString& attributes = {}, const CString& elements = {})
    {
        // The second half guards the accessors below, which dereference the chart window
        // unchecked.
        return Show({ { { ChartTab(symbol, frequency, attributes, elements) } } }) && ChartPane().GetChartWnd();
    }

    CKChartPaneWnd& ChartPane(int cell = 0) { return *Pane<CKChartPaneWnd>(cell); }
    CKChartModeData& Settings(int cell = 0) { return *ChartPane(cell).GetKChartModeData(); }
    CTAChartWnd& ChartWnd(int cell = 0) { return dynamic_cast<CTAChartWnd&>(*ChartPane(cell).GetChartWnd()); }
    const CTAObj& Chart(int cell = 0) { return ChartWnd(cell).GetChart(); }

    static market::DemoMarket& Market() { return TestMarket(); }
    // Trades happen, and timers tick.
    void Advance(int milliseconds, int step = 1000)
    {
        // The market moves before the clock, so timers that tick find the new trades.
        // Advance(2500) goes in pieces of 1000, 1000 and 500.
        for (; milliseconds > 0; milliseconds -= step) {
            Market().Advance(std::min(milliseconds, step));
            clock->Advance(app, std::min(milliseconds, step), step);
        }
    }
    void Seek(int hhmmss, int daysLater = 0)
    {
        // `daysLater` counts trading days, so Seek(104330, 1) lands on the next trading day at
        // 10:43:30.
        int today = market::TradingDayNumber(market::DateOf(Market().Now()));
        Market().Seek(market::TradingDate(today + daysLater), hhmmss);
        clock->Advance(app, 500, 500);
    }

    // For a look: only when the variable PICTURES names a folder.
    static void SavePictureOf(CWnd& window, const CString& name)
    {
        if (auto* folder = std::getenv("PICTURES"))
            SavePicture(window, CString(folder) + "/" + name + ".png");
    }

    // Once a test resets this, Advance and Seek may no longer be called, since both dereference
    // it.
    std::optional<TestClock> clock { std::in_place };
};
