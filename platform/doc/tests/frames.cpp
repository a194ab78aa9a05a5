/*
 * Checks how frames, documents, views, bars and the application object work together, using real
 * windows on a replaced display. The small classes here write words into the shared theLog when
 * they are saved, destroyed or given a command, and the tests compare the whole string, so the
 * order of events counts as well. The fixture clears the log after its setup, and tests clear it
 * again before a step that they look at alone. Questions that would block a test are answered by a
 * timer set beforehand.
 */
#include "platform/afx.h"
#include "platform/backend/display.h"
#include "platform/doc/app.h"
#include "platform/doc/bars.h"
#include "platform/doc/mdi.h"
#include "platform/doc/view.h"
#include "platform/file/registry.h"
#include "platform/win/control.h"
#include "platform/win/modal.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

// Hello is handled by both view and frame, OnlyFrame by the frame alone; the difference shows how
// far a command travels.
constexpr UINT Hello = 6400;
constexpr UINT OnlyFrame = 6401;

std::string theLog;
// Puts one space between words and none in front, so the log can be compared with a plain string.
void Note(const char* text)
{
    theLog += (theLog.empty() ? "" : " ") + std::string(text);
}

class CPage : public CDocument {
public:
    DECLARE_DYNCREATE(CPage)

    ~CPage() override { Note("~page"); }
    BOOL OnOpenDocument(const char* path) override
    {
        // This one address fails without reaching the base class, which gives the tests a document
        // that does not open.
        return CString(path) != "page://broken" && CDocument::OnOpenDocument(path);
    }
    // Writes no file. m_canSave decides whether the save counts as done, so a test can play a
    // failed one.
    BOOL OnSaveDocument(const char*) override
    {
        Note("save");
        return m_canSave;
    }
    BOOL m_canSave = TRUE;
};
IMPLEMENT_DYNCREATE(CPage, CDocument)

class CPageView : public CView {
public:
    DECLARE_DYNCREATE(CPageView)

    ~CPageView() override { Note("~view"); }
    void OnInitialUpdate() override
    {
        CView::OnInitialUpdate();
        m_isInitialised = true;
    }
    // Keeps the last state it was told, so a test can see which of two views was deactivated.
    void OnActivateView(BOOL activate, CView* activated, CView* deactivated) override
    {
        m_isActive = activate;
        CView::OnActivateView(activate, activated, deactivated);
    }
    bool m_isInitialised = false;
    BOOL m_isActive = FALSE;

protected:
    void OnDraw(CDC*) override { }
    void OnHello() { Note("view"); }

    DECLARE_MESSAGE_MAP()
};
IMPLEMENT_DYNCREATE(CPageView, CView)
BEGIN_MESSAGE_MAP(CPageView, CView)
ON_COMMAND(Hello, OnHello)
END_MESSAGE_MAP()

class CForm : public CScrollView {
    void OnDraw(CDC*) override { }
};

class CMainFrame : public CMDIFrameWnd {
public:
    CDocManager m_documents;

protected:
    // Serves both commands of the frame's map, so the log says "frame" for either.
    void OnHello() { Note("frame"); }

    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(CMainFrame, CMDIFrameWnd)
ON_COMMAND(Hello, OnHello)
ON_COMMAND(OnlyFrame, OnHello)
END_MESSAGE_MAP()

class Frames : public testing::Test {
protected:
    // The display is replaced before the first window is made. The log is cleared last, so nothing
    // noted during setup gets into a test.
    Frames()
    {
        ReplaceDisplay(nullptr);
        m_frame = new CMainFrame;
        m_frame->LoadFrame(0);
        m_handle = *m_frame;
        m_frame->ShowWindow(SW_SHOW);
        m_template
            = new CMultiDocTemplate(0, RUNTIME_CLASS(CPage), RUNTIME_CLASS(CMDIChildWnd), RUNTIME_CLASS(CPageView));
        m_template->SetMainFrame(m_frame);
        m_frame->m_documents.AddDocTemplate(m_template);
        theLog.clear();
    }
    // A test may have closed the frame already. The copied handle can be asked about that without
    // touching m_frame, which might then point to a deleted object.
    ~Frames() override
    {
        if (IsWindow(m_handle))
            m_frame->DestroyWindow();
    }

    // For addresses that open: the document is used without a check for null. Returns its first
    // view.
    CPageView* Open(const char* address)
    {
        auto* document = m_template->OpenDocumentFile(address);
        auto position = document->GetFirstViewPosition();
        return static_cast<CPageView*>(document->GetNextView(position));
    }

    // Presses that button of the next question.
    static void Answer(UINT button)
    {
        // Must be called before the step that asks, because that step returns only after the
        // answer. The timer then fires inside the question's own message loop. Its callback is a
        // plain function and cannot capture the button, so that is passed through a static member.
        theAnswer = button;
        ::SetTimer(nullptr, 0, 1, [](HWND, UINT, UINT_PTR id, DWORD) {
            ::KillTimer(nullptr, id);
            // Without an open question the test fails here, before back() is used on an empty
            // list.
            ASSERT_FALSE(GetModalWindows().empty());
            Note("asked");
            ::SendMessage(GetModalWindows().back(), WM_COMMAND, theAnswer, 0);
        });
    }
    static inline UINT theAnswer = 0;

    CMainFrame* m_frame;
    HWND m_handle = nullptr;
    CMultiDocTemplate* m_template;
};

}

TEST_F(Frames, OpenDocumentsInChildFramesThatFillTheMiddle)
{
    auto* first = Open("page://Taiwan/Index?x=1");
    auto* second = Open("page://second");
    EXPECT_TRUE(first->m_isInitialised);
    EXPECT_EQ(first->GetDocument()->GetPathName(), "page://Taiwan/Index?x=1");
    EXPECT_EQ(m_frame->MDIGetActive(), second->GetParentFrame());
    EXPECT_EQ(m_frame->GetActiveFrame()->GetActiveView(), second);

    CRect middle, shown;
    m_frame->GetClientWindow()->GetWindowRect(middle);
    second->GetParentFrame()->GetWindowRect(shown);
    EXPECT_FALSE(middle.IsRectEmpty());
    EXPECT_EQ(shown, middle);
    // The frame has no bars here, so the view of the child frame in front gets the full 500 by
    // 400.
    m_frame->SetWindowPos(nullptr, 0, 0, 500, 400, SWP_NOMOVE | SWP_NOZORDER);
    second->GetWindowRect(shown);
    EXPECT_EQ(shown.Size(), CSize(500, 400));

    m_frame->MDIActivate(first->GetParentFrame());
    EXPECT_TRUE(first->m_isActive);
    EXPECT_FALSE(second->m_isActive);
    // The view behind keeps its visible state. That it is covered shows only in its update region,
    // which stays empty after Invalidate.
    EXPECT_TRUE(second->IsWindowVisible());
    // What lies behind is not painted.
    second->Invalidate();
    EXPECT_FALSE(second->GetUpdateRect(nullptr));
    first->Invalidate();
    EXPECT_TRUE(first->GetUpdateRect(nullptr));
}

TEST_F(Frames, RouteCommandsFromTheActiveViewOutwards)
{
    // No view exists yet, so the frame answers. After Open the view takes Hello and the frame does
    // not see it, while OnlyFrame passes through the view to the frame.
    m_frame->SendMessage(WM_COMMAND, Hello);
    Open("page://a");
    m_frame->SendMessage(WM_COMMAND, Hello);
    m_frame->SendMessage(WM_COMMAND, OnlyFrame);
    EXPECT_EQ(theLog, "frame view frame");
}

TEST_F(Frames, LeaveNothingBehindWhenADocumentDoesNotOpen)
{
    EXPECT_EQ(m_template->OpenDocumentFile("page://broken"), nullptr);
    // View and document had both been made when opening failed; the view goes first, as it refers
    // to the document.
    EXPECT_EQ(theLog, "~view ~page");
    EXPECT_EQ(m_frame->MDIGetActive(), nullptr);
    EXPECT_EQ(m_frame->m_documents.GetOpenDocumentCount(), 0);
}

TEST_F(Frames, AskBeforeAChangedDocumentClosesWithItsLastFrame)
{
    // Stays open through all the cases, so that a frame is left to become active and
    // CloseAllDocuments has something to close.
    auto* other = Open("page://b");
    struct {
        UINT answer;
        BOOL canSave;
        const char* log;
    } cases[] = {
        { IDCANCEL, TRUE, "asked" },
        { IDYES, FALSE, "asked save" },
        { IDYES, TRUE, "asked save ~view ~page" },
        { IDNO, TRUE, "asked ~view ~page" },
    };
    // The order of the cases matters: the first two leave the page open and the next one uses it
    // again. The third closes it, so the fourth opens a new one.
    CPageView* view = nullptr;
    for (auto& c : cases) {
        if (!view)
            view = Open("page://a");
        auto* page = static_cast<CPage*>(view->GetDocument());
        page->SetModifiedFlag();
        page->m_canSave = c.canSave;
        // Cleared after a possible Open and right before the close, so the log holds just what
        // WM_CLOSE causes.
        theLog.clear();
        Answer(c.answer);
        view->GetParentFrame()->SendMessage(WM_CLOSE);
        EXPECT_EQ(theLog, c.log);
        // A "~" means that the view was destroyed, and the pointer must not be used in the next
        // round.
        if (theLog.find('~') != std::string::npos)
            view = nullptr;
    }
    EXPECT_EQ(m_frame->GetActiveFrame()->GetActiveView(), other);

    theLog.clear();
    m_frame->m_documents.CloseAllDocuments(FALSE);
    // This document was never changed, so it closes without "asked".
    EXPECT_EQ(theLog, "~view ~page");
}

TEST_F(Frames, TheWheelMovesOnlyAViewThatHasMoreToShow)
{
    auto* form = new CForm;
    form->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 100), m_frame, 1);
    auto turn = [&] {
        // The turn is in the high word; a negative one scrolls down.
        form->SendMessage(WM_MOUSEWHEEL, static_cast<WPARAM>(MAKELONG(0, -WHEEL_DELTA)));
        return form->GetScrollPosition().y;
    };
    EXPECT_EQ(turn(), 0);
    // 300 units of content in a window 100 high leave room to scroll. The later 100 fit exactly,
    // which takes the position back to 0.
    form->SetScrollSizes(MM_TEXT, { 100, 300 });
    EXPECT_GT(turn(), 0);
    form->SetScrollSizes(MM_TEXT, { 100, 100 });
    EXPECT_EQ(turn(), 0);
}

namespace {

// A bar with known measures: docked it takes 30 from the height or 50 from the width, depending on
// its side.
class CInfoBar : public CControlBar {
public:
    explicit CInfoBar(DWORD side) { m_dwStyle = side; }
    CSize CalcFixedLayout(BOOL, BOOL horizontal) override { return horizontal ? CSize(32767, 30) : CSize(50, 32767); }
    CSize CalcDynamicLayout(int length, DWORD mode) override
    {
        if (mode & (LM_HORZDOCK | LM_VERTDOCK))
            return CControlBar::CalcDynamicLayout(length, mode);
        // Floating, it is 80 high and at least 120 wide, so a requested length of 0 gives 120 by
        // 80.
        return { std::max(length, 120), 80 };
    }
    void OnUpdateCmdUI(CFrameWnd*, BOOL) override { ++m_updates; }
    int m_updates = 0;
};

}

TEST_F(Frames, GiveBarsTheirSidesAndLetThemFloat)
{
    CInfoBar top(CBRS_ALIGN_TOP), left(CBRS_ALIGN_LEFT);
    top.Create(nullptr, "", WS_VISIBLE, CRect(), m_frame, AFX_IDW_CONTROLBAR_FIRST + 40);
    left.Create(nullptr, "", WS_VISIBLE, CRect(), m_frame, AFX_IDW_CONTROLBAR_FIRST + 41);
    m_frame->SetWindowPos(nullptr, 0, 0, 400, 300, SWP_NOMOVE | SWP_NOZORDER);
    // In client coordinates of the frame. Of 400 by 300, the left bar takes 50 and the top bar 30;
    // a bar that is hidden or floats gives its share back.
    auto middle = [&] {
        CRect rect;
        m_frame->GetClientWindow()->GetWindowRect(rect);
        m_frame->ScreenToClient(rect);
        return rect;
    };
    EXPECT_EQ(middle(), CRect(50, 30, 400, 300));
    m_frame->ShowControlBar(&left, FALSE, FALSE);
    EXPECT_EQ(middle(), CRect(0, 30, 400, 300));

    auto* floating = new CMiniDockFrameWnd;
    ASSERT_TRUE(floating->CreateFor(top, *m_frame, { 500, 500 }, 0));
    m_frame->RecalcLayout();
    EXPECT_EQ(middle(), CRect(0, 0, 400, 300));
    CRect client;
    GetClientRect(top, client);
    EXPECT_EQ(client.Size(), CSize(120, 80));
    // Closing the floating frame hides the bar but keeps the window, so both can be shown again.
    floating->SendMessage(WM_CLOSE);
    EXPECT_FALSE(top.IsVisible());
    EXPECT_TRUE(IsWindow(*floating));
}

namespace {

class CTestApp : public CWinApp {
public:
    CTestApp()
        : CWinApp("Terminal")
    {
    }
    BOOL InitInstance() override
    {
        m_main.CreateEx(0, nullptr, "", WS_POPUP, CRect(), nullptr, 0);
        m_pMainWnd = &m_main;
        // Posted, so it waits until messages are handled and Main ends without help from outside.
        m_main.PostMessage(WM_CLOSE);
        return m_starts;
    }
    BOOL OnIdle(LONG count) override
    {
        m_idleCounts.push_back(count);
        return CWinApp::OnIdle(count);
    }
    int ExitInstance() override
    {
        Note("exit");
        // An arbitrary value that the test finds again as the result of Main.
        return 5;
    }
    BOOL m_starts = TRUE;
    CWnd m_main;
    std::vector<LONG> m_idleCounts;
};

}

TEST(Application, EndsWithItsMainWindow)
{
    ReplaceDisplay(nullptr);
    // A failed InitInstance has to end like a normal run: ExitInstance is called once and the main
    // window is destroyed.
    for (BOOL starts : { TRUE, FALSE }) {
        theLog.clear();
        CTestApp app;
        app.m_starts = starts;
        EXPECT_EQ(AfxGetApp(), &app);
        EXPECT_EQ(app.Main("/page"), 5);
        EXPECT_EQ(theLog, "exit");
        EXPECT_FALSE(IsWindow(app.m_main));
    }
}

TEST(Application, KeepsItsSettingsByCompanyAndProfile)
{
    // An array and not a pointer to a literal, because mkdtemp writes the final name into it.
    char folder[] = "/tmp/profileXXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    SetRegistryFolder(folder);
    {
        CTestApp app;
        app.SetRegistryKey("Firm");
        EXPECT_EQ(app.GetProfileInt("Settings", "Count", 3), 3u);
        app.WriteProfileInt("Settings", "Count", 8);
        app.WriteProfileString("Settings", "Name", "加權");
        EXPECT_EQ(app.GetProfileInt("Settings", "Count", 3), 8u);
        CRegKey key;
        // The path consists of the registry key, the application's name and the section.
        ASSERT_TRUE(key.Open(HKEY_CURRENT_USER, "Software\\Firm\\Terminal\\Settings"));
        EXPECT_EQ(key.GetString("Name"), "加權");
        // A null value removes the entry, so the following read gives its default.
        app.WriteProfileString("Settings", "Name", nullptr);
        EXPECT_EQ(app.GetProfileString("Settings", "Name", "none"), "none");
    }
    SetRegistryFolder("");
    std::filesystem::remove_all(folder);
}
