/*
 * Checks a main frame that carries a command bar: which commands reach it, what room the bars
 * leave to the client window, when that window counts as just come, and how the layout is stored.
 * Each test gets its own frame with a toolbar of two buttons, and only the first has a handler in
 * the message map. Clicks and keys go in through `user`, and after a change of layout the messages
 * are pumped before anything is measured.
 */
#include "platform/base/clock.h"
#include "platform/doc/app.h"
#include "platform/file/registry.h"
#include "platform/toolkit/tests/site.h"
#include "platform/win/hand.h"

#include <filesystem>

namespace {

constexpr UINT Handled = 6400;
constexpr UINT Unhandled = 6401;

class MainFrame : public CXTPMDIFrameWnd {
public:
    using CXTPMDIFrameWnd::InitCommandBars;
    int handled = 0;
    // Holds an empty lambda from the start, because calling a std::function without a target would
    // throw.
    std::function<void()> onHandled = [] { };

protected:
    void OnHandled()
    {
        ++handled;
        onHandled();
    }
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
    // An MFC frame window deletes itself when its window goes, so the `new` below has no `delete`.
    ~FrameTest() override { frame->DestroyWindow(); }

    // The order matters: the application must exist before the user and the frame, and it is the
    // last to go.
    TestApp app;
    TestUser user { app };
    MainFrame* frame = new MainFrame;
    CXTPToolBar* bar;
};

}

TEST_F(FrameTest, RoutesCommandsAndGreysWhatNobodyHandles)
{
    // Asks for the update at once instead of waiting for idle time. A command without any handler
    // is disabled by it.
    frame->GetCommandBars()->UpdateCommandBars();
    EXPECT_TRUE(bar->GetControls()->FindControl(Handled)->GetEnabled());
    EXPECT_FALSE(bar->GetControls()->FindControl(Unhandled)->GetEnabled());
    user.Click(*bar, bar->GetControls()->GetAt(0)->GetRect().CenterPoint());
    EXPECT_EQ(frame->handled, 1);

    // 9 is FVIRTKEY (1) plus FCONTROL (8), hence the text Ctrl+H.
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
    // `place` still holds the bar's rectangle from before it was hidden, so the client must have
    // moved up by the whole bar.
    EXPECT_EQ(middle.top, place.top);
}

TEST_F(FrameTest, AMiddleThatABarMovesByItselfTakesNoPressThatWasMeantForWhatLayThere)
{
    auto& middle = *frame->GetClientWindow();
    HoldClock(GetWallTime());
    // Notes a look, moves the held clock by one, makes the change and lets the layout settle
    // before it asks about the client window.
    auto isReplacedBy = [&](auto change) {
        NoteLook();
        MoveClock(1);
        change();
        app.Pump();
        return HasJustCome(middle);
    };
    EXPECT_TRUE(isReplacedBy([&] { bar->SetVisible(FALSE); }));
    EXPECT_FALSE(isReplacedBy([&] { frame->RecalcLayout(); })) << "nothing has moved";
    EXPECT_FALSE(isReplacedBy([&] { frame->MoveWindow(0, 0, 500, 400); })) << "its user has resized it";
    bar->SetVisible(TRUE);
    app.Pump();
    frame->onHandled = [this] { bar->SetVisible(FALSE); };
    EXPECT_FALSE(isReplacedBy([&] { user.Click(*bar, bar->GetControls()->GetAt(0)->GetRect().CenterPoint()); }))
        << "the user has hidden it";
    EXPECT_FALSE(bar->IsVisible());
    // The held clock isn't part of the fixture and must be released here. The checks above are
    // EXPECT, so a failed one still gets this far.
    ReleaseClock();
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
    // Back to the top, so that the bottom position below can only come from the loaded state.
    bars->DockCommandBar(bar, xtpBarTop);
    EXPECT_TRUE(bars->LoadState("0\\BarState"));
    EXPECT_EQ(bar->GetPosition(), xtpBarBottom);
    std::filesystem::remove_all(folder);
}
