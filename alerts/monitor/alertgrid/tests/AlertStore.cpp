/*
 * Checks how the store orders, groups, filters, caps and sorts alerts. The fixture's Add builds a
 * hit, and Rows joins the alert names of a view from its first row to its last, so that an
 * expected order is a short string. Each test gets a store of its own, whose lambda supplies the
 * name that a symbol filter can match besides the code.
 */
#include "alerts/monitor/alertgrid/AlertStore.h"

#include <gtest/gtest.h>

namespace {

class AlertStoreTest : public testing::Test {
protected:
    void Add(const char* symbol, const char* name, int direction = 0, double price = -1)
    {
        auto hit = std::make_shared<WVSymbolAlertCenterDataItem>();
        hit->symbol = symbol;
        hit->alertName = name;
        hit->direction = direction;
        hit->price = price;
        store.Add(hit);
    }
    std::string Rows(bool isBySymbol, int tab = AlertsAll)
    {
        std::string text;
        for (int row = 0; row < store.GetRowCount(isBySymbol, tab); ++row)
            text += store.GetRow(isBySymbol, tab, row)->alertName.Std();
        return text;
    }
    AlertStore store { [](auto& symbol) { return CString(symbol == "2330.TW" ? "TW Semi" : "Phone"); } };
};

}

TEST_F(AlertStoreTest, ListsEachAlertAndTheLastOneOfASymbol)
{
    Add("2330.TW", "a", AlertBull);
    Add("2317.TW", "b");
    Add("2330.TW", "c", AlertBear);
    EXPECT_EQ(Rows(false), "cba");
    EXPECT_EQ(Rows(true), "bc");
    EXPECT_EQ(Rows(false, AlertsBull), "a");
    EXPECT_EQ(Rows(true, AlertsBull), "a");
    EXPECT_EQ(Rows(false, AlertsBear), "c");
    EXPECT_FALSE(store.GetRow(false, AlertsAll, 3));
    store.Clear();
    EXPECT_EQ(Rows(false) + Rows(true), "");
}

TEST_F(AlertStoreTest, KeepsTheNewestOfAStormAndTheLastOfEachSymbol)
{
    Add("2317.TW", "first", AlertBull);
    // The loop runs MostAlertHits + 1 times, so with the first and the last hit MostAlertHits + 3
    // arrive. The rows by time stop at the cap and have lost the bull hit, yet its symbol keeps
    // its row.
    for (std::size_t number = 0; number <= MostAlertHits; ++number)
        Add("2330.TW", "storm");
    Add("2454.TW", "last");
    EXPECT_EQ(store.GetRowCount(false, AlertsAll), static_cast<int>(MostAlertHits));
    EXPECT_EQ(store.GetRowCount(false, AlertsBull), 0);
    EXPECT_EQ(store.GetArrivedCount(AlertsAll), static_cast<int>(MostAlertHits) + 3);
    EXPECT_EQ(store.GetRow(false, AlertsAll, 0)->alertName, "last");
    EXPECT_EQ(Rows(true), "firststormlast");
}

TEST_F(AlertStoreTest, FiltersOldAndNewAlerts)
{
    Add("2330.TW", "a");
    Add("2317.TW", "b");
    struct {
        AlertFilter filter;
        const char* byTime;
        const char* bySymbol;
    } cases[] = {
        { { FilterBySymbol, "23" }, "cba", "bc" },
        { { FilterBySymbol, "2330.tw" }, "ca", "c" },
        { { FilterBySymbol, "tw" }, "ca", "c" }, // a name, no market
        { { FilterBySymbol, "phone" }, "b", "b" },
        { { FilterByAlertName, "A" }, "a", "c" }, // the symbol has had it
        { { FilterByAlertName, "" }, "cba", "bc" },
    };
    // The third alert arrives while a filter is in force, so the cases cover hits that were
    // filtered on arrival as well as those that were there before.
    store.SetFilter({ FilterBySymbol, "23" });
    Add("2330.TW", "c");
    for (auto& c : cases) {
        store.SetFilter(c.filter);
        EXPECT_EQ(Rows(false), c.byTime) << c.filter.text;
        EXPECT_EQ(Rows(true), c.bySymbol) << c.filter.text;
    }
}

TEST_F(AlertStoreTest, SortsRowsWithoutAValueToTheEnd)
{
    Add("1", "a", 0, 5);
    Add("2", "b");
    Add("3", "c", 0, 10);
    // The key begins with whether there is a price at all. "b" has the default of -1 and so stays
    // last, both for 10, 5 and for 5, 10.
    auto byPrice = [](auto& hit) { return AlertSortKey { hit->price >= 0, hit->price }; };
    store.SetSorting(byPrice, false);
    EXPECT_EQ(Rows(true), "cab");
    store.SetSorting(byPrice, true);
    EXPECT_EQ(Rows(true), "acb");
    store.SetSorting({}, true);
    EXPECT_EQ(Rows(true), "abc");
}
