#include "ui/table/DepthLadder.h"

#include "libs/qoGraphic/DrawFunc.h"
#include "libs/qoStock/StockKey.h"

using enum market::Field;
using enum DepthRow::Column;

namespace {

constexpr UINT BuyTextId = 39007, SellTextId = 39008;
constexpr int ColorBidBar = 307, ColorAskBar = 308;
constexpr int FromLeft = 2, FromRight = 3; // kinds of CBar
constexpr int NarrowestBar = 50, LeastGap = 5, BarGap = 15;

}

DepthBlock DepthBlock::OfQuote(CStockKey& key, int levels)
{
    DepthBlock block;
    block.SetHeading(key, BuyTextId, SellTextId, key.GetField(FieldBidVolumeSum), key.GetField(FieldAskVolumeSum));
    auto limits = PriceLimits::Of(key);
    for (int level = 0; level < std::min(levels, market::DepthLevels); ++level) {
        int bids = key.GetField(FieldBidVolumes + level), asks = key.GetField(FieldAskVolumes + level);
        block.rows.push_back(
            { { VolumeCell(key, bids, FieldLastVolume), PriceCell(key, key.GetField(FieldBidPrices + level), limits),
                  PriceCell(key, key.GetField(FieldAskPrices + level), limits),
                  VolumeCell(key, asks, FieldLastVolume) },
                std::max(bids, 0), std::max(asks, 0) });
    }
    return block;
}

void DepthBlock::SetHeading(CStockKey& key, UINT bidTitleId, UINT askTitleId, double bidTotal, double askTotal)
{
    auto total = [&](double volume) { return ValueCell { "(" + VolumeCell(key, volume, FieldLastVolume).text + ")" }; };
    heading = { { total(bidTotal), LabelCell(bidTitleId), LabelCell(askTitleId), total(askTotal) } };
}

void DepthLadder::Measure(const CellMetrics& metrics, const DepthBlock& block)
{
    auto measure = [&](const DepthRow& row, int brackets) {
        for (auto column : { BidVolume, BidPrice, AskPrice, AskVolume }) {
            bool isVolume = column == BidVolume || column == AskVolume;
            m_columns.Widen(column, metrics.GetWidth(row.cells[column]) + (isVolume ? brackets : 0));
        }
        m_largestSize = std::max({ m_largestSize, row.bidSize, row.askSize });
    };
    measure(block.heading, 0);
    for (int brackets = metrics.GetWidth({ "()" }); auto& row : block.rows)
        measure(row, brackets);
}

void DepthLadder::Fit(int left, int right)
{
    m_columns.SpreadEvenly(left, right);
    int room = right - left - m_columns.GetTotalWidth() - 2 * BarGap;
    int wanted = std::max(3 * std::max(m_columns.GetWidth(BidPrice), m_columns.GetWidth(AskPrice)), NarrowestBar);
    m_barWidth = std::min(wanted, (room - 3 * LeastGap - 1) / 2);
    if (m_barWidth < NarrowestBar || m_largestSize < 1) {
        m_barWidth = 0;
        return;
    }
    int gap = (room - 2 * m_barWidth) / 3;
    for (auto column : { BidVolume, BidPrice, AskPrice, AskVolume }) {
        m_lefts[column] = left;
        left += m_columns.GetWidth(column) + gap + (column == BidPrice ? 0 : m_barWidth + BarGap);
    }
}

int DepthLadder::Draw(CellPainter& painter, const DepthBlock& block, int top, int bottom, int firstRow) const
{
    if (top + painter.GetLineHeight() > bottom)
        return top;
    DrawRow(painter, block.heading, top, top + painter.GetLineHeight(), 0);
    top += painter.GetLineHeight();
    // The volumes line up with the digits of the sums, inside their brackets.
    int height = painter.GetDigitHeight(), indent = painter.GetWidth({ ")" });
    for (auto row = static_cast<std::size_t>(firstRow); row < block.rows.size() && top + height <= bottom; ++row) {
        DrawRow(painter, block.rows[row], top, top + height, indent);
        top += height;
    }
    return top;
}

void DepthLadder::DrawRow(CellPainter& painter, const DepthRow& row, int top, int bottom, int indent) const
{
    for (auto column : { BidVolume, BidPrice, AskPrice, AskVolume }) {
        auto cell = m_barWidth ? CRect(m_lefts[column], top, m_lefts[column] + m_columns.GetWidth(column), bottom)
                               : m_columns.GetCell(column, top, bottom);
        cell.right -= column == BidVolume || column == AskVolume ? indent : 0;
        painter.Draw(row.cells[column], cell);
    }
    auto drawBar = [&](int left, int size, int color, int kind) {
        if (m_barWidth > 0 && size > 0) {
            CBar::DrawBar(painter.GetDC(), { left, top + 2, left + m_barWidth, bottom - 2 },
                static_cast<UINT>(m_largestSize), static_cast<UINT>(size), painter.GetColors().GetColor(color), kind);
        }
    };
    drawBar(m_lefts[BidPrice] - BarGap - m_barWidth, row.bidSize, ColorBidBar, FromRight);
    drawBar(m_lefts[AskPrice] + m_columns.GetWidth(AskPrice) + BarGap, row.askSize, ColorAskBar, FromLeft);
}
