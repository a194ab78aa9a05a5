#include "alerts/signal/pane/settings/ModePS_Signal.h"
#include "alerts/signal/pane/SignalPaneWnd.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/tests/PageWorld.h"
#include "platform/testing/drawn.h"
#include "platform/testing/modal.h"

namespace {

enum { Grid = 9180, Tabs = 9182, ScrollBar = 9183, Newest = 9184 };

class SignalPane : public testing::Test, public PageWorld {
protected:
    SignalPane() { RwConnect(RwRealTime); }

    CSignalPaneWnd& Open(const CString& settings)
    {
        EXPECT_TRUE(Show({ { { Tab(ModeSignal, "Init='1' ExchID='' " + settings) } } }));
        return *Pane<CSignalPaneWnd>();
    }
    CSignalScrollGrid& Table() { return *static_cast<CSignalScrollGrid*>(Pane()->GetDlgItem(Grid)); }
    // In a window that has no room for all.
    bool WaitForRows()
    {
        frame.MoveWindow(0, 0, 1000, 200);
        return app.PumpUntil(
            [&] { return Table().GetOverflow() > 5 && Pane()->GetDlgItem(ScrollBar)->IsWindowVisible(); }, 20000);
    }
    void Look(const char* name)
    {
        if (auto* folder = std::getenv("GALLERY"))
            SavePicture(frame, FormatText("%s/%s.png", folder, name).c_str());
    }
};

constexpr const char* ThreeAlerts = "AlertID='AL000001.TW,AL000002.TW,AL000009.TW,'";

}

TEST_F(SignalPane, ADoubleClickOnAStockOpensIt)
{
    auto& pane = Open(ThreeAlerts);
    ASSERT_TRUE(WaitForRows());
    Look("table");
    EXPECT_TRUE(pane.IsCombinedTab());
    auto symbol = Table().GetCellRect(0, SignalSymbol);
    user.DoubleClick(Table(), { symbol.left + 10, symbol.CenterPoint().y });
    ASSERT_FALSE(frame.opened.empty());
    EXPECT_EQ(frame.opened.back().Left(3), "51:");

    int overflow = Table().GetOverflow();
    TestMarket().Advance(300'000);
    ASSERT_TRUE(app.PumpUntil([&] { return Table().GetOverflow() > overflow; }, 20000));
    user.isHurried = true;
    frame.Then([] { menu_tracker::CloseAll(); });
    user.RightClick(Table(), { symbol.left + 10, symbol.CenterPoint().y });
    EXPECT_EQ("51:" + frame.menuSymbol, frame.opened.back()) << "another one has just come there";
}

TEST_F(SignalPane, KeysChooseTheTabAndTheTimerLeavesOutTheCombinedOne)
{
    auto& pane = Open(CString(ThreeAlerts) + " Rotate='1' CycleTime='180'");
    std::vector<std::size_t> seen;
    auto press = [&](UINT key) {
        pane.SendMessage(WM_KEYDOWN, key);
        seen.push_back(pane.GetTab());
    };
    press(VK_BACK);
    press(VK_SPACE);
    for (int turn = 0; turn < 4; ++turn) {
        pane.SendMessage(WM_TIMER, 4);
        seen.push_back(pane.GetTab());
    }
    EXPECT_EQ(seen, (std::vector<std::size_t> { 3, 0, 1, 2, 3, 1 }));
}

TEST_F(SignalPane, KeepsThePlaceOfAUserWhoHasScrolled)
{
    auto& pane = Open("AlertID='AL000003.TW,'");
    ASSERT_TRUE(WaitForRows());
    EXPECT_FALSE(pane.GetDlgItem(Tabs)->IsWindowVisible()); // of one alert there is no choice
    Table().ScrollTo(5);
    auto staysWhileOthersCome = [&] {
        auto row = Table().GetTopRow(), overflow = Table().GetOverflow();
        TestMarket().Advance(300'000);
        return app.PumpUntil(
            [&] {
                auto added = Table().GetOverflow() - overflow;
                return added > 2 && Table().GetTopRow() == row + added;
            },
            20000);
    };
    EXPECT_TRUE(staysWhileOthersCome());
    pane.Activate(false);
    pane.Activate(true); // the service sends the day anew
    EXPECT_TRUE(staysWhileOthersCome());
    user.Click(*pane.GetDlgItem(Newest));
    EXPECT_EQ(Table().GetTopRow(), 0);
}

TEST_F(SignalPane, MillionsOfSharesHaveRoom)
{
    Open("AlertID='AL000001.HK,AL000002.HK,' SelectField='5,6,'");
    ASSERT_TRUE(WaitForRows());
    std::size_t longest = 0;
    for (auto& drawn : DrawnTexts(Table())) {
        EXPECT_NE(drawn.text, "...");
        if (std::isdigit(drawn.text.Std().front()))
            longest = std::max(longest, drawn.text.Std().size());
    }
    EXPECT_GT(longest, std::string_view("999,999").size());
}

// They come with the trade login, and change with each fill.
TEST_F(SignalPane, ShowsTheSignalsOfWhatTheUserHolds)
{
    Open(ThreeAlerts);
    ASSERT_TRUE(WaitForRows());
    user.DoubleClick(Table(), Table().GetCellRect(0, SignalSymbol).TopLeft() + CSize(10, 5));
    ASSERT_FALSE(frame.opened.empty());
    auto held = frame.opened.back().Mid(3).SpanExcluding("|");
    CString name;
    CStockAttr(held).GetName(name);
    auto showsIt = [&] {
        return std::ranges::any_of(DrawnTexts(Table()), [&](auto& drawn) { return drawn.text.Find(name) >= 0; });
    };
    ASSERT_TRUE(showsIt()) << held;

    Open(CString(ThreeAlerts) + " SymbolList='1' WatchListID='6,'");
    app.Pump();
    EXPECT_FALSE(showsIt());
    QOSAddTS("broker", "Broker");
    QOSSetTSStatus("broker", 1);
    QOSSetAccountHolding("broker", "9800001", 1, held);
    EXPECT_TRUE(app.PumpUntil(showsIt, 20000));
}

TEST_F(SignalPane, ItsFirstListIsPassedToLinkedPanes)
{
    constexpr int Group = 3;
    const CString settings = CString("Init='1' ExchID='' ") + ThreeAlerts;
    ASSERT_TRUE(Show({ { { Tab(ModeSignal, settings, Group) } },
        { { Tab(ModeSignal, settings + " SymbolList='1' WatchListID='5,2330.TW'", Group) } } }));
    auto& linked = Pane<CSignalPaneWnd>(1)->GetSettings()->WatchListID;
    app.Pump();
    EXPECT_EQ(linked.GetID(), "2330.TW") << "the page opens as it was stored";
    CSignalModeData edited;
    edited.CopyFrom(*Pane<CSignalPaneWnd>()->GetSettings());
    edited.SymbolList = 1;
    edited.WatchListID = CListID(ListExplicit, "2317.TW");
    Pane()->OnModeDataChanged(&edited);
    EXPECT_EQ(linked.GetID(), "2317.TW");
}

TEST_F(SignalPane, TheSheetChangesEveryKindOfSetting)
{
    enum { Rotation = 1199, Up = 1101, Add = 1103, Exchanges = 1200 };
    enum { PriceButton = 1101, PriceBox = 1198, TaiwanPrice = 1203, TaiwanLimit = 1126 };
    ModalUser dialogs;
    CModePS_Signal sheet(nullptr);
    auto& settings = sheet.GetWorkingCopy();
    settings.SelectField = { SignalPrice, SignalVolume };
    settings.Condition = { { 1, 0, 1, { 250 } } };
    auto control = [&](int id) -> CWnd& {
        auto* found = sheet.GetActivePage()->GetDlgItem(id);
        return found ? *found : *sheet.GetDlgItem(id);
    };
    auto click = [&](int id) { user.Click(control(id), CPoint(6, 6)); };
    auto look = [&](const char* name) {
        if (auto* folder = std::getenv("GALLERY"))
            SavePicture(sheet, FormatText("%s/%s.png", folder, name).c_str());
    };
    dialogs.OnNext([&](CWnd&) {
        look("sheet1");
        click(Rotation);
        click(Up);
        sheet.SetActivePage(1);
        click(Add);
        look("sheet2");
        sheet.SetActivePage(2); // its rows need rights, and keep their numbers without
        sheet.SetActivePage(3);
        dialogs.OnNext([&](CWnd& limits) {
            user.Click(*limits.GetDlgItem(TaiwanPrice), CPoint(6, 6));
            limits.SetDlgItemText(TaiwanLimit, "10.50");
            if (auto* folder = std::getenv("GALLERY"))
                SavePicture(limits, FormatText("%s/limits.png", folder).c_str());
            limits.SendMessage(WM_COMMAND, IDOK);
        });
        click(PriceButton);
        EXPECT_TRUE(sheet.GetActivePage()->IsDlgButtonChecked(PriceBox));
        click(Exchanges);
        dialogs.AnswerNext(IDOK); // none is ticked
        click(IDOK);
        click(Exchanges);
        look("sheet4");
        click(IDOK);
    });
    ASSERT_EQ(sheet.DoModal(), IDOK);
    EXPECT_TRUE(dialogs.IsDone());
    EXPECT_TRUE(settings.Rotate);
    EXPECT_EQ(settings.AllFieldSort, (std::vector { 0, 1, 2, 3, 4, 6, 5, 7 }));
    EXPECT_EQ(settings.AlertSelectID.size(), 2u);
    ASSERT_EQ(settings.AlertID.size(), 3u);
    EXPECT_EQ(settings.AlertID.back(), "AL000134.TW");
    EXPECT_EQ(settings.price[SignalSettings::Taiwan], (SignalSettings::Limit { 1, 1050 }));
}
