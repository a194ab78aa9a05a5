/*
 * Checks the conversions between the terminal's values and the broker's codes, without a broker or
 * a service. Each test is a table of inputs and wanted results with one loop over it, so a new
 * case is one more row.
 */
#include "modules/tsOryx/requests/Conversions.h"
#include "modules/tsOryx/requests/XMLParser.h"

#include <gtest/gtest.h>

using namespace oryx;

// Some rows show a rule only in pairs. With 10, 8 and 5, status 10 gives 10 - 8 = 2, while status
// 40 gives the 5 itself. For the net, 10 - 3 = 7 stays 7 with 5 and 6, but 6 and 5 add their
// difference of 1 and give 8. The huge sum expects a fixed ceiling and no overflow.
TEST(Values, SpeaksTheBrokersCodes)
{
    using P = CXMLParser;
    // The conversions run while the table is being built, before the first comparison.
    struct {
        const char* what;
        CString got;
        const char* wanted;
    } cases[] = {
        { "side", P::TradeTypeToCode("4"), "MS" },
        { "no side", P::TradeTypeToCode("7"), "" },
        { "side back", P::CodeToTradeType("OB"), "5" },
        { "condition", P::ConditionToCode("2"), "I" },
        { "no condition", P::ConditionToCode(""), "" },
        { "condition back", P::CodeToCondition(""), "99" },
        { "no market named", P::KindToCode(""), "S" },
        { "session", P::ZeroOneToCode("2"), "999" },
        { "flags", P::YesFlags4("Y", "", "", "y"), "5" },
        { "third flag", P::YesFlags4("", "", "Y", ""), "8" },
        { "working state", P::StateFromStatus("30", "0"), "0" },
        { "state with something taken off", P::StateFromStatus("45", "1000"), "2" },
        { "refused state", P::StateFromStatus("91", "0"), "1" },
        { "state of letters", P::StateFromStatus("A1", "5"), "0" },
        { "taken off before it worked", P::SubtractByStatus("10", "8", "5", "10"), "2" },
        { "taken off a working order", P::SubtractByStatus("10", "8", "5", "40"), "5" },
        { "taken off a refused order", P::SubtractByStatus("10", "8", "5", "91"), "0" },
        { "taken off a cancelled order", P::SubtractByStatusFloat("1.5", "0", "0.25", "98"), "1.250000" },
        { "amount", P::Product4("593.1", "1000"), "593100.0000" },
        { "net", P::NetIfNotNegative("10", "3", "5", "6"), "7" },
        { "more net", P::NetIfNotNegative("10", "3", "6", "5"), "8" },
        { "odd shares of an unknown stock", P::SplitBoardUnits("2000", "0", "0", "500", "700", "0", "2330", true),
            "1200" },
        { "huge", P::Sum("9223372036854775807", "9223372036854775807"), "2000000000000000" },
    };
    // EXPECT goes on after a mismatch, so one run reports each wrong row by its label.
    for (auto& c : cases)
        EXPECT_EQ(c.got, c.wanted) << c.what;
}

TEST(Values, SplitsTimes)
{
    // An "x" stands for no value at all, which differs from the empty date of a text that holds
    // only a time.
    struct {
        const char* text;
        bool isWithMs;
        const char* date;
        const char* time;
    } cases[] = {
        { "20260105 091500", false, "20260105", "091500" },
        { "20260105 091500123", false, "20260105", "091500" },
        { "20260105 091500", true, "20260105", "091500.000" },
        { "20260105 091500123", true, "20260105", "091500.123" },
        { "091500123", true, "", "091500.123" },
        { "091500", true, "", "091500" },
        { "2026-01-05", true, "x", "x" },
        { "202601050915001", false, "x", "x" },
        { "", false, "x", "x" },
    };
    for (auto& c : cases) {
        // The flag picks the pair of functions: with milliseconds, 091500123 becomes 091500.123,
        // and without them the last three digits are dropped.
        EXPECT_EQ((c.isWithMs ? ExactDateOf : DateOf)(c.text, {}).value_or("x"), c.date) << c.text;
        EXPECT_EQ((c.isWithMs ? MillisecondsOf : TimeOf)(c.text, {}).value_or("x"), c.time) << c.text;
    }
}
