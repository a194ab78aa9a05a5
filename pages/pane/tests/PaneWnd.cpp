/*
 * Checks how a pane passes symbols and lists to the page, the companion, the alert setup and the
 * page options. The fixture shows two cells with one tick tab each, both with sync ID 1, so what
 * the first pane sends can be seen in the event text of the second. FakeFrameMgr registers itself
 * as the frame manager for as long as it lives and records what reaches it.
 */
#include "libs/market/Quote.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/pane/tests/ProbePane.h"
#include "services/StockList.h"
#include "shell/Messages.h"
#include "shell/tests/PlainFrames.h"

namespace {

class FakeFrameMgr : public CWnd, public PlainFrameMgr, public ICompanionFeature, public ICompanionBridge {
public:
    FakeFrameMgr()
    {
        // A real window is needed because the alert setup arrives as a window message.
        CreateEx(0, nullptr, "", WS_POPUP, CRect(), nullptr, 0);
        SetFrameMgr(this);
    }
    ~FakeFrameMgr() override { SetFrameMgr(nullptr); }

    CWnd* GetWnd() override { return this; }
    ICompanionBridge* GetCompanionBridge() override { return this; }
    void ExecTick(const CString& symbol) override { asked += "trend:" + symbol + " "; }
    void Execk(const CString& symbol) override { asked += "chart:" + symbol + " "; }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // Copies the setup while the message is being handled, so the test does not depend on the
        // sender's memory later.
        if (message == WM_ALERT_SETUP)
            alert = *reinterpret_cast<const AlertSetup*>(lParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    CString asked;
    AlertSetup alert;
};

class PaneWndTest : public testing::Test, protected PageWorld {
protected:
    PaneWndTest() { EXPECT_TRUE(Show({ { { Tab(ModeTick, {}, 1) } }, { { Tab(ModeTick, {}, 1) } } })); }

    std::unique_ptr<CStockKey> KeyOf(const char* symbol) { return hub->CreateStockKey(symbol); }
};

}

TEST_F(PaneWndTest, PassesItsSymbolOnWithTheListItIsFrom)
{
    hub->GetSymbolListMgr()->AddSymbolList("mine", ListUser, "mine", "2330.TW");
    for (auto [id, text] :
        { std::pair(CListID(ListUser, "mine"), "2330.TW|1,mine"), { CListID(ListExplicit, "2330.TW"), "2330.TW" } }) {
        Pane()->SyncSymbolToPage(KeyOf("2330.TW").get(), hub->CreateStockList(&id).get());
        EXPECT_EQ(frame.currentSymbol, text);
    }
    // Both rounds send the same symbol, but the probe logs only a change, so it appears once. The
    // sending pane logs nothing beyond its own start.
    EXPECT_EQ(Pane<ProbePane>(1)->events, "init 2330.TW ");
    EXPECT_EQ(Pane<ProbePane>(0)->events, "init ");
}

TEST_F(PaneWndTest, HandsSymbolsToTheAlertsAndTheCompanion)
{
    // Must come before FakeFrameMgr exists: without a companion the command is disabled.
    EXPECT_FALSE(StateOf(CmdCompanionTrend).isEnabled);
    FakeFrameMgr frames;
    // The middle text has a list but no symbol, so it must add nothing to asked.
    for (auto [text, command] : { std::pair("A.US|1,mine", CmdCompanionTrend), { "|1,mine", CmdCompanionTrend },
             { "B.US", CmdCompanionChart } }) {
        frame.currentSymbol = text;
        Command(command);
    }
    EXPECT_EQ(frames.asked, "trend:A.US chart:B.US ");

    auto key = KeyOf("2330.TW");
    Pane()->OnMenuCommand(CmdSymbolAlert, key.get());
    CString shown;
    // The expected price is the reference price when the quote's own price is INT_MIN. It goes
    // through the display text, so it has the same rounding as a shown price.
    key->GetFieldString(
        key->GetField(market::FieldPrice) == INT_MIN ? market::FieldReference : market::FieldPrice, shown);
    EXPECT_EQ(frames.alert.symbol, "2330.TW");
    EXPECT_DOUBLE_EQ(frames.alert.price, std::atof(shown));
}

TEST_F(PaneWndTest, StoresWhatADeliveredPagePrescribes)
{
    constexpr int FontBox = 1198, ListBox = 1200;
    auto& settings = *Pane()->GetCurrentModeData();
    settings.UseUserList = settings.SyncTradeBar = 1;
    // Queued before the command, which does not return until the dialog closes; this is also why
    // capturing by reference works.
    frame.Then([&] {
        for (int box : { FontBox, ListBox })
            user.Click(*Dialog().GetDlgItem(box));
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    Command(CmdSystemPageOptions);
    // The click turns the list setting from 1 to 0, while the trade bar setting, whose box is not
    // clicked, keeps its 1.
    EXPECT_EQ(std::tuple(settings.UseUserFont, settings.UseUserList, settings.SyncTradeBar), std::tuple(1, 0, 1));
}
