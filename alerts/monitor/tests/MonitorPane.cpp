/*
 * Runs whole monitor panes in a test world and checks what they draw, store and open. A pane is
 * opened from attribute text and then gets trades, messages or edited settings; where drawing
 * takes time, the test pumps messages until the expected text appears. Actions inside a dialog or
 * menu are queued before the call that opens it, since that call does not return until it is
 * closed.
 */
#include "alerts/monitor/tests/MonitorWorld.h"

#include "alerts/monitor/settings/ModePS_TS.h"
#include "alerts/monitor/trades/MarqueeMatch.h"
#include "alerts/monitor/trades/MatchGrid.h"
#include "pages/pane/PaneCommands.h"
#include "platform/ctl/combobox.h"
#include "platform/dlg/sheet.h"
#include "platform/testing/modal.h"
#include "platform/win/hand.h"
#include "shell/Messages.h"

namespace {

// Searches depth first: a child is tested before its own children, and those before its next
// sibling. The first match wins, and null means there is none. The cast finds a class only if
// GetWindow returns the object that the window was created with.
template <class Kind> Kind* FindBelow(CWnd& parent)
{
    for (auto* child = parent.GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
        if (auto* found = dynamic_cast<Kind*>(child))
            return found;
        if (auto* found = FindBelow<Kind>(*child))
            return found;
    }
    return nullptr;
}

}

TEST(MonitorPane, ShowsTheTradesOfItsList)
{
    MonitorWorld world;
    auto& pane = world.Open("UIType='0' Type='1'");
    auto* table = FindBelow<CMatchGrid>(pane);
    ASSERT_TRUE(table);
    world.Trade("2330", 110000, 1);
    world.Trade("9999", 55500, 2); // in no list
    world.Trade("2317", 99500, 3);
    // Waiting for the last trade gives the absence of 9999 its meaning: a later trade is already
    // drawn, so that one was left out and is not just late.
    ASSERT_TRUE(world.app.PumpUntil([&] { return ShowsText(*table, "09:00:03"); }));
    EXPECT_TRUE(ShowsText(*table, "2330"));
    EXPECT_FALSE(ShowsText(*table, "9999"));
    // Equal left edges put both times in one column, and the older trade stands above the newer.
    EXPECT_EQ(FindText(*table, "09:00:01")->rect.left, FindText(*table, "09:00:03")->rect.left);
    EXPECT_LT(FindText(*table, "2330")->rect.top, FindText(*table, "2317")->rect.top);
    EXPECT_EQ(pane.GetTitle(true), "tape 即時監控-成交跑馬燈");

    // A double click opens the symbol of its first click, whatever has come there since.
    auto send = [&](UINT message, const char* symbol) {
        auto place = FindText(*table, symbol)->rect.CenterPoint();
        table->SendMessage(message, 0, MAKELPARAM(place.x, place.y));
    };
    send(WM_LBUTTONDOWN, "2317");
    send(WM_LBUTTONDBLCLK, "2330");
    world.app.Pump();
    ASSERT_FALSE(world.frame.opened.empty());
    EXPECT_EQ(world.frame.opened.back(), "2317.TW");

    auto first = FindText(*table, "2330")->rect.CenterPoint();
    NoteLook();
    // As many trades as there are visible rows overwrite each row, so 2330 disappears. The right
    // click then goes to the place remembered for it.
    for (int row = 0; row < table->GetVisibleRowCount(); ++row)
        world.Trade("2317", 99500, 4);
    ASSERT_TRUE(world.app.PumpUntil([&] { return !ShowsText(*table, "2330"); }));
    world.user.isHurried = true;
    world.frame.Then([] { menu_tracker::CloseAll(); });
    world.user.RightClick(*table, first);
    EXPECT_EQ(world.frame.menuSymbol, "2330.TW") << "it stood there a moment before";
}

TEST(MonitorPane, KeepsItsTradesWhenItsSettingsChange)
{
    constexpr int TwoTables = 9004;
    MonitorWorld world;
    auto& pane = world.Open("UIType='0' Type='1' Column='1'");
    world.Trade("2330", 110000, 1);
    ASSERT_TRUE(world.app.PumpUntil([&] { return ShowsText(*FindBelow<CMatchGrid>(pane), "09:00:01"); }));
    // This trade is not awaited, so the command may arrive while it is still on its way. It must
    // be drawn afterwards all the same.
    world.Trade("2317", 99500, 2);
    pane.SendMessage(WM_COMMAND, TwoTables);
    // The table is looked up on each call, because a change of settings may put another window in
    // its place.
    EXPECT_TRUE(world.app.PumpUntil([&] { return ShowsText(*FindBelow<CMatchGrid>(pane), "09:00:02"); }));
    EXPECT_TRUE(ShowsText(*FindBelow<CMatchGrid>(pane), "09:00:01"));
    // The new list has only 2317, so the trade of 09:00:02 stays and that of 2330 has to go.
    CListID other(ListExplicit, "2317.TW");
    pane.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&other));
    EXPECT_TRUE(world.app.PumpUntil([&] { return ShowsText(*FindBelow<CMatchGrid>(pane), "09:00:02"); }));
    EXPECT_FALSE(ShowsText(*FindBelow<CMatchGrid>(pane), "09:00:01"));
}

TEST(MonitorPane, BecomesATickerInItsSheet)
{
    MonitorWorld world;
    auto& pane = world.Open("UIType='0' Type='1'");
    constexpr int TickerButton = 1178;
    // Queued first, because the sheet is modal: the command below returns only after this has sent
    // IDOK.
    world.frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(PageWorld::Dialog());
        sheet.GetActivePage()->GetDlgItem(TickerButton)->SendMessage(BM_CLICK);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    auto* ticker = FindBelow<CMarqueeMatch>(pane);
    ASSERT_TRUE(ticker);
    EXPECT_EQ(world.document.GetChangeLevel(), ContentChange);
    world.Trade("2330", 100500);
    EXPECT_EQ(ticker->GetSymbols(), std::vector<CString> { "2330.TW" });
    EXPECT_TRUE(world.app.PumpUntil([&] { return ShowsText(*ticker, "晶圓代工"); }));
}

TEST(MonitorPane, KeepsTheColumnsOfBothContentsInItsSheet)
{
    MonitorWorld world;
    auto& pane = world.Open("UIType='1' SelectField='3,2,' CheckField='3,' AlertSelectField='4,-1,'");
    constexpr int Contents = 1280;
    // Visiting the second page loads the alert columns into its controls, and leaving it stores
    // them. After the switch to trades that page still holds alert columns, and IDOK must not
    // write them to SelectField.
    world.frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(PageWorld::Dialog());
        sheet.SetActivePage(1); // the columns of alerts
        sheet.SetActivePage(0);
        dynamic_cast<CComboBox&>(*sheet.GetActivePage()->GetDlgItem(Contents)).SetCurSel(MonitorTrades);
        // SetCurSel from code sends no CBN_SELCHANGE, so the notification that a user's choice
        // would cause is sent by hand.
        sheet.GetActivePage()->SendMessage(WM_COMMAND, MAKEWPARAM(Contents, CBN_SELCHANGE));
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    EXPECT_EQ(pane.GetSettings()->UIType, MonitorTrades);
    EXPECT_EQ(pane.GetSettings()->SelectField, (std::vector<CString> { "3", "2" }));
    EXPECT_EQ(pane.GetSettings()->CheckField, std::vector<CString> { "3" });
    EXPECT_EQ(pane.GetSettings()->AlertSelectField, (std::vector<CString> { "4", "-1" }));
}

TEST(MonitorPane, AColumnKeepsItsWidthWhereverItGoes)
{
    MonitorWorld world;
    // 310, 320 and 330 belong to the fields 4, 5 and -1; the first two widths belong to no field
    // of that list. With the order -1, 6, 4 they become 330, a new width, 310, and the 320 of
    // field 5 is not used.
    auto& pane = world.Open("UIType='1' AlertCheckField='4,5,-1,' ColumnWidth='80,90,310,320,330,'");
    RIRModeData edited;
    // The edit goes into a copy, as the pane needs its old column order to tell which width
    // belongs to which field.
    edited.CopyFrom(*pane.GetSettings());
    edited.AlertCheckField = { "-1", "6", "4" };
    pane.OnModeDataChanged(&edited);
    auto& widths = pane.GetSettings()->ColumnWidth;
    EXPECT_EQ(std::vector(widths.begin(), widths.begin() + 3), (std::vector<UINT> { 80, 90, 330 }));
    EXPECT_LT(widths[3], 310u); // a new one, as wide as it needs
    EXPECT_EQ(widths[4], 310u);
}

TEST(MonitorPane, SettingsAreThoseOfAlertsWithoutTheTape)
{
    MonitorWorld world;
    auto& pane = world.Open("UIType='0' Type='1'");
    // UIType still says trades, but the sheet now shows the controls of alerts and its content box
    // is disabled. Write then leaves UIType alone while storing the rest.
    pane.GetSettings()->m_canShowTrades = false;
    constexpr int Contents = 1280, BySymbolButton = 1181;
    world.frame.Then([&] {
        auto& sheet = dynamic_cast<CPropertySheet&>(PageWorld::Dialog());
        EXPECT_FALSE(sheet.GetActivePage()->GetDlgItem(Contents)->IsWindowEnabled());
        sheet.GetActivePage()->GetDlgItem(BySymbolButton)->SendMessage(BM_CLICK);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    EXPECT_EQ(pane.GetSettings()->SortField, MonitorBySymbol);
    EXPECT_EQ(pane.GetSettings()->UIType, MonitorTrades); // for the next account that has it
}

TEST(MonitorPane, FollowsTheListOfThePageUnlessItIsLocked)
{
    MonitorWorld world;
    auto& pane = world.Open("UIType='0' Type='1'");
    CListID other(ListExplicit, "2882.TW"), special(ListSpecial, "L01,L0101");
    pane.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&special));
    EXPECT_EQ(pane.GetSymbolList()->GetCount(), 3);
    pane.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&other));
    EXPECT_EQ(pane.GetSymbolList()->GetCount(), 1);
    pane.GetSettings()->LockSymbol = 1;
    // This list has more than one symbol, as both 2330 and 2317 pass it in the first test. A count
    // that is still 1 therefore shows that the locked pane ignored the message.
    CListID mine(ListUser, "tape");
    pane.SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&mine));
    EXPECT_EQ(pane.GetSymbolList()->GetCount(), 1);
}

TEST(MonitorPane, IsGivenAnotherListByItsSettings)
{
    constexpr int ChooseButton = 1101, SearchEdit = 1121;
    MonitorWorld world;
    world.Open("UIType='0'");
    world.hub->GetSymbolListMgr()->AddSymbolList("other", ListUser, "other", "2317.TW");
    ModalUser dialogs;
    CModePS_TS sheet(nullptr);
    auto& settings = sheet.GetWorkingCopy();
    // Set before DoModal, because the sheet shows its working copy. With trades as content 1101 is
    // the visible button for choosing a list; the one for alerts is 1102.
    settings.UIType = MonitorTrades;
    settings.ListID = CListID(ListUser, "tape");
    dialogs.OnNext([&](CWnd&) {
        // The answer to the chooser is queued from within the sheet's turn and before the click,
        // which opens the chooser as a second modal dialog.
        dialogs.OnNext([](CWnd& chooser) {
            chooser.SetDlgItemText(SearchEdit, "other");
            chooser.SendMessage(WM_COMMAND, IDOK);
        });
        world.user.Click(*sheet.GetActivePage()->GetDlgItem(ChooseButton));
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(sheet.DoModal(), IDOK);
    EXPECT_EQ(settings.ListID, CListID(ListUser, "other"));
}
