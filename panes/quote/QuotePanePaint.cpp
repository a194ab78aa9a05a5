/*
 * Paints the pane on screen, as a picture of the whole pane, and as a table over printed pages.
 * Draw lays down the background, then the caption; the picture path reuses it and prints the child
 * windows on top. Paper takes another way: GetPrintPageCount builds m_printer, and PaintAt draws
 * single pages from it, so without a successful count PaintAt draws nothing.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "panes/quote/QuoteGrid.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePrinter.h"
#include "ui/ChildPrinting.h"
#include "ui/PrintProgressDlg.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

constexpr int SeparatorColor = 0;
constexpr int CompactSeparatorColor = 2;

}

void CQuotePaneWnd::Draw(CDC* dc)
{
    if (!m_colors)
        return;
    DrawPaneBackground(*dc);
    if (!m_textFont)
        return;
    auto color = m_colors->GetColor(ColorPlain);
    m_caption.DrawButtons(*dc, *m_textFont, color);
    // With no list the cast gives null as well, so the title is left out.
    if (auto* ranking = dynamic_cast<CSpecialList*>(m_list)) {
        CString title;
        ranking->GetTitle(title);
        DrawCaptionText(*dc, *m_captionFont, color, title, m_caption.GetTitleRect());
    }
}

void CQuotePaneWnd::DrawPaneBackground(CDC& dc)
{
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, m_colors->GetColor(ColorPaneBack));

    // Grids with lines of their own need no separators.
    if (auto* parameters = Services().GetSysParam(); parameters && parameters->GetGridLineType() != 0)
        return;
    auto geometry = GetGeometry();
    auto area = geometry.GetGridArea();
    auto color = m_colors->GetColor(geometry.isCompact ? CompactSeparatorColor : SeparatorColor);
    // Lines run between blocks, not after the last: 2 block rows and 3 block columns give one
    // horizontal and two vertical lines.
    for (int blockRow = 0; blockRow < geometry.blockRows - 1; ++blockRow)
        dc.FillSolidRect(area.left, geometry.GetGridRect(blockRow, 0).bottom + 1, area.Width(), 1, color);
    for (int blockColumn = 0; blockColumn < geometry.blockColumns - 1; ++blockColumn)
        dc.FillSolidRect(geometry.GetGridRect(0, blockColumn).right + 1, area.top, 1, area.Height(), color);
}

void CQuotePaneWnd::OnMouseMove(UINT, CPoint point)
{
    // Windows drops a leave request once it has sent WM_MOUSELEAVE, so it is made anew with each
    // move.
    TRACKMOUSEEVENT tracking { .cbSize = sizeof tracking, .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&tracking);
    m_caption.SetHovered(*this, m_caption.HitTest(point));
    Default();
}

void CQuotePaneWnd::OnMouseLeave()
{
    m_caption.SetHovered(*this, CQuoteCaptionBand::Button::None);
}

// ---- The list as a table on paper

bool CQuotePaneWnd::GetPrintScale(int& scale)
{
    scale = CQuotePrinter::Scale;
    return true;
}

int CQuotePaneWnd::GetPrintPageCount(int scale, const CRect& area, bool, int fontSize)
{
    // The old printer goes first, so that an early return below leaves none for PaintAt to use.
    m_printer.reset();
    // The modal dialog runs a message loop in which the pane can be destroyed. That is why alive
    // is tested before any member is touched again.
    WindowGuard alive(this);
    if (CPrintProgressDlg progress; m_list && progress.StartBackProc(m_list->GetIDsText()))
        progress.DoModal();
    auto* fonts = Services().GetFontMgr();
    auto* font = fonts ? fonts->GetFontOfSize(fontSize) : nullptr;
    if (!alive || !font || !HasListAndColumns() || !GetQuoteModeData())
        return 1;
    // The printer gets the page in unscaled units: an area of 2400 by 3200 at scale 4 becomes 600
    // by 800.
    m_printer = std::make_unique<CQuotePrinter>(static_cast<IQuoteTablePane&>(*this), m_feed, *m_list,
        m_rows.GetEntries(), *font, CSize(area.Width() / scale, area.Height() / scale));
    SubscribeVisibleRows();
    return m_printer->GetPageCount();
}

void CQuotePaneWnd::PaintAt(CDC* dc, int, int page, const CRect& area, int dx, int dy)
{
    if (!m_printer || !m_colors)
        return;
    // The new origin must not outlast this page. A 5000 wide paper with a 4600 wide area starts at
    // 200 plus dx; an area wider than the paper starts at dx.
    int state = dc->SaveDC();
    // The view has centred the pane's width, which the table doesn't have.
    dc->SetViewportOrg(std::max(0, (dc->GetDeviceCaps(HORZRES) - area.Width()) / 2) + dx, dc->GetViewportOrg().y + dy);
    m_printer->PrintPage(*dc, *m_colors, page);
    dc->RestoreDC(state);
}

// ---- Pictures of the whole pane. The context's mapping does the scaling.

void CQuotePaneWnd::Paint(CDC* dc, int)
{
    Draw(dc);
    PrintChildren(*this, *dc);
}
