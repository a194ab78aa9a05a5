#include "web/PageMenu.h"
#include "web/profile/ProfileAddress.h"
#include "web/WebAddress.h"

#include <gtest/gtest.h>

TEST(WebAddress, ValuesCannotChangeTheAddressTheyGoInto)
{
    EXPECT_EQ(FillAddressTemplate("http://a/%E5?b=%s&c=%d&d=%s", { "2330.TW&x=%s", "-1" }),
        "http://a/%E5?b=2330.TW%26x%3D%25s&c=-1&d=%s");
    EXPECT_EQ(ApplyMenuParameters("/p?a=[A]&b=[B]&c=[C]", "[A]$1&2,[B],[C]$x$y,$"), "/p?a=1%262&b=&c=");
    EXPECT_EQ(DefuseAddress("http://a/?[ZOLT.RWKEY]command://x"), "http://a/?%5BZOLT.RWKEY]command%3A//x");
    EXPECT_EQ(StripPipeSegment("p?b=2330.TW|1,list&c=3"), "p?b=2330.TW&c=3");
    EXPECT_EQ(StripPipeSegment("p?c=1&b=2|x"), "p?c=1&b=2|x");
}

TEST(WebAddress, APageOpensNoFileAndNoCommand)
{
    for (auto* address : { "http://a.tw/x", "https://a.tw/x", "ohttps://a.tw", "module://6?1102", "page://",
             "page://[ZOLT.RCFILE]\\Symbol.qop?2330.TW" })
        EXPECT_TRUE(MayPageOpen(address)) << address;
    for (auto* address : { "a.tw", "/etc/passwd?http:", "file:///etc/passwd", "page:///tmp/a.qop",
             "page://[ZOLT.RCFILE]\\..\\a.qop", "command://sz_MAP_Plugin", "http://a.tw/?command://sz_MAP_Plugin",
             "http://a.tw/Action://[CMenuPostCmdToCustomHandler]?Main=1",
             "Action://[CMenuPostCmdToCustomHandler]?Main=1" })
        EXPECT_FALSE(MayPageOpen(address)) << address;
}

TEST(WebAddress, ThePageMapGoesByThreeKeys)
{
    auto keys = ReadPageKeys("http://a/x.aspx?a=tw&&data=1&c=3&c=4");
    ASSERT_TRUE(keys);
    EXPECT_EQ(keys->values, (std::vector<CString> { "TW", "", "4" }));
    EXPECT_TRUE(keys->namesGroup);
    EXPECT_FALSE(ReadPageKeys("http://a/x.aspx?a=tw")->namesGroup);
    EXPECT_FALSE(ReadPageKeys("http://a/KorlWeb/x.aspx?a=tw"));
}

TEST(ProfileAddress, CarriesTheListInTheProgramOnly)
{
    auto parts
        = ProfileAddress::Parse("http-F10://a/q.aspx?@symbolid=2330.TW|1,自選;SetSymbolToDoc&amp;@funcid=0&u=http");
    EXPECT_EQ(parts.address, "http://a/q.aspx?@symbolid=2330.TW&@funcid=0&u=http");
    EXPECT_EQ(parts.symbol, "2330.TW");
    EXPECT_EQ(parts.list, "1,自選");
    parts.list = "1,A&B";
    auto again = ProfileAddress::Parse(parts.ForDocument());
    EXPECT_TRUE(again.address == parts.address && again.list == parts.list);
    EXPECT_EQ(ProfileAddress::Parse("http-F10://a/q.aspx?a=1&b=5.HK|5,1,2").symbol, "5.HK");
    EXPECT_TRUE(ProfileAddress::Parse("http-F10://a/q.aspx?@symbolid=&@funcid=0").IsOfStock());
    EXPECT_FALSE(ProfileAddress::Parse("http-F10://a/help.html").IsOfStock());
}

TEST(CHtmlMenuData, AsksThePageOnlyForAMenuThatItLacks)
{
    CHtmlMenuData menu;
    EXPECT_FALSE(menu.Announce("A", "-1", ""));
    EXPECT_EQ(menu.Announce("A", "7", ""), CString("7"));
    EXPECT_FALSE(menu.Announce("A", "7", ""));
    menu.parameters = "[S]$2330.TW";
    EXPECT_FALSE(menu.Announce("B", "8", "2330.TW"));
    EXPECT_EQ(menu.ApplyMenuType(R"({"param":["c",9,"G"]})"), CString("9"));
    EXPECT_EQ(menu.ApplyMenuType(R"({"param":["d"]})"), CString());
    EXPECT_EQ(menu.ApplyMenuType("[1"), CString());
    EXPECT_TRUE(menu.code == "d" && menu.id == "9" && menu.group == "G");
}
