/*
 * Shows a monitor pane on a saved list of three symbols and feeds it made-up trades. Open saves
 * the list before it shows the pane, because the pane's settings refer to that list by its ID.
 * Trade builds a record and fires it at the event hub that MatchSource listens to, so a test
 * drives the pane from the hub onwards.
 */
#pragma once

#include "alerts/monitor/RIRModeData.h"
#include "alerts/monitor/RIRPaneWnd.h"
#include "demo/testing/TestDealing.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/drawn.h"
#include "services/AlertTSEventHub.h"

// A monitor pane of an account that has the tape. Its trades are the test's.
class MonitorWorld : public PageWorld {
public:
    RIRPaneWnd& Open(const CString& settings)
    {
        auto& lists = *hub->GetSymbolListMgr();
        lists.AddSymbolList("tape", ListUser, "tape", "2330.TW,2317.TW,2454.TW");
        lists.SaveSymbolList();
        EXPECT_TRUE(Show({ { { Tab(ModeMonitor, "Init='1' MarqueeData='3' ListID='1,tape' " + settings) } } }));
        return *Pane<RIRPaneWnd>();
    }

    static RwTradeTS MakeTrade(const char* code, int price, int second = 0)
    {
        // A price of 110000 or 90000 puts the trade at a limit, and 100000 makes it unchanged. A
        // second of 5 gives the time 32405.
        RwTradeTS record { .exch = 1,
            .trade = { .reference = 100000,
                .price = price,
                .bid = price,
                .ask = price + 500,
                .volume = 3,
                .totalVolume = 1234,
                .side = '2',
                .upLimit = 110000,
                .downLimit = 90000,
                .time = 9 * 3600 + second } };
        // The copy below reads 20 characters whatever the length of the code, so "2330" gets 16
        // spaces behind it. MatchSource trims them again.
        CString padded = FormatText("%-20s", code);
        std::copy_n(padded.GetString(), 20, record.code);
        return record;
    }
    void Trade(const char* code, int price, int second = 0)
    {
        auto record = MakeTrade(code, price, second);
        GetAlertTSEventHub().Fire(&record);
    }

    TestDealing dealing; // its accounts reach overseas markets
};
