/*
 * Drives the selector with its two combo boxes in a started World. Lists are chosen by id for
 * different pane modes, then the set of lists is changed underneath, and the selector must keep
 * its choice or offer the new list.
 */
#include "ui/SymbolListSelector.h"

#include "libs/symbols/SymbolListMgr.h"
#include "platform/toolkit/barcontrols/ControlComboBox.h"
#include "services/tests/World.h"
#include "shell/PaneKinds.h"

TEST(SymbolListSelector, OffersWhatThePaneCanShowAndFollowsItsList)
{
    World world;
    ASSERT_TRUE(world.Start());
    CXTPControlComboBox groups, lists;
    SymbolListSelector selector(groups, lists);
    CListID ranking(ListSpecial, "L01,L0102"), cloud(ListCloud, "oryxg01,oryxg0102");
    // An id counts only together with its kind and the mode: the ranking shows in a quote pane but
    // not in a news pane, and its text under ListCloud finds nothing. The selector is the same
    // throughout, so an empty result also proves that the previous name was cleared. ModeOption
    // offers no groups at all.
    struct {
        int mode;
        CListID list;
        const char* shown;
    } cases[] = { { ModeQuote, ranking, "熱門權證" }, { ModeNews, ranking, "" }, { ModeNews, cloud, "雲端自選二" },
        { ModeQuote, CListID(ListCloud, "L01,L0102"), "" }, { ModeOption, cloud, "" } };
    for (auto& c : cases) {
        selector.SelectByListID(c.mode, &c.list);
        EXPECT_EQ(lists.GetEditText(), c.shown) << "case " << &c - cases;
        EXPECT_EQ(groups.GetCount() == 0, c.mode == ModeOption);
    }

    world.hub->GetSymbolListMgr()->SetCloudeList("", "手機自選", "2330.TW");
    CListID own(ListCloud, "ORYXG01,手機自選");
    selector.SelectByListID(ModeQuote, &own);
    EXPECT_EQ(lists.GetCount(), 1);
    EXPECT_EQ(selector.GetSelectedListID(), own);

    selector.SelectByListID(ModeQuote, &ranking);
    selector.SelectGroup(groups.GetCurSel());
    world.hub->GetSymbolListMgr()->AddSymbolList("new", ListUser, "new", "");
    // Reload fills the boxes anew after a list was added, yet the ranking must stay selected.
    selector.Reload();
    EXPECT_EQ(selector.GetSelectedListID(), ranking);
    EXPECT_TRUE(selector.SelectGroup(0) && selector.SelectList(lists.GetCount() - 1));
    EXPECT_EQ(selector.GetSelectedListID(), CListID(ListUser, "new"));
    // One past the last index is refused.
    EXPECT_FALSE(selector.SelectList(lists.GetCount()));
}
