/*
 * Picks the columns of the order and fill grids from fixed lists, one for each market, by layout,
 * kind of report and, for some fills, whether they are summed. The numbers in a list are items in
 * the order they are shown, and the pairs after them put another caption on an item. An empty list
 * leaves the usual columns.
 */
#include "trade/reports/ReportViews.h"
#include "libs/text/Texts.h"

namespace {

enum Caption : UINT {
    MeanPrice = 51113,
    Side = 51118,
    ProductName = 51137,
    OrderPrice = 51370,
    OrderQty = 51371,
    FilledQty = 51372,
    OrderTime = 62545,
};

// Any market but FUTOPT and OVERSEAS gets the stock view.
ColumnView Choose(int market, ColumnView stock, ColumnView futOpt, ColumnView overseas)
{
    return market == GX_ACCOUNT_FUTOPT ? futOpt : market == GX_ACCOUNT_OVERSEAS ? overseas : stock;
}

ColumnView GetCombinedView(int market)
{
    // Items are numbered within a market's own table: the order time caption goes to item 16 for
    // stocks but to item 17 for FUTOPT, so a list can't be carried over from one market to
    // another.
    auto view = Choose(market,
        { { 4, 5, 15, 0, 3, 7, 8, 6, 9, 10, 13, 12, 17, 2, 16, 1, 20 },
            { { 16, OrderTime }, { 13, FilledQty }, { 10, OrderQty }, { 9, OrderPrice }, { 6, ProductName },
                { 3, texts::Kind }, { 7, Side } } },
        { { 6, 7, 16, 0, 2, 9, 8, 10, 12, 14, 13, 3, 4, 5, 17, 1, 21 },
            { { 17, OrderTime }, { 14, FilledQty }, { 12, OrderQty }, { 10, OrderPrice }, { 8, ProductName },
                { 9, Side } } },
        { { 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 12, 11, 13, 14, 15 } });
    view.trimsPrices = false;
    return view;
}

ColumnView GetHorizontalView(int market, ReportKind kind, bool isSummary)
{
    if (kind == ReportKind::Orders)
        return Choose(market, { { 4, 5, 6, 7, 8, 9, 11, 13, 15, 16 } },
            { { 6, 7, 16, 0, 2, 9, 8, 10, 12, 14, 13, 3, 4, 17 } }, { { 0, 1, 2, 4, 5, 6, 7, 8, 9, 12, 11, 15 } });
    auto futOpt = isSummary ? ColumnView { { 0, 1, 5, 3, 7, 6, 2, 10 }, { { 6, MeanPrice } } }
                            : ColumnView { { 8, 0, 1, 5, 3, 7, 6, 2, 10 } };
    return Choose(market, { { 2, 3, 4, 5, 6, 7 } }, futOpt, { { 9, 2, 3, 5, 4, 6 } });
}

ColumnView GetVerticalView(int market, ReportKind kind)
{
    if (market != GX_ACCOUNT_OVERSEAS)
        return {};
    if (kind == ReportKind::Orders)
        return { { 0, 1, 2, 4, 5, 6, 7, 8, 9, 10, 11, 15, 16 } };
    return { { 6, 3, 9, 2, 5, 4, 1, 10, 11, 7, 8, 0, 12 } };
}

}

ColumnView GetTradeReportView(CTradeReportModeData::Layout layout, int market, ReportKind kind, bool isSummary)
{
    if (layout == CTradeReportModeData::Vertical)
        return GetVerticalView(market, kind);
    // Combined has lists for orders only; its fills fall through to the horizontal ones.
    if (layout == CTradeReportModeData::Combined && kind == ReportKind::Orders)
        return GetCombinedView(market);
    return GetHorizontalView(market, kind, isSummary);
}

ColumnView GetQuickReportView(int market, ReportKind kind, bool isSecondStyle, bool isSummary)
{
    // Only stock fills have a summary here, which captions item 5 as the mean price.
    if (kind == ReportKind::Fills)
        return Choose(market,
            isSummary ? ColumnView { { 2, 3, 5, 6, 8 }, { { 5, MeanPrice } } } : ColumnView { { 2, 3, 4, 5, 6, 7, 0 } },
            { { 3, 5, 6, 7, 8, 2 } }, { { 2, 3, 9, 4, 5, 6, 0 } });
    auto view = Choose(market, { { 4, 5, 6, 7, 8, 9, 11, 13, 15, 16, 2 } },
        { { 6, 7, 8, 9, 10, 12, 14, 16, 17, 5 }, { { 12, OrderQty } } }, { { 0, 1, 6, 4, 5, 8, 7, 11, 15, 2, 3 } });
    view.trimsPrices = !isSecondStyle;
    return view;
}
