#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"
#include "ui/BarCommands.h"

#include <gtest/gtest.h>

namespace {

constexpr int AddButton = 1101, RemoveButton = 1102, UpButton = 1103, TextAtRight = 1179;
constexpr int FirstOwnBarToggle = 6215;

const auto Menu = Class("CXTPPopupBar");
const auto Sheet = Window("自訂工具列");
const auto Available = Control(1225).In(Sheet);
const auto Chosen = Control(1226).In(Sheet);
const auto SaveAs = Text("另存新頁").In(Class("CQOToolBar"));

class CustomBars : public testing::Test, protected Terminal {
protected:
    void OpenTerminal()
    {
        Start();
        SignIn();
        WaitFor(Text("2330.TW").In(Class("CQuotePaneWnd")));
    }
    void OpenSheet(const Match& onBar)
    {
        RightClick(onBar);
        Click(Command(CustomizeBars).In(Menu));
        WaitFor(Available);
    }
    void CloseSheet(int button)
    {
        Click(Control(button).In(Sheet));
        WaitUntilGone(Sheet);
    }
};

}

TEST_F(CustomBars, ABarIsPutTogetherOutlastsARestartAndGoesWithItsLastButton)
{
    OpenTerminal();
    OpenSheet(Command(MenuButton));
    DoubleClick(Text("另存新頁").In(Available));
    WaitFor(Text("另存新頁").In(Chosen));
    Click(Text("開啟舊頁").In(Available));
    Click(Control(AddButton));
    Click(Control(UpButton));
    Click(Control(TextAtRight));
    Press("alt+b");
    WaitUntilGone(Text("另存新頁").In(Chosen));
    CloseSheet(IDOK);
    WaitFor(SaveAs);
    Kill();

    OpenTerminal();
    auto open = Text("開啟舊頁").In(Class("CQOToolBar"));
    EXPECT_LT(WaitFor(open).rect.left, WaitFor(SaveAs).rect.left);
    OpenSheet(SaveAs);
    Click(Control(RemoveButton));
    WaitFor(Text("開啟舊頁").In(Available));
    CloseSheet(IDCANCEL);

    OpenSheet(open);
    Click(Control(RemoveButton));
    WaitFor(Text("開啟舊頁").In(Available));
    Click(Control(RemoveButton));
    WaitFor(Control(AddButton).Focused());
    CloseSheet(IDOK);
    WaitUntilGone(SaveAs);
    RightClick(Command(MenuButton));
    EXPECT_FALSE(WaitFor(Command(FirstOwnBarToggle).In(Menu)).isEnabled);
    Press("Escape");
    EXPECT_EQ(Quit(), 0);
}

TEST_F(CustomBars, AFrameAlwaysHasItsMenuAndADoubleClickLeavesItOpen)
{
    const auto standard = Class("CXTPMenuBar");
    OpenTerminal();
    DoubleClick(Command("看盤"));
    WaitFor(Command("自選看盤").In(Menu));
    Press("Escape");
    WaitUntilGone(Menu);
    Choose({ Command(MenuButton), Command("檢視"), Command("工具列"), Command("書籤列") });
    Choose({ Command(MenuButton), Command("檢視"), Command("功能列") });
    WaitFor(Command("看盤").In(standard));
    EXPECT_FALSE(Shows(Command(MenuButton)));
    KeepPicture("standard-menu");
    Choose({ Command("檢視").In(standard), Command("功能列") });
    WaitFor(Command(MenuButton));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(CustomBars, WhatHasNoRoomStandsInAMenu)
{
    OpenTerminal();
    ClickAt({ MonitorSize.cx - 26, 9 }); // it fills the monitor no more
    ResizeWindow({ 500, 600 });
    WaitFor(Class("CMainFrame").Where("narrow", [](auto& seen) { return seen.rect.right < 520; }));
    for (auto* name : { "CEazyToolBar", "CQOToolBar" }) {
        auto bar = WaitFor(Class(name)).rect;
        ClickAt({ bar.right - 7, bar.CenterPoint().y });
        WaitFor(Menu);
        Press("Escape");
        WaitUntilGone(Menu);
    }
    EXPECT_EQ(Quit(), 0);
}

TEST_F(CustomBars, AFloatingBarComesBackInFrontOfItsFrame)
{
    OpenTerminal();
    const auto trend = Command(TrendPageButton);
    auto bar = WaitFor(Class("CQOToolBar").Reading("一般")).rect;
    DragAt({ bar.left + 3, bar.CenterPoint().y }, { 500, 400 });
    WaitUntil("the bar to float", [&] { return WaitFor(trend).rect.top > 300; });
    EXPECT_EQ(Quit(), 0);

    OpenTerminal();
    auto button = WaitFor(trend).rect;
    EXPECT_GT(button.top, 300);
    ClickAt(button.CenterPoint());
    WaitUntilGone(Class("CQuotePaneWnd"));
}
