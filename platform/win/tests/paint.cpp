#include "platform/gdi/recorder.h"
#include "platform/win/control.h"
#include "platform/win/tests/fake.h"

namespace {

constexpr COLORREF Red = RGB(255, 0, 0);
constexpr COLORREF Blue = RGB(0, 0, 255);

// Fills what it is asked for and remembers it.
class CPainted : public CWnd {
public:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_PAINT)
            return CWnd::WindowProc(message, wParam, lParam);
        CPaintDC dc(this);
        CRect clip;
        dc.GetClipBox(&clip);
        m_clips.push_back(clip);
        dc.FillSolidRect(clip, m_color);
        return 0;
    }

    std::vector<CRect> m_clips;
    COLORREF m_color = Red;
};

class Paint : public OnFakeScreen {
protected:
    Paint()
    {
        m_window.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 100, 50), &m_top, 1);
        PumpWaitingMessages();
        m_window.m_clips.clear();
    }

    FakeWindow& Shown(const CWnd& window) { return *m_display.windows[window]; }
    static COLORREF PixelAt(const FakeWindow& window, int x, int y) { return ToColor(window.surface->Row(y)[x]); }

    CPainted m_window;
};

}

TEST_F(Paint, TheScreenMeasuresTextsAsWindowsDoAndShowsNothing)
{
    CFont font("Arial", 14);
    CClientDC window(&m_window), screen(nullptr);
    std::vector<CSize> sizes;
    for (auto* dc : { static_cast<CDC*>(&window), static_cast<CDC*>(&screen) }) {
        CContextObjHandler selected(dc, &font);
        CRect rect(0, 0, 60, 0);
        dc->DrawText("台甲電 2330 買進", -1, &rect, DT_CALCRECT | DT_WORDBREAK);
        TEXTMETRIC metrics;
        dc->GetTextMetrics(&metrics);
        sizes.insert(sizes.end(),
            { dc->GetTextExtent("台甲電 2330"), rect.Size(), { dc->GetDeviceCaps(LOGPIXELSY), metrics.tmHeight } });
    }
    EXPECT_GT(sizes[0].cx, 40);
    EXPECT_TRUE(std::equal(sizes.begin(), sizes.begin() + 3, sizes.begin() + 3));
    auto before = PixelAt(Shown(m_top), 50, 25);
    screen.FillSolidRect(0, 0, 500, 500, Blue);
    PumpWaitingMessages();
    EXPECT_EQ(PixelAt(Shown(m_top), 50, 25), before);
}

TEST_F(Paint, TheClipIsTheBoxOfAllThatWaited)
{
    m_window.InvalidateRect(CRect(10, 10, 20, 20));
    m_window.InvalidateRect(CRect(40, 30, 50, 45));
    PumpWaitingMessages();
    EXPECT_EQ(m_window.m_clips, (std::vector<CRect> { { 10, 10, 50, 45 } }));

    // Only the places that waited were painted over.
    m_window.m_color = Blue;
    m_window.InvalidateRect(CRect(0, 0, 5, 5));
    m_window.InvalidateRect(CRect(20, 20, 25, 25));
    m_window.UpdateWindow();
    EXPECT_EQ(PixelAt(Shown(m_window), 4, 4), Blue);
    EXPECT_EQ(PixelAt(Shown(m_window), 10, 10), Red);
    PumpWaitingMessages();
    EXPECT_EQ(m_window.m_clips.size(), 2u);
}

TEST_F(Paint, AClientContextDrawsBetweenPaints)
{
    CRect clip;
    for (int i = 0; i < 2; ++i) {
        CClientDC dc(&m_window);
        dc.GetClipBox(&clip);
        dc.SetROP2(R2_NOT);
        dc.MoveTo(0, 7);
        dc.LineTo(30, 7);
        EXPECT_EQ(PixelAt(Shown(m_window), 12, 7), i == 0 ? RGB(0, 255, 255) : Red);
    }
    EXPECT_EQ(clip, CRect(0, 0, 100, 50));
}

TEST_F(Paint, ChangesReachTheScreenOnceAFrame)
{
    NextFrame();
    auto& shown = Shown(m_window);
    shown.changed.clear();
    for (int i = 0; i < 3; ++i) {
        m_window.InvalidateRect(CRect(i, 0, i + 1, 1));
        m_window.UpdateWindow();
        PumpWaitingMessages();
    }
    EXPECT_TRUE(shown.changed.empty());
    NextFrame();
    EXPECT_EQ(shown.changed.size(), 3u);
}

TEST_F(Paint, HiddenAndCoveredWindowsKeepNoPixels)
{
    EXPECT_NE(Shown(m_window).surface, nullptr);
    m_window.ShowWindow(SW_HIDE);
    EXPECT_EQ(Shown(m_window).surface, nullptr);
    m_window.ShowWindow(SW_SHOW);
    PumpWaitingMessages();
    EXPECT_EQ(m_window.m_clips, (std::vector<CRect> { { 0, 0, 100, 50 } }));

    CPainted cover;
    cover.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 100, 50), &m_window, 1);
    m_window.Invalidate();
    PumpWaitingMessages();
    EXPECT_EQ(m_window.m_clips.size(), 1u);
    EXPECT_EQ(cover.m_clips.size(), 1u);
}

TEST_F(Paint, ErasesOnlyWhenAskedAndUnlessAnswered)
{
    struct CErased : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_PAINT) {
                CPaintDC dc(this);
                log += dc.m_ps.fErase ? "paint-unerased " : "paint ";
                return 0;
            }
            if (message != WM_ERASEBKGND)
                return CWnd::WindowProc(message, wParam, lParam);
            log += "erase ";
            return answer;
        }
        std::string log;
        LRESULT answer = 1;
    } window;
    window.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 10, 10), &m_top, 1);
    PumpWaitingMessages();
    window.Invalidate(FALSE);
    PumpWaitingMessages();
    window.answer = 0;
    window.Invalidate();
    PumpWaitingMessages();
    EXPECT_EQ(window.log, "erase paint paint erase paint-unerased ");
}

TEST_F(Paint, ScrollingMovesPixelsAndPaintsWhatComesIntoSight)
{
    RecordDrawnTexts(true);
    CClientDC(&m_window).TextOut(5, 25, "1234");
    m_window.m_color = Blue;
    m_window.InvalidateRect(CRect(0, 10, 100, 20));
    m_window.UpdateWindow();
    m_window.m_clips.clear();
    m_window.m_color = Red;
    m_window.ScrollWindow(0, -10);
    EXPECT_EQ(GetRecordedTexts(m_window).at(0).rect.TopLeft(), CPoint(5, 15));
    RecordDrawnTexts(false);
    EXPECT_EQ(PixelAt(Shown(m_window), 50, 5), Blue);
    EXPECT_EQ(PixelAt(Shown(m_window), 50, 15), Red);
    m_window.UpdateWindow();
    EXPECT_EQ(m_window.m_clips, (std::vector<CRect> { { 0, 40, 100, 50 } }));
}

TEST_F(Paint, PrintsAWindowWithItsChildren)
{
    CPainted child;
    child.m_color = Blue;
    child.Create(nullptr, "", WS_VISIBLE, CRect(10, 10, 20, 20), &m_window, 1);
    CDC page;
    page.CreateCompatibleDC(nullptr);
    CBitmap pixels;
    CClientDC screen(&m_window);
    pixels.CreateCompatibleBitmap(&screen, 200, 100);
    page.SelectObject(&pixels);
    page.SetViewportOrg(30, 5);
    m_window.Print(&page, PRF_CLIENT | PRF_CHILDREN);
    page.SetViewportOrg(0, 0);
    EXPECT_EQ(page.GetPixel(35, 8), Red);
    EXPECT_EQ(page.GetPixel(45, 20), Blue);
    EXPECT_EQ(page.GetPixel(55, 30), Red);
}

TEST_F(Paint, AScrollBarTakesRoomOnlyWhileItIsNeeded)
{
    SCROLLINFO info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    info.nMax = 100'000;
    info.nPage = 10;
    info.nPos = 99'995;
    m_window.SetScrollInfo(SB_VERT, &info);
    CRect client;
    m_window.GetClientRect(client);
    EXPECT_EQ(client, CRect(0, 0, 83, 50));
    EXPECT_EQ(m_window.GetScrollPos(SB_VERT), 99'991); // the last page
    info.nPage = 200'000;
    m_window.SetScrollInfo(SB_VERT, &info);
    m_window.GetClientRect(client);
    EXPECT_EQ(client.right, 100);
}

TEST_F(Paint, AWindowSaysHowSmallTheUserMayMakeIt)
{
    class CLimited : public CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_GETMINMAXINFO)
                reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize = { 300, 200 };
            return CWnd::WindowProc(message, wParam, lParam);
        }
    } window;
    window.CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW, CRect(0, 0, 400, 300), nullptr, 0);
    window.ShowWindow(SW_SHOW);
    EXPECT_EQ(Shown(window).minimum, CSize(300, 200));
    window.DestroyWindow();
}

TEST_F(Paint, AMinimisedWindowRestsAndIsWholeWhenItReturns)
{
    for (auto [command, color] :
        { std::pair(SW_RESTORE, Blue), { SW_SHOWMAXIMIZED, Red }, { SW_SHOWMAXIMIZED, Blue } }) {
        m_top.ShowWindow(SW_MINIMIZE);
        m_window.m_clips.clear();
        m_window.m_color = color;
        m_window.Invalidate();
        PumpWaitingMessages();
        EXPECT_TRUE(m_window.m_clips.empty());
        m_top.ShowWindow(command);
        PumpWaitingMessages();
        EXPECT_EQ(PixelAt(Shown(m_window), 50, 25), color);
    }
}
