/*
 * Shows the quote windows in a host, moves the market to chosen times, and reads back what was
 * drawn. The expected values come from the fields of the current symbol or from QuoteCells, so the
 * tests hold for whatever figures the market has then. Cells are found through the window's own
 * hit test, which checks drawing and clicking together. Orders and settings are observed through
 * the frame and the host that TickWorld provides.
 */
#include "libs/quotes/ExchAuth.h"
#include "panes/tick/quotes/IntegratedInfoWnd.h"
#include "panes/tick/quotes/Ladders.h"
#include "panes/tick/quotes/PaneCharts.h"
#include "panes/tick/quotes/QuoteCells.h"
#include "panes/tick/quotes/TickBestBuySellWnd.h"
#include "panes/tick/quotes/TickOddQuoteWnd.h"
#include "panes/tick/quotes/TickQuoteWnd.h"
#include "panes/tick/tests/TickWorld.h"
#include "platform/testing/inject.h"
#include "shell/AppValues.h"
#include "ui/quote/QuoteFormatter.h"

using namespace market;

namespace {

// Each test starts at 100000 in a frame that takes orders; a test that needs another moment seeks
// it itself.
struct Quotes : testing::Test, TickWorld {
    Quotes()
    {
        frame.takesOrders = true;
        Seek(100000);
    }
    ~Quotes() override
    {
        // Rights and options are set outside the fixture, so they would pass from one test to the
        // next if they were not put back here.
        SetExchAuthTable({});
        AppValues().SetOptions({});
    }

    CString Text(int field)
    {
        CString text;
        Key().GetFieldString(field, text);
        return text;
    }
    std::optional<DrawnText> Find(const CString& text)
    {
        host.child->Invalidate();
        return FindText(*host.child, text);
    }
    // What is drawn in the cell of that field.
    std::optional<DrawnText> FindCell(CQuoteSheetWnd& window, int field)
    {
        window.Invalidate();
        for (auto& drawn : DrawnTexts(window)) {
            // A text belongs to the cell under its centre, so neither its alignment nor a small
            // overhang matters. The first match in drawing order wins.
            if (window.HitTestCell(CRect(drawn.rect).CenterPoint()) == field)
                return drawn;
        }
        return {};
    }
    CString Shown(CQuoteSheetWnd& window, int field)
    {
        auto drawn = FindCell(window, field);
        // "not shown" differs from "--": the first means that no text lies in the cell, the second
        // that the cell is there but has no figure.
        return drawn ? CString(drawn->text) : CString("not shown");
    }
    void Click(UINT id) { TestUser(app).Click(*host.child->GetDlgItem(static_cast<int>(id))); }
};

TEST_F(Quotes, EachShowsItsDataAndKeepsUpWithTheMarket)
{
    AppValues().SetOptions({ .editSystemPage = 1 });
    struct {
        // A null text means that only the updating is checked and the picture saved; a row without
        // a size takes 340 by 330.
        const char *name, *symbol, *text;
        CSize size = { 340, 330 };
    } cases[] = {
        { "CTickQuoteWnd", "2330.TW", "本益比" },
        { "CTickQuoteWnd", "2317.TW", "買進", { 640, 330 } },
        { "CTickQuoteWnd", "TSE.TW", "委買/委賣" },
        { "CTickQuoteWnd", "FITX*1.TF", "未平倉" },
        { "CTickQuoteWnd", "0700.HK", "交易單位" },
        { "CTickQuoteWnd", "TWD.FX", "前匯價" },
        { "CTickBestBuySellWnd", "2330.TW", "賣出", { 640, 150 } },
        { "CTickBestBuySellExWnd2", "2330.TW", "價格" },
        { "CTickBestBuySellExWnd2", "FITX*1.TF", "價格", { 640, 330 } },
        { "CTickOddQuoteWnd", "2330.TW", "整零價差", { 400, 360 } },
        { "CTickHTSTableWnd", "FITX*1.TF", "委託量累計", { 400, 330 } },
        { "CIntegratedInfoWnd", "2330.TW", nullptr, { 640, 330 } },
        { "CIntegratedInfoTwoWnd", "FITX*1.TF", nullptr, { 640, 330 } },
    };
    for (auto& each : cases) {
        auto what = CString(each.name) + "-" + each.symbol;
        // The classes are made by name, as MFC does it, so each needs DECLARE_DYNCREATE and must
        // descend from CTickChildWnd for the cast to hold.
        auto* made = static_cast<CTickChildWnd*>(CRuntimeClass::FromName(each.name)->CreateObject());
        auto& child = ShowChild(std::unique_ptr<CTickChildWnd>(made), each.symbol, each.size);
        // The window stands while the market goes on, so ExpectUpToDate judges what it did with
        // the changes and not just its first drawing.
        Advance(8000);
        ExpectUpToDate(what);
        EXPECT_TRUE(!each.text || Find(each.text)) << what;
        SavePictureOf(child, what);
        // No expectation follows these sizes: layout only has to get through a place with hardly
        // any room and one with none.
        for (CSize tiny : { CSize(40, 30), CSize(0, 0) })
            Resize(tiny);
    }
}

TEST_F(Quotes, ThePanelOfEveryKindOfSymbolFitsItsPlaceAndReadsLikeAWatchList)
{
    // The first symbol of each pair of type and subtype stands for all others of its kind.
    std::set<std::pair<int, int>> seen;
    auto& panel = ShowChild<CTickQuoteWnd>("2330.TW");
    auto symbols = Market().Symbols();
    for (int number = 0; number < symbols->Size(); ++number) {
        auto& symbol = symbols->At(static_cast<SymbolNo>(number));
        if (!seen.insert({ symbol.type, symbol.subType }).second)
            continue;
        SetSymbol(CString(symbol.id));
        auto plan = PlanQuotePanel(Key());
        // Without upper fields there is no panel to check, and the back() below needs a list that
        // is not empty.
        if (plan.upper.empty())
            continue;
        // The panel gets just the width and height it asks for, so a preferred size that is too
        // small shows up as a missing last field.
        Resize({ panel.GetTimeTextWidth(nullptr), panel.GetPreferredHeight(nullptr) });
        // The field expected furthest down: with five levels it is FieldAskPrices + 4, without
        // levels the last lower field, or the last upper one if there is no lower part.
        int last = plan.depthLevels ? FieldAskPrices + plan.depthLevels - 1
                                    : (plan.lower.empty() ? plan.upper : plan.lower).back();
        EXPECT_NE(Shown(panel, last), "not shown") << symbol.id;
        QuoteCells cells(Key(), frame.colors);
        for (int field : { FieldReference, FieldPrice, FieldHigh, FieldChange, FieldLastVolume, FieldVolume, FieldValue,
                 FieldPreviousVolume, FieldBidVolumes, FieldAskPrices })
            EXPECT_EQ(cells.GetFieldValue(field).value.text, QuoteFormatter(&Key(), nullptr).Format(field).text)
                << symbol.id << ", field " << field;
        SavePictureOf(panel, FormatText("kind-%02d-%03d", symbol.type, symbol.subType));
    }
}

TEST_F(Quotes, ThePanelHasTheLastTradeAndNothingOfTheDayBefore)
{
    auto& panel = ShowChild<CTickQuoteWnd>("2330.TW");
    Advance(5000);
    CString trade;
    for (int field : { FieldPrice, FieldTime, FieldLastVolume, FieldVolume }) {
        // The current index is one past the last trade, hence the - 1. The panel is compared with
        // that row of the trades and not with the fields of the key.
        Key().GetTickFieldString(SetTrades, Key().GetTickCurrentIndex(SetTrades) - 1, field, trade);
        EXPECT_EQ(Shown(panel, field), trade) << field;
    }
    // From here the time goes back, so figures of the later hour must vanish. At 84500 the trial
    // price stands in for both the price and the best bid.
    Seek(84500);
    EXPECT_EQ(Shown(panel, FieldPrice), Text(FieldTrialPrice));
    EXPECT_TRUE(Find("*"));
    EXPECT_EQ(Shown(panel, FieldBidPrices), Text(FieldTrialPrice));
    // Earlier still there is no trial price either: the fields show "--" while the change in
    // percent reads 0.00%.
    Seek(81000);
    for (int field : { FieldPrice, FieldTime, FieldHigh })
        EXPECT_EQ(Shown(panel, field), "--") << field;
    EXPECT_TRUE(Find("0.00%"));
    Seek(150000);
    EXPECT_TRUE(Find("s"));
}

TEST_F(Quotes, ANarrowPanelShowsWholeFigures)
{
    Seek(81000); // nothing but "--", which is never too wide
    auto& panel = ShowChild<CTickQuoteWnd>("TSE.TW", { 200, 330 });
    Seek(100000);
    // After shrinking to 110 the panel grows to 340, so a layout made for little room is also
    // tried in the other direction.
    for (int width : { 200, 150, 110, 340 }) {
        Resize({ width, 330 });
        // QuoteCells gives the whole text, so a figure that was cut when drawn does not match it.
        QuoteCells cells(Key(), frame.colors);
        for (int field : { FieldPrice, FieldChange, FieldHigh, FieldAverage })
            EXPECT_EQ(Shown(panel, field), cells.GetFieldValue(field).value.text) << width << ", field " << field;
    }
}

TEST_F(Quotes, TheRecentSidesNeedOnlyTheLastMinutes)
{
    ShowChild<CTickQuoteWnd>("2330.TW");
    MinuteBars day, recent;
    // Must come before the building: it limits this object to the last minutes, while the other
    // one builds the whole day.
    recent.ResetToRecent(Key());
    day.BuildMinuteBars(Key());
    recent.BuildMinuteBars(Key());
    EXPECT_EQ(recent.GetRecentInOut(), day.GetRecentInOut());
    EXPECT_LT(recent.GetBars().size(), day.GetBars().size());
}

TEST_F(Quotes, TheMarketIndexCountsWithOrWithoutWarrants)
{
    auto& panel = ShowChild<CTickQuoteWnd>("TSE.TW");
    // atof makes 0 of "--", so the later check against 0 also proves that a figure was shown.
    auto without = std::atof(Shown(panel, FieldTotalBidVolume));
    Click(1101);
    EXPECT_EQ(host.settings.GetTSEMarket(), 1);
    EXPECT_GT(without, 0);
    EXPECT_GT(std::atof(Shown(panel, FieldTotalBidVolume)), without);
    // Two fields share this cell: 300 rising issues, 12 of them at the limit, read "300/12".
    EXPECT_EQ(Shown(panel, FieldUpIssues), Text(FieldUpIssues) + "/" + Text(FieldUpLimitIssues));
    EXPECT_NE(Shown(panel, FieldSpread), "--");
    SetSymbol("2330.TW");
    EXPECT_FALSE(panel.GetDlgItem(1101)->IsWindowVisible());
}

TEST_F(Quotes, ADelayedUserSeesOnlyTheBestPricesOfAHongKongStock)
{
    ExchAuthTable rights;
    rights.Add(7, "D15");
    SetExchAuthTable(rights);
    auto& panel = ShowChild<CTickQuoteWnd>("0700.HK");
    EXPECT_TRUE(Find("d"));
    EXPECT_EQ(Shown(panel, FieldLastVolume), "--");
    // Only the price of the best level is left; the second bid, the fifth ask and the volumes have
    // no cell at all.
    EXPECT_EQ(Shown(panel, FieldBidPrices), Text(FieldBidPrices));
    EXPECT_FALSE(Find(Text(FieldBidVolumeSum)));
    // The plus turns the enumerator into an int, since all elements of the braced list must have
    // one type.
    for (int field : { FieldBidPrices + 1, FieldAskPrices + 4, +FieldBidVolumes })
        EXPECT_EQ(Shown(panel, field), "not shown") << field;
}

TEST_F(Quotes, TheLadderTurnsScrollsAndHandsItsPricesToTheTicket)
{
    auto& ladder = ShowChild<CTickBestBuySellExWnd2>("2330.TW");
    auto place = [&](int field) { return CRect(FindCell(ladder, field).value().rect); };
    // From top to bottom: fifth ask, best ask, best bid.
    EXPECT_LT(place(FieldAskPrices + 4).top, place(FieldAskPrices).top);
    EXPECT_LT(place(FieldAskPrices).top, place(FieldBidPrices).top);
    TestUser(app).DoubleClick(ladder, place(FieldAskPrices + 2).CenterPoint());
    // This corner holds no price, so the list of orders must keep its single entry.
    TestUser(app).DoubleClick(ladder, { 2, 2 });
    EXPECT_EQ(frame.orderedFields, std::vector { FieldAskPrices + 2 });

    // The prices move between the clicks.
    auto pressed = Key().GetField(FieldAskPrices);
    // The place is taken before the press and used for both clicks, although another price may
    // stand there by the second.
    auto at = place(FieldAskPrices).CenterPoint();
    ladder.SendMessage(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(at.x, at.y));
    // Goes on until the best ask has really changed; otherwise the old and the new price could not
    // be told apart.
    while (Key().GetField(FieldAskPrices) == pressed)
        Advance(500);
    ladder.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(at.x, at.y));
    // The order takes the price that was pressed, not the one under the pointer at the second
    // click.
    EXPECT_EQ(frame.orderedPrices.back(), pressed);

    Resize({ 400, 100 });
    EXPECT_EQ(Shown(ladder, FieldBidPrices + 4), "not shown");
    // The high word carries the position, so this scrolls straight to 12, where the fifth bid
    // comes into view.
    ladder.SendMessage(WM_VSCROLL, MAKEWPARAM(SB_THUMBPOSITION, 12));
    EXPECT_EQ(Shown(ladder, FieldBidPrices + 4), Text(FieldBidPrices + 4));

    // The button switches from one column to two sides, in which the best ask and the best bid
    // share a row.
    Click(8987);
    EXPECT_EQ(host.settings.GetBestBuySellQdtType(), 4);
    Resize({ 640, 150 });
    EXPECT_EQ(place(FieldAskPrices).top, place(FieldBidPrices).top);
    SavePictureOf(ladder, "table");
}

// A page that goes through its list may turn to the next between the two clicks.
TEST_F(Quotes, ADoubleClickIsForTheSymbolThatWasPressed)
{
    auto& quote = ShowChild<CTickQuoteWnd>("2330.TW", { 340, 330 });
    auto place = CRect(FindCell(quote, FieldPrice)->rect).CenterPoint();
    TestUser(app).Click(quote, place);
    double pressed = Key().GetField(FieldPrice);
    SetSymbol("2317.TW");
    // The other symbol must have its price at the same place, or the second click would prove
    // nothing.
    ASSERT_EQ(quote.HitTestCell(place), FieldPrice);
    quote.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(place.x, place.y));
    EXPECT_EQ(frame.orderedPrices, std::vector { pressed });
}

TEST_F(Quotes, OddLotsHaveTheirOwnPricesAndANoticeWhereThereAreNone)
{
    auto& quote = ShowChild<CTickOddQuoteWnd>("2330.TW");
    auto price = Find(Text(FieldOddLotBidPrices + 4));
    // Its place is needed below, so the test ends here if the fifth odd-lot bid is not drawn.
    ASSERT_TRUE(price);
    TestUser(app).DoubleClick(quote, CRect(price->rect).CenterPoint());
    EXPECT_EQ(frame.orderedFields.size(), 1u);
    EXPECT_EQ(host.asked, std::vector<CString> { "link 2330.TW" });
    SetSymbol("FITX*1.TF");
    EXPECT_TRUE(Find("本商品不支援零股行情頁面"));
}

TEST_F(Quotes, TenLevelsMarkWhereTheAverageOfAllOrdersLies)
{
    auto& window = ShowChild<CTickBestBuySellExWnd>("600000.SH");
    EXPECT_EQ(Shown(window, FieldFarBidPrices), "not shown") << "without the right";

    // Stands in for the right to ten levels by overriding the row count. One side above the other
    // takes twice the rows: ten levels need 20.
    struct Entitled : CTickBestBuySellExWnd {
        int GetRowCount(CStockKey& key) const override { return GetTenLevelRows(key) * (IsVertical() ? 2 : 1); }
    };
    auto& levels = ShowChild<Entitled>("600000.SH");
    auto topOf = [&](int field) { return FindCell(levels, field).value().rect.top; };
    // Tops must not decrease from the average ask through the far and near asks and bids to the
    // average bid.
    EXPECT_TRUE(std::ranges::is_sorted(std::array { topOf(FieldBookAverageAsk), topOf(LastLevel(FieldFarAskPrices)),
        topOf(FieldAskPrices), topOf(FieldBidPrices), topOf(FieldFarBidPrices), topOf(FieldBookAverageBid) }));
    SavePictureOf(levels, "ten-vertical");
    Click(8987);
    EXPECT_EQ(topOf(FieldFarAskPrices), topOf(FieldFarBidPrices));
    SavePictureOf(levels, "ten-horizontal");

    int tenth = Key().GetField(FieldReference), step = Key().FindSpread(tenth);
    // Ten steps beyond the tenth level make one unit, and a part counts as a whole. With a tenth
    // bid of 1000 and a step of 5, 950 is 1 away and 945 is 2; prices inside the levels give 0.
    // Asks mirror this upwards.
    for (auto [steps, distance] : { std::pair { -3, 0 }, { 0, 0 }, { 1, 1 }, { 10, 1 }, { 11, 2 } }) {
        EXPECT_EQ(GetDistanceBeyond(Key(), BidSide, tenth, tenth - steps * step), distance) << steps;
        EXPECT_EQ(GetDistanceBeyond(Key(), AskSide, tenth, tenth + steps * step), distance) << steps;
    }
}

TEST_F(Quotes, TheIntegratedInformationHasOneColumnOfPricesAndFollowsTheSymbol)
{
    auto& info = ShowChild<CIntegratedInfoWnd>("2330.TW");
    SetSymbol("2317.TW");
    // The two quarters are separate windows, so their rectangles can be compared only in screen
    // coordinates.
    auto rightOf = [&](auto quarter, int field) {
        auto& child = info.GetChild(quarter);
        CRect rect = FindText(child, Text(field)).value().rect;
        child.ClientToScreen(&rect);
        return rect.right;
    };
    EXPECT_NEAR(rightOf(info.TopRight, FieldAskPrices), rightOf(info.BottomLeft, FieldBidPrices), 1);
    // With a height of 20 the upper left child has no room and must be hidden.
    Resize({ 640, 20 });
    EXPECT_FALSE(info.GetChild(info.TopLeft).IsChildShown());
}

}
