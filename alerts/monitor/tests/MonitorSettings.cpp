/*
 * Tests how the settings of a monitor survive storage, how they cope with odd or missing
 * attributes, and which columns they lead to. Join writes a list as attribute text, with a comma
 * after each entry. Read wraps attributes in an element and loads them, so that a test names only
 * those it is about.
 */
#include "alerts/monitor/MonitorColumns.h"
#include "alerts/monitor/RIRModeData.h"
#include "libs/files/AttrSet.h"

#include <gtest/gtest.h>

namespace {

CString Join(const std::vector<CString>& texts)
{
    return attr_text::Write(texts);
}

int Read(RIRModeData& settings, const char* attributes)
{
    XmlDocument document;
    document.LoadText(std::string("<Mode ") + attributes + "/>");
    auto set = CXmlAttrSet::Create(document, FALSE);
    return settings.Load(set.get(), 116);
}

}

TEST(MonitorSettings, ComeBackFromAPage)
{
    RIRModeData settings;
    settings.SetInit(1);
    settings.UIType = MonitorTrades;
    settings.Type = MonitorTicker;
    settings.Column = 3;
    settings.SetMarqueeSpeed(CMarqueeData::Slow);
    settings.ListID = CListID(ListUser, "mine");
    settings.CheckField = { "3", "2" };
    settings.TriggerSource = { 1 };
    // Widths go by position, so the 0 in the middle has to come back as well.
    settings.ColumnWidth = { 80, 0, 120 };
    settings.ShowHeader = 0;
    settings.FilterProd = 1;

    XmlDocument document;
    document.LoadText("<Mode/>");
    auto set = CXmlAttrSet::Create(document, TRUE);
    ASSERT_TRUE(settings.Save(set.get(), 116));
    // Loading into a second object shows up any attribute that was not saved; the first one would
    // still hold its value.
    RIRModeData loaded;
    ASSERT_TRUE(loaded.Load(set.get(), 116));
    EXPECT_EQ(loaded.UIType, MonitorTrades);
    EXPECT_EQ(loaded.Type, MonitorTicker);
    EXPECT_EQ(loaded.GetColumn(), 3);
    EXPECT_EQ(loaded.GetMarqueeSpeed(), CMarqueeData::Slow);
    EXPECT_EQ(loaded.ListID, settings.ListID);
    EXPECT_EQ(Join(loaded.CheckField), "3,2,");
    EXPECT_EQ(loaded.TriggerSource, settings.TriggerSource);
    EXPECT_EQ(loaded.ColumnWidth, settings.ColumnWidth);
    EXPECT_EQ(loaded.ShowHeader, 0);
    EXPECT_EQ(loaded.FilterProd, 1);
}

TEST(MonitorSettings, TakeOldPages)
{
    RIRModeData settings;
    EXPECT_FALSE(Read(settings, "UIType='0'")); // a page without a speed is damaged
    // Both sources come from a list of empty entries, and the column lists, which are absent here,
    // take their defaults.
    ASSERT_TRUE(Read(settings, "MarqueeData='9' TriggerSource=',,'"));
    EXPECT_EQ(settings.GetMarqueeSpeed(), CMarqueeData::Medium);
    EXPECT_EQ(settings.TriggerSource, (std::vector { 0, 1 }));
    EXPECT_EQ(Join(settings.SelectField), "2,3,4,5,6,7,8,9,11,");
    EXPECT_EQ(settings.AlertSelectField.size(), 18u);
}

TEST(MonitorSettings, KeepSourcesThatWereNotOffered)
{
    RIRModeData settings;
    // The first argument is what was offered, the second what was ticked. Source 1 was offered and
    // left unticked, so it goes; source 0 was not offered and stays.
    settings.UpdateTriggerSources({ 1 }, {});
    EXPECT_EQ(settings.TriggerSource, std::vector { 0 });
    settings.UpdateTriggerSources({ 0, 1 }, { 1 });
    EXPECT_EQ(settings.TriggerSource, std::vector { 1 });
}

TEST(MonitorSettings, NameTheColumns)
{
    RIRModeData settings;
    settings.UIType = MonitorTrades;
    settings.ShowSymbolIDField = 0;
    settings.NameField = 3;
    settings.CheckField = { "10", "6", "-1", "11", "77" }; // the note is no longer offered
    std::vector<int> fields;
    for (auto& column : GetMonitorColumns(settings))
        fields.push_back(column.field);
    // The code is switched off, so the name comes first. Two of the five checked fields give a
    // column, in their stored order; the others are passed over without leaving a gap.
    EXPECT_EQ(fields, (std::vector { 156, 51, 112 }));
}
