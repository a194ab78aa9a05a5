/*
 * Tests the strategy store against real files in a temporary folder. The first test takes records
 * through a save and a load by a second store, the second blocks the file until the user retries,
 * and the third feeds in partly and wholly unreadable files. The fixture counts in `saves` how
 * often the store asks to be saved.
 */
#include "trade/strategy/StrategyMgr.h"

#include "platform/file/file.h"
#include "platform/testing/app.h"
#include "platform/testing/fulldisk.h"
#include "platform/testing/modal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

struct History : testing::Test {
    History()
    {
        // mkdtemp writes the final name over the X's, so this must be a writable array and not a
        // literal.
        char name[] = "/tmp/strategiesXXXXXX";
        folder = mkdtemp(name);
    }
    ~History() override { std::filesystem::remove_all(folder.Std()); }

    void Write(const char* text) { std::ofstream(folder.Std() + "/StrategyHistory.xml") << text; }

    TestApp app;
    CString folder;
    int saves = 0;
    CStrategyMgr store { [this] { ++saves; } };
};

}

TEST_F(History, ComesBackAsItWas)
{
    EXPECT_FALSE(store.Save());
    EXPECT_FALSE(store.Load(folder));
    auto key = store.AddStrategy({ .CreateDate = 20260105,
        .Profit = 1500,
        .Units = { { "TXO18000A6.TF", -2, 71.5 }, { "A&B'<", 1, 120.12345 } } });
    store.AddStrategy({ .CreateDate = 20260106 });
    // Two additions ask once: the first was still unsaved when the second came.
    EXPECT_EQ(saves, 1);
    EXPECT_TRUE(store.Save());

    CStrategyMgr again;
    ASSERT_TRUE(again.Load(folder));
    ASSERT_EQ(again.GetCount(), 2);
    auto* record = again.FindStrategy(key);
    ASSERT_TRUE(record && record->Units.size() == 2);
    EXPECT_EQ(record->Units[0].Vol, -2);
    EXPECT_EQ(record->Units[1].ProdID, "A&B'<");
    // Prices are stored with three decimals, so 120.12345 comes back as 120.123.
    EXPECT_DOUBLE_EQ(record->Units[1].Price, 120.123);
    EXPECT_DOUBLE_EQ(record->Profit, 1500);
    EXPECT_FALSE(again.FindStrategy("") || again.GetStrategy(2) || again.RemoveStrategy("x"));
    EXPECT_TRUE(again.RemoveStrategy(key));
    EXPECT_EQ(again.GetStrategy(0)->CreateDate, 20260106);
}

TEST_F(History, IsSavedWithTheNextChangeAfterAFailure)
{
    ModalUser modal;
    store.Load(folder);
    auto path = folder + "/StrategyHistory.xml";
    // A directory that isn't empty takes the file's name, so the store can't write there until it
    // is removed.
    std::filesystem::create_directories((path + "/full").Std());
    store.AddStrategy({});
    EXPECT_FALSE(store.Save());
    store.AddStrategy({});
    // The failed save re-arms the request: one for the first addition, one for the second.
    EXPECT_EQ(saves, 2);
    modal.OnNext([&](CWnd& dialog) { // before another user's are loaded
        std::filesystem::remove_all(path.Std());
        dialog.SendMessage(WM_COMMAND, IDRETRY);
    });
    EXPECT_TRUE(store.Load(folder));
    EXPECT_EQ(store.GetCount(), 2);
}

TEST_F(History, LosesOnlyWhatCantBeRead)
{
    // Record b, whose unit has no Price, is dropped whole; c, without any units, stays.
    Write("<?xml version='1.0' encoding='big5' ?>\n<V3Strategys>\n<!-- kept -->"
          "<V3Strategy Key='a' CreateDate='20260105' Profit='0.000' Loss='0.000' >\r\n"
          "<Unit ProdID='X' Vol='-2'  Price='2.000' Order='old' Cancelled='1' />\r\n</V3Strategy>\r\n"
          "<V3Strategy Key='b' CreateDate='1' Profit='0' Loss='0' ><Unit ProdID='X' Vol='1' /></V3Strategy>"
          "<V3Strategy Key='c' CreateDate='1' Profit='0' Loss='0' /></V3Strategys>");
    ASSERT_TRUE(store.Load(folder));
    ASSERT_EQ(store.GetCount(), 2);
    EXPECT_TRUE(store.FindStrategy("a") && store.FindStrategy("c"));
    // Vol -2 with 1 cancelled was a sale of 3, hence -3.
    EXPECT_EQ(store.FindStrategy("a")->Units[0].Ordered, -3); // what was cancelled had left the volume

    auto saveAnother = [&] {
        store.AddStrategy({});
        EXPECT_TRUE(store.Save());
        return std::distance(std::filesystem::directory_iterator(folder.Std()), {});
    };
    Write("<V3Strategys><V3Strategy");
    EXPECT_FALSE(store.Load(folder));
    EXPECT_EQ(saveAnother(), 2) << "the damaged one stands beside the new one";
    // The temporary NoHandles lives until the end of the full expression, so it still holds during
    // Load.
    EXPECT_FALSE((NoHandles(), store.Load(folder)));
    EXPECT_EQ(saveAnother(), 3) << "and so does one that couldn't be opened just then";
}
