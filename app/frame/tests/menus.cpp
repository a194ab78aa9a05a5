/*
 * Checks how menus are built from XML, which symbol goes into a menu address, which commands are
 * open before the login, and how common pages are saved and loaded. The menu tests feed a fragment
 * to Build, which fills a real pop-up menu and turns it back into text, so that a table row can
 * name the expected menu in one string. What the builder reports through its callbacks is
 * collected beside it.
 */
#include "app/frame/CommandGates.h"
#include "app/frame/menus/MenuAddress.h"
#include "app/frame/menus/MenuBuilder.h"
#include "app/frame/pagefiles/CommonPages.h"
#include "platform/file/file.h"
#include "platform/text/mbcs.h"
#include "services/ManagerCommands.h"

#include <gtest/gtest.h>

namespace {

class MenuBuilderTest : public testing::Test {
protected:
    MenuBuilderTest()
    {
        commands.Reset(2001, 3500);
        // The user of these tests has the function PT and the exchange SZ. "SH,SZ" therefore
        // passes, as one of its exchanges is enough, while "HK" and the function XX don't.
        rights.hasFunction = [](const CString& name) { return name == "PT"; };
        rights.isEntitled = [](const CString& exchanges) { return exchanges.Find("SZ") >= 0; };
        rights.hiddenCaption = "Today";
        menu.CreatePopupMenu();
        // Calls are added up in order, so a missing, doubled or misplaced one shows in the text.
        builder.onPageNumber = [this](int number, const CString& address, const CString& text) {
            numbers += CString(FormatText("%d=%s(%s) ", number, address, text));
        };
    }
    // The captions, pop-ups with theirs in brackets.
    static CString Describe(const CMenu& menu)
    {
        CString text;
        for (int i = 0; i < static_cast<int>(menu.GetMenuItemCount()); ++i) {
            CString caption;
            menu.GetMenuString(static_cast<UINT>(i), caption, MF_BYPOSITION);
            auto* popup = menu.GetSubMenu(i);
            // The pop-up is tested first, since it has no command id of its own; an id of 0 marks
            // a separator. A pop-up P with A and a separator, followed by B, reads "P[A|-]|B".
            text += (i ? "|" : "")
                + (popup                             ? caption + "[" + Describe(*popup) + "]"
                        : menu.GetMenuItemID(i) == 0 ? CString("-")
                                                     : caption);
        }
        return text;
    }
    CString Build(const char* items)
    {
        XmlDocument document;
        // A fragment can hold several items, and XML needs one root around them.
        document.LoadText(CString("<Menu>") + items + "</Menu>");
        isHandled = builder.Build(document.GetRoot(), menu);
        return Describe(menu);
    }

    // Declared before the builder because it is constructed with both.
    CCmdMgr commands;
    MenuRights rights;
    CMenuBuilder builder { commands, rights };
    CMenu menu;
    CString numbers;
    bool isHandled = false;
};

}

TEST_F(MenuBuilderTest, LeavesOutWhatTheUserMayNotSee)
{
    struct {
        const char* items;
        const char* menu;
        // Kept apart from the menu's text: an item can be handled and still not be shown, as when
        // the user lacks its exchange.
        bool isHandled;
    } cases[] = {
        { "<MenuItem Text='' Url=''/>", "-", true },
        { "<MenuItem Text='A' Url=''/>", "", false },
        { "<MenuItem Text='Today' Url='page://a'/>", "", false },
        { "<MenuItem Text='A' Url='http://a;FUNC:PT'/>", "A", true },
        { "<MenuItem Text='A' Url='http://a;FUNC:XX'/>", "", false },
        { "<MenuItem Text='A' Url='http://a;IE:6.0'/>", "", false },
        { "<MenuItem Text='A' Url='http://a;FUNC:PT;IE:7.0'/>", "A", true },
        { "<MenuItem Text='A' Url='page://a?EXCHAUTH:SH,SZ'/>", "A", true },
        { "<MenuItem Text='A' Url='page://a?EXCHAUTH:HK'/>", "", true }, // handled, though not shown
        { "<MenuItem Text='A' Url='page://a?SAGELOT'/>", "", true },
        { "<PopupMenu Text='P'><MenuItem Text='A' Url=''/></PopupMenu>", "", false },
        { "<PopupMenu Text='P;FUNC:XX'><MenuItem Text='A' Url='page://a'/></PopupMenu>", "", true },
        { "<PopupMenu Text='P;FUNC:PT'><MenuItem Text='A&amp;B(&amp;C)' Url='page://a'/></PopupMenu>", "P[A&&B(&C)]",
            true },
    };
    for (auto& c : cases) {
        // Build adds to the menu it gets; without a new one the items of earlier rows would still
        // be there.
        menu.DestroyMenu();
        menu.CreatePopupMenu();
        EXPECT_EQ(Build(c.items), c.menu) << c.items;
        EXPECT_EQ(isHandled, c.isHandled) << c.items;
    }
}

TEST_F(MenuBuilderTest, GivesItemsTheirAddressesAndNumbers)
{
    // The number is shown with two digits, so 5 becomes "[05]". The second item is left out for
    // its function, which the user lacks.
    EXPECT_EQ(Build("<MenuItem Text='Quotes' Desc='All' Code='5' Url='page://q?EXCHAUTH:SH,SZ;x'/><MenuItem "
                    "Text='Gone' Code='7' Url='page://g;FUNC:XX'/>"),
        "Quotes [05]");
    auto* command = commands.GetCommand(menu.GetMenuItemID(0));
    ASSERT_TRUE(command);
    // The exchanges are a condition and no part of the address: "?EXCHAUTH:SH,SZ" is cut out and
    // ";x" stays.
    EXPECT_EQ(command->address, "page://q;x");
    EXPECT_EQ(command->description, "All");
    // A number opens its page although the menu doesn't show it.
    EXPECT_EQ(numbers, "5=page://q;x(All) 7=page://g(Gone) ");
}

TEST_F(MenuBuilderTest, NamesPagesOfTheCompanionAsTheyAreLaterLookedUp)
{
    std::map<CString, CString> pages;
    builder.onCompanionPage = [&](const CString& key, const CString& tag) { pages[key] = tag; };
    Build("<MenuItem Text='A' WVUSTag='1' Url='http://h/p?a=1&amp;b=[ZOLT.MENUSYMBOL]&amp;c=3;WVHELP?EXCHAUTH:US'/>"
          "<MenuItem Text='B' WVUSTag='2' Url='page://us.qop?EXCHAUTH:US'/>"
          "<MenuItem Text='C' WVUSTag='3' Url='page://tw.qop'/>");
    // Counted before the lookups, since operator[] would add an entry for a key it doesn't find.
    // The third item names no US exchange and isn't reported.
    EXPECT_EQ(pages.size(), 2u);
    // Found although the scheme is in capitals and a real symbol stands where the menu had its
    // macro.
    EXPECT_EQ(pages[MakeCompanionKey("HTTP://h/p?a=1&b=2330&c=3;WVHELP")], "1");
    EXPECT_EQ(pages[MakeCompanionKey("page://us.qop?;PG,2330.TW|1")], "2");
    // This address has no WVHELP, and its key is the query with the symbol kept.
    EXPECT_EQ(MakeCompanionKey("http://h/p?a=1&b=2330"), "a=1&b=2330");
}

TEST(FillMenuSymbol, GivesAnAddressOnlyASymbolThatItCanShow)
{
    using enum MenuSource;
    struct {
        const char *address, *symbol, *exchange;
        MenuSource source;
        // What the macro at the end of the address becomes. A symbol of HK goes into the HK page
        // but leaves the US page without any, whereas one of TE is accepted there.
        const char* filling;
    } cases[] = {
        { "page://a?", "5.HK", "HK", TopMenu, "[ZOLT.SYMBOL]" },
        { "page://a?", "", "", TopMenu, "" },
        { "page://a?", "", "", ModuleMap, "[ZOLT.SYMBOL]" },
        { "http://[ZOLT.HTMLSERVER]/HK?", "5.HK", "HK", TopMenu, "5.HK" },
        { "http://[ZOLT.HTMLSERVER]/HK?", "", "HK", TopMenu, "[ZOLT.DEFSYMBOL0]" },
        { "http://[ZOLT.HTMLSERVER]/US?", "5.HK", "HK", TopMenu, "" },
        { "http://[ZOLT.HTMLSERVER]/US?", "1260.TE", "TE", TopMenu, "1260.TE" },
        { "http://[ZOLT.HTMLSERVER]/TW?", "", "", TopMenu, "[ZOLT.DEFSYMBOL0]" },
        { "http://[ZOLT.HTMLSERVER]/US?", "", "", ModuleMap, "[ZOLT.DEFSYMBOL0]" },
        { "http://other/?", "5.HK", "HK", TopMenu, "5.HK" },
    };
    for (auto& c : cases) {
        CString address = c.address;
        EXPECT_EQ(FillMenuSymbol(address + MenuSymbolMacro, c.symbol, c.exchange, c.source), address + c.filling)
            << c.address << " " << c.exchange;
    }
}

TEST(CommandGates, OpenFewCommandsBeforeTheLogin)
{
    // The three answers are independent: Refresh runs before the login, yet neither of the other
    // two gates enables it.
    struct {
        UINT id;
        bool runs, isEnabled, isEnabledWithoutExchanges;
    } cases[] = {
        { Refresh, true, false, false },
        { 57620, true, false, false },
        { 6465, true, false, false },
        { FirstWorkspace + 9, true, false, false },
        { NewPage, false, false, false },
        { manager_command::Login, false, true, false },
        { manager_command::Logout, false, false, true },
        { FunctionsButton, false, true, true },
        { LastPopupAddress, false, false, true },
    };
    for (auto& c : cases) {
        EXPECT_EQ(IsPreLoginCommand(c.id), c.runs) << c.id;
        EXPECT_EQ(IsEnabledBeforeLogin(c.id), c.isEnabled) << c.id;
        EXPECT_EQ(IsEnabledWithoutExchanges(c.id), c.isEnabledWithoutExchanges) << c.id;
    }
}

TEST(CommonPages, KeepWholeEntriesInTheirPlaces)
{
    // The process id keeps test runs at the same time from sharing a file.
    auto path = GetTempFolder() + FormatText("/common-pages-test%d.xml", getpid());
    CCommonPages pages;
    pages.At(0) = { "page://a.qop", "甲" };
    // Has an address but no name, so it isn't whole: Save leaves it out of the file and clears it
    // in memory too.
    pages.At(3) = { "page://b.qop", "" };
    pages.At(19) = { "page://c.qop?x", "A & 'B'" };
    ASSERT_TRUE(pages.Save(path));
    EXPECT_TRUE(pages.At(3).address.IsEmpty());
    // Only the end is compared, so what precedes the root element doesn't matter. The file is in
    // Big5, and the gap between 0 and 19 shows that the index is written, not the position.
    EXPECT_TRUE(ReadWholeFile(path)->ends_with(
        ToBig5("<COMMONUSEPAGE>\n\t<PAGE Index='0' Url='page://a.qop' Name='甲'/>\n"
               "\t<PAGE Index='19' Url='page://c.qop?x' Name='A &amp; &apos;B&apos;'/>\n</COMMONUSEPAGE>\n")));
    CCommonPages loaded;
    loaded.Load(path);
    EXPECT_EQ(loaded.At(0).name, "甲");
    EXPECT_TRUE(loaded.At(3).address.IsEmpty());
    EXPECT_EQ(loaded.At(19).name, "A & 'B'");
    EXPECT_EQ(loaded.At(19).address, "page://c.qop?x");
    DeleteFile(path);
    // Loading a file that is gone keeps the entries already there.
    loaded.Load(path);
    EXPECT_EQ(loaded.At(0).name, "甲");
}
