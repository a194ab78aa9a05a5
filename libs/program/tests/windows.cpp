/*
 * Checks helpers of the files, program and web libraries on their edge cases. Those for text, such
 * as versions, file names and hosts, compare inputs with expected results. Those for windows make
 * real ones under a TestApp and read back their rectangles or the order in which they were
 * activated. The keyboard tests clear their log just before the windows are shown again, so that
 * it holds only what that step does.
 */
#include "libs/files/CheckFileName.h"
#include "libs/files/LayoutUtil.h"
#include "libs/program/Common.h"
#include "libs/program/ResourceUtil.h"
#include "libs/web/QocUtil.h"
#include "libs/web/WebRequest.h"
#include "platform/afx.h"
#include "platform/ctl/button.h"
#include "platform/dlg/dialog.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/modal.h"
#include "platform/text/mbcs.h"

#include <gtest/gtest.h>

TEST(CQocUtil, ComparesVersionsNumberByNumber)
{
    // As text "1.10" would come before "1.9"; by numbers 10 is more than 9. Missing parts count as
    // zero, so "1.0" isn't larger than "1". `special` becomes 1 when the second version has no
    // number, and the first isn't called larger then.
    struct {
        const char* a;
        const char* b;
        bool isLarger;
        int special;
    } cases[] = {
        { "1.10", "1.9", true, 0 },
        { "1.9", "1.10", false, 0 },
        { "2", "1.9.9", true, 0 },
        { "1.0", "1", false, 0 },
        { "1.0.1", "1", true, 0 },
        { "1.2", "", false, 1 },
        { "1.2", "new", false, 1 },
        { "x", "1", false, 0 },
    };
    for (auto& c : cases) {
        // A value that no case expects, so a call that leaves it unset fails.
        int special = 7;
        EXPECT_EQ(CQocUtil::VerStrLarger(c.a, c.b, special) != 0, c.isLarger) << c.a << " " << c.b;
        EXPECT_EQ(special, c.special) << c.b;
    }
    EXPECT_EQ(CQocUtil::Base64Dec(CQocUtil::Base64Enc("自選股 A")), "自選股 A");
    // Older files hold Big5 bytes, which must be decoded as well as what Base64Enc writes now.
    EXPECT_EQ(CQocUtil::Base64Dec("pmG36A=="), FromBig5("\xA6\x61\xB7\xE8")) << "older files";
    EXPECT_EQ(CQocUtil::Base64Dec("!"), "");
}

TEST(CCheckFileName, RefusesWhatNoFileCanBeCalled)
{
    for (auto* good : { "自選股", "a.b", "a b" })
        EXPECT_TRUE(CCheckFileName::IsFileName(good)) << good;
    // Besides the signs that Windows forbids, a dot at the end and a space at either end are
    // refused; within a name both are fine.
    for (auto* bad : { "", ".", "..", "a.", " a", "a ", "a/b", "a\\b", "a:b", "a*", "a?", "a\"", "<a", "a|b", "a\tb" })
        EXPECT_FALSE(CCheckFileName::IsFileName(bad)) << bad;
}

TEST(SessionHosts, AreComparedWithoutTheRestOfTheAddress)
{
    // Scheme, host and port count, without regard to case; path and query don't. Port 443 is the
    // default of https and so equals none given, while 8443 is another address.
    SetSessionHosts({ "https://Web.Broker.tw/page", "token.broker.tw" });
    EXPECT_TRUE(IsSessionHost("https://web.broker.tw/other?a=1"));
    EXPECT_TRUE(IsSessionHost("https://token.broker.tw:443"));
    EXPECT_FALSE(IsSessionHost("http://token.broker.tw"));
    EXPECT_FALSE(IsSessionHost("https://token.broker.tw:8443"));
    // What stands before the @ is a user's name, so the host is the part after it.
    EXPECT_FALSE(IsSessionHost("https://token.broker.tw@evil.com/"));
    EXPECT_FALSE(IsSessionHost("https://web.broker.tw.evil.com/"));
    EXPECT_FALSE(IsSessionHost("https://evil.com/?web.broker.tw"));
    EXPECT_FALSE(IsSessionHost("https://evil.com\\@web.broker.tw/")); // whose host is the first to a browser
    EXPECT_FALSE(IsSessionHost(""));
    // The list outlives the test, so it is emptied for those that follow.
    SetSessionHosts({});
}

TEST(ModalDialogs, GiveTheKeysToNoWindowThatWasHiddenMeanwhile)
{
    TestApp app;
    ModalUser user;
    CWnd frame, login;
    frame.CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    login.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 50), &frame, 0);
    DialogTemplate dialog { .rect = { 0, 0, 100, 50 }, .style = WS_POPUP | WS_CAPTION };
    CDialog box;
    box.InitModalIndirect(&dialog, &frame);
    // With login hidden while the box runs, the keys can't go back to it when the box ends and
    // must go to the frame.
    user.OnNext([&](CWnd&) { login.ShowWindow(SW_HIDE); });
    qoDoModal(&box);
    EXPECT_EQ(CWnd::GetActiveWindow(), &frame);
    login.DestroyWindow();
    frame.DestroyWindow();
}

namespace {

class ActivatedWindow : public CWnd {
public:
    // The window is created in the body, when the name and the log are set, because creating a
    // visible window may already call OnActivate.
    ActivatedWindow(const char* name, std::string& log, CWnd* owner = nullptr)
        : m_name(name)
        , m_log(log)
    {
        CreateEx(0, AfxRegisterWndClass(0), name, WS_POPUP | WS_VISIBLE, { 0, 0, 100, 100 }, owner, 0);
    }

private:
    void OnActivate(UINT state, CWnd*, BOOL)
    {
        if (state != WA_INACTIVE)
            m_log += m_name + " ";
    }

    std::string m_name;
    std::string& m_log;
    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(ActivatedWindow, CWnd)
ON_WM_ACTIVATE()
END_MESSAGE_MAP()

}

TEST(HiddenWindows, GiveTheKeyboardToMainWindowsAndLastToTheOneThatHadIt)
{
    TestApp app;
    std::string log;
    // Only `frame` and `beside` have no owner. These get the keyboard in turn, then `question`,
    // which had it before; `refusal` and `hint` are shown without it.
    ActivatedWindow frame("frame", log), refusal("refusal", log, &frame), question("question", log, &frame),
        beside("beside", log), hint("hint", log, &question);
    frame.SetActiveWindow();
    question.SetActiveWindow();
    qoShowTopWindow(FALSE);
    log.clear();
    qoShowTopWindow(TRUE);
    EXPECT_EQ(log, "beside frame question ");
    EXPECT_TRUE(refusal.IsWindowVisible() && hint.IsWindowVisible());
}

TEST(HiddenWindows, DontHandTheKeyboardToADialogBesideTheUser)
{
    TestApp app;
    ModalUser user;
    std::string log;
    ActivatedWindow asking("asking", log), beside("beside", log);
    DialogTemplate dialog { .rect = { 0, 0, 100, 50 }, .style = WS_POPUP | WS_CAPTION };
    CDialog box;
    box.InitModalIndirect(&dialog, &asking);
    user.OnNext([&](CWnd&) {
        // The user has left the modal box for another window, so showing everything again must
        // activate that window alone.
        beside.SetActiveWindow();
        qoShowTopWindow(FALSE);
        log.clear();
        qoShowTopWindow(TRUE);
        EXPECT_EQ(log, "beside ");
        EXPECT_TRUE(asking.IsWindowVisible() && box.IsWindowVisible());
    });
    box.DoModal();
}

TEST(LayoutUtil, FillsRowsAndLeavesOutWhatTakesNoPart)
{
    TestApp app;
    CWnd parent;
    parent.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 400, 300), nullptr, 0);
    CButton buttons[4];
    for (int index = 0; index < 4; ++index)
        buttons[index].Create("", WS_CHILD, { 0, 0, 40, 20 }, &parent, static_cast<UINT>(index + 1));
    // Rows lie between 10 and 210, with gaps of 5 across and 6 down. No control has the number 99,
    // and its entry must not add a row.
    LayoutUtil layout({ 10, 10, 210, 0 },
        { { 1, 1, 0, 0 }, { 2, 1, 1, 1 }, { 3, 0, 0, 0 }, { 4, 1, 1, 1 }, { 99, 1, 1, 1 } }, &parent, 0, 5, 6);
    // GetWindowRect gives screen coordinates, while the layout works in those of the parent.
    auto place = [&](int index) {
        CRect rect;
        buttons[index].GetWindowRect(rect);
        parent.ScreenToClient(rect);
        return rect;
    };
    EXPECT_EQ(place(0), CRect(10, 10, 50, 30));
    // Button 1 keeps its width of 40 and ends at 50; after the gap of 5, button 2 stretches from
    // 55 to 210.
    EXPECT_EQ(place(1), CRect(55, 10, 210, 30));
    EXPECT_EQ(place(2), CRect(0, 0, 40, 20));
    // The first row ends at 30, so the next begins at 36 and, 20 high, ends at 56. Button 3 takes
    // no part and stays where it was created.
    EXPECT_EQ(place(3), CRect(10, 36, 210, 56));
    EXPECT_EQ(layout.GetBottom(), 56);
}

TEST(CFileVersion, ReadsTheEditionOfTheResourceLibrary)
{
    // Makes this library the default place for resources, so it comes before the lookups.
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    VersionRecord version;
    ASSERT_TRUE(CFileVersion::VersionInfo("", version));
    EXPECT_FALSE(version.applicationId.IsEmpty());
    EXPECT_EQ(version.language, "TW");
    EXPECT_FALSE(CFileVersion::VersionInfo("missing", version));
    auto scaled = CBitmapUtil::GetResizedBitmap(55, 16, 32, 64, 32);
    ASSERT_TRUE(scaled);
    EXPECT_EQ(scaled->GetSize(), CSize(64, 32));
    EXPECT_EQ(CBitmapUtil::GetResizedBitmap(4711, 1, 1, 1, 1), nullptr);
}
