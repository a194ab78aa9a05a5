#include "platform/doc/app.h"
#include "platform/file/registry.h"
#include "platform/toolkit/tests/site.h"

#include <filesystem>

namespace {

constexpr UINT Handled = 6400;
constexpr UINT Unhandled = 6401;

class MainFrame : public CXTPMDIFrameWnd {
public:
    using CXTPMDIFrameWnd::InitCommandBars;
    int handled = 0;

protected:
    void OnHandled() { ++handled; }
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(MainFrame, CXTPMDIFrameWnd)
ON_COMMAND(Handled, OnHandled)
END_MESSAGE_MAP()

class FrameTest : public testing::Test {
protected:
    FrameTest()
    {
        frame->Create(nullptr, "Main", WS_OVERLAPPEDWINDOW, CRect(50, 50, 850, 550));
        frame->InitCommandBars();
        UINT ids[] = { Handled, Unhandled };
        bar = frame->GetCommandBars()->Add("Bar", xtpBarTop, RUNTIME_CLASS(CXTPToolBar), 1000);
        bar->SetButtons(ids, 2);
        frame->ShowWindow(SW_SHOW);
        app.Pump();
    }
    ~FrameTest() override { frame->DestroyWindow(); }

    TestApp app;
    TestUser user { app };
    MainFrame* frame = new MainFrame;
    CXTPToolBar* bar;
};

}

TEST_F(FrameTest, RoutesCommandsAndGreysWhatNobodyHandles)
{
    frame->GetCommandBars()->UpdateCommandBars();
    EXPECT_TRUE(bar->GetControls()->FindControl(Handled)->GetEnabled());
    EXPECT_FALSE(bar->GetControls()->FindControl(Unhandled)->GetEnabled());
    user.Click(*bar, bar->GetControls()->GetAt(0)->GetRect().CenterPoint());
    EXPECT_EQ(frame->handled, 1);

    frame->GetCommandBars()->GetShortcutManager()->SetAcceleratorTable(CreateAcceleratorTable({ { 9, 'H', Handled } }));
    EXPECT_EQ(bar->GetControls()->FindControl(Handled)->GetShortcutText(), "Ctrl+H");
    frame->SetFocus();
    user.Key('H', { VK_CONTROL });
    EXPECT_EQ(frame->handled, 2);
}

TEST_F(FrameTest, BarsLeaveTheMiddleToTheChildFrames)
{
    CRect middle, place;
    frame->GetClientWindow()->GetWindowRect(&middle);
    bar->GetWindowRect(&place);
    EXPECT_EQ(middle.top, place.bottom);
    bar->SetVisible(FALSE);
    app.Pump();
    frame->GetClientWindow()->GetWindowRect(&middle);
    EXPECT_EQ(middle.top, place.top);
}

TEST_F(FrameTest, KeepsTheLayoutInTheSettings)
{
    auto folder = std::filesystem::temp_directory_path() / ("bars" + std::to_string(GetCurrentThreadId()));
    SetRegistryFolder(folder.string());
    CWinApp program("Terminal");
    program.SetRegistryKey("Bars");
    auto* bars = frame->GetCommandBars();
    EXPECT_FALSE(bars->LoadState("0\\BarState"));
    bars->DockCommandBar(bar, xtpBarBottom);
    bars->SaveState("0\\BarState");
    bars->DockCommandBar(bar, xtpBarTop);
    EXPECT_TRUE(bars->LoadState("0\\BarState"));
    EXPECT_EQ(bar->GetPosition(), xtpBarBottom);
    std::filesystem::remove_all(folder);
}
