/*
 * Drives a shortcut bar, a task panel and a menu list with simulated clicks and keys, and checks
 * what they tell their parent. The parent is a real window that turns each notification into a
 * short word in a log, so one string comparison covers the codes, the ids and their order.
 */
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/side/MenuListBox.h"
#include "platform/toolkit/side/ShortcutBar.h"
#include "platform/toolkit/side/TaskPanel.h"

#include <gtest/gtest.h>

namespace {

class SideHost : public CWnd {
public:
    SideHost()
    {
        CreateEx(
            0, AfxRegisterWndClass(0), "Side", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 50, 50, 400, 400, nullptr, nullptr);
    }
    // Destroyed here, while the object is still a SideHost, so the override of WindowProc still
    // sees the last messages.
    ~SideHost() override { DestroyWindow(); }
    // Empties the log as it returns it, so each check sees only what came since the one before.
    CString Take() { return std::exchange(log, CString()); }
    CString log;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_XTP_MENULISTBOX)
            log += CString(FormatText("menu%d:%d ", static_cast<int>(wParam), static_cast<int>(lParam)));
        else if (message == WM_XTP_SHORTCUTBAR && wParam == 3)
            log += CString(FormatText("bar%d ", reinterpret_cast<CXTPShortcutBarItem*>(lParam)->GetID()));
        else if (message == WM_XTP_TASKPANEL)
            log += CString(FormatText(
                "task%d:%d ", static_cast<int>(wParam), reinterpret_cast<CXTPTaskPanelGroupItem*>(lParam)->GetID()));
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

}

TEST(SideControls, TellTheirParentWhatWasChosen)
{
    TestApp app;
    TestUser user(app);
    // Declared before the controls, so it is destroyed after them.
    SideHost host;

    CXTPShortcutBar bar;
    bar.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 300), &host, 1);
    CXTPTaskPanel panel;
    panel.Create(WS_CHILD, CRect(), &bar, 2);
    CWnd browser;
    browser.Create(AfxRegisterWndClass(0), "", WS_CHILD, CRect(), &bar, 3);
    bar.AddItem(10, &browser)->SetCaption("搜尋");
    bar.AddItem(11, &browser)->SetCaption("排行");
    bar.AddItem(12, &panel)->SetCaption("我的權證");
    auto* group = panel.AddGroup(1);
    group->SetExpandable(FALSE);
    for (int i = 0; i < 3; ++i)
        group->AddLinkItem(i)->SetCaption(CString(FormatText("清單%d", i)));
    // The browser was created without WS_VISIBLE, so the bar itself must have shown it, before any
    // click.
    EXPECT_TRUE(browser.IsWindowVisible());

    user.Click(bar, bar.GetItem(1)->GetRect().CenterPoint());
    EXPECT_TRUE(browser.IsWindowVisible()); // shared by both
    user.Click(bar, bar.GetItem(2)->GetRect().CenterPoint());
    EXPECT_TRUE(panel.IsWindowVisible() && !browser.IsWindowVisible());
    EXPECT_EQ(host.Take(), "bar11 bar12 ");
    // The page ends where the first item begins, so the items lie below it.
    EXPECT_EQ(CXTPClientRect(&panel).Height(), bar.GetItem(0)->GetRect().top);

    // From here on the panel's messages go straight to the host instead of to the bar.
    panel.SetParent(&host);
    EXPECT_TRUE(ShowsText(panel, "清單1"));
    user.Click(panel, group->GetAt(1)->GetRect().CenterPoint());
    // Focus is reported before the click, both with the link's id 1.
    EXPECT_EQ(host.Take(), "task2:1 task1:1 ");
    user.Key(VK_DOWN);
    user.Key(VK_RETURN);
    EXPECT_EQ(host.Take(), "task2:2 task1:2 ");
}

TEST(SideControls, AMenuListTellsTheItemThatWasClicked)
{
    TestApp app;
    TestUser user(app);
    SideHost host;
    CXTMenuListBox menu;
    menu.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 80, 300), &host, 6641);
    menu.SetMenuNotifyWindow(&host);
    for (auto* text : { "交易所", "新聞", "其他" })
        menu.AddMenuItem(text, IDI_INFORMATION);
    // One and a half rows down is the middle of the second row: with rows of 20, y is 30. The 1
    // expected below is therefore an index from zero.
    user.Click(menu, { 40, menu.GetItemHeight() * 3 / 2 });
    EXPECT_EQ(host.Take(), "menu1:6641 ");
}
