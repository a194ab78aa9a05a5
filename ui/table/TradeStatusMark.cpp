/*
 * Looks up the badge for the key's two odd-lot fields, draws it in a slightly smaller font and
 * moves the left edge of the area past it; without a badge, a font or enough room the area stays
 * as it was.
 */
#include "ui/table/TradeStatusMark.h"

#include "libs/controls/DrawFunc.h"
#include "libs/quotes/StockKey.h"
#include "ui/TradingState.h"

void PaintTradeStatusMark(CDC* dc, RECT* area, CStockKey* key, const CColorSet* colors)
{
    constexpr int Margin = 4, Shrinking = 2;
    if (!dc || !key)
        return;
    auto badge = GetHaltStateBadge(
        key->GetField(market::FieldOddLotState), key->GetField(market::FieldOddLotDeferral), colors);
    LOGFONT face;
    if (!badge || !dc->GetCurrentFont() || !dc->GetCurrentFont()->GetLogFont(&face))
        return;
    // The height of a LOGFONT may be negative, so -16 gives a box of 16; in an area from 0 it
    // spans 4 to 20, and the text starts at 24.
    int side = std::abs(face.lfHeight);
    CRect box(CPoint(area->left + Margin, (area->top + area->bottom - side) / 2), CSize(side, side));
    if (box.right > area->right || box.top < area->top)
        return;
    // Toward 0 for either sign: -16 becomes -14.
    face.lfHeight += face.lfHeight < 0 ? Shrinking : -Shrinking;
    CFont smaller;
    smaller.CreateFontIndirect(&face);
    CContextObjHandler<CFont> selected(dc, &smaller);
    CDrawFunc::DrawTextICON(dc, box, badge->text, badge->textColor, badge->fillColor);
    area->left = box.right + Margin;
}
