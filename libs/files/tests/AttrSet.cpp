/*
 * Tests attribute sets over an XML document: values of several types written through the helper
 * and read back, the handling of absent or unfit ones, sets opened for reading, and the text form
 * of a counted list. The expected strings fix the file format, so changing one means that files
 * already written read differently.
 */
#include "libs/files/AttrSet.h"

#include <gtest/gtest.h>

TEST(CAttrSetHelper, ReadsWhatItWrote)
{
    XmlDocument document;
    document.CreateRoot("Pane");
    auto set = CXmlAttrSet::Create(document, TRUE);
    auto child = set->GetChildSet("Item", "ID", "7");
    CAttrSetHelper helper(child.get());
    helper.SetAttr("Rect", RECT { 1, -2, 3, 4 });
    helper.SetAttr("Widths", std::vector<int> { 10, 20 });
    helper.SetAttr("Names", std::vector<CString> { "台甲", "a&b" });
    helper.SetAttr("Ratio", 0.1);
    helper.SetAttr("On", true);
    // A list of texts ends in a comma, a list of numbers doesn't, and an ampersand is escaped by
    // the XML.
    EXPECT_EQ(document.GetXml(),
        "<Pane><Item ID=\"7\" Rect=\"1,-2,3,4\" Widths=\"10,20\" Names=\"台甲,a&amp;b,\" Ratio=\"0.1\" "
        "On=\"1\"/></Pane>");

    RECT rect;
    std::vector<int> widths;
    std::vector<CString> names;
    double ratio = 0;
    bool isOn = false;
    helper.GetAttr("Rect", rect);
    helper.GetAttr("Names", names);
    helper.GetAttr("Ratio", ratio);
    helper.GetAttr("On", isOn);
    EXPECT_EQ(rect, (RECT { 1, -2, 3, 4 }));
    EXPECT_EQ(names, (std::vector<CString> { "台甲", "a&b" }));
    EXPECT_EQ(ratio, 0.1);
    EXPECT_TRUE(isOn);

    // Asked for at least 2, the two stored numbers replace the first two defaults and the 3 stays.
    // Asked for 3, they are too few, and the defaults hold whole.
    helper.GetOptionalAttr("Widths", widths, std::vector<int> { 1, 2, 3 }, 2);
    EXPECT_EQ(widths, (std::vector<int> { 10, 20, 3 }));
    helper.GetOptionalAttr("Widths", widths, std::vector<int> { 1, 2, 3 }, 3);
    EXPECT_EQ(widths, (std::vector<int> { 1, 2, 3 }));

    int number = 5;
    EXPECT_THROW(helper.GetAttr("Missing", number), CAttrSetException);
    // The attribute is there, but its text is no number.
    EXPECT_THROW(helper.GetAttr("Names", number), CAttrSetException);
    helper.GetOptionalAttr("Missing", number, 9);
    EXPECT_EQ(number, 9);
}

TEST(IAttrSet, AReadOnlySetMakesNoChild)
{
    XmlDocument document;
    document.LoadText("<Pane><Item ID='1'/></Pane>");
    auto set = CXmlAttrSet::Create(document, FALSE);
    EXPECT_EQ(set->GetChildSet("Other"), nullptr);
    EXPECT_EQ(set->GetChildSet("Item", "ID", "2"), nullptr);
    auto known = set->GetChildSet("Item", "ID", "1");
    EXPECT_NE(known, nullptr);
}

TEST(CUIntArray2, CarriesItsCount)
{
    CUIntArray2 list;
    list.FromString("3,10,20,30");
    EXPECT_EQ(list.GetSize(), 3);
    EXPECT_EQ(list.ToString(), "3,10,20,30");
    // A leading 10 isn't the count of the two numbers after it, so it is taken as a value, and
    // writing adds the count 3.
    list.FromString("10,20,30");
    EXPECT_EQ(list.ToString(), "3,10,20,30");
    list.FromString("0");
    EXPECT_EQ(list.ToString(), "0");
}
