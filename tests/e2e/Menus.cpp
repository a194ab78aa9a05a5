#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

#include <set>

namespace {

const auto Popup = Class("CXTPPopupBar");

// They end the session, bring another frame, or take away the bars that the test uses.
const std::set<int> LeftAlone { 1941, 1975, 57665, 6491, 6492, 6225, 6226, 6268, 6207, 6222, 6211, 6212, 6213, 6215,
    6216, 6217, 6266, 6267, 12002, 59393 };

class Menus : public testing::TestWithParam<std::vector<int>>, protected Terminal {
protected:
    struct Item {
        int id;
        CPoint place;
        std::string text;
        bool isEnabled;
    };

    // Of the menu that has just opened.
    std::vector<Item> ListItems(const std::vector<CRect>& others = {})
    {
        std::vector<Item> items;
        auto sight = Look();
        for (auto& seen : sight) {
            if (seen.kind == Seen::Command && !seen.text.empty() && sight[seen.parent].className == "CXTPPopupBar"
                && std::ranges::find(others, sight[seen.parent].rect) == others.end())
                items.push_back({ seen.id, seen.rect.CenterPoint(), seen.text, seen.isEnabled });
        }
        return items;
    }

    std::vector<CRect> ListPopups()
    {
        std::vector<CRect> popups;
        for (auto& seen : Popup.FindAll(Look()))
            popups.push_back(seen.rect);
        return popups;
    }

    std::size_t CountPopups() { return Popup.FindAll(Look()).size(); }

    std::vector<Item> Open(int button, const std::vector<std::size_t>& path)
    {
        Click(Command(button));
        WaitFor(Popup);
        auto items = ListItems();
        for (std::size_t depth = 0; depth < path.size(); ++depth) {
            auto others = ListPopups();
            ClickAt(items.at(path[depth]).place);
            WaitUntil("a sub-menu", [&] { return CountPopups() == depth + 2; });
            items = ListItems(others);
        }
        return items;
    }

    void CloseMenus()
    {
        while (CountPopups() > 0)
            Press("Escape");
    }

    void CloseWindows(const std::string& name)
    {
        const auto other = Match("another window", [](auto&, auto& seen) {
            return seen.kind == Seen::Window && seen.parent < 0 && seen.isActive && seen.className != "CMainFrame";
        });
        for (int tries = 0; Shows(other); ++tries) {
            auto window = WaitFor(other);
            std::printf("      window %s %s\n", window.className.c_str(), window.text.c_str());
            ASSERT_LT(tries, 6) << name << " stays open: " << window.className;
            if (auto no = Control(IDNO).FindAll(Look()); !no.empty())
                ClickAt(no[0].rect.CenterPoint());
            else
                Press(tries < 2 ? "Escape" : "alt+F4");
        }
    }

    void Walk(int button, const std::vector<std::size_t>& path = {})
    {
        auto items = Open(button, path);
        for (std::size_t i = 0; i < items.size(); ++i) {
            auto& item = items[i];
            std::printf("%d%*s %d %s %s\n", button, int(path.size() * 2), "", item.id, item.isEnabled ? "" : "GREY",
                item.text.c_str());
            std::fflush(stdout);
            if (!item.isEnabled || LeftAlone.contains(item.id))
                continue;
            if (CountPopups() != path.size() + 1) {
                CloseMenus();
                Open(button, path);
            }
            ClickAt(item.place);
            auto inner = path;
            inner.push_back(i);
            if (CountPopups() > path.size() + 1) {
                CloseMenus();
                Walk(button, inner);
                continue;
            }
            WaitUntilGone(Popup);
            for (auto& text : TextWith("檔案失敗").FindAll(Look()))
                ADD_FAILURE() << item.text << ": " << text.text;
            CloseWindows(item.text);
            if (!Shows(Command(button))) {
                auto tabs = Control(5061).FindAll(Look()).at(0).rect;
                ClickAt({ tabs.left + 20, tabs.CenterPoint().y });
            }
            if (auto title = Class("CChildFrame").FindAll(Look()); !title.empty())
                std::printf("      page %s\n", title[0].text.c_str());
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
    testing::Values(std::vector { 5031 }, std::vector { 5032 }, std::vector { 5033, 5034 }, std::vector { 5035, 5036 },
        std::vector { 5037, 5038, 5039 }, std::vector<int> { MenuButton }));
