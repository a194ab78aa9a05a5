/*
 * Drives dialogs, message boxes, property sheets and file dialogs with simulated keys and clicks
 * and checks what they answer. MakeDialog builds the templates in memory. DoModal and MessageBox
 * don't return before the window has ended, so a test first hands its steps to Run of an Owner,
 * and they are carried out inside the modal loop that starts afterwards. When a step opens a
 * further window, it calls Run again before it does so, and those steps then run in the inner
 * loop. RecordingDialog and RecordingPage write calls down as text for comparison.
 */
#include "platform/base/clock.h"
#include "platform/ctl/button.h"
#include "platform/ctl/combobox.h"
#include "platform/ctl/edit.h"
#include "platform/ctl/tab.h"
#include "platform/dlg/common.h"
#include "platform/dlg/msgbox.h"
#include "platform/dlg/sheet.h"
#include "platform/sys/monitor.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/owner.h"
#include "platform/win/hand.h"
#include "platform/win/modal.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

constexpr DWORD Visible = WS_CHILD | WS_VISIBLE;
constexpr DWORD Stop = Visible | WS_TABSTOP;

// The order of the list is the tab order. The window is a popup with a caption unless the caller
// gives another style, as the test with a child dialog does.
DialogTemplate MakeDialog(
    std::vector<ControlTemplate> controls, DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME)
{
    return { .title = "設定", .rect = { 0, 0, 200, 120 }, .style = style, .controls = std::move(controls) };
}

// The order of the members counts: the user is built from the app, and the owner's window, made
// last, is gone before either of them is destroyed.
class DialogTest : public testing::Test {
protected:
    TestApp app;
    TestUser user { app };
    Owner owner;

    // The modal window at the end of the list, the one opened last; null when none is open, so
    // that a step can also use it to ask whether a box is still there.
    static HWND Top() { return GetModalWindows().empty() ? nullptr : GetModalWindows().back(); }
    static int FocusId() { return ::GetDlgCtrlID(::GetFocus()); }
};

class RecordingDialog : public CDialog {
public:
    std::string told;

    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        // BN_CLICKED is 0, so a command without a notification code counts as well. The note is
        // taken before the base class acts, because that may end the dialog.
        if (HIWORD(wParam) == BN_CLICKED)
            told += std::to_string(LOWORD(wParam)) + " ";
        return CDialog::OnCommand(wParam, lParam);
    }
    // Empties the text as it returns it, so each comparison sees just what came since the one
    // before.
    std::string Take() { return std::exchange(told, ""); }
};

}

TEST_F(DialogTest, KeysWalkThroughControlsGroupsAndMnemonics)
{
    // The label can't take the focus, and 11 is disabled, so Tab has to pass both. 21 and 22 have
    // neither WS_GROUP nor a tab stop: they belong to the group that 20 begins and 30 ends. 30 has
    // no size and can't be clicked, but its mnemonic must still work.
    auto dialog = MakeDialog({
        { -1, "STATIC", "名稱(&N):", { 5, 5, 40, 10 }, Visible },
        { 10, "EDIT", "", { 50, 5, 60, 14 }, Stop | WS_BORDER | WS_GROUP },
        { 11, "EDIT", "", { 50, 20, 60, 14 }, Stop | WS_BORDER | WS_DISABLED },
        { 20, "BUTTON", "買進", { 5, 40, 40, 10 }, Stop | WS_GROUP | BS_AUTORADIOBUTTON },
        { 21, "BUTTON", "賣出", { 50, 40, 40, 10 }, Visible | BS_AUTORADIOBUTTON },
        { 22, "BUTTON", "取消委託", { 95, 40, 40, 10 }, Visible | BS_AUTORADIOBUTTON },
        { 30, "BUTTON", "隱藏鍵(&K)", { 0, 0, 0, 0 }, Stop | WS_GROUP },
        { 31, "BUTTON", "其他", { 5, 60, 50, 14 }, Stop },
        { IDOK, "BUTTON", "確定", { 5, 100, 50, 14 }, Stop | BS_DEFPUSHBUTTON },
        { IDCANCEL, "BUTTON", "取消", { 60, 100, 50, 14 }, Stop },
    });
    // Both handlers are empty so that Return and Escape are recorded while the window stays open
    // for the steps that follow.
    class : public RecordingDialog {
        void OnOK() override { }
        void OnCancel() override { }
    } window;
    ASSERT_TRUE(window.CreateIndirect(dialog, &owner));
    window.CheckRadioButton(20, 22, 20);
    window.ShowWindow(SW_SHOW);
    app.Pump();
    CRect client;
    window.GetClientRect(&client);
    // The template is 200 x 120 units: 200 * 6 / 4 = 300 and 120 * 12 / 8 = 180. Caption and
    // border come on top of that, hence the client area.
    EXPECT_EQ(client.Size(), CSize(300, 180)) << "9 points: 6 x 12 pixels for 4 x 8 units";

    EXPECT_EQ(FocusId(), 10);
    user.Key(VK_TAB);
    EXPECT_EQ(FocusId(), 20);
    user.Key(VK_RIGHT);
    EXPECT_EQ(window.GetCheckedRadioButton(20, 22), 21);
    // The first one goes from 21 back to 20, the second from 20 round to 22.
    user.Key(VK_LEFT);
    user.Key(VK_LEFT);
    EXPECT_EQ(window.GetCheckedRadioButton(20, 22), 22) << "round the end of the group";
    // The template gives 22 no tab stop, and 20 has one. That Tab comes back to 22 shows that the
    // checked button stands for its group.
    user.Key(VK_TAB, { VK_SHIFT });
    EXPECT_EQ(FocusId(), 10);
    user.Key(VK_TAB);
    EXPECT_EQ(FocusId(), 22) << "back to the chosen one";
    // Drops what the walk through the radio buttons may have recorded, so that the next comparison
    // begins with an empty text.
    window.Take();

    user.Key('K', { VK_MENU });
    EXPECT_EQ(window.Take(), "30 ");
    // N is the label's letter. A label can't have the focus, so it goes to the next control in tab
    // order, the edit 10.
    user.Key('N', { VK_MENU });
    EXPECT_EQ(FocusId(), 10);
    // An edit has no use for Return, so the default button is pressed: IDOK, recorded as 1. Below,
    // a focused button takes its place, and SetDefID names another one for the time when the focus
    // is in an edit.
    user.Key(VK_RETURN);
    EXPECT_EQ(window.Take(), "1 ");
    window.GetDlgItem(31)->SetFocus();
    user.Key(VK_RETURN);
    EXPECT_EQ(window.Take(), "31 ") << "the focused button is the default one";
    user.Key(VK_ESCAPE);
    EXPECT_EQ(window.Take(), "2 ");
    window.SetDefID(31);
    window.GetDlgItem(10)->SetFocus();
    user.Key(VK_RETURN);
    EXPECT_EQ(window.Take(), "31 ");
}

TEST_F(DialogTest, WhatTheKeysChoseInADroppedListCountsAfterTabOrAClickElsewhere)
{
    auto dialog = MakeDialog({
        { 10, "COMBOBOX", "", { 5, 5, 60, 80 }, Stop | CBS_DROPDOWNLIST },
        { 11, "EDIT", "", { 80, 5, 60, 14 }, Stop },
    });
    CDialog window;
    ASSERT_TRUE(window.CreateIndirect(dialog, &owner));
    window.ShowWindow(SW_SHOW);
    // The cast to a reference throws when the control isn't a CComboBox, so the test also needs
    // the template code to make an object of that class for the window class COMBOBOX.
    auto& accounts = dynamic_cast<CComboBox&>(*window.GetDlgItem(10));
    for (auto* account : { "9800-0000017", "9800-0000025" })
        accounts.AddString(account);
    accounts.SetCurSel(0);
    // The click opens the list and Down moves from entry 0 to 1. Tab must then do two things: keep
    // that choice and move the focus on. The second round goes back from 1 to 0 and leaves by a
    // click.
    user.Click(accounts);
    user.Key(VK_DOWN);
    user.Key(VK_TAB);
    EXPECT_EQ(FocusId(), 11);
    EXPECT_EQ(accounts.GetCurSel(), 1);
    user.Click(accounts);
    user.Key(VK_UP);
    user.Click(*window.GetDlgItem(11));
    EXPECT_FALSE(accounts.GetDroppedState());
    EXPECT_EQ(accounts.GetCurSel(), 0);
}

TEST_F(DialogTest, EnterPressesTheButtonOfAPartWhosePageHasNone)
{
    // With this style the search for controls goes down into child windows, and the part below is
    // one: it is created with the child style instead of the popup one. The owner has no default
    // button of its own, so Return has to find the one beside the edit.
    owner.ModifyStyleEx(0, WS_EX_CONTROLPARENT);
    RecordingDialog part;
    ASSERT_TRUE(
        part.CreateIndirect(MakeDialog({ { 10, "EDIT", "", { 5, 5, 60, 14 }, Stop },
                                           { 11, "BUTTON", "查詢", { 70, 5, 50, 14 }, Stop | BS_DEFPUSHBUTTON } },
                                Visible | DS_CONTROL),
            &owner));
    part.GetDlgItem(10)->SetFocus();
    user.Key(VK_RETURN);
    EXPECT_EQ(part.Take(), "11 ");
}

TEST_F(DialogTest, ModalLoopServesEverybodyAndEnablesWhatItDisabled)
{
    Owner other, disabledBefore;
    // Disabled before the loop starts: at the end it must still be so, since the loop may enable
    // again just what it disabled itself.
    disabledBefore.EnableWindow(FALSE);
    auto dialog = MakeDialog({ { IDOK, "BUTTON", "確定", { 5, 100, 50, 14 }, Stop | BS_DEFPUSHBUTTON } });
    CDialog window;
    window.InitModalIndirect(&dialog, &owner);
    int notifications = 0;
    // Both begin with the opposite of what is expected, so a step that never ran makes the test
    // fail. After the first round they are the wrong way round for the second one too.
    bool wasOwnerEnabled = true, wasOtherEnabled = false;
    // The steps belong to a window that has nothing to do with the dialog. That the first two are
    // counted shows that the loop serves messages of others as well.
    other.Run({ [&] { ++notifications; }, [&] { ++notifications; },
        [&] {
            wasOwnerEnabled = owner.IsWindowEnabled();
            wasOtherEnabled = other.IsWindowEnabled();
            // The owner is disabled, so this click must do nothing, and the Return after it must
            // still reach the dialog.
            user.Click(owner, { 10, 10 });
            user.Key(VK_RETURN);
        } });
    EXPECT_EQ(window.DoModal(), static_cast<INT_PTR>(IDOK));
    EXPECT_EQ(notifications, 2);
    EXPECT_FALSE(wasOwnerEnabled);
    EXPECT_TRUE(wasOtherEnabled);
    EXPECT_TRUE(owner.IsWindowEnabled());
    EXPECT_FALSE(window.GetSafeHwnd());

    // As long as this object lives, the loop disables the windows named here and leaves the owner
    // enabled, the reverse of the round above. One of them is disabled already, and that must
    // outlast the loop.
    ModalChoice choice({ other, disabledBefore });
    other.Run({ [&] { wasOwnerEnabled = owner.IsWindowEnabled(), wasOtherEnabled = other.IsWindowEnabled(); },
        [&] { ::SendMessage(Top(), WM_COMMAND, IDCANCEL, 0); } });
    EXPECT_EQ(window.DoModal(), static_cast<INT_PTR>(IDCANCEL));
    EXPECT_TRUE(wasOwnerEnabled);
    EXPECT_FALSE(wasOtherEnabled);
    EXPECT_TRUE(other.IsWindowEnabled());
    EXPECT_FALSE(disabledBefore.IsWindowEnabled()) << "it was not this loop that disabled it";
}

TEST_F(DialogTest, DialogsOfTwoFramesDontEndEachOther)
{
    Owner other;
    auto dialog = MakeDialog({ { IDOK, "BUTTON", "確定", { 5, 100, 50, 14 }, Stop | BS_DEFPUSHBUTTON } });
    CDialog first, second;
    first.InitModalIndirect(&dialog, &owner);
    second.InitModalIndirect(&dialog, &other);
    INT_PTR answer = 0;
    // This step runs in the loop of the first dialog and starts the second one from there, so the
    // two loops are stacked: the first DoModal can't return before the second has.
    other.Run({ [&] {
        other.Run({
            [&] {
                EXPECT_FALSE(first.IsWindowEnabled()) << "its answer could only take effect later";
                // GW_HWNDPREV goes one window up in the stacking order. The walk ends with null at
                // the top when the second dialog doesn't lie above the first.
                CWnd* above = &first;
                while (above && above->GetSafeHwnd() != second.GetSafeHwnd())
                    above = above->GetNextWindow(GW_HWNDPREV);
                EXPECT_TRUE(above) << "the later one is in front";
                user.Click(first, { 10, 10 });
                EXPECT_EQ(CWnd::GetActiveWindow(), &second);
                // The first dialog gets its answer while the inner loop still runs. Nothing may
                // change yet: it stays visible and its owner disabled until the second is
                // answered, and then the first DoModal returns this 5.
                EndModal(first, 5); // as when what it waited for has come
                EXPECT_TRUE(first.IsWindowVisible());
                EXPECT_FALSE(owner.IsWindowEnabled());
            },
            [&] { user.Key(VK_RETURN); },
        });
        answer = second.DoModal();
        EXPECT_TRUE(other.IsWindowEnabled());
    } });
    EXPECT_EQ(first.DoModal(), 5);
    EXPECT_EQ(answer, static_cast<INT_PTR>(IDOK));
    EXPECT_TRUE(owner.IsWindowEnabled());
}

TEST_F(DialogTest, AFrameThatStaysUsableDoesNotHideTheDialog)
{
    Owner other, driver;
    auto dialog = MakeDialog({});
    CDialog window;
    window.InitModalIndirect(&dialog, &owner);
    // A third window carries out the steps, since the two others are being watched: one is
    // disabled as the owner, the other is moved about.
    driver.Run({ [&] {
        other.SetForegroundWindow();
        EXPECT_EQ(::GetActiveWindow(), other.GetSafeHwnd());
        // The dialog has to be the window directly above, although the other frame is the active
        // one. Being active must not bring the frame in front of a question that is still open.
        auto* above = other.GetNextWindow(GW_HWNDPREV);
        EXPECT_TRUE(above && above->GetSafeHwnd() == Top());
        other.BringWindowToTop(); // as the window manager does at each click
        user.Click(other);
        above = other.GetNextWindow(GW_HWNDPREV);
        EXPECT_TRUE(above && above->GetSafeHwnd() == Top());
        window.EndDialog(5);
    } });
    EXPECT_EQ(window.DoModal(), 5);
}

TEST_F(DialogTest, ADialogThatEndsByItselfLeavesTheKeysWhereTheUserHasGone)
{
    Owner other, driver;
    auto dialog = MakeDialog({});
    CDialog window;
    window.InitModalIndirect(&dialog, &owner);
    // Three rounds. The user stays and answers: the owner is active afterwards. He goes to the
    // other frame and the dialog ends without him: he stays in that frame. He goes there but comes
    // back to answer: the owner again.
    for (auto [goesTo, isAnswered] : { std::pair(&owner, true), { &other, false }, { &other, true } }) {
        owner.SetForegroundWindow();
        driver.Run({ [&] {
            if (goesTo == &other)
                other.SetForegroundWindow();
            if (isAnswered) // else what it waited for has come
                window.SetForegroundWindow();
            window.EndDialog(5);
        } });
        EXPECT_EQ(window.DoModal(), 5);
        auto& expected = isAnswered ? owner : *goesTo; // he goes on with what he was asked about
        EXPECT_EQ(::GetActiveWindow(), expected.GetSafeHwnd());
    }
}

TEST_F(DialogTest, ADialogThatComesAfterAWaitOfItsOwnerLeavesThemThereToo)
{
    Owner other, driver;
    auto dialog = MakeDialog({ { 10, "EDIT", "", { 5, 5, 60, 14 }, Stop } });
    class : public CDialog {
    public:
        // The body of OnOK is set from outside because it needs the dialog object itself and the
        // other windows. It must be set before Return arrives, as calling an empty function
        // throws. The base class isn't called, so the dialog stays open until the work ends it.
        std::function<void()> work;
        void OnOK() override { work(); }
    } login;
    login.InitModalIndirect(&dialog, &owner);
    login.work = [&] {
        // The user leaves during the work, before the second dialog exists. That one must come up
        // visible without taking the activation or the focus away from the frame he has gone to.
        other.SetForegroundWindow();
        driver.Run({ [&] {
            EXPECT_TRUE(::IsWindowVisible(Top()));
            EXPECT_EQ(::GetActiveWindow(), other.GetSafeHwnd());
            EXPECT_EQ(::GetFocus(), other.GetSafeHwnd());
            EndModal(Top(), 5);
        } });
        CDialog check;
        check.InitModalIndirect(&dialog, &login);
        EXPECT_EQ(check.DoModal(), 5);
        login.EndDialog(IDOK);
    };
    // Queued first, but it acts inside login.DoModal: Return calls OnOK, and that runs the work
    // with the second dialog in it.
    driver.Run({ [&] { user.Key(VK_RETURN); } });
    EXPECT_EQ(login.DoModal(), static_cast<INT_PTR>(IDOK));
    EXPECT_EQ(::GetActiveWindow(), other.GetSafeHwnd());
}

TEST_F(DialogTest, ADestroyedOwnerEndsTheDialogAndThoseInIt)
{
    Owner mortal, driver;
    auto dialog = MakeDialog({ { IDOK, "BUTTON", "確定", { 5, 100, 50, 14 }, Stop | BS_DEFPUSHBUTTON } });
    CDialog outer;
    outer.InitModalIndirect(&dialog, &mortal);
    // 0 is not the answer of any button, so the check below fails if the message box never came
    // up.
    int inner = 0;
    driver.Run({ [&] {
        // Queued before the box opens, so the owner dies with two loops stacked. The box has no
        // owner of its own, yet it must end too: the outer DoModal couldn't return otherwise.
        // Another window carries the steps because this one doesn't survive them.
        driver.Run({ [&] { mortal.DestroyWindow(); } });
        inner = MessageBox(nullptr, "確定刪單?", "委託", MB_YESNOCANCEL);
    } });
    EXPECT_EQ(outer.DoModal(), static_cast<INT_PTR>(IDCANCEL));
    EXPECT_EQ(inner, static_cast<int>(IDCANCEL));
    EXPECT_TRUE(GetModalWindows().empty());
}

TEST_F(DialogTest, EndingInOnInitDialogNeverShowsIt)
{
    auto dialog = MakeDialog({});
    class : public CDialog {
        BOOL OnInitDialog() override
        {
            CDialog::OnInitDialog();
            // The dialog ends before its loop has had a message. DoModal must return this 77 and
            // not wait for a further end.
            EndDialog(77);
            return TRUE;
        }
    } window;
    window.InitModalIndirect(&dialog, &owner);
    EXPECT_EQ(window.DoModal(), 77);
    // A number without a template: -1 tells that the dialog couldn't be made, which is different
    // from the answer of a button.
    CDialog missing(4711, &owner);
    EXPECT_EQ(missing.DoModal(), -1);
}

TEST_F(DialogTest, FailedExchangeKeepsTheDialogOpenAndShowsTheField)
{
    class Exchanging : public CDialog {
    public:
        CString quantity = "5";
        // The place of the checked button in its group, not its id: 0 is button 20, 1 is button
        // 21. So the dialog opens with 21 checked, and checking 20 gives 0 back.
        int kind = 1;
        CString name = "台甲電";
        CComboBox box;

    private:
        // Serves both directions: it fills the controls when the dialog opens and reads them when
        // it is confirmed.
        void DoDataExchange(CDataExchange* exchange) override
        {
            DDX_Control(exchange, 13, box);
            DDX_Text(exchange, 10, quantity);
            // Has to come right after the exchange of its field, because it looks at the text that
            // has just been read. With 500 the check fails and the dialog stays open; 499 is the
            // highest number that passes.
            DDV_MinMaxDouble(exchange, std::atoi(quantity), 1, 499);
            DDX_Text(exchange, 11, name);
            DDX_Radio(exchange, 20, kind);
        }
    } window;
    auto dialog = MakeDialog({
        { 10, "EDIT", "", { 50, 5, 60, 14 }, Stop | WS_BORDER },
        { 11, "EDIT", "", { 50, 20, 60, 14 }, Stop | WS_BORDER },
        { 13, "COMBOBOX", "", { 50, 50, 60, 80 }, Stop | CBS_DROPDOWNLIST },
        { 20, "BUTTON", "現股", { 5, 40, 40, 10 }, Stop | WS_GROUP | BS_AUTORADIOBUTTON },
        { 21, "BUTTON", "零股", { 50, 40, 40, 10 }, Visible | BS_AUTORADIOBUTTON },
        { IDOK, "BUTTON", "確定", { 5, 100, 50, 14 }, Stop | WS_GROUP | BS_DEFPUSHBUTTON },
    });
    window.InitModalIndirect(&dialog, &owner);
    std::string seen;
    owner.Run({
        [&] {
            seen = std::to_string(window.GetDlgItemInt(10)) + (window.IsDlgButtonChecked(21) ? " second" : "");
            window.SetDlgItemText(10, "500");
            // The first step runs while the message about the limits is open and closes it, the
            // second when the dialog has come back. Both must be queued before the Return below,
            // which brings the message up.
            owner.Run({
                [&] {
                    EXPECT_NE(Top(), window.GetSafeHwnd()) << "the message is open";
                    EXPECT_TRUE(ShowsText(Top(), "請輸入 1 到 499 之間的數值。"));
                    user.Key(VK_RETURN);
                },
                [&] {
                    EXPECT_TRUE(window.IsWindowVisible());
                    EXPECT_EQ(FocusId(), 10);
                    window.SetDlgItemText(10, "499");
                    window.CheckRadioButton(20, 21, 20);
                    user.Key(VK_RETURN);
                },
            });
            user.Key(VK_RETURN);
        },
    });
    EXPECT_EQ(window.DoModal(), static_cast<INT_PTR>(IDOK));
    EXPECT_EQ(seen, "5 second");
    EXPECT_EQ(window.quantity, "499");
    EXPECT_EQ(window.kind, 0);
    EXPECT_EQ(window.name, "台甲電");

    // A control that the class binds is missing.
    auto incomplete = MakeDialog({});
    window.InitModalIndirect(&incomplete, &owner);
    EXPECT_EQ(window.DoModal(), -1);
}

TEST_F(DialogTest, MessageBoxAnswersByButtonKeyAndCloseBox)
{
    // Escape gives the answer of the button that refuses: Cancel where there is one, No in a box
    // with Yes and No, and OK where nothing else exists. Return takes the default button, the
    // second one with MB_DEFBUTTON2, and a letter works without Alt.
    struct {
        UINT style;
        int key;
        UINT answer;
    } cases[] = {
        { MB_OK, VK_ESCAPE, IDOK },
        { MB_OKCANCEL, VK_ESCAPE, IDCANCEL },
        { MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, VK_RETURN, IDNO },
        { MB_YESNO, VK_ESCAPE, IDNO },
        { MB_YESNOCANCEL | MB_ICONWARNING, 'Y', IDYES },
        { MB_RETRYCANCEL | MB_ICONERROR, VK_RETURN, IDRETRY },
    };
    for (auto& c : cases) {
        owner.Run({ [&] { user.Key(c.key); } });
        EXPECT_EQ(MessageBox(&owner, "委託已送出", "下單", c.style), static_cast<int>(c.answer)) << c.style;
    }
    // Ended from outside, as when the program quits.
    owner.Run({ [&] { EndModal(Top(), IDCANCEL); } });
    EXPECT_EQ(MessageBox(&owner, "要登出嗎?", "登出", MB_YESNO), static_cast<int>(IDNO));

    auto typeSlowly = [&](std::string_view text) {
        for (auto letter : text) {
            HoldClock(GetWallTime());
            // Two thirds of the delay before each letter: one pause is shorter than HandDelay, two
            // together are longer. A box that counted from its opening alone would take the later
            // letters of a code for an answer.
            MoveClock(HandDelay * 2 / 3);
            ReleaseClock();
            user.Type({ &letter, 1 });
        }
    };
    // Typed by a user who hasn't seen the box, for the fields that he had before him.
    auto answerBy = [&](const char* code, const std::function<void()>& answer) {
        bool isStillThere = false;
        user.isHurried = true;
        // Nothing up to the fifth step may answer the box: not the code, though "spy" ends with
        // the letter of Yes, nor the Return after it, the click beside the buttons, or the Return
        // and the space that follow a stray letter. The fifth step notes that the box is still
        // open, and the last one gives the real answer.
        owner.Run({ [&] { typeSlowly(code); }, [&] { user.isHurried = false, user.Key(VK_RETURN); },
            [&] { user.Click(Top(), { 5, 5 }); }, [&] { user.Type("b"), user.Key(VK_RETURN), user.Type(" "); },
            [&] { isStillThere = Top(); }, answer });
        auto answered = MessageBox(&owner, "買進 200 張?", "下單", MB_YESNO);
        EXPECT_TRUE(isStillThere) << code;
        return answered;
    };
    EXPECT_EQ(answerBy("2881A", [&] { user.Click(*CWnd::FromHandle(Top())->GetDlgItem(IDYES)); }), int { IDYES });
    EXPECT_EQ(answerBy("spy", [&] { user.Key(VK_ESCAPE); }), int { IDNO });

    // Who has asked for it knows what it says.
    int answer = 0;
    // Here the box comes as the result of a command, after a key that the user pressed himself, so
    // the first letter may answer at once. The default button is No, which keeps a Yes from coming
    // about by accident.
    owner.onCommand = [&](WPARAM) { answer = MessageBox(&owner, "確定刪除?", "下單", MB_YESNO | MB_DEFBUTTON2); };
    user.isHurried = true;
    user.Key(VK_DELETE);
    // Escape is there for the case that the letter is held back: the box then ends with No and the
    // comparison fails, instead of waiting forever.
    owner.Run({ [&] { typeSlowly("y"); }, [&] { user.Key(VK_ESCAPE); } });
    owner.PostMessage(WM_COMMAND);
    app.Pump();
    EXPECT_EQ(answer, static_cast<int>(IDYES));
    user.isHurried = false;

    CRect place;
    owner.Run({ [&] {
        CWnd::FromHandle(Top())->GetWindowRect(&place);
        user.Key(VK_ESCAPE);
    } });
    // The text is a single character, so the width has to come from the title.
    MessageBox(&owner, "?", "https://www.example.com.tw:8443", MB_OK);
    EXPECT_GT(place.Width(), 300) << "nobody can read who asks";
}

namespace {

// A page that notes each question of its sheet and answers as its flags say. The pages of a sheet
// share one log, so the text also shows the order between them: "killA setC " means that A was
// left before C was entered. The log is held by reference and must outlive the page.
class RecordingPage : public CPropertyPage {
public:
    RecordingPage(const char* mark, std::string& log)
        : m_log(log)
        , m_mark(mark)
        , m_dialog(MakeDialog({ { 10, "EDIT", "", { 5, 5, 60, 14 }, Stop | WS_BORDER },
              { 11, "BUTTON", "名稱(&N)", { 5, 25, 60, 14 }, Stop | BS_AUTOCHECKBOX } }))
    {
        m_strCaption = mark;
        InitModalIndirect(&m_dialog);
    }

    bool isActiveAllowed = true;
    bool isLeaveAllowed = true;
    bool isApplyAllowed = true;
    bool isFinishAllowed = true;
    DWORD buttons = 0;

private:
    BOOL OnSetActive() override
    {
        Note("set");
        // Posted and not sent, so the sheet handles it after the change of pages is over. Sent
        // from here, it would arrive while the sheet is still in the middle of it.
        if (buttons)
            GetParent()->PostMessage(PSM_SETWIZBUTTONS, 0, static_cast<LPARAM>(buttons));
        // The call is noted above even when the page refuses. The base class isn't asked then.
        return isActiveAllowed && CPropertyPage::OnSetActive();
    }
    BOOL OnKillActive() override { return Note("kill"), isLeaveAllowed; }
    BOOL OnApply() override { return Note("apply"), isApplyAllowed; }
    void OnReset() override { Note("reset"); }
    BOOL OnWizardFinish() override { return Note("finish"), isFinishAllowed; }
    void Note(const char* what) { m_log += std::string(what) + m_mark + " "; }

    std::string& m_log;
    std::string m_mark;
    DialogTemplate m_dialog;
};

}

TEST_F(DialogTest, ALetterThatNothingTookHoldsNoReturnBackOnceTheDialogIsInUse)
{
    auto dialog = MakeDialog({
        { 10, "BUTTON", "自動", { 5, 5, 60, 14 }, Stop | BS_AUTOCHECKBOX },
        { 11, "EDIT", "", { 5, 25, 60, 14 }, Stop },
        { IDOK, "BUTTON", "確定", { 5, 45, 60, 14 }, Stop | BS_DEFPUSHBUTTON },
    });
    auto answerAfter = [&](const std::function<void()>& typing) {
        CDialog window;
        window.InitModalIndirect(&dialog, &owner);
        // If the Return is accepted, the answer is IDOK. If it is held back, the third step ends
        // the dialog with IDCANCEL, so the answer tells the two cases apart.
        owner.Run({ typing, [&] { user.Key(VK_RETURN); }, [&] { EndModal(Top(), IDCANCEL); } });
        return window.DoModal();
    };
    // Copies the pointer to the text, as the step runs long after this call has returned.
    auto type = [&](const char* text) { return [=, this] { user.Type(text); }; };
    EXPECT_EQ(answerAfter(type("x")), static_cast<INT_PTR>(IDCANCEL)) << "it has opened under his hands";
    // The check box takes no x, but after the Tab the edit takes the word, so the dialog is in
    // use. In the next line the two Tabs have already shown that, and the x on the button no
    // longer matters.
    EXPECT_EQ(answerAfter(type("x\tdemo")), static_cast<INT_PTR>(IDOK));
    EXPECT_EQ(answerAfter(type("\t\tx")), static_cast<INT_PTR>(IDOK));
}

TEST_F(DialogTest, SheetAsksPagesInOrderAndStaysWhenOneRefuses)
{
    std::string log;
    RecordingPage a("A", log), b("B", log), c("C", log);
    CPropertySheet sheet("設定", &owner);
    for (auto* page : { &a, &b, &c })
        sheet.AddPage(page);
    auto take = [&] { return std::exchange(log, ""); };
    owner.Run({
        [&] { EXPECT_EQ(take(), "setA "); },
        [&] {
            CRect tab;
            sheet.GetTabControl()->GetItemRect(2, &tab);
            user.Click(*sheet.GetTabControl(), tab.CenterPoint());
            // B lies between the two but is neither asked nor made.
            EXPECT_EQ(take(), "killA setC ");
            EXPECT_EQ(sheet.GetActiveIndex(), 2);
            EXPECT_FALSE(b.GetSafeHwnd()) << "never shown, never made";
        },
        [&] {
            c.isLeaveAllowed = false;
            // The refusal has to reach the tab control as well: its selection must stay on the
            // page that is still shown.
            EXPECT_FALSE(sheet.SetActivePage(0));
            EXPECT_EQ(sheet.GetTabControl()->GetCurSel(), 2);
            c.isLeaveAllowed = true;
            a.isApplyAllowed = false;
            // Drops the note of the refused attempt, so that the next text begins with the OK
            // button.
            take();
            sheet.PressButton(PSBTN_OK);
            // The active page is asked to let go first, then the pages are applied from the first
            // one on. A refuses, so it is brought to the front and C isn't applied any more.
            EXPECT_EQ(take(), "killC applyA setA ");
            EXPECT_EQ(sheet.GetActiveIndex(), 0);
            a.isApplyAllowed = true;
            user.Key(VK_RETURN);
        },
    });
    EXPECT_EQ(sheet.DoModal(), static_cast<INT_PTR>(IDOK));
    // Begins after the last take, so it holds just the successful round. B is missing because it
    // was never made.
    EXPECT_EQ(log, "killA applyA applyC ");

    // The pages are the caller's: the same sheet opens again.
    owner.Run({ [&] { take(), user.Key(VK_ESCAPE); } });
    EXPECT_EQ(sheet.DoModal(), static_cast<INT_PTR>(IDCANCEL));
    // C was made in the first round but not in this one, so it isn't told about the cancelling.
    EXPECT_EQ(log, "resetA ");
}

TEST_F(DialogTest, WizardTurnsPagesAndTakesPostedButtons)
{
    std::string log;
    RecordingPage a("A", log), skipped("S", log), b("B", log);
    // Refuses to become active, so Next has to go on to the page behind it: "setS" without a
    // "killS" in the text below.
    skipped.isActiveAllowed = false;
    b.buttons = PSWIZB_BACK | PSWIZB_DISABLEDFINISH;
    CPropertySheet sheet("精靈", &owner);
    sheet.SetWizardMode();
    for (auto* page : { &a, &skipped, &b })
        sheet.AddPage(page);
    auto isUsable = [&](UINT id) {
        return sheet.GetDlgItem(static_cast<int>(id))->IsWindowVisible()
            && sheet.GetDlgItem(static_cast<int>(id))->IsWindowEnabled();
    };
    owner.Run({
        [&] {
            EXPECT_FALSE(isUsable(ID_WIZBACK));
            user.Key('N', { VK_MENU }); // that letter is also a control's
        },
        [&] {
            EXPECT_EQ(std::exchange(log, ""), "setA killA setS setB ");
            EXPECT_TRUE(isUsable(ID_WIZBACK));
            EXPECT_FALSE(isUsable(ID_WIZNEXT));
            EXPECT_TRUE(sheet.GetDlgItem(ID_WIZFINISH)->IsWindowVisible());
            EXPECT_FALSE(isUsable(ID_WIZFINISH)) << "posted, so it acts after OnSetActive";
            // Called directly, so that Finish can be pressed in the next step.
            sheet.SetWizardButtons(PSWIZB_BACK | PSWIZB_FINISH);
        },
        [&] {
            b.isFinishAllowed = false;
            user.Click(*sheet.GetDlgItem(ID_WIZFINISH));
            EXPECT_TRUE(sheet.GetSafeHwnd());
            b.isFinishAllowed = true;
            user.Key(VK_RETURN);
        },
    });
    // A finished wizard answers with the id of its button and not with IDOK.
    EXPECT_EQ(sheet.DoModal(), static_cast<INT_PTR>(ID_WIZFINISH));
    // Two entries, one for the refused click and one for the Return. No "kill" stands before them:
    // finishing doesn't ask the page to let go.
    EXPECT_EQ(log, "finishB finishB ");
}

TEST_F(DialogTest, APageHigherThanTheScreenScrollsAboveTheButtons)
{
    constexpr int Last = 11;
    auto dialog = MakeDialog({ { 10, "EDIT", "", { 5, 5, 60, 14 }, Stop | WS_BORDER },
        { Last, "EDIT", "", { 5, 980, 60, 14 }, Stop | WS_BORDER } });
    // 1000 units are 1000 * 12 / 8 = 1500 pixels, and the last edit begins at 1470. The sheet must
    // stay within the work area, so the page has to scroll.
    dialog.rect.height = 1000;
    CPropertyPage page;
    page.InitModalIndirect(&dialog);
    CPropertySheet sheet("設定", &owner);
    sheet.AddPage(&page);
    // Looks at the height alone: both edges of the control have to lie within the client area of
    // the window, in its own coordinates.
    auto isInSight = [](CWnd* control, CWnd& window) {
        CRect place, client;
        control->GetWindowRect(&place);
        window.ScreenToClient(&place);
        window.GetClientRect(&client);
        return place.top >= 0 && place.bottom <= client.bottom;
    };
    owner.Run({
        [&] {
            CRect place;
            sheet.GetWindowRect(&place);
            EXPECT_LE(place.bottom, CMonitor().GetWorkArea(place).bottom);
            EXPECT_TRUE(isInSight(sheet.GetDlgItem(IDOK), sheet));
            EXPECT_FALSE(isInSight(page.GetDlgItem(Last), page));
            // Moves the focus from the first edit to the last one, which the page must then scroll
            // into sight.
            user.Key(VK_TAB);
        },
        [&] {
            EXPECT_TRUE(isInSight(page.GetDlgItem(Last), page));
            user.Wheel(page, { 5, 5 }, 100);
        },
        [&] {
            EXPECT_TRUE(isInSight(page.GetDlgItem(10), page));
            user.Key(VK_ESCAPE);
        },
    });
    sheet.DoModal();
}

TEST_F(DialogTest, FileDialogFindsNoFileUnderANameTooLong)
{
    CFileDialog dialog(TRUE, "bmp", "", OFN_FILEMUSTEXIST, "BMP Files (*.bmp)|*.bmp|", &owner);
    owner.Run({ [&] {
        // In UTF-8 these are 250 + 4 * 3 = 262 bytes, more than the 255 that common file systems
        // allow for a name. Asking for such a file gives an error and not a plain "not found".
        dialog.SetDlgItemText(1152, std::string(250, 'a').append("名稱太長").c_str());
        // Return closes the message that the dialog brings up about the name, Escape the dialog
        // itself. Had the name been accepted, the answer would be IDOK.
        owner.Run({ [&] { user.Key(VK_RETURN); }, [&] { user.Key(VK_ESCAPE); } });
        user.Key(VK_RETURN);
    } });
    EXPECT_EQ(dialog.DoModal(), static_cast<INT_PTR>(IDCANCEL));
}

TEST_F(DialogTest, FileDialogCompletesNamesAndAsksBeforeReplacing)
{
    // The process id keeps test runs at the same time out of each other's folders.
    auto folder = std::filesystem::temp_directory_path() / ("dialog" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder / "圖檔");
    std::ofstream(folder / "舊圖.bmp") << "x";
    std::ofstream(folder / "notes.txt") << "x";

    CFileDialog dialog(FALSE, "bmp", "*.bmp", OFN_OVERWRITEPROMPT, "BMP Files (*.bmp)|*.bmp|", &owner);
    dialog.m_ofn.lpstrInitialDir = folder.string();
    owner.Run({ [&] {
        EXPECT_TRUE(ShowsText(*dialog.GetDlgItem(1120), "舊圖.bmp"));
        EXPECT_FALSE(ShowsText(*dialog.GetDlgItem(1120), "notes.txt"));
        // Without an ending: the dialog must add "bmp" before it looks, or it wouldn't find the
        // existing file and wouldn't ask.
        dialog.SetDlgItemText(1152, "舊圖");
        owner.Run({
            [&] { user.Key('N'); },
            [&] {
                EXPECT_EQ(Top(), dialog.GetSafeHwnd()) << "not replaced: the dialog stays";
                // The ".5" must not pass for an ending, so the result is "新圖1.5.bmp". No such file
                // exists, and the dialog ends without a question.
                dialog.SetDlgItemText(1152, "新圖1.5");
                user.Key(VK_RETURN);
            },
        });
        user.Key(VK_RETURN);
    } });
    EXPECT_EQ(dialog.DoModal(), static_cast<INT_PTR>(IDOK));
    EXPECT_EQ(dialog.GetPathName(), (folder / "新圖1.5.bmp").string());

    // The next one begins there.
    CFileDialog next(TRUE, "bmp", nullptr, 0, "BMP Files (*.bmp)|*.bmp|", &owner);
    owner.Run({ [&] {
        EXPECT_TRUE(ShowsText(*next.GetDlgItem(1120), "舊圖.bmp"));
        user.Key(VK_ESCAPE);
    } });
    next.DoModal();
    std::filesystem::remove_all(folder);
}

TEST_F(DialogTest, FileDialogMakesAFolderAndGoesToPlaces)
{
    auto folder = std::filesystem::temp_directory_path() / ("places" + std::to_string(::getpid()));
    std::filesystem::create_directories(folder);
    CFileDialog dialog(FALSE, "bmp", "", 0, nullptr, &owner);
    dialog.m_ofn.lpstrInitialDir = folder.string();
    auto shownFolder = [&] {
        CString text;
        dialog.GetDlgItemText(1137, text);
        return text.Std();
    };
    auto name = [&](const char* text) {
        // Writes into the window on top, which is the one that asks for the folder's name and not
        // the file dialog beneath it.
        CWnd::FromHandle(Top())->SetDlgItemText(1152, text);
        user.Key(VK_RETURN);
    };
    owner.Run({ [&] {
        owner.Run({ [&] { name("對帳單"); } });
        // Returns when the window that it opens has been answered, so the new folder can be
        // checked in the next line.
        dialog.SendMessage(WM_COMMAND, 1139);
        EXPECT_EQ(shownFolder(), (folder / "對帳單").string());
        dialog.GetDlgItem(1121)->SetFocus();
        // Goes to the last of the places, which is expected to be the root.
        user.Key(VK_END);
        EXPECT_EQ(shownFolder(), "/");
        user.Key(VK_ESCAPE);
    } });
    dialog.DoModal();
    // Cancelling the file dialog doesn't take back the folder made in it.
    EXPECT_TRUE(std::filesystem::is_directory(folder / "對帳單"));
    std::filesystem::remove_all(folder);
}
