#include "news/board/MsgBoardDlg.h"

#include "platform/file/file.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "services/ServiceHost.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

class MessageRecords : public testing::Test {
protected:
    MessageRecords()
    {
        AfxSetResourceHandle(LoadLibrary("qoVersion"));
        SetProgramFolder(m_folder.string());
        EnsureMessageFolder();
    }
    ~MessageRecords() override { std::filesystem::remove_all(m_folder); }

    std::optional<std::string> ReadDay(const char* date)
    {
        return ReadWholeFile((m_folder / "MsgRec" / (std::string("MSGREC") + date + ".xml")).string());
    }

    TestClock m_clock { 1'718'000'000 }; // 2024-06-10 14:13:20 in Taipei
    std::filesystem::path m_folder = std::filesystem::temp_directory_path() / ("board" + std::to_string(getpid()));
};

}

TEST_F(MessageRecords, KeepsEachDayInAFileOfItsOwn)
{
    auto first = MakeMsgItem({ "7", "qo", "<b>停機</b> & \"公告\"", "市場", "20240609", "http://a/?x=1&y=2",
        "第一行\r\n&lt;script>股票😀", "1", "12" });
    auto second = MakeMsgItem({ .id = "8", .title = "今日" });
    EXPECT_EQ(first.Time.Format(), "2024/06/09 14:13:20");
    EXPECT_TRUE(SaveMessageRecords({ first, second }, "CN"));
    EXPECT_TRUE(SaveMessageRecords({ second }, "TW"));
    EXPECT_NE(ReadDay("20240609")->find("gb2312"), std::string::npos);
    EXPECT_NE(ReadDay("20240610")->find("big5"), std::string::npos);

    auto loaded = LoadMessageRecords();
    ASSERT_EQ(loaded.size(), 3U);
    std::ranges::sort(loaded, {}, [](auto& item) { return item.ID; });
    for (auto* item : { &loaded[0], &first })
        item->Content.Remove('\r');
    EXPECT_EQ(loaded[0], first);
    EXPECT_EQ(loaded[2], second);
}

TEST_F(MessageRecords, PutsADamagedDayAside)
{
    auto file = m_folder / "MsgRec" / "MSGREC20240610.xml";
    WriteWholeFile(file.string(), "<MsgRec><Msg");
    EXPECT_TRUE(LoadMessageRecords().empty());
    SaveMessageRecords({ MakeMsgItem({ .title = "新" }) }, "TW");
    EXPECT_EQ(LoadMessageRecords().size(), 1U);
    auto files = std::filesystem::directory_iterator(m_folder / "MsgRec");
    EXPECT_EQ(std::distance(begin(files), end(files)), 2);
}

TEST_F(MessageRecords, AreShownByAge)
{
    COleDateTime today(2024, 6, 10, 12, 0, 0);
    struct {
        COleDateTime time;
        const char* group;
    } cases[] = {
        { { 2024, 6, 10, 0, 0, 0 }, "今日訊息" },
        { { 2024, 6, 9, 23, 0, 0 }, "本月訊息" },
        { { 2024, 5, 31, 0, 0, 0 }, "今年訊息" },
        { { 2023, 12, 31, 0, 0, 0 }, "舊訊息" },
    };
    for (auto& c : cases)
        EXPECT_EQ(GetAgeGroup(c.time, today), c.group);

    TestApp app;
    CMsgBoardDlg board;
    SaveMessageRecords({ MakeMsgItem({ .title = "昨日", .date = "20240609", .content = "<i>內容</i>" }) }, "TW");
    board.AddMessages({ MakeMsgItem({ .title = "不顯示" }) });
    ASSERT_TRUE(board.Create(board.GetTemplateId()));
    board.AddMessages({ MakeMsgItem({ .title = "剛到" }) });
    board.ShowWindow(SW_SHOW);
    app.Pump();
    auto* table = board.GetDlgItem(6966);
    auto newest = FindText(*table, "剛到"), older = FindText(*table, "昨日");
    ASSERT_TRUE(newest && older);
    EXPECT_LT(newest->rect.top, older->rect.top);
    EXPECT_TRUE(ShowsText(*table, "<i>內容</i>"));
    EXPECT_FALSE(ShowsText(*table, "不顯示"));
}
