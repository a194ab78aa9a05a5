#pragma once

#include "trade/ladder/KeyboardPrices.h"
#include "trade/ladder/LadderPrices.h"
#include "trade/ladder/PriceOrders.h"
#include "trade/ladder/QTModeData4.h"

enum LadderColumn : int {
    DeleteMitBuys,
    MitBuys,
    DeleteBuys,
    OwnBuys,
    BidVolume,
    PriceCell,
    AskVolume,
    OwnSells,
    DeleteSells,
    MitSells,
    DeleteMitSells,
    LadderColumnCount,
};
constexpr bool IsDeleteColumn(int column)
{
    return column == DeleteMitBuys || column == DeleteBuys || column == DeleteSells || column == DeleteMitSells;
}
constexpr bool IsOrderColumn(int column)
{
    return column == OwnBuys || column == BidVolume || column == AskVolume || column == OwnSells;
}
constexpr bool IsBuyColumn(int column)
{
    return column < PriceCell;
}

struct LadderCell {
    CString text;
    CString mark; // behind it, of an old price
    COLORREF background = CLR_DEFAULT, color = 0;
    bool keepsGround = false; // the user chose it
    bool isEnabled = false; // of a delete button
    bool isCurrent = false; // the last price, in the middle
    CString brief; // instead of the text, where its column is too narrow

    bool operator==(const LadderCell&) const = default;
};

struct LadderLine {
    int row = -1; // of the prices; -1: the summary
    int price = 0; // 0: nothing can be ordered there
    std::array<LadderCell, LadderColumnCount> cells;

    bool operator==(const LadderLine&) const = default;
};

// The market's five best prices and its last trade.
struct LadderBook {
    static LadderBook Read(CStockKey& key);

    std::array<int, 5> bids {}, bidVolumes {}, asks {}, askVolumes {};
    int price = 0;
    CString ageMark; // of that price
    int side = 0; // of the last trade, a market::TradeSide
    CString time;
};

// All that a ladder shows at one moment.
struct LadderFace {
    LadderLine MakeLine(int row) const;
    LadderLine MakeSummary() const;

    const CStockAttr& symbol;
    double decimalBase;
    int unit; // shares shown as one
    bool isCentred;
    bool isKeyboardOn;
    LadderBook book;
    const CQTModeData4& settings;
    const LadderPrices& prices;
    const PriceOrders& orders;
    const TouchPriceOrders& waiting;
    const KeyboardPrices& keyboard;

private:
    LadderCell Colored(CQTModeData4::ColorItem item, const CString& text = {}) const;
    CString FormatOrders(const CQTPriceOrder& sum) const;
    LadderCell MakePrice(int row) const;
};
