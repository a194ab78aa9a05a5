/*
 * Runs a whole option chain pane on the demo market and checks what it shows, stores and sends to
 * its page. ShowChain opens the pane with settings given as XML attributes; the tests then act
 * through window messages, commands or simulated mouse input, and read the result from the current
 * page of rows, the settings, the drawn texts or the frame. Posted messages take effect when the
 * application pumps, and timers move with the test clock, so a check has to come after the
 * matching Pump or Advance.
 */
#include "demo/testing/TestMarket.h"
#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/OrderUtil.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/PaneCommands.h"
#include "panes/option/OptionPaneWnd.h"
#include "panes/option/tests/OptionWorld.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "platform/text/time.h"
#include "services/ServiceHost.h"
#include "shell/FeatureRoles.h"
#include "shell/Messages.h"
#include "shell/tests/PlainFrames.h"

// The option chain as a page shows it, on the demo market.

namespace {

// A frame manager whose server time is set by the test. It registers itself while it lives, so it
// has to be made before the chain is shown. It remembers one listener without owning it: adding
// another replaces the first, and removing clears it whichever is passed.
class ClockFrameMgr : public PlainFrameMgr, public IClockHost, public IClockFeature {
public:
    ClockFrameMgr() { SetFrameMgr(this); }
    ~ClockFrameMgr() override { SetFrameMgr(nullptr); }

    long long GetServerTime() override { return time; }
    void AddServerTimeNotify(IServerTimeNotify* added) override { listener = added; }
    void RemoveServerTimeNotify(IServerTimeNotify*) override { listener = nullptr; }

    long long time = 0;
    IServerTimeNotify* listener = nullptr;
};

class OptionPaneTest : public testing::Test, protected OptionWorld {
protected:
    CComboBox& Box(UINT id) { return static_cast<CComboBox&>(*Chain().GetDlgItem(id)); }
    // SetCurSel sends no notification, so the message that a user's choice would cause is posted
    // by hand, with the id in the low word and the code in the high word. Pump delivers it before
    // the method returns.
    void Choose(UINT id, int item)
    {
        Box(id).SetCurSel(item);
        Chain().PostMessage(WM_COMMAND, MAKEWPARAM(id, CBN_SELENDOK), reinterpret_cast<LPARAM>(Box(id).GetSafeHwnd()));
        app.Pump();
    }
    std::vector<CString> Strikes(bool isCall = true)
    {
        std::vector<CString> strikes;
        for (auto* row : Chain().GetPage()->GetSide(isCall))
            strikes.push_back(row->strike);
        return strikes;
    }
    // The point is in the grid's own client coordinates, so it has to be used with that grid and
    // not with the chain.
    CPoint CellOf(UINT grid, int row, int column)
    {
        return dynamic_cast<CGrid&>(*Chain().GetDlgItem(static_cast<int>(grid))).GetCellRect(row, column).CenterPoint();
    }
    HWND Grid(UINT id) { return Chain().GetDlgItem(id)->GetSafeHwnd(); }
};

}

TEST_F(OptionPaneTest, ShowsTheMonthThatTheUserChooses)
{
    TestClock clock;
    ShowChain();
    clock.Advance(app, 1000);
    EXPECT_EQ(Strikes().size(), 40u);
    EXPECT_EQ(Box(ProductComboId).GetCount(), 3);
    ASSERT_GE(Box(GroupComboId).GetCount(), 3);
    auto before = Chain().GetPage()->title;
    // Takes an entry other than the current one, since choosing the same month again would leave
    // the title as it is.
    int other = Box(GroupComboId).GetCurSel() == 0 ? 1 : 0;
    Choose(GroupComboId, other);
    EXPECT_NE(Chain().GetPage()->title, before);
    // The stored item is a 1 and the month, unlike the "2,23000" of a chain arranged by strike.
    EXPECT_EQ(Settings().GetActiveItem(), "1," + Chain().GetPage()->title);

    // The market is in the middle of the rows, however many there is room for.
    int top = Chain().GetScrollTop();
    EXPECT_GT(top, 0);
    CRect place;
    Chain().GetClientRect(place);
    Chain().MoveWindow(0, 0, place.Width(), place.Height() / 2);
    // With half the height fewer rows fit, so the first one has to be further down to keep the
    // same row in the middle. Around row 20, for example, 20 visible rows begin near 10 and 10
    // visible rows near 15.
    EXPECT_GT(Chain().GetScrollTop(), top);

    Choose(ProductComboId, 1);
    EXPECT_EQ(Chain().GetPage()->calls[0]->symbol.Left(2), "TE");
    CString symbol;
    Settings().GetActiveSymbol(symbol);
    EXPECT_EQ(symbol, "TEO00.TF");
}

TEST_F(OptionPaneTest, OpensWithSettingsThatNoLongerFit)
{
    // In turn: a product that is gone, no product, a month long past with a scroll position beyond
    // the rows, and numbers outside their ranges. Each has to end in a full chain of 40 strikes.
    for (auto* settings : { "SymbolID='GONE.TF' SymbolGroupInfo='TF,x,GONE.TF'", "SymbolID=''",
             "SymbolID='TXO00.TF' ActiveItem='1,1999/01' ScrollPosInfo='1,1999/01,500' CycleMode='0'",
             "SymbolID='TXO00.TF' ShowType='77' TitleID='0' FirstCol='900' SortColumn='5555' Ascending='9'" }) {
        ShowChain(settings);
        // Stops here without a page, because Strikes reads through this pointer.
        ASSERT_TRUE(Chain().GetPage()) << settings;
        EXPECT_EQ(Strikes().size(), 40u) << settings;
    }
}

TEST_F(OptionPaneTest, SortsBothSidesTogether)
{
    ShowChain();
    auto inOrder = Strikes();
    // Repeated clicks on one heading go round three states: falling, rising and back to the order
    // of the strikes.
    auto click = [&] {
        GridNotify notify { Grid(CallGridId), CallGridId, 2 }; // the price
        Chain().SendMessage(WM_NOTIFY, GridHeaderClicked, reinterpret_cast<LPARAM>(&notify));
        app.Pump();
    };
    click();
    // Falling call prices begin with the lowest strike, which is also first when nothing is
    // sorted. This check alone can't tell the two apart; the next click does.
    EXPECT_EQ(Strikes().front(), inOrder.front()) << "the deepest call is the dearest";
    click();
    EXPECT_EQ(Settings().GetSortAscending(), OptionSort::Ascending);
    EXPECT_EQ(Strikes().front(), inOrder.back());
    // A row is one strike with its call and put, so sorting by a call column must move the puts
    // along.
    EXPECT_EQ(Strikes(false), Strikes());
    click();
    EXPECT_EQ(Strikes(), inOrder);
    EXPECT_GT(Chain().GetScrollTop(), 0) << "the market is in the middle again";

    // The fourth click sorts again, so that the new columns, which lack the price, take away a
    // sort that is in force.
    click();
    auto edited = Settings();
    edited.SetTitleIDs({ market::FieldBid, market::FieldAsk });
    Chain().ApplySettings(edited);
    EXPECT_EQ(Strikes(), inOrder);
    EXPECT_GT(Chain().GetScrollTop(), 0) << "the sorted column has gone";
}

TEST_F(OptionPaneTest, AProductOfItsSheetBeginsWhereItsMarketIs)
{
    ShowChain();
    // Stores row 0 for the month shown. If that position were kept for the next product, its chain
    // would open at the top and the check below would fail.
    Settings().SetScrollPosInfo("1," + Chain().GetPage()->title + ",0"); // the user went to the top
    auto edited = Settings();
    edited.SetActiveSymbol("TEO00.TF", TRUE);
    Chain().ApplySettings(edited);
    EXPECT_GT(Chain().GetScrollTop(), 0);
}

TEST_F(OptionPaneTest, GoesThroughItsLayouts)
{
    ShowChain("SymbolID='TXO00.TF' CycleMode='0' ShowQuote='1' ShowArbitrage='1'");
    EXPECT_TRUE(Chain().GetDlgItem(CallPaneId));
    // The six default columns and the four computed ones that ShowArbitrage adds.
    EXPECT_EQ(Chain().GetColumnIDs().size(), 10u);
    // Counts down through consecutive command ids, so it ends with both sides shown, which the
    // steps after the loop start from.
    for (UINT command = CmdLayoutSpreads; command >= CmdLayoutBoth; --command) {
        Command(command);
        EXPECT_TRUE(StateOf(command).isChecked) << command;
        EXPECT_EQ(Chain().GetDlgItem(SpreadGridId) != nullptr, command == CmdLayoutSpreads);
        EXPECT_GT(Chain().GetRowCount(), 30) << command;
    }
    Command(CmdArrangeByStrike);
    EXPECT_EQ(Settings().GetType(), COptionModeData::ByStrike);
    EXPECT_GE(Chain().GetRowCount(), 3) << "months";
    auto edited = Settings();
    edited.FieldType = COptionModeData::ColumnsAreMonths;
    Chain().ApplySettings(edited);
    // With the months as columns, the ten fields that were columns before become the rows.
    EXPECT_EQ(Chain().GetRowCount(), 10) << "fields";
}

TEST_F(OptionPaneTest, ComparesOptionsWithTheFuturesOfTheirMonth)
{
    ShowChain("SymbolID='TXO00.TF' CycleMode='0' ShowArbitrage='1'");
    auto row = Chain().GetScrollTop();
    for (auto column : { ColumnSyntheticLong, ColumnLongSpread, ColumnSyntheticShort, ColumnShortSpread }) {
        auto computed = Chain().GetComputedValue(row, column);
        EXPECT_TRUE(computed && computed->value) << column;
    }

    ShowChain("SymbolID='TXO00.TF' CycleMode='0' ShowArbitrage='1' Type='2'"); // each row is a month
    int compared = 0;
    for (row = 0; row < Chain().GetPage()->GetRowCount(); ++row) {
        // The month "2025/02" gives "02" and so FITX02.TF. A weekly one such as "2025/01W1" gives
        // "W1", for which Setup finds no future, and the row is skipped.
        auto month = Chain().GetPage()->calls[row]->month.Right(2);
        CStockKey futures;
        if (!futures.Setup("FITX" + month + ".TF")) // those of the last weeks of a month have ended
            continue;
        futures.UpdateQuote();
        auto synthetic = Chain().GetComputedValue(row, ColumnSyntheticLong);
        auto spread = Chain().GetComputedValue(row, ColumnLongSpread);
        ASSERT_TRUE(synthetic && synthetic->value && spread && spread->value) << month;
        auto bid = COrderUtil::GetFieldPrice(&futures, market::FieldBid);
        // The spread is the futures' bid less the synthetic price, so the two add up to the bid:
        // 23042 + 3 = 23045.
        EXPECT_DOUBLE_EQ(*synthetic->value + *spread->value, bid.value_or(0)) << month;
        ++compared;
    }
    // Without this the test would pass even if the loop had skipped its rows.
    EXPECT_GT(compared, 1);
}

// After a quarterly settlement a future of next year has the name of the one that has ended.
TEST_F(OptionPaneTest, AFutureOfAnotherYearIsNotThatOfTheMonth)
{
    auto near = CDealMgr::GetTfxNID("FITX*1.TF");
    auto date = GetLastDay(near);
    // The date is a number like 20250219: dividing by 100 gives 202502, and the remainder by 100
    // is the month, so the text is "2025/02".
    auto monthOf = [&](int year) { return CString(FormatText("%d/%02d", year, date / 100 % 100)); };
    ASSERT_GT(date, 0);
    EXPECT_EQ(GetFuturesOfMonth("FITX*1.TF", monthOf(date / 10000)), near);
    EXPECT_EQ(GetFuturesOfMonth("FITX*1.TF", monthOf(date / 10000 - 1)), "");
    EXPECT_EQ(GetFuturesOfMonth("X.TF", monthOf(date / 10000)), "");
    EXPECT_EQ(GetFuturesOfMonth("FITX*1.TF", ""), "");
}

TEST_F(OptionPaneTest, AtNightTheMoneyIsWhereTheFuturesAre)
{
    auto& market = TestMarket();
    auto expectMoneyAt = [&](const char* symbol, int hhmm) {
        market.AdvanceTo(
            market::MidnightOf(market.TheWorld().options.date) + market::SecondsOfClock(hhmm) * market::Second);
        app.Pump();
        market::Quote quote;
        market.Read(market.Symbols()->Find(symbol), market.Now(), quote);
        // Prices are in hundredths of a point and the strikes looked for are 100 points apart.
        // 2304500, which is 23045 points, becomes 2309500 / 10000 = 230 and so 23000; from 2305000
        // on it rounds up to 23100.
        auto strikeOf = [](int price) { return std::to_string((price + 5000) / 10000 * 100); };
        // 20000 is 200 points, so the second text is two strikes away and should have the ordinary
        // color.
        auto marked = FindText(Chain(), strikeOf(quote.Get(market::FieldPrice))),
             other = FindText(Chain(), strikeOf(quote.Get(market::FieldPrice) + 20000));
        ASSERT_TRUE(marked && other) << hhmm;
        EXPECT_NE(marked->color, other->color) << hhmm;
    };
    ShowChain();
    // By day the money follows the index; in the evening hours below it follows the futures.
    expectMoneyAt("TSE.TW", 1300);
    for (int hhmm : { 1600, 1900, 2200, 2359 })
        expectMoneyAt("FITXN10.TF", hhmm);
}

TEST_F(OptionPaneTest, KeepsTheChosenFuturesWhenContractsChange)
{
    ShowChain("SymbolID='TXO00.TF' CycleMode='0' ShowArbitrage='1'");
    // With two entries or more, entry 1 exists and differs from the 0 that a refilled list would
    // fall back to.
    ASSERT_GT(Box(FuturesComboId).GetCount(), 1);
    Choose(FuturesComboId, 1);
    std::int16_t exchange = market::ExchangeTaiwanFutures;
    // The message carries the address of a local variable, which is fine because SendMessage
    // returns only after it has been handled.
    Chain().SendMessage(WM_RW_NOTIFY, RWS_ExchChange, reinterpret_cast<LPARAM>(&exchange));
    EXPECT_EQ(Box(FuturesComboId).GetCurSel(), 1);
    Choose(ProductComboId, 1);
    EXPECT_EQ(Box(FuturesComboId).GetCurSel(), 0) << "another product has its own";
}

TEST_F(OptionPaneTest, CountsTheDaysLeftAlsoWhenNobodyTouchesIt)
{
    constexpr long long Day = 24 * 60 * 60;
    ClockFrameMgr clock;
    auto today = TestMarket().TheWorld().options.date;
    // Noon keeps the time away from midnight, so adding a day lands on the next date even if the
    // clocks change by an hour.
    clock.time = CTime(today / 10000, today / 100 % 100, today % 100, 12, 0, 0).GetTime();
    ShowChain();
    auto readDaysLeft = [&] {
        for (auto& drawn : DrawnTexts(Chain())) {
            if (int days = 0; std::sscanf(drawn.text.GetString(), "剩餘: %d", &days) == 1)
                return days;
        }
        // Zero means that no such text was drawn, which is why the test wants more than 1 to begin
        // with: one day less must still differ from zero.
        return 0;
    };
    auto before = readDaysLeft();
    EXPECT_GT(before, 1);
    clock.time += Day;
    clock.listener->OnServerTimeNotify();
    app.Pump();
    EXPECT_EQ(readDaysLeft(), before - 1);
}

TEST_F(OptionPaneTest, FillsTheOrderTicketAndLeadsThePage)
{
    ShowChain();
    frame.takesOrders = true;
    // Column 1 is the second of the default columns, whose id is 50.
    user.DoubleClick(*Chain().GetDlgItem(CallGridId), CellOf(CallGridId, 2, 1));
    EXPECT_EQ(frame.orderedFields, std::vector<int> { 50 });

    // Commands count from the first visible row, so CmdSelectPut + 3 means the put three rows
    // below the top. Its symbol is read before the command is sent.
    auto contract = Chain().GetPage()->puts[Chain().GetScrollTop() + 3]->symbol;
    Chain().SendMessage(WM_COMMAND, CmdSelectPut + 3);
    app.Pump();
    EXPECT_EQ(frame.currentSymbol, contract);
}

TEST_F(OptionPaneTest, AStrikeLeadsThePageOnlyWhereItIsOneContract)
{
    for (auto layout : { "1", "3" }) {
        ShowChain(CString("SymbolID='TXO00.TF' CycleMode='0' ShowQuote='1' ShowType='") + layout + "'");
        auto& put = *Chain().GetPage()->puts[Chain().GetScrollTop() + 2];
        // Emptied so that a symbol left from the first layout can't satisfy the check.
        frame.currentSymbol.Empty();
        user.Click(Chain(), FindText(Chain(), put.strike.Std())->rect.CenterPoint());
        app.Pump();
        // The put is remembered in both layouts; layout 3 alone also passes it on to the page,
        // because in layout 1 a strike stands for a call and a put.
        EXPECT_EQ(Settings().GetPutProdID(), put.symbol) << layout;
        EXPECT_EQ(frame.currentSymbol == put.symbol, *layout == '3') << layout;
    }
}

TEST_F(OptionPaneTest, FollowsItsProductAndItsFutures)
{
    TestClock clock;
    ShowChain("SymbolID='TXO00.TF' CycleMode='1' ShowQuote='1'");
    clock.Advance(app, 1000);
    // A chain of TXO also answers to TEO, since it can change its product, but not to a stock.
    EXPECT_TRUE(Chain().MatchesSymbol("TEO00.TF"));
    EXPECT_FALSE(Chain().MatchesSymbol("2330.TW"));
    Chain().SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>("FITF*1.TF"));
    EXPECT_EQ(Chain().GetPage()->calls[0]->symbol.Left(2), "TF");
    CString contract;
    dynamic_cast<CPaneWnd&>(*Chain().GetDlgItem(CallPaneId)).GetSymbolID(contract);
    EXPECT_EQ(contract.Left(2), "TF") << "below the table";
    // A symbol without options leaves the chain on the product it has.
    Chain().SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>("2330.TW"));
    EXPECT_EQ(Chain().GetPage()->calls[0]->symbol.Left(2), "TF");
}

TEST_F(OptionPaneTest, TurnsItsStrikesByItself)
{
    TestClock clock;
    SetCursorPos(1900, 1000); // elsewhere
    ShowChain("SymbolID='TXO00.TF' CycleMode='1' CycleSec='3'");
    // The strikes turn after 3 seconds. The top is read at 2.5 and again at 3.1, so the turn has
    // to fall between the two readings.
    clock.Advance(app, 2500);
    int top = Chain().GetScrollTop();
    clock.Advance(app, 600);
    EXPECT_NE(Chain().GetScrollTop(), top);
}
