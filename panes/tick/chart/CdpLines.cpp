/*
 * Reads up to four support and resistance levels from the key's database items and draws them as
 * marked lines across the price chart. The constructor sorts each level into the slot of its code
 * and then joins the labels of lines at one price. A slot that finds no level keeps INT_MIN as its
 * price, which the other methods pass over.
 */
#include "panes/tick/chart/CdpLines.h"

#include "libs/controls/FontRef.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"

#include <cmath>

using namespace market;

namespace {

constexpr const char* Codes[] = { "SR0018", "SR0019", "SR0020", "SR0021" };
constexpr const char* Mark = "*";
constexpr int ColorCdpLine = 441, ColorCdpMark = 442;

}

CdpLines::CdpLines(CStockKey& key)
{
    key.UpdateDBData(ItemSupportLevels);
    double factor = std::pow(10.0, key.GetDecimalPt());
    for (int row = 0; row < key.GetDBItemCount(ItemSupportLevels); ++row) {
        auto* level = key.GetDBItemStringArrayAt(ItemSupportLevels, row);
        CStringArray* names = nullptr;
        if (!level || level->GetSize() < 2 || !CStockKey::GetInfoStringArray(InfoLevelNames, (*level)[0], &names)
            || names->GetSize() < 2)
            continue;
        auto* code = std::ranges::find_if(Codes, [&](auto* each) { return (*names)[0].CompareNoCase(each) == 0; });
        double value = std::atof((*level)[1]);
        // Written as a negated "less than", the test also drops a value that is not a number,
        // which would compare false either way. It keeps the rounding below within an int: 123.45
        // with two decimals becomes 12345.
        if (code == std::end(Codes) || !(std::abs(value * factor) < INT_MAX))
            continue;
        int price = static_cast<int>(std::lround(value * factor));
        auto text
            = key.GetSymbolType() == TypeMarketIndex ? CString(FormatText("%.0f", value)) : FormatPriceText(key, price);
        // The slot comes from the place in Codes and not from the row, so the rows may arrive in
        // any order; of two with the same code the later stays.
        if (key.HasPrice(price))
            m_lines[code - Codes] = { price, text, (*names)[1] };
    }
    JoinLabels();
}

void CdpLines::JoinLabels()
{
    // The copy is needed because labels are overwritten in the loop. For prices 100, 95, 95, 90
    // with labels A, B, C, D, both middle lines get C and B, one below the other.
    auto own = m_lines;
    for (auto& line : m_lines) {
        CString joined;
        for (auto other = own.rbegin(); other != own.rend(); ++other) {
            if (other->Price == line.Price && line.Price != INT_MIN)
                joined += (joined.IsEmpty() ? "" : "\n") + other->Label;
        }
        line.Label = joined;
    }
}

void CdpLines::ExtendRange(PriceRange& range, const CStockAttr& symbol, const DayBasis& basis) const
{
    bool hasLimits
        = basis.limits && IsTypeAmong(symbol.GetExchID(), ExchangeTaiwan, ExchangeShanghai, ExchangeShenzhen);
    for (auto& line : m_lines) {
        bool isOuter = &line == &m_lines.front() || &line == &m_lines.back();
        // With daily limits of 90 to 110, a line at 108 widens the range and one at 112 does not.
        // Elsewhere the first and last lines are enough, as the others lie between them.
        if (line.Price != INT_MIN && (hasLimits ? basis.limits->Contains(line.Price) : isOuter))
            range.Include(line.Price);
    }
}

int CdpLines::GetStripWidth(CFontRef& font)
{
    return font.CalcTextSizeCached(nullptr, Mark).cx * 3 / 2;
}

CRect CdpLines::GetLabelRect(const DayPlot& plot, const Line& line)
{
    if (!plot.price || !plot.price->GetRange().Contains(line.Price))
        return {};
    auto size = plot.GetRequest().font->CalcTextSizeCached(nullptr, Mark);
    // Centres the rectangle on the line: with a text height of 15 and the line at 100, it runs
    // from 95 to 105.
    return { CPoint(plot.areas.rightStrip.left, plot.price->PriceToY(line.Price) - size.cy / 3),
        CSize(size.cx, size.cy * 2 / 3) };
}

void CdpLines::Draw(ChartLayers& layers, const DayPlot& plot) const
{
    for (auto& line : m_lines) {
        if (layers.DrawPriceLevelLine(line.Price, layers.GetColor(ColorCdpLine)))
            layers.DrawLabel(Mark, GetLabelRect(plot, line).TopLeft(), layers.GetColor(ColorCdpMark));
    }
}
