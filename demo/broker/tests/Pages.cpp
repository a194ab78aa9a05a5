/*
 * Drives the broker's pages through a logged-in client, with prices set by hand and the server's
 * own clock, so that fees, taxes, gains and balances can be worked out to the dollar. A test
 * places an order, advances the server until it can be filled or settled, and compares what
 * several pages say with each other and with the server's books. One test asks each listed page in
 * turn to see that it answers a sound document.
 */
#include "demo/broker/Pages.h"

#include "demo/broker/Certificates.h"
#include "demo/broker/tests/Client.h"

#include <gtest/gtest.h>

using namespace broker;

namespace {

constexpr const char* Stocks = "9800-0000017";
constexpr const char* Futures = "9801-0000033";
constexpr const char* HongKong = "9802-0000041";

class PagesTest : public testing::Test {
protected:
    // Prices are set before the login and the orders. The figures in the tests rest on them, such
    // as the 50 points between the two futures months.
    void SetUp() override
    {
        server.SetPrice("2330", 580);
        server.SetPrice("FITX01", 17850);
        server.SetPrice("FITX02", 17800);
        server.SetPrice("0700", 310);
        ASSERT_EQ(client.LogIn("K200000001").Error(), "");
    }

    // The server stands before the client, which is built from it: members are made in this order
    // and destroyed in the reverse one.
    TestBroker server;
    Client client { server };
};

// Builds the fields of a futures order. A second code turns the kind from "0" into "3", a spread;
// other kinds are set by the caller in field 1. An offset of "1" closes a position, and the
// default of "2" leaves that to the broker.
std::vector<std::string> FuturesOrder(const char* side, const char* code, const char* quantity, const char* price,
    const char* offset = "2", const char* code2 = "", const char* side2 = "")
{
    return { "20260105", code2[0] ? "3" : "0", code, side, "0", price, quantity, offset, "R", code2, side2, "5", "" };
}

}

TEST_F(PagesTest, ClosesFuturesPositionsAndPaysTheGain)
{
    EXPECT_EQ(server.Holding(Futures, "FITX01"), 2) << "bought at 17620";
    Decimal cash = server.Cash(Futures);
    EXPECT_EQ(client.Ask("efOrder", Futures, FuturesOrder("S", "FITX01", "3", "17850", "1")).Get("Code"), "E120")
        << "more than there is";
    EXPECT_EQ(client.Ask("efOrder", Futures, FuturesOrder("S", "FITX01", "2", "17850", "1")).Get("Code"), "");
    server.Advance(5000);
    EXPECT_EQ(server.Holding(Futures, "FITX01"), 0);
    // 230 points at 200 dollars a point for two lots make 92000. The cash must rise by a little
    // less than that.
    Decimal gain = (17850 - 17620) * 200 * 2;
    EXPECT_LT(server.Cash(Futures), cash + gain);
    EXPECT_GT(server.Cash(Futures), cash + gain - 500) << "fees and taxes";
    Answer closed = client.Ask("efClosedPosition", Futures);
    ASSERT_EQ(closed.Rows().size(), 2u);
    EXPECT_STREQ(closed.Rows()[0].child("Detail").child("Subrow").attribute("OrgPrice").value(), "17620");
    auto valueOf = [&](const char* name) { return Decimal::Parse(closed.Get(name)); };
    // The gain of a row is net of charges. There is no quantity in the sum because a row stands
    // for one lot, which is also why closing two lots gives two rows.
    EXPECT_EQ(valueOf("Gain"), (valueOf("AvgPrice") - valueOf("RefPrice")) * 200 - valueOf("Fee") - valueOf("Tax"));

    // Two legs become two positions.
    EXPECT_EQ(
        client.Ask("efOrder", Futures, FuturesOrder("B", "FITX01", "1", "49", "2", "FITX02", "S")).Get("Code"), "");
    server.Advance(2000);
    // The months stand at 17850 and 17800, so a bid of 49 is one short and nothing may be booked
    // for either leg.
    EXPECT_EQ(server.Holding(Futures, "FITX02"), 0) << "costs 50";
    EXPECT_EQ(
        client.Ask("efOrder", Futures, FuturesOrder("B", "FITX01", "1", "50", "2", "FITX02", "S")).Get("Code"), "");
    server.Advance(2000);
    EXPECT_EQ(server.Holding(Futures, "FITX01"), 1);
    // The spread at 50 is filled as a whole: one long and one short position appear together.
    EXPECT_EQ(server.Holding(Futures, "FITX02"), -1);
    EXPECT_EQ(client.Ask("efQueryTrade", Futures).Rows("2").size(), 3u) << "with the short options";
}

TEST_F(PagesTest, ChargesEachLegAndTakesPairsOfOptionsOnlyAtOnce)
{
    constexpr const char *Call = "TXO17800A6", *Higher = "TXO18000A6";
    server.SetPrice(Call, 200);
    server.SetPrice(Higher, 100);
    auto order = FuturesOrder("B", Call, "1", "100", "2", Higher, "S");
    // Kind "2" marks a pair of options. With "R" in field 8 the order is refused, and with "I" the
    // very same order is taken.
    order[1] = "2";
    EXPECT_EQ(client.Ask("efOrder", Futures, order).Get("Code"), "E111");
    order[8] = "I";
    EXPECT_EQ(client.Ask("efOrder", Futures, order).Get("Code"), "");
    server.Advance(2000);
    auto fill = server.Fills(Futures).back();
    // Fee and tax are added up leg by leg. The premiums are 200 * 50 = 10000 and 100 * 50 = 5000,
    // with a tax of 10 and 5. Charging the net price of 100 just once would give too little.
    EXPECT_EQ(std::pair(fill.fee, fill.tax), std::pair(Decimal(25 + 25), Decimal(10 + 5)));
    // The pair costs 100 points at 50 dollars, plus fees of 50 and taxes of 15, so 5065 leave the
    // account.
    EXPECT_EQ(fill.money, -100 * 50 - 65);

    client.Ask("efOrder", Futures, FuturesOrder("B", "FITX01", "1", "50", "2", "FITX02", "S"));
    server.Advance(2000);
    fill = server.Fills(Futures).back();
    // The legs are worth 3570000 and 3560000, close enough for the same tax of 71 on both, while
    // the spread's own price of 50 plays no part in it.
    EXPECT_EQ(std::pair(fill.fee, fill.tax), std::pair(Decimal(50 + 50), Decimal(71 + 71)));
}

TEST_F(PagesTest, WhatASoldOptionIsWorthStaysInTheAccount)
{
    constexpr const char* Call = "TXO17800A6";
    constexpr int Deposit = 45000, Charges = 25 + 10;
    server.SetPrice(Call, 200);
    // F5 of the equity page is what the account has free.
    auto getFree = [&] { return Decimal::Parse(client.Ask("efHisEquity", Futures, { "20260105", "" }).Get("F5")); };
    Decimal free = getFree();
    auto order = FuturesOrder("S", Call, "1", "200");
    order[1] = "1";
    client.Ask("efOrder", Futures, order);
    server.Advance(2000);
    // The premium of 200 * 50 = 10000 comes in, but it must not count as free money, since buying
    // the option back would cost as much. What is free falls by the deposit and the charges in
    // full.
    EXPECT_EQ(getFree(), free - Deposit - Charges);
    server.SetPrice(Call, 300);
    // The holding is negative for a sold option. One short call that rises by 100 points takes
    // away 100 * 50 = 5000.
    EXPECT_EQ(getFree(), free - Deposit - Charges + server.Holding(Futures, Call) * 100 * 50);
}

TEST_F(PagesTest, TradesFractionsAbroadAndTellsTheBankBalanceInSteps)
{
    std::vector<std::string> order { "20260105", "199", "0700", "B", "0", "100.5", "0", "310", "HKD", "0", "", "",
        "R" };
    Answer placed = client.Ask("eHKOrder", HongKong, order);
    ASSERT_EQ(placed.Rows().size(), 1u);
    // Half an hour leads past the opening in Hong Kong at 9:30.
    server.Advance(30 * 60000);
    // The account starts with 800 shares, to which 100.5 are added.
    EXPECT_EQ(server.Holding(HongKong, "0700"), Decimal(900.5));
    EXPECT_EQ(client.Ask("eHKQueryAll", HongKong).Get("Qmatched"), "100.5");

    order[5] = "100", order[9] = "1"; // to be paid in New Taiwan dollars
    auto cash = server.Cash(HongKong);
    EXPECT_EQ(client.Ask("eHKOrder", HongKong, order).Error(), "");
    server.Advance(2000);
    auto fill = server.Fills(HongKong).back();
    // The amount, with the fee on top, is converted at 4.02 and rounded as a whole. 100 shares at
    // 310 make 31000, or 124620 before the fee.
    EXPECT_EQ(fill.money, (-(fill.price * fill.quantity + fill.fee) * Decimal(4.02)).RoundedDown());
    EXPECT_EQ(server.Cash(HongKong), cash + fill.money);
    order[9] = "0";

    order[5] = "1000000";
    EXPECT_EQ(client.Ask("eHKOrder", HongKong, order).Error(), "E123") << "a refused single order is an error reply";

    server.SetPrice("0700", 400);
    // With field 10 set to "1", field 5 is an amount of money and no longer a number of shares.
    // Type 4 has no limit and divides by the market price, 1000 / 400 = 2.5; a limit of 200 gives
    // 1000 / 200 = 5.
    for (auto [type, price, shares] : { std::tuple("4", "0", 2.5), { "0", "200", 5. } }) {
        order[5] = "1000", order[6] = type, order[7] = price, order[10] = "1";
        EXPECT_EQ(client.Ask("eHKOrder", HongKong, order).Error(), "");
        EXPECT_EQ(server.Orders(HongKong).back().current, Decimal(shares)) << "for 1,000 dollars";
    }

    // The balance comes in steps. The first page hands out a cookie, the second answers with the
    // cookie once more and then with the balance, and after that the cookie is spent.
    std::string cookie = client.Post("/hkq/eHKBankBalance.aspx", "u0=9802-0000041").Get("Cookie");
    ASSERT_FALSE(cookie.empty());
    EXPECT_EQ(client.Post("/hkq/eHKBankBalance2.aspx", "p0=0&p1=" + cookie).Get("Cookie"), cookie);
    EXPECT_EQ(client.Post("/hkq/eHKBankBalance2.aspx", "p0=0&p1=" + cookie).Get("Currency"), "HKD");
    EXPECT_EQ(client.Post("/hkq/eHKBankBalance2.aspx", "p0=0&p1=" + cookie).Error(), "E050");
    EXPECT_EQ(client.Post("/hkq/eHKBankBalance2.aspx", "p0=0&p1=9802-0000041").Error(), "E050")
        << "nothing without a cookie";
}

TEST_F(PagesTest, TakesBatchesAndMixedOrdersRowByRow)
{
    // The list begins with the number of rows, and each row names its own account. The third row
    // must fail alone, without taking the two before it along.
    Answer batch = client.Ask("eMultiOrder", "9800-0000017,9800-0000025",
        { "3", "9800-0000017|20260105|0|0|B|2330|1|0|570|5||||0", "9800-0000025|20260105|3|0|S|0050|100|0|130|5||||0",
            "9800-0000058|20260105|0|0|B|2330|1|0|570|5||||0" });
    ASSERT_EQ(batch.Rows().size(), 3u);
    // Joined together, the two codes are empty just when both of them are.
    EXPECT_EQ(batch.Get("Code", 0) + batch.Get("Code", 1), "");
    EXPECT_EQ(batch.Get("ErrCode", 2), "E012") << "somebody else's account";
    EXPECT_EQ(client
                  .Ask("eMultiCancelOrder", Stocks,
                      { "1", "9800-0000017|20260105|0|0|" + batch.Get("OID", 0) + "||2330|B|N" })
                  .Get("State"),
        "60");

    // Rows for stocks and futures travel in one document, with the order's fields as p0, p1 and so
    // on. The escaped quotation mark has to arrive as a plain one in the client's id.
    std::string text
        = R"(<Result><Data id="x" mk="S" orderType="NEW"><Row aid="9800-0000017" p0="20260105" p1="0" p2="0" p3="B" p4="2330" p5="1" p6="0")"
          R"( p7="571" p8="5" p9="a&quot;b"/></Data><Data id="y" mk="F"><Row aid="9801-0000033" p0="20260105" p1="0" p2="FITX01" p3="B" p4="0" p5="17000" p6="1" p7="0" p8="R"/></Data></Result>)";
    Answer mixed = client.Ask("eXMultiOrder", "9800-0000017,9801-0000033", { text });
    ASSERT_EQ(mixed.Rows().size(), 2u);
    EXPECT_EQ(server.Orders().back().symbol, "FITX01");
    EXPECT_EQ(server.Orders(Stocks).back().clientId, "a\"b");
    EXPECT_EQ(client.Ask("eXMultiOrder", Stocks, { "<Result><Data mk='S'><Row aid=''" }).Error(), "E030");
}

TEST_F(PagesTest, TakesSignedOrdersOnlyWithTheOwnersSignature)
{
    const char* account = "9800-0000066";
    client.LogIn("K200000003");
    std::vector<std::string> order { "20260105", "0", "0", "B", "2330", "1", "0", "570", "5", "", "", "", "0", "",
        "R" };
    std::string text = "9800-0000066|20260105|2330|B|1|570|5|20260105091500";
    // Sends the same order each time and varies just the signed text and the signature. Both are
    // encoded for the form, as characters like "|" and "+" would not pass through it unchanged.
    auto send = [&](const std::string& signedText, const std::string& signature) {
        return client
            .Post("/o/eOrder.aspx",
                client.Form(account, order) + "&ca0=K200000003&ca1=" + UrlEncode(signedText)
                    + "&ca2=" + UrlEncode(signature))
            .Error();
    };
    EXPECT_EQ(client.Ask("eOrder", account, order).Error(), "E020");
    std::string signature = SignText(server.Certificate("K200000003"), text);
    // A valid signature by another person's certificate is refused in the same way as one that
    // does not fit the text.
    EXPECT_EQ(send(text, SignText(server.Certificate("K200000001"), text)), "E021");
    EXPECT_EQ(send(text + "0", signature), "E021");
    EXPECT_EQ(send(text, "AAAA"), "E021");
    EXPECT_EQ(send(text, signature), "");
    // The refused attempts must leave no order behind; the accepted one is the only one there.
    EXPECT_EQ(server.Orders().size(), 1u);
}

// Every page answers a sound document and nothing that could pass for real.
TEST_F(PagesTest, AnswersEveryPage)
{
    // Trades and a standing order come first, so that the pages asked below have something to
    // list.
    client.Ask("eOrder", Stocks, { "20260105", "0", "0", "B", "2330", "2", "0", "580", "5", "", "", "", "0", "", "R" });
    client.Ask("eOrder", Stocks, { "20260105", "0", "0", "S", "2317", "2", "4", "", "5", "", "", "", "0", "", "R" });
    client.Ask("eIOrderSet", Stocks, { "20260105", "20260109", "0", "0", "B", "2330", "2" });
    server.Advance(5000);
    int pages = 0;
    for (auto group : { StockPages(), FuturesPages(), HongKongPages(), MoneyPages(), StandingPages(), MixedPages() }) {
        for (auto& page : group) {
            std::string name = page.name;
            // The start of the name decides the account: "ef" for futures, "eHK" for Hong Kong and
            // the stock account for the rest.
            std::string account = name.starts_with("ef") ? Futures : name.starts_with("eHK") ? HongKong : Stocks;
            Answer answer = client.Ask(name, account);
            EXPECT_EQ(answer.status, 200) << name;
            EXPECT_TRUE(answer.isXml) << name;
            EXPECT_EQ(answer.document.child("Result").attribute("ServerTime").value(), server.Now().Text()) << name;
            // A page may well answer with an error, as it is asked without fields, but then its
            // text must carry the mark of a demonstration.
            EXPECT_TRUE(answer.Error().empty() || answer.text.find("示範") != std::string::npos) << name;
            ++pages;
        }
    }
    // Without this count the loop would also pass if the lists of pages were empty.
    EXPECT_GT(pages, 90);
    EXPECT_EQ(client.Ask("eGains", Stocks).Rows().size(), 2u) << "one for each fill of the sale";
    EXPECT_EQ(client.Ask("eIQuery", Stocks).Get("StockID"), "2330");
    EXPECT_EQ(client.Ask("ePositionlist", Stocks).Get("SeqNo").empty(), false);
    EXPECT_EQ(client.Ask("ePositionList", Stocks).Get("CRQty"), "20000")
        << "differs from the other page only by its case";
}

TEST_F(PagesTest, ASaleRealisesTheEstimatedGainInWholeMoney)
{
    server.SetPrice("2317", 183.5);
    // Adds up the gains of the rows for 2317 and leaves other holdings out. Each gain must be a
    // whole number before it enters the sum.
    auto sumGains = [&](const char* page) {
        Decimal sum;
        Answer answer = client.Ask(page, Stocks);
        for (auto& row : answer.Rows()) {
            std::string gain = row.attribute("Benefit").value();
            if (row.attribute("StockID").value() != std::string("2317"))
                continue;
            EXPECT_EQ(gain.find('.'), std::string::npos) << gain;
            sum += Decimal(std::stod(gain));
        }
        return sum.ToDouble();
    };
    // The estimate has to be read before the sale, because the position is gone afterwards.
    double estimate = sumGains("eUnGains");
    // 7 and 23 lots are the whole position. Selling it in two uneven parts shows whether rounding
    // each part drifts away from the estimate.
    for (auto* lots : { "7", "23" })
        client.Ask(
            "eOrder", Stocks, { "20260105", "0", "0", "S", "2317", lots, "4", "", "5", "", "", "", "0", "", "R" });
    server.Advance(5000);
    EXPECT_EQ(sumGains("eUnGains"), 0);
    constexpr double Rounding = 2; // each order has a fee and a tax of its own
    EXPECT_NEAR(sumGains("eGains"), estimate, Rounding);
}

TEST_F(PagesTest, ASaleAbroadRealisesTheEstimatedGainAndIsPaidOnItsDay)
{
    auto valueOf = [](const Answer& answer, const char* name) { return Decimal::Parse(answer.Get(name)); };
    auto bank = [&] { return client.Ask("eHKBankBalance", HongKong); };
    // Estimate and balance are both taken before the sale, to be compared with what the sale
    // realises and what is paid later.
    Decimal estimate = valueOf(client.Ask("eHKRtPosition", HongKong), "Gain"), before = valueOf(bank(), "Balance");
    client.Ask(
        "eHKOrder", HongKong, { "20260105", "199", "0700", "S", "0", "800", "0", "310", "HKD", "0", "", "", "R" });
    server.Advance(30 * 60000);
    ASSERT_EQ(server.Holding(HongKong, "0700"), 0);
    EXPECT_EQ(valueOf(client.Ask("eHKOverSeasIncome", HongKong, { "20260105", "20260105" }), "Gains"), estimate);
    Answer statement = client.Ask("eHKTrans", HongKong, { "20260105", "20260105" });
    ASSERT_EQ(statement.Rows().size(), 1u) << "of that day alone";
    // The 800 shares bring 248000 at 310, and the statement shows that sum less the fee.
    EXPECT_EQ(valueOf(statement, "Net"), Decimal(310 * 800) - valueOf(statement, "Fee"));
    EXPECT_EQ(valueOf(bank(), "Balance"), before);
    EXPECT_EQ(valueOf(bank(), "WithdrawAmt"), before) << "not what is still to come";
    // The money reaches the bank only after the settlement days, and then exactly the statement's
    // net sum.
    server.Advance(SettlementDays * DayMs);
    EXPECT_EQ(valueOf(bank(), "Balance"), before + valueOf(statement, "Net"));
}

TEST_F(PagesTest, APurchaseAbroadThatIsPaidAtHomeStandsAmongThatMoney)
{
    Decimal before = server.Cash(HongKong, "TWD");
    // Field 9 is "1", so this purchase in Hong Kong is paid in New Taiwan dollars.
    client.Ask(
        "eHKOrder", HongKong, { "20260105", "199", "0700", "B", "0", "100", "0", "330", "HKD", "1", "", "", "R" });
    server.Advance(30 * 60000);
    Answer statement = client.Ask("eHKTrans", HongKong, { "20260105", "20260105" });
    // The sum must stand in the column for New Taiwan dollars, and the one for the foreign
    // currency stays empty, or the purchase would be counted twice.
    EXPECT_EQ(statement.Get("Net"), "");
    EXPECT_LT(Decimal::Parse(statement.Get("TWDNet")), 0);
    EXPECT_EQ(Decimal::Parse(statement.Get("TWDNet")), server.Cash(HongKong, "TWD") - before);
}

TEST_F(PagesTest, AnOfferIsSubscribedAgainOnceLotsAreDrawn)
{
    auto ask = [&](const char* page) { return client.Ask(page, Stocks, { "6901" }).Error(); };
    EXPECT_EQ(ask("eOrderUnderwriting"), "");
    // One row for each day from the 5th on. The subscription can be cancelled on the first two
    // days, stands through the third, is drawn without success by the fourth, and on the fifth the
    // offer is open again.
    struct {
        const char *status, *canCancel, *errorOfAnother;
    } days[] = { { "已申購", "Y", "E060" }, { "已申購", "Y", "E060" }, { "已申購", "N", "E060" },
        { "未中籤", "N", "E060" }, { "可申購", "N", "" } };
    for (auto& day : days) {
        Answer offers = client.Ask("eQueryUnderwriting", Stocks);
        EXPECT_EQ(offers.Get("Status"), day.status);
        EXPECT_EQ(offers.Get("CanCancel"), day.canCancel);
        // Compares two truths: the drawing date is the 8th for as long as a second subscription is
        // refused, and another one once it is allowed.
        EXPECT_EQ(offers.Get("Date4") == "20260108", *day.errorOfAnother != 0) << "that of its own day";
        EXPECT_EQ(ask("eOrderUnderwriting"), day.errorOfAnother);
        server.Advance(DayMs);
    }
}

TEST_F(PagesTest, PaysOutOnlyWhatIsThere)
{
    Decimal cash = server.Cash(Futures);
    EXPECT_EQ(client.Ask("efWithdrawApply", Futures, { "TWD", "99999999", "900", "1" }).Error(), "E123");
    std::string id = client.Ask("efWithdrawApply", Futures, { "TWD", "100000", "900", "1" }).Get("OID");
    // The money leaves the account with the application itself, so that it cannot be spent in the
    // meantime.
    EXPECT_EQ(server.Cash(Futures), cash - 100000);
    EXPECT_EQ(client.Ask("efWithdrawCancel", Futures, { id }).Error(), "");
    // A second cancellation is refused; otherwise the sum would be paid back twice.
    EXPECT_EQ(client.Ask("efWithdrawCancel", Futures, { id }).Error(), "E063");
    EXPECT_EQ(server.Cash(Futures), cash);
}

TEST_F(PagesTest, AllBooksTellTheSameOfAnOrderOnCredit)
{
    // The last row of the bank's page holds the present balance.
    auto bankBalance
        = [&] { return Decimal::Parse(client.Ask("eBankBalance", Stocks).Rows().back().attribute("Amount").value()); };
    Decimal unsettled = bankBalance();
    // "0" is a purchase in cash, "5" one on borrowed money and "6" a sale on credit.
    for (const char* kind : { "0", "5", "6" }) {
        SCOPED_TRACE(kind);
        Decimal cash = server.Cash(Stocks);
        // Reads the settlement from three places, row by row, as sums of sales and purchases, and
        // as the amount to pay, and insists that they agree.
        auto sumSettlements = [&] {
            Decimal sum;
            Answer each = client.Ask("eTransMoney", Stocks, { "1" });
            for (auto& row : each.Rows())
                sum += Decimal::Parse(row.attribute("Net").value());
            Answer sums = client.Ask("eTransMoney", Stocks, { "0" });
            EXPECT_EQ(Decimal::Parse(sums.Get("SNet")) - Decimal::Parse(sums.Get("BNet")), sum);
            EXPECT_EQ(Decimal::Parse(client.Ask("ePayMoney", Stocks).Get("NetPay")), sum);
            return sum;
        };
        Decimal settled = sumSettlements();
        auto credit = Decimal::Parse(client.Ask("eCredit", Stocks).Get("Info1"));
        const char* side = kind[0] == '6' ? "S" : "B";
        EXPECT_EQ(client
                      .Ask("eOrder", Stocks,
                          { "20260105", "0", kind, side, "2330", "2", "0", "580", "5", "", "", "", "0", "", "R" })
                      .Get("Code"),
            "");
        server.Advance(10000);
        ASSERT_EQ(server.Orders(Stocks).back().state, State::Filled);
        // Whatever the kind of order, the cash must move by as much as the settlements do.
        EXPECT_EQ(server.Cash(Stocks) - cash, sumSettlements() - settled);
        // Six tenths of a purchase on credit are lent: 580 * 2000 is 1160000, of which 696000 come
        // off the credit line. The other two kinds leave that line alone.
        Decimal lent = kind[0] == '5' ? 580 * 2000 * 6 / 10 : 0;
        EXPECT_EQ(credit - Decimal::Parse(client.Ask("eCredit", Stocks).Get("Info1")), lent);
    }
    // One row for each order, however often it was filled.
    Answer sums = client.Ask("eMatchSum", Stocks, { "20260105", "20260105" });
    ASSERT_EQ(sums.Rows().size(), 3u);
    EXPECT_EQ(sums.Get("Qmatched"), "2000");
    EXPECT_EQ(sums.Get("Amount"), "1160000");
    Decimal due = Decimal::Parse(client.Ask("ePayMoney", Stocks).Get("NetPay"));
    // The balance is checked before each step, so it has to stay the same up to the last
    // settlement day and change just with the final advance.
    for (int day = 0; day < SettlementDays; ++day) {
        EXPECT_EQ(bankBalance(), unsettled) << "the trades are paid later";
        server.Advance(DayMs);
    }
    EXPECT_EQ(bankBalance(), server.Cash(Stocks));
    Answer bank = client.Ask("eBankBalance", Stocks);
    // The row before the last is the payment. The amount due is negative for money owed, so the
    // withdrawal is its opposite.
    EXPECT_EQ(Decimal::Parse(bank.Get("Withdraw", bank.Rows().size() - 2)), -due) << "in one sum";
}

TEST_F(PagesTest, WhatAFuturesAccountHasFreeCanBeOrderedOrWithdrawn)
{
    auto equity
        = [&](const char* first, const char* last) { return client.Ask("efHisEquity", Futures, { first, last }); };
    auto valueOf = [](const Answer& answer, const char* name, std::size_t row = 0) {
        return Decimal::Parse(answer.Get(name, row));
    };
    // The limit of 17000 is far below the price of 17850, so the order stays open and ties up
    // money, which F9 shows.
    client.Ask("efOrder", Futures, FuturesOrder("B", "FITX01", "3", "17000", "0"));
    Answer today = equity("20260105", "20260105");
    EXPECT_GT(valueOf(today, "F9"), 0);
    EXPECT_EQ(valueOf(today, "F5"), valueOf(today, "F3") - valueOf(today, "F4") - valueOf(today, "F9"));
    // One dollar more than F5 must be refused and exactly F5 be paid, which pins the limit from
    // both sides.
    std::string more = (valueOf(today, "F5") + 1).ToText();
    EXPECT_EQ(client.Ask("efWithdrawApply", Futures, { "TWD", more, "900", "1" }).Error(), "E123");
    EXPECT_EQ(client.Ask("efWithdrawApply", Futures, { "TWD", today.Get("F5"), "900", "1" }).Error(), "");
    EXPECT_EQ(valueOf(equity("20260105", ""), "F5"), 0);

    // Each day keeps its own figures, whatever is traded later.
    server.Advance(DayMs);
    // Monday's row is kept before anything is traded on Tuesday, to see later that it has not
    // changed.
    Answer monday = equity("20260105", "20260105");
    client.Ask("efOrder", Futures, FuturesOrder("S", "FITX01", "2", "17850", "1"));
    server.Advance(5000);
    ASSERT_EQ(server.Holding(Futures, "FITX01"), 0);
    Answer both = equity("20260105", "20260106");
    ASSERT_EQ(both.Rows().size(), 2u);
    // The rows run from the newest day back, so Monday is row 1 here and Tuesday row 0.
    for (auto* name : { "F1", "F2", "F3", "F4", "F5", "F6" })
        EXPECT_EQ(both.Get(name, 1), monday.Get(name)) << name;
    EXPECT_EQ(valueOf(both, "F1"), server.Cash(Futures));
    EXPECT_GT(equity("20251201", "").Rows().size(), 5u);
}
