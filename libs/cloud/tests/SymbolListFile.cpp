/*
 * Checks what ReplaceSymbolLists() does with former names and the default when a file gets new
 * lists.
 */
#include "libs/cloud/SymbolListFile.h"

#include "platform/xml/dom.h"

#include <gtest/gtest.h>

TEST(SymbolListFile, AFormerNameLeadsToTheListOfToday)
{
    XmlDocument file;
    ASSERT_TRUE(file.LoadBytes(
        ReplaceSymbolLists("<SymbolList><Former Name='a' Now='b'/><Former Name='b' Now='c'/><Former Name='x' Now='y'/>"
                           "<Former Name='y' Now='x'/><Former Name='z' Now='gone'/></SymbolList>",
            { { "c", { "2330.TW" } } })));
    CString names;
    for (auto& node : file.GetRoot().GetChildren("Former"))
        names += node.GetAttribute("Name") + "=" + node.GetAttribute("Now") + " ";
    // a leads over b to c, which exists. x and y only lead to each other and z to no list, so
    // these three end up empty.
    EXPECT_EQ(names, "a=c b=c x= y= z= ");
}

TEST(SymbolListFile, TheDefaultListIsTheSameUnderItsNewName)
{
    XmlDocument file;
    ASSERT_TRUE(file.LoadBytes(
        ReplaceSymbolLists("<SymbolList Default='1'><List Name='a' Value=''/><List Name='b' Value=''/></SymbolList>",
            { { "a", {} }, { "c", {} } }, "<SymbolList><Former Name='b' Now='c'/></SymbolList>")));
    // b stood at 1, and so does c, its new name.
    EXPECT_EQ(file.GetRoot().GetAttributeInt("Default"), 1);
}
