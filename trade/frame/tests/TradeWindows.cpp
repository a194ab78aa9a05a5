/*
 * Checks two moments at which a window may not take what was meant for something else: a second
 * frame adds to the order folder while a question is open, and the order bar moves the reports to
 * a place where the user was about to press.
 */
#include "libs/orders/tests/Desk.h"
#include "platform/base/clock.h"
#include "platform/dlg/msgbox.h"
#include "platform/win/hand.h"
#include "shell/tests/PlainFrames.h"
#include "trade/frame/TradePaneMgr.h"
#include "trade/views/tests/ManagerWnd.h"
#include "trade/views/TradeHost.h"

namespace {

struct Frame : CWnd, PlainMainFrame {
    Frame() { CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1100, 700), nullptr, 0); }
    ~Frame() override { DestroyWindow(); }
    CWnd* GetWnd() override { return this; }
};

}

TEST_F(Desk, TheFolderOfOneFrameTakesNothingForAnotherWhileItAsks)
{
    CManagerWnd manager;
    Frame first, second;
    auto& folder = *manager.GetFeatures().Find<IOrderFolderFeature>();
    auto add = [&](Frame& frame) {
        auto order = Make("2330.TW");
        return folder.SendToOrderFolder(
            static_cast<WPARAM>(ActionAddToBucket), reinterpret_cast<LPARAM>(&order), &frame);
    };
    ASSERT_TRUE(add(first));
    auto* window = CWnd::GetActiveWindow();
    // Both callbacks run inside the MessageBox below. The inner one has to be set before
    // add(second), because the refusal is modal too and would wait for an answer there.
    modal.OnNext([&](CWnd& question) {
        modal.OnNext([](CWnd& refusal) {
            EXPECT_TRUE(ShowsText(refusal, "「浮動下單夾」視窗正在等您回答，請先處理。"));
            refusal.SendMessage(WM_COMMAND, IDOK);
        });
        EXPECT_FALSE(add(second));
        question.SendMessage(WM_COMMAND, IDCANCEL);
    });
    MessageBox(window, "?", "", MB_OKCANCEL);
    EXPECT_TRUE(add(second));
    manager.End();
}

TEST_F(Desk, ReportsThatTheOrderBarMovesTakeNoPressThatWasMeantForWhatLayThere)
{
    Frame frame;
    CTradePaneManager panes;
    panes.CreatePanes(frame);
    panes.CreatePane(CTradePaneManager::FirstOrderPane, CRect(), xtpPaneDockTop)->Hide();
    HoldClock(GetWallTime());
    // A bar at the top moves reports that are docked on the left, but not those at the bottom.
    for (auto [side, moves] : { std::pair(xtpPaneDockLeft, true), { xtpPaneDockBottom, false } }) {
        panes.ShowReports(side);
        auto& reports = *panes.FindPane(CTradePaneManager::ReportPane)->GetChild();
        // Notes what has been seen, lets one millisecond of the held clock pass and then makes the
        // change, so a window moved by it counts as just come.
        auto hasJustCome = [&](auto change) {
            app.Pump();
            NoteLook();
            MoveClock(1);
            change();
            return HasJustCome(reports);
        };
        EXPECT_EQ(hasJustCome([&] { panes.ShowOrderBar(xtpPaneDockTop); }), moves);
        EXPECT_FALSE(hasJustCome([&] { panes.ShowOrderBar(xtpPaneDockTop); })) << "it is there already";
        EXPECT_EQ(hasJustCome([&] { panes.HideOrderBar(); }), moves);
    }
    ReleaseClock();
}
