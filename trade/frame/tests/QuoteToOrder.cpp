/*
 * Checks the way from a clicked quote field to an order: its market, trade type, side, price and
 * price type. The fixture is itself the pane that TradeFromQuote serves, so an accepted click ends
 * in ApplyOrder and a refused symbol in Refuse, and the tests read what these two have stored.
 * Market time, rights and price settings are moved by the tests to see the same click come out
 * differently.
 */
#include "trade/frame/QuoteToOrder.h"

#include "demo/testing/TestDealing.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/orders/forms/OrderTicket.h"
#include "libs/orders/TradeUtility.h"
#include "libs/quotes/DataService.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/PriceAge.h"
#include "trade/frame/TradeCommands.h"
#include "ui/table/ValueCell.h"

#include <gtest/gtest.h>

using namespace market;

namespace {

// The quotes are a base and dealing is a member, so the quotes exist before the dealing is set up
// and until after it is gone.
struct QuoteToOrder : testing::Test, TestQuotes, CTradePaneBase {
    GX_BS GetDefaultSide() const override { return defaultSide; }
    int GetStockPage() const override { return BarStock; }
    void ApplyOrder(const QuoteOrder& made) override { shown = made.order; }
    void Refuse(const CString& symbol) override { refused = symbol; }

    bool Click(const CString& symbol, int field)
    {
        PooledKey key(symbol);
        return TradeFromQuote(*this, key.Get(), field, false);
    }
    static CTradePriceSetting& Setting() { return *DealMgr()->GetTradeSetting(); }
    // Runs before the members are destroyed, so the settings are put back while dealing still
    // exists.
    void TearDown() override { Setting().Init(); }

    TestDealing dealing;
    // Not cleared between clicks: after a click that returned false it still holds the order of an
    // earlier one.
    std::optional<COrder> shown;
    CString refused;
    GX_BS defaultSide = GX_BS_NONE;
};

TEST_F(QuoteToOrder, TakesMarketSideAndPriceFromTheClickedField)
{
    auto emerging = TestDealing::EmergingStock();
    // With untouched settings an ask buys and a bid sells, also at a deeper level of the book such
    // as FieldBidPrices + 2. A limit belongs to neither side, so the form's default stays, here
    // GX_BS_NONE.
    struct {
        const char* symbol;
        int field;
        GX_DEAL market;
        GX_TT tradeType;
        GX_BS side;
    } cases[] = {
        { "2330.TW", FieldAsk, GX_DEAL_STOCK, GX_TT_BOARD, GX_BS_BUY },
        { "2330.TW", FieldBidPrices + 2, GX_DEAL_STOCK, GX_TT_BOARD, GX_BS_SELL },
        { "2330.TW", FieldUpLimit, GX_DEAL_STOCK, GX_TT_BOARD, GX_BS_NONE },
        { "2330.TW", FieldOddLotAsk, GX_DEAL_STOCK, GX_TT_INTRADAYODD, GX_BS_BUY },
        { "FITX*1.TF", FieldBid, GX_DEAL_FUTURES, SymbolTypeToTradeType(6, 0), GX_BS_SELL },
        { emerging, FieldAsk, GX_DEAL_EMERGING, GX_TT_EMERGING, GX_BS_BUY },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(FormatText("%s %d", c.symbol, c.field));
        PooledKey key(c.symbol);
        ASSERT_TRUE(Click(c.symbol, c.field));
        EXPECT_EQ(shown->market, c.market);
        EXPECT_EQ(shown->tradeType, c.tradeType);
        EXPECT_EQ(shown->side, c.side);
        EXPECT_EQ(shown->price, COrderUtil::GetFieldPrice(key.Get(), c.field));
        // FITX*1.TF is clicked, but the order has to name a contract without the star.
        EXPECT_EQ(shown->symbol.Find('*'), -1);
    }
    EXPECT_FALSE(Click("TSE.TW", FieldPrice));
    EXPECT_EQ(refused, "TSE.TW");
    EXPECT_FALSE(Click("2330.TW", FieldVolumeShares));
    EXPECT_FALSE(Click(TestDealing::Call(20), FieldTheoryPrice)); // nobody trades at it
    // A click fills in a form and no more; none of those above may have reached the broker.
    EXPECT_TRUE(dealing.broker.Orders().empty());
}

TEST_F(QuoteToOrder, BeforeTheOpeningTakesThePriceOfTheTrialThatQuotesShow)
{
    // 22 hours and 45 minutes are 1365 minutes, or 81,900,000 milliseconds.
    constexpr int ToTheNextAuction = (22 * 60 + 45) * 60'000;
    Advance(ToTheNextAuction);
    PooledKey key("2330.TW");
    auto trial = COrderUtil::GetFieldPrice(key.Get(), FieldTrialPrice);
    ASSERT_TRUE(trial);
    // If both prices were equal, the last check would also pass for an order filled in from the
    // reference price.
    ASSERT_NE(trial, COrderUtil::GetFieldPrice(key.Get(), FieldReference));
    ASSERT_TRUE(Click("2330.TW", FieldPrice));
    EXPECT_EQ(shown->price, trial);
}

TEST_F(QuoteToOrder, AMarketOrderOnEitherSideOfTheBookMakesOne)
{
    constexpr auto Stock = "2019.TW";
    // At 09:32:00 the best bid is a market order, at 09:37:00 the best ask.
    for (auto [time, field] : { std::pair(93200, FieldBid), { 93700, FieldAsk } }) {
        TestMarket().Seek(market::DateOf(DataService::Get().Market().Now()), time);
        Advance(1);
        PooledKey key(Stock);
        // Such a level has no number, only the word for the market price in its cell. The click
        // must therefore make a market order and not fail for want of a price.
        EXPECT_FALSE(COrderUtil::GetFieldPrice(key.Get(), field));
        EXPECT_EQ(QuotePriceCell(*key.Get(), field, {}).text, "市價");
        ASSERT_TRUE(Click(Stock, field));
        EXPECT_EQ(shown->priceType, GX_PT_MARKET) << field;
    }
}

TEST_F(QuoteToOrder, InTheEveningALimitIsThatOfTheNextDay)
{
    dealing.broker.SetTime(broker::Time::FromText(dealing.broker.Now().DateText() + " 143500"));
    // Signs in again after the broker's clock has moved to 14:35, so that the session is one begun
    // at that hour.
    dealing.SignOut();
    dealing.SignIn(TestTrading::User);
    for (auto [field, type] : { std::pair(FieldUpLimit, GX_PT_LIMITUP), { FieldDownLimit, GX_PT_LIMITDOWN },
             { FieldTableUpLimit, GX_PT_LIMITUP }, { FieldOddLotDownLimit, GX_PT_LIMITDOWN } }) {
        ASSERT_TRUE(Click("2330.TW", field));
        EXPECT_EQ(shown->priceType, type) << field;
        EXPECT_EQ(shown->price, COrderUtil::GetTypePrice(*shown, PooledKey("2330.TW").Get())) << "of that day";
        OrderTicket ticket({ "evening", "" });
        ticket.Reset(BarStock, "");
        // Puts the ticket on another session first: the trade type and the limit of the clicked
        // order must win over what the form stood on.
        ticket.Set(OrderTicket::Session, GX_TT_FIXED);
        ticket.Take(*shown, false);
        EXPECT_EQ(
            std::pair(ticket.GetOrder().tradeType, ticket.GetOrder().priceType), std::pair(shown->tradeType, type));
    }
}

TEST_F(QuoteToOrder, OldQuotesFillInNothing)
{
    SetQuotesLive(false);
    EXPECT_FALSE(Click("2330.TW", FieldAsk));
    // The request is made while the quotes are off; that they come back on before the check must
    // not give it a price.
    auto request = RequestOfField(*PooledKey("2330.TW").Get(), FieldAsk);
    SetQuotesLive(true);
    EXPECT_FALSE(request.price);
    EXPECT_FALSE(shown);
}

TEST_F(QuoteToOrder, WhoSeesPricesAfterTheCloseAloneFillsInWhatHeClicksAndNoOther)
{
    constexpr auto Contract = "FITX*1.TF";
    auto setRights = [](const ExchAuthTable& rights) {
        SetExchAuthTable(rights);
        DataService::Get().ApplyRights();
    };
    OrderTicket ticket({ "late", "" });
    ticket.Reset(BarFutures, "");
    // With "1" or "D20" both the fitting price and the ticket's current price are there; with "C"
    // or no right, neither is.
    for (auto [right, isFilled] : { std::pair("1", true), { "D20", true }, { "C", false }, { "", false } }) {
        ExchAuthTable rights;
        rights.Add(ExchangeTaiwanFutures, right);
        setRights(rights);
        PooledKey key(Contract);
        EXPECT_EQ(COrderUtil::GetFitPrice(key.Get(), GX_BS_BUY) > 0, isFilled) << right;
        ticket.SetSymbol(Contract);
        EXPECT_EQ(ticket.GetCurrentPrice().has_value(), isFilled) << right;
        // The click is taken in all four cases, but its price is above zero exactly when
        // GetFieldPrice can read the ask.
        ASSERT_TRUE(Click(Contract, FieldAsk));
        EXPECT_EQ(shown->price > 0, COrderUtil::GetFieldPrice(key.Get(), FieldAsk).has_value()) << right;
        // The limit does not hang on these rights: it fills in a price even with none.
        ASSERT_TRUE(Click(Contract, FieldUpLimit));
        EXPECT_GT(shown->price, 0) << right;
    }
    PooledKey key(Contract);
    // The loop ended with the empty right, and under it the formatted price closes with an e.
    EXPECT_EQ(CStockMgr2::FormatPriceNow(key.Get()).Right(1), "e");
    setRights({});
}

TEST_F(QuoteToOrder, OnlyBidsAndAsksTellASideAsTheUserWantsItTurned)
{
    defaultSide = GX_BS_SELL; // of the form
    // Mapping 0 makes a bid a buy and an ask a sale, and 1 turns them round. The other fields tell
    // no side and keep that of the form, here a sale.
    for (auto [mapping, bid, ask] : { std::tuple(0, GX_BS_BUY, GX_BS_SELL), { 1, GX_BS_SELL, GX_BS_BUY } }) {
        Setting().GetTPSettingType(GX_DEAL_STOCK)->SetRTBSType(mapping);
        for (auto [field, side] : { std::pair(int(FieldBid), bid), { FieldAsk, ask }, { FieldReference, defaultSide },
                 { FieldLow, defaultSide }, { FieldPrice, defaultSide }, { FieldUpLimit, defaultSide },
                 { FieldOddLotPrice, defaultSide } }) {
            ASSERT_TRUE(Click("2330.TW", field));
            EXPECT_EQ(shown->side, side) << mapping << " " << field;
        }
    }
    // Mapping 2 leaves the side open: a click on the ask then clears even the form's own sale.
    Setting().GetTPSettingType(GX_DEAL_STOCK)->SetRTBSType(2);
    ASSERT_TRUE(Click("2330.TW", FieldAsk));
    EXPECT_EQ(shown->side, GX_BS_NONE);
    ASSERT_TRUE(Click("2330.TW", FieldOddLotPrice));
    EXPECT_TRUE(shown->IsOddLot());
}

TEST_F(QuoteToOrder, ASymbolAloneNamesNoSideAndLeavesWhatWasBegunForItself)
{
    auto futures = TestDealing::MakeOrder("FITX*1.TF");
    auto odd = TestDealing::MakeOrder("2330.TW", GX_BS_BUY, 1, GX_TT_INTRADAYODD);
    // The form shows this symbol already, so there is nothing to follow and the begun order stays
    // as it is.
    EXPECT_FALSE(FollowSymbol("FITX*1.TF", futures, BarStock));
    EXPECT_FALSE(FollowSymbol("2330.TW", odd, BarOddLot));
    for (auto& shown : { odd, futures }) {
        // The bar decides the trade type, not the order shown before: a form on futures also turns
        // to an odd lot under BarOddLot, and to a board lot under BarStock.
        auto other = FollowSymbol("2317.TW", shown, BarOddLot);
        ASSERT_TRUE(other);
        EXPECT_EQ(std::tuple(other->tradeType, other->side), std::tuple(GX_TT_INTRADAYODD, GX_BS_NONE));
    }
    EXPECT_EQ(FollowSymbol("2317.TW", futures, BarStock)->tradeType, GX_TT_BOARD);
}

TEST_F(QuoteToOrder, APriceOfTheStockWhoseSharesAreEnteredIsForThoseWhereEachQuoteHasItsOwnForm)
{
    auto entered = TestDealing::MakeOrder("2330.TW", GX_BS_BUY, 50, GX_TT_INTRADAYODD);
    // held is copied before the next line clears the order types, so it alone of the three given
    // orders still has one.
    auto clicked = TestDealing::MakeOrder("2330.TW"), other = TestDealing::MakeOrder("2317.TW"), held = clicked;
    clicked.orderType = other.orderType = GX_OT_NONE;
    // Only the first row stays in shares: the same stock, the price as given, interface 2, an odd
    // lot on show and no order type. Each later row changes one of these, and that is enough to
    // lose it.
    struct {
        const COrder& given;
        int priceRule, interface;
        const COrder* shown;
        bool isInShares;
    } cases[] = {
        { clicked, PriceAsGiven, 2, &entered, true },
        { clicked, PriceAsGiven, 0, &entered, false },
        { clicked, PriceFromQuote, 2, &entered, false }, // the menu names lots
        { clicked, PriceAsGiven, 2, &clicked, false },
        { clicked, PriceAsGiven, 2, nullptr, false },
        { other, PriceAsGiven, 2, &entered, false },
        { held, PriceAsGiven, 2, &entered, false },
    };
    for (auto& c : cases) {
        Setting().OddLotInterface = c.interface;
        EXPECT_EQ(StayInShares(c.given, c.priceRule, c.shown).IsOddLot(), c.isInShares) << &c - cases;
    }
}

TEST_F(QuoteToOrder, SettingsTurnClicksButNotWhatAMenuItemSays)
{
    Setting().QuoteAtMarketPrice = 1;
    ASSERT_TRUE(Click("2330.TW", FieldAsk));
    EXPECT_EQ(shown->priceType, GX_PT_MARKET);
    EXPECT_EQ(shown->price, 0);
    Setting().OddLotInterface = 1; // which has no market orders
    ASSERT_TRUE(Click("2330.TW", FieldAsk));
    EXPECT_TRUE(shown->IsOddLot());
    // Both settings are on now and exclude each other. The odd lot wins, and the order falls back
    // to a limit at the clicked price.
    EXPECT_EQ(shown->priceType, GX_PT_LIMIT);
    EXPECT_EQ(shown->price, COrderUtil::GetFieldPrice(PooledKey("2330.TW").Get(), FieldAsk));

    // Both settings still stand, yet neither applies: isClick is false and the command itself
    // names a purchase in lots. The missing price is left to PriceFromQuote.
    auto named
        = FillOrderFromQuote({ .symbol = "2330.TW", .command = trade_command::BuyLots, .price = {}, .isClick = false },
            GX_BS_NONE, Setting());
    ASSERT_TRUE(named);
    EXPECT_EQ(named->order.side, GX_BS_BUY);
    EXPECT_EQ(named->order.tradeType, GX_TT_BOARD);
    EXPECT_EQ(named->order.priceType, GX_PT_LIMIT);
    EXPECT_EQ(named->priceRule, PriceFromQuote);
}

}
