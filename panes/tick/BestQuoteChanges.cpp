/*
 * Compares the order book with the one last kept and remembers how far each volume moved.
 * UpdateBestQuoteChanges builds a new book keyed by volume field and replaces the kept one only if
 * something differs, so GetChange and GetChangeCell go on showing the last movement while the book
 * stands still.
 */
#include "panes/tick/BestQuoteChanges.h"

#include "libs/market/Fields.h"
#include "libs/quotes/StockKey.h"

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
            // In both blocks a level's price field lies DepthLevels before its volume field.
            book[field] = { key.GetField(field - DepthLevels), lot * std::max(key.GetField(field), 0) };
            book[side.sum].value += book[field].value;
        }
    }
    // Sizes must match too, so a first call or another number of levels makes the books
    // incomparable. The side sums carry price 0 and never prevent a match.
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

ValueCell BestQuoteChanges::GetChangeCell(CStockKey& key, int field) const
{
    auto change = GetChange(field);
    if (change == 0)
        return {};
    // Back from shares to units: a change of 3000 at a unit of 1000 shows as +3.
    double units = static_cast<double>(change) / std::max(key.GetField(FieldVolumeUnit), 1);
    auto cell = VolumeCell(key, units, field, GetDirectionColor(change));
    if (change > 0)
        cell.text.Insert(0, "+");
    return cell;
}
