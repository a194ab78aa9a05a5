/*
 * Turns a symbol's quote into texts, color ids and marks, then measures and draws these one value
 * at a time. TitleQuotePainter knows a value by its address, not by its content: Measure and Draw
 * need members of the very TitleQuote that the painter was built with, as a copy would lose its
 * marks and its unit.
 */
#include "ui/grid/TitleQuote.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "platform/gdi/guards.h"
#include "ui/grid/GridColors.h"
#include "ui/grid/QuoteCellMarks.h"
#include "ui/table/ValueCell.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

using namespace market;

namespace {

constexpr int ColorTitle = 22;

int ColorOfDirection(int direction)
{
    return direction > 0 ? ColorUp : direction < 0 ? ColorDown : ColorValue;
}

int Compare(int value, int reference)
{
    // A missing side counts as no direction. Otherwise the two tests are subtracted: 105 against
    // 100 gives 1 - 0 = 1, and 95 gives 0 - 1 = -1.
    return value == NoValue || reference == NoValue ? 0 : (value > reference) - (value < reference);
}

void DrawIn(CDC& dc, CFontRef& font, const CString& text, CRect rect, COLORREF color)
{
    CContextObjHandler<CFont> selected(&dc, font.GetFont());
    CColorText textColor(&dc, color);
    int mode = dc.SetBkMode(TRANSPARENT);
    dc.DrawText(text, rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    dc.SetBkMode(mode);
}

}

TitleQuote ReadTitleQuote(CStockKey& key)
{
    TitleQuote quote { .state = key.GetField(FieldState), .deferral = key.GetField(FieldDeferral) };
    bool showsTrial = IsShowingSimQuote(&key);
    // During a trial the time, price, change and volume come from other fields; the reference and
    // the limits below are read from the same ones in both cases.
    auto shown = [&](int field) { return showsTrial ? FieldCodeToFieldId(field) : field; };
    quote.time.color = ColorTitle;
    quote.volume.color = ColorVolume;

    if (double volume = GetQuoteVolume(key, shown(FieldVolume)); volume != NoValue) {
        FormatFieldVolumeText(&key, quote.volume.text, volume, FieldVolume);
        // The cast is needed because isdigit is undefined for negative values, and a text may end
        // in a byte above 127.
        if (std::isdigit(static_cast<unsigned char>(quote.volume.text.Std().back()))) // an amount brings its own word
            GetVolumeUnitText(&key, volume, quote.volumeUnit);
    }
    int price = key.GetField(shown(FieldPrice));
    // The volume is read before this, so it can show while the time and the price keep their
    // dashes.
    if (!key.HasPrice(price))
        return quote;
    key.GetFieldString(shown(FieldTime), quote.time.text);
    key.GetFieldString(shown(FieldPrice), quote.price.text);
    // Draw shows the direction as a triangle, so the text leaves the sign out.
    constexpr int WithoutSign = 1;
    key.GetFieldString(shown(FieldChange), quote.change.text, WithoutSign);
    key.GetFieldString(shown(FieldChangeRatio), quote.ratio.text);
    quote.direction = Compare(price, key.GetField(FieldReference));
    quote.price.color = quote.change.color = quote.ratio.color = ColorOfDirection(quote.direction);
    quote.limit = price == key.GetField(FieldUpLimit) ? 1 : price == key.GetField(FieldDownLimit) ? -1 : 0;

    quote.marker = ChoosePriceMarker(ReadSinglePriceState(key, showsTrial));
    return quote;
}

// Keeps references, so all five arguments must outlive the painter. A mark is 4 pixels wider than
// a digit.
TitleQuotePainter::TitleQuotePainter(
    CDC& dc, CFontRef& text, CFontRef& digits, const CColorSet& colors, const TitleQuote& quote)
    : m_dc(dc)
    , m_text(text)
    , m_digits(digits)
    , m_colors(colors)
    , m_quote(quote)
    , m_markWidth(digits.CalcValueSizeCached(&dc, "0").cx + 4)
{
}

int TitleQuotePainter::MeasureText(const TitleQuote::Value& value) const
{
    return m_digits.CalcValueSizeCached(&m_dc, value.text).cx;
}

int TitleQuotePainter::Measure(const TitleQuote::Value& value) const
{
    if (&value == &m_quote.volume)
        return MeasureText(value) + m_text.CalcTextSizeCached(&m_dc, m_quote.volumeUnit).cx;
    // The price reserves room even without a marker; the change does so only when Draw adds its
    // triangle, which moves the text by the same m_markWidth + 2.
    bool hasMark = &value == &m_quote.price || (&value == &m_quote.change && m_quote.direction != 0);
    return MeasureText(value) + (hasMark ? m_markWidth + 2 : 0);
}

void TitleQuotePainter::Draw(const TitleQuote::Value& value, CRect place) const
{
    auto color = m_colors.GetColor(value.color);
    if (&value == &m_quote.change && m_quote.direction != 0) {
        CColorText fill(&m_dc, color);
        CRect triangle(CPoint(place.left, place.CenterPoint().y - m_markWidth / 2), CSize(m_markWidth, m_markWidth));
        CDrawFunc::DrawTriangle(&m_dc, triangle, m_quote.direction > 0);
        place.left += m_markWidth + 2;
    } else if (&value == &m_quote.price) {
        CContextObjHandler<CFont> selected(&m_dc, m_digits.GetFont());
        DrawPriceMarker(&m_dc, place, m_quote.marker, m_colors);
        if (m_quote.limit != 0) {
            bool isUpper = m_quote.limit > 0;
            // As wide as the text but only one digit high; it has to come before DrawIn, whose
            // text is transparent.
            CSize size(MeasureText(value), m_digits.CalcTextSizeCached(&m_dc, "0").cy);
            m_dc.FillSolidRect(CRect(CPoint(place.left, place.CenterPoint().y - size.cy / 2), size),
                m_colors.GetColor(isUpper ? ColorUpperLimitBack : ColorLowerLimitBack));
            color = m_colors.GetColor(isUpper ? ColorUpperLimit : ColorLowerLimit);
        }
    }
    DrawIn(m_dc, m_digits, value.text, place, color);
    place.left += MeasureText(value);
    if (&value == &m_quote.volume)
        DrawIn(m_dc, m_text, m_quote.volumeUnit, place, color);
}
