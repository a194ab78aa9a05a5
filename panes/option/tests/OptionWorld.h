/*
 * Test fixture that logs in, waits for the reply and connects to real-time quotes before a test
 * shows an option page. Call ShowChain before Chain or Settings, since both dereference the pane
 * it puts on the page.
 */
#pragma once

#include "libs/login/QOSProxy.h"
#include "libs/quotes/RwObj.h"
#include "libs/symbols/SymbolTable.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/option/OptionPaneWnd.h"

// A page for a user who may see options.
class OptionWorld : public PageWorld {
public:
    OptionWorld()
    {
        Receiver login;
        QOSLogin(login, "demo", "demo", "", "", "", "", "");
        // EXPECT rather than ASSERT, which returns from the function and so can't stand in a
        // constructor.
        EXPECT_TRUE(app.PumpUntil([&] { return !login.received.empty(); }, 20000));
        hub->GetSymbolTableMgr()->InitAuthorizedExch();
        RwConnect(RwRealTime);
    }

    void ShowChain(const CString& settings = "SymbolID='TXO00.TF' CycleMode='0'")
    {
        ASSERT_TRUE(Show({ { { Tab(ModeOption, settings) }, {} } }));
        frame.MoveWindow(CRect(0, 0, 1000, 700));
        app.Pump();
    }
    COptionPaneWnd& Chain() { return *Pane<COptionPaneWnd>(); }
    COptionModeData& Settings() { return *static_cast<COptionModeData*>(Chain().GetModeData(ModeOption)); }
};
