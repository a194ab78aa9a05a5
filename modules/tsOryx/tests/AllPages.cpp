/*
 * Places a few orders at the demonstration broker, lets it run on, then sends a table of commands
 * and checks what each brings back. A case passes when the outcome is a success, the broker's
 * latest request was for the expected page, the result text holds a given fragment, and the result
 * set has records or none as the table says. The cases share one broker and one day, so the
 * fragments rest on the orders placed first and on what earlier cases did. A changed order or
 * quantity here moves the numbers expected further down.
 */
#include "modules/tsOryx/tests/Trading.h"

// Every page that only asks: it's reached, and its values land where the result has them.
TEST_F(Trading, ReadsEveryPage)
{
    LogInEverywhere();
    // These rows give the later pages something to tell. The first one, 2 lots of 2330 at 590,
    // comes back in equeryall as F6='590' and F7='2000', for a lot here is 1000 shares. The
    // standing orders of commands 28, 54 and 32 come back in the same way through commands 29, 57
    // and 33.
    struct {
        int market;
        int command;
        TSTexts row;
    } acts[] = {
        { Stocks, 1, StockOrder("2330", "1", "2", "590") },
        { Stocks, 1, StockOrder("2317", "2", "1", "100") },
        { Stocks, 28,
            { "20260105", "20260131", "0", "0", "1", "2330", "2", "0", "600", "", "", "", "", "10", "600", "1", "1",
                "60", "TW" } },
        { Stocks, 54, { "20260105", "0", "0", "2", "2330", "3", "0", "600", "5", "", "", "", "0900", "1", "60" } },
        { Futures, 1, FuturesOrder("FITX01", "2", "1", "17500") },
        { Futures, 13, { "TWD", "5000", "900", "1" } },
        { Futures, 32,
            { "20260105", "20260131", "0", "FITX01", "1", "0", "17000", "2", "0", "0", "", "", "10", "17000", "1", "1",
                "60", "TW", "", "" } },
        { HongKong, 1, HKOrder("0700", "1", "100", "400") },
        { HongKong, 1, HKOrder("0700", "2", "200", "300") },
        { HongKong, 15, { "HKD", "700", "900", "1" } },
    };
    // An ASSERT leaves the test at the first failure. If one of these orders were missing, many
    // cases below would fail for that reason alone and hide the cause.
    for (auto& act : acts)
        ASSERT_EQ(Run(act.market, act.command, { act.row }), TSRUN_SUCCESS)
            << act.market << "/" << act.command << result.GetString();
    // The orders need time to be filled before the pages about matches and positions have their
    // values. The ematch case, for example, wants 1000 shares at 589, which makes the 589000.0000
    // beside it.
    broker.Advance(3000);

    // First and last day for the pages that look back. The range ends on the day of the orders
    // above and takes in the whole month before it.
    const TSTexts december { "20251201", "20260105", "" };
    struct {
        int market;
        int command;
        TSTexts row;
        // Compared as a whole with the page the broker noted, so it has neither path nor ending.
        const char* page;
        // A fragment and not the whole answer, so that values which aren't settled beforehand can
        // stay open. Some fragments stop inside an attribute for that reason: F2='- asks only that
        // the value begins with a minus. A fragment that takes in several fields also fixes their
        // order and spacing, so a change in how rows are written shows up here.
        const char* wanted;
        // Whether the command fills the set's records besides writing the text. A case that leaves
        // it out expects none, so a page that begins to make records fails until its row says
        // true.
        bool leavesRecords = false;
    } cases[] = {
        { AccountPages, 9, {}, "ecastatuscheck", "<Info><Data><CA Type=\"0\"" },
        { AccountPages, 10, {}, "eaccountstatushtm", "<![CDATA[<html>" },
        { AccountPages, 11, {}, "equeryaccounthtm", ">9800-0000017</td>" },
        { Stocks, 3, { "" }, "equeryall", "F2='2330' F3='1' F4='0' F5='0' F6='590' F7='2000'", true },
        { Stocks, 4, {}, "ematch", "F2='2330' F3='1' F4='0' F5='589' F6='1000' F7='589000.0000'", true },
        { Stocks, 5, december, "etrans", "F2='2330' F3='3' F4='1' F5='0' F6='12345' F7='551' F8='9692'" },
        { Stocks, 6, {}, "ertposition", "F1='2330' F2='12000' F3='14000' F4='2000' F5='2000'", true },
        { Stocks, 7, {}, "epositionlist", "<Summary F0='10000000' F1='9886000'" },
        { Stocks, 8, december, "equeryhisorder", "F2='2330' F3='1' F4='0' F5='0' F6='551' F7='12345'" },
        { Stocks, 9, december, "ehismatch", "F7='6802095.0000' F8='100137'" },
        { Stocks, 13, {}, "etransmoney", "F0='0' F1='1179000' F2='1680'" },
        { Stocks, 18, {}, "ertposition", "F1='2330' F2='示範積體'  />", true },
        { Stocks, 19, {}, "ebankbalance",
            "F2='20251231' F3='020000' F4='6811787' F5='0' F6='交割款（12/29 成交）' F7='50000000'" },
        { Stocks, 20, {}, "equota", "<Info><Data Limit=" },
        { Stocks, 21, {}, "ecaveator", "<Info><Data/></Info>" },
        { Stocks, 22, {}, "equerytrade", "", true },
        { Stocks, 24, {}, "eungains", "F1='2330' F2='示範積體' F3='0' F4='0' F5='1'" },
        { Stocks, 25, {}, "egainlist", "<Info><Data><Row" },
        { Stocks, 26, {}, "egains", "F2='2317' F3='示範精密' F4='a0002' F5='0' F6='0' F7='2' F8='1000'" },
        { Stocks, 27, {}, "eiavg", "F0='0' F1='' F2=''" },
        { Stocks, 29, {}, "eiquery", "F2='2330' F3='1' F4='0' F5='0' F6='600' F7='2000'", true },
        { Stocks, 33, december, "equeryhisorder", "F8='2330' F9='12345' F10='551'" },
        { Stocks, 36, {}, "etransmoney", "F0='20260105' F1='20260107' F2='20260107' F3='1179000'" },
        { Stocks, 38, {}, "epositionlist", "F2='2330' F3='示範積體' F4='551' F5='12345'" },
        { Stocks, 40, {}, "erttrans", "F2='2330' F3='示範積體' F4='0' F5='0' F6='1' F7='589' F8='1000'" },
        { Stocks, 41, {}, "ebankbalance", "F1='交割款（12/29 成交）' F2='50000000' F3='9800-0000017'" },
        { Stocks, 43, {}, "epositionlist", "F3='2888' F4='示範金控' F5='20000' F6='9.5'" },
        { Stocks, 44, { "1" }, "etransmoney", "F4='0' F5='1' F6='a0001' F7='1000' F8='589'" },
        { Stocks, 45, {}, "epaymoney", "F0='20260105' F1='20260107' F2='-" },
        { Stocks, 49, {}, "ecaveatorgroup", "<Info><Data/></Info>" },
        { Stocks, 50, {}, "equerytrade2", "", true },
        { Stocks, 51, { "9800", "0000017", "02", "a@b" }, "econtactpersonal",
            "F0='9800' F1='0000017' F2='02' F3='a@b'" },
        { Stocks, 52, { "2330" }, "ertquota", "F0='2330' F1='示範積體' F2='2000'" },
        { Stocks, 53, {}, "ematchsum", "F9='2330' F10='示範積體' F11='589.5' F12='2000' F13='589.5' F14='2000'" },
        { Stocks, 57, { "" }, "esaquery", "F9='2' F10='2330' F11='3000'", true },
        { Stocks, 59, {}, "esahisquery", "" },
        { Stocks, 61, {}, "etdate", "F1='0900' F2='1330' F9='20260105' F10='133000'" },
        { Offers, 1, {}, "equeryunderwriting", "F0='6901' F1='示範申購甲'" },
        { Offers, 4, {}, "elistunderwriting", "F3='45' F4='65' F5='1000'" },
        { Offers, 3, { "6901" }, "eorderunderwriting", "申購委託已受理" },
        { Offers, 2, { "6901" }, "ecancelunderwriting", "申購委託已取消" },
        { Futures, 3, {}, "efqueryall", "F5='FITX01' F6='示範台指01' F7='2'", true },
        { Futures, 4, {}, "efmatch", "F2='FITX01' F3='示範台指01' F4='2' F6='", true },
        { Futures, 5, december, "efqueryhisorder",
            "F2='TXO17800A6' F3='示範台指買權17800' F4='2' F5='0' F6='230' F7='3'" },
        { Futures, 6, december, "efhismatch", "F4='1' F5='17620' F6='2'" },
        { Futures, 7, {}, "efposition", "F1='FITX01' F2='示範台指01' F3='1' F4='' F5='' F6='' F7='1' F8='17620'",
            true },
        { Futures, 8, {}, "efequity", "<![CDATA[<html>" },
        { Futures, 9, {}, "efquerywithdraw", "F2='20260105' F3='100000'" },
        { Futures, 12, {}, "efmergetrans", "<![CDATA[<html>" },
        { Futures, 20, {}, "efclosedposition", "<Detail F0='20251208'" },
        { Futures, 22, {}, "efhisequity", "F0='20260105' F1='TWD' F2='" },
        { Futures, 23, {}, "efmarginpress", "" },
        { Futures, 24, {}, "efcovercall", "" },
        { Futures, 25, {}, "efwithdrawamount", "F0='9801-0000033' F1='" },
        { Futures, 26, {}, "efposition", "F1='FITX01' F2='示範台指01' F3='' F4=''  />", true },
        { Futures, 27, {}, "eftrans", "F1='FITX01' F2='2' F3='1' F4='17620'" },
        { Futures, 28, {}, "efqueryhiswithdraw", "" },
        { Futures, 29, {}, "efwithdrawbankaccount",
            "F0='900' F1='9801-0000033-TWD' F2='TWD' F3='模擬交割銀行' F4='9801-0000033'" },
        { Futures, 30, {}, "efquerytrade", "", true },
        { Futures, 33, {}, "efiquery", "F5='FITX01' F6='示範台指01' F7='1'", true },
        { Futures, 35, {}, "efpaybankaccount", "F3='模擬交割銀行' F4='" },
        { Futures, 41, {}, "efquerymargin", "F0='FITX01' F1='示範台指01' F2='184000'" },
        { Futures, 42, {}, "eftrans", "FITX01 B 2 @ 17620" },
        { Futures, 43, {}, "efposition", "F1='FITX01' F2='示範台指01' F3='1'", true },
        { Futures, 49, {}, "efdeposit", "F5='TWD' F6='現金'" },
        { Futures, 51, {}, "efpositionsum", "F1='FITX01' F2='示範台指01' F3='1' F4='2'", true },
        { HongKong, 5, {}, "ehkmatch", "F2='0700' F3='1' F4='0' F5='313.6' F6='100' F7='31360.0000'", true },
        { HongKong, 6, {}, "ehktrans", "F5='0700' F6='1' F7='800' F8='238400'" },
        { HongKong, 7, {}, "ehkrtposition", "F0='0700' F1='800' F2='700.000000'", true },
        { HongKong, 8, december, "ehkqueryhisorder", "F2='0700' F3='1' F4='0' F5='0' F6='298' F7='800'" },
        { HongKong, 9, december, "ehkhismatch", "F5='298' F6='800' F7='238400.0000'" },
        { HongKong, 14, {}, "ehkbankid", "F0='900' F1='模擬交割銀行'" },
        { HongKong, 17, {}, "ehkqueryhiswithdraw", "" },
        { HongKong, 18, {}, "ehkquerywithdraw", "F5='HKD' F6='700'" },
        { HongKong, 24, {}, "ehkqueryall", "F2='0700' F3='1' F4='0' F5='0' F6='400' F7='100'", true },
        { HongKong, 25, {}, "ehkrtposition", "F1='0700' F2='示範網路' F0='HK'  />", true },
        { HongKong, 26, {}, "ehkcurrencyrate", "F2='HKD' F3='100003' F4='4' F5='4.04'" },
        { HongKong, 27, {}, "ehkpaymoney", "F0='20260105' F1='" },
        { HongKong, 28, {}, "ehktrans", "F0='0700' F1='示範網路' F2='HKD' F3='HK' F4='800' F5='298'" },
        { HongKong, 29, {}, "ehktrans2", "F2='0700' F3='示範網路' F4='HKD' F5='1' F6='B'" },
        { HongKong, 30, {}, "ehkpositiondetail", "F1='0700' F2='示範網路'" },
        { HongKong, 31, {}, "ehktransmoney", "F2='20260105' F3='20260107'" },
        { HongKong, 32, {}, "ehkbankbalance", "F0='HKD' F1='4.02' F2='900'" },
        { HongKong, 33, { "", "" }, "ehkoverseasincome", "F1='0700' F2='示範網路'" },
    };
    // The order of the rows counts where a case changes something: among the offers, command 3
    // applies for 6901 and command 2, listed after it, takes the application back.
    for (auto& c : cases) {
        // An empty row in the table still goes out as one row without texts, which isn't the same
        // as sending no rows. The result and the set belong to this call, so they have to be
        // checked before the next one.
        int outcome = Run(c.market, c.command, { c.row });
        // The checks in this loop are EXPECTs, so one broken page doesn't keep the others from
        // being tried.
        EXPECT_EQ(outcome, TSRUN_SUCCESS) << c.page << result.GetString();
        // Looks at the last arrival only. A command that asks for several pages is judged by the
        // one it asks for last.
        EXPECT_EQ(broker.Arrivals().back().page, c.page);
        EXPECT_NE(result.Find(c.wanted), -1) << c.market << "/" << c.command << " " << c.page << result.GetString();
        // Checked in both directions: records that are missing and records nobody expected both
        // fail.
        EXPECT_EQ(!set->Records.empty(), c.leavesRecords) << c.page;
    }
}
