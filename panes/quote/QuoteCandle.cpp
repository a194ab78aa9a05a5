/*
 * Chooses the price range in which a day's candle is shown, and draws the candle as a narrow strip
 * in the middle of a cell. Of fixes the range around the middle of high and low, and Draw scales
 * the prices to it.
 */
#include "panes/quote/QuoteCandle.h"

#include "libs/controls/DrawFunc.h"
#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"
#include "util/ColorSet.h"

// Between the price limits an ordinary day would be a dash. So the day fills the cell, unless it is a very quiet one.
std::optional<QuoteCandle> QuoteCandle::Of(CStockKey* key, const QuoteKBar& bar)
{
    constexpr double LeastShareOfLimits = 0.15;
    if (!key || !key->HasPrice(bar.open) || !key->HasPrice(bar.close))
        return {};
    auto up = key->GetField(market::FieldUpLimit), down = key->GetField(market::FieldDownLimit);
    auto limits = key->HasPrice(up) && key->HasPrice(down) ? std::min<double>(1.0 * up - down, std::abs(bar.open)) : 0;
    // High 103, low 101, open 102 and limits 110 and 90 give max(2, 20 * 0.15, 1) = 3, so the cell
    // runs from 103.5 to 100.5. The 1 keeps the range from being zero when high equals low and
    // there are no limits.
    auto span = std::max({ 1.0 * bar.high - bar.low, limits * LeastShareOfLimits, 1.0 });
    auto middle = (1.0 * bar.high + bar.low) / 2;
    return QuoteCandle { bar, middle + span / 2, middle - span / 2 };
}

void QuoteCandle::Draw(CDC* dc, const CColorSet& colors, const CRect& cell, bool isOutline) const
{
    constexpr int Width = 11, ColorRising = 265, ColorFalling = 285;
    CRect strip(CPoint(cell.left + (cell.Width() - Width) / 2, cell.top), CSize(Width, cell.Height()));
    auto color = colors.GetColor(bar.open < bar.close ? ColorRising : ColorFalling);
    CKBar::DrawKBar(
        dc, strip & cell, bar.open, bar.high, bar.low, bar.close, top, bottom, isOutline ? CLR_NONE : color, color);
}
