/*
 * Shows the order book of a stock as up to two blocks, one above the other: a fixed number of best
 * levels and the full price lists. Read fills the blocks from the quote and the price list
 * records, and Draw lays both out on one ladder. Only the price lists count as rows for scrolling;
 * the best levels belong to the head.
 */
#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/BookView.h"
#include "panes/tick/tables/TickDataArray.h"
#include "panes/tick/TickChildWnd.h"
#include "ui/table/DepthLadder.h"

using namespace market;

namespace {

constexpr int BlockGap = 5;

// Splits the records into bids (side '0') and asks (side '1') and pairs them from the best price
// outward. Records with a missing price or volume, or with another side, are left out of the rows
// and the totals.
DepthBlock ReadPriceLists(CStockKey& key)
{
    constexpr UINT BidsTitleId = 39293, AsksTitleId = 39294;
    CTickDataArray bids, asks;
    for (int index = 0, count = key.GetTickCurrentIndex(SetPriceList); index < count; ++index) {
        auto read = [&](int field) { return key.GetTickField(SetPriceList, index, field); };
        CTickData entry { read(FieldPrice), read(FieldLastVolume) };
        if (int side = read(FieldOrderSide);
            entry.price != INT_MIN && entry.volume != INT_MIN && (side == '0' || side == '1'))
            (side == '0' ? bids : asks).Add(entry);
    }
    bids.SortByPrice();
    asks.SortByPrice();

    DepthBlock block;
    block.SetHeading(key, BidsTitleId, AsksTitleId, static_cast<double>(bids.GetTotalVolume()),
        static_cast<double>(asks.GetTotalVolume()));
    auto limits = PriceLimits::Of(key);
    auto price = [&](CTickData entry) {
        return entry.price == INT_MIN || entry.price == 0 ? ValueCell() : PriceCell(key, entry.price, limits);
    };
    auto volume = [](CTickData entry) {
        return entry.volume == 0 ? ValueCell() : ValueCell { FormatText("%d", entry.volume), ColorPlain };
    };
    for (int row = 0; row <= std::max(bids.GetLastIndex(), asks.GetLastIndex()); ++row) {
        // Both arrays are sorted upward, so bids are read from the end and asks from the start:
        // row 0 pairs the highest bid with the lowest ask. With 3 bids and 5 asks, rows 3 and 4
        // get a default entry as bid, which shows as blank cells.
        auto bid = row <= bids.GetLastIndex() ? bids[bids.GetLastIndex() - row] : CTickData();
        auto ask = row <= asks.GetLastIndex() ? asks[row] : CTickData();
        block.rows.push_back({ { volume(bid), price(bid), price(ask), volume(ask) }, bid.volume, ask.volume });
    }
    return block;
}

// The best levels, the lists of all prices, or both.
class StockBookView : public BookView {
public:
    StockBookView(int levels, bool hasPriceLists)
        : m_levels(levels)
        , m_hasPriceLists(hasPriceLists)
    {
    }

    std::vector<int> GetSets() const override
    {
        return m_hasPriceLists ? std::vector<int> { SetPriceList } : std::vector<int>();
    }
    int GetRowCount() const override { return static_cast<int>(m_priceLists.rows.size()); }
    int GetRowHeight(const CellMetrics& metrics) const override { return metrics.GetDigitHeight(); }
    bool KeepsScrollBar() const override { return false; }

    int GetHeadHeight(const CellMetrics& metrics) const override
    {
        // One heading line, the levels and the gap. With a line of 20, digits of 16 and 5 levels
        // this is 105, and the heading of the price lists makes it 125.
        int best = metrics.GetLineHeight() + m_levels * metrics.GetDigitHeight() + BlockGap;
        return (m_levels > 0 ? best : 0) + metrics.GetLineHeight();
    }

    void Read(CStockKey& key, bool) override
    {
        if (m_levels > 0)
            m_best = DepthBlock::OfQuote(key, m_levels);
        if (m_hasPriceLists)
            m_priceLists = ReadPriceLists(key);
    }

    void Draw(CellPainter& painter, CStockKey&, const CRect& area, const RowView& view) const override
    {
        DepthLadder ladder;
        // Both blocks are measured before Fit, so that their columns line up. The scroll position
        // goes to the price lists alone, which keeps the best levels in place.
        ladder.Measure(painter, m_best);
        ladder.Measure(painter, m_priceLists);
        ladder.Fit(area.left, area.right);
        int top = m_levels > 0 ? ladder.Draw(painter, m_best, area.top, area.bottom) + BlockGap : area.top;
        ladder.Draw(painter, m_priceLists, top, area.bottom, view.GetPosition());
    }

private:
    int m_levels;
    bool m_hasPriceLists;
    DepthBlock m_best, m_priceLists;
};

}

std::unique_ptr<BookView> MakeStockBookView(CStockKey& key, bool isAlone)
{
    constexpr int DepthAttribute = 8;
    if (key.GetSymbolType() == TypeStock)
        return std::make_unique<StockBookView>(isAlone ? DepthLevels : 0, true);
    // A negative attribute falls back to DepthLevels, while 0 leaves the view without best levels.
    int levels = GetSymbolAttrV1(DepthAttribute, &key);
    return std::make_unique<StockBookView>(levels < 0 ? DepthLevels : levels, false);
}
