/*
 * Tests the intraday indicators and the two dialogs that choose indicators and benchmarks. The
 * indicator tests run on the demonstration market and compare calculated values with the fields
 * they come from, with their scale, or with a second calculation. The dialog tests queue what a
 * user will do before DoModal, which returns only when the dialog has closed.
 */
#include "panes/tick/chart/tests/ChartWorld.h"

#include "libs/market/SymbolTypes.h"
#include "panes/tick/chart/BenchListDlg.h"
#include "panes/tick/chart/IndicatorDlg.h"

using namespace market;

namespace {

using Indicators = ChartWorld;

// Its clock runs, since ModalUser works by a timer.
struct ChartDialogs : testing::Test, PageWorld {
    static constexpr const char *Index = ChartWorld::Index, *Futures = ChartWorld::Futures;

    TestUser user { app };
};

}

TEST_F(Indicators, EachOfferedOneHasValuesWithinItsScale)
{
    settings.SetShowInd(1);
    for (CString symbol : { CString(Stock), CString(Index), CString("TSE23.TW"), CString(Futures), FindOption() }) {
        auto& chart = ShowChart(symbol, { 420, 420 });
        // The list depends on the symbol's type, so each symbol is tested with just what the user
        // could choose for it.
        for (int id : GetOfferedIndicators(Key().GetSymbolType(), Key().GetSubType())) {
            settings.SetInd(id);
            chart.OnModeDataChanged();
            app.Pump();
            SavePictureOf(chart, FormatText("indicator-%d-%02d", Key().GetSymbolType(), id));
            auto& layer = *chart.GetChart()->GetIndicator();
            auto values = FindIndicatorRange(layer.GetValues().GetItems(), layer.GetValues().GetLineStyle());
            // The range is found anew from the items and must lie within the scale in use; an
            // indicator without values fails as well.
            EXPECT_TRUE(
                values && values->top <= layer.GetScale().range.top && values->bottom >= layer.GetScale().range.bottom)
                << symbol << " " << id << (values ? "" : " is empty");
            EXPECT_TRUE(ShowsText(chart, FindIntradayIndicator(id)->GetName().Std()));
        }
    }
}

TEST_F(Indicators, ReadTheirFields)
{
    // Calculates from nothing each time and takes the last item, which belongs to the newest
    // minute.
    auto newest = [this](int id) {
        CIndValue values(*FindIntradayIndicator(id), Key(), TimeAxis(Key(), 7), false);
        values.Calculate();
        return values.GetItems().back().Value;
    };
    // UpdateTick gives the number of records, so a back of 1 is the newest and 2 the one before
    // it.
    auto last = [this](int set, int field, int back = 1) {
        return 1.0 * Key().GetTickField(set, Key().UpdateTick(set) - back, field);
    };
    // What the index indicators count: the whole market less call and put warrants.
    auto net = [&](int field) {
        return last(SetMarketOrders, field) - last(SetCallWarrantOrders, field) - last(SetPutWarrantOrders, field);
    };

    ShowChart(Index);
    EXPECT_EQ(newest(15)[2], net(FieldTotalBidVolume) - net(FieldTotalAskVolume));
    EXPECT_DOUBLE_EQ(newest(17)[2], net(FieldTradedLots) / net(FieldTradeCount));
    EXPECT_EQ(newest(31)[1], last(SetUpDownIssuesNoWarrants, FieldDownIssues));
    EXPECT_EQ(newest(702), newest(6));

    ShowChart(Futures);
    EXPECT_DOUBLE_EQ(
        newest(47)[0], last(SetRunningTotals, FieldOuterVolume) / last(SetRunningTotals, FieldOuterTrades));
    EXPECT_EQ(newest(42)[1], last(SetOrderStatistics, FieldAverageAskSize) / 100);
    // The same figure seen from the other side, hence the changed sign.
    EXPECT_EQ(newest(63)[2], -newest(37)[2]);
    EXPECT_EQ(newest(67)[2], last(SetRunningTotals, FieldTotalBidVolume) - Key().GetField(FieldVolume));
    auto bought = [&](int back) {
        return last(SetRunningTotals, FieldLargeBought, back) + last(SetRunningTotals, FieldSecondLargeBought, back);
    };
    // This one shows a change: the sum of both large sizes in the newest record less that in the
    // record before.
    EXPECT_EQ(newest(76)[1], bought(1) - bought(2));
}

TEST_F(Indicators, KeepUpWithTheRunningMinute)
{
    ShowChart(Stock);
    for (bool isTickAxis : { false, true }) {
        // Both start as equal copies. One is calculated again after each of twelve steps, the
        // other once at the end, and continuing must give exactly what starting over gives, on
        // either kind of axis.
        CIndValue running(*FindIntradayIndicator(2), Key(), TimeAxis(Key(), 7), isTickAxis), whole = running;
        for (int step = 0; step < 12; ++step, Advance(7000))
            running.Calculate();
        running.Calculate();
        whole.Calculate();
        EXPECT_TRUE(std::ranges::equal(running.GetItems(), whole.GetItems()));
        // No new data since the last call, so there is nothing to report.
        EXPECT_FALSE(running.Calculate());
    }
}

TEST(IndicatorCatalog, OffersWhatATypeHas)
{
    // Compared as a list, so the order in which they are offered counts too.
    EXPECT_EQ(GetOfferedIndicators(TypeFutures, 301), (std::vector { 1, 2, 47, 48, 7, 8, 37, 63 }));
    EXPECT_TRUE(IsIndicatorOffered(TypeFutures, SubTypeSpread, 64));
    EXPECT_EQ(GetDefaultIndicator(TypeMarketIndex, 0), 9);
    EXPECT_EQ(GetDefaultIndicator(TypeFuturesSpot, 0), 0);
    EXPECT_EQ(GetDefaultIndicator(99, 0), UnknownTypeIndicator);
    EXPECT_FALSE(FindIntradayIndicator(79));
    // Ids 1 to 78 have no gap, and each entry must be found under its own id.
    for (int id = 1; id <= 78; ++id)
        EXPECT_EQ(FindIntradayIndicator(id)->id, id);
}

TEST_F(ChartDialogs, TheChooserKeepsAChoiceThatIsSwitchedOff)
{
    ModalUser modal;
    // Drawing is off and the choice is 13; OK without a change must not lose the 13.
    CIndicatorDlg untouched(0, TypeMarketIndex, 0, 13, &frame);
    modal.AnswerNext(IDOK);
    untouched.DoModal();
    EXPECT_EQ(untouched.GetIndicatorId(), 13);

    CIndicatorDlg chosen(0, TypeMarketIndex, 0, 13, &frame);
    modal.OnNext([&](CWnd& dialog) {
        auto& list = *dialog.GetDlgItem(CIndicatorDlg::List);
        // The list can be used only after the box is checked, so the click on the box has to come
        // before the double click.
        EXPECT_FALSE(list.IsWindowEnabled());
        user.Click(*dialog.GetDlgItem(CIndicatorDlg::DrawBox), { 5, 5 });
        TickWorld::SavePictureOf(dialog, "dialog-indicator");
        // The point lies in the first row. A double click chooses it and closes the dialog as OK
        // does, which gives 9 with drawing on.
        user.DoubleClick(list, { 5, 5 });
    });
    EXPECT_EQ(chosen.DoModal(), IDOK);
    EXPECT_EQ(std::pair(chosen.GetDrawIndicator(), chosen.GetIndicatorId()), std::pair(1, 9));
}

TEST_F(ChartDialogs, BenchmarksAreCheckedTypedAndRefused)
{
    using Dialog = CBenchListDlg;
    CBenchList relative(CBenchList::Relative), absolute(CBenchList::Absolute);
    relative.GetEntries() = { { Index, false }, { "TSE23.TW", false } };
    absolute.GetEntries() = { { Futures, true } };
    Dialog dialog(true, CBenchList::Relative, &relative, &absolute, &frame);
    auto click = [&](UINT id) { user.Click(*dialog.GetDlgItem(static_cast<int>(id))); };
    auto choose = [&](int item) {
        dialog.SendDlgItemMessage(Dialog::ListCombo, CB_SETCURSEL, static_cast<WPARAM>(item));
        // CB_SETCURSEL changes the selection without telling the parent, so the notice a real user
        // would cause is sent by hand.
        dialog.SendMessage(WM_COMMAND, MAKEWPARAM(Dialog::ListCombo, CBN_SELCHANGE),
            reinterpret_cast<LPARAM>(dialog.GetDlgItem(Dialog::ListCombo)->GetSafeHwnd()));
        app.Pump();
    };
    ModalUser modal;
    modal.OnNext([&](CWnd&) {
        click(IDOK); // nothing is checked
        click(Dialog::FirstEdit);
        user.Type("2317");
        click(Dialog::FirstEdit + 1);
        // Nobody clicked this box: typing a symbol and moving on to the next field checks it.
        EXPECT_TRUE(dialog.IsDlgButtonChecked(Dialog::FirstCheck));
        user.Type("2317");
        user.Key(VK_RETURN); // twice the same
        // Emptying the second field removes the duplicate, so that the last OK can succeed.
        dialog.SetDlgItemText(Dialog::FirstEdit + 1, "");
        // Items count from zero, so this checks TSE23.TW and leaves the index unchecked.
        dialog.SendDlgItemMessage(Dialog::CheckList, LB_SETCHECK, 1, 1);
        TickWorld::SavePictureOf(dialog, "dialog-benchmarks");
        choose(1);
        TickWorld::SavePictureOf(dialog, "dialog-related");
        EXPECT_FALSE(dialog.GetDlgItem(Dialog::FirstEdit)->IsWindowVisible());
        choose(0);
        click(IDOK);
    });
    // These two answer the messages that come up while the dialog is open, for nothing checked and
    // for the symbol typed twice. IsDone below proves that both appeared.
    modal.AnswerNext(IDOK);
    modal.AnswerNext(IDOK);
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_TRUE(modal.IsDone());
    // Checked entries come before typed ones, and the typed 2317 has been completed to a full
    // symbol.
    EXPECT_EQ(
        dialog.GetList(CBenchList::Relative)->GetCheckedSymbols(), (std::vector<CString> { "TSE23.TW", "2317.TW" }));
    // The other list was only looked at and must come back as it was.
    EXPECT_EQ(*dialog.GetList(CBenchList::Absolute), absolute);
}
