/*
 * Lays out the button texts at the right end of a caption band, finds the one under a point and
 * paints them. Arrange sets the rectangles that all the other methods read, so it has to run
 * first, and again whenever the band, the font or the choice of buttons changes. A button that
 * isn't shown has an empty rectangle, which no point hits and which is not painted.
 */
#include "panes/quote/QuoteCaptionBand.h"

#include "libs/controls/FontRef.h"

namespace {

using Button = CQuoteCaptionBand::Button;

constexpr UINT EditSymbolsText = 59288;
constexpr UINT ColumnsText = 59289;
constexpr int Gap = 6;

CString GetText(Button button)
{
    return GetString(button == Button::Columns ? ColumnsText : EditSymbolsText);
}

}

void DrawCaptionText(CDC& dc, CFontRef& font, COLORREF color, const CString& text, CRect rect)
{
    if (rect.IsRectEmpty())
        return;
    CContextObjHandler selectedFont(&dc, font.GetFont());
    CColorText textColor(&dc, color);
    auto mode = dc.SetBkMode(TRANSPARENT);
    dc.DrawText(text, rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    dc.SetBkMode(mode);
}

void CQuoteCaptionBand::Arrange(CDC& dc, CFontRef& font, const CRect& free, bool showsEditSymbols, bool showsColumns)
{
    m_title = free;
    // Each button taken moves the right end of the title to its own left edge. With `free` from 0
    // to 200 and a text 50 wide, the button spans 144 to 194 and the next one ends at 138. One
    // that doesn't fit leaves the title as it was.
    auto takeFromRight = [&](Button button) {
        auto right = m_title.right - Gap;
        CRect rect(right - font.CalcTextSizeCached(&dc, GetText(button)).cx, free.top, right, free.bottom);
        if (rect.left < free.left)
            return CRect();
        m_title.right = rect.left;
        return rect;
    };
    m_columns = showsColumns ? takeFromRight(Button::Columns) : CRect();
    m_editSymbols = showsEditSymbols ? takeFromRight(Button::EditSymbols) : CRect();
    m_title.left += Gap;
}

Button CQuoteCaptionBand::HitTest(CPoint point) const
{
    if (m_editSymbols.PtInRect(point))
        return Button::EditSymbols;
    return m_columns.PtInRect(point) ? Button::Columns : Button::None;
}

CRect CQuoteCaptionBand::GetButtonRect(Button button) const
{
    if (button == Button::None)
        return {};
    return button == Button::Columns ? m_columns : m_editSymbols;
}

void CQuoteCaptionBand::SetHovered(CWnd& pane, Button button)
{
    if (button == m_hovered)
        return;
    // The exchange yields the button hovered until now, so its underline is erased and the new one
    // drawn. For None the rectangle is empty.
    pane.InvalidateRect(GetButtonRect(std::exchange(m_hovered, button)));
    pane.InvalidateRect(GetButtonRect(button));
}

void CQuoteCaptionBand::DrawButtons(CDC& dc, CFontRef& font, COLORREF color) const
{
    for (auto button : { Button::EditSymbols, Button::Columns })
        DrawCaptionText(dc, font, color, GetText(button), GetButtonRect(button));
    // Empty also when the hovered button was dropped by a later Arrange.
    if (auto hovered = GetButtonRect(m_hovered); !hovered.IsRectEmpty())
        dc.FillSolidRect(hovered.left, hovered.bottom - 1, hovered.Width(), 1, color);
    if (!m_editSymbols.IsRectEmpty())
        dc.FillSolidRect(m_editSymbols.right + 2, m_editSymbols.top + 1, 1, m_editSymbols.Height() - 2, color);
}
