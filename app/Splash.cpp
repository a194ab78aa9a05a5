#include "app/Splash.h"

#include "libs/text/Texts.h"
#include "platform/backend/surface.h"
#include "platform/gdi/region.h"
#include "platform/sys/monitor.h"

#include <cstdio>

namespace {

constexpr UINT StartPicture = 98;
constexpr UINT SavingPicture = 99;
constexpr UINT SavingText = 37194;
constexpr UINT StartTextPosition = 10050;
constexpr UINT SavingTextPosition = 10051;

constexpr COLORREF Transparent = RGB(0xFF, 0x00, 0xFF);
constexpr UINT_PTR WatchdogTimer = 1;
constexpr UINT_PTR MinimiseTimer = 2;
constexpr UINT_PTR BusyTimer = 3;
constexpr UINT WatchdogMs = 60'000;
constexpr UINT BusyStepMs = 40;

CPoint ReadPosition(UINT textId, CPoint standard)
{
    int x = 0, y = 0;
    return std::sscanf(GetString(textId), "%d,%d", &x, &y) == 2 ? CPoint(x, y) : standard;
}

// The outline of a picture with clear parts; empty for a whole rectangle.
std::vector<CRect> FindShape(const Surface& picture)
{
    auto isClear = [&](int x, int y) {
        auto pixel = picture.Row(y * picture.Scale())[x * picture.Scale()];
        return pixel >> 24 == 0 || pixel == ToPixel(Transparent);
    };
    std::vector<CRect> runs;
    for (int y = 0; y < picture.Height(); ++y) {
        for (int x = 0; x < picture.Width(); ++x) {
            int start = x;
            while (x < picture.Width() && !isClear(x, y))
                ++x;
            if (x > start)
                runs.emplace_back(start, y, x, y + 1);
        }
    }
    bool isWhole = std::ssize(runs) == picture.Height()
        && std::ranges::all_of(runs, [&](auto& run) { return run.Width() == picture.Width(); });
    return isWhole ? std::vector<CRect>() : runs;
}

}

SplashLook GetStartSplash(const CString& version)
{
    auto at = ReadPosition(StartTextPosition, { 24, 285 });
    CString text;
    text.Format("%s\n%s %s", GetString(texts::Version), GetString(texts::ProgramTitle), version);
    return { StartPicture, text, CRect(at.x, at.y - 14, at.x + 236, at.y + 25) };
}

SplashLook GetSavingSplash()
{
    auto at = ReadPosition(SavingTextPosition, { 40, 188 });
    return { SavingPicture, GetString(SavingText), CRect(at.x, at.y, at.x + 220, at.y + 20), true, 5 };
}

BEGIN_MESSAGE_MAP(CSplashWnd, CWnd)
ON_WM_CREATE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_TIMER()
ON_WM_CLOSE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_SYSCOMMAND()
END_MESSAGE_MAP()

BOOL CSplashWnd::CreateSplash()
{
    m_picture.LoadBitmap(m_look.pictureId);
    auto size = m_picture.GetSize();
    auto* name = AfxRegisterWndClass(0, LoadCursor(IDC_ARROW));
    bool hasButton = m_look.minimiseAfterSeconds > 0; // in the task bar
    CRect screen = CMonitor().GetAt(0).workArea;
    CRect place(CPoint(screen.CenterPoint().x - size.cx / 2, screen.CenterPoint().y - size.cy / 2), size);
    DWORD exStyle = WS_EX_TOPMOST | (hasButton ? 0 : WS_EX_TOOLWINDOW);
    if (!CreateEx(exStyle, name, hasButton ? m_look.text : CString(), WS_POPUP, place, nullptr, 0))
        return FALSE;
    auto* pixels = m_picture.GetSurface();
    if (auto runs = pixels ? FindShape(*pixels) : std::vector<CRect>(); !runs.empty()) {
        CRgn shape;
        shape.SetRegion(Region(runs));
        SetWindowRgn(shape, FALSE);
    }
    ShowWindow(SW_SHOWNA);
    UpdateWindow();
    return TRUE;
}

int CSplashWnd::OnCreate(const CREATESTRUCT* create)
{
    if (CWnd::OnCreate(create) == -1)
        return -1;
    if (m_look.isBusy) {
        SetTimer(WatchdogTimer, WatchdogMs);
        SetTimer(BusyTimer, BusyStepMs);
    }
    if (m_look.minimiseAfterSeconds > 0)
        SetTimer(MinimiseTimer, static_cast<UINT>(m_look.minimiseAfterSeconds) * 1000);
    return 0;
}

void CSplashWnd::OnPaint()
{
    CPaintDC dc(this);
    auto size = m_picture.GetSize();
    CDC picture;
    picture.CreateCompatibleDC(&dc);
    auto* previous = picture.SelectObject(&m_picture);
    dc.BitBlt(0, 0, size.cx, size.cy, &picture, 0, 0, SRCCOPY);
    picture.SelectObject(previous);
    if (m_look.isBusy)
        DrawBusyBar(dc, size);
    auto* font = dc.SelectObject(&m_font);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(255, 255, 255));
    auto rect = m_look.textRect;
    dc.DrawText(m_look.text, &rect, DT_WORDBREAK | DT_VCENTER);
    dc.SelectObject(font);
}

void CSplashWnd::DrawBusyBar(CDC& dc, CSize size) const
{
    constexpr int Inset = 36, Blocks = 5;
    CRect track(Inset, size.cy - 20, size.cx - Inset, size.cy - 10);
    dc.FillSolidRect(track, RGB(0x20, 0x3A, 0x5C));
    int width = track.Width() / Blocks;
    int left = track.left - width + m_busyStep * 4 % (track.Width() + width);
    CRect block(std::max(left, track.left), track.top, std::min(left + width, track.right), track.bottom);
    if (block.Width() > 0)
        dc.FillSolidRect(block, RGB(0x7F, 0xB8, 0xF0));
}

void CSplashWnd::OnTimer(UINT_PTR id)
{
    if (id == BusyTimer) {
        ++m_busyStep;
        auto size = m_picture.GetSize();
        InvalidateRect(CRect(0, size.cy - 20, size.cx, size.cy - 10), FALSE);
        return;
    }
    KillTimer(id);
    if (id == MinimiseTimer)
        ShowWindow(SW_SHOWMINIMIZED);
    else
        DestroyWindow(); // the saving goes on without it
}

void CSplashWnd::OnClose()
{
    if (m_mayClose)
        DestroyWindow();
}

void CSplashWnd::OnLButtonDown(UINT, CPoint)
{
    SendMessage(WM_SYSCOMMAND, SC_MOVE | HTCAPTION);
}

void CSplashWnd::OnSysCommand(UINT id, LPARAM param)
{
    if ((id & 0xFFF0) != SC_CLOSE && (id & 0xFFF0) != SC_RESTORE)
        CWnd::OnSysCommand(id, param);
}

BOOL CSplashThread::InitInstance()
{
    m_pMainWnd = &m_window;
    auto isCreated = m_window.CreateSplash();
    m_isShown.SetEvent();
    return isCreated;
}

bool CSplashThread::Close()
{
    if (WaitForSingleObject(m_isShown, LongestEndMs) != WAIT_OBJECT_0)
        return false;
    m_window.PermitClose();
    ::PostMessage(m_window.m_hWnd, WM_CLOSE);
    return WaitForSingleObject(m_hThread, LongestEndMs) == WAIT_OBJECT_0;
}
