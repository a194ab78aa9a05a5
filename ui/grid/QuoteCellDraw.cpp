/*
 * Draws one field of one quote: its change mark, then either a graphic or a text with its price
 * marker or triangle. DrawQuoteCell prepares the device context and hands over to a painter that
 * formats the text once. Marks beside the text are drawn first and shrink m_rect, and DrawText
 * then uses what remains, so a mark drawn after the text would land on it. The helpers at the end
 * decide whether a cell counts as changed and how short names are widened.
 */
#include "ui/grid/QuoteCellDraw.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/market/Quote.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "platform/text/mbcs.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/QuoteCellMarks.h"
#include "ui/quote/QuoteDataBuf.h"
#include "util/Fitting.h"
#include "util/Values.h"

using enum market::Field;

namespace {

// Lives for a single DrawQuoteCell call, because it keeps references to the caller's arguments.
// The font has to be selected before construction, since the digit width is measured there.
class QuoteCellPainter {
public:
    QuoteCellPainter(
        CDC* dc, const CColorSet& colors, const CRect& rect, const QuoteCellSource& source, const QuoteCellStyle& style)
        : m_dc(dc)
        , m_colors(colors)
        , m_source(source)
        , m_style(style)
        , m_content(FormatQuoteCellText(source, colors))
        , m_rect(rect)
        , m_digitWidth(dc->GetTextExtent("8", 1).cx)
    {
    }

    void DrawChangeMark(const CRect& cell);
    CRect Draw();

private:
    void DrawPrice();
    void DrawOddLotPrice();
    void ChooseLimitColors(bool isMarked, bool isSwapped);
    void DrawTriangle();
    void SpreadName();
    bool DrawGraphic(FieldFace face);
    CRect DrawText();
    // The text is measured on the first call and the width kept, so a text replaced later isn't
    // noticed here; DrawText measures again for that reason.
    bool HasRoomBesideText(int room)
    {
        if (m_textWidth < 0)
            m_textWidth = m_dc->GetTextExtent(m_content.text).cx;
        return m_textWidth + room <= m_rect.Width();
    }
    // With digits 8 pixels wide a marker needs 12 pixels beside the text.
    bool HasRoomForMarker() { return HasRoomBesideText(m_digitWidth * 3 / 2); }
    // A color set in the style wins over the field's own color and over the limit colors.
    COLORREF GetTextColor() const
    {
        return m_style.textColorId < 0 ? m_content.color : m_colors.GetColor(m_style.textColorId);
    }

    CDC* m_dc;
    const CColorSet& m_colors;
    const QuoteCellSource& m_source;
    const QuoteCellStyle& m_style;
    QuoteCellText m_content;
    CRect m_rect; // what the marks have left for the text
    int m_digitWidth;
    int m_textWidth = -1;
    // Set for a price at its limit; without a value DrawText leaves the background alone.
    std::optional<COLORREF> m_textBack;
};

// The line stays a pixel inside the cell at both ends: a cell from 0 to 50 gets one from 1 to 49,
// on its bottom pixel row. Frame and line are left out of cells hardly wider than a digit.
void QuoteCellPainter::DrawChangeMark(const CRect& cell)
{
    if (m_style.changeMark == ChangeMarkNone || !IsMarkedAsChanged(m_source.item))
        return;
    auto color = m_colors.GetColor(ColorChangedFrame);
    if (m_style.changeMark == ChangeMarkFill)
        FillCellBackground(m_dc, &m_colors, cell);
    else if (m_style.changeMark == ChangeMarkFrame && cell.Width() > m_digitWidth)
        CDrawFunc::DrawChartBorder(m_dc, cell, color);
    else if (m_style.changeMark == ChangeMarkLine && cell.Width() - 2 > m_digitWidth)
        m_dc->FillSolidRect(cell.left + 1, cell.bottom - 1, cell.Width() - 2, 1, color);
}

CRect QuoteCellPainter::Draw()
{
    auto face = GetFieldTraits(m_source.field).face;
    // Set before the graphics too, because the "+" and "-" of the range bars take the context's
    // text color.
    m_dc->SetTextColor(GetTextColor());
    if (DrawGraphic(face))
        return {};

    // Being first in the chain, this case also skips the price marker and the triangle, for which
    // there is no room either.
    if (!IsTextQuoteField(m_source.field) && !HasRoomBesideText(0))
        m_content.text = "..."; // a part of a number would read as another number
    else if (face == FieldFace::Price || face == FieldFace::TradePrice || face == FieldFace::Rate)
        DrawPrice();
    else if (face == FieldFace::OddLotPrice)
        DrawOddLotPrice();
    else if (face == FieldFace::Change)
        DrawTriangle();
    else if (m_source.field == FieldName && m_style.spreadsShortNames)
        SpreadName();
    return DrawText();
}

// Answers whether the face is a graphic, not whether something was drawn. A range bar without a
// value thus stays blank and doesn't fall back to text.
bool QuoteCellPainter::DrawGraphic(FieldFace face)
{
    auto value = m_content.value;
    auto up = m_colors.GetColor(ColorUp), back = m_colors.GetColor(ColorBarBack);
    auto* buffer = m_content.HasValue() ? m_source.buffer : nullptr;
    switch (face) {
    case FieldFace::RatioBar:
        DrawInnerOuterBar(m_dc, m_rect, value, m_colors.GetColor(ColorLowerLimitBack), up, back);
        return true;
    case FieldFace::TrendMarks:
        DrawTrendMarks(m_dc, m_rect, m_content.text.Std(), m_colors);
        return true;
    case FieldFace::RangeBar:
        if (buffer)
            DrawRangeBar(m_dc, m_rect, { buffer->range160Min, buffer->range160Max }, up, value);
        return true;
    case FieldFace::SignedRangeBar:
        if (buffer)
            DrawSignedRangeBar(m_dc, m_rect, { buffer->range161Min, buffer->range161Max }, up,
                m_colors.GetColor(ColorDown), value, back);
        return true;
    default:
        return false;
    }
}

void QuoteCellPainter::DrawPrice()
{
    if (!m_content.HasValue())
        return;
    auto& key = *m_source.key;
    auto field = m_source.field;
    auto state = field == FieldPrice ? key.GetField(FieldState) : 0;
    // While a trial price is hidden, a limit price gets the plain up or down color without a
    // background, and the marker is empty though its room is still taken.
    auto isHiddenTrial = (state == '3' || state == '6') && !m_style.showsTrial;
    ChooseLimitColors(!isHiddenTrial, GetFieldColorRule(field, &m_colors) == ColorRuleCompareSwapped);

    // A rate counts as a trade price for currencies alone.
    auto isTrade = IsTradePriceField(field) && (field != FieldRate || key.GetSymbolType() == market::TypeCurrency);
    if (!isTrade || !m_style.showsPriceMarker || !HasRoomForMarker()
        || !IsValidFieldValue(m_content.value, key.GetSymbolType(), key.GetSubType()))
        return;
    auto marker = isHiddenTrial ? PriceMarker() : ChoosePriceMarker(ReadPriceState(key, m_style.showsTrial));
    // The number is right-aligned in m_rect, so moving the right edge puts it left of the marker.
    m_rect.right = DrawPriceMarker(m_dc, m_rect, marker, m_colors);
}

// Limit colors apply to any odd-lot price with a value, markers just to the trade and the trial
// price. The trade price gets the full choice of signs, the trial price an arrow at most.
void QuoteCellPainter::DrawOddLotPrice()
{
    if (!m_content.HasValue())
        return;
    ChooseLimitColors(true, false);
    auto field = m_source.field;
    if (!m_style.showsPriceMarker || !HasRoomForMarker()
        || (field != FieldOddLotPrice && field != FieldOddLotTrialPrice))
        return;
    auto state = ReadOddLotState(*m_source.key, m_content.value, m_style.showsTrial);
    m_rect.right = DrawPriceMarker(
        m_dc, m_rect, field == FieldOddLotPrice ? ChoosePriceMarker(state) : ChooseStateArrow(state), m_colors);
}

// The text colors of the limits can be read only on their backgrounds, and no others can.
void QuoteCellPainter::ChooseLimitColors(bool isMarked, bool isSwapped)
{
    auto& key = *m_source.key;
    // If both limits are equal, the price counts as the upper one.
    auto isUpper = m_content.value == key.GetField(FieldUpLimit);
    if ((!isUpper && m_content.value != key.GetField(FieldDownLimit)) || !key.HasPrice(m_content.value))
        return;
    // Swapped fields reverse the colors: the upper limit then gets the lower limit's pair, and the
    // lower limit the upper one's.
    auto isUp = isUpper != isSwapped;
    if (!isMarked) {
        m_content.color = m_colors.GetColor(isUp ? ColorUp : ColorDown);
        return;
    }
    m_content.color = m_colors.GetColor(isUp ? ColorUpperLimit : ColorLowerLimit);
    m_textBack = m_colors.GetColor(isUp ? ColorUpperLimitBack : ColorLowerLimitBack);
}

// The number has no sign: the triangle, or else its color, tells the direction.
void QuoteCellPainter::DrawTriangle()
{
    // Setting the lowest bit makes the width odd: 8 becomes 9, and 7 stays.
    auto width = m_digitWidth | 1;
    auto gap = m_digitWidth / 3;
    // HasRoomBesideText must run before the position is worked out, because it fills m_textWidth.
    if (m_style.showsTriangle && m_content.HasValue() && m_content.value != 0 && HasRoomBesideText(width + gap)) {
        // In a rectangle from 0 to 100, with a text of 40 and digits of 8, the gap is 2 and the
        // triangle starts at 100 - 40 - 2 - 9 = 49. The text area then begins at 60, just where
        // the right-aligned number starts.
        auto left = std::max(m_rect.right - m_textWidth - gap - width, m_rect.left);
        auto height = std::min(width, m_rect.Height());
        CDrawFunc::DrawTriangle(m_dc,
            { CPoint(left, m_rect.top + (m_rect.Height() - height + 1) / 2), CSize(width, height) },
            m_content.value > 0);
        m_rect.left = left + width + gap;
    }
}

// The wider form is taken only if it fits; otherwise the name stays as formatted.
void QuoteCellPainter::SpreadName()
{
    auto spread = SpreadShortName(m_source.key, m_content.text);
    if (m_dc->GetTextExtent(spread).cx <= m_rect.Width())
        m_content.text = std::move(spread);
}

CRect QuoteCellPainter::DrawText()
{
    auto& text = m_content.text;
    auto isText = IsTextQuoteField(m_source.field);
    int align = isText ? DT_LEFT : DT_RIGHT;
    auto size = m_dc->GetTextExtent(text);
    // A number that doesn't fit, even as "...", is left out and the answer is empty. A text is
    // fitted instead and measured again, with its width capped at the room.
    if (size.cx > m_rect.Width()) {
        if (!isText)
            return {};
        FitTextToRect(m_dc, m_style.font, text, align, m_rect, m_source.field);
        align = DT_LEFT;
        size.cx = std::min<int>(m_dc->GetTextExtent(text).cx, m_rect.Width());
    }
    if (text.IsEmpty())
        return {};

    // Repeats the alignment that the DrawText call below uses, so that the answer matches the
    // pixels. A text of 40 by 12 right-aligned in 100 by 20 lies at 60, 4.
    CRect drawn(
        CPoint(align == DT_LEFT ? m_rect.left : m_rect.right - size.cx, m_rect.top + (m_rect.Height() - size.cy) / 2),
        size);
    // A text higher than the rectangle would otherwise be reported beyond it.
    drawn = drawn & m_rect;
    // The limit background starts two pixels before the text, but not left of the room that is
    // left.
    if (m_textBack)
        m_dc->FillSolidRect(
            CRect(std::max(drawn.left - 2, m_rect.left), m_rect.top, m_rect.right + 1, m_rect.bottom), *m_textBack);
    // Set again because ChooseLimitColors may have changed the color since Draw set it.
    m_dc->SetTextColor(GetTextColor());
    // DT_NOPREFIX keeps an ampersand in a name from turning into an underline.
    m_dc->DrawText(
        text, &m_rect, static_cast<UINT>(align) | DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    return drawn;
}

}

CRect DrawQuoteCell(CDC* dc, const CColorSet& colors, const CRect& cell, const CRect& textRect,
    const QuoteCellSource& source, const QuoteCellStyle& style)
{
    if (!dc || !style.font || !style.font->GetFont())
        return {};
    CContextObjHandler<CFont> font(dc, style.font->GetFont());
    CColorText color(dc, 0);
    // Transparent, so that the text doesn't paint over a filled change mark or limit background;
    // the caller's mode is put back at the end.
    auto mode = dc->SetBkMode(TRANSPARENT);
    QuoteCellPainter painter(dc, colors, textRect, source, style);
    painter.DrawChangeMark(cell);
    // An empty text rectangle still gets its change mark, which depends on the cell alone.
    auto drawn = textRect.IsRectEmpty() ? CRect() : painter.Draw();
    dc->SetBkMode(mode);
    return drawn;
}

bool IsMarkedAsChanged(const CQuoteDataItem* item)
{
    constexpr UINT MarketPriceText = 40700;
    if (!item || !item->changed || !item->highlight)
        return false;
    // Text of plain 7-bit characters, an empty one included, counts as changed without a look at
    // the string. Other text counts unless it contains the MarketPriceText string.
    auto isFigures = std::ranges::all_of(item->text.Std(), [](char character) { return (character & 0x80) == 0; });
    return isFigures || item->text.Find(GetString(MarketPriceText)) < 0;
}

void FillCellBackground(CDC* dc, const CColorSet* colors, const CRect& cell)
{
    if (dc && colors && !cell.IsRectEmpty())
        dc->FillSolidRect(&cell, colors->GetColor(ColorChangedBack));
}

CString SpreadShortName(const CStockKey* key, const CString& name)
{
    auto type = key ? key->GetSymbolType() : 0;
    auto first = MbLeft(name, 2);
    // Both halves must take more than two bytes. Two characters of three bytes each pass, while
    // "ABCD" splits into two and two and is returned as it is.
    auto isTwoWide = MbLen(name) == 4 && first.GetLength() > 2 && name.GetLength() - first.GetLength() > 2;
    if (!isTwoWide
        || !(market::IsExchangeIndex(type)
            || market::IsTypeAmong(type, market::TypeStock, market::TypeEmergingIndex, market::TypeEmergingStock)))
        return name;
    return first + "　" + name.Mid(first.GetLength());
}

// Without a main frame the mark is empty as well.
CString GetMoreMark(const CWnd* window)
{
    auto* frame = GetMainFrameOf(window);
    return frame && !frame->IsDispMode2() ? ">>" : "";
}
