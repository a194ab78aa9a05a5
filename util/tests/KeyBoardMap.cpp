#include "util/KeyBoardMap.h"

#include "util/Values.h"

#include <gtest/gtest.h>

namespace {

using Map = CKeyBoardMap;
constexpr int None = -1;

int Find(const Map& map, const CString& code)
{
    int index = None;
    return map.Lookup(code, index) ? index : None;
}

}

TEST(KeyBoardMap, KnowsTheCodesOfItsKindAndStyleOnly)
{
    struct {
        int kind, style;
        const char* code;
        int index;
    } cases[] = {
        { Map::PageView, 1, "*21", 0 },
        { Map::PageView, 0, "*35", None },
        { Map::PageView, 0, "*36", 15 },
        { Map::MainFrame, 0, "*4", 3 },
        { Map::MainFrame, 0, "*4 ", None },
        { Map::KChartPane, 0, "*02", 2 },
        { Map::KChartPane, 0, "*23", None },
        { Map::KChartPane, 1, "/28", 2 },
        { Map::KChartPane, 1, "/02", None },
        { Map::KChartPane, 1, "*00", None },
        { Map::KChartPane, 2, "/00", None },
        { Map::TickPane, 0, "*70", 30 },
        { Map::TickPane, 0, "*76", 35 },
        { Map::TickPane, 0, "*77", None },
        { Map::TickPane, 1, "/87", 44 },
        { Map::TickPane, 2, "/999", 999 },
        { Map::BidAskPane, 1, "*79", 1 },
        { 7, 0, "*79", None },
    };
    Map map;
    for (auto& c : cases) {
        map.Reset(c.kind, c.style);
        EXPECT_EQ(Find(map, c.code), c.index) << c.kind << " " << c.style << " " << c.code;
    }
}

TEST(KeyBoardMap, TheAlertReportHasACodeOnlyInEditionsThatHaveIt)
{
    int before = GetVersionType();
    Map map(Map::PageView);
    SetVersionType(0);
    EXPECT_EQ(Find(map, "*34"), None);
    SetVersionType(1);
    EXPECT_EQ(Find(map, "*34"), 13);
    SetVersionType(before);
}

TEST(KeyBoardMap, LengthensTheShortNumbersOfReports)
{
    Map map(Map::TypedText);
    CString number;
    EXPECT_TRUE(map.TranslateCode("89", number));
    EXPECT_EQ(number, "891");
    EXPECT_FALSE(map.TranslateCode("981", number));
    EXPECT_EQ(number, "");
}
