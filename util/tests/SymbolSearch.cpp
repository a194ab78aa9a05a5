#include "util/SymbolSearch.h"
#include "util/Services.h"
#include "util/SysParam.h"
#include "util/Values.h"

#include "demo/testing/TestMarket.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/ctl/edit.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/inject.h"
#include "platform/testing/owner.h"

#include <gtest/gtest.h>

namespace {

class SymbolSearchTest : public testing::Test {
protected:
    static void SetUpTestSuite() { HoldTestMarket(); }
    SymbolSearchTest()
    {
        AfxSetResourceHandle(LoadLibrary("qoVersion"));
        lists.Init(folder, {});
        SetSearchedLists(&lists);
    }
    ~SymbolSearchTest() override
    {
        SetSearchedLists(nullptr);
        DeleteFolder(folder);
    }

    TestApp app;
    TestUser user { app };
    Owner owner;
    CString folder = GetTempFolder() + "/util-symbols";
    CQOSymbolListMgr lists;
};

}

TEST_F(SymbolSearchTest, AsksOnlyWhenTheTextLeavesAChoice)
{
    CString id = "before", name;
    for (auto* text : { "2330", " 2330.TW ", "2330 any name" }) {
        EXPECT_TRUE(OpenSymbolSearch(&owner, text, id)) << text;
        EXPECT_EQ(id, "2330.TW");
    }
    for (auto [text, symbol] : { std::pair("700", "0700.HK"), { "700.hk", "0700.HK" }, { "00700", "0700.HK" },
             { "00713", "00713.TW" }, { "00005", "0005.HK" }, { "00679", "00679B.TW" }, { "台灣50ETF", "0050.TW" } }) {
        EXPECT_TRUE(OpenSymbolSearch(&owner, text, id)) << text;
        EXPECT_EQ(id, symbol);
    }
    id = "before";
    owner.Then([&] { user.Key(VK_ESCAPE); });
    EXPECT_FALSE(OpenSymbolSearch(&owner, "23", id));
    EXPECT_EQ(id, "before");
    owner.Then([&] { user.Key(VK_RETURN); });
    EXPECT_TRUE(OpenSymbolSearch(&owner, "23", id));
    EXPECT_EQ(id.Left(2), "23");

    SetSearchedLists(nullptr);
    EXPECT_FALSE(OpenSymbolSearch(&owner, "2330", id));
    EXPECT_FALSE(PickSymbol(owner, "2330", id, name));
}

TEST_F(SymbolSearchTest, OffersTheUsersExchangesFirst)
{
    CSysParam parameters;
    Services().Set(&parameters);
    auto usual = GetUserExchangeOrder();
    parameters.UserDefExch.Add(7);
    EXPECT_EQ(GetUserExchangeOrder(), usual) << "the box above the choice isn't ticked";
    parameters.UserDefExchMode = 1;
    struct {
        CUIntArray& list;
        UINT exchange;
        const char* suffix;
    } choices[] = { { parameters.UserDefExch, 7, ".HK" }, { parameters.UserDefExch, 1, ".TW" },
        { parameters.UserDefExchOrder, 7, ".HK" } };
    for (auto& [list, exchange, suffix] : choices) {
        list.RemoveAll();
        list.Add(exchange);
        lists.GetSymbolTableMgr()->SetSearchOrder(GetUserExchangeOrder());
        CString id;
        owner.Then([&] { user.Key(VK_RETURN); });
        EXPECT_TRUE(OpenSymbolSearch(&owner, "0", id));
        EXPECT_EQ(id.Right(3), suffix);
    }
    Services().Set(static_cast<CSysParam*>(nullptr));
}

TEST_F(SymbolSearchTest, WritesTheChoiceIntoTheEdit)
{
    CEdit edit;
    ASSERT_TRUE(edit.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 24), &owner, 1));
    CString id, shown, typed;
    owner.Then([&] { user.Key(VK_RETURN); });
    EXPECT_EQ(PickValueToWindow(&edit, 10, "CM002", id), 1);
    edit.GetWindowText(typed);
    EXPECT_EQ(id + typed, "CM002黃金");

    edit.SetWindowText("2330");
    owner.Then([&] { user.Key(VK_RETURN); });
    EXPECT_EQ(PickSymbolIntoEdit(&edit, &owner, "", id, shown), 1);
    EXPECT_EQ(id, "2330.TW");
    edit.GetWindowText(typed);
    EXPECT_EQ(typed, shown);
    EXPECT_EQ(shown.Left(5), "2330 ");
}

TEST_F(SymbolSearchTest, ShowsTheSuffixOfForeignCodesOnly)
{
    CString text;
    auto& table = *lists.GetSymbolTableMgr();
    for (bool isDefault : { true, false }) {
        table.SetDefaultExchanges({ isDefault ? 1 : 7 });
        CString code = isDefault ? "2330" : "2330.TW";
        EXPECT_TRUE(GetSymbolDisplayName("2330.TW", text));
        EXPECT_EQ(text.SpanExcluding(" "), code);
        EXPECT_EQ(FormatSymbolTitle("2330.TW", "name", TRUE), "name(" + code + ")");
    }
    EXPECT_FALSE(GetSymbolDisplayName("no such symbol", text));
}

TEST_F(SymbolSearchTest, NamesTheEntriesOfServiceTables)
{
    auto first = GetStockInfoFirstText8();
    ASSERT_FALSE(first.IsEmpty());
    EXPECT_EQ(GetStockInfoEntryText8(first).Left(first.GetLength()), first);
    EXPECT_EQ(GetStockInfoEntryText8("no such code"), "Undefined");
    EXPECT_EQ(GetStockInfoFirstText(6), "");
    CString name, code, number;
    owner.Then([&] { user.Key(VK_ESCAPE); });
    EXPECT_TRUE(SearchOptionIndicator(&owner, "", name, code, number));
    EXPECT_EQ(code, "");
}
