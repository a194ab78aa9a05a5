/*
 * Gives tests a bid/ask pane on a demo market whose time they control. The constructor connects
 * and moves the market to 10:32:00; a test then calls ShowPane and drives time through Advance or
 * Seek.
 */
#pragma once

#include "charts/tools/FrameToolMgr.h"
#include "libs/market/Calendar.h"
#include "libs/qoUtil/AttrSet.h"
#include "libs/RwObj/RwObj.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/bidask/BidAskPaneWnd.h"
#include "platform/dlg/sheet.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

// A bid/ask pane on the demo market. Market and clock stand still until a test moves them.
struct BidAsk : testing::Test, PageWorld {
    BidAsk()
    {
        RwConnect(RwRealTime);
        frame.tools = &tools;
        Seek(103200);
    }
    ~BidAsk()
    {
        // The view goes while the tools are still attached. The frame belongs to a base class and
        // outlives the tools, so its pointer is cleared afterwards.
        if (auto* view = frame.GetActiveView())
            view->DestroyWindow();
        frame.tools = nullptr;
    }

    static market::DemoMarket& Market() { return DataService::Get().Market(); }
    void Advance(int milliseconds)
    {
        // Time moves in whole seconds, so 2500 runs three steps. The market goes first, and timers
        // fired by the clock then find its new data.
        for (constexpr int Step = 1000; milliseconds > 0; milliseconds -= Step) {
            Market().Advance(Step);
            clock->Advance(app, Step, Step);
        }
    }
    void Seek(int hhmmss)
    {
        // Stays on the market's current day and lets half a second pass for the pane to react.
        Market().Seek(market::DateOf(Market().Now()), hhmmss);
        clock->Advance(app, 500, 500);
    }
    bool ShowPane(const CString& attributes = "ID='TSE.TW' Freq='105'")
    {
        return Show({ { { Tab(ModeBidAsk, "Init='1' " + attributes) } } });
    }
    CBidAskPaneWnd& BidAskPane() { return *Pane<CBidAskPaneWnd>(); }
    CBidAskModeData& Settings() { return *BidAskPane().GetBidAskModeData(); }
    CBidAskSplitWnd& Parts() { return BidAskPane().GetSplitWnd(); }
    void Look(const CString& name)
    {
        // Pictures are saved only when the PICTURES variable names a folder.
        if (auto* folder = std::getenv("PICTURES"))
            SavePicture(frame, CString(folder) + "/" + name + ".png");
    }

    std::optional<TestClock> clock { std::in_place };
    CFrameToolMgr tools { frame };
};
