/*
 * Describes three rankings as data for CRankBase, which does the loading, layout and drawing. Each
 * constructor hands over a Kind with its symbol prefix, the titles of the two lists and their
 * columns, and adds no behavior.
 */
#include "unplaced/level2/OrderRanks.h"

#include "libs/market/Fields.h"
#include "unplaced/level2/Level2Pane.h"

using namespace market;

// The classes are created at run time by their class information, which needs constructors without
// arguments.
IMPLEMENT_DYNCREATE(CTotalOrderRank, CRankBase)
IMPLEMENT_DYNCREATE(CSingleOrderCancelRank, CRankBase)
IMPLEMENT_DYNCREATE(CAccOrderCancelRank, CRankBase)

namespace {

constexpr int ColorOrderTime = 74, ColorCancelledVolume = 361, ColorOrderPrice = 364;

}

CTotalOrderRank::CTotalOrderRank()
    : CRankBase([]() -> const Kind& {
        // The statics are built at the first construction and serve later instances too. Both
        // lists use the same columns.
        static const std::vector<Column> columns { RankColumn, StockColumn,
            { 62544, Column::Count, FieldRankOrderVolume, level2_color::BidVolume },
            { 62548, Column::Count, FieldLastVolume, level2_color::AskVolume },
            { 62553, Column::Amount, FieldRankAmount, level2_color::Traded } };
        static const Kind kind { "01", true, { 62604, 62605 }, { columns, columns } };
        return kind;
    }())
{
}

CSingleOrderCancelRank::CSingleOrderCancelRank()
    : CRankBase([]() -> const Kind& {
        // One cancelled order has its own time and price, so these get columns beside the volume.
        static const std::vector<Column> columns { RankColumn, StockColumn,
            { 62545, Column::Time, FieldRankTime, ColorOrderTime },
            { 62546, Column::Count, FieldLastVolume, ColorCancelledVolume },
            { 62547, Column::Price, FieldPrice, ColorOrderPrice } };
        static const Kind kind { "03", true, { 62608, 62609 }, { columns, columns } };
        return kind;
    }())
{
}

CAccOrderCancelRank::CAccOrderCancelRank()
    : CRankBase([]() -> const Kind& {
        // A total over several orders has no single time or price, which leaves one value column.
        static const std::vector<Column> columns { RankColumn, StockColumn,
            { 62551, Column::Count, FieldLastVolume, ColorCancelledVolume } };
        static const Kind kind { "04", true, { 62610, 62611 }, { columns, columns } };
        return kind;
    }())
{
}
