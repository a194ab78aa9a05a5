/*
 * Lays out, hit-tests and paints two quotes side by side, each a name followed by its values.
 * Arrange measures the texts and stores rectangles; HitTest, SetHot and Draw work from these, so
 * it has to run again when the area, the fonts or a contract changes. Value widths come from fixed
 * samples, so a moving price doesn't shift the layout. An empty rectangle stands for what has no
 * room and is not painted.
 */
#include "panes/option/OptionTitleLine.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "ui/grid/QuoteCellDraw.h"
#include "util/ColorSet.h"

namespace {

constexpr int TitleLineGap = 12;

struct Value {
    int field;
    const char* sample;
};
// The order is that of Quote::values, which both ArrangeQuote and DrawQuote index by counting
// along this table.
constexpr Value Values[] = { { market::FieldPrice, "99999.99s" }, { market::FieldChange, "+99999.99" },
    { market::FieldChangeRatio, "+9.99%" } };

CString GetName(CStockKey& key)
{
    CString name;
    key.GetName(name);
    return name;
}

}

int COptionTitleLine::Measure(CDC& dc, const Fonts& fonts, CStockKey* key)
{
    if (!key)
        return 0;
    int width = fonts.text->CalcTextSizeCached(&dc, GetName(*key)).cx;
    for (auto& value : Values)
        width += TitleLineGap + fonts.digits->CalcTextSizeCached(&dc, value.sample).cx;
    return width;
}

COptionTitleLine::Quote COptionTitleLine::ArrangeQuote(CDC& dc, const Fonts& fonts, CRect area, CStockKey* key)
{
    Quote quote;
    if (!key || area.IsRectEmpty())
        return quote;
    quote.name = area;
    quote.name.right = std::min<int>(area.right, area.left + fonts.text->CalcTextSizeCached(&dc, GetName(*key)).cx + 1);
    int left = quote.name.right;
    // Values are dropped whole, from the first that doesn't fit. In an area from 0 to 200 with the
    // name ending at 81 and samples of 60, 60 and 50, the price takes 81 to 153; the change would
    // end at 225, so it and the percentage stay empty.
    for (int i = 0; auto& value : Values) {
        int right = left + TitleLineGap + fonts.digits->CalcTextSizeCached(&dc, value.sample).cx;
        if (right > area.right)
            break;
        quote.values[i++] = { left, area.top, right, area.bottom };
        left = right;
    }
    return quote;
}

void COptionTitleLine::Arrange(
    CDC& dc, const Fonts& fonts, const CRect& area, CStockKey* spot, CStockKey* futures, int futuresLeft)
{
    // Cleared before the fonts are checked, so that no rectangle of an earlier layout can still be
    // hit.
    for (auto& quote : m_quotes)
        quote = {};
    if (!fonts.text || !fonts.digits)
        return;
    m_quotes[Spot] = ArrangeQuote(dc, fonts, area, spot);
    auto rest = area;
    rest.left = std::min<int>(area.right, area.left + Measure(dc, fonts, spot) + TitleLineGap);
    // A given position counts only if it clears the spot; beyond the right edge it makes `rest`
    // empty and the futures are left out. Otherwise they are centred: 286 wide in a rest of 600,
    // they move right by 157. If they are too wide, the shift is 0.
    if (futuresLeft > 0)
        rest.left = std::max<int>(rest.left, futuresLeft);
    else
        rest.left += std::max((rest.Width() - Measure(dc, fonts, futures)) / 2, 0);
    m_quotes[Futures] = ArrangeQuote(dc, fonts, rest, futures);
}

COptionTitleLine::Place COptionTitleLine::HitTest(CPoint point) const
{
    for (auto place : { Spot, Futures })
        if (m_quotes[place].name.PtInRect(point))
            return place;
    return Nowhere;
}

void COptionTitleLine::SetHot(CWnd& pane, Place place)
{
    if (place == m_hot)
        return;
    // The exchange yields the old place and stores the new one, so both names are repainted.
    // Nowhere is -1 and must not index the quotes.
    for (auto changed : { std::exchange(m_hot, place), place })
        if (changed != Nowhere)
            pane.InvalidateRect(m_quotes[changed].name, FALSE);
}

void COptionTitleLine::Draw(
    CDC& dc, const Fonts& fonts, const CColorSet& colors, CStockKey* spot, CStockKey* futures) const
{
    if (!fonts.text || !fonts.digits)
        return;
    DrawQuote(dc, fonts, colors, Spot, spot);
    DrawQuote(dc, fonts, colors, Futures, futures);
}

void COptionTitleLine::DrawQuote(
    CDC& dc, const Fonts& fonts, const CColorSet& colors, Place place, CStockKey* key) const
{
    auto& quote = m_quotes[place];
    if (!key || quote.name.IsRectEmpty())
        return;
    CString symbol;
    key->GetID(symbol);
    auto color = GetSymbolColor(symbol, &colors);
    {
        CContextObjHandler font(&dc, fonts.text->GetFont());
        CColorText text(&dc, color);
        auto mode = dc.SetBkMode(TRANSPARENT);
        CRect name = quote.name;
        dc.DrawText(GetName(*key), name, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
        dc.SetBkMode(mode);
    }
    // The underline lies inside the name's rectangle, so the area that SetHot invalidates covers
    // it.
    if (place == m_hot)
        dc.FillSolidRect(quote.name.left, quote.name.bottom - 2, quote.name.Width(), 1, color);
    for (int i = 0; auto& value : Values) {
        auto& rect = quote.values[i++];
        QuoteCellStyle style { .font = fonts.digits,
            .showsPriceMarker = value.field == market::FieldPrice,
            .showsTriangle = value.field == market::FieldChange };
        if (!rect.IsRectEmpty())
            DrawQuoteCell(&dc, colors, rect, rect, { .field = value.field, .symbol = symbol.Std(), .key = key }, style);
    }
}
