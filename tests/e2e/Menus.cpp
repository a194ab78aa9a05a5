/*
 * Clicks its way through the program's menus, and checks that no item tried ends in the message
 * about a file that can't be opened and that the windows it brings up can be closed again. A menu
 * is reached by its button and a path of places, because it closes once an item is chosen and has
 * to be opened anew. Sub-menus are walked by recursion with a longer path, and after each chosen
 * item the walk returns to the pages. The parameters spread the menus over several tests, each
 * with its own program.
 */
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int WorkspaceTabs = 5061, NoButton = 7;
const std::string Store = "雲端策略中心"; // grey, since no test has one configured

// In the frame's menu: what ends the program or a login, puts the page, the frame or this menu away, or opens a second
// frame.
constexpr int PrintPreview = 6007;
constexpr int ChangesTheProgram[] = { ExitCommand, manager_command::Logout, manager_command::FirstDisconnect, MiniMode,
    HiddenMode, StandardMenu, NewQuoteFrame, NewTradeFrame, PrintPreview, ToggleFullScreen };

const auto Popup = Class("CXTPPopupBar");
// A negative parent marks a window of its own. It has to be active as well, so one that merely
// stands behind the frame isn't closed.
const auto OtherWindow = Match("another window", [](auto&, auto& seen) {
    return seen.kind == Seen::Window && seen.parent < 0 && seen.isActive && seen.className != "CMainFrame";
});

class MenuWalk : public testing::Test, protected Terminal {
protected:
    using Path = std::vector<std::size_t>; // places in the menus, from the outermost

    std::size_t CountPopups() { return Popup.FindAll(Look()).size(); }

    // The items of the menu that opened last.
    std::vector<Seen> Open(int button, const Path& path)
    {
        WaitUntil("the menu button", [&] {
            if (Shows(Control(NoButton))) // a question that came late
                Click(Control(NoButton));
            return Shows(Command(button).Enabled());
        });
        Click(Command(button));
        WaitFor(Popup);
        auto items = ListItems({});
        for (std::size_t depth = 0; depth < path.size(); ++depth) {
            // Handed to ListItems so that it leaves out the menus that were open already and
            // returns the items of the new one alone.
            auto before = Popup.FindAll(Look());
            ClickAt(items.at(path[depth]).rect.CenterPoint());
            // The outermost menu and one for each step are open by now. For the path { 3, 1 } that
            // means 2 after the first click and 3 after the second.
            WaitUntil("a sub-menu", [&] { return CountPopups() == depth + 2; });
            items = ListItems(before);
        }
        return items;
    }

    // Menus are compared by their rectangles, since a parent is a place within one look and says
    // nothing in the next. With no others given, the items of all open menus are returned.
    std::vector<Seen> ListItems(const std::vector<Seen>& others)
    {
        return Match("an item", [&](auto& sight, auto& seen) {
            return seen.kind == Seen::Command && !seen.text.empty() && sight[seen.parent].className == "CXTPPopupBar"
                && std::ranges::find(others, sight[seen.parent].rect, &Seen::rect) == others.end();
        }).FindAll(Look());
    }

    void WaitForEffect(const Path& path)
    {
        // A path of n steps has n + 1 menus open. More of them mean that the item had a sub-menu,
        // fewer that it was chosen and the menus are closing.
        WaitUntil("a sub-menu or the end of the menus", [&] { return CountPopups() != path.size() + 1; });
    }

    void CloseMenus()
    {
        while (CountPopups() > 0)
            Press("Escape");
    }

    // Closes what the item has opened and brings the pages back. A failed assertion leaves this
    // function only, and the walk goes on with the next item.
    void ReturnToPages(const std::string& item)
    {
        constexpr int MostWindows = 6, Patience = 50;
        // A window that is just closing can still be seen for a moment. It counts as staying only
        // if 50 looks in a row find it, and the first look without it ends the count.
        auto staysOpen = [this] {
            int looks = 0;
            while (looks < Patience && Shows(OtherWindow))
                ++looks;
            return looks == Patience;
        };
        // The first round takes a single look, so an item that opened no window costs no time. The
        // later ones are patient, as something has just been closed. Six attempts are made, with i
        // from 0 to 5, before the assertion fails.
        for (int i = 0; i == 0 ? Shows(OtherWindow) : staysOpen(); ++i) {
            KeepPicture(item + " " + std::to_string(i));
            ASSERT_LT(i, MostWindows) << item << " can't be closed";
            if (Shows(Control(NoButton))) // a question that can't be left unanswered
                Click(Control(NoButton));
            else
                Press(i == 0 ? "Escape" : "alt+F4");
        }
        if (Shows(Command(FirstTopMenuButton)))
            return;
        // Without the first menu button another kind of page is in front, so the first tab is
        // clicked. The point lies one height from the left edge: a strip from 0, 0 that is 20 high
        // gives 20, 10.
        auto tabs = WaitFor(Control(WorkspaceTabs)).rect;
        ClickAt({ tabs.left + tabs.Height(), tabs.CenterPoint().y });
    }

    // Tries the items of one menu. The outermost list is gone through to its end, but a sub-menu
    // is left after the first item in it that isn't itself a sub-menu.
    void Walk(int button, const Path& path = {})
    {
        auto items = Open(button, path);
        for (std::size_t i = 0; i < items.size(); ++i) {
            auto& item = items[i];
            EXPECT_TRUE(item.isEnabled || item.text.starts_with(Store)) << item.text;
            if (!item.isEnabled)
                continue;
            // A skipped item leaves the menu open, a chosen one closes it. The items keep their
            // old rectangles, so the menu has to open at the same place again.
            if (CountPopups() != path.size() + 1) {
                CloseMenus();
                Open(button, path);
            }
            ClickAt(item.rect.CenterPoint());
            WaitForEffect(path);
            if (CountPopups() > path.size() + 1) {
                CloseMenus();
                // Item 2 in the menu at { 1 } is walked as { 1, 2 }, from the button down again.
                auto inner = path;
                inner.push_back(i);
                Walk(button, inner);
                continue;
            }
            WaitUntilGone(Popup);
            EXPECT_FALSE(Shows(TextWith("開啟檔案失敗"))) << item.text;
            ReturnToPages(item.text);
            if (!path.empty())
                break; // the lists of a group have the same address
        }
        CloseMenus();
    }

    // Tries every step-th item from first on: 1 and 4 give the items 1, 5, 9 and so on. Sub-menus
    // are walked with the defaults, and so completely.
    void WalkFrameMenu(const Path& path, std::size_t first = 0, std::size_t step = 1)
    {
        auto items = Open(MenuButton, path);
        auto reopen = [&] {
            CloseMenus();
            items = Open(MenuButton, path);
        };
        for (std::size_t i = first; i < items.size(); i += step) {
            // A copy, because reopen replaces the list while the old check mark is still needed
            // for the comparison below.
            auto item = items[i];
            if (!item.isEnabled || std::ranges::find(ChangesTheProgram, item.id) != std::end(ChangesTheProgram))
                continue;
            ClickAt(item.rect.CenterPoint());
            WaitForEffect(path);
            if (CountPopups() > path.size() + 1) {
                auto inner = path;
                inner.push_back(i);
                CloseMenus();
                WalkFrameMenu(inner);
            } else {
                EXPECT_FALSE(Shows(TextWith("開啟檔案失敗"))) << item.text;
                ReturnToPages(item.text);
            }
            reopen();
            // The list may be shorter after the item has done its work, hence the look at its
            // size.
            if (i < items.size() && items[i].isChecked != item.isChecked) { // what was switched on is switched off
                ClickAt(items[i].rect.CenterPoint());
                reopen();
            }
        }
        CloseMenus();
    }

    void LeaveNewPage() // which would ask at the end
    {
        Click(Command("首頁"));
        // The question may come late or not at all, so it is answered whenever a look finds it,
        // until no page has the name of a new one.
        WaitUntil("a delivered page", [&] {
            if (Shows(Control(NoButton)))
                Click(Control(NoButton));
            return !Shows(Class("CChildFrame").Reading("未命名"));
        });
    }
};

// The parameter: some of the menus on the bar, so that their tests run side by side.
class Menus : public MenuWalk, public testing::WithParamInterface<std::vector<int>> { };

// The parameters: a group of the frame's menu; the first item that is chosen, and the distance to the next.
class FrameMenu : public MenuWalk,
                  public testing::WithParamInterface<std::tuple<std::size_t, std::size_t, std::size_t>> { };

}

TEST_P(FrameMenu, LeadsSomewhere)
{
    StartBroker();
    StartTrading();
    auto [group, first, step] = GetParam();
    WalkFrameMenu({ group }, first, step);
    LeaveNewPage();
    EXPECT_EQ(Quit(), 0);
}

// Three groups in two halves, the even and the odd places, make six tests.
INSTANTIATE_TEST_SUITE_P(OfTradingSettingsHelp, FrameMenu,
    testing::Combine(testing::Values(0, 3, 4), testing::Values(0, 1), testing::Values(2)));
// Two groups in quarters make eight tests. The first items run from 0 to one below the step, so
// each place is tried in exactly one of them.
INSTANTIATE_TEST_SUITE_P(
    OfPagesView, FrameMenu, testing::Combine(testing::Values(1, 2), testing::Values(0, 1, 2, 3), testing::Values(4)));

TEST_P(Menus, LeadSomewhere)
{
    StartBroker();
    StartTrading();
    // The buttons of one parameter share a program, so each walk has to leave the menus closed for
    // the next.
    for (int button : GetParam())
        Walk(button);
    EXPECT_EQ(Quit(), 0);
}

INSTANTIATE_TEST_SUITE_P(Of, Menus,
    testing::Values(std::vector { 5031 }, std::vector { 5032 }, std::vector { 5033 }, std::vector { 5034 },
        std::vector { 5035, 5036 }, std::vector { 5037, 5038 }, std::vector { 5039 }));
