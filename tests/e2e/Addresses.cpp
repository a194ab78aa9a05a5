/*
 * Checks which stock a page opens for when a command names none: the one last clicked, typed or
 * read about. The fixture is itself a Terminal, so the tests call its methods directly, and its
 * constructor leaves the program running and signed in. A typical step chooses a stock on the
 * first page, opens a page through the toolbar and looks for the code inside the pane that
 * appears. Later tests also cover the way back, addresses passed by a second start, and the
 * columns of different lists.
 */
#include "shell/DocumentCommands.h"
#include "tests/e2e/harness/Terminal.h"
#include "ui/BarCommands.h"

#include <gtest/gtest.h>

namespace {

const auto Bar = Class("CEazyToolBar"), Menu = Class("CXTPPopupBar"), Grid = Class("CQuoteGrid"),
           TickPage = Class("CTickPaneWnd"), Chart = Class("CKChartPaneWnd"), Home = Command("首頁");

// GoogleTest builds a new fixture for each test, so the tests don't share a running program. A
// test that wants a second run calls Quit, Start and SignIn itself.
class Addresses : public testing::Test, protected Terminal {
protected:
    Addresses()
    {
        StartBroker();
        Start();
        SignIn();
    }
    // The same caption can occur in several places, so the first click is confined to the toolbar
    // and the second to the popup it opens.
    void ChooseItem(const std::string& menu, const std::string& item)
    {
        Choose({ Command(menu).In(Bar), Command(item).In(Menu) });
    }
    // Goes home first because the page opened last need not show the list. The code may be a part
    // of the text, so "2317" finds "2317.TW".
    void ChooseStock(const std::string& code)
    {
        Click(Home);
        Click(TextWith(code).In(Grid));
    }
};

}

TEST_F(Addresses, AreForTheStockThatWasChosenLast)
{
    Click(TextWith("2330").In(Grid));
    Type("1101");
    Press("Return");
    WaitFor(TextWith("(1101)").In(TickPage));
    // The code typed before, 1101, must give way to this click.
    ChooseStock("2317");
    ChooseItem("個股", "技術分析");
    WaitFor(TextWith("(2317)").In(Chart));
    ChooseItem("個股", "相關頁面");
    WaitFor(Text("電子代工(2317)").In(Class("CQOStatusBar"))); // the tab of the workspace

    // Typed like a stock code, but it opens a page. The page must then take the stock clicked
    // before, not the digits.
    constexpr auto ChartPageNumber = "22";
    ChooseStock("1101");
    Type(ChartPageNumber);
    Press("Return");
    WaitFor(TextWith("(1101)").In(Chart));

    ChooseStock("2330");
    Click(Command(TrendPageButton));
    WaitFor(TextWith("(2330)").In(TickPage));

    // Headlines have no stock of their own.
    ChooseStock("2317");
    Click(Text("全部新聞"));
    ChooseItem("個股", "走勢與明細");
    WaitFor(TextWith("(2317)").In(TickPage));
    ChooseStock("2330");
    Choose({ Command("資訊").In(Bar), Command("新聞來源").In(Menu) });
    Press("Right Right Down Return");
    Click(Command("財經即時通").In(Menu));
    WaitFor(Text("臺股盤勢"));
    WaitFor(TextWith("(2330)").In(TickPage));

    ChooseItem("權證", "權證搜尋");
    Click(Text("市場統計"));
    // No row of this list is clicked: its first warrant has to count as the chosen one as soon as
    // the list is there.
    auto first = TextWith("030315");
    WaitFor(first.In(Grid));
    ChooseItem("權證", "權證走勢");
    WaitFor(first.In(TickPage));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Addresses, AreForTheStockOfAnArticleUntilTheUserTurnsToAPage)
{
    constexpr int MenuButton = 6260, ToggleNewsBar = 6253, CloseArticle = 9596;
    const auto chosen = TextWith("2317").In(Grid);
    // Opens an article from the news bar and closes it again, so that nothing but its effect on
    // the address remains. The default title names a stock.
    auto read = [&](const char* title = "煦毅") {
        Click(TextWith(title).In(Class("CDockNewsBar")));
        Click(Control(CloseArticle));
        WaitUntilGone(Control(CloseArticle));
    };
    // The title of the frame is awaited before the name, so the name is looked for in a chart that
    // has been opened.
    auto openChartOf = [&](const std::string& name) {
        ChooseItem("個股", "技術分析");
        WaitFor(Class("CChildFrame").Reading("技術分析"));
        WaitFor(TextWith(name).In(Chart));
    };
    Click(chosen);
    Choose(
        { Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu), Command(ToggleNewsBar).In(Menu) });
    read();
    openChartOf("煦毅(");
    Click(Home);
    Click(chosen);
    read();
    // The row is already selected, so the selection doesn't change. The click must still take the
    // address back from the article.
    Click(chosen); // once more
    openChartOf("(2317)");
    Click(Home);
    read();
    MoveMarketOn("20260105101100");
    // An article without a stock must leave the address as it was, so the chart is still the one
    // of the article before.
    read("美元指數"); // which names no stock
    openChartOf("煦毅(");
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Addresses, OfWarrantsAreForOneOnTheChosenStock)
{
    ChooseStock("2317");
    ChooseItem("權證", "權證走勢");
    // Any code that begins with 03 will do. The text found is kept, and the chart below must show
    // exactly that warrant, not just another one on the same stock.
    auto warrant = WaitFor(TextWith("(03").In(TickPage)).text;
    KeepPicture("warrant trend");
    ChooseStock("2317");
    ChooseItem("權證", "權證技術分析");
    WaitFor(Text(warrant).In(Chart));
    KeepPicture("warrant chart");
    // A future has no warrants here, so a message comes instead of a page, and Return has to close
    // it before the next menu can open.
    ChooseStock("FITX*1");
    ChooseItem("權證", "權證走勢");
    WaitFor(Text("此商品無相關權證!"));
    KeepPicture("no warrant");
    Press("Return");
    ChooseItem("權證", "權證試算");
    WaitFor(TextWith("(2330)").In(TickPage)); // the stock with which the analysis begins
    Click(Home);
    Type("1218"); // which has none either
    Press("Return");
    WaitFor(TextWith("(1218)").In(TickPage));
    ChooseItem("權證", "權證試算");
    WaitFor(Class("CFAPSymbolComboBoxEditCtrl").Reading("1218").In(Class("CQuotePaneWnd")));
    KeepPicture("analysis");
    Click(Class("CFAPSymbolComboBoxEditCtrl").In(Class("CQuotePaneWnd")));
    // Selects the old code so that the typed one replaces it.
    Press("ctrl+a");
    Type("2317");
    Press("Return");
    WaitFor(TextWith("(2317)").In(TickPage));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Addresses, LeadBackToWhatTheyHaveShown)
{
    const auto company = Class("CChildFrame").Reading("速覽(2317)"); // only the page itself knows this title
    ChooseStock("2317");
    ChooseItem("個股", "走勢與明細");
    // The click gives the pane the focus, so that the Home key reaches it and opens the company
    // page.
    Click(TextWith("(2317)").In(TickPage));
    Press("Home");
    WaitFor(company);
    ChooseItem("個股", "走勢與明細");
    WaitFor(TickPage);
    Click(Command(document_command::GoBack));
    WaitFor(company);
    Click(Home);
    Click(Text("FITX*1.TF").In(Grid));
    Type("AAPL.US");
    Press("Insert");
    Click(Text("AAPL.US").In(Grid));
    ChooseItem("個股", "公司速覽");
    WaitFor(Class("CChildFrame").Reading("速覽(AAPL"));
    const auto clicked = Class("CFAPSymbolComboBoxEditCtrl").Reading("AAPL.US");
    Click(TextWith("(AAPL").In(Class("CF10ProfileView")));
    WaitFor(clicked);
    // A second start hands its arguments to the running program and ends with 0. The page then
    // appears in the first one, which the following wait shows.
    EXPECT_EQ(RunSecond({ "x", "baseinfo", "1101.TW" }), 0);
    WaitFor(Class("CChildFrame").Reading("1101 水泥龍頭"));
    EXPECT_EQ(RunSecond({ "x", "industry", "1101.TW" }), 0);
    WaitFor(Class("CChildFrame").Reading("同業股票"));
    ChooseStock("2317");
    WaitUntilGone(clicked); // nobody has typed it
    ChooseItem("個股", "公司速覽");
    WaitFor(Class("CChildFrame").Reading("速覽("));
    EXPECT_EQ(Quit(), 0);

    Start();
    SignIn();
    WaitFor(Text("AAPL.US").In(Grid)); // the list from which he went there
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Addresses, OfListsWithOtherColumnsLeaveThoseOfTheFirstAsTheUserWantsThem)
{
    const auto price = Text("成交").In(Grid), bar = Text("漲跌幅圖").In(Grid);
    // Drags the right border of the price column and returns where the title's right edge ends up.
    // With that edge at 200 the drag goes from 203 to 283, and the edge must arrive at 280. This
    // works because the title moves with the border.
    auto widen = [&] {
        constexpr int Border = 3, Way = 80; // behind the title
        auto title = WaitFor(price).rect;
        auto y = title.CenterPoint().y;
        DragAt({ title.right + Border, y }, { title.right + Border + Way, y });
        WaitUntil("a wider column", [&] { return WaitFor(price).rect.right == title.right + Way; });
        return title.right + Way;
    };
    auto open = [&](const std::string& group, const std::string& list) {
        Choose({ Command("報價").In(Bar), Command(group).In(Menu), Command(list).In(Menu) });
        WaitFor(Class("CChildFrame").Reading(list));
    };
    open("集中市場", "水泥");
    auto right = widen();
    open("期貨", "近月期貨");
    WaitFor(Text("買進").In(Grid)); // the first that scrolls
    // Widens the same column in the other list. The result isn't needed, but the first list must
    // not follow.
    widen();
    RightClick(bar);
    Click(Command("刪除欄位").In(Menu));
    Press("Return"); // the program asks
    WaitUntilGone(bar);
    open("集中市場", "水泥");
    // Neither the second widening nor the deleted column may have reached this list: the width is
    // that of its own drag, and the bar is still there.
    EXPECT_EQ(WaitFor(price).rect.right, right);
    EXPECT_TRUE(Shows(bar));
    open("期貨", "近月期貨");
    // This column shows that the futures list is back. Without the wait, the bar could be missing
    // merely because nothing had been drawn.
    WaitFor(Text("未平倉").In(Grid));
    EXPECT_FALSE(Shows(bar));
    EXPECT_EQ(Quit(), 0);
}
