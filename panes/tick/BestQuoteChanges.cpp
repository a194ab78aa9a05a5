#include "panes/tick/BestQuoteChanges.h"

#include "libs/market/Fields.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoUI/FontRef.h"
#include "panes/tick/TickChildWnd.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"
#include "util/Fitting.h"
#include "util/FontMgr2.h"
#include "util/NumberTexts.h"

using namespace market;

bool BestQuoteChanges::UpdateBestQuoteChanges(CStockKey& key, int levels)
{
    struct Side {
        int near, far, sum;
    };
    constexpr Side Sides[] = { { FieldBidVolumes, FieldFarBidVolumes, FieldBidVolumeSum },
        { FieldAskVolumes, FieldFarAskVolumes, FieldAskVolumeSum } };
    std::int64_t lot = std::max(key.GetField(FieldVolumeUnit), 1);

    std::map<int, BestQuoteEntry> book;
    for (auto side : Sides) {
        for (int level = 0; level < levels; ++level) {
            int field = level < DepthLevels ? side.near + level : side.far + level - DepthLevels;
            book[field] = { key.GetField(field - DepthLevels), lot * std::max(key.GetField(field), 0) };
            book[side.sum].value += book[field].value;
        }
    }
    auto isComparable = std::ranges::equal(book, m_bestQuotes,
        [](auto& now, auto& before) { return now.first == before.first && now.second.price == before.second.price; });
    bool hasChanged = !isComparable;
    for (auto& [field, entry] : book) {
        entry.change = isComparable ? entry.value - m_bestQuotes[field].value : 0;
        hasChanged |= entry.change != 0;
    }
    if (hasChanged)
        m_bestQuotes = std::move(book);
    return hasChanged;
}

std::int64_t BestQuoteChanges::GetChange(int field) const
{
    auto found = m_bestQuotes.find(field);
    return found == m_bestQuotes.end() ? 0 : found->second.change;
}

void BestQuoteChanges::DrawBestQuoteChange(CDC* dc, const CTickChildWnd& child, const CRect& rect, int field) const
{
    auto change = GetChange(field);
    auto* font = child.GetFontRef(FontDigit);
    if (change == 0 || !font)
        return;
    CString text;
    FormatAbbrevNumber(static_cast<double>(change), text);
    if (change > 0)
        text = "+" + text;
    CContextObjHandler<CFont> selected(dc, font->GetFont());
    CColorText textColor(dc, child.GetColor(change > 0 ? ColorUp : ColorDown));
    CColorBk backColor(dc, child.GetColor(ColorPaneBack));
    int align = DT_RIGHT;
    FitTextToRect(dc, font, text, align, rect, field);
    auto box = rect;
    dc->DrawText(text, &box, static_cast<UINT>(align) | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
}
