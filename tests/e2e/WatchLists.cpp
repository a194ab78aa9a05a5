#include "tests/e2e/harness/Terminal.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

constexpr int CategorySelector = 1275, ListSelector = 1276, ScrollBar = 8058;

// One pane that may switch between the user's lists and the international markets.
constexpr const char* Page
    = "<Page Version='116'><PageData Index='0' Active='0' Size='999,999'>"
      "<Cell Index='0' ModeNo='1' Active='0'><Modes Index='0'><Param Rect='1,1,998,998' Mode='4' "
      "SyncID='-1'/>"
      "<Mode Index='4' Init='1' ShowTitle='1' LockSymbol='0' LockGroup='0' Column='1' "
      "CycleMode='0' CycleTime='3' SortColumn='-1' Ascending='0' ListID='1,' GroupType='1,2' "
      "GroupID='U,G03010' SelectedGroup='0,1'/></Modes></Cell></PageData></Page>";

std::vector<std::string> TextsOfGrid(Terminal& terminal)
{
    std::vector<std::string> texts;
    for (auto& seen : TextWith("").In(Class("CQuoteGrid")).FindAll(terminal.Look()))
        texts.push_back(seen.text);
    std::ranges::sort(texts);
    return texts;
}

std::string FirstCode(Terminal& terminal)
{
    auto codes = TextWith(".US").In(Class("CQuoteGrid")).FindAll(terminal.Look());
    return codes.empty() ? "" : std::ranges::min(codes, {}, [](auto& seen) { return seen.rect.top; }).text;
}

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
    auto before = TextsOfGrid(terminal);
    terminal.WaitUntil("a quote to change", [&] { return TextsOfGrid(terminal) != before; });

    terminal.Click(Control(CategorySelector));
    terminal.Press("Down Return");
    terminal.WaitFor(Text("HSI.HK"));
    terminal.Click(Control(ListSelector));
    terminal.Click(Text("美股"));
    terminal.WaitUntilGone(Text("HSI.HK"));

    terminal.WaitUntil("the American shares", [&] { return !FirstCode(terminal).empty(); });
    auto first = FirstCode(terminal);
    terminal.ClickAt(terminal.WaitFor(Class("CQuoteGrid")).rect.CenterPoint(), Terminal::WheelDown);
    terminal.WaitUntilGone(Text(first));
    auto bar = terminal.WaitFor(Control(ScrollBar)).rect;
    terminal.ClickAt({ bar.CenterPoint().x, bar.top + 20 });
    terminal.WaitFor(Text(first));
}
