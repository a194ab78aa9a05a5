/*
 * Runs the terminal and judges its lists of quotes by what can be seen: live changes, order,
 * columns, editing, copying and export. The first test opens a page of its own from a file. The
 * others share a fixture that is itself the terminal and writes the user's list before the start.
 * OpenTerminal also measures the first pane, and the helpers that search or click in that pane
 * depend on this, so it has to come first. What must last is checked by ending or killing the
 * terminal and opening it again.
 */
#include "pages/PageCommands.h"
#include "pages/pane/PaneCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <ranges>

namespace {

constexpr int CategorySelector = 1275, ListSelector = 1276, RotateButton = 8057, ScrollBar = 8058;

// One pane that may switch between the user's lists and the international markets.
constexpr const char* Page
    = "<Page Version='116'><PageData Index='0' Active='0' Size='999,999'>"
      "<Cell Index='0' ModeNo='1' Active='0'><Modes Index='0'><Param Rect='1,1,998,998' Mode='4' "
      "SyncID='-1'/>"
      "<Mode Index='4' Init='1' ShowTitle='1' LockSymbol='0' LockGroup='0' Column='1' "
      "CycleMode='0' CycleTime='3' SortColumn='-1' Ascending='0' ListID='1,' GroupType='1,2' "
      "GroupID='U,G03010' SelectedGroup='0,1'/></Modes></Cell></PageData></Page>";

// Sorted, so that two looks differ only when a text has changed, not when the same texts are found
// in another order.
std::vector<std::string> TextsOfGrid(Terminal& terminal)
{
    std::vector<std::string> texts;
    for (auto& seen : TextWith("").In(Class("CQuoteGrid")).FindAll(terminal.Look()))
        texts.push_back(seen.text);
    std::ranges::sort(texts);
    return texts;
}

// The code with the smallest top edge, or an empty string while no American share is shown, which
// the test takes as a sign to wait on.
std::string FirstCode(Terminal& terminal)
{
    auto codes = TextWith(".US").In(Class("CQuoteGrid")).FindAll(terminal.Look());
    return codes.empty() ? "" : std::ranges::min(codes, {}, [](auto& seen) { return seen.rect.top; }).text;
}

const auto Menu = Class("CXTPPopupBar");

// The start page, whose first pane shows the user's own list.
class OwnList : public testing::Test, protected Terminal {
protected:
    using Codes = std::vector<std::string>;

    OwnList()
    {
        auto folder = GetFolder() + "/User/demo/Data";
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/SymbolList.xml") << "<SymbolList Default='0'><List ID='Mine' Name='Mine' "
                                                     "Value='2330.TW,2317.TW,2888.TW,TSE.TW'/></SymbolList>";
    }
    // The page counts as settled when a look finds the first pane where it was last seen and
    // 2317.TW within it. The exchange stores the new place before Shows runs, so Own already
    // searches the current rectangle.
    void OpenTerminal()
    {
        Start();
        SignIn();
        WaitUntil("the page to fill the frame", [&] {
            auto panes = Class("CQuotePaneWnd").FindAll(Look());
            if (panes.empty())
                return false;
            // Left plus top finds the pane nearest the upper left corner: one at (0, 80) gives 80
            // and wins over one at (500, 80) with 580.
            auto first = std::ranges::min(panes, {}, [](auto& pane) { return pane.rect.left + pane.rect.top; });
            return std::exchange(m_place, first.rect) == first.rect && Shows(Own(Text("2317.TW")));
        });
    }
    void Restart()
    {
        ASSERT_EQ(Quit(), 0);
        OpenTerminal();
    }
    // The condition reads m_place when a look is searched, not when the match is made, so a match
    // follows a pane that has moved. It must not outlive the fixture.
    Match Own(const Match& match) const
    {
        return match.In(Class("CQuoteGrid")).Where("in the first pane", [this](auto& seen) {
            return m_place.PtInRect(seen.rect.CenterPoint());
        });
    }
    // Compares the whole list from top to bottom, so a missing, additional or misplaced row keeps
    // it waiting. The expected codes also name the wait.
    void WaitForRows(const Codes& codes)
    {
        WaitUntil(testing::PrintToString(codes), [&] {
            auto rows = Own(TextWith(".TW")).FindAll(Look());
            std::ranges::sort(rows, {}, [](auto& row) { return row.rect.top; });
            return std::ranges::equal(rows, codes, {}, &Seen::text);
        });
    }
    // Eight pixels above the lower edge, far from the column titles: with a bottom of 600 the
    // click goes to y = 592.
    void OpenBodyMenu() { ClickAt({ m_place.CenterPoint().x, m_place.bottom - 8 }, RightButton); }
    // Waits for the menu to close, so that the next click or search does not meet it.
    void ChooseInMenu(const std::vector<Match>& path)
    {
        Choose(path);
        WaitUntilGone(Menu);
    }

    CRect m_place;
    // The order after one click on the price column; a second click turns it round.
    const Codes dearestFirst { "TSE.TW", "2330.TW", "2317.TW", "2888.TW" };
};

}

TEST(WatchLists, TickSwitchAndScroll)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    auto file = terminal.GetFolder() + "/lists.qop";
    std::ofstream(file) << Page;
    terminal.RunSecond({ file });
    terminal.WaitFor(Control(CategorySelector));
    terminal.WaitFor(Text("2330.TW"));
    // Taken only once a known row is there, or the first filling of the grid could pass for a
    // changed quote.
    auto before = TextsOfGrid(terminal);
    terminal.WaitUntil("a quote to change", [&] { return TextsOfGrid(terminal) != before; });

    terminal.Click(Control(CategorySelector));
    terminal.Press("Down Return");
    terminal.WaitFor(Text("HSI.HK"));
    terminal.Click(Control(ListSelector));
    terminal.Click(Text("美股"));
    terminal.WaitUntilGone(Text("HSI.HK"));

    terminal.WaitUntil("the American shares", [&] { return !FirstCode(terminal).empty(); });
    // The top row serves as the mark for all that follows: the wheel takes it away, a click high
    // on the scroll bar brings it back and the rotate button replaces the list.
    auto first = FirstCode(terminal);
    terminal.ClickAt(terminal.WaitFor(Class("CQuoteGrid")).rect.CenterPoint(), Terminal::WheelDown);
    terminal.WaitUntilGone(Text(first));
    auto bar = terminal.WaitFor(Control(ScrollBar)).rect;
    terminal.ClickAt({ bar.CenterPoint().x, bar.top + 20 });
    terminal.WaitFor(Text(first));
    terminal.Click(Control(RotateButton));
    terminal.WaitUntilGone(Text(first));
}

TEST_F(OwnList, MarksAChangedCellForAWhile)
{
    OpenTerminal();
    // Above the digits. An index trades seldom enough for its mark to end.
    auto findPlace = [&](const char* column) {
        auto row = WaitFor(Own(Text("TSE.TW"))).rect;
        return CPoint(WaitFor(Own(Text(column))).rect.CenterPoint().x, row.top + 1);
    };
    auto volume = findPlace("單量");
    // The name column of the same row lends the colour of an unmarked cell, so no fixed colour has
    // to be known here.
    auto plain = ColorAt(findPlace("商品"));
    WaitUntil("a trade to be marked", [&] { return ColorAt(volume) != plain; });
    WaitUntil("the mark to end", [&] { return ColorAt(volume) == plain; });
}

TEST_F(OwnList, KeepsItsOrderAndColumnsOverARestart)
{
    OpenTerminal();
    Click(Own(Text("成交")));
    WaitForRows(dearestFirst);

    RightClick(Own(Text("買進")));
    ChooseInMenu({ Command("刪除欄位") });
    Click(Control(IDYES));
    WaitUntilGone(Own(Text("買進")));
    RightClick(Own(Text("賣出")));
    ChooseInMenu({ Command("插入欄位"), Command("行情"), Command("均價") });
    WaitFor(Own(Text("均價")));
    OpenBodyMenu();
    ChooseInMenu({ Command("顯示欄框標題") });
    // The list selector appears with the pane's title, so its presence after the restart shows
    // that this setting was kept too.
    WaitFor(Control(ListSelector));

    Restart();
    WaitFor(Control(ListSelector));
    WaitForRows(dearestFirst);
    EXPECT_LT(WaitFor(Own(Text("均價"))).rect.left, WaitFor(Own(Text("成交"))).rect.left);
    EXPECT_FALSE(Shows(Own(Text("買進"))));
    // One click now gives the reverse order. Had only the rows been kept and not the sorting, this
    // click would have put the dearest first again.
    Click(Own(Text("成交")));
    WaitForRows({ dearestFirst.rbegin(), dearestFirst.rend() });
}

TEST_F(OwnList, TakesPastedSymbolsAndKeepsThemThroughACrash)
{
    constexpr int EntryEdit = 1122;
    OpenTerminal();
    Hover(Own(Text("2317.TW")));
    RightClick(Own(Text("2317.TW")));
    ChooseInMenu({ Command("編輯商品") });
    auto entry = Control(EntryEdit);
    WaitFor(entry.Focused());
    Type("1101, 2330 1218");
    Press("shift+Home ctrl+x");
    // The text must have left the field before it is pasted, or the paste would prove nothing
    // about the clipboard.
    WaitUntilGone(entry.Reading("1101"));
    Press("ctrl+v Return");
    // The symbols go in below 2317.TW, the row that was clicked. 2330 is already in the list and
    // is not added a second time.
    Codes edited { "2330.TW", "2317.TW", "1101.TW", "1218.TW", "2888.TW", "TSE.TW" };
    WaitForRows(edited);
    Click(Control(IDOK));
    WaitUntilGone(entry);

    // The last symbol added is the selected row, so Delete takes 1218.TW.
    Press("Delete");
    std::erase(edited, "1218.TW");
    WaitForRows(edited);
    // A killed program cannot save on its way out, so the edits must have been written before.
    Kill();
    OpenTerminal();
    WaitForRows(edited);
}

TEST_F(OwnList, LeadsToItsSettingsAndToTheAlertsOfASymbol)
{
    OpenTerminal();
    Click(Own(Text("TSE.TW")));
    Press("Menu");
    WaitFor(Command(CmdPaneSettings).In(Menu).Enabled());
    Press("Escape");
    WaitUntilGone(Menu);
    Press("alt+Return");
    const auto cancel = Control(IDCANCEL).In(Window("報價組合設定"));
    Click(cancel);
    WaitUntilGone(cancel);

    Hover(Own(Text("2888.TW")));
    RightClick(Own(Text("2888.TW")));
    ChooseInMenu({ Command(CmdSymbolAlert) });
    WaitFor(TextWith("2888").In(Window("警示")));
    Click(Control(IDCANCEL).In(Window("警示")));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(OwnList, IsCopiedWithItsOrderIntoANewPage)
{
    constexpr int NewPage = 6001;
    OpenTerminal();
    Click(Own(Text("成交")));
    WaitForRows(dearestFirst);
    OpenBodyMenu();
    ChooseInMenu({ Command(page_command::Copy).In(Menu) });

    Click(Command(NewPage));
    Click(Control(IDOK));
    WaitUntilGone(Class("CQuotePaneWnd"));
    // The copied pane will stand in another place. Own searches m_place, so it is set to the empty
    // frame before the paste.
    m_place = WaitFor(Class("CPaneFrame")).rect;
    Press("ctrl+v");
    WaitForRows(dearestFirst);
}

TEST_F(OwnList, IsRestoredAsDeliveredOnlyAfterAYes)
{
    auto restore = [&](int answer) {
        OpenBodyMenu();
        Choose({ Command(page_command::AskRestoreSystemPage).In(Menu) });
        Click(Control(answer));
        WaitUntilGone(Control(answer));
    };
    OpenTerminal();
    Click(Own(Text("成交")));
    WaitForRows(dearestFirst);
    restore(IDNO);
    WaitForRows(dearestFirst);
    restore(IDYES);
    // The order in which the fixture wrote the list, before any sorting.
    WaitForRows({ "2330.TW", "2317.TW", "2888.TW", "TSE.TW" });
}

TEST_F(OwnList, GoesIntoASheetInTheOrderShown)
{
    OpenTerminal();
    Click(Own(Text("成交")));
    WaitForRows(dearestFirst);
    OpenBodyMenu();
    Choose({ Command("Excel輸出"), Command("組合內所有商品") });
    WaitFor(TextWith("檔案名稱"));
    // Typed without an ending; the sheet is then read as list.csv.
    Type(GetFolder() + "/list");
    Press("Return");
    WaitFor(Text("匯出成功"));

    std::ifstream sheet(GetFolder() + "/list.csv");
    std::string line;
    std::getline(sheet, line);
    // The byte order mark comes before the first column title.
    EXPECT_TRUE(line.starts_with("\uFEFF代碼,商品,")) << line;
    for (auto& code : dearestFirst) {
        std::getline(sheet, line);
        EXPECT_TRUE(line.starts_with(code + ",")) << line;
        // Counts cells that start with a single minus. A falling price gives two, the change and
        // its ratio, and a rising one gives none. A lone "-" or a "--" is not counted.
        auto falls = std::ranges::count_if(std::views::split(line, ','),
            [](auto cell) { return cell.size() > 1 && cell[0] == '-' && cell[1] != '-'; });
        EXPECT_NE(falls, 1) << "the change and its ratio both have their sign: " << line;
    }
}
