#include "web/warrants/SearchSettings.h"

#include <gtest/gtest.h>

TEST(WarrantSearch, TakesItsItemsFromThePageRule)
{
    std::vector<SearchItem> expected { { CustomSearchItem, "http://[ZOLT.HTMLSERVER]/a_b?p=0" },
        { StatisticsItem, "[ZOLT.HTMLSERVER]/2" }, { OwnWarrantsItem, "" } };
    EXPECT_EQ(ReadSearchItems("0_http://[ZOLT.HTMLSERVER]/a_b?p=0,1_[ZOLT.HTMLSERVER]/1,,odd,2_[ZOLT.HTMLSERVER]/2,"
                              "7_[ZOLT.HTMLSERVER]/7,3_own"),
        expected);
}

TEST(WarrantSearch, EachPageKeepsItsOwnFilter)
{
    auto filters = SetSearchFilter(SetSearchFilter("", "a?p=1", "one"), "b?p=10", "ten");
    EXPECT_EQ(filters, "p=1?one;p=10?ten");
    filters = SetSearchFilter(filters, "a?p=1", "why?");
    EXPECT_EQ(GetSearchFilter(filters, "a?p=1"), "why?");
    EXPECT_EQ(GetSearchFilter(filters, "b?p=10"), "ten");
    EXPECT_EQ(GetSearchFilter(filters, "c?p=2"), "");
    EXPECT_EQ(SetSearchFilter(filters, "a?p=1", "x;p=10?y"), filters);
}
