#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int WorkspaceTabs = 5061;
const std::string Store = "策略商城"; // grey, since no test has one configured

const auto Popup = Class("CXTPPopupBar");
const auto OtherWindow = Match("another window", [](auto&, auto& seen) {
    return seen.kind == Seen::Window && seen.parent < 0 && seen.isActive && seen.className != "CMainFrame";
});

// The parameter: some of the menus on the bar, so that their tests run side by side.
class Menus : public testing::TestWithParam<std::vector<int>>, protected Terminal {
protected:
    using Path = std::vector<std::size_t>; // places in the menus, from the outermost

    std::size_t CountPopups() { return Popup.FindAll(Look()).size(); }

    // The items of the menu that opened last.
    std::vector<Seen> Open(int button, const Path& path)
    {
        Click(Command(button));
        WaitFor(Popup);
        auto items = ListItems({});
        for (std::size_t depth = 0; depth < path.size(); ++depth) {
            auto before = Popup.FindAll(Look());
            ClickAt(items.at(path[depth]).rect.CenterPoint());
            WaitUntil("a sub-menu", [&] { return CountPopups() == depth + 2; });
            items = ListItems(before);
        }
        return items;
    }

    std::vector<Seen> ListItems(const std::vector<Seen>& others)
    {
        return Match("an item", [&](auto& sight, auto& seen) {
            return seen.kind == Seen::Command && !seen.text.empty() && sight[seen.parent].className == "CXTPPopupBar"
                && std::ranges::find(others, sight[seen.parent].rect, &Seen::rect) == others.end();
        }).FindAll(Look());
    }

    void CloseMenus()
    {
        while (CountPopups() > 0)
            Press("Escape");
    }

    void ReturnToPages(const std::string& item)
    {
        constexpr int MostWindows = 6;
        for (int i = 0; Shows(OtherWindow); ++i) {
            ASSERT_LT(i, MostWindows) << item << " can't be closed";
            Press(i == 0 ? "Escape" : "alt+F4");
        }
        if (Shows(Command(FirstTopMenuButton)))
            return;
        auto tabs = WaitFor(Control(WorkspaceTabs)).rect;
        ClickAt({ tabs.left + tabs.Height(), tabs.CenterPoint().y });
    }

    void Walk(int button, const Path& path = {})
    {
        auto items = Open(button, path);
        for (std::size_t i = 0; i < items.size(); ++i) {
            auto& item = items[i];
            EXPECT_TRUE(item.isEnabled || item.text.starts_with(Store)) << item.text;
            if (!item.isEnabled)
                continue;
            if (CountPopups() != path.size() + 1) {
                CloseMenus();
                Open(button, path);
            }
            ClickAt(item.rect.CenterPoint());
            WaitUntil("a sub-menu or the end of the menus", [&] { return CountPopups() != path.size() + 1; });
            if (CountPopups() > path.size() + 1) {
                CloseMenus();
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
};

}

TEST_P(Menus, LeadSomewhere)
{
    StartBroker();
    Start();
    SignIn();
    SignInToTrading();
    for (int button : GetParam())
        Walk(button);
    EXPECT_EQ(Quit(), 0);
}

INSTANTIATE_TEST_SUITE_P(Of, Menus,
    testing::Values(std::vector { 5031 }, std::vector { 5032 }, std::vector { 5033 }, std::vector { 5034 },
        std::vector { 5035, 5036 }, std::vector { 5037, 5038 }));
