/*
 * Builds the tables of order and trade totals as grids of cells, and draws such a grid. A Snapshot
 * answers for one moment, from a stored record or from the live fields of the key; GetStatValue
 * works out what it lacks, StatCell turns the number into a cell and AddBlock joins these into
 * four rows. INT_MIN stands for a missing total along this path. The snapshots hold the key by
 * reference, so they must not outlive the call that builds the grid.
 */
#include "panes/tick/tables/OrderStatistics.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/TableColors.h"
#include "ui/table/ColumnFit.h"
#include "util/NumberTexts.h"

#include <functional>

using namespace market;

namespace {

constexpr int FieldOrderCountDifference = 116, FieldAverageSizeDifference = 120;
constexpr UINT CallsTextId = 63557, PutsTextId = 63558;
constexpr const char* Indent = "　";

// The totals at one moment, by field; INT_MIN: none.
using Snapshot = std::function<int(int field)>;

struct StatisticsRow {
    UINT labelId, openingLabelId;
    int fields[3]; // volume, count, average
};
// The rows and their fields stand in the order of the indexes below. The builders also use those
// indexes to find rows in a finished grid, so both must change together.
constexpr StatisticsRow Rows[] = {
    { 39011, 40441, { FieldTotalBidVolume, FieldTotalBidOrders, FieldAverageBidSize } },
    { 39012, 40442, { FieldTotalAskVolume, FieldTotalAskOrders, FieldAverageAskSize } },
    { 39001, 39292, { FieldTradedLots, FieldTradeCount, FieldAverageTradeSize } },
    { 40443, 40443, { FieldBidAskDifference, FieldOrderCountDifference, FieldAverageSizeDifference } },
};
constexpr std::size_t Bids = 0, Asks = 1, Trades = 2, Differences = 3;
constexpr std::size_t Volume = 0, Count = 1, Average = 2;

int Combine(int first, int second, int sign)
{
    if (first == INT_MIN || second == INT_MIN)
        return INT_MIN;
    // The sum is made in 64 bits and kept above INT_MIN, so a real result can't read as missing:
    // 2000000000 + 2000000000 gives 2147483647.
    return static_cast<int>(std::clamp<std::int64_t>(first + std::int64_t { second } * sign, INT_MIN + 1, INT_MAX));
}

// What the snapshot doesn't hold itself is worked out from the rest.
int GetStatValue(const Snapshot& snapshot, std::size_t row, std::size_t column)
{
    if (int value = snapshot(Rows[row].fields[column]); value != INT_MIN)
        return value;
    // For the averages this is the difference of two averages: bids at 8 and asks at 5 give 3. The
    // recursion ends because the bid and ask rows don't come back to this branch.
    if (row == Differences)
        return Combine(GetStatValue(snapshot, Bids, column), GetStatValue(snapshot, Asks, column), -1);
    if (column != Average)
        return INT_MIN;
    int volume = GetStatValue(snapshot, row, Volume), count = GetStatValue(snapshot, row, Count);
    // No volume in no orders is settled as 0 before CalcVolumeAverage is asked.
    return volume == 0 && count == 0 ? 0 : CStockAttr::CalcVolumeAverage(volume, count);
}

ValueCell StatCell(int value, std::size_t row, bool isAverage)
{
    if (value == INT_MIN)
        return MissingCell();
    ValueCell cell { "0", row == Bids ? ColorUp : row == Asks ? ColorDown : ColorValue };
    // The bid fields only choose the number format, whatever the row. A 0 skips this and keeps the
    // text "0".
    if (value != 0)
        CStockAttr().GetFieldString(isAverage ? FieldAverageBidSize : FieldTotalBidVolume, value, cell.text);
    if (row == Differences) {
        cell.color = value == 0 ? ColorPlain : GetDirectionColor(value);
        cell.text.Insert(0, value > 0 ? "+" : "");
    }
    return cell;
}

// Reads one stored record, less the orders at the limit prices when asked. The set and index are
// fixed when the snapshot is made, but the fields are read at each call.
Snapshot OfRecord(CStockKey& key, int set, int index, bool excludesLimits)
{
    return [&key, set, index, excludesLimits](int field) {
        bool isOrders = field >= FieldTotalBidVolume && field <= FieldTotalAskOrders;
        // Other fields are reported as missing, which makes GetStatValue derive the averages and
        // differences from the totals.
        if (!isOrders && field != FieldTradedLots && field != FieldTradeCount)
            return INT_MIN;
        // Relies on both groups of fields having the same order: a total n places after
        // FieldTotalBidVolume has its limit part n places after FieldLimitBidVolume.
        int limitField = FieldLimitBidVolume + field - FieldTotalBidVolume;
        return Combine(key.GetTickField(set, index, field),
            isOrders && excludesLimits ? key.GetTickField(set, index, limitField) : 0, -1);
    };
}

Snapshot OfLastRecord(CStockKey& key, int set, bool excludesLimits)
{
    // The current index counts the records, so with 5 of them the last is record 4.
    return OfRecord(key, set, key.GetTickCurrentIndex(set) - 1, excludesLimits);
}

// Adds calls and puts field by field; when one side has no number, Combine leaves the sum missing
// too. Averages come out of the summed volume and count, not out of two averages.
Snapshot OfAllWarrants(CStockKey& key, bool excludesLimits)
{
    return [calls = OfLastRecord(key, SetCallWarrantOrders, excludesLimits),
               puts = OfLastRecord(key, SetPutWarrantOrders, excludesLimits)](
               int field) { return Combine(calls(field), puts(field), 1); };
}

int GetSegmentSet(CStockKey& key, int segment)
{
    // The whole market uses its own set once that has a record, and the general statistics until
    // then.
    if (segment == SegmentWhole)
        return key.GetTickCurrentIndex(SetMarketOrders) > 0 ? SetMarketOrders : SetOrderStatistics;
    // Both boards share the last set. Warrants would end up there as well, so callers handle them
    // before coming here.
    return segment == SegmentStocks ? SetStockOrders : segment == SegmentFunds ? SetFundOrders : SetInnovationOrders;
}

void AddHeadings(CellGrid& grid, bool countsShares)
{
    grid.push_back(
        { {}, LabelCell(countsShares ? 40025 : 39014), LabelCell(39009), LabelCell(countsShares ? 40026 : 39015) });
}

void AddBlock(CellGrid& grid, const Snapshot& snapshot, bool isOpening, const CString& indent = {})
{
    // Adds exactly four rows of four cells. The fixed positions used in BuildContractStatistics
    // and BuildBlockStatistics depend on that.
    for (std::size_t row = 0; row < std::size(Rows); ++row) {
        auto label = GetString(isOpening ? Rows[row].openingLabelId : Rows[row].labelId);
        grid.push_back({ LabelCell(indent + label, ColorPlain, DT_LEFT) });
        for (auto column : { Volume, Count, Average })
            grid.back().push_back(StatCell(GetStatValue(snapshot, row, column), row, column == Average));
    }
}

ValueCell TradeValueCell(CStockKey& key, int value)
{
    ValueCell cell { "0" };
    if (value != 0)
        FormatVolumeTextEx(
            {}, key.GetSymbolType(), key.GetSubType(), cell.text, value, FieldVolume, 0, 1, nullptr, TRUE);
    return cell;
}

}

std::vector<int> GetStatisticsSets(int symbolType)
{
    if (symbolType != TypeMarketIndex)
        return { SetOrderStatistics, SetTrades };
    return { SetOrderStatistics, SetMarketOrders, SetFundOrders, SetStockOrders, SetCallWarrantOrders,
        SetPutWarrantOrders, SetInnovationOrders };
}

CString GetSegmentName(int segment)
{
    // Follows the order of MarketSegment from 1 on, so segment 5 takes 63752 and segment 6 takes
    // 63751. A number outside the range gives an empty name.
    constexpr UINT NameIds[] = { 63553, 63554, 63555, 63556, 63752, 63751 };
    return segment >= SegmentWhole && segment <= SegmentInnovationBoard ? GetString(NameIds[segment - 1]) : CString();
}

CellGrid BuildSegmentStatistics(CStockKey& key, int segment, bool excludesLimits)
{
    CellGrid grid;
    AddHeadings(grid, true);
    // Warrants show the sum first, then calls and puts under title rows of a single cell. They get
    // no opening block.
    if (segment == SegmentWarrants) {
        AddBlock(grid, OfAllWarrants(key, excludesLimits), false);
        grid.push_back({ LabelCell(CallsTextId, table_color::CallWarrants, DT_LEFT) });
        AddBlock(grid, OfLastRecord(key, SetCallWarrantOrders, excludesLimits), false, Indent);
        grid.push_back({ LabelCell(PutsTextId, table_color::PutWarrants, DT_LEFT) });
        AddBlock(grid, OfLastRecord(key, SetPutWarrantOrders, excludesLimits), false, Indent);
        return grid;
    }
    int set = GetSegmentSet(key, segment);
    AddBlock(grid, OfLastRecord(key, set, excludesLimits), false);
    if (segment != SegmentFunds) {
        AddHeadings(grid, true);
        // Record 0 is the first of the day's set and stands for the opening.
        AddBlock(grid, OfRecord(key, set, 0, excludesLimits), true);
    }
    return grid;
}

CellGrid BuildContractStatistics(CStockKey& key)
{
    constexpr UINT FilledTextId = 40054;
    bool isIndex = IsTypeAmong(key.GetSymbolType(), TypeEmergingIndex, TypeBondMarket);
    // A contract's traded volume comes from FieldVolume, while an index answers for
    // FieldTradedLots itself.
    auto now = [&](int field) { return key.GetField(field == FieldTradedLots && !isIndex ? FieldVolume : field); };
    // Takes the first record of the set that holds the field. While that set is empty the answer
    // is 0 rather than missing, so the block shows zeros.
    auto opening = [&](int field) {
        bool isVolume = field == FieldTradedLots && !isIndex;
        int set = isVolume ? SetTrades : SetOrderStatistics;
        return key.GetTickCurrentIndex(set) > 0 ? key.GetTickField(set, 0, isVolume ? FieldVolume : field) : 0;
    };
    CellGrid grid;
    AddHeadings(grid, isIndex);
    AddBlock(grid, now, false);
    // Taken before the second headings are added, so it is their index: 5, after one heading row
    // and four others.
    auto openingHeadings = grid.size();
    AddHeadings(grid, isIndex);
    AddBlock(grid, opening, true);
    if (isIndex)
        return grid;

    // Blanks the trade count in both blocks, at rows 3 and 8 of column 2; volume and average stay.
    grid[1 + Trades][1 + Count] = grid[openingHeadings + 1 + Trades][1 + Count] = {};
    // DrawCellGrid counts the columns in the first row, so the fifth column has to begin here. The
    // rows without a filled count stay shorter.
    grid[0].push_back(LabelCell(FilledTextId));
    grid[1 + Bids].push_back(StatCell(now(FieldFilledBidOrders), Bids, false));
    grid[1 + Asks].push_back(StatCell(now(FieldFilledAskOrders), Asks, false));
    grid[1 + Differences].push_back(StatCell(now(FieldFilledOrderDifference), Differences, false));
    return grid;
}

CellGrid BuildBlockStatistics(CStockKey& key)
{
    CellGrid grid;
    AddHeadings(grid, false);
    AddBlock(grid, OfLastRecord(key, SetBlockOrders, false), false);
    // Row 3, after the headings, bids and asks, is the trades row; the differences move up into
    // its place.
    grid.erase(grid.begin() + 1 + Trades);
    return grid;
}

CellGrid BuildTradeStatistics(CStockKey& key)
{
    CellGrid grid { { {}, LabelCell(63550), LabelCell(63551), LabelCell(63552) } };
    // The value comes from a live field of the key, the lots and the trade count from the
    // snapshot.
    auto add = [&](const CString& name, int color, int value, const Snapshot& totals) {
        grid.push_back({ LabelCell(name, color, DT_LEFT), TradeValueCell(key, value),
            { FormatTenThousandths(totals(FieldTradedLots)) }, StatCell(totals(FieldTradeCount), Trades, false) });
    };
    auto addSegment = [&](int segment, int field) {
        add(GetSegmentName(segment), ColorPlain, key.GetField(field),
            OfLastRecord(key, GetSegmentSet(key, segment), false));
    };
    addSegment(SegmentWhole, FieldVolume);
    addSegment(SegmentStocks, FieldStockValue);
    addSegment(SegmentFunds, FieldFundValue);
    int calls = key.GetField(FieldCallWarrantValue), puts = key.GetField(FieldPutWarrantValue);
    // The warrants' total is made here from the two values, which are shown again in the indented
    // rows below.
    add(GetSegmentName(SegmentWarrants), ColorPlain, Combine(calls, puts, 1), OfAllWarrants(key, false));
    add(Indent + GetString(CallsTextId), table_color::CallWarrants, calls,
        OfLastRecord(key, SetCallWarrantOrders, false));
    add(Indent + GetString(PutsTextId), table_color::PutWarrants, puts, OfLastRecord(key, SetPutWarrantOrders, false));
    // The two exchanges name the segment differently but read the same value field and the same
    // set; for others the row is left out.
    if (key.GetExChar() == 'T' || key.GetExChar() == 'O')
        addSegment(key.GetExChar() == 'T' ? SegmentInnovationBoard : SegmentStrategicBoard, FieldInnovationValue);
    return grid;
}

CString FormatTenThousandths(int value)
{
    double number = value / 1e4;
    // Small numbers keep more decimals: 123456 gives "12", 56789 gives "5.68" and 500 gives
    // "0.0500".
    return value == INT_MIN ? CString("--")
                            : CString(FormatText("%.*f",
                                  number >= 10       ? 0
                                      : number < 0.1 ? 4
                                                     : 2,
                                  number));
}

void DrawCellGrid(CellPainter& painter, const CellGrid& grid, const CRect& area)
{
    // The first row sets the number of columns, so no later row may be longer; shorter ones are
    // fine. The widths have to be known for the whole grid before anything is drawn.
    ColumnFit columns(grid.empty() ? 0 : static_cast<int>(grid.front().size()));
    for (auto& row : grid) {
        for (int column = 0; auto& cell : row)
            columns.Widen(column++, painter.GetWidth(cell));
    }
    columns.SpreadEvenly(area.left, area.right);
    int top = area.top, height = painter.GetLineHeight();
    for (auto& row : grid) {
        // A row that doesn't fit whole is left out, and so are those after it.
        if (top + height > area.bottom)
            return;
        for (int column = 0; auto& cell : row)
            painter.Draw(cell, columns.GetCell(column++, top, top + height));
        top += height;
    }
}
