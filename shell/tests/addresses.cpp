/*
 * Tests how links are parsed, built and compared, and how AppValues fills the macros of addresses
 * and puts them back. Each test runs a table of cases and then checks single calls that don't fit
 * its columns. The second puts a local CConfig into the global Services and has to reset them
 * before it returns, or later tests would find a pointer to a dead object.
 */
#include "shell/AppValues.h"
#include "shell/LinkUrl.h"
#include "util/Config.h"
#include "util/Services.h"

#include <gtest/gtest.h>

TEST(CLinkUrl, TakesAddressesApart)
{
    // Schemes are read without regard to case. The query starts after the first question mark and
    // keeps later ones: "a/b?c?d" gives path "a/b" and query "c?d". A scheme that is empty or
    // unknown makes no link.
    struct {
        const char* text;
        int kind;
        const char* path;
        const char* query;
    } cases[] = {
        { "page://", LinkPage, "", "" },
        { "PAGE://a.qop", LinkPage, "a.qop", "" },
        { "ohttp/help://index.htm?a=1", LinkOutside, "index.htm", "a=1" },
        { "http://a/b?c?d", LinkHttp, "a/b", "c?d" },
        { "http-F10://x", LinkProfile, "x", "" },
        { "://x", LinkNone, "", "" },
        { "ftp://x", LinkNone, "", "" },
        { "plain", LinkNone, "", "" },
    };
    for (auto& c : cases) {
        // A new link for each case, since a failed Parse would leave the values of the case
        // before.
        CLinkUrl link;
        EXPECT_EQ(link.Parse(c.text), c.kind != LinkNone) << c.text;
        EXPECT_EQ(link.GetKind(), c.kind) << c.text;
        EXPECT_EQ(link.GetPath(), c.path) << c.text;
        EXPECT_EQ(link.GetQuery(), c.query) << c.text;
    }
    CLinkUrl link;
    ASSERT_TRUE(link.Parse("ohttp/help://index.htm?a=1"));
    EXPECT_EQ(link.GetQualifier(), "help");
    // BuildUrl takes no qualifier, so "ohttp/help" comes back as plain "http". Parsed again that
    // is LinkHttp, not LinkOutside, which is why the next check expects no match.
    EXPECT_EQ(CLinkUrl::BuildUrl(link.GetKind(), link.GetPath(), link.GetQuery()), "http://index.htm?a=1");
    EXPECT_FALSE(link.IsEqualText("http://index.htm?a=1"));
    EXPECT_FALSE(CLinkUrl().IsEqual(CLinkUrl()));
    EXPECT_TRUE(link.Set(LinkPage, "A.qop", "x") && link.IsEqualText("page://a.QOP?X"));
    EXPECT_FALSE(link.Set(LinkOutside, "a"));
}

TEST(AppValues, FillsTheMacrosOfAddresses)
{
    CConfig folders;
    folders.SetRoot();
    folders.SetUserFolderName("u1");
    Services().Set(&folders);
    auto& values = AppValues();
    // Depends on where the test runs, so expected texts are built from it.
    auto root = folders.GetRootFolder();
    // The user's folder is put in after User, unless it is there already or a temporary file
    // follows. The symbol macro without exchange cuts "2330.TW|1" to "2330"; "TWD" has no exchange
    // to cut, and the macro stays as it was.
    struct {
        const char* address;
        const char* symbol;
        CString result;
    } cases[] = {
        { "C:\\qo\\User\\Data\\x.qop", nullptr, "C:\\qo\\User\\u1\\Data\\x.qop" },
        { "C:\\qo\\User\\u1\\x.qop", nullptr, "C:\\qo\\User\\u1\\x.qop" },
        { "C:\\qo\\User\\3.tmp", nullptr, "C:\\qo\\User\\3.tmp" },
        { "[ZOLT.INSTALLFOLDER]\\a", nullptr, root + "\\a" },
        { "page://a?[ZOLT.SYMBOL]", "2330.TW|1", "page://a?2330.TW|1" },
        { "page://a?[ZOLT.SYMBOLUNEXCH]", "2330.TW|1", "page://a?2330" },
        { "page://a?[ZOLT.SYMBOLUNEXCH]", "TWD", "page://a?[ZOLT.SYMBOLUNEXCH]" },
        { "ohttp://a/b|c", nullptr, "ohttp://a/b" },
    };
    for (auto& c : cases)
        EXPECT_EQ(values.ReplaceUrlMacros(c.address, c.symbol), c.result) << c.address;
    auto page = root + "\\User\\u1\\Page\\a.qop";
    EXPECT_EQ(values.MakeUrlPortable(page), "[ZOLT.INSTALLFOLDER]\\[ZOLT.USER]\\Page\\a.qop");
    EXPECT_EQ(values.ReplaceUrlMacros(values.MakeUrlPortable(page)), page);
    // Names that themselves contain "User", the user's name or ".tmp" must survive the way there
    // and back unchanged.
    for (auto* name : { "Users.qop", "User\\u1.qop", "My User\\u1 a.qop", "a.tmp b.qop" }) {
        auto own = root + "\\User\\u1\\Page\\" + name;
        EXPECT_EQ(values.ReplaceUrlMacros(values.MakeUrlPortable(own)), own);
    }
    page.Replace('\\', '/');
    // Slashes of the path come out as backslashes, those of the query stay.
    EXPECT_EQ(
        values.MakeUrlPortable("page://" + page + "?a/b"), "page://[ZOLT.INSTALLFOLDER]\\[ZOLT.USER]\\Page\\a.qop?a/b");
    Services() = CServices();
}
