#include "alerts/signal/pane/SignalModeData.h"
#include "libs/files/AttrSet.h"
#include "services/tests/World.h"

namespace {

CSignalModeData Loaded(const CString& attributes)
{
    XmlDocument document;
    EXPECT_TRUE(document.LoadText("<Mode " + attributes + "/>"));
    CSignalModeData settings;
    settings.SetInit(1);
    EXPECT_EQ(settings.Load(CXmlAttrSet::Create(document, FALSE).get(), 116), 1);
    return settings;
}

CString ReadBack(CSignalModeData& settings, const char* key)
{
    XmlDocument document;
    EXPECT_EQ(settings.Save(CXmlAttrSet::Create(document.CreateRoot("Mode"), TRUE).get(), 116), 1);
    return document.GetRoot().GetAttribute(key);
}

}

TEST(SignalModeData, EveryStoredValueSurvivesLoadingCopyingAndSaving)
{
    const std::pair<const char*, const char*> stored[] = { { "AlertID", "AL000001.TW,AL000003.TW,AL000134.TW," },
        { "AlertSelectID", "AL000001.TW,AL000002.TW,AL000003.TW," }, { "ExchID", "1,7" }, { "TSE", "0" },
        { "OTC", "1" }, { "HKSTOCK", "1" }, { "SHSHENZHEN", "1" }, { "FilterByExch", "1" }, { "FilterByTWCPrice", "1" },
        { "TWCPrice", "1050" }, { "FilterByShanghaiBAvgVol", "1" }, { "ShanghaiBAvgVol", "70" }, { "Type", "2" },
        { "Speed", "3" }, { "ShowTab", "0" }, { "Rotate", "1" }, { "CycleTime", "9" }, { "SymbolList", "1" },
        { "WatchListID", "2,TSE,Cement" }, { "AllFieldSort", "0,1,6,2,3,4,5,7" }, { "SelectField", "6,4" },
        { "ColumnWidth", "60,70,80,10,10,90,10,200" }, { "AL000003.TWColumnWidth", "61,71,81,10,10,91,10,10" },
        { "StartColumn", "2,2,5,2" }, { "ShowDB", "0" }, { "Condition", "1,0,1,250;7,1,0,4" }, { "UseUserList", "1" } };
    CString text;
    for (auto& [key, value] : stored)
        text += CString(FormatText("%s='%s' ", key, value));
    auto loaded = Loaded(text);
    CSignalModeData copy;
    copy.CopyFrom(loaded);
    for (auto& [key, value] : stored)
        EXPECT_EQ(ReadBack(copy, key), value) << key;
}

TEST(SignalModeData, MakesTabsOfAlertsAndConditions)
{
    struct {
        const char *alerts, *conditions, *expected;
        std::size_t tabs;
    } cases[] = {
        { "AL000134.TW,AL000135.TW,AL000001.TW,", "", "AL000001.TW,", 1 },
        { "AL000001.TW,", "1,0,1,5;7,1,1,3", "AL000001.TW,AL000134.TW,AL000058.HK,", 4 },
        { "AL000001.TW,", "1,0,0,5", "AL000001.TW,", 1 },
    };
    for (auto& c : cases) {
        auto settings = Loaded(FormatText("AlertID='%s' ExchID='' Condition='%s'", c.alerts, c.conditions));
        settings.UpdateTabs();
        EXPECT_EQ(ReadBack(settings, "AlertID"), c.expected);
        EXPECT_EQ(settings.ColumnWidth.size(), c.tabs) << c.expected;
        EXPECT_EQ(settings.StartColumn.size(), c.tabs) << c.expected;
    }
}

TEST(SignalModeData, BringsDamagedAndOlderPagesIntoOrder)
{
    auto settings = Loaded("AlertID='AL000001.TW,' ExchID='7,9' SHSHENZHEN='1' AllFieldSort='0,1,2,2,4,5,6,7' "
                           "SelectField='5' Type='9' CycleTime='0' StartColumn='99' ColumnWidth='5,5'");
    settings.Normalize();
    EXPECT_EQ(settings.AllFieldSort, (std::vector { 0, 1, 2, 3, 4, 5, 6, 7 }));
    EXPECT_EQ(settings.SelectField, (std::vector { 2, 3, 4, 5, 6 }));
    EXPECT_TRUE(settings.FilterByExch && settings.HKSTOCK && settings.HKFUTOPT);
    EXPECT_EQ(settings.CycleTime, 3);
    EXPECT_EQ(settings.StartColumn, std::vector { 2 });
    EXPECT_TRUE(settings.ColumnWidth[0].empty());
}
