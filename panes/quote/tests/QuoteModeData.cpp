/*
 * Feeds the settings of a quote pane from XML attributes and checks what comes out after loading,
 * copying, repairing and saving, with no window involved. A test writes its attributes as plain
 * text, Load or Loaded turns them into a settings object, and Saved writes an object into a fresh
 * document whose root can be compared. Repairs are expected after Normalize, so tests of them call
 * it before they read. Cases that need symbol lists, column sets or a default font use the
 * fixture; the others have a suite name of their own, because googletest refuses TEST and TEST_F
 * in one suite.
 */
#include "panes/quote/QuoteModeData.h"

#include "libs/files/AttrSet.h"
#include "libs/symbols/SymbolListMgr.h"
#include "services/tests/World.h"

namespace {

// Column and CycleTime are not in here: Loaded adds them, and the test of a damaged element relies
// on loading failing without them. The space at the end lets a caller append the next attribute
// directly.
constexpr const char* Required = R"(ShowTitle="1" LockSymbol="0" CycleMode="0" SortColumn="-1" Ascending="0" )";

// The text goes into the element unchanged, so callers supply the quotes and the spaces between
// attributes. The answer is 1 for an element that could be read and 0 for a damaged one.
int Load(CQuoteModeData& settings, const CString& attributes)
{
    XmlDocument document;
    EXPECT_TRUE(document.LoadText("<Mode " + attributes + "/>"));
    settings.SetInit(1);
    return settings.Load(CXmlAttrSet::Create(document, FALSE).get(), 116);
}

// The attributes passed in must not repeat one of Required, nor Column or CycleTime: XML forbids
// the same attribute twice, and the document would not parse.
CQuoteModeData Loaded(const CString& attributes)
{
    CQuoteModeData settings;
    EXPECT_EQ(Load(settings, CString(Required) + R"(Column="1" CycleTime="3" )" + attributes), 1);
    return settings;
}

// Writes under a root created here, so an attribute found in the result can only come from this
// Save.
XmlDocument Saved(CQuoteModeData& settings)
{
    XmlDocument document;
    EXPECT_EQ(settings.Save(CXmlAttrSet::Create(document.CreateRoot("Mode"), TRUE).get(), 116), 1);
    return document;
}

class QuoteModeDataTest : public testing::Test {
protected:
    QuoteModeDataTest() { EXPECT_TRUE(world.Start()); }
    CString SymbolsOf(const CString& list)
    {
        CString symbols;
        world.hub->GetSymbolListMgr()->GetSymoblIDList(list, symbols);
        return symbols;
    }
    World world;
};

}

TEST(QuoteModeData, EveryStoredValueSurvivesLoadingCopyingAndSaving)
{
    // A comma closes each entry of GroupID, which keeps empty ones countable: ",TSE,," holds an
    // empty one, TSE and another empty one, to match the three types in "1,2,6".
    const std::pair<const char*, const char*> stored[]
        = { { "FontSize", "20" }, { "TextFontFace", "標楷體" }, { "DigitFontFace", "Arial" },
              { "ListID", "2,TSE,Cement" }, { "TitleListID", "USR0001" }, { "ActiveSymbolID", "2330.TW" },
              { "ShowTitle", "0" }, { "ShowSubTitle", "0" }, { "SubTitleCnt", "2" }, { "LockSymbol", "1" },
              { "LockGroup", "0" }, { "Row", "2" }, { "Column", "3" }, { "CycleMode", "1" }, { "PartialSort", "0" },
              { "ColumnWidth", "70,80" }, { "SortColumn", "48" }, { "Ascending", "1" }, { "CycleTime", "9" },
              { "SortIdxInList", "1,0" }, { "SortIdx", "0,1" }, { "FirstCol", "4" }, { "ScreenStart", "5" },
              { "GridAlign", "2" }, { "ShowHeader", "0" }, { "ShowUpDownSymbol", "0" }, { "ShowSuttle", "0" },
              { "ShowCursor", "1" }, { "BkCue", "1" }, { "GroupType", "1,2,6" }, { "GroupID", ",TSE,," },
              { "SelectedGroup", "0,2" }, { "UseUserFont", "1" }, { "UseUserList", "1" }, { "UseUserSymbol", "1" },
              { "CheckedAlertID", "A," }, { "SelectAlertID", "A,B," }, { "AlertCondition", "1,0,1,10,20;7,1,0,15" },
              { "ShowMessageField", "1" }, { "ShowType", "2" }, { "BaseSymbol", "2330.TW" }, { "BasePrice", "600" },
              { "Volatility", "30" }, { "HoldDays", "5" }, { "WrtChartType", "1" }, { "WrtActiveID", "03001.TW" } };
    CString attributes;
    for (auto [key, value] : stored)
        attributes.AppendFormat("%s=\"%s\" ", key, value);

    CQuoteModeData loaded, copy;
    ASSERT_EQ(Load(loaded, attributes), 1);
    ASSERT_EQ(Load(loaded, attributes), 1); // nothing doubles
    copy.CopyFrom(loaded);
    auto saved = Saved(copy);
    // The comparison is with the copy's output, so a value that is lost in loading, in CopyFrom or
    // in saving fails here under its own key.
    for (auto [key, value] : stored)
        EXPECT_EQ(saved.GetRoot().GetAttribute(key), value) << key;
}

TEST(QuoteModeData, SavesOnlyWhatWasSet)
{
    CQuoteModeData settings;
    settings.SetFontSize(20);
    settings.SetAutoColumnWidth(1);
    // A condition with nothing but a market counts as unset, like the automatic widths above it:
    // neither may leave an attribute behind.
    settings.SetAlertConditions({ { .market = 1 } });
    auto saved = Saved(settings);
    for (auto* key : { "FontSize", "ListID", "ColumnWidth", "BkCue", "BaseSymbol", "UseUserFont", "AlertCondition" })
        EXPECT_FALSE(saved.GetRoot().HasAttribute(key)) << key;
}

TEST_F(QuoteModeDataTest, WhoHasNoFontOfHisOwnFollowsADefaultThatChangedSince)
{
    // Size 0 stands for no font of one's own. Normalize runs while the default is 16; if that 16
    // were saved as the pane's own size, the second load would give 16 and not the new default of
    // 20. Size 24 has to come back as 24 whatever the default is.
    for (int size : { 0, 24 }) {
        world.parameters.DefaultFont = 16;
        CQuoteModeData settings, later;
        settings.SetInit(1);
        settings.SetFontSize(size);
        settings.Normalize();
        auto saved = Saved(settings);
        world.parameters.DefaultFont = 20;
        later.SetInit(1);
        later.Load(CXmlAttrSet::Create(saved, FALSE).get(), 116);
        later.Normalize();
        EXPECT_EQ(later.GetFontSize(), size ? size : 20);
    }
}

TEST(QuoteModeData, ADamagedElementFailsAndKeepsWhatCameBefore)
{
    // The empty damage leaves out Column and CycleTime altogether, the other one has a Column that
    // isn't a number. Both must give 0, yet the list that was read stays in the settings.
    for (auto* damage : { "", R"(Column="two" CycleTime="3")" }) {
        CQuoteModeData settings;
        EXPECT_EQ(Load(settings, CString(Required) + R"(ListID="1,Mine" )" + damage), 0) << damage;
        EXPECT_EQ(settings.GetStoredListID(), CListID(ListUser, "Mine"));
    }
}

TEST(QuoteModeData, AbsurdValuesComeIntoRange)
{
    CQuoteModeData settings;
    Load(settings,
        CString(Required) + R"(FontSize="90000" Row="-4" Column="2000000" CycleTime="0" ScreenStart="-9" )"
            + R"(ColumnWidth="50,2000000000" GroupID="a,b," GroupType="2" SelectedGroup="0,1,7")");
    settings.Normalize();
    EXPECT_EQ(settings.GetFontSize(), 96);
    EXPECT_EQ(settings.GetRow(), 1);
    EXPECT_EQ(settings.GetColumn(), 5);
    EXPECT_EQ(settings.GetCycleTime(), 3);
    EXPECT_EQ(settings.GetScreenStart(), 0);
    // One width out of range discards the whole set, the sound 50 included, because widths belong
    // to columns by position.
    EXPECT_EQ(settings.GetColumnWidthCount(), 0);
    // Two group IDs meet a single type, so the second ID is dropped. One group is left, and of the
    // selected indexes 0, 1 and 7 only 0 still points to something.
    EXPECT_EQ(settings.GetGroupIDs().size(), 1u);
    EXPECT_EQ(settings.GetSelectedGroups(), std::vector<UINT> { 0 });
}

TEST(QuoteModeData, TakesListAndColumnSetFromAnAddress)
{
    // An address reads symbol|list;column set, and each part may be absent. What is absent leaves
    // the stored value alone: ";_Wide" changes the columns and keeps the list "1,Old".
    struct {
        const char* parameter;
        const char* list;
        const char* titleId;
    } cases[] = {
        { "2330.TW|2,TSE,Cement;_Wide", "2,TSE,Cement", "_Wide" },
        { "|1,Mine", "1,Mine", "Old" },
        { "2330.TW", "1,Old", "Old" },
        { ";_Wide", "1,Old", "_Wide" },
    };
    for (auto& c : cases) {
        auto settings = Loaded(R"(ListID="1,Old" TitleListID="Old")");
        settings.ApplyParam(c.parameter, FALSE);
        EXPECT_EQ(settings.GetStoredListID().ToString(), c.list) << c.parameter;
        EXPECT_EQ(settings.GetTitleListID(), c.titleId) << c.parameter;
        settings.SwapAddressed(); // a delivered page is saved with its own
        EXPECT_EQ(settings.GetTitleListID(), "Old") << c.parameter;
        settings.SwapAddressed();
        EXPECT_EQ(settings.GetTitleListID(), c.titleId) << c.parameter;
        // A choice made after the address replaces it for good: the next swap must not bring "Old"
        // back.
        settings.SetTitleListID("Chosen");
        settings.SwapAddressed();
        EXPECT_EQ(settings.GetTitleListID(), "Chosen") << c.parameter;
    }
}

// The flags read the other way round than their names suggest: with UseUserFont, UseUserList and
// UseUserSymbol at 1 the page's own font, list and symbol stay, and without them they are emptied
// for the user's to take their place.
TEST(QuoteModeData, ADeliveredPageKeepsOnlyWhatItPrescribes)
{
    CString own = R"(FontSize="20" ListID="2,TSE,Cement" ActiveSymbolID="1101.TW" ColumnWidth="70" )", symbol;
    auto open = Loaded(own + R"(TitleListID="USR_1")");
    open.ApplyUserOptions();
    EXPECT_EQ(open.GetFontSize(), 0);
    EXPECT_EQ(open.GetStoredListID(), CListID(ListUser, ""));
    EXPECT_FALSE(open.GetActiveSymbol(symbol));
    EXPECT_EQ(open.GetTitleListID(), "");

    auto fixed = Loaded(own + R"(TitleListID="_Wide" UseUserFont="1" UseUserList="1" UseUserSymbol="1")");
    fixed.ApplyUserOptions();
    EXPECT_EQ(fixed.GetFontSize(), 20);
    EXPECT_EQ(fixed.GetStoredListID().GetType(), ListGroup);
    EXPECT_TRUE(fixed.GetActiveSymbol(symbol));
    EXPECT_EQ(fixed.GetTitleListID(), "_Wide");
    // Widths go even when all three flags are set.
    EXPECT_EQ(fixed.GetColumnWidthCount(), 0);
}

// The third number of a condition switches it on. The first two are on and get a signal each; the
// third is off, so its index is -1. Of the IDs checked before, "Own" stays in front while
// AL000134.TW disappears.
TEST(QuoteModeData, EnabledThresholdsBecomeTheirBuiltInSignals)
{
    auto settings = Loaded(R"(CheckedAlertID="AL000134.TW,Own," AlertCondition="8,0,1,1000;7,1,1,15;1,0,0,100")");
    settings.RebuildCheckedAlertIDs();
    EXPECT_EQ(settings.GetCheckedAlertIDs(), (std::vector<CString> { "Own", "AL000058.HK", "AL000064.SH" }));
    // The index points into the list of checked IDs, which is not in the order of the conditions:
    // the first condition has its signal at place 2.
    EXPECT_EQ(settings.GetAlertConditions()[0].alertIndex, 2);
    EXPECT_EQ(settings.GetAlertConditions()[2].alertIndex, -1);
}

TEST_F(QuoteModeDataTest, NormalizingReplacesWhatIsGone)
{
    auto settings = Loaded(R"(ListID="1,Gone" TitleListID="Gone" ActiveSymbolID="6488.TE")");
    settings.Normalize();
    // Which list steps in is left open; it has to exist and must not be the one that is gone.
    EXPECT_TRUE(world.hub->GetSymbolListMgr()->CheckSymbolListExist(settings.GetStoredListID().GetID()));
    EXPECT_NE(settings.GetStoredListID().GetID(), "Gone");
    EXPECT_TRUE(world.hub->IsTitle(settings.GetTitleListID()));
    CString symbol;
    settings.GetActiveSymbol(symbol);
    EXPECT_EQ(symbol, "6488.TW");

    // With ShowType 2 the ID after "1," is a symbol and not the name of a user's list, so
    // GetListID makes an explicit list of it.
    auto warrants = Loaded(R"(ListID="1,03001.TW" ShowType="2")");
    EXPECT_EQ(*warrants.GetListID(TRUE), CListID(ListExplicit, "03001.TW"));
}

TEST_F(QuoteModeDataTest, AListThatCameWithThePageIsKeptButNeverReplacesTheUsers)
{
    // The settings are a temporary, but the list outlives them, since Normalize hands the symbols
    // after the bar to the list manager.
    Loaded(R"(ListID="1,Chips|2330.TW,2454.TW")").Normalize();
    EXPECT_EQ(SymbolsOf("Chips"), "2330.TW,2454.TW");
    // The bare name must find the list stored above, and the same name with other symbols must not
    // overwrite it.
    for (auto* list : { "1,Chips", "1,Chips|1101.TW" }) {
        Loaded(FormatText("ListID=\"%s\"", list)).Normalize();
        EXPECT_EQ(SymbolsOf("Chips"), "2330.TW,2454.TW") << list;
    }
}

TEST_F(QuoteModeDataTest, StoresAnUnknownSymbolOnlyByForce)
{
    // The second case only asks: the answer is TRUE and 1101.TW stays stored. An unknown symbol is
    // refused without force and then leaves the old one in place.
    struct {
        const char* symbol;
        BOOL force, checkOnly, answer;
        const char* stored;
    } cases[] = {
        { "2330.TW", FALSE, FALSE, TRUE, "2330.TW" },
        { "2330.TW", FALSE, TRUE, TRUE, "1101.TW" },
        { "Blank", FALSE, FALSE, FALSE, "1101.TW" },
        { "Blank", TRUE, FALSE, TRUE, "Blank" },
    };
    for (auto& c : cases) {
        auto settings = Loaded(R"(ActiveSymbolID="1101.TW")");
        EXPECT_EQ(settings.SetActiveSymbol(c.symbol, c.force, c.checkOnly), c.answer) << c.symbol;
        CString stored;
        settings.GetActiveSymbol(stored);
        EXPECT_EQ(stored, c.stored);
    }
}
