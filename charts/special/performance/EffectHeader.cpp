/*
 * Paints a symbol's title and then its newest date, price, change, ratio and volumes as one row.
 * BarSummary reduces the bars to three integers, HeaderItems turns these and the live quote fields
 * into coloured pieces, and Draw measures each item before painting it. Drawing also settles where
 * the title, badge and alert mark lie, and the mouse handling tests the title rectangle that the
 * last draw left. SetPlace has to come first, since Draw does nothing in an empty place.
 */
#include "charts/special/performance/EffectHeader.h"

#include "charts/engine/BarTexts.h"
#include "charts/special/performance/Comparison.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/OpeningTrial.h"
#include "libs/quotes/PriceAge.h"
#include "libs/quotes/StockKey.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "ui/TradingState.h"
#include "util/ColorSet.h"
#include "util/DatePeriods.h"
#include "util/NumberTexts.h"
#include "util/Values.h"

using enum market::SymbolType;

namespace {

// The names after the first count up by one, to 60070 for TextVolume, so a new one in the middle
// would shift the ids of those below it.
enum : UINT {
    TextPrice = 60066,
    TextChange,
    HeaderTextChangeRatio,
    TextLastVolume,
    TextVolume,
};
constexpr int ColorUpperLimitBack = 31, ColorLowerLimitBack = 33;
constexpr const char* NoValueText = "--";
constexpr UINT BadgeTipId = 1;

struct Piece {
    CFontRef* font;
    CString text;
    COLORREF color;
    COLORREF back = CLR_NONE;
    int triangle = 0; // 1 up, -1 down, before the text
};

// Each item is a label, its value and perhaps a unit.
class HeaderItems {
public:
    HeaderItems(const CEffectModeData& settings, const CColorSet& colors, CStockKey& key, BarSummary bar)
        : m_settings(settings)
        , m_colors(colors)
        , m_key(key)
        , m_bar(bar)
        , m_text(settings.GetLargerFontRef(FontText))
        , m_digits(settings.GetLargerFontRef(FontDigit))
    {
    }

    std::vector<std::vector<Piece>> Make() const
    {
        // The order is also a priority, because Draw stops at the first item without room. A
        // summary without bars has date 0 and shows the dashes.
        return { { { m_digits, m_bar.date > 0 ? FormatDate(m_bar.date) : CString(NoValueText), Color(ColorPlain) } },
            MakePrice(), MakeChange(), MakeRatio(), MakeVolume(market::FieldLastVolume, TextLastVolume),
            MakeVolume(market::FieldVolume, TextVolume) };
    }

private:
    COLORREF Color(int id) const { return m_colors.GetColor(id); }
    COLORREF ColorOf(double change, int even) const
    {
        // The last argument is the colour for no change: plain for prices, the value colour for
        // changes and ratios.
        return Color(change > 0 ? ColorUp : change < 0 ? ColorDown : even);
    }
    Piece Word(const CString& text) const { return { m_text, text, Color(ColorPlain) }; }

    std::vector<Piece> MakePrice() const
    {
        Piece price { m_digits, NoValueText, ColorOf(m_bar.GetChange().value_or(0), ColorPlain) };
        if (m_bar.close <= 0)
            return { Word(GetString(TextPrice)), price };
        price.text = FormatPriceOf(m_key, m_bar.close);
        // Close and limits are compared as exact integers, and only for frequencies that pass this
        // check. With others, a close that equals a limit keeps its ordinary colour.
        if (CFrequencyUtility::IsDAdjustD(m_settings.GetFrequency())) {
            if (m_bar.close == m_key.GetField(market::FieldUpLimit))
                price.color = Color(ColorUpperLimit), price.back = Color(ColorUpperLimitBack);
            else if (m_bar.close == m_key.GetField(market::FieldDownLimit))
                price.color = Color(ColorLowerLimit), price.back = Color(ColorLowerLimitBack);
        }
        std::vector<Piece> pieces { Word(GetString(TextPrice)), price };
        // The age mark is made from the live quote, so it goes only with a bar of the current
        // trading date.
        if (m_bar.date == m_key.GetTradingDate())
            pieces.push_back(Word(GetPriceAgeMark(m_key)));
        if (auto unit = GetPriceUnitText(m_key); !unit.IsEmpty())
            pieces.push_back(Word(unit));
        return pieces;
    }

    std::vector<Piece> MakeChange() const
    {
        auto change = m_bar.GetChange();
        Piece value { m_digits, NoValueText, ColorOf(change.value_or(0), ColorValue) };
        if (change) {
            value.text = FormatChangeOf(m_key, *change);
            // Gives 1, 0 or -1: a change of -35 makes 0 - 1 = -1, the downward triangle, and an
            // even price gets none.
            value.triangle = (*change > 0) - (*change < 0);
        }
        return { Word(GetString(TextChange)), value };
    }

    std::vector<Piece> MakeRatio() const
    {
        auto ratio = m_bar.GetChangeRatio();
        // Only the plus is added by hand, as the format writes a minus itself: 1.5 becomes +1.50%
        // and -1.5 becomes -1.50%.
        CString text = ratio ? FormatText("%s%.2f%%", *ratio > 0 ? "+" : "", *ratio) : CString(NoValueText);
        return { Word(GetString(HeaderTextChangeRatio)), { m_digits, text, ColorOf(ratio.value_or(0), ColorValue) } };
    }

    int GetVolume(int field) const
    {
        // The newest trade is at count - 1. During an opening trial its row supplies the volume;
        // without trades last is -1 and the quote's own field is read.
        int last = m_key.GetTickCurrentIndex(market::SetTrades) - 1;
        return IsOpeningTrial(m_key) && last >= 0 ? m_key.GetTickField(market::SetTrades, last, field)
                                                  : m_key.GetField(field);
    }

    std::vector<Piece> MakeVolume(int field, UINT label) const
    {
        int volume = std::max(GetVolume(field), 0);
        Piece value { m_digits, "0", field == market::FieldLastVolume ? GetTradeColor() : Color(ColorPlain) };
        FormatFieldVolumeText(&m_key, value.text, volume, field);
        CString unit;
        // The cast keeps bytes above 127, as in double-byte text, from reaching isdigit as
        // negative numbers, which would be undefined.
        if (std::isdigit(static_cast<unsigned char>(value.text.Std().back()))) // an amount brings its own word
            GetVolumeUnitText(&m_key, volume, unit);
        return { Word(GetString(label)), value, Word(unit) };
    }

    COLORREF GetTradeColor() const
    {
        int type = m_key.GetSymbolType();
        // Symbols of other types take their colour from the side field. The types named here
        // compare the last two trade prices instead: 10050 after 10040 shows the rising colour,
        // and fewer than two trades the plain one.
        if (!market::IsExchangeIndex(type)
            && !market::IsTypeAmong(type, TypeEmergingIndex, TypeGeneralIndex, TypeCurrency)) {
            int side = m_key.GetField(market::FieldSide);
            return Color(side == market::SideOuter ? ColorUp : side == market::SideInner ? ColorDown : ColorPlain);
        }
        int count = m_key.GetTickCurrentIndex(market::SetTrades);
        auto priceOf = [&](int trade) { return m_key.GetTickField(market::SetTrades, trade, market::FieldPrice); };
        return count < 2 ? Color(ColorPlain) : ColorOf(priceOf(count - 1) - priceOf(count - 2), ColorPlain);
    }

    const CEffectModeData& m_settings;
    const CColorSet& m_colors;
    CStockKey& m_key;
    BarSummary m_bar;
    CFontRef *m_text, *m_digits;
};

int MeasurePiece(CDC& dc, const Piece& piece, int triangleSize)
{
    // Must reserve the same width for the triangle as DrawPiece uses, or the following piece would
    // overlap this one.
    return piece.font->CalcValueSizeCached(&dc, piece.text).cx + (piece.triangle ? triangleSize : 0);
}

void DrawPiece(CDC& dc, const Piece& piece, CRect place, int triangleSize, UINT format = 0)
{
    CColorText color(&dc, piece.color);
    if (piece.triangle) {
        CRect triangle(CPoint(place.left, place.CenterPoint().y - triangleSize / 2), CSize(triangleSize, triangleSize));
        triangle.DeflateRect(2, 2);
        CDrawFunc::DrawTriangle(&dc, triangle, piece.triangle > 0);
        // Moved before the background is filled, so that the fill lies behind the text alone.
        place.left += triangleSize;
    }
    if (piece.back != CLR_NONE)
        dc.FillSolidRect(place, piece.back);
    CContextObjHandler selected(&dc, piece.font->GetFont());
    dc.SetBkMode(TRANSPARENT);
    // DT_NOPREFIX keeps an ampersand in a name from becoming an underline.
    dc.DrawText(piece.text, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | format);
}

}

BarSummary BarSummary::Of(const BarSeries& bars)
{
    int newest = bars.GetCount() - 1;
    return newest < 0 ? BarSummary() : BarSummary { bars[newest].date, bars[newest].close, bars.GetReference(newest) };
}

std::optional<int> BarSummary::GetChange() const
{
    // 0 stands for no price, so both must be positive. This also keeps GetChangeRatio from
    // dividing by zero.
    return close > 0 && reference > 0 ? std::optional(close - reference) : std::nullopt;
}

std::optional<double> BarSummary::GetChangeRatio() const
{
    auto change = GetChange();
    // The factor 100.0 makes this a floating-point division: a close of 10250 against 10000 gives
    // 250 * 100.0 / 10000 = 2.5, where integers would give 2.
    return change ? std::optional(*change * 100.0 / reference) : std::nullopt;
}

int CEffectHeader::GetHeight(const CEffectModeData& settings)
{
    auto* font = settings.GetLargerFontRef(FontDigit);
    // Leaves 8 percent above the font's height: 25 gives 25 * 108 / 100 = 27. Without a font the
    // header takes no height.
    return font ? font->GetHeight() * 108 / 100 : 0;
}

void CEffectHeader::SetPlace(const CRect& place)
{
    m_place = place;
    // A hidden header must leave nothing behind in the pane, neither hit areas nor marks and tips.
    // Emptying m_badgeTip matters as well: DrawTitle adds a tip only when the text differs from
    // it, so the tip returns once the header is shown again.
    if (place.IsRectEmpty()) {
        m_titleRect = m_badgeRect = {};
        m_alerts.Remove();
        m_toolTip.ClearAllToolTip(&m_pane);
        m_badgeTip.Empty();
    }
}

void CEffectHeader::Draw(CDC& dc, const CEffectModeData& settings, CStockKey* key, const BarSeries& bars)
{
    auto* colors = GetColorSetOf(&m_pane);
    auto* digits = settings.GetLargerFontRef(FontDigit);
    if (!colors || !digits || !key || m_place.IsRectEmpty())
        return;
    int gap = digits->CalcTextSizeCached(&dc, "9").cx, triangleSize = digits->GetHeight();
    int x = DrawTitle(dc, settings, *colors, *key) + gap;
    for (auto& item : HeaderItems(settings, *colors, *key, BarSummary::Of(bars)).Make()) {
        int width = 0;
        for (auto& piece : item)
            width += MeasurePiece(dc, piece, triangleSize) + gap / 2;
        // The whole item is measured before any of it is drawn, so a label never stands without
        // its value. With x at 400, a width of 90 and the right edge at 480, the loop ends here.
        if (x + width > m_place.right)
            break;
        for (auto& piece : item) {
            int end = x + MeasurePiece(dc, piece, triangleSize);
            DrawPiece(dc, piece, { x, m_place.top, end, m_place.bottom }, triangleSize);
            x = end + gap / 2;
        }
        // Each piece already left half a gap behind it; this second half sets items further apart
        // than their pieces.
        x += gap / 2;
    }
}

int CEffectHeader::DrawTitle(CDC& dc, const CEffectModeData& settings, const CColorSet& colors, CStockKey& key)
{
    auto& font = *settings.GetLargerFontRef(FontText);
    int size = font.GetHeight(), x = m_place.left, top = m_place.top + (m_place.Height() - size) / 2;
    int state = key.GetField(market::FieldState), deferral = key.GetField(market::FieldDeferral);
    m_badgeRect = {};
    CString tip;
    if (auto badge = GetStateBadge(state, deferral, &colors)) {
        m_badgeRect = { CPoint(x, top), CSize(size, size) };
        CContextObjHandler selected(&dc, settings.GetFontRef(FontText)->GetFont());
        CDrawFunc::DrawTextICON(&dc, m_badgeRect, badge->text, badge->textColor, badge->fillColor);
        x += size + 4;
        tip = GetHaltStateText(state, deferral);
        if (tip.IsEmpty())
            tip = GetHKSessionName(state);
    }
    // The exchange stores the new text and returns the old one, so repaints with the same text
    // leave the tool tip alone.
    if (std::exchange(m_badgeTip, tip) != tip) {
        m_toolTip.ClearAllToolTip(&m_pane);
        if (!tip.IsEmpty())
            m_toolTip.AddRectTool(&m_pane, tip, m_badgeRect, BadgeTipId);
    }

    Piece title { &font, FormatSymbolTitle(settings.SymbolID, {}, settings.ShowSymbolID),
        GetSymbolColor(settings.SymbolID, &colors) };
    int end = x + MeasurePiece(dc, title, 0);
    // Cut at the header's right edge, so a long title gets an ellipsis and the pane beyond isn't
    // taken for the symbol.
    m_titleRect = { x, m_place.top, std::min<int>(end, m_place.right), m_place.bottom };
    DrawPiece(dc, title, m_titleRect, 0, end > m_place.right ? DT_END_ELLIPSIS : 0);
    if (m_isHovered)
        dc.FillSolidRect(m_titleRect.left, m_titleRect.bottom - 1, m_titleRect.Width(), 1, title.color);

    CRect mark(CPoint(m_titleRect.right + 4, top), CSize(size - 1, size - 1));
    // Without room for the mark, or when marks are off, the title's own end is returned, and Draw
    // puts the first item after that.
    if (!m_alerts.AreShown() || mark.right > m_place.right) {
        m_alerts.Remove();
        return m_titleRect.right;
    }
    m_alerts.Place({ { settings.SymbolID, mark } });
    m_alerts.Draw(dc);
    return mark.right;
}

void CEffectHeader::SetHover(bool isOverSymbol)
{
    // Mouse moves come in streams, so the header is repainted only when the state flips.
    if (std::exchange(m_isHovered, isOverSymbol) != isOverSymbol)
        m_pane.InvalidateRect(m_place, FALSE);
}

void CEffectHeader::OnMouseMove(CPoint point)
{
    SetHover(IsOverSymbol(point));
    m_alerts.OnMouse(point, false);
}

void CEffectHeader::OnMouseLeave()
{
    SetHover(false);
    m_alerts.OnMouseLeave();
}
