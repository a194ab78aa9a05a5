/*
 * Follows price alerts from their setting to the places that tell of them: the inspector, the
 * monitor and the history window. The first test sets one by hand in the dialog; the others write
 * theirs with SetAlerts, which has to happen before Start. Their price is 1, so the first trade on
 * or after the first date meets them. MoveMarketOn then brings the time at which an alert must
 * appear, keep its date or vanish.
 */
#include "pages/pane/PaneCommands.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/AlertFile.h"

#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar"), Quotes = Class("CQuoteGrid"), Alerts = Class("CAlertGrid"),
           Inspector = Class("CAlertInspector"), History = Window("警示提示");

}

TEST(Alerts, ShowBesideTheSymbolInTheInspectorAndInTheMonitor)
{
    constexpr int ValueEdit = 1122, AddButton = 1101;
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.RightClick(Text("2330.TW").In(Quotes));
    terminal.Choose({ Command(CmdSymbolAlert).In(Menu) });
    terminal.Click(Control(ValueEdit).In(Window("警示")));
    terminal.Type("1");
    terminal.Click(Control(AddButton).In(Window("警示")));
    terminal.Click(Control(IDOK).In(Window("警示")));

    // The mark stands at the end of the name.
    std::optional<CPoint> mark;
    // Looks for the mark by its colour, since it has no text. Along the middle of the row it tries
    // 144, 148 and so on up to 176 pixels from the left of the code, and compares each point with
    // one half the code's height above it, where the background is. The first that differs is
    // kept. If none does, the position is read anew on the next try.
    terminal.WaitUntil("a mark beside the symbol", [&] {
        constexpr int Nearest = 144, Farthest = 180, Step = 4; // less than a mark is wide
        auto code = terminal.WaitFor(Text("2330.TW").In(Quotes)).rect;
        for (int x = Nearest; !mark && x < Farthest; x += Step) {
            CPoint point(code.left + x, code.CenterPoint().y);
            if (terminal.ColorAt(point) != terminal.ColorAt(point - CSize(0, code.Height() / 2)))
                mark = point;
        }
        return mark.has_value();
    });
    terminal.ClickAt(*mark);
    terminal.WaitFor(TextWith("≥ 1").In(Inspector));

    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時監控").In(Menu) });
    // The inspector shows the same condition, so it must have closed before the monitor is
    // searched.
    terminal.WaitUntilGone(Inspector);
    terminal.WaitFor(TextWith("≥ 1").In(Alerts));
    EXPECT_EQ(terminal.Quit(), 0);

    // The second run shows that the alert was stored and not just held in memory.
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時監控").In(Menu) });
    terminal.WaitFor(TextWith("≥ 1").In(Alerts));
}

TEST(Alerts, OfANightStayWithTheirDateUntilTheUserHasSeenThem)
{
    // The date is shown for a hit between 15:00 and 15:09 on 5 January, soon after the evening
    // session begins.
    const auto hit = TextWith("≥ 1").In(History), dated = TextWith("01/05 15:0").In(History);
    Terminal terminal;
    terminal.SetMarketStart("20260105143000");
    // The night session counts as part of the next trading day. The alert starts on the 6th and is
    // nevertheless due in the evening of the 5th.
    SetAlerts(terminal, { { "FITXN*1.TF", 20260106 } });
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    terminal.MoveMarketOn("20260105233000");
    terminal.WaitFor(hit);
    terminal.KeepPicture("alerts-at-night");
    // Midnight alone changes nothing: the hit is still listed, and still without its date. Only in
    // the morning must the date be added.
    terminal.MoveMarketOn("20260106003000");
    EXPECT_TRUE(terminal.Shows(hit));
    EXPECT_FALSE(terminal.Shows(dated));
    terminal.MoveMarketOn("20260106080000");
    terminal.WaitFor(dated);
    terminal.KeepPicture("alerts-next-morning");
    terminal.Click(Control(IDCANCEL).In(History));
    terminal.WaitUntilGone(History);

    // The user closed the window on the day before, so the history opened now must no longer list
    // that hit.
    terminal.MoveMarketOn("20260107080000");
    terminal.SendTrayCommand(manager_command::AlertHistory);
    terminal.WaitFor(History);
    EXPECT_FALSE(terminal.Shows(hit));
    terminal.Click(Control(IDCANCEL).In(History));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Alerts, OfTheSmallModeAreToldOnTheWayBack)
{
    Terminal terminal;
    // A first date of 1 lies before every real date, so only the listing holds the alert back.
    // Moving the market to 11:00 lets it be met while the small window is open.
    SetAlerts(terminal, { { "6999.TW", 1 } }); // which is listed at 10:40
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    terminal.Press("ctrl+F1");
    terminal.WaitFor(Class("MiniWindow"));
    terminal.MoveMarketOn("20260105110000");
    // The hit is due by now but must be held back until the main window returns.
    EXPECT_FALSE(terminal.Shows(History));
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitFor(TextWith("6999").In(History));
    terminal.KeepPicture("alerts-after-mini");
    terminal.Click(Control(IDCANCEL).In(History));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Alerts, OfTheMorningStayAfterANightWithoutALogin)
{
    Terminal terminal;
    SetAlerts(terminal, { { "2330.TW", 20260106 } });
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    terminal.SendTrayCommand(manager_command::Logout);
    terminal.Click(Control(IDYES));
    terminal.WaitFor(Class("CMainFrame").Reading("未登入"));
    // The date changes while nobody is signed in, so the login that follows has to find the new
    // trading day and the alert that starts on it.
    terminal.MoveMarketOn("20260106091000");
    terminal.SendTrayCommand(manager_command::Login);
    terminal.SignIn();
    terminal.WaitFor(TextWith("≥ 1").In(History));
    terminal.Click(Control(IDCANCEL).In(History));
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時監控").In(Menu) });
    terminal.WaitFor(TextWith("≥ 1").In(Alerts));
    terminal.KeepPicture("alerts-after-morning-login");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Alerts, LeadToTheirStockAndCloseWithTheirUser)
{
    const auto hit = TextWith("2330").In(History);
    Terminal terminal;
    SetAlerts(terminal, { { "2330.TW", 1 } });
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(hit);
    terminal.DoubleClick(hit);
    terminal.WaitFor(TextWith("2330").In(Class("CTickPaneWnd")));
    terminal.KeepPicture("alert-opened");
    terminal.SendTrayCommand(manager_command::Logout);
    terminal.Click(Control(IDYES));
    terminal.WaitFor(Class("CMainFrame").Reading("未登入"));
    // The history belongs to the user, so it must close with the logout and not stay open beside
    // the login.
    terminal.WaitUntilGone(History);
}
