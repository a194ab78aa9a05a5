/*
 * Checks the page rule by which choosing a symbol in one pane fills a second pane with its
 * warrants, or hides that pane when there are none.
 */
#include "pages/pane/PaneMessages.h"
#include "panes/quote/tests/QuoteWorld.h"

namespace {

class WarrantPageTest : public testing::Test, protected QuoteWorld { };

}

TEST_F(WarrantPageTest, ChoosingAnUnderlyingShowsItsWarrantsOrSaysThatThereAreNone)
{
    auto underlyings = QuoteTab({ { "ListID", AddList("標的", "TSE23.TW,2330.TW") } });
    ASSERT_TRUE(Show({ { { underlyings }, "PRIndex='0'" }, { { QuoteTab({}) }, "PRIndex='1'" } }));
    View()->GetPageData()->Rule.Content = "Warrant";
    CString warrants;
    ASSERT_TRUE(CStaticKey().GetExtAttrField("2330.TW", 16, "V1", warrants));

    // The last round proves that the pane comes back; its list stays that of 2330.TW even while it
    // is hidden.
    for (bool hasWarrants : { true, false, true }) {
        SendSymbol(*View(), hasWarrants ? "2330.TW" : "TSE23.TW");
        app.Pump();
        EXPECT_EQ(Pane(1)->IsWindowVisible() != 0, hasWarrants);
        EXPECT_EQ(*Pane(1)->GetCurrentModeData()->GetListID(FALSE), CListID(ListExplicit, warrants));
    }
}
