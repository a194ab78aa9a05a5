/*
 * Checks the exchange of values with XML: both forms there and back, mixed and unreadable input, a
 * file in Big5, and objects made by class name. Settings runs through the same DoPropExchange for
 * storing and loading. Its defaults for name, count and ratio differ from the initial values,
 * which tells a default that was filled in from a field nobody touched.
 */
#include "platform/toolkit/xml/PropExchange.h"

#include "platform/file/path.h"
#include "platform/text/mbcs.h"

#include <gtest/gtest.h>

namespace {

struct Settings {
    CString name;
    int count = 0;
    DWORD color = 0;
    double ratio = 0;
    COleDateTime time;

    void DoPropExchange(CXTPPropExchange* exchange)
    {
        PX_String(exchange, "Name", name, "無");
        PX_Int(exchange, "Count", count, 7);
        PX_DWord(exchange, "Color", color);
        PX_Double(exchange, "Ratio", ratio, 0.5);
        PX_DateTime(exchange, "Time", time);
    }
};

}

TEST(PropExchange, RoundsTripInBothForms)
{
    for (BOOL isCompact : { FALSE, TRUE }) {
        // Each value has its difficulty: characters that XML must escape, a negative number, a
        // DWORD above the range of int, a fraction without an exact binary form, and a leap day.
        Settings stored { "台甲電 & <2330>", -3, 0xFFFFFFFF, 0.1, COleDateTime(2024, 2, 29, 9, 5, 1) };
        CXTPPropExchangeXMLNode saving(FALSE, nullptr, "Settings");
        saving.SetCompactMode(isCompact);
        stored.DoPropExchange(&saving);

        Settings loaded;
        CXTPPropExchangeXMLNode loading(TRUE, nullptr, "Settings");
        // GetXml comes after the exchange, because only storing creates the root it prints.
        ASSERT_TRUE(loading.LoadFromString(saving.GetXml()));
        loaded.DoPropExchange(&loading);
        EXPECT_EQ(loaded.name, stored.name);
        EXPECT_EQ(loaded.count, -3);
        EXPECT_EQ(loaded.color, 0xFFFFFFFFu);
        EXPECT_EQ(loaded.ratio, 0.1);
        EXPECT_EQ(loaded.time, stored.time);
    }
}

TEST(PropExchange, ReadsMixedFormsAndFillsGaps)
{
    CXTPPropExchangeXMLNode root(TRUE, nullptr, "KVConfig");
    ASSERT_TRUE(root.LoadFromString(
        "<?xml version='1.0' encoding='big5'?><KVConfig><Doc Name='甲' CompactMode=\"1\"><Count>12</Count></Doc>"
        "<Other/><Doc Name='乙' Count='12x' Ratio='1,228.20' Time='2024-01-02'/></KVConfig>"));
    // `Other` stands between the two and is left out.
    auto docs = root.GetSections("Doc");
    ASSERT_EQ(docs.size(), 2u);
    Settings settings;
    settings.DoPropExchange(&docs[0]);
    EXPECT_EQ(settings.name, "甲");
    EXPECT_EQ(settings.count, 12);
    // The same object is used again: count was 12, so 7 shows that an unreadable value doesn't
    // keep the old one.
    settings.DoPropExchange(&docs[1]);
    EXPECT_EQ(settings.count, 7); // unreadable
    EXPECT_EQ(settings.ratio, 1228.2); // as spreadsheets write it
    EXPECT_EQ(settings.time.GetDay(), 2);
    auto missing = root.GetSection("Nothing");
    EXPECT_FALSE(missing.OnBeforeExchange());
    // A section that isn't there sets all five fields to their defaults.
    settings.DoPropExchange(&missing);
    EXPECT_EQ(settings.name, "無");
    // Nothing was loaded here, so the document has no root at all.
    EXPECT_FALSE(CXTPPropExchangeXMLNode(TRUE, nullptr, "Wrong").OnBeforeExchange());
}

TEST(PropExchange, SavesInBig5)
{
    CXTPPropExchangeXMLNode log(FALSE, nullptr, "CommLog");
    // Before AppendSection, since an entry takes over the mode at the moment it is made.
    log.SetCompactMode();
    for (CString text : { "連線", "中斷 €" }) {
        // `entry` is a copy that stands for the element in the shared document, so what it stores
        // stays after the loop.
        auto entry = log.AppendSection("Log");
        PX_String(&entry, "Desc", text);
    }
    auto path = GetTempFolder() + "/commlog.xml";
    ASSERT_TRUE(log.SaveToFile(path));

    CXTPPropExchangeXMLNode read(TRUE, nullptr, "CommLog");
    ASSERT_TRUE(read.LoadFromFile(path));
    auto entries = read.GetSections("Log");
    ASSERT_EQ(entries.size(), 2u);
    CString text;
    PX_String(&entries[1], "Desc", text);
    EXPECT_EQ(text, "中斷 €");
}

TEST(PropExchange, MakesOnlyExpectedClasses)
{
    CXTPPropExchangeXMLNode node(TRUE, nullptr, "View");
    node.LoadFromString("<View Good='CXTPPropExchange' Class='CWnd' Unknown='CNothing'/>");
    CObject* made = nullptr;
    EXPECT_FALSE(PX_RuntimeClass(&node, "Unknown", made, RUNTIME_CLASS(CObject)));
    // CWnd is a known class but no CXTPPropExchange, so nothing is made.
    EXPECT_FALSE(PX_RuntimeClass(&node, "Class", made, RUNTIME_CLASS(CXTPPropExchange)));
    EXPECT_EQ(made, nullptr);
    EXPECT_TRUE(PX_RuntimeClass(&node, "Class", made, RUNTIME_CLASS(CCmdTarget)));
    // The object is the test's to delete, which CObject's virtual destructor allows through this
    // pointer.
    std::unique_ptr<CObject> owned(made);
    EXPECT_TRUE(made->IsKindOf(RUNTIME_CLASS(CWnd)));
}
