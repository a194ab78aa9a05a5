/*
 * Places the caption, the grids and the warrant table in the pane, paints them, and prints the
 * list as a table. Layout() goes from the caption to the grids and then to the column widths, and
 * RelayoutAfterWidthChange() is its last part, also used alone when only widths change. For paper,
 * GetPrintPageCount() must run first: it makes the m_printer that PaintAt() uses for each page.
 */
#include "panes/quote/QuotePaneWnd.h"

#include "libs/controls/FontRef.h"
#include "panes/quote/QuoteModeData.h"
#include "panes/quote/QuotePrinter.h"
#include "shell/IMainFrame.h"
#include "ui/ChildPrinting.h"
#include "ui/PrintProgressDlg.h"
#include "util/ColorSet.h"
#include "util/FontMgr2.h"
#include "util/Services.h"

// ---- Places ------------------------------------------------------------------------------------------------------

bool CQuotePaneWnd::IsCaptionShown() const
{
    auto* settings = GetQuoteModeData();
    return settings && settings->GetShowTitle() && settings->GetStoredListID().GetType() != ListExplicit;
}

int CQuotePaneWnd::GetCaptionHeight() const
{
    if (!m_captionFont || !IsCaptionShown())
        return 0;
    // The taller of the two counts: a font height of 14 gives 18, but a list chooser of 20 makes
    // the caption 20 high.
    return std::max(m_captionFont->GetHeight() + 4, m_listChooser.GetHeight());
}

CRect CQuotePaneWnd::GetGridAreaRect() const
{
    CRect area;
    GetClientRect(area);
    // Held at the bottom edge, so a pane lower than its caption gets an empty area and not one of
    // negative height: with 10 pixels of pane and 20 of caption, top is 10.
    area.top = std::min<int>(area.bottom, GetCaptionHeight() + (IsMainFrameDispMode2(this) ? 1 : 0));
    return m_warrants ? m_warrants->GetTablePlace(area) : area;
}

void CQuotePaneWnd::OnSize(UINT type, int width, int height)
{
    Default();
    if (type == SIZE_MINIMIZED || width <= 0 || height <= 0 || !IsInitialized())
        return;
    // Fonts come before Layout(), which measures with them, and the widths are fitted once the
    // grids have their new places.
    bool hasOtherFont = FitFont();
    if (hasOtherFont)
        CreateFonts();
    Layout(false);
    if (hasOtherFont)
        m_widths.FitAll(true);
}

void CQuotePaneWnd::Layout(bool subscribes)
{
    auto* settings = GetQuoteModeData();
    if (!settings || !m_textFont)
        return;
    Invalidate(FALSE);
    // Placed before the test for columns and grids, so a pane that has none still shows its list
    // chooser.
    LayoutCaption();
    if (!m_columns.GetTitles() || m_grids.GetCount() == 0)
        return;
    if (m_sorter.GetSort().field != CQuoteModeData::NoSortColumn)
        m_sorter.CheckField();
    // Fit() stands first in the condition because it must run in either case. `subscribes` is for
    // callers whose rows changed while the grids kept their size.
    if (m_grids.Fit(GetGridAreaRect()) || subscribes)
        SubscribeVisibleRows();
    m_widths.FitMissing();
    RelayoutAfterWidthChange();
}

void CQuotePaneWnd::OnColumnWidthsChanged()
{
    m_grids.ShowColumnWidths();
    RelayoutAfterWidthChange();
}

void CQuotePaneWnd::RelayoutAfterWidthChange()
{
    if (!GetQuoteModeData() || m_grids.GetCount() == 0)
        return;
    m_grids.Arrange();
    if (m_warrants) {
        CRect client;
        GetClientRect(client);
        m_warrants->Place(client);
    }
    Invalidate(FALSE);
}

void CQuotePaneWnd::LayoutCaption()
{
    auto isShown = IsCaptionShown();
    CRect free;
    GetClientRect(free);
    // The buttons and the title share what the list chooser leaves free to its right.
    free.left = m_listChooser.Place(isShown);
    free.bottom = GetCaptionHeight();
    auto showsButtons = isShown && !IsMainFrameDispMode2(this);
    CClientDC dc(this);
    // One button needs a stored list besides the shown caption, the other only the caption.
    m_caption.Arrange(dc, *m_textFont, free, showsButtons && m_editor.FindStoredList(), showsButtons);
}

// ---- Painting ----------------------------------------------------------------------------------------------------

void CQuotePaneWnd::Draw(CDC* dc)
{
    if (!m_colors)
        return;
    CRect client;
    GetClientRect(client);
    dc->FillSolidRect(client, m_colors->GetColor(ColorPaneBack));
    m_grids.DrawSeparators(*dc, *m_colors);
    if (!m_textFont)
        return;
    auto color = m_colors->GetColor(ColorPlain);
    m_caption.DrawButtons(*dc, *m_textFont, color);
    // Only a CSpecialList has its title drawn here. The cast also gives null for a pane without a
    // list.
    if (auto* ranking = dynamic_cast<CSpecialList*>(m_list.get())) {
        CString title;
        ranking->GetTitle(title);
        DrawCaptionText(*dc, *m_captionFont, color, title, m_caption.GetTitleRect());
    }
}

// Pictures of the whole pane. The context's mapping does the scaling.
void CQuotePaneWnd::Paint(CDC* dc, int)
{
    Draw(dc);
    PrintChildren(*this, *dc);
}

// ---- The list as a table on paper

bool CQuotePaneWnd::GetPrintScale(int& scale)
{
    scale = CQuotePrinter::Scale;
    return true;
}

int CQuotePaneWnd::GetPrintPageCount(int scale, const CRect& area, bool, int fontSize)
{
    // Dropped first, so that a run that fails below leaves no printer and PaintAt() draws nothing.
    m_printer.reset();
    WindowGuard alive(this);
    if (CPrintProgressDlg progress; m_list && progress.StartBackProc(m_list->GetIDsText()))
        progress.DoModal();
    auto* fonts = Services().GetFontMgr();
    auto* font = fonts ? fonts->GetFontOfSize(fontSize) : nullptr;
    // The modal dialog lets messages through, so the pane may have ended and its list or settings
    // may be gone.
    if (!alive || !font || !HasListAndColumns() || !GetQuoteModeData())
        return 1;
    // The printer works in units before scaling: an area 2000 wide at a scale of 4 becomes 500.
    m_printer = std::make_unique<CQuotePrinter>(static_cast<IQuoteTablePane&>(*this), m_feed, *m_list,
        m_rows.GetEntries(), *font, CSize(area.Width() / scale, area.Height() / scale));
    SubscribeVisibleRows();
    return m_printer->GetPageCount();
}

void CQuotePaneWnd::PaintAt(CDC* dc, int, int page, const CRect& area, int dx, int dy)
{
    if (!m_printer || !m_colors)
        return;
    int state = dc->SaveDC();
    // The view has centred the pane's width, which the table doesn't have.
    dc->SetViewportOrg(std::max(0, (dc->GetDeviceCaps(HORZRES) - area.Width()) / 2) + dx, dc->GetViewportOrg().y + dy);
    m_printer->PrintPage(*dc, *m_colors, page);
    dc->RestoreDC(state);
}
