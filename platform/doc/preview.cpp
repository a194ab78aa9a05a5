/*
 * Shows the pages of a view as they would be printed, in place of the frame's normal content.
 * Start asks for the paper, puts the preview where the frame's pane was and notes what it hides;
 * OnPreviewClose puts that back. In between, OnDraw places the pages in sight and gets their
 * pictures from GetPage, which lets the printed view draw on a sheet in memory and keeps a smaller
 * copy. Paper, print info and measuring DC come from PreparePaper and must be there before
 * BeginPrinting. Zoom state and current page decide the layout, and PlacePages has to follow a
 * change of either.
 */
#include "platform/doc/print.h"
#include "platform/gdi/context.h"
#include "platform/win/adapt.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CPreviewView, CScrollView)

BEGIN_MESSAGE_MAP(CPreviewView, CScrollView)
ON_WM_SIZE()
ON_WM_VSCROLL()
ON_WM_KEYDOWN()
ON_WM_DESTROY()
ON_WM_ERASEBKGND()
ON_COMMAND(AFX_ID_PREVIEW_CLOSE, OnPreviewClose)
ON_COMMAND(AFX_ID_PREVIEW_PRINT, OnPreviewPrint)
END_MESSAGE_MAP()

namespace {

constexpr int PreviewMargin = 8; // around a page
constexpr int Shadow = 3;
constexpr int ScreenDotsPerInch = 96;
// Pages are kept in this resolution: sharp at every zoom, a quarter of the printer's memory.
constexpr int KeptDotsPerInch = 300;
constexpr int Smooth = 4; // a stretch mode

class PreviewBar : public CDialogBar {
public:
    explicit PreviewBar(CWnd& preview)
        : m_preview(preview)
    {
    }

private:
    // Posted, since the commands may destroy the bar and the button that sends them.
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override { return m_preview.PostMessage(WM_COMMAND, wParam, lParam); }

    // The preview holds its bar in m_pToolBar, so the reference lasts as long as the bar.
    CWnd& m_preview;
};

}

CPreviewView::~CPreviewView()
{
    EndPrinting();
}

bool CPreviewView::PreparePaper(CView& printed)
{
    // Replaced even when a later step fails, so the previous page range is gone after any call.
    m_pPreviewInfo = std::make_unique<CPrintInfo>();
    m_pPreviewInfo->m_bPreview = TRUE;
    if (!printed.OnPreparePrinting(m_pPreviewInfo.get()))
        return false;
    WindowGuard alive(&printed);
    // Without a printer the pages of a file are shown.
    auto settings = m_pPreviewInfo->m_pPD->m_printer;
    CDC measuringDC;
    if (!measuringDC.CreatePrinterDC(settings)) {
        settings.file = "preview.pdf";
        if (!measuringDC.CreatePrinterDC(settings))
            return false;
    }
    if (!alive) // and with it perhaps this preview
        return false;
    // The old DC is given up only now that the new one exists. Detach leaves the local object
    // empty, so its destructor does not delete what the member holds.
    m_measuringDC.DeleteDC();
    m_measuringDC.Attach(measuringDC.Detach());
    m_paper = m_measuringDC.GetSafeHdc()->options.printer;
    m_pPreviewInfo->m_rectDraw = { CPoint(), m_paper.printable };
    return true;
}

void CPreviewView::BeginPrinting()
{
    m_pPrintView->OnBeginPrinting(&m_measuringDC, m_pPreviewInfo.get());
    // Read after OnBeginPrinting, in which the view can still set its page range.
    m_pPreviewInfo->m_nCurPage = m_pPreviewInfo->GetMinPage();
    // Pictures made for an earlier paper or job would have the wrong size or content.
    m_pictures.clear();
    PlacePages();
}

void CPreviewView::Restart()
{
    // Preparing can run foreign code that destroys this window; after that no member may be
    // touched. If the paper is merely refused, the preview closes, since the old job has already
    // ended.
    WindowGuard alive(this);
    m_pPrintView->OnEndPrinting(&m_measuringDC, m_pPreviewInfo.get());
    bool isReady = PreparePaper(*m_pPrintView);
    if (!alive)
        return;
    if (isReady)
        BeginPrinting();
    else
        OnPreviewClose();
}

bool CPreviewView::Start(CView& printed, UINT toolBarId, CPrintPreviewState* state)
{
    auto* frame = printed.GetTopLevelFrame();
    if (!frame || !PreparePaper(printed))
        return false;
    auto* pane = frame->GetDlgItem(AFX_IDW_PANE_FIRST);
    if (!pane)
        return false;
    state->frame = frame;
    state->hiddenPane = *pane;
    state->oldFocus = ::GetFocus();
    state->oldView = frame->GetActiveView();
    // The preview needs the pane's number for itself: CloseIn finds it by that number. The hidden
    // pane waits under another one until OnPreviewClose.
    pane->SetDlgCtrlID(static_cast<int>(AFX_IDW_PANE_SAVE));
    m_pToolBar = std::make_unique<PreviewBar>(*this);
    bool isMade = (!toolBarId || m_pToolBar->Create(frame, toolBarId, CBRS_TOP, AFX_IDW_PREVIEW_BAR))
        && Create(nullptr, "", WS_CLIPCHILDREN, CRect(), frame, AFX_IDW_PANE_FIRST);
    // Up to here the caller still owns state, so a failure only has to give the pane its number
    // back.
    if (!isMade) {
        pane->SetDlgCtrlID(static_cast<int>(AFX_IDW_PANE_FIRST));
        m_pToolBar.reset();
        return false;
    }
    ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    // Takes over state; from now on OnPreviewClose can restore the frame.
    m_state.reset(state);
    for (auto* bar : frame->GetControlBars()) {
        if (bar->IsVisible() && !bar->IsFloating()) {
            // Only bars hidden here are listed, so a bar that was already invisible stays so after
            // the preview.
            state->hiddenBars.push_back(*bar);
            bar->ShowWindow(SW_HIDE);
        }
    }
    pane->ShowWindow(SW_HIDE);
    m_pPrintView = &printed;
    // Runs before the window is shown, so that the page range is known at the first painting.
    BeginPrinting();
    m_pToolBar->ShowWindow(SW_SHOWNA);
    ShowWindow(SW_SHOWNA);
    frame->SetActiveView(this);
    frame->RecalcLayout();
    SetFocus();
    return true;
}

void CPreviewView::EndPrinting()
{
    // Closing, OnDestroy and the destructor all come here. The exchange lets only the first call
    // reach the printed view, and none does if its window is gone.
    if (auto* printed = std::exchange(m_pPrintView, nullptr); printed && printed->m_hWnd)
        printed->OnEndPrintPreview(&m_measuringDC, m_pPreviewInfo.get(), CPoint(), this);
}

bool CPreviewView::CloseIn(CFrameWnd* frame, const CView* printed)
{
    // An ordinary pane under this number gives null in the cast. Without a printed view, whatever
    // preview the frame has is closed; with one, only the preview of that view.
    auto* preview = frame ? DYNAMIC_DOWNCAST(CPreviewView, frame->GetDlgItem(AFX_IDW_PANE_FIRST)) : nullptr;
    if (!preview || (printed && printed != preview->m_pPrintView))
        return false;
    preview->OnPreviewClose();
    return true;
}

void CPreviewView::OnPreviewClose()
{
    EndPrinting();
    // Moved into a local because the preview itself may be gone after DestroyWindow; from there on
    // only locals are used. A second call finds no state and returns.
    auto state = std::move(m_state);
    if (!state)
        return;
    auto* frame = state->frame;
    WindowGuard frameAlive(frame);
    m_pToolBar.reset();
    frame->SetActiveView(nullptr);
    DestroyWindow();
    if (!frameAlive)
        return;
    if (auto* pane = CWnd::FromHandle(state->hiddenPane)) {
        // Must wait until the preview is destroyed, or two windows of the frame would share the
        // number.
        pane->SetDlgCtrlID(static_cast<int>(AFX_IDW_PANE_FIRST));
        pane->ShowWindow(SW_SHOWNA);
    }
    for (auto bar : state->hiddenBars)
        ::ShowWindow(bar, SW_SHOWNA);
    if (state->oldView && frame->GetDescendantWindow(state->oldView->GetDlgCtrlID()))
        frame->SetActiveView(state->oldView);
    if (::IsWindow(state->oldFocus))
        ::SetFocus(state->oldFocus);
    frame->RecalcLayout();
}

void CPreviewView::OnPreviewPrint()
{
    // Fetched before closing, which empties m_state. The command goes out afterwards, so that the
    // frame prints with its former view back in place.
    auto* frame = m_state ? m_state->frame : nullptr;
    OnPreviewClose();
    if (frame)
        frame->SendMessage(WM_COMMAND, ID_FILE_PRINT);
}

// A frame that dies takes the preview along.
void CPreviewView::OnDestroy()
{
    EndPrinting();
    CScrollView::OnDestroy();
}

// ---- Pages ------------------------------------------------------------------------------------------------------

std::shared_ptr<Surface> CPreviewView::GetPage(UINT page)
{
    // A picture already made is returned even after the printing has ended; a new one needs the
    // printed view.
    if (auto found = m_pictures.find(page); found != m_pictures.end() || !m_pPrintView)
        return found == m_pictures.end() ? nullptr : found->second;
    // Only what is in sight is kept.
    std::erase_if(m_pictures, [&](auto& kept) {
        // With two pages in sight and page 4 current, 4 and 5 stay and 3 is dropped. The requested
        // page is spared as well.
        return kept.first != page && (kept.first < GetCurrentPage() || kept.first >= GetCurrentPage() + m_nPages);
    });

    Surface sheet(m_paper.printable.cx, m_paper.printable.cy);
    std::fill_n(sheet.Row(0), static_cast<std::size_t>(sheet.Stride()) * static_cast<std::size_t>(sheet.DeviceHeight()),
        ToPixel(RGB(255, 255, 255)));
    // The view's print handlers read the page to draw from m_nCurPage, so it is lent to them and
    // put back below; the page shown to the user does not change.
    auto shown = std::exchange(m_pPreviewInfo->m_nCurPage, page);
    {
        DeviceContextOptions options;
        options.surface = &sheet;
        options.clip = { CRect(CPoint(), m_paper.printable) };
        options.printer = m_paper;
        CDC dc;
        dc.Attach(CreateDeviceContext(options));
        m_pPrintView->OnPrepareDC(&dc, m_pPreviewInfo.get());
        if (m_pPreviewInfo->m_bContinuePrinting)
            m_pPrintView->OnPrint(&dc, m_pPreviewInfo.get());
        else
            m_pPreviewInfo->SetMaxPage(std::max(page - 1, m_pPreviewInfo->GetMinPage()));
        dc.DeleteDC();
    }
    m_pPreviewInfo->m_nCurPage = shown;

    // Scales down but never up: at 600 dots per inch a sheet 4800 dots wide is kept 2400 wide,
    // while one of 300 or less keeps its size.
    auto dots = std::min(KeptDotsPerInch, m_paper.dotsPerInch);
    CRect to { 0, 0, MulDiv(m_paper.printable.cx, dots, m_paper.dotsPerInch),
        MulDiv(m_paper.printable.cy, dots, m_paper.dotsPerInch) };
    auto kept = std::make_shared<Surface>(to.Width(), to.Height());
    CRect whole { CPoint(), m_paper.printable };
    GetPainterBackend().DrawScaled(*kept, std::span(&to, 1), to, sheet, whole, true);
    return m_pictures[page] = kept;
}

UINT CPreviewView::GetLastPage() const
{
    return m_pPreviewInfo->GetMaxPage();
}

void CPreviewView::SetCurrentPage(UINT page)
{
    // The upper bound is raised to the first page if need be, because std::clamp requires bounds
    // in order. With pages 1 to 5, 0 becomes 1 and 9 becomes 5.
    page = std::clamp(page, m_pPreviewInfo->GetMinPage(), std::max(GetLastPage(), m_pPreviewInfo->GetMinPage()));
    if (page == GetCurrentPage())
        return;
    m_pPreviewInfo->m_nCurPage = page;
    PlacePages();
}

// ---- Zoom and places --------------------------------------------------------------------------------------------

CSize CPreviewView::GetZoomScale(UINT state) const
{
    constexpr CSize Scales[] = { { 5, 10 }, { 1, 1 }, { 2, 1 } };
    if (!state) {
        // Whole pages.
        CRect client;
        GetClientRect(client);
        // The result is a fraction, cx over cy. A paper 1056 pixels high in a window of 800 gets
        // 781 / 1056, as 16 go to the margins and 3 to the shadow. At least 1 is kept for very low
        // windows.
        auto room = std::max(client.Height() - 2 * PreviewMargin - Shadow, 1);
        return { room, MulDiv(m_paper.paper.cy, ScreenDotsPerInch, m_paper.dotsPerInch) };
    }
    // State 1 shows the page in its own size, 2 and above in double size.
    return Scales[std::min<std::size_t>(state, std::size(Scales) - 1)];
}

CSize CPreviewView::GetPaperOnScreen() const
{
    auto scale = GetZoomScale(m_nZoomState);
    auto length = [&](int dots) {
        // Dots become screen pixels first and are zoomed then: 5100 dots at 600 per inch are 816
        // pixels, in state 1 with the shadow 819.
        return MulDiv(MulDiv(dots, ScreenDotsPerInch, m_paper.dotsPerInch), scale.cx, scale.cy) + Shadow;
    };
    return { length(m_paper.paper.cx), length(m_paper.paper.cy) };
}

CRect CPreviewView::GetPageRect(UINT index) const
{
    auto size = GetPaperOnScreen();
    if (m_nZoomState)
        return CRect(CPoint(PreviewMargin, PreviewMargin), size) - GetScrollPosition();
    CRect client;
    GetClientRect(client);
    // Each page gets a column of equal width and stands in its middle. In a window 1000 wide, two
    // pages of 400 start at 50 and 550. In narrow columns the margin wins over centering. The
    // index counts from the current page.
    auto width = client.Width() / static_cast<int>(m_nPages);
    return { CPoint(static_cast<int>(index) * width + std::max((width - size.cx) / 2, PreviewMargin),
                 std::max((client.Height() - size.cy) / 2, PreviewMargin)),
        size };
}

bool CPreviewView::FindPageRect(CPoint point, UINT& index) const
{
    // The rectangle includes the shadow, so a point on it counts as on the page. The index is of
    // use only when the result is true.
    for (index = 0; index < (m_nZoomState ? 1 : m_nPages); ++index) {
        if (GetPageRect(index).PtInRect(point))
            return true;
    }
    return false;
}

void CPreviewView::SetZoomState(UINT state, const CPoint* point)
{
    if (state == m_nZoomState)
        return;
    UINT index = 0;
    bool isOnPage = point && FindPageRect(*point, index);
    // Measured before m_nZoomState changes, because GetPageRect depends on it.
    auto old = GetPageRect(index);
    auto before = old.Size();
    // Zoomed in, only the current page is shown, so the page under the point has to become that
    // one.
    if (isOnPage)
        m_pPreviewInfo->m_nCurPage += index;
    m_nZoomState = state;
    PlacePages();
    if (!state || !isOnPage)
        return;
    // The chosen point comes to the middle.
    auto after = GetPaperOnScreen();
    CRect client;
    GetClientRect(client);
    // The distance from the page's edge grows with the page. For a point 300 into a width of 400
    // that becomes 819, in a window 800 wide: 8 + 614 - 400 = 222.
    ScrollToPosition({ PreviewMargin + MulDiv(point->x - old.left, after.cx, before.cx) - client.Width() / 2,
        PreviewMargin + MulDiv(point->y - old.top, after.cy, before.cy) - client.Height() / 2 });
    Invalidate();
}

void CPreviewView::PlacePages()
{
    if (!m_hWnd || !m_pPreviewInfo)
        return;
    auto size = GetPaperOnScreen();
    if (m_nZoomState)
        SetScrollSizes(MM_TEXT, { size.cx + 2 * PreviewMargin, size.cy + 2 * PreviewMargin });
    else {
        // The bar flips pages; an unknown number of them leaves it out.
        m_total = {};
        m_position = {};
        ShowScrollBar(SB_HORZ, FALSE);
        // A last page of 0x8000 or more counts as unknown. Then, as with a single page, the range
        // shrinks to one position, which a page size of 1 fills, so Windows hides the bar.
        bool isKnown = GetLastPage() < 0x8000 && GetLastPage() > m_pPreviewInfo->GetMinPage();
        SCROLLINFO info;
        info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
        info.nMin = static_cast<int>(m_pPreviewInfo->GetMinPage());
        info.nMax = isKnown ? static_cast<int>(GetLastPage()) : info.nMin;
        info.nPage = 1;
        info.nPos = static_cast<int>(GetCurrentPage());
        SetScrollInfo(SB_VERT, &info);
    }
    Invalidate();
}

void CPreviewView::OnSize(UINT type, int width, int height)
{
    CScrollView::OnSize(type, width, height);
    // Scale and columns of whole pages depend on the window's size, so everything has to be drawn
    // again.
    if (type != SIZE_MINIMIZED && !m_nZoomState)
        Invalidate();
}

void CPreviewView::OnVScroll(UINT code, UINT position, CScrollBar* bar)
{
    if (m_nZoomState || bar)
        return CScrollView::OnVScroll(code, position, bar);
    auto first = static_cast<int>(m_pPreviewInfo->GetMinPage()), last = static_cast<int>(GetLastPage()),
         current = static_cast<int>(GetCurrentPage());
    // A tenth of the range, rounded up: with pages 1 to 5 it is 1, with 1 to 95 it is 10.
    int tenth = (last - first + 9) / 10;
    SCROLLINFO info;
    switch (code) {
    case SB_LINEUP:
        current -= 1;
        break;
    case SB_LINEDOWN:
        current += 1;
        break;
    case SB_PAGEUP:
        current -= tenth;
        break;
    case SB_PAGEDOWN:
        current += tenth;
        break;
    case SB_THUMBPOSITION:
        GetScrollInfo(SB_VERT, &info, SIF_TRACKPOS);
        // A position of 0 is taken as not given, and the bar is asked instead. Movements of the
        // thumb before its release end in the default case, so no pages are printed meanwhile.
        current = static_cast<int>(position ? position : static_cast<UINT>(info.nTrackPos));
        break;
    case SB_TOP:
        current = first;
        break;
    case SB_BOTTOM:
        current = last;
        break;
    default:
        return;
    }
    // Raised to the first page before the cast: page 2 less 10 gives -8, which as an unsigned
    // number would be huge and end up at the last page.
    SetCurrentPage(static_cast<UINT>(std::max(current, first)));
}

void CPreviewView::OnKeyDown(UINT key, UINT, UINT)
{
    // Posted, since closing destroys this window while its key handler would still be running.
    if (key == VK_ESCAPE)
        PostMessage(WM_COMMAND, AFX_ID_PREVIEW_CLOSE);
    else if (key == VK_PRIOR || key == VK_NEXT)
        OnVScroll(key == VK_PRIOR ? SB_PAGEUP : SB_PAGEDOWN, 0, nullptr);
}

void CPreviewView::OnDraw(CDC* dc)
{
    // GetPageRect already subtracts the scroll position; with the origin still moved it would
    // count twice.
    dc->SetViewportOrg(0, 0);
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, theme::Adapt(theme::StrongBorder));
    for (UINT index = 0; index < (m_nZoomState ? 1 : m_nPages); ++index) {
        auto page = GetCurrentPage() + index;
        // Asked anew for each page, since GetPage can lower the last page while the one before is
        // drawn.
        if (page > GetLastPage())
            return;
        auto rect = GetPageRect(index);
        // The shadow is the page moved right and down by 3 pixels. The paper is drawn over it, so
        // only a strip at two sides remains.
        dc->FillSolidRect(CRect(rect.left + Shadow, rect.top + Shadow, rect.right, rect.bottom), RGB(60, 76, 100));
        rect.DeflateRect(0, 0, Shadow, Shadow);
        dc->FillSolidRect(rect, RGB(255, 255, 255));
        auto picture = GetPage(page);
        if (!picture)
            continue;
        // The picture covers only the printable part, so the margins are scaled with the paper:
        // 150 of 5100 dots on a page 816 pixels wide are 24, and 4800 printable dots are 768.
        CRect inner { rect.left + MulDiv(m_paper.margin.cx, rect.Width(), m_paper.paper.cx),
            rect.top + MulDiv(m_paper.margin.cy, rect.Height(), m_paper.paper.cy), 0, 0 };
        inner.right = inner.left + MulDiv(m_paper.printable.cx, rect.Width(), m_paper.paper.cx);
        inner.bottom = inner.top + MulDiv(m_paper.printable.cy, rect.Height(), m_paper.paper.cy);
        CBitmap bitmap;
        bitmap.CreateFromSurface(picture);
        CDC source;
        source.CreateCompatibleDC(dc);
        source.SelectObject(&bitmap);
        dc->SetStretchBltMode(Smooth);
        dc->StretchBlt(inner.left, inner.top, inner.Width(), inner.Height(), &source, 0, 0, picture->Width(),
            picture->Height(), SRCCOPY);
        // Drawn last, so that the picture cannot cover the outline.
        dc->Draw3dRect(rect, RGB(0, 0, 0), RGB(0, 0, 0));
    }
}
