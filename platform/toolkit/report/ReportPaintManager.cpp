/*
 * Measures and paints the parts of a report grid: column headers, footer, row grounds, group
 * headings, cell texts with their links, grid lines and the note of an empty grid. Heights come
 * from the fixed members where these aren't 0, otherwise from the fonts, whose line heights are
 * measured at first use and kept until a font is set or RefreshMetrics is called. Grounds have to
 * be filled before the texts, which are drawn transparently on them. Besides the pixels, drawing a
 * cell's text leaves the rectangles of its links in the item.
 */
#include "platform/toolkit/report/ReportPaintManager.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/ImageManager.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/toolkit/report/ReportControl.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTPReportPaintManager, CObject)

namespace {

constexpr int CellTextGap = 4; // between a cell's border and its text
// Width kept free behind the caption of a sorted column; the triangle's centre lies 6 pixels left
// of its right end.
constexpr int TriangleRoom = 14;
constexpr int CellIconSize = 16;

// "872" or "27張", which would read as another when its end is missing; a time or a name with its code doesn't.
bool IsFigure(std::string_view text)
{
    // The first search has to succeed at position 0: "-3.5%" is a figure, "A12" isn't, nor is
    // "12:30" because of its colon. An empty text yields npos and so is no figure.
    return text.find_first_of("+-.0123456789") == 0 && text.find_first_of(" :/\n") == text.npos;
}

}

CXTPReportPaintManager::CXTPReportPaintManager()
    : m_textColor(theme::Text)
    , m_backColor(RGB(255, 255, 255))
    , m_hyperlinkColor(theme::Accent)
    , m_gridLineColor(theme::Grid)
    , m_greyColor(theme::DimText)
    , m_captionTextColor(theme::Text)
    , m_headerColor(theme::Face)
    , m_groupColor(theme::Face)
    , m_groupTextColor(theme::Accent)
{
    // The same on every ground.
    m_highlightColor = theme::Selection;
    m_highlightTextColor = theme::SelectionText;
    LOGFONT font;
    // Text, bold and caption fonts all start from this one description; SetTextFont derives the
    // bold one.
    XTPPaintManager()->GetIconFont()->GetLogFont(&font);
    SetTextFont(font);
    SetCaptionFont(font);
}

void CXTPReportPaintManager::SetTextFont(const LOGFONT& font)
{
    // A CFont holds one handle, so the old font is deleted before a new one is created in it.
    m_textFont.DeleteObject();
    m_textFont.CreateFontIndirect(font);
    auto bold = font;
    bold.lfWeight = FW_BOLD;
    m_boldFont.DeleteObject();
    m_boldFont.CreateFontIndirect(bold);
    // 0 marks the height as unknown. Without this, rows would keep the height measured for the
    // former font.
    m_textHeight = 0;
}

void CXTPReportPaintManager::SetCaptionFont(const LOGFONT& font)
{
    m_captionFont.DeleteObject();
    m_captionFont.CreateFontIndirect(font);
    m_captionHeight = 0;
}

void CXTPReportPaintManager::RefreshMetrics()
{
    // Both heights are measured anew at the next request. The fonts themselves and the fixed
    // m_rowHeight and m_headerHeight stay as they are.
    m_textHeight = m_captionHeight = 0;
}

// ---- Sizes ------------------------------------------------------------------------------------------------------

int CXTPReportPaintManager::MeasureLine(CDC* dc, CFont* font, int& cached)
{
    // The cache is the caller's member for this very font, so font and cache must be passed in
    // matching pairs. The font is selected only for the measuring.
    if (!cached) {
        CContextObjHandler selected(dc, font);
        TEXTMETRIC metrics;
        dc->GetTextMetrics(&metrics);
        cached = metrics.tmHeight;
    }
    return cached;
}

int CXTPReportPaintManager::GetRowHeight(CDC* dc, CXTPReportRow*, int)
{
    return m_rowHeight ? m_rowHeight : MeasureLine(dc, &m_textFont, m_textHeight) + 6;
}

int CXTPReportPaintManager::GetHeaderHeight(CXTPReportControl*, CDC* dc, int)
{
    return m_headerHeight ? m_headerHeight : MeasureLine(dc, &m_captionFont, m_captionHeight) + 8;
}

int CXTPReportPaintManager::GetFooterHeight(CXTPReportControl* control, CDC* dc, int width)
{
    // Goes through the virtual call, so a class that overrides the header's height changes the
    // footer's with it.
    return GetHeaderHeight(control, dc, width);
}

int CXTPReportPaintManager::GetPreviewHeight(CDC* dc, const CString& text, int width)
{
    // The 0 also tells CXTPReportRow::Draw that there is no preview to paint.
    if (text.IsEmpty())
        return 0;
    CContextObjHandler font(dc, &m_textFont);
    // The 24 pixels are the margins of 12 on each side that CXTPReportRow::Draw leaves; both must
    // agree, or the text wraps differently from what was measured here.
    CRect rect { 0, 0, std::max(1, width - 24), 0 };
    dc->DrawText(text, rect, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
    // With 2 lines allowed and a line height of 16, a text that wraps to 5 lines (80 pixels) gets
    // 32 + 4 = 36.
    return std::min<int>(rect.Height(), m_maximumPreviewLines * MeasureLine(dc, &m_textFont, m_textHeight)) + 4;
}

// ---- Header and footer ------------------------------------------------------------------------------------------

void CXTPReportPaintManager::FillHeader(CDC* dc, const CRect& rect)
{
    dc->FillSolidRect(rect, m_headerColor);
    dc->FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, m_gridLineColor);
}

void CXTPReportPaintManager::DrawColumn(CDC* dc, CXTPReportColumn* column, CXTPReportHeader* header, CRect rect)
{
    // Ends one pixel early to spare the bottom line drawn by FillHeader. A column neither pressed
    // nor hot paints no face and shows the ground from there.
    CRect face { rect.left, rect.top, rect.right, rect.bottom - 1 };
    if (header->GetPressedColumn() == column)
        dc->FillSolidRect(face, CXTPDrawHelpers::BlendColors(m_textColor, m_headerColor, 0.16));
    else if (header->GetHotColumn() == column && column->IsSortable())
        dc->FillSolidRect(face, CXTPDrawHelpers::BlendColors(m_textColor, m_headerColor, 0.08));
    // Leaves 3 pixels free above and below, the bottom line not counted: in a header 24 pixels
    // high it covers 3 to 19.
    dc->FillSolidRect(rect.right - 1, rect.top + 3, 1, rect.Height() - 7, m_gridLineColor);

    // The extra pixel on the right is the divider's, the one at the bottom that of the header's
    // line.
    rect.DeflateRect(CellTextGap, 0, CellTextGap + 1, 1);
    auto* control = column->GetControl();
    auto* images = control && column->GetIconID() >= 0 ? control->GetImageManager() : nullptr;
    if (auto* icon = images ? images->GetImage(static_cast<UINT>(column->GetIconID()), CellIconSize) : nullptr) {
        // Without a caption the icon is centred, but not further left than the cell's text area
        // when the column is narrower than the icon.
        int x = column->GetCaption().IsEmpty() ? std::max<int>(rect.left, rect.CenterPoint().x - icon->GetSize().cx / 2)
                                               : rect.left;
        icon->Draw(dc, CPoint(x, rect.CenterPoint().y - icon->GetSize().cy / 2));
        rect.left += icon->GetSize().cx + 2;
    }

    CContextObjHandler font(dc, &m_captionFont);
    int order = column->GetSortOrder();
    if (order) {
        // Right behind the text where there is room.
        int width = dc->GetTextExtent(column->GetCaption()).cx + TriangleRoom;
        // With 100 pixels of room and a caption of 40, width is 54 and spare 46: a centred caption
        // moves right by 23, a right-aligned one by 46. A caption that is too long has no spare
        // room and starts at the left.
        int spare = std::max(0, rect.Width() - width);
        int alignment = column->GetHeaderAlignment() & (DT_CENTER | DT_RIGHT);
        rect.left += alignment == DT_CENTER ? spare / 2 : alignment == DT_RIGHT ? spare : 0;
        rect.right = std::min<int>(rect.right, rect.left + width);
        // A column too narrow for the triangle goes without it and leaves the room to the caption.
        if (rect.Width() >= TriangleRoom) {
            DrawSortTriangle(dc, { rect.right - TriangleRoom / 2 + 1, rect.CenterPoint().y }, order > 0);
            rect.right -= TriangleRoom;
        }
    }
    // Icon and triangle may have used up the width.
    if (rect.Width() <= 0)
        return;
    CColorText color(dc, m_captionTextColor);
    dc->SetBkMode(TRANSPARENT);
    // The caption of a sorted column was already placed by moving rect, so it starts at the left
    // edge of what remains.
    UINT alignment = order ? DT_LEFT : static_cast<UINT>(column->GetHeaderAlignment()) & (DT_CENTER | DT_RIGHT);
    dc->DrawText(column->GetCaption(), rect, alignment | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void CXTPReportPaintManager::DrawSortTriangle(CDC* dc, CPoint centre, BOOL isAscending)
{
    theme::DrawSortMark(*dc, centre, isAscending);
}

void CXTPReportPaintManager::DrawDropMarker(CDC* dc, int x, int top, int bottom)
{
    // Two pixels wide, one on each side of the boundary at x.
    dc->FillSolidRect(x - 1, top, 2, bottom - top, RGB(208, 60, 40));
}

void CXTPReportPaintManager::FillFooter(CDC* dc, const CRect& rect)
{
    dc->FillSolidRect(rect, m_headerColor);
    dc->FillSolidRect(rect.left, rect.top, rect.Width(), 1, m_gridLineColor);
}

// ---- Rows -------------------------------------------------------------------------------------------------------

void CXTPReportPaintManager::FillRow(CDC* dc, CXTPReportRow* row, const CRect& rect)
{
    dc->FillSolidRect(rect, row->IsSelected() ? m_highlightColor : m_backColor);
}

void CXTPReportPaintManager::DrawGroupRow(CDC* dc, CXTPReportGroupRow* row, CRect rect)
{
    bool isSelected = row->IsSelected();
    dc->FillSolidRect(rect, isSelected ? m_highlightColor : m_groupColor);
    dc->FillSolidRect(rect.left, rect.bottom - 1, rect.Width(), 1, m_gridLineColor);
    // With an indent of 16, a heading of level 2 has its box from 32 to 48 and its text from 50
    // on.
    rect.left += row->GetLevel() * m_treeIndent;
    DrawExpandBox(dc, { rect.left, rect.top, rect.left + m_treeIndent, rect.bottom - 1 }, row->IsExpanded());
    rect.left += m_treeIndent + 2;

    CContextObjHandler font(dc, &m_boldFont);
    CColorText color(dc, isSelected ? m_highlightTextColor : m_groupTextColor);
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(row->GetCaption(), rect, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
}

void CXTPReportPaintManager::DrawExpandBox(CDC* dc, const CRect& rect, BOOL isExpanded)
{
    theme::DrawExpandBox(*dc, rect, isExpanded);
}

void CXTPReportPaintManager::DrawCheckBox(CDC* dc, const CRect& rect, BOOL isChecked, BOOL isEnabled)
{
    theme::DrawCheckMark(*dc, rect, { .isDisabled = !isEnabled, .check = isChecked });
}

void CXTPReportPaintManager::DrawItemCaption(XTP_REPORTRECORDITEM_DRAWARGS* args, XTP_REPORTRECORDITEM_METRICS* metrics)
{
    auto text = metrics->text;
    auto* dc = args->dc;
    int links = args->item ? args->item->GetHyperlinksCount() : 0;
    // Cleared before any return below, so that an empty, hidden or multi-line text doesn't keep
    // the link places of an earlier drawing.
    for (int i = 0; i < links; ++i)
        args->item->GetHyperlinkAt(i)->m_rect.SetRectEmpty();
    bool isFigure = IsFigure(text);
    CRect rect = args->rect;
    if (isFigure) { // by the sides alone: scrolling copies a row as it was drawn when the edge had cut it
        auto& area = args->control->GetReportRectangle();
        // A cell from 280 to 340 in an area that ends at 300 has just 20 pixels to show its
        // figure, and the width test below has to reckon with these.
        rect = rect & CRect(area.left, rect.top, area.right, rect.bottom);
    }
    rect.DeflateRect(CellTextGap, 0);
    if (text.IsEmpty() || rect.IsRectEmpty())
        return;

    CContextObjHandler font(dc, metrics->font ? metrics->font : &m_textFont);
    // Needs the font selected above, since the extent is measured with the current one. Other
    // texts are shortened by DT_END_ELLIPSIS instead.
    if (isFigure && dc->GetTextExtent(text).cx > rect.Width())
        text = "...";
    CColorText color(dc, metrics->foreground);
    dc->SetBkMode(TRANSPARENT);
    auto alignment
        = static_cast<UINT>(args->textAlign) & (DT_CENTER | DT_RIGHT | DT_VCENTER | DT_BOTTOM | DT_WORDBREAK);
    if (text.Find('\n') >= 0) {
        // DT_VCENTER works for single lines only, so the block is moved down by hand: 26 pixels of
        // text in a cell of 40 start 7 lower. A block higher than the cell starts at its top.
        CRect needed = rect;
        dc->DrawText(text, needed, DT_CALCRECT | DT_NOPREFIX);
        rect.top += std::max(0, rect.Height() - needed.Height()) / 2;
        dc->DrawText(text, rect, (alignment & ~(DT_VCENTER | DT_BOTTOM)) | DT_NOPREFIX);
        return;
    }
    if (!(alignment & (DT_BOTTOM | DT_WORDBREAK)))
        alignment |= DT_VCENTER;
    // DT_SINGLELINE would suppress the wrapping that DT_WORDBREAK asks for, so just one of them is
    // set.
    UINT format = alignment | (alignment & DT_WORDBREAK ? 0 : DT_SINGLELINE) | DT_END_ELLIPSIS | DT_NOPREFIX;
    if (!links) {
        dc->DrawText(text, rect, format);
        return;
    }

    auto size = dc->GetTextExtent(text);
    int left = rect.left;
    // Repeats the horizontal placing of DrawText, as the links need the text's left edge. A text
    // of 40 in 100 pixels moves by 30 when centred and by 60 at the right; one that is too wide
    // starts at the left.
    if (size.cx < rect.Width()) {
        if ((alignment & (DT_CENTER | DT_RIGHT)) == DT_CENTER)
            left += (rect.Width() - size.cx) / 2;
        else if (alignment & DT_RIGHT)
            left = rect.right - size.cx;
    }
    TEXTMETRIC line;
    dc->GetTextMetrics(&line);
    int top = rect.top + (rect.Height() - size.cy) / 2;
    for (int i = 0; i < links; ++i) {
        auto* link = args->item->GetHyperlinkAt(i);
        int start = std::clamp(link->m_start, 0, text.GetLength());
        // A length of 0 or less reaches to the end of the text, and a longer one is cut there: in
        // "abcdef" a start of 2 covers 4 characters with a length of 0 as well as of 10.
        int length = link->m_length > 0 ? std::min(link->m_length, text.GetLength() - start) : text.GetLength() - start;
        int from = left + dc->GetTextExtent(text.Left(start)).cx;
        int to = left + dc->GetTextExtent(text.Left(start + length)).cx;
        link->m_rect = CRect(from, top, to, top + size.cy) & rect;
    }

    // What lies between the links, then the links in their color and underlined.
    auto saved = dc->SaveDC();
    // Keeping the links out of this pass avoids drawing their letters twice, where smoothed edges
    // of both colors would mix.
    for (int i = 0; i < links; ++i)
        dc->ExcludeClipRect(args->item->GetHyperlinkAt(i)->m_rect);
    dc->DrawText(text, rect, format);
    dc->RestoreDC(saved);
    bool isSelected = args->row && args->row->IsSelected();
    // Has to follow RestoreDC, which would bring back the former text color. On a selected row the
    // links keep the cell's color and stand out by their underline.
    color.SetTextColor(isSelected ? metrics->foreground : COLORREF(m_hyperlinkColor));
    for (int i = 0; i < links; ++i) {
        auto& place = args->item->GetHyperlinkAt(i)->m_rect;
        if (place.IsRectEmpty())
            continue;
        saved = dc->SaveDC();
        dc->IntersectClipRect(place);
        // The whole text is drawn with the same rectangle and format, so the letters fall where
        // the first pass left the gap; the clipping shows the link alone.
        dc->DrawText(text, rect, format);
        dc->RestoreDC(saved);
        // Just below the baseline, but at the latest on the cell's last pixel line.
        dc->FillSolidRect(place.left, std::min<int>(top + line.tmAscent + 1, args->rect.bottom - 1), place.Width(), 1,
            dc->GetTextColor());
    }
}

void CXTPReportPaintManager::DrawHorizontalLine(CDC* dc, int x, int y, int width)
{
    dc->FillSolidRect(x, y, width, 1, m_gridLineColor);
}

void CXTPReportPaintManager::DrawVerticalLine(CDC* dc, int x, int y, int height)
{
    dc->FillSolidRect(x, y, 1, height, m_gridLineColor);
}

void CXTPReportPaintManager::DrawFocusedRow(CDC* dc, const CRect& rect)
{
    dc->Draw3dRect(rect, CXTPDrawHelpers::BlendColors(m_highlightColor, m_highlightTextColor, 0.6),
        CXTPDrawHelpers::BlendColors(m_highlightColor, m_highlightTextColor, 0.6));
}

void CXTPReportPaintManager::DrawNoItems(CDC* dc, CRect rect)
{
    // No text means no note.
    if (m_noItemsText.IsEmpty())
        return;
    rect.top += 12;
    CContextObjHandler font(dc, &m_textFont);
    CColorText color(dc, m_greyColor);
    dc->SetBkMode(TRANSPARENT);
    dc->DrawText(m_noItemsText, rect, DT_CENTER | DT_NOPREFIX);
}
