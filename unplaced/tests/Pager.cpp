/*
 * Checks that a pager scrolls a menu taller than itself and that clicks still reach the menu's
 * items. The host window is the parent of the pager and also receives the menu's choice.
 */
#include "unplaced/Pager.h"
#include "platform/testing/app.h"
#include "platform/testing/inject.h"
#include "platform/toolkit/side/MenuListBox.h"

#include <gtest/gtest.h>

namespace {

class Host : public CWnd {
public:
    Host()
    {
        CreateEx(0, AfxRegisterWndClass(0), "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 50, 50, 400, 400, nullptr, nullptr);
    }
    ~Host() override { DestroyWindow(); }
    int chosen = -1;
    int pagerHeight = 0;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // The menu passes the index of the chosen item in wParam.
        if (message == WM_XTP_MENULISTBOX)
            chosen = static_cast<int>(wParam);
        else if (message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->code == PGN_CALCSIZE)
            reinterpret_cast<NMPGCALCSIZE*>(lParam)->iHeight = pagerHeight;
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

}

TEST(Pager, ScrollsItsMenu)
{
    TestApp app;
    TestUser user(app);
    Host host;
    CXTPagerCtrl pager;
    pager.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 80, 100), &host, 6682);
    CXTMenuListBox menu;
    menu.Create(WS_CHILD | WS_VISIBLE, CRect(), &pager, 6641);
    menu.SetMenuNotifyWindow(&host);
    for (auto* text : { "交易所", "新聞", "其他" })
        menu.AddMenuItem(text, IDI_INFORMATION);
    host.pagerHeight = 3 * menu.GetItemHeight();
    pager.SetChild(&menu);
    user.Click(menu, { 40, 30 });
    EXPECT_EQ(host.chosen, 0);
    // More clicks than the scrolling needs; the surplus ones land on the last item.
    for (int i = 0; i < 10; ++i)
        user.Click(pager, { 40, 95 }); // the lower button, then what it uncovered
    // The furthest position is the menu's height less the 100 visible.
    EXPECT_EQ(pager.GetPos(), host.pagerHeight - 100);
    EXPECT_EQ(host.chosen, 2);
}
