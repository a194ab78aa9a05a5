/*
 * Checks how the panels of a sector pane share out their width and how one leads to the next.
 * Choosing an industry fills the grid of its parts, and the part selected there decides which
 * companies the other grid lists. The selected symbols are also stored in the settings, separately
 * for each panel. The fixture opens one pane with the panels switched on and makes it large enough
 * to hold them.
 */
#include "libs/market/Fields.h"
#include "libs/quotes/RwObj.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/sector/SectorIdxInfo.h"
#include "panes/sector/SectorPaneWnd.h"
#include "platform/testing/drawn.h"

// Spare room is split evenly and the last column shown takes the remainder: 110 for a need of 100
// gives 3 to each and 1 more to the last. With 90 the last column goes, and the 10 then left over
// are split in two.
TEST(FitPanelColumns, FillsTheRoomAndDropsTheLast)
{
    struct {
        std::vector<int> needs;
        int room;
        std::vector<int> widths;
    } cases[] = {
        { { 50, 30, 20 }, 100, { 50, 30, 20 } },
        { { 50, 30, 20 }, 110, { 53, 33, 24 } },
        { { 50, 30, 20 }, 90, { 55, 35, 0 } },
        { { 50, 30, 20 }, 40, { 50, 30, 0 } }, // two at least
        { {}, 40, {} },
    };
    for (auto& each : cases)
        EXPECT_EQ(FitPanelColumns(each.needs, each.room), each.widths) << each.room;
}

namespace {

struct SectorPanels : testing::Test, PageWorld {
    SectorPanels()
    {
        RwConnect(RwRealTime);
        constexpr const char* Settings
            = "GroupID='' GroupIdx='1' GroupSubIdx='1,1' CycleMode='0' ShowIdxInfo='1' ShowScatter='1' FITabType='1'";
        EXPECT_TRUE(Show({ { { Tab(ModeSector, Settings, 0) } } }));
        pane = Pane<CSectorPaneWnd>();
        pane->GetParent()->MoveWindow(0, 0, 1000, 700);
    }

    template <class Panel> Panel& Find()
    {
        for (auto* child = pane->GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
            // Compares the exact class, so a panel derived from the wanted one isn't taken for it.
            if (child->GetRuntimeClass() == RUNTIME_CLASS(Panel))
                return static_cast<Panel&>(*child);
        }
        throw std::runtime_error("no such panel");
    }
    CSectorIdxInfoGrid& GridOf(CWnd& panel) { return static_cast<CSectorIdxInfoGrid&>(*panel.GetDlgItem(8889)); }
    CString Selected(CSectorModeData::Part part) { return pane->GetSettings()->GetActiveSymbolID(part); }

    CSectorPaneWnd* pane = nullptr;
};

}

TEST_F(SectorPanels, LeadFromAnIndustryToItsCompanies)
{
    auto& parts = Find<CSectorIdxInfoFI>();
    auto& companies = Find<CSectorIdxInfo>();
    pane->ChooseGroup(12);
    auto& grid = GridOf(parts);
    ASSERT_EQ(grid.GetRowCount(), 3);
    CStockKey* industry = pane->GetGroupKey(12);
    double sum = 0;
    // Walks down the grid by its selection. The last row is selected afterwards, so VK_UP below
    // has a row to go to.
    for (auto* key = parts.GetSelectedKey(); key; key = grid.SelectNextRow() ? parts.GetSelectedKey() : nullptr)
        sum += key->GetField(market::FieldVolume);
    EXPECT_NEAR(sum, industry->GetField(market::FieldVolume), 3);

    auto before = GridOf(companies).GetSelectedSymbol();
    parts.SendMessage(WM_KEYDOWN, VK_UP);
    EXPECT_EQ(Selected(CSectorModeData::PartFundFlow), grid.GetSelectedSymbol());
    EXPECT_GT(GridOf(companies).GetRowCount(), 1);
    EXPECT_NE(GridOf(companies).GetSelectedSymbol(), before);
    EXPECT_EQ(Selected(CSectorModeData::PartIndexInfo), GridOf(companies).GetSelectedSymbol());
}

TEST_F(SectorPanels, KeepTheOrderByField)
{
    auto& companies = Find<CSectorIdxInfo>();
    auto& grid = GridOf(companies);
    auto clickHeader = [&](int field) {
        for (int column = 0; column < grid.GetColumnCount(); ++column) {
            // Looked up by field, because a field can stand in another column on another page.
            if (grid.GetColumnField(column) == field)
                user.Click(grid, grid.GetColumnRect(column).CenterPoint());
        }
    };
    clickHeader(market::FieldChangeRatio);
    auto order = grid.GetRowOrder();
    companies.SendMessage(WM_KEYDOWN, VK_BACK); // the last page has that field elsewhere
    EXPECT_EQ(pane->GetSettings()->GetCSTabType(), 3);
    EXPECT_EQ(grid.GetSortField(), market::FieldChangeRatio);
    EXPECT_EQ(grid.GetRowOrder(), order);
}
