/*
 * Checks how symbol lists are stored, found, reverted and dropped, how symbols are looked up under
 * their various spellings, and how a list's ID is written as text and read back. Most tests work
 * on a folder of their own, and a second manager opened on the same folder shows what really
 * reached the disk. Each test calls Init itself where it needs lists, since some want another
 * folder or none.
 */
#include "libs/symbols/SymbolListMgr.h"

#include "demo/testing/TestMarket.h"
#include "libs/broker/gxtypes.h"
#include "libs/login/QOSProxy.h"
#include "libs/market/Calendar.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockSource.h"
#include "platform/file/file.h"
#include "platform/file/path.h"

#include <gtest/gtest.h>
#include <thread>
#include <unistd.h>

namespace {

class SymbolListTest : public testing::Test {
protected:
    // A folder left by an earlier run would bring its lists along and spoil the counts, so it goes
    // first.
    SymbolListTest()
    {
        DeleteFolder(m_folder);
        m_defaults.Add("2330.TW");
        m_defaults.Add("2317.TW");
    }
    ~SymbolListTest() override { DeleteFolder(m_folder); }

    static void SetUpTestSuite() { HoldTestMarket(); }

    CString m_folder = GetTempFolder() + FormatText("/symbol-lists%d", ::getpid());
    CStringArray m_defaults;
};

}

TEST_F(SymbolListTest, KeepsListsAndOutlivesADamagedFile)
{
    CQOSymbolListMgr lists;
    ASSERT_TRUE(lists.Init(m_folder, m_defaults));
    ASSERT_TRUE(lists.AddSymbolList("半導體", ListUser, "半導體", "2330.TW,#設備,2317.TW"));
    // Inserted at position 1, behind 2330.TW. The entry that begins with # isn't among the symbols
    // that come back.
    ASSERT_TRUE(lists.InsertSymbolList("半導體", 1, "1101.TW", 1));
    ASSERT_TRUE(lists.SaveSymbolList());

    CQOSymbolListMgr again;
    ASSERT_TRUE(again.Init(m_folder, m_defaults));
    ASSERT_EQ(again.GetQOSymbolListCount(), 2);
    CString symbols;
    EXPECT_TRUE(again.GetSymoblIDList("半導體", symbols));
    EXPECT_EQ(symbols, "2330.TW,1101.TW,2317.TW");
    EXPECT_TRUE(again.GetSymoblIDList("WVSYSLIST1", symbols));
    EXPECT_EQ(symbols, "2330.TW,2317.TW");

    // The 17 bytes are the whole literal, XML that breaks off inside a tag. Reading it must fail
    // without costing the manager the two lists it has in memory.
    CFile file(m_folder + "/SymbolList.xml", CFile::modeCreate | CFile::modeWrite);
    file.Write("<SymbolList><List", 17);
    file.Close();
    EXPECT_FALSE(again.UpdateQOSymbolList());
    EXPECT_EQ(again.GetQOSymbolListCount(), 2);
    ASSERT_TRUE(lists.Init(m_folder, m_defaults)); // at the next start too
    EXPECT_EQ(lists.GetQOSymbolListCount(), 2);
}

TEST_F(SymbolListTest, FindsAListByItsRecordHoweverLongItsName)
{
    CQOSymbolListMgr lists;
    ASSERT_TRUE(lists.Init(m_folder, m_defaults));
    CString longName;
    for (int i = 0; i < 26; ++i)
        longName += "長";
    ASSERT_TRUE(lists.AddSymbolList(longName, ListUser, longName, "1101.TW"));
    QOSymbolListInfo info;
    CString text;
    // Index 1 is the new list, behind the default one. Its record holds only the beginning of the
    // long name.
    ASSERT_TRUE(lists.GetQOSymbolListInfo(1, &info));
    EXPECT_TRUE(lists.GetQOSymbolListName(info.id, text));
    EXPECT_EQ(text, longName);
    // Both names now begin with what the record holds, so the record no longer tells them apart
    // and nothing may be removed. The full name still works, and once that list is gone the record
    // is clear again.
    ASSERT_TRUE(lists.AddSymbolList(longName + "二", ListUser, longName + "二", "1102.TW"));
    EXPECT_FALSE(lists.RemoveSymbolList(info.id)) << "it may be either";
    EXPECT_TRUE(lists.RemoveSymbolList(longName + "二"));
    EXPECT_TRUE(lists.RemoveSymbolList(info.id));
    EXPECT_EQ(lists.GetQOSymbolListCount(), 1);
}

TEST_F(SymbolListTest, ChangesOutliveWhatReadsTheListsAgainUntilTheyAreSavedOrGivenUp)
{
    CQOSymbolListMgr lists;
    ASSERT_TRUE(lists.Init(m_folder, m_defaults));
    ASSERT_TRUE(lists.InsertSymbolList("WVSYSLIST1", 0, "1101.TW", 1));
    // Neither reading the lists again nor a second Init may drop the unsaved 1101.TW; only
    // RevertSymbolLists returns to the two defaults.
    lists.UpdateQOSymbolList(); // another window has saved its page, or the line was lost
    ASSERT_TRUE(lists.Init(m_folder, m_defaults));
    CString symbols;
    EXPECT_TRUE(lists.GetSymoblIDList("WVSYSLIST1", symbols));
    EXPECT_EQ(symbols, "1101.TW,2330.TW,2317.TW");
    lists.RevertSymbolLists();
    EXPECT_TRUE(lists.GetSymoblIDList("WVSYSLIST1", symbols));
    EXPECT_EQ(symbols, "2330.TW,2317.TW");
}

TEST_F(SymbolListTest, ANewUserHasListsWhereNothingCanBeStored)
{
    // A file stands where the path needs a folder, so full/Data can't be created. Init must still
    // succeed and offer the default list.
    WriteWholeFile(m_folder + "/full", "");
    CQOSymbolListMgr lists;
    EXPECT_TRUE(lists.Init(m_folder + "/full/Data", m_defaults));
    EXPECT_EQ(lists.GetQOSymbolListCount(), 1);
}

TEST_F(SymbolListTest, ALoginDropsTheHoldingsOfItsServiceOnly)
{
    CQOSymbolListMgr lists;
    // Both services get the same holding, so what is left after the login of the first can only be
    // told apart by service.
    for (auto* service : { "first", "second" }) {
        QOSAddTS(service, service);
        QOSSetAccountHolding(service, service, GX_ACCOUNT_FUTOPT, "2330.TW");
        ASSERT_TRUE(lists.UpDataTSAccHodling(service, service, GX_ACCOUNT_FUTOPT));
    }
    lists.UpdateTSLogin("first");
    CString symbols;
    EXPECT_FALSE(lists.GetTSSymbolLists("first", GX_ACCOUNT_FUTOPT, "first", symbols));
    EXPECT_TRUE(lists.GetTSSymbolLists("second", GX_ACCOUNT_FUTOPT, "second", symbols));
    EXPECT_EQ(symbols, "2330.TW");
}

TEST_F(SymbolListTest, FindsSymbolsUnderTheirOtherSuffix)
{
    CQOSymbolListMgr lists;
    lists.Init(m_folder, m_defaults);
    auto& table = *lists.GetSymbolTableMgr();
    CString id;
    EXPECT_TRUE(table.LookUpSymbolGetString(1, "2330", id));
    EXPECT_EQ(id, "2330.TW");
    // A leading blank, small letters and the other suffix at once still lead to 2330.TW.
    EXPECT_TRUE(table.LookUpSymbolGetString(1, " 2330.te", id));
    EXPECT_EQ(id, "2330.TW");
    EXPECT_FALSE(table.LookUpSymbolGetString(1, "NONE.TW", id));
    // Only symbols of a default exchange lose their suffix; 0700.HK belongs to none here and keeps
    // it.
    EXPECT_EQ(table.HandleDefaultExchangeSymbol("2330.TW"), "2330");
    EXPECT_EQ(table.HandleDefaultExchangeSymbol("0700.HK"), "0700.HK");
    EXPECT_EQ(lists.GetTradeLotSize("2330.TW"), 1000);

    GroupInfo group;
    ASSERT_GT(lists.GetGroupCount(1), 0);
    ASSERT_TRUE(lists.GetGroupInfo(1, nullptr, 0, &group));
    void* handle = nullptr;
    ASSERT_TRUE(lists.GetGroupHandle(1, group.name, &handle)); // by name as well
    EXPECT_GT(lists.GetGroupCount(1, handle), 0);
}

TEST_F(SymbolListTest, WhatIsShownLeadsBackToTheSameSymbol)
{
    auto symbols = DataService::Get().Market().Symbols();
    CSymbolTableMgr table;
    // Each set of default exchanges shortens other symbols, and a shortened one must lead back to
    // its full ID, as 2330 does to 2330.TW.
    for (std::vector<int> exchanges : { std::vector { 1, 2, 3 }, { 7 }, { 7, 1 } }) {
        table.SetDefaultExchanges(exchanges);
        int shortened = 0;
        for (int number = 0; number < symbols->Size(); ++number) {
            CString id(symbols->At(number).id), shown = table.HandleDefaultExchangeSymbol(id), read;
            shortened += shown != id;
            // Only symbols whose full ID finds themselves are held to this; for others the short
            // form has nothing to return to.
            if (table.LookUpSymbolGetString(market::FieldId, id, read) && read == id)
                EXPECT_TRUE(table.LookUpSymbolGetString(market::FieldId, shown, read) && read == id) << id;
        }
        // Without this the test would also pass if nothing were ever shortened.
        EXPECT_GT(shortened, 100);
    }
}

// As the worker does that filters signals.
TEST_F(SymbolListTest, AThreadLooksSymbolsUpWhileTheirTableIsReplaced)
{
    auto& market = TestMarket();
    // The destructor of jthread asks for the stop and joins, so the worker goes on through all the
    // renewals and ends with the test.
    std::jthread worker([](std::stop_token stop) {
        // The thread has its own table object, so what the two threads share is the market data
        // behind it.
        CSymbolTableMgr table;
        while (!stop.stop_requested()) {
            int exchange = 0;
            CString board;
            EXPECT_TRUE(table.LookUpSymbolGetInt(market::FieldExchange, "2330.TW", exchange));
            EXPECT_TRUE(table.LookUpSymbolGetString(market::FieldBoard, "2330.TW", board));
            EXPECT_EQ(board, "T");
        }
    });
    for (int i = 0; i < 20; ++i) {
        market.Seek(market::DateOf(market.Now()), 100000);
        stock_source::Renew();
    }
}

TEST(CListID, ReadsWhatItWrote)
{
    CListID list, read;
    list.SetNameAndList("自選一", "2330.TW,2317.TW");
    EXPECT_TRUE(read.FromString(list.ToStringForList()));
    EXPECT_EQ(read.GetName(), "自選一");
    EXPECT_EQ(read.GetSymbols(), "2330.TW,2317.TW");
    EXPECT_TRUE(read.FromString("2,G01,G0101"));
    EXPECT_EQ(read.ToString(), "2,G01,G0101");
    // The groups are equal although their last parts differ, G0101 and G0102.
    EXPECT_TRUE(read.IsEqualGroup(CListID(2, "G01,G0102")));

    // The characters & and ; must not appear as they are in the joined text, yet the part behind
    // the | has to give back the same ID.
    auto address = CListID::Join("2330.TW", CListID(ListUser, "R&D;a").ToString());
    EXPECT_EQ(address.FindOneOf("&;"), -1);
    EXPECT_TRUE(read.FromString(address.Mid(address.Find('|') + 1)) && read.GetID() == "R&D;a");
    EXPECT_FALSE(read.FromString("x"));

    // A text of a million characters is cut, but only between symbols: the last 8 characters are a
    // comma and one whole 2330.TW.
    CString endless = "5,";
    while (endless.GetLength() < 1'000'000)
        endless += "2330.TW,";
    EXPECT_TRUE(read.FromString(endless));
    EXPECT_LT(read.GetID().GetLength(), 100'000);
    EXPECT_EQ(read.GetID().Right(8), ",2330.TW");
}
